/*
 * Computes a rectangle and a page for each button from sizes alone, with no window and no stored
 * state. MeasureGroups joins neighbours into groups, CutIntoPages gives each group a start and a
 * page along the strip, and Arrange then spreads the members across it. Results keep the order of
 * the cells, which lets the caller match them by index.
 */
#include "bars/toolbar/StripLayout.h"

#include <algorithm>

namespace {

constexpr int c_leftMargin = 1, c_rightMargin = 12, c_captionHeight = 16;

// Measured along the strip and across it, so that one layout serves both directions.
struct Group {
    // The members are the cells from first up to, but not including, end.
    size_t first = 0, end = 0;
    int length = 0;
    int start = 0, page = 0;
};

std::vector<Group> MeasureGroups(const std::vector<StripLayout::Cell>& cells, bool isVertical) {
    std::vector<Group> groups;
    for (size_t i = 0; i < cells.size(); ++i) {
        // Only neighbours are compared, so the groups 1, 2, 1 give three groups and not two.
        const bool joins = i > 0 && cells[i].group == cells[i - 1].group;
        if (!joins)
            groups.push_back({i});
        // In a vertical strip a joining member with a caption needs 16 more. Two captioned cells
        // 30 high make a group of 46, because the first counts 30 and the second 46.
        const int caption = joins && cells[i].hasCaption ? c_captionHeight : 0;
        groups.back().length =
            std::max<int>(groups.back().length, isVertical ? cells[i].size.cy + caption : cells[i].size.cx);
        groups.back().end = i + 1;
    }
    return groups;
}

// Each page has one group at least.
void CutIntoPages(std::vector<Group>& groups, int begin, int end, int gap, bool fromEnd) {
    int page = 0;
    for (auto first = groups.begin(); first != groups.end(); ++page) {
        int at = begin;
        auto group = first;
        // The first group is taken even when it is too long; otherwise the page would stay empty
        // and the outer loop would never advance. With begin 1, end 188, gap 10 and lengths 48,
        // 100 and 88, the starts are 1 and 59, and the third, at 169, would reach 257 and opens
        // page 1.
        for (; group != groups.end() && (group == first || at + group->length <= end); ++group) {
            group->start = at;
            group->page = page;
            at += group->length + gap;
        }
        for (; first != group; ++first)
            first->start += fromEnd ? std::max(end - at, 0) : 0;
    }
}

}  // namespace

std::vector<StripLayout::Place> StripLayout::Arrange(const std::vector<Cell>& cells, CSize client) const {
    const bool isVertical = IsVertical();
    const auto across = [&](size_t i) -> int { return isVertical ? cells[i].size.cx : cells[i].size.cy; };
    std::vector<Group> groups = MeasureGroups(cells, isVertical);
    CutIntoPages(groups, mode == FromLeft ? c_leftMargin : 0,
                 isVertical ? client.cy - bottomMargin : client.cx - c_rightMargin, groupGap,
                 mode == FromRight || mode == FromBottom);
    int widest = 0;
    // Takes the members of a group to be as large as its first. The result is the common width in
    // which smaller groups are centred.
    for (const Group& group : groups)
        widest = std::max(widest, across(group.first) * static_cast<int>(group.end - group.first));
    const int room = isVertical ? client.cx : client.cy;

    std::vector<Place> places(cells.size());
    for (const Group& group : groups) {
        // The first member is cut off rather than hidden: a list in a larger font is wider than its column.
        size_t end = group.first;
        int used = 0;
        while (end < group.end && (end == group.first || used + across(end) <= room))
            used += across(end++);
        // A lone button of at most half the widest row stands where the left one of a pair would:
        // 75 in a row of 150 starts at 0, not at 37.
        const bool isHalfRow = isVertical && end == group.first + 1 && 2 * used <= widest;
        // With widest 56, room 57 and one button of 28, this gives (56 - 28) / 2 = 14. The lower
        // bound of 0 is for a first member larger than the room.
        int at = std::max(std::min(widest, room) - (isHalfRow ? 2 * used : used), 0) / 2;
        // Members without room are visited too: they get their page but keep an empty rectangle.
        for (size_t i = group.first; i < group.end; ++i) {
            const int size = std::min(across(i), room);
            places[i].page = group.page;
            if (i < end)
                places[i].rect = isVertical ? CRect(CPoint(at, group.start), CSize(size, group.length))
                                            : CRect(CPoint(group.start, at), CSize(group.length, size));
            at += size;
        }
    }
    return places;
}

CRect StripLayout::PlaceOfPageButton(int page, int pages, CSize button, CSize client) const {
    if (IsVertical()) {
        // Steps shrink so that many pages still fit: 8 pages in 150 give min(26, 18) = 18. pages
        // must not be 0.
        const int step = std::min<int>(button.cx + 10, client.cx / pages);
        return {CPoint((client.cx - step * pages + 10) / 2 + page * step, client.cy - button.cy - 2), button};
    }
    // In a horizontal strip the page buttons form a centred column at the right edge, 4 pixels
    // apart.
    const int step = button.cy + 4;
    return {CPoint(client.cx - button.cx - 2, (client.cy - step * pages + 4) / 2 + page * step), button};
}
