#pragma once

#include "platform/Types.h"

// Where the things of the status bar stand.
struct StatusLayout {
    enum NewsRow { SameRow, RowAbove, RowBelow, Floating };
    struct Wishes {
        NewsRow newsRow = SameRow;
        int nameBytes = 0;
        int indexOffset = 0;
        int indexWidth = 0;  // of all panels together, where the news stand beside them; 0: no panels
        bool hasWarning = true, hasSearch = true;

        bool HasTwoRows() const { return (newsRow == RowAbove || newsRow == RowBelow) && indexWidth > 0; }
        int Height() const { return HasTwoRows() ? 56 : 26; }
    };

    StatusLayout() = default;
    StatusLayout(const Wishes& wishes, CSize client);

    CRect name, indices, news, search, warning, connection, clock;
};
