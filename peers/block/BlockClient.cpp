#include <cmath>

#include "peers/block/BlockMessages.h"
#include "peers/block/BlockServer.h"
#include "peers/market/Indicators.h"
#include "peers/market/Ranking.h"
#include "peers/quote/Messages.h"

namespace peers {

constexpr size_t c_tokenSize = 32;

template <class Asked>
bool BlockClient::Parse(const Frame& frame, Asked& asked) {
    if (asked.ParseFromString(frame.body))
        return true;
    ReplyError(frame, 400, u8"请求无法解析");
    return false;
}

void BlockClient::ReplyError(const Frame& asked, int code, const char* text) {
    blockhqtcp::ErrorRsp error;
    error.set_code(code);
    error.set_msg(text);
    Answer({blockhqtcp::MSGID_ERROR_RSP, asked.request, error.SerializeAsString(), true});
}

int BlockClient::FindBlock(const std::string& code) const {
    const int found = m_market.securities.Find(code.find('.') == code.npos ? code + ".BK" : code);
    return found >= 0 && m_market.securities[found].kind == Kind::Block ? found : -1;
}

void BlockClient::OnFrame(const Frame& frame) {
    if (frame.message == blockhqtcp::MSGID_HEARTBEAT_REQ)
        return;
    if (frame.message == blockhqtcp::MSGID_LOGIN_REQ)
        return Login(frame);
    if (frame.message == blockhqtcp::MSGID_LOGOUT_REQ) {
        Push({blockhqtcp::MSGID_LOGOUT_RSP, frame.request, {}});
        return CloseWhenSent();
    }
    if (!m_loggedIn)
        return ReplyError(frame, 401, u8"尚未登录");
    if (m_faults.errorCode)
        return ReplyError(frame, m_faults.errorCode, u8"服务暂不可用");
    if (TakeNext(m_faults.swallowed, KindOf(frame.message)))
        return;
    if (TakeNext(m_faults.refused, KindOf(frame.message)))
        return ReplyError(frame, 503, u8"服务暂不可用");
    m_market.Update();
    Dispatch(frame);
}

const char* BlockClient::KindOf(int message) {
    using namespace blockhqtcp;
    switch (message) {
        case MSGID_SORT_REQ:
        case MSGID_PK_REQ:
        case MSGID_CONSTITUENT_STOCKS_REQ:
            return "tables";
        case MSGID_TICK_REQ:
            return "trades";
        case MSGID_KLINE_REQ:
        case MSGID_KLINE_INDEX_REQ:
            return "bars";
        case MSGID_TREND_REQ:
        case MSGID_TREND_INDEX_REQ:
            return "minutes";
        default:
            return "";
    }
}

void BlockClient::Dispatch(const Frame& frame) {
    using namespace blockhqtcp;
    switch (frame.message) {
        case MSGID_SORT_REQ:
            return SendCategory(frame);
        case MSGID_PK_REQ:
            return SendQuotes(frame);
        case MSGID_SUBSCRIBE_REQ:
            return Subscribe<SubscribeReq>(frame, false, true);
        case MSGID_CANCEL_SUBSCRIBE_REQ:
            return Subscribe<CancelSubscribeReq>(frame, false, false);
        case MSGID_KLINE_REQ:
            return SendBars<KLineReq>(frame);
        case MSGID_TREND_REQ:
            return SendMinutes<TrendReq, TrendRsp>(frame);
        case MSGID_TICK_REQ:
            return SendTrades(frame);
        case MSGID_CONSTITUENT_STOCKS_REQ:
            return SendMembers(frame);
        case MSGID_KLINE_INDEX_REQ:
            return SendBars<KLineIndexReq>(frame);
        case MSGID_TREND_INDEX_REQ:
            return SendMinutes<TrendIndexReq, TrendIndexRsp>(frame);
        case MSGID_SUBSCRIBE_INDEX_REQ:
            return Subscribe<SubscribeIndexReq>(frame, true, true);
        case MSGID_CANCEL_SUBSCRIBE_INDEX_REQ:
            return Subscribe<CancelSubscribeIndexReq>(frame, true, false);
        default:
            return ReplyError(frame, 404, u8"未知消息");
    }
}

void BlockClient::Login(const Frame& frame) {
    blockhqtcp::LoginReq asked;
    if (!Parse(frame, asked))
        return;
    const bool right = !asked.userid().empty() && asked.token().size() == c_tokenSize;
    blockhqtcp::LoginRsp reply;
    reply.set_code(m_faults.loginCode ? m_faults.loginCode : right ? 0 : 403);
    reply.set_msg(reply.code() == 0 ? u8"登录成功" : u8"登录失败");
    m_loggedIn = reply.code() == 0;
    m_subscriptions.clear();
    ReplyMessage(frame, reply);
}

double BlockClient::ColumnOf(int block, int sortType) {
    const Quote& quote = m_market.quotes.Of(block);
    const auto rateOf = [this](int member) { return member < 0 ? NAN : m_market.quotes.Of(member).changeRate; };
    switch (sortType) {
        case blockhqtcp::ZHANGFU:
            return quote.changeRate;
        case blockhqtcp::LINGZHANGGUZHANGFU:
            return rateOf(quote.leader);
        case blockhqtcp::LINGDIEGUZHANGFU:
            return rateOf(quote.lagger);
        case blockhqtcp::ZONGLIANG:
            return static_cast<double>(quote.volume);
        case blockhqtcp::ZUIXINJIA:
            return quote.latest;
        case blockhqtcp::ZONGE:
            return quote.amount;
        case blockhqtcp::SHANGZHANGJIASHU:
            return quote.up;
        case blockhqtcp::XIADIEJIASHU:
            return quote.down;
        case blockhqtcp::SUZHANG:
            return quote.riseSpeed;
        case blockhqtcp::HUANSHOULV:
            return quote.turnover;
        case blockhqtcp::ZHANGTIGNSHU:
            return quote.limitUps;
        case blockhqtcp::DIETINGSHU:
            return quote.limitDowns;
        default:
            return quote.changeRate;
    }
}

void BlockClient::WriteRow(int block, blockhqtcp::PKRecord& row) {
    const Security& one = m_market.securities[block];
    const Quote& quote = m_market.quotes.Of(block);
    const auto single = [](double value) { return static_cast<float>(value); };
    row.set_code(one.Text());
    row.set_name(one.name);
    row.set_preclose(single(quote.preClose));
    row.set_open(single(quote.open));
    row.set_high(single(quote.high));
    row.set_low(single(quote.low));
    row.set_close(single(quote.latest));
    row.set_pxchange(single(quote.change));
    row.set_pxchangerate(single(quote.changeRate));
    if (quote.leader >= 0) {
        const Security &leader = m_market.securities[quote.leader], &lagger = m_market.securities[quote.lagger];
        row.set_topstockcode(leader.Text());
        row.set_topstockname(leader.name);
        row.set_topstockpxchangerate(single(m_market.quotes.Of(quote.leader).changeRate));
        row.set_lowstockcode(lagger.Text());
        row.set_lowstockname(lagger.name);
        row.set_lowstockpxchangerate(single(m_market.quotes.Of(quote.lagger).changeRate));
    }
    row.set_upcount(quote.up);
    row.set_downcount(quote.down);
    row.set_flatecount(quote.flat);
    row.set_topcount(quote.limitUps);
    row.set_lowcount(quote.limitDowns);
    row.set_totalamt(quote.amount);
    row.set_totalvol(quote.volume);
    row.set_speedupin5miniute(single(quote.riseSpeed));
    row.set_turnoverratio(single(quote.turnover));
    row.set_circulationvalue(quote.floatValue);
    row.set_marketvalue(quote.totalValue);
    row.set_entrustbuyvol(quote.totalBuy);
    row.set_entrustsellvol(quote.totalSell);
    row.set_entrustrate(single(quote.orderRatio));
    row.set_xianshou(quote.lastVolume);
    row.set_liangbi(single(quote.volumeRatio));
    row.set_perate(single(quote.pe));
    row.set_pbrate(single(quote.pb));
}

static Order OrderOf(int direction) {
    return direction == blockhqtcp::DOWN2UP ? Order::Rising : Order::Falling;
}

// Pages count from 1 on this server's wire.
template <class Rows, class Replied>
static Rows TakePage(const Rows& all, const blockhqtcp::PageReq& page, Replied& reply) {
    reply.mutable_page()->set_total(static_cast<int64_t>(all.size()));
    reply.mutable_page()->set_page(page.page());
    reply.mutable_page()->set_pagesize(page.pagesize());
    return PageOf(all, static_cast<size_t>(std::max<int64_t>(page.page(), 1) - 1),
                  static_cast<size_t>(std::clamp<int64_t>(page.pagesize(), 0, 5000)));
}

template <class Replied>
void BlockClient::ReplyRows(const Frame& frame, std::vector<int> blocks, int sortType, int direction,
                            const blockhqtcp::PageReq& page) {
    Rank(m_market.securities, blocks, OrderOf(direction),
         [this, sortType](int block) { return ColumnOf(block, sortType); });
    Replied reply;
    for (const int block : TakePage(blocks, page, reply))
        WriteRow(block, *reply.add_records());
    ReplyMessage(frame, reply);
}

void BlockClient::SendCategory(const Frame& frame) {
    blockhqtcp::SortReq asked;
    if (!Parse(frame, asked))
        return;
    std::vector<int> blocks;
    for (const int category : {101001, 101002, 101003, 101004}) {
        if (asked.category() != blockhqtcp::DEFAULT_CATEGORY && asked.category() != category - 101000)
            continue;
        const std::vector<int>& these = m_market.securities.Category(category);
        blocks.insert(blocks.end(), these.begin(), these.end());
    }
    ReplyRows<blockhqtcp::SortRsp>(frame, std::move(blocks), asked.sorttype(), asked.sortupdown(), asked.page());
}

void BlockClient::SendQuotes(const Frame& frame) {
    blockhqtcp::PKReq asked;
    if (!Parse(frame, asked))
        return;
    std::vector<int> blocks;
    for (const std::string& code : asked.codes()) {
        if (const int block = FindBlock(code); block >= 0)
            blocks.push_back(block);
    }
    if (asked.sortupdown() != blockhqtcp::DEFAULT_UPDOWN)
        return ReplyRows<blockhqtcp::PKRsp>(frame, std::move(blocks), asked.sorttype(), asked.sortupdown(),
                                            asked.page());
    blockhqtcp::PKRsp reply;  // in the order of the request
    for (const int block : TakePage(blocks, asked.page(), reply))
        WriteRow(block, *reply.add_records());
    ReplyMessage(frame, reply);
}

void BlockClient::SendMembers(const Frame& frame) {
    blockhqtcp::ConstituentStocksReq asked;
    if (!Parse(frame, asked))
        return;
    blockhqtcp::ConstituentStocksRsp reply;
    const int block = FindBlock(asked.code());
    std::vector<int> members = block < 0 ? std::vector<int>() : m_market.securities[block].members;
    Rank(m_market.securities, members, OrderOf(asked.sortupdown()), [&](int stock) {
        const Quote& quote = m_market.quotes.Of(stock);
        return asked.sorttype() == blockhqtcp::STOCK_HUANSHOULV ? quote.turnover : quote.changeRate;
    });
    for (const int stock : TakePage(members, asked.page(), reply)) {
        const Quote& quote = m_market.quotes.Of(stock);
        blockhqtcp::ConstituentStockRecord& record = *reply.add_records();
        record.set_code(m_market.securities[stock].Text());
        record.set_name(m_market.securities[stock].name);
        record.set_price(static_cast<float>(quote.latest));
        record.set_pxchangerate(static_cast<float>(quote.changeRate));
        record.set_turnoverratio(static_cast<float>(quote.turnover));
    }
    ReplyMessage(frame, reply);
}

template <class Asked>
void BlockClient::SendBars(const Frame& frame) {
    Asked asked;
    if (!Parse(frame, asked))
        return;
    blockhqtcp::KLineIndexRsp reply;  // the plain reply has the same fields but the last
    const int block = FindBlock(asked.code());
    if (block < 0 || asked.period() < blockhqtcp::MINIUTE1 || asked.period() > blockhqtcp::MINIUTE120) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个板块或周期");
        return ReplyMessage(frame, reply);
    }
    const Prices::Range range{static_cast<int>(asked.range().startdate()), static_cast<int>(asked.range().enddate()),
                              asked.limit()};
    const std::vector<Bar> bars =
        m_market.prices.Bars(block, static_cast<Period>(asked.period()), Adjust::None, range, m_market.quotes.Now());
    for (const Bar& bar : bars)
        WriteBar(bar, *reply.add_records());
    if constexpr (requires { asked.attachindex(); }) {
        if (asked.attachindex())
            WriteIndicators(IndicatorsOf(bars), bars, false, reply);
    } else {  // here amounts travel in yuan
        for (blockhqtcp::KlineRecord& record : *reply.mutable_records())
            record.set_amt(record.amt() * 10000);
    }
    ReplyMessage(frame, reply);
}

template <class Asked, class Replied>
void BlockClient::SendMinutes(const Frame& frame) {
    Asked asked;
    if (!Parse(frame, asked))
        return;
    Replied reply;
    const int block = FindBlock(asked.code()), date = asked.date();
    if (block < 0) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个板块");
        return ReplyMessage(frame, reply);
    }
    const double preClose = m_market.prices.PlanOf(block, date).before;
    for (const Bar& point : m_market.prices.ChartPoints(block, date, m_market.quotes.Now()))
        WriteMinute(point, preClose, *reply.add_records());
    ReplyMessage(frame, reply);
}

void BlockClient::SendTrades(const Frame& frame) {
    blockhqtcp::TickReq asked;
    if (!Parse(frame, asked))
        return;
    blockhqtcp::TickRsp reply;
    const int block = FindBlock(asked.code());
    if (block < 0) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个板块");
        return ReplyMessage(frame, reply);
    }
    const std::vector<Trade> trades = m_market.quotes.TradesOf(block);
    const size_t limit = asked.limit() > 0 ? static_cast<size_t>(asked.limit()) : trades.size();
    for (size_t i = static_cast<size_t>(std::max(asked.start(), 0));
         i < trades.size() && reply.records_size() < static_cast<int>(limit); ++i)
        WriteTrade(asked.code(), m_market.quotes.Now().date, trades[i], *reply.add_records());
    ReplyMessage(frame, reply);
}

template <class Asked>
void BlockClient::Subscribe(const Frame& frame, bool withIndicators, bool on) {
    Asked asked;
    if (!Parse(frame, asked))
        return;
    const Subscription subscription{.request = frame.request,
                                    .block = FindBlock(asked.code()),
                                    .type = asked.type(),
                                    .period = static_cast<Period>(asked.period()),
                                    .withIndicators = withIndicators};
    std::erase_if(m_subscriptions, [&subscription](const Subscription& one) { return one.IsSame(subscription); });
    if (!on) {
        blockhqtcp::CancelSubscribeRsp reply;
        return ReplyMessage(frame, reply);
    }
    if (subscription.block < 0)
        return ReplyError(frame, 404, u8"没有这个板块");
    m_subscriptions.push_back(subscription);
    PushNews(m_subscriptions.back());
}

}  // namespace peers
