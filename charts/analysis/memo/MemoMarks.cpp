/*
 * Finds the bar to which a memo's moment belongs, draws the memos of a security on a chart and
 * shows their text under the mouse. DrawMemoMarks rebuilds m_marks on each drawing, and MouseMove
 * and BuildMemoTip search those rectangles, so hovering finds just what was drawn last.
 */
#include "charts/analysis/memo/MemoMarks.h"

#include <algorithm>

#include "charts/analysis/Resources.h"
#include "charts/data/KLineData.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/KLineSlice.h"
#include "outside/sharedon/LastTradingDay.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_mostTipLines = 6;

}  // namespace

uint64_t TimeToNumber(const CTime& time) {
    // 5 March 2024, 14:30:00 becomes 20240305143000000; the last three digits stand for
    // milliseconds.
    return std::strtoull(time.Format("%Y%m%d%H%M%S000"), nullptr, 10);
}

void LoadMemoIcons(CImageList& icons) {
    LoadImageStrip(icons, 3053, {c_memoIconSize, c_memoIconSize}, 0xFF00FF);
}

int BarOfMoment(std::span<const common::KlineBar> bars, short period, const CustomPeriod& custom, const CTime& moment) {
    const common::TermInfo term = PeriodToKlineType(period, custom);
    const auto beginning = [&term](uint64_t time) { return CKLineSlice::convert2KlineTime(time, term); };
    const uint64_t wanted = beginning(TimeToNumber(moment));
    // The first bar whose period begins after the wanted one; the bar before it holds the moment.
    // The bars must be in ascending order of time.
    const auto next =
        std::ranges::partition_point(bars, [&](const common::KlineBar& bar) { return beginning(bar.time) <= wanted; });
    if (next == bars.begin() || !IsRealBar(next[-1]))
        return -1;
    const uint64_t lastTradingDay = LastTradingDay(static_cast<int>(TimeToDateInt(moment)));
    // Only the last bar leaves a doubt. If daily bars end on Thursday, a moment on Friday, a
    // trading day, gets -1 because its bar is still to come; if they end on Friday, Saturday
    // counts to Friday.
    if (next == bars.end() && beginning(lastTradingDay * china::DATE_UNIT) > beginning(next[-1].time))
        return -1;
    return static_cast<int>(next - bars.begin()) - 1;
}

void CMemoMarks::DrawMemoMarks(CDC* dc, const common::CodeID& code, const Placer& place) {
    // Cleared even when marks are switched off, so that no tip appears where an icon used to be.
    m_marks.clear();
    const CMemoStore& store = CMemoStore::Get();
    if (!store.AreMarksShown())
        return;
    for (const size_t at : store.OfSecurity(code)) {
        const CMemoData& memo = store.All()[at];
        const std::optional<CPoint> middle = place(memo.time, memo.price);
        if (!middle)
            continue;
        if (!m_icons.GetSafeHandle())
            LoadMemoIcons(m_icons);
        // With 23 pixels the corner lies 11 left of and above the point, which puts the point on
        // the middle pixel.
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
        // Memos at the very same place share one tip; one that only overlaps is left out.
        if (!hovered || mark.place != hovered->place)
            continue;
        CString text = mark.text;
        text.Replace("\r\n", "\n");
        for (const std::string& part : text::Split(text.Str(), "\n")) {
            add(part);
            // The dots come as one more line, so a tip has at most seven.
            if (lines.GetSize() == c_mostTipLines)
                return add("……"), lines;
        }
    }
    return lines;
}

void CMemoMarks::MouseMove(UINT flags, CPoint point) {
    const Mark* hovered = MarkAt(point);
    const CRect place = hovered ? hovered->place : CRect();
    // The tip is rebuilt only when the mouse enters another mark or leaves one, not at each move.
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
