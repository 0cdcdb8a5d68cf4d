/*
 * Splits the entries of a menu into columns and gives each shown entry a rectangle in window
 * coordinates. MakeColumns groups the entries and Place turns the groups into m_rects, which At,
 * Find and ShortcutsOf read. FitInto wraps by height and, if the columns are still too wide, sets
 * m_room, which turns on scrolling. From then on m_first picks the first shown column, and a
 * change to it needs Place again.
 */
#include "platform/user/MenuColumns.h"

#include <algorithm>
#include <utility>

namespace user {
namespace {

constexpr int c_strip = 16;

}  // namespace

MenuColumns::MenuColumns(std::vector<MenuEntrySize> entries, const RECT& border)
    : m_entries(std::move(entries)), m_border(border) {
    MakeColumns(0);
}

// As long as that, or as the entries say.
void MenuColumns::MakeColumns(int longest) {
    m_columns.clear();
    m_height = 0;
    int height = 0;
    for (int i = 0; i < Count(); ++i) {
        const auto& [size, shortcut, beginsColumn] = m_entries[static_cast<size_t>(i)];
        // With longest at 0 the entries' own breaks count, otherwise only the height does: 23-high
        // entries under a limit of 50 break before the third, as 69 > 50. The first entry opens a
        // column in any case, so back() below is valid.
        if (i == 0 || (longest ? height + size.cy > longest : beginsColumn)) {
            m_columns.push_back({i, i, 0, 0});
            height = 0;
        }
        Column& column = m_columns.back();
        column.end = i + 1;
        // Labels and shortcuts are maximised apart so that the shortcuts line up: an entry of 100
        // with a shortcut of 40 and one of 90 without make a column of 90 + 40 = 130.
        column.width = std::max(column.width, static_cast<int>(size.cx) - shortcut);
        column.shortcuts = std::max(column.shortcuts, shortcut);
        height += size.cy;
        m_height = std::max(m_height, height);
    }
    Place();
}

void MenuColumns::FitInto(SIZE room) {
    // At least 1, since 0 would bring back the entries' own breaks.
    MakeColumns(std::max(1, static_cast<int>(room.cy - m_border.top - m_border.bottom)));
    if (WindowSize().cx <= room.cx)
        return;
    m_room = room.cx - m_border.left - m_border.right - 2 * c_strip;
    // Room for the widest column, so that a page holds at least one and the loops in LastFirst and
    // Show come to an end.
    for (size_t i = 0; i < m_columns.size(); ++i)
        m_room = std::max(m_room, WidthOf(i, i));
    Place();
}

int MenuColumns::WidthOf(size_t first, size_t last) const {
    int width = 0;
    for (size_t i = first; i <= last && i < m_columns.size(); ++i)
        width += m_columns[i].width + m_columns[i].shortcuts;
    return width;
}

SIZE MenuColumns::WindowSize() const {
    const int width = Scrolls() ? m_room + 2 * c_strip : WidthOf(0, m_columns.size());
    return {m_border.left + width + m_border.right, m_border.top + m_height + m_border.bottom};
}

// Only whole columns are shown.
void MenuColumns::Place() {
    m_rects.assign(m_entries.size(), RECT{});
    int x = m_border.left + (Scrolls() ? c_strip : 0);
    for (size_t i = m_first; i < m_columns.size() && (!Scrolls() || WidthOf(m_first, i) <= m_room); ++i) {
        const Column& column = m_columns[i];
        const int right = x + column.width + column.shortcuts;
        int y = m_border.top;
        for (int entry = column.begin; entry < column.end; ++entry) {
            const int height = m_entries[static_cast<size_t>(entry)].size.cy;
            m_rects[static_cast<size_t>(entry)] = {x, y, right, y + height};
            y += height;
        }
        x = right;
    }
}

size_t MenuColumns::ColumnOf(int entry) const {
    const auto found = std::ranges::find_if(m_columns, [=](const Column& column) { return entry < column.end; });
    return static_cast<size_t>(found - m_columns.begin());
}

int MenuColumns::ShortcutsOf(int entry) const {
    const Column& column = m_columns[ColumnOf(entry)];
    return column.shortcuts ? At(entry).left + column.width : 0;
}

int MenuColumns::Find(POINT point) const {
    const auto found = std::ranges::find_if(m_rects, [&](const RECT& rect) { return PtInRect(&rect, point); });
    return found == m_rects.end() ? -1 : static_cast<int>(found - m_rects.begin());
}

// In the next column or the one before, as far down; the same entry where there is none.
int MenuColumns::Beside(int entry, int step) const {
    // A step of -1 from column 0 wraps to a huge number, which the check below catches.
    const size_t from = ColumnOf(entry), to = from + static_cast<size_t>(step);
    if (to >= m_columns.size())
        return entry;
    return std::min(m_columns[to].begin + entry - m_columns[from].begin, m_columns[to].end - 1);
}

// The first column of the last page.
size_t MenuColumns::LastFirst() const {
    size_t first = 0;
    while (Scrolls() && WidthOf(first, m_columns.size()) > m_room)
        ++first;
    return first;
}

bool MenuColumns::Scroll(int columns) {
    const int to = std::clamp(static_cast<int>(m_first) + columns, 0, static_cast<int>(LastFirst()));
    if (std::exchange(m_first, static_cast<size_t>(to)) == static_cast<size_t>(to))
        return false;
    Place();
    return true;
}

bool MenuColumns::Show(int entry) {
    const size_t column = ColumnOf(entry);
    size_t first = std::min(m_first, column);
    // Moves on only until the column fits; a column left of the page has already become the first.
    while (Scrolls() && WidthOf(first, column) > m_room)
        ++first;
    return Scroll(static_cast<int>(first) - static_cast<int>(m_first));
}

RECT MenuColumns::Strip(int side) const {
    if (!Scrolls())
        return {};
    const int left = m_border.left + (side > 0 ? c_strip + m_room : 0);
    return {left, m_border.top, left + c_strip, m_border.top + m_height};
}

bool MenuColumns::LeadsOn(int side) const {
    return side < 0 ? m_first > 0 : m_first < LastFirst();
}

}  // namespace user
