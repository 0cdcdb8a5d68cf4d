/*
 * Places clock, connection, warning and search from the right edge inwards, then shares the rest
 * between indices and news in the form wished for.
 */
#include "bars/status/StatusLayout.h"

#include <algorithm>

StatusLayout::StatusLayout(const Wishes& wishes, CSize client) {
    constexpr int c_upperRow = 26, c_lowerRow = 30, c_leastNews = 200;
    const int right = client.cx, bottom = client.cy, top = wishes.HasTwoRows() ? c_lowerRow - 1 : 0;
    name = {0, 0, 15 * wishes.nameBytes, bottom};
    clock = {right - 75, top, right - 15, bottom};
    connection = {right - 116, top, right - 88, bottom};
    warning = {connection.left - (wishes.hasWarning ? 28 : 0), top, connection.left, bottom};
    search = {warning.left - (wishes.hasSearch ? 224 : 0), top, warning.left, bottom};

    indices = {name.right + wishes.indexOffset, 0, search.left, bottom};
    if (wishes.newsRow == Floating)
        return;
    if (!wishes.HasTwoRows()) {
        // Leaves room for the news: at a width of 1024 with both options, search.left is 656, so
        // panels wishing for 1400 end at 456. The maximum keeps the width from becoming negative.
        indices.right = std::max<int>(std::min<int>(wishes.indexWidth, search.left - c_leastNews), indices.left);
        news = {indices.right, 0, search.left - 10, bottom};
    } else if (wishes.newsRow == RowAbove) {
        indices.top = c_upperRow;
        news = {name.right, 0, right, c_upperRow};
    } else {
        indices = {indices.left, 0, right, c_lowerRow - 2};
        news = {name.right, c_lowerRow, search.left - 2, bottom};
    }
}
