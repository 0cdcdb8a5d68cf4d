/*
 * Plays the upload and download of a user's own data, which are colours, marks and stock groups,
 * and the dialog that puts a stock into groups. The fixture logs in a trading account first, as
 * the transfers depend on one. The transfer tests change the local data between an upload and a
 * download, so what is found afterwards tells which copy won. Faults of the servers are set with
 * Command just before the transfer they are to hit.
 */
#include <random>

#include "config/Color.h"
#include "config/FindSettings.h"
#include "config/UserDataCfg.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/TimeLimits.h"
#include "tools/stocks/SelfBlockDlg.h"
#include "tools/tests/played/Fixture.h"
#include "tools/userdata/UserDefinedInfoMgr.h"
#include "trade/Account.h"
#include "trade/Orderix.h"
#include "trade/TradeData.h"
#include "trade/model/AccountLists.h"
#include "trade/model/StockLists.h"
#include "trade/testing/SmallMainWnd.h"

namespace {

using Dlg = CUserDefinedInfoMgr;
using Codes = std::vector<common::CodeID>;

// The local file behind the marks; its size and its neighbours are checked below.
constexpr char c_markFile[] = "system/lmrconfig/KZRCodeMarkUser.xml";

class UserData : public Transfers {
protected:
    UserData() {
        TimeLimits::Get().socketConnect = c_patience;  // the servers share this process, and may still play a new day
        LogIn();
    }
    ~UserData() override { Accounts().RemoveAccountsOfType(AccountType_Trade); }

    static void LogIn() {
        IAccount* account = Accounts().CreateAccount(AccountType_Trade);
        account->SetSiteId("1");
        account->SetAccountContent("10001");
        account->SetPassword("123456");
        Accounts().AddAccount(account);
        CString text;
        EXPECT_TRUE(account->Login(text, 0, 1, ""));
        Accounts().SetCurrentAccount(account);
        // The questions that follow a login would meet the faults that are meant for a transfer.
        ITradeDataCore& data = *account->GetTradeDataCore();
        // A changed id shows that a list has arrived even when it is empty, which a count could
        // not tell.
        const int noOrders = data.GetStockEntrustList()->GetListId(), noDeals = data.GetStockDealList()->GetListId();
        EXPECT_TRUE(Await([&] {
            return data.GetFundList()->GetCount() && data.GetStockEntrustList()->GetListId() != noOrders &&
                   data.GetStockDealList()->GetListId() != noDeals;
        }));
    }

    static IAccountMng& Accounts() { return *FindService<IOrderixObj>("Orderix.OrderixObj")->GetAccountMng(); }
    static IQxUserDataCfg& Marks() { return *FindSettings(&IQXInterfaceMng::GetUserDataCfg); }
    static void Mark(int type, const CString& text = "") {
        const QxCodeMark mark{type, "600000", text};
        Marks().SetCodeMark(&mark);
    }
    // The stock must have a mark already, as the result is used without a check; the tests set one
    // first.
    static int MarkType() { return Marks().GetCodeMark("600000")->type; }

    // Ticks the kinds, presses the button and confirms whatever box comes. It does not tell
    // success from failure, so callers must look at the data.
    static void Transfer(int button, std::vector<int> kinds = {Dlg::c_marksId}) {
        RunMenuWith("OpenUserDefinedMgr", [=] {
            const HWND dialog = Window("自定义信息管理");
            for (const int kind : kinds)
                CheckDlgButton(dialog, kind, BST_CHECKED);
            Press(dialog, button);
            ConfirmBox();
            PostMessage(dialog, WM_CLOSE, 0, 0);
        });
    }
};

TEST_F(UserData, ColoursMarksAndGroupsComeBack) {
    ISelfBlockManager& groups = *ISelfBlockManager::instance();
    IQxColor& colors = *FindSettings(&IQXInterfaceMng::GetColor);
    ASSERT_TRUE(Await([&] { return groups.isGroupExist("默认分组"); }));
    // The same digits stand for a stock in one market and an index in the other, so type and
    // market must survive the journey as well.
    const Codes members = {{common::TYPE_STOCK, common::MARKET_SZ, "000001"},
                           {common::TYPE_INDEX, common::MARKET_SH, "000001"},
                           {common::TYPE_STOCK, common::MARKET_BJ, "830799"}};
    groups.deleteGroup("运-1");  // an earlier download may have brought it
    ASSERT_TRUE(groups.addGroup("运-1").ok);
    for (const common::CodeID& code : members)
        groups.addStockToGroup("运-1", code);
    CString current;
    colors.GetCurrentSchemeName(&current);
    colors.CopyScheme("我的", current);
    CStringArray schemes, later;
    colors.GetSchemeNames(&schemes);
    ASSERT_EQ(schemes[schemes.GetUpperBound()], "我的");
    Mark(3);
    // The section is the customer's number from LogIn. The file must exist beforehand, because an
    // upload rewrites it but does not create it; the stale entry has to vanish.
    files::Write("system/lmrsetting/BlockNameToID.fi", "[10001]\r\ngone=77\r\n");
    const std::vector<int> all = {Dlg::c_colorsId, Dlg::c_marksId, Dlg::c_blocksId};
    Transfer(Dlg::c_uploadId, all);
    EXPECT_THAT(files::Read("system/lmrsetting/BlockNameToID.fi"),
                AllOf(testing::HasSubstr("运-1="), Not(testing::HasSubstr("gone"))));

    // The local copies are removed or changed, so that only the download can bring the old state
    // back.
    ASSERT_TRUE(groups.deleteGroup("运-1").ok);
    colors.DeleteScheme("我的");
    Mark(4);
    // Empties the notes, so that those compared below come from the download alone.
    Host().MainWnd().TakeNotes();
    Transfer(Dlg::c_downloadId, all);
    Codes back;
    groups.getGroupStocks("运-1", back);
    colors.GetSchemeNames(&later);
    // The order of the members is compared too.
    EXPECT_EQ(back, members);
    EXPECT_EQ(later.GetSize(), schemes.GetSize());
    EXPECT_EQ(MarkType(), 3);
    EXPECT_EQ(Host().MainWnd().TakeNotes(), "post 10011 message_from=0; send 1005; ");
}

TEST_F(UserData, AStockStaysInItsGroupWhenItsNewOneCannotTakeIt) {
    ISelfBlockManager& groups = *ISelfBlockManager::instance();
    ASSERT_TRUE(Await([&] { return groups.isGroupExist("默认分组"); }));
    const common::CodeID stock{common::TYPE_STOCK, common::MARKET_SH, "600036"};
    ASSERT_TRUE(groups.addStockToGroup("", stock).ok);
    IUtilane::CodeArray chosen;
    chosen.Add(*PropertyOf(stock));
    // First the server refuses both changes; in the second round the group is deleted while the
    // dialog still lists it.
    for (const bool isGone : {false, true}) {
        ASSERT_TRUE(groups.addGroup("满").ok);
        for (const char* change : {"addStocks", "moveStocks"}) {  // as when another machine has filled the group
            if (!isGone)
                Command("web refuse-next " + std::string(change));
        }
        hand::Meanwhile([&] {
            const HWND dialog = Window("添加自选");
            const int last = RowCount(dialog, CSelfBlockDlg::c_groupsId) - 1;
            // State image 1 is an empty tick box and 2 a ticked one: the first group is given up
            // and the last, newly added one is chosen.
            for (const auto& [row, tick] : {std::pair(0, 1), {last, 2}}) {
                LVITEM cell = {};
                cell.state = INDEXTOSTATEIMAGEMASK(tick);
                cell.stateMask = LVIS_STATEIMAGEMASK;
                SendDlgItemMessage(dialog, CSelfBlockDlg::c_groupsId, LVM_SETITEMSTATE, row, LPARAM(&cell));
            }
            if (isGone) {
                EXPECT_TRUE(groups.deleteGroup("满").ok);
            }
            Press(dialog, IDOK);
            if (isGone)
                ConfirmBox();
        });
        EXPECT_EQ(Tools().ShowSelfBlockMng(chosen, 0, 0), 1);
        // The refusal arrives after the dialog has closed, so the final state is awaited.
        EXPECT_TRUE(Await([&] { return groups.isStockInGroup(stock, "") && !groups.isStockInGroup(stock, "满"); }));
        if (!isGone) {
            // Removed so that the next round can add the group afresh.
            EXPECT_TRUE(groups.deleteGroup("满").ok);
        }
    }
}

TEST_F(UserData, AFailedTransferLeavesTheOldCopyOnBothSides) {
    Mark(1);
    // This is the good copy on the server; the two uploads that follow must fail without harming
    // it.
    Transfer(Dlg::c_uploadId);

    std::mt19937 dice;
    CString noise;
    // Each round makes the text 5000 times 8 = 40000 characters longer, until the file is larger
    // than 65535 bytes. The generator has its default seed, so each run gives the same text.
    while (files::Size(c_markFile) <= 0xFFFF) {
        for (int i = 0; i < 5000; ++i)
            noise.AppendFormat("%08x", static_cast<unsigned>(dice()));
        Mark(-1, noise);
    }
    Transfer(Dlg::c_uploadId);

    Mark(2);
    Command("gateway close");
    Command("gateway drop");
    Transfer(Dlg::c_uploadId);
    Command("gateway open");
    // The connection was dropped, so a new login is needed before the next transfer.
    Accounts().RemoveAccountsOfType(AccountType_Trade);
    LogIn();

    for (const char* fault : {"gateway cut 1", "broker other 1"}) {
        Transfer(Dlg::c_downloadId, {Dlg::c_blocksId});  // the line stands again
        Command(fault);
        Transfer(Dlg::c_downloadId);
        // The failed download must leave the local mark as it was.
        EXPECT_EQ(MarkType(), 2) << fault;
    }
    Transfer(Dlg::c_downloadId);
    // Mark 1 comes back, neither -1 nor 2: both failed uploads left the server's copy alone.
    EXPECT_EQ(MarkType(), 1);
    // No temporary or second copy may remain beside the file.
    EXPECT_EQ(files::Find(std::string(c_markFile) + "*").size(), 1u);

    Mark(5);
    Accounts().RemoveAccountsOfType(AccountType_Trade);
    // With no account logged in, the download must not touch the local mark.
    Transfer(Dlg::c_downloadId);
    EXPECT_EQ(MarkType(), 5);
}

}  // namespace
