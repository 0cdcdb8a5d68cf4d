#include "reports/panels/PanelFeed.h"

#include <mutex>
#include <utility>
#include <vector>

#include "common/QuoteRecord.h"
#include "helpers/quotes/QuoteWrapper.h"
#include "marketdata/IRealTimeQuote.h"
#include "outside/sharedon/TimeHelper.h"

// The data center holds it, maybe longer than the panel lives.
class CPanelFeed::Inbox final : public common::QuoteReceiver {
public:
    struct Letter {
        int id;
        common::Result result;
        common::QuoteRecord record;
    };

    Inbox(CMailbox::Address mailbox, CMailbox::Work wake) : m_mailbox(std::move(mailbox)), m_wake(std::move(wake)) {}

    void onQuote(int id, const common::Result& result, common::QuoteRecord& record) override {
        {
            const std::lock_guard guard(m_lock);
            m_waiting.push_back({id, result, std::move(record)});
            if (m_waiting.size() > 1)
                return;
        }
        m_mailbox.Post(m_wake);
    }

    std::vector<Letter> Take() {
        const std::lock_guard guard(m_lock);
        return std::exchange(m_waiting, {});
    }

private:
    const CMailbox::Address m_mailbox;
    const CMailbox::Work m_wake;
    std::mutex m_lock;
    std::vector<Letter> m_waiting;
};

int ServerDate() {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    return static_cast<int>(date);
}

CPanelFeed::CPanelFeed(common::QuoteDataCallBacker& owner, std::function<void()> taken)
    : m_owner(owner),
      m_taken(std::move(taken)),
      m_inbox(std::make_shared<Inbox>(m_mailbox.GetAddress(), [this] { HandOnWaiting(); })) {}

int CPanelFeed::SubscribeQuote(const common::CodeID& code) {
    return SubscribeTable({common::SORT_ASCENDING, common::FieldType_ChangeRate, {code}, 100, 0, nullptr});
}

int CPanelFeed::SubscribeTable(common::RTableQuoteSubscribe request) {
    const auto quotes = IRealTimeQuote::instance();
    const int id = quotes->generateRequestID();
    request.callback = m_inbox;
    const common::Result result = quotes->subscribeRTableQuoteBatch(id, request);
    // Of several codes, those that found a server are subscribed although the result is not ok.
    return Keep(id, request.codes.size() > 1 ? common::Result() : result,
                [id] { IRealTimeQuote::instance()->unsubscribeRTableQuoteBatch(id); });
}

int CPanelFeed::SubscribeAfterHours(const common::CodeID& code) {
    const auto quotes = IRealTimeQuote::instance();
    const int id = quotes->generateRequestID();
    return Keep(id, quotes->subscribeAfterHoursQuote(id, {{code}, m_inbox}),
                [id] { IRealTimeQuote::instance()->unsubscribeAfterHoursQuote(id); });
}

int CPanelFeed::RequestTrades(const common::CodeID& code, int date) {
    if (!m_wrapper)
        m_wrapper = IQuoteWrapper::create();
    const int id = m_wrapper->newRequestID();
    return Keep(id, m_wrapper->requestDealTickData(id, {code, date ? date : ServerDate(), m_inbox}),
                [this, id] { m_wrapper->cancelDealTickData(id); });
}

int CPanelFeed::Keep(int id, const common::Result& result, std::function<void()> cancel) {
    if (!result.ok) {
        cancel();  // a part of it may stand
        return -1;
    }
    m_open[id] = std::move(cancel);
    return id;
}

void CPanelFeed::Cancel() {
    for (const auto& [id, cancel] : std::exchange(m_open, {}))
        cancel();
}

void CPanelFeed::HandOnWaiting() {
    bool any = false;
    for (Inbox::Letter& letter : m_inbox->Take()) {
        if (!m_open.contains(letter.id))
            continue;
        common::HandOn(m_owner, letter.id, letter.result, letter.record);
        any = true;
    }
    if (any)
        m_taken();
}
