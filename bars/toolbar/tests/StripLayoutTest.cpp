/*
 * Checks the layout by arranging small sets of cells and comparing the result as text, then checks
 * where page buttons stand. No window is needed, since StripLayout works on plain sizes.
 */
#include "bars/toolbar/StripLayout.h"

#include <gtest/gtest.h>

namespace {

// "page:left,top" of each button; "-" for one that has no room.
std::string Arranged(const StripLayout& layout, const std::vector<StripLayout::Cell>& cells, CSize client) {
    // Only page, left and top are written, so a wrong width or height shows only if it makes the
    // rectangle empty. Each entry ends with a space, which the expected texts must have as well.
    std::string text;
    for (const auto& [rect, page] : layout.Arrange(cells, client)) {
        text += rect.IsRectEmpty()
                    ? "- "
                    : std::to_string(page) + ":" + std::to_string(rect.left) + "," + std::to_string(rect.top) + " ";
    }
    return text;
}

TEST(StripLayout, StacksGroupsAndPagesWhatDoesNotFit) {
    const std::vector<StripLayout::Cell> bar{{{48, 56}, 1}, {{88, 28}, 2}, {{100, 28}, 2}, {{88, 28}, 3}};
    const std::vector<StripLayout::Cell> list{{{150, 30}, 1}, {{150, 30}, 2}, {{75, 30}, 3}};
    // The cases refer to the two lists above instead of copying them. In the case 150 x 80 with a
    // margin of 18, the end is 62, so two rows of 30 fit and the third goes to page 1.
    const struct {
        StripLayout layout;
        const std::vector<StripLayout::Cell>& cells;
        CSize client;
        const char* places;
    } cases[] = {
        {{StripLayout::FromLeft, 10}, bar, {400, 57}, "0:1,0 0:59,0 0:59,28 0:169,14 "},
        {{StripLayout::FromLeft, 10}, bar, {200, 57}, "0:1,0 0:59,0 0:59,28 1:1,14 "},
        {{StripLayout::FromLeft, 10}, bar, {20, 57}, "0:1,0 1:1,0 1:1,28 2:1,14 "},
        {{StripLayout::FromLeft, 10}, bar, {400, 40}, "0:1,0 0:59,6 - 0:169,6 "},
        {{StripLayout::FromRight, 15}, bar, {400, 57}, "0:107,0 0:170,0 0:170,28 0:285,14 "},
        {{StripLayout::FromTop, 0, 18}, list, {150, 80}, "0:0,0 0:0,30 1:0,0 "},
        {{StripLayout::FromBottom}, list, {150, 100}, "0:0,10 0:0,40 0:0,70 "},
        {{StripLayout::FromTop}, list, {100, 100}, "0:0,0 0:0,30 0:0,60 "},
    };
    for (const auto& one : cases)
        EXPECT_EQ(Arranged(one.layout, one.cells, one.client), one.places);
}

TEST(StripLayout, KeepsTheButtonsOfManyPagesInSight) {
    const StripLayout list{StripLayout::FromTop, 0, 18};
    // The step is 16 + 10 = 26, so left is (150 - 52 + 10) / 2 = 54 and top is 500 - 16 - 2 = 482.
    EXPECT_EQ(list.PlaceOfPageButton(0, 2, {16, 16}, {150, 500}), CRect(54, 482, 70, 498));
    EXPECT_GE(list.PlaceOfPageButton(0, 8, {16, 16}, {150, 500}).left, 0);
    // With 8 pages the step is 18 and the row starts at 8, so the last button ends at 8 + 126 + 16
    // = 150, exactly at the edge.
    EXPECT_LE(list.PlaceOfPageButton(7, 8, {16, 16}, {150, 500}).right, 150);
}

}  // namespace
