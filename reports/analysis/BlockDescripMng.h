#pragma once

#include <algorithm>

#include "reports/table/MiniQuoteReport.h"
#include "reports/table/TablePair.h"

// The blocks of the current security, and beside them the members of the selected one.
class CDrawBlockDescripMng : public CTablePair {
public:
    CDrawBlockDescripMng() : CTablePair(m_blocks, m_stocks) {}

    int Create(IDrawBaseParam* param) override { return CreateTables(param, {"pageType", "defaultSortType"}); }

    BOOL SetRect(CRect rect) override {
        constexpr int blockWidth = 340;
        const bool wasCollapsed = m_rect.IsRectEmpty();
        if (!CTablePair::SetRect(rect))
            return FALSE;
        m_blocks.SetRect(CRect(rect.left, rect.top, rect.left + blockWidth, rect.bottom));
        m_stocks.SetRect(CRect(rect.right - std::max(0, rect.Width() - blockWidth), rect.top, rect.right, rect.bottom));
        if (wasCollapsed != static_cast<bool>(rect.IsRectEmpty()))
            SetVisible(m_bVisible);
        return TRUE;
    }

    // In a collapsed region the tables count as hidden, and ask for nothing.
    void SetVisible(BOOL visible) override {
        CTablePair::SetVisible(visible && !m_rect.IsRectEmpty());
        m_bVisible = visible;
    }

private:
    CDrawMiniQuoteReport m_blocks, m_stocks;
};
