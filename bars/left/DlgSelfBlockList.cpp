/*
 * Shows the user's stock groups in a strip, with a manager button in a second strip below, and
 * switches the report to the group that is clicked. RebuildList is the centre: it reads the group
 * names, refills both strips, lays them out and marks the chosen group. That group is kept in
 * m_currentGroup, where empty stands for the first one. Changes from the group manager arrive as a
 * posted message and then a timer, so the strips are rebuilt in the window's own message handling.
 */
#include "bars/left/DlgSelfBlockList.h"

#include <algorithm>

#include "bars/toolbar/Requests.h"
#include "config/FindSettings.h"
#include "config/Font.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "reports/DrawQuoteReportSelfBlock.h"
#include "tools/Utilane.h"

namespace {

constexpr UINT WM_GROUPS_CHANGED = WM_USER + 100;
enum : UINT_PTR { TIMER_REBUILD = 103, TIMER_MANAGER = 104 };
constexpr UINT c_line = DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
constexpr UINT c_left = c_line | DT_LEFT | DT_END_ELLIPSIS;
constexpr int c_rowHeight = 30;
constexpr double c_largestScale = 1.5;  // the page gives the list a fixed width
constexpr char c_showGroup[] = "changeList";

CToolBarButton Button(const char* pictures, const CString& id, const CString& caption, const char* action, int group) {
    CToolBarButton button = PicturedButton(pictures);
    button.id = id;
    button.caption = caption;
    button.action = action;
    button.group = group;
    return button;
}

// Large letters leave less room for the name; the count stays whole.
CString GroupCaption(const std::string& name, int count, ButtonInfo& letters) {
    constexpr size_t c_longestName = 12;
    constexpr int c_room = 148;
    CString caption;
    // Shortens the name byte by byte until the caption fits. A name of 20 bytes is tried with 12,
    // 11, 10 and so on; one of 5 goes from 12 straight to 4, as the steps between would change
    // nothing. At 2 the caption is taken even if it is still too wide.
    for (size_t longest = c_longestName;; longest = std::min(longest, name.size()) - 1) {
        const std::string shown = name.size() > longest ? std::string(text::Cut(name, longest)) + "..." : name;
        caption.Format("    %s(%d)", shown, count);
        if (longest <= 2 || letters.getTextWidth(caption) <= c_room)
            return caption;
    }
}

CToolBarButton GroupButton(int index, const std::string& name, ButtonInfo& letters) {
    // A negative count is shown as 0.
    const int count = std::max(ISelfBlockManager::instance()->getGroupStockCount(name), 0);
    CString caption;
    // The first group gets a fixed caption whatever its stored name is, and is not measured.
    if (index == 0)
        caption.Format("  %s(%d)", text::InUsersCharacters("默认自选股"), count);
    else
        caption = GroupCaption(name, count, letters);
    // Number 0 belongs to the first group and 1 to the expanding button in FillStrips, so the
    // further groups start at 2: index 1 gives 2.
    CToolBarButton button = Button(index == 0 ? "btn_defaultblock" : "btn_block", "SelfGroup" + std::to_string(index),
                                   caption, c_showGroup, index == 0 ? 0 : index + 1);
    // The full name travels as parameter, since the caption may be cut. MarkChosen and
    // OnButtonEvent rely on it.
    button.params = {name};
    return button;
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgSelfBlockList, CDialog)
ON_WM_SIZE()
ON_WM_SHOWWINDOW()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_MESSAGE(WM_GROUPS_CHANGED, OnGroupsChanged)
END_MESSAGE_MAP()

CDlgSelfBlockList::~CDlgSelfBlockList() {
    // The manager holds a plain pointer to this dialog and would otherwise call it after its end.
    ISelfBlockManager::instance()->unregisterCallBacker(this);
}

BOOL CDlgSelfBlockList::OnInitDialog() {
    CDialog::OnInitDialog();
    m_list.m_layout = {StripLayout::FromTop, 0, 18};
    m_manager.m_layout = {StripLayout::FromBottom};
    for (CDlgToolBar* strip : {&m_list, &m_manager}) {
        strip->m_hasIcons = false;
        strip->Create(this);
        strip->LoadBackground("selfblock_background.png");
    }
    // Set before registering, because a change may be reported from then on and onSelfBlockChanged
    // posts to this handle.
    m_handle = m_hWnd;
    ISelfBlockManager::instance()->registerCallBacker(this);
    RebuildList();
    // FALSE tells the dialog manager to leave the keyboard focus alone.
    return FALSE;
}

// Is 1 when scaling is off or no font service is found. A factor of 2 is cut to 1.5.
double CDlgSelfBlockList::Scale() const {
    IQxFont* fonts = m_scalesWithFont ? FindSettings(&IQXInterfaceMng::GetFont) : nullptr;
    return fonts ? std::min(fonts->GetScaleFactor(), c_largestScale) : 1;
}

void CDlgSelfBlockList::AddButton(CDlgToolBar& strip, CToolBarButton record, UINT format) {
    ButtonInfo& button = strip.AddButton(record);
    button.bindOnEvent(this);
    button.setCaptionFormat(format);
    button.setScaleFactor(Scale());
}

void CDlgSelfBlockList::FillStrips(const std::vector<std::string>& groups) {
    m_manager.ClearButtons();
    const bool isLarge = Scale() > 1;  // centred, large letters would cover the picture before them
    const CString manager = text::InUsersCharacters(isLarge ? "自选股管理 " : "自选股管理");
    AddButton(m_manager, Button("btn_blockmgr", "SelfStockManager", manager, "openSelfStockManager", 0),
              c_line | (isLarge ? DT_RIGHT : DT_CENTER));
    m_list.ClearButtons();
    // Only a measure for GroupCaption, never added to the strip. It needs the same scale as the
    // real buttons, or the captions would be cut for the wrong width.
    ButtonInfo letters(&m_list);
    letters.setScaleFactor(Scale());
    if (!groups.empty())
        AddButton(m_list, GroupButton(0, groups[0], letters), c_left);
    AddButton(m_list,
              Button(m_isExpanded ? "btn_block_zk" : "btn_block_sq", "自定义板块",
                     text::InUsersCharacters("  自定义板块"), "showBlockList", 1),
              c_left);
    // Collapsed, the list shows just the first group and the expanding button. Counting starts at
    // 1 because groups[0] is in place already.
    for (int i = 1; m_isExpanded && i < std::ssize(groups); ++i)
        AddButton(m_list, GroupButton(i, groups[i], letters), c_left);
}

// The report is switched only when its group is gone.
void CDlgSelfBlockList::RebuildList() {
    std::vector<std::string> groups;
    ISelfBlockManager::instance()->getGroupNames(groups);
    FillStrips(groups);
    LayoutBars();
    // An empty choice needs no switch, and without groups there is nothing to switch to.
    // SwitchReport marks the buttons too, so both branches end with the marks up to date.
    if (!m_currentGroup.IsEmpty() && !groups.empty() && std::ranges::count(groups, m_currentGroup.Str()) == 0)
        SwitchReport(groups[0]);
    else
        MarkChosen();
}

// Moves the mark without touching the report. A group that does not exist clears the choice, which
// marks the first group.
void CDlgSelfBlockList::ShowChosen(const CString& group) {
    m_currentGroup = ISelfBlockManager::instance()->isGroupExist(group) ? group : CString();
    MarkChosen();
}

void CDlgSelfBlockList::MarkChosen() {
    bool isFirst = true;
    for (const auto& button : m_list.GetButtons()) {
        // The expanding button sits among the groups but has another action; skipping it keeps it
        // from being marked or taken for the first group.
        if (button->getAction() != c_showGroup)
            continue;
        button->setChosen(m_currentGroup.IsEmpty() ? isFirst : button->getParam(0) == m_currentGroup);
        isFirst = false;
    }
    m_list.Invalidate(FALSE);
}

void CDlgSelfBlockList::LayoutBars() {
    // Both strips must exist before they can be placed.
    if (!m_list.GetSafeHwnd() || !m_manager.GetSafeHwnd())
        return;
    CRect client;
    GetClientRect(&client);
    // The manager's row grows with the letters: at a height of 500 and scale 1.5 it takes 45, and
    // the list ends at 455.
    const int split = client.bottom - static_cast<int>(c_rowHeight * Scale());
    m_list.MoveWindow(CRect(0, 0, client.right, split));
    m_manager.MoveWindow(CRect(0, split, client.right, client.bottom));
    for (CDlgToolBar* strip : {&m_list, &m_manager}) {
        strip->Relayout();
        strip->ShowWindow(SW_SHOWNA);
    }
}

void CDlgSelfBlockList::SwitchReport(const CString& group) {
    // The mark moves first, so it follows the click even when no report service is found.
    ShowChosen(group);
    if (auto* report = FindService<IDrawQuoteReportSelfBlock>("Gridora.IDrawQuoteReportSelfBlock"))
        report->SwitchGroup(group);
}

void CDlgSelfBlockList::OnButtonEvent(ButtonInfo* button, int index) {
    const CString action = button->getAction();
    if (action == c_showGroup) {
        SwitchReport(button->getParam(index));
    } else if (action == "showBlockList") {
        m_isExpanded = !m_isExpanded;
        // This clears the strip that holds the clicked button, so button must not be used
        // afterwards.
        RebuildList();
    } else if (action == "openSelfStockManager") {
        SetTimer(TIMER_MANAGER, 50);  // when the click is over
    }
}

// Only posts and returns, so the manager is not held up and no button changes while it is still
// reporting.
void CDlgSelfBlockList::onSelfBlockChanged() {
    ::PostMessage(m_handle, WM_GROUPS_CHANGED, 0, 0);
}

LRESULT CDlgSelfBlockList::OnGroupsChanged(WPARAM, LPARAM) {
    // Setting a running timer again restarts it: changes at 0, 40 and 90 ms lead to one rebuild at
    // about 190 ms.
    SetTimer(TIMER_REBUILD, 100);  // once for many changes
    return 0;
}

void CDlgSelfBlockList::OnTimer(UINT_PTR id) {
    // Windows timers repeat, so each is stopped first and fires once. This comes before the work,
    // which may open a window and take long.
    KillTimer(id);
    if (id == TIMER_REBUILD)
        RebuildList();
    else if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
        tools->ShowSelfBlockMngWnd(nullptr);
}

void CDlgSelfBlockList::OnShowWindow(BOOL show, UINT status) {
    CDialog::OnShowWindow(show, status);
    if (!show)
        return;
    RebuildList();  // the size of letters may have changed meanwhile
    // Asked for after the rebuild, so the groups already known are on show meanwhile.
    ISelfBlockManager::instance()->updateSelfBlockFromServer("");
}
