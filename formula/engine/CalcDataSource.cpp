/*
 * Gathers what formulas calculate with for one security and period: bars as a series of numbers
 * per field, finance and live values, the market's index and indicator records. SetCodeInfo comes
 * first, because requests, units and times depend on it; PrepareData then loads the bars into the
 * series that the other methods read. The Fetch methods return work to be run later, which holds
 * copies and shared owners instead of this object. The index is a second source of the same class,
 * set to the matching period whenever it is asked for.
 */
#include "formula/engine/CalcDataSource.h"

#include <atomic>
#include <cmath>

#include "diagram/foundation/QXCalculate.h"
#include "formula/Calcora.h"
#include "formula/engine/FinanceFields.h"
#include "formula/engine/PeriodCodes.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/KLineSlice.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradingDays.h"
#include "platform/system/Wait.h"
#include "platform/system/WaitedWork.h"

namespace {

// Cuts the last three digits off the time of day: 93000000 becomes 93000.
constexpr uint64_t SECOND_UNIT = 1000;
constexpr int BARS_OF_A_DAY = 240;

// A request to a web service cannot be broken off, only left: so it has a thread of its own, and who waits can be
// freed.
CCalcDataSource::Fetch Leavable(CCalcDataSource::Fetch fetch) {
    return [fetch = std::move(fetch)] {
        // Shared with the task, which may finish after the wait has ended and must still have a
        // flag to set.
        const auto done = std::make_shared<std::atomic<bool>>(false);
        // The waker is taken here, on the thread that waits; within the task it would be that of
        // the pool's thread.
        CThreadPool::instance()->addTask([fetch, done, asker = waits::Waker::OfThisThread()] {
            fetch();
            *done = true;
            // Comes after the flag: a waiter woken before it would find its condition still false.
            asker->Wake();
        });
        // Ends when the work is done, when it is given up or when the time is over; the caller is
        // not told which.
        waits::Until([&] { return *done || waits::WaitedWork::IsGivenUp(); }, TimeLimits::Get().firstQuote);
    };
}

}  // namespace

CCalcDataSource::CCalcDataSource(std::shared_ptr<IQuoteDataProvider> provider)
    : m_provider(std::move(provider)), m_period(PERIOD_DAY) {}

bool CCalcDataSource::SetCodeInfo(const common::CodeProperty& code, short period, int adjustKind,
                                  const common::TermInfo& custom) {
    // What is followed belongs to the old code, so it is let go before m_code changes.
    if (code.code != m_code.code)
        m_dynaInfo.reset();
    // Compared before the members are overwritten. A new price unit or lot size alone is stored
    // but does not count as a change. The series stay as they are until new bars are set.
    const bool isOther =
        code.code != m_code.code || period != m_period || adjustKind != m_adjustKind || custom != m_custom;
    m_code = code;
    m_period = period;
    m_adjustKind = adjustKind;
    m_custom = custom;
    return isOther;
}

bool CCalcDataSource::GetTerm(common::TermInfo& term) const {
    if (m_period != PERIOD_CUSTOM)
        return TermTypeFromPeriod(m_period, term);
    term = m_custom;
    return true;
}

bool CCalcDataSource::HasTime() const {
    return m_period == PERIOD_CUSTOM ? m_custom.type == common::TermType_Minute1 : HasTimeOfDay(m_period);
}

common::KlineRequest CCalcDataSource::OwnRequest(const common::KlineRequest& request) const {
    common::KlineRequest own = request;
    own.callback = nullptr;
    // An empty code marks a request that cannot be made because the period has no term;
    // PrepareData and FetchBars look for it and stop.
    if (!GetTerm(own.period))
        own.code.code.clear();
    return own;
}

bool CCalcDataSource::PrepareData(const common::KlineRequest& request) {
    const common::KlineRequest own = OwnRequest(request);
    if (!m_provider || own.code.code.empty())
        return false;
    if (!m_bars)
        m_bars = m_provider->CreateBarFeed();
    const std::vector<common::KlineBar> bars = m_bars->GetBars(own);
    // Without new bars the series keep what they had.
    if (bars.empty())
        return false;
    SetBars(bars);
    return true;
}

CCalcDataSource::Fetch CCalcDataSource::FetchBars(const common::KlineRequest& span) {
    const common::KlineRequest own = OwnRequest(span);
    if (!m_provider || own.code.code.empty())
        return [] {};
    if (!m_bars)
        m_bars = m_provider->CreateBarFeed();
    // Owns the feed, so it can still run after Clear has dropped m_bars. The bars it gets do not
    // enter the series; that is left to PrepareData.
    return [feed = m_bars, own] { feed->GetBars(own); };
}

CCalcDataSource::Fetch CCalcDataSource::FetchIndex(const common::KlineRequest& span) {
    // Has to come before IndexRequest, which uses m_index without a test.
    CCalcDataSource* index = GetIndex();
    return index ? index->FetchBars(IndexRequest(span)) : [] {};
}

CCalcDataSource::Fetch CCalcDataSource::FetchFinance() {
    return Leavable([provider = m_provider, code = m_code.code] {
        common::FinanceData data;
        if (provider)
            provider->GetFinanceData(code, &data);
    });
}

CCalcDataSource::Fetch CCalcDataSource::FetchIndicators(IndicatorKind kind, const common::KlineRequest& span) {
    IIndicators* service = m_provider ? m_provider->GetIndicators() : nullptr;
    if (!service)
        return [] {};
    if (!m_indicators)
        m_indicators = std::make_shared<CIndicatorsDataWrapper>(*service);
    // The question and the number of bars are fixed now, not when the work runs, so a later change
    // of code or period does not reach it.
    return Leavable([indicators = m_indicators, question = IndicatorQuestion(kind, span), bars = GetBarCount()] {
        indicators->Fetch(question, bars);
    });
}

void CCalcDataSource::FollowDynaInfo() {
    // Followed once per code: SetCodeInfo resets it for another code, and the next call begins
    // anew.
    if (m_provider && !m_dynaInfo)
        m_dynaInfo = m_provider->FollowDynaInfo(m_code.code);
}

CCalcDataSource::Fetch CCalcDataSource::FetchDynaInfo() {
    FollowDynaInfo();
    // followed is not used inside; holding it keeps the following alive as long as the work
    // exists.
    return [provider = m_provider, code = m_code, followed = m_dynaInfo] {
        if (provider)
            provider->GetDynaValue(code, 0);
    };
}

void CCalcDataSource::Clear() {
    // The provider and m_dynaInfo stay; the latter is let go with a change of code.
    m_series = {};
    m_bars.reset();
    m_index.reset();
    m_indicators.reset();
}

void CCalcDataSource::SetBars(const std::vector<common::KlineBar>& bars) {
    const size_t count = bars.size();
    // A unit of 0 would divide by zero and counts as 1. With a unit of 1000, a price of 12340
    // becomes 12.34.
    const double priceUnit = m_code.priceUnit == 0 ? 1 : m_code.priceUnit;
    const double lotSize = m_code.lotSize > 0 ? m_code.lotSize : 1;
    const bool hasTime = HasTime();
    Series series;
    // Every field gets the full length, so that one bar index fits them all; those that the bars
    // do not bring stay at NO_VALUE.
    for (int field = QUOTE_DATE; field <= QUOTE_DDZ; ++field)
        series[field].assign(count, NO_VALUE);
    for (size_t i = 0; i < count; ++i) {
        const common::KlineBar& bar = bars[i];
        series[QUOTE_DATE][i] = static_cast<double>(bar.time / china::DATE_UNIT);
        series[QUOTE_TIME][i] = hasTime ? static_cast<double>(bar.time % china::DATE_UNIT / SECOND_UNIT) : 0;
        series[QUOTE_OPEN][i] = bar.open / priceUnit;
        series[QUOTE_HIGH][i] = bar.high / priceUnit;
        series[QUOTE_LOW][i] = bar.low / priceUnit;
        series[QUOTE_CLOSE][i] = bar.close / priceUnit;
        // A part of a lot counts as a whole one: a volume of 250 with lots of 100 gives 3.
        series[QUOTE_VOLUME][i] = std::ceil(static_cast<double>(bar.volume) / lotSize);
        series[QUOTE_AMOUNT][i] = bar.amount;
    }
    m_series = std::move(series);
}

void CCalcDataSource::ContinueWith(const CCalcDataSource& newer) {
    // Where both have bars the newer ones win: with times 1, 2, 3, 4 here and 3, 4, 5 there, older
    // falls from 4 to 2 and the result is 1 to 5. Both must be in order of time. An empty newer
    // source changes nothing.
    int older = GetBarCount();
    while (older > 0 && newer.GetBarCount() > 0 && GetBarTime(older - 1) >= newer.GetBarTime(0))
        --older;
    for (int field = QUOTE_DATE; field <= QUOTE_DDZ; ++field) {
        m_series[field].resize(older);
        m_series[field].insert(m_series[field].end(), newer.m_series[field].begin(), newer.m_series[field].end());
    }
}

void CCalcDataSource::KeepWhole(int whole) {
    const std::vector<double>& dates = m_series[QUOTE_DATE];
    // Keeps at most the last whole bars and, where bars have a time, moves the cut on to the next
    // day, so that no part of a day is left in front. With days of 240 bars, 300 bars and a whole
    // of 100, first goes from 200 to 240 and 60 bars remain. If no further day begins, none
    // remain.
    int first = std::max(GetBarCount() - whole, 0);
    while (first > 0 && first < GetBarCount() && HasTime() && dates[first] == dates[first - 1])
        ++first;
    for (int field = QUOTE_DATE; field <= QUOTE_DDZ; ++field)
        m_series[field].erase(m_series[field].begin(), m_series[field].begin() + first);
}

void CCalcDataSource::Cut(const CCalcDataSource& from, int first, int end) {
    // The bar at end is left out. Both places must lie within the other source, which may not be
    // this one, as assign cannot read from the vector that it fills.
    for (int field = QUOTE_DATE; field <= QUOTE_DDZ; ++field)
        m_series[field].assign(from.m_series[field].begin() + first, from.m_series[field].begin() + end);
}

const std::vector<double>& CCalcDataSource::SeriesOf(const Series& series, unsigned short fieldId) {
    // An id beyond the fields gives the first series instead of reading past the end.
    return series[fieldId < series.size() ? fieldId : 0];
}

uint64_t CCalcDataSource::GetBarTime(int bar) const {
    // Puts together what SetBars took apart, without the last three digits. Where the period has
    // no time of day, the date alone remains.
    return static_cast<uint64_t>(m_series[QUOTE_DATE][bar]) * china::DATE_UNIT +
           static_cast<uint64_t>(m_series[QUOTE_TIME][bar]) * SECOND_UNIT;
}

uint64_t CCalcDataSource::GetBarBegin(int bar) const {
    return m_period == PERIOD_MINUTE_POINTS ? BeginOfPoint(GetBarTime(bar)) : GetBarTime(bar);
}

int CCalcDataSource::GetPeriodValue() const {
    return PeriodIndexFromCode(m_period);
}

common::KlineRequest CCalcDataSource::BuildKlineRequest() const {
    common::KlineRequest request;
    request.callerFlag = 1;
    request.code = m_code.code;
    request.count = -1;
    request.adjust = m_adjustKind;  // prices of other periods are compared with ours
    request.attachIndicators = 0;
    // Spans the bars at hand, from the first to the last; without bars, begin and end keep their
    // defaults.
    if (GetBarCount() > 0) {
        request.begin = GetBarTime(0);
        request.end = GetBarTime(GetBarCount() - 1);
    }
    return request;
}

common::KlineRequest CCalcDataSource::BuildWholeRequest(int whole) const {
    common::KlineRequest request = BuildKlineRequest();
    request.begin = 0;
    request.end = TimeHelper::getServerDateTime();
    // Asks for more than whole, so that KeepWhole has a bar before its cut and can see whether a
    // day begins there.
    request.count = whole + BARS_OF_A_DAY;
    request.urgency = common::Urgency::Shown;  // the chart has its bars
    return request;
}

double CCalcDataSource::GetCapital() {
    if (m_code.code.type == common::TYPE_INDEX)
        return 0;
    const double shares = GetFinance(FINANCE_FLOAT_SHARES);
    // In lots, as the volume is: 1000000 shares in lots of 100 give 10000. NO_VALUE must pass
    // undivided, or it could no longer be recognised.
    return shares == NO_VALUE || m_code.lotSize <= 0 ? shares : shares / m_code.lotSize;
}

double CCalcDataSource::GetFinance(int id) {
    common::FinanceData data;
    const bool known = m_provider && m_provider->GetFinanceData(m_code.code, &data);
    return known ? CQXCalculate::GetDataByID(id, &data) : NO_VALUE;
}

double CCalcDataSource::GetDynaInfo(int id) {
    FollowDynaInfo();
    return m_provider ? m_provider->GetDynaValue(m_code, id) : NO_VALUE;
}

CCalcDataSource* CCalcDataSource::GetIndex() {
    common::TermInfo term;
    common::CodeProperty index;  // with the lots of an index
    index.code = MarketIndexOf(m_code);
    index.priceUnit = m_code.priceUnit;
    // Null without a provider, without an index for the security's market, or when the period has
    // no term.
    if (!m_provider || index.code.code.empty() || !GetTerm(term))
        return nullptr;
    // Kept between calls and owned by this object, so the returned pointer is good until Clear.
    if (!m_index)
        m_index = std::make_unique<CCalcDataSource>(m_provider);
    // Set on each call, because the code or period may have changed since. Minute points are
    // compared with one-minute bars of the index.
    m_index->SetCodeInfo(index, m_period == PERIOD_MINUTE_POINTS ? PERIOD_MINUTE1 : m_period, m_adjustKind, m_custom);
    return m_index.get();
}

// The first bar whole too: ours may begin later in it, with the security's first trade.
common::KlineRequest CCalcDataSource::IndexRequest(common::KlineRequest span) const {
    span.code = m_index->GetCode().code;
    if (GetTerm(span.period))
        span.begin = CKLineSlice::convert2KlineTime(span.begin, span.period);
    span.end = RequestEnd(span.end, HasTime());
    return span;
}

bool CCalcDataSource::GetIndexData(unsigned short fieldId, CCalcSeries& result) {
    CCalcDataSource* index = GetIndex();
    if (!index || GetBarCount() == 0 || !index->PrepareData(IndexRequest(BuildKlineRequest())))
        return false;
    const std::vector<double>& values = index->GetSeries(fieldId);
    // Kept from bar to bar, as both sources run forward in time. A bar without a match leaves its
    // place in result untouched. The result must not be longer than the bars here.
    int at = 0;
    for (int i = 0; i < result.Count(); ++i) {
        if (!MatchBarTime(*this, i, *index, at))
            continue;
        // A point that begins at its own time spans no time yet. Ids below QUOTE_VOLUME then take
        // the index's opening price, the others 0.
        const bool isOpening = m_period == PERIOD_MINUTE_POINTS && GetBarBegin(i) == GetBarTime(i);
        if (isOpening)  // one price, and nothing traded yet
            result[i] = fieldId < QUOTE_VOLUME ? index->GetSeries(QUOTE_OPEN)[at] : 0;
        else
            result[i] = values[at];
    }
    return true;
}

CIndicatorsDataWrapper::Question CCalcDataSource::IndicatorQuestion(IndicatorKind kind,
                                                                    const common::KlineRequest& span) const {
    // Only the profit ratio is asked with the adjustment; for the other kinds the question stays
    // the same when the adjustment changes.
    const int adjustKind = kind == INDICATOR_PROFIT_RATIO ? m_adjustKind : 0;
    // Begin and end are cut to whole days, so that requests which differ only in the time of day
    // ask the same. A begin of 0 becomes the first date that TradingDays knows.
    const uint64_t firstDay = std::max<uint64_t>(span.begin / china::DATE_UNIT, TradingDays::FIRST_DATE);
    return {kind, m_code.code, adjustKind, firstDay * china::DATE_UNIT, span.end / china::DATE_UNIT * china::DATE_UNIT};
}

std::vector<std::vector<double>> CCalcDataSource::GetIndicators(IndicatorKind kind) {
    // Made by FetchIndicators, so without that call there is nothing to read.
    if (!m_indicators)
        return {};
    const std::vector<IndicatorRecord> records = m_indicators->GetRecords(IndicatorQuestion(kind, BuildKlineRequest()));
    if (records.empty())
        return {};
    const int count = GetBarCount();
    // The first record decides how many series there are; the others must have at least as many
    // values.
    std::vector<std::vector<double>> series(records.front().values.size(), std::vector<double>(count, NO_VALUE));
    auto record = records.begin();
    for (int i = 0; i < count; ++i) {
        const uint64_t day = GetBarTime(i) / china::DATE_UNIT * china::DATE_UNIT;
        // Bars and records go forward together, which needs both in order of time. The record
        // stays in place while the day lasts, so all bars of a day get its values. With records
        // for days 3 and 5, a bar of day 4 keeps NO_VALUE.
        while (record != records.end() && record->time < day)
            ++record;
        // Bars later than the last record keep NO_VALUE as well.
        if (record == records.end())
            break;
        for (size_t value = 0; value < series.size() && record->time == day; ++value)
            series[value][i] = record->values[value];
    }
    return series;
}
