/*
 * Exercises the drawn parts of a diagram: tips, the tab strip, buttons, the tool bar, and the
 * drawing of pictures and arrows. Parts with an owner get a small one that records what it is
 * told, and the tests compare those records with the expected text or counts. Tips, tabs and
 * buttons are called directly, while the tool bar sits in a real window and gets simulated input.
 * Several owners empty or destroy the part from within its own notice, and the part has to survive
 * that.
 */
#include <gmock/gmock.h>

#include <memory>

#include "app/tests/StandInMainWnd.h"
#include "diagram/foundation/ButtonInfo.h"
#include "diagram/foundation/DiagramTab.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/QXDrawTip.h"
#include "diagram/foundation/QXToolBar.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/mfc/Mfc.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"

namespace {

// --- Tip -------------------------------------------------------------------------------------------------------------

struct TipOwner : IDrawTipNotify {
    // Starting at -1 tells "nothing pressed" apart from a press on item 0.
    int invalidated = 0, pressed = -1;
    CRect box;
    // Keeps the last rectangle as well: the long-note test takes it for the tip's box.
    void IDrawTipNotify_Invalidate(CRect rect) override {
        ++invalidated;
        box = rect;
    }
    void IDrawTipNotify_MouseDown(int item, int) override { pressed = item; }
    HWND IDrawTipNotify_GetHandle() override { return nullptr; }
};

// Wraps one text in an array of one entry; line breaks within the text are left for the tip to
// deal with.
CDrawTipDataArray Lines(const char* text) {
    CDrawTipDataArray lines;
    CDrawTipData line;
    line.SetParam(0, text);
    lines.Add(line);
    return lines;
}

TEST(DrawTip, RestsWhileThePointerStaysOnItsBar) {
    TipOwner owner;
    CQXDrawTip tip(&owner);
    const CRect bar(100, 100, 110, 200);
    tip.SetMarginRect(CRect(0, 0, 600, 400));
    tip.AddData(7, bar, Lines("收盘 12.34"));
    // Each round takes the bar away and puts it back, then moves the pointer down by one. The last
    // position is y = 199, still inside since the bottom 200 is exclusive. Only the first move may
    // report a change, so the owner is asked to repaint once and not a hundred times.
    for (int i = 0; i < 100; ++i) {
        tip.ModifyRect(7, CRect());
        tip.ModifyRect(7, bar);
        EXPECT_EQ(tip.MouseMove(0, CPoint(105, 100 + i)), i == 0);
    }
    EXPECT_EQ(owner.invalidated, 1);
    // The new text is as long as the old one, so a comparison of sizes alone would miss the
    // change.
    tip.ModifyData(7, "", Lines("收盘 12.35"));
    EXPECT_TRUE(tip.MouseMove(0, CPoint(105, 150))) << "another price needs as much room and must be seen";

    // The bar itself takes no press. The point at y = 206 lies 6 below the bar, on the tip, and
    // that press is reported with the item's number.
    EXPECT_FALSE(tip.MouseDown(0, CPoint(105, 150)));
    EXPECT_TRUE(tip.MouseDown(0, CPoint(105, 206)));
    EXPECT_EQ(owner.pressed, 7);
    // Leaving the bar counts as a change because the tip goes away; the same point then no longer
    // takes a press.
    EXPECT_TRUE(tip.MouseMove(0, CPoint(300, 150)));
    EXPECT_FALSE(tip.MouseDown(0, CPoint(105, 206)));

    // Shows the tip again first, since RemoveAll has something to repaint only while a tip is
    // visible.
    tip.MouseMove(0, CPoint(105, 150));
    const int painted = owner.invalidated;
    tip.RemoveAll();
    EXPECT_EQ(owner.invalidated, painted + 1) << "else it stays on the screen";
}

TEST(DrawTip, ShowsALongNoteWholeInsideTheWindow) {
    TipOwner owner;
    CQXDrawTip tip(&owner);
    const CRect room(0, 0, 300, 400);
    tip.SetMarginRect(room);
    // The first move goes to a point off the item, so that the second shows the tip afresh with
    // the new text. The rectangle invalidated last is then the box of that tip.
    const auto boxOf = [&](const CString& text) {
        tip.AddData(1, CRect(10, 10, 20, 20), Lines(text));
        tip.MouseMove(0, CPoint(200, 300));
        tip.MouseMove(0, CPoint(15, 15));
        return owner.box;
    };
    const CRect one = boxOf("一");
    // Both kinds of line break have to count: three lines must be more than twice as high as one.
    EXPECT_GT(boxOf("一\n二\r\n三").Height(), 2 * one.Height());
    CString note;
    // 90 characters on one line would have 300 / 90, about 3.3 pixels each, so the note can only
    // fit by wrapping.
    for (int i = 0; i < 90; ++i)
        note += "长";
    const CRect box = boxOf(note);
    // The right edge of a CRect is exclusive, so a box ending at exactly 300 is still inside.
    EXPECT_TRUE(room.PtInRect(box.TopLeft()) && box.right <= room.right) << box.right;
    EXPECT_GT(box.Height(), 2 * one.Height());
}

// --- Tab strip -------------------------------------------------------------------------------------------------------

struct TabOwner : IDiagramTabNotify {
    CDiagramTab tab;
    std::string notes;
    // The captions are read after the strip has been emptied and filled again. Both items must
    // therefore stay readable until the notice returns, even though they are no longer in the
    // strip.
    void OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) override {
        tab.RemoveAllTabItem();
        tab.AddTabItem("新", 0, "", 0);
        notes += item->GetCaption().Str() + (previous ? " after " + previous->GetCaption().Str() : "") + "; ";
    }
    void OnTabSettingClick(int active, CPoint) override { notes += "setting " + std::to_string(active) + "; "; }
};

TEST(TabStrip, IsFilledAnewInItsOwnNotice) {
    TabOwner owner;
    CDiagramTab& tab = owner.tab;
    tab.SetNotify(&owner);
    tab.SetStyle(TAB_TOP | TAB_DEFAULT_LENGTH);
    for (const char* caption : {"分时", "日线", "周线"})
        tab.AddTabItem(caption, 0, "", 0);
    tab.SetRect(CRect(0, 0, 400, 24));
    tab.SetIsSetting(true, 5);
    tab.ReCalTabItemSize();
    // Choosing a tab from code raises no notice: the expected notes begin with the click on the
    // setting button.
    tab.SetActiveIndex(0);
    // The strip is 24 high, so y = 30 misses it and gives 0. The next press hits the tab that is
    // already active: it is handled, but leaves no note. x = 385 meets the setting button, which
    // reports the active index 0, and x = 90 the second tab.
    EXPECT_EQ(tab.OnLButtonDown(0, CPoint(40, 30)), 0);
    EXPECT_EQ(tab.OnLButtonDown(0, CPoint(40, 10)), 1);
    EXPECT_EQ(tab.OnLButtonDown(0, CPoint(385, 10)), 1);
    EXPECT_EQ(tab.OnLButtonDown(0, CPoint(90, 10)), 1);
    EXPECT_EQ(owner.notes, "setting 0; 日线 after 分时; ");
    // By now the strip holds only the tab added in the notice, so 9 is out of range. The click on
    // that tab then comes without a previous item, which is why the note has no "after".
    tab.SetActiveIndex(9);
    tab.ReCalTabItemSize();
    tab.OnLButtonDown(0, CPoint(40, 10));
    EXPECT_EQ(owner.notes, "setting 0; 日线 after 分时; 新; ") << "an index outside the strip counts as none";
}

// --- Drawn buttons ---------------------------------------------------------------------------------------------------

class Buttons : public testing::Test, protected COnEnvent {
protected:
    Buttons() {
        frame.CreateEx(0, AfxRegisterWndClass(0), "frame", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400), nullptr,
                       0);
        program.window = frame;
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
    }
    // The button goes before the frame it was made for. The manager's pointer is cleared last, but
    // still before the member it points to is destroyed.
    ~Buttons() override {
        button.reset();
        frame.DestroyWindow();
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
    }
    // The note is written first, because which may be the very button that reset destroys.
    void OnButtonEvent(ButtonInfo* which, int index) override {
        program.notes += which->getID().Str() + " " + std::to_string(index) + "; ";
        if (deletes)
            button.reset();
    }
    // Replaces the button of an earlier call. The drop-down part adjoins the main part at x = 50,
    // which is what the click points below rely on: x = 20 is in the main part, x = 55 in the
    // drop-down part.
    void Make(const CToolBarButton& record) {
        button = std::make_unique<ButtonInfo>(&frame);
        button->bindOnEvent(this);
        button->setButtonInfo(record);
        button->getRectInfo()->SetBtnRect(CRect(10, 10, 50, 30));
        if (record.kind == CToolBarButton::dropDown)
            button->getRectInfo()->SetDropDownRect(CRect(50, 10, 60, 30));
    }
    // Press and release are separate points, so that a test can let go outside the button. The
    // button may be destroyed during the release, so nothing touches it afterwards.
    std::string Click(CPoint down, CPoint up) {
        button->onLButtonDown(down);
        button->onLButtonUp(up);
        hand::Settle();
        return program.TakeNotes();
    }

    StandInMainWnd program;
    CWnd frame;
    std::unique_ptr<ButtonInfo> button;
    bool deletes = false;
};

constexpr CPoint c_inside(20, 20), c_outside(200, 200), c_dropDown(55, 20);

TEST_F(Buttons, FireTheirOwnersEventAndTheirAction) {
    CToolBarButton record;
    record.id = "refresh";
    record.option = "144";
    // The owner destroys the button in its event, and the post still has to follow. Whatever the
    // action needs must therefore be out of the button before the event is raised.
    deletes = true;
    Make(record);
    EXPECT_EQ(Click(c_inside, c_inside),
              "refresh 0; post 1004 toolbar_id=refresh toolbar_option=144 toolbar_name= toolbar_module_id= "
              "toolbar_url= toolbar_type= toolbar_wparam=; ");
    deletes = false;
    // With a dot in the action, the action itself is called with the option as its argument, in
    // place of the general post.
    record.action = "Panelox.GeneralSort";
    Make(record);
    EXPECT_EQ(Click(c_inside, c_inside), "refresh 0; Panelox.GeneralSort 144; ");
    record.action = "changeList";
    Make(record);
    EXPECT_EQ(Click(c_inside, c_inside), "refresh 0; ") << "a word without a dot is the owner's";
    // Letting go outside cancels the click: not even the owner hears of it.
    EXPECT_EQ(Click(c_inside, c_outside), "");
    button->setUnitHide(true);
    button->setUnitEnable(true);
    EXPECT_EQ(Click(c_inside, c_inside), "") << "hidden wins over enabled";
}

TEST_F(Buttons, DropDownGivesTheChosenEntry) {
    CToolBarButton record;
    record.kind = CToolBarButton::dropDown;
    record.id = "kline_main_index";
    record.action = "choose";
    record.params = {"MA", "BOLL"};
    Make(record);
    // An open menu holds the thread in its own loop until it closes, so the keys have to be
    // arranged before the click. The first Down marks MA, the second BOLL, and Return chooses
    // index 1.
    hand::Meanwhile([] {
        for (int key : {VK_DOWN, VK_DOWN, VK_RETURN})
            hand::Key(key);
    });
    EXPECT_EQ(Click(c_dropDown, c_dropDown), "kline_main_index 1; ");
    hand::Meanwhile([] { hand::Key(VK_ESCAPE); });
    EXPECT_EQ(Click(c_dropDown, c_dropDown), "");
    // The third way out: the frame is closed under the open menu, and no entry may be reported.
    hand::Meanwhile([this] {
        ::PostMessage(frame, WM_CLOSE, 0, 0);  // takes the button along
    });
    EXPECT_EQ(Click(c_dropDown, c_dropDown), "");
}

// --- Tool bar --------------------------------------------------------------------------------------------------------

// A window with the bar of a chart: on the left the period menu, the days and the templates, on the right a button.
class ToolBarWindow : public CWnd, public IToolBarNotify {
public:
    // The menu's order matters to the tests: 14, 15, then 90 with its child 91, and the greyed 16
    // at the end. The bar is as wide as the window, 600, and the click points below depend on
    // that.
    ToolBarWindow() : bar(std::make_unique<CQXToolBar>()) {
        CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "bar", WS_POPUP | WS_VISIBLE, CRect(100, 100, 700, 400), nullptr,
                 0);
        bar->SetToolBarNotify(this);
        CMenuListArray periods = Entries({{14, "日线"}, {15, "周线"}});
        MenuListStruct more;
        // Not marked as choosable, since this entry only opens the sub-menu with 91.
        more.Set(0, 90, "模板", 0, 0, 0);
        more.vecChildren.resize(1);
        more.vecChildren[0].Set(0, 91, "我的模板", 0, 0, ENTRY_CHOOSABLE);
        periods.Add(more);
        MenuListStruct greyed;
        greyed.Set(0, 16, "月线", 0, 0, ENTRY_CHOOSABLE | ENTRY_GREYED);
        periods.Add(greyed);
        bar->Add(0x20, 0, periods, 1, "周期", 1);
        const CMenuListArray grid = Entries({{30, "网格"}});
        bar->Add(0x400, 0, grid, 0, "网格", 1);
        bar->SetParentWnd(m_hWnd);
        bar->SetRect(CRect(0, 0, 600, bar->GetHeight()));
        hand::Settle();
    }
    ~ToolBarWindow() override { DestroyWindow(); }

    static CMenuListArray Entries(std::initializer_list<std::pair<int, const char*>> entries) {
        CMenuListArray list;
        for (const auto& [id, text] : entries) {
            MenuListStruct entry;
            // Entries go in with 9 as first argument, while the tests expect 0 as the nGroup of
            // the entry that comes back.
            entry.Set(9, id, text, 0, 0, ENTRY_CHOOSABLE);
            list.Add(entry);
        }
        return list;
    }
    // Notes two numbers: the entry that was reported and the entry the item holds by then; the
    // tests want them equal. Both are read before the reset, after which entry and item may be
    // gone with the bar.
    void OnItemClick(MenuListStruct* entry, CDrawToolBarItem*, CDrawToolBarItem* item) override {
        MenuListStruct chosen;
        item->GetMenuItem(chosen);
        notes += std::to_string(entry->nID) + " " + std::to_string(chosen.nID) + " of " +
                 std::to_string(chosen.nGroup) + "; ";
        if (deletes)
            bar.reset();
    }
    // A collapsed bar gets a height of 0, which gives its room to the chart; shown again, it asks
    // for its own height anew.
    int OnHideChanged(int hidden) override {
        notes += hidden ? "hidden; " : "shown; ";
        bar->SetRect(CRect(0, 0, 600, hidden ? 0 : bar->GetHeight()));
        return 0;
    }
    // Returns only what this one click caused: older notes are dropped first, and Settle comes
    // before the reading so that late messages are included.
    std::string After(const std::function<void()>& click) {
        notes.clear();
        click();
        hand::Settle();
        return notes;
    }

    std::unique_ptr<CQXToolBar> bar;
    std::string notes;
    bool deletes = false;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        const CPoint at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
        const UINT flags = static_cast<UINT>(wParam);
        // Each branch asks for the bar, because the tests destroy it while the window lives on and
        // still gets messages.
        if (bar && message == WM_MOUSEMOVE)
            return bar->MouseMove(flags, at);
        if (bar && message == WM_LBUTTONDOWN)
            return bar->MouseDown(flags, at);
        if (bar && message == WM_LBUTTONDBLCLK)
            return bar->MouseDBDown(flags, at);
        if (bar && message == WM_LBUTTONUP)
            return bar->MouseUp(flags, at);
        if (bar && message == WM_PAINT) {
            CPaintDC dc(this);
            // The white ground lets the tests tell the chart from what the bar paints over it.
            dc.FillSolidRect(0, 0, 600, 300, RGB(255, 255, 255));  // the chart
            bar->Draw(&dc);
            bar->DrawTop(&dc);
            return 0;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

// "#32768" is the window class Windows gives to menus. The search covers the whole desktop, so a
// menu left open by something else would count, too.
bool IsMenuOpen() {
    return hand::WaitUntil([] { return FindWindow("#32768", nullptr) != nullptr; });
}

constexpr CPoint c_periods(10, 10), c_grid(570, 10), c_between(300, 10), c_collapse(593, 4);

TEST(ToolBar, MenuChoosesByPlace) {
    ToolBarWindow window;
    const auto choose = [&](std::initializer_list<int> keys) {
        // Copying an initializer_list copies no elements: the keys live only until the expression
        // that calls choose has ended, so they have to be pressed by then.
        hand::Meanwhile([keys] {
            EXPECT_TRUE(IsMenuOpen());
            for (int key : keys)
                hand::Key(key);
        });
        return window.After([&] { hand::Click(window, c_periods); });
    };
    // Two Downs reach the second entry, 15.
    EXPECT_EQ(choose({VK_DOWN, VK_DOWN, VK_RETURN}), "15 15 of 0; ");
    EXPECT_EQ(choose({VK_ESCAPE}), "");
    // Up in a fresh menu wraps round to the last entry, the greyed 16. Return must not choose it,
    // and Escape closes the menu should it still be open.
    EXPECT_EQ(choose({VK_UP, VK_RETURN, VK_ESCAPE}), "") << "a greyed entry";
    // The third Down marks 90, Right opens its sub-menu, and Return takes the first entry there,
    // 91.
    EXPECT_EQ(choose({VK_DOWN, VK_DOWN, VK_DOWN, VK_RIGHT, VK_RETURN}), "91 91 of 0; ") << "in the sub-menu";
    EXPECT_EQ(window.After([&] { hand::Click(window, c_between); }), "");
}

TEST(ToolBar, ThePressedButtonTakesItsTipAway) {
    ToolBarWindow window;
    // A spot 5 below the bar that the tip covers and the opened menu leaves free. It is coloured
    // while the tip shows and must be white again after the press.
    const CPoint besideMenu(4, window.bar->GetHeight() + 5);
    hand::MoveTo(window, c_periods);
    EXPECT_NE(hand::PixelAt(window, besideMenu), RGB(255, 255, 255));
    hand::Press(window, c_periods);
    EXPECT_EQ(hand::PixelAt(window, besideMenu), RGB(255, 255, 255));
}

TEST(ToolBar, SidesCountByThemselves) {
    ToolBarWindow window;
    // Index 0 with side 0 means the grid button, although it was added second: the count starts
    // anew on each side.
    window.bar->SetToolBarItemVisible(0, FALSE, 0);
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "");
    window.bar->SetToolBarItemVisible(0, TRUE, 0);
    window.bar->SetToolBarItemVisible("", FALSE);
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "30 30 of 0; ");
    // With 1 as first argument the button no longer answers; the same call with 0 brings it back.
    window.bar->setKSV(1, 1, 0, 1, 1);
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "");
    window.bar->setKSV(0, 1, 0, 1, 1);
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "30 30 of 0; ");
}

TEST(ToolBar, ADoubleClickCountsOnce) {
    ToolBarWindow window;
    // Windows sends down, up, double click, up, and only one click may come of it. At the collapse
    // button a second one would show in the notes as "shown; " after "hidden; ".
    EXPECT_EQ(window.After([&] { hand::DoubleClick(window, c_grid); }), "30 30 of 0; ");
    EXPECT_EQ(window.After([&] { hand::DoubleClick(window, c_collapse); }), "hidden; ");
}

TEST(ToolBar, ComesBackAfterCollapsing) {
    ToolBarWindow window;
    EXPECT_EQ(window.After([&] { hand::Click(window, c_collapse); }), "hidden; ");
    // Where the button was, the click now belongs to the chart, while the collapse point goes on
    // answering and brings the bar back.
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "") << "the chart is there";
    EXPECT_EQ(window.After([&] { hand::Click(window, c_collapse); }), "shown; ");
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "30 30 of 0; ");
}

TEST(ToolBar, MayGoInItsMenuAndInItsNotice) {
    {
        ToolBarWindow window;
        hand::Meanwhile([&] {
            EXPECT_TRUE(IsMenuOpen());
            // The bar belongs to the window's thread, so it is destroyed there, while its menu is
            // still open. The keys that follow may not lead to a notice.
            CallOnThreadOf(window, [&] { window.bar.reset(); });
            for (int key : {VK_DOWN, VK_RETURN})
                hand::Key(key);
        });
        EXPECT_EQ(window.After([&] { hand::Click(window, c_periods); }), "");
    }
    ToolBarWindow window;
    // The other case: the bar is destroyed by the owner in the middle of its own click notice.
    window.deletes = true;
    EXPECT_EQ(window.After([&] { hand::Click(window, c_grid); }), "30 30 of 0; ");
}

// --- Pictures and arrows ---------------------------------------------------------------------------------------------

TEST(DrawGraph, KeepsTheBordersOfAPicture) {
    CxImage picture;
    CRect dest(5, 5, 100, 100);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    // An empty picture and a null one are both passed over without a change to dest.
    CDrawGraph::DrawExtrudeBitmap(&dc, &picture, dest, CRect(-1, -1, -1, -1));
    CDrawGraph::DrawExtrudeBitmap(&dc, nullptr, dest, CRect(-1, -1, -1, -1));
    EXPECT_EQ(dest, CRect(5, 5, 100, 100)) << "nothing to draw";

    CBitmap canvas;
    // A new memory DC holds a single monochrome pixel, so colours can be read back only once a
    // real bitmap is selected.
    canvas.CreateBitmap(40, 40, 1, 32, nullptr);
    dc.SelectObject(&canvas);
    const CRect all(0, 0, 40, 40);
    dc.FillSolidRect(&all, RGB(0, 0, 0));
    CDrawGraph::DrawArrowEx(&dc, CRect(0, 0, 16, 16), RGB(255, 0, 0), 0x10008);
    // The samples outline an arrow pointing down: filled at both shoulders at y = 4 and near the
    // tip at y = 12, with the middle above them still black.
    EXPECT_EQ(dc.GetPixel(8, 3), RGB(0, 0, 0));
    for (const CPoint at : {CPoint(4, 4), CPoint(12, 4), CPoint(8, 12)})
        EXPECT_EQ(dc.GetPixel(at.x, at.y), RGB(255, 0, 0)) << at.x << "," << at.y;
}

}  // namespace
