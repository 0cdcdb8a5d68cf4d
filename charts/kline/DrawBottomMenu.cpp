// The period menu of the bottom strip, and scrolling by dragging it.
#include "app/Verbs.h"
#include "charts/data/PulledBars.h"
#include "charts/intraday/MultiDayLineDlg.h"
#include "charts/kline/DrawBottom.h"
#include "config/KLineTab.h"
#include "config/QuoteConfig.h"
#include "diagram/foundation/DragLoop.h"
#include "platform/user/User.h"
#include "skin/Facette.h"

namespace {

constexpr int c_intraday = 32772, c_ticks = 32773, c_custom = 32868;

// Read in both directions: CommandToPeriod looks up a period by id, and TrackPeriodMenu ticks the
// id of the current period. The intraday command 32772 is left out because it stands for no
// period; RunCommand handles it by itself.
constexpr std::pair<int, short> c_commands[] = {
    {c_ticks, PERIOD_TICK},   {32774, PERIOD_MINUTE1},   {32775, PERIOD_MINUTE5}, {32776, PERIOD_MINUTE15},
    {32777, PERIOD_MINUTE30}, {32778, PERIOD_MINUTE60},  {32780, PERIOD_DAY},     {32781, PERIOD_WEEK},
    {32782, PERIOD_MONTH},    {32874, PERIOD_MINUTE120}, {32876, PERIOD_QUARTER}, {32878, PERIOD_YEAR},
    {c_custom, PERIOD_CUSTOM}};

}  // namespace

// Id 32775 gives PERIOD_MINUTE5, while 32772 or an unknown id gives `absent`, which is the day
// period unless the caller asks for something else.
short CommandToPeriod(int command, short absent) {
    for (const auto& [id, period] : c_commands) {
        if (id == command)
            return period;
    }
    return absent;
}

void CDrawBottom::BuildPeriodMenu() {
    IQXInterfaceMng* settings = ChartSettings();
    CPtrArray items;
    // Leaves before the old menu is destroyed, so that one stays usable when the settings supply
    // no items.
    if (!settings || !settings->GetKLineTab() || settings->GetKLineTab()->GetPeriodMenu(&items) == 0)
        return;
    m_menu.DestroyMenu();
    m_menu.CreatePopupMenu();
    for (int i = 0; i < items.GetSize(); ++i) {
        const auto* item = static_cast<const PeriodMenuItem*>(items[i]);
        // The index serves as the menu position because each item appends exactly one entry,
        // separators included.
        if (item->id == c_custom)
            m_nCustomMenuPos = i;
        if (item->id < 0)
            m_menu.AppendMenu(MF_SEPARATOR);
        else if (item->id == c_custom && !m_pOwner->GetMultiSetFirst())
            m_menu.AppendMenu(MF_STRING, item->id, GetCustomPeriodText(true));
        else
            m_menu.AppendMenu(MF_STRING, item->id, item->name);
    }
}

void CDrawBottom::UpdateCustomPeriodMenu() {
    if (m_nCustomMenuPos < 0 || !m_menu)
        return;
    // Deleted and inserted again at the remembered position, so the new text keeps its place. A
    // position of -1, as TrimPeriodMenu leaves it, stops the entry from coming back.
    m_menu.DeleteMenu(c_custom, MF_BYCOMMAND);
    m_menu.InsertMenu(m_nCustomMenuPos, MF_BYPOSITION | MF_STRING, c_custom, GetCustomPeriodText(true));
}

void CDrawBottom::TrimPeriodMenu() {
    // The deletion by position comes first, while the positions are still those of the built menu.
    m_menu.DeleteMenu(1, MF_BYPOSITION);
    m_menu.DeleteMenu(c_intraday, MF_BYCOMMAND);
    m_menu.DeleteMenu(c_custom, MF_BYCOMMAND);
    m_nCustomMenuPos = -1;
}

int CDrawBottom::HitTest(CPoint point) {
    if (m_rect.PtInRect(point) && !LabelRect().PtInRect(point))
        SetCursor(LoadCursor(nullptr, IDC_SIZEWE));
    return 0;
}

// Returns 1 after a drag or a press on the label that led to no command, and 0 for a press outside
// the strip or after a command has run.
int CDrawBottom::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    if (!m_rect.PtInRect(point))
        return 0;
    if (!LabelRect().PtInRect(point)) {
        DragTimeAxis(point);
        return 1;
    }
    const int command = m_nPeriodLabel == withMenu && m_menu ? TrackPeriodMenu(point) : 0;
    if (!command)
        return 1;
    RunCommand(command);
    return 0;
}

// 0 when the menu was left without a choice, or the chart is gone by then.
int CDrawBottom::TrackPeriodMenu(CPoint point) {
    const common::CodeID& code = m_pOwner->GetCodeProperty()->code;
    const bool isIndex = code.type == common::TYPE_INDEX && !code.code.empty();
    m_menu.EnableMenuItem(c_ticks, MF_BYCOMMAND | (isIndex ? MF_GRAYED : MF_ENABLED));
    // The ticks are set afresh each time from m_nPeriod, so nothing has to update the menu when
    // the period changes elsewhere.
    for (const auto& [id, period] : c_commands)
        m_menu.CheckMenuItem(id, MF_BYCOMMAND | (period == m_nPeriod ? MF_CHECKED : MF_UNCHECKED));
    const HWND window = m_pOwner->GetHWnd();
    ClientToScreen(window, &point);
    Facette_Menu_EnableSkin(1);
    // TPM_RETURNCMD hands back the chosen id instead of sending WM_COMMAND. Messages go on being
    // dispatched while the menu is open, so this object may be destroyed meanwhile; hence the
    // liveness check before the caller touches a member.
    const int command = TrackPopupMenu(m_menu, TPM_RETURNCMD | TPM_LEFTALIGN, point.x, point.y, 0, window, nullptr);
    Facette_Menu_EnableSkin(0);
    return IsLiveDiagram(this) ? command : 0;
}

void CDrawBottom::RunCommand(int command) {
    if (command == c_intraday) {
        m_pOwner->NotifyPeriodChange(0);
    } else if (command == c_custom) {
        ChooseCustomPeriod(true);
    } else {
        SetPeriod(CommandToPeriod(command));
        m_pOwner->ChangePeriod(m_nPeriod, FALSE);
    }
}

bool CDrawBottom::ReloadCustomPeriod() {
    const CustomPeriod before = m_custom;
    m_custom = m_pOwner->GetMultiDayLine();
    UpdateCustomPeriodMenu();
    return m_custom.unit != before.unit || m_custom.count != before.count;
}

// Asks for its length the first time, and takes the stored one from then on.
bool CDrawBottom::ChooseCustomPeriod(bool switchToIt) {
    // Kept in a variable because the flag is cleared further down and the answer is needed again
    // at the end. Without a window there is no question and the stored length is taken.
    const bool asks = m_pOwner->GetMultiSetFirst() && m_pOwner->GetHWnd();
    m_custom = m_pOwner->GetMultiDayLine();
    if (asks) {
        CMultiDayLineDlg dialog(*m_pOwner, m_custom);
        // Leaving the dialog without OK returns before the flag is cleared, so the next choice
        // asks again. The liveness check must precede the first member access after the modal
        // loop.
        if (dialog.DoModal() != IDOK || !IsLiveDiagram(this))
            return false;
        m_custom = dialog.m_period;
        m_pOwner->SetMultiSetFirst(0);
        m_pOwner->UpdateCustomPeriodText();
    }
    UpdateCustomPeriodMenu();
    if (switchToIt) {
        SetPeriod(PERIOD_CUSTOM);
        m_pOwner->ChangePeriod(PERIOD_CUSTOM, TRUE);
    }
    if (asks)
        TellSettingsChanged();
    return true;
}

void CDrawBottom::DragTimeAxis(CPoint point) {
    const HWND window = m_pOwner->GetHWnd();
    if (!window)
        return;
    // The position at the press is the starting point; each move then passes its absolute x. The
    // callback holds this local by reference, so RunDrag must have finished before the function
    // returns.
    CPulledBars bars(*m_pOwner, point.x);
    RunDrag(window, point, [&](CPoint at) {
        SetCursor(LoadCursor(nullptr, IDC_SIZEWE));
        bars.PullTo(at.x);
    });
}
