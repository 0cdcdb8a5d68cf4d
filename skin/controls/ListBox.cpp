#include "skin/controls/ListBox.h"

#include "platform/user/Looks.h"

namespace skin {

// What its owner draws stays the owner's.
bool CSkinListBoxSB::DrawsItems() const {
    return CSkinItems::DrawsItems() && !(Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE));
}

void CSkinListBoxSB::ApplyItemHeight() {
    if (const int height = m_element.Number("itemHeight", 25); DrawsItems() && height > 0)
        Ask(LB_SETITEMHEIGHT, 0, height);
}

void CSkinListBoxSB::ForgetRowHeights() {
    for (LRESULT i = Ask(LB_GETCOUNT); DrawsItems() && i-- > 0;)
        Ask(LB_SETROWHEIGHT, i, 0);
}

void CSkinListBoxSB::ResetItemHeights() {
    ForgetRowHeights();
    ApplyItemHeight();
}

void CSkinListBoxSB::ApplySkin() {
    CSkinItems::ApplySkin();
    ResetItemHeights();
}

void CSkinListBoxSB::RemoveSkin() {
    ForgetRowHeights();
    CSkinItems::RemoveSkin();
}

LRESULT CSkinListBoxSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == LB_SETITEMHEIGHT && LOWORD(lParam) && DrawsItems() && !IsOfCombo())
        return Ask(LB_SETROWHEIGHT, wParam, LOWORD(lParam));
    const LRESULT before = message == LB_SETCURSEL ? Ask(LB_GETCURSEL) : LB_ERR;
    const LRESULT result = CSkinItems::Handle(message, wParam, lParam);
    if (message == LB_ADDSTRING || message == LB_INSERTSTRING)
        ItemInserted(result);
    else if (message == LB_DELETESTRING && result != LB_ERR)
        ItemDeleted(static_cast<int>(wParam));
    else if (message == LB_RESETCONTENT)
        m_entries.clear();
    else if (message == WM_SETFONT)
        ApplyItemHeight();
    else if (message == LB_SETCURSEL && Ask(LB_GETCURSEL) != before && DrawsItems() && !IsOfCombo())
        SendMessage(GetParent(m_window), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(m_window), LBN_SELCHANGE),
                    reinterpret_cast<LPARAM>(m_window));
    return result;
}

ItemKey CSkinListBoxSB::ItemAt(POINT at) const {
    RECT row;
    for (int i = max<int>(Ask(LB_GETTOPINDEX), 0); Ask(LB_GETITEMRECT, i, Address(&row)) != LB_ERR && row.top <= at.y;
         ++i) {
        if (at.y < row.bottom)
            return {i};
    }
    return {};
}

// Over rows of two colours the hovered one is told by its picture or its text.
bool CSkinListBoxSB::MarksHotRow() const {
    return m_element.Image("itemBackgroundOverImage") ||
           (CSkinItems::MarksHotRow() &&
            m_element.Color("itemBackgroundColor1", c_white) == m_element.Color("itemBackgroundColor2", c_white));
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
