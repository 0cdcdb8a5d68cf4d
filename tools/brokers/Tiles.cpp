#include "tools/brokers/Tiles.h"

#include <algorithm>

#include "helpers/text/Paths.h"
#include "platform/mfc/Dc.h"

namespace {

constexpr int c_groups = 4, c_columns = 6;
constexpr int c_labelWidth = 40, c_lineHeight = 20;
constexpr int c_topMargin = 5, c_groupGap = 10, c_radioGap = 5;
constexpr COLORREF c_ground = RGB(231, 231, 231), c_added = RGB(51, 107, 254);
constexpr COLORREF c_matchEdge = RGB(141, 174, 255), c_match = RGB(46, 57, 75);

void FillAround(CDC& dc, const CRect& text, const CRect& offsets, COLORREF color) {
    dc.FillSolidRect(CRect(text.left + offsets.left, text.top + offsets.top, text.right + offsets.right,
                           text.bottom + offsets.bottom),
                     color);
}

}  // namespace

void CBrokerTiles::Load(const std::vector<TradeProgramItem>& items) {
    m_checked.Load(GetFolderByKind(FOLDER_SKIN) + "Diagram\\radio_check_nor.png");
    m_unchecked.Load(GetFolderByKind(FOLDER_SKIN) + "Diagram\\radio_uncheck_nor.png");
    m_entries.clear();
    for (const TradeProgramItem& item : items) {
        if (std::ranges::none_of(m_entries, [&](const TradeProgramItem& entry) { return entry.name == item.name; }))
            m_entries.push_back(item);
    }
    std::ranges::stable_sort(m_entries, {}, &TradeProgramItem::initial);
    FormGroups();
}

void CBrokerTiles::FormGroups() {
    const size_t target = m_entries.size() / c_groups;
    m_labels.clear();
    size_t members = 0;
    char first = 'A', previous = 0;
    for (TradeProgramItem& entry : m_entries) {
        if (m_labels.empty() || (entry.initial != previous && members > target)) {
            first = m_labels.empty() ? 'A' : entry.initial;
            m_labels.emplace_back();
            members = 0;
        }
        ++members;
        previous = entry.initial;
        entry.group = static_cast<int>(m_labels.size()) - 1;
        m_labels.back().text.Format("%c-%c", first, entry.initial ? entry.initial : first);
    }
}

void CBrokerTiles::LayoutTiles(const CRect& area) {
    m_area = area;
    const int width = (area.Width() - c_labelWidth) / c_columns;
    int group = -1, column = 0, top = 0;
    for (TradeProgramItem& entry : m_entries) {
        if (entry.group != group) {
            top = group < 0 ? area.top + c_topMargin : top + c_lineHeight + c_groupGap;
            group = entry.group;
            column = 0;
            m_labels[group].rect = CRect(CPoint(area.left, top), CSize(c_labelWidth, c_lineHeight));
        } else if (++column == c_columns) {
            column = 0;
            top += c_lineHeight;
        }
        const int left = area.left + c_labelWidth + column * width;
        const CSize radio(m_checked.GetWidth(), m_checked.GetHeight());
        entry.radioRect = CRect(CPoint(left, top + (c_lineHeight - radio.cy) / 2), radio);
        entry.textRect = CRect(entry.radioRect.right + c_radioGap, top, left + width, top + c_lineHeight);
    }
}

TradeProgramItem* CBrokerTiles::EntryAt(CPoint point) {
    for (TradeProgramItem& entry : m_entries) {
        if (m_area.PtInRect(point) && (entry.textRect.PtInRect(point) || entry.radioRect.PtInRect(point)))
            return &entry;
    }
    return nullptr;
}

void CBrokerTiles::PaintTiles(CDC& dc, const TradeProgramItem* selected) const {
    const int saved = dc.SaveDC();
    dc.IntersectClipRect(m_area);
    dc.FillSolidRect(m_area, c_ground);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SelectStockObject(SYSTEM_FIXED_FONT);
    for (Label label : m_labels)
        dc.DrawText(label.text, label.rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    for (const TradeProgramItem& entry : m_entries)
        DrawEntry(dc, entry, &entry == selected);
    dc.RestoreDC(saved);
}

void CBrokerTiles::DrawEntry(CDC& dc, const TradeProgramItem& entry, bool isSelected) const {
    (isSelected ? m_checked : m_unchecked).Draw(dc, entry.radioRect.left, entry.radioRect.top);
    const CSize size = dc.GetTextExtent(entry.name);
    CRect measured(entry.textRect.TopLeft(), CSize(std::min<int>(size.cx, entry.textRect.Width()), c_lineHeight - 4));
    if (entry.isAdded) {
        FillAround(dc, measured, {-1, 3, 0, 1}, c_added);
    } else if (entry.isMatch) {
        FillAround(dc, measured, {-2, 2, 1, 2}, c_matchEdge);
        FillAround(dc, measured, {-1, 1, 0, 1}, c_match);
    }
    dc.SetTextColor(entry.isAdded || entry.isMatch ? RGB(255, 255, 255) : RGB(0, 0, 0));
    CRect text = entry.textRect;
    dc.DrawText(entry.name, text, DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}
