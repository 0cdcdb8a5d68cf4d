#pragma once

#include <vector>

#include "platform/Types.h"

// Where the buttons of a strip stand. Neighbours of one group stand across the strip; groups that do not fit go to
// the next page.
struct StripLayout {
    enum Mode { FromLeft, FromRight, FromTop, FromBottom };
    struct Cell {
        CSize size;
        int group = 0;
        bool hasCaption = false;
    };
    struct Place {
        CRect rect;  // empty: no room across the strip
        int page = 0;
    };

    Mode mode = FromLeft;
    int groupGap = 0;
    int bottomMargin = 0;

    bool IsVertical() const { return mode == FromTop || mode == FromBottom; }
    std::vector<Place> Arrange(const std::vector<Cell>& cells, CSize client) const;
    CRect PlaceOfPageButton(int page, int pages, CSize button, CSize client) const;
};
