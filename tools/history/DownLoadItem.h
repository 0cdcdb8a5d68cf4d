#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "common/Kline.h"
#include "common/QuoteRecord.h"
#include "platform/text/CString.h"
#include "tools/core/Texts.h"

// A kind of history, with its texts in the string table.
struct HistoryKind {
    int id;
    common::TermType period;
    const char* fileEnding;
    int name, updated, timedOut, nothing;
};

inline constexpr HistoryKind c_historyKinds[] = {
    {16, common::TermType_Day, ".day.txt", c_daysText, c_daysUpdatedText, c_daysTimedOutText, c_noDaysText},
    {48, common::TermType_Minute5, ".5.txt", c_fiveMinutesText, c_fiveMinutesUpdatedText, c_fiveMinutesTimedOutText,
     c_noFiveMinutesText},
    {192, common::TermType_Minute1, ".1.txt", c_minutesText, c_minutesUpdatedText, c_minutesTimedOutText,
     c_noMinutesText},
};

// One kind of history of one security, on its way from the data center to its file.
class CDownLoadItem final : public common::QuoteReceiver, public std::enable_shared_from_this<CDownLoadItem> {
public:
    // `ended` is called on any thread, at most once; after it the result stands.
    CDownLoadItem(common::CodeID code, const HistoryKind& kind, int row, std::function<void()> ended);

    void Send(int days);                  // 0: what the file lacks
    void Cancel();                        // waits while the file is written; afterwards it is left alone
    void CheckTimeout(bool isLineReady);  // every second
    void BeginTimeAnew();

    int Row() const { return m_row; }
    bool HasEnded() const { return m_state > Sent; }
    bool HasTimedOut() const { return m_state == Failed; }
    bool HasFailed() const { return m_state > Done; }
    CString ResultText() const;

private:
    enum State { Queued = 1, Sent, Done, Failed, Refused, Unsaved };  // the failures come last

    common::KlineRequest MakeRequest(int days) const;
    void onQuote(int, const common::Result& result, common::QuoteRecord& record) override;
    void Store(const std::vector<common::KlineBar>& bars);
    void End(State state);

    const common::CodeID m_code;
    const HistoryKind& m_kind;
    const int m_row;
    const std::string m_file;
    const std::function<void()> m_ended;
    int m_requestId = 0;
    uint64_t m_sentAt = 0, m_lookedAt = 0;

    std::mutex m_writing;
    std::atomic<State> m_state = Queued;
    std::atomic<bool> m_isAnswered = false;
    size_t m_received = 0;
    int m_recordCount = 0;  // new or changed bars
};
