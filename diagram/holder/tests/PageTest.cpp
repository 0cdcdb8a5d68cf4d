// Pages of three diagrams, used by mouse and keys.
#include "diagram/holder/DiagramViewBase.h"
#include "diagram/holder/tests/Stage.h"
#include "helpers/window/DatePickerCtrl.h"
#include "keyboard/Keyboard.h"
#include "tools/Utilane.h"

namespace {

// Each diagram is named after the colour it is filled with, so one pixel tells which diagram
// stands at a place.
constexpr COLORREF c_red = RGB(200, 0, 0), c_green = RGB(0, 160, 0), c_blue = RGB(0, 0, 200);

// Red at the left; at the right Green over Blue. The separators are 7 and 3 pixels thick.
const std::string c_threeRegions =
    "<DiagramLayout><rootNode click_hide=\"R\" click_hide_id=\"PageTest\"/>"
    "<Node location=\"L\" size=\"0.5\">" +
    Diagram("Red") +
    "</Node>"
    "<Node location=\"R\"><Node location=\"T\" size=\"200\">" +
    Diagram("Green") +
    "</Node>"
    "<Node location=\"B\">" +
    Diagram("Blue") + "</Node></Node></DiagramLayout>";

// Pages are given as layout text, opened in a view of 600 by 400 pixels and used by mouse and
// keys. What comes of it is read from the diagrams' rectangles, from pixels and from the diagrams'
// notes. Dragged separators and chosen tabs are stored under the name of the page and outlive the
// view, so a test that changes them either puts them back or uses a page name of its own.
class Page : public Stage {
protected:
    // The coordinates are those of the view, the same as in the diagrams' rectangles.
    COLORREF Pixel(int x, int y) { return hand::PixelAt(window->GetView()->m_hWnd, CPoint(x, y)); }
    void Picture(const char* name) {
        // Pictures are for looking at and are saved only when the environment variable PICTURES
        // names a folder. No expectation depends on them.
        if (const char* folder = getenv("PICTURES"))
            hand::SavePicture(frame, std::string(folder) + "/" + name + ".png");
    }
};

TEST_F(Page, IsDividedDraggedCollapsedAndSoAgainAfterARestart) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    // Size 0.5 is a share of the width: half of 600 is 300, and the right side begins at 300 + 7 =
    // 307. Size 200 is in pixels, so Blue begins at 200 + 3 = 203.
    EXPECT_EQ(trial::Find("Red")->GetRect(), CRect(0, 0, 300, 400));
    EXPECT_EQ(trial::Find("Green")->GetRect(), CRect(307, 0, 600, 200));
    EXPECT_EQ(trial::Find("Blue")->GetRect(), CRect(307, 203, 600, 400));
    EXPECT_EQ(Pixel(299, 399), c_red);
    EXPECT_EQ(Pixel(307, 199), c_green);
    EXPECT_EQ(Pixel(599, 203), c_blue);
    Picture("page");

    hand::Drag(view, CPoint(500, 201), CPoint(500, 301));
    EXPECT_EQ(trial::Find("Blue")->GetRect(), CRect(307, 303, 600, 400));
    hand::Drag(view, CPoint(303, 10), CPoint(5, 10));  // no region is pushed away
    // The drag stops at 15 percent of the width, 0.15 * 600 = 90. The separator now covers 90 to
    // 97, which is why the next drag takes hold at 93.
    EXPECT_EQ(trial::Find("Red")->GetRect().right, 90);
    hand::Drag(view, CPoint(93, 10), CPoint(303, 10));
    EXPECT_EQ(trial::Find("Red")->GetRect().right, 300);
    EXPECT_EQ(Pixel(500, 302), Pixel(400, 302));  // nothing is left of the dragged line
    Picture("dragged");

    // A press without movement collapses instead of dragging. click_hide is "R", so the right side
    // goes and Red grows to 600 - 7 = 593; the separator stays at the edge to be clicked again.
    hand::Click(view, CPoint(303, 200));
    EXPECT_EQ(trial::Find("Red")->GetRect().right, 593);
    EXPECT_EQ(Pixel(590, 100), c_red);
    EXPECT_FALSE(trial::Find("Green")->IsVisible());
    Picture("collapsed");

    Close();
    EXPECT_EQ(trial::Living(), 0);
    // The new view has to find both the collapsed state and, once opened up, the division at 303
    // that was dragged before the restart.
    CDiagramViewBase& again = Open("DiagramView", "TechAnalysis");
    EXPECT_EQ(trial::Find("Red")->GetRect().right, 593);
    EXPECT_FALSE(trial::Find("Green")->IsVisible());
    trial::TakeNotes();
    hand::Click(again, CPoint(596, 200));
    EXPECT_EQ(trial::TakeNotes(), "Green.Data(,force) Green.Show Blue.Data(,force) Blue.Show ");  // asked only now
    EXPECT_EQ(trial::Find("Red")->GetRect().right, 300);
    EXPECT_EQ(trial::Find("Blue")->GetRect(), CRect(307, 303, 600, 400));
    hand::Drag(again, CPoint(500, 301), CPoint(500, 201));  // as the other tests expect it
}

TEST_F(Page, ANarrowRegionIsDraggedToThePixelAndKeepsItsSeparatorInASmallWindow) {
    Pages("<SelfStock><DiagramLayout><Node location=\"L\" size=\"50\">" + Diagram("Red") +
          "</Node><Node location=\"R\">" + Diagram("Green") + "</Node></DiagramLayout></SelfStock>");
    CDiagramViewBase& view = Open("DiagramView", "SelfStock");
    const auto width = [] { return trial::Find("Red")->GetRect().Width(); };
    // The width follows the distance moved: 50 + 3 = 53. Going back by 20 would give 33, but it
    // stops at 50, the width the layout asks for, and is not forced up to 15 percent of the page.
    // From there 50 + 400 = 450.
    for (const auto& [from, to, expected] : {std::tuple{51, 54, 53}, {54, 34, 50}, {51, 451, 450}}) {
        hand::Drag(view, CPoint(from, 10), CPoint(to, 10));
        EXPECT_EQ(width(), expected) << to;
    }
    view.SetWindowPos(nullptr, 0, 0, 300, 400, SWP_NOMOVE | SWP_NOZORDER);
    // In a window 300 wide, 450 would push the separator out of sight, so the region is held below
    // 255. This narrowing is for display only and must not replace the stored 450.
    EXPECT_LT(width(), 300 * 0.85);
    view.SetWindowPos(nullptr, 0, 0, 600, 400, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_EQ(width(), 450) << "the large one is as it was left";
}

TEST_F(Page, TheDraggedLineIsSeenOverTheWindowsInThePage) {
    Pages("<BlockMonitor><DiagramLayout><Node location=\"L\" size=\"200\">" + Diagram("Red") +
          "</Node><Node location=\"R\">" + Diagram("Green") + "</Node></DiagramLayout></BlockMonitor>");
    CDiagramViewBase& view = Open("DiagramView", "BlockMonitor");
    // A child window over the whole left region. A line painted on the page alone could vanish
    // beneath it.
    const HWND groups =
        CreateWindowEx(0, "Static", "", WS_CHILD | WS_VISIBLE, 0, 0, 200, 400, view, nullptr, nullptr, nullptr);
    hand::Settle();
    const COLORREF plain = Pixel(120, 300);
    bool isSeen = false;
    // Arranged before the press, because the page may not return from it until the drag is over.
    // The pixel looked at is far below the pointer, so only the line can change it. Escape gives
    // the drag up, and the release ends it.
    hand::Meanwhile([&] {
        hand::MoveTo(view, {121, 10});
        isSeen = hand::WaitUntil([&] { return Pixel(120, 300) != plain; }, 2000);
        hand::Key(VK_ESCAPE);
        hand::Release(view, {121, 10});
    });
    hand::Press(view, {201, 10});
    hand::Settle();
    EXPECT_TRUE(isSeen);
    // A line that is not wiped off would stay on the child window, which does not know that it was
    // painted over.
    EXPECT_EQ(Pixel(120, 300), plain);
    DestroyWindow(groups);
}

TEST_F(Page, AsksOnlyShownDiagramsForData) {
    Pages("<TechAnalysis><DiagramLayout><Node tab_bar_pos=\"T\" active_index=\"1\">" + Diagram("Red") +
          Diagram("Green") + "</Node></DiagramLayout></TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    // The index counts from 0, so 1 is Green. Both diagrams are created, but only the shown one is
    // notified and asked for data.
    EXPECT_EQ(trial::TakeNotes(), "Red.Create Green.Create Green.Show Green.Notify(1005) Green.Data(,force) ");
    Picture("tabs");

    const common::CodeProperty stock = Stock("600000");
    CCodePropertyArray list;
    list.Add(stock);
    view.SetStockList(list);
    // The tabs are at the top, so the upper edge of the diagram is the height of their strip.
    const int strip = trial::Find("Green")->GetRect().top;
    ASSERT_GT(strip, 0);
    hand::Click(view, CPoint(20, strip / 2));
    // The notes begin with the click: setting the list asked no diagram for data. Red gets its
    // data before it is shown, so it does not appear empty, and Green goes last.
    EXPECT_EQ(trial::TakeNotes(), "Red.Data(600000,force) Red.Show Green.Hide ");
    EXPECT_EQ(Pixel(100, 200), c_red);

    Close();
    CDiagramViewBase& again = Open("DiagramView", "TechAnalysis");
    EXPECT_EQ(Pixel(100, 200), c_red) << "the chosen tab is kept";
    hand::Click(again, CPoint(100, strip / 2));  // as the other tests expect it
    EXPECT_EQ(Pixel(100, 200), c_green);
}

TEST_F(Page, ASharedDiagramMovesFromPageToPageAndIsReleasedOnce) {
    // Both pages name the same shared diagram but give it different parameters, so the setting
    // tells which page has it.
    const auto page = [](const char* name, const char* setting) {
        return std::string("<") + name +
               "><DiagramLayout><Node><Diagram caption=\"x\" location=\"Trial.Blue\" union=\"1\">"
               "<Param name=\"setting\" value=\"" +
               setting + "\"/></Diagram></Node></DiagramLayout></" + name + ">";
    };
    Pages(page("TechAnalysis", "one") + page("FenShiChart", "two"));
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    TrialDiagram* diagram = trial::Find("Blue");
    // The region belongs to the page and not to the diagram. On returning, the diagram must be in
    // this same region again.
    IRegionNode* first = diagram->GetRegionNode();
    ASSERT_TRUE(view.SwitchLayer("FenShiChart", Stock("600000"), TRUE));
    // Both pages are loaded now, yet there is one diagram. That is why the pointer taken above
    // remains good through the switches.
    EXPECT_EQ(trial::Living(), 1);
    EXPECT_EQ(diagram->setting, "two");
    EXPECT_NE(diagram->GetRegionNode(), first);
    EXPECT_TRUE(diagram->IsVisible());
    ASSERT_TRUE(view.SwitchLayer("TechAnalysis", Stock("600000"), TRUE));
    EXPECT_EQ(diagram->setting, "one");
    EXPECT_EQ(diagram->GetRegionNode(), first);
    // The refusal may come after the diagram has been prepared for the other page, so parameters
    // and region both have to be put back.
    diagram->refusesToLeave = true;
    EXPECT_FALSE(view.SwitchLayer("FenShiChart", Stock("600000"), TRUE));
    EXPECT_EQ(diagram->setting, "one");  // the page that stays has it again
    EXPECT_EQ(diagram->GetRegionNode(), first);
    trial::TakeNotes();
    Close();
    // Two pages refer to the diagram, but only one release may follow.
    EXPECT_EQ(trial::TakeNotes(), "Blue.Release ");
}

TEST_F(Page, LeadsThereAndBackUnlessTheShownPageRefuses) {
    Pages(OnePage("TechAnalysis", "Red") + OnePage("FenShiChart", "Green") + OnePage("DealDetail", "Blue"));
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    CCodePropertyArray list;
    for (const char* code : {"600000", "600001", "600002"})
        list.Add(Stock(code));
    view.SetStockList(list);
    hand::Key(VK_F5);
    EXPECT_EQ(Pixel(300, 200), c_green);
    hand::Key(VK_F1);
    EXPECT_EQ(Pixel(300, 200), c_blue);

    trial::TakeNotes();
    hand::Key(VK_PRIOR);  // wraps to the last one
    hand::Wheel(view, CPoint(300, 200), -240);
    // Page Up goes from the first security to the last, 600002. A wheel turn of -240 is two
    // notches of 120 downwards, two steps forward with a wrap: 600002, 600000, 600001. Only the
    // security arrived at is asked for.
    EXPECT_EQ(trial::TakeNotes(), "Blue.Key(33) Blue.Data(600002) Blue.Wheel(-240) Blue.Data(600001) ");
    hand::Wheel(view, CPoint(300, 200), -60);
    EXPECT_EQ(trial::TakeNotes(), "Blue.Wheel(-60) ") << "a part of a notch turns to no other security";
    hand::Wheel(view, CPoint(300, 200), -60);
    // The two halves add up: -60 and -60 make one notch, which leads from 600001 to 600002.
    EXPECT_EQ(trial::TakeNotes(), "Blue.Wheel(-60) Blue.Data(600002) ");

    trial::Find("Blue")->refusesToLeave = true;
    // Escape goes back one page, but the shown diagram may refuse. The page must then stay, and
    // the way back must still be there for the next Escape.
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(Pixel(300, 200), c_blue);
    trial::Find("Blue")->refusesToLeave = false;
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(Pixel(300, 200), c_green);
    trial::Find("Green")->takesKeys = true;
    hand::Key(VK_F5);  // belongs to the diagram
    EXPECT_EQ(Pixel(300, 200), c_green);
}

TEST_F(Page, TellsADiagramThatTheMouseHasLeftIt) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    const CPoint outside(-1, -1), red(100, 100), green(400, 100), bar(303, 10);
    // Positions are those of the page, not of the region: Green begins at 307 and is told 400. A
    // diagram that was left is told (-1, -1). In the first step Green has heard nothing at all,
    // not even that, and over the separator no diagram has the mouse.
    const struct {
        CPoint to, inRed, inGreen;
    } steps[] = {{red, red, {}}, {green, outside, green}, {red, red, outside}, {bar, outside, outside}};
    for (const auto& step : steps) {
        hand::MoveTo(view, step.to);
        EXPECT_EQ(trial::Find("Red")->pointer, step.inRed) << step.to.x;
        EXPECT_EQ(trial::Find("Green")->pointer, step.inGreen) << step.to.x;
    }
}

TEST_F(Page, CommandsAreForTheSecurityChosenInTheRegionLastUsed) {
    Pages("<BlockMonitor>" + c_threeRegions + "</BlockMonitor>" + OnePage("FenShiChart", "Red"));
    CDiagramViewBase& view = Open("DiagramView", "BlockMonitor");
    trial::Find("Red")->isList = true;  // with nothing chosen
    trial::Find("Green")->chosen = Stock("801001");
    trial::Find("Blue")->chosen = Stock("600000");
    // Red was clicked but has nothing chosen, so the choice comes from another region, Green's
    // 801001. A click in Blue puts its own 600000 first. Escape returns to the page for the next
    // round.
    for (const auto& [place, code] : {std::pair(CPoint(100, 100), "801001"), {CPoint(400, 300), "600000"}}) {
        hand::Click(view, place);
        hand::Key(VK_F5);
        EXPECT_EQ(view.GetCurStock().code.code, code);
        hand::Key(VK_ESCAPE);
    }
}

// The chart of the second of two stocks; then a page where another security is chosen.
TEST_F(Page, ComesBackAsItWasLeftWhateverWasChosenMeanwhile) {
    Pages(OnePage("QuoteReport", "Green") + OnePage("TechAnalysis", "Red") + OnePage("BlockMonitor", "Blue") +
          OnePage("Composition", "Blue"));
    CDiagramViewBase& view = Open("DiagramView", "QuoteReport");
    const auto tell = [&](WPARAM kind, LPARAM value) {
        window->SendMessage(WM_KEYBOARD_NOTIFY, kind, value);
        hand::Settle();
    };
    constexpr int toBars = 200, toBlocks = 105;
    CCodePropertyArray list;
    list.Add(Stock("600000"));
    list.Add(Stock("600001"));
    view.SetStockList(list);
    tell(KN_COMMAND, toBars);
    hand::Key(VK_NEXT);
    TrialDiagram* chart = trial::Find("Red");
    // The count is compared after the return: it must not have grown.
    const int told = chart->timesTold;

    tell(KN_COMMAND, toBlocks);
    trial::Find("Blue")->chosen = Stock("801001");  // a block of that page
    trial::TakeNotes();
    // A mark that would be overwritten if the page gave its parameters out again.
    chart->setting = "chosen";
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(chart->setting, "chosen") << "only a shared diagram gets its parameters again";
    // The block 801001 chosen on the other page must not follow the user back.
    EXPECT_EQ(view.GetCurStock().code.code, "600001");
    EXPECT_EQ(trial::TakeNotes(), "Blue.Key(27) Blue.Hide Red.Show Red.Notify(1005) Red.Data(600001,force) ");
    EXPECT_EQ(chart->timesTold, told) << "a chart that is told of a security loses its zoom";
    // 600001 is the last of two, so the next one is 600000 again.
    hand::Key(VK_NEXT);
    EXPECT_EQ(view.GetCurStock().code.code, "600000") << "Page Down goes on in the same list";

    // A code that was typed into one of many charts.
    view.SwitchLayer("multiperiod", view.GetCurStock(), TRUE);
    view.RequestStockData(view.GetCurStock(), FALSE);
    TrialDiagram* charts = trial::Find("Blue");
    const int toldCharts = charts->timesTold;
    const common::CodeProperty typed = Stock("600519");
    tell(KN_STOCK, reinterpret_cast<LPARAM>(&typed));
    // The typed code is not in the list, yet it becomes the security of this page.
    EXPECT_EQ(view.GetCurStock().code.code, "600519");
    tell(KN_COMMAND, toBlocks);
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(view.GetCurStock().code.code, "600519");
    EXPECT_EQ(charts->timesTold, toldCharts);
    // The second Escape leads to the single chart. It still has its own 600000, because the typed
    // code belonged to the page with many charts.
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(view.GetCurStock().code.code, "600000");
    EXPECT_TRUE(chart->IsVisible());
}

TEST_F(Page, PageDownLeadsToThePageOfTheNextSecuritysKind) {
    // The text closes Public and opens it again at the end, so that KSV comes to stand beside it
    // and not within it. That gives three pages of one name, told apart by colour.
    Pages(OnePage("TechAnalysis", "Blue") + "<Index>" + OnePage("TechAnalysis", "Red") + "</Index></Public><KSV>" +
          OnePage("TechAnalysis", "Green") + "</KSV><Public>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    CCodePropertyArray indices;
    for (const common::Market market : {common::MARKET_SH, common::MARKET_EX}) {
        common::CodeProperty index;
        index.code = {common::TYPE_INDEX, market, "000001"};
        indices.Add(index);
    }
    view.SetStockList(indices);
    // The list starts at the Shanghai index. Page Down leads to the one of MARKET_EX, which has
    // its page in KSV, Green; the next wraps to Shanghai and its Index page, Red. Blue, the page
    // for other kinds, must not appear.
    for (const COLORREF shown : {c_green, c_red}) {
        hand::Key(VK_NEXT);
        EXPECT_EQ(Pixel(300, 200), shown);
    }
}

TEST_F(Page, ShowsTheTabsThatItsDiagramNames) {
    Pages("<TechAnalysis><Tab tab_bar_pos=\"L\" tab_bar_style=\"adaptive\"/><DiagramLayout><Node>" + Diagram("Red") +
          "</Node></DiagramLayout></TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    IRegionNode* region = trial::Find("Red")->GetRegionNode();
    // The diagram passes its tabs as one text with a line break between the names, and gives the
    // active one by name.
    region->SetLayerParam("Tabs", "一\n二");
    region->SetLayerParam("ActiveTab", "一");
    trial::TakeNotes();
    hand::Click(view, CPoint(10, 20));
    EXPECT_EQ(trial::TakeNotes(), "") << "it is shown already";
    hand::Click(view, CPoint(10, 60));
    // The second tab only notifies the diagram, which is to change its own face. The page stays,
    // so there is no Hide or Show.
    EXPECT_EQ(trial::TakeNotes(), "Red.Notify(1031) ");
}

TEST_F(Page, IsPrintedUnderItsNameOrThatOfItsTab) {
    Pages("<Home caption=\"首页\">" + c_threeRegions + "</Home><Block>" + c_threeRegions + "</Block>" +
          R"(<TechAnalysis><Tab tab_bar_pos="L" active_index="1"><Node caption="分时走势" layout="FenShiChart"/>
          <Node caption="技术分析" layout="TechAnalysis"/></Tab>)" +
          c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "Home");
    // Home has a caption of its own. TechAnalysis takes that of its active tab, index 1 counted
    // from 0. Block has neither and yields an empty title.
    for (const auto& [page, title] : {std::pair("Home", "首页"), {"TechAnalysis", "技术分析"}, {"Block", ""}}) {
        view.SwitchLayer(page, {}, TRUE);
        EXPECT_EQ(dynamic_cast<IPrintFrameNotify&>(view).GetPrintTitle(), title);
    }
    // Block is shown now and had no title, so this one can only come from the diagram.
    trial::Find("Red")->GetRegionNode()->SetLayerParam("Caption", "多周期");  // a diagram with several faces
    EXPECT_EQ(dynamic_cast<IPrintFrameNotify&>(view).GetPrintTitle(), "多周期");
}

TEST_F(Page, IsNotUsedWhenADiagramCannotStart) {
    Pages("<TechAnalysis><DiagramLayout><Node location=\"L\">" + Diagram("Red") + "</Node><Node location=\"R\">" +
          Diagram("Refusing") + "</Node></DiagramLayout></TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    EXPECT_EQ(view.GetLayer(), nullptr);
    // Red may already have been made when the other one fails, and it has to be released along
    // with the page.
    EXPECT_EQ(trial::Living(), 0);
}

// The keys that lead through a dialog are the diagrams' here.
TEST_F(Page, GetsTheKeysOfDialogs) {
    Pages("<TechAnalysis><DiagramLayout><Node>" + Diagram("Red") + "</Node></DiagramLayout></TechAnalysis>");
    Open("DiagramView", "TechAnalysis");
    trial::TakeNotes();
    // Bit 30 of a key message's lParam is set when the key was already down, that is, when it
    // repeats. Tab and the arrow may repeat; Return and Escape are then withheld from the diagram,
    // so that holding one does not act again and again.
    constexpr LPARAM c_held = 1 << 30;
    for (const auto& [repeats, keys] : {std::pair(LPARAM(0), "Red.Key(9) Red.Key(13) Red.Key(27) Red.Key(37) "),
                                        {c_held, "Red.Key(9) Red.Key(37) "}}) {
        for (const int key : {VK_TAB, VK_RETURN, VK_ESCAPE, VK_LEFT}) {
            MSG message{::GetFocus(), WM_KEYDOWN, WPARAM(key), repeats, 0, {}};
            // A repeat that is withheld still counts as handled, or the dialog would use it
            // itself.
            EXPECT_TRUE(AfxPreTranslateMessage(&message));
        }
        EXPECT_EQ(trial::TakeNotes(), keys);
    }
}

TEST_F(Page, ShowsTheCursorOfTheDiagramThatTookAKeyBeforeTheMouseComes) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    trial::Find("Green")->takesKeys = true;
    // The mouse has not been over the page yet, so the diagram cannot know its place from there.
    // Green begins at (307, 0), and the white pixel is one to the right and one below that corner.
    view.SendMessage(WM_KEYDOWN, VK_LEFT);
    view.Invalidate();
    hand::Settle();
    EXPECT_EQ(Pixel(308, 1), RGB(255, 255, 255));
}

TEST_F(Page, ACalendarInItStaysOpenWhileItsMonthIsChanged) {
    struct Owner : IDateChangeNotify {
        void OnDateChanged(CDatePickerCtrl*, int) override {}
        void OnDatePickerClicked(CDatePickerCtrl*) override {}
    } owner;
    Pages(OnePage("TechAnalysis", "Red"));
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    // The picker points to owner, which is declared first and so outlives it.
    CDatePickerCtrl picker(20240620, &owner, {});
    ASSERT_TRUE(picker.Create(CDatePickerCtrl::c_template, &view));
    picker.SetWindowPos(nullptr, 400, 0, 80, 22, SWP_NOZORDER | SWP_SHOWWINDOW);
    // The calendar goes to the picker's lower right corner: 400 + 80 = 480 across and 22 down.
    picker.SendMessage(CDatePickerCtrl::c_placeCalendar, 480, 22);
    hand::Click(picker, {5, 5});
    // The calendar is a child of the view and not of the picker, so a click in it is a click in
    // another window and could easily be taken for one beside it.
    const HWND calendar = ::GetDlgItem(view, 4121);
    hand::Click(calendar, {15, 10});
    EXPECT_TRUE(::IsWindowVisible(calendar));
    hand::Click(picker, {5, 5});
    EXPECT_FALSE(::IsWindowVisible(calendar));
    hand::Click(picker, {5, 5});
    hand::Click(view, {20, 300});
    EXPECT_FALSE(::IsWindowVisible(calendar)) << "the user went on beside it";
    picker.DestroyWindow();
}

TEST_F(Page, TheChartChangesItsPeriodWhereverTheMouseIs) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    trial::Find("Red")->takesKeys = true;
    hand::Click(view, {500, 300});
    trial::TakeNotes();
    hand::Key(VK_F8);
    // Blue was used last and hears F8 (119) first but does not take it. It then goes to the chart
    // in Red, which does, so Green hears nothing.
    EXPECT_EQ(trial::TakeNotes(), "Blue.Key(119) Red.Key(119) ");
}

TEST_F(Page, AKeyGoesOnFromTheMouseOrTheRegionLastUsedToTheOthers) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    // Emptying the notes first leaves only what this one key causes.
    const auto heardOf = [](int key) {
        trial::TakeNotes();
        hand::Key(key);
        return trial::TakeNotes();
    };
    hand::MoveTo(view, {500, 100});
    // No diagram takes keys here, so the key reaches all of them: first the one under the mouse,
    // then the others in the order of the layout.
    EXPECT_EQ(heardOf(VK_LEFT), "Green.Key(37) Red.Key(37) Blue.Key(37) ");
    EXPECT_EQ(heardOf(VK_NEXT), "Green.Key(34) ") << "the lists beside a chart do not turn its pages";
    hand::Click(view, {500, 300});
    hand::MoveTo(view, {500, 100});
    // With the mouse gone, the click in Blue counts again. While the mouse was over Green it had
    // come before the click.
    view.SendMessage(WM_MOUSELEAVE);
    EXPECT_EQ(heardOf(VK_LEFT), "Blue.Key(37) Red.Key(37) Green.Key(37) ");
}

TEST_F(Page, TabLeadsFromRegionToRegion) {
    Pages("<BlockMonitor>" + c_threeRegions + "</BlockMonitor>");
    Open("DiagramView", "BlockMonitor");
    for (const char* first : {"Red", "Green", "Blue", "Red"}) {
        trial::TakeNotes();
        // The arrow only probes: the diagram that hears it first is the region in use. Tab then
        // moves on, and after Blue it starts again at Red.
        hand::Key(VK_DOWN);
        EXPECT_TRUE(trial::TakeNotes().starts_with(first)) << first;
        hand::Key(VK_TAB);
    }
}

TEST_F(Page, EscapeIsOnlyForWhatIsSeen) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    trial::Find("Red")->takesKeys = true;
    hand::MoveTo(view, {20, 200});
    hand::MoveTo(view, {500, 300});
    trial::TakeNotes();
    // The mouse has moved from Red to Blue, so Red shows no cursor and has nothing to close. This
    // Escape must therefore pass it by.
    hand::Key(VK_ESCAPE);
    hand::Key(VK_LEFT);
    view.Invalidate();
    hand::Settle();
    EXPECT_EQ(Pixel(1, 1), RGB(255, 255, 255)) << "the cursor that the key has moved";
    // The arrow key has given Red a cursor again, so now it hears Escape too, after Blue, which
    // has the mouse.
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(trial::TakeNotes(), "Blue.Key(27) Blue.Key(37) Red.Key(37) Blue.Key(27) Red.Key(27) ");
}

TEST_F(Page, ForgetsWhereTheMouseWasWhenItIsLeft) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>" + OnePage("FenShiChart", "Red"));
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    hand::MoveTo(view, {20, 200});
    ASSERT_TRUE(view.SwitchLayer("FenShiChart", Stock("600000"), TRUE));
    ASSERT_TRUE(view.SwitchLayer("TechAnalysis", Stock("600000"), TRUE));
    trial::Find("Green")->takesKeys = true;
    trial::TakeNotes();
    hand::Key(VK_LEFT);
    // The key starts at the first region and ends with Green, which takes it; Blue is not asked.
    EXPECT_EQ(trial::TakeNotes(), "Red.Key(37) Green.Key(37) ");
}

// The diagram covers the region beside its own, or the whole page when it asks for that.
TEST_F(Page, GivesItsRoomToAMaximisedDiagram) {
    Pages("<TechAnalysis>" + c_threeRegions + "</TechAnalysis>");
    Open("DiagramView", "TechAnalysis");
    TrialDiagram* blue = trial::Find("Blue");
    const CRect before = blue->GetRect();
    // Blue has the lower right region. When it is maximised, both Green above it and Red at the
    // left give way, and the separator moves to the left edge, so Blue begins at 7.
    blue->GetRegionNode()->SetDiagramMaximize(blue, TRUE);
    EXPECT_EQ(blue->GetRect(), CRect(7, 0, 600, 400));  // the bar with its arrow stays
    blue->GetRegionNode()->SetDiagramMaximize(blue, FALSE);
    EXPECT_EQ(blue->GetRect(), before);
}

}  // namespace
