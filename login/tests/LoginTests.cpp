/*
 * Plays whole logins through the real dialogs, in the way a user would, and checks three things:
 * what the window shows, what the server was sent and what the caller gets back. Most tests set
 * replies first, act inside Use or hand::Meanwhile, and judge the result once the dialog has
 * closed. Messages are compared word for word, so a changed text in a dialog must be changed here
 * too. The tests share one installation; files that would disturb later tests are deleted again.
 */
#include "BuildFolders.h"
#include "login/CDoLogin.h"
#include "login/DlgLoginSorvane.h"
#include "login/DlgLoginTESMIR.h"
#include "login/tests/LoginFixture.h"
#include "platform/system/OwnFolder.h"

// The plug-in's entry points, declared by hand; the signatures must match those in LoginApp.cpp.
extern "C" void* GetServiceObject(const char* name, void*);
extern "C" int UninitEntity();

namespace {

constexpr const char* ACCEPTED = R"({"code":0,"data":{"token":"t","status":0,"accountName":"velmora"}})";

// Carries no token on purpose: the tests that use it expect the status to be judged before a
// missing token is noticed.
std::string WithStatus(int status) {
    return R"({"code":0,"data":{"accountName":"a b","status":)" + std::to_string(status) + "}}";
}

struct ScanDialog : CDlgLoginTESMIR {  // the usual edition has no panel for QR codes
    bool OffersScan() const override { return true; }
};

class Login : public LoginTest {};

TEST_F(Login, ServiceIsFoundByItsExactName) {
    void* const service = GetServiceObject("LoginObj", nullptr);
    EXPECT_TRUE(service);
    // The second request must return the object made by the first.
    EXPECT_EQ(GetServiceObject("LoginObj", nullptr), service);
    for (const char* other : {"loginobj", "Login.LoginObj"})
        EXPECT_FALSE(GetServiceObject(other, nullptr)) << other;
    // Destroys the service, so `service` must not be used after this.
    EXPECT_EQ(UninitEntity(), 1);
}

TEST_F(Login, AnnouncementTakesThePlaceOfTheLogin) {
    LoginResult result;
    // Mode 7 returns without asking for an announcement. Nobody is there to close a window, so one
    // would block the test.
    EXPECT_EQ(CDoLogin().DoLogin(5, 7, &result), 1);
    EXPECT_EQ(Asked("/announce"), "");

    Reply("/announce", R"({"data":{"isDistributing":1,"canClose":1,"pcImgUrl":""}})");
    hand::Meanwhile([] {
        EXPECT_TRUE(hand::WaitForText("公告"));
        // Closing the announcement ends the call with 1, and the login window does not follow.
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(CDoLogin().DoLogin(5, 8, &result), 1);
    // The client type travels as a string, since AskAnnouncement converts the number.
    EXPECT_EQ(Asked("/announce"), R"({"clientType":"1","systemType":"pc"})");

    // Take ignores the string, isDistributing keeps its initial value, and the login window
    // appears instead.
    Reply("/announce", R"({"data":{"isDistributing":"1"}})");  // not a number
    hand::Meanwhile([] {
        EXPECT_TRUE(hand::WaitForText("记住密码"));
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(CDoLogin().DoLogin(5, 8, &result), 1);
}

TEST_F(Login, PasswordIsCheckedByTheServer) {
    Reply("/login", R"({"code":1001,"msg":"密码错误"})");
    LoginResult result;
    hand::Meanwhile([&] {
        // The search gives the control that carries the text; its root ancestor is the dialog.
        const HWND dialog = GetAncestor(hand::WaitForText("记住密码"), GA_ROOT);
        // No click comes before the typing: the focus must start in the account field, the first
        // Enter must move to the password and the second must log in.
        hand::Type("13800000000");
        hand::Key(VK_RETURN);
        hand::Type("secret");
        hand::Key(VK_RETURN);
        // Read while the dialog is open; with a filter of zero the kernel writes no memory
        // mappings into a core file.
        EXPECT_EQ(files::Read("/proc/self/coredump_filter"), "00000000\n") << "a core file would hold the password";
        EXPECT_EQ(Message(), "密码错误");
        EXPECT_EQ(GetDlgCtrlID(hand::FindChild(dialog, Dlg::c_passwordId)), Dlg::c_passwordId);
        // Without a "msg" the dialog has to build its own text from the code.
        Reply("/login", R"({"code":7})");
        hand::Key(VK_RETURN);
        EXPECT_EQ(Message(), "服务器拒绝了请求（7）");
        Reply("/login", R"({"code":0,"data":{"userId":"1"}})");
        hand::Key(VK_RETURN);
        EXPECT_EQ(Message(), "服务器返回的数据有误") << "no token, no login";
        Reply("/login", ACCEPTED);
        // A leading space and a full-width 1, as an input method may produce them. The request
        // checked below must hold the plain 13800000000.
        SetDlgItemText(dialog, Dlg::c_accountId, " 1３800000000");
        hand::Type("right");  // replaces what was refused
        hand::Click(hand::FindChild(dialog, Dlg::c_loginId));
    });
    // 2 means that a user is logged in.
    EXPECT_EQ(CDoLogin().DoLogin(5, 8, &result), 2);
    EXPECT_THAT(Asked("/login"), testing::AllOf(testing::HasSubstr(R"("account":"13800000000")"),
                                                testing::HasSubstr(R"("password":"right")")));
}

// As on a full disk. Whoever went on would change the other one's settings.
TEST_F(Login, NobodyWorksInTheSettingsOfAnotherAccountThatCannotBePutAside) {
    const std::string folder = "User/accounts/" + paths::FolderNameOf("first");
    // The present settings belong to "first", while the server logs in "second", so they would
    // have to be put aside before the change.
    files::Write("User/accounts/owner", "first");
    files::Write("system/lmrconfig/FontUser.xml", "<Font/>");
    // A plain file where the folder of "first" belongs makes putting the settings aside fail.
    files::Write(folder, "no folder");
    Reply("/login", R"({"code":0,"data":{"token":"t","status":0,"accountName":"b","userId":"second"}})");
    hand::Meanwhile([&] {
        EXPECT_TRUE(hand::WaitForText("记住密码"));
        hand::Type("13900000000");
        hand::Key(VK_RETURN);
        hand::Type("secret");
        hand::Key(VK_RETURN);
        EXPECT_THAT(Message(), testing::HasSubstr("无法为此账号保存设置"));
    });
    LoginResult result;
    // The server accepted the password, yet the result is 1: without a place for the old settings
    // there is no login.
    EXPECT_EQ(CDoLogin().DoLogin(5, 8, &result), 1);
    EXPECT_EQ(files::Read("system/lmrconfig/FontUser.xml"), "<Font/>");
    // The installation is shared, so this obstacle would also hit the tests that follow.
    for (const std::string& file : {folder, std::string("User/accounts/owner")})
        files::Delete(file);
}

// One input with a single fault, and what the dialog must answer to it.
struct Refusal {
    int tab;  // 0: the first panel
    const char* account;
    // The password on the first panel, the SMS code on the code tab.
    const char* secret;
    bool agreed;
    const char* message;
    // Id of the control that must have the focus after the message has closed.
    int focus;
};

class InputChecks : public LoginTest {
protected:
    template <class Dialog>
    void Check(std::initializer_list<Refusal> cases);
};

template <class Dialog>
void InputChecks::Check(std::initializer_list<Refusal> cases) {
    for (const Refusal& one : cases) {
        SCOPED_TRACE(one.message);
        // A fresh dialog for each case, so that no tab, tick or text is left over from the one
        // before.
        Dialog dialog;
        Use(dialog, [&] {
            if (one.tab)
                Click(dialog, one.tab);
            Fill(dialog, one.tab ? Dlg::c_codePhoneId : Dlg::c_accountId, one.account);
            Fill(dialog, one.tab ? Dlg::c_codeId : Dlg::c_passwordId, one.secret);
            // The click takes the tick away, so this relies on the box being ticked at the start.
            if (!one.agreed)
                Click(dialog, Dlg::c_acceptId);
            Click(dialog, Dlg::c_loginId);
            EXPECT_EQ(Message(), one.message);
            int focus = 0;
            // GetFocus answers for the calling thread alone, so it has to run on the dialog's
            // thread.
            CallOnThreadOf(dialog.m_hWnd, [&] { focus = GetDlgCtrlID(GetFocus()); });
            EXPECT_EQ(focus, one.focus);
        });
        EXPECT_FALSE(dialog.HasLoggedIn());
    }
}

TEST_F(InputChecks, ComeBeforeTheServer) {
    // Three ways to be no phone number: a wrong first digit, a letter at the end, and ten digits
    // instead of eleven.
    Check<CDlgLoginTESMIR>({{0, "", "x", true, "请输入手机号！", Dlg::c_accountId},
                            {0, "13800000000", "", true, "请输入密码！", Dlg::c_passwordId},
                            {0, "23800000000", "x", true, "手机号不合法！", Dlg::c_accountId},
                            {0, "1380000000a", "x", true, "手机号不合法！", Dlg::c_accountId},
                            {0, "13800000000", "x", false, "请勾选隐私协议！", Dlg::c_acceptId},
                            {Dlg::c_codeTabId, "", "x", true, "请输入手机号！", Dlg::c_codePhoneId},
                            {Dlg::c_codeTabId, "13800000000", "", true, "请输入验证码！", Dlg::c_codeId},
                            {Dlg::c_codeTabId, "1380000000", "x", true, "手机号不合法！", Dlg::c_codePhoneId}});
    // "name" gets past the account check on the password tab, so these cases reach the password
    // and the agreement.
    Check<CDlgLoginSorvane>({{0, "", "x", true, "请输入账号！", Dlg::c_accountId},
                             {0, "name", "", true, "请输入密码！", Dlg::c_passwordId},
                             {0, "name", "x", false, "请勾选隐私协议！", Dlg::c_acceptId},
                             {Dlg::c_codeTabId, "", "x", true, "请输入账号！", Dlg::c_codePhoneId}});
    // Nothing may have been sent: a refused input ends before the request.
    EXPECT_EQ(Asked("/login") + Asked("/codeLogin"), "");
}

TEST_F(Login, AccountStatusMayStopTheLogin) {
    Reply("/login", WithStatus(701));
    CDlgLoginSorvane dialog;
    Use(dialog, [&] {
        Fill(dialog, Dlg::c_accountId, "name");
        Fill(dialog, Dlg::c_passwordId, "x");
        Click(dialog, Dlg::c_loginId);
        EXPECT_EQ(Message(), "为了您的信息安全，请用账号（非手机号）登录，谢谢！");
        // The button is disabled during a login, and a click on it would be lost. The second
        // attempt therefore waits until it can be pressed.
        EXPECT_TRUE(
            hand::WaitUntil([&] { return IsWindowEnabled(hand::FindChild(dialog.m_hWnd, Dlg::c_loginId)) != 0; }));
        // Status 701 brought a message; 700 opens a page for changing the account instead.
        Reply("/login", WithStatus(700));
        Click(dialog, Dlg::c_loginId);
        const HWND page = hand::WaitForText("修改账号");
        EXPECT_TRUE(page);
        // Posted, not sent, so the test does not wait inside the page's modal loop.
        PostMessage(page, WM_CLOSE, 0, 0);
        EXPECT_TRUE(
            hand::WaitUntil([&] { return IsWindowEnabled(hand::FindChild(dialog.m_hWnd, Dlg::c_loginId)) != 0; }));
    });
    EXPECT_FALSE(dialog.HasLoggedIn());
}

TEST_F(Login, WhoForgotThePasswordGetsItsPage) {
    // The page calls its window and then requests an address made from the answer. The array
    // ["600000", 1] turns into "600000,1", so the server sees the path "/told600000,1".
    Reply("/find",
          StandInWebServer::Answer{"<script>changeCode_msg('600000', 1).then(told => fetch('/told' + told))</script>",
                                   "200 OK\r\nContent-Type: text/html"});
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] {
        Click(dialog, Dlg::c_findPasswordId);
        const HWND page = hand::WaitForText("修改");
        EXPECT_EQ(Text(page), "修改密码");
        // That request has no body and is noted as "-", which is enough here. The long limit
        // leaves the browser time to start.
        EXPECT_TRUE(hand::WaitUntil([] { return !Asked("/told600000,1").empty(); }, 20000));
        PostMessage(page, WM_CLOSE, 0, 0);
        hand::WaitUntil([&] { return !IsWindow(page); });
    });
}

TEST_F(Login, ProgramMayEndWhileAMessageIsShown) {
    Reply("/login", R"({"code":1001,"msg":"密码错误"})");
    // Two ways to a message: the empty account is refused by the dialog itself, the full one by
    // the server.
    for (const char* account : {"", "13800000000"}) {
        CDlgLoginTESMIR dialog;
        Use(dialog, [&] {
            Fill(dialog, Dlg::c_accountId, account);
            Fill(dialog, Dlg::c_passwordId, "x");
            Click(dialog, Dlg::c_loginId);
            EXPECT_TRUE(hand::WaitForText("提示"));
            // A window can be destroyed only by the thread that created it. The dialog must then
            // unwind from the open message without touching its lost window.
            CallOnThreadOf(dialog.m_hWnd, [window = dialog.m_hWnd] { DestroyWindow(window); });
        });
        EXPECT_FALSE(dialog.HasLoggedIn());
    }
}

TEST_F(Login, SlowServerLeavesTheWindowAlive) {
    Reply("/login", {"", "200 OK", true});
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] {
        Fill(dialog, Dlg::c_accountId, "13800000000");
        Fill(dialog, Dlg::c_passwordId, "x");
        Click(dialog, Dlg::c_loginId);
        const HWND button = hand::FindChild(dialog.m_hWnd, Dlg::c_loginId);
        EXPECT_EQ(Text(button), "正在登录...");
        EXPECT_FALSE(IsWindowEnabled(button));
        // After three seconds of timer time the caption must change, although the request is still
        // open.
        hand::StepTimers(3000);
        EXPECT_EQ(Text(button), "服务器响应较慢，请稍候...");
        hand::ReleaseTimers();
    });
    // Use cancelled the dialog in the middle of the request, which must not count as a login.
    EXPECT_FALSE(dialog.HasLoggedIn());
}

TEST_F(Login, CodeBySmsCanBeAskedForAgainAfterAWhile) {
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] {
        Click(dialog, Dlg::c_codeTabId);
        Fill(dialog, Dlg::c_codePhoneId, "1380");
        Click(dialog, Dlg::c_askCodeId);
        EXPECT_EQ(Message(), "手机号不合法！");
        Fill(dialog, Dlg::c_codePhoneId, "13800000000");
        Click(dialog, Dlg::c_askCodeId);
        // "/code" has no reply yet, so the server answers 404 with an empty body, which cannot be
        // parsed.
        EXPECT_EQ(Message(), "验证码获取失败，请检查网络后重试");
        // The code alone would look like a success; the later status 503 overrides it, and this
        // dialog refuses 503.
        Reply("/code", R"({"code":200,"status":503,"message":"太频繁"})");
        Click(dialog, Dlg::c_askCodeId);
        EXPECT_EQ(Message(), "太频繁");
        EXPECT_TRUE(IsShown(dialog, Dlg::c_askCodeId));

        Reply("/code", R"({"code":0,"msg":""})");
        Click(dialog, Dlg::c_askCodeId);
        EXPECT_TRUE(hand::WaitForText("重新获取(30s)"));
        EXPECT_FALSE(IsShown(dialog, Dlg::c_askCodeId));
        PassSeconds(1);
        EXPECT_TRUE(hand::WaitForText("重新获取(29s)"));
        // Changing tabs must not bring the button back before the time is over.
        Click(dialog, Dlg::c_passwordTabId);
        Click(dialog, Dlg::c_codeTabId);
        EXPECT_FALSE(IsShown(dialog, Dlg::c_askCodeId));
        Click(dialog, Dlg::c_passwordTabId);
        // The countdown goes on while its tab is hidden: with the second from before, 16 of the 30
        // are gone.
        PassSeconds(15);
        Click(dialog, Dlg::c_codeTabId);
        // The comma lets each attempt pass one second before it looks, so the remaining time runs
        // off without real waiting.
        EXPECT_TRUE(hand::WaitUntil([&] { return PassSeconds(1), IsShown(dialog, Dlg::c_askCodeId); }));
        EXPECT_FALSE(IsShown(dialog, Dlg::c_countdownId));
        hand::ReleaseTimers();
    });
    // Holds the last request only; the type "1" is this dialog's CodeType.
    EXPECT_EQ(Asked("/code"), R"({"phone":"13800000000","type":"1"})");
}

TEST_F(Login, ACodeGoesWithThePhoneOfItsOwnTab) {
    Reply("/codeLogin", ACCEPTED);
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] {
        // The two tabs get phones that differ in the last digit, so a mix-up would show in the
        // request.
        Fill(dialog, Dlg::c_accountId, "13800000001");
        Fill(dialog, Dlg::c_passwordId, "secret");
        Click(dialog, Dlg::c_codeTabId);
        Fill(dialog, Dlg::c_codePhoneId, "13800000002");
        Fill(dialog, Dlg::c_codeId, "4711");
        Click(dialog, Dlg::c_loginId);
        // An accepted login closes the window by itself. Without this wait Use could press cancel
        // first.
        hand::WaitUntil([&] { return !IsWindow(dialog.m_hWnd); });
    });
    EXPECT_TRUE(dialog.HasLoggedIn());
    // The password typed on the other tab must not travel with the code.
    EXPECT_THAT(Asked("/codeLogin"),
                testing::AllOf(testing::HasSubstr(R"("phone":"13800000002")"), testing::HasSubstr(R"("code":"4711")"),
                               testing::Not(testing::HasSubstr("secret"))));
    // A new dialog offers each tab the phone that was last used there.
    CDlgLoginTESMIR next;
    Use(next, [&] {
        EXPECT_EQ(Text(hand::FindChild(next.m_hWnd, Dlg::c_accountId)), "13800000001");
        Click(next, Dlg::c_codeTabId);
        EXPECT_EQ(Text(hand::FindChild(next.m_hWnd, Dlg::c_codePhoneId)), "13800000002");
    });
}

TEST_F(Login, QRCodeIsFollowedUntilTheLogin) {
    const std::string picture = files::Read(VELMORA_SOURCE_DIR "/app/resources/icon.png");
    // Replaces the reply to the state question; token and ucId are present in each state, so the
    // state alone must decide when they are used.
    const auto state = [](const std::string& state) {
        Reply("/qrState", R"({"data":{"state":")" + state + R"(","userResponse":{"token":"t","ucId":"u"}}})");
    };
    Reply("/picture", StandInWebServer::Answer{picture});
    Reply("/qr", R"({"code":0,"data":{"uuid":"7","image":")" + s_server->Address("/picture") + R"("}})");
    state("NOSCAN");
    ScanDialog dialog;
    Use(dialog, [&] {
        Click(dialog, Dlg::c_scanTabId);
        EXPECT_TRUE(hand::WaitUntil([] { return Asked("/picture") != ""; }));
        // Each attempt steps a second, as the state is asked for by a timer, and then compares the
        // body, which must name the uuid from "/qr".
        EXPECT_TRUE(hand::WaitUntil([] { return PassSeconds(1), Asked("/qrState") == R"({"uuid":"7"})"; }));
        EXPECT_FALSE(IsShown(dialog, Dlg::c_scanCoverId));
        state("EXPIRE");
        const auto covered = [&] { return PassSeconds(1), IsShown(dialog, Dlg::c_scanCoverId); };
        EXPECT_TRUE(hand::WaitUntil(covered));
        // Set before the click: a new code that still met "EXPIRE" would be covered again.
        state("NOSCAN");
        Click(dialog, Dlg::c_scanCoverId);
        EXPECT_TRUE(hand::WaitUntil([&] { return !IsShown(dialog, Dlg::c_scanCoverId); }));
        state("SCAN");
        EXPECT_TRUE(hand::WaitUntil(covered));
        // Once scanned, the cover is shown but disabled, so a click cannot replace the code while
        // the login is awaited.
        EXPECT_FALSE(IsWindowEnabled(hand::FindChild(dialog.m_hWnd, Dlg::c_scanCoverId)));

        Reply("/authority", R"({"code":401,"msg":"登录已失效"})");
        state("LOGIN");
        // Looks first and steps a second only if nothing was asked yet, so no timer runs on after
        // the request has gone out.
        EXPECT_TRUE(hand::WaitUntil([] { return Asked("/authority") != "" || (PassSeconds(1), false); }));
        EXPECT_EQ(Message(), "登录已失效");  // and a new code comes
        // The state still says "LOGIN", so the new code leads straight to a second request, which
        // is accepted now.
        Reply("/authority", ACCEPTED);
        EXPECT_TRUE(hand::WaitUntil([&] { return PassSeconds(1), !IsWindow(dialog.m_hWnd); }));
        hand::ReleaseTimers();
    });
    EXPECT_TRUE(dialog.HasLoggedIn());
    // Both values come from the userResponse of the state reply.
    EXPECT_EQ(Asked("/authority"), R"({"token":"t","ucId":"u"})");
}

TEST_F(Login, RemembersThePasswordOfTheSameAccount) {
    Reply("/login", ACCEPTED);
    const auto logIn = [](const char* phone, const char* password) {
        CDlgLoginTESMIR dialog;
        Use(dialog, [&] {
            Fill(dialog, Dlg::c_accountId, phone);
            Fill(dialog, Dlg::c_passwordId, password);
            // A click toggles the box, and it may still be ticked from an earlier login.
            if (!IsDlgButtonChecked(dialog.m_hWnd, Dlg::c_rememberId))
                Click(dialog, Dlg::c_rememberId);
            Click(dialog, Dlg::c_loginId);
            hand::WaitUntil([&] { return !IsWindow(dialog.m_hWnd); });
        });
        EXPECT_TRUE(dialog.HasLoggedIn());
    };
    const auto expect = [](const char* phone, const char* password) {
        CDlgLoginTESMIR dialog;
        Use(dialog, [&] {
            EXPECT_EQ(Text(hand::FindChild(dialog.m_hWnd, Dlg::c_accountId)), phone);
            EXPECT_EQ(Text(hand::FindChild(dialog.m_hWnd, Dlg::c_passwordId)), password);
        });
    };
    // Two accounts are remembered; the dialog must then start with the later one.
    logIn("13800000001", "one");
    logIn("13800000002", "two");
    expect("13800000002", "two");
    CDlgLoginTESMIR again;
    Use(again, [&] {
        // Typing at once must replace the remembered password, not be added to it.
        hand::Type("typed");
        EXPECT_EQ(Text(hand::FindChild(again.m_hWnd, Dlg::c_passwordId)), "typed") << "joins the remembered one";
    });
    CDlgLoginTESMIR other;
    Use(other, [&] {
        // Each step changes the account in the same dialog: an unknown or incomplete number must
        // empty the password, a known one must bring its own.
        const std::pair<const char*, const char*> accounts[] = {
            {"13800000003", ""}, {"13800000001", "one"}, {"1380000000", ""}, {"13800000002", "two"}};
        for (const auto& [phone, password] : accounts) {
            Fill(other, Dlg::c_accountId, phone);
            EXPECT_EQ(Text(hand::FindChild(other.m_hWnd, Dlg::c_passwordId)), password) << phone;
        }
        // The field holds the remembered "two" when the typing starts, so its content belongs to
        // that account and must go when the account changes.
        Click(other, Dlg::c_passwordId);
        hand::Type("typed");
        Fill(other, Dlg::c_accountId, "13800000003");
        EXPECT_EQ(Text(hand::FindChild(other.m_hWnd, Dlg::c_passwordId)), "") << "begins with the password of another";
        // Here the field was empty before the typing. Such a password is the user's own and stays,
        // even though "two" is remembered for the account chosen next.
        Fill(other, Dlg::c_passwordId, "typed");
        Fill(other, Dlg::c_accountId, "13800000002");
        EXPECT_EQ(Text(hand::FindChild(other.m_hWnd, Dlg::c_passwordId)), "typed");
    });
    CDlgLoginTESMIR dialog;
    // The box starts ticked, so one click clears it. Use then cancels, and that must be enough to
    // forget the password while the account stays.
    Use(dialog, [&] { Click(dialog, Dlg::c_rememberId); });  // not to be remembered any more
    expect("13800000002", "");
}

}  // namespace
