#pragma once

#include <map>
#include <optional>

#include "platform/user/CommonControls.h"
#include "skin/controls/Bordered.h"
#include "skin/controls/Progress.h"

namespace skin {

// A row by its index, or a tree's item by its handle; and a column.
struct ItemKey {
    intptr_t item = -1;
    int column = 0;
    auto operator<=>(const ItemKey&) const = default;
};

// What the program has put on one item.
struct CSkinItemEntry {
    std::optional<DirectUI_Base> drawItem;  // in place of the item's text
    std::optional<ProgressBar> progress;
    Layout progressPlace;
    bool isProgressVisible = true;
    int image = -1;
};

// What list boxes, list views, trees and headers share: the item under the pointer, and decorated items.
class CSkinItems : public CSkinScroller {
public:
    using CSkinScroller::CSkinScroller;

    virtual bool DrawsItems() const { return m_element.IsTrue("drawItem"); }
    CSkinItemEntry* FindEntry(ItemKey key);
    CSkinItemEntry& Entry(ItemKey key) { return m_entries[key]; }
    bool SetDrawItemSkin(ItemKey key, const std::string& id);
    HIMAGELIST& Images() { return m_images; }

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool Paints() const override { return DrawsItems(); }
    void PointerChanged() override;
    virtual ItemKey ItemAt(POINT at) const = 0;
    virtual LPARAM ClickData(ItemKey key) const = 0;
    virtual HWND ClickReceiver() const { return GetParent(m_window); }

    // Whether the row under the pointer has a background of its own.
    virtual bool MarksHotRow() const {
        return m_element.Has("itemBackgroundOverColor") || m_element.Has("itemBackgroundOverImage");
    }

    bool IsHotItem(intptr_t item) const { return item == m_hotItem.item && IsEnabled(); }
    void ItemInserted(intptr_t index);
    void ItemDeleted(intptr_t index);

    void PaintBackground(HDC dc, const RECT& client, const Picture& picture) const;
    // `marked` is the part that selection and hover fill.
    void PaintRow(HDC dc, const RECT& row, const RECT& marked, intptr_t index, bool isSelected) const;
    COLORREF RowTextColor(intptr_t item, bool isSelected) const;
    void DrawCheckBox(HDC dc, int left, const RECT& row, UINT stateBits) const;
    int ImageIndexOf(ItemKey key);
    bool DrawDrawItem(HDC dc, ItemKey key, const RECT& rect);  // false: the item has none
    void DrawProgress(HDC dc, ItemKey key, const RECT& rect);
    // NM_CUSTOMDRAW, as the control sends it when it paints itself.
    LRESULT AskParent(NMCUSTOMDRAW& draw, DWORD stage) const;

    std::map<ItemKey, CSkinItemEntry> m_entries;
    HIMAGELIST m_images = nullptr;

private:
    DirectUI_Base* DrawItemOf(ItemKey key);
    void Renumber(intptr_t from, int by);

    ItemKey m_hotItem;
};

}  // namespace skin
