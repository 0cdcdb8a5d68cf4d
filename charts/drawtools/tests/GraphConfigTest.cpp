/*
 * Checks that drawings written through CGraphConfig come back equal, that entries it cannot read
 * stay in place, and in which order ids are handed out; then that CToolArea's pixels, values and
 * bars agree. Each store test gives the store the address of a MadeUpGraphs, so it can fill the
 * entries beforehand and compare them afterwards. The area test needs no settings.
 */
#include "charts/drawtools/GraphConfig.h"

#include <gtest/gtest.h>

#include "charts/drawtools/ToolArea.h"
#include "charts/drawtools/tests/MadeUpGraphs.h"
#include "platform/testing/PrintGbk.h"

namespace {

const common::CodeID c_code{0, 1, "00000123"};

// The first time has only the eight digits of a date, the second all seventeen; the reading test
// expects 20240105 to come back as 20240105150000000.
MadeUpGraphs::Entry Stored(const char* name, const char* id, const char* price = "10.500000") {
    return {name,
            "",
            id,
            {"", price, "11.250000", "20240105", "20240108150000000", "122", "0", "1", "00000123", "16", "VOL"}};
}

TEST(GraphConfig, ADrawingComesBackAsItWasPut) {
    MadeUpGraphs settings;
    Drawing drawing{TOOL_GANN,
                    6001,
                    "名&",
                    "",
                    255,
                    DefaultPenWidth(),
                    {{20240105150000000, 10.5}, {20240108150000000, 11.25}},
                    c_code,
                    PERIOD_DAY,
                    "VOL"};
    CGraphConfig store(&settings);
    store.Put(drawing, 122);
    EXPECT_EQ(settings.entries.at(0).values,
              (std::vector<CString>{"255", "10.500000", "11.250000", "20240105150000000", "20240108150000000", "122",
                                    "0", "1", "00000123", "16", "VOL"}));
    drawing.penWidth = 5;
    // A second Put under the same id must replace the first entry. The fresh store below shares
    // only the settings, so finding one drawing of width 5 proves that the width was written there
    // too.
    store.Put(drawing, 122);
    EXPECT_TRUE(CGraphConfig(&settings).DrawingsOf(c_code) == std::vector{drawing});
}

TEST(GraphConfig, WhatCannotBeReadStaysAndHarmsNoOther) {
    MadeUpGraphs settings;
    // Two of the six can be read. The unknown tool, the entry with a single value and the nan
    // price are passed over. Name and id together tell drawings apart: 矩形 6003 counts beside 线段
    // 6003, but the second 线段 6003, at price 8, does not. The id 2147483647 is the largest int, so
    // counting on from it would overflow.
    settings.entries = {Stored("新工具", "6001"), {"线段", "", "2147483647", {"1"}}, Stored("线段", "6002", "nan"),
                        Stored("线段", "6003"),   Stored("矩形", "6003", "7"),       Stored("线段", "6003", "8")};
    const auto before = settings.entries;
    CGraphConfig store(&settings);
    const std::vector<Drawing> read = store.DrawingsOf(c_code);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[0].color, 0xFFFF00u);
    EXPECT_EQ(read[0].anchors[0].time, 20240105150000000u);
    EXPECT_EQ(read[1].anchors[0].price, 7);
    Drawing other = read[0];
    other.id = store.AllocateID();
    store.Put(other, 1);
    store.Remove({other});
    EXPECT_TRUE(settings.entries == before);
}

TEST(GraphConfig, FreeIdsAreUsedAgain) {
    MadeUpGraphs settings;
    settings.entries = {Stored("线段", "6001"), Stored("线段", "6005")};
    CGraphConfig store(&settings);
    // With 6001 and 6005 taken, the gap is used from its top, 6004 down to 6002, and then 6006
    // follows. An id stays taken once handed out, even with no drawing put under it.
    for (const int id : {6004, 6003, 6002, 6006})
        EXPECT_EQ(store.AllocateID(), id);
    store.Remove(store.DrawingsOf(c_code));
    for (const int id : {6001, 6005, 6007})
        EXPECT_EQ(store.AllocateID(), id);
}

TEST(ToolArea, PixelsLeadBackToThemselvesAndFarLinesAreClipped) {
    CToolArea area{{60, 20, 860, 420}, 8, 300, 200, 300, 13337, 11111};
    for (const bool logarithmic : {false, true}) {
        area.logarithmic = logarithmic;
        for (int y = 20; y <= 420; ++y)
            ASSERT_EQ(area.YOf(area.ValueFromY(y)), y);
    }
    // The scale is still logarithmic from the last round of the loop above.
    CToolArea before = area;  // drawn when the highest price was not yet taken for the hundredth that it is
    before.highest = 13337.0008;
    for (int y = 20; y <= 420; ++y)
        ASSERT_EQ(area.YOf(before.ValueFromY(y)), y);
    // Bars are 8 pixels wide from the left edge at 60, so 68 still gives bar 200 and 69 the next.
    // Far to the right the answer stops at 299, the last bar before 300.
    EXPECT_EQ(area.BarFromX(68), 200);
    EXPECT_EQ(area.BarFromX(69), 201);
    EXPECT_EQ(area.BarFromX(5000), 299);
    // The line y = x enters at the left edge, x = 60, and leaves at the bottom, y = 420. The ray
    // further down starts above the top edge and climbs, so nothing of it remains.
    const auto line = area.ClipSegment({-5000000, -5000000}, {5000000, 5000000});
    ASSERT_TRUE(line);
    EXPECT_EQ(line->from, CPoint(60, 60));
    EXPECT_EQ(line->to, CPoint(420, 420));
    EXPECT_FALSE(area.ClipRay({100, 10}, 1, -1));
}

}  // namespace
