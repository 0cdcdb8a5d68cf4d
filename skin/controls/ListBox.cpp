#include "skin/controls/ListBox.h"

namespace skin {

// What its owner draws stays the owner's.
bool CSkinListBoxSB::DrawsItems() const {
    return CSkinItems::DrawsItems() && !(Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE));
}

void CSkinListBoxSB::SetItemHeight(int height) {
    m_element.Set("itemHeight", std::to_string(height));
    if (DrawsItems() && height > 0)
        Ask(LB_SETITEMHEIGHT, 0, height);
}

void CSkinListBoxSB::ApplySkin() {
    CSkinItems::ApplySkin();
    SetItemHeight(m_element.Number("itemHeight", 25));
}

LRESULT CSkinListBoxSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CSkinItems::Handle(message, wParam, lParam);
    if (message == LB_ADDSTRING || message == LB_INSERTSTRING)
        ItemInserted(result);
    else if (message == LB_DELETESTRING && result != LB_ERR)
        ItemDeleted(static_cast<int>(wParam));
    else if (message == LB_RESETCONTENT)
        m_entries.clear();
    else if (message == WM_SETFONT)
        SetItemHeight(m_element.Number("itemHeight"));
    return result;
}

ItemKey CSkinListBoxSB::ItemAt(POINT at) const {
    const intptr_t index = Ask(LB_GETTOPINDEX) + at.y / max<LRESULT>(Ask(LB_GETITEMHEIGHT), 1);
    return {index < Ask(LB_GETCOUNT) ? index : -1};
}

void CSkinListBoxSB::Paint(HDC dc, const RECT& client) {
    PaintBackground(dc, client, m_element.Image("backgroundColor"));
    const bool choosesMany = Style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL);
    const LRESULT current = choosesMany ? LB_ERR : Ask(LB_GETCURSEL);
    const LRESULT caret = choosesMany && HasFocus() ? Ask(LB_GETCARETINDEX) : LB_ERR;
    RECT row;
    for (int i = max<int>(Ask(LB_GETTOPINDEX), 0);
         Ask(LB_GETITEMRECT, i, Address(&row)) != LB_ERR && row.top < client.bottom; ++i) {
        const bool isSelected = choosesMany ? Ask(LB_GETSEL, i) > 0 : i == current;
        PaintRow(dc, row, row, i, isSelected);
        m_items.DrawChildren(dc, *this, row,
                             isSelected     ? STATE_CHECKED
                             : IsHotItem(i) ? STATE_OVER
                                            : STATE_NORMAL,
                             false);
        if (!DrawDrawItem(dc, {i}, row))
            DrawContent(dc, i, row, isSelected);
        DrawProgress(dc, {i}, row);
        if (i == caret)
            Outline(dc, row, m_element.Shade("borderColor"));
    }
}

void CSkinListBoxSB::DrawContent(HDC dc, int index, RECT row, bool isSelected) {
    const int image = DrawListImage(dc, m_images, ImageIndexOf({index}), row.left + 2, row);
    row.left += image + (image ? 7 : m_element.Number("textMargin", 7));
    std::string text(static_cast<size_t>(max<LRESULT>(Ask(LB_GETTEXTLEN, index), 0)) + 1, 0);
    Ask(LB_GETTEXT, index, Address(text.data()));
    text.pop_back();
    Write(dc, text, row, c_oneLine | DT_NOPREFIX | DT_EXPANDTABS, RowTextColor(index, isSelected));
}

}  // namespace skin
