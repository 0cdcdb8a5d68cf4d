#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/user/Looks.h"
#include "platform/user/WheelSteps.h"
#include "platform/user/controls/Control.h"
#include "platform/user/controls/Dates.h"
#include "platform/user/controls/DropList.h"

namespace controls {
namespace {

constexpr const char* c_weekdays[7] = {"日", "一", "二", "三", "四", "五", "六"};
constexpr int c_weeks = 6;
constexpr int c_margin = 6;

void DrawArrow(HDC dc, const RECT& in, bool pointsRight, COLORREF color) {
    const int x = (in.left + in.right) / 2, y = (in.top + in.bottom) / 2;
    for (int row = -3; row <= 3; ++row) {
        const int left = pointsRight ? x + 1 - std::abs(row) : x - 2 + std::abs(row);
        FillColor(dc, {left, y + row, left + 2, y + row + 1}, color);
    }
}

class MonthCalendar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    // Dropped from a date picker, its notices go there.
    HWND Receiver() const override {
        const auto picker = static_cast<HWND>(GetProp(m_window, "DatePicker"));
        return picker ? picker : GetParent(m_window);
    }

private:
    SIZE Cell() const;
    SIZE Needed() const;
    int RowTop(int row) const { return (2 + row) * Cell().cy; }
    // In a window wider than needed the days stand under the middle of the title.
    int Left() const { return max<int>(c_margin, (Client().right - 7 * Cell().cx) / 2); }
    CTime FirstShown() const;
    RECT Arrow(bool next) const;
    RECT Today() const;
    bool DayAt(POINT at, CTime& day) const;
    void Select(CTime day, bool byUser);
    void ShowMonth(CTime day);
    void AskDayStates();
    int MonthRange(DWORD which, SYSTEMTIME* ends) const;
    bool IsBold(CTime day) const;
    void Turn(int months);
    void Press(POINT at);
    void PressKey(int key);

    CTime m_selected = DayOf(CTime::GetCurrentTime());
    CTime m_today = m_selected;
    CTime m_month = m_selected;  // any day of the month that is shown
    DateRange m_range;
    std::array<MONTHDAYSTATE, 3> m_boldDays{};  // of the month before, this one and the next
    bool m_statesDue = true;
    int m_firstWeekday = 1;  // 0 is Sunday
    CWheelSteps m_wheel;
    COLORREF m_colors[6] = {RGB(255, 255, 255), GetSysColor(COLOR_WINDOWTEXT),
                            RGB(255, 255, 255), GetSysColor(COLOR_WINDOWTEXT),
                            RGB(255, 255, 255), GetSysColor(COLOR_GRAYTEXT)};
};

LRESULT MonthCalendar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const time = reinterpret_cast<SYSTEMTIME*>(lParam);
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Press(PointOf(lParam));
            return 0;
        case WM_MOUSEMOVE:
            Redraw();
            break;
        case WM_MOUSEWHEEL:
            if (const int step = m_wheel.Step(static_cast<short>(HIWORD(wParam))))
                Turn(-step);
            return 0;
        case WM_KEYDOWN:
            PressKey(static_cast<int>(wParam));
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            Redraw();
            return 0;
        case MCM_GETCURSEL:
            return m_selected.GetAsSystemTime(*time);
        case MCM_SETCURSEL:
            if (!m_range.Has(DayOf(CTime(*time))))
                return FALSE;
            Select(DayOf(CTime(*time)), false);
            return TRUE;
        case MCM_GETSELRANGE:
            m_selected.GetAsSystemTime(time[0]);
            return m_selected.GetAsSystemTime(time[1]);
        case MCM_GETMONTHRANGE:
            return MonthRange(static_cast<DWORD>(wParam), time);
        case MCM_SETDAYSTATE:
            if (wParam != m_boldDays.size() || !lParam)
                return FALSE;
            std::copy_n(reinterpret_cast<const MONTHDAYSTATE*>(lParam), wParam, m_boldDays.begin());
            m_statesDue = false;
            Redraw();
            return TRUE;
        case MCM_GETTODAY:
            return m_today.GetAsSystemTime(*time);
        case MCM_SETTODAY:
            m_today = time ? DayOf(CTime(*time)) : DayOf(CTime::GetCurrentTime());
            Redraw();
            return 0;
        case MCM_GETMINREQRECT: {
            const SIZE needed = Needed();
            *reinterpret_cast<RECT*>(lParam) = {0, 0, needed.cx, needed.cy};
            return TRUE;
        }
        case MCM_SETRANGE:
            m_range.Set(static_cast<DWORD>(wParam), time);
            Select(m_range.Nearest(m_selected), false);
            return TRUE;
        case MCM_GETRANGE:
            return m_range.Get(time);
        case MCM_SETFIRSTDAYOFWEEK:
            m_firstWeekday = (static_cast<int>(lParam) + 1) % 7;  // there 0 is Monday
            Redraw();
            return 0;
        case MCM_GETFIRSTDAYOFWEEK:
            return (m_firstWeekday + 6) % 7;
        case MCM_SETCOLOR:
            if (wParam > 5)
                return -1;
            Redraw();
            return std::exchange(m_colors[wParam], static_cast<COLORREF>(lParam));
        case MCM_GETCOLOR:
            return wParam > 5 ? -1 : static_cast<LRESULT>(m_colors[wParam]);
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

SIZE MonthCalendar::Cell() const {
    const Measure dc(*this);
    return {dc.Width("00") + 14, dc.LineHeight() + 7};
}

SIZE MonthCalendar::Needed() const {
    const SIZE cell = Cell();
    return {7 * cell.cx + 2 * c_margin, (2 + c_weeks + (Style() & MCS_NOTODAY ? 0 : 1)) * cell.cy + 6};
}

CTime MonthCalendar::FirstShown() const {
    const CTime first(m_month.GetYear(), m_month.GetMonth(), 1, 0, 0, 0);
    return first - CTimeSpan((first.GetDayOfWeek() - 1 - m_firstWeekday + 7) % 7, 0, 0, 0);
}

RECT MonthCalendar::Arrow(bool next) const {
    const SIZE cell = Cell();
    const int left = next ? Client().right - Left() - cell.cx : Left();
    return {left, 2, left + cell.cx, cell.cy};
}

RECT MonthCalendar::Today() const {
    if (Style() & MCS_NOTODAY)
        return {0, 0, 0, 0};
    return {Left(), RowTop(c_weeks), Client().right - Left(), RowTop(c_weeks + 1)};
}

bool MonthCalendar::DayAt(POINT at, CTime& day) const {
    const SIZE cell = Cell();
    const int left = Left(), column = (at.x - left) / cell.cx, row = (at.y - RowTop(0)) / cell.cy;
    if (at.x < left || at.y < RowTop(0) || column > 6 || row >= c_weeks)
        return false;
    day = FirstShown() + CTimeSpan(row * 7 + column, 0, 0, 0);
    return m_range.Has(day);
}

void MonthCalendar::Select(CTime day, bool byUser) {
    const bool changed = day != m_selected;
    m_selected = day;
    ShowMonth(day);
    if (!byUser)
        return;
    NMSELCHANGE notice{};
    day.GetAsSystemTime(notice.stSelStart);
    notice.stSelEnd = notice.stSelStart;
    if (changed)
        SendNotice(MCN_SELCHANGE, notice.nmhdr);
}

void MonthCalendar::Turn(int months) {
    ShowMonth(InMonth(m_month, months));
}

void MonthCalendar::ShowMonth(CTime day) {
    m_statesDue |= day.GetYear() != m_month.GetYear() || day.GetMonth() != m_month.GetMonth();
    m_month = day;
    Redraw();
}

// Always three months with GMR_DAYSTATE, also when nothing of the first is seen.
int MonthCalendar::MonthRange(DWORD which, SYSTEMTIME* ends) const {
    const int around = which == GMR_DAYSTATE ? 1 : 0;
    const CTime first(m_month.GetYear(), m_month.GetMonth(), 1, 0, 0, 0);
    if (ends) {
        InMonth(first, -around).GetAsSystemTime(ends[0]);
        (InMonth(first, around + 1) - CTimeSpan(1, 0, 0, 0)).GetAsSystemTime(ends[1]);
    }
    return 1 + 2 * around;
}

void MonthCalendar::AskDayStates() {
    if (!std::exchange(m_statesDue, false))
        return;
    m_boldDays = {};
    if (!(Style() & MCS_DAYSTATE))
        return;
    SYSTEMTIME ends[2];
    NMDAYSTATE ask{{}, {}, MonthRange(GMR_DAYSTATE, ends), m_boldDays.data()};
    ask.stStart = ends[0];
    SendNotice(MCN_GETDAYSTATE, ask.nmhdr);
    if (ask.prgDayState && ask.prgDayState != m_boldDays.data())
        std::copy_n(ask.prgDayState, m_boldDays.size(), m_boldDays.begin());
}

bool MonthCalendar::IsBold(CTime day) const {
    const size_t month = day.GetMonth() == m_month.GetMonth() ? 1 : day < m_month ? 0 : 2;
    return m_boldDays[month] >> (day.GetDay() - 1) & 1;
}

void MonthCalendar::Press(POINT at) {
    const RECT client = Client();
    if (!(Style() & WS_POPUP)) {
        SetFocus(m_window);
    } else if (!PtInRect(&client, at)) {
        // Dropped from a date picker it has the mouse to itself.
        SendMessage(Receiver(), c_closeList, FALSE, 0);
        return;
    }
    const RECT back = Arrow(false), next = Arrow(true), today = Today();
    CTime day;
    if (PtInRect(&back, at))
        Turn(-1);
    else if (PtInRect(&next, at))
        Turn(1);
    else if (PtInRect(&today, at) ? m_range.Has(day = m_today) : DayAt(at, day)) {
        Select(day, true);
        NMSELCHANGE notice{};
        day.GetAsSystemTime(notice.stSelStart);
        notice.stSelEnd = notice.stSelStart;
        SendNotice(MCN_SELECT, notice.nmhdr);
    }
}

void MonthCalendar::PressKey(int key) {
    CTime day = m_selected;
    switch (key) {
        case VK_LEFT:
            day -= CTimeSpan(1, 0, 0, 0);
            break;
        case VK_RIGHT:
            day += CTimeSpan(1, 0, 0, 0);
            break;
        case VK_UP:
            day -= CTimeSpan(7, 0, 0, 0);
            break;
        case VK_DOWN:
            day += CTimeSpan(7, 0, 0, 0);
            break;
        case VK_PRIOR:
            day = InMonth(day, -1);
            break;
        case VK_NEXT:
            day = InMonth(day, 1);
            break;
        case VK_HOME:
            day = CTime(day.GetYear(), day.GetMonth(), 1, 0, 0, 0);
            break;
        case VK_END:
            day = CTime(day.GetYear(), day.GetMonth(), DaysIn(day.GetYear(), day.GetMonth()), 0, 0, 0);
            break;
        default:
            return;
    }
    if (m_range.Has(day))
        Select(day, true);
}

void MonthCalendar::Paint(HDC dc) {
    AskDayStates();
    const RECT client = Client();
    const SIZE cell = Cell();
    const FieldColors colors = GetFieldColors();
    const bool isHot = IsHot() || GetCapture() == m_window;  // dropped, it has the mouse
    POINT pointer;
    GetCursorPos(&pointer);
    ScreenToClient(m_window, &pointer);
    FillColor(dc, client, m_colors[MCSC_MONTHBK]);
    char text[64];
    std::snprintf(text, sizeof(text), "%d年%d月", m_month.GetYear(), m_month.GetMonth());
    SetTextColor(dc, m_colors[MCSC_TITLETEXT]);
    RECT title{0, 2, client.right, cell.cy};
    DrawText(dc, text, -1, &title, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    for (const bool next : {false, true}) {
        const RECT arrow = Arrow(next);
        if (isHot && PtInRect(&arrow, pointer))
            FillColor(dc, arrow, colors.hovered);
        DrawArrow(dc, arrow, next, colors.second);
    }
    const int left = Left();
    const auto place = [&](int row, int column) {
        return RECT{left + column * cell.cx, (2 + row) * cell.cy, left + (column + 1) * cell.cx, (3 + row) * cell.cy};
    };
    SetTextColor(dc, colors.second);
    for (int i = 0; i < 7; ++i) {
        RECT rect = place(-1, i);
        DrawText(dc, c_weekdays[(i + m_firstWeekday) % 7], -1, &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    }
    FillColor(dc, {left, RowTop(0) - 2, client.right - left, RowTop(0) - 1}, colors.line);
    CTime day = FirstShown();
    for (int i = 0; i < 7 * c_weeks; ++i, day += CTimeSpan(1, 0, 0, 0)) {
        RECT rect = place(i / 7, i % 7);
        const bool selected = day == m_selected;
        const bool inMonth = day.GetMonth() == m_month.GetMonth();
        if (selected)
            FillColor(dc, rect, GetSysColor(COLOR_HIGHLIGHT));
        else if (isHot && PtInRect(&rect, pointer) && m_range.Has(day))
            FillColor(dc, rect, colors.hovered);
        if (day == m_today && !(Style() & MCS_NOTODAYCIRCLE))
            FrameColor(dc, rect, colors.accent);
        SetTextColor(dc, selected                      ? GetSysColor(COLOR_HIGHLIGHTTEXT)
                         : inMonth && m_range.Has(day) ? m_colors[MCSC_TEXT]
                                                       : m_colors[MCSC_TRAILINGTEXT]);
        std::snprintf(text, sizeof(text), "%d", day.GetDay());
        for (int stroke = IsBold(day) ? 2 : 1; stroke > 0; --stroke, OffsetRect(&rect, 1, 0))
            DrawText(dc, text, -1, &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    }
    if (Style() & MCS_NOTODAY)
        return;
    RECT today = Today();
    std::snprintf(text, sizeof(text), "今天: %d-%02d-%02d", m_today.GetYear(), m_today.GetMonth(), m_today.GetDay());
    SetTextColor(dc, isHot && PtInRect(&today, pointer) ? colors.accent : m_colors[MCSC_TEXT]);
    DrawText(dc, text, -1, &today, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

}  // namespace
}  // namespace controls

void user::RegisterMonthCalendar() {
    controls::Register<controls::MonthCalendar>(MONTHCAL_CLASS);
}
