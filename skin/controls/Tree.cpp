/*
 * Paints a tree view row by row in the skin's look and lets a press anywhere on a row open or shut
 * it. Paint walks the nodes in view and gives each to DrawRow; both put the custom draw questions
 * to the parent, whose answers can skip the work. Handle diverts presses to Press and drops the
 * entries of deleted nodes. Row height, indent and presses change only where DrawsItems agrees.
 */
#include "skin/controls/Tree.h"

namespace skin {
namespace {

constexpr int c_indent = 16, c_checkRoom = 18;

int ImageWidth(HIMAGELIST images) {
    int width = 0, height = 0;
    return images && ImageList_GetIconSize(images, &width, &height) ? width : 0;
}

}  // namespace

// A tree that its program gave a ground of its own keeps its own rows.
bool CSkinTreeCtrlSB::DrawsItems() const {
    // The control answers -1 while no colour was set, which as a COLORREF equals CLR_NONE.
    const auto ground = static_cast<COLORREF>(Ask(TVM_GETBKCOLOR));
    return CSkinItems::DrawsItems() && (ground == CLR_NONE || ground == GetSysColor(COLOR_WINDOW));
}

void CSkinTreeCtrlSB::ApplySkin() {
    CSkinItems::ApplySkin();
    SetWindowLong(m_window, GWL_STYLE, Style() | TVS_FULLROWSELECT);
    if (!DrawsItems())
        return;
    Ask(TVM_SETITEMHEIGHT, m_element.Number("itemHeight", 25));
    Ask(TVM_SETINDENT, c_indent);
}

LRESULT CSkinTreeCtrlSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if ((message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK) && DrawsItems() &&
        m_element.IsNotFalse("bLButtonDownExpand"))
        return Press(message, wParam, lParam);
    const LRESULT result = CSkinItems::Handle(message, wParam, lParam);
    if (message == TVM_DELETEITEM) {
        // Deleting a node takes its children along, so each entry is checked, not just the one the
        // message names. The base has to handle the message first.
        std::erase_if(m_entries, [&](const auto& entry) {
            TVITEM item{TVIF_STATE, reinterpret_cast<HTREEITEM>(entry.first.item)};
            return !Ask(TVM_GETITEM, 0, Address(&item));
        });
    }
    return result;
}

// A press anywhere on a row opens or shuts it, once: also when the control does so itself, and not again with the
// second press of a double click.
LRESULT CSkinTreeCtrlSB::Press(UINT message, WPARAM wParam, LPARAM lParam) {
    TVHITTESTINFO hit{PointOf(lParam)};
    Ask(TVM_HITTEST, 0, Address(&hit));
    const CSkinItemEntry* entry = FindEntry({Address(hit.hItem)});
    const bool isOnEventItem = entry && entry->drawItem && entry->drawItem->EventItemAt(hit.pt);
    const auto isOpen = [&] { return Ask(TVM_GETITEMSTATE, Address(hit.hItem), TVIS_EXPANDED) & TVIS_EXPANDED; };
    // Read before the control sees the press, as it may open or shut the node itself.
    const bool wasOpen = hit.hItem && isOpen();
    const LRESULT result = CSkinItems::Handle(message, wParam, lParam);
    // A first press on a shut node compares false with true and expands. The double click then
    // finds it open, compares true with false and expands again, so it stays open whatever the
    // control did. Presses on buttons, state icons and event items are left to the base.
    if (hit.hItem && !isOnEventItem && !(hit.flags & (TVHT_ONITEMBUTTON | TVHT_ONITEMSTATEICON)))
        Ask(TVM_EXPAND, wasOpen == (message == WM_LBUTTONDOWN) ? TVE_COLLAPSE : TVE_EXPAND, Address(hit.hItem));
    return result;
}

ItemKey CSkinTreeCtrlSB::ItemAt(POINT at) const {
    TVHITTESTINFO hit{at};
    const LRESULT node = Ask(TVM_HITTEST, 0, Address(&hit));
    return {node ? node : -1};
}

void CSkinTreeCtrlSB::Paint(HDC dc, const RECT& client) {
    NMTVCUSTOMDRAW draw{{{}, 0, dc, client}};
    const LRESULT answer = AskParent(draw.nmcd, CDDS_PREPAINT);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    PaintBackground(dc, client, m_element.Image("bmpBackground"));
    for (LRESULT node = Ask(TVM_GETNEXTITEM, TVGN_FIRSTVISIBLE); node;
         node = Ask(TVM_GETNEXTITEM, TVGN_NEXTVISIBLE, node)) {
        union {  // the question names its item in the place of the answer
            LRESULT item;
            RECT rect;
        } label{node};
        // TVGN_NEXTVISIBLE goes on past the lower edge of the window, to nodes that are merely not
        // folded away, so the walk has to end itself.
        if (!Ask(TVM_GETITEMRECT, TRUE, Address(&label)) || label.rect.top >= client.bottom)
            break;
        DrawRow(dc, node, label.rect, answer & CDRF_NOTIFYITEMDRAW);
    }
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskParent(draw.nmcd, CDDS_POSTPAINT);
}

// Arrow, box and images stand where the control takes their clicks: from the label leftwards.
void CSkinTreeCtrlSB::DrawRow(HDC dc, intptr_t node, const RECT& label, bool asksParent) {
    char text[1024] = "";
    TVITEM item{TVIF_TEXT | TVIF_STATE | TVIF_CHILDREN | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_PARAM,
                reinterpret_cast<HTREEITEM>(node),
                0,
                0xFFFF,
                text,
                sizeof(text)};
    Ask(TVM_GETITEM, 0, Address(&item));
    const bool isSelected = (item.state & TVIS_SELECTED && (HasFocus() || Style() & TVS_SHOWSELALWAYS)) ||
                            node == Ask(TVM_GETNEXTITEM, TVGN_DROPHILITE);
    const RECT row{0, label.top, Client().right, label.bottom};
    const SavedDC saved(dc);
    // The row's ground comes before the question, so a parent that skips the default draws on top
    // of it.
    PaintRow(dc, row, row, node, isSelected);
    NMTVCUSTOMDRAW draw{{{}, 0, dc, row, static_cast<DWORD_PTR>(node), isSelected ? CDIS_SELECTED : 0, item.lParam},
                        RowTextColor(node, isSelected),
                        CLR_NONE,
                        0};
    const LRESULT answer = asksParent ? AskParent(draw.nmcd, CDDS_ITEMPREPAINT) : CDRF_DODEFAULT;
    if (answer & CDRF_SKIPDEFAULT)
        return;

    const auto images = reinterpret_cast<HIMAGELIST>(Ask(TVM_GETIMAGELIST, TVSIL_NORMAL));
    const auto states = reinterpret_cast<HIMAGELIST>(Ask(TVM_GETIMAGELIST, TVSIL_STATE));
    // Bits 12 to 15 hold the number of the state image, with 0 for none: 0x2000 gives 2.
    const int stateImage = static_cast<int>(item.state >> 12 & 15);
    // x moves left with each part. With the label at 60 and images 16 wide it starts at 41; a
    // check box takes it to 23 and stands at 25, and the arrow gets 9 to 25.
    int x = label.left - (images ? ImageWidth(images) + 3 : 0);
    if (!m_images)
        DrawListImage(dc, images, isSelected ? item.iSelectedImage : item.iImage, x, row);
    if (Style() & TVS_CHECKBOXES)
        DrawCheckBox(dc, (x -= c_checkRoom) + 2, row, item.state);
    else if (states && stateImage)
        DrawListImage(dc, states, stateImage, x -= ImageWidth(states) + 2, row);
    // With less than one indent to the left there is no room for an arrow.
    if (item.cChildren && x >= c_indent)
        m_element.Image(item.state & TVIS_EXPANDED ? "collapseImage" : "expandImage")
            .DrawCentered(dc, {x - c_indent + 2, row.top, x + 2, row.bottom});
    const int ownImage = DrawListImage(dc, m_images, ImageIndexOf({node}), label.left + 1, row);
    if (!DrawDrawItem(dc, {node}, row)) {
        // Bold is imitated by writing the text twice, one pixel apart. pszText is used, not the
        // buffer, since the control may point it elsewhere; clrText is whatever the parent left in
        // it.
        for (int shift = 0; shift <= (item.state & TVIS_BOLD ? 1 : 0); ++shift)
            Write(dc, item.pszText, {label.left + ownImage + 5 + shift, row.top, row.right, row.bottom},
                  c_oneLine | DT_NOPREFIX, draw.clrText);
    }
    DrawProgress(dc, {node}, row);
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskParent(draw.nmcd, CDDS_ITEMPOSTPAINT);
}

}  // namespace skin
