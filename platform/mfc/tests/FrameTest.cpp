/*
 * Tests the main frame with its docked and floating panes, tabs, pages, dividers and splitter on
 * real windows. The fixture opens a borderless frame of 800 by 500; Pane and Page fill it with
 * coloured views, the hand functions play the mouse and keyboard, and Place reads back where a
 * window lies in the frame. Pane does not dock what it creates: the test chooses when to call
 * DockPane, and that order decides who gets a side whole.
 */
#include <gmock/gmock.h>

#include <array>

#include "platform/mfc/Controls.h"
#include "platform/mfc/MdiFrame.h"
#include "platform/mfc/Splitter.h"
#include "platform/testing/Hand.h"

namespace {

using Box = std::array<int, 4>;  // left, top, right, bottom: printed when a test fails

class CColorView : public CView {
    DECLARE_DYNCREATE(CColorView)
public:
    COLORREF color = RGB(40, 40, 60);
    CString name;
    // The window's text is taken from name, so name has to be set first. This overload would hide
    // those of CWnd, which the using line below brings back.
    BOOL Create(CWnd* parent, UINT id = AFX_IDW_PANE_FIRST) {
        return CWnd::Create(nullptr, name, WS_CHILD | WS_VISIBLE, CRect(), parent, id);
    }
    using CWnd::Create;

protected:
    void OnDraw(CDC* dc) override {
        CRect area;
        GetClientRect(&area);
        dc->FillSolidRect(&area, color);
        dc->SetTextColor(RGB(255, 255, 255));
        dc->DrawText(name, &area, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    }
};
IMPLEMENT_DYNCREATE(CColorView, CView)

// A pane with one view that fills it.
class CViewPane : public CDockablePane {
public:
    CColorView* view = nullptr;
    int* ends = nullptr;

    // The pane is created before its view, so a layout may come while view is still null or has no
    // window yet.
    void AdjustLayout() override {
        CRect area;
        GetClientRect(&area);
        if (view && view->m_hWnd)
            view->MoveWindow(&area);
    }

protected:
    // The pane deletes itself with its window, so it must be made with new and not be touched
    // after its window is destroyed. The counter that ends points to has to live until then.
    void PostNcDestroy() override {
        if (ends)
            ++*ends;
        delete this;
    }
};

class CTestFrame : public CMDIFrameWndEx {
public:
    // Lets a pane turn into a page, as ConvertToTabbedDocument does in a test below.
    CTestFrame() { m_bCanConvertControlBarToMDIChild = TRUE; }
};

class FrameTest : public testing::Test {
protected:
    void SetUp() override {
        // The width is shared by the whole process, so the old value is kept for TearDown. The
        // expected boxes count on 2 pixels.
        m_dividerBefore = std::exchange(CPaneDivider::m_nDefaultWidth, 2);
        frame = new CTestFrame;
        // WS_POPUP brings neither caption nor border, so the client area is the full 800 by 500.
        ASSERT_TRUE(frame->Create(nullptr, "主窗口", WS_POPUP, CRect(0, 0, 800, 500)));
        frame->EnableDocking(CBRS_ALIGN_ANY);
        frame->ShowWindow(SW_SHOW);
    }
    void TearDown() override {
        if (const char* folder = getenv("PICTURES")) {
            hand::Settle();
            hand::SavePicture(
                frame->m_hWnd,
                std::string(folder) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png");
        }
        frame->DestroyWindow();
        CPaneDivider::m_nDefaultWidth = m_dividerBefore;
    }

    // size serves as width or height, depending on the side. A barStyle of 0 makes a fixed bar
    // such as the menu, beside which no divider is placed.
    CViewPane* Pane(UINT id, DWORD side, int size, const char* name, DWORD barStyle = AFX_DEFAULT_DOCKING_PANE_STYLE) {
        auto* pane = new CViewPane;
        const CRect rect(0, 0, size, size);
        EXPECT_TRUE(pane->Create(name, frame, rect, FALSE, id, WS_CHILD | side, AFX_CBRS_REGULAR_TABS, barStyle));
        pane->EnableDocking(CBRS_ALIGN_ANY);
        pane->view = new CColorView;
        pane->view->name = name;
        // The green part follows the id, to tell panes apart in pictures: 1000 gives 60 and 1003
        // gives 120.
        pane->view->color = RGB(30, 60 + 20 * (id % 8), 90);
        EXPECT_TRUE(pane->view->Create(pane));
        frame->ShowPane(pane, TRUE, FALSE, FALSE);
        return pane;
    }
    CMDIChildWndEx* Page(const char* name) {
        auto* page = new CMDIChildWndEx;
        EXPECT_TRUE(page->Create(nullptr, name, WS_CHILD | WS_MAXIMIZE, CRect(), frame));
        auto* view = new CColorView;
        view->name = name;
        EXPECT_TRUE(view->Create(page));
        page->SetActiveView(view);
        page->ShowWindow(SW_SHOWMAXIMIZED);
        frame->MDIActivate(page);
        return page;
    }
    // In client coordinates of the frame, also for windows nested deeper or floating outside it.
    Box Place(CWnd* window) {
        CRect rect;
        window->GetWindowRect(&rect);
        frame->ScreenToClient(&rect);
        return {rect.left, rect.top, rect.right, rect.bottom};
    }
    Box Middle() { return Place(CWnd::FromHandle(frame->m_hWndMDIClient)); }

    CTestFrame* frame = nullptr;

private:
    int m_dividerBefore = 0;
};

TEST_F(FrameTest, PagesFillTheMiddleOneAtATime) {
    CMDIChildWndEx* first = Page("行情");
    CMDIChildWndEx* second = Page("资讯");
    EXPECT_EQ(frame->MDIGetActive(), second);
    EXPECT_EQ(Place(second), (Box{0, 0, 800, 500}));
    // The hidden page still exists but no longer counts: the first becomes active, and after that
    // one is closed there is no active page at all.
    second->ShowWindow(SW_HIDE);
    EXPECT_EQ(frame->MDIGetActive(), first);
    frame->SetWindowPos(nullptr, 0, 0, 700, 400, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_EQ(Place(first), (Box{0, 0, 700, 400}));
    EXPECT_EQ(Place(first->GetActiveView()), (Box{0, 0, 700, 400}));
    first->SendMessage(WM_CLOSE);
    EXPECT_EQ(frame->MDIGetActive(), nullptr);
}

TEST_F(FrameTest, PanesDockInTheirOrderAndADividerDrags) {
    Page("行情");
    CDockablePane* top = Pane(999, CBRS_TOP, 40, "菜单", 0);
    CDockablePane* left = Pane(1000, CBRS_LEFT, 200, "自选");
    frame->DockPane(top);
    frame->DockPane(left);
    EXPECT_EQ(Place(top), (Box{0, 0, 800, 40}));
    EXPECT_EQ(Place(left), (Box{0, 40, 200, 500}));
    // The bar on top has no divider, so the middle starts at 40; the left pane has one, so it
    // starts at 202 and not at 200.
    EXPECT_EQ(Middle(), (Box{202, 40, 800, 500}));

    // x = 201 lies on the divider between 200 and 202. Moving it by 100 widens the pane to 300, a
    // width that hiding and showing must keep.
    hand::Drag(frame->m_hWnd, {201, 200}, {301, 200});
    EXPECT_EQ(Place(left), (Box{0, 40, 300, 500}));
    EXPECT_EQ(Middle()[0], 302);

    frame->ShowPane(left, FALSE, FALSE, FALSE);
    EXPECT_EQ(Middle(), (Box{0, 40, 800, 500}));
    frame->ShowPane(left, TRUE, FALSE, FALSE);
    EXPECT_EQ(Place(left)[2], 300);
}

TEST_F(FrameTest, PanesShareAPlaceBehindTabs) {
    CViewPane* first = Pane(1000, CBRS_LEFT, 250, "自选");
    frame->DockPane(first);
    CViewPane* second = Pane(1001, CBRS_LEFT, 250, "板块");
    CDockablePane* tabs = nullptr;
    ASSERT_TRUE(second->AttachToTabWnd(first, DM_SHOW, TRUE, &tabs));
    EXPECT_EQ(Place(tabs), (Box{0, 0, 250, 500}));
    EXPECT_FALSE(first->IsWindowVisible());
    EXPECT_TRUE(second->IsWindowVisible());

    // The cast holds because AttachToTabWnd hands back the tabbed pane that carries both.
    CMFCTabCtrl& strip = *static_cast<CTabbedPane*>(tabs)->GetUnderlyingWindow();
    CRect tab;
    ASSERT_TRUE(strip.GetTabRect(0, tab));
    hand::Click(strip.m_hWnd, tab.CenterPoint());
    EXPECT_TRUE(first->IsWindowVisible());
    EXPECT_FALSE(second->IsWindowVisible());
    hand::Settle();
    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(frame->m_hWnd, std::string(folder) + "/tabs.png");

    // The button in their caption closes the one that is seen.
    tabs->EnableGripper(TRUE);
    // Near the right end of the caption, as the pane is 250 wide.
    hand::Click(frame->m_hWnd, {241, 9});
    EXPECT_FALSE(first->IsVisible());
    EXPECT_TRUE(second->IsWindowVisible());
    // Shown again so that the strip has both tabs for the next step.
    first->ShowPane(TRUE, FALSE, TRUE);

    // Pulled out of the strip a pane floats.
    strip.GetTabRect(1, tab);
    hand::Drag(strip.m_hWnd, tab.CenterPoint(), {500, 200}, 12);
    EXPECT_TRUE(second->IsFloating());
    ASSERT_TRUE(second->AttachToTabWnd(first, DM_SHOW, TRUE));
    EXPECT_FALSE(second->IsFloating());

    // The last one left stands there alone again.
    int ends = 0;
    second->ends = &ends;
    // This destroys the pane, which then deletes itself; second must not be used from here on, and
    // ends tells that it happened once.
    frame->RemovePaneFromDockManager(second, TRUE, TRUE);
    hand::Settle();
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(first->IsTabbed());
    EXPECT_EQ(Place(first), (Box{0, 0, 250, 500}));
    EXPECT_TRUE(first->IsWindowVisible());
}

TEST_F(FrameTest, APaneFloatsBecomesAPageAndComesHomeWithItsView) {
    CViewPane* pane = Pane(1000, CBRS_RIGHT, 300, "资讯");
    frame->DockPane(pane);
    // The window handle is kept to show that the same view travels along and is not created anew
    // on the way.
    const HWND view = pane->view->m_hWnd;

    ASSERT_TRUE(pane->FloatPane(CRect(100, 100, 400, 300)));
    EXPECT_TRUE(pane->IsFloating());
    EXPECT_EQ(Middle(), (Box{0, 0, 800, 500}));
    EXPECT_TRUE(::IsWindowVisible(view));
    // The pane returns to the right side with its old width: 800 less 300 is 500.
    frame->GetDockingManager()->PutBack(pane);
    EXPECT_EQ(Place(pane), (Box{500, 0, 800, 500}));

    pane->ConvertToTabbedDocument();
    ASSERT_TRUE(pane->IsMDITabbed());
    EXPECT_EQ(Place(pane->view), (Box{0, 0, 800, 500}));
    ASSERT_TRUE(frame->TabbedDocumentToControlBar(pane->GetMDIPage()));
    EXPECT_EQ(Place(pane), (Box{500, 0, 800, 500}));
    EXPECT_EQ(pane->view->m_hWnd, view);
    EXPECT_TRUE(::IsWindowVisible(view));
}

TEST_F(FrameTest, APaneTakesAWholeSideFromThoseThatStoodThere) {
    CViewPane* left = Pane(1000, CBRS_LEFT, 200, "自选");
    frame->DockPane(left);
    CRect place;
    left->GetWindowRect(&place);
    // Floated without being shown, it gives up its side, so the pane docked next gets the bottom
    // in full width.
    left->FloatPane(place, DM_UNKNOWN, false);
    CViewPane* bottom = Pane(1001, CBRS_BOTTOM, 100, "资讯");
    frame->DockPane(bottom);
    frame->DockPane(left, 0, &place);
    EXPECT_EQ(Place(bottom), (Box{0, 400, 800, 500}));
    // place was 500 high, but the bottom pane keeps its row: 500 less 100 less the divider of 2
    // leaves 398.
    EXPECT_EQ(Place(left), (Box{0, 0, 200, 398}));
    EXPECT_TRUE(left->IsWindowVisible());
}

TEST_F(FrameTest, ASavedLayoutComesBack) {
    CViewPane* left = Pane(1000, CBRS_LEFT, 200, "自选");
    CViewPane* other = Pane(1001, CBRS_LEFT, 200, "板块");
    CViewPane* right = Pane(1002, CBRS_RIGHT, 150, "盘口");
    CViewPane* free = Pane(1003, CBRS_BOTTOM, 100, "快讯");
    frame->DockPane(left);
    other->AttachToTabWnd(left, DM_SHOW);
    frame->DockPane(right);
    free->FloatPane(CRect(300, 200, 500, 320));
    // Saved with left and other behind tabs, right docked and free floating. The steps below undo
    // each of these, so the restore has work to do for every pane that remains.
    const CString saved = frame->GetDockingManager()->SaveLayout();

    // right is deleted here while the saved text still names it; restoring must succeed without
    // it.
    frame->RemovePaneFromDockManager(right, TRUE, TRUE);
    other->SetPaneAlignment(CBRS_ALIGN_BOTTOM);
    frame->DockPane(other);
    frame->DockPane(free);
    CViewPane* late = Pane(1004, CBRS_TOP, 50, "新");
    frame->DockPane(late);
    hand::Settle();

    // The text breaks off before it names a pane. It is refused, and the good one must still work
    // afterwards.
    EXPECT_FALSE(frame->GetDockingManager()->RestoreLayout("S-1200,P"));
    ASSERT_TRUE(frame->GetDockingManager()->RestoreLayout(saved));
    hand::Settle();
    EXPECT_TRUE(left->IsTabbed());
    EXPECT_EQ(left->GetParentTabbedPane(), other->GetParentTabbedPane());
    // It was attached last, so it was the tab in front when the layout was saved.
    EXPECT_TRUE(other->IsWindowVisible());
    EXPECT_EQ(Place(left->GetParentTabbedPane()), (Box{0, 0, 200, 500}));
    ASSERT_TRUE(free->IsFloating());
    CRect floating;
    free->GetParentMiniFrame()->GetWindowRect(&floating);
    EXPECT_EQ(floating.left, 300);
    // The saved text does not know this pane, yet it stays docked on top. It begins after the tabs
    // and their divider and reaches 800, since right is gone.
    EXPECT_EQ(Place(late), (Box{202, 0, 800, 50}));
}

TEST_F(FrameTest, APaneIsPaintedWhileAnotherProgramHasTheFocus) {
    CViewPane* pane = Pane(1, CBRS_LEFT, 100, "自选");
    pane->EnableGripper(TRUE);
    frame->DockPane(pane);
    ::SetFocus(nullptr);
    frame->SetWindowPos(nullptr, 0, 0, 700, 450, SWP_NOMOVE | SWP_NOZORDER);
    // Lets the pending painting run while no window of the program has the focus.
    hand::Settle();
    EXPECT_EQ(Place(pane), (Box{0, 0, 100, 450}));
}

TEST_F(FrameTest, AfterADialogTheKeysGoToTheFieldInTheFloatingPane) {
    CViewPane* pane = Pane(1, CBRS_LEFT, 200, "资讯");
    frame->DockPane(pane);
    // Beyond the frame's right edge at 800, so the field lies in a window of its own.
    pane->FloatPane(CRect(900, 100, 1200, 300));
    CEdit field;
    field.Create(WS_CHILD | WS_VISIBLE, CRect(10, 10, 100, 30), pane->view, 5);
    hand::Click(field.m_hWnd);
    hand::Meanwhile([] { hand::Key(VK_RETURN); });
    pane->MessageBox("已保存");
    hand::Settle();
    // The message box took the focus while it was open and has to give it back to the field, not
    // to the frame or the pane.
    EXPECT_EQ(::GetFocus(), field.m_hWnd);
}

TEST_F(FrameTest, TheUserTakesAPaneByItsCaptionToAnotherSide) {
    Page("行情");
    CViewPane* pane = Pane(1000, CBRS_LEFT, 200, "自选");
    pane->EnableGripper(TRUE);
    frame->DockPane(pane);
    // Dropped 5 pixels from the right edge, the pane docks there with its width of 200 and now
    // starts at 600. The next drag therefore takes the caption at 660, and its drop in the middle
    // makes the pane float.
    hand::Drag(frame->m_hWnd, {60, 8}, {795, 250}, 12);
    EXPECT_FALSE(pane->IsFloating());
    EXPECT_EQ(Place(pane), (Box{600, 0, 800, 500}));
    hand::Drag(frame->m_hWnd, {660, 8}, {400, 250}, 12);
    ASSERT_TRUE(pane->IsFloating());

    CRect before, after;
    pane->GetParentMiniFrame()->GetWindowRect(&before);
    // A negative y lies above the client area, in the caption of the floating window. From {60,
    // -8} to {30, 12} is 30 to the left and 20 down, and the size must stay.
    hand::Drag(pane->GetParentMiniFrame()->m_hWnd, {60, -8}, {30, 12}, 12);
    pane->GetParentMiniFrame()->GetWindowRect(&after);
    EXPECT_EQ(after, before + CPoint(-30, 20)) << "moved as it is";
}

TEST_F(FrameTest, APaneFindsItsPlaceBetweenTheBars) {
    Page("行情");
    CDockablePane* title = Pane(999, CBRS_TOP, 40, "菜单", 0);
    CDockablePane* status = Pane(998, CBRS_BOTTOM, 50, "状态栏", 0);
    CViewPane* pane = Pane(1000, CBRS_BOTTOM, 100, "资讯");
    pane->EnableGripper(TRUE);
    // The bars are docked first and so span the full width; the pane finds its place between them.
    for (CDockablePane* each : std::initializer_list<CDockablePane*>{title, status, pane})
        frame->DockPane(each);
    const auto expect = [&](const Box& place, const char* when) {
        EXPECT_EQ(Place(pane), place) << when;
        EXPECT_EQ(Place(title), (Box{0, 0, 800, 40})) << when;
        EXPECT_EQ(Place(status), (Box{0, 450, 800, 500})) << when;
    };
    // The pane's top is at 350 and its caption is taken 8 below. Dropped on a bar it must land on
    // the inner side: under the upper one from 40 to 140, above the lower one from 350 to 450.
    hand::Drag(frame->m_hWnd, {100, 358}, {400, 10}, 12);
    expect({0, 40, 800, 140}, "dropped on the upper bar");
    hand::Drag(frame->m_hWnd, {100, 48}, {400, 460}, 12);
    expect({0, 350, 800, 450}, "dropped on the lower bar");
    // Both texts name the same three panes in a different order and must lead to the same picture.
    for (const char* cut :
         {"S|140,Ps3:999S|250,CS|125,Ps4:1000Ps3:998", "S|1100,Ps4:1000S|140,Ps3:999S|250,CPs3:998"}) {
        ASSERT_TRUE(frame->GetDockingManager()->RestoreLayout(cut));
        expect({0, 350, 800, 450}, cut);
    }
    // The text may be of a time when the upper bar was higher and the lower one hidden.
    ASSERT_TRUE(frame->GetDockingManager()->RestoreLayout("S|188,Ps3:999S|250,S|2100,CPs4:1000Ph3:998"));
    // expect also checks the bars: they keep their own heights of 40 and 50 and their places,
    // whatever the text says of them.
    expect({0, 350, 800, 450}, "bars of another user");
}

TEST_F(FrameTest, EscapeEndsTheDragOfADivider) {
    Page("行情");
    CDockablePane* left = Pane(1000, CBRS_LEFT, 200, "自选");
    frame->DockPane(left);
    // Prepared before the press, since it plays inside the drag that the press begins. The pane
    // follows the mouse at once, Escape puts the old width back, and the release at 351 must no
    // longer count.
    hand::Meanwhile([&] {
        hand::MoveTo(frame->m_hWnd, {301, 200});
        EXPECT_EQ(Place(left)[2], 300);
        hand::Key(VK_ESCAPE);
        hand::Release(frame->m_hWnd, {351, 200});
    });
    hand::Press(frame->m_hWnd, {201, 200});
    hand::Settle();
    EXPECT_EQ(Place(left)[2], 200);
}

TEST_F(FrameTest, ADraggedDividerLeavesThePaneInSight) {
    Page("行情");
    CDockablePane* left = Pane(1000, CBRS_LEFT, 200, "自选");
    frame->DockPane(left);
    hand::Drag(frame->m_hWnd, {201, 200}, {1, 200});
    // The drag asks for a width of 0 and is stopped at 50. The divider then lies from 50 to 52, so
    // it can be taken again at 51.
    EXPECT_EQ(Place(left)[2], 50);
    hand::Drag(frame->m_hWnd, {51, 200}, {101, 200});
    EXPECT_EQ(Place(left)[2], 100);
}

TEST_F(FrameTest, APaneAsLongAsTheScreenFloatsWithItsButtonInReach) {
    CRect work, floating;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    frame->MoveWindow(&work);
    CViewPane* pane = Pane(1000, CBRS_BOTTOM, 100, "资讯");
    pane->EnableGripper(TRUE);
    frame->DockPane(pane);
    // The pane is 100 high at the bottom of the frame, so its caption is met 8 below its top, at
    // the height less 92.
    hand::Drag(frame->m_hWnd, {100, work.Height() - 92}, {work.Width() / 2, work.Height() / 2}, 12);
    ASSERT_TRUE(pane->IsFloating());
    pane->GetParentMiniFrame()->GetWindowRect(&floating);
    // As wide as the work area, the window must not hang over the right edge, where its button is.
    EXPECT_EQ(floating.right, work.right);

    pane->FloatPane(CRect(work.TopLeft(), CSize(9000, 9000)));
    pane->GetParentMiniFrame()->GetWindowRect(&floating);
    // 9000 by 9000 is cut to the work area.
    EXPECT_EQ(floating, work);
}

TEST_F(FrameTest, ASplitterBarDragsAndRestoresProportions) {
    CMDIChildWndEx* page = Page("行情");
    CSplitterWnd splitter;
    ASSERT_TRUE(splitter.CreateStatic(page, 1, 2));
    for (int column = 0; column < 2; column++)
        ASSERT_TRUE(splitter.CreateView(0, column, RUNTIME_CLASS(CColorView), CSize(300, 0), nullptr));
    splitter.MoveWindow(0, 0, 800, 500);
    // The page already has a view that fills it and would cover the splitter.
    splitter.BringWindowToTop();
    const int edge = Place(splitter.GetPane(0, 0))[2];
    // The column's 300 start after a border of 2; on the far side the same border ends the second
    // column at 798.
    EXPECT_EQ(edge, 302);
    EXPECT_EQ(Place(splitter.GetPane(0, 1))[2], 798);
    hand::Drag(splitter.m_hWnd, {edge + 3, 100}, {edge + 103, 100});
    // The bar moves by 100, from 302 to about 402, with 4 pixels allowed for borders and rounding.
    EXPECT_NEAR(Place(splitter.GetPane(0, 0))[2], 402, 4);
    // The splitter lives on the stack, so its window is ended before the object goes.
    splitter.DestroyWindow();
}

}  // namespace
