/*
 * Provides made-up bars, a chart host and a picture for tests of the drawing code. A test fills
 * the host with SetBars and, where needed, SetLines, chooses the visible range with ShowLast, and
 * lets panes draw into a Canvas whose pixels it then reads. The host answers its panes from public
 * fields that a test may set directly, and the bars come from a fixed seed, so pictures can be
 * compared between runs.
 */
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

#include "charts/data/ManagerBase.h"
#include "charts/panes/DrawTechLine.h"
#include "charts/panes/Graphics.h"
#include "formula/Calcora.h"
#include "platform/gdi/Picture.h"
#include "platform/testing/PrintGbk.h"

// The date is YYYYMMDD; nine more digits make it midnight in the bars' time format.
inline common::KlineBar Bar(uint64_t date, double open, double high, double low, double close, uint64_t volume = 100) {
    return {date * 1000000000, open, high, low, close, volume, volume * close / 1000, 0};
}

// Day bars that wander as a stock does, the same at every run.
inline CKLineData::Bars WanderingBars(int count, double start = 12340) {
    CKLineData::Bars bars;
    unsigned seed = 7;
    // Bits 16 to 25 of a linear congruential step, so 0 to 1023.
    const auto random = [&seed] { return (seed = seed * 1103515245 + 12345) >> 16 & 1023; };
    CTime day(2019, 1, 2, 0, 0, 0);
    double close = start;
    while (static_cast<int>(bars.size()) < count) {
        day += CTimeSpan(1, 0, 0, 0);
        // CTime counts from Sunday as 1, so 1 and 7 are the weekend.
        if (day.GetDayOfWeek() == 1 || day.GetDayOfWeek() == 7)
            continue;
        const double open = std::round((close + (int(random()) - 512) * 0.1) / 10) * 10;
        // The random number averages 511.5, so taking off 508 lets the price drift up by about 1.4
        // a bar. Prices are rounded to tens.
        close = std::round((open + (int(random()) - 508) * 0.4) / 10) * 10;
        // The division is one of integers, so the wicks are 0 to 150 in steps of 10 and never lie
        // inside the body.
        const double high = std::max(open, close) + random() / 64 * 10,
                     low = std::min(open, close) - random() / 64 * 10;
        bars.push_back(Bar(day.GetYear() * 10000 + day.GetMonth() * 100 + day.GetDay(), open, high, low, close,
                           1000000 + random() * 3000));
    }
    return bars;
}

// A chart without window, server and settings.
class ChartHost : public CManagerBase {
public:
    ChartHost() {
        m_code.code = {common::TYPE_STOCK, common::MARKET_SH, "600000"};
        m_code.name = "浦东银行";
        m_code.preClose = 12300;
    }
    const common::CodeProperty* GetCodeProperty() override { return &m_code; }
    short GetChartType() override { return m_type; }
    short GetPeriodType() override { return m_period; }
    void GetValueRange(double* max, double* min, double* base) override {
        // The first pane sets the range for all; at throws if a test has added none.
        m_panes.at(0)->GetValueRange(max, min, base);
    }
    void DrawTitle(CGraphics* graphics) override {
        TitleItems items;
        for (const auto& pane : m_panes) {
            // The price pane's title also names its overlays. Values are those of the newest
            // visible bar, and m_view.last is one past it.
            if (pane.get() == graphics->GetOwner() || (graphics->GetOwner()->IsPricePane() && pane->IsOverlay()))
                pane->GetTitleItems(items, m_view.last - 1);
        }
        graphics->DrawTitleItems(items);
    }

    void SetBars(CKLineData::Bars bars) {
        const int count = static_cast<int>(bars.size());
        m_kline.TakeBars(bars);
        SetVisibleRange(0, count, count);
    }
    void SetLines(const char* indicator, TechLines lines, int type = INDEX_TECHNICAL) {
        // The data are const once set, so they are copied, changed and put back as a new object.
        // Lines under other keys stay, and the same key is replaced.
        ChartData data = m_data ? *m_data : ChartData();
        data.formulas[{type, indicator}] = {{}, std::make_shared<const TechLines>(std::move(lines))};
        m_data = std::make_shared<const ChartData>(std::move(data));
    }
    void ShowLast(int count) { SetVisibleRange(max(m_view.count - count, 0), m_view.count, m_view.count); }

    common::CodeProperty m_code;
    short m_type = CHART_KLINE;
    short m_period = PERIOD_DAY;
    std::vector<std::shared_ptr<CTechKLineImp>> m_panes;
};

// A picture to draw into. With VELMORA_PICTURES=FOLDER it is kept there under its name, to be looked at.
class Canvas {
public:
    Canvas(int width, int height) {
        m_dc.CreateCompatibleDC(nullptr);
        CClientDC screen(nullptr);
        // Made from the screen, since a new memory DC holds a monochrome bitmap and would give one
        // without colors.
        m_bitmap.CreateCompatibleBitmap(&screen, width, height);
        m_old = m_dc.SelectObject(&m_bitmap);
        m_dc.FillSolidRect(0, 0, width, height, ChartColor(CHART_BACKGROUND).color);
    }
    // The bitmap is destroyed before the DC and must not be selected in it then.
    ~Canvas() { m_dc.SelectObject(m_old); }
    CDC* DC() { return &m_dc; }
    COLORREF At(int x, int y) { return m_dc.GetPixel(x, y); }
    int CountOf(COLORREF color, CRect area) {
        int count = 0;
        for (int y = area.top; y < area.bottom; ++y) {
            for (int x = area.left; x < area.right; ++x)
                count += At(x, y) == color;
        }
        return count;
    }
    void Keep(const std::string& name) {
        const char* folder = std::getenv("VELMORA_PICTURES");
        if (!folder)
            return;
        CxImage image;
        image.CreateFromHBITMAP(m_bitmap);
        EXPECT_TRUE(image.Save((std::string(folder) + "/" + name + ".png").c_str(), CXIMAGE_FORMAT_PNG));
    }

private:
    CDC m_dc;
    CBitmap m_bitmap;
    CBitmap* m_old;
};
