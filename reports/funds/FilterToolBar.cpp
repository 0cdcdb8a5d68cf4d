/*
 * Runs the strip of controls that picks a span of days and hands it to the m_apply callback. A
 * preset button notifies at once; the custom button shows two date pickers, a progress bar and a
 * calculate button, and its span is sent only when that is pressed and the dates pass the checks.
 * Notify then marks the strip as waiting, OnTimer moves the bar to the half, and FinishProgress,
 * called from outside, fills it. The pickers report back through OnDatePickerClicked and
 * OnDateChanged.
 */
#include "reports/funds/FilterToolBar.h"

#include <algorithm>
#include <utility>

#include "diagram/foundation/SkinPicture.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Format.h"
#include "platform/text/Language.h"
#include "reports/Services.h"
#include "skin/Facette.h"

namespace {

using Bar = CQXFilterToolBar;

constexpr COLORREF c_ground = RGB(18, 18, 18);  // as dark as its controls need it, whatever the tables have
constexpr int c_progressId = 1, c_progressTimer = 2000, c_longestSpan = 250;
constexpr char c_tipPicture[] = "ToolBar\\tip.png";

constexpr DialogItem c_items[] = {
    {"Button", "当日", Bar::c_today, 17, 8, 32, 10, BS_AUTORADIOBUTTON | WS_GROUP},
    {"Button", "3日", Bar::c_threeDays, 59, 8, 28, 10, BS_AUTORADIOBUTTON},
    {"Button", "5日", Bar::c_fiveDays, 96, 8, 28, 10, BS_AUTORADIOBUTTON},
    {"Button", "10日", Bar::c_tenDays, 138, 8, 32, 10, BS_AUTORADIOBUTTON},
    {"Button", "自定义时间", Bar::c_custom, 180, 8, 56, 10, BS_AUTORADIOBUTTON},
    {"Button", "计算", Bar::c_calculate, 373, 4, 33, 15, BS_PUSHBUTTON | WS_GROUP},
    {"Static", "至", Bar::c_until, 321, 10, 17, 8, SS_CENTER | SS_CENTERIMAGE},
};
constexpr DialogTemplate c_strip{"", 0, 0, 504, 38, WS_CHILD | WS_CLIPCHILDREN, c_items};
const DialogResource c_resource(ThisModule(), Bar::c_template, c_strip);

// The order matters: OnCommand adds the position here to FUND_TODAY to get the date type, so
// c_fiveDays gives FUND_TODAY + 2. The ids themselves run in another order.
constexpr int c_rangeButtons[] = {Bar::c_today, Bar::c_threeDays, Bar::c_fiveDays, Bar::c_tenDays, Bar::c_custom};

std::string DateText(int date) {
    // 20240305 gives 2024, 202403 % 100 = 3 and 5, hence "2024-03-05".
    return text::FormatText("%04d-%02d-%02d", {date / 10000, date / 100 % 100, date % 100});
}

int DaysBefore(int date, int days) {
    return static_cast<int>(TimeHelper::getDayBeforeServerTime(date, days));
}

// A day that is still trading cannot end a span.
int LatestDay() {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    const auto calendar = common::ITradeCalendar::instance();
    const int today = static_cast<int>(date), now = static_cast<int>(time);
    // The hours before the open count as well. Otherwise, as on a day without trading, today
    // itself is the latest day.
    const bool isOpen = calendar->isTradingDay(today) && (calendar->isBeforeTrading(now) || calendar->isInTrading(now));
    return isOpen ? DaysBefore(today, 1) : today;
}

}  // namespace

BEGIN_MESSAGE_MAP(CQXFilterToolBar, CDialog)
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_CTLCOLOR()
ON_WM_TIMER()
ON_WM_SHOWWINDOW()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

CQXFilterToolBar::CQXFilterToolBar(std::function<void(const FundSpan&)> apply) : m_apply(std::move(apply)) {}

BOOL CQXFilterToolBar::OnInitDialog() {
    // Made before the controls are painted, because OnCtlColor hands this brush out.
    m_ground.CreateSolidBrush(c_ground);
    CDialog::OnInitDialog();
    Facette_SubclassWindow(m_hWnd, "BlockMain");
    for (const int id : c_rangeButtons)
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, id), "radio.custom");
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_until), "whitestatic");
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_calculate), "ad.btn.confirm");
    m_progress.Create(WS_CHILD | PBS_SMOOTH, CRect(), this, c_progressId);
    m_progress.SetRange(0, 100);
    m_progress.SetStep(1);
    m_progress.SetBkColor(c_ground);
    m_progress.SetBarColor(RGB(255, 255, 255));
    long today = 0, time = 0;
    TimeHelper::getServerTime(today, time);
    m_begin = DaysBefore(static_cast<int>(today), 30);
    m_end = LatestDay();
    m_beginPicker = MakePicker(m_begin);
    m_endPicker = MakePicker(m_end);
    m_tip.Create(this, CInfoTip::c_corner, 14, 14);
    CheckDlgButton(c_today, BST_CHECKED);
    // Comes last, since it uses the pickers and the bar without checking that they exist.
    ShowCustomRange(false);
    return FALSE;
}

std::unique_ptr<CDatePickerCtrl> CQXFilterToolBar::MakePicker(int date) {
    // The parent is the calendar's host, which is why OnDatePickerClicked gives the position in
    // the parent's coordinates.
    auto picker = std::make_unique<CDatePickerCtrl>(
        date, this, CDatePickerCtrl::Options{.calendarHost = GetParent(), .calendarOffset = 0});
    picker->Create(CDatePickerCtrl::c_template, this);
    return picker;
}

CRect CQXFilterToolBar::RectOf(int control) {
    CRect rect;
    GetDlgItem(control)->GetWindowRect(&rect);
    ScreenToClient(&rect);
    return rect;
}

void CQXFilterToolBar::PlaceCustomControls() {
    // The template is measured in dialog units, so the pixel positions start from where the button
    // really ends. With 400 here, the pickers take 420 to 500 and 520 to 600, and the word between
    // them 502 to 518.
    const int left = RectOf(c_custom).right;
    const auto tip = GetSkinPicture(c_tipPicture);
    m_tipArea = CRect(CPoint(left, (c_height - tip->GetHeight()) / 2 + 2), CSize(tip->GetWidth(), tip->GetHeight()));
    m_beginPicker->MoveWindow(left + 20, 5, 80, c_height - 10);
    m_endPicker->MoveWindow(left + 120, 5, 80, c_height - 10);
    GetDlgItem(c_until)->MoveWindow(left + 102, 5, 16, c_height - 10);
    PlaceProgress();
}

// In a narrow strip it would be cut, and look like a check box.
void CQXFilterToolBar::PlaceProgress() {
    constexpr int c_gap = 10, c_narrowest = 40, c_widest = 160;
    CRect strip;
    GetClientRect(&strip);
    const CRect button = RectOf(c_calculate);
    // In a strip 900 wide, a button that ends at 800 leaves 80 for the bar; one that ends at 850
    // leaves 30, which is too narrow, so the width becomes 0.
    const int room = min(strip.right - button.right - 2 * c_gap, c_widest);
    m_progress.MoveWindow(button.right + c_gap, button.top + 5, room < c_narrowest ? 0 : room, button.Height() - 10);
}

void CQXFilterToolBar::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    // WM_SIZE can come before OnInitDialog has created the bar.
    if (m_progress.m_hWnd)
        PlaceProgress();
}

void CQXFilterToolBar::ShowCustomRange(bool on) {
    CloseCalendars();
    // An empty area tells OnPaint and OnMouseMove that there is no tip to draw or explain.
    m_tipArea.SetRectEmpty();
    if (on)
        PlaceCustomControls();
    for (CWnd* control : std::initializer_list<CWnd*>{m_beginPicker.get(), m_endPicker.get(), &m_progress,
                                                      GetDlgItem(c_calculate), GetDlgItem(c_until)})
        control->ShowWindow(on ? SW_SHOWNA : SW_HIDE);
    Invalidate();
}

void CQXFilterToolBar::CloseCalendars(const CDatePickerCtrl* except) {
    for (CDatePickerCtrl* picker : {m_beginPicker.get(), m_endPicker.get()}) {
        // The pickers are still null when WM_SHOWWINDOW comes before OnInitDialog has made them.
        if (picker && picker != except)
            picker->SendMessage(CDatePickerCtrl::c_hideCalendar);
    }
}

void CQXFilterToolBar::OnDatePickerClicked(CDatePickerCtrl* picker) {
    // Leaves at most the calendar of the clicked picker open.
    CloseCalendars(picker);
    CRect box;
    picker->GetWindowRect(&box);
    GetParent()->ScreenToClient(&box);
    picker->SendMessage(CDatePickerCtrl::c_placeCalendar, box.right, box.bottom);
}

void CQXFilterToolBar::OnDateChanged(CDatePickerCtrl* picker, int date) {
    const bool isBegin = picker == m_beginPicker.get();
    int& kept = isBegin ? m_begin : m_end;
    // A refused date is replaced in the picker by the one kept. A begin after the end, or an end
    // moved too far from the begin, passes here and is refused by Calculate.
    if (date > LatestDay() || (isBegin && date < DaysBefore(m_end, c_longestSpan)))
        picker->SetDate(kept);
    else
        kept = date;
}

BOOL CQXFilterToolBar::OnCommand(WPARAM wParam, LPARAM lParam) {
    const int id = LOWORD(wParam);
    const int* button = std::ranges::find(c_rangeButtons, id);
    if (id == c_calculate) {
        Calculate();
    } else if (button != std::end(c_rangeButtons)) {
        m_dateType = FUND_TODAY + static_cast<int>(button - c_rangeButtons);
        ShowCustomRange(m_dateType == FUND_CUSTOM);
        // A custom span waits for the calculate button.
        if (m_dateType != FUND_CUSTOM)
            Notify();
    } else {
        return CDialog::OnCommand(wParam, lParam);
    }
    GetParent()->SetFocus();  // the keys belong to the page
    return TRUE;
}

void CQXFilterToolBar::Calculate() {
    // Dates written as YYYYMMDD compare as numbers in calendar order.
    const char* refusal = m_begin > m_end                              ? "开始时间不能大于结束时间"
                          : m_begin < DaysBefore(m_end, c_longestSpan) ? "时间跨度不能超过250天"
                                                                       : nullptr;
    if (refusal) {
        ::MessageBox(MainWindow(), text::InUsersCharacters(refusal), "错误提示", MB_OK | MB_ICONERROR);
        return;
    }
    Notify();
    // Started after Notify, which stops this timer. At one step in 40 ms the bar needs about two
    // seconds to reach the half.
    SetTimer(c_progressTimer, 40);
}

void CQXFilterToolBar::Notify() {
    KillTimer(c_progressTimer);
    m_progress.SetPos(0);
    // Set before the callback, so that an answer arriving during the call is not ignored.
    m_isWaiting = m_dateType == FUND_CUSTOM;
    m_apply({m_dateType, DateText(m_begin), DateText(m_end)});
}

// Half of the way is shown while the server works, the rest when it has answered.
void CQXFilterToolBar::OnTimer(UINT_PTR id) {
    if (id != c_progressTimer)
        return CDialog::OnTimer(id);
    m_progress.StepIt();
    if (m_progress.GetPos() >= 50)
        KillTimer(c_progressTimer);
}

void CQXFilterToolBar::FinishProgress() {
    // An answer nobody waits for, such as that to a preset or a later refresh, leaves the bar
    // alone.
    if (!std::exchange(m_isWaiting, false))
        return;
    KillTimer(c_progressTimer);
    m_progress.SetPos(100);
}

void CQXFilterToolBar::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, c_ground);
    if (!m_tipArea.IsRectEmpty())
        GetSkinPicture(c_tipPicture)->Draw(dc.GetSafeHdc(), m_tipArea.left, m_tipArea.top);
}

HBRUSH CQXFilterToolBar::OnCtlColor(CDC* dc, CWnd*, UINT) {
    dc->SetTextColor(RGB(255, 255, 255));
    dc->SetBkMode(TRANSPARENT);
    return m_ground;
}

void CQXFilterToolBar::OnShowWindow(BOOL show, UINT status) {
    CDialog::OnShowWindow(show, status);
    CloseCalendars();
    // The message can come before the tip window has been created.
    if (m_tip.GetSafeHwnd())
        m_tip.Hide();
}

void CQXFilterToolBar::OnMouseMove(UINT keys, CPoint point) {
    // A request is used up when WM_MOUSELEAVE comes, so every move renews it.
    TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, m_hWnd, 0};  // the tip stays until it is hidden
    TrackMouseEvent(&request);
    if (m_tipArea.PtInRect(point))
        m_tip.Show("", text::InUsersCharacters("取自然日进行计算"));
    else
        m_tip.Hide();
    CDialog::OnMouseMove(keys, point);
}

void CQXFilterToolBar::OnKillFocus(CWnd* next) {
    m_tip.Hide();
    CDialog::OnKillFocus(next);
}
