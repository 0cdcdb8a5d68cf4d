// The user's groups, the market's tabs, and their dialogs.
#include <numeric>

#include "config/Color.h"
#include "config/ReportColumn.h"
#include "keyboard/KeyCommands.h"
#include "marketdata/IRealTimeQuote.h"
#include "reports/dialogs/BulkOperationDlg.h"
#include "reports/dialogs/ColumnSetting.h"
#include "reports/dialogs/SwitchBlockDlg.h"
#include "reports/market/MarketReport.h"
#include "reports/table/Marks.h"
#include "reports/tests/Fixture.h"

namespace {

// Joins the last characters of the codes, so a list of stocks reads as short text. Stock 2 has the
// code 600002 and gives "2", and the stocks 1, 2, 0, 3 give "1203". Stocks whose numbers differ by
// ten look alike here. Each code must have at least one character, as back() is taken of it; an
// empty list gives "".
std::string Numbers(const CodeList& codes) {
    std::string numbers;
    for (const common::CodeID& code : codes)
        numbers += code.code.back();
    return numbers;
}

// Leaves the widths out, so that two sets compare equal when the same columns stand in the same
// order.
std::vector<int> IdsOf(const ColumnWidths& columns) {
    std::vector<int> ids;
    for (const ColumnWidth& column : columns)
        ids.push_back(column.id);
    return ids;
}

// The entry that takes a stock out of its group, in the menu of the selected row.
std::string DeleteEntry(IDrawBase& table) {
    // Stays empty if the menu has no entry with the command 4842, and a comparison with the
    // expected text then fails.
    char text[64] = "";
    // The steps are handed over before the key is pressed, because the entry can be read only
    // while the menu is open, and OnKey is busy with the menu then.
    hand::Meanwhile([&] {
        // "#32768" is the window class that Windows gives to popup menus, and MN_GETHMENU asks
        // such a window for the handle of its menu.
        const LRESULT menu = SendMessage(FindWindow("#32768", nullptr), MN_GETHMENU, 0, 0);
        GetMenuString(reinterpret_cast<HMENU>(menu), 4842, text, sizeof text, MF_BYCOMMAND);
        // Closes the menu without choosing an entry, so that reading the text changes no group.
        hand::Key(VK_ESCAPE);
    });
    table.OnKey(VK_APPS, 1, 0);
    hand::Settle();
    return text;
}

// Waits for the text before the click, since the window that shows it may still be on its way.
void ClickText(const char* text) {
    hand::Click(hand::WaitForText(text, 20000));
}

// Fixture for the report on the user's own groups. Rows of securities count from 1, so after the
// constructor row 1 shows stock 0 and row 4 shows stock 3. Tests that speak of a row and then of a
// stock rely on this shift by one.
class SelfReport : public TableTest<CDrawQuoteReportSelfBlock> {
protected:
    SelfReport() {
        Open({{"Page", "行情"}, {"code", "-1"}, {"HorScroll", "1"}, {"defaultSort", "25"}, {"defaultSortType", "2"}});
        // The page has its four rows before a test begins, and the first of them is selected. A
        // test that sorts or switches has to answer again for the new request.
        Answer({0, 1, 2, 3});
    }
    // Looks the group up with operator[], so asking for a name that is not there gives "" and also
    // adds an empty group of that name to the market.
    std::string Group(const char* name = "默认分组") { return Numbers(market.groups[name]); }
    CPoint Name(int row) { return Place(table->GetColumnIndex(COLUMN_NAME), row); }
    std::string ShownCode(int row) { return Text(table->GetColumnIndex(COLUMN_CODE), row); }
};

// An empty list would say that the groups are lost.
TEST_F(SelfReport, SaysThatItLoadsUntilTheServerHasToldTheGroups) {
    // Looks for writing in the middle of the table: it takes the colour 200 pixels to the left as
    // the ground and goes through the 80 pixels around the centre. If x gets to 40, they all had
    // the ground's colour and no notice is there.
    const auto hasNotice = [&] {
        const CPoint middle = table->GetTableRect().CenterPoint();
        const COLORREF ground = hand::PixelAt(host, middle + CPoint(-200, 0));
        int x = -40;
        while (x < 40 && hand::PixelAt(host, middle + CPoint(x, 0)) == ground)
            ++x;
        return x < 40;
    };
    market.groups.clear();
    // Both rounds have no stocks to show. In the first the market does not know the groups and the
    // notice must be there; in the second the group is known to be empty and it must be gone.
    for (const bool isKnown : {false, true}) {
        market.knowsGroups = isKnown;
        if (isKnown)
            market.groups["默认分组"] = {};
        market.ChangedGroups();
        hand::Settle();
        EXPECT_NE(hasNotice(), isKnown);
    }
}

// Stock 0 is selected from the start and SetActiveRow(3) adds stock 2. The second answer turns the
// order round, so they now stand in rows 4 and 2. Delete has to go by the securities: "0123"
// becomes "13", and the next request asks for just those two.
TEST_F(SelfReport, DeleteTakesTheSecuritiesThatWereSelectedWhereverTheyStandNow) {
    table->SetActiveRow(3);
    Answer({3, 2, 1, 0});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Group(), "13");
    EXPECT_EQ(Numbers(market.Last().codes), "13");
}

TEST_F(SelfReport, DeleteSelectsWhatMovesIntoTheGapAndActsOncePerPress) {
    table->SetSort(COLUMN_CHANGE_RATE, common::SORT_DESCENDING, false);
    Answer({3, 1, 0, 2});
    // In the order 3, 1, 0, 2 the second row is stock 1.
    hand::Click(host, Name(2));
    table->OnKey(VK_DELETE, 1, 0);
    // This bit of the key's flags says that the key was already down, as in the repeats while it
    // is held. Without a look at it, the second call would also take stock 0, which has just been
    // selected.
    constexpr UINT held = 0x4000;
    table->OnKey(VK_DELETE, 1, held);
    EXPECT_EQ(Group(), "023");
    // Stock 0 stood behind the deleted one and has moved up into row 2, so the selection goes to
    // it.
    EXPECT_EQ(Numbers(table->GetSelectedCodes()), "0");
    // Puts the selected stock 0 in the last row. When it is deleted nothing moves up, and the
    // selection goes to the row before it, stock 3.
    Answer({2, 3, 0});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Group(), "23");
    EXPECT_EQ(Numbers(table->GetSelectedCodes()), "3") << "behind the last there is no gap";
}

TEST_F(SelfReport, DeleteFirstShowsASelectionThatIsOutOfSight) {
    StandInMarket::Codes& group = market.groups["默认分组"];
    // Lengthens the group to 40 stocks, more than the table shows at a time, so that a selected
    // row can be scrolled out of sight.
    for (int stock = 4; stock < 40; ++stock)
        group.push_back(StandInMarket::Stock(stock));
    market.ChangedGroups();
    hand::Settle();
    hand::Click(host, Name(2));
    // Scrolls the selected row 2 out at the top. The first Delete may then only bring it back,
    // which leaves 40 stocks and the position 1; the second one, with the row in view, takes stock
    // 1.
    table->IScrollNotify_SetPosition(9, 1, 1);
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(group.size(), 40u);
    EXPECT_EQ(table->GetMove().y, 1);
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(group.size(), 39u);
    EXPECT_FALSE(std::ranges::count(group, StandInMarket::Stock(1)));
}

TEST_F(SelfReport, DeleteFirstFindsASelectionThatASortHasPutOnAPageNotFetched) {
    StandInMarket::Codes& group = market.groups["默认分组"];
    // With 130 stocks the sorted list comes in pages, and the selected row can lie on one that has
    // not been asked for.
    group.assign(market.members.begin(), market.members.begin() + 130);
    market.ChangedGroups();
    hand::Settle();
    hand::Click(host, Name(2));
    table->SetSort(COLUMN_CHANGE_RATE, common::SORT_DESCENDING, false);
    std::vector<int> order(130);
    // Filling from the back gives 129, 128, ... 0. The first 50 rows are therefore the stocks 129
    // to 80, and the selected stock 1 is not among them.
    std::iota(order.rbegin(), order.rend(), 0);
    Answer({order.begin(), order.begin() + 50});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(group.size(), 130u);
    // The table cannot tell where the sort has put the stock, so the first Delete deletes nothing
    // and asks for the whole list as one page of 130.
    EXPECT_EQ(std::pair(market.Last().pageSize, market.Last().pageIndex), std::pair(130, 0));
    // A partial answer, from a server that has just the stocks 59 to 0. Stock 1 is row 59 in it,
    // but row 129 once the 70 others have come before it. The position has to move on by the same
    // 70, from 29 to 99.
    std::vector<common::TableQuote> ofOneServer;
    for (const int stock : order) {
        if (stock < 60)
            ofOneServer.push_back(StandInMarket::Quote(stock));
    }
    market.Answer(market.lastId, ofOneServer, {true, "", ROWS_TO_COME});
    hand::Settle();
    EXPECT_EQ(table->GetMove().y, 29);
    Answer(order);
    EXPECT_EQ(table->GetMove().y, 99) << "the rows of the others came before it";
    // The row is known and in view by now, so this press deletes.
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(group.size(), 129u);
    EXPECT_FALSE(std::ranges::count(group, StandInMarket::Stock(1)));
}

TEST_F(SelfReport, ASortSelectsTheFirstRowOfAllServers) {
    table->SetSort(COLUMN_CHANGE_RATE, common::SORT_DESCENDING, false);
    // Sends rows as an answer to the latest request and returns what is selected afterwards. With
    // the code ROWS_TO_COME the answer is partial, with 0 it is complete.
    const auto answer = [&](const std::vector<int>& stocks, int code) {
        std::vector<common::TableQuote> rows;
        for (const int stock : stocks)
            rows.push_back(StandInMarket::Quote(stock));
        market.Answer(market.lastId, rows, {true, "", code});
        hand::Settle();
        return Numbers(table->GetSelectedCodes());
    };
    // Stock 1 heads the partial answer and is selected for the time being. The complete one has
    // stock 2 before it, so the selection moves there. In the third answer stock 2 is second, and
    // it stays selected because the choice is settled by then.
    EXPECT_EQ(answer({1, 3, 0}, ROWS_TO_COME), "1");
    EXPECT_EQ(answer({2, 1, 3, 0}, 0), "2");
    EXPECT_EQ(answer({1, 2, 3, 0}, 0), "2") << "from then on it belongs to the security";
}

TEST_F(SelfReport, TheSelectionFollowsThroughAGroupThatChangesElsewhere) {
    hand::Click(host, Name(3));
    // Row 3 was stock 2. In the first case it stands in row 2 of the changed group and stays
    // selected; in the second it has left, and no neighbour may take its place.
    const struct {
        StandInMarket::Codes group;
        const char* selected;
    } cases[] = {{{StandInMarket::Stock(5), StandInMarket::Stock(2), StandInMarket::Stock(1)}, "2"},
                 {{StandInMarket::Stock(5), StandInMarket::Stock(1)}, ""}};
    for (const auto& one : cases) {
        market.groups["默认分组"] = one.group;
        market.ChangedGroups();
        hand::Settle();
        EXPECT_EQ(Numbers(table->GetSelectedCodes()), one.selected);
    }
}

TEST_F(SelfReport, AfterAStockHasLeftInAnotherWayDeleteTakesNoneAndTheListStaysWhereItIs) {
    const StandInMarket::Codes all(market.members.begin(), market.members.begin() + 60);
    // Takes the map as a parameter, because the stock leaves either the client's groups or the
    // copy on the server.
    const auto leave = [](std::map<std::string, StandInMarket::Codes>& groups) {
        std::erase(groups["默认分组"], StandInMarket::Stock(24));
    };
    // The group changes while the table is hidden and no message tells of it, so the table has to
    // notice when it is shown again.
    const std::function<void()> star = [&] {  // above its chart
        table->SetVisible(FALSE);
        leave(market.groups);
        table->SetVisible(TRUE);
    };
    const std::function<void()> dialog = [&] {
        leave(market.groups);
        Tell(LAYOUT_SELF_GROUPS_CHANGED, {});
    };
    // The client's own groups stay as they are at first. The stock leaves just the server's copy,
    // and the refresh has to fetch that.
    const std::function<void()> otherMachine = [&] {
        market.groupsOnServer = market.groups;
        leave(market.groupsOnServer);
        Tell(LAYOUT_WEB_REFRESH, {});
    };
    // The first pair fixes the type for the braces after it. That is why the three ways are
    // declared as std::function: lambdas would have three different types.
    for (const auto& [name, way] : {std::pair("star", star), {"dialog", dialog}, {"other machine", otherMachine}}) {
        market.groups["默认分组"] = all;
        market.ChangedGroups();
        hand::Settle();
        table->IScrollNotify_SetPosition(20, 1, 1);
        // Row 25 is stock 24, the one that leaves. After it has gone nothing is selected, so
        // Delete must keep the 59 that are left, and the list must still stand at 20.
        hand::Click(host, Name(25));
        way();
        hand::Settle();
        EXPECT_EQ(market.groups["默认分组"].size(), 59u) << name;
        EXPECT_EQ(table->GetMove().y, 20) << name;
        table->OnKey(VK_DELETE, 1, 0);
        EXPECT_EQ(market.groups["默认分组"].size(), 59u) << name;
    }
}

TEST_F(SelfReport, AStockThatNoServerKnowsKeepsARowOfItsOwnAndDeleteTakesWhatIsShown) {
    // Stock 1 is left out of both answers. In the user's own order it keeps its place in row 2
    // without figures; in a sorted list it goes behind the stocks that have a value to sort by.
    const struct {
        int direction;
        std::vector<int> answer;
        const char* rows;
    } cases[] = {{common::SORT_KEEP, {0, 2, 3}, "600000 600001- 600002 600003 "},
                 {common::SORT_DESCENDING, {3, 2, 0}, "600003 600002 600000 600001- "}};
    for (const auto& one : cases) {
        table->SetSort(COLUMN_CHANGE_RATE, one.direction, true);
        Answer(one.answer);
        std::string rows;
        // Writes the codes in the order of their rows, with "-" behind a code whose latest price
        // is shown as a dash.
        for (int row = 1; row <= 4; ++row)
            rows += ShownCode(row) + (Text(table->GetColumnIndex(COLUMN_LATEST), row) == " -" ? "- " : " ");
        EXPECT_EQ(rows, one.rows);
    }
    // Row 4 is stock 1 in the sorted list. It can be deleted though no server has sent a quote for
    // it, and also right after a refresh.
    hand::Click(host, Name(4));
    Tell(LAYOUT_WEB_REFRESH, {});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Group(), "023");
}

TEST_F(SelfReport, ACommandForAStockThatNobodyKnowsIsAboutNone) {
    hand::Click(host, Name(2));
    market.properties.erase(StandInMarket::Stock(1));
    // A copy of stock 0, so the market's own property is not touched. GetStockList has to empty
    // the code in it; otherwise the command would go to the stock that was current before.
    common::CodeProperty current = *market.properties[StandInMarket::Stock(0)];  // what the page had before
    CCodePropertyArray list;
    EXPECT_TRUE(table->GetStockList(&current, list));
    EXPECT_EQ(current.code.code, "");
}

// A server would count its pages without such a stock, and behind it they would lack other rows.
TEST_F(SelfReport, OfALongGroupInTheUsersOwnOrderExactlyWhatStandsOnThePageIsAskedFor) {
    const StandInMarket::Codes group(market.members.begin(), market.members.begin() + 130);
    market.groups["默认分组"] = group;
    market.ChangedGroups();
    hand::Settle();
    // End leads to the last rows. The request must carry the codes from index 100 on as a list of
    // its own, which is why its page index is 0 and not that of a later page.
    table->OnKey(VK_END, 1, 0);
    EXPECT_EQ(market.Last().codes, StandInMarket::Codes(group.begin() + 100, group.end()));
    EXPECT_EQ(market.Last().pageIndex, 0);
    // Stock 100 gets no quote. Row 101 must show that gap, and the figures of stock 101 must not
    // slip up into it: they belong in row 102, as those of stock 129 do in row 130.
    Answer({101, 129});
    const int latest = table->GetColumnIndex(COLUMN_LATEST);
    EXPECT_EQ(Text(latest, 101), " -");
    EXPECT_NE(Text(latest, 102), " -");
    EXPECT_NE(Text(latest, 130), " -");
}

TEST_F(SelfReport, AnotherSetOfColumnsKeepsTheSelection) {
    hand::Click(host, Name(3));
    // Tab changes to another set of columns, which asks the market again. The selection must
    // outlast both the change and the new answer.
    table->OnKey(VK_TAB, 1, 0);
    Answer({0, 1, 2, 3});
    EXPECT_EQ(Numbers(table->GetSelectedCodes()), "2");
    EXPECT_EQ(table->GetLastActiveRow(), 3);
}

// After the close no server sends another answer.
TEST_F(SelfReport, AColumnThatIsAddedHasItsFiguresAtOnce) {
    table->SetSort(COLUMN_CHANGE_RATE, common::SORT_DESCENDING, false);
    table->OnKey(VK_TAB, 1, 0);
    Answer({0, 1, 2, 3});
    // Makes sure that the column is really absent, or the check below would prove nothing.
    ASSERT_EQ(table->GetColumnIndex(COLUMN_CHANGE_RATE), -1);
    // The command brings the column in. No Answer follows, so its figure has to come from the rows
    // that the table already has.
    Tell(LAYOUT_TOOLBAR_COMMAND, {{"id", "statistic"}});
    EXPECT_EQ(Text(table->GetColumnIndex(COLUMN_CHANGE_RATE), 1), " 5.00%");
}

// After the close no server sends another answer.
TEST_F(SelfReport, WatchedStocksThatAreKnownLaterAreShownAtOnce) {
    table->SetColumnSet("自选行情");
    Answer({0, 1, 2, 3});
    const int column = table->GetColumnIndex(COLUMN_WATCH);
    ASSERT_EQ(Text(column, 2), "");
    market.watched = {{StandInMarket::Stock(1)}};
    // Tells of the change without an Answer after it. Stock 1 in row 2 is watched now and offers
    // to edit, while stock 0 in row 1 offers to add.
    market.ChangedGroups();
    hand::Settle();
    EXPECT_EQ(Text(column, 1) + Text(column, 2), "+添加盯盘编辑盯盘");
}

TEST_F(SelfReport, ControlCountsForItsKeyThoughItIsUpWhenABusyClientComesToIt) {
    // keybd_event sends its keys to the window that has the focus.
    host.SetFocus();
    table->SetActiveRow(3);
    // All four key events are queued before the client handles the first one. When it comes to
    // Delete, Control is physically up again, so it has to go by the state that belongs to the
    // message. Control with Delete takes nothing, and the group stays whole.
    for (const int key : {VK_CONTROL, VK_DELETE})
        keybd_event(static_cast<BYTE>(key), 0, 0, 0);
    for (const int key : {VK_DELETE, VK_CONTROL})
        keybd_event(static_cast<BYTE>(key), 0, KEYEVENTF_KEYUP, 0);
    hand::Settle();
    EXPECT_EQ(Group(), "0123");
}

TEST_F(SelfReport, ADraggedRowIsStoredAndShownAtOnce) {
    // Dropping stock 0 just below the middle of row 3 puts it behind stock 2: "0123" becomes
    // "1203". The table shows this with no further Answer.
    hand::Drag(host, Name(1), Name(3) + CPoint(0, 10));
    EXPECT_EQ(Group(), "1203");
    EXPECT_EQ(ShownCode(3), "600000");
    EXPECT_EQ(Numbers(table->GetSelectedCodes()), "0");
    hand::Drag(host, Name(1), CPoint(-20, Name(3).y));  // to the groups beside the table
    EXPECT_EQ(Group(), "1203");
    table->SetSort(COLUMN_CHANGE_RATE, common::SORT_DESCENDING, false);
    // Calls the move directly, so the refusal is tested in MoveRow itself and not just in the
    // handling of the mouse.
    table->MoveRow(1, 3);
    EXPECT_EQ(Group(), "1203") << "a sorted table has no order of the user's";
}

TEST_F(SelfReport, ARefusedOrderIsToldAndNotShown) {
    market.refusesEdits = true;
    // The refusal is told in a message that has to be closed, so the click on its button is
    // prepared before the drag.
    hand::Meanwhile([] { ClickText("确定"); });
    hand::Drag(host, Name(1), Name(3) + CPoint(0, 10));
    hand::Settle();
    EXPECT_EQ(ShownCode(1), "600000");
}

TEST_F(SelfReport, FollowsGroupsThatChangeElsewhere) {
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "自选"}});  // no group, as when the page opens
    EXPECT_EQ(Numbers(table->GetSelectedCodes()), "0");
    market.groups["银行"] = {StandInMarket::Stock(8)};
    table->SwitchGroup("银行");
    EXPECT_EQ(Numbers(market.Last().codes), "8");
    market.groups.erase("银行");
    market.ChangedGroups();
    hand::Settle();
    // With its group gone, the report goes back to the default group and asks for that one's
    // stocks.
    EXPECT_EQ(Numbers(market.Last().codes), "0123");
    Answer({0, 1, 2, 3});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Group(), "0123") << "the key was meant for the group that has gone";
}

TEST_F(SelfReport, ARowDraggedWhileItsGroupGoesElsewhereMovesInNoOther) {
    // The new group is a copy of the default one, so the rows look the same after the switch. A
    // move that went on in the wrong group would show as "1203".
    market.groups["长线"] = market.groups["默认分组"];
    table->SwitchGroup("长线");
    Answer({0, 1, 2, 3});
    hand::Meanwhile([&] {
        // Moves the mouse first, so that the drag is under way when the group goes.
        hand::MoveTo(host, Name(2));
        market.groups.erase("长线");
        market.ChangedGroups();
        hand::Settle();
        hand::MoveTo(host, Name(3) + CPoint(0, 10));
        hand::Release(host, Name(3) + CPoint(0, 10));
    });
    hand::Press(host, Name(1));
    hand::Settle();
    EXPECT_EQ(Group(), "0123");
}

TEST_F(SelfReport, ItsMenuOpensByKeyForTheSelectedRow) {
    hand::Click(host, Name(3));
    // The pointer rests on another row, so a menu that went by the mouse would open stock 0 and
    // not 600002.
    hand::MoveTo(host, Name(1));
    hand::Meanwhile([] {
        hand::Key(VK_DOWN);
        hand::Key(VK_RETURN);
    });
    table->OnKey(VK_APPS, 1, 0);
    hand::Settle();
    EXPECT_EQ(host.said[LINKAGE_OPEN_LAYOUT], std::vector<std::string>{"600002"});
}

TEST_F(SelfReport, ItsMenuOpensTheMinutesAndTheBars) {
    // The number is how often Down is pressed: the first entry opens the minutes, the second the
    // bars.
    for (const auto& [steps, page] : {std::pair(1, "FenShiChart"), {2, "TechAnalysis"}}) {
        hand::Click(host, Name(3));
        hand::Meanwhile([count = steps] {
            for (int i = 0; i < count; ++i)
                hand::Key(VK_DOWN);
            hand::Key(VK_RETURN);
        });
        table->OnKey(VK_APPS, 1, 0);
        hand::Settle();
        EXPECT_EQ(host.opened, page);
    }
}

TEST_F(SelfReport, ItsMenuSortsTheGroupAndBringsItsOwnOrderBack) {
    for (const int direction : {common::SORT_DESCENDING, common::SORT_KEEP}) {
        hand::Click(host, Name(1));
        hand::Meanwhile([] {
            // Three times Up counts from the end of the menu, and Right opens the submenu there.
            // The keys are the same in both rounds: the first must sort by the latest price, the
            // second must bring the group's own order back.
            for (const int key : {VK_UP, VK_UP, VK_UP, VK_RIGHT, VK_DOWN, VK_RETURN})
                hand::Key(key);
        });
        table->OnKey(VK_APPS, 1, 0);
        hand::Settle();
        EXPECT_EQ(std::pair(market.Last().field, market.Last().direction),
                  std::pair(table->ColumnToSortType(COLUMN_LATEST), direction));
    }
}

TEST_F(SelfReport, ItsMenuNamesTheKeyThatDeletes) {
    hand::Click(host, Name(1));
    // In the text of a Windows menu, the part behind the tab is the key, shown at the right edge.
    EXPECT_EQ(DeleteEntry(*table), "删除自选\tDelete");
}

TEST_F(SelfReport, MarksAreStoredForEachSecurity) {
    const CodeList codes{StandInMarket::Stock(1), StandInMarket::Stock(2)};
    const int column = table->GetColumnIndex(COLUMN_NAME);
    hand::Meanwhile([] {
        const HWND dialog = hand::WaitForText("输入标记文本内容", 20000);
        ::SetDlgItemText(dialog, 2000, "留意");
        hand::Click(::GetDlgItem(dialog, IDOK));
    });
    table->EditMarkText(codes);
    hand::Settle();
    // Row 3 is stock 2, the second of the two codes, so the text has been stored for more than the
    // first one.
    EXPECT_EQ(table->GetTipText({column, 3}, 0), "留意");
    host.SetFocus();
    table->SetActiveRow(2);
    // Control with a digit sets a mark of that number on the selected row, and GetItemExtent gives
    // the number back; 0 stands for no mark.
    hand::Key('3', MK_CONTROL);
    EXPECT_EQ(table->GetItemExtent(table->PointToIndex(column, 2), 0), 3);
    table->CancelMark(codes);
    EXPECT_FALSE(FindMark(codes[1]));
    EXPECT_EQ(table->GetItemExtent(table->PointToIndex(column, 2), 0), 0);

    const char* note = "回调到二十日均线附近企稳后加仓，跌破前低止损";
    // From here on stock 1 has a written note. A mark that would replace it asks first, and No
    // must leave the note as it is.
    StoreMark(codes[0], c_textMark, note);
    hand::Meanwhile([] { ClickText("否(&N)"); });
    hand::Key('3', MK_CONTROL);
    hand::Settle();
    EXPECT_EQ(FindMark(codes[0])->text, note);
    hand::Meanwhile([] {
        const HWND dialog = hand::WaitForText("输入标记文本内容", 20000);
        ::SetDlgItemText(dialog, 2000, "留意");
        hand::Click(::GetDlgItem(dialog, IDOK));
        // No leads back to the dialog and not out of it, so the typed text must still stand there.
        // It then takes Cancel to leave.
        ClickText("否(&N)");
        EXPECT_TRUE(hand::WaitForText("留意")) << "what was typed is still there";
        ClickText("取消");
    });
    table->EditMarkText(codes);
    hand::Settle();
    EXPECT_EQ(FindMark(codes[0])->text, note);
    // Marks are stored outside the table, so this one is taken away again for the tests that
    // follow.
    RemoveMark(codes[0]);
}

// As on their page: the list of the groups is another module's, and finds the report by its service.
TEST(GroupsBesideTheReport, AClickShowsTheSecuritiesOfItsGroup) {
    namespace fs = std::filesystem;
    // This test has no fixture, so it prepares the installation and the market itself.
    UseTestInstallation();
    StandInMarket& market = StandInMarket::Get();
    market.Reset(8);
    market.groups["银行"] = {StandInMarket::Stock(5), StandInMarket::Stock(6)};
    // Loads a module and has it create one of its diagrams. The link is needed just for the
    // loading: a library that is loaded stays usable when its file name is removed. create_symlink
    // throws if a file of that name is already there.
    const auto make = [](const std::string& module, const char* diagram) {
        const fs::path file = fs::path(getenv("VELMORA_BIN")) / (module + ".so");
        fs::create_symlink(fs::path(VELMORA_INSTALLATION) / "bin" / file.filename(), file);
        const HMODULE loaded = IModulePluginMgr::getInstance()->LoadModule((module + ".dll").c_str())->module;
        fs::remove(file);  // the other tests have no such module
        return GetProcAddress<IDrawBase*(const char*)>(loaded, "GetDiagramInstance")(diagram);
    };
    HostWindow page({900, 700}), beside({150, 700});
    beside.SetWindowPos(nullptr, 1000, 50, 0, 0, SWP_NOSIZE);
    CDrawBaseParam param;
    for (const auto& [key, value] : {std::pair("Page", "行情"), {"code", "-1"}, {"defaultSort", "25"}})
        param.SetString(key, value);
    IDrawBase* report = make("Gridora", "DiagramQuoteReportSelfBlock");
    report->Create(&param);
    page.Show(report);
    report->GetRequestData(nullptr, nullptr, TRUE);
    IDrawBase* groups = make("Navrail", "SelfBlockList");
    groups->SetRegionNode(&beside);
    groups->Create(&param);
    beside.Show(groups);
    hand::Settle();

    // The group that is not the default comes first, so that the click on the default one after it
    // has something to change.
    const std::pair<int, StandInMarket::Codes> clicks[] = {{75, market.groups["银行"]},
                                                           {15, market.groups["默认分组"]}};
    for (const auto& [y, codes] : clicks) {
        hand::Click(beside, {60, y});
        hand::Settle();
        EXPECT_EQ(market.Last().codes, codes) << y;
    }
    for (auto& [window, diagram] : {std::pair(&page, report), {&beside, groups}}) {
        // The window has to forget its diagram before that is released, or it would go on calling
        // an object that may no longer exist.
        window->diagram = nullptr;
        diagram->SetVisible(FALSE);
        diagram->SetRegionNode(nullptr);
        diagram->Release();
    }
}

TEST_F(SelfReport, TickedSecuritiesMoveToANewGroup) {
    CBulkOperationDlg dialog(*table, "默认分组");
    hand::Meanwhile([&] {
        hand::WaitForText("批量操作代码[4只]", 20000);
        // Ticks stock 1 alone, and the next click turns the ticks round. The stocks 0, 2 and 3 are
        // the ones that move.
        static_cast<CListCtrl*>(dialog.GetDlgItem(7030))->SetCheck(1);
        ClickText("反  选");
        // Posted and not sent: the command opens another dialog, and SendMessage would not come
        // back before that had closed.
        dialog.PostMessage(WM_COMMAND, 7255);
        ::PostMessage(::GetParent(hand::WaitForText("新增板块", 20000)), WM_COMMAND, 7182, 0);
        const HWND input = hand::WaitForText("请输入自选板块名称", 20000);
        ::SetDlgItemText(input, 10124, "一二三四五六七八");
        ::SetDlgItemText(input, 10124, "一二三四五六七八九");
        ::SendMessage(input, WM_COMMAND, IDOK, 0);
        // A dialog disables its owner while it is open, so a click on the button would be lost
        // until the input has gone and the button is enabled again.
        hand::WaitUntil([&] { return !::IsWindow(input) && ::IsWindowEnabled(hand::FindText("确认")); }, 20000);
        ClickText("确认");
    });
    dialog.DoModal();
    hand::Settle();
    EXPECT_EQ(Group(), "1");
    EXPECT_EQ(Group("一二三四五六七八"), "023");
    // The count includes row 0, which holds no security: one stock left gives 2.
    EXPECT_EQ(table->GetRowCount(), 2);
}

TEST_F(SelfReport, TheGroupsToChooseFromAreThoseOfTheServer) {
    // Adds the group with no stocks on the client, while the server's copy has one. "(1/100)" can
    // therefore come from the server's copy alone.
    market.groups["长线"];
    market.groupsOnServer = {{"长线", {StandInMarket::Stock(1)}}, {"默认分组", {}}};
    CSwitchBlockDlg dialog(nullptr);
    hand::Meanwhile([&] {
        hand::WaitForText("新增板块", 20000);
        auto* list = static_cast<CListCtrl*>(dialog.GetDlgItem(7184));
        EXPECT_TRUE(hand::WaitUntil([&] { return list->GetItemText(0, 1) == "(1/100)"; }, 20000));
        dialog.PostMessage(WM_COMMAND, IDCANCEL);
    });
    dialog.DoModal();
    hand::Settle();
}

TEST_F(SelfReport, ADeletionIsForItsGroupThoughThatGoesElsewhereMeanwhile) {
    market.groups["长线"] = market.groups["默认分组"];
    table->SwitchGroup("长线");
    CBulkOperationDlg dialog(*table, "长线");
    hand::Meanwhile([&] {
        hand::WaitForText("批量操作代码[4只]", 20000);
        // The group goes while the dialog shows its four stocks, and the report turns to the
        // default group, which has the same ones. Deleting them there would empty it.
        market.groups.erase("长线");
        market.ChangedGroups();
        hand::Settle();
        ClickText("全选中");
        const bool ticked = static_cast<CListCtrl*>(dialog.GetDlgItem(7030))->GetCheck(3);
        EXPECT_TRUE(ticked);
        // The dialog is closed in either case, as DoModal would otherwise not return and the test
        // would hang.
        ClickText(ticked ? "从自选中删除" : "关  闭");
    });
    dialog.DoModal();
    hand::Settle();
    EXPECT_EQ(Group(), "0123");
}

TEST_F(SelfReport, ThePageOfTheSettingsIsLeftWithTheirDialog) {
    CDrawBaseParam settings, quotes;
    settings.SetString("Page", "设置");
    quotes.SetString("Page", "行情");
    hand::Meanwhile([] { ::SendMessage(hand::WaitForText("显示列设置", 20000), WM_COMMAND, IDCANCEL, 0); });
    // Create and UpdateParam both get the settings page, as one opening of it does. The dialog may
    // open once for the two, and leaving it must send the way back once.
    table->Create(&settings);
    table->UpdateParam(&settings);
    EXPECT_TRUE(hand::WaitUntil([&] { return host.said.contains(LINKAGE_BACK); }, 20000));
    EXPECT_EQ(host.said[LINKAGE_BACK].size(), 1u);
    // Going on to the quotes must not send the way back a second time.
    table->UpdateParam(&quotes);
    hand::Settle();
    EXPECT_EQ(host.said[LINKAGE_BACK].size(), 1u);
}

TEST_F(SelfReport, ColumnsThatWereChangedInTheirSettingsAreThereAgainAndInTheTable) {
    constexpr int c_remove = 4008, c_moveUp = 4017, c_list = 4018, c_moveDown = 4020;
    // The tests share the stored columns, so the set is kept here and written back at the end.
    const ColumnWidths before = ColumnsOfSet("default", "行情");
    // Opens the settings by their tab and carries out the steps in the dialog while Tell is busy
    // with it.
    const auto open = [&](std::function<void(HWND)> steps) {
        hand::Meanwhile([=] { steps(hand::WaitForText("显示列设置", 20000)); });
        Tell(LAYOUT_TAB_CHOSEN, {{"Page", "设置"}});
        hand::Settle();
    };
    // Reads the first cell of each row and joins the names, so that a change in order or number
    // shows in one comparison.
    const auto columnsIn = [](HWND dialog) {
        std::string names;
        char name[64] = "";
        LVITEM cell{.pszText = name, .cchTextMax = sizeof name};
        for (int row = 0; row < ::SendDlgItemMessage(dialog, c_list, LVM_GETITEMCOUNT, 0, 0); ++row) {
            ::SendDlgItemMessage(dialog, c_list, LVM_GETITEMTEXT, row, reinterpret_cast<LPARAM>(&cell));
            names += std::string(name) + " ";
        }
        return names;
    };
    std::string first, changed;
    // Answers to the question whether to save: Escape returns to the dialog, which is then
    // cancelled, and Return saves. The round that stores nothing comes first, so the second starts
    // from the same columns.
    for (const int answer : {VK_ESCAPE, VK_RETURN}) {
        open([&](HWND dialog) {
            first = columnsIn(dialog);
            LVITEM selected{.state = LVIS_SELECTED, .stateMask = LVIS_SELECTED};
            ::SendDlgItemMessage(dialog, c_list, LVM_SETITEMSTATE, 8, reinterpret_cast<LPARAM>(&selected));
            hand::Click(::GetDlgItem(dialog, c_moveDown));
            EXPECT_NE(columnsIn(dialog), first);
            // The selection has to go along with the moved column, from 8 to 9. The next click
            // acts on what is selected and would otherwise move another column.
            EXPECT_EQ(::SendDlgItemMessage(dialog, c_list, LVM_GETNEXTITEM, WPARAM(-1), LVNI_SELECTED), 9);
            hand::Click(::GetDlgItem(dialog, c_moveUp));
            EXPECT_EQ(columnsIn(dialog), first);
            // Takes the column up to row 7 and removes it there, so the set ends one column
            // shorter.
            for (const int button : {c_moveUp, c_remove})
                hand::Click(::GetDlgItem(dialog, button));
            changed = columnsIn(dialog);
            hand::Click(::GetDlgItem(dialog, IDOK));
            hand::WaitForText("当前已经做出修改,并没有保存,请问是否要退出(同时保存)?", 20000);
            hand::Key(answer);
            if (answer == VK_ESCAPE)
                hand::Click(::GetDlgItem(dialog, IDCANCEL));
        });
        EXPECT_NE(changed, first);
        open([&](HWND dialog) {
            EXPECT_EQ(columnsIn(dialog), answer == VK_RETURN ? changed : first);
            hand::Click(::GetDlgItem(dialog, IDCANCEL));
        });
    }
    // One column was removed in the round that saved, and the table shows the shorter set without
    // being opened again.
    EXPECT_EQ(table->GetColCount(), static_cast<int>(before.size()) - 1);
    SaveColumnsOfSet("default", "行情", before);
}

TEST_F(SelfReport, ANewSetOfColumnsStandsAmongTheTabsUntilItIsDeleted) {
    hand::Meanwhile([] {
        const HWND dialog = hand::WaitForText("显示列设置", 20000);
        ::PostMessage(dialog, WM_COMMAND, 4011, 0);
        const HWND input = hand::WaitForText("输入类型名称", 20000);
        ::SetDlgItemText(input, 4006, "我的");
        ::SendMessage(input, WM_COMMAND, IDOK, 0);
        // A new set starts with three columns. Waiting for them makes sure that the dialog has
        // taken the name before the set is saved.
        hand::WaitUntil([&] { return ::SendDlgItemMessage(dialog, 4018, LVM_GETITEMCOUNT, 0, 0) == 3; }, 20000);
        for (const int button : {4005, IDOK})
            ::SendMessage(dialog, WM_COMMAND, button, 0);
    });
    Tell(LAYOUT_TAB_CHOSEN, {{"Page", "设置"}});
    EXPECT_TRUE(hand::WaitUntil([&] { return host.page["ActiveTab"] == "我的"; }, 20000));
    // The new tab stands behind the other sets and before the settings.
    EXPECT_EQ(host.page["Tabs"], "行情\n扩展\n财务\n我的\n设置");
    EXPECT_EQ(table->GetColCount(), 3);
    Tell(LAYOUT_TAB_CHOSEN, {{"Page", "扩展"}});
    EXPECT_EQ(host.page["ActiveTab"], "扩展");
    EXPECT_GE(table->GetColumnIndex(10022), 0);

    Tell(LAYOUT_TAB_CHOSEN, {{"Page", "我的"}});
    hand::Meanwhile([] {
        const HWND dialog = hand::WaitForText("显示列设置", 20000);
        hand::Click(::GetDlgItem(dialog, 4013));
        EXPECT_TRUE(hand::WaitForText("\"我的\" 是否确认需要删除，一旦删除就无法恢复！"));
        hand::Key(VK_RETURN);  // yes
        // The question disables the dialog, and it takes clicks again only after the question has
        // closed.
        hand::WaitUntil([=] { return ::IsWindowEnabled(dialog); }, 20000);
        hand::Click(::GetDlgItem(dialog, IDOK));
    });
    Tell(LAYOUT_TAB_CHOSEN, {{"Page", "设置"}});
    EXPECT_TRUE(hand::WaitUntil([&] { return host.page["Tabs"] == "行情\n扩展\n财务\n设置"; }, 20000));
    hand::Settle();
    EXPECT_FALSE(std::ranges::count(ColumnSetsOf("default"), "我的"));
}

// Fixture for the lists of the market. It opens the page without an answer, so a test that needs
// rows has to call Answer itself.
class MarketReport : public TableTest<CDrawQuoteReportSTARMarketEx> {
protected:
    MarketReport() { Open({{"HorScroll", "1"}, {"defaultSort", "25"}, {"defaultSortType", "1"}}); }
    // Goes by the latest request, whose first code stands for the list. at() throws if the request
    // has no codes.
    std::string List() { return market.Last().codes.at(0).code; }
    int Columns(const char* kind, const char* set) { return static_cast<int>(ColumnsOfSet(kind, set).size()); }
    void ClickBlocks(const char* block) {  // the tab of the market's only block, which has the stock 5
        // The block becomes known after the page was opened, so the click has to find it in the
        // market as it is now.
        const common::CodeID code{common::TYPE_BLOCK, common::MARKET_BK, "801001"};
        market.properties[code] = std::make_shared<common::CodeProperty>();
        market.properties[code]->name = block;
        market.blocks = {code};
        market.members = {StandInMarket::Stock(5)};
        hand::Click(host, {630, 680});
    }
};

TEST_F(MarketReport, TabsKeysAndCommandsChooseTheListWithItsColumns) {
    EXPECT_EQ(List(), "999006");
    hand::Click(host, {130, 680});
    EXPECT_EQ(List(), "999008");
    // Ascending "1" arrives as direction 0, as the tuple below shows.
    Tell(LAYOUT_MARKET_LIST, {{"market_array", "999001.OTHER.block"}, {"sort_col_id", "11"}, {"ascending", "1"}});
    EXPECT_EQ(std::tuple(List(), market.Last().field, market.Last().direction), std::tuple("999001", 11, 0));
    table->OnMessage(DIAGRAM_KEYBOARD_COMMAND, 139);
    EXPECT_EQ(std::tuple(List(), market.Last().field, market.Last().direction), std::tuple("999029", 12, 1));
    EXPECT_EQ(table->GetColCount(), Columns("bond", "行情"));
    Tell(LAYOUT_TOOLBAR_COMMAND, {{"id", "GEM"}});
    EXPECT_EQ(List(), "999011");
    // Gives the list an order other than its usual one. The same command again must not reset it.
    table->SetSort(COLUMN_VOLUME, common::SORT_ASCENDING, false);
    Tell(LAYOUT_TOOLBAR_COMMAND, {{"id", "GEM"}});
    EXPECT_EQ(market.Last().direction, common::SORT_ASCENDING) << "the page that comes back keeps its order";
    // However many lists were shown, one request is left open: those of the lists that were left
    // have been given up.
    EXPECT_EQ(market.open.size(), 1u);
}

// From any page, and wherever the list stands. A click on a header keeps what is selected.
TEST_F(MarketReport, ACommandThatLeadsToARankingShowsAndSelectsItsFirstRow) {
    const std::function<void()> byKey = [&] { table->OnMessage(DIAGRAM_KEYBOARD_COMMAND, KEYCMD_RISE_SH_A); };
    const std::function<void()> byMenu = [&] {
        Tell(LAYOUT_MARKET_LIST, {{"market_array", "999006.OTHER.block"}, {"sort_col_id", "25"}});
    };
    // The key comes twice because the second time its ranking is already on show. It must still
    // ask again, go back to the top and select the new first row.
    for (const auto& command : {byKey, byKey, byMenu}) {
        Answer({5, 6, 7});
        hand::Click(host, Place(table->GetColumnIndex(COLUMN_NAME), 3));
        // Scrolls away from the top; the assertion after it makes sure that there is a way back to
        // check.
        table->OnKey(VK_END, 1, 0);
        ASSERT_GT(table->GetMove().y, 0);
        const int before = market.lastId;
        command();
        EXPECT_NE(market.lastId, before);
        EXPECT_EQ(table->GetMove().y, 0);
        Answer({8, 5, 6});
        EXPECT_EQ(Numbers(table->GetSelectedCodes()), "8");
    }
}

// At the first start the service may tell them late.
TEST_F(MarketReport, BlocksThatAreKnownLaterStandOnTheirTab) {
    ClickBlocks("北京板块");
    EXPECT_EQ(List(), "600005");
}

TEST_F(MarketReport, ABlockWithTheNameOfAGroupListsItsOwnStocksAndDeleteLeavesTheGroupAlone) {
    market.groups["银行"] = {StandInMarket::Stock(5), StandInMarket::Stock(6)};
    ClickBlocks("银行");
    // The block has stock 5 alone and the group has 5 and 6, so the codes tell which of the two is
    // listed.
    EXPECT_EQ(Numbers(market.Last().codes), "5");
    Answer({5});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Numbers(market.groups["银行"]), "56");
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "银行"}});
    EXPECT_EQ(Numbers(market.Last().codes), "56") << "who opens a group by its name wants no block";
}

TEST_F(MarketReport, AWebPagesMyStocksAreTheFirstGroup) {
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "自选股"}});
    EXPECT_EQ(Numbers(market.Last().codes), "0123");
}

// Its name is white until the strip of the tabs gets another colour, too.
TEST_F(MarketReport, TheChosenTabCanBeReadWhenOnlyTheBackgroundIsMadeLight) {
    IQxColor& colors = *FindSettings(&IQXInterfaceMng::GetColor);
    const COLORREF ground = colors.GetColorItem(3, "")->color, strip = colors.GetColorItem(149, "")->color;
    const COLORREF lightGround = RGB(250, 250, 250), lightStrip = RGB(220, 220, 220);
    // Sets both colours, repaints and reads a pixel of the chosen tab beside its name. As both are
    // set on each call, it does not matter in which order EXPECT_EQ works out its two sides.
    const auto besideItsName = [&](COLORREF newGround, COLORREF newStrip) {
        colors.SetColor(3, &newGround);
        colors.SetColor(149, &newStrip);
        host.CWnd::Invalidate();
        hand::Settle();
        return hand::PixelAt(host, {4, 676});
    };
    // With the light ground alone the tab must look as it did before; once the strip is light too,
    // it takes the new ground.
    EXPECT_EQ(besideItsName(lightGround, strip), besideItsName(ground, strip));
    EXPECT_EQ(besideItsName(lightGround, lightStrip), lightGround);
    // The colours are shared settings, so the former ones are put back.
    besideItsName(ground, strip);
}

TEST(QuoteTabs, AHeadingHasThePagesUpToTheNextOne) {
    // Page 0 announces three pages, but just two lists follow before the next heading at 3, so the
    // result is 2. Page 1 is a list itself and heads none, which gives 0.
    std::vector<PageInfo> pages(6);
    pages[0].subPageCount = 3;  // one of its blocks is not known
    pages[3].subPageCount = 2;
    for (const int block : {1, 2, 4, 5})
        pages[block].pageType = PAGE_LIST;
    EXPECT_EQ(std::tuple(HeadedPages(pages, 0), HeadedPages(pages, 1), HeadedPages(pages, 3)), std::tuple(2, 0, 2));
}

TEST_F(MarketReport, DeleteInAListOfTheMarketLeavesTheGroupsAlone) {
    // Both stocks are also in the default group, so a Delete that took them from there would show.
    Answer({0, 1});
    Tell(LAYOUT_SELF_GROUPS_CHANGED, {});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Numbers(market.groups["默认分组"]), "0123");
}

TEST_F(MarketReport, AGroupDeletedElsewhereLeavesNothingSelectedInTheNextOne) {
    market.groups["长线"] = {StandInMarket::Stock(5), StandInMarket::Stock(6)};
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "长线"}});
    Answer({5, 6});
    ASSERT_EQ(Numbers(table->GetSelectedCodes()), "5");
    market.groups.erase("长线");
    market.ChangedGroups();
    hand::Settle();
    // The default group follows with other stocks. A selection kept by row would now mean stock 0,
    // and Delete would take it.
    Answer({0, 1, 2, 3});
    table->OnKey(VK_DELETE, 1, 0);
    EXPECT_EQ(Numbers(market.groups["默认分组"]), "0123");
}

TEST_F(MarketReport, ItsMenuNamesNoKeyThatDoesNothingThere) {
    Answer({0, 1});
    hand::Click(host, Place(table->GetColumnIndex(COLUMN_NAME), 1));
    // The entry is there as in the user's groups but without the key, since Delete does nothing in
    // a list of the market.
    EXPECT_EQ(DeleteEntry(*table), "删除自选");
}

TEST_F(MarketReport, TabShowsTheFinanceSetAndGoesBack) {
    table->SetColumnSet("扩展");
    table->OnKey(VK_TAB, 1, 0);
    EXPECT_EQ(table->GetColCount(), Columns("default", "财务"));
    table->OnKey(VK_TAB, 1, 0);
    // The column 10022 belongs to the set the test began with, so the second Tab has gone back and
    // not on to a third set.
    EXPECT_GE(table->GetColumnIndex(10022), 0);
}

TEST_F(MarketReport, ADraggedWidthIsStoredAtOnce) {
    const ColumnWidths before = ColumnsOfSet("default", "行情");
    table->ReSize(4, 99);
    EXPECT_EQ(ColumnsOfSet("default", "行情").at(4).width, 99);
    SaveColumnsOfSet("default", "行情", before);
}

TEST_F(MarketReport, AColumnThatAnotherPageHasAddedStays) {
    const ColumnWidths before = ColumnsOfSet("default", "行情");
    ColumnWidths longer = before;
    longer.push_back({COLUMN_ARROW, 30});
    // The other page stores its column while this table is hidden. When shown again the table has
    // to read the set anew, because storing a width writes the whole set and an old copy would
    // drop the column.
    table->SetVisible(FALSE);
    SaveColumnsOfSet("default", "行情", longer);
    table->SetVisible(TRUE);
    hand::Settle();
    table->ReSize(4, 99);
    EXPECT_EQ(IdsOf(ColumnsOfSet("default", "行情")), IdsOf(longer));
    SaveColumnsOfSet("default", "行情", before);
}

TEST_F(MarketReport, TheSettingsSaveANewSet) {
    CQuoteColumnSetting dialog("index", "行情", &host);
    hand::Meanwhile([&] {
        hand::WaitForText("显示列设置", 20000);
        dialog.PostMessage(WM_COMMAND, 4011);
        // The blanks around the name must not be stored: the set is looked up below without them.
        const HWND input = hand::WaitForText("输入类型名称", 20000);
        ::SetDlgItemText(input, 4006, " 我的 ");
        ::SendMessage(input, WM_COMMAND, IDOK, 0);
        hand::WaitUntil([&] { return dialog.SendDlgItemMessage(4018, LVM_GETITEMCOUNT) == 3; }, 20000);
        // Chooses a column in the other list, and 4006 adds it to the three that a new set starts
        // with.
        dialog.SendDlgItemMessage(4019, LB_SETCURSEL, 8);
        for (const int button : {4006, 4005, IDCANCEL})
            dialog.SendMessage(WM_COMMAND, button);
    });
    dialog.DoModal();
    hand::Settle();
    // The dialog was left with Cancel, but the set had been saved before, and the flag has to say
    // so.
    EXPECT_TRUE(dialog.m_bSaved);
    EXPECT_EQ(IdsOf(ColumnsOfSet("index", "我的")), (std::vector{1, 3, 4, 9}));
    FindSettings(&IQXInterfaceMng::GetColumnProperty)->RemoveDispColumnGroup("index", "我的");
}

TEST(ColumnList, LeadingColumnsStayAtTheHead) {
    // Column 25 is there already with the width 77. The Add with 50 must neither double it nor
    // change its width, which is checked below.
    CColumnList list({{1, 10}, {25, 77}, {9, 30}});
    for (const int id : {2, 3, 4, 33, 25})
        list.Add(id, 50);
    // 33, 1, 3, 4 and 2 are the leading columns and go to the head in this order, whatever the
    // order of adding. 25 and 9 follow.
    EXPECT_EQ(IdsOf(list.GetColumns()), (std::vector{33, 1, 3, 4, 2, 25, 9}));
    // Index 5 is column 25, right behind the leading ones. It cannot move up among them, but it
    // can change places with 9.
    EXPECT_FALSE(list.Move(5, -1));
    EXPECT_TRUE(list.Move(5, 1));
    // The stored order differs from the shown one at the head: 1 comes before 33.
    EXPECT_EQ(IdsOf(list.InStoredOrder()), (std::vector{1, 33, 3, 4, 2, 9, 25}));
    EXPECT_EQ(list.InStoredOrder().back().width, 77);
    list.RemoveAll();
    // Emptying the list leaves 1, 3 and 4; the other leading columns, 33 and 2, can be removed.
    EXPECT_EQ(IdsOf(list.GetColumns()), (std::vector{1, 3, 4}));
}

}  // namespace
