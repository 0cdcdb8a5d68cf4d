/*
 * Carries answers from the data center to the owner's thread. Each question gets a Request as its
 * callback, which packs what comes into a letter for the shared Inbox; the first letter in an
 * empty inbox posts a wake to the mailbox, and HandOnWaiting then opens what has gathered in one
 * turn. m_open holds the way back for each request and decides whether its letters still count. It
 * has no lock, so asking, cancelling and handing on belong on one thread.
 */
#include "helpers/quotes/WindowFeed.h"

#include <mutex>
#include <utility>
#include <vector>

#include "common/QuoteRecord.h"
#include "marketdata/IRealTimeQuote.h"
#include "outside/sharedon/TimeHelper.h"

// Shared by the feed and its requests, so a late answer still finds it after the feed is gone.
class CWindowFeed::Inbox {
public:
    struct Letter {
        int id;
        CMailbox::Work handOn;
    };

    Inbox(CMailbox::Address mailbox, CMailbox::Work wake) : m_mailbox(std::move(mailbox)), m_wake(std::move(wake)) {}

    void Put(Letter letter) { Add(std::move(letter), false); }
    void PutNewest(Letter letter) { Add(std::move(letter), true); }

    // Empties the inbox, so the next letter posts a wake again; the caller hands on without the
    // lock.
    std::vector<Letter> Take() {
        const std::lock_guard guard(m_lock);
        return std::exchange(m_waiting, {});
    }

private:
    void Add(Letter letter, bool replaces) {
        {
            const std::lock_guard guard(m_lock);
            // Read before erasing: when a new page replaces the only letter, the list is empty for
            // a moment, yet the wake of the earlier one is still on its way and a second is not
            // needed.
            const bool isAwake = !m_waiting.empty();
            if (replaces)
                std::erase_if(m_waiting, [&](const Letter& earlier) { return earlier.id == letter.id; });
            m_waiting.push_back(std::move(letter));
            if (isAwake)
                return;
        }
        m_mailbox.Post(m_wake);
    }

    const CMailbox::Address m_mailbox;
    const CMailbox::Work m_wake;
    std::mutex m_lock;
    std::vector<Letter> m_waiting;
};

// The data center holds it, maybe longer than the window lives. The services number their requests each for itself, so
// the feed has numbers of its own.
class CWindowFeed::Request final : public common::QuoteReceiver, public IQuoteWrapperCallBacker {
public:
    Request(const CWindowFeed& feed, int id)
        : m_owner(feed.m_owner), m_rowOwner(feed.m_rowOwner), m_inbox(feed.m_inbox), m_id(id) {}

    // The record is moved out of the caller's hands. The id passed in is the service's and gives
    // way to the feed's own.
    void onQuote(int, const common::Result& result, common::QuoteRecord& record) override {
        m_inbox->Put({m_id, [owner = m_owner, id = m_id, result, record = std::move(record)]() mutable {
                          common::HandOn(*owner, id, result, record);
                      }});
    }
    void onQuoteRTableQuoteEx(int, const common::Result& result, const std::vector<TableQuoteEx>& rows) override {
        // A page without rows is not put in, so it cannot push out one that waits.
        if (!rows.empty())
            m_inbox->PutNewest({m_id, [owner = m_rowOwner, id = m_id, result, rows] {
                                    owner->onQuoteRTableQuoteEx(id, result, rows);
                                }});
    }

private:
    // Followed only by the letters, which HandOnWaiting opens.
    common::QuoteDataCallBacker* const m_owner;
    IQuoteWrapperCallBacker* const m_rowOwner;
    const std::shared_ptr<Inbox> m_inbox;
    const int m_id;
};

CWindowFeed::CWindowFeed(common::QuoteDataCallBacker& owner, std::function<void()> taken,
                         std::shared_ptr<IQuoteWrapper> wrapper)
    : m_owner(&owner),
      m_taken(std::move(taken)),
      m_wrapper(std::move(wrapper)),
      m_inbox(std::make_shared<Inbox>(m_mailbox.GetAddress(), [this] { HandOnWaiting(); })) {}

CWindowFeed::CWindowFeed(IQuoteWrapperCallBacker& owner, std::shared_ptr<IQuoteWrapper> wrapper)
    : m_rowOwner(&owner),
      m_wrapper(std::move(wrapper)),
      m_inbox(std::make_shared<Inbox>(m_mailbox.GetAddress(), [this] { HandOnWaiting(); })) {}

template <class Service, class Wanted>
int CWindowFeed::Ask(const std::shared_ptr<Service>& service, int serviceId, Wanted wanted,
                     common::Result (Service::*ask)(int, const Wanted&), common::Result (Service::*cancel)(int)) {
    const int id = ++m_lastId;
    wanted.callback = std::make_shared<Request>(*this, id);
    const common::Result result = (service.get()->*ask)(serviceId, wanted);
    // The entry must stand before HandOnWaiting next runs, or letters that came during the call
    // above would be skipped. Holding the service keeps it alive until the request is taken back.
    m_open[id] = [service, serviceId, cancel] { (service.get()->*cancel)(serviceId); };
    // Of several codes, those that found a server are subscribed although the result is not ok.
    if constexpr (requires { wanted.codes; }) {
        // A single code, as from SubscribeQuote, goes on to the check below and answers -1 when
        // refused.
        if (wanted.codes.size() > 1)
            return id;
    }
    if (result.ok)
        return id;
    Cancel(id);  // a part of it may stand
    return -1;
}

template <class Wanted>
int CWindowFeed::AskWrapper(const Wanted& wanted, common::Result (IQuoteWrapper::*ask)(int, const Wanted&),
                            common::Result (IQuoteWrapper::*cancel)(int)) {
    if (!m_wrapper)
        m_wrapper = IQuoteWrapper::create();
    return Ask(m_wrapper, m_wrapper->newRequestID(), wanted, ask, cancel);
}

int CWindowFeed::SubscribeQuote(const common::CodeID& code) {
    return SubscribeTable({common::SORT_ASCENDING, common::FieldType_ChangeRate, {code}, 100, 0, nullptr});
}

int CWindowFeed::SubscribeTable(const common::RTableQuoteSubscribe& request) {
    const auto quotes = IRealTimeQuote::instance();
    return Ask(quotes, quotes->generateRequestID(), request, &IRealTimeQuote::subscribeRTableQuoteBatch,
               &IRealTimeQuote::unsubscribeRTableQuoteBatch);
}

int CWindowFeed::SubscribeAfterHours(const common::CodeID& code) {
    const auto quotes = IRealTimeQuote::instance();
    return Ask(quotes, quotes->generateRequestID(), common::AfterHoursQuoteSubscribe{{code}, nullptr},
               &IRealTimeQuote::subscribeAfterHoursQuote, &IRealTimeQuote::unsubscribeAfterHoursQuote);
}

int CWindowFeed::RequestBars(const common::KlineRequest& request) {
    return AskWrapper(request, &IQuoteWrapper::requestKlineData, &IQuoteWrapper::cancelKlineData);
}

int CWindowFeed::RequestTrades(const common::CodeID& code, int date) {
    // The server's date, not the computer's clock, says what today is.
    return AskWrapper(common::TimeShareRequest{code, date ? date : TimeHelper::getServerDate(), nullptr},
                      &IQuoteWrapper::requestDealTickData, &IQuoteWrapper::cancelDealTickData);
}

int CWindowFeed::RequestEvents() {
    return AskWrapper(common::ShortTermRequest(), &IQuoteWrapper::requestShortTermData,
                      &IQuoteWrapper::cancelShortTermData);
}

int CWindowFeed::RequestCosts(const common::CostDistributionRequest& request) {
    return AskWrapper(request, &IQuoteWrapper::requestHisQuoteData, &IQuoteWrapper::cancelHisQuoteData);
}

int CWindowFeed::RequestRows(const QuoteTableRequest& request) {
    return AskWrapper(request, &IQuoteWrapper::requestQuoteTable, &IQuoteWrapper::cancelQuoteTable);
}

int CWindowFeed::RequestAfterHoursRows(const QuoteTableRequest& request) {
    return AskWrapper(request, &IQuoteWrapper::requestAfterHoursQuote, &IQuoteWrapper::cancelAfterHoursQuote);
}

// The entry is gone before the call, so an unknown id or a second cancel does nothing, and letters
// still waiting are skipped.
void CWindowFeed::Cancel(int id) {
    if (const auto request = m_open.extract(id))
        request.mapped()();
}

void CWindowFeed::Cancel() {
    // The map is emptied first, so the loop runs over its own copy whatever a cancel does to
    // m_open.
    for (const auto& [id, cancel] : std::exchange(m_open, {}))
        cancel();
}

void CWindowFeed::HandOnWaiting() {
    bool any = false;
    for (const Inbox::Letter& letter : m_inbox->Take()) {
        // Looked up anew for each letter, as the owner may cancel while it takes an earlier one:
        // with letters of 1, 2 and 2, cancelling 2 during the first skips both others.
        if (!m_open.contains(letter.id))
            continue;
        letter.handOn();
        any = true;
    }
    // Once a turn, and not when every letter was skipped.
    if (any && m_taken)
        m_taken();
}
