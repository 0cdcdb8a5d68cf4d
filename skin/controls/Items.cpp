#include "skin/controls/Items.h"

#include <utility>

#include "skin/Facette.h"
#include "skin/controls/Buttons.h"
#include "skin/engine/Ground.h"
#include "skin/theme/Resources.h"

namespace skin {

CSkinItemEntry* CSkinItems::FindEntry(ItemKey key) {
    const auto found = m_entries.find(key);
    return found == m_entries.end() ? nullptr : &found->second;
}

DirectUI_Base* CSkinItems::DrawItemOf(ItemKey key) {
    CSkinItemEntry* entry = FindEntry(key);
    return entry && entry->drawItem ? &*entry->drawItem : nullptr;
}

bool CSkinItems::SetDrawItemSkin(ItemKey key, const std::string& id) {
    for (const DirectUI_ItemDesc& desc : m_element.items) {
        if (desc.kind == DirectUI_ItemDesc::DRAW_ITEM && desc.Text("id") == id) {
            Entry(key).drawItem.emplace(desc);
            return true;
        }
    }
    return false;
}

void CSkinItems::Renumber(intptr_t from, int by) {
    std::map<ItemKey, CSkinItemEntry> moved;
    for (auto& [key, entry] : m_entries)
        moved.emplace(ItemKey{key.item >= from ? key.item + by : key.item, key.column}, std::move(entry));
    m_entries = std::move(moved);
}

void CSkinItems::ItemInserted(intptr_t index) {
    if (index >= 0)
        Renumber(index, 1);
}

void CSkinItems::ItemDeleted(intptr_t index) {
    std::erase_if(m_entries, [&](const auto& entry) { return entry.first.item == index; });
    Renumber(index, -1);
}

void CSkinItems::PointerChanged() {
    if (!DrawsItems())
        return;
    const ItemKey before = std::exchange(m_hotItem, IsHot() ? ItemAt(Pointer()) : ItemKey());
    bool changed = before.item != m_hotItem.item;
    for (const ItemKey key : {before, m_hotItem}) {
        if (DirectUI_Base* drawItem = DrawItemOf(key))
            changed |= drawItem->OnMouseMove(key == m_hotItem ? Pointer() : c_nowhere);
    }
    if (changed)
        Invalidate();
}

LRESULT CSkinItems::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (DirectUI_Base* drawItem = DrawItemOf(m_hotItem)) {
        const bool isPress = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK;
        if (isPress && drawItem->OnLButtonDown(PointOf(lParam))) {
            Invalidate();
            return 0;
        }
        if (const char* id = message == WM_LBUTTONUP ? drawItem->OnLButtonUp(PointOf(lParam)) : nullptr) {
            PostClick(id);
            PostMessage(ClickReceiver(), WM_SKIN_ITEMCLICK, Address(id), ClickData(m_hotItem));
            Invalidate();
            return 0;
        }
        if (const DirectUI_Base* hot = message == WM_SETCURSOR ? drawItem->EventItemAt(Pointer()) : nullptr;
            hot && hot->Cursor()) {
            SetCursor(hot->Cursor());
            return TRUE;
        }
    }
    const LRESULT result = CSkinScroller::Handle(message, wParam, lParam);
    if (message == WM_MOUSEWHEEL)  // another row has come under the pointer
        PointerChanged();
    return result;
}

void CSkinItems::PaintBackground(HDC dc, const RECT& client, const Picture& picture) const {
    if (const int alpha = m_element.Number("alpha", -1); alpha >= 0) {
        PaintGround(m_window, dc, client, alpha);
        return;
    }
    Fill(dc, client, m_element.Shade("backgroundColor", c_white));
    picture.DrawStretch(dc, client);
}

void CSkinItems::PaintRow(HDC dc, const RECT& row, const RECT& marked, intptr_t index, bool isSelected) const {
    const auto paint = [&](const RECT& rect, const std::string& name, std::optional<COLORREF> color) {
        if (const Picture picture = m_element.Image(name + "Image"))
            picture.Draw9Grid(dc, rect, m_element.Rect("drawImageOffset", 5));
        else if (color)
            Fill(dc, rect, *color);
    };
    const bool isSeeThrough = m_element.Number("alpha", -1) >= 0;
    const std::string mark = isSelected ? "itemBackgroundChecked" : "itemBackgroundOver";
    const bool isMarked = isSelected || (IsHotItem(index) && MarksHotRow());
    if (!isMarked || !EqualRect(&row, &marked)) {
        const char* alternate = index % 2 ? "itemBackgroundColor1" : "itemBackgroundColor2";
        const bool isFilled = (m_element.Has(alternate) || m_element.kind == "listbox") && !isSeeThrough;
        paint(row, "itemBackgroundNormal",
              isFilled ? std::optional(m_element.Shade(alternate, c_white)) : std::nullopt);
    }
    if (isMarked) {
        const bool isFilled = m_element.kind != "tree" && !(isSelected && isSeeThrough);  // a tree has only pictures
        paint(marked, mark, isFilled ? std::optional(m_element.Color(mark + "Color", c_white)) : std::nullopt);
    }
}

COLORREF CSkinItems::RowTextColor(intptr_t item, bool isSelected) const {
    if (!IsEnabled())
        return GetSysColor(COLOR_GRAYTEXT);
    return m_element.Color(isSelected        ? "itemTextCheckedColor"
                           : IsHotItem(item) ? "itemTextOverColor"
                                             : "itemTextNormalColor");
}

void CSkinItems::DrawCheckBox(HDC dc, int left, const RECT& row, UINT stateBits) const {
    const std::optional<CSkinElement> look = Resources().GetElement("checkbutton");
    if (!look)
        return;
    const bool isChecked = (stateBits & LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
    const Picture box = CSkinCheckBtnSB::Box(*look, isChecked, IsEnabled() ? NORMAL : DISABLED);
    box.Draw(dc, left, row.top + (HeightOf(row) - box.Height()) / 2);
}

int CSkinItems::ImageIndexOf(ItemKey key) {
    const CSkinItemEntry* entry = FindEntry(key);
    return entry ? entry->image : -1;
}

bool CSkinItems::DrawDrawItem(HDC dc, ItemKey key, const RECT& rect) {
    DirectUI_Base* drawItem = DrawItemOf(key);
    if (drawItem)
        drawItem->Draw(dc, *this, rect);
    return drawItem;
}

void CSkinItems::DrawProgress(HDC dc, ItemKey key, const RECT& rect) {
    if (const CSkinItemEntry* entry = FindEntry(key); entry && entry->progress && entry->isProgressVisible)
        entry->progress->Draw(dc, entry->progressPlace.In(rect), false);
}

LRESULT CSkinItems::AskParent(NMCUSTOMDRAW& draw, DWORD stage) const {
    draw.hdr = {m_window, static_cast<UINT_PTR>(GetDlgCtrlID(m_window)), NM_CUSTOMDRAW};
    draw.dwDrawStage = stage;
    return SendMessage(GetParent(m_window), WM_NOTIFY, draw.hdr.idFrom, Address(&draw));
}

}  // namespace skin
