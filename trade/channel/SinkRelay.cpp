#include "trade/channel/SinkRelay.h"

#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "trade/QuotePackets.h"
#include "trade/channel/Services.h"
#include "trade/channel/UiThread.h"
#include "trade/feedora/Feedora.h"

// What the engine knows in place of the sink. Posted tasks keep it alive, the sink does not wait for them.
class CSinkRelay::Inbox final : public IFeedoraSink, public std::enable_shared_from_this<Inbox> {
public:
    Inbox(IFeedoraSink& sink, Content content) : m_content(content), m_sink(&sink) {}

    void Close() {
        const std::lock_guard guard(m_lock);
        m_sink = nullptr;
        m_waiting.clear();
    }

    int OnStatus(const FeedoraStatus* status) override {
        if (status) {
            std::unique_lock lock(m_lock);
            Enter({.status = *status}, lock);
        }
        return 1;
    }

    int OnDataArrive(const char* bytes, int length) override {
        std::unique_lock lock(m_lock);
        if (m_content == Quotes && ReadQuoteHeader(bytes, length).type)
            EnterQuotes(bytes, length, lock);
        else
            Enter({.bytes = bytes && length > 0 ? std::string(bytes, length) : std::string()}, lock);
        return 1;
    }

private:
    struct Letter {
        std::optional<FeedoraStatus> status;
        std::string bytes;
        std::map<std::string, size_t> rows;  // of quotes: where the record of each code key begins
    };

    static std::string KeyOf(const QuoteReplyRecord& record) {
        return std::string(reinterpret_cast<const char*>(&record.key), sizeof record.key);
    }

    // A row that still waits is overwritten where it stands. A snapshot stays whole all the same.
    void EnterQuotes(const char* bytes, int length, std::unique_lock<std::mutex>& lock) {
        const uint16_t type = ReadQuoteHeader(bytes, length).type;
        Letter letter;
        size_t count = 0;
        for (const QuoteReplyRecord& record : ReadQuoteRecords(bytes, length)) {
            if (OverwriteWaiting(record) && type == c_quotePush)
                continue;
            letter.rows[KeyOf(record)] = sizeof(QuoteHeader) + letter.bytes.size();
            letter.bytes.append(record.bytes, record.Length());
            ++count;
        }
        if (count == 0 && type == c_quotePush)
            return;
        letter.bytes.insert(0, MakeQuoteHeader(type, count));
        Enter(std::move(letter), lock);
    }

    bool OverwriteWaiting(const QuoteReplyRecord& record) {
        const std::string key = KeyOf(record);
        bool found = false;
        for (Letter& letter : m_waiting) {
            if (const auto row = letter.rows.find(key); row != letter.rows.end()) {
                letter.bytes.replace(row->second, record.Length(), record.bytes, record.Length());
                found = true;
            }
        }
        return found;
    }

    void Enter(Letter letter, std::unique_lock<std::mutex>& lock) {
        if (!m_sink)
            return;
        m_waiting.push_back(std::move(letter));
        lock.unlock();
        const auto self = shared_from_this();
        if (IsUiThread()) {
            while (DeliverNext()) {
            }
        } else if (!PostToUi([self] { self->DeliverNext(); }, TradingMessage_Result)) {
            Close();
        }
    }

    bool DeliverNext() {
        std::unique_lock lock(m_lock);
        if (m_waiting.empty())
            return false;
        IFeedoraSink* sink = m_sink;
        const Letter letter = std::move(m_waiting.front());
        m_waiting.pop_front();
        lock.unlock();
        if (letter.status)
            sink->OnStatus(&*letter.status);
        else
            sink->OnDataArrive(letter.bytes.empty() ? nullptr : letter.bytes.data(), int(letter.bytes.size()));
        return true;
    }

    const Content m_content;
    std::mutex m_lock;
    IFeedoraSink* m_sink;  // null: closed
    std::deque<Letter> m_waiting;
};

CSinkRelay::CSinkRelay(IFeedoraSink& sink, Content content) : m_sink(sink), m_content(content) {}

CSinkRelay::~CSinkRelay() {
    Unregister();
}

int CSinkRelay::Register(const char* name) {
    if (m_handle)
        return m_handle;
    m_engine = Services().dataEngine;
    if (!m_engine)
        return 0;
    m_inbox = std::make_shared<Inbox>(m_sink, m_content);
    m_handle = m_engine->RegisterSink(m_inbox.get(), 0, name);
    return m_handle;
}

void CSinkRelay::Unregister() {
    if (!m_handle)
        return;
    m_inbox->Close();
    m_engine->UnregisterSink(std::exchange(m_handle, 0));
    m_inbox.reset();
}
