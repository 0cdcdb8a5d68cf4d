// A live quote report of 6000 securities, 50 rows and 25 columns on screen.
#include <benchmark/benchmark.h>

#include "platform/display/Application.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"
#include "reports/market/MarketReport.h"
#include "reports/tests/Installation.h"
#include "reports/tests/StandIns.h"

namespace {

constexpr int c_securities = 6000, c_width = 1920, c_height = 7 + 51 * 22 + 26;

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

    void Answer() {
        const common::RTableQuoteSubscribe& page = market.Last();
        std::vector<common::TableQuote> rows;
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
        for (MSG message; ::PeekMessage(&message, nullptr, 0, 0, PM_REMOVE);)
            ::DispatchMessage(&message);
    }
    void Draw() { report.Draw(&m_dc); }

    StandInMarket& market = StandInMarket::Get();
    CDrawQuoteReportSTARMarketEx report;

private:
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
        const int asked = screen.market.lastId;
        screen.report.IScrollNotify_SetPosition(top = (top + 3) % screen.report.GetScrollRange(1), 1, 1);
        if (screen.market.lastId != asked)
            screen.Answer();
        screen.Draw();
    }
}
BENCHMARK(Scroll)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    return display::RunApplication(argc, argv, [&] {
        UseTestInstallation();
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
