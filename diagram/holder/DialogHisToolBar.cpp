#include "diagram/holder/DialogHisToolBar.h"

#include <algorithm>
#include <cstdlib>

#include "app/Verbs.h"
#include "helpers/text/Dates.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "skin/Facette.h"

namespace {

constexpr UINT c_template = 4012;
enum Control {
    ID_TIME = 4032,
    ID_SPEED = 4036,
    ID_MINUTE_BACK = 4061,
    ID_SECOND_BACK = 4062,
    ID_SECOND_ON = 4063,
    ID_MINUTE_ON = 4064,
    ID_PLAY = 4065,
    ID_STOP = 4066,
    ID_DATE = 4074,
    ID_SPEED_SPIN = 4076,
};
constexpr UINT_PTR c_playTimer = 1000;
constexpr int c_tick = 100;  // milliseconds
constexpr int c_fastest = 10000;

constexpr DialogItem c_items[] = {
    {DATETIMEPICK_CLASS, "", ID_DATE, 10, 6, 72, 13, DTS_SHORTDATEFORMAT | WS_TABSTOP},
    {DATETIMEPICK_CLASS, "", ID_TIME, 88, 6, 52, 13, DTS_TIMEFORMAT | WS_TABSTOP},
    {"Static", "速度", -1, 148, 8, 18, 8},
    {"Edit", "", ID_SPEED, 168, 6, 42, 12, ES_NUMBER | ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    {UPDOWN_CLASS, "", ID_SPEED_SPIN, 199, 6, 11, 12,
     UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_ARROWKEYS | UDS_NOTHOUSANDS},
    {"Static", "次/秒", -1, 213, 8, 24, 8},
    {"Button", "《", ID_MINUTE_BACK, 245, 7, 11, 10, WS_TABSTOP},
    {"Button", "〈", ID_SECOND_BACK, 264, 7, 11, 10, WS_TABSTOP},
    {"Button", "〉", ID_SECOND_ON, 282, 7, 11, 10, WS_TABSTOP},
    {"Button", "》", ID_MINUTE_ON, 300, 7, 11, 10, WS_TABSTOP},
    {"Button", "→", ID_PLAY, 320, 6, 11, 10, WS_TABSTOP},
    {"Button", "■", ID_STOP, 319, 6, 11, 10, WS_TABSTOP, 0, true},
};
constexpr DialogTemplate c_toolBar{"", 0, 0, 458, 26, WS_CHILD | DS_CONTROL, c_items};
const DialogResource c_resource(ThisModule(), c_template, c_toolBar);

constexpr struct {
    int id;
    const char* skin;
} c_buttonSkins[] = {
    {ID_MINUTE_BACK, "leftbig.btn.toolbar"}, {ID_SECOND_BACK, "left.btn.toolbar"}, {ID_SECOND_ON, "right.btn.toolbar"},
    {ID_MINUTE_ON, "rightbig.btn.toolbar"},  {ID_PLAY, "play.btn.toolbar"},        {ID_STOP, "stop.btn.toolbar"},
};

// Now, or the end of the last trading day while today has nothing to show.
CTime NewestPosition() {
    constexpr uint64_t c_close = 150000000;
    uint64_t time = TimeHelper::getServerDateTime();
    const int date = common::ITradeCalendar::instance()->getTradingDate(3);
    if (static_cast<int>(time / china::DATE_UNIT) != date)
        time = static_cast<uint64_t>(date) * china::DATE_UNIT + c_close;
    return static_cast<int64_t>(TimeHelper::getMillisecondTime(time) / 1000);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDialogHisToolBar, CQXBizDialog)
ON_NOTIFY(DTN_DATETIMECHANGE, ID_DATE, OnDateChange)
ON_NOTIFY(DTN_DATETIMECHANGE, ID_TIME, OnTimeChange)
ON_BN_CLICKED(ID_MINUTE_BACK, OnMinuteBack)
ON_BN_CLICKED(ID_SECOND_BACK, OnSecondBack)
ON_BN_CLICKED(ID_SECOND_ON, OnSecondOn)
ON_BN_CLICKED(ID_MINUTE_ON, OnMinuteOn)
ON_BN_CLICKED(ID_PLAY, OnPlay)
ON_BN_CLICKED(ID_STOP, OnStop)
ON_EN_CHANGE(ID_SPEED, OnSpeedChange)
ON_WM_TIMER()
END_MESSAGE_MAP()

CDialogHisToolBar::CDialogHisToolBar() : CQXBizDialog(c_template) {}

BOOL CDialogHisToolBar::Create(CWnd* parent) {
    return CQXBizDialog::Create(c_template, parent);
}

void CDialogHisToolBar::DoDataExchange(CDataExchange* exchange) {
    CQXBizDialog::DoDataExchange(exchange);
    DDX_Control(exchange, ID_DATE, m_date);
    DDX_Control(exchange, ID_TIME, m_time);
    DDX_Control(exchange, ID_SPEED_SPIN, m_speedSpin);
    DDX_Control(exchange, ID_SPEED, m_speedEdit);
}

BOOL CDialogHisToolBar::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    Facette_Init(m_hWnd, TRUE);
    Facette_SubclassWindow(m_hWnd, "BlockMain");  // it lies on the dark side
    for (HWND label = nullptr; (label = ::FindWindowEx(m_hWnd, label, "Static", nullptr));)
        Facette_SubclassWindow(label, "whitestatic");
    for (const auto& button : c_buttonSkins)
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, button.id), button.skin);
    const CTime earliest(1970, 1, 2, 0, 0, 0);
    m_date.SetRange(&earliest, nullptr);
    m_position = NewestPosition();
    ShowPosition();
    m_speedSpin.SetBuddy(&m_speedEdit);
    m_speedSpin.SetRange32(0, c_fastest);
    UDACCEL steps{1, 1};
    m_speedSpin.SetAccel(1, &steps);
    m_speedEdit.SetMin(0);
    m_speedEdit.SetMax(c_fastest);
    m_speedEdit.SetDecimal(0);
    m_speedEdit.SetWindowText("10");
    return TRUE;
}

// Esc closes the recall, wherever in it the focus is.
void CDialogHisToolBar::OnCancel() {
    const HWND frame = ::GetAncestor(m_hWnd, GA_ROOT);
    if (m_mainWnd && frame != m_mainWnd->GetMainHwnd())
        ::PostMessage(frame, WM_SYSCOMMAND, SC_CLOSE, 0);
}

void CDialogHisToolBar::OnBizActivate(BOOL active) {
    if (active)
        Announce();
}

void CDialogHisToolBar::ShowPosition() {
    m_date.SetTime(&m_position);
    m_time.SetTime(&m_position);
}

void CDialogHisToolBar::MoveTo(const CTime& position) {
    m_position = position;
    ShowPosition();
    Announce();
}

void CDialogHisToolBar::Announce() {
    if (!m_mainWnd)
        return;
    CString date, time;
    date.Format("%d", static_cast<int>(TimeToDateInt(m_position)));
    time.Format("%d", m_position.GetHour() * 10000 + m_position.GetMinute() * 100 + m_position.GetSecond());
    OpenPage("DiagramReactOfHistory", LAYOUT_HISTORY_DAY, {{"Date", date}, {"Time", time}});
}

void CDialogHisToolBar::OnDateChange(NMHDR*, LRESULT* result) {
    *result = 0;
    SYSTEMTIME picked;
    if (m_date.GetTime(&picked) != GDT_VALID || picked.wYear < 1970)
        return;
    const CTime position(picked.wYear, picked.wMonth, picked.wDay, m_position.GetHour(), m_position.GetMinute(),
                         m_position.GetSecond());
    if (position == m_position)
        return;
    m_position = position;
    Announce();
}

void CDialogHisToolBar::OnTimeChange(NMHDR*, LRESULT* result) {
    *result = 0;
    SYSTEMTIME picked;
    if (m_time.GetTime(&picked) != GDT_VALID)
        return;
    const CTime position(m_position.GetYear(), m_position.GetMonth(), m_position.GetDay(), picked.wHour, picked.wMinute,
                         picked.wSecond);
    if (position == m_position)
        return;
    m_position = position;
    Announce();
}

void CDialogHisToolBar::SetPlaying(bool playing) {
    if (m_timer)
        KillTimer(m_timer);
    m_timer = 0;
    m_pending = 0;
    if (playing && m_speed != 0) {
        m_timer = SetTimer(c_playTimer, c_tick);
        m_pending = m_speed * c_tick / 1000.0;
    }
    GetDlgItem(ID_PLAY)->ShowWindow(m_timer ? SW_HIDE : SW_SHOW);
    GetDlgItem(ID_STOP)->ShowWindow(m_timer ? SW_SHOW : SW_HIDE);
}

void CDialogHisToolBar::OnSpeedChange() {
    CString text;
    m_speedEdit.GetWindowText(text);
    m_speed = std::clamp(std::atoi(text), 0, c_fastest);
    if (m_timer)
        SetPlaying(true);
}

void CDialogHisToolBar::OnTimer(UINT_PTR id) {
    if (id != m_timer) {
        CQXBizDialog::OnTimer(id);
        return;
    }
    if (!m_mainWnd || !m_mainWnd->IsPanelVisible("react_of_history", "public_owner")) {
        SetPlaying(false);
        return;
    }
    const double passed = m_speed * c_tick / 1000.0;
    if (m_pending < 1) {
        m_pending += passed;
        return;
    }
    const int seconds = static_cast<int>(m_pending);
    if (passed < 1)
        m_pending -= seconds;  // what is left counts for the next step
    // Nobody knows what comes later than now: from there on it goes with the market.
    const CTime next = std::min(m_position + CTimeSpan(seconds), NewestPosition());
    if (next > m_position)
        MoveTo(next);
}
