#include "marketdata/proto/indicators.pb.h"
#include "peers/market/Calendar.h"
#include "peers/quote/QuoteServer.h"
#include "peers/quote/Records.h"

namespace peers {

constexpr size_t c_tokenSize = 32;

void QuoteClient::ReplyError(const Frame& asked, int code, const char* text) {
    Answer({130, asked.request, BytesOut().U16(static_cast<unsigned>(code)).Text(text, 30).Take()});
}

void QuoteClient::OnFrame(const Frame& frame) {
    if (frame.message == 120)
        return;
    if (frame.message == 100)
        return Login(frame);
    if (frame.message == 110) {
        Push({111, frame.request, {}});
        return CloseWhenSent();
    }
    if (!m_loggedIn)
        return ReplyError(frame, 401, "not logged in");
    if (m_faults.errorCode)
        return ReplyError(frame, m_faults.errorCode, "refused");
    if (TakeNext(m_faults.swallowed, KindOf(frame.message)))
        return;
    if (TakeNext(m_faults.refused, KindOf(frame.message)))
        return ReplyError(frame, 503, "refused");
    m_market.Update();
    Dispatch(frame);
}

const char* QuoteClient::KindOf(int message) {
    switch (message) {
        case 1000:
        case 1040:
        case 1050:
        case 1100:
            return "tables";
        case 1010:
            return "trades";
        case 1130:
            return "auction";
        case 1140:
            return "events";
        case 2010:
            return "bars";
        case 2040:
            return "minutes";
        case 4000:
            return "costs";
        default:
            return "";
    }
}

void QuoteClient::Dispatch(const Frame& frame) {
    switch (frame.message) {
        case 1000:
            return SendList(frame);
        case 1010:
            return SendTrades(frame);
        case 1040:
            return SendBlockRanking(frame);
        case 1050:
            return SendStockRanking(frame);
        case 1060:
            return SubscribeByRecord(frame, true);
        case 1070:
            return SubscribeByRecord(frame, false);
        case 1100:
            return SendAfterHours(frame);
        case 1130:
            return SendAuction(frame);
        case 1140:
            return SendEvents(frame);
        case 1170:
            return Reply(frame, BytesOut().U16(0).Take());
        case 2010:
            return SendBars(frame);
        case 2020:
            return SubscribeBars<hqtcp::SubscribeKlineIndexReq, hqtcp::SubscribeKlineIndexRsp>(frame, true);
        case 2030:
            return SubscribeBars<hqtcp::UnsubscribeKlineIndexReq, hqtcp::UnsubscribeKlineIndexRsp>(frame, false);
        case 2040:
            return SendMinutes(frame);
        case 2050:
            return SubscribeMinutes<hqtcp::SubscribeTrendIndexReq, hqtcp::SubscribeTrendIndexRsp>(frame, true);
        case 2060:
            return SubscribeMinutes<hqtcp::UnsubscribeTrendIndexReq, hqtcp::UnsubscribeTrendIndexRsp>(frame, false);
        case 4000:
            return SendCosts(frame);
        default:
            return ReplyError(frame, 404, "unknown message");
    }
}

// The user's identifier and his quote token, a text of exactly 32 characters. What follows a login is sent unasked.
void QuoteClient::Login(const Frame& frame) {
    BytesIn body(frame.body);
    const std::string user = body.Text(16), token = body.Text(c_tokenSize);
    const bool right = body.Good() && !user.empty() && token.size() == c_tokenSize;
    const int code = m_faults.loginCode ? m_faults.loginCode : right ? 0 : 403;
    m_loggedIn = code == 0;
    m_subscriptions.clear();
    Reply(frame, BytesOut().U16(static_cast<unsigned>(code)).Take());
    if (!m_loggedIn)
        return;
    Answer({1111, 0, BytesOut().U64(m_market.clock.UnixMilliseconds() / 1000).Take()});
    BytesOut holidays;
    holidays.U16(Holidays().size());
    for (const int date : Holidays())
        holidays.U32(static_cast<uint32_t>(date));
    Answer({1191, 0, holidays.Take()});
    SendProperties();
}

void QuoteClient::SendProperties() {
    if (m_loggedIn)
        Answer({1181, 0, m_properties});
}

void QuoteClient::Change(Subscription subscription, bool on) {
    std::erase_if(m_subscriptions, [&subscription](const Subscription& one) { return one.IsSame(subscription); });
    if (!on)
        return;
    m_subscriptions.push_back(std::move(subscription));
    PushNews(m_subscriptions.back());
}

void QuoteClient::SubscribeByRecord(const Frame& frame, bool on) {
    BytesIn body(frame.body);
    Subscription subscription{.request = frame.request, .code = body.Text(9)};
    subscription.type = body.U16();
    subscription.security = m_market.securities.Find(subscription.code);
    const bool right =
        body.Good() && subscription.type <= 19 && (subscription.security >= 0 || subscription.type == 17);
    Reply(frame, BytesOut().U16(right ? 0 : 404).Take());
    if (right)
        Change(std::move(subscription), on);
}

template <class Asked, class Replied>
void QuoteClient::SubscribeBars(const Frame& frame, bool on) {
    Asked asked;
    if (!Parse(frame, asked))
        return;
    Subscription subscription{.request = frame.request, .code = asked.code()};
    subscription.security = m_market.securities.Find(asked.code());
    const int level = asked.level();
    subscription.type = level == hqtcp::MINIUTE120 ? 19 : level + 5;
    subscription.adjust = static_cast<Adjust>(asked.fqtype());
    subscription.bySchema = true;
    Replied reply;
    if (subscription.security < 0 || level < hqtcp::MINIUTE1 || level > hqtcp::MINIUTE120) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个代码或周期");
    }
    ReplyMessage(frame, reply);
    if (reply.code() == 0)
        Change(std::move(subscription), on);
}

template <class Asked, class Replied>
void QuoteClient::SubscribeMinutes(const Frame& frame, bool on) {
    Asked asked;
    if (!Parse(frame, asked))
        return;
    Subscription subscription{.request = frame.request, .code = asked.code(), .type = 4, .bySchema = true};
    subscription.security = m_market.securities.Find(asked.code());
    Replied reply;
    if (subscription.security < 0) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个代码");
    }
    ReplyMessage(frame, reply);
    if (reply.code() == 0)
        Change(std::move(subscription), on);
}

}  // namespace peers
