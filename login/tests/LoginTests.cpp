#include "BuildFolders.h"
#include "login/CDoLogin.h"
#include "login/DlgLoginSorvane.h"
#include "login/DlgLoginTESMIR.h"
#include "login/tests/LoginFixture.h"

extern "C" void* GetServiceObject(const char* name, void*);
extern "C" int UninitEntity();

namespace {

constexpr const char* ACCEPTED = R"({"code":0,"data":{"token":"t","status":0,"accountName":"velmora"}})";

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
    EXPECT_EQ(GetServiceObject("LoginObj", nullptr), service);
    for (const char* other : {"loginobj", "Login.LoginObj"})
        EXPECT_FALSE(GetServiceObject(other, nullptr)) << other;
    EXPECT_EQ(UninitEntity(), 1);
}

TEST_F(Login, AnnouncementTakesThePlaceOfTheLogin) {
    LoginResult result;
    EXPECT_EQ(CDoLogin().DoLogin(5, 7, &result), 1);
    EXPECT_EQ(Asked("/announce"), "");

    Reply("/announce", R"({"data":{"isDistributing":1,"canClose":1,"pcImgUrl":""}})");
    hand::Meanwhile([] {
        EXPECT_TRUE(hand::WaitForText("公告"));
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(CDoLogin().DoLogin(5, 8, &result), 1);
    EXPECT_EQ(Asked("/announce"), R"({"clientType":"1","systemType":"pc"})");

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
        const HWND dialog = GetAncestor(hand::WaitForText("记住密码"), GA_ROOT);
        hand::Type("13800000000");
        hand::Key(VK_RETURN);
        hand::Type("secret");
        hand::Key(VK_RETURN);
        EXPECT_EQ(files::Read("/proc/self/coredump_filter"), "00000000\n") << "a core file would hold the password";
        EXPECT_EQ(Message(), "密码错误");
        EXPECT_EQ(GetDlgCtrlID(hand::FindChild(dialog, 6118)), 6118);
        Reply("/login", R"({"code":7})");
        hand::Key(VK_RETURN);
        EXPECT_EQ(Message(), "服务器拒绝了请求（7）");
        Reply("/login", R"({"code":0,"data":{"userId":"1"}})");
        hand::Key(VK_RETURN);
        EXPECT_EQ(Message(), "服务器返回的数据有误") << "no token, no login";
        Reply("/login", ACCEPTED);
        hand::Type("right");  // replaces what was refused
        hand::Click(hand::FindChild(dialog, 6121));
    });
    EXPECT_EQ(CDoLogin().DoLogin(5, 8, &result), 2);
    EXPECT_THAT(Asked("/login"), testing::AllOf(testing::HasSubstr(R"("account":"13800000000")"),
                                                testing::HasSubstr(R"("password":"right")")));
}

struct Refusal {
    int tab;  // 0: the first panel
    const char* account;
    const char* secret;
    bool agreed;
    const char* message;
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
        Dialog dialog;
        Use(dialog, [&] {
            if (one.tab)
                Click(dialog, one.tab);
            Fill(dialog, one.tab ? 6153 : 6110, one.account);
            Fill(dialog, one.tab ? 6154 : 6118, one.secret);
            if (!one.agreed)
                Click(dialog, 6135);
            Click(dialog, 6121);
            EXPECT_EQ(Message(), one.message);
            int focus = 0;
            CallOnThreadOf(dialog.m_hWnd, [&] { focus = GetDlgCtrlID(GetFocus()); });
            EXPECT_EQ(focus, one.focus);
        });
        EXPECT_FALSE(dialog.HasLoggedIn());
    }
}

TEST_F(InputChecks, ComeBeforeTheServer) {
    Check<CDlgLoginTESMIR>({{0, "", "x", true, "请输入手机号！", 6110},
                            {0, "13800000000", "", true, "请输入密码！", 6118},
                            {0, "23800000000", "x", true, "手机号不合法！", 6110},
                            {0, "1380000000a", "x", true, "手机号不合法！", 6110},
                            {0, "13800000000", "x", false, "请勾选隐私协议！", 6135},
                            {6140, "", "x", true, "请输入手机号！", 6153},
                            {6140, "13800000000", "", true, "请输入验证码！", 6154},
                            {6140, "1380000000", "x", true, "手机号不合法！", 6153}});
    Check<CDlgLoginSorvane>({{0, "", "x", true, "请输入账号！", 6110},
                             {0, "name", "", true, "请输入密码！", 6118},
                             {0, "name", "x", false, "请勾选隐私协议！", 6135},
                             {6140, "", "x", true, "请输入账号！", 6153}});
    EXPECT_EQ(Asked("/login") + Asked("/codeLogin"), "");
}

TEST_F(Login, AccountStatusMayStopTheLogin) {
    Reply("/login", WithStatus(701));
    CDlgLoginSorvane dialog;
    Use(dialog, [&] {
        Fill(dialog, 6110, "name");
        Fill(dialog, 6118, "x");
        Click(dialog, 6121);
        EXPECT_EQ(Message(), "为了您的信息安全，请用账号（非手机号）登录，谢谢！");
        EXPECT_TRUE(hand::WaitUntil([&] { return IsWindowEnabled(hand::FindChild(dialog.m_hWnd, 6121)) != 0; }));
        Reply("/login", WithStatus(700));
        Click(dialog, 6121);
        const HWND page = hand::WaitForText("修改账号");
        EXPECT_TRUE(page);
        PostMessage(page, WM_CLOSE, 0, 0);
        EXPECT_TRUE(hand::WaitUntil([&] { return IsWindowEnabled(hand::FindChild(dialog.m_hWnd, 6121)) != 0; }));
    });
    EXPECT_FALSE(dialog.HasLoggedIn());
}

TEST_F(Login, ProgramMayEndWhileAMessageIsShown) {
    Reply("/login", R"({"code":1001,"msg":"密码错误"})");
    for (const char* account : {"", "13800000000"}) {
        CDlgLoginTESMIR dialog;
        Use(dialog, [&] {
            Fill(dialog, 6110, account);
            Fill(dialog, 6118, "x");
            Click(dialog, 6121);
            EXPECT_TRUE(hand::WaitForText("提示"));
            CallOnThreadOf(dialog.m_hWnd, [window = dialog.m_hWnd] { DestroyWindow(window); });
        });
        EXPECT_FALSE(dialog.HasLoggedIn());
    }
}

TEST_F(Login, SlowServerLeavesTheWindowAlive) {
    Reply("/login", {"", "200 OK", true});
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] {
        Fill(dialog, 6110, "13800000000");
        Fill(dialog, 6118, "x");
        Click(dialog, 6121);
        const HWND button = hand::FindChild(dialog.m_hWnd, 6121);
        EXPECT_EQ(Text(button), "正在登录...");
        EXPECT_FALSE(IsWindowEnabled(button));
        hand::StepTimers(3000);
        EXPECT_EQ(Text(button), "服务器响应较慢，请稍候...");
        hand::ReleaseTimers();
    });
    EXPECT_FALSE(dialog.HasLoggedIn());
}

TEST_F(Login, CodeBySmsCanBeAskedForAgainAfterAWhile) {
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] {
        Click(dialog, 6140);
        Fill(dialog, 6153, "1380");
        Click(dialog, 6132);
        EXPECT_EQ(Message(), "手机号不合法！");
        Fill(dialog, 6153, "13800000000");
        Click(dialog, 6132);
        EXPECT_EQ(Message(), "验证码获取失败，请检查网络后重试");
        Reply("/code", R"({"code":200,"status":503,"message":"太频繁"})");
        Click(dialog, 6132);
        EXPECT_EQ(Message(), "太频繁");
        EXPECT_TRUE(IsShown(dialog, 6132));

        Reply("/code", R"({"code":0,"msg":""})");
        Click(dialog, 6132);
        EXPECT_TRUE(hand::WaitForText("重新获取(30s)"));
        EXPECT_FALSE(IsShown(dialog, 6132));
        PassSeconds(1);
        EXPECT_TRUE(hand::WaitForText("重新获取(29s)"));
        Click(dialog, 6139);
        Click(dialog, 6140);
        EXPECT_FALSE(IsShown(dialog, 6132));
        Click(dialog, 6139);
        PassSeconds(15);
        Click(dialog, 6140);
        EXPECT_TRUE(hand::WaitUntil([&] { return PassSeconds(1), IsShown(dialog, 6132); }));
        EXPECT_FALSE(IsShown(dialog, 6134));
        hand::ReleaseTimers();
    });
    EXPECT_EQ(Asked("/code"), R"({"phone":"13800000000","type":"1"})");
}

TEST_F(Login, QRCodeIsFollowedUntilTheLogin) {
    const std::string picture = files::Read(VELMORA_SOURCE_DIR "/app/resources/icon.png");
    const auto state = [](const std::string& state) {
        Reply("/qrState", R"({"data":{"state":")" + state + R"(","userResponse":{"token":"t","ucId":"u"}}})");
    };
    Reply("/picture", StandInWebServer::Answer{picture});
    Reply("/qr", R"({"code":0,"data":{"uuid":"7","image":")" + s_server->Address("/picture") + R"("}})");
    state("NOSCAN");
    ScanDialog dialog;
    Use(dialog, [&] {
        Click(dialog, 6141);
        EXPECT_TRUE(hand::WaitUntil([] { return Asked("/picture") != ""; }));
        EXPECT_TRUE(hand::WaitUntil([] { return PassSeconds(1), Asked("/qrState") == R"({"uuid":"7"})"; }));
        EXPECT_FALSE(IsShown(dialog, 6148));
        state("EXPIRE");
        const auto covered = [&] { return PassSeconds(1), IsShown(dialog, 6148); };
        EXPECT_TRUE(hand::WaitUntil(covered));
        state("NOSCAN");
        Click(dialog, 6148);
        EXPECT_TRUE(hand::WaitUntil([&] { return !IsShown(dialog, 6148); }));
        state("SCAN");
        EXPECT_TRUE(hand::WaitUntil(covered));
        EXPECT_FALSE(IsWindowEnabled(hand::FindChild(dialog.m_hWnd, 6148)));

        Reply("/authority", R"({"code":401,"msg":"登录已失效"})");
        state("LOGIN");
        EXPECT_TRUE(hand::WaitUntil([] { return Asked("/authority") != "" || (PassSeconds(1), false); }));
        EXPECT_EQ(Message(), "登录已失效");  // and a new code comes
        Reply("/authority", ACCEPTED);
        EXPECT_TRUE(hand::WaitUntil([&] { return PassSeconds(1), !IsWindow(dialog.m_hWnd); }));
        hand::ReleaseTimers();
    });
    EXPECT_TRUE(dialog.HasLoggedIn());
    EXPECT_EQ(Asked("/authority"), R"({"token":"t","ucId":"u"})");
}

TEST_F(Login, RemembersThePasswordOfTheSameAccount) {
    Reply("/login", ACCEPTED);
    const auto logIn = [](const char* phone, const char* password) {
        CDlgLoginTESMIR dialog;
        Use(dialog, [&] {
            Fill(dialog, 6110, phone);
            Fill(dialog, 6118, password);
            if (!IsDlgButtonChecked(dialog.m_hWnd, 6119))
                Click(dialog, 6119);
            Click(dialog, 6121);
            hand::WaitUntil([&] { return !IsWindow(dialog.m_hWnd); });
        });
        EXPECT_TRUE(dialog.HasLoggedIn());
    };
    const auto expect = [](const char* phone, const char* password) {
        CDlgLoginTESMIR dialog;
        Use(dialog, [&] {
            EXPECT_EQ(Text(hand::FindChild(dialog.m_hWnd, 6110)), phone);
            EXPECT_EQ(Text(hand::FindChild(dialog.m_hWnd, 6118)), password);
        });
    };
    logIn("13800000001", "one");
    logIn("13800000002", "two");
    expect("13800000002", "two");
    CDlgLoginTESMIR again;
    Use(again, [&] {
        hand::Type("typed");
        EXPECT_EQ(Text(hand::FindChild(again.m_hWnd, 6118)), "typed") << "joins the remembered one";
    });
    CDlgLoginTESMIR other;
    Use(other, [&] {
        const std::pair<const char*, const char*> accounts[] = {
            {"13800000003", ""}, {"13800000001", "one"}, {"1380000000", ""}, {"13800000002", "two"}};
        for (const auto& [phone, password] : accounts) {
            Fill(other, 6110, phone);
            EXPECT_EQ(Text(hand::FindChild(other.m_hWnd, 6118)), password) << phone;
        }
        Click(other, 6118);
        hand::Type("typed");
        Fill(other, 6110, "13800000003");
        EXPECT_EQ(Text(hand::FindChild(other.m_hWnd, 6118)), "") << "begins with the password of another";
        Fill(other, 6118, "typed");
        Fill(other, 6110, "13800000002");
        EXPECT_EQ(Text(hand::FindChild(other.m_hWnd, 6118)), "typed");
    });
    CDlgLoginTESMIR dialog;
    Use(dialog, [&] { Click(dialog, 6119); });  // not to be remembered any more
    expect("13800000002", "");
}

}  // namespace
