#pragma once

#include <vector>

#include "platform/gdi/Picture.h"
#include "tools/brokers/TradeProgram.h"

class CDC;

// The brokers of the catalogue as a grid of radio tiles, in up to four groups of initial letters.
class CBrokerTiles {
public:
    struct Label {
        CString text;
        CRect rect;
    };

    void Load(const std::vector<TradeProgramItem>& items);  // the first of each name, by initial letter
    void LayoutTiles(const CRect& area);
    void PaintTiles(CDC& dc, const TradeProgramItem* selected) const;

    std::vector<TradeProgramItem>& Entries() { return m_entries; }
    const std::vector<Label>& Labels() const { return m_labels; }
    const CRect& Area() const { return m_area; }
    TradeProgramItem* EntryAt(CPoint point);

private:
    void FormGroups();
    void DrawEntry(CDC& dc, const TradeProgramItem& entry, bool isSelected) const;

    std::vector<TradeProgramItem> m_entries;
    std::vector<Label> m_labels;
    CRect m_area;
    CxImage m_checked, m_unchecked;
};
