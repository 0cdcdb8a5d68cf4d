#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "platform/user/Looks.h"
#include "platform/user/Typing.h"
#include "platform/user/WheelSteps.h"
#include "platform/user/controls/Arrows.h"
#include "platform/user/controls/Dates.h"
#include "platform/user/controls/DropList.h"

namespace controls {
namespace {

constexpr int c_buttonWidth = 17;
constexpr int c_checkRoom = 18;
constexpr const char* c_weekdays[7] = {"星期日", "星期一", "星期二", "星期三", "星期四", "星期五", "星期六"};

// A piece of the format: text as it stands (kind 0), or a part of the time by its letter.
struct Piece {
    char kind;
    int letters;
    std::string text;
};

std::vector<Piece> PiecesOf(const std::string& format) {
    std::vector<Piece> pieces;
    const auto addText = [&](const std::string& text) {
        if (pieces.empty() || pieces.back().kind)
            pieces.push_back({0, 0, ""});
        pieces.back().text += text;
    };
    for (size_t at = 0; at < format.size();) {
        const char letter = format[at];
        if (letter == '\'') {
            // Between quotes everything is text; two of them in a row are one.
            std::string text;
            for (++at; at < format.size(); ++at) {
                if (format[at] != '\'')
                    text += format[at];
                else if (format[at + 1] == '\'')
                    text += format[at++];
                else
                    break;
            }
            addText(text);
            ++at;
            continue;
        }
        if (std::string_view("yMdHhmst").find(letter) == std::string_view::npos) {
            const size_t bytes = text::CharBytes(format.data() + at, format.data() + format.size());
            addText(format.substr(at, bytes));
            at += bytes;
            continue;
        }
        size_t end = at;
        while (end < format.size() && format[end] == letter)
            ++end;
        pieces.push_back({letter, static_cast<int>(end - at), ""});
        at = end;
    }
    return pieces;
}

class DatePicker : public Control {
public:
    explicit DatePicker(HWND window) : Control(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    bool HasArrows() const { return Style() & DTS_UPDOWN || IsTime(); }
    bool IsTime() const { return (Style() & DTS_TIMEFORMAT) == DTS_TIMEFORMAT; }
    std::string UsualFormat() const;
    std::string TextOf(const Piece& piece) const;
    static bool IsEditable(const Piece& piece) { return piece.kind && !(piece.kind == 'd' && piece.letters > 2); }
    RECT Button() const;
    int TextLeft() const { return Style() & DTS_SHOWNONE ? c_checkRoom + 3 : 5; }
    int PieceAt(int x) const;

    void SetTime(CTime time, bool byUser);
    void SetNone(bool none, bool byUser);
    void Tell();
    void ChooseField(int from, int step);
    void Change(int step);
    void TypeDigit(int digit);
    void FinishTyping();
    void TellRefused();
    void ForgetRefused();
    void Press(POINT at);
    void Drop();
    void CloseCalendar(bool tell);
    LRESULT FromCalendar(const NMHDR& notice);
    void TakeFromCalendar();

    CTime m_time = CTime::GetCurrentTime();
    bool m_none = false;
    DateRange m_range;
    std::string m_format;
    std::vector<Piece> m_pieces;
    int m_field = -1;  // the piece that keys change
    int m_typed = 0;   // digits so far
    int m_digits = 0;
    CWheelSteps m_wheel;
    HWND m_calendar = nullptr;
    HWND m_arrows = nullptr;
    HWND m_refused = nullptr;  // says that there is no such time, until the next key
    HFONT m_calendarFont = nullptr;
    COLORREF m_calendarColors[6] = {CLR_DEFAULT, CLR_DEFAULT, CLR_DEFAULT, CLR_DEFAULT, CLR_DEFAULT, CLR_DEFAULT};
};

std::string DatePicker::UsualFormat() const {
    return IsTime() ? "HH:mm:ss" : Style() & DTS_LONGDATEFORMAT ? "yyyy'年'M'月'd'日'" : "yyyy-MM-dd";
}

LRESULT DatePicker::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const time = reinterpret_cast<SYSTEMTIME*>(lParam);
    switch (message) {
        case WM_CREATE:
            SetProp(m_window, c_plainKeys, m_window);
            m_pieces = PiecesOf(UsualFormat());
            if (HasArrows())
                m_arrows = MakeArrows(m_window, WS_VISIBLE);
            [[fallthrough]];
        case WM_SIZE:
        case WM_ENABLE:
            if (const RECT place = Button(); m_arrows) {
                MoveWindow(m_arrows, place.left, place.top, place.right - place.left, place.bottom - place.top, TRUE);
                EnableWindow(m_arrows, IsEnabled());
            }
            break;
        case WM_DESTROY:
            ForgetRefused();
            CloseCalendar(false);
            break;
        case WM_GETDLGCODE:
            // Enter ends the dialog with the focus still here, but not with another date than the typed one.
            if (const auto* key = reinterpret_cast<const MSG*>(lParam);
                key && key->wParam == VK_RETURN && !m_calendar) {
                FinishTyping();
                if (m_refused)
                    return DLGC_WANTALLKEYS;
            }
            return DLGC_WANTARROWS | DLGC_WANTCHARS | (m_calendar ? DLGC_WANTALLKEYS : 0);
        case WM_SETFOCUS:
            if (m_field < 0)
                ChooseField(-1, 1);
            SendNotice(NM_SETFOCUS);
            Redraw();
            return 0;
        case WM_KILLFOCUS:
            FinishTyping();
            ForgetRefused();
            CloseCalendar(true);
            SendNotice(NM_KILLFOCUS);
            Redraw();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Press(PointOf(lParam));
            return 0;
        case WM_MOUSEWHEEL:
            if (!HasFocus())
                break;
            if (const int step = m_wheel.Step(static_cast<short>(HIWORD(wParam))))
                Change(step);
            return 0;
        case c_closeList:
            CloseCalendar(true);
            return 0;
        case WM_KEYDOWN:
            if (wParam != VK_RETURN)
                ForgetRefused();
            if (m_calendar && wParam != VK_F4 && wParam != VK_ESCAPE) {
                if (wParam == VK_RETURN)
                    TakeFromCalendar();
                else
                    SendMessage(m_calendar, message, wParam, lParam);
                return 0;
            }
            switch (wParam) {
                case VK_LEFT:
                    FinishTyping();
                    ChooseField(m_field, -1);
                    break;
                case VK_RIGHT:
                    FinishTyping();
                    ChooseField(m_field, 1);
                    break;
                case VK_UP:
                case VK_ADD:
                    Change(1);
                    break;
                case VK_DOWN:
                case VK_SUBTRACT:
                    Change(-1);
                    break;
                case VK_F4:
                    if (!HasArrows())
                        m_calendar ? CloseCalendar(true) : Drop();
                    break;
                case VK_ESCAPE:
                    CloseCalendar(true);
                    break;
                default:
                    break;
            }
            return 0;
        case WM_SYSKEYDOWN:
            if (wParam != VK_DOWN || HasArrows())
                break;
            Drop();
            return 0;
        case WM_CHAR:
            if (wParam >= '0' && wParam <= '9') {
                CloseCalendar(true);  // Enter would take its day instead of the typed one
                TypeDigit(static_cast<int>(wParam) - '0');
            } else if (wParam == ' ' && Style() & DTS_SHOWNONE) {
                SetNone(!m_none, true);
            }
            return 0;
        case WM_NOTIFY:
            if (const int step = StepOfArrows(m_arrows, lParam)) {
                SetFocus(m_window);
                Change(step);
                return TRUE;
            }
            if (reinterpret_cast<const NMHDR*>(lParam)->hwndFrom == m_calendar)
                return FromCalendar(*reinterpret_cast<const NMHDR*>(lParam));
            break;
        case WM_GETTEXTLENGTH:
        case WM_GETTEXT: {
            std::string text;
            for (const Piece& piece : m_pieces)
                text += TextOf(piece);
            if (message == WM_GETTEXTLENGTH)
                return static_cast<LRESULT>(text.size());
            text::Copy(reinterpret_cast<char*>(lParam), wParam, text);
            return static_cast<LRESULT>(min<size_t>(text.size(), wParam ? wParam - 1 : 0));
        }
        case DTM_GETSYSTEMTIME:
            if (m_none)
                return GDT_NONE;
            m_time.GetAsSystemTime(*time);
            return GDT_VALID;
        case DTM_SETSYSTEMTIME:
            if (wParam == GDT_NONE) {
                if (!(Style() & DTS_SHOWNONE))
                    return FALSE;
                SetNone(true, false);
                return TRUE;
            }
            if (!time || !m_range.Has(CTime(*time)))
                return FALSE;
            m_none = false;
            SetTime(CTime(*time), false);
            return TRUE;
        case DTM_GETRANGE:
            return m_range.Get(time);
        case DTM_SETRANGE:
            m_range.Set(static_cast<DWORD>(wParam), time);
            SetTime(m_range.Nearest(m_time), false);
            return TRUE;
        case DTM_SETFORMAT:
            m_pieces = PiecesOf(lParam ? controls::TextOf(lParam) : UsualFormat());
            m_field = -1;
            if (HasFocus())
                ChooseField(-1, 1);
            Redraw();
            return TRUE;
        case DTM_GETMONTHCAL:
            return reinterpret_cast<LRESULT>(m_calendar);
        case DTM_SETMCCOLOR:
            return wParam > 5
                       ? -1
                       : static_cast<LRESULT>(std::exchange(m_calendarColors[wParam], static_cast<COLORREF>(lParam)));
        case DTM_GETMCCOLOR:
            return wParam > 5 ? -1 : static_cast<LRESULT>(m_calendarColors[wParam]);
        case DTM_SETMCFONT:
            m_calendarFont = reinterpret_cast<HFONT>(wParam);
            return 0;
        case DTM_GETMCFONT:
            return reinterpret_cast<LRESULT>(m_calendarFont);
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

std::string DatePicker::TextOf(const Piece& piece) const {
    const auto number = [&](int value) {
        char text[16];
        std::snprintf(text, sizeof(text), piece.letters > 1 ? "%02d" : "%d", value);
        return std::string(text);
    };
    switch (piece.kind) {
        case 'y':
            return piece.letters > 2 ? std::to_string(m_time.GetYear()) : number(m_time.GetYear() % 100);
        case 'M':
            return number(m_time.GetMonth());
        case 'd':
            return piece.letters > 2 ? c_weekdays[m_time.GetDayOfWeek() - 1] : number(m_time.GetDay());
        case 'H':
            return number(m_time.GetHour());
        case 'h':
            return number((m_time.GetHour() + 11) % 12 + 1);
        case 'm':
            return number(m_time.GetMinute());
        case 's':
            return number(m_time.GetSecond());
        case 't':
            return m_time.GetHour() < 12 ? "上午" : "下午";
        default:
            return piece.text;
    }
}

RECT DatePicker::Button() const {
    const RECT client = Client();
    return {client.right - c_buttonWidth - 1, 1, client.right - 1, client.bottom - 1};
}

int DatePicker::PieceAt(int x) const {
    const Measure dc(*this);
    int left = TextLeft();
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        left += dc.Width(TextOf(m_pieces[i]));
        if (x < left)
            return IsEditable(m_pieces[i]) ? static_cast<int>(i) : -1;
    }
    return -1;
}

void DatePicker::SetTime(CTime time, bool byUser) {
    ForgetRefused();
    time = m_range.Nearest(time);
    const bool changed = time != m_time;
    m_time = time;
    Redraw();
    if (byUser && changed)
        Tell();
}

void DatePicker::SetNone(bool none, bool byUser) {
    if (m_none == none)
        return;
    m_none = none;
    Redraw();
    if (byUser)
        Tell();
}

void DatePicker::Tell() {
    NMDATETIMECHANGE notice{};
    notice.dwFlags = m_none ? GDT_NONE : GDT_VALID;
    m_time.GetAsSystemTime(notice.st);
    SendNotice(DTN_DATETIMECHANGE, notice.nmhdr);
}

void DatePicker::ChooseField(int from, int step) {
    const int count = static_cast<int>(m_pieces.size());
    for (int i = from + step; i >= 0 && i < count; i += step) {
        if (IsEditable(m_pieces[static_cast<size_t>(i)])) {
            m_field = i;
            break;
        }
    }
    Redraw();
}

void DatePicker::Change(int step) {
    FinishTyping();
    ForgetRefused();
    if (m_field < 0 || m_none)
        return;
    // Within its own part: after 59 minutes comes 0 of the same hour.
    const auto turn = [step](int value, int least, int count) {
        return (value - least + step + count) % count + least;
    };
    const CTime& t = m_time;
    int hour = t.GetHour(), minute = t.GetMinute(), second = t.GetSecond(), day = t.GetDay(), month = t.GetMonth(),
        year = t.GetYear();
    switch (m_pieces[static_cast<size_t>(m_field)].kind) {
        case 'y':
            year = std::clamp(year + step, 1970, 9999);
            break;
        case 'M':
            month = turn(month, 1, 12);
            break;
        case 'd':
            day = turn(day, 1, DaysIn(year, month));
            break;
        case 'H':
        case 'h':
            hour = turn(hour, 0, 24);
            break;
        case 't':
            hour = (hour + 12) % 24;
            break;
        case 'm':
            minute = turn(minute, 0, 60);
            break;
        case 's':
            second = turn(second, 0, 60);
            break;
        default:
            return;
    }
    SetTime(CTime(year, month, min(day, DaysIn(year, month)), hour, minute, second), true);
}

void DatePicker::TypeDigit(int digit) {
    if (m_field < 0 || m_none)
        return;
    ForgetRefused();
    const Piece& piece = m_pieces[static_cast<size_t>(m_field)];
    const int wanted = piece.kind == 'y' && piece.letters > 2 ? 4 : 2;
    m_typed = m_digits ? m_typed * 10 + digit : digit;
    ++m_digits;
    Redraw();
    if (m_digits < wanted)
        return;
    const int field = m_field;
    FinishTyping();
    ChooseField(field, 1);
}

// Takes what was typed when it makes sense.
void DatePicker::FinishTyping() {
    if (!std::exchange(m_digits, 0) || m_field < 0)
        return;
    const int value = m_typed;
    const CTime& t = m_time;
    int hour = t.GetHour(), minute = t.GetMinute(), second = t.GetSecond(), day = t.GetDay(), month = t.GetMonth(),
        year = t.GetYear();
    const Piece& piece = m_pieces[static_cast<size_t>(m_field)];
    switch (piece.kind) {
        case 'y':
            year = value < 100 ? 2000 + value : value;
            break;
        case 'M':
            month = value;
            break;
        case 'd':
            day = value;
            break;
        case 'H':
            hour = value;
            break;
        case 'h':
            hour = value % 12 + (hour >= 12 ? 12 : 0);
            break;
        case 'm':
            minute = value;
            break;
        case 's':
            second = value;
            break;
        default:
            return;
    }
    Redraw();
    if (year < 1970 || year > 9999 || month < 1 || month > 12 || day < 1 || hour > 23 || minute > 59 || second > 59 ||
        (piece.kind == 'd' && day > DaysIn(year, month)))
        return TellRefused();
    SetTime(CTime(year, month, min(day, DaysIn(year, month)), hour, minute, second), true);
}

void DatePicker::TellRefused() {
    ForgetRefused();
    RECT place;
    GetWindowRect(m_window, &place);
    const bool isDate = std::strchr("yMd", m_pieces[static_cast<size_t>(m_field)].kind);
    std::string text = text::InUsersCharacters(isDate ? "没有这个日期" : "没有这个时间").Str();
    TOOLINFO tool{sizeof(TOOLINFO), TTF_ABSOLUTE, m_window, 1, {}, nullptr, text.data(), 0};
    m_refused = CreateWindowEx(WS_EX_TOPMOST, TOOLTIPS_CLASS, "", WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX, 0, 0, 0, 0,
                               m_window, nullptr, nullptr, nullptr);
    SendMessage(m_refused, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    SendMessage(m_refused, TTM_TRACKPOSITION, 0, MAKELPARAM(place.left, place.bottom + 2));
    SendMessage(m_refused, TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
}

void DatePicker::ForgetRefused() {
    if (const HWND refused = std::exchange(m_refused, nullptr))
        DestroyWindow(refused);
}

void DatePicker::Press(POINT at) {
    const bool wasOpen = m_calendar;
    ForgetRefused();
    SetFocus(m_window);
    FinishTyping();
    const RECT button = Button();
    if (PtInRect(&button, at) && !HasArrows()) {
        if (wasOpen)
            CloseCalendar(true);
        else
            Drop();
        return;
    }
    if (Style() & DTS_SHOWNONE && at.x < c_checkRoom) {
        SetNone(!m_none, true);
        return;
    }
    const int field = PieceAt(at.x);
    if (field >= 0)
        m_field = field;
    Redraw();
}

void DatePicker::Drop() {
    if (m_calendar)
        return;
    m_calendar = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, MONTHCAL_CLASS, "",
                                WS_POPUP | WS_BORDER, 0, 0, 0, 0, m_window, nullptr, nullptr, m_window);
    SetProp(m_calendar, "DatePicker", m_window);
    SendMessage(m_calendar, WM_SETFONT, reinterpret_cast<WPARAM>(m_calendarFont ? m_calendarFont : Font()), FALSE);
    SYSTEMTIME ends[2]{};
    const DWORD sides = m_range.Get(ends);
    SendMessage(m_calendar, MCM_SETRANGE, sides, reinterpret_cast<LPARAM>(ends));
    SYSTEMTIME now;
    m_time.GetAsSystemTime(now);
    SendMessage(m_calendar, MCM_SETCURSEL, 0, reinterpret_cast<LPARAM>(&now));
    for (WPARAM i = 0; i < 6; ++i) {
        if (m_calendarColors[i] != CLR_DEFAULT)
            SendMessage(m_calendar, MCM_SETCOLOR, i, static_cast<LPARAM>(m_calendarColors[i]));
    }
    RECT needed, window;
    SendMessage(m_calendar, MCM_GETMINREQRECT, 0, reinterpret_cast<LPARAM>(&needed));
    GetWindowRect(m_window, &window);
    const int width = needed.right + 2, height = needed.bottom + 2;
    MONITORINFO monitor{};
    monitor.cbSize = sizeof(monitor);
    GetMonitorInfo(MonitorFromWindow(m_window, MONITOR_DEFAULTTONEAREST), &monitor);
    const int x = Style() & DTS_RIGHTALIGN ? static_cast<int>(window.right) - width : static_cast<int>(window.left);
    const bool above = window.bottom + height > monitor.rcWork.bottom && window.top - height >= monitor.rcWork.top;
    SetWindowPos(m_calendar, HWND_TOPMOST, x, above ? window.top - height : window.bottom, width, height,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    SetCapture(m_calendar);
    Redraw();
    SendNotice(DTN_DROPDOWN);
}

void DatePicker::CloseCalendar(bool tell) {
    const HWND calendar = std::exchange(m_calendar, nullptr);
    if (!calendar)
        return;
    DestroyWindow(calendar);
    Redraw();
    if (tell)
        SendNotice(DTN_CLOSEUP);
}

LRESULT DatePicker::FromCalendar(const NMHDR& notice) {
    if (notice.code == MCN_SELECT)
        TakeFromCalendar();
    return 0;
}

void DatePicker::TakeFromCalendar() {
    SYSTEMTIME chosen;
    SendMessage(m_calendar, MCM_GETCURSEL, 0, reinterpret_cast<LPARAM>(&chosen));
    CloseCalendar(true);
    m_none = false;
    SetTime(CTime(chosen.wYear, chosen.wMonth, chosen.wDay, m_time.GetHour(), m_time.GetMinute(), m_time.GetSecond()),
            true);
}

void DatePicker::Paint(HDC dc) {
    const RECT client = Client();
    FillColor(dc, client, GetSysColor(IsEnabled() ? COLOR_WINDOW : COLOR_BTNFACE));
    FrameColor(dc, client, !IsEnabled() ? c_frameOff : HasFocus() || IsHot() ? c_frameHot : c_frame);
    if (Style() & DTS_SHOWNONE) {
        const int top = (client.bottom - 13) / 2;
        RECT box{4, top, 17, top + 13};
        DrawFrameControl(dc, &box, DFC_BUTTON,
                         DFCS_BUTTONCHECK | (m_none ? 0 : DFCS_CHECKED) | (IsEnabled() ? 0 : DFCS_INACTIVE));
    }
    RECT button = Button();
    if (!HasArrows())
        DrawFrameControl(dc, &button, DFC_SCROLL, DFCS_SCROLLCOMBOBOX | (IsEnabled() ? 0 : DFCS_INACTIVE));
    IntersectClipRect(dc, 1, 1, button.left, client.bottom - 1);
    int x = TextLeft();
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        const bool isField = static_cast<int>(i) == m_field && HasFocus() && !m_none && !m_calendar;
        const std::string text = isField && m_digits ? std::to_string(m_typed) : TextOf(m_pieces[i]);
        const int width = TextWidth(dc, text);
        const RECT area{x, 2, x + width, client.bottom - 2};
        if (isField)
            FillColor(dc, {area.left, (client.bottom - 14) / 2, area.right, (client.bottom + 14) / 2},
                      GetSysColor(COLOR_HIGHLIGHT));
        SetTextColor(dc, !IsEnabled() ? GetFieldColors().disabledText
                                      : GetSysColor(isField ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
        DrawLabel(dc, text, area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP, !m_none);
        x += width;
    }
}

}  // namespace
}  // namespace controls

void user::RegisterDatePicker() {
    controls::Register<controls::DatePicker>(DATETIMEPICK_CLASS);
}
