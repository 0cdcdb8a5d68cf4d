/*
 * Lets the drawn tip repaint and find its window through the table it points to, and keeps the
 * last pointer place.
 */
#pragma once

#include "diagram/foundation/DrawTableBase.h"

// The tip of a table's cells.
struct CDrawTableBase::Tip : IDrawTipNotify {
    explicit Tip(CDrawTableBase* table) : table(table), drawn(this) {}
    void IDrawTipNotify_Invalidate(CRect rect) override {
        // An empty rectangle repaints the whole table.
        table->InValidate(rect.IsRectEmpty() ? nullptr : &rect, FALSE);
    }
    HWND IDrawTipNotify_GetHandle() override {
        IRegionNode* node = table->GetRegionNode();
        return node ? node->GetHWnd() : nullptr;
    }

    CDrawTableBase* table;
    CQXDrawTip drawn;
    CPoint pointer{-1, -1};  // where it rests
};
