#pragma once

#include <vector>

#include "platform/Types.h"

namespace user {

struct MenuEntrySize {
    SIZE size;
    int shortcut;  // the part of the width after a tab
    bool beginsColumn;
};

// Where the entries of an open menu stand. Without room for all columns it shows some of them, between two strips that
// lead to the others.
class MenuColumns {
public:
    MenuColumns() = default;
    MenuColumns(std::vector<MenuEntrySize> entries, const RECT& border);

    SIZE WindowSize() const;
    void FitInto(SIZE room);  // the columns become as long as the room is high

    int Count() const { return static_cast<int>(m_entries.size()); }
    const RECT& At(int entry) const { return m_rects[static_cast<size_t>(entry)]; }  // empty while it is not shown
    int ShortcutsOf(int entry) const;  // the left edge of the shortcuts in its column; 0: there are none
    int Find(POINT point) const;       // -1
    int Beside(int entry, int step) const;

    int FirstShown() const { return m_columns.empty() ? 0 : m_columns[m_first].begin; }
    bool Scrolls() const { return m_room > 0; }
    bool Scroll(int columns);    // whether anything moved
    bool Show(int entry);        // the same
    RECT Strip(int side) const;  // -1: the left one, 1: the right one
    bool LeadsOn(int side) const;

private:
    struct Column {
        int begin, end;
        int width, shortcuts;
    };
    void MakeColumns(int longest);
    void Place();
    int WidthOf(size_t first, size_t last) const;
    size_t ColumnOf(int entry) const;
    size_t LastFirst() const;

    std::vector<MenuEntrySize> m_entries;
    RECT m_border{};
    std::vector<Column> m_columns;
    std::vector<RECT> m_rects;
    int m_height = 0;    // of the longest column
    int m_room = 0;      // for columns, when they do not all fit
    size_t m_first = 0;  // column that is shown
};

}  // namespace user
