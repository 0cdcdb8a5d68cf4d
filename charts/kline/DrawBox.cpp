/*
 * Builds, sizes, fills, paints and drags a narrow column of named values. SetTrendData and
 * SetKLineData first call SetMode, which settles the rows, then put the values in by row id; Draw
 * prints the rows in their order. SetTitleTexts has to come before SetTrendData, which copies the
 * stored texts. The height follows from the number of rows and from the room that SetPosition
 * leaves, so both a change of rows and a change of place go through Resize.
 */
#include "charts/kline/DrawBox.h"

#include <algorithm>

#include "charts/data/Texts.h"
#include "charts/drawing/ChartColors.h"
#include "charts/drawing/Marks.h"
#include "diagram/foundation/DragLoop.h"
#include "diagram/foundation/DrawBase.h"
#include "diagram/foundation/Paper.h"
#include "diagram/foundation/QXCalculate.h"
#include "helpers/text/Dates.h"
#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/ChinaTime.h"
#include "platform/mfc/Wnd.h"

namespace {

constexpr int c_width = 80, c_border = 10, c_top = 6, c_bottom = 16, c_aboveName = 10, c_aboveValue = 3;

// Each id serves twice: ChartText turns it into the row's name, and Set finds the row by it.
enum RowId {
    DATE = 4479,
    TIME = 4403,
    PRICE = 4245,
    CHANGE = 4246,
    RATE = 4247,
    LEAD = 4481,
    AVERAGE = 4259,
    CURRENT_VOLUME = 4284,
    DECLARED_VOLUME = 4670,
    OPEN = 4260,
    HIGH = 4261,
    LOW = 4262,
    CLOSE = 4483,
    VOLUME = 4839,
    AMOUNT = 4272,
    BAR_RATE = 4484,
    TURNOVER = 4264,
    AMPLITUDE = 4274,
};

COLORREF SignColor(double value) {
    return ChartColor(value > 0 ? CHART_RISE : value < 0 ? CHART_FALL : CHART_FLAT).color;
}

// The divisor is cut to a whole number and raised to at least 1, so a price unit of 0 does not
// lead to a division by zero.
CString ValueText(double value, double divisor, int decimals, unsigned flags) {
    char text[64] = "";
    FormatUnitText(value, 0, std::max<int64_t>(static_cast<int64_t>(divisor), 1), decimals, text, flags);
    CString shown = text;
    return shown.Trim();
}

int HeightOf(CDC* dc, ChartFontId font, const CString& text) {
    const CFontScope scope(dc, ChartFont(font));
    return dc->GetTextExtent(text).cy;
}

CString Hint() {
    return ChartText(c_canBeDraggedText);
}

}  // namespace

void CDrawBox::SetMode(int mode) {
    // In the other mode the rows are rebuilt at every call. That drops the old values and also the
    // name that SetTrendData gives the last row for a declared volume.
    if (mode == m_nMode && mode == CHART_KLINE)  // an index may have other rows than the stock before
        return;
    m_nMode = mode;
    const auto row = [](int id) { return Row{id, ChartText(id), {}, 0}; };
    if (mode == CHART_FENSHI) {
        m_rows = {row(DATE), row(TIME), row(PRICE), row(CHANGE), row(RATE)};
        if (m_pOwner->GetShowAveragePrice())
            m_rows.push_back(m_pOwner->IsLeadCode(nullptr, false) ? row(LEAD) : row(AVERAGE));
        // This row must stay the last one, since SetTrendData renames the last row when the volume
        // is declared.
        m_rows.push_back(row(CURRENT_VOLUME));
    } else {
        m_rows = {row(DATE),   row(OPEN),   row(HIGH),     row(LOW),      row(CLOSE),
                  row(VOLUME), row(AMOUNT), row(BAR_RATE), row(TURNOVER), row(AMPLITUDE)};
    }
    Resize();
}

void CDrawBox::SetPosition(CPoint topLeft, int lowest) {
    // Moved first, because Resize keeps the top left corner and works out only the size.
    m_rect.MoveToXY(topLeft);
    m_nRoom = lowest - topLeft.y;
    Resize();
}

// The date takes two or three lines, which is one row more. In a low chart the rows stand closer.
void CDrawBox::Resize() {
    CClientDC dc(CWnd::FromHandle(m_pOwner->GetHWnd()));
    const int rows = static_cast<int>(m_rows.size()) + 1;
    const int row = HeightOf(&dc, FONT_PANE_TEXT, "日期") + HeightOf(&dc, FONT_VALUE_AXIS, "10") + c_aboveValue;
    const int height = c_top + HeightOf(&dc, FONT_PANE_TEXT, Hint()) + rows * row + c_bottom;
    // Spare height is shared among the rows as the gap above each name. With 8 rows, a height of
    // 372 and room for 420, the gap is 48 / 8 = 6 and the box fills the room; with room for 600,
    // 28 is cut to 10. With too little room the gap stays 1 and the box reaches below the limit.
    m_nAboveName = std::clamp((m_nRoom - height) / rows, 1, c_aboveName);
    m_rect = {m_rect.TopLeft(), CSize(c_width, height + rows * m_nAboveName)};
}

void CDrawBox::SetTitleTexts(const CString& date, const CString& time) {
    m_strDate = date;
    m_strTime = time;
}

// An id without a row in the present mode is passed over silently; SetTrendData relies on this.
void CDrawBox::Set(int id, const CString& value, COLORREF color) {
    for (Row& row : m_rows) {
        if (row.id == id)
            row.value = value, row.color = color;
    }
}

void CDrawBox::SetTrendData(const common::CodeProperty& code, double price, double average, uint64_t volume,
                            double reference, bool isDeclared) {
    SetMode(CHART_FENSHI);
    if (isDeclared)
        m_rows.back().name = ChartText(DECLARED_VOLUME);
    const COLORREF name = ChartColor(CHART_FLOAT_NAME).color;
    if (price <= 0)  // no trade on that day: no change either
        reference = 0;
    // Price and average share this one colour, which tells how the price stands to the reference.
    // Without a valid reference it is the flat colour.
    const COLORREF color = SignColor(reference > 0 ? CQXCalculate::Compare(price, reference) : 0);
    char text[64] = "";
    Set(DATE, m_strDate, name);
    Set(TIME, m_strTime, name);
    Set(PRICE, ValueText(price, code.priceUnit, code.decimals, VF_ZERO_DASH), color);
    CQXCalculate::GetZhangdie(price, code, text, reference);
    Set(CHANGE, text, color);
    const double rate = CQXCalculate::GetFudu(price, code, text, reference);
    Set(RATE, rate > 0 ? "+" + CString(text) : CString(text), color);
    // At most one of the two rows exists, so both are tried with the same value. An average of 0
    // is asked to be shown as a dash.
    for (const int id : {LEAD, AVERAGE})
        Set(id, ValueText(average, code.priceUnit, code.decimals, VF_ZERO_DASH), color);
    CQXCalculate::GetXianshou(volume, code, text);
    Set(CURRENT_VOLUME, text, ChartColor(CHART_CURRENT_VOLUME).color);
}

CString CDrawBox::GetDateText(uint64_t time) const {
    // The time is a date followed by a clock with three more digits. A date part of 20240315 gives
    // month 202403 % 100 = 3 and day 15; a clock part of 93015000 becomes 93015, which is hour 9,
    // minute 930 % 100 = 30 and second 15.
    const int date = static_cast<int>(time / china::DATE_UNIT),
              clock = static_cast<int>(time % china::DATE_UNIT / 1000);
    const int hour = clock / 10000, minute = clock / 100 % 100;
    const CString weekday = "\n周" + GetWeekdayText(date);
    CString text;
    // Tick bars need the seconds, minute bars the day and the clock, longer bars the year. With
    // the weekday, each form takes three lines.
    if (m_pOwner->GetPeriodType() == PERIOD_TICK)
        text.Format("%02d:%02d\n%02d", hour, minute, clock % 100);
    else if (m_pOwner->IsMinuteBased())
        text.Format("%02d-%02d\n%02d:%02d", date / 100 % 100, date % 100, hour, minute);
    else
        text.Format("%04d\n%02d-%02d", date / 10000, date / 100 % 100, date % 100);
    return text + weekday;
}

void CDrawBox::SetKLineData(const common::KlineBar& bar, const common::CodeProperty& code,
                            const common::KlineBar* before) {
    SetMode(CHART_KLINE);
    // Without a bar before, the reference is 0 and the four prices get the flat colour.
    const double reference = before ? before->close : 0;
    const std::pair<int, double> prices[] = {{OPEN, bar.open}, {HIGH, bar.high}, {LOW, bar.low}, {CLOSE, bar.close}};
    for (const auto& [id, price] : prices)
        Set(id, ValueText(price, code.priceUnit, code.decimals, VF_ZERO_DASH),
            SignColor(before ? CQXCalculate::Compare(price, reference) : 0));
    Set(DATE, GetDateText(bar.time), ChartColor(CHART_FLOAT_NAME).color);
    Set(VOLUME, ValueText(static_cast<double>(bar.volume), code.lotSize, 2, VF_AUTO_UNIT | VF_ZERO_DASH),
        ChartColor(CHART_CURRENT_VOLUME).color);
    Set(AMOUNT, ValueText(bar.amount, 1, 2, VF_AUTO_UNIT | VF_ZERO_DASH), ChartColor(CHART_VOLUME).color);
    char text[64] = "";
    // The rate and the amplitude are measured from the close of the bar before, not from this
    // bar's opening.
    const double rate = CQXCalculate::GetFudu(bar.close, code, text, reference);
    Set(BAR_RATE, text, SignColor(rate));
    Set(TURNOVER, ValueText(bar.turnover, 1, 2, VF_PERCENT | VF_ZERO_DASH), ChartColor(CHART_FINANCE).color);
    CQXCalculate::GetZhenFu(CQXCalculate::Round(bar.high), CQXCalculate::Round(bar.low), CQXCalculate::Round(reference),
                            text);
    Set(AMPLITUDE, text, ChartColor(CHART_RISE).color);
}

int CDrawBox::Draw(CDC* dc) {
    // Resize leaves a width of 80 and some height, so the rectangle is empty only until the first
    // SetMode or SetPosition.
    if (m_rect.IsRectEmpty())
        return -1;
    CQXBaseDC paper(dc);
    paper.FillSolidRect(&m_rect, PaperOf(*dc, ChartColor(CHART_BACKGROUND).color));
    const COLORREF oldColor = dc->GetTextColor(), name = ChartColor(CHART_FLOAT_NAME).color;
    const int oldMode = dc->SetBkMode(TRANSPARENT), right = m_rect.right - c_border;
    int y = m_rect.top + c_top;
    // Writes one text flush right at the current y, moves y down by the height drawn, which covers
    // texts of several lines, and returns the width. The width is measured while the same font is
    // still selected.
    const auto write = [&](ChartFontId font, COLORREF color, const CString& text) {
        const CFontScope scope(&paper, ChartFont(font));
        paper.SetTextColor(color);
        CRect place(m_rect.left + 2, y, right, m_rect.bottom);
        const int height = paper.DrawText(text, &place, DT_RIGHT | DT_NOPREFIX | DT_NOCLIP);
        y += height;
        return paper.GetTextExtent(text).cx;
    };
    const int hint = write(FONT_PANE_TEXT, name, Hint());
    {
        const CPenScope pen(&paper, ChartColor(CHART_FLOAT_TITLE_LINE));
        // Runs from the left end of the hint text through to the right edge of the box.
        DrawLine(&paper, right - hint, y + 4, m_rect.right, y + 4);
        // The first row adds m_nAboveName again, so it starts 10 below the line whatever the gap:
        // with a gap of 4 it is 6 + 4.
        y += c_aboveName - m_nAboveName;  // the line keeps its room
    }
    for (const Row& row : m_rows) {
        y += m_nAboveName;
        write(FONT_PANE_TEXT, name, row.name);
        y += c_aboveValue;
        write(FONT_VALUE_AXIS, row.color, row.value);
    }
    const CPenScope pen(&paper, ChartColor(CHART_FLOAT_BORDER));
    // The right and bottom sides of a rectangle lie just outside it, so the border is drawn one
    // pixel further in.
    const CRect edge(m_rect.left, m_rect.top, m_rect.right - 1, m_rect.bottom - 1);
    DrawLine(&paper, edge.left, edge.top, edge.right, edge.top);
    DrawLine(&paper, edge.right, edge.top, edge.right, edge.bottom);
    DrawLine(&paper, edge.right, edge.bottom, edge.left, edge.bottom);
    DrawLine(&paper, edge.left, edge.bottom, edge.left, edge.top);
    dc->SetBkMode(oldMode);
    dc->SetTextColor(oldColor);
    return 0;
}

bool CDrawBox::MouseDBDown(CPoint point, const CRect& limit, bool isSeen) {
    // The flag of the first press is read before MouseDown replaces it with that of the second.
    return m_isPressed && MouseDown(point, limit, isSeen);
}

bool CDrawBox::MouseDown(CPoint point, const CRect& limit, bool isSeen) {
    const HWND window = m_pOwner->GetHWnd();
    // Set at each press, also one that misses, so that a following double click can tell where the
    // first press fell.
    m_isPressed = isSeen && m_rect.PtInRect(point);
    if (!m_isPressed || !window)
        return false;
    CDrawBase* diagram = dynamic_cast<CDrawBase*>(m_pOwner);
    // The distance from the corner to the pointer, kept through the drag so the box does not jump
    // to the pointer.
    const CSize held = point - m_rect.TopLeft();
    const CRect room = m_rect | limit;  // in a low chart it stands on the axis, too
    RunDrag(window, point, [&](CPoint at) {
        // The chart can go away while the drag dispatches messages, so this is checked before any
        // member is used.
        if (!CDrawBase::IsLiveDiagram(diagram))
            return;
        const CPoint wanted = at - held;
        // In a room from 0 to 500 a box 80 wide gets no further than x = 420. Should the box be
        // larger than the room, the left and top limits win.
        const CPoint corner(max(min(wanted.x, room.right - m_rect.Width()), room.left),
                            max(min(wanted.y, room.bottom - m_rect.Height()), room.top));
        if (corner == m_rect.TopLeft())
            return;
        // Old and new place are repainted together, one pixel wider all round, so no trace of the
        // box stays behind.
        CRect changed = m_rect;
        m_rect.MoveToXY(corner);
        changed.UnionRect(&changed, &m_rect);
        changed.InflateRect(1, 1);
        m_pOwner->InvalidateRect(changed);
    });
    return true;
}
