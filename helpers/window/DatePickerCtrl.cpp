/*
 * Shows a date in a small box and lets the user change it in a calendar, which is moved into
 * another window so that the box does not clip it. A click on the box opens or closes the
 * calendar; a choice there comes back through Calendar::OnChildNotify to OnDateChosen, which tells
 * the owner of an accepted new date. The date is one atomic number, YYYYMMDD, shared by painting,
 * clicks and SetDate.
 */
#include "helpers/window/DatePickerCtrl.h"

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Language.h"

namespace {

constexpr int c_calendar = 4121;
constexpr COLORREF c_grey = RGB(200, 200, 200), c_edge = RGB(74, 79, 89), c_ground = RGB(18, 18, 18);

// The size given here is provisional: OnInitDialog replaces it with what a whole month needs.
constexpr DialogItem c_items[] = {{MONTHCAL_CLASS, "", c_calendar, 167, 118, 136, 101, MCS_NOTODAYCIRCLE, 0, true}};
constexpr DialogTemplate c_box{"", 0, 0, 325, 228, WS_CHILD, c_items};
const DialogResource c_resource(ThisModule(), CDatePickerCtrl::c_template, c_box);

// The range is tested first, so china::IsDate sees only numbers of eight digits.
bool IsDate(int date) {
    return date >= 19700101 && date <= 99991231 && china::IsDate(date);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDatePickerCtrl, CDialogEx)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_KILLFOCUS()
ON_MESSAGE(c_hideCalendar, OnHideCalendar)
ON_MESSAGE(c_placeCalendar, OnPlaceCalendar)
END_MESSAGE_MAP()

CDatePickerCtrl::CDatePickerCtrl(int date, IDateChangeNotify* owner, const Options& options)
    : CDialogEx(c_template, options.calendarHost),
      m_date(IsDate(date) ? date : TimeHelper::getServerDate()),
      m_owner(owner),
      m_options(options) {}

void CDatePickerCtrl::SetDate(int date) {
    if (!IsDate(date))
        return;
    m_date = date;
    if (m_hWnd)
        Invalidate();
}

void CDatePickerCtrl::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_calendar, m_calendar);
}

BOOL CDatePickerCtrl::OnInitDialog() {
    // The base class runs DoDataExchange, which attaches m_calendar; before that there is no
    // calendar window to measure or move.
    CDialogEx::OnInitDialog();
    CRect needed;
    m_calendar.GetMinReqRect(&needed);
    m_calendar.SetWindowPos(nullptr, 0, 0, needed.Width(), needed.Height(), SWP_NOMOVE | SWP_NOZORDER);
    m_calendar.SetParent(m_options.calendarHost ? m_options.calendarHost : GetParent());
    return TRUE;
}

void CDatePickerCtrl::OnDestroy() {
    // Since SetParent the calendar is no longer a child of the picker and would not end with it.
    m_calendar.DestroyWindow();
    CDialogEx::OnDestroy();
}

void CDatePickerCtrl::OnPaint() {
    CPaintDC dc(this);
    CRect box;
    GetClientRect(&box);
    CPen pen(PS_SOLID, 1, c_edge);
    CBrush brush(c_ground);
    // RestoreDC takes the pen and brush out of the context again before their destructors delete
    // them.
    const int saved = dc.SaveDC();
    dc.SelectObject(&pen);
    dc.SelectObject(&brush);
    dc.SelectObject(GetFont());
    dc.Rectangle(&box);
    // Read once, as another thread may call SetDate between the divisions. 20240305 gives 2024,
    // then 202403 % 100 = 3, then 5.
    const int date = m_date;
    CString text;
    text.Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(c_grey);
    box.left += 4;
    dc.DrawText(text, &box, DT_VCENTER | DT_SINGLELINE);
    dc.RestoreDC(saved);
}

void CDatePickerCtrl::OnLButtonDown(UINT flags, CPoint point) {
    if (m_calendar.IsWindowVisible()) {
        m_calendar.Close();
    } else {
        const int date = m_date, today = TimeHelper::getServerDate();
        m_calendar.SetToday(CTime(today / 10000, today / 100 % 100, today % 100, 12, 0, 0));
        SYSTEMTIME day{};
        day.wYear = static_cast<WORD>(date / 10000);
        day.wMonth = static_cast<WORD>(date / 100 % 100);
        day.wDay = static_cast<WORD>(date % 100);
        m_calendar.SetCurSel(&day);
        m_calendar.Open();
    }
    if (m_owner)
        m_owner->OnDatePickerClicked(this);
    CDialogEx::OnLButtonDown(flags, point);
}

void CDatePickerCtrl::OnKillFocus(CWnd* next) {
    // MFC returns the attached object for the calendar's handle, so comparing pointers works. The
    // message is posted so that Close looks at the focus after the change is complete.
    if (next != &m_calendar)
        PostMessage(c_hideCalendar);
}

void CDatePickerCtrl::Calendar::Open() {
    SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
    SetFocus();
}

// Hidden with the focus it would swallow the keys of the page.
void CDatePickerCtrl::Calendar::Close() {
    // Asked before hiding, which can itself move the focus. GetParent is the calendar's host here,
    // not the picker.
    const bool hasFocus = ::GetFocus() == m_hWnd;
    ShowWindow(SW_HIDE);
    if (hasFocus)
        GetParent()->SetFocus();
}

// A click beside it, or a typed code, ends the choice. One on its box does so by itself.
LRESULT CDatePickerCtrl::Calendar::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // If a click on the box hid the calendar here, OnLButtonDown would find it closed and open it
    // again.
    if (message == WM_KILLFOCUS && reinterpret_cast<HWND>(wParam) != m_picker.m_hWnd)
        ShowWindow(SW_HIDE);
    return CMonthCalCtrl::WindowProc(message, wParam, lParam);
}

BOOL CDatePickerCtrl::Calendar::PreTranslateMessage(MSG* message) {
    if (message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
        return CMonthCalCtrl::PreTranslateMessage(message);
    Close();
    return TRUE;
}

// MFC offers the notification to the control before its parent; TRUE keeps it from the host.
// MCN_SELECT comes with a definite choice, not with leafing through the months.
BOOL CDatePickerCtrl::Calendar::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message != WM_NOTIFY || reinterpret_cast<const NMHDR*>(lParam)->code != MCN_SELECT)
        return CMonthCalCtrl::OnChildNotify(message, wParam, lParam, result);
    m_picker.OnDateChosen();
    return TRUE;
}

void CDatePickerCtrl::OnDateChosen() {
    SYSTEMTIME day{};
    m_calendar.GetCurSel(&day);
    const int date = day.wYear * 10000 + day.wMonth * 100 + day.wDay;
    const bool possible = IsDate(date) && date <= TimeHelper::getServerDate();
    if (possible && m_options.tradingDaysOnly && !common::ITradeCalendar::instance()->isTradingDay(date)) {
        MessageBox(text::InUsersCharacters("非交易日期"), m_options.title, MB_OK | MB_ICONINFORMATION);
        // The message box took the focus, which hid the calendar, so it is opened again for
        // another choice.
        m_calendar.Open();
        return;
    }
    m_calendar.Close();
    // The exchange stores the date and returns the one before, so choosing the same day again does
    // not call the owner.
    if (possible && m_owner && m_date.exchange(date) != date)
        m_owner->OnDateChanged(this, date);
    RedrawWindow();
}

LRESULT CDatePickerCtrl::OnHideCalendar(WPARAM, LPARAM) {
    m_calendar.Close();
    return 0;
}

// Keeps the size and aligns the right edge: with right 500, a width of 220, top 10 and an offset
// of 30 the calendar goes to 280, 40.
LRESULT CDatePickerCtrl::OnPlaceCalendar(WPARAM right, LPARAM top) {
    CRect place;
    m_calendar.GetWindowRect(&place);
    m_calendar.MoveWindow(static_cast<int>(right) - place.Width(), static_cast<int>(top) + m_options.calendarOffset,
                          place.Width(), place.Height());
    return 0;
}
