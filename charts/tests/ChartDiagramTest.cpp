// The K-line diagram with quotes from the test, in a window or drawn into a picture.
#include "charts/tests/MadeUpFormulas.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// The request is already open when the test begins, and the answer brings more bars than fit.
// Visible gives the first bar and one past the last, so the newest `room` bars are 300 - room to
// 300.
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
    // A hundred pixels in the falling color show that candles were really drawn, not only a frame.
    EXPECT_GT(canvas.CountOf(ChartColor(CHART_KLINE_FALL).color, {80, 20, 900, 340}), 100);
}

// Changing the stock cancels the open request, and an answer that still arrives under its id is
// ignored. A failed answer to the present request leaves the 80 bars as they are.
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
    // The answer is given as soon as the request arrives, so the diagram may get it before
    // requestData has returned.
    quotes->onKline = [this](int id) { quotes->Answer(id, WanderingBars(60)); };
    diagram->requestData(true);
    Settle();
    EXPECT_EQ(diagram->CountBars(), 60);
}

TEST_F(KLineDiagram, PushedBarsScrollOnlyWhileTheNewestIsShown) {
    Answer(300);
    const int room = diagram->GetPaneBarCapacity();
    // Kept outside the lambda, so each push builds on the one before. Adding 1000000000 raises the
    // day digits by one, and 0 days sends the last bar once more, which replaces it and scrolls
    // nothing.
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
    // A bar is 7 pixels wide, so 70 pixels are ten bars back. From then on a new bar must leave
    // the range alone.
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
    // Only the newest `count` bars are sent first; the 300 before them are kept for the second
    // answer.
    quotes->Answer(before, CKLineData::Bars(all.end() - count, all.end()));
    Settle();
    // Scrolling by the whole width hits the front, which stops at c_lead and asks for more bars
    // than before. When 300 older ones are put in front, all places shift by 300: the marked 260
    // to 270 become 560 to 570, and the first visible bar keeps its time.
    diagram->ScrollByPixels(7 * count);
    EXPECT_EQ(Visible().first, ChartRequest::c_lead) << "the bars before are only for the formulas";
    EXPECT_GT(quotes->lastId, before);
    EXPECT_GT(quotes->klines.at(quotes->lastId).count, quotes->klines.at(before).count);
    diagram->SetIntervalRange(260, 270);
    const uint64_t first = diagram->GetBarTime(ChartRequest::c_lead);
    quotes->Answer(quotes->lastId, all);
    Settle();
    EXPECT_EQ(Visible().first, ChartRequest::c_lead + 300);
    EXPECT_EQ(diagram->GetBarTime(Visible().first), first);
    EXPECT_EQ(diagram->GetSelectedInterval(), std::pair(560, 570)) << "the marked bars stay marked";
}

TEST_F(KLineDiagram, KeysMoveTheCursorBarByBarAndScrollAtTheEdge) {
    Answer(300);
    diagram->ShowCrossCursor(true);
    // The cursor has no bar yet, so the first step puts it on the newest one, 299. To the right it
    // stops there.
    EXPECT_EQ(diagram->MoveCursor(false, false), 299);
    EXPECT_EQ(diagram->MoveCursor(false, false), 298);
    EXPECT_EQ(diagram->MoveCursor(true, true), 299);
    EXPECT_EQ(diagram->MoveCursor(true, true), 299);
    const int first = Visible().first;
    // Takes 299 - first steps, which leaves the cursor on the first visible bar without scrolling;
    // one step more moves the picture by one bar.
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

// KLineDiagram is already a test fixture, so only the parameter interface is added; TestWithParam
// would bring in testing::Test a second time.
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

// The mark stands where the larger unit changes: the month for days, the year for weeks, the day
// for five minutes. So 1 February is bar 2 of its four, and the first week of 2024 is bar 3.
INSTANTIATE_TEST_SUITE_P(
    , TimeMarks,
    testing::Values(MarkCase{PERIOD_DAY, {202401300000, 202401310000, 202402010000, 202402020000}, "2024/02", 2},
                    MarkCase{PERIOD_WEEK, {202312150000, 202312220000, 202312290000, 202401050000}, "2024", 3},
                    MarkCase{PERIOD_MINUTE5, {202401051450, 202401051455, 202401051500, 202401080935}, "01-08", 3}));

TEST_F(KLineDiagram, PanesFillTheAreaFromTopToBottom) {
    PaneList& panes = diagram->GetPaneList();
    ASSERT_EQ(panes.size(), 5u);  // prices, their averages, three indicators
    // The averages share the area of the prices. The third pane therefore begins where the first
    // ends.
    const PanePtr price = panes.front(), volume = *std::next(panes.begin(), 2);
    EXPECT_EQ(price->GetRect().bottom, volume->GetRect().top);
    EXPECT_EQ(diagram->Panes().GetBottom(), panes.back());
    EXPECT_EQ(panes.back()->GetRect().bottom, 600 - CDrawBottom::c_height);
}

TEST(StoredLayout, IsNotUsedWithoutThePrices) {
    // Static, because a member function of a local class cannot use automatic variables of the
    // function around it.
    static MadeUpPanes panes;
    class Diagram : public CTechKLineMgr {
    public:
        Diagram() : CTechKLineMgr(normal, std::make_shared<Quotes>()) {}
        IQXKLinePosition* GetKLinePosition() override { return &panes; }
    };
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_KLINE);
    // A stored group is used only if it names MAIN: MAIN and BOLL give two panes, while MA and VOL
    // without it, like an empty group, fall back on the usual five.
    for (const auto& [names, count] :
         {std::pair{std::vector<CString>{"MAIN", "BOLL"}, 2u}, {{"MA", "VOL"}, 5u}, {{}, 5u}}) {
        panes.groups[CHART_KLINE] = {names};
        auto* diagram = new Diagram;
        diagram->Create(&param);
        EXPECT_EQ(diagram->GetPaneList().size(), count);
        EXPECT_TRUE(diagram->GetMainPane()->IsPricePane());
        diagram->Release();
    }
}

}  // namespace
