// The browser's windows with the real browser, against a server of the test's own.
#include <gmock/gmock.h>

#include <atomic>
#include <mutex>

#include "BuildFolders.h"
#include "app/QXParam.h"
#include "app/WindowNotice.h"
#include "app/tests/StandInMainWnd.h"
#include "helpers/window/OwnPages.h"
#include "keyboard/tests/CodeTable.h"
#include "marketdata/IQuoteLine.h"
#include "marketdata/LocalMessageServer.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"
#include "web/DlgCefPopMgr.h"
#include "web/diagrams/DrawQuoteBrowser.h"
#include "web/dialogs/DlgCCM.h"
#include "web/plugin/Services.h"
#include "web/sites/DialogSiteBrowse.h"
#include "web/sites/NavigationBar.h"

// The tests reach diagrams, windows and menu commands through these functions by name alone, such
// as quote, EmbedBrowser or Webpane.Web.
extern "C" IDrawBase* GetDiagramInstance(const char* name);
extern "C" IBizWindow* GetEntityInstance(const char* name, HWND parent);
extern "C" void OnMenuMessage(const char* name, const char* parameter);

// A line to the quotes whose state a test sets by hand, above all cameAt, the time at which it
// came back. The one instance is not reset between tests, so a time set in one is still there in
// the next.
struct StandInLine final : IQuoteLine {
    Line get() override { return line; }
    void setSeen(bool) {}
    Line line{Ready, 0, false, 1};
};

static StandInLine s_line;

// Defined here so that the code under test gets s_line wherever it asks for the line.
IQuoteLine* IQuoteLine::instance() {
    return &s_line;
}

namespace {

constexpr int c_patience = 20000;

class Webpane : public testing::Test {
protected:
    // One installation for the process: the settings keep what they read.
    static void SetUpTestSuite() {
        // Lives on the heap and is destroyed through atexit, so the folder stays until the process
        // ends and not just until the suite does.
        static TemporaryInstallation& installation = *new TemporaryInstallation;
        std::atexit([] { installation.~TemporaryInstallation(); });
        // The last argument lets the value replace one that the environment already has.
        setenv("VELMORA_BIN", VELMORA_INSTALLATION "/bin", 1);
        setenv("XDG_CONFIG_HOME", installation.Folder().c_str(), 1);
        s_server = new StandInWebServer(Answer);
        // The server has to exist by now, since its address goes into this file. The base for web
        // pages ends in /page, which is why the tests look for requests such as /page/f10.
        files::Write("system/lmrconfig/Url.xml", "<Url><API><Base url='" + s_server->Address("") +
                                                     "'/><BUSSUSER url='{Base}/bussuser'/></API><WEB><Base url='" +
                                                     s_server->Address("/page") + "'/></WEB></Url>");
        // The codes that the scripts name are found here: 600000 comes back as 600000.SH.stock and
        // 881155 as 881155.BK.block.
        StandInCodes& codes = StandInCodes::Get();
        codes.Add(codes.stocks, common::TYPE_STOCK, common::MARKET_SH, "600000", "浦发银行");
        codes.Add(codes.blocks, common::TYPE_BLOCK, common::MARKET_BK, "881155", "银行");
    }
    // Answers the server's requests, and the order of the checks counts. A request is logged
    // first, so WasAsked finds it even if the answer is an error or does not come. The two flags
    // are looked at before the path and so hold for any address.
    static StandInWebServer::Answer Answer(const WebRequest& request) {
        // Held until the answer is made. Once WasAsked sees a request in the log, the flags have
        // been read for it, and a test may change them without altering that answer.
        std::lock_guard guard(s_lock);
        s_asked += request.path + " " + request.body + "; ";
        if (s_isDown)
            return {"", "503 Service Unavailable"};
        if (s_isAsleep)
            return {.hangs = true};
        // A page that closes itself as soon as its script runs.
        if (request.path.ends_with("/closes"))
            return {"<script>close()</script>", "200 OK\r\nContent-Type: text/html"};
        if (request.path.starts_with("/bussuser"))
            return {R"({"code":0})"};
        // The picture of the page named pictured: its relative source leads from /page/pictured to
        // /page/never. As it hangs, that page has its text but does not finish loading.
        if (request.path.ends_with("/never"))
            return {.hangs = true};
        // The title is the last part of the path, so document.title tells which page has come:
        // /page/first gives first. In heard the page collects, in order, whether it was told that
        // it is visible.
        return {
            "<title>" + request.path.substr(request.path.rfind('/') + 1) +
                "</title><script>heard = []; function onMsg(text) { heard.push(JSON.parse(text).visible); }</script>" +
                (request.path.ends_with("/pictured") ? "text<img src=never>" : ""),
            "200 OK\r\nContent-Type: text/html"};
    }
    // Waits until the log holds the text. An entry is path, blank, body and a semicolon, so the
    // text may reach from the end of a path into the body. The lock is taken anew for each look,
    // which lets the server log in between.
    static bool WasAsked(const std::string& text) {
        return hand::WaitUntil(
            [&] {
                std::lock_guard guard(s_lock);
                return s_asked.find(text) != std::string::npos;
            },
            c_patience);
    }

    Webpane() {
        frame.CreateEx(0, AfxRegisterWndClass(0), "frame", WS_POPUP | WS_VISIBLE, CRect(0, 0, 900, 700), nullptr, 0);
        program.window = frame;
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
    }
    ~Webpane() override {
        // The frame goes while the program is still registered, so windows that close with it can
        // still find a main window. After that the pointer has to be cleared, as the program ends
        // with the fixture.
        frame.DestroyWindow();
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
    }

    // Turns the answer, which comes through a callback, into a return value, and gives empty text
    // with a recorded failure if none arrives. Of several expressions set apart by commas, String
    // takes each as an argument and gives back the first; a list whose last value counts needs
    // parentheses of its own.
    static CString Run(web::Page* page, const CString& script) {
        std::optional<CString> result;
        page->RunScript("String(" + script + ")", [&](const web::Value& value) { result = value.Text(); });
        EXPECT_TRUE(hand::WaitUntil([&] { return result.has_value(); }, c_patience)) << script;
        return result.value_or("");
    }
    // Runs the script again at each try, so it should change nothing in the page.
    static bool Becomes(web::Page* page, const CString& script, const CString& value) {
        return hand::WaitUntil([&] { return Run(page, script) == value; }, c_patience);
    }
    // Opens the dialog and waits for its page. The title is compared with first, so the address
    // has to end in that name.
    void Show(CDlgCEF& dialog, const CString& address) {
        dialog.Create();
        dialog.MoveWindow(0, 0, 600, 400);
        dialog.ShowWindow(SW_SHOW);
        dialog.NavigateTo(address);
        ASSERT_TRUE(Becomes(dialog.GetBrowser(), "document.title", "first"));
    }

    static inline StandInWebServer* s_server;
    static inline std::mutex s_lock;
    static inline std::string s_asked;
    // Atomic, since a test changes them while the server may be answering. Whoever sets one has to
    // put it back, or the pages of later tests fail as well.
    static inline std::atomic<bool> s_isDown, s_isAsleep;
    StandInMainWnd program;
    CWnd frame;
};

TEST_F(Webpane, APageDrivesTheClient) {
    // The notes expected when a security opens: a message with its code, then the panel with the
    // diagram.
    const auto opens = [](const std::string& code, const std::string& more) {
        return "send 10003 diagram_msg_id=1005 code=" + code + " active_quote=1" + more + "; panel quote_diagram 1; ";
    };
    const auto self = [](const std::string& layout) {
        return "post 10003 diagram_layout_name=" + layout +
               " diagram_msg_id=1002 block_name=自选股 default_sort_flag=FALSE; ";
    };
    const std::string stock = "600000.SH.stock", anonymous = " source_module= policy_content=";
    // The page lives on through the cases, so their order counts: the module name m set in the
    // third is used up by the call beside it, and the fourth expects source_module empty again.
    // Empty notes mean that the client must do nothing, as for a changeCode_msg with 0 or without
    // a number.
    const struct {
        const char* script;
        std::string notes;
    } cases[] = {
        {"changeCode_msg('600000', 0), changeCode_msg('600000'), ChangeCode('600000'), 0", ""},
        {"ChangeCode('600000', 4353)", opens(stock, "")},
        {"SetModuleName_msg('m'), changeCode_msg('600000', 4353)", opens(stock, " source_module=m policy_content=")},
        {"changeCode_msg('600000', 4353)", opens(stock, anonymous)},
        {"ChangeCodeEx_msg('881155', 4, 3)", opens("881155.BK.block", anonymous)},
        {"ChangeCodeEx_msg('600000', 9, 0)", opens(stock, anonymous)},
        {R"(SetModuleName_msg('m'), SetPolicyContent_msg('a"\\'), openCode_msg('600000.SH', '', 32))",
         opens(stock, R"( diagram_no_req_stocklist=1 source_module=m policy_content=a\"\\ tech_type=34)")},
        {"goToSelfStock_msg()", self("Self")},
        {"OpenMyFavorShare()", self("QuoteReport")},
        {"OpenQuotes_msg()", "post 10003 diagram_layout_name=StockAndInfo; "},
        {"goToAdPop_msg('x')", "send 1004 toolbar_id=openQuoteBrowser toolbar_option=x; "},
        {"goToAdPop_msg('file:///etc/passwd'), goToAdPop_msg('javascript:0//{Base}://'), 0", ""},
        {"returnHome_msg()", "post 1004 toolbar_id=home toolbar_option= toolbar_name=; "},
    };
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    for (const auto& one : cases) {
        Run(dialog.GetBrowser(), CString("(") + one.script + ")");
        EXPECT_EQ(Gbk(program.TakeNotes()), one.notes.c_str()) << one.script;
    }
    // The cookie ksvGray=0 and the number 2 of stored items, joined as text.
    EXPECT_EQ(Run(dialog.GetBrowser(), "document.cookie + localStorage.length"), "ksvGray=02");
}

TEST_F(Webpane, APageThatDidNotComeIsAskedForWhenItIsShownAgain) {
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    s_isDown = true;
    dialog.NavigateTo(ResolveAddress("second"));
    // The notice has one link, while the server's own pages have none, so the count tells them
    // apart.
    EXPECT_TRUE(Becomes(dialog.GetBrowser(), "document.links.length", "1")) << "the notice";
    s_isDown = false;
    // No address is given again: hiding and showing alone must bring the second page.
    dialog.ShowWindow(SW_HIDE);
    dialog.ShowWindow(SW_SHOW);
    EXPECT_TRUE(Becomes(dialog.GetBrowser(), "document.title", "second"));
}

TEST_F(Webpane, APageThatIsRefreshedBeforeItsNoticeHasComeStaysWithWhatIsTypedInIt) {
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    web::Page* page = dialog.GetBrowser();
    // Each name comes with what its page has heard once it is there. The page typed finishes
    // loading and hears that it is visible; pictured still waits for its picture and has heard
    // nothing.
    const std::pair<CString, CString> cases[] = {{"typed", "true,"}, {"pictured", ""}};  // the picture never comes
    for (const auto& [name, heard] : cases) {
        s_isDown = true;
        dialog.NavigateTo(ResolveAddress(name));
        ASSERT_TRUE(WasAsked("/" + name.Str()));
        s_isDown = false;
        // The comma makes a try that refreshes count as false, so the wait goes on until the page
        // is no longer missing.
        ASSERT_TRUE(hand::WaitUntil([&] { return !page->IsMissing() || (page->Refresh(), false); }));
        ASSERT_TRUE(Becomes(page, "document.title + heard.map(one => one + ',')", name + heard));
        Run(page, "document.body.innerHTML += '<input id=field>', field.focus()");
        dialog.SetFocus();
        // Types again until a letter arrives, since the focus may take a while to reach the page.
        // The field can thus hold more than one letter, and the check at the end asks just that it
        // is not empty.
        ASSERT_TRUE(hand::WaitUntil([&] { return hand::Type("a"), Run(page, "field.value") != ""; }));
        dialog.ShowWindow(SW_HIDE);
        dialog.ShowWindow(SW_SHOW);
        // Hiding and showing add false and true to the same list: true,false,true for the first
        // page and false,true for the second. A page loaded anew would have lost the earlier entry
        // and the typed text.
        EXPECT_TRUE(Becomes(page, "heard", heard + "false,true")) << name;
        EXPECT_FALSE(Run(page, "field.value").IsEmpty()) << name;
    }
}

// The computer slept while it was loading, and nothing will ever answer. The line to the quotes tells of that, though
// it may have been away for a moment only.
TEST_F(Webpane, APageCaughtWhileLoadingComesOnceTheLineIsBack) {
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    s_isAsleep = true;
    dialog.NavigateTo(ResolveAddress("caught"));
    ASSERT_TRUE(WasAsked("/caught"));
    s_isAsleep = false;
    // Lies ahead of now and so surely after the load began. Nothing here refreshes the page or
    // shows it again; it has to come by itself.
    s_line.line.cameAt = SteadyClock::Now() + 1000;
    EXPECT_TRUE(Becomes(dialog.GetBrowser(), "document.title", "caught"));
}

TEST_F(Webpane, APageThatStillLoadsWhenTheLineComesBackIsLoadedAnewUnlessTheUserHasTypedInIt) {
    // The first round leaves the field alone and the second types into it; the rest is the same
    // for both.
    for (const bool isTyped : {false, true}) {
        CDlgCEF dialog(&frame, nullptr);
        Show(dialog, ResolveAddress("first"));
        web::Page* page = dialog.GetBrowser();
        dialog.NavigateTo(ResolveAddress("pictured"));  // the picture never comes
        // The page itself has come by now, though its picture keeps it loading.
        ASSERT_TRUE(hand::WaitUntil([&] { return !page->IsMissing(); }));
        Run(page, "document.body.innerHTML += '<input id=field>', field.focus()");
        dialog.SetFocus();
        ASSERT_TRUE(!isTyped || hand::WaitUntil([&] { return hand::Type("a"), Run(page, "field.value") != ""; }));
        s_line.line.cameAt = SteadyClock::Now() + 1000;
        hand::StepTimers(1000);
        Run(page, "0");  // it has answered what came before, too
        // Missing again means that the load was started anew, which is right for the untouched
        // page and would cost the other one its text.
        EXPECT_EQ(page->IsMissing(), !isTyped);
        hand::ReleaseTimers();
    }
}

TEST_F(Webpane, WhereALinkLedToAPageThatHangsTheFirstOneComesAgain) {
    // Declared before the dialog so that it outlives it, as scripts that are still unanswered
    // refer to it.
    bool isNotice = false;
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    Run(dialog.GetBrowser(), "location = 'linked'");
    ASSERT_TRUE(Becomes(dialog.GetBrowser(), "document.title", "linked"));
    // Keeps the page's script busy for good, so it can answer nothing that is asked afterwards.
    dialog.GetBrowser()->RunScript("for (;;);");
    dialog.ShowWindow(SW_HIDE);
    // Answers may come late or not at all. One that finds the notice's single link sets the flag,
    // and later ones cannot take it back.
    const auto look = [&](const web::Value& links) { isNotice = isNotice || links.Int() == 1; };
    EXPECT_TRUE(hand::WaitUntil([&] { return dialog.GetBrowser()->RunScript("document.links.length", look), isNotice; },
                                c_patience));
    dialog.ShowWindow(SW_SHOW);
    // What comes back is the address that the dialog was sent to, not the one that the link led
    // to.
    EXPECT_TRUE(Becomes(dialog.GetBrowser(), "document.title", "first"));
}

TEST_F(Webpane, APageOfAnotherHostHasNoBridgeAndNoStorage) {
    CString address = ResolveAddress("first");
    // The same server under another name, which for the browser is another host.
    address.Replace("127.0.0.1", "localhost");
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, address);
    // The type undefined, an empty cookie and the length 0, joined as text.
    EXPECT_EQ(Run(dialog.GetBrowser(), "typeof ChangeCode + document.cookie + localStorage.length"), "undefined0");
}

TEST_F(Webpane, TheTokenGoesOnlyToOwnHostsOnASafeWay) {
    // What stands before an @ is a user name and not the host, so an own host there earns no
    // token, while an @ in the query changes nothing. Browsers read a backslash as a slash, so in
    // the fifth address the host ends before it.
    const std::pair<const char*, bool> cases[] = {{"http://127.0.0.1:1/a", true},
                                                  {"https://127.0.0.1/a?b=@", true},
                                                  {"https://other.example/", false},
                                                  {"http://127.0.0.1@other.example/", false},
                                                  {"http://other.example\\@127.0.0.1/", false},
                                                  {"ftp://127.0.0.1/", false}};
    for (const auto& [address, gets] : cases)
        EXPECT_EQ(WithToken(address).Find("token=") > 0, gets) << address;
}

TEST_F(Webpane, APageHearsOfEachChangeOfItsWindowOnceAndEscapeLeadsBack) {
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    // The first message has to be there before the window is hidden, or the list below could lack
    // its beginning.
    ASSERT_TRUE(Becomes(dialog.GetBrowser(), "heard", "true"));
    // Drawing alone is no change of visibility and must add nothing to the list.
    dialog.RedrawWindow();
    dialog.ShowWindow(SW_HIDE);
    dialog.ShowWindow(SW_SHOW);
    EXPECT_EQ(Run(dialog.GetBrowser(), "heard"), "true,false,true");
    // Escape reaches a dialog as this command. The program is told to go back, and the dialog must
    // not hide itself.
    dialog.SendMessage(WM_COMMAND, IDCANCEL);
    EXPECT_EQ(program.TakeNotes(), "post 1004 toolbar_id=back; ");
    EXPECT_TRUE(dialog.IsWindowVisible());
}

TEST_F(Webpane, FunctionKeysLeadOnFromAPage) {
    CDlgCEF dialog(&frame, nullptr);
    Show(dialog, ResolveAddress("first"));
    // Windows reports F10 as a system key, hence the other message. The notes below carry the
    // plain key codes: F6 is 117 and F10 is 121.
    MSG keys[] = {{dialog, WM_KEYDOWN, VK_F6}, {dialog, WM_SYSKEYDOWN, VK_F10}};
    for (MSG& key : keys)
        EXPECT_TRUE(AfxPreTranslateMessage(&key));
    EXPECT_EQ(program.TakeNotes(), "post 1008 keydown_value=117; post 1008 keydown_value=121; ");
}

TEST_F(Webpane, TheLiveWindowAsksBeforeItClosesAlsoWhenItsPageHangs) {
    CDlgCEF dialog(&frame, nullptr);
    dialog.Create();
    EXPECT_FALSE(dialog.OpenLiveWindow("股市直播", ""));
    ASSERT_TRUE(dialog.OpenLiveWindow("股市直播", ResolveAddress("live").Str()));
    const HWND live = FindWindow(nullptr, "股市直播");
    web::Page* page = static_cast<CDlgCefPop*>(CWnd::FromHandle(live))->GetBrowser();
    ASSERT_TRUE(Becomes(page, "document.title", "live"));
    // Keeps the page busy for three seconds, so the question has to come without its help.
    page->RunScript("for (const end = Date.now() + 3000; Date.now() < end;);");
    // No comes first because it leaves the window there for the second round.
    for (const int answer : {IDNO, IDYES}) {
        // ClosePage asks in a box that waits for the user, so the click has to be arranged
        // beforehand. The way leads from the text up to the box and from there down to the button
        // with the answer's id.
        hand::Meanwhile([&] {
            hand::Click(hand::FindChild(GetAncestor(hand::WaitForText("是否关闭播放窗口?"), GA_ROOT), answer));
        });
        dialog.ClosePage();
        hand::Settle();
        if (answer == IDNO)
            dialog.OpenLiveWindow("股市直播", ResolveAddress("live").Str());
        EXPECT_EQ(!!IsWindow(live), answer == IDNO);
    }
}

TEST_F(Webpane, AWindowThatItsPageClosesStaysUntilTheUserHasReadWhatThatTells) {
    CDlgCEF dialog(&frame, nullptr);
    dialog.Create();
    HWND live = nullptr;
    for (const auto& [name, tells] : {std::pair("unread", true), std::pair("silent", false), std::pair("last", true)}) {
        ASSERT_TRUE(dialog.OpenLiveWindow(name, ResolveAddress(name).Str()));
        ASSERT_TRUE(live = FindWindow(nullptr, name)) << "the one before is about to close";
        web::Page* page = static_cast<CDlgCefPop*>(CWnd::FromHandle(live))->GetBrowser();
        ASSERT_TRUE(Becomes(page, "document.title", name));
        // Clears away older notes, so that the wait below ends by what this script does.
        program.TakeNotes();
        page->RunScript(tells ? "alert('!'), CloseCefDlg_msg(), goToSelfStock_msg()" : "CloseCefDlg_msg()");
        // The note of goToSelfStock_msg, the last call, shows that the calls before it were made.
        // From then on the window could be closed, and it must still be there.
        EXPECT_TRUE(hand::WaitUntil([&] { return tells ? program.TakeNotes() != "" : !IsWindow(live); }));
        hand::Settle();
        EXPECT_EQ(!!IsWindow(live), tells);
    }
    dialog.ClosePage();
    hand::Settle();
    EXPECT_FALSE(IsWindow(live)) << "the program does not wait";
}

TEST_F(Webpane, CompanyInformationFollowsTheSecurity) {
    // Indices of Shanghai have codes of their own on the company pages, and the digits may differ
    // as well: 000010 becomes 1B0007. The one of Shenzhen keeps its code.
    const std::pair<common::CodeID, const char*> codes[] = {
        {{common::TYPE_INDEX, common::MARKET_SH, "000001"}, "1A0001"},
        {{common::TYPE_INDEX, common::MARKET_SH, "000010"}, "1B0007"},
        {{common::TYPE_INDEX, common::MARKET_SH, "000300"}, "1B0300"},
        {{common::TYPE_INDEX, common::MARKET_SZ, "399001"}, "399001"}};
    for (const auto& [code, text] : codes)
        EXPECT_EQ(F10CodeOf(code), text);

    const std::unique_ptr<IDrawBase> diagram(GetDiagramInstance("quote"));
    CDrawBaseParam param;
    // The part after the colon is the page, which Create alone must ask for, before any layout has
    // called for it.
    param.SetString("prefetchModules", "news:info/list");
    ASSERT_TRUE(diagram->Create(&param));
    EXPECT_TRUE(WasAsked("/page/info/list"));
    param.SetString("id", "F10Info");
    param.SetCodeID(codes[0].first);
    diagram->OnLayoutNotify(LAYOUT_WEB_PAGE, &param);
    EXPECT_TRUE(WasAsked("/page/f10?code=1A0001"));
    common::CodeProperty next;
    next.code = codes[2].first;
    // Given another security as the next one, the diagram asks for its page without a notice to
    // show it.
    diagram->GetRequestData(nullptr, &next, FALSE);
    EXPECT_TRUE(WasAsked("/page/f10?code=1B0300"));
}

TEST_F(Webpane, TheCompanyAskedForLastIsAskedForAgain) {
    const std::unique_ptr<IDrawBase> diagram(GetDiagramInstance("quote"));
    CDrawBaseParam param;
    ASSERT_TRUE(diagram->Create(&param));
    param.SetString("strFrom", "Button");
    const auto open = [&](const char* code) {
        param.SetString("id", "F10Info");
        param.SetCodeID({common::TYPE_STOCK, common::MARKET_SH, code});
        diagram->OnLayoutNotify(LAYOUT_WEB_PAGE, &param);
    };
    // Ways to ask again for a page whose first request hangs: a refresh, opening the same security
    // once more, and letting time pass. The last steps the timers by 28000 after the 2000 in the
    // loop, 30000 together.
    const std::pair<const char*, std::function<void(const char*)>> ways[] = {
        {"600036", [&](auto) { diagram->OnLayoutNotify(LAYOUT_WEB_REFRESH, &param); }},
        {"600519", open},
        {"600030", [](auto) { hand::StepTimers(28000); }}};
    open("600000");
    EXPECT_TRUE(WasAsked("/page/f10?code=600000"));
    for (const auto& [code, askAgain] : ways) {
        // The server sleeps just for the first request, which therefore hangs; the one that
        // askAgain brings about is answered.
        s_isAsleep = true;
        open(code);
        EXPECT_TRUE(WasAsked(std::string("/page/f10?code=") + code));
        s_isAsleep = false;
        hand::StepTimers(2000);
        {
            std::lock_guard guard(s_lock);
            // Emptied so that the log holds nothing but what askAgain causes. The exact comparison
            // then also shows that the page was asked for once. The body is empty, which leaves
            // the blank before the semicolon.
            s_asked.clear();
        }
        askAgain(code);
        EXPECT_TRUE(WasAsked("/page/"));
        EXPECT_EQ(s_asked, std::string("/page/f10?code=") + code + " ; ");
    }
    hand::ReleaseTimers();
}

TEST_F(Webpane, AnOrderIsSignedOnlyWithItsThreeDocuments) {
    // The order number carries a quotation mark, so the check below also covers its escaping: o"3
    // has to arrive as o\"3.
    for (const size_t count : {2, 3}) {
        CDlgCCM dialog(std::vector<AgreementDocument>(count, {1, "协议", "<p>"}), "o\"" + std::to_string(count),
                       &frame);
        // DoModal returns when the dialog ends, so the keys and clicks are arranged before it.
        hand::Meanwhile([&] {
            const HWND button = hand::WaitForText("我已阅读并同意");
            hand::Key(VK_ESCAPE);
            EXPECT_TRUE(IsWindowVisible(button)) << "Escape ends nothing";
            hand::Click(button);
        });
        dialog.DoModal();
        hand::Settle();
    }
    // The order with three documents comes second. Waiting for its request first gives one from
    // the dialog before time to show up in the log.
    EXPECT_TRUE(WasAsked(R"(agreementSubmit {"orderNo":"o\"3"})"));
    std::lock_guard guard(s_lock);
    EXPECT_THAT(s_asked, testing::Not(testing::HasSubstr(R"(o\"2)")));
}

TEST_F(Webpane, TheTextOfAnAgreementRunsNoScript) {
    // Tries two ways to run a script, an element of its own and the handler of a picture that
    // cannot load. Either would set the id of the body.
    const std::string text =
        "<script>document.body.id = 'ran'</script><img src=none: onerror=\"document.body.id = 'ran'\">";
    // Is not shown: making the dialog has to be enough to write the file that is opened below.
    const CDlgCCM written(std::vector<AgreementDocument>(3, {1, "协议", text}), "", &frame);
    CDlgCEF dialog(&frame, nullptr);
    dialog.Create();
    dialog.ShowWindow(SW_SHOW);
    dialog.NavigateTo("file://" + IFilePath::instance()->GetCachePath() + "/BusinessRisk.html");
    // A picture is complete also once it has failed, so after this the handler has had its
    // occasion. Without a picture the expression gives 0 and the wait goes on.
    ASSERT_TRUE(Becomes(dialog.GetBrowser(), "document.images.length && document.images[0].complete", "true"));
    EXPECT_EQ(Run(dialog.GetBrowser(), "document.body.id"), "");
}

// The main program's panels: each holds the window that its layout names.
struct Panels : StandInMainWnd {
    // Mode 1 shows a panel, and then the entity that belongs to it is put into the frame. Each
    // call also goes on to the base.
    int ShowPanel(const CString& panel, int mode, const CString& owner) override {
        const std::map<CString, const char*> entities = {{"quote_site_browse", "WndSiteBrowse"},
                                                         {"embed_browser", "EmbedBrowser"}};
        if (const auto entity = entities.find(panel); mode == 1 && entity != entities.end())
            Put(entity->second);
        return StandInMainWnd::ShowPanel(panel, mode, owner);
    }
    // The entity may hand out the window that is shown already. The exchange stores the new handle
    // and gives the old one, so size and Init go just to a window that differs, such as one made
    // anew after the last was destroyed.
    HWND Put(const char* entity) {
        IBizWindow* made = GetEntityInstance(entity, window);
        if (std::exchange(shown, made->GetHwnd()) != made->GetHwnd()) {
            ::MoveWindow(shown, 0, 0, 800, 600, TRUE);
            made->Init(this, this, &params);
        }
        return shown;
    }
    CString GetCurMenuName() override { return "资讯(&I)"; }
    CString GetCurViewName() override { return "基本资料"; }
    HWND shown = nullptr;
    CQXParam params;
};

// Types a 6 into the window with the focus, so the caller has to put the focus in place first. The
// focus is then read again, because the wizard takes it when it opens, and is known by its child
// with the id 3000. It is hidden afterwards so that the next call starts without it.
bool TypingOpensTheWizard() {
    constexpr int c_closeWizard = 3000;
    MSG key{::GetFocus(), WM_KEYDOWN, '6'};
    AfxPreTranslateMessage(&key);
    const HWND wizard = ::GetAncestor(::GetFocus(), GA_ROOT);
    const bool isOpen = hand::FindChild(wizard, c_closeWizard) != nullptr;
    if (isOpen)
        ::ShowWindow(wizard, SW_HIDE);
    return isOpen;
}

TEST_F(Webpane, SitesOpenInTabsOfTheirOwn) {
    // Up to the limit a title stays whole; a longer one keeps its first eight characters and gets
    // three dots. The third title shows that characters count and not bytes.
    const std::pair<const char*, const char*> titles[] = {
        {"abcdefg", "abcdefg"}, {"abcdefghij", "abcdefgh..."}, {"一二三四五六七八九", "一二三四五六七八..."}};
    for (const auto& [title, text] : titles)
        EXPECT_EQ(TabTextOf(title), text);

    Panels panels;
    panels.window = frame;
    IModulePluginMgr::getInstance()->SetMainWnd(&panels);
    // The third command names a page that is open already. It must select that tab and not add
    // one, hence two tabs with the first selected.
    for (const char* page : {"one", "two", "one"})
        OnMenuMessage("Webpane.Web", ResolveAddress(page));
    EXPECT_TRUE(IsWindowVisible(panels.shown));
    const HWND tabs = hand::FindChild(panels.shown, 4000);
    EXPECT_EQ(::SendMessage(tabs, TCM_GETITEMCOUNT, 0, 0), 2);
    EXPECT_EQ(::SendMessage(tabs, TCM_GETCURSEL, 0, 0), 0);
    // The title comes with the page, later than the tab, so its text is waited for.
    EXPECT_TRUE(hand::WaitUntil(
        [&] {
            char text[40] = "";
            TCITEM item{.mask = TCIF_TEXT, .pszText = text, .cchTextMax = sizeof text};
            ::SendMessage(tabs, TCM_GETITEM, 1, LPARAM(&item));
            return text == std::string("two");
        },
        c_patience));
    panels.TakeNotes();
    hand::Click(hand::FindChild(panels.shown, navigation::ID_CLOSE));
    EXPECT_EQ(panels.TakeNotes(), "panel quote_site_browse 3; ") << "the page before comes back by itself";
    const std::pair<const char*, const char*> commands[] = {{"Webpane.Web", "quote_site_browse"},
                                                            {"Webpane.OpenEmbedBrowserDirect", "embed_browser"}};
    // Each window is destroyed from outside first, so the command has to make it again and load
    // the page.
    for (const auto& [command, panel] : commands) {
        ::DestroyWindow(panels.shown);
        OnMenuMessage(command, ResolveAddress(command));
        EXPECT_TRUE(IsWindowVisible(panels.shown)) << "it comes again";
        EXPECT_TRUE(WasAsked(command));
        panels.TakeNotes();
        ::SetFocus(frame);
        ::SendMessage(panels.shown, WM_LAYOUT_NOTIFY, NOTICE_FOCUS, 0);  // the page that lay over it is left
        // F6 goes on to the program as 117, while Escape leaves the panel, which shows as mode 3.
        for (const WPARAM typed : {VK_F6, VK_ESCAPE}) {
            MSG key{::GetFocus(), WM_KEYDOWN, typed};
            AfxPreTranslateMessage(&key);
        }
        EXPECT_EQ(panels.TakeNotes(), std::string("post 1008 keydown_value=117; panel ") + panel + " 3; ");
        ::SendMessage(panels.shown, WM_LAYOUT_NOTIFY, NOTICE_FOCUS, 0);
        EXPECT_TRUE(TypingOpensTheWizard());
    }
    ::DestroyWindow(panels.shown);
}

TEST_F(Webpane, AClosedTabLeavesTheSelectedPageOrTheNextOne) {
    Panels panels;
    panels.window = frame;
    IModulePluginMgr::getInstance()->SetMainWnd(&panels);
    constexpr const char* c_titles[] = {"one", "two", "three", "four"};
    for (const char* page : c_titles)
        OnMenuMessage("Webpane.Web", ResolveAddress(page));
    const HWND tabs = hand::FindChild(panels.shown, 4000);
    const auto hasTitle = [&](int tab) {
        char text[100] = "";
        TCITEM item{};
        item.mask = TCIF_TEXT;
        item.pszText = text;
        item.cchTextMax = sizeof text;
        ::SendMessage(tabs, TCM_GETITEM, tab, LPARAM(&item));
        return TabTextOf(c_titles[tab]) == text;
    };
    for (int tab = 0; tab < 4; ++tab)  // each title moves the tabs behind it
        ASSERT_TRUE(hand::WaitUntil([&] { return hasTitle(tab); }));
    // The place is asked for at each click, since closing a tab moves the ones behind it.
    const auto middleOf = [&](int tab) {
        CRect place;
        ::SendMessage(tabs, TCM_GETITEMRECT, tab, LPARAM(&place));
        return place.CenterPoint();
    };
    // Finds the visible page among the children by #32770, the window class of dialogs, and fails
    // if there are two.
    const auto shownPage = [&] {
        HWND page = nullptr;
        char kind[20] = "";
        for (HWND child = ::GetWindow(panels.shown, GW_CHILD); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
            if (IsWindowVisible(child) && ::GetClassName(child, kind, sizeof kind) && kind == std::string("#32770")) {
                EXPECT_FALSE(page) << "two pages at once";
                page = child;
            }
        }
        return page;
    };
    // The windows of the pages by their first place, which still names them after tabs have gone
    // and the numbers have moved.
    std::vector<HWND> pages;
    for (int tab = 0; tab < 4; ++tab) {
        hand::Click(tabs, middleOf(tab));
        pages.push_back(shownPage());
    }
    const auto chooseClose = [] {
        for (const int key : {VK_DOWN, VK_DOWN, VK_DOWN, VK_RETURN})  // back and forward stand above
            hand::Key(key);
    };
    // Closing one leaves the selected three shown. Of two, three and four, the selected three is
    // closed and four follows. Of two and four, the selected four is closed with none behind it,
    // and two is shown.
    const struct {
        int selected, closed, shown;
    } cases[] = {{2, 0, 2}, {1, 1, 3}, {1, 1, 1}};  // tabs; a page by its first place
    for (const auto& [selected, closed, shown] : cases) {
        hand::Click(tabs, middleOf(selected));
        // Arranged before the right click, because the menu holds that call until something is
        // chosen.
        hand::Meanwhile(chooseClose);
        hand::Click(tabs, middleOf(closed), MK_RBUTTON);
        hand::Settle();
        EXPECT_EQ(shownPage(), pages[shown]);
    }
    const auto tabsLeft = [&] { return ::SendMessage(tabs, TCM_GETITEMCOUNT, 0, 0); };
    EXPECT_EQ(tabsLeft(), 1);
    OnMenuMessage("Webpane.Web", ResolveAddress("closes"));
    EXPECT_EQ(tabsLeft(), 2);
    // A field outside the panel that has the focus while the page closes its tab, which must not
    // take the focus away.
    const HWND list =
        CreateWindowEx(0, "EDIT", "", WS_CHILD | WS_VISIBLE, 0, 0, 9, 9, frame, nullptr, nullptr, nullptr);
    SetFocus(list);
    EXPECT_TRUE(hand::WaitUntil([&] { return tabsLeft() == 1; }, c_patience)) << "by its page";
    EXPECT_EQ(GetFocus(), list) << "the user was elsewhere";
    EXPECT_EQ(shownPage(), pages[1]);
    OnMenuMessage("Webpane.Web", ResolveAddress("last"));
    // The menu stands open over the tab of last when the page before it goes. That moves last from
    // place 1 to 0, and the choice still has to close it, which leaves no tab.
    hand::Meanwhile([&] {
        ::SendMessage(panels.shown, CHtmlDialogChild::WM_MAY_CLOSE, 0, reinterpret_cast<LPARAM>(pages[1]));
        chooseClose();
    });
    hand::Click(tabs, middleOf(1), MK_RBUTTON);
    hand::Settle();
    EXPECT_EQ(tabsLeft(), 0) << "the page before has closed its own under the menu";
    ::DestroyWindow(panels.shown);
}

TEST_F(Webpane, ACodeIsTypedOverTheAssistant) {
    Panels panels;
    panels.window = frame;
    // ShowPanel knows no panel for the assistant, so it is put into the frame directly. The notice
    // then has to bring the focus into it, or the typed digit would go elsewhere.
    const HWND assistant = panels.Put("WndValtriTool");
    ::SendMessage(assistant, WM_LAYOUT_NOTIFY, NOTICE_FOCUS, 0);
    EXPECT_TRUE(TypingOpensTheWizard());
    ::DestroyWindow(assistant);
}

}  // namespace
