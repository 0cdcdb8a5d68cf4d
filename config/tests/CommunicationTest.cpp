/*
 * Checks the server settings: sites, heartbeats, accounts, proxy and confirmations. The fixture
 * supplies the built-in document 3027, the tests change settings through Servers(), and NextStart
 * makes a new run read them back from the user's file. Services are numbers: 1 is Quote, 20
 * STARMarket, 1000 Trade, and a trade cell is 1000 plus its id. Secrets get a look at the stored
 * file as well, since reading them back would not show how they were written.
 */
#include "config/Communication.h"

#include <sys/stat.h>

#include "config/tests/TestInstallation.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_userFile[] = "system/lmrconfig/ServerUser.xml";

CommInfo Site(int service, const char* name, const char* ip, bool selected = false) {
    // The braces set the whole record to zero, so fields that are not filled below have a defined
    // value.
    CommInfo site{};
    site.type = service;
    site.selected = selected;
    text::Copy(site.name, name);
    text::Copy(site.ip, ip);
    site.port = 18526;
    return site;
}

class Communication : public TestInstallation {
protected:
    Communication() {
        Default(
            3027,
            "<Quote default='行情1'><site name='行情1' IP='10.0.0.1' port='18526' NetworkType='0'/>"
            "<HeartBeat value='30000'/></Quote>"
            "<STARMarket default='科创板'><site name='科创板' IP='10.0.0.2' port='8888'/></STARMarket>"
            "<Trade><site name='交易1' IP='10.0.0.3' port='7777'/><Cell id='1' default='一'><site name='一'/></Cell>"
            "<HeartBeat value='60000'/></Trade>"
            "<Switch><Trade value='1' Caption='交易'/><Quote value='1' Caption='行情'/><Info TestSpeed='1'/>"
            "<HK value='0'/></Switch>"
            "<AutoChooseBest auto='0' always='0'/><Account><SaveAccount value='0'/></Account><RegisterAccount/>"
            "<RickCheck/><NetworkArea value='0' display='0'/>"
            "<LegalizeString key='k' separate='0x01'><Item value='a=1'/><Item value='mac=%s'/></LegalizeString>");
    }
    IQxCommunication& Servers() { return *Settings().GetCommunication(); }
    // Takes the list method as a member pointer, so that configured and user sites are compared in
    // the same way. Texts joins the names with blanks.
    CString SiteNames(int (IQxCommunication::*list)(int, CArray<CommInfo*>*), int service) {
        return Texts([&](CStringArray* out) {
            CArray<CommInfo*> sites;
            (Servers().*list)(service, &sites);
            for (const CommInfo* site : sites)
                out->Add(site->name);
        });
    }
};

TEST_F(Communication, SitesAndTheChoiceAmongThemAreFoundAgain) {
    EXPECT_EQ(SiteNames(&IQxCommunication::GetSiteList, 1), "行情1");
    EXPECT_EQ(SiteNames(&IQxCommunication::GetSiteList, 1001), "一");
    EXPECT_EQ(SiteNames(&IQxCommunication::GetSiteList, 1002), "交易1");  // an unknown cell has those of all
    EXPECT_EQ(SiteNames(&IQxCommunication::GetUserSiteList, 1), "");
    CArray<CommInfo*> none;
    // A service that the settings do not know is told by -1, unlike an empty list.
    EXPECT_EQ(Servers().GetSiteList(12, &none), -1);

    CommInfo own = Site(1, "我的", "10.1.1.1", true), cell = Site(1001, "柜台", "10.1.1.2", true);
    CArray<CommInfo*> sites;
    sites.Add(&own);
    sites.Add(&cell);
    Servers().SetAllUserSiteLists(&sites);
    // The first array is empty and the second holds the user's sites; those marked as selected
    // become the default. Service 20 is in neither and must keep the default of the document.
    Servers().SetDefaultSites(&none, &sites);
    NextStart();

    EXPECT_EQ(SiteNames(&IQxCommunication::GetUserSiteList, 1), "我的");
    EXPECT_EQ(SiteNames(&IQxCommunication::GetUserSiteList, 1001), "柜台");
    EXPECT_EQ(Servers().GetDefaultSiteName(1), "我的");
    EXPECT_EQ(Servers().GetDefaultSiteName(1001), "柜台");
    EXPECT_EQ(Servers().GetDefaultSiteName(20), "科创板");

    CArray<CommInfo*> handedOut;  // our own records may come back
    Servers().GetUserSiteList(1, &handedOut);
    // The array points to records of the list that is being replaced. If the old list were dropped
    // before the array is read, the name would be lost here.
    Servers().SetUserSiteList(1, &handedOut);
    EXPECT_EQ(SiteNames(&IQxCommunication::GetUserSiteList, 1), "我的");
}

TEST_F(Communication, KnowsTheConfiguredServices) {
    EXPECT_EQ(Servers().HasServerConfig(1000), 1);
    // STARMarket has sites but no entry under Switch, and the entry is what counts here.
    EXPECT_EQ(Servers().HasServerConfig(20), 0);
    EXPECT_EQ(Servers().FindServerConfig(3)->testSpeed, 0);
    EXPECT_EQ(Servers().FindServerConfig(6)->testSpeed, 1);
    CString name;
    Servers().GetServerName(6, &name);
    // HK has no Caption in the document, so this name has another source.
    EXPECT_EQ(name, "港股");
    EXPECT_EQ(Servers().GetHeartBeat(1), 30000);
    // Cell 7 does not exist and gets the heartbeat of Trade. Service 2 has none in the document
    // and gets 10000.
    EXPECT_EQ(Servers().GetHeartBeat(1007), 60000);
    EXPECT_EQ(Servers().GetHeartBeat(2), 10000);
    // The separator is given as a number and follows each item, the last one too. The placeholder
    // %s is handed out unfilled.
    EXPECT_EQ(Servers().GetLegalizeString(), "a=1\x01mac=%s\x01");
}

TEST_F(Communication, PasswordsComeBackButAreNotReadableInTheFile) {
    // Four texts make one account, so eight texts are passed with a count of 2. The empty third
    // text of the second account must keep its place, which shows as two blanks in the joined
    // result.
    const CStringArray accounts = List({"138", "geheim\"1", "0a1b2c", "张三", "139", "anders", "", "李四"});
    EXPECT_EQ(Servers().SetLastLoginAccount("138"), 1);  // on a fresh file
    EXPECT_EQ(Servers().SetSavePwd(1), 1);
    EXPECT_EQ(Servers().SetRegisterAccounts(&accounts, 2), 1);
    Servers().SetLevel2Account("l2", "stufe2");
    // Saves at once, so that the file can be examined before the next start.
    EXPECT_EQ(Servers().Save(), 1);

    const std::string stored = Unpacked(c_userFile);
    for (const char* secret : {"geheim", "0a1b2c", "anders", "stufe2"})
        EXPECT_EQ(stored.find(secret), std::string::npos) << secret;
    struct stat rights;
    ASSERT_EQ(stat(paths::Native(c_userFile).c_str(), &rights), 0);
    // The mask drops the file type from st_mode; what remains lets only the owner read and write.
    EXPECT_EQ(rights.st_mode & 0777, 0600u);

    NextStart();
    EXPECT_EQ(Texts([&](auto* out) { Servers().GetRegisterAccount(out); }),
              "138 geheim\"1 0a1b2c 张三 139 anders  李四");
    CString name, password;
    EXPECT_EQ(Servers().GetLastLoginAccount(name), 1);
    EXPECT_EQ(name, "138");
    EXPECT_EQ(Servers().GetSavePwd(), 1);
    EXPECT_EQ(Servers().GetLevel2Account(name, password), 1);
    EXPECT_EQ(password, "stufe2");
}

TEST_F(Communication, OlderFilesHoldPlainPasswords) {
    files::Write(c_userFile,
                 Document("<RegisterAccount><ValtriRegisterAccount name='1' pwd='alt'/></RegisterAccount>"));
    // The missing third and fourth texts come back empty, hence the two blanks at the end.
    EXPECT_EQ(Texts([&](auto* out) { Servers().GetRegisterAccount(out); }), "1 alt  ");
}

TEST_F(Communication, AProxyPasswordInTheClearIsSealed) {
    files::Write(c_userFile, Document("<Proxy enable='1'><addr IP='10.9.9.9' userpwd='geheim'/></Proxy>"));
    ProxyInfo read{};
    Servers().GetProxy(&read);
    EXPECT_STREQ(read.userPwd, "geheim");
    NextStart();
    // The test has set nothing: reading the plain password is enough for the file to be written
    // anew with a sealed one.
    EXPECT_NE(Unpacked(c_userFile).find("sealed:"), std::string::npos);
}

TEST_F(Communication, ProxyAndConfirmationsAreFoundAgain) {
    // Must start as zeros, because memcmp below compares all bytes of the record, also those
    // behind the end of each text.
    ProxyInfo proxy{};
    text::Copy(proxy.proxyIp, "10.9.9.9");
    text::Copy(proxy.userPwd, "p\"w");
    proxy.proxyPort = 3128;
    proxy.enable = 1;
    Servers().SetProxy(&proxy);
    Servers().AddRiskConfirm("abc\"");
    // Differs from the third question below only in case: confirmations are compared exactly, so
    // "Abc" is unknown.
    Servers().AddRiskConfirm("ABC");
    Servers().SetNetworkArea(2, 1);
    const CStringArray triples = List({"n", "t", "c", "n2", "t", "d"});
    Servers().AddAccounts(&triples, 2);
    // Adds the first triple once more. It must not appear twice but move to the end, so the order
    // becomes n2, n.
    Servers().AddAccounts(&triples, 1);
    NextStart();

    EXPECT_NE(Unpacked(c_userFile).find("sealed:"), std::string::npos);
    ProxyInfo read{};
    EXPECT_EQ(Servers().GetProxy(&read), 1);
    EXPECT_EQ(memcmp(&read, &proxy, sizeof read), 0);
    EXPECT_EQ(Servers().HasRiskConfirm("abc\""), 1);
    EXPECT_EQ(Servers().HasRiskConfirm("ABC"), 1);
    EXPECT_EQ(Servers().HasRiskConfirm("Abc"), 0);
    int display = 0;
    EXPECT_EQ(Servers().GetNetworkArea(&display), 2);
    EXPECT_EQ(display, 1);
    EXPECT_EQ(Texts([&](auto* out) { Servers().GetAccounts(out, ""); }), "n2 t d n t c");
}

}  // namespace
