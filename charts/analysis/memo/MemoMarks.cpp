#include "charts/analysis/memo/MemoMarks.h"

#include <algorithm>

#include "charts/analysis/Resources.h"
#include "helpers/quotes/ChartPeriod.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_mostTipLines = 6;
constexpr uint64_t c_dateUnit = 1000000000;

// What comes after the newest bar and is still its own: the rest of its day with a weekend behind it, or of its week,
// month or longer.
bool IsOfNewestBar(const common::KlineBar& newest, short period, const CTime& moment) {
    const int date = static_cast<int>(newest.time / c_dateUnit);
    const CTime day(date / 10000, date / 100 % 100, date % 100, 0, 0, 0);
    const int months = period == PERIOD_MONTH ? 1 : period == PERIOD_QUARTER ? 3 : period == PERIOD_YEAR ? 12 : 0;
    const auto monthOf = [](const CTime& time) { return time.GetYear() * 12 + time.GetMonth() - 1; };
    if (months)
        return monthOf(moment) / months == monthOf(day) / months;
    const int weekday = (day.GetDayOfWeek() + 5) % 7;  // from Monday on
    return period == PERIOD_CUSTOM ||
           moment < day + CTimeSpan(period == PERIOD_WEEK || weekday >= 4 ? 7 - weekday : 1, 0, 0, 0);
}

}  // namespace

uint64_t TimeToNumber(const CTime& time) {
    return std::strtoull(time.Format("%Y%m%d%H%M%S000"), nullptr, 10);
}

void LoadMemoIcons(CImageList& icons) {
    LoadImageStrip(icons, 3053, {c_memoIconSize, c_memoIconSize}, 0xFF00FF);
}

// A bar bears the time of its end.
int BarOfMoment(std::span<const common::KlineBar> bars, short period, const CTime& moment) {
    const uint64_t time = TimeToNumber(moment), date = time / c_dateUnit;
    const bool byDate = IsDayPeriod(period, true);
    const auto ending = std::ranges::partition_point(
        bars, [&](const common::KlineBar& bar) { return byDate ? bar.time / c_dateUnit < date : bar.time < time; });
    const int index = static_cast<int>(ending - bars.begin());
    if (ending != bars.end() && ending->time / c_dateUnit == date)
        return index;
    if (ending == bars.end() && (bars.empty() || !IsOfNewestBar(bars.back(), period, moment)))
        return -1;
    const bool spansDays = IsMultiDayPeriod(period) || period == PERIOD_CUSTOM;
    return spansDays && index > 0 && ending != bars.end() ? index : index - 1;
}

void CMemoMarks::DrawMemoMarks(CDC* dc, const common::CodeID& code, const Placer& place) {
    m_marks.clear();
    if (!m_isShown)
        return;
    const CMemoStore& store = CMemoStore::Get();
    for (const size_t at : store.OfSecurity(code)) {
        const CMemoData& memo = store.All()[at];
        const std::optional<CPoint> middle = place(memo.time, memo.price);
        if (!middle)
            continue;
        if (!m_icons.GetSafeHandle())
            LoadMemoIcons(m_icons);
        const CPoint corner(middle->x - c_memoIconSize / 2, middle->y - c_memoIconSize / 2);
        m_icons.Draw(dc, memo.icon, corner, ILD_TRANSPARENT);
        m_marks.push_back({CRect(corner, CSize(c_memoIconSize, c_memoIconSize)), memo.text});
    }
}

const CMemoMarks::Mark* CMemoMarks::MarkAt(CPoint point) const {
    const auto found = std::ranges::find_if(m_marks, [&](const Mark& mark) { return mark.place.PtInRect(point); });
    return found == m_marks.end() ? nullptr : &*found;
}

CDrawTipDataArray CMemoMarks::BuildMemoTip(CPoint point) const {
    CDrawTipDataArray lines;
    const auto add = [&](const CString& text) {
        CDrawTipData line;
        line.SetParam(0, text);
        lines.Add(line);
    };
    const Mark* hovered = MarkAt(point);
    for (const Mark& mark : m_marks) {
        if (!hovered || mark.place != hovered->place)
            continue;
        for (const std::string& part : text::Split(mark.text.Str(), "\r\n")) {
            add(part);
            if (lines.GetSize() == c_mostTipLines)
                return add("……"), lines;
        }
    }
    return lines;
}

void CMemoMarks::MouseMove(UINT flags, CPoint point) {
    const Mark* hovered = MarkAt(point);
    const CRect place = hovered ? hovered->place : CRect();
    if (place != m_hovered) {
        m_hovered = place;
        m_tip.MouseMove(flags, {-1, -1});
        m_tip.RemoveAll();
        if (hovered)
            m_tip.AddData(0, place, BuildMemoTip(point), CQXDrawTip::ABOVE,
                          CQXDrawTip::BELOW);  // the bar's tip is below
    }
    m_tip.MouseMove(flags, point);
}
