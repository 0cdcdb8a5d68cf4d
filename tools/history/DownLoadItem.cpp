#include "tools/history/DownLoadItem.h"

#include <algorithm>
#include <utility>

#include "helpers/text/Paths.h"
#include "helpers/text/StringTableRef.h"
#include "marketdata/IHistoryQuote.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Paths.h"
#include "platform/text/Language.h"
#include "tools/core/Services.h"
#include "tools/history/BarFile.h"

namespace {

constexpr int c_firstBars = 5000;
constexpr uint64_t c_timeout = 30000, c_asleep = 10000;

}  // namespace

CDownLoadItem::CDownLoadItem(common::CodeID code, const HistoryKind& kind, int row, std::function<void()> ended)
    : m_code(std::move(code)),
      m_kind(kind),
      m_row(row),
      m_file(GetFolderByKind(FOLDER_DATA).Str() + m_code.toString() + kind.fileEnding),
      m_ended(std::move(ended)) {}

common::KlineRequest CDownLoadItem::MakeRequest(int days) const {
    common::KlineRequest request;
    request.code = m_code;
    request.period.type = m_kind.period;
    request.attachIndicators = 0;
    request.urgency = common::Urgency::Background;
    const long today = TimeHelper::getServerDate();
    long first = days > 0 ? china::DateFromDays(china::DaysFromDate(today) - days + 1) : 0;
    // Never later than the newest bar on disk: nothing would ever fill the gap, or finish that bar.
    if (const long newest = barfile::NewestDate(m_file); china::IsDate(newest))
        first = std::min({newest, today, first ? first : newest});
    if (first == 0) {
        request.count = c_firstBars;
        return request;
    }
    request.begin = first * china::DATE_UNIT;
    request.end = today * china::DATE_UNIT + china::END_OF_DAY;
    return request;
}

void CDownLoadItem::Send(int days) {
    common::KlineRequest request = MakeRequest(days);
    request.callback = shared_from_this();
    const auto history = IHistoryQuote::instance();
    m_requestId = history->generateRequestID();
    BeginTimeAnew();
    m_state = Sent;
    // The code is a server's text, and names the file.
    if (!paths::IsPlainName(m_code.toString()) || !history->requestKlineData(m_requestId, request).ok)
        End(Done);  // no server has such data
}

void CDownLoadItem::onQuote(int, const common::Result& result, common::QuoteRecord& record) {
    auto* history = std::get_if<common::HistoryBars>(&record);
    if (!history || m_isAnswered.exchange(true))
        return;
    if (!result.ok) {
        IHistoryQuote::instance()->cancelKlineDataRequest(m_requestId);  // or it would be asked again
        return End(Refused);
    }
    // The data center's thread brings everybody's quotes, and must not wait for the disk.
    CThreadPool::instance()->addTask(
        [self = shared_from_this(), bars = std::move(history->bars)] { self->Store(bars); });
}

void CDownLoadItem::Store(const std::vector<common::KlineBar>& bars) {
    std::unique_lock lock(m_writing);
    if (m_state != Sent)
        return;
    const std::optional<int> changed = barfile::Merge(m_file, bars);
    m_received = bars.size();
    m_recordCount = changed.value_or(0);
    lock.unlock();
    End(changed ? Done : Unsaved);
}

void CDownLoadItem::End(State state) {
    State expected = Sent;
    if (m_state.compare_exchange_strong(expected, state))
        m_ended();
}

void CDownLoadItem::Cancel() {
    IHistoryQuote::instance()->cancelKlineDataRequest(m_requestId);
    const std::lock_guard lock(m_writing);
    m_state = Failed;
}

// After a sleep of the computer the data center asks again, and the answer has its whole time once more. While the line
// is away the time only stands still: a server that takes every line and answers nothing is given up in the end.
void CDownLoadItem::CheckTimeout(bool isLineReady) {
    const uint64_t now = SteadyClock::Now(), passed = now - std::exchange(m_lookedAt, now);
    if (passed >= c_asleep)
        m_sentAt = now;
    else if (!isLineReady)
        m_sentAt += passed;
    if (m_state != Sent || now - m_sentAt < c_timeout || m_isAnswered.exchange(true))
        return;
    IHistoryQuote::instance()->cancelKlineDataRequest(m_requestId);
    End(Failed);
}

void CDownLoadItem::BeginTimeAnew() {
    m_sentAt = m_lookedAt = SteadyClock::Now();
}

CString CDownLoadItem::ResultText() const {
    if (m_state == Unsaved)
        return QuoteText(m_kind.name) + text::InUsersCharacters("保存失败");
    if (m_state == Refused)
        return QuoteText(m_kind.name) + text::InUsersCharacters("下载失败");
    if (m_state == Failed)
        return QuoteText(m_kind.timedOut);
    if (m_recordCount > 0)
        return QuoteText(m_kind.updated);
    // The days' text says that there are none at all.
    return m_kind.period == common::TermType_Day && m_received > 0 ? CString() : QuoteText(m_kind.nothing);
}
