/*
 * Works toolbars, menus, tabs and property sheets with simulated mouse and keyboard, then checks
 * what their owners hear, what is drawn and which values arrive. COwner collects commands and
 * combo choices from its bar, while CNoMark replaces the colours of the visual manager. Where a
 * menu or a modal sheet holds up the test, the input is handed to hand::Meanwhile before the call
 * that opens it. Save adds pictures for the eye and decides no result.
 */
#include <gmock/gmock.h>

#include "platform/mfc/CommonControls.h"
#include "platform/mfc/MdiFrame.h"
#include "platform/mfc/PropertySheet.h"
#include "platform/mfc/VisualManager.h"
#include "platform/testing/Hand.h"

namespace {

using testing::ElementsAre;

// Does nothing unless PICTURES names a folder. Settle comes first so that the picture shows
// finished painting.
void Save(HWND window, const char* name) {
    if (const char* folder = getenv("PICTURES")) {
        hand::Settle();
        hand::SavePicture(window, std::string(folder) + "/" + name + ".png");
    }
}

// The owner of a bar: gets its commands and says how they stand.
class COwner : public CWnd {
public:
    std::vector<int> heard;
    int group = -1;
    CMFCToolBar bar;

protected:
    afx_msg void OnCommandOf(UINT id) { heard.push_back(static_cast<int>(id)); }
    afx_msg void OnGroup() {
        // Reads the choice from the button the bar itself holds, found by its command id, and not
        // from the local object the test inserted.
        group = static_cast<CMFCToolBarComboBoxButton*>(bar.GetButton(bar.CommandToIndex(1000)))->GetCurSel();
    }
    afx_msg void OnUpdateRefresh(CCmdUI* state) { state->Enable(FALSE); }
    DECLARE_MESSAGE_MAP()
};
// The range also covers 11, so a click on that button would be heard if its update handler did not
// disable it.
BEGIN_MESSAGE_MAP(COwner, CWnd)
ON_COMMAND_RANGE(1, 1000, OnCommandOf)
ON_CBN_SELCHANGE(1000, OnGroup)
ON_UPDATE_COMMAND_UI(11, OnUpdateRefresh)
END_MESSAGE_MAP()

TEST(ToolBar, ItsOwnerGetsCommandsAndChoices) {
    COwner owner;
    ASSERT_TRUE(owner.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 200), nullptr, 0));
    ASSERT_TRUE(owner.bar.Create(&owner, 0x50402808, 7));
    owner.bar.SetPaneStyle((owner.bar.GetPaneStyle() | CBRS_TOOLTIPS | CBRS_FLYBY) & ~0x00400F04u);
    owner.bar.SetOwner(&owner);
    owner.bar.SetLocked();
    // Takes index 0, which puts the combo box at 1 and the buttons for commands 10 and 11 at 2 and
    // 3 in the calls below.
    owner.bar.InsertSeparator();
    CMFCToolBarComboBoxButton group(1000, -1, CBS_DROPDOWNLIST, 100);
    for (const char* name : {"未激活", "激活组1", "激活组2", "激活组3"})
        group.AddItem(name, 0);
    group.SetCenterVert();
    group.SelectItem(0);
    owner.bar.InsertButton(group);
    owner.bar.InsertButton(CMFCToolBarButton(10, -1, "前一个"));
    owner.bar.InsertButton(CMFCToolBarButton(11, -1, "刷新"));
    const CSize size = owner.bar.CalcFixedLayout(FALSE, TRUE);
    owner.bar.MoveWindow(0, 0, 400, size.cy);
    EXPECT_GT(size.cx, 160);

    hand::Click(owner.bar.m_hWnd, owner.bar.GetButton(2)->Rect().CenterPoint());
    EXPECT_THAT(owner.heard, ElementsAre(10));
    // The bar asks its owner about each command here, and OnUpdateRefresh disables 11. Without
    // this call the next click would find the button still enabled and add 11 to heard.
    owner.bar.OnUpdateCmdUI(nullptr, FALSE);
    hand::Click(owner.bar.m_hWnd, owner.bar.GetButton(3)->Rect().CenterPoint());
    EXPECT_THAT(owner.heard, ElementsAre(10));

    const HWND combo = owner.bar.GetButton(1)->GetHwnd();
    ::SetFocus(combo);
    // Each key moves the choice by one, from item 0 to 1 and then to 2. OnGroup runs on each
    // change and keeps the last index.
    hand::Key(VK_DOWN);
    hand::Key(VK_DOWN);
    EXPECT_EQ(owner.group, 2);
    Save(owner.m_hWnd, "toolbar");
}

class CNoMark : public CMFCVisualManagerVS2005 {
    DECLARE_DYNCREATE(CNoMark)
public:
    void OnUpdateSystemColors() override {
        CMFCVisualManagerVS2005::OnUpdateSystemColors();
        // The base has already made a brush of its own, which must be deleted before a new one can
        // be attached to the same object.
        m_brBarBkgnd.DeleteObject();
        m_brBarBkgnd.CreateSolidBrush(RGB(59, 60, 64));
    }
    COLORREF GetMenuItemTextColor(CMFCToolBarMenuButton*, BOOL, BOOL) override { return RGB(238, 238, 238); }
    COLORREF GetToolbarButtonTextColor(CMFCToolBarButton*, AFX_BUTTON_STATE) override { return RGB(238, 238, 238); }
    void OnDrawMenuBorder(CDC*, CMFCPopupMenu*, CRect) override {}
};
IMPLEMENT_DYNCREATE(CNoMark, CMFCVisualManagerVS2005)

constexpr MenuEntry c_more[] = {{"一分钟", 21}, {}};
// Covers a shortcut text, a check mark, a separator, a submenu and a greyed item, so one open menu
// shows how each kind is drawn.
constexpr MenuEntry c_system[] = {{"刷新\tF5", 11}, {"标记", 12, MF_CHECKED},    MenuSeparator,
                                  {"周期", c_more}, {"退出(&X)", 13, MF_GRAYED}, {}};
constexpr MenuEntry c_main[] = {{"系统", c_system}, {"帮助", c_more}, {}};

TEST(VisualManager, ADerivedOneColoursMenusBarsAndTabs) {
    // Set before the windows are made so that they are drawn by it from the start, and taken back
    // at the end so that later tests get the default look.
    CMFCVisualManager::SetDefaultManager(RUNTIME_CLASS(CNoMark));
    COwner owner;
    ASSERT_TRUE(owner.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 200), nullptr, 0));
    const HMENU menu = CreateMenuFromTable(c_main, false);
    CMFCMenuBar bar;
    ASSERT_TRUE(bar.Create(&owner));
    bar.CreateFromMenu(menu);
    bar.MoveWindow(0, 0, 400, 24);
    CMFCTabCtrl tabs;
    ASSERT_TRUE(
        tabs.Create(CMFCTabCtrl::STYLE_3D_ONENOTE, CRect(0, 30, 400, 200), &owner, 1, CMFCBaseTabCtrl::LOCATION_TOP));
    CWnd pages[3];
    for (CWnd& page : pages) {
        ASSERT_TRUE(page.Create(nullptr, "", WS_CHILD, CRect(), &tabs, 1));
        tabs.AddTab(&page, "分时走势");
    }
    hand::Settle();
    // Three short tabs leave the right end of the 400 wide strip empty, so x = 390 shows the
    // background brush and not a tab.
    EXPECT_EQ(hand::PixelAt(tabs.m_hWnd, {390, 4}), RGB(59, 60, 64));

    // Runs while the click below holds the menu open. "#32768" is the system's window class for
    // menus, and Escape closes the menu so that the click can return.
    hand::Meanwhile([&] {
        hand::MoveTo(owner.m_hWnd, {40, 36});
        EXPECT_TRUE(hand::WaitUntil([] { return FindWindow("#32768", nullptr) != nullptr; }));
        Save(FindWindow("#32768", nullptr), "menu");
        Save(owner.m_hWnd, "visual");
        hand::Key(VK_ESCAPE);
    });
    hand::Click(bar.m_hWnd, bar.GetButton(0)->Rect().CenterPoint());
    hand::Settle();
    // The bar goes before the menu it was built from.
    bar.DestroyWindow();
    DestroyMenu(menu);
    CMFCVisualManager::SetDefaultManager(nullptr);
}

TEST(TabCtrl, TabsThatDoNotFitScroll) {
    CWnd owner;
    ASSERT_TRUE(owner.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 100), nullptr, 0));
    CMFCTabCtrl tabs;
    ASSERT_TRUE(tabs.Create(CMFCTabCtrl::STYLE_FLAT, CRect(0, 0, 200, 100), &owner, 1));
    CWnd pages[8];
    for (CWnd& page : pages) {
        ASSERT_TRUE(page.Create(nullptr, "", WS_CHILD, CRect(), &tabs, 1));
        tabs.AddTab(&page, "板块");
    }
    // Eight tabs do not fit into 200 pixels, so at first the last one ends beyond the strip. After
    // EnsureVisible its rectangle must be read again, because scrolling moves it.
    CRect last, strip;
    tabs.GetTabRect(7, last);
    tabs.GetTabsRect(strip);
    EXPECT_GT(last.right, strip.right);
    tabs.SetActiveTab(7);
    tabs.EnsureVisible(7);
    tabs.GetTabRect(7, last);
    EXPECT_LE(last.right, strip.right);
    Save(owner.m_hWnd, "scrolled");
    // The active tab is removed, and being the last it has no successor. The one before it, 6,
    // must become active and its page visible.
    tabs.RemoveTab(7);
    EXPECT_EQ(tabs.GetActiveTab(), 6);
    EXPECT_TRUE(::IsWindowVisible(pages[6].m_hWnd));
}

constexpr DialogItem c_look[] = {{"Button", "显示网格", 101, 7, 7, 80, 10, BS_AUTOCHECKBOX | WS_TABSTOP}};
constexpr DialogItem c_speed[] = {{"Edit", "", 102, 7, 7, 80, 12, WS_BORDER | WS_TABSTOP}};
constexpr DialogTemplate c_lookPage{"外观", 0, 0, 180, 80, WS_CHILD | WS_CAPTION, c_look};
constexpr DialogTemplate c_speedPage{"速度", 0, 0, 160, 90, WS_CHILD | WS_CAPTION, c_speed};
// Makes the two templates known under the ids that the pages pass to their constructors, so they
// must exist before a page is opened.
const DialogResource c_lookResource(ThisModule(), 61235, c_lookPage), c_speedResource(ThisModule(), 61236, c_speedPage);

class CSpeedPage : public CPropertyPage {
public:
    CSpeedPage() : CPropertyPage(61236) {}
    int speed = 3;
    int applied = 0;

protected:
    // One line serves both directions: it writes 3 into the edit field when the page opens and
    // reads the typed number back on saving.
    void DoDataExchange(CDataExchange* dx) override { DDX_Text(dx, 102, speed); }
    void OnOK() override { applied++; }
};

TEST(PropertySheet, AppliesWhatItsPagesHold) {
    CPropertyPage look(61235);
    CSpeedPage speed;
    CPropertySheet sheet("设置");
    sheet.AddPage(&look);
    sheet.AddPage(&speed);
    hand::Meanwhile([&] {
        CRect tab;
        // Index 1 is the second page added, so this click brings up the speed page with its field
        // 102.
        sheet.GetTabControl()->GetItemRect(1, &tab);
        hand::Click(sheet.GetTabControl()->m_hWnd, tab.CenterPoint());
        EXPECT_EQ(sheet.GetActiveIndex(), 1);
        Save(sheet.m_hWnd, "sheet");
        // A double click selects the old "3", so typing replaces it. Otherwise the digits would
        // join it and give a number such as 503.
        hand::DoubleClick(hand::FindChild(sheet.m_hWnd, 102), {5, 5});
        hand::Type("50");
        // Return presses the default button, which closes the sheet and lets DoModal return IDOK.
        hand::Key(VK_RETURN);
    });
    EXPECT_EQ(sheet.DoModal(), IDOK);
    hand::Settle();
    EXPECT_EQ(speed.applied, 1);
    EXPECT_EQ(speed.speed, 50);
}

}  // namespace
