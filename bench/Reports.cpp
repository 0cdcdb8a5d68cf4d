// A live quote report of 6000 securities, 50 rows and 25 columns on screen; and the panels beside a chart.
#include <benchmark/benchmark.h>

#include "outside/sharedon/TimeHelper.h"
#include "platform/display/Application.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"
#include "reports/market/MarketReport.h"
#include "reports/panels/QuoteForm.h"
#include "reports/panels/TickList.h"
#include "reports/panels/Titles.h"
#include "reports/tests/Installation.h"
#include "reports/tests/StandIns.h"

namespace {

constexpr int c_securities = 6000, c_width = 1920, c_height = 7 + 51 * 22 + 26;

// Handles the messages that are waiting and returns without blocking when there are none left.
// Whatever an answer has posted is thus done before the picture is drawn.
void Dispatch() {
    for (MSG message; ::PeekMessage(&message, nullptr, 0, 0, PM_REMOVE);)
        ::DispatchMessage(&message);
}

// The report on a bitmap in memory instead of a window. The market is one object shared by all
// benchmarks here, so it is reset before the report is created and asks for anything.
class Screen {
public:
    Screen() {
        market.Reset(c_securities);
        CDrawBaseParam param;
        param.SetInt("HorScroll", 1);
        param.SetInt("defaultSort", COLUMN_CHANGE_RATE);
        param.SetInt("defaultSortType", common::SORT_DESCENDING);
        report.Create(&param);
        report.SetRect(CRect(0, 0, c_width, c_height));
        m_dc.CreateCompatibleDC(nullptr);
        m_picture.CreateBitmap(c_width, c_height, 1, 32, nullptr);
        m_dc.SelectObject(&m_picture);
    }

    // Answers the newest request with as many rows as its page asks for. Page 2 of 50 rows gets
    // securities 100 to 149, and numbers past the last security start again at 0.
    void Answer() {
        const common::RTableQuoteSubscribe& page = market.Last();
        std::vector<common::TableQuote> rows;
        // m_pushes counts rows, not answers, and the price goes from 9000 to 10990 in steps of 10.
        // With 50 rows a page, a row is therefore 500 away from its last price, or 1500 when the
        // count wraps, and so always changes.
        for (int row = 0; row < page.pageSize; ++row) {
            common::TableQuote quote = StandInMarket::Quote((page.pageIndex * page.pageSize + row) % c_securities,
                                                            9000 + ++m_pushes % 200 * 10);
            quote.open = quote.high = quote.low = quote.buyPrice[0] = quote.sellPrice[0] = quote.latest;
            quote.volume = quote.innerVolume = quote.outerVolume = quote.lastVolume = 1234567 + m_pushes;
            quote.amount = quote.latest * 12345;
            quote.riseSpeed = quote.turnoverRate = quote.volumeRatio = quote.peRatio = quote.pbRatio = quote.changeRate;
            rows.push_back(quote);
        }
        market.Answer(market.lastId, rows);
        Dispatch();
    }
    void Draw() { report.Draw(&m_dc); }

    StandInMarket& market = StandInMarket::Get();
    CDrawQuoteReportSTARMarketEx report;

private:
    // Declared before m_dc, so it is destroyed after it: the context lets go of the bitmap before
    // the bitmap is deleted.
    CBitmap m_picture;
    CDC m_dc;
    int m_pushes = 0;
};

// Ten of these a second should take less than a quarter of it: 25 ms each.
void PushToEveryRow(benchmark::State& state) {
    Screen screen;
    for (auto _ : state) {
        screen.Answer();
        screen.Draw();
    }
}
BENCHMARK(PushToEveryRow)->Unit(benchmark::kMillisecond);

void SortAndShow(benchmark::State& state) {
    Screen screen;
    int direction = 0;
    for (auto _ : state) {
        // The direction flips between 1 and 0, so each pass asks for an order other than the one
        // shown.
        screen.report.SetSort(COLUMN_AMOUNT, direction ^= 1, true);
        screen.Answer();
        screen.Draw();
    }
}
BENCHMARK(SortAndShow)->Unit(benchmark::kMillisecond);

void Scroll(benchmark::State& state) {
    Screen screen;
    int top = 0;
    for (auto _ : state) {
        // Not every step of three rows has to lead to a new request. Only if the number of the
        // last request has changed is there something to answer; otherwise the pass just draws.
        const int asked = screen.market.lastId;
        screen.report.IScrollNotify_SetPosition(top = (top + 3) % screen.report.GetScrollRange(1), 1, 1);
        if (screen.market.lastId != asked)
            screen.Answer();
        screen.Draw();
    }
}
BENCHMARK(Scroll)->Unit(benchmark::kMillisecond);

// One panel of 283 by 450 pixels, drawn into memory. Reset has to come first, because the panel is
// given the first of the market's properties. As in Screen, the bitmap is declared before the
// context so that it outlives it.
template <class Panel>
struct ShownPanel {
    ShownPanel() {
        market.Reset(1);
        panel.Create(nullptr);
        panel.SetRect(CRect(0, 0, 283, 450));
        panel.SetVisible(TRUE);
        panel.GetRequestData(nullptr, market.properties.begin()->second.get(), TRUE);
        dc.CreateCompatibleDC(nullptr);
        picture.CreateBitmap(283, 450, 1, 32, nullptr);
        dc.SelectObject(&picture);
    }

    StandInMarket& market = StandInMarket::Get();
    Panel panel;
    CBitmap picture;
    CDC dc;
};

// Should take less than 2 ms.
template <class Panel>
void PushToPanel(benchmark::State& state) {
    ShownPanel<Panel> shown;
    int pushes = 0;
    for (auto _ : state) {
        // The price moves by 10 in each pass and returns to 9000 after 200, so the panel never
        // gets the same price twice running.
        shown.market.Answer(shown.market.lastId, {StandInMarket::Quote(0, 9000 + ++pushes % 200 * 10)});
        Dispatch();
        shown.panel.Draw(&shown.dc);
    }
}
BENCHMARK(PushToPanel<CDrawRStockForm>)->Unit(benchmark::kMillisecond);
BENCHMARK(PushToPanel<CDrawRTitle>)->Unit(benchmark::kMillisecond);

// One frame of 60 a second, at 3000 trades a second: should take less than 16 ms.
void FiftyTradesAndAPicture(benchmark::State& state) {
    ShownPanel<CDrawRTick> shown;
    std::vector<common::DealTick> none;
    // Answers the request for past trades with an empty list, so the panel has that behind it
    // before live trades arrive.
    shown.market.pastTrades.callback->onHistoryDealTick(shown.market.pastTrades.id, {}, none);
    const StandInMarket::Asked live = shown.market.liveTrades;
    common::DealTick trade{TimeHelper::getServerDate() * 1000000000ull, 0, 10010, 500, 1, 0};
    for (auto _ : state) {
        // 3000 trades a second over 60 pictures make 50 for each.
        for (int i = 0; i < 50; ++i) {
            // Each trade is later than the one before, also across passes, because trade lives
            // outside the loop.
            trade.time += 1000;
            live.callback->onRealTimeDealTick(live.id, {}, trade);
        }
        Dispatch();
        shown.panel.Draw(&shown.dc);
    }
}
BENCHMARK(FiftyTradesAndAPicture)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    return display::RunApplication(argc, argv, [&] {
        // Comes before any benchmark runs, so the reports are created with the test installation
        // in place.
        UseTestInstallation();
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
