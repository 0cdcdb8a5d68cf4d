// What the holder's windows say to others, and do when others speak.
#include "app/Linkage.h"
#include "config/DockMng.h"
#include "diagram/holder/AdService.h"
#include "diagram/holder/DiagramDockView.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramView.h"
#include "diagram/holder/DialogHisToolBar.h"
#include "diagram/holder/MenuCommands.h"
#include "diagram/holder/Panelox.h"
#include "diagram/holder/Services.h"
#include "diagram/holder/tests/Stage.h"
#include "keyboard/KeyCommands.h"
#include "keyboard/tests/CodeTable.h"
#include "keyboard/tests/IdleWizard.h"
#include "outside/sharedon/Url.h"

namespace {

// The tests on this fixture compare two records: program.main holds what the main program was sent
// or asked to do, trial holds what the diagrams in the page were told. TakeNotes empties the
// record it returns, so a call whose result is dropped only marks where the next comparison
// begins. Without it the notes from opening a page would stand before the expected ones. Order
// counts, since mostly whole strings are compared.
class Messages : public Stage {
protected:
    // Returns everything noted since the record was last emptied, not just the effect of this
    // command. The two are the same as long as the caller leaves no notes behind.
    std::string Run(const char* command, const char* param) {
        RunMenuCommand(command, param);
        return program.main.TakeNotes();
    }
    // Goes to the window of the view opened last, so Open has to come first. The pairs become text
    // parameters, and a security is attached only when one is given.
    void Tell(int message, std::initializer_list<std::pair<const char*, const char*>> pairs,
              const common::CodeID* code = nullptr) {
        auto* bag = new CLinkageParam(message, 1);  // the window frees it
        for (const auto& [key, value] : pairs)
            bag->AddParam(key, value);
        if (code)
            bag->addParamCodeID(*code);
        window->SendMessage(WM_LINKAGE_NOTIFY, reinterpret_cast<WPARAM>(bag), 0);
        hand::Settle();
    }
};

struct Wizard : IdleWizard {
    int keys = 0;
    // The raised count doubles as the answer: it is never zero here, so the key is reported as
    // taken.
    BOOL PreTranslateKey(const MSG*, int) override { return ++keys; }

    // The window keeps a plain pointer to this object, so it has to be closed before the wizard
    // goes out of scope.
    void ServeFor(CQXBizDialog& window) {
        // m_keyboard is not open to outsiders. A derived class may name it, and the pointer to
        // member it hands out fits every CQXBizDialog, so the window itself need not be an Access.
        struct Access : CQXBizDialog {
            static auto Place() { return &Access::m_keyboard; }
        };
        window.*Access::Place() = this;
    }
};

TEST_F(Messages, MenuCommandsSpeakToTheWindowsThatListen) {
    // Empty notes mean that the command must do nothing, as for a report without its kind or a
    // block that does not exist. For SortOfCol the parameter is split at commas: in ",24,,0" the
    // second field is the column, the last one the direction, and the empty first one yields
    // 999001.OTHER.block. A bare "24" has no second field, so nothing is posted.
    const struct {
        const char* command;
        const char* param;
        const char* notes;
    } cases[] = {
        {"Panelox.OpenAnalyseReport", "strength",
         "send 10003 diagram_layout_name=AnalyseReport diagram_msg_id=1019 analyse_type=2; "},
        {"Panelox.OpenAnalyseReport", "", ""},
        {"panelox.openskymap", "", ""},
        {"Panelox.OpenInfoTree", "", "panel information 3; "},
        {"Panelox.FullScreen", "", "maximize; "},
        {"Panelox.SortOfCol", ",24,,0",
         "post 10003 diagram_layout_name=QuoteReport diagram_msg_id=1003 market_array=999001.OTHER.block "
         "sort_col_id=24 ascending=0; "},
        {"Panelox.SortOfCol", "24", ""},
        {"Panelox.CodeChange", "000001.SH.index", "send 10001 code=000001.SH.index; "},
        {"Panelox.OpenJiangeSquare", "",
         "panel jiange_diagram 1; send 10003 diagram_layout_name=DiagramJiangeSquare diagram_msg_id=0; post 10008; "},
        {"Panelox.SysBlock", "没有的板块", ""},
    };
    for (const auto& one : cases)
        EXPECT_EQ(Run(one.command, one.param), one.notes) << one.command;
    // There is nothing to compare: the call only has to return when the command is null.
    RunMenuCommand(nullptr, "");
}

TEST_F(Messages, TheMainViewOpensPagesAndPassesNotificationsOn) {
    Pages(OnePage("TechAnalysis", "Red") + OnePage("QuoteReport", "Green"));
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    // Tell sends straight to the window and would work without a subscription, so this is checked
    // by itself. Close has to undo it, or the main program would go on calling a view that is
    // gone.
    EXPECT_TRUE(program.main.listeners.contains(10003));
    trial::TakeNotes();
    // The same message is sent twice. With view_from naming the docked view the main view leaves
    // its page alone; without it the page opens.
    Tell(10003, {{"diagram_layout_name", "QuoteReport"}, {"diagram_msg_id", "1003"}, {"view_from", "DiagramDockView"}});
    EXPECT_EQ(trial::TakeNotes(), "");
    Tell(10003, {{"diagram_layout_name", "QuoteReport"}, {"diagram_msg_id", "1003"}});
    // The new page is created before the old one is hidden, and it is asked for data before it
    // gets the notification 1003 that came with the message.
    EXPECT_EQ(trial::TakeNotes(), "Green.Create Red.Hide Green.Show Green.Data(,force) Green.Notify(1003) ");
    Tell(1004, {{"toolbar_id", "index"}, {"toolbar_option", "5"}});
    EXPECT_EQ(trial::TakeNotes(), "Green.Notify(1013) ");
    Tell(10010, {{"keyboard_cmd", "200"}});  // the wizard's command for the K-line
    // Red is shown without a second Create, so a page that was left is hidden and kept. If there
    // were no layer, the empty string would fail the comparison.
    EXPECT_EQ(view.GetLayer() ? trial::TakeNotes() : "", "Green.Hide Red.Show Red.Notify(1005) Red.Data() ");
    Tell(10007, {});
    EXPECT_TRUE(trial::Find("Red")->IsVisible());  // the first page is the end of the way back
    program.main.TakeNotes();
    Tell(1004, {{"toolbar_id", "history"}});
    EXPECT_EQ(program.main.TakeNotes(), "panel react_of_history 1; ");  // no security was shown yet

    CCodePropertyArray list;
    for (const char* code : {"600000", "600001", "600002"})
        list.Add(Stock(code));
    program.main.TakeNotes();
    // Setting the list makes its first entry the current security and announces it, here 600000.
    // DOWN further below therefore leads to 600001.
    view.SetStockList(list);
    EXPECT_EQ(program.main.TakeNotes(), "post 10001 code=600000.SH.stock view_from=DiagramView view_group=-1; ");
    trial::TakeNotes();
    Tell(10004, {{"direction", "DOWN"}});
    EXPECT_EQ(trial::TakeNotes(), "Red.Data(600001) ");
    Close();
    EXPECT_TRUE(program.main.listeners.empty());
}

TEST_F(Messages, WhatOnlyShowsASecurityTakesTheIndexBeforeTheUserHasChosenOne) {
    // Both entries bear the number 000001, so the market in the result tells them apart: .SH is
    // the index, .SZ would be the stock. The tables are shared by the tests, which is why they are
    // emptied at the end.
    auto &indices = StandInCodes::Get().indices, &stocks = StandInCodes::Get().stocks;
    StandInCodes::Add(stocks, common::TYPE_STOCK, common::MARKET_SZ, "000001", "平安银行");
    StandInCodes::Add(indices, common::TYPE_INDEX, common::MARKET_SH, "000001", "上证指数");
    // Static, so that its address may stand in the constexpr table. The tests for one.page ==
    // c_start below compare addresses, not text, and hold for buy and sell because those rows
    // carry this very pointer.
    static constexpr char c_start[] = "AnalyseReport";
    std::string pages = OnePage(c_start, "Green");
    constexpr struct {
        const char *button, *page;
    } cases[] = {{"buy", c_start},
                 {"sell", c_start},
                 {"fenshi", "FenShiChart"},
                 {"tech", "TechAnalysis"},
                 {"dealdetail", "DealDetail"},
                 {"f10", "F10Info"},
                 {"multistock", "multistock"},
                 {"multiperiod", "multiperiod"}};
    for (const auto& one : cases)
        pages += one.page == c_start ? "" : OnePage(one.page, "Red");
    Pages(pages);
    for (const auto& one : cases) {
        CDiagramViewBase& view = Open("DiagramView", c_start);
        trial::Find("Green")->isList = true;  // where nothing is chosen
        Tell(1004, {{"toolbar_id", one.button}});
        EXPECT_EQ(view.GetLayer()->GetName(), one.page) << one.button;
        // Buying and selling must not fall back on the index: the page stays and no security is
        // set. The buttons that lead to another page take 000001.SH along.
        EXPECT_EQ(view.GetCurStock().code.toString(), one.page == c_start ? Stock("").code.toString() : "000001.SH")
            << one.button;
        Close();
    }
    CDiagramViewBase& view = Open("DiagramView", c_start);
    view.SetFocus();
    // The key has to find the index just as the fenshi button did.
    hand::Key(VK_F5);
    EXPECT_EQ(view.GetLayer()->GetName(), "FenShiChart");
    Close();
    indices.clear();
    stocks.clear();
}

TEST_F(Messages, TheDetailsAreThoseOfTheSelectedRow) {
    Pages(OnePage("AnalyseReport", "Green") + OnePage("QuoteBrowser", "Red"));
    CDiagramViewBase& view = Open("DiagramView", "AnalyseReport");
    // The view's own list holds 600000 while the row chosen later is 600001. F9 must not fall back
    // on the list when no row is chosen, and must prefer the row when there is one.
    CCodePropertyArray seen;
    seen.Add(Stock("600000"));
    view.SetStockList(seen);
    view.SetFocus();
    trial::Find("Green")->isList = true;
    hand::Key(VK_F9);
    EXPECT_EQ(view.GetLayer()->GetName(), "AnalyseReport") << "nothing is selected";
    trial::Find("Green")->chosen = Stock("600001");
    hand::Key(VK_F9);
    EXPECT_EQ(view.GetLayer()->GetName(), "QuoteBrowser");
    EXPECT_EQ(view.GetCurStock().code.code, "600001");
}

TEST_F(Messages, TheTypedCommandForTheKindOfChartDoesOnManyChartsWhatItsKeyDoes) {
    Pages(OnePage("AnalyseReport", "Blue") + OnePage("Composition", "Red") + OnePage("FenShiChart", "Green"));
    CDiagramViewBase& view = Open("DiagramView", "AnalyseReport");
    // FenShiChart is among the pages, so a command that switched pages instead of acting as a key
    // would be seen in the name of the layer. The expected 116 is VK_F5.
    view.SwitchLayer("Composition", Stock("600000"), TRUE);
    trial::Find("Red")->takesKeys = true;
    trial::Find("Red")->chosen = Stock("600000");
    trial::TakeNotes();
    Tell(10010, {{"keyboard_cmd", "164"}});
    EXPECT_EQ(view.GetLayer()->GetName(), "Composition");
    EXPECT_EQ(trial::TakeNotes(), "Red.Key(116) ");
}

TEST_F(Messages, AWindowBesideTheMainViewTakesF10) {
    Pages(OnePage("ShortWizard", "Red"));
    Open("DiagramPopView", "ShortWizard").SetFocus();
    trial::TakeNotes();
    // Windows reports a plain F10 as WM_SYSKEYDOWN, unlike the other function keys, so a window
    // that handles only WM_KEYDOWN would miss it. 121 is its key code.
    hand::Key(VK_F10);
    EXPECT_EQ(trial::TakeNotes(), "Red.Key(121) ");
}

TEST_F(Messages, ANumberForAKeyDoesInAListBesideTheMainViewWhatTheKeyDoes) {
    Pages(OnePage("ShortWizard", "Red") + OnePage("DiagramReactOfHistory", "Red"));
    Open("DiagramPopView", "ShortWizard");
    // The diagram is offered the key 121 (F10) first in both rounds. If it takes it, the main
    // program hears nothing; if not, the command goes on to the main program under its own number,
    // 169.
    for (const auto& [takesKeys, passedOn] : {std::pair(true, ""), {false, "post 10010 keyboard_cmd=169; "}}) {
        trial::Find("Red")->takesKeys = takesKeys;
        trial::TakeNotes();
        program.main.TakeNotes();
        window->SendMessage(WM_KEYBOARD_NOTIFY, KN_COMMAND, KEYCMD_COMPANY);
        EXPECT_EQ(trial::TakeNotes(), "Red.Key(121) ");
        EXPECT_EQ(program.main.TakeNotes(), passedOn);
    }
    Open("DiagramPopView", "DiagramReactOfHistory");  // a chart that keeps all keys to itself
    trial::Find("Red")->takesKeys = true;
    program.main.TakeNotes();
    // Here the command goes to the main program although the diagram takes keys. Otherwise the
    // chart would swallow it and the company page would never open.
    window->SendMessage(WM_KEYBOARD_NOTIFY, KN_COMMAND, KEYCMD_COMPANY);
    EXPECT_EQ(program.main.TakeNotes(), "post 10010 keyboard_cmd=169; ");
}

TEST_F(Messages, F5ForASecuritySelectedElsewhereSwapsNoChartThatItHasJustOpened) {
    auto& stocks = StandInCodes::Get().stocks;
    StandInCodes::Add(stocks, common::TYPE_STOCK, common::MARKET_SH, "600000", "浦发银行");
    Pages(OnePage("AnalyseReport", "Green") + OnePage("TechAnalysis", "Red") + OnePage("FenShiChart", "Blue"));
    CDiagramViewBase& view = Open("DiagramView", "TechAnalysis");
    // The chart is visited first and then left for the list. The first message has to open
    // TechAnalysis and stop there; the second, which is the same, finds the chart shown and swaps
    // it for FenShiChart. One message makes one step.
    view.SwitchLayer("AnalyseReport", {}, TRUE);
    for (const char* page : {"TechAnalysis", "FenShiChart"}) {
        Tell(1008, {{"keydown_value", "116"}, {"diagram_msg_id", "1005"}}, &stocks[0]->code);
        EXPECT_EQ(view.GetLayer()->GetName(), page);
    }
    Close();
    stocks.clear();
}

TEST_F(Messages, TheCompanyPageHearsOfTheSecurityThatAnotherWindowOpensItFor) {
    auto& stocks = StandInCodes::Get().stocks;
    StandInCodes::Add(stocks, common::TYPE_STOCK, common::MARKET_SH, "600000", "浦发银行");
    Pages(OnePage("F10Info", "Red"));
    Open("DiagramView", "F10Info");
    trial::TakeNotes();
    Tell(10003, {{"diagram_layout_name", "F10Info"}, {"diagram_msg_id", "1021"}}, &stocks[0]->code);
    // The page is already open, so there is no Create or Show. The diagram hears 1026 ahead of the
    // request for the new security, and the message's own 1021 comes last, when the security is
    // known.
    EXPECT_EQ(trial::TakeNotes(), "Red.Notify(1026) Red.Data(600000) Red.Notify(1021) ");
    Close();
    stocks.clear();
}

TEST_F(Messages, DockedViewsOfAGroupFollowEachOther) {
    Pages(OnePage("DockPage", "Red"));
    auto& view = static_cast<CDiagramDockView&>(Open("DiagramDockView", "DockPage"));
    EXPECT_EQ(view.GetLayer(), nullptr);  // an unknown security
    ASSERT_TRUE(view.SwitchLayer("DockPage", Stock("600000"), FALSE));
    // The diagram begins below the tool bar, so its top edge gives the height of the bar.
    const int toolBar = trial::Find("Red")->GetRect().top;
    EXPECT_GT(toolBar, 10);

    const HWND toolBarWindow = hand::FindChild(view, view.GetDlgCtrlID());  // bears the view's id
    // Selecting an entry with CB_SETCURSEL raises no CBN_SELCHANGE, so the notification is sent to
    // the parent by hand. Without it the view would not learn of the choice.
    const HWND groups = hand::FindChild(toolBarWindow, 1000);
    ASSERT_TRUE(groups);
    ::SendMessage(groups, CB_SETCURSEL, 2, 0);
    ::SendMessage(::GetParent(groups), WM_COMMAND, MAKEWPARAM(1000, CBN_SELCHANGE), reinterpret_cast<LPARAM>(groups));
    EXPECT_EQ(view.GetActivationGroup(), 2);
    Close();
    // The group is kept beyond the life of the window: a new view of the same page comes up with
    // group 2.
    EXPECT_EQ(Open("DiagramDockView", "DockPage").GetActivationGroup(), 2);
}

TEST_F(Messages, ADockedViewAnnouncesTheChosenSecurityLast) {
    Pages(OnePage("DockPage", "Red"));
    CDiagramViewBase& view = Open("DiagramDockView", "DockPage");
    CCodePropertyArray list;
    list.Add(Stock("600000"));
    list.Add(Stock("600001"));
    view.SetStockList(list);
    program.main.TakeNotes();
    view.SetCurStock(list[1], FALSE);
    // The first note must already name 600001. A late announcement of 600000, left over from
    // setting the list, would stand in front and fail. What follows the code is left open.
    EXPECT_TRUE(program.main.TakeNotes().starts_with("post 10001 code=600001.SH.stock "));
}

TEST_F(Messages, TheKeysOfADockedWindowLeadBackToTheMainView) {
    Pages(OnePage("DockPage", "Red"));
    Open("DiagramDockView", "DockPage");
    program.main.TakeNotes();
    // F10 (121) and Escape (27) are posted on. Shift alone means nothing to the main view and must
    // not appear.
    for (const int key : {VK_F10, VK_ESCAPE, VK_SHIFT})
        hand::Key(key);
    EXPECT_EQ(program.main.TakeNotes(), "post 1008 keydown_value=121; post 1008 keydown_value=27; ");
}

TEST_F(Messages, AClosedPanelAsksForNothingUntilItOpensAgain) {
    Pages(OnePage("DepthAnalysis", "Red"));
    CDiagramViewBase& view = Open("DiagramPopView", "DepthAnalysis");
    trial::TakeNotes();
    view.ActivateView(FALSE);
    CCodePropertyArray list;
    list.Add(Stock("600001"));
    view.SetStockList(list);
    // Even a request that is to be forced stays without effect while the view is inactive; the
    // choice is only remembered.
    view.SetCurStockIndex(0, TRUE);
    EXPECT_EQ(trial::TakeNotes(), "Red.Hide ");
    view.ActivateView(TRUE);
    // The second call finds the view active and must add nothing: one Show and one request for the
    // security chosen meanwhile.
    view.ActivateView(TRUE);
    EXPECT_EQ(trial::TakeNotes(), "Red.Show Red.Data(600001,force) ");
}

TEST_F(Messages, AWindowThatShowsTheSecurityTypedInItKeepsTheKeys) {
    Pages(OnePage("DepthAnalysis", "Red"));
    CDiagramViewBase& view = Open("DiagramPopView", "DepthAnalysis");
    CWnd chart;
    chart.CreateEx(0, AfxRegisterWndClass(0), "chart", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), nullptr, 0);
    program.main.window = chart;
    view.SetFocus();
    // This bag is passed by a direct call and stays with the test, so it can live on the stack,
    // unlike the one in Tell.
    CLinkageParam opened(LINKAGE_OPEN_LAYOUT);
    opened.AddParam("code", "600001.SH.stock");
    opened.AddParam("active_quote", "1");
    view.OnLinkageMsg(&opened);
    // Plays the main program's chart, which takes the focus once it shows the security. With
    // active_quote set, the window where the code was typed has to get the focus back.
    chart.SetFocus();
    hand::Settle();
    EXPECT_EQ(::GetFocus(), view.m_hWnd);
    chart.DestroyWindow();
}

TEST_F(Messages, WhatIsTypedInAWindowBesideTheMainViewOpensTheWizardAndLeadsThere) {
    for (const auto& [viewClass, page] :
         {std::pair("DiagramPopView", "ShortWizard"), {"DiagramDockView", "DockPage"}}) {
        Pages(OnePage(page, "Red"));
        Open(viewClass, page);
        Wizard wizard;
        wizard.ServeFor(*window);
        trial::TakeNotes();
        program.main.TakeNotes();
        MSG digit{};
        digit.hwnd = ::GetFocus();
        digit.message = WM_KEYDOWN;
        digit.wParam = '6';
        // A key sent with SendMessage would bypass the translation step in which the wizard sees
        // it. This call walks from the focused window up through its parents, as the message loop
        // does.
        EXPECT_TRUE(AfxPreTranslateMessage(&digit)) << page;
        EXPECT_EQ(wizard.keys, 1) << page;
        // The wizard's result is not carried out here but posted to the main program. Close
        // follows while the wizard still exists, because the window points to it.
        window->SendMessage(WM_KEYBOARD_NOTIFY, KN_COMMAND, 111);
        EXPECT_EQ(program.main.TakeNotes(), "post 10010 keyboard_cmd=111; ") << page;
        Close();
    }
}

TEST_F(Messages, OtherModulesShowOneDiagramInTheirWindows) {
    Pages("", "<SingleDiagram>" + OnePage("Alone", "Blue") + "</SingleDiagram>");
    auto* factory = static_cast<IDiagramLayerFactory*>(GetServiceObject("DiagramLayerFactory", nullptr));
    // The name of the service is matched with regard to case.
    EXPECT_EQ(GetServiceObject("diagramlayerfactory", nullptr), nullptr);
    IDiagramLayer* layer = factory->CreateLayer(frame, "Alone");
    const CRect place(10, 20, 210, 120);
    layer->MoveLayer(&place);
    // The layer has a window of its own, so the diagram begins at its origin: 210 - 10 = 200 wide
    // and 120 - 20 = 100 high.
    EXPECT_EQ(trial::Find("Blue")->GetRect(), CRect(0, 0, 200, 100));
    trial::TakeNotes();
    CLinkageParam settings(1005);
    layer->SendCommand(reinterpret_cast<WPARAM>(&settings));
    const common::CodeProperty stock = Stock("600000");
    layer->SetStock(&stock);
    EXPECT_EQ(trial::TakeNotes(), "Blue.Notify(1015) Blue.Data(600000,force) ");
    EXPECT_TRUE(factory->ReleaseLayer(layer));
    // A layer that is already released is refused and not released twice.
    EXPECT_FALSE(factory->ReleaseLayer(layer));
}

TEST_F(Messages, TheHistoryToolBarTellsWhereItStands) {
    IBizWindow* entity = GetEntityInstance("WndHisToolBar", frame);
    ASSERT_TRUE(entity);
    auto* bar = static_cast<CDialogHisToolBar*>(entity);
    entity->Init(&program.main, &program.main, &params);
    bar->MoveWindow(0, 0, 600, 50);
    // The third member is the day of the week: Monday, 6 May 2024, 9:30:30.
    const SYSTEMTIME morning{2024, 5, 1, 6, 9, 30, 30, 0};
    const auto set = [&](int id) {
        ::SendMessage(hand::FindChild(*bar, id), DTM_SETSYSTEMTIME, GDT_VALID, reinterpret_cast<LPARAM>(&morning));
        // The notification is sent by hand, so the bar learns of the value whether or not the
        // control reports one set by code.
        NMDATETIMECHANGE notice{};
        notice.nmhdr = {hand::FindChild(*bar, id), static_cast<UINT_PTR>(id), static_cast<UINT>(DTN_DATETIMECHANGE)};
        bar->SendMessage(WM_NOTIFY, id, reinterpret_cast<LPARAM>(&notice));
    };
    set(4074);
    set(4032);
    program.main.TakeNotes();
    const std::string told = "send 10003 diagram_layout_name=DiagramReactOfHistory diagram_msg_id=1014 Date=20240506 ";
    hand::Click(hand::FindChild(*bar, 4061));
    // The click tells a time one minute before the one set: 9:30:30 becomes 92930. The hour has no
    // leading zero.
    EXPECT_EQ(program.main.TakeNotes(), told + "Time=92930; ");

    // Five seconds in one: a step each 300 milliseconds, the first with the second tick.
    ::SetWindowText(hand::FindChild(*bar, 4036), "5");
    hand::Click(hand::FindChild(*bar, 4065));
    hand::StepTimers(200);
    EXPECT_EQ(program.main.TakeNotes(), told + "Time=92931; ");
    hand::StepTimers(300);
    EXPECT_EQ(program.main.TakeNotes(), told + "Time=92932; ");
    program.main.panelsVisible = false;
    // One tick with the panels hidden ends the play for good. Showing them again does not resume
    // it: 500 more milliseconds bring no note, and the start button is back.
    hand::StepTimers(100);
    program.main.panelsVisible = true;
    hand::StepTimers(500);
    EXPECT_EQ(program.main.TakeNotes(), "");
    EXPECT_TRUE(::IsWindowVisible(hand::FindChild(*bar, 4065)));
    hand::ReleaseTimers();
    bar->DestroyWindow();
}

TEST_F(Messages, TheHistoryToolBarBeginsWithTheLastTradingDay) {
    // On a Wednesday at ten the bar stands at the present moment. On a Sunday, and on a Monday at
    // 8:30 before trading, it goes back to Friday's close at 15:00.
    const struct {
        uint64_t now;
        const char* position;
    } cases[] = {{20240619100000000, "Date=20240619 Time=100000; "},
                 {20240623100000000, "Date=20240621 Time=150000; "},  // a Sunday
                 {20240624083000000, "Date=20240621 Time=150000; "}};
    for (const auto& one : cases) {
        // The server time holds for the whole process, so it is set before the bar is made and put
        // back to the real clock at the end.
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(one.now));
        auto* bar = static_cast<CDialogHisToolBar*>(GetEntityInstance("WndHisToolBar", frame));
        static_cast<IBizWindow*>(bar)->Init(&program.main, &program.main, &params);
        program.main.TakeNotes();
        bar->OnBizActivate(TRUE);
        EXPECT_THAT(program.main.TakeNotes(), testing::HasSubstr(one.position));
        bar->DestroyWindow();
    }
    TimeHelper::initServerTime(static_cast<uint64_t>(time(nullptr)) * 1000);
}

TEST_F(Messages, TheHistoryIsPlayedNoFurtherThanNow) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240619100000000));
    auto* bar = static_cast<CDialogHisToolBar*>(GetEntityInstance("WndHisToolBar", frame));
    static_cast<IBizWindow*>(bar)->Init(&program.main, &program.main, &params);
    bar->MoveWindow(0, 0, 600, 50);
    hand::Click(hand::FindChild(*bar, 4061));
    program.main.TakeNotes();
    ::SetWindowText(hand::FindChild(*bar, 4036), "6000");
    // At 6000 seconds to one, 300 milliseconds stand for up to half an hour, which would lead well
    // past now. The position has to stop at 10:00.
    hand::Click(hand::FindChild(*bar, 4065));
    hand::StepTimers(300);
    const CString told = program.main.TakeNotes();
    EXPECT_THAT(told, testing::HasSubstr("Time=1000"));
    EXPECT_THAT(told, testing::Not(testing::HasSubstr("Time=101")));
    hand::ReleaseTimers();
    bar->DestroyWindow();
    TimeHelper::initServerTime(static_cast<uint64_t>(time(nullptr)) * 1000);
}

TEST(AdService, ReadsWhatThePlatformAnswers) {
    // A success flag that is text instead of a boolean counts as unreadable, not as true. The
    // server's number and words go into the message only when it reports a failure itself.
    const struct {
        const char* reply;
        const char* message;
    } cases[] = {
        {"<html>", "json解析失败！\r\n respond----<html>"},
        {R"({"success":"1"})", "解析返回码code失败！"},
        {R"({"success":false,"errorCode":12,"message":"x"})", "服务器返回失败，错误代码[12]，错误信息[x]。"},
        {R"({"success":true})", "成功"},
    };
    for (const auto& one : cases) {
        AdNotices notices;
        const common::Result result = parselgAdPop(one.reply, notices);
        EXPECT_EQ(Gbk(result.message), one.message);
        EXPECT_EQ(result.ok, Gbk(result.message) == "成功");
        EXPECT_FALSE(notices.picture.present || notices.text.present);
    }
    AdNotices notices;
    parselgAdPop(R"({"success":true,"body":{"textDialog":{"serialNo":"7","textDialogTitle":"t","textDialogImg":"i",)"
                 R"("jumpType":3,"jumpUrl":"file:///etc/passwd"}}})",
                 notices);
    EXPECT_FALSE(notices.picture.present);
    EXPECT_TRUE(notices.text.present);
    EXPECT_EQ(notices.text.title, "t");
    EXPECT_EQ(notices.text.jumpType, 3);
    // The parser hands the link on as it came; whether it may be followed is decided by this
    // separate check. It refuses file: and accepts the scheme in capitals.
    EXPECT_FALSE(IsWebAddress(notices.text.jumpUrl));
    EXPECT_TRUE(IsWebAddress("HTTPS://example.org"));
}

TEST_F(Messages, ATextNoticeFollowsItsLinkOnlyIntoTheWeb) {
    AdDialogInfo notice;
    notice.title = "新功能";
    notice.image = "请看详情";
    notice.jumpType = 3;
    notice.jumpUrl = "https://example.org/a";
    // DoModal does not return before the dialog is closed, so the click has to be arranged first.
    // It waits for the text, climbs to the dialog's top window and presses the control there.
    hand::Meanwhile([] {
        const HWND text = hand::WaitForText("请看详情");
        hand::Click(hand::FindChild(::GetAncestor(text, GA_ROOT), 32783));
    });
    CDlgAdPop(notice).DoModal();
    hand::Settle();
    EXPECT_EQ(program.main.TakeNotes(), "send 1004 toolbar_id=openQuoteBrowser toolbar_option=https://example.org/a; ");
}

}  // namespace
