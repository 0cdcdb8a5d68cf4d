/*
 * Checks stock warnings on their way from stored condition text to alert, pop-up and list window.
 * A typical test stores items or makes them in the editor, sets the clock, lets the test market
 * answer the last request with quotes, and reads the stored items back: status 1 is waiting, 0 has
 * fired or was stopped. With pairs the steps that operate a box or editor with the call that opens
 * it. Clock and store outlast a single step, so tests that depend on them set them first.
 */
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/messages/DlgMsgPop.h"
#include "tools/tests/Fixture.h"
#include "tools/stocks/SelectStockDlg.h"
#include "tools/warnings/WarningEditDlg.h"
#include "tools/warnings/WarningWnd.h"

namespace {

constexpr int c_thursday = 20240620;

// Prices are in thousandths, so 12500 is 12.50. The time holds just the day, at midnight, which is
// enough to tell today's quote from yesterday's.
common::TableQuote QuoteOf(int date, double latest) {
    common::TableQuote quote = StandInMarket::Quote(1, latest);
    quote.quoteTime = date * china::DATE_UNIT;
    return quote;
}

}  // namespace

TEST(WarningCondition, HoldsAsTheScreenReads) {
    common::TableQuote quote = StandInMarket::Quote(0, 12490);
    // Rounded to two decimals this reads 5.00, so the condition of at least 5 holds although 4.998
    // is below it.
    quote.changeRate = 4.998;
    // This compares equal to 250 below: volume is judged in hundreds.
    quote.volume = 25000;
    // Each text is figure, comparison, value. 10398 is the latest price and 10399 the change rate;
    // 10393 means at least, 10394 at most. Trailing letters, infinity and empty text must not
    // hold.
    const std::pair<const char*, bool> cases[] = {
        {"10398,10393,12.49", true}, {"10398,10522,12.49", false}, {"10398,10523,12.490", true},
        {"10398,10524,12.5", true},  {"10399,10393,5", true},      {"10400,10523,250", true},
        {"10405,10524,10", false},  // no ratio is known
        {"10404,10524,10", false},  // nor a fund's turnover
        {"10398,10393,1x", false},   {"10398,7,12.49", false},     {"7,10393,1", false},
        {"10305,10393,1", false},    {"10398,10394,inf", false},   {"", false},
    };
    for (const auto& [stored, holds] : cases) {
        const auto condition = WarningCondition::Parse(stored);
        const auto figure = condition ? condition->FigureOf(quote, {}) : std::nullopt;
        // A figure exists only if the text was parsed, so testing it first also guards the use of
        // condition.
        EXPECT_EQ(figure && condition->HoldsFor(*figure), holds) << stored;
    }
}

// A target that is turned into a stop is one.
TEST_F(Tools, ANewConditionReplacesWhatCannotHoldBesideIt) {
    using Dlg = CWarningEditDlg;
    AlterItem item;
    item.name = "甲";
    item.code = "600001";
    // The rate condition concerns another figure and must outlast all cases; only the one on the
    // price, at least 50, may give way.
    for (const char* condition : {"10399,10394,3", "10398,10393,50"})
        item.conditions.Add(condition);
    // In the order of the combo box entries, since the values serve as selection indexes.
    enum { atLeast, atMost, above, equal, below };
    // A price of 50 meets both at least 50 and at most 50, so both stay. Below 50 leaves no such
    // price and replaces the old condition, while below 50.001 still leaves 50. At least 32
    // replaces it too, being the same comparison with a new value. Above 60 may stand beside at
    // least 50.
    const std::tuple<int, const char*, const char*> cases[] = {
        {atMost, "32", "小于等于 32"},
        {atMost, "50", "大于等于 50 且 最新价 小于等于 50"},
        {atMost, "60", "大于等于 50 且 最新价 小于等于 60"},
        {atLeast, "32", "大于等于 32"},
        {below, "50", "小于 50"},
        {below, "50.001", "大于等于 50 且 最新价 小于 50.001"},
        {equal, "49.999", "等于 49.999"},
        {above, "60", "大于等于 50 且 最新价 大于 60"},
    };
    for (const auto& [comparison, value, expected] : cases) {
        warnings::Store({item});
        With(
            [&, comparison = comparison, value = value, expected = expected] {
                const HWND editor = Window("预警设置");
                SendDlgItemMessage(editor, Dlg::c_operatorId, CB_SETCURSEL, comparison, 0);
                SetDlgItemText(editor, Dlg::c_valueId, value);
                Press(editor, Dlg::c_addConditionId);
                // 且 joins two price conditions in the expected text; with the rate that makes
                // three rows, otherwise two.
                const int count = CString(expected).Find("且") < 0 ? 2 : 3;
                EXPECT_EQ(SendDlgItemMessage(editor, Dlg::c_conditionsId, LVM_GETITEMCOUNT, 0, 0), count) << expected;
                Press(editor, IDOK);
            },
            [&] { return CWarningEditDlg::RunFor("甲", &frame), 0; });
        EXPECT_EQ(warnings::DescribeConditions(warnings::Load().at(0)),
                  CString("涨跌幅 小于等于 3% 且 最新价 ") + expected);
    }
    // Stored when the old one stayed. The later one is the stop that the user believes to have.
    item.conditions.RemoveAll();
    for (const char* condition : {"10398,10393,50", "10398,10394,32"})
        item.conditions.Add(condition);
    warnings::Store({item});
    // No price is both at least 50 and at most 32, so the pair is settled without the editor, in
    // favour of the one added last.
    EXPECT_EQ(warnings::DescribeConditions(warnings::Load().at(0)), "最新价 小于等于 32");
}

TEST_F(Tools, AWarningGivesOneAlertForEachSecurity) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(c_thursday * china::DATE_UNIT + 100000000));
    warnings::Store({});
    With(
        [] {
            const HWND editor = Window("预警设置");
            Press(editor, IDOK);
            // OK without a condition brings a box and leaves the editor open, so it can still be
            // filled in.
            AnswerBox();  // no condition yet
            SetDlgItemText(editor, CWarningEditDlg::c_valueId, "12.50");
            SendDlgItemMessage(editor, CWarningEditDlg::c_operatorId, CB_SETCURSEL, 1, 0);  // at most
            // The pop-up option starts checked; pressing it once turns it off.
            Press(editor, CWarningEditDlg::c_popUpId);
            // The button that adds a condition is not pressed: OK takes over what stands in the
            // fields.
            Press(editor, IDOK);
        },
        [&] {
            return service.ShowStockWarning(Stocks({1, 2}), 0), 0;
        });
    // Yesterday's last price still comes in the morning.
    const std::pair<int, double> quotes[] = {{-1, 12000}, {0, 0}, {0, 12510}, {0, 12500}, {0, 12400}};
    // 12000 would hold but is a day old, 0 is no price, and 12510 is above 12.50. 12500 meets the
    // limit and fires. 12400 would hold too but comes after the warning was spent, so one alert
    // remains, at 12.50.
    for (const auto& [day, latest] : quotes)
        market.Answer(market.lastId, {QuoteOf(c_thursday + day, latest)});
    hand::Settle();

    const auto alerts = warnings::LoadAlerts();
    ASSERT_EQ(alerts.size(), 1u);
    EXPECT_EQ(alerts[0].name + alerts[0].condition + "@" + alerts[0].price, "普通预警最新价 小于等于 12.50@12.50");
    EXPECT_TRUE(warnings::Load().at(0).status == 0 && warnings::Load().at(1).status == 1);
    // The first security is spent, so only the second is still asked for.
    EXPECT_THAT(market.Last().codes, testing::ElementsAre(market.Stock(2)));
    service.Close();
    EXPECT_TRUE(market.open.empty());
}

// Its rows bear no time.
TEST_F(Tools, AWarningOnABlockIsNotJudgedByTheFiguresOfAnotherDay) {
    constexpr int c_friday = 20240621, c_saturday = 20240622, c_monday = 20240624;
    struct Step {
        int date, time;
        double latest;  // 0: its server has not answered
        uint64_t volume;
        bool holds;
    };
    // Figures known from before trading do not count until they change. In the first case 12000
    // with volume 9 is Saturday's picture, still there at 10:00 on Monday; volume 1 shows a new
    // day, yet 12600 is above 12.5, and only the next 12000 holds. In the third, volume 9 at 09:26
    // is not enough, but volume 10 three seconds later is. The last begins at 15:05, where the
    // first figures count at once.
    const std::vector<Step> cases[] = {
        {{c_saturday, 100000000, 12000, 9, false},
         {c_monday, 91000000, 12000, 9, false},
         {c_monday, 100000000, 0, 0, false},
         {c_monday, 100000000, 12000, 9, false},
         {c_monday, 100003000, 12600, 1, false},
         {c_monday, 100006000, 12000, 2, true}},
        {{c_friday, 140000000, 12600, 8, false},
         {c_monday, 91000000, 12000, 9, false},  // how Friday ended
         {c_monday, 93000000, 12000, 1, true}},
        {{c_friday, 140000000, 12600, 8, false},
         {c_monday, 92600000, 12000, 9, false},
         {c_monday, 92603000, 12000, 10, true}},
        {{c_monday, 92000000, 12000, 9, false}, {c_monday, 92503000, 12100, 1, true}},  // the auction's figures
        {{c_monday, 92900000, 12000, 9, false}},
        {{c_monday, 150500000, 12000, 9, true}},
    };
    const common::CodeID block = StandInMarket::List("801001");
    AlterItem item;
    item.name = "甲";
    item.category = block.type;
    item.exchange = block.market;
    item.code = block.code;
    item.status = 1;
    item.conditions.Add("10398,10394,12.5");
    for (const std::vector<Step>& steps : cases) {
        // Reopened so that Monday's figures from the previous case do not serve as the past of one
        // that starts on Friday.
        service.Close();
        service.Open();
        warnings::Store({item});
        service.WatchWarnings();
        for (const Step& step : steps) {
            TimeHelper::initServerTime(TimeHelper::getMillisecondTime(step.date * china::DATE_UNIT + step.time));
            // With quoteTime left unset, the day can be told only from the clock and from changes
            // in the figures.
            common::TableQuote quote;
            quote.code = block;
            quote.latest = step.latest;
            quote.volume = step.volume;
            market.Answer(market.lastId, {quote});
            hand::Settle();
            // A fired warning keeps status 0, so a step that holds has to be the last of its case.
            EXPECT_EQ(warnings::Load().at(0).status == 0, step.holds) << step.date << " " << step.time;
        }
    }
}

TEST_F(Tools, AWarningPopsUpOnlyWhenItShall) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(c_thursday * china::DATE_UNIT + 100000000));
    // Finds the topmost visible window that has the c_exchangeCode control, the mark of a pop-up
    // here, or null if there is none.
    const auto popUp = [] {
        HWND window = GetTopWindow(nullptr);
        while (window && !(IsWindowVisible(window) && GetDlgItem(window, CDlgMsgPop::c_exchangeCode)))
            window = GetWindow(window, GW_HWNDNEXT);
        return window;
    };
    // False comes first: a pop-up left open by the other round would be found in this one.
    for (const bool popsUp : {false, true}) {
        warnings::Store({});
        With(
            [=] {
                const HWND editor = Window("预警设置");
                SetDlgItemText(editor, CWarningEditDlg::c_valueId, "12.50");
                CheckDlgButton(editor, CWarningEditDlg::c_popUpId, popsUp);
                Press(editor, IDOK);
            },
            [&] { return service.ShowStockWarning(Stocks({1}), 0), 0; });
        // 13.00 satisfies the editor's preset comparison, at least, with 12.50. The warning fires
        // in both rounds; the option decides only about the window.
        market.Answer(market.lastId, {QuoteOf(c_thursday, 13000)});
        hand::Settle();
        EXPECT_EQ(warnings::Load().at(0).status, 0);
        EXPECT_EQ(popUp() != nullptr, popsUp);
    }
    EXPECT_TRUE(IsWindowVisible(GetDlgItem(popUp(), CDlgMsgPop::c_exchangeCode))) << "it leads to the security";
    DestroyWindow(popUp());
}

TEST_F(Tools, AChangedWarningTakesThePlaceOfTheOldOne) {
    using Dlg = CWarningEditDlg;
    warnings::Store({});
    With(
        [] {
            const HWND editor = Window("预警设置");
            SetDlgItemText(editor, Dlg::c_valueId, "12.50");
            Press(editor, IDOK);
        },
        [&] {
            return service.ShowStockWarning(Stocks({1, 2}), 0), 0;
        });
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    const HWND window = Window("预警");
    // Opens the editor from the list window and leaves it by the given button, so one path serves
    // both to change with IDOK and to look with IDCANCEL.
    const auto change = [&](std::function<void(HWND)> steps, int button) {
        With(
            [&] {
                const HWND editor = Window("预警设置");
                steps(editor);
                Press(editor, button);
            },
            [&] { return Press(window, CWarningWnd::c_changeId), 0; });
    };
    for (const char* name : {"普通预警", "突破"}) {  // under its old name, then under another
        // Doubles as combo index and as expected pop-up state: the option starts checked, and one
        // press per round leaves it off after 普通预警 and on after 突破.
        const int sound = name == std::string("突破");
        change(
            [&](HWND editor) {
                SetDlgItemText(editor, Dlg::c_nameId, name);
                // The old condition goes first, since at least 12.50 could stand beside above 13
                // and the count would then be 2.
                Select(GetDlgItem(editor, Dlg::c_conditionsId), 0);
                Press(editor, Dlg::c_removeConditionId);
                SendDlgItemMessage(editor, Dlg::c_operatorId, CB_SETCURSEL, 2, 0);  // above
                SetDlgItemText(editor, Dlg::c_valueId, "13");
                SendDlgItemMessage(editor, Dlg::c_soundId, CB_SETCURSEL, sound, 0);
                Press(editor, Dlg::c_popUpId);
            },
            IDOK);
        change(
            [&](HWND editor) {
                char shown[40] = "";
                GetDlgItemText(editor, Dlg::c_nameId, shown, sizeof shown);
                EXPECT_STREQ(shown, name);
                EXPECT_EQ(SendDlgItemMessage(editor, Dlg::c_securitiesId, LVM_GETITEMCOUNT, 0, 0), 2);
                EXPECT_EQ(SendDlgItemMessage(editor, Dlg::c_conditionsId, LVM_GETITEMCOUNT, 0, 0), 1);
                EXPECT_EQ(SendDlgItemMessage(editor, Dlg::c_soundId, CB_GETCURSEL, 0, 0), sound);
                EXPECT_EQ(IsDlgButtonChecked(editor, Dlg::c_popUpId), UINT(sound));
            },
            IDCANCEL);
        const warnings::Items items = warnings::Load();
        // The two securities are stored as an item each. Two items after a rename mean that the
        // old ones were replaced, not added to.
        ASSERT_EQ(items.size(), 2u);
        EXPECT_EQ(warnings::DescribeConditions(items[1]), "最新价 大于 13");
    }
    Press(window, IDCANCEL);
}

TEST_F(Tools, EscapeAsksBeforeAWarningThatIsBeingMadeIsLost) {
    using Dlg = CWarningEditDlg;
    warnings::Store({});
    const auto make = [] {
        const HWND editor = Window("预警设置");
        hand::Click(GetDlgItem(editor, Dlg::c_valueId));
        hand::Type("12.50");
        Press(editor, Dlg::c_addConditionId);
        hand::Key(VK_ESCAPE);
        // Return is meant for the box; sent before it is up, it would land in the editor.
        hand::WaitForText("预警设置已修改，是否放弃修改？");
        hand::Key(VK_RETURN);  // no
        Press(editor, IDOK);
    };
    With(make, [&] { return service.ShowStockWarning(Stocks({1}), 0), 0; });
    EXPECT_EQ(warnings::Load().size(), 1u);
}

// A new value takes the place of the old one, and what has fired fires again only by other conditions.
TEST_F(Tools, WhatIsChangedInAWarningTakesEffectAndNothingElseDoes) {
    using Dlg = CWarningEditDlg;
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(c_thursday * china::DATE_UNIT + 100000000));
    warnings::Store({});
    With(
        [] {
            const HWND editor = Window("预警设置");
            SetDlgItemText(editor, Dlg::c_valueId, "12.50");
            Press(editor, Dlg::c_popUpId);
            Press(editor, IDOK);
        },
        [&] {
            return service.ShowStockWarning(Stocks({1, 2}), 0), 0;
        });
    market.Answer(market.lastId, {QuoteOf(c_thursday, 12500)});
    hand::Settle();
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    const HWND window = Window("预警");
    const auto addSecurity = [](HWND editor) {
        hand::Click(GetDlgItem(editor, Dlg::c_addSecurityId));
        const HWND chooser = Window("选择代码");
        SetDlgItemText(chooser, CSelectStockDlg::c_inputId, "600003");
        Press(chooser, CSelectStockDlg::c_addId);
        Press(chooser, IDOK);
        // The editor is disabled while the chooser is open, so the next press waits until it can
        // take input again.
        hand::WaitUntil([=] { return IsWindowEnabled(editor); });
    };
    // The changes build on each other. Confirming without a change leaves the fired warning at 0,
    // a third security comes in at 1 without waking it, and a new value sets all to 1. Full-width
    // characters and the thousands comma are read too: ＋１,２００ is 1200.
    const std::tuple<std::function<void(HWND)>, const char*, const char*> changes[] = {
        {[](HWND) {}, "01", "最新价 大于等于 12.50"},
        {addSecurity, "011", "最新价 大于等于 12.50"},
        {[](HWND editor) { SetDlgItemText(editor, Dlg::c_valueId, "＋１,２００"); }, "111", "最新价 大于等于 1200"}};
    for (const auto& [change, states, conditions] : changes) {
        With(
            [&] {
                const HWND editor = Window("预警设置");
                change(editor);
                Press(editor, IDOK);
            },
            [&] { return Press(window, CWarningWnd::c_changeId), 0; });
        std::string stored;
        for (const AlterItem& item : warnings::Load()) {
            stored += std::to_string(item.status);
            EXPECT_EQ(warnings::DescribeConditions(item), conditions);
        }
        EXPECT_EQ(stored, states);
    }
    Press(window, IDCANCEL);
}

// What is selected is what the next 删除 takes.
TEST_F(Tools, AWarningStaysSelectedWhereverItStands) {
    warnings::Items items(3);
    for (int i = 0; i < 3; ++i) {
        items[i].name = std::string(1, static_cast<char>('a' + i));
        items[i].code = "60000" + std::to_string(i);
        items[i].conditions.Add("10398,10393,12");
    }
    warnings::Store(std::move(items));
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    const HWND window = Window("预警"), list = GetDlgItem(window, CWarningWnd::c_warningsId);
    // The names of all, a selected one in brackets.
    const auto names = [=] {
        std::string all;
        for (int row = 0; row < SendMessage(list, LVM_GETITEMCOUNT, 0, 0); ++row) {
            char name[40] = "";
            // Zeroed, so iSubItem is 0 and the text comes from the first column.
            LVITEM cell = {};
            cell.pszText = name;
            cell.cchTextMax = sizeof name;
            SendMessage(list, LVM_GETITEMTEXT, row, LPARAM(&cell));
            const bool isSelected = SendMessage(list, LVM_GETITEMSTATE, row, LVIS_SELECTED);
            all += isSelected ? std::string("[") + name + "]" : name;
        }
        return all;
    };
    const auto press = [&](int button, std::function<void()> steps) {
        With(std::move(steps), [&] { return Press(window, button), 0; });
    };
    const auto edit = [](const char* name) {
        const HWND editor = Window("预警设置");
        SetDlgItemText(editor, CWarningEditDlg::c_nameId, name);
        SetDlgItemText(editor, CWarningEditDlg::c_valueId, "13");
        Press(editor, IDOK);
    };
    EXPECT_EQ(names(), "[a]bc");
    press(CWarningWnd::c_changeId, [=] { edit("x"); });
    EXPECT_EQ(names(), "[x]bc");
    // The new warning makes two rows, both selected. The selection leaves x, so the next delete
    // takes the new pair alone.
    With([=] { edit("d"); }, [&] { return service.ShowStockWarning(Stocks({1, 2}), 0), 0; });
    EXPECT_EQ(names(), "xbc[d][d]");
    press(CWarningWnd::c_deleteId, [] { AnswerBox(c_boxYes); });
    EXPECT_EQ(names(), "xbc");
    // With nothing selected no box comes up, so the button is pressed without steps to answer one.
    Press(window, CWarningWnd::c_deleteId);  // asks nothing
    EXPECT_EQ(names(), "xbc");
    Press(window, IDCANCEL);
}

TEST_F(Tools, ButtonsActOnTheSelectedWarningAlone) {
    warnings::Items items(3);
    for (int i = 0; i < 3; ++i) {
        items[i].name = std::string(1, static_cast<char>('a' + i));
        items[i].status = 1;
    }
    warnings::Store(std::move(items));
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    const HWND window = Window("预警"), list = GetDlgItem(window, CWarningWnd::c_warningsId);
    RECT row{LVIR_BOUNDS, 0, 0, 0};
    SendMessage(list, LVM_GETITEMRECT, 1, LPARAM(&row));
    // Row 1 is b; the click moves the selection there from the first row.
    hand::Click(list, {row.left + 10, row.top + 5});
    // Each step acts on what the one before left: b stops, starts again and is then deleted, while
    // a and c stay at 1.
    const std::pair<int, const char*> steps[] = {
        {CWarningWnd::c_stopId, "a1b0c1"}, {CWarningWnd::c_startId, "a1b1c1"}, {CWarningWnd::c_deleteId, "a1c1"}};
    for (const auto& [button, expected] : steps) {
        if (button == CWarningWnd::c_deleteId)
            hand::Meanwhile([] { AnswerBox(c_boxYes); });
        Press(window, button);
        hand::Settle();
        std::string left;
        for (const AlterItem& item : warnings::Load())
            left += item.name.Str() + std::to_string(item.status);
        EXPECT_EQ(left, expected);
    }
    Press(window, IDCANCEL);
}

TEST_F(Tools, KeysLeadFromTheMenuToTheSecurityOfAWarning) {
    const common::CodeID code = StandInMarket::Stock(1);
    AlterItem item;
    item.name = "甲";
    item.category = code.type;
    item.exchange = code.market;
    item.code = code.code;
    // Even a warning that no longer watches leads to its security.
    item.status = 0;
    warnings::Store({item});
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    // Cleared so that the code found below comes from Enter and not from opening the window.
    program.notes.clear();
    const HWND window = Window("预警");
    // No row is clicked first: Enter acts on the one selected since the window opened.
    SendMessage(window, WM_COMMAND, IDOK, 0);  // Enter
    EXPECT_THAT(program.notes, testing::HasSubstr(code.code));
    EXPECT_FALSE(IsWindowVisible(window)) << "it would lie on the chart";
}

TEST_F(Tools, ADoubleClickOpensTheSecurityOfItsOwnList) {
    const auto stored = [](const common::CodeID& code) {
        AlterItem item;
        item.name = "甲";
        item.category = code.type;
        item.exchange = code.market;
        item.code = code.code;
        return item;
    };
    const common::CodeID warned = StandInMarket::Stock(1), alerted = StandInMarket::Stock(2);
    // Warning and alert name different securities; with one code for both, a list that opened the
    // other's entry would go unnoticed.
    warnings::Store({stored(warned)}, {{"10:00", "甲", alerted.toFullString(), "", "12.50"}});
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    const HWND window = Window("预警");
    const std::pair<int, common::CodeID> lists[] = {{CWarningWnd::c_warningsId, warned},
                                                    {CWarningWnd::c_alertsId, alerted}};
    for (const auto& [id, code] : lists) {
        const HWND list = GetDlgItem(window, id);
        RECT row{LVIR_BOUNDS, 0, 0, 0};
        SendMessage(list, LVM_GETITEMRECT, 0, LPARAM(&row));
        program.notes.clear();
        hand::DoubleClick(list, {row.left + 10, row.top + 5});
        EXPECT_THAT(program.notes, testing::HasSubstr(code.code));
    }
    Press(window, IDCANCEL);
}
