/*
 * Times the GDI layer on a buffer of 1920 by 1080 pixels: texts, a copy and a fill of the whole
 * window, lines with boxes, the bare cost of a context, and a region built from many rectangles.
 * Each drawing benchmark keeps one Window for its run and opens and closes a context in each timed
 * pass, so that cost is part of its figure; OpenAndClose measures it alone. Fonts, pens and
 * bitmaps are made before the timed loop and deleted after it. The run happens inside
 * display::RunApplication.
 */
#include <benchmark/benchmark.h>

#include <cstdio>

#include "platform/display/Application.h"
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"

// Aims: 1500 short texts in 2 to 4 ms, a copy of a full window at the speed of memory.
namespace {

constexpr int c_width = 1920, c_height = 1080;

// Each Open gives a new context over the same pixels, with their full bounds as its region. The
// caller has to end it with gdi::CloseContext.
struct Window {
    gdi::PixelsPtr pixels = gdi::MakePixels(c_width, c_height);
    HDC Open() const { return gdi::OpenContext({pixels, {0, 0}, gdi::Region(pixels->Bounds()), nullptr, {}}); }
};

void Texts1500(benchmark::State& state, int height, const char* face) {
    const Window window;
    const HFONT font = CreateFont(-height, 0, 0, 0, FW_NORMAL, 0, 0, 0, 1, 0, 0, 0, 0, face);
    char texts[1500][16];
    // One text in ten is Chinese with a number, the others are decimals: i = 1 gives "7.01", i =
    // 10 gives "平安银70". The Chinese format leaves the last argument unused, which printf allows.
    for (int i = 0; i < 1500; ++i)
        std::snprintf(texts[i], sizeof(texts[i]), i % 10 ? "%d.%02d" : "平安银%d", i * 7 % 3000, i % 100);
    for (auto _ : state) {
        const HDC dc = window.Open();
        SelectObject(dc, font);
        SetBkMode(dc, TRANSPARENT);
        for (int i = 0; i < 1500; ++i) {
            // Twenty cells to a row: i = 21 gives 90, 14 to 176, 28. The last row ends at 1050, so
            // no text falls outside the window.
            RECT cell{i % 20 * 90, i / 20 * 14, i % 20 * 90 + 86, i / 20 * 14 + 14};
            SetTextColor(dc, RGB(255, i % 256, 0));
            DrawText(dc, texts[i], -1, &cell, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
        }
        gdi::CloseContext(dc);
    }
    DeleteObject(font);
}
BENCHMARK_CAPTURE(Texts1500, Sharp12, 12, "宋体")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Texts1500, Smooth14, 14, "微软雅黑")->Unit(benchmark::kMillisecond);

void CopyWindow(benchmark::State& state) {
    const Window window;
    const HDC memory = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(nullptr, c_width, c_height);
    const HGDIOBJ old = SelectObject(memory, bitmap);
    for (auto _ : state) {
        const HDC dc = window.Open();
        BitBlt(dc, 0, 0, c_width, c_height, memory, 0, 0, SRCCOPY);
        gdi::CloseContext(dc);
    }
    // GDI does not delete a bitmap that is still selected, so the old one goes back first.
    SelectObject(memory, old);
    DeleteObject(bitmap);
    DeleteDC(memory);
}
BENCHMARK(CopyWindow)->Unit(benchmark::kMillisecond);

void FillWindow(benchmark::State& state) {
    const Window window;
    const RECT all{0, 0, c_width, c_height};
    for (auto _ : state) {
        const HDC dc = window.Open();
        // The brush belongs to the system and must not be deleted.
        FillRect(dc, &all, GetSysColorBrush(COLOR_BTNFACE));
        gdi::CloseContext(dc);
    }
}
BENCHMARK(FillWindow)->Unit(benchmark::kMillisecond);

void OpenAndClose(benchmark::State& state) {
    const Window window;
    for (auto _ : state)
        gdi::CloseContext(window.Open());
}
BENCHMARK(OpenAndClose);

void Candles(benchmark::State& state) {
    const Window window;
    const HPEN pen = CreatePen(PS_SOLID, 1, RGB(255, 60, 60));
    for (auto _ : state) {
        const HDC dc = window.Open();
        SelectObject(dc, pen);
        // One candle each 4 pixels, so 400 of them take 1600 of the 1920. The box is 3 pixels wide
        // around its stroke.
        for (int i = 0; i < 400; ++i) {
            MoveToEx(dc, i * 4, 100 + i % 50, nullptr);
            LineTo(dc, i * 4, 300);
            MoveToEx(dc, i * 4, 500, nullptr);
            LineTo(dc, i * 4 + 4, 500 + i % 37);
            Rectangle(dc, i * 4 - 1, 150, i * 4 + 2, 220 + i % 60);
        }
        gdi::CloseContext(dc);
    }
    DeleteObject(pen);
}
BENCHMARK(Candles)->Unit(benchmark::kMillisecond);

void RegionOfASkinnedFrame(benchmark::State& state) {
    std::vector<RECT> rects;
    // One rectangle for each row, with the upper corners cut: row 0 spans 8 to 792, row 7 spans 1
    // to 799, and from row 8 on the full 800.
    for (int y = 0; y < 600; ++y)
        rects.push_back({y < 8 ? 8 - y : 0, y, y < 8 ? 792 + y : 800, y + 1});
    for (auto _ : state)
        benchmark::DoNotOptimize(gdi::Region::FromRects(rects.data(), rects.size()));
}
BENCHMARK(RegionOfASkinnedFrame)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int argc, char** argv) {
    return display::RunApplication(argc, argv, [&] {
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
