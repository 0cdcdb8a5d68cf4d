#include <gmock/gmock.h>

#include "charts/analysis/cost/CostRows.h"
#include "charts/analysis/cost/DiagramCostDistribution.h"
#include "charts/analysis/cost/DialogCostSet.h"
#include "charts/analysis/memo/DialogBrowseMemo.h"
#include "charts/analysis/memo/MemoMarks.h"
#include "charts/tests/SmallChartsFixture.h"
#include "config/CostData.h"
#include "config/MemoData.h"
#include "helpers/quotes/ChartPeriod.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/mfc/Dc.h"

using testing::DoubleEq;
using testing::Pointwise;

namespace {

// Only the time is set, which is enough for finding a bar; tests add the volume or close they
// need.
std::vector<common::KlineBar> BarsAt(std::initializer_list<uint64_t> minutes) {  // YYYYMMDDHHMM
    std::vector<common::KlineBar> bars;
    for (const uint64_t minute : minutes)
        bars.emplace_back().time = minute * 100000;
    return bars;
}

}  // namespace

TEST(CostRows, VolumeLiesBetweenLowAndHigh) {
    const CostScale scale{100, 10000, 10045, 5};
    std::vector<common::KlineBar> bars(3);
    bars[0].low = 10000, bars[0].high = 10040, bars[0].volume = 800;
    bars[1].low = bars[1].high = 10044, bars[1].volume = 7;
    bars[2].low = 20000, bars[2].high = 20100, bars[2].volume = 999;  // above the scale
    // The 800 lie evenly on four rows, 200 each, and the bar with a single price puts all its 7 on
    // one row. The third bar is outside and adds nothing, not even at the edge.
    EXPECT_THAT(SpreadVolume(bars, scale, false), Pointwise(DoubleEq(), {200, 200, 200, 200, 7}));
    // With the last argument set, the middle rows get more, but the sum is the same: 100 + 300 +
    // 300 + 100 = 800.
    EXPECT_THAT(SpreadVolume(bars, scale, true), Pointwise(DoubleEq(), {100, 300, 300, 100, 7}));
    EXPECT_EQ(scale.YOf(10045), 91);
}

TEST(CostDistribution, IsAskedForAgainOnlyWhileItsBarGrows) {
    const auto quotes = std::make_shared<CellQuotes>();
    CDiagramCostDistribution diagram(quotes);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    CKLineData chart;
    diagram.SetCodeProperty(&stock);
    diagram.OnVisibleChanged(TRUE);
    diagram.SetBarData(&chart);
    diagram.SetPriceScale(100, 10000, 10045, 5);
    // Each round hands over a new list, so the diagram must compare the bar's content and not the
    // pointer. A second round with the same volume asks nothing; growing from 100 to 150 asks
    // once.
    for (const auto& [volume, requests] : {std::pair(100, 1), {100, 1}, {150, 2}, {150, 2}}) {
        auto bars = BarsAt({202408290000});
        bars[0].volume = volume;
        chart.SetBars(std::make_shared<const CKLineData::Bars>(bars));
        diagram.UpdateDistribution();
        diagram.KeepUp();
        EXPECT_EQ(quotes->lastId, requests);
    }
}

// On the day of a dividend the chart's earlier prices change, and the columns must stand beside them.
TEST(CostDistribution, IsAskedForAgainWhenPricesAreAdjustedAnew) {
    const auto quotes = std::make_shared<CellQuotes>();
    CDiagramCostDistribution diagram(quotes);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    CKLineData chart;
    diagram.SetCodeProperty(&stock);
    diagram.OnVisibleChanged(TRUE);
    diagram.SetBarData(&chart);
    diagram.SetPriceScale(100, 10000, 10045, 5);
    // `before` is the close of the bar before the last. The evening of the same day asks nothing
    // new, the passing of midnight asks once, and the changed close at 09:01 asks again. A minute
    // later nothing differs any more.
    const struct {
        uint64_t now;
        double before;
        int requests;
    } cases[] = {{20240829150000000, 28657, 1},
                 {20240829200000000, 28657, 1},
                 {20240830000500000, 28657, 2},
                 {20240830090100000, 27157, 3},
                 {20240830090200000, 27157, 3}};
    for (const auto& test : cases) {
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(test.now));
        auto bars = BarsAt({202408280000, 202408290000});
        bars[0].close = test.before;
        chart.SetBars(std::make_shared<const CKLineData::Bars>(bars));
        diagram.UpdateDistribution();
        EXPECT_EQ(quotes->lastId, test.requests) << test.now;
    }
}

// The server has neither quarters nor bars of so many days: it is asked for the day with which they end.
TEST(CostDistribution, OfAQuarterIsThatOfItsLastDay) {
    struct CostQuotes : Quotes {
        // Notes the question and leaves it unanswered.
        Result requestHisQuoteData(int, const common::CostDistributionRequest& request) override {
            asked = request.dateText + " " + request.timeText;
            return {};
        }
        std::string asked;
    };
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240831100000000));  // a Saturday
    const auto quotes = std::make_shared<CostQuotes>();
    CDiagramCostDistribution diagram(quotes);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    CKLineData chart;
    chart.SetBars(std::make_shared<const CKLineData::Bars>(BarsAt({202404010000, 202407010000})));
    diagram.SetCodeProperty(&stock);
    diagram.OnVisibleChanged(TRUE);
    diagram.SetBarData(&chart);
    diagram.SetPriceScale(100, 10000, 10045, 5);
    // The quarter from April ends on a Sunday, so its last trading day is Friday 28 June. The one
    // from July is still running, and on Saturday 31 August its last day so far is Friday the
    // 30th. The custom bar ends before the next one begins, again on 28 June. A month is asked for
    // by its own date, with -1 as its time.
    const struct {
        short period;
        uint64_t bar;
        const char* asked;
    } cases[] = {{PERIOD_QUARTER, 20240401, "2024-06-28 0000"},
                 {PERIOD_QUARTER, 20240701, "2024-08-30 0000"},
                 {PERIOD_CUSTOM, 20240401, "2024-06-28 0000"},
                 {PERIOD_MONTH, 20240401, "2024-04-01 -1"}};
    for (const auto& [period, bar, asked] : cases) {
        diagram.SetPeriodType(period);
        // The bar under the mouse is the one asked about, so its time must be set before the
        // update.
        diagram.SetMousePosition(bar * china::DATE_UNIT, 0);
        diagram.UpdateDistribution();
        EXPECT_EQ(quotes->asked, asked) << period;
    }
}

// A refused question stays open: the data center asks again by itself, and the chart paints all the time.
TEST(CostDistribution, HasOneOpenQuestionAndNoneWhenItIsLeft) {
    struct CostQuotes : Quotes {
        Result requestHisQuoteData(int id, const common::CostDistributionRequest& request) override {
            // Keeps the callback until the question is cancelled, so the map shows what is still
            // open.
            open[id] = request.callback;
            return {};
        }
        Result cancelHisQuoteData(int id) override { return open.erase(id), Result(); }
        std::map<int, std::shared_ptr<common::QuoteDataCallBacker>> open;
    };
    const auto quotes = std::make_shared<CostQuotes>();
    CDiagramCostDistribution diagram(quotes);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    CKLineData chart;
    chart.SetBars(std::make_shared<const CKLineData::Bars>(BarsAt({202408290000})));
    diagram.SetCodeProperty(&stock);
    diagram.OnVisibleChanged(TRUE);
    diagram.SetBarData(&chart);
    diagram.SetPriceScale(100, 10000, 10045, 5);
    for (int refusals = 0; refusals < 3; ++refusals) {
        diagram.UpdateDistribution();
        // Guards the use of begin below. The id stays 1 after each refusal, so painting again does
        // not send a second question.
        ASSERT_EQ(quotes->open.size(), 1u);
        EXPECT_EQ(quotes->lastId, 1);
        quotes->open.begin()->second->onHistoryCostDistribution(1, {false}, {});
        hand::Settle();
    }
    // Hiding the diagram must cancel the question, or its answer would come for a picture that is
    // no longer shown.
    diagram.SetVisible(FALSE);
    EXPECT_TRUE(quotes->open.empty());
}

TEST(CostDistribution, NamesTheMoneyAndTheLeastStepOfBShares) {
    struct CostQuotes : Quotes {
        Result requestHisQuoteData(int id, const common::CostDistributionRequest& request) override {
            // Answers inside the request itself, so the reply is filled in before the diagram is
            // updated.
            request.callback->onHistoryCostDistribution(id, {}, reply);
            return {};
        }
        common::CostDistribution reply{.max90 = 0.5, .tdDate = "20240829"};
    };
    CKLineData chart;
    chart.SetBars(std::make_shared<const CKLineData::Bars>(BarsAt({202408290000})));
    // Gives the pixels of the lower 100 rows only, where the figures stand; a change in the
    // columns above does not count.
    const auto picture = [&](const char* code, int decimals, double low) {
        const auto quotes = std::make_shared<CostQuotes>();
        quotes->reply.min90 = low;
        CDiagramCostDistribution diagram(quotes);
        common::CodeProperty stock = Stock(code, "股票");
        stock.decimals = decimals;
        diagram.SetCodeProperty(&stock);
        diagram.SetRect({0, 0, 400, 300});
        diagram.OnVisibleChanged(TRUE);
        diagram.SetBarData(&chart);
        diagram.SetPriceScale(100, 10000, 10045, 5);
        diagram.UpdateDistribution();
        hand::Settle();
        Canvas canvas(400, 300);
        diagram.Draw(canvas.DC());
        canvas.Keep(std::string("costs") + code);
        std::vector<COLORREF> pixels;
        for (int i = 0; i < 400 * 100; ++i)
            pixels.push_back(canvas.At(i % 400, 200 + i / 400));
        return pixels;
    };
    // 0.461 and 0.464 look the same with two decimals, so the pictures can differ only if the
    // third is written.
    EXPECT_TRUE(picture("900901", 3, 0.461) != picture("900901", 3, 0.464));
    // Name, decimals and figures are the same, so only the code is left to make a difference: the
    // money in which the prices are given.
    EXPECT_TRUE(picture("900901", 2, 0.46) != picture("600000", 2, 0.46));
}

TEST(CostDistribution, ByAgeIsOneHoweverManyBarsAreLoaded) {
    const CKLineData::Bars all = WanderingBars(900);
    const auto picture = [&](int loaded) {
        CDiagramCostDistribution diagram(std::make_shared<CellQuotes>());
        const common::CodeProperty stock = Stock("600000", "浦东银行");
        CKLineData chart;
        // Takes the newest `loaded` bars, so the shorter lists are the ends of the longer one.
        chart.SetBars(std::make_shared<const CKLineData::Bars>(all.end() - loaded, all.end()));
        diagram.SetCodeProperty(&stock);
        diagram.SetRect({0, 0, 200, 300});
        diagram.OnVisibleChanged(TRUE);
        diagram.SetBarData(&chart);
        diagram.SetPriceScale(200, 0, 40000, 200);
        EXPECT_TRUE(diagram.MouseDown(0, {165, 10}, nullptr));  // 活跃度
        diagram.UpdateDistribution();
        Canvas canvas(200, 300);
        diagram.Draw(canvas.DC());
        std::vector<COLORREF> pixels;
        // Only the upper 200 of 300 rows are compared.
        for (int i = 0; i < 200 * 200; ++i)
            pixels.push_back(canvas.At(i % 200, i / 200));
        return pixels;
    };
    EXPECT_TRUE(picture(300) == picture(900));
    // Without this the line above would also hold for a diagram that draws nothing from its bars.
    EXPECT_TRUE(picture(300) != picture(10));
}

// Keeps the settings in memory. CArray and CStringArray cannot be assigned, hence Copy in both
// directions.
struct StoredCosts final : IQXCostData {
    int Save() override { return 0; }
    int IsModified() override { return 0; }
    int GetCostData(CArray<int>* flame, CArray<int>* activity, CStringArray* parameters) override {
        flame->Copy(flameDays), activity->Copy(activityDays), parameters->Copy(figures);
        return 0;
    }
    int SetCostData(const CArray<int>* flame, const CArray<int>* activity, const CStringArray* parameters) override {
        flameDays.Copy(*flame), activityDays.Copy(*activity), figures.Copy(*parameters);
        return 0;
    }

    CArray<int> flameDays, activityDays;
    CStringArray figures;
};

TEST(CostDistribution, TakesTheSettingsOfTheOneBefore) {
    using Dialog = CDialogCostSet;
    StoredCosts stored;
    // Opens the settings from a new diagram each time, runs the steps in the dialog and closes it
    // with the given button. Only `stored` outlives a call, so what the second dialog shows must
    // have been saved by the first.
    const auto edit = [&](int button, const std::function<void(HWND)>& steps) {
        CDiagramCostDistribution diagram(std::make_shared<CellQuotes>(), &stored);
        diagram.SetRect({0, 0, 200, 300});
        diagram.OnVisibleChanged(TRUE);
        // Must come before MouseDown, which opens the dialog and does not return until it is
        // closed.
        hand::Meanwhile([&] {
            const HWND dialog = GetParent(hand::WaitForText("确定"));
            steps(dialog);
            hand::Click(GetDlgItem(dialog, button));
        });
        diagram.MouseDown(0, {190, 10}, nullptr);
        hand::Settle();
    };
    edit(IDOK, [](HWND dialog) {
        hand::Click(GetDlgItem(dialog, Dialog::c_triangleId));
        SetDlgItemText(dialog, Dialog::c_decayId, "2.5");
        SetDlgItemText(dialog, Dialog::c_thresholdId, "20");
        SetDlgItemText(dialog, Dialog::c_daysId, "7");
        hand::Click(GetDlgItem(dialog, Dialog::c_addId));
    });
    // Reads back what the first dialog was closed with: 2.5, 20, the triangle and one entry in the
    // list. Cancel leaves the stored settings as they are.
    edit(IDCANCEL, [](HWND dialog) {
        char decay[9] = "", threshold[9] = "";
        GetDlgItemText(dialog, Dialog::c_decayId, decay, sizeof decay);
        GetDlgItemText(dialog, Dialog::c_thresholdId, threshold, sizeof threshold);
        EXPECT_EQ(std::string(decay) + " " + threshold, "2.5 20");
        EXPECT_TRUE(IsDlgButtonChecked(dialog, Dialog::c_triangleId));
        EXPECT_EQ(SendMessage(GetDlgItem(dialog, Dialog::c_listId), LB_GETCOUNT, 0, 0), 1);
    });
}

// Bars bear the time at which they begin.
TEST(Memos, FindTheirBar) {
    const auto days = BarsAt({202408290000, 202408300000, 202409020000});
    const auto weeks = BarsAt({202408190000, 202408260000, 202409020000});
    const auto months = BarsAt({202407010000, 202408010000, 202409010000});
    const auto quarters = BarsAt({202404010000, 202407010000});
    const auto hours = BarsAt({202408301300, 202408301400, 202409020930, 202409021030});
    const auto fives = BarsAt({202409021015, 202409021020, 202409021025});
    const auto halfDays = BarsAt({202408300930, 202408301300});
    const auto threes = BarsAt({202409020930, 202409020933});
    const CustomPeriod three{CustomPeriod::minutes, 3};
    // -1 means that no bar holds the moment: it is before the first bar or in a period that has
    // none yet. After hours a moment goes to the last bar of its day, as 20:00 does to 14:00, and
    // before the opening to the first, as 09:20 does to 09:30. A week reaches to its Sunday, so 8
    // September is still in the bar of the 2nd.
    const struct {
        const std::vector<common::KlineBar>& bars;
        short period;
        CTime moment;
        int bar;
        CustomPeriod custom = {};
    } cases[] = {
        {days, PERIOD_DAY, {2024, 8, 28, 10, 0, 0}, -1},
        {days, PERIOD_DAY, {2024, 8, 29, 20, 0, 0}, 0},
        {days, PERIOD_DAY, {2024, 8, 31, 10, 0, 0}, 1},  // a Saturday
        {days, PERIOD_DAY, {2024, 9, 3, 0, 0, 0}, -1},
        {weeks, PERIOD_WEEK, {2024, 8, 28, 10, 0, 0}, 1},
        {weeks, PERIOD_WEEK, {2024, 9, 8, 10, 0, 0}, 2},
        {weeks, PERIOD_WEEK, {2024, 9, 9, 10, 0, 0}, -1},
        {months, PERIOD_MONTH, {2024, 8, 31, 10, 0, 0}, 1},
        {months, PERIOD_MONTH, {2024, 9, 30, 10, 0, 0}, 2},
        {quarters, PERIOD_QUARTER, {2024, 6, 30, 10, 0, 0}, 0},
        {hours, PERIOD_MINUTE60, {2024, 8, 30, 13, 59, 59}, 0},
        {hours, PERIOD_MINUTE60, {2024, 8, 30, 20, 0, 0}, 1},
        {hours, PERIOD_MINUTE60, {2024, 9, 2, 9, 20, 0}, 2},
        {hours, PERIOD_MINUTE60, {2024, 9, 3, 9, 0, 0}, -1},
        {fives, PERIOD_MINUTE5, {2024, 9, 2, 10, 21, 0}, 1},
        {fives, PERIOD_MINUTE5, {2024, 9, 2, 10, 25, 0}, 2},
        {fives, PERIOD_MINUTE5, {2024, 9, 2, 10, 30, 0}, 2},  // nothing was traded since
        {halfDays, PERIOD_MINUTE120, {2024, 8, 30, 12, 0, 0}, 0},
        {threes, PERIOD_CUSTOM, {2024, 9, 2, 9, 32, 0}, 0, three},
        {fives, PERIOD_TICK, {2024, 9, 2, 10, 24, 59}, 1},
    };
    for (const auto& one : cases)
        EXPECT_EQ(BarOfMoment(one.bars, one.period, one.custom, one.moment), one.bar)
            << one.period << " " << one.moment.Format("%m-%d %H:%M").Str();
}

TEST(Memos, OfHolidaysStandAtTheBarBefore) {
    const auto calendar = common::ITradeCalendar::instance();
    // The whole week from Monday to Friday is off. A memo written in it, or on the Sunday after
    // it, goes to the last bar before, for all three periods. On Monday the 23rd trading begins
    // again, and without a bar of that day the answer is -1.
    calendar->setHolidays({20240916, 20240917, 20240918, 20240919, 20240920});
    const auto days = BarsAt({202409120000, 202409130000});
    const auto weeks = BarsAt({202409020000, 202409090000});
    const auto hours = BarsAt({202409131300, 202409131400});
    for (const auto& [bars, period] :
         {std::pair(&days, PERIOD_DAY), {&weeks, PERIOD_WEEK}, {&hours, PERIOD_MINUTE60}}) {
        EXPECT_EQ(BarOfMoment(*bars, period, {}, {2024, 9, 17, 10, 0, 0}), 1) << period;
        EXPECT_EQ(BarOfMoment(*bars, period, {}, {2024, 9, 22, 20, 0, 0}), 1) << period;
        EXPECT_EQ(BarOfMoment(*bars, period, {}, {2024, 9, 23, 8, 0, 0}), -1) << period;
    }
    // The calendar is one for the whole program, so the holidays must not stay for the tests that
    // follow.
    calendar->setHolidays({});
}

// The chart's close at that moment is another one than when the memo was written: shares were split since.
TEST(Memos, KeepTheirProfitWhileTheirTimeStays) {
    const CTime written(2024, 3, 15, 10, 0, 0);
    // Written at 19 with a profit of 1, so the close was 20 then. The chart now says 10 for the
    // same moment.
    const CMemoData memo{0, written, "600999.SH.stock", 19, 1, "bought"};
    const MemoChart chart{memo.Code(), [](const CTime&) { return 10.0; }, [] {}};
    const struct {
        int control;
        const char* typed;
        double profit;
    } cases[] = {{CDialogMemo::c_textId, "sold", 1}, {CDialogMemo::c_priceId, "18", 2}, {CDialogMemo::c_nowId, "", -9}};
    for (const auto& [control, typed, profit] : cases) {
        hand::Meanwhile([control, typed] {
            const HWND dialog = GetParent(hand::WaitForText("确定"));
            const HWND field = GetDlgItem(dialog, control);
            hand::Click(field);
            if (*typed) {
                // Selects the old content, so that the typed text replaces it instead of being
                // added.
                hand::Key('A', MK_CONTROL);
                hand::Type(typed);
            }
            hand::Click(GetDlgItem(dialog, IDOK));
        });
        CDialogMemo dialog(memo, false, chart, nullptr);
        EXPECT_EQ(dialog.DoModal(), IDOK);
        hand::Settle();
        EXPECT_DOUBLE_EQ(dialog.GetMemo().profit, profit) << typed;
    }
}

TEST(Memos, EscapeAsksBeforeALongTextIsLost) {
    const std::string text(50, 'x');
    hand::Meanwhile([&] {
        const HWND dialog = GetParent(hand::WaitForText("确定"));
        hand::Click(GetDlgItem(dialog, CDialogMemo::c_textId));
        hand::Type(text);
        // The first Escape only brings up the question. Its default answer is no, so the dialog
        // stays open with all 50 letters, and OK then takes them.
        hand::Key(VK_ESCAPE);
        hand::WaitForText("备忘文字已修改，是否放弃修改？");
        hand::Key(VK_RETURN);  // no
        hand::Click(GetDlgItem(dialog, IDOK));
    });
    const CMemoData memo{0, {2024, 3, 15, 10, 0, 0}, "600999.SH.stock", 19, 1, ""};
    CDialogMemo dialog(memo, true, {memo.Code(), [](const CTime&) { return 10.0; }, [] {}}, nullptr);
    EXPECT_EQ(dialog.DoModal(), IDOK);
    hand::Settle();
    EXPECT_EQ(dialog.GetMemo().text, text.c_str());
}

// Each with its seven texts.
struct StoredMemos final : IQXMemoData {
    int ClearMemos() override { return texts.RemoveAll(), 0; }
    int AddMemoItem(CStringArray* fields) override {
        // The first field is skipped, so the texts lie one after another without it and seven make
        // a memo; GetMemoItems counts them by dividing by 7.
        for (int i = 1; i < fields->GetSize(); ++i)
            texts.Add((*fields)[i]);
        return 0;
    }
    int GetMemoItems(CStringArray* out) override { return out->Copy(texts), static_cast<int>(texts.GetSize() / 7); }
    int Save() override { return 0; }
    int IsModified() override { return 0; }
    int GetCommentList(CStringArray*) override { return 0; }
    BOOL ModifyComment(CString, BOOL) override { return FALSE; }
    int GetMemoIds(CStringArray*) override { return 0; }
    int GetMemoItem(const CString&, CStringArray*) override { return 0; }
    BOOL AreMarksShown() override { return areShown; }
    void ShowMarks(BOOL shown) override { areShown = shown; }

    CStringArray texts;
    BOOL areShown = TRUE;
};

TEST(Memos, AreAtTheNextStartAsTheirDialogLeftThem) {
    StoredMemos stored;
    CMemoStore& store = CMemoStore::Get();
    store.LoadMemos(&stored);
    const common::CodeID code{common::TYPE_STOCK, common::MARKET_SH, "600999"};
    for (const char* text : {"one", "two", "three"})
        store.Add({0, {2024, 3, 15, 10, 0, 0}, code.toFullString(), 10, 0, text});
    // The cases build on each other, each acting on the second row. After deleting, the row that
    // moved up is selected. Editing types in front of the old text, so "three" becomes "new
    // three". Adding selects the new last row, 2.
    const struct {
        int button;  // pressed for the second one
        const char *typed, *left;
        int selected;
    } cases[] = {{CDialogBrowseMemo::c_deleteId, "", "one three ", 1},
                 {CDialogBrowseMemo::c_editId, "new ", "one new three ", 1},
                 {CDialogBrowseMemo::c_addId, "last", "one new three last ", 2}};
    for (const auto& [button, typed, left, selected] : cases) {
        hand::Meanwhile([&] {
            const HWND dialog = GetParent(hand::WaitForText("删除"));
            const HWND memos = GetDlgItem(dialog, CDialogBrowseMemo::c_memosId);
            LVITEM row = {};
            row.state = row.stateMask = LVIS_SELECTED;
            SendMessage(memos, LVM_SETITEMSTATE, 1, LPARAM(&row));
            hand::Click(GetDlgItem(dialog, button));
            hand::Type(typed);
            // Editing and adding open a dialog of their own that needs its OK; deleting only asks
            // for a yes.
            if (*typed)
                hand::Click(hand::WaitForText("确定"));
            else
                hand::Key(VK_RETURN);  // yes
            // Checked while the list is still open; Escape closes it afterwards and lets DoModal
            // return.
            EXPECT_EQ(SendMessage(memos, LVM_GETNEXTITEM, -1, LVNI_SELECTED), selected) << left;
            hand::Key(VK_ESCAPE);
        });
        CDialogBrowseMemo({code, [](const CTime&) { return 10.0; }, [] {}}, nullptr).DoModal();
        hand::Settle();
        // Reads the memos back from `stored`, so the comparison shows what was saved and not
        // merely what the store still held.
        store.LoadMemos(&stored);
        std::string all;
        for (const CMemoData& memo : store.All())
            all += memo.text.Str() + " ";
        EXPECT_EQ(all, left);
    }
    for (const bool shown : {false, true}) {
        store.ShowMarks(shown);
        store.LoadMemos(&stored);
        EXPECT_EQ(store.AreMarksShown(), shown);
    }
    while (!store.All().empty())
        store.Remove(0);
    // `stored` ends with this test but the store does not, so it must not be left with a pointer
    // to it.
    store.LoadMemos(nullptr);
}

TEST(Memos, ThoseAtOnePlaceShareATipOfSixLines) {
    struct Chart final : IDrawTipNotify {
        void IDrawTipNotify_Invalidate(CRect) override {}
        HWND IDrawTipNotify_GetHandle() override { return nullptr; }
    } chart;
    CMemoStore& store = CMemoStore::Get();
    // The store may hold memos already, so only those from this place on are removed at the end.
    const size_t before = store.All().size();
    store.Add({0, {}, "600999.SH.stock", 10, 0, "1\r\n2\r\n3\r\n4"});
    store.Add({0, {}, "600999.SH.index", 10, 0, "another security"});
    store.Add({0, {}, "600999.SH", 12, 0, "another price"});
    store.Add({0, {}, "600999.SH", 10, 0, "5\r\n6\r\n7"});
    CMemoMarks marks(&chart);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    marks.DrawMemoMarks(&dc, {common::TYPE_STOCK, common::MARKET_SH, "600999"},
                        [](const CTime&, double price) { return CPoint(50, static_cast<int>(price * 100)); });
    std::string tip;
    // Finds marks by the places that drawing gave them, so DrawMemoMarks has to run first. The
    // point is 5 pixels from the mark at (50, 1000). Four and three lines make seven, so six are
    // shown and dots stand for the rest.
    for (const CDrawTipData& line : marks.BuildMemoTip({55, 1005}))
        tip += line.GetText().Str();
    EXPECT_EQ(tip, "123456……");
    while (store.All().size() > before)
        store.Remove(before);
}
