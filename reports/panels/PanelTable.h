#pragma once

#include "diagram/foundation/DrawTableBase.h"

// A table of the narrow quote column. Its figures keep clear of the edge at their right, and one that is too long for
// its place reaches into the room at its left: cut, it would read as another number.
class CPanelTable : public CDrawTableBase {
public:
    BOOL DrawSelf(CDC*, CPoint cell, int item, CRect& rect) override {
        constexpr int padding = 4;
        const CDrawItem* drawn = GetItem(cell, item);
        if (!drawn || !(drawn->flags & ITEM_RIGHT))
            return FALSE;
        rect.right -= padding;
        if (!(drawn->flags & ITEM_HIGHLIGHTED))
            rect.left = m_rect.left;
        return FALSE;
    }
};
