/*
 * Runs real browser pages inside a native test window, against a small web server whose answers
 * depend on the path. What a page reports is gathered in one Heard object, and tests wait until
 * the expected report, pixel or box is there, because the display works on a thread of its own.
 * Boxes and widgets are looked at on that thread through AskEmbedded. Tests of repeated requests
 * step the timers instead of waiting for minutes. The browser's folder is shared by the whole
 * suite, and a test that wants a separate one sets s_account before it creates its page.
 */
#include <QApplication>
#include <QCheckBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QMenu>
#include <QMouseEvent>
#include <QTimer>
#include <QTreeView>
#include <QWindow>

#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <set>

#include <gmock/gmock.h>

#include "outside/sharedon/tests/StandIn.h"
#include "platform/display/Application.h"
#include "platform/display/ComputersTime.h"
#include "platform/system/Clock.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/user/Embed.h"
#include "platform/user/tests/TestWindow.h"
#include "platform/web/WebPage.h"

namespace {

// Keeps the latest of each report. The flags are never lowered here, so a test that waits for a
// second report of a kind must reset its flag first.
struct Heard : web::PageEvents {
    CString title, address;
    bool loaded = false, failed = false, mayClose = false;
    web::Values arguments;
    CString error;
    bool canGoBack = false;
    int status = 0, calls = 0;

    void OnLoaded() override { loaded = true; }
    void OnLoadFailed(const CString&, int code) override { failed = true, status = code; }
    void OnHistoryChanged(bool back, bool) override { canGoBack = back; }
    void OnScriptError(const CString& message, int) override { error = message; }
    void OnTitleChanged(const CString& text) override { title = text; }
    void OnAddressChanged(const CString& text) override { address = text; }
    void OnMayClose() override { mayClose = true; }
    web::Value OnCall(const CString& function, const web::Values& values) override {
        arguments = values;
        ++calls;
        // A list with text and a number, so both kinds can be checked on the way back: a call of
        // external.Ask gets "external.Ask答" and 2.
        return web::Values{function + "答", 2};
    }
};

// Members end in reverse order, so the page goes first, while the events, the window and the
// server that it uses are still there.
class WebPage : public testing::Test {
protected:
    static void SetUpTestSuite() {
        s_kept = new TemporaryInstallation;
        std::atexit([] { delete s_kept; });                        // the browser writes until the display has ended
        files::Write(KeptFolder() + "/Favicons", "token=secret");  // left by an earlier version
        // The browser takes these flags when it starts, so they are set before the first page. The
        // rule gives the local server a second host name, which lets tests load a page of another
        // host.
        setenv("QTWEBENGINE_CHROMIUM_FLAGS", "--host-resolver-rules=\"MAP own.example 127.0.0.1\"", 1);
        setenv("XDG_CONFIG_HOME", s_kept->Folder().c_str(), 1);  // where file boxes remember their last folder
        // The folder is worked out anew each time it is asked for, so a changed s_account takes
        // effect for a page that is created afterwards.
        web::SetBrowserSettings({.folder = [] { return CString(KeptFolder() + s_account); }});
    }
    static std::string KeptFolder() { return s_kept->Folder() + "/browser"; }
    // Searches the raw bytes of the files, so it finds text that is stored as it stands.
    static bool IsKept(const std::string& text) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(KeptFolder())) {
            std::string content;
            if (file.is_regular_file() && files::Read(file.path().string(), content) &&
                content.find(text) != content.npos)
                return true;
        }
        return false;
    }

    bool Open(const char* path) {
        // Lowered before the load, or the report of an earlier page would end the wait at once.
        heard.loaded = false;
        page->Load(server.Address(path).c_str());
        return hand::WaitUntil([&] { return heard.loaded; }, 60000);
    }
    // Turns the answer, which arrives later, into a result. Many scripts end in 0 so that this is
    // their result and not whatever the last expression gives.
    web::Value Run(const char* script) {
        web::Value result;
        bool done = false;
        page->RunScript(script, [&](const web::Value& value) {
            result = value;
            done = true;
        });
        EXPECT_TRUE(hand::WaitUntil([&] { return done; })) << script;
        return result;
    }

    // The box that a page shows. False: there is none.
    bool WithBox(const std::function<void(QDialog&)>& act) {
        // Acts on the first visible dialog among the top-level windows and on no second one, even
        // if several are open. The lambda runs on the display thread and writes to this local,
        // which is read after AskEmbedded has returned.
        bool found = false;
        AskEmbedded(page->Window(), [&](void* widget) {
            for (QWidget* window : QApplication::topLevelWidgets()) {
                auto* box = qobject_cast<QDialog*>(window);
                if (!found && box && box->isVisible())
                    found = true, act(*box);
            }
            if (found)  // as desktops do when a box has gone
                static_cast<QWidget*>(widget)->activateWindow();
        });
        return found;
    }

    static void EndProcess(const web::Page& page) {
        CallEmbedded(page.Window(), [](void* widget) {
            for (const QObject* part : static_cast<QWidget*>(widget)->findChildren<QObject*>()) {
                // An object without this property gives 0. The test for a positive number matters,
                // since kill with 0 would signal the test's own process group.
                if (const int process = part->property("renderProcessPid").toInt(); process > 0)
                    kill(process, SIGKILL);
            }
        });
    }

    bool SavesPrint(int milliseconds = 20000) {  // in the installation, under the name that is proposed
        const auto save = [](QDialog& box) {
            static_cast<QFileDialog&>(box).setDirectory(QString::fromStdString(paths::InstallationFolder()));
            QMetaObject::invokeMethod(&box, "accept");
        };
        // Tried again until a box is there; false means that none came in the given time, which
        // some tests expect.
        return hand::WaitUntil([&] { return WithBox(save); }, milliseconds);
    }

    // Shared by the tests and the server's answers, hence atomic. A test that lets a picture
    // request wait has to set hasPicture and notify, or that answer stays blocked.
    std::atomic<bool> hasPicture = false, isPictureAsked = false, hasSentIcon = false, isLate = true;
    std::atomic<int> lateAsked = 0;
    StandInWebServer server{[this](const WebRequest& request) {
        hasSentIcon = hasSentIcon || request.path == "/icon";
        // The count is raised before isLate is looked at, so requests are counted also once the
        // page may come. It then falls through to the blue page at the end.
        if (request.path == "/late" && ++lateAsked && isLate)
            return StandInWebServer::Answer{.hangs = true};
        if (request.path == "/first")
            cookies = request.headers.contains("cookie") ? request.headers.at("cookie") : "";
        // The same address works first and fails later: /slow is a page until hasPicture is set
        // and gives 404 from then on, so a reload of it fails.
        if (request.path == "/gone" || (request.path == "/slow" && hasPicture))
            return StandInWebServer::Answer{"", "404 Not Found"};
        // The title arrives at once, but the picture keeps the page from being fully loaded. The
        // time in the picture's name makes it a new address, which no cache can answer.
        if (request.path == "/slow")
            return StandInWebServer::Answer{
                "<title>slow</title><script>new Image().src = 'picture' + Date.now()</script>",
                "200 OK\r\nContent-Type: text/html"};
        // What is to be seen stands in the frame, while the outer page has nothing but a picture
        // that is held back.
        if (request.path == "/framed")
            return StandInWebServer::Answer{"<iframe src=/first style='position:fixed;width:100%;height:100%'></iframe>"
                                            "<script>new Image().src = 'picture' + Date.now()</script>",
                                            "200 OK\r\nContent-Type: text/html"};
        // Blocks until hasPicture is set and then falls through. Loaded as a page of its own,
        // /picture therefore ends up as the blue one with the title 一.
        if (request.path.starts_with("/picture")) {
            isPictureAsked = true;
            hasPicture.wait(false);
        }
        if (request.path == "/download")
            return StandInWebServer::Answer{"content",
                                            "200 OK\r\nContent-Disposition: attachment; filename=report.txt"};
        // The number after the question mark becomes the title and the argument of Tell, and the
        // link that fills the page opens the next number in a new window. A call thus shows which
        // window made it.
        if (request.path.starts_with("/opener"))
            return StandInWebServer::Answer{
                "<title>?</title><a target=_blank style='position:fixed;inset:0'>next</a><script>"
                "const number = Number(location.search.slice(1)); document.title = '?' + number; Tell(number);"
                "document.querySelector('a').href = '?' + (number + 1);</script>",
                "200 OK\r\nContent-Type: text/html"};
        if (request.path == "/asks")
            return StandInWebServer::Answer{"<script>confirm('?')</script>", "200 OK\r\nContent-Type: text/html"};
        // The first chunk announces five bytes and brings "start"; the question mark after it is
        // no chunk size, so the transfer breaks off in the middle.
        if (request.path == "/broken")
            return StandInWebServer::Answer{"5\r\nstart\r\n?\r\n",
                                            "200 OK\r\nContent-Disposition: attachment; filename=report.txt"
                                            "\r\nTransfer-Encoding: chunked"};
        // Tries both ways to the program: the bare prompt that carries a call, and the function
        // itself, whose type it tells to the page around it.
        if (request.path == "/frame")
            return StandInWebServer::Answer{
                "<script>prompt('velmora:call', '[1, \"Tell\"]'); parent.postMessage(typeof Tell, '*')</script>",
                "200 OK\r\nContent-Type: text/html"};
        // /second has no background of its own. Other paths get a blue page, easy to tell by a
        // pixel, whose script notes in "early" whether the program's function was there when it
        // ran.
        return StandInWebServer::Answer{
            request.path == "/second"
                ? "<title>two</title>"
                : u8"<meta charset=utf-8><link rel=icon href=/icon><title>一</title><body style='background:#00f'>"
                  "<input id=field autofocus><script>early = typeof external.Ask;</script>",
            "200 OK\r\nContent-Type: text/html"};
    }};
    static inline TemporaryInstallation* s_kept;
    static inline std::string s_account;  // a folder of his in the kept one; empty: none
    std::string cookies;
    // The window is 600 by 400. The page starts 50 lines below its top, so the point (300, 200)
    // that the tests look at lies inside the page.
    TestWindow top{WS_POPUP | WS_VISIBLE, {100, 100, 700, 500}};
    Heard heard;
    web::PageSettings settings{.functions = {"Tell", "external.Ask"}, .script = "mine = 7;"};
    std::unique_ptr<web::Page> page = web::Page::Create(top, {0, 50, 600, 400}, heard, settings);
};

}  // namespace

TEST_F(WebPage, LoadsAndGoesBack) {
    ASSERT_TRUE(page);
    // Set before the first load, so that the cookie already goes out with that request.
    page->SetCookie(server.Address("/").c_str(), {.name = "gray", .value = "1", .domain = "127.0.0.1"});
    ASSERT_TRUE(Open("/first"));
    EXPECT_EQ(cookies, "gray=1");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "一"; }));
    EXPECT_EQ(heard.address, server.Address("/first").c_str());
    ASSERT_TRUE(Open("/second"));
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "two"; }));
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.canGoBack; }));
    page->Back();
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "一"; }));
    EXPECT_EQ(page->Address(), server.Address("/first").c_str());

    // A page that failed also has its place in the history. Back from /second must name it as the
    // address asked for, because Refresh goes by that address.
    const CString failed = server.Address("/gone").c_str();
    page->Load(failed);
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; }, 20000));
    ASSERT_TRUE(Open("/second"));
    page->Back();
    EXPECT_TRUE(hand::WaitUntil([&] { return page->AskedAddress() == failed; })) << "it would refresh the other one";
}

// A new part after the # changes the address without loading a document. The page that was covered
// when another address was asked for must be uncovered all the same.
TEST_F(WebPage, IsSeenWhenOnlyThePlaceInItChanges) {
    ASSERT_TRUE(Open("/first"));
    const auto isSeenAt = [&](const char* place) {
        page->Load(server.Address(std::string("/first") + place).c_str());
        return hand::WaitUntil([&] { return heard.address.Find(place) > 0; }) &&
               hand::WaitUntil([&] { return hand::PixelAt(top, {300, 200}) == RGB(0, 0, 255); });
    };
    EXPECT_TRUE(isSeenAt("#/news"));
    // /second is asked for and given up at once for another place in the page that is still there.
    page->Load(server.Address("/second").c_str());
    EXPECT_TRUE(isSeenAt("#/company")) << "another page was given up";
}

TEST_F(WebPage, IsNewAfterARefreshAlsoAtAPlaceInIt) {
    ASSERT_TRUE(Open("/first"));
    for (const char* path : {"/first", "/first#/company"}) {
        const CString address = server.Address(path).c_str();
        page->Load(address);
        ASSERT_TRUE(hand::WaitUntil([&] { return page->Address() == address && !page->IsMissing(); }));
        // A global variable lives as long as its document. Once it is undefined the page has
        // really been loaded anew, which an address with a # would not bring about by itself.
        Run("isOld = true");
        page->Refresh();
        EXPECT_TRUE(hand::WaitUntil([&] { return Run("typeof isOld").Text() == "undefined"; })) << path;
        EXPECT_TRUE(hand::WaitUntil([&] { return !page->IsMissing(); })) << path;
    }
}

// Its one request was lost, or the server is slow: who asks again at each second must not keep it away.
TEST_F(WebPage, ThatDoesNotComeIsAskedForAgainButNeverWithoutPause) {
    ASSERT_TRUE(Open("/first"));
    page->Load(server.Address("/late").c_str());
    ASSERT_TRUE(hand::WaitUntil([&] { return lateAsked == 1; }));
    // Sixty refreshes, one a second. The pauses of 2, 4 and then 8 seconds alone would put the
    // requests at 0, 2, 6, 14, 22, 30, 38, 46 and 54 seconds, nine in all, so fewer than 11 are
    // expected.
    for (int second = 0; second < 60; ++second) {
        hand::StepTimers(1000);
        page->Refresh();
        hand::Settle();
    }
    EXPECT_TRUE(hand::WaitUntil([&] { return lateAsked > 1; }));
    EXPECT_LT(lateAsked, 11);
    // While the new page is missing, the address is still that of the old one; what Refresh would
    // ask for is the new one.
    EXPECT_EQ(page->Address(), server.Address("/first").c_str());
    EXPECT_EQ(page->AskedAddress(), server.Address("/late").c_str());
    isLate = false;
    // Eight minutes are more than the longest wait of four, so a request made without the user
    // falls within them.
    hand::StepTimers(8 * 60000);
    EXPECT_TRUE(hand::WaitUntil([&] { return !page->IsMissing(); })) << "by itself";
    EXPECT_EQ(page->Address(), server.Address("/late").c_str());
    hand::ReleaseTimers();
}

TEST_F(WebPage, ThatTheUserRefreshesInThePauseIsAskedForOnceWhenThatEnds) {
    ASSERT_TRUE(Open("/first"));
    // Steps the timers and then gives a third request 300 milliseconds to show up. The count that
    // it returns is compared with what the pause allows.
    const auto askedAfter = [&](int milliseconds) {
        hand::StepTimers(milliseconds);
        hand::WaitUntil([&] { return lateAsked > 2; }, 300);
        return lateAsked.load();
    };
    hand::StepTimers(0);
    page->Load(server.Address("/late").c_str());
    ASSERT_TRUE(hand::WaitUntil([&] { return lateAsked == 1; }));
    // Both fall into the first pause of 2 seconds and are noted as a single wish.
    page->Refresh();
    page->Refresh();
    // After 1.5 seconds the pause still holds; another second brings the sum to 2.5, and the noted
    // request is made.
    EXPECT_EQ(askedAfter(1500), 1);
    hand::StepTimers(1000);
    EXPECT_TRUE(hand::WaitUntil([&] { return lateAsked == 2; }));
    // Nine seconds are longer than the second pause of 4 but shorter than the wait of 30. The wish
    // was used up, so nothing more is asked for.
    EXPECT_EQ(askedAfter(9000), 2);

    page->Refresh();
    ASSERT_TRUE(hand::WaitUntil([&] { return lateAsked == 3; }));
    // This wish is noted in the pause of the third request. Loading another page must clear it, or
    // /late would be asked for again when that pause ends.
    page->Refresh();
    ASSERT_TRUE(Open("/second"));
    hand::StepTimers(9000);
    EXPECT_FALSE(hand::WaitUntil([&] { return lateAsked > 3; }, 300)) << "the user has left it";
    EXPECT_EQ(page->Address(), server.Address("/second").c_str());
    hand::ReleaseTimers();
}

TEST_F(WebPage, ThatIsTheFirstAndDoesNotComeIsAskedForAgainAfterHalfAMinute) {
    hand::StepTimers(0);
    page->Load(server.Address("/late").c_str());
    ASSERT_TRUE(hand::WaitUntil([&] { return lateAsked == 1; }));
    Run("0");  // now the browser names the address as if it were here
    // One second short of the first wait of 30: a repeated request would already have cut off the
    // one that is under way.
    hand::StepTimers(29000);
    EXPECT_FALSE(hand::WaitUntil([&] { return lateAsked > 1; }, 1000)) << "the answer that was under way is lost";
    EXPECT_TRUE(page->IsMissing());
    isLate = false;
    // Now 31 seconds have passed, so the page is asked for again, and this time the server
    // answers.
    hand::StepTimers(2000);
    EXPECT_TRUE(hand::WaitUntil([&] { return !page->IsMissing(); }));
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::PixelAt(top, {300, 200}) == RGB(0, 0, 255); }));
    hand::ReleaseTimers();
}

TEST_F(WebPage, IsNotSeenAnyMoreOnceAnotherOneIsAskedFor) {
    settings.background = RGB(0, 0, 0);
    // The new page is created before the assignment ends the old one, so for a moment both stand
    // in the window and report to the same Heard.
    page = web::Page::Create(top, {0, 50, 600, 400}, heard, settings);
    ASSERT_TRUE(Open("/first"));
    const auto isSeen = [&](COLORREF color) { return hand::PixelAt(top, {300, 200}) == color; };
    ASSERT_TRUE(hand::WaitUntil([&] { return isSeen(RGB(0, 0, 255)); }));
    page->Load(server.Address("/second").c_str());
    // The old page is blue, the cover black and the next page white. The cover must come before
    // the next page does.
    ASSERT_TRUE(hand::WaitUntil([&] { return isSeen(RGB(0, 0, 0)); }));
    bool isBack = false;
    // Looks at the pixel until it is white and notes if blue has come back in between, as it would
    // if the cover were lifted too early.
    EXPECT_TRUE(hand::WaitUntil([&] {
        isBack |= isSeen(RGB(0, 0, 255));
        return isSeen(RGB(255, 255, 255));
    }));
    EXPECT_FALSE(isBack);
}

// The outer page never finishes loading, as its picture is held back. It must be uncovered
// nonetheless and count as here, judged by what its frame paints.
TEST_F(WebPage, WhoseContentStandsInAFrameIsSeenThoughAPictureNeverComes) {
    settings.background = RGB(0, 0, 0);
    page = web::Page::Create(top, {0, 50, 600, 400}, heard, settings);
    page->Load(server.Address("/framed").c_str());
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::PixelAt(top, {300, 200}) == RGB(0, 0, 255); }));
    EXPECT_FALSE(page->IsMissing());
    // Lets the server's blocked answer go before the fixture ends.
    hasPicture = true;
    hasPicture.notify_all();
}

TEST_F(WebPage, IsCopiedFromIntoAFieldThatWasCopiedFromBefore) {
    const HWND field = CreateWindowEx(0, "EDIT", "old", WS_CHILD | WS_VISIBLE, 0, 0, 300, 30, top, nullptr, nullptr,
                                      nullptr);
    // Each letter is pressed together with Ctrl: A selects, C copies and V pastes.
    const auto press = [](std::string_view keys) {
        for (const char key : keys)
            hand::Key(key, MK_CONTROL);
    };
    // The native field has copied first, so the page's later copy has to take the place of what
    // the program itself had put on the clipboard.
    SetFocus(field);
    press("AC");
    ASSERT_TRUE(Open("/first"));
    Run("field.value = '快讯'; field.focus(); field.select()");
    SetFocus(page->Window());
    // Copies again at each try, because the page may not have taken the keys yet. Ctrl+A before
    // the paste replaces what the last try left in the field.
    const auto pasted = [&] {
        SetFocus(page->Window());
        press("C");
        SetFocus(field);
        press("AV");
        char text[20] = {};
        GetWindowText(field, text, sizeof text);
        return CString(text);
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return pasted() == "快讯"; }, 5000)) << pasted();
}

TEST_F(WebPage, KeepsItsCookiesAndStorageForItsFolderOnly) {
    // The first folder is used again in the third round. The second must find nothing of the
    // first, and the third must find what the first round left there.
    const std::pair<const char*, const char*> accounts[] = {{"/one", ""}, {"/two", ""}, {"/one", "chat=one"}};
    for (const auto& [account, found] : accounts) {
        s_account = account;
        page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
        ASSERT_TRUE(Open("/first"));
        EXPECT_EQ(cookies, found) << account;
        EXPECT_EQ(Run("localStorage.chat || ''").Text(), found) << account;
        // In a chained assignment both targets get the right-hand text, so for "/one" the cookie
        // and the storage both hold "chat=one". The 1 added to the account skips its slash.
        Run((std::string("localStorage.chat = document.cookie = 'chat=") + (account + 1) + "'; 0").c_str());
    }
    // The account is static, so it would carry over into the tests that follow.
    s_account = "";
}

TEST_F(WebPage, LeavesAllThatItStoredOnTheDiskWhenTheBrowserEnds) {
    s_account = "/ended";
    page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    ASSERT_TRUE(Open("/first"));
    // With an age the cookie is meant to outlast the session; one without it would not have to be
    // on the disk.
    Run("document.cookie = 'lateCookie=1; max-age=9999'; localStorage.lateValue = 2");
    page.reset();
    // Ending the browser has to write out what is still in memory, since the files are read right
    // after it.
    web::EndBrowser();
    EXPECT_TRUE(IsKept("lateCookie"));
    EXPECT_TRUE(IsKept("lateValue"));
    s_account = "";
}

TEST_F(WebPage, IsPrintedAtItsPlaceAndInThePapersScale) {
    ASSERT_TRUE(Open("/first"));
    const HDC paper = CreateCompatibleDC(nullptr);
    const HBITMAP sheet = CreateBitmap(1200, 800, 1, 32, nullptr);
    SelectObject(paper, sheet);
    // A logical size of 600 by 400 is laid on 1200 by 800 pixels, so everything is drawn at twice
    // its size. GetPixel takes logical places too: (590, 390) is the pixel (1180, 780).
    SetMapMode(paper, MM_ANISOTROPIC);
    SetWindowExtEx(paper, 600, 400, nullptr);
    SetViewportExtEx(paper, 1200, 800, nullptr);
    const auto isBlue = [&](int x, int y) { return GetPixel(paper, x, y) == RGB(0, 0, 255); };
    const auto print = [&] { return PrintWindow(top, paper, 0) && isBlue(590, 390); };
    EXPECT_TRUE(hand::WaitUntil(print));  // it paints a while after it has loaded
    EXPECT_TRUE(isBlue(300, 52) && !isBlue(300, 47));
    // The context goes first, because a bitmap cannot be deleted while it is selected into one.
    DeleteDC(paper);
    DeleteObject(sheet);
}

TEST_F(WebPage, ThatSetsNoBackgroundIsWhiteAlsoInAPicture) {
    settings.background = RGB(0, 0, 0);
    page = web::Page::Create(top, {0, 50, 600, 400}, heard, settings);
    // Until a page comes the window shows the colour from the settings; a page that names no
    // background must then be white and not let that colour through.
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::PixelAt(top, {300, 200}) == RGB(0, 0, 0); }));
    ASSERT_TRUE(Open("/second"));
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::PixelAt(top, {300, 200}) == RGB(255, 255, 255); }));
}

TEST_F(WebPage, HasPlainLettersWhereItsFontIsMissing) {
    ASSERT_TRUE(Open("/first"));
    // Text widths tell the fonts apart: a missing font that falls back has to measure the same as
    // the font expected in its place. The canvas checks fonts that are named, the span below also
    // text that names none.
    Run("pen = document.createElement('canvas').getContext('2d'); 0");
    const auto widthIn = [&](const std::string& font) {
        return Run(("pen.font = '90px " + font + "'; String(pen.measureText('Velmora 0.17').width)").c_str()).Text();
    };
    EXPECT_EQ(widthIn("Missing, sans-serif"), widthIn("Noto Sans CJK SC"));
    const auto widthWith = [&](const std::string& style) {
        return Run(("document.body.innerHTML = \"<span style='font-size:90px;" + style +
                    "'>Velmora</span>\"; document.querySelector('span').offsetWidth")
                       .c_str())
            .Int();
    };
    EXPECT_EQ(widthWith(""), widthWith("font-family:Noto Sans CJK SC")) << "named none";
}

TEST_F(WebPage, ScriptsAndProgramCallEachOther) {
    ASSERT_TRUE(Open("/first"));
    // The text passes through GBK and Unicode in both directions.
    EXPECT_EQ(Run("'成' + (1 + 1)").Text(), "成2");
    // "early" was noted by the page's own script and "mine" is set by the script from the
    // settings, so "function" and 7 show that both were in place before it.
    EXPECT_EQ(Run("early + mine").Text(), "function7");  // there before the page's own scripts
    // One argument of each kind. The call gives a promise, and its answer is kept in a global
    // variable for the check below.
    Run("external.Ask('600519', 5, true, ['深']).then(list => answer = list); 0");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.arguments.size() == 4; }));
    EXPECT_EQ(heard.arguments[0].Text(), "600519");
    EXPECT_EQ(heard.arguments[1].Int(), 5);
    // true arrives as a flag, which reads as 1.
    EXPECT_EQ(heard.arguments[2].Int(), 1);
    EXPECT_EQ(std::get<web::Values>(heard.arguments[3])[0].Text(), "深");
    // The answer is the list from OnCall: the function's name with 答, joined with the 2.
    EXPECT_EQ(Run("answer[0] + answer[1]").Text(), "external.Ask答2");
    Run("window.close()");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.mayClose; }));
}

TEST_F(WebPage, HasTheMarketsTimeOnEveryMachine) {
    ASSERT_TRUE(Open("/first"));
    // Moment 0 is midnight in UTC, which is eight o'clock in China.
    EXPECT_EQ(Run("new Date(0).getHours()").Int(), 8);
}

TEST_F(WebPage, TakesInputAndReturnsUnusedKeys) {
    ASSERT_TRUE(Open("/first"));
    const unsigned before = display::LastInputTime();
    hand::Click(page->Window(), {20, 20});
    // A click in the page must count as input for the program too, and it gives the focus to the
    // page's native window.
    EXPECT_NE(display::LastInputTime(), before);
    EXPECT_EQ(GetFocus(), page->Window());
    Run("field.focus()");
    const auto typed = [&] { return Run("field.value").Text(); };
    // A new page drops what comes before its first picture.
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::Type("a"), !typed().IsEmpty(); }));
    Run("field.value = ''");
    hand::Type("b中1");
    EXPECT_TRUE(hand::WaitUntil([&] { return typed() == "b中1"; })) << typed();
    top.log.clear();
    hand::Key(VK_F5);
    EXPECT_TRUE(hand::WaitUntil([&] { return !top.Parameters(WM_KEYDOWN).empty(); }));
    // Exactly one key message may reach the window around the page; passed on twice, F5 would act
    // twice.
    EXPECT_EQ(top.Parameters(WM_KEYDOWN), std::vector<WPARAM>{VK_F5});
    top.log.clear();
    // The field already holds three characters, so with a limit of one it takes no more. The page
    // must still see the keys, and its handler writes them down.
    Run("pressed = ''; onkeydown = event => pressed += event.key; field.maxLength = 1");
    hand::Type("8");  // it is full
    hand::Key(VK_ESCAPE);
    EXPECT_TRUE(hand::WaitUntil([&] { return Run("pressed").Text() == "8Escape"; }));
    Run("field.blur()");
    // The browser learns a little later that the field is left.
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::Type("6"), !top.Parameters(WM_KEYDOWN).empty(); }));
    // The log was cleared before the 8 and Escape. That the first key in it is the 6 shows that
    // neither of those came back to the program.
    EXPECT_EQ(top.Parameters(WM_KEYDOWN).at(0), '6') << "a text field keeps its keys";
}

TEST_F(WebPage, SavesADownloadWhereTheUserSays) {
    TemporaryInstallation folder;
    const std::string file = folder.Folder() + "/report.txt";
    ASSERT_TRUE(Open("/first"));  // an unseen page asks nothing
    page->Load(server.Address("/download").c_str());
    const auto answer = [&] {
        bool found = false;
        AskEmbedded(page->Window(), [&](void*) {
            for (QWidget* window : QApplication::topLevelWidgets()) {
                auto* dialog = qobject_cast<QFileDialog*>(window);
                if (!dialog || !dialog->isVisible())
                    continue;
                // The proposed name comes from the header of the answer. It is noted before the
                // test chooses a place of its own.
                found = dialog->selectedFiles().value(0).endsWith("report.txt");
                dialog->selectFile(QString::fromStdString(file));
                // Queued, so the dialog is accepted after this look at the windows has ended and
                // not in the middle of it.
                QMetaObject::invokeMethod(dialog, "accept", Qt::QueuedConnection);
            }
        });
        return found;
    };
    EXPECT_TRUE(hand::WaitUntil(answer));
    EXPECT_TRUE(hand::WaitUntil([&] { return files::Read(file) == "content"; }));
}

TEST_F(WebPage, AsksForEachFileThatADownloadWouldReplace) {
    TemporaryInstallation folder;
    files::Write("a.txt", "old");
    files::Write("b.txt", "old");
    ASSERT_TRUE(Open("/first"));  // an unseen page asks nothing
    page->Load(server.Address("/download").c_str());
    std::string asked;
    const auto answer = [&](QDialog& box) {
        const auto choose = [&](const char* name) {
            auto* field = box.findChild<QLineEdit*>();
            // Without its signals the field takes the text without offering completions, and with
            // nothing selected in the list the text alone names the file.
            const QSignalBlocker noCompletion(field);
            box.findChild<QListView*>()->clearSelection();
            field->setText(QString::fromStdString(folder.Folder() + name));
        };
        const auto agree = [&] {
            for (auto* question : box.findChildren<QDialog*>()) {
                if (!question->isVisible())
                    continue;
                asked += question->findChild<QLabel*>()->text().contains("a.txt") ? "a" : "b";
                return question->accept();
            }
        };
        // Accepting a.txt opens a question whether it may be replaced. While that is open the name
        // changes to b.txt, so the first yes was given for another file and a second question has
        // to follow.
        choose("/a.txt");
        QMetaObject::invokeMethod(&box, "accept");
        choose("/b.txt");  // the user thinks better of it
        agree();
        agree();
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(answer); }));
    // One question for each name, in this order. In the end b.txt has the new content and a.txt is
    // as it was.
    EXPECT_EQ(asked, "ab");
    EXPECT_TRUE(hand::WaitUntil([&] { return files::Read("b.txt") == "content"; }));
    EXPECT_EQ(files::Read("a.txt"), "old");
}

TEST_F(WebPage, AsksForAFileAmongOthersWithTheComputersOwnTime) {
    const TemporaryInstallation folder;
    files::Write("a.txt", "");
    const QString modified =
        QLocale::system().toString(display::ComputersTime(files::ModifiedSeconds("a.txt")), QLocale::ShortFormat);
    ASSERT_TRUE(Open("/first"));
    page->Load(server.Address("/download").c_str());
    QString shown;
    const auto look = [&](QDialog& box) {
        static_cast<QFileDialog&>(box).setDirectory(QString::fromStdString(folder.Folder()));
        const auto* list = box.findChild<QTreeView*>();
        // Column 3 of the file dialog's model is the time of the last change. The list fills a
        // while after the folder is set, so the look is repeated until the expected text is there.
        shown = list->model()->index(0, 3, list->rootIndex()).data().toString();
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(look) && shown == modified; })) << shown.toStdString();
}

TEST_F(WebPage, AsksOnceForADownloadThatFailsAndSaysSo) {
    TemporaryInstallation folder;
    // An ordinary file under this name, so no file can be made "inside" it: the second download
    // fails when it is written, the first one in the transfer.
    files::Write("wall", "no folder");
    ASSERT_TRUE(Open("/first"));
    const std::pair<const char*, std::string> cases[] = {{"/broken", folder.Folder() + "/report.txt"},
                                                         {"/download", folder.Folder() + "/wall/report.txt"}};
    for (const auto& [path, file] : cases) {
        page->Load(server.Address(path).c_str());
        int questions = 0;
        const auto answer = [&](QDialog& box) {
            if (auto* question = qobject_cast<QFileDialog*>(&box)) {
                // A file dialog counts 1 and the notice of the failure 100. The sum of 101 means
                // one of each; a second file dialog would make it 102.
                ++questions;
                question->selectFile(QString::fromStdString(file));
                QMetaObject::invokeMethod(question, "accept");
            } else if (box.findChild<QLabel*>()->text().contains("report.txt")) {
                questions += 100;
                box.accept();
            }
        };
        EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(answer) && questions > 100; }, 20000)) << path;
        EXPECT_EQ(questions, 101) << path;
        // After the notice nothing may be left open.
        EXPECT_FALSE(WithBox([](QDialog&) {})) << path;
    }
}

TEST_F(WebPage, ThatPrintsItselfBecomesAPdf) {
    const TemporaryInstallation folder;
    ASSERT_TRUE(Open("/first"));
    // The title becomes the file's name: the slash turns into a space and the part from the
    // question mark on is left out. The page also closes itself right after printing, which has to
    // wait until the file is saved.
    Run("document.title = '风险/揭示?token=1'; print(); close()");
    const auto answer = [&](QDialog& box) {
        auto& question = static_cast<QFileDialog&>(box);
        EXPECT_TRUE(question.selectedFiles().value(0).endsWith(u"/风险 揭示.pdf"));
        EXPECT_FALSE(heard.mayClose);
        question.setDirectory(QString::fromStdString(folder.Folder()));
        QMetaObject::invokeMethod(&question, "accept");
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(answer); }));
    EXPECT_TRUE(hand::WaitUntil([&] { return files::Read("风险 揭示.pdf").starts_with("%PDF"); }));
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.mayClose; }));
}

TEST_F(WebPage, ThatIsPrintedOnAFullDiskSaysSoAndLeavesTheOldFile) {
    const TemporaryInstallation folder;
    files::Write("bill.pdf", "old");
    ASSERT_TRUE(Open("/second"));
    Run("document.title = 'bill'; print(); 0");
    // Writing past the limit that is set below raises this signal, which would end the whole
    // process by default. Ignored, it leaves the write to fail with an error.
    signal(SIGXFSZ, SIG_IGN);
    QString told;
    const auto answer = [&](QDialog& box) {
        auto* question = qobject_cast<QFileDialog*>(&box);
        // The second box is the notice of the failure and no file dialog; its text is kept for the
        // check.
        if (!question)
            return told = box.findChild<QLabel*>()->text(), box.accept();
        question->setDirectory(QString::fromStdString(folder.Folder()));
        QMetaObject::invokeMethod(question, "accept");
        rlimit before;
        getrlimit(RLIMIT_FSIZE, &before);
        // 100 bytes are less than a PDF needs, so writing fails as it would on a full disk. The
        // hard limit stays as it was, or the soft one could not be raised again.
        const rlimit full{100, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        question->findChild<QDialog*>()->accept();  // it may be replaced
        // The limit holds for the whole process, the browser's own files included, so it is lifted
        // as soon as the file dialog has been accepted.
        setrlimit(RLIMIT_FSIZE, &before);
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(answer) && told.contains("bill.pdf"); }, 20000));
    EXPECT_EQ(files::Read("bill.pdf"), "old");
}

TEST_F(WebPage, ClosesItselfWhenTheUserHasReadWhatItTells) {
    ASSERT_TRUE(Open("/first"));
    Run("for (let i = 1; i < 50; ++i) alert(i); close()");
    QStringList told;
    const auto read = [&](QDialog& box) {
        // As long as a message is open, the close that the script asked for at its end must not
        // have been told.
        EXPECT_FALSE(heard.mayClose);
        told += box.findChild<QLabel*>()->text();
        box.accept();
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(read), heard.mayClose; }));
    // Of 49 messages 11 are shown, in their order; the others are dropped, and the page may close
    // after the last one shown.
    EXPECT_EQ(told.join(' '), "1 2 3 4 5 6 7 8 9 10 11") << "one after the other, though not without end";
}

TEST_F(WebPage, ClosesItselfOnlyWhenNoOtherProgramHasTheKeyboard) {
    ASSERT_TRUE(Open("/first"));
    // Brings the Qt side into the foreground or out of it. focusWindow is null when no window of
    // Qt's has the keyboard; a widget that is shown and destroyed at once takes the focus away.
    const auto become = [&](bool isInFront) {
        return hand::WaitUntil([&] {
            bool isReached = false;
            AskEmbedded(page->Window(), [&](void* widget) {
                isReached = !!QGuiApplication::focusWindow() == isInFront;
                if (!isReached)  // the user leaves from a window of Qt's
                    isInFront ? static_cast<QWidget*>(widget)->activateWindow() : QWidget().show();
            });
            return isReached;
        });
    };
    // The browser hears of it later than the script goes on.
    const auto close = [&] {
        // A timer serves as a flag: it runs until the signal of a requested close stops it. Being
        // a QObject with a stop slot, it can be connected by name.
        QTimer* unheard = nullptr;
        AskEmbedded(page->Window(), [&](void* widget) {
            unheard = new QTimer(static_cast<QWidget*>(widget));
            unheard->start(INT_MAX);
            for (const QObject* part : static_cast<QWidget*>(widget)->findChildren<QObject*>()) {
                if (part->inherits("QWebEnginePage"))
                    QObject::connect(part, SIGNAL(windowCloseRequested()), unheard, SLOT(stop()));
            }
        });
        Run("close()");
        return hand::WaitUntil([&] {
            bool isHeard = false;
            AskEmbedded(page->Window(), [&](void*) { isHeard = !unheard->isActive(); });
            return isHeard;
        });
    };
    ASSERT_TRUE(become(false) && close());
    // The close was heard but is held back while the keyboard is elsewhere, and it is told once
    // the focus has come back.
    EXPECT_FALSE(hand::WaitUntil([&] { return heard.mayClose; }, 300));
    ASSERT_TRUE(become(true));
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.mayClose; }));
    heard.mayClose = false;
    // The same wait once more, but now the program loads another page before the focus returns.
    // Loading ends the wait, so the new page is not closed for the old one.
    ASSERT_TRUE(become(false) && close());
    ASSERT_TRUE(Open("/second"));
    ASSERT_TRUE(become(true));
    EXPECT_FALSE(hand::WaitUntil([&] { return heard.mayClose; }, 300)) << "it was the page before";
}

TEST_F(WebPage, IsPrintedThoughItIsClosedStoppedOrLedElsewhereMeanwhile) {
    // Each way leaves the page while its PDF is being made; the number of paragraphs decides how
    // long that takes.
    const struct {
        const char* name;
        std::string paragraphs;
        std::function<void()> leave;
    } ways[] = {{"closed", "3000", [&] { page = web::Page::Create(top, {0, 50, 600, 400}, heard, settings); }},
                {"stopped", "3000", [&] { page->Stop(); }},
                {"left", "3000", [&] { EXPECT_TRUE(Open("/second")); }},
                // It takes longer than a page may take to answer, and another host's page has a process of its own.
                {"long", "20000", [&] { page->Load(server.Address("/second", "own.example").c_str()); }}};
    for (const auto& [name, paragraphs, leave] : ways) {
        const TemporaryInstallation folder;
        ASSERT_TRUE(Open("/first"));
        // Each start of printing adds a "!" to the title. The first belongs to the page's own
        // print, the second to the making of the PDF, so "!!" tells that this has begun. The
        // proposed name has one "!".
        Run(("document.body.innerHTML = '<p>text</p>'.repeat(" + paragraphs +
             "); document.title = ''; onbeforeprint = () => document.title += '!'; print(); 0")
                .c_str());
        ASSERT_TRUE(hand::WaitUntil([&] { return heard.title == "!!"; }));  // the second time it is for the PDF
        leave();
        EXPECT_TRUE(SavesPrint(60000)) << name;
        EXPECT_TRUE(hand::WaitUntil([&] { return files::Read("!.pdf").starts_with("%PDF"); })) << name;
    }
}

TEST_F(WebPage, ThatLeadsItselfOnIsPrintedWhenTheNextHasCome) {
    const TemporaryInstallation folder;
    ASSERT_TRUE(Open("/first"));
    // The page asks to be printed and leads on to one that is held back by its picture. No file
    // dialog may come until that one has loaded.
    Run("setTimeout(() => { print(); location = '/slow'; }); 0");
    EXPECT_FALSE(SavesPrint(500));
    hasPicture = true;
    hasPicture.notify_all();
    EXPECT_TRUE(SavesPrint());
}

TEST_F(WebPage, InADialogIsPrintedByABoxAboveItThatOutlivesIt) {
    const QWindow* owner = nullptr;
    Qt::WindowFlags flags;
    // Read while the box is open: the window it belongs to, and whether it has to stay on top by
    // itself.
    const auto look = [&](QDialog& box) {
        owner = box.windowHandle()->transientParent();
        flags = box.windowHandle()->flags();
    };
    const QWindow* around = nullptr;
    {
        const TestWindow dialog{WS_POPUP | WS_VISIBLE, {150, 150, 600, 400}, top};
        page = web::Page::Create(dialog, {0, 0, 400, 200}, heard, settings);
        ASSERT_TRUE(Open("/first"));
        Run("print(); 0");
        ASSERT_TRUE(hand::WaitUntil([&] { return WithBox(look); }));
        AskEmbedded(page->Window(),
                    [&](void* widget) { around = static_cast<QWidget*>(widget)->window()->windowHandle(); });
        // While the dialog is there, the box belongs to the window around the page and needs no
        // flag to stay above it.
        EXPECT_EQ(owner, around);
        EXPECT_FALSE(flags & Qt::WindowStaysOnTopHint);
        // Replacing the page here ends it before its window goes at the end of the block. The box
        // loses its owner, so from now on the flag has to keep it on top.
        page = web::Page::Create(top, {0, 50, 600, 400}, heard, settings);
    }
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(look) && flags & Qt::WindowStaysOnTopHint; }));
    EXPECT_TRUE(WithBox([](QDialog& box) { box.reject(); }));
}

TEST_F(WebPage, ThatPrintsOnAndOnUnseenHoldsNobody) {
    ASSERT_TRUE(Open("/first"));
    ShowWindow(page->Window(), SW_HIDE);
    const ULONGLONG start = GetTickCount64();
    // 190 prints in a row from a hidden page. The display then handles what has piled up, and all
    // of it together must take less than a second.
    Run("for (let i = 0; i < 190; ++i) print(); 0");
    AskEmbedded(page->Window(), [](void*) { QCoreApplication::processEvents(); });
    EXPECT_LT(GetTickCount64() - start, 1000u);
}

TEST_F(WebPage, CopiesOnlyWhenTheUserHasPressedSomething) {
    ASSERT_TRUE(Open("/first"));
    SetFocus(page->Window());
    // The copy at the end of the script runs without a click and must be refused, which sets the
    // title to "no". The one in the click handler may succeed and sets "done".
    Run("document.body.innerHTML = '<button style=\"position:fixed;inset:0\">复制</button>';"
        "copy = text => navigator.clipboard.writeText(text)"
        ".then(() => document.title = 'done', () => document.title = 'no');"
        "document.body.onclick = () => copy('600036'); copy('000001'); 0");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "no"; }));
    // A new page may drop clicks, so they are repeated until the copy has been made.
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::Click(page->Window(), {20, 20}), heard.title == "done"; }));
    const HWND field =
        CreateWindowEx(0, "EDIT", "", WS_CHILD | WS_VISIBLE, 0, 0, 300, 30, top, nullptr, nullptr, nullptr);
    SetFocus(field);
    hand::Key('V', MK_CONTROL);
    char text[20] = {};
    GetWindowText(field, text, sizeof text);
    // Pasting into a native field shows what the clipboard really holds: the number from the click
    // and not the refused one.
    EXPECT_STREQ(text, "600036");
}

TEST_F(WebPage, IsToldThatItMayNotNotifyTheUser) {
    ASSERT_TRUE(Open("/first"));
    // The title takes up the answer, so the script's own view of the permission can be read from
    // outside.
    Run("Notification.requestPermission().then(answer => document.title = answer); 0");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "denied"; }));
}

TEST_F(WebPage, SaysWhenTheServerIsAway) {
    // Nothing is expected to listen on port 1, so the connection fails at once without a server's
    // answer.
    page->Load("http://127.0.0.1:1/");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; }, 20000));
    EXPECT_TRUE(hand::WaitUntil([&] { return Run("document.body.innerText").Text().Find("重新加载") >= 0; }));
    // The notice is itself a document that the browser loads. Reported as loaded, it would look to
    // the program like the page it wanted.
    EXPECT_FALSE(heard.loaded) << "its notice is no page";
    EXPECT_EQ(Run("getComputedStyle(document.body).backgroundColor").Text(), "rgb(18, 18, 18)");
    page.reset();
    // The page's native window must go with its object.
    EXPECT_EQ(GetWindow(top, GW_CHILD), nullptr);
}

TEST_F(WebPage, TellsStatusAndScriptErrors) {
    ASSERT_TRUE(Open("/first"));
    // Thrown from a timer, the error is not that of the script that Run sends but an uncaught one
    // of the page, which is what OnScriptError is for.
    Run("setTimeout(() => { throw Error('broken'); }); 0");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.error.Find("broken") >= 0; }));
    page->Load(server.Address("/gone").c_str());
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; }, 20000));
    EXPECT_EQ(heard.status, 404);
}

TEST_F(WebPage, TellsThatItDidNotComeAlsoWhenTheOneBeforeIsJustDone) {
    // Both ways end in a 404: one asks for an address that is gone, the other reloads /slow, which
    // is gone as soon as hasPicture is set.
    const std::function<void()> ways[] = {[&] { page->Load(server.Address("/gone").c_str()); },
                                          [&] { page->Reload(); }};
    for (const auto& go : ways) {
        hasPicture = heard.failed = false;
        page->Load(server.Address("/slow").c_str());
        EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "slow"; }, 20000));
        // Holds the display thread for 300 milliseconds while the old page finishes loading, so
        // its report and the next request lie there together. The end of the old page must not be
        // taken for that of the new one.
        CallEmbedded(page->Window(), [&](void*) {  // the display learns that it is done only after the next step
            hasPicture = true;
            hasPicture.notify_all();
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
        });
        go();
        // Without the failure the program would go on believing that a page is there.
        EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; }));
        EXPECT_EQ(heard.status, 404);
    }
}

TEST_F(WebPage, OfAForeignHostOrOnAnOpenWayReachesNothing) {
    CString open = server.Address("/first").c_str();
    open.Replace("127.0.0.1", "own.example");
    settings.trustedHosts = {"own.example"};
    page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    // The first address has a host that is not in the list. The second has a listed host but comes
    // over plain http. Neither may see the functions or the script from the settings.
    for (const CString& address : {CString(server.Address("/first").c_str()), open}) {
        heard.loaded = false;
        page->Load(address);
        ASSERT_TRUE(hand::WaitUntil([&] { return heard.loaded; }, 20000)) << address;
        EXPECT_EQ(Run("typeof Tell + typeof mine").Text(), "undefinedundefined") << address;
        // Calls travel as a prompt with this text. Sent by hand, without the function, it must not
        // reach the program either.
        Run("prompt('velmora:call', '[1, \"Tell\"]'); 0");
        EXPECT_EQ(heard.calls, 0) << address;
    }
}

TEST_F(WebPage, HandsItsFunctionsToNoFrameOfAnotherHost) {
    // Both hosts are listed, so it is not the list that decides here but that the frame has
    // another host than the page around it.
    settings.trustedHosts = {"127.0.0.1", "own.example"};
    page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    ASSERT_TRUE(Open("/first"));
    EXPECT_EQ(Run("typeof Tell").Text(), "function");
    Run("onmessage = event => document.title = event.data; frame = document.createElement('iframe');"
        "frame.src = 'http://own.example:' + location.port + '/frame'; document.body.append(frame); 0");
    // The frame has told the type of Tell in its own document. It has also sent a bare call, which
    // must not have been counted.
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "undefined"; }, 20000)) << heard.title;
    EXPECT_EQ(heard.calls, 0);
}

TEST_F(WebPage, OpensOnlyWebAddressesAndInstalledPages) {
    const TemporaryInstallation folder;
    files::Write("page.html", "<title>installed</title>");
    files::Write("user.txt", "secret");
    const CString installed = CString("file://") + folder.Folder().c_str();
    ASSERT_TRUE(Open("/second"));
    // Script addresses in two spellings, the browser's own pages, an inline document and local
    // files. The last two lie under the installed folder by their text, but one is no page and the
    // other climbs out of the folder.
    for (const CString& address :
         {CString("javascript:document.title = 'ran'"), CString("JavaScript:/*://*/document.title = 'ran'"),
          CString("chrome://version"), CString("about:version"), CString("view-source:http://127.0.0.1/"),
          CString("data:text/html,<title>ran</title>"), CString("/etc/passwd"), CString("file:///etc/passwd"),
          installed + "/user.txt", installed + "/../../etc/page.html"}) {
        heard.failed = false;
        page->Load(address);
        EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; })) << address;
        // A refused address must leave the page before untouched; a script that had run would have
        // changed its title.
        EXPECT_EQ(Run("document.title").Text(), "two") << address;
    }
    // The counterpart: a page inside the folder does open from a file address.
    page->Load(installed + "/page.html");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "installed"; }));
}

TEST_F(WebPage, ThatFloodsTheProgramIsNotHeardOut) {
    ASSERT_TRUE(Open("/first"));
    // Tries up to 1000 calls within 900 milliseconds and gives the number that it made, because a
    // slow machine may not manage them all.
    const int sent =
        Run("let n = 0; for (const end = Date.now() + 900; n < 1000 && Date.now() < end; ++n) Tell(); n").Int();
    EXPECT_GT(heard.calls, 0);
    // At most 200 may get through. If fewer were sent, say 150, that number is the bound.
    EXPECT_LE(heard.calls, std::min(sent, 200));
}

TEST_F(WebPage, ThatAsksWithoutEndHoldsNobodyAndIsSilenced) {
    for (const char* question : {"alert", "confirm", "prompt"}) {
        ASSERT_TRUE(Open("/first"));
        // The endless loop starts from a timer, so RunScript itself is done before the first
        // question comes.
        page->RunScript(CString("setTimeout(() => { for (;;) ") + question + "('again'); })");
        std::vector<bool> offers;
        const auto answer = [&](QDialog& box) {
            auto* silence = box.findChild<QCheckBox*>();
            // Notes for each box whether it offers to silence the page: not in the first one, but
            // in the second.
            offers.push_back(silence);
            // A modal box would hold up the program's other windows for as long as the page goes
            // on asking.
            EXPECT_FALSE(QApplication::activeModalWidget());
            if (silence)
                silence->click();
            box.reject();
        };
        EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(answer) && offers.back(); })) << question;
        EXPECT_EQ(offers, (std::vector{false, true})) << question;
        heard.failed = false;
        // A silenced loop would go on without end, so the page's script is ended and the page is
        // reported as failed. The next one must load as usual.
        EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; })) << "its script is ended";
        EXPECT_FALSE(WithBox([](QDialog&) {})) << question;
        EXPECT_TRUE(Open("/second")) << question;
    }
}

TEST_F(WebPage, IsSilencedWithoutThePagesThatFollow) {
    ASSERT_TRUE(Open("/first"));
    // The second question offers the silence and it is taken. The page that follows asks too and
    // has to be heard, since the silence was for the one before.
    page->RunScript("setTimeout(() => { confirm('1'); confirm('2'); location = '/asks'; })");
    const auto silence = [&](QDialog& box) {
        if (auto* choice = box.findChild<QCheckBox*>())
            choice->click();
        box.reject();
    };
    const auto isAsked = [&] { return WithBox(silence) && heard.address.Find("/asks") >= 0; };
    EXPECT_TRUE(hand::WaitUntil(isAsked));
}

TEST_F(WebPage, ThatIsSilencedTellsNoMoreThoughTheNextOneComesBeforeItsBoxIsClosed) {
    ASSERT_TRUE(Open("/first"));
    page->RunScript("for (let i = 1; i < 5; ++i) alert(i)");
    bool isSilenced = false;
    const auto silence = [&](QDialog& box) {
        auto* choice = box.findChild<QCheckBox*>();
        // With the choice ticked the box is left open on purpose; boxes without it are just
        // accepted. So "2" is still on the screen when the next page comes.
        choice ? choice->click() : box.accept();
        isSilenced = choice;
    };
    ASSERT_TRUE(hand::WaitUntil([&] { return WithBox(silence) && isSilenced; }));
    heard.loaded = false;
    page->RunScript("location = '/asks'");
    ASSERT_TRUE(hand::WaitUntil([&] { return heard.address.Find("/asks") >= 0; }));
    std::set<QString> told;
    const auto read = [&](QDialog& box) {
        told.insert(box.findChild<QLabel*>()->text());
        box.accept();
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return !WithBox(read) && heard.loaded; }));
    // 3 and 4 belong to the silenced page and are dropped, while "2" was already open and "?"
    // comes from the new page.
    EXPECT_EQ(told, (std::set<QString>{"2", "?"}));
}

TEST_F(WebPage, CanBeSilencedThoughTheOneBeforeWasNotHeardOut) {
    ASSERT_TRUE(Open("/first"));
    // Eight messages, of which the first stays open. The page is then led on before the others
    // have been read.
    Run("for (let i = 1; i < 9; ++i) alert(i)");
    ASSERT_TRUE(hand::WaitUntil([&] { return WithBox([](QDialog&) {}); }));
    page->RunScript("location = '/second'");
    ASSERT_TRUE(hand::WaitUntil([&] { return heard.title == "two"; }));
    // Hiding the window has to close the open box and drop the rest, or the next page would start
    // with messages that are not its own.
    ShowWindow(page->Window(), SW_HIDE);
    ASSERT_TRUE(hand::WaitUntil([&] { return !WithBox([](QDialog&) {}); }));
    ShowWindow(page->Window(), SW_SHOW);
    // The count of questions must start again for this page: its second one offers the silence,
    // though messages of the page before were never read.
    page->RunScript("setTimeout(() => { confirm('1'); document.title = confirm('2'); })");
    bool isOffered = false;
    const auto answer = [&](QDialog& box) {
        isOffered = box.findChild<QCheckBox*>();
        box.accept();
    };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(answer), heard.title == "true"; }));
    EXPECT_TRUE(isOffered);
}

TEST_F(WebPage, GivesTheWindowsThatItOpensWhatItHas) {
    ASSERT_TRUE(Open("/opener?1"));
    // A new page drops clicks, and each one that it takes opens a window.
    const auto clickUntil = [&](int count, const std::function<void(QWidget*)>& click) {
        return hand::WaitUntil([&] {
            std::vector<QWidget*> opened;
            // Windows that pages have opened are told apart by their layout. With fewer than
            // wanted the next click goes to the first of them, or to the page itself if there are
            // none.
            AskEmbedded(page->Window(), [&](void*) {
                for (QWidget* window : QApplication::topLevelWidgets()) {
                    if (window->isVisible() && window->layout())
                        opened.push_back(window);
                }
                if (std::ssize(opened) < count && click)
                    click(opened.empty() ? nullptr : opened[0]);
            });
            if (opened.empty())
                hand::Click(page->Window(), {20, 20});
            // Gives a click time to open its window before they are counted again; clicked too
            // soon, a second window would open and the count would overshoot.
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
            return std::ssize(opened) == count;
        });
    };
    // The argument is the number of the window that called, so 2 shows that an opened window has
    // the program's functions, and 3 that one opened from there has them as well.
    const auto isCalledBy = [&](int number) {
        return hand::WaitUntil([&] { return !heard.arguments.empty() && heard.arguments[0].Int() == number; }, 20000);
    };
    EXPECT_TRUE(clickUntil(1, nullptr));
    EXPECT_TRUE(isCalledBy(2));
    EXPECT_TRUE(clickUntil(2, [](QWidget* window) {
        const QPoint place(20, 20);
        // An opened window is Qt's own, without a native one around it, so the mouse events are
        // sent straight to the part that lies at that place.
        QWidget* part = window ? window->childAt(place) : nullptr;
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, place, window ? window->mapToGlobal(place) : place, Qt::LeftButton, Qt::LeftButton,
                              {});
            if (part)
                QApplication::sendEvent(part, &event);
        }
    }));
    EXPECT_TRUE(isCalledBy(3));
}

TEST_F(WebPage, ThatTellsOfNewWindowsOpensOnlyThoseThatItsScriptWrites) {
    settings.tellNewWindows = true;
    page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    // The first link leads nowhere and leaves its work to the click handler, so no window may
    // appear. The second one opens an empty window and writes into it, which needs a real one.
    const std::pair<std::string, bool> cases[] = {{"href=javascript:; target=_blank onclick='", false},
                                                  {"onclick='window.open(``).document.write(`text`);", true}};
    for (const auto& [link, opens] : cases) {
        ASSERT_TRUE(Open("/first"));
        // Backticks quote the texts, because both other kinds of quotes are taken by the HTML and
        // the script around it.
        Run(("document.body.innerHTML = \"<a style='position:fixed;inset:0' " + link +
             "document.title = `clicked`'>link</a>\"; 0")
                .c_str());
        ASSERT_TRUE(hand::WaitUntil([&] { return hand::Click(page->Window(), {20, 20}), heard.title == "clicked"; }));
        bool isOpen = false;
        const auto look = [&](void*) {
            for (const QWidget* window : QApplication::topLevelWidgets())
                isOpen |= window->isVisible() && window->layout();
        };
        // A window that should come gets up to ten seconds; for one that should not, 300
        // milliseconds have to do.
        hand::WaitUntil([&] { return AskEmbedded(page->Window(), look), isOpen; }, opens ? 10000 : 300);
        EXPECT_EQ(isOpen, opens) << link;
    }
}

TEST_F(WebPage, MayEndWhileItAsks) {
    for (const char* question : {"alert('?')", "confirm('?')", "prompt('?')", "location = '/download'"}) {
        ASSERT_TRUE(Open("/first"));
        page->RunScript(CString("setTimeout(() => ") + question + ")");
        ASSERT_TRUE(hand::WaitUntil([&] { return WithBox([](QDialog&) {}); })) << question;
        // Ends the page while its box is open. The box has to go too, since there is nobody left
        // to take its answer.
        page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
        EXPECT_TRUE(hand::WaitUntil([&] { return !WithBox([](QDialog&) {}); })) << question;
    }
    ASSERT_TRUE(Open("/first"));
    // The last case is the browser's own request for a file. It is still open when the fixture
    // ends the page.
    Run("document.body.innerHTML = '<input type=file style=\"position:fixed;left:0;top:0;width:200px\">'");
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::Click(page->Window(), {20, 10}), WithBox([](QDialog&) {}); }));
}

TEST_F(WebPage, IsAnsweredWithNoWhenTheUserLeavesIt) {
    ASSERT_TRUE(Open("/first"));
    page->RunScript("setTimeout(() => document.title = confirm('?'))");
    ASSERT_TRUE(hand::WaitUntil([&] { return WithBox([](QDialog&) {}); }));
    // The script stands still in confirm until it has an answer. Hiding the page closes the box,
    // and the script goes on with false.
    ShowWindow(page->Window(), SW_HIDE);
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "false"; }));
}

TEST_F(WebPage, OnThisMachineReadsNoOtherFile) {
    const TemporaryInstallation folder;
    files::Write("secret.txt", "secret");
    // The page asks for its neighbour in the same folder and puts the outcome into its title,
    // either the content or "refused".
    files::Write("page.html", R"(<script>
const other = new XMLHttpRequest();
other.onload = () => document.title = other.responseText;
other.onerror = () => document.title = 'refused';
other.open('GET', 'secret.txt');
other.send();
</script>)");
    page->Load(CString("file://") + folder.Folder().c_str() + "/page.html");
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "refused"; })) << heard.title;
}

TEST_F(WebPage, LeavesNoTokenOnTheDisk) {
    ASSERT_TRUE(Open("/first?token=secret"));
    ASSERT_TRUE(Open("/first?code=600000"));
    // The second address serves as a mark. Once it is on the disk the first has had its chance to
    // be written too, so its absence means something.
    EXPECT_TRUE(hand::WaitUntil([&] { return IsKept("code=600000"); }, 20000));
    // Also covers the file that SetUpTestSuite put there, which must have been removed by now.
    EXPECT_FALSE(IsKept("token=secret"));
    EXPECT_FALSE(hasSentIcon) << "it would be kept with its page's address";
}

TEST_F(WebPage, StaysWhereItMayNotGo) {
    std::atomic<int> refused = 0;
    // For /second the counter is raised first, and as it is then positive the comparison is false.
    // The address is refused and counted in one expression.
    settings.mayNavigate = [&](const CString& address) { return address.Find("/second") < 0 || ++refused < 0; };
    page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    ASSERT_TRUE(Open("/first"));
    Run("location = '/second'; 0");
    EXPECT_TRUE(hand::WaitUntil([&] { return refused > 0; }));
    EXPECT_EQ(Run("document.title").Text(), "一");
    // The callback in the page's settings refers to the local counter, so the page ends before
    // that does.
    page.reset();
}

TEST_F(WebPage, WhoseScriptNeverEndsIsLeftWithItsProcess) {
    // The call of Tell shows that the script is running. From then on it blocks the process that
    // renders the page.
    const auto hang = [&] {
        heard.calls = 0;
        page->RunScript("setTimeout(() => { Tell(); for (;;); })");
        return hand::WaitUntil([&] { return heard.calls > 0; });
    };
    ASSERT_TRUE(Open("/first"));
    ASSERT_TRUE(hang());
    heard.failed = false;
    // The next page must come though the one before does not answer, and without a failure being
    // told.
    EXPECT_TRUE(Open("/second"));
    EXPECT_FALSE(heard.failed);
    ASSERT_TRUE(hang());
    ShowWindow(page->Window(), SW_HIDE);
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.failed; }, 20000)) << "it is known that it has to come anew";
    ShowWindow(page->Window(), SW_SHOW);
    // In the first case the script hangs right after print, in the second it prints without end.
    // Neither may bring up a file dialog, and the next page has to load.
    for (const char* script : {"print(); for (;;);", "for (;;) print();"}) {
        ASSERT_TRUE(Open("/first"));
        page->RunScript(CString("setTimeout(() => { ") + script + " })");
        EXPECT_FALSE(SavesPrint(500)) << script;
        EXPECT_TRUE(Open("/second")) << script;
    }
}

TEST_F(WebPage, ComesAlsoWhenTheProcessOfTheOneBeforeEnds) {
    ASSERT_TRUE(Open("/second"));
    page->Load(server.Address("/picture").c_str());
    // The request has reached the server but has no answer yet, so the page before is still the
    // current one when its process is killed.
    ASSERT_TRUE(hand::WaitUntil([&] { return isPictureAsked.load(); }));
    EndProcess(*page);
    // Gives the browser time to learn of the ended process before the answer arrives.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    hasPicture = true;
    hasPicture.notify_all();
    EXPECT_TRUE(hand::WaitUntil([&] { return heard.title == "一"; }, 20000));
    EXPECT_EQ(heard.address, server.Address("/picture").c_str());
    // The ended process belonged to the page that was being left, so nothing has failed for the
    // one that was asked for.
    EXPECT_FALSE(heard.failed);
}

TEST_F(WebPage, CallsTheProgramAlsoAfterItsProcessHasEnded) {
    constexpr int c_patience = 60000;  // many processes begin at once
    std::vector<std::unique_ptr<web::Page>> pages(8);  // one of them alone might be lucky
    const auto areCalling = [&] {
        // All pages report to one Heard, so eight pages make eight calls. A script error ends the
        // wait early: a missing Tell would show up as one.
        heard.calls = 0;
        for (const auto& one : pages)
            one->Load(server.Address("/opener?1").c_str());
        const auto isDone = [&] { return heard.calls >= std::ssize(pages) || !heard.error.IsEmpty(); };
        return hand::WaitUntil(isDone, c_patience) && heard.error.IsEmpty();
    };
    for (auto& one : pages)
        one = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    ASSERT_TRUE(areCalling());
    for (const auto& one : pages)
        EndProcess(*one);
    // Loading before the end of the processes has been noticed would not test a new start, so each
    // page has to count as missing first.
    ASSERT_TRUE(hand::WaitUntil([&] { return std::ranges::all_of(pages, &web::Page::IsMissing); }, c_patience));
    EXPECT_TRUE(areCalling()) << heard.error;
}

TEST_F(WebPage, ThatDoesNotComeIsAskedForAgainAlsoAfterTheProcessOfTheOneBeforeHasEnded) {
    ASSERT_TRUE(Open("/second"));
    hand::StepTimers(0);
    page->Load(server.Address("/late").c_str());
    ASSERT_TRUE(hand::WaitUntil([&] { return lateAsked == 1; }));
    EndProcess(*page);
    // The page is asked for again because the process has ended, without the timers having been
    // stepped.
    ASSERT_TRUE(hand::WaitUntil([&] { return lateAsked == 2; }));
    Run("0");  // it has begun by now
    // That second request is lost too. 31 seconds are more than the first wait of 30, so the timer
    // has to be running still and bring the third.
    hand::StepTimers(31000);
    EXPECT_TRUE(hand::WaitUntil([&] { return lateAsked == 3; }));
    hand::ReleaseTimers();
}

TEST_F(WebPage, LeadsBackToANoticeFromBeforeItsProcessEndedAndAsksOnce) {
    // The grey of the notice's background, at a place where /first is blue.
    const auto isNotice = [&] { return hand::PixelAt(top, {300, 350}) == RGB(18, 18, 18); };
    page->Load(server.Address("/gone").c_str());
    ASSERT_TRUE(hand::WaitUntil(isNotice));
    ASSERT_TRUE(Open("/first"));
    heard.failed = false;
    EndProcess(*page);
    ASSERT_TRUE(hand::WaitUntil([&] { return heard.failed; }) && hand::WaitUntil(isNotice));
    // Leads from the notice of the ended process back to the page before it, which is then loaded
    // anew.
    Run("history.back()");
    ASSERT_TRUE(hand::WaitUntil([&] { return !isNotice(); }));
    // The handler for leaving also adds a frame, so something else begins to load just while the
    // question is asked.
    Run("onbeforeunload = () => { document.body.innerHTML += '<iframe src=/second>'; return 'typed'; };"
        "onclick = () => document.title = 'clicked'; 0");
    // Browsers ask on leaving only if the user has done something in the page, so a click has to
    // be taken first.
    ASSERT_TRUE(hand::WaitUntil([&] { return hand::Click(page->Window(), {300, 200}), heard.title == "clicked"; }));
    page->RunScript("history.back(); location.hash = 'top'");  // as a link to "#" does
    int asked = 0;
    const auto leave = [&](QDialog& box) { ++asked, box.accept(); };
    EXPECT_TRUE(hand::WaitUntil([&] { return WithBox(leave), isNotice(); }));
    // The step back and the jump within the page come together, yet the user may be asked only
    // once.
    EXPECT_EQ(asked, 1);
}

TEST_F(WebPage, ClosesItsMenuWhenItsProcessHasEnded) {
    ASSERT_TRUE(Open("/first"));
    Run("document.body.innerHTML = '<a href=/second style=\"position:fixed;inset:0\">link</a>'; 0");
    const auto withMenu = [&](const std::function<void(QMenu&)>& act) {
        bool isOpen = false;
        AskEmbedded(page->Window(), [&](void*) {
            if (auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget()))
                isOpen = true, act(*menu);
        });
        return isOpen;
    };
    // Right clicks are repeated until the link's menu is open, since a new page may drop them.
    ASSERT_TRUE(hand::WaitUntil([&] {
        hand::Click(page->Window(), {20, 20}, MK_RBUTTON);
        return withMenu([](QMenu&) {});
    }));
    EndProcess(*page);
    ASSERT_TRUE(hand::WaitUntil([&] { return heard.failed; }));
    // The entries of the menu act on the page whose process has gone. If it were still open, the
    // first one would be triggered here.
    EXPECT_FALSE(withMenu([](QMenu& menu) { menu.actions().at(0)->trigger(); }));
}

TEST_F(WebPage, MayEndBeforeItsDownloadBegins) {
    ASSERT_TRUE(Open("/first"));
    // The field is replaced by a download link with the same id, so "field" now names the link.
    // The server holds its answer back, so the download has not begun when the page is replaced.
    Run("field.outerHTML = '<a id=field href=/picture download></a>'; field.click(); 0");
    ASSERT_TRUE(hand::WaitUntil([&] { return isPictureAsked.load(); }));
    page = web::Page::Create(top, {0, 0, 600, 400}, heard, settings);
    hasPicture = true;
    hasPicture.notify_all();
    // The answer arrives when the page that asked for it has gone; that the next page loads shows
    // that the browser has got over it.
    EXPECT_TRUE(Open("/first"));
}
