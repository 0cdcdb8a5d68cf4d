/*
 * Holds the minute points of several trading days in parallel arrays, one equal block per day with
 * the newest day last, while m_days counts the other way, from the newest day back. A full load of
 * the newest day and a single pushed point take the same path: UpdataTreadEx empties the day and
 * hands its points to UpdateMinuteData, which fills gaps and keeps the running totals. An earlier
 * day is replaced whole by UpdateHisTrend. The filled count and the totals belong to the newest
 * day alone. FillBars copies the result into bars, so it has to run after the points are in.
 */
#include "charts/data/FenshiData.h"

#include <algorithm>
#include <cmath>

#include "charts/Log.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// Some servers send texts, and the product of 1.001 and 1000 is less than 1001.
int WholePrice(double price) {
    return static_cast<int>(std::lround(price));
}

}  // namespace

// The early return looks only at the code, so a different day count for the same security is
// ignored unless force is set. Otherwise the points per day go back to the default, and a session
// of another length has to be set again afterwards.
bool CFenshiData::InitData(const common::CodeProperty& code, int total, bool force, int days) {
    if (code.code == m_code.code && !force && !m_prices.empty())
        return true;
    m_code = code;
    m_nPointsPerDay = POINTS_PER_DAY;
    // Zero days tells Resize to drop all old points instead of keeping the newest ones.
    m_nDays = 0;
    // A given day count wins over total. The division drops a started day, so two and a half days
    // of points make room for 2, and less than one day still gets 1.
    Resize(std::clamp(days > 0 ? days : total / m_nPointsPerDay, 1, c_maxDays));
    return false;
}

void CFenshiData::FreeData() {
    m_nDays = 0;
    m_days.clear();
    m_prices.clear();
    m_volumes.clear();
    m_averages.clear();
    m_amounts.clear();
    Resize(1);
    m_bars.Clear();
}

// FreeData leaves a single day, so the count is saved first and the room made again from it. The
// security stays as it is.
void CFenshiData::ClearData() {
    const int days = m_nDays;
    FreeData();
    Resize(days);
}

// Every position is computed from the points per day, so old points would land under wrong minutes
// after a change; that is why everything is emptied.
void CFenshiData::SetOnedayDataNum(int points) {
    m_nPointsPerDay = max(points, 2);
    ClearData();
}

// The newest days stay; with none kept everything is empty.
void CFenshiData::Resize(int days) {
    // The newest day sits at the end, so both cutting and padding happen at the front. Going from
    // 1 to 3 days of 241 points puts 482 empty ones before the existing 241.
    const auto resize = [&](auto& values) {
        const size_t total = size_t(days) * m_nPointsPerDay;
        if (m_nDays == 0)
            values.clear();
        if (values.size() > total)
            values.erase(values.begin(), values.end() - total);
        values.insert(values.begin(), total - values.size(), {});
    };
    resize(m_prices);
    resize(m_volumes);
    resize(m_averages);
    resize(m_amounts);
    // This still tests the old day count, so m_nDays may only be set at the end. m_days starts
    // with the newest day and therefore grows and shrinks at its back.
    if (m_nDays == 0) {
        m_days.clear();
        m_nFilled = 0;
        m_sumVolume = 0;
        m_dSumAmount = 0;
        ClearCallAuction();
    }
    m_days.resize(days);
    m_nDays = days;
}

// A count out of range is ignored, so dropping the oldest day when just one is left changes
// nothing, and m_days[0] stays valid.
void CFenshiData::SetDayCount(int days) {
    if (days >= 1 && days <= c_maxDays && days != m_nDays)
        Resize(days);
}

// A loaded day keeps the date that came with its points; just the days without points take theirs
// from the list.
void CFenshiData::SetDates(const std::vector<int>& days) {
    for (size_t i = 0; i < min(days.size(), m_days.size()); ++i) {
        if (!m_days[i].loaded)
            m_days[i].date = days[i];
    }
}

// A close of zero or less means unknown and leaves the earlier value standing. A known one goes
// both to the security and to the newest day.
void CFenshiData::TakePreClose(double preClose) {
    if (preClose <= 0)
        return;
    m_code.preClose = preClose;
    m_days[0].preClose = WholePrice(preClose);
}

// Closes are compared after rounding, so 1000.2 and 1000.4 count as equal and report nothing new.
bool CFenshiData::UpdatePreClose(double preClose) {
    if (m_nFilled > 0 || preClose <= 0 || WholePrice(preClose) == WholePrice(m_code.preClose))
        return false;
    TakePreClose(preClose);
    return true;
}

void CFenshiData::ClearDay(int daysBack) {
    const auto clear = [&](auto& values) {
        // With 5 days of 241 points, the day before the newest starts at (5 - 1 - 1) * 241 = 723.
        const auto begin = values.begin() + (m_nDays - 1 - daysBack) * m_nPointsPerDay;
        std::fill(begin, begin + m_nPointsPerDay, typename std::decay_t<decltype(values)>::value_type());
    };
    clear(m_prices);
    clear(m_volumes);
    clear(m_averages);
    clear(m_amounts);
    m_days[daysBack] = {};
    // The filled count and the totals describe the newest day, so clearing an earlier one must
    // leave them alone.
    if (daysBack > 0)
        return;
    m_nFilled = 0;
    m_sumVolume = 0;
    m_dSumAmount = 0;
}

// The program ran overnight: every day moves back by one, the oldest goes.
void CFenshiData::BeginDay() {
    // Read before anything moves, because ClearDay resets m_nFilled. At least one point must be
    // filled, which UpdateMinuteData checks before calling.
    const double close = m_prices[GetNewestStart() + m_nFilled - 1].price;
    const auto moveBack = [this](auto& values) {
        std::rotate(values.begin(), values.begin() + m_nPointsPerDay, values.end());
    };
    moveBack(m_prices);
    moveBack(m_volumes);
    moveBack(m_averages);
    moveBack(m_amounts);
    // The points rotate to the front and m_days to the back, since they are ordered oppositely.
    // Blocks A B C become B C A, and days C B A become A C B; ClearDay then wipes A, which now
    // stands in the newest place.
    std::rotate(m_days.begin(), m_days.end() - 1, m_days.end());
    ClearDay(0);
    ClearCallAuction();
    TakePreClose(close);  // until the new day tells its own
}

void CFenshiData::SetPoint(int point, int index, const common::TimeSharePoint& source) {
    m_prices[point] = {source.price, index};
    m_volumes[point] = source.volume;
    m_amounts[point] = source.amount;
    m_averages[point] = source.avgPrice;
}

// Of a minute without a trade.
void CFenshiData::KeepPriceBefore(int point, int index) {
    const int preClose = GetPreClose(m_nDays - 1 - point / m_nPointsPerDay);
    // Reads the point just before, so gaps must be filled in ascending order. The first minute of
    // a day starts from that day's previous close and not from the last point of the day before.
    // Volume and amount stay zero.
    m_prices[point] = {index ? m_prices[point - 1].price : preClose, index};
    m_averages[point] = index ? m_averages[point - 1] : preClose;
}

int CFenshiData::UpdataTreadEx(const std::vector<common::TimeSharePoint>& points, int daysBefore) {
    if (points.size() > static_cast<size_t>(m_nPointsPerDay))
        g_logger.Error("分时数据越界！Code[%s],Len[%d]", m_code.code.code, points.size());
    // The room can grow here but not shrink: with 4 days before it there are at least 5, and more
    // stay if they were there.
    const int days = max(m_nDays, min(daysBefore + 1, c_maxDays));
    Resize(days);
    ClearDay(0);
    double preClose = points.empty() ? 0 : points.front().preClose;
    const bool isPast = !points.empty() && static_cast<int>(points.front().time / china::DATE_UNIT) <
                                               LastTradingDay(TimeHelper::getServerDate());
    // Clearing the security's close keeps GetPreClose from falling back to today's value for a
    // past day.
    if (preClose <= 0 && isPast) {  // the first day of all: what is known of the security is today's
        m_code.preClose = 0;
    } else if (preClose <= 0) {
        if (const auto property = PropertyOf(m_code.code))
            preClose = property->preClose;
    }
    // Set before the points, so that minutes missing ahead of the first one can start from it even
    // when the points carry no close.
    TakePreClose(preClose);
    for (const common::TimeSharePoint& point : points)
        UpdateMinuteData(point);
    return m_nFilled;
}

// The order matters: a later date first moves the days, then gaps are filled, and just then is the
// point stored. Points of an older date or outside the day are refused before anything changes.
bool CFenshiData::UpdateMinuteData(const common::TimeSharePoint& point) {
    const int index = MinutePointIndex(point.time);
    const int date = static_cast<int>(point.time / china::DATE_UNIT);
    if (index < 0 || index >= m_nPointsPerDay || date < m_days[0].date)
        return false;
    if (date > m_days[0].date && m_nFilled > 0)
        BeginDay();
    m_days[0].date = date;
    m_days[0].loaded = true;
    TakePreClose(point.preClose);

    const int start = GetNewestStart();
    // With 3 minutes filled and a point for index 5, minutes 3 and 4 take the price of minute 2.
    for (; m_nFilled < index; ++m_nFilled)
        KeepPriceBefore(start + m_nFilled, m_nFilled);
    const int at = start + index;
    // A minute that is already there is replaced, so its old share leaves the totals before
    // SetPoint overwrites it. If 300 become 500, the sum grows by 200. Minutes filled as gaps have
    // no volume and take nothing away.
    if (index < m_nFilled) {
        m_sumVolume -= m_volumes[at];
        m_dSumAmount -= m_volumes[at] * m_prices[at].price;
    }
    SetPoint(at, index, point);
    m_sumVolume += point.volume;
    m_dSumAmount += point.volume * point.price;
    if (m_code.code.market == common::MARKET_BK)
        m_averages[at] = AverageOfBlock(at, m_sumVolume, m_dSumAmount);
    // A correction of an earlier minute must not shorten the day.
    m_nFilled = max(m_nFilled, index + 1);
    if (m_nFilled > 1)  // the matching is over, however early its last record came
        SyncCallAuction();
    return true;
}

// Their own does not come with every record, and is another one in those that are pushed.
double CFenshiData::AverageOfBlock(int point, uint64_t volume, double amount) const {
    // 100 at 10 and 300 at 12 give 4600 / 400 = 11.5. Without volume the average before it holds,
    // but the first point of a day gets 0 and does not reach into the previous day.
    return volume ? amount / volume : point % m_nPointsPerDay ? m_averages[point - 1] : 0;
}

// Replaces the whole day. An empty list or a day out of range leaves the stored points untouched.
int CFenshiData::UpdateHisTrend(int daysBack, int date, const std::vector<common::TimeSharePoint>& points) {
    if (points.empty() || daysBack < 0 || daysBack >= m_nDays)
        return GetPointCount();
    ClearDay(daysBack);
    // Has to follow ClearDay, which resets this entry, and precede the gap filling below, which
    // asks for the close of this day.
    m_days[daysBack] = {date, WholePrice(points.front().preClose), true};
    const int start = (m_nDays - 1 - daysBack) * m_nPointsPerDay;
    uint64_t volume = 0;
    double amount = 0;
    for (const common::TimeSharePoint& point : points) {
        const int index = MinutePointIndex(point.time);
        if (index < 0 || index >= m_nPointsPerDay)
            continue;
        if (point.price > 0) {
            SetPoint(start + index, index, point);
            volume += point.volume;
            amount += point.volume * point.price;
            if (m_code.code.market == common::MARKET_BK)
                m_averages[start + index] = AverageOfBlock(start + index, volume, amount);
        } else {
            g_logger.Error("分时数据错误，最新价小于等于0，最新价：%lf", point.price);
        }
    }
    if (daysBack == 0)
        m_nFilled = max(MinutePointIndex(points.back().time) + 1, 0);
    // An earlier day is over and is filled to its end; the newest one is filled just up to its
    // last record, so that minutes still to come stay empty.
    for (int i = 0; i < (daysBack ? m_nPointsPerDay : m_nFilled); ++i) {
        if (m_prices[start + i].price <= 0)
            KeepPriceBefore(start + i, i);
    }
    return GetPointCount();
}

// A minute without a price keeps the one before it, so that every value of an indicator stands under its minute. Days
// without a trade at the beginning have the close that the first other one tells.
void CFenshiData::FillBars() {
    CKLineData::Bars bars(GetPointCount());
    // m_days begins with the newest day, so the reverse search finds the oldest loaded one.
    const auto first = std::find_if(m_days.rbegin(), m_days.rend(), [](const Day& day) { return day.loaded; });
    double last = first != m_days.rend() && first->preClose > 0 ? first->preClose : double(m_code.preClose);
    for (int i = 0; i < static_cast<int>(bars.size()); ++i) {
        const int index = i % m_nPointsPerDay, date = GetDayDate(m_nDays - 1 - i / m_nPointsPerDay);
        // Index 120 is 690, or 11:30, and index 121 is 781, or 13:01: the midday break takes no
        // points.
        const int minute = index <= 120 ? 570 + index : 660 + index;
        last = m_prices[i].price > 0 ? m_prices[i].price : last;
        // Minute 571 gives 931, times 100000 is 93100000, read as 09:31:00.000 behind the date.
        // All four prices of the bar are the same.
        bars[i] = {date * china::DATE_UNIT + (minute / 60 * 100 + minute % 60) * 100000ull,
                   last,
                   last,
                   last,
                   last,
                   m_volumes[i],
                   m_amounts[i],
                   0};
    }
    m_bars.TakeBars(bars);
}

int CFenshiData::GetLoadedDays() const {
    return static_cast<int>(std::count_if(m_days.begin(), m_days.end(), [](const Day& day) { return day.loaded; }));
}

int CFenshiData::GetPointCount() const {
    // Empty earlier days count with their full room: 5 days of 241 points with 30 filled give 964
    // + 30 = 994.
    return m_nDays > 1 && GetLoadedDays() > 0 ? GetNewestStart() + m_nFilled : m_nFilled;
}

bool CFenshiData::HasDay(int daysBack) const {
    return daysBack >= 0 && daysBack < m_nDays && m_days[daysBack].loaded;
}

int CFenshiData::GetDayDate(int daysBack) const {
    return daysBack >= 0 && daysBack < m_nDays ? m_days[daysBack].date : 0;
}

int CFenshiData::GetPreClose(int daysBack) const {
    // A newest day without a close of its own falls back to the security's, whereas a loaded
    // earlier day keeps its own even if that is zero.
    const bool isKnown = HasDay(daysBack) && (daysBack > 0 || m_days[0].preClose > 0);
    return isKnown ? m_days[daysBack].preClose : WholePrice(m_code.preClose);
}

CString CFenshiData::GetDayText(int index) const {
    CString text;
    const int date = index >= 0 ? GetDayDate(m_nDays - 1 - index / m_nPointsPerDay) : 0;
    if (m_nDays > 1 && date > 0)
        text.Format("%04d %02d-%02d", date / 10000, date / 100 % 100, date % 100);
    return text;
}

int CFenshiData::GetPreCloseOfPoint(int index, bool useCurrent) const {
    if (useCurrent)
        return WholePrice(m_code.preClose);
    // With 3 days of 241 points, index 300 lies in block 1, which is 1 day back. A negative index
    // counts as the first point of the oldest day.
    return GetPreClose(m_nDays - 1 - max(index, 0) / m_nPointsPerDay);
}

CString CFenshiData::GetLastPriceText() const {
    if (!m_nFilled)
        return {};
    char text[64];
    FormatLongText(WholePrice(m_prices[GetNewestStart() + m_nFilled - 1].price), 0,
                   static_cast<int64_t>(m_code.priceUnit), m_code.decimals, text, VF_ZERO_BLANK);
    return text;
}
