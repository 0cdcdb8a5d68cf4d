// The K-line diagram with quotes from the test, in a window or drawn into a picture.
#include <gmock/gmock.h>

#include "charts/kline/TechKLineMgr.h"
#include "charts/tests/ChartFixture.h"
#include "diagram/foundation/tests/HostWindow.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/testing/Hand.h"

namespace {

using common::Result;

// Answers when the test says so.
class Quotes : public IQuoteWrapper {
public:
    int newRequestID() override { return ++lastId; }
    Result requestKlineData(int id, const common::KlineRequest& request) override {
        klines[id] = request;
        if (onKline)
            onKline(id);
        return {!refuse, "", 0};
    }
    Result cancelKlineData(int id) override { return cancelled.push_back(id), Result(); }
    Result requestTimeShareData(int id, const common::TimeShareRequest& request) override {
        days[id] = request.date;
        return {};
    }
    Result requestHisTimeShareData(int, const HisTimeShareRequest&) override { return {}; }
    Result cancelTimeShareData(int id) override { return cancelled.push_back(id), Result(); }
    Result requestDealTickData(int, const common::TimeShareRequest&) override { return {}; }
    Result cancelDealTickData(int) override { return {}; }
    Result requestCallAuctionData(int id, const common::TimeShareRequest&) override {
        return auctions.push_back(id), Result();
    }
    Result cancelCallAuctionData(int) override { return {}; }
    Result requestShortTermData(int, const common::ShortTermRequest&) override { return {}; }
    Result cancelShortTermData(int) override { return {}; }
    std::vector<common::KlineBar> subscribeKlineData(int, const common::KlineRequest&) override { return {}; }
    std::vector<common::TableQuote> subscribeQuoteTableBatch(int, const common::RTableQuoteSubscribe&) override {
        return {};
    }
    common::DealTick subscribeDealTick(int, const common::TimeShareRequest&) override { return {}; }
    Result requestQuoteTable(int, const QuoteTableRequest&) override { return {}; }
    Result requestAfterHoursQuote(int, const QuoteTableRequest&) override { return {}; }
    Result cancelQuoteTable(int) override { return {}; }
    Result cancelAfterHoursQuote(int) override { return {}; }
    TableQuoteEx getTableQuote(const common::CodeID&) override { return {}; }
    Result requestHisQuoteData(int, const common::CostDistributionRequest&) override { return {}; }
    Result cancelHisQuoteData(int) override { return {}; }

    void Answer(int id, CKLineData::Bars bars, Result result = {}) {
        IndicatorMap none;
        klines.at(id).callback->onHistoryKline(id, result, bars, none);
    }

    int lastId = 0;
    bool refuse = false;
    std::function<void(int)> onKline;
    std::map<int, common::KlineRequest> klines;
    std::map<int, int> days;
    std::vector<int> cancelled, auctions;
};

common::CodeProperty Stock(const char* code, const char* name, int type = common::TYPE_STOCK) {
    common::CodeProperty property;
    property.code = {type, common::MARKET_SH, code};
    property.name = name;
    property.preClose = 12300;
    return property;
}

class KLineDiagram : public testing::Test {
protected:
    KLineDiagram() : quotes(std::make_shared<Quotes>()), diagram(new CTechKLineMgr(CTechKLineMgr::normal, quotes)) {
        CDrawBaseParam param;
        param.SetInt("tech_type", CHART_KLINE);
        diagram->Create(&param);
        diagram->SetRect({0, 0, 900, 600});
        Show(Stock("600000", "浦东银行"));
    }
    ~KLineDiagram() override {
        if (diagram)
            diagram->Release();
    }
    void Show(const common::CodeProperty& code) {
        diagram->SetCodeProperty(&code);
        diagram->GetRequestData(nullptr, &code, TRUE);
    }
    // The work of replies and pushes runs on a thread of its own.
    void Settle() {
        const auto all = std::make_shared<CChartTasks>();
        std::atomic<int> done = 0;
        for (int i = 0; i < 2; ++i) {  // indicators are posted by the first round
            all->Post([&] { ++done; });
            while (done <= i)
                std::this_thread::yield();
        }
    }
    void Answer(int count) {
        quotes->Answer(quotes->lastId, WanderingBars(count));
        Settle();
    }
    std::pair<int, int> Visible() {
        std::pair<int, int> range;
        diagram->GetVisibleRange(&range.first, &range.second);
        return range;
    }

    std::shared_ptr<Quotes> quotes;
    CTechKLineMgr* diagram;
};

TEST_F(KLineDiagram, ShowsTheNewestBarsOfTheAnswer) {
    const common::KlineRequest& request = quotes->klines.at(quotes->lastId);
    EXPECT_EQ(request.period, (common::TermInfo{1, common::TermType_Day}));
    EXPECT_EQ(request.code.code, "600000");
    EXPECT_GT(request.count, 100);
    Answer(300);
    const int room = diagram->GetPaneBarCapacity();
    EXPECT_EQ(Visible(), std::pair(300 - room, 300));

    Canvas canvas(900, 600);
    EXPECT_EQ(diagram->Draw(canvas.DC()), 0);
    diagram->ShowCrossCursor(true);
    diagram->MoveCursorToPoint(500, 200, -1);
    diagram->Draw(canvas.DC());
    diagram->DrawOverlay(canvas.DC());
    canvas.Keep("diagram");
    EXPECT_GT(canvas.CountOf(ChartColor(CHART_KLINE_FALL).color, {80, 20, 900, 340}), 100);
}

TEST_F(KLineDiagram, LateAndFailedAnswersNeverShow) {
    const int old = quotes->lastId;
    Show(Stock("600001", "另一家"));
    quotes->Answer(old, WanderingBars(50));
    Settle();
    EXPECT_EQ(diagram->CountBars(), 0);
    EXPECT_EQ(quotes->cancelled, std::vector<int>{old});
    Answer(80);
    quotes->Answer(quotes->lastId, {}, {false, "超时", 1});
    Settle();
    EXPECT_EQ(diagram->CountBars(), 80);
}

TEST_F(KLineDiagram, TakesAnAnswerThatIsFasterThanTheRequest) {
    quotes->onKline = [this](int id) { quotes->Answer(id, WanderingBars(60)); };
    diagram->requestData(*diagram->GetCodeProperty(), true);
    Settle();
    EXPECT_EQ(diagram->CountBars(), 60);
}

TEST_F(KLineDiagram, PushedBarsScrollOnlyWhileTheNewestIsShown) {
    Answer(300);
    const int room = diagram->GetPaneBarCapacity();
    common::KlineBar next = diagram->GetKLineData()->GetBars().back();
    const auto push = [&](uint64_t days) {
        next.time += days * 1000000000;
        quotes->klines.at(quotes->lastId).callback->onRealTimeKline(quotes->lastId, {}, next, {});
        Settle();
    };
    push(0);
    EXPECT_EQ(Visible(), std::pair(300 - room, 300));
    push(1);
    EXPECT_EQ(Visible(), std::pair(301 - room, 301));
    diagram->ScrollByPixels(70);
    const auto scrolled = Visible();
    EXPECT_EQ(scrolled.first, 301 - room - 10);
    push(1);
    EXPECT_EQ(Visible(), scrolled);
}

TEST_F(KLineDiagram, OlderBarsComeWithoutMovingThePicture) {
    const int before = quotes->lastId;
    const int count = static_cast<int>(quotes->klines.at(before).count);
    const CKLineData::Bars all = WanderingBars(count + 300);
    quotes->Answer(before, CKLineData::Bars(all.end() - count, all.end()));
    Settle();
    diagram->ScrollByPixels(7 * count);
    EXPECT_EQ(Visible().first, 0);
    EXPECT_GT(quotes->lastId, before);
    EXPECT_GT(quotes->klines.at(quotes->lastId).count, quotes->klines.at(before).count);
    const uint64_t first = diagram->GetBarTime(0);
    quotes->Answer(quotes->lastId, all);
    Settle();
    EXPECT_EQ(Visible().first, 300);
    EXPECT_EQ(diagram->GetBarTime(300), first);
}

TEST_F(KLineDiagram, KeysMoveTheCursorBarByBarAndScrollAtTheEdge) {
    Answer(300);
    diagram->ShowCrossCursor(true);
    EXPECT_EQ(diagram->MoveCursor(false, false), 299);
    EXPECT_EQ(diagram->MoveCursor(false, false), 298);
    EXPECT_EQ(diagram->MoveCursor(true, true), 299);
    EXPECT_EQ(diagram->MoveCursor(true, true), 299);
    const int first = Visible().first;
    for (int bar = 299; bar > first; --bar)
        diagram->MoveCursor(false, false);
    EXPECT_EQ(Visible().first, first);
    EXPECT_EQ(diagram->MoveCursor(false, false), first - 1);
    EXPECT_EQ(Visible().first, first - 1);
}

struct MarkCase {
    short period;
    uint64_t dates[4];  // YYYYMMDDHHMM
    const char* text;
    int bar;
};

class TimeMarks : public KLineDiagram, public testing::WithParamInterface<MarkCase> {};

TEST_P(TimeMarks, StandAtTheFirstBarOfASection) {
    CKLineData::Bars bars;
    for (const uint64_t date : GetParam().dates)
        bars.push_back({date * 100000, 1000, 1000, 1000, 1000, 1, 1, 0});
    quotes->Answer(quotes->lastId, bars);
    Settle();
    CString text;
    EXPECT_EQ(diagram->GetDateMarkText(1, &text, GetParam().period), GetParam().bar);
    EXPECT_EQ(text, GetParam().text);
}

INSTANTIATE_TEST_SUITE_P(
    , TimeMarks,
    testing::Values(MarkCase{PERIOD_DAY, {202401300000, 202401310000, 202402010000, 202402020000}, "2024/02", 2},
                    MarkCase{PERIOD_WEEK, {202312150000, 202312220000, 202312290000, 202401050000}, "2024", 3},
                    MarkCase{PERIOD_MINUTE5, {202401051450, 202401051455, 202401051500, 202401080935}, "01:08", 3}));

TEST_F(KLineDiagram, PanesFillTheAreaFromTopToBottom) {
    PaneList& panes = diagram->GetPaneList();
    ASSERT_EQ(panes.size(), 5u);  // prices, their averages, three indicators
    const PanePtr price = panes.front(), volume = *std::next(panes.begin(), 2);
    EXPECT_EQ(price->GetRect().bottom, volume->GetRect().top);
    EXPECT_EQ(diagram->GetBottomPane(), panes.back());
    EXPECT_EQ(panes.back()->GetRect().bottom, 600 - CDrawBottom::c_height);
}

}  // namespace
