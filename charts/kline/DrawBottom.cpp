/*
 * Draws the strip below a chart: date marks under bars, or clock times under a minute chart, with
 * a box for the period and a tip at the cursor. Positions and texts come from the owner, while
 * SetPeriod and SetCursorBar prepare the label and the tip that are drawn later. LabelRect divides
 * the strip between the marks and the box, so the drawing methods agree on where the box begins.
 */
#include "charts/kline/DrawBottom.h"

#include "charts/data/PeriodName.h"
#include "charts/data/Texts.h"
#include "charts/drawing/ChartColors.h"
#include "charts/drawing/Marks.h"
#include "diagram/foundation/SettingsColor.h"

namespace {

constexpr int c_periodTextColor = 44;  // item of the settings' colours

}  // namespace

CDrawBottom::CDrawBottom(CManagerBase* host, IRegionNode* region) : m_pOwner(host) {
    m_pRegionNode = region;
    m_bVisible = TRUE;
    // Read before the period and its menu are set up, since GetCustomPeriodText builds its text
    // from it.
    m_custom = host->GetMultiDayLine();
    SetPeriod(PERIOD_DAY);
    BuildPeriodMenu();
}

CString CDrawBottom::GetCustomPeriodText(bool withAccelerator) const {
    const CString unit = m_custom.unit == CustomPeriod::minutes ? ChartText(c_minutesText) : ChartText(c_dayLineText);
    CString text;
    // The accelerator is for menus only: the label is drawn with DT_NOPREFIX and would show the
    // "&" itself.
    text.Format("%d%s(多)%s", m_custom.count, unit, withAccelerator ? "(&U)" : "");
    return text;
}

void CDrawBottom::SetPeriod(short period) {
    m_nPeriod = period;
    // The text is made here and not when drawing, so it shows the custom period as it was at this
    // call.
    m_strPeriodText = period == PERIOD_CUSTOM ? GetCustomPeriodText(false) : PeriodName(period);
    m_strPeriodText.Replace("分钟", "分");
}

void CDrawBottom::SetCursorBar(int bar, int x) {
    m_nTipX = x;
    // Uses the period set last; DrawOverlay only draws the finished text.
    m_strTip = m_pOwner->GetTipText(bar, m_nPeriod, x);
}

CRect CDrawBottom::LabelRect() {
    CRect rect = m_rect;
    // Without a label the width is 0. The empty rectangle then keeps DrawPeriodLabel from drawing
    // and, with the axis on the right, leaves the whole strip to the marks.
    const int width = m_nPeriodLabel == noLabel ? 0 : m_pOwner->GetBarX(-1);
    if (m_pOwner->IsYAxisLeft())
        rect.right = rect.left + width;
    else
        rect.left = rect.right - width;
    return rect;
}

int CDrawBottom::Draw(CDC* dc) {
    if (!dc || !m_bVisible || m_rect.IsRectEmpty())
        return 0;
    CQXBaseDC paper(dc);
    const COLORREF old = dc->GetTextColor();
    const int oldMode = dc->SetBkMode(TRANSPARENT);
    {
        // Font and pen last until the end of this block, so they are put back before the label
        // selects its own font.
        const CFontScope font(&paper, ChartFont(FONT_TIME_AXIS));
        const CPenScope pen(&paper, ChartColor(CHART_AXIS));
        paper.SetTextColor(ChartColor(CHART_TIME_AXIS_TEXT).color);
        const CRect label = LabelRect();
        const int end = m_pOwner->IsYAxisLeft() ? m_rect.right : label.left;
        // From free on, the next mark may begin; it moves right with each mark drawn.
        int first = 0, last = 0, free = m_rect.left;
        m_pOwner->GetVisibleRange(&first, &last);
        for (int bar = first; bar < last; ++bar) {
            CString text;
            // The loop jumps to the bar of the next mark and goes on behind it, so the following
            // search compares with the bar just marked.
            bar = m_pOwner->GetDateMarkText(bar, &text, m_nPeriod);
            if (bar < 0 || bar >= last)
                break;
            // GetBarX counts from the first visible bar, not from the first of all.
            const int x = m_pOwner->GetBarX(bar - first), width = paper.GetTextExtent(text).cx;
            // A mark that is too close to the last one or would not fit is left out, and the next
            // one is tried.
            if (x < free || x + width + 2 > end)
                continue;
            DrawLine(&paper, x, m_rect.top, x, m_rect.top + 5);
            CRect place(x + 2, m_rect.top, x + 2 + width, m_rect.bottom);
            paper.DrawText(text, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP);
            // A text 40 wide at x = 100 ends at 142, and the next mark may begin at 186: the gap
            // is a little more than one text.
            free = x + 2 * width + 6;
        }
    }
    DrawPeriodLabel(&paper);
    dc->SetBkMode(oldMode);
    dc->SetTextColor(old);
    return 0;
}

void CDrawBottom::DrawPeriodLabel(CDC* dc) {
    CRect rect = LabelRect();
    if (rect.IsRectEmpty())
        return;
    const CFontScope font(dc, ChartFont(FONT_PERIOD));
    const COLORREF border = ChartColor(CHART_AXIS).color;
    dc->Draw3dRect(&rect, border, border);
    dc->SetTextColor(SettingsColor(c_periodTextColor, ChartColor(CHART_BOTTOM_SWITCH_TEXT).color));
    CString text = m_nPeriodLabel == withMenu ? m_strPeriodText + "▲" : m_strPeriodText;
    // In a narrow box the addition goes first, so that number and unit remain readable.
    if (dc->GetTextExtent(text).cx > rect.Width())
        text.Replace("(多)", "");
    dc->DrawText(text, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

// A time every half hour, or as often as there is room for; the end of a day is the start of the next one.
void CDrawBottom::DrawFenshiAxis(CDC* dc) {
    if (m_rect.IsRectEmpty())
        return;
    CQXBaseDC paper(dc);
    const CFontScope font(&paper, ChartFont(FONT_TIME_AXIS));
    const COLORREF old = paper.SetTextColor(ChartColor(CHART_TIME_AXIS_TEXT).color);
    const int oldMode = dc->SetBkMode(TRANSPARENT);
    const auto [first, points] = m_pOwner->GetDayPart();
    const int days = max(m_pOwner->GetDayCount(), 1), last = days * points - 1;
    const int room = paper.GetTextExtent("09:30", 5).cx + 15, lastX = m_pOwner->GetBarX(last);
    int step = 30;
    // Measured at the right end: if 30 minutes take 19 pixels and a text needs 45, the step
    // doubles to 60 and then to 120 minutes. A step as long as the day ends the search.
    while (step < points && lastX - m_pOwner->GetBarX(last - step) < room)
        step *= 2;
    for (int day = 0; day < days; ++day) {
        // Starts at the first multiple of the step within the part shown: from minute 125 with a
        // step of 30 that is 150. The last minute of a day is left out.
        for (int minute = (first + step - 1) / step * step; minute < first + points - 1; minute += step) {
            const int x = m_pOwner->GetBarX(day * points + minute - first);
            // Keeps clear of the closing time, which is drawn after the loop in any case.
            if (x >= 0 && lastX - x >= room)
                DrawFenshiTime(&paper, day * points + minute, x);
        }
    }
    // Positions count from the start of the part shown, points from the start of the day, hence
    // first is added only to the point.
    DrawFenshiTime(&paper, first + last, lastX);
    dc->SetBkMode(oldMode);
    dc->SetTextColor(old);
}

void CDrawBottom::DrawFenshiTime(CDC* dc, int point, int x) {
    CString text;
    m_pOwner->GetTimeText(point, &text, TIME_CLOCK);
    const int half = dc->GetTextExtent(text).cx / 2;
    // The extra pixel makes up for halving an odd width: 31 becomes 15 to the left and 16 to the
    // right.
    CRect place(x - half, m_rect.top, x + half + 1, m_rect.bottom);
    dc->DrawText(text, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP);
}

int CDrawBottom::DrawOverlay(CDC* dc) {
    CRect area = m_rect;
    // The tip ends at a label on the right, so it does not cover the period.
    if (m_nPeriodLabel != noLabel && !m_pOwner->IsYAxisLeft())
        area.right = LabelRect().left;
    DrawAxisTip(dc, m_strTip, m_nTipX, -1, area);
    return 0;
}
