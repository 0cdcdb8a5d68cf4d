/*
 * Runs login dialogs against a local web server and temporary settings. A test sets answers with
 * Reply, drives the dialog inside Use with the helpers below, and then reads with Asked what the
 * server received. Replies and received bodies sit in static maps under one lock, since Answer
 * serves the requests while a test changes or reads them. SetUp empties both maps, but the
 * installation and what dialogs have saved in it stay from test to test.
 */
#pragma once

#include <gmock/gmock.h>

#include <cstdlib>
#include <functional>
#include <map>
#include <mutex>

#include "login/DlgLogin.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Convert.h"

// Real settings and the real account service against a web server that answers as a test says. The settings are read
// once in a process, so all tests share the installation.
class LoginTest : public testing::Test {
protected:
    using Dlg = CDlgLogin;

    // GoogleTest calls this once for each suite built on this fixture. The early return keeps the
    // first installation and server for the later suites.
    static void SetUpTestSuite() {
        if (s_installation)
            return;
        s_installation = new TemporaryInstallation;
        // The server must exist before the settings are written, because its address goes into
        // Url.xml as the base of the other addresses.
        s_server = new StandInWebServer(Answer);
        setenv("XDG_CONFIG_HOME", s_installation->Folder().c_str(), 1);
        files::Write("system/lmrconfig/Url.xml", R"(<Url><API><Base url=")" + s_server->Address("") + R"("/>
            <LoginUrl url="{Base}/login"/><AuthCodeLoginUrl url="{Base}/codeLogin"/>
            <AuthorityUrl url="{Base}/authority"/>
            <YZMURL url="{Base}/code"/><QRCodeURL url="{Base}/qr"/><QRCodeStateURL url="{Base}/qrState"/>
            <AnnouncePage url="{Base}/announce"/></API>
            <WEB><Base url=")" + s_server->Address("") +
                                                     R"("/><FindPwdUrl url="{Base}/find"/>
            <PROTECLURL url="{Base}/privacy"/></WEB></Url>)");
    }
    // Without this a test could be answered by the replies of the one before it, or find that
    // one's requests.
    void SetUp() override {
        std::lock_guard guard(s_lock);
        s_replies.clear();
        s_asked.clear();
    }

    // Runs a dialog; `steps` use it as a person does and close it unless they end it otherwise.
    static void Use(CDlgLogin& dialog, const std::function<void()>& steps) {
        // DoModal below blocks until the dialog ends, so the steps have to be arranged first and
        // run during it.
        hand::Meanwhile([&] {
            steps();
            // A forgotten message box would stand in the way of the cancel click. It is reported
            // as a failure, and Message() closes it.
            if (hand::FindText("提示"))
                ADD_FAILURE() << "nobody expected the message " << Message();
            // The steps may have ended the dialog themselves, for instance by a successful login.
            if (IsWindow(dialog.m_hWnd))
                hand::Click(hand::FindChild(dialog.m_hWnd, IDCANCEL));
        });
        dialog.DoModal();
        hand::Settle();
    }
    // What the message box says that comes up, and closes it.
    static std::string Message() {
        // The id that a system message box gives to its text.
        constexpr int TEXT_ID = 0xFFFF;
        const HWND box = hand::WaitForText("提示");
        if (!box)
            return "no message";
        const std::string text = Text(hand::FindChild(box, TEXT_ID));
        hand::Key(VK_RETURN);
        // Waits for the box to vanish, so that the next call cannot find the same one again.
        hand::WaitUntil([&] { return !IsWindow(box); });
        return text;
    }
    static std::string Text(HWND window) {
        // Texts of 200 bytes or more are cut, as the terminating zero needs the last place.
        char text[200] = "";
        GetWindowText(window, text, sizeof text);
        return text;
    }
    static void Click(CDlgLogin& dialog, int id) { hand::Click(hand::FindChild(dialog.m_hWnd, id)); }
    static void Fill(CDlgLogin& dialog, int id, const std::string& text) {
        // The click moves the focus; then Ctrl+A and Delete clear what the field held, such as a
        // remembered account. An empty `text` thus leaves an empty field.
        Click(dialog, id);
        hand::Key('A', MK_CONTROL);
        hand::Key(VK_DELETE);
        hand::Type(text);
    }
    static void PassSeconds(int count) {
        // Steps single seconds instead of one long jump, so a countdown sees each tick.
        for (int i = 0; i < count; ++i)
            hand::StepTimers(1000);
    }
    static bool IsShown(CDlgLogin& dialog, int id) { return hand::FindChild(dialog.m_hWnd, id) != nullptr; }

    // Paths without a reply of their own get "404 Not Found".
    static void Reply(const std::string& path, const std::string& body) {
        // Tests may write bodies in the program's GBK, but the server sends UTF-8. A body that is
        // UTF-8 already is not converted twice.
        Reply(path, StandInWebServer::Answer{text::IsUtf8(body) ? body : text::GbkToUtf8(body)});
    }
    static void Reply(const std::string& path, const StandInWebServer::Answer& answer) {
        std::lock_guard guard(s_lock);
        s_replies[path] = answer;
    }
    static std::string Asked(const std::string& path) {  // the last body
        std::lock_guard guard(s_lock);
        // A path that was not requested gives an empty string.
        return s_asked[path];
    }

private:
    static StandInWebServer::Answer Answer(const WebRequest& request) {
        std::lock_guard guard(s_lock);
        // An empty body is noted as "-", so that Asked can tell a request without a body from no
        // request at all.
        s_asked[request.path] = request.body.empty() ? "-" : request.body;
        const auto found = s_replies.find(request.path);
        return found == s_replies.end() ? StandInWebServer::Answer{"", "404 Not Found"} : found->second;
    }

protected:
    // Also tells SetUpTestSuite whether the set-up has been done.
    inline static TemporaryInstallation* s_installation = nullptr;
    inline static StandInWebServer* s_server = nullptr;

private:
    // The lock and the maps are created on the heap and not destroyed, so a request that is still
    // answered while the process ends finds them intact.
    inline static std::mutex& s_lock = *new std::mutex;
    inline static std::map<std::string, StandInWebServer::Answer>& s_replies =
        *new std::map<std::string, StandInWebServer::Answer>;
    inline static std::map<std::string, std::string>& s_asked = *new std::map<std::string, std::string>;
};
