#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/messages/DlgMsgPop.h"
#include "tools/tests/Fixture.h"
#include "tools/warnings/WarningEditDlg.h"
#include "tools/warnings/WarningWnd.h"

namespace {

constexpr int c_thursday = 20240620;

common::TableQuote QuoteOf(int date, double latest) {
    common::TableQuote quote = StandInMarket::Quote(1, latest);
    quote.quoteTime = date * china::DATE_UNIT;
    return quote;
}

}  // namespace

TEST(WarningCondition, HoldsAsTheScreenReads) {
    common::TableQuote quote = StandInMarket::Quote(0, 12490);
    quote.changeRate = 4.998;
    quote.volume = 25000;
    const std::pair<const char*, bool> cases[] = {
        {"10398,10393,12.49", true}, {"10398,10522,12.49", false}, {"10398,10523,12.490", true},
        {"10398,10524,12.5", true},  {"10399,10393,5", true},      {"10400,10523,250", true},
        {"10405,10524,10", false},  // no ratio is known
        {"10398,10393,1x", false},   {"10398,7,12.49", false},     {"7,10393,1", false},
        {"10305,10393,1", false},    {"10398,10394,inf", false},   {"", false},
    };
    for (const auto& [stored, holds] : cases) {
        const auto condition = WarningCondition::Parse(stored);
        const auto figure = condition ? condition->FigureOf(quote, {}) : std::nullopt;
        EXPECT_EQ(figure && condition->HoldsFor(*figure), holds) << stored;
    }
}

TEST_F(Tools, AWarningGivesOneAlertForEachSecurity) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(c_thursday * china::DATE_UNIT + 100000000));
    warnings::Store({});
    With(
        [] {
            const HWND editor = Window("预警设置");
            Press(editor, IDOK);
            AnswerBox();  // no condition yet
            SetDlgItemText(editor, CWarningEditDlg::c_valueId, "12.50");
            SendDlgItemMessage(editor, CWarningEditDlg::c_operatorId, CB_SETCURSEL, 1, 0);  // at most
            Press(editor, CWarningEditDlg::c_popUpId);
            Press(editor, IDOK);
        },
        [&] {
            return service.ShowStockWarning(Stocks({1, 2}), 0), 0;
        });
    // Yesterday's last price still comes in the morning.
    const std::pair<int, double> quotes[] = {{-1, 12000}, {0, 0}, {0, 12510}, {0, 12500}, {0, 12400}};
    for (const auto& [day, latest] : quotes)
        market.Answer(market.lastId, {QuoteOf(c_thursday + day, latest)});
    hand::Settle();

    const auto alerts = warnings::LoadAlerts();
    ASSERT_EQ(alerts.size(), 1u);
    EXPECT_EQ(alerts[0].name + alerts[0].condition + "@" + alerts[0].price, "普通预警最新价 小于等于 12.50@12.50");
    EXPECT_TRUE(warnings::Load().at(0).status == 0 && warnings::Load().at(1).status == 1);
    EXPECT_THAT(market.Last().codes, testing::ElementsAre(market.Stock(2)));
    service.Close();
    EXPECT_TRUE(market.open.empty());
}

TEST_F(Tools, AWarningPopsUpOnlyWhenItShall) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(c_thursday * china::DATE_UNIT + 100000000));
    const auto popUp = [] {
        HWND window = GetTopWindow(nullptr);
        while (window && !(IsWindowVisible(window) && GetDlgItem(window, CDlgMsgPop::c_exchangeCode)))
            window = GetWindow(window, GW_HWNDNEXT);
        return window;
    };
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
        market.Answer(market.lastId, {QuoteOf(c_thursday, 13000)});
        hand::Settle();
        EXPECT_EQ(warnings::Load().at(0).status, 0);
        EXPECT_EQ(popUp() != nullptr, popsUp);
    }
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
        const int sound = name == std::string("突破");
        change(
            [&](HWND editor) {
                SetDlgItemText(editor, Dlg::c_nameId, name);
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
        ASSERT_EQ(items.size(), 2u);
        EXPECT_EQ(warnings::DescribeConditions(items[1]), "最新价 大于 13");
    }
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
    hand::Click(list, {row.left + 10, row.top + 5});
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
    item.status = 0;
    warnings::Store({item});
    service.RunMenuCommand("Utilane.Warnings", "");
    hand::Settle();
    program.notes.clear();
    const HWND window = Window("预警");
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
