/*
 * Measures how long a chart takes to draw itself, and how much user drawings add, on a canvas in
 * memory. Each benchmark builds its host, bars and panes first, and only the loop over the
 * benchmark state is timed. The bars are generated, so no quotes or servers are needed.
 */
#include <benchmark/benchmark.h>

#include "charts/drawtools/DrawToolHost.h"
#include "charts/drawtools/PaneArea.h"
#include "charts/drawtools/figures/GraphBase.h"
#include "charts/tests/ChartFixture.h"
#include "platform/display/Application.h"

// Aim: a whole redraw of 1600 x 900 with 500 bars, three panes and eight lines in 4 ms.
namespace {

// One value for each bar, following the closing prices, so the line has a realistic shape and as
// many points as the chart has bars.
std::unique_ptr<CTechLineData> Line(const CKLineData::Bars& bars, int color, DWORD flags, double offset) {
    auto line = std::make_unique<CTechLineData>();
    line->name = "LINE";
    line->flags = TECHLINE_OUTPUT | flags;
    line->pen.color = GetLineColor(c_firstIndicatorColor + color).color;
    line->AllocValues(static_cast<int>(bars.size()));
    for (size_t i = 0; i < bars.size(); ++i)
        line->values[i].value = bars[i].close / 1000 + offset;
    return line;
}

// The host must have its bars already, because the lines are computed from them. Pane and lines
// find each other by name, so both calls below get the same one.
std::shared_ptr<CDrawTechLine> AddPane(ChartHost& host, const char* name, int lines, DWORD flags, double offset) {
    const auto pane = std::make_shared<CDrawTechLine>(&host, nullptr, 3.f);
    TechLines data;
    // The special flags go to the last line only: of three MACD lines two are plain and the third
    // is drawn as sticks. Offsets of 0, 0.3 and 0.6 keep the lines apart.
    for (int i = 0; i < lines; ++i)
        data.push_back(Line(host.GetKLineData()->GetBars(), i, i == lines - 1 ? flags : 0, offset + i * 0.3));
    pane->SetName(name);
    host.SetLines(name, std::move(data));
    host.m_panes.push_back(pane);
    return pane;
}

void Redraw(benchmark::State& state) {
    // This option is global and stays set for benchmarks that run afterwards.
    ChartOptionFlags |= OPTION_VALUE_GRID;
    ChartHost host;
    host.SetBars(WanderingBars(static_cast<int>(state.range(0))));
    // Must be the first pane added: it is addressed as m_panes[0] below, and the averages are
    // drawn after it, over the same rectangle.
    host.m_panes.push_back(std::make_shared<CTechKLineImp>(&host, nullptr, 3.f));
    const auto averages = AddPane(host, "MA", 3, 0, 0);
    averages->SetIndexProperty(8);
    averages->SetOverlay(1);
    const auto volume = AddPane(host, "VOL", 2, TECHLINE_VOL_STICK, 0);
    const auto macd = AddPane(host, "MACD", 3, TECHLINE_COLOR_STICK, -12);
    host.m_panes[0]->SetRect({0, 0, 1600, 540});
    averages->SetRect({0, 0, 1600, 540});
    volume->SetRect({0, 540, 1600, 720});
    macd->SetRect({0, 720, 1600, 895});
    // The same number of bars is in view whatever the length of the history, so the run with 60000
    // shows what bars out of view cost.
    host.ShowLast(500);
    Canvas canvas(1600, 900);
    const CRect all(0, 0, 1600, 900);
    for (auto _ : state) {
        // The background is part of a whole redraw, so it is timed too.
        canvas.DC()->FillSolidRect(&all, ChartColor(CHART_BACKGROUND).color);
        for (const auto& pane : host.m_panes)
            pane->Draw(canvas.DC());
    }
    // Stands after the loop and so outside the measured time.
    canvas.Keep("bench");
}
BENCHMARK(Redraw)->Arg(500)->Arg(60000)->Unit(benchmark::kMillisecond);

// Gives the figures what they need without a real chart: only the bars are real, the other answers
// are fixed. The bars are held by reference and must outlive this host.
struct DrawingHost : IDrawToolHost {
    explicit DrawingHost(const CKLineData::Bars& bars) : m_bars(bars) {}
    const common::CodeProperty* GetCodeProperty() override { return nullptr; }
    const CKLineData::Bars& GetBars() override { return m_bars; }
    short GetPeriodType() override { return PERIOD_DAY; }
    CustomPeriod GetCustomPeriod() override { return {}; }
    CTime GetTimeByIndex(int) override { return {}; }
    int TimeToIndex(const CTime&) override { return 0; }
    bool LoadBars(int) override { return true; }
    std::vector<DrawToolPane> GetDrawToolPanes() override { return {}; }
    CPoint GetPaletteCorner() override { return {}; }
    HWND GetHWnd() override { return nullptr; }
    void InvalidateRect(CRect) override {}
    void HideTips() override {}

    const CKLineData::Bars& m_bars;
};

// Aim: 200 drawings add less than 1 ms. Of segments alone, and of all tools in turn.
void Drawings(benchmark::State& state) {
    ChartHost host;
    host.SetBars(WanderingBars(500));
    const auto pane = host.m_panes.emplace_back(std::make_shared<CTechKLineImp>(&host, nullptr, 3.f));
    pane->SetRect({0, 0, 1600, 540});
    Canvas canvas(1600, 900);
    // The pane is drawn once before the loop, so its own drawing does not count among the
    // drawings.
    pane->Draw(canvas.DC());
    const CKLineData::Bars& bars = host.GetKLineData()->GetBars();
    // Declared before the figures, which receive its address, so that it is destroyed after them.
    DrawingHost drawingHost(bars);
    std::vector<std::shared_ptr<CGraphBase>> figures;
    for (int i = 0; i < 200; ++i) {
        Drawing drawing;
        // Argument 0 gives segments only. Argument 1 takes the tools in turn, starting again after
        // TOOL_ARROW of them.
        drawing.type = state.range(0) ? static_cast<ToolType>(TOOL_LEVEL + i % TOOL_ARROW) : TOOL_SEGMENT;
        drawing.text = "支撑";
        // Each drawing spans 40 bars and starts 2 bars after the one before. The last uses index 2
        // * 199 + 40 = 438, which is within the 500 bars.
        for (const int end : {0, 1})
            drawing.anchors[end] = {bars[2 * i + 40 * end].time, bars[2 * i + 40 * end].close};
        figures.push_back(CGraphBase::CreateGraph(drawing, &drawingHost));
    }
    CQXBaseDC paper(canvas.DC());
    for (auto _ : state) {
        // The area is taken once for each pass and handed to all figures, whose anchors are
        // brought up to date before they draw. Both steps are timed.
        const CToolArea area = AreaOfPane(*pane);
        for (const auto& figure : figures) {
            figure->SyncAnchors(area);
            figure->Draw(paper);
        }
    }
}
BENCHMARK(Drawings)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    // Comes first, as it takes the benchmark options out of argv before the application sees the
    // rest.
    benchmark::Initialize(&argc, argv);
    return display::RunApplication(argc, argv, [] {
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
