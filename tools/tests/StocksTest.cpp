#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "tools/stocks/RelatedInfoDlg.h"
#include "tools/stocks/SelectStockDlg.h"
#include "tools/stocks/SelfBlockDlg.h"
#include "tools/stocks/SelfBlockMngWnd.h"
#include "tools/stocks/StockImport.h"
#include "tools/tests/Fixture.h"

using testing::ElementsAre;

TEST_F(Tools, ChooserKeepsTheOrderAndCancelKeepsTheCallersArray) {
    IUtilane::CodeArray codes = Stocks({7});
    const auto chooseAnd = [&](int button) {
        return With(
            [=] {
                const HWND dialog = Window("选择代码");
                // The code is taken with its market, in wide digits and plain. The third text
                // repeats the first stock and must not add it again, hence two results.
                for (const char* typed : {"600002.SH", "６００００１", "600002"}) {
                    SetDlgItemText(dialog, CSelectStockDlg::c_inputId, typed);
                    Press(dialog, CSelectStockDlg::c_addId);
                }
                Press(dialog, button);
            },
            [&] { return service.SelectStocks(codes, nullptr); });
    };
    // Cancel comes first, since it has to leave the stock 7 in the array for the check after it.
    EXPECT_EQ(chooseAnd(IDCANCEL), 0);
    EXPECT_EQ(codes[0].name, "股票7");
    // The chosen stocks replace the array: stock 7 is not among the two, and 2 stands before 1 as
    // it was typed.
    ASSERT_EQ(chooseAnd(IDOK), 2);
    EXPECT_EQ(codes[0].name + codes[1].name, "股票2股票1");
}

TEST_F(Tools, ChooserBringsNothingBackThatWasRemoved) {
    // A text left in the input field or a row still marked in the list could each bring the
    // removed stock back on OK. Only the last case, in which the row is clicked again after the
    // removal, may return a stock.
    for (const auto& [typed, isMarkedAnew] : {std::pair("600003", false), {"", false}, {"", true}}) {
        IUtilane::CodeArray codes;
        const int count = With(
            [typed, isMarkedAnew] {
                const HWND dialog = Window("选择代码"), members = GetDlgItem(dialog, CSelectStockDlg::c_membersId);
                SetDlgItemText(dialog, CSelectStockDlg::c_inputId, typed);
                Select(members, 0);
                NMITEMACTIVATE twice{};
                // The notice of a double click is sent to the dialog directly; it adds the member
                // that the following lines select and remove.
                twice.hdr = {members, CSelectStockDlg::c_membersId, static_cast<UINT>(NM_DBLCLK)};
                SendMessage(dialog, WM_NOTIFY, CSelectStockDlg::c_membersId, reinterpret_cast<LPARAM>(&twice));
                Select(GetDlgItem(dialog, CSelectStockDlg::c_chosenId), 0);
                Press(dialog, CSelectStockDlg::c_removeId);
                CRect row;
                SendMessage(members, LVM_GETITEMRECT, 0, LPARAM(&row));
                if (isMarkedAnew)
                    hand::Click(members, row.CenterPoint());
                Press(dialog, IDOK);
            },
            [&] { return service.SelectStocks(codes, nullptr); });
        // The flag serves as the expected number: 0 when nothing was marked anew, otherwise 1.
        EXPECT_EQ(count, isMarkedAnew) << typed;
    }
}

TEST_F(Tools, ChooserTakesInitialsAndShowsWhatTheyMayMean) {
    IUtilane::CodeArray codes;
    const int count = With(
        [] {
            const HWND dialog = Window("选择代码"), members = GetDlgItem(dialog, CSelectStockDlg::c_membersId);
            hand::Click(GetDlgItem(dialog, CSelectStockDlg::c_inputId));
            // The initials of 股票, which begin the names of all eight stocks. The 3 that follows
            // leaves one of them for Return to take.
            hand::Type("gp");
            EXPECT_EQ(SendMessage(members, LVM_GETITEMCOUNT, 0, 0), 8);
            hand::Type("3");
            hand::Key(VK_RETURN);
            // An x fits nothing and brings up a box. Once it is wiped out, the last Return accepts
            // the dialog, with the one stock chosen before.
            hand::Type("x");
            hand::Key(VK_RETURN);
            AnswerBox();
            hand::Key(VK_BACK);
            hand::Key(VK_RETURN);
        },
        [&] { return service.SelectStocks(codes, nullptr); });
    ASSERT_EQ(count, 1);
    EXPECT_EQ(codes[0].name, "股票3");
}

TEST_F(Tools, AStockMovesBetweenGroupsUnlessTheOtherIsFull) {
    market.groups["A"] = {market.Stock(4), market.Stock(5), market.Stock(6), market.Stock(7)};  // the first row
    // Ticks group A and unticks the default group, so accepting would move stock 0 from one to the
    // other.
    const auto move = [&](bool isRefused) {
        return With(
            [=] {
                const HWND dialog = Window("添加自选"), list = GetDlgItem(dialog, CSelfBlockDlg::c_groupsId);
                Tick(list, 0, true);
                Tick(list, 1, false);
                Press(dialog, IDOK);
                if (isRefused)
                    AnswerBox();
            },
            [&] { return service.ShowSelfBlockMng(Stocks({0}), 0, 0); });
    };
    // A holds four stocks already and is full. The move must fail as a whole: stock 0 stays in the
    // default group, which keeps its four, and nobody is told.
    market.groupLimit = 4;
    move(true);
    EXPECT_EQ(market.groups["默认分组"].size(), 4u);
    EXPECT_EQ(program.TakeNotes(), "");

    // With room for a fifth, the stock goes to the end of A and leaves the default group with
    // three. The main window hears of it once.
    market.groupLimit = 5;
    EXPECT_EQ(move(false), 1);
    EXPECT_EQ(market.groups["A"].back(), market.Stock(0));
    EXPECT_EQ(market.groups["默认分组"].size(), 3u);
    EXPECT_EQ(program.TakeNotes(), "post 10011 message_from=0; ");
}

TEST_F(Tools, ARefusedNameOfAGroupCanBeMended) {
    With(
        [] {
            const HWND dialog = Window("添加自选");
            Press(dialog, CSelfBlockDlg::c_newId);
            // Waiting for the caption makes sure that the dialog is there to receive the keys.
            Window("新建分组");
            hand::Type("a/b");
            hand::Key(VK_RETURN);
            AnswerBox();
            Window("新建分组");
            // The dialog is back with the refused a/b in it. End and Left put the caret before the
            // b, and Back removes the slash, which leaves ab.
            hand::Key(VK_END);
            hand::Key(VK_LEFT);
            hand::Key(VK_BACK);
            hand::Key(VK_RETURN);
            const HWND list = GetDlgItem(dialog, CSelfBlockDlg::c_groupsId);
            // The default group and the new one. The group remains although the outer dialog is
            // cancelled afterwards.
            EXPECT_TRUE(hand::WaitUntil([=] { return SendMessage(list, LVM_GETITEMCOUNT, 0, 0) == 2; }));
            Press(dialog, IDCANCEL);
        },
        [&] { return service.ShowSelfBlockMng(Stocks({0}), 0, 0); });
    EXPECT_TRUE(market.groups.contains("ab"));
}

TEST_F(Tools, ManagerMovesTheSelectedStocksAndEndsWithTheProgram) {
    service.ShowSelfBlockMngWnd(nullptr);
    const HWND manager = Window("自选股管理"), list = GetDlgItem(manager, CSelfBlockMngWnd::c_stocksId);
    const auto stock = StandInMarket::Stock;
    // Stocks 0 and 3 stay selected through all three buttons, as the selection follows the stocks
    // to their new rows.
    Select(list, 0);
    Select(list, 3);
    Press(manager, CSelfBlockMngWnd::c_downId);
    // Stock 0 changes places with 1, while 3 is at the end already and stays.
    EXPECT_THAT(market.groups["默认分组"], ElementsAre(stock(1), stock(0), stock(2), stock(3)));
    Press(manager, CSelfBlockMngWnd::c_topId);
    // Both go to the top and keep their order among themselves, 0 before 3.
    EXPECT_THAT(market.groups["默认分组"], ElementsAre(stock(0), stock(3), stock(1), stock(2)));
    Press(manager, CSelfBlockMngWnd::c_removeId);
    EXPECT_THAT(market.groups["默认分组"], ElementsAre(stock(1), stock(2)));

    // Closing the service takes the open manager window with it and ends its listening to the
    // market. A later call to add stocks is turned down with 0.
    service.Close();
    EXPECT_TRUE(!IsWindow(manager) && market.listeners.empty());
    EXPECT_EQ(service.ShowSelfBlockMng(Stocks({0}), 0, 0), 0);
}

TEST_F(Tools, ManagerMovesNeighboursTogether) {
    service.ShowSelfBlockMngWnd(nullptr);
    const HWND manager = Window("自选股管理"), list = GetDlgItem(manager, CSelfBlockMngWnd::c_stocksId);
    const auto stock = StandInMarket::Stock;
    Select(list, 1);
    Select(list, 2);
    // Stocks 1 and 2 move as a block. Down puts them behind 3, and a second time changes nothing,
    // not even their order; up returns them, then lifts them over 0 and stops at the top. The last
    // step leads back to the start.
    const struct {
        int button;
        std::vector<int> order;
    } steps[] = {{CSelfBlockMngWnd::c_downId, {0, 3, 1, 2}}, {CSelfBlockMngWnd::c_downId, {0, 3, 1, 2}},
                 {CSelfBlockMngWnd::c_upId, {0, 1, 2, 3}},   {CSelfBlockMngWnd::c_upId, {1, 2, 0, 3}},
                 {CSelfBlockMngWnd::c_upId, {1, 2, 0, 3}},   {CSelfBlockMngWnd::c_downId, {0, 1, 2, 3}}};
    for (const auto& [button, order] : steps) {
        Press(manager, button);
        std::vector<common::CodeID> expected;
        for (const int number : order)
            expected.push_back(stock(number));
        EXPECT_EQ(market.groups["默认分组"], expected);
    }
}

TEST_F(Tools, ManagerAsksForTheGroupsEachTimeItIsOpened) {
    // The index alone creates the group, without any stocks.
    market.groups["A"];
    // The second answer of the server is shorter than the first, so rows left over from the first
    // opening would show.
    for (const size_t stocks : {3, 1}) {
        market.groupsOnServer = {{"A", {market.members.begin(), market.members.begin() + stocks}}};
        service.ShowSelfBlockMngWnd(nullptr);
        // The groups may arrive after the window has opened, so the rows are counted only when
        // things are quiet.
        hand::Settle();
        const HWND manager = Window("自选股管理");
        EXPECT_EQ(SendMessage(GetDlgItem(manager, CSelfBlockMngWnd::c_stocksId), LVM_GETITEMCOUNT, 0, 0),
                  LRESULT(stocks));
        Press(manager, IDCANCEL);
    }
}

TEST_F(Tools, ManagerExportsAGroupThatAnotherMachineDeletesMeanwhile) {
    const std::string path = paths::InstallationFolder() + "group.csv";
    service.ShowSelfBlockMngWnd(nullptr);
    hand::Meanwhile([&] {
        EXPECT_TRUE(hand::WaitUntil(FileBox, c_patience));
        // The group is erased while the file dialog is open, on the thread of the frame, since
        // these steps do not run there themselves.
        CallOnThreadOf(frame, [&] { market.groups.erase("默认分组"); });
        ChooseFile(path);
        AnswerBox();
    });
    Press(Window("自选股管理"), CSelfBlockMngWnd::c_exportId);
    hand::Settle();
    // All four stocks are in the file, so the export must have taken them before it asked for the
    // name.
    EXPECT_EQ(FindCodesIn(files::Read(path)).known.size(), 4u);
}

TEST_F(Tools, ImportFindsTheKnownCodesOfAText) {
    using namespace std::string_literals;
    const tools::Securities exported = tools::SecuritiesOf({market.Stock(3), market.Stock(1)});
    EXPECT_THAT(CodeFileOf(exported, true), testing::HasSubstr("600003.SH.stock,"));
    // Each text stands with the names found, in order, and after a blank the number of codes that
    // are not known. In the list with 平安银行, only 600001 is in the market: 1, 2415 and sz000002
    // make the 3. Under 总量 the 600004 is a quantity and is left out, while 600001,600005 gives two
    // stocks. The text with BM and zero bytes is no list at all and yields nothing, not even its
    // 600001.
    const std::pair<std::string, const char*> cases[] = {
        {CodeFileOf(exported, false), "股票3股票1 0"},
        {CodeFileOf(exported, true), "股票3股票1 0"},
        {CodeFileOf({}, false) + CodeFileOf(exported, false) + CodeFileOf(exported, true), "股票3股票1 0"},
        {"\"代码\",\"名称\"\r\n\"600002\",\"股票2\"\r\n=\"600001\",\"a,b\"\r\n", "股票2股票1 0"},
        {"代码,名称,现价\r\n1,平安银行,10.5\r\n600001,股票1,12345\r\n2415,海康威视,30\r\nsz000002\r\n", "股票1 3"},
        {"\xEF\xBB\xBF"
         "600001;999999,600002.SH 600001\r\n",
         "股票1股票2 1"},
        {"\xFF\xFE"
         "6\0"
         "0\0"
         "0\0"
         "0\0"
         "0\0"
         "4\0"s,
         "股票4 0"},
        {"BM\0\0 600001 "s, " 0"},
        {"1,000001,甲指数,8\r\n2,600001,股票1\r\n3,000001,甲银行\r\n", "甲指数股票1甲银行 0"},
        {text::GbkToUtf8("1,,1,甲指数,8\n2,,600001,股票1\n3,,1,甲银行\n4,,2,乙银行\n"), "甲指数股票1甲银行 1"},
        {"000001\r\n1\r\n", "甲银行 1"},
        {"600001,甲指数ETF,1\r\n600002,股票2,1\r\n", "股票1股票2 0"},  // a piece of each
        {"600002，股票2\r\n600001　股票1\r\n６０００３；\r\n", "股票2股票1 1"},
        {"代码,名称,总量\r\n600002,股票2,600004\r\n600003.SH,股票3,600004\r\n600001,600005\r\n",
         "股票2股票3股票1股票5 0"},
        {"000001,甲指数\r\n", "甲指数 0"},  // as in a longer file
        {"1,甲银行", "甲银行 0"},
        {"600001 股票1 600002 XD股票2 1 甲指数", "股票1股票2甲指数 0"},
    };
    // Two securities share the code 000001, so the name beside it has to decide. A bare 000001
    // means the stock, while 000001 with 甲指数 means the index. The name also helps where the zeros
    // are lost: 1 with 甲银行 is found, but a 1 alone is counted as unknown.
    const std::pair<common::CodeID, const char*> namesakes[] = {
        {{common::TYPE_STOCK, common::MARKET_SZ, "000001"}, "甲银行"},
        {{common::TYPE_INDEX, common::MARKET_SH, "000001"}, "甲指数"}};
    for (const auto& [code, name] : namesakes) {
        common::CodeProperty security;
        security.code = code;
        security.name = name;
        market.properties[code] = std::make_shared<common::CodeProperty>(security);
    }
    // Runs only after both namesakes have joined the market, because the texts are looked up
    // there.
    for (const auto& [content, expected] : cases) {
        const FoundCodes found = FindCodesIn(content);
        std::string names;
        for (const common::CodeProperty& security : found.known)
            names += security.name;
        EXPECT_EQ(names + " " + std::to_string(found.unknown), expected);
    }
}

TEST_F(Tools, ImportSaysHowMuchOfTheFileItDoesNotKnow) {
    const std::string path = paths::InstallationFolder() + "codes.csv";
    // One code of the market and two short numbers without names, which gives the 1 and the 2 in
    // the dialog's text.
    files::Write(path, "600001\r\n2\r\n3\r\n");
    hand::Meanwhile([=] {
        ChooseFile(path);
        const HWND dialog = ::GetParent(hand::WaitForText("共 1 只代码，另有 2 个无法识别", c_patience));
        Press(dialog, IDOK);
    });
    service.ShowSelfStockInput(nullptr);
    hand::Settle();
    // 600001 was in the default group before, so accepting the import leaves its four stocks as
    // they are.
    EXPECT_EQ(market.groups["默认分组"].size(), 4u) << "it is there already";
}

TEST(RelatedInfo, OpensOnlyAddressesOfTheWeb) {
    std::vector<RelatedItem> items;
    // Neither a text that is no JSON nor an answer with a code other than 0 may pass; the check
    // fails if either is accepted.
    EXPECT_FALSE(ReadRelatedItems("<html>", "", items) || ReadRelatedItems(R"({"code":300})", "", items));
    ASSERT_TRUE(ReadRelatedItems(R"({"code":0,"result":[7,{"title":"a","url":"file:///etc/passwd"},
        {"title":"b","url":"HTTPS://x/y","info_publ_date":"2024-05-13 18:30:00"}]})",
                                 "", items));
    // The 7 is no object and is skipped. The item with the file address stays in the list, but its
    // address is emptied.
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].address, "");
    // The scheme is recognised in capitals too and kept as written. Of the time only the date, its
    // first ten characters, remains.
    EXPECT_EQ(items[1].date + items[1].address, "2024-05-13HTTPS://x/y");
}
