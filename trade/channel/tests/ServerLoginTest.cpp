#include "config/TradeConfig.h"
#include "helpers/text/Paths.h"
#include "platform/system/Files.h"
#include "platform/user/Dialog.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Bytes.h"
#include "trade/channel/Ciphers.h"
#include "trade/channel/ServerLogins.h"
#include "trade/channel/UiThread.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/channel/tests/Scripted.h"

namespace {

class ServerLogin : public CoreFixture {
protected:
    static IAccount* NewServerAccount(int type, const char* password = "123456") {
        IAccount* account = Accounts().CreateAccount(type);
        account->SetAccountContent("velmora");
        account->SetPassword(password);
        Accounts().AddAccount(account);
        return account;
    }

    // Waits for a message box and closes it.
    bool CloseBox() {
        CloseBoxLater();
        return PumpUntil([this] { return m_boxes > 0; });
    }

    CString m_text;

private:
    void CloseBoxLater() {
        m_timer.Start(10, [this] {
            const HWND box = FindWindow(nullptr, "提示");
            if (!box)
                return CloseBoxLater();
            ++m_boxes;
            PostMessage(box, WM_COMMAND, IDOK, 0);
        });
    }

    COneShotTimer m_timer;
    int m_boxes = 0;
};

TEST_F(ServerLogin, EachKindLogsInAndMostFindBackByThemselves) {
    std::vector<std::pair<IAccount*, int>> lines;
    for (int type = AccountType_Level1; type <= 21; ++type) {
        IAccount* account = NewServerAccount(type);
        const bool hasLogin = type != AccountType_Server9002 && type != 21;
        EXPECT_FALSE(account->Login(m_text, 0, 0, "")) << type;
        EXPECT_EQ(account->Login(m_text, 0, 1, ""), hasLogin) << type;
        EXPECT_EQ(account->GetServerText().IsEmpty(), !hasLogin || type == AccountType_Vexa || type >= 18) << type;
        if (hasLogin)
            lines.emplace_back(account, account->GetConnectHandle());
    }
    Command("gateway drop");
    for (const auto& [account, line] : lines) {
        const int type = account->GetAccountType();
        if (type == AccountType_Foreign || type == AccountType_HKLevel2 || type == AccountType_PushInfo)
            EXPECT_TRUE(PumpUntil([&] { return !account->IsConnected() && !account->IsLoggingIn(); })) << type;
        else
            EXPECT_TRUE(AwaitNewLogin(*account, line)) << type;
    }
}

TEST_F(ServerLogin, ARefusalIsNoLoginAndTheNextTryGetsANewLine) {
    for (const int type : {AccountType_Level1, AccountType_Level2, AccountType_Center, AccountType_PushInfo}) {
        IAccount* account = NewServerAccount(type);
        Command("gateway refuse-login 7");
        EXPECT_FALSE(account->Login(m_text, 0, 1, "") || account->IsConnected()) << type;
        Command("well");
        EXPECT_TRUE(account->Login(m_text, 0, 1, "")) << type;
    }
    EXPECT_FALSE(NewServerAccount(AccountType_HKLevel2, "wrong")->Login(m_text, 0, 1, ""));
    EXPECT_EQ(m_text, "登录被拒绝，请核对用户名和密码！");
}

TEST_F(ServerLogin, NoAnswerOrAnUnreadableOneIsNoSynchronisation) {
    ScriptedChannels lines;
    lines.answers = {"rubbish"};
    for (int i = 0; i < 2; ++i)
        EXPECT_FALSE(NewServerAccount(AccountType_Information)->Login(m_text, 0, 1, ""));
    EXPECT_EQ(lines.sent.size(), 2u);
}

TEST_F(ServerLogin, PacketsCarryThePasswordOfTheirKind) {
    const TradeSecrets& secrets = Services().config->GetSecrets();
    const auto packet = [](int type) { return BuildServerLoginPacket(*FindServerLoginKind(type), type, 0); };
    Services().legalizedKinds.clear();
    EXPECT_EQ(packet(AccountType_Level1).size(), 156u);
    EXPECT_EQ(packet(AccountType_Level1).substr(0, 20), std::string("\2\1\0\0\2\0\0\0\0\0\0\0\0\0\0\0\x11\0\4\0", 20));
    EXPECT_STREQ(packet(AccountType_Level1).c_str() + 84, "1");
    EXPECT_STREQ(packet(AccountType_Futures).c_str() + 84, "");
    EXPECT_STREQ(packet(AccountType_HK).c_str() + 84, DesEncryptText("", secrets.cipherKey));

    Services().legalizedKinds = {5, 20};
    Services().legalizeString = "%s%s%n";
    Services().legalizeKey = "key";
    const std::string enciphered = packet(AccountType_Futures);
    const int length = Services().channelManager->GetMacAddress(0).GetLength() + 4;
    EXPECT_EQ(int(enciphered.size()), 20 + length);
    EXPECT_EQ(enciphered[3], 16);
    EXPECT_EQ(ReadAt<int16_t>(enciphered, 16), -length);
    EXPECT_EQ(packet(AccountType_STARMarket).size(), 156u);
}

TEST_F(ServerLogin, InformationPathsAreKeptWholeAndTheUnknownOnesAlsoAsATree) {
    const CString folder = GetFolderByKind(FOLDER_SETTING);
    const std::string answer = "stray\n[新资讯路径]\na=1\n[要闻]\nb=2\nempty=\nrubbish\n[用户权限]\nc=\n";
    StoreInformationPaths(answer, true);
    EXPECT_EQ(files::Read(folder + "infopath.ini"), answer);
    StoreInformationPaths("[用户权限]\nc=3\n", true);
    StoreInformationPaths("[商品]\nd=4\n", false);
    EXPECT_EQ(files::Read(folder + "infopath.ini"), "[商品]\nd=4\n");
    StoreInformationPaths("[长]\nd=" + std::string(1 << 20, 'x'), true);
    EXPECT_EQ(files::Read(folder + "InfoTree.ini"), "[要闻]\r\nb=2\r\n");
}

TEST_F(ServerLogin, Level2RightsFollowTheRows) {
    const struct {
        std::string rows;
        bool loggedIn;
        int shanghai, shenzhen;
        const char* text;
    } cases[] = {
        {"2 2 vc_service_name c_pro_status level2 1 sz_level2 2", true, 3, 1, ""},
        {"2 3 vc_service_name c_pro_status level2 1 level2 3 level2 9", true, 2, 0, ""},
        {"2 1 error_no error_info -1 no", false, 0, 0, "[level2登录失败]错误号:-1，错误信息:no"},
        {"1 1 a " + std::string(993, 'x'), true, 0, 0, ""},
        {"1 1 a " + std::string(994, 'x'), false, 0, 0, ""},
    };
    ScriptedChannels lines;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.rows.substr(0, 60));
        std::string head = "\x0D\1" + std::string(22, '\0');  // type 269
        PutAt(head, 20, int32_t(test.rows.size() + 1));
        lines.answers = {head + WireRows(test.rows), head};
        IAccount* account = NewServerAccount(AccountType_Level2);
        CString text;
        EXPECT_EQ(account->Login(text, 0, 1, ""), test.loggedIn);
        EXPECT_EQ(account->GetShLevel2State(), test.shanghai);
        EXPECT_EQ(account->GetSzLevel2State(), test.shenzhen);
        EXPECT_EQ(text, test.text);
    }
}

TEST_F(ServerLogin, ALevel2LoginThatIsTakenOverTellsItsUser) {
    IAccount* account = NewServerAccount(AccountType_Level2);
    ASSERT_TRUE(account->Login(m_text, 0, 1, ""));
    ASSERT_EQ(Command("broker offline velmora"), "ok");
    ASSERT_TRUE(CloseBox());
    EXPECT_EQ(account->GetStatus(), AccountStatus_ForcedOffline);
    EXPECT_EQ(account->GetConnectHandle() + account->IsLoggedIn() + account->IsLoggingIn(), 0);
}

TEST_F(ServerLogin, AFailedMoveToAnotherAddressKeepsTheOldLine) {
    IAccount* account = NewServerAccount(AccountType_Level1);
    ASSERT_TRUE(account->Login(m_text, 0, 1, ""));
    const int line = account->GetConnectHandle();
    account->ReconnectTo("127.0.0.1:1");
    ASSERT_TRUE(CloseBox());
    ASSERT_TRUE(PumpUntil([&] { return !account->IsLoggingIn(); }));
    EXPECT_EQ(account->GetStatus(), AccountStatus_LoginFailed);
    EXPECT_TRUE(account->IsLoggedIn() && account->IsConnected());
    EXPECT_EQ(account->GetConnectHandle(), line);

    account->ReconnectTo(Services().channelManager->GetConnectInfos(1).at(0).name);
    EXPECT_TRUE(AwaitNewLogin(*account, line));
}

}  // namespace
