/*
 * Implements the Windows tree view control: it answers the TVM_ messages, mouse and keyboard, and
 * paints the items itself. A table maps each handle to the node it owns, while parent, child and
 * selection links are plain pointers into that table. Shown items are flattened into a list of
 * rows, and scrolling, hit testing, key movement and painting all work by row number. Changes
 * mostly just mark the rows and layout as stale, and they are rebuilt when next needed. Notices
 * let the program supply text, refuse actions or delete items midway, so code that goes on after
 * one often looks its item up again by handle.
 */
#include <algorithm>
#include <cstdlib>
#include <unordered_map>
#include <utility>

#include "platform/gdi/Smooth.h"
#include "platform/text/Gbk.h"
#include "platform/user/controls/LabelEdit.h"
#include "platform/user/controls/ScrolledControl.h"
#include "platform/user/controls/StateImages.h"

namespace controls {
namespace {

constexpr COLORREF c_selected = RGB(204, 232, 255), c_selectedRim = RGB(153, 209, 255), c_branch = RGB(200, 200, 200);

// One item. The table owns it, and the pointers in parent and children own nothing, so Delete has
// to unlink a node before it is freed.
struct Node {
    HTREEITEM handle = nullptr;
    Node* parent = nullptr;
    std::vector<Node*> children;
    std::string text;
    // Set when the program passed LPSTR_TEXTCALLBACK. The text is then kept empty and TextOf asks
    // for it each time it is needed.
    bool asksText = false;
    int image = 0, selectedImage = 0;
    int childCount = 0;  // as the program says: I_CHILDRENCALLBACK asks
    // TVIS_ bits, with the state image index packed into TVIS_STATEIMAGEMASK; for check boxes
    // index 1 is unchecked and 2 is checked.
    UINT state = 0;
    LPARAM data = 0;
    // The hidden root stays at -1, so Insert's parent level plus one gives 0 for a top-level item.
    int level = -1;
};

class TreeView : public ScrolledControl {
public:
    explicit TreeView(HWND window) : ScrolledControl(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override {
        // The row height comes first because VisibleRows divides by it when the view is fitted.
        MeasureRows();
        LayOut();
    }
    // Counts only items whose ancestors are all expanded, whereas TVM_GETCOUNT counts the whole
    // table.
    int RowCount() override { return static_cast<int>(Rows().size()); }
    // Gives the top row that puts lastRow at the bottom: with 10 visible rows, lastRow 24 gives
    // 15, and lastRow 4 gives 0.
    int TopFor(int lastRow) override { return max(0, lastRow + 1 - VisibleRows()); }
    // Whole rows only: 100 pixels at height 18 give 5. A window lower than one row still counts as
    // 1.
    int VisibleRows() const override { return max(1, static_cast<int>(Client().bottom) / m_rowHeight); }
    bool HasBar(int bar) override {
        // TVS_NOSCROLL takes away both bars, TVS_NOHSCROLL just the horizontal one.
        return !(Style() & (bar == SB_VERT ? TVS_NOSCROLL : TVS_NOSCROLL | TVS_NOHSCROLL));
    }
    // The edit box was placed over its item's old position, so scrolling ends the edit and keeps
    // what was typed.
    void Scrolled() override { m_label.Close(true); }
    int RowStartingWith(const std::string& start, int row) override;

private:
    // This handler and the next two set handled to true on entry and back to false when the
    // message is not finished with, so a result of 0 can still be a real answer.
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);

    // A null handle and TVI_ROOT both mean the hidden root, which lets top-level items be
    // inserted, listed and sorted like any others. An unknown handle gives nullptr and is never
    // dereferenced.
    Node* Find(HTREEITEM item) {
        if (!item || item == TVI_ROOT)
            return &m_root;
        const auto found = m_nodes.find(item);
        return found == m_nodes.end() ? nullptr : found->second.get();
    }
    // For requests that make sense only for a real item: the root, and so a null handle, gives
    // nullptr here.
    Node* FindReal(HTREEITEM item) {
        Node* const node = Find(item);
        return node == &m_root ? nullptr : node;
    }
    static HTREEITEM HandleOf(const Node* node) { return node ? node->handle : nullptr; }

    HTREEITEM Insert(const TVINSERTSTRUCT& insert);
    void Store(Node& node, const TVITEM& item);
    bool Give(TVITEM& item);
    void Delete(Node& node);
    TVITEM Describe(const Node* node) const;
    std::string TextOf(const Node& node);
    int ImageOf(const Node& node);
    bool HasChildren(const Node& node);
    Node* Relative(UINT relation, Node* node);

    bool Expand(Node& node, UINT how);
    bool Select(Node* node, UINT by);
    void ShowNode(Node& node);
    // Sends a notice with before as itemOld and now as itemNew, and returns the program's answer.
    // Callers treat a nonzero answer to TVN_ITEMEXPANDING or TVN_SELCHANGING as a refusal.
    LRESULT Tell(UINT code, UINT action, const Node* before, const Node* now, POINT at = {0, 0});

    const std::vector<Node*>& Rows();
    int RowOf(const Node& node);
    bool HasChecks() const { return Style() & TVS_CHECKBOXES; }
    int StateWidth(const Node& node) const {
        // Room is kept on every row when the tree has check boxes, otherwise only on rows whose
        // state image index is not 0.
        return HasChecks() || node.state & TVIS_STATEIMAGEMASK ? m_states.Width(HasChecks()) : 0;
    }
    int ButtonLeft(const Node& node) const {
        // Left edge of the button column, moved by the horizontal scroll. With indent 19 and no
        // scroll, level 2 starts at 38 with TVS_LINESATROOT and at 19 without; without it a
        // top-level item gets -19, so its button column lies outside the window.
        return (node.level + (Style() & (TVS_LINESATROOT) ? 0 : -1)) * m_indent - m_left;
    }
    int LabelLeft(const Node& node);
    RECT LabelRect(Node& node);
    Node* HitTest(POINT point, UINT& flags);
    void MeasureRows();
    void LayOut();
    // Thousands of items may follow each other: bars and widths wait until something is shown or asked.
    void Changed() {
        m_rowsAreFresh = false;
        // Handle settles this before the first view or input message, and ShowNode before it
        // scrolls.
        m_layoutDue = true;
        Redraw();
    }
    void PressKey(int key);
    HWND EditLabel(Node* node);
    void ToggleCheck(Node& node);

    void DrawNode(HDC dc, Node& node, int y, bool asks);
    void DrawBranch(HDC dc, const Node& node, int y);
    void DrawButton(HDC dc, const Node& node, int y);

    Node m_root;
    // Each node has its own allocation, so its address holds while the table grows and the plain
    // pointers to it stay valid.
    std::unordered_map<HTREEITEM, std::unique_ptr<Node>> m_nodes;
    uintptr_t m_lastHandle = 0;
    // May hold pointers to freed nodes while m_rowsAreFresh is false, so read it through Rows().
    std::vector<Node*> m_rows;
    bool m_rowsAreFresh = false;
    bool m_layoutDue = false;
    // May be null. Select and Delete move the TVIS_SELECTED bit together with this pointer. Delete
    // also clears or replaces this and the next two pointers when their node goes.
    Node* m_selected = nullptr;
    Node* m_dropTarget = nullptr;
    Node* m_hotNode = nullptr;
    HIMAGELIST m_images = nullptr;
    StateImages m_states{1};
    HWND m_tips = nullptr;
    // A fixed height of 0 means that the row height is measured from the font and the images.
    int m_indent = 19, m_rowHeight = 18, m_fixedHeight = 0;
    // CLR_NONE stands for the system window colours and CLR_DEFAULT for c_branch; both are
    // resolved only while painting.
    COLORREF m_back = CLR_NONE, m_textColor = CLR_NONE, m_lineColor = CLR_DEFAULT;
    LabelEdit m_label;
    // A handle and not a pointer, because the item may be deleted between the press and the next
    // mouse move.
    HTREEITEM m_pressed = nullptr;
    POINT m_pressedAt{0, 0};
};

// Offers the message to the three handlers in turn and hands what is left, painting included, to
// the base class.
LRESULT TreeView::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    if (const LRESULT result = HandleItems(message, wParam, lParam, handled); handled)
        return result;
    // Item messages are answered before this point, so a long run of inserts costs no layout.
    // Everything after it relies on current bars and widths.
    if (m_layoutDue)
        LayOut();
    if (const LRESULT result = HandleView(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleInput(message, wParam, lParam, handled); handled)
        return result;
    return ScrolledControl::Handle(message, wParam, lParam);
}

LRESULT TreeView::HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const auto item = reinterpret_cast<HTREEITEM>(lParam);
    switch (message) {
        case TVM_INSERTITEM:
            return reinterpret_cast<LRESULT>(Insert(*reinterpret_cast<const TVINSERTSTRUCT*>(lParam)));
        case TVM_DELETEITEM: {
            // Find and not FindReal: TVI_ROOT or a null handle empties the whole tree, since
            // Delete removes the root's children but leaves the root.
            Node* const node = Find(item);
            if (!node)
                return FALSE;
            // The typed text is dropped, as the item being edited may be among those deleted.
            m_label.Close(false);
            Delete(*node);
            Changed();
            return TRUE;
        }
        case TVM_GETITEM:
            return Give(*reinterpret_cast<TVITEM*>(lParam));
        case TVM_SETITEM: {
            const auto& from = *reinterpret_cast<const TVITEM*>(lParam);
            Node* const node = FindReal(from.hItem);
            if (!node)
                return FALSE;
            Store(*node, from);
            Redraw();
            return TRUE;
        }
        case TVM_GETITEMSTATE: {
            const Node* const node = FindReal(reinterpret_cast<HTREEITEM>(wParam));
            return node ? node->state & static_cast<UINT>(lParam) : 0;
        }
        case TVM_GETCOUNT:
            return static_cast<LRESULT>(m_nodes.size());
        case TVM_GETNEXTITEM:
            return reinterpret_cast<LRESULT>(HandleOf(Relative(static_cast<UINT>(wParam), Find(item))));
        case TVM_EXPAND: {
            Node* const node = FindReal(item);
            return node && Expand(*node, static_cast<UINT>(wParam));
        }
        case TVM_SELECTITEM: {
            Node* const node = FindReal(item);
            // A null item is a valid request that clears the selection or the drop mark; only a
            // handle that is not in the table fails.
            if (item && !node)
                return FALSE;
            // The drop mark is just a highlight: it leaves the selection alone and sends no
            // notices.
            if (wParam == TVGN_DROPHILITE) {
                m_dropTarget = node;
                Redraw();
                return TRUE;
            }
            if (wParam == TVGN_FIRSTVISIBLE && node) {
                ScrollTo(RowOf(*node), m_left);
                return TRUE;
            }
            return Select(node, TVC_UNKNOWN);
        }
        case TVM_ENSUREVISIBLE:
            if (Node* const node = FindReal(item))
                ShowNode(*node);
            return TRUE;
        case TVM_SORTCHILDREN:
        case TVM_SORTCHILDRENCB: {
            // lParam is a TVSORTCB only for TVM_SORTCHILDRENCB. For TVM_SORTCHILDREN it is the
            // parent handle itself, so this pointer must not be read in that case.
            const auto* const sort = reinterpret_cast<const TVSORTCB*>(lParam);
            Node* const node = Find(message == TVM_SORTCHILDREN ? item : sort->hParent);
            if (!node)
                return FALSE;
            // Sorts the direct children only. Being stable, it leaves items that compare equal in
            // the order they had.
            std::stable_sort(node->children.begin(), node->children.end(), [&](Node* a, Node* b) {
                return message == TVM_SORTCHILDREN ? text::CompareNoCase(TextOf(*a).c_str(), TextOf(*b).c_str()) < 0
                                                   : sort->lpfnCompare(a->data, b->data, sort->lParam) < 0;
            });
            Changed();
            return TRUE;
        }
        case TVM_EDITLABEL:
            return reinterpret_cast<LRESULT>(EditLabel(FindReal(item)));
        case TVM_GETEDITCONTROL:
            return reinterpret_cast<LRESULT>(m_label.Window());
        case TVM_ENDEDITLABELNOW:
            // wParam is TRUE to cancel, while Close takes true to keep the text, hence the
            // negation.
            m_label.Close(!wParam);
            return TRUE;
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT TreeView::HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    // Stores the colour from lParam and returns the one it replaces, which is what the
    // TVM_SET...COLOR messages answer.
    const auto setColor = [&](COLORREF& color) {
        Redraw();
        return std::exchange(color, static_cast<COLORREF>(lParam));
    };
    switch (message) {
        case TVM_GETITEMRECT: {
            auto& rect = *reinterpret_cast<RECT*>(lParam);
            HTREEITEM item;
            // The caller passes the handle in the first bytes of the RECT that receives the
            // answer. It is copied out bytewise, as a RECT need not be aligned for a pointer, and
            // it must be read before rect is written.
            std::copy_n(reinterpret_cast<const char*>(lParam), sizeof(item), reinterpret_cast<char*>(&item));
            Node* const node = FindReal(item);
            // An item under a collapsed parent has no row and therefore no rectangle.
            if (!node || RowOf(*node) < 0)
                return FALSE;
            const int y = (RowOf(*node) - m_top) * m_rowHeight;
            // A nonzero wParam asks for the label alone, zero for the full width of the row.
            rect = wParam ? LabelRect(*node) : RECT{0, y, Client().right, y + m_rowHeight};
            return TRUE;
        }
        case TVM_HITTEST: {
            auto& hit = *reinterpret_cast<TVHITTESTINFO*>(lParam);
            hit.hItem = HandleOf(HitTest(hit.pt, hit.flags));
            return reinterpret_cast<LRESULT>(hit.hItem);
        }
        case TVM_GETVISIBLECOUNT:
            return VisibleRows();
        case TVM_GETINDENT:
            return m_indent;
        case TVM_SETINDENT:
            m_indent = max(5, static_cast<int>(wParam));
            LayOut();
            return 0;
        case TVM_GETITEMHEIGHT:
            return m_rowHeight;
        case TVM_SETITEMHEIGHT: {
            const int before = m_rowHeight;
            // The low word is read as signed: 0xFFFF becomes -1 and then 0, which goes back to the
            // measured height.
            m_fixedHeight = max(0, static_cast<int>(static_cast<short>(wParam)));
            MeasureRows();
            LayOut();
            return before;
        }
        case TVM_SETIMAGELIST: {
            const auto images = reinterpret_cast<HIMAGELIST>(lParam);
            const HIMAGELIST before = wParam == TVSIL_STATE ? m_states.Set(images) : std::exchange(m_images, images);
            // New images can make rows taller and move labels to the right, so both height and
            // layout are redone.
            MeasureRows();
            LayOut();
            return reinterpret_cast<LRESULT>(before);
        }
        case TVM_GETIMAGELIST:
            return reinterpret_cast<LRESULT>(wParam == TVSIL_STATE ? m_states.Get(HasChecks()) : m_images);
        case TVM_SETBKCOLOR:
            return setColor(m_back);
        case TVM_GETBKCOLOR:
            return m_back;
        case TVM_SETTEXTCOLOR:
            return setColor(m_textColor);
        case TVM_GETTEXTCOLOR:
            return m_textColor;
        case TVM_SETLINECOLOR:
            return setColor(m_lineColor);
        case TVM_SETTOOLTIPS:
            return reinterpret_cast<LRESULT>(std::exchange(m_tips, reinterpret_cast<HWND>(wParam)));
        case TVM_GETTOOLTIPS:
            return reinterpret_cast<LRESULT>(m_tips);
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT TreeView::HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    // Taken from lParam for every message, but it is a position only in mouse messages.
    const POINT at = PointOf(lParam);
    UINT flags;
    switch (message) {
        case WM_CREATE:
            MeasureRows();
            return 0;
        case WM_DESTROY:
            m_label.Close(false);
            // Deleting from the root sends TVN_DELETEITEM for each item while the window still
            // exists, so the program can free what it hangs on lParam.
            Delete(m_root);
            break;
        case WM_SIZE:
            LayOut();
            break;
        case WM_STYLECHANGED:
            LayOut();
            break;
        case WM_COMMAND:
            m_label.Command(wParam, lParam);
            return 0;
        case WM_SETFOCUS:
            // The keyboard needs an item to start from, so the first row is selected when focus
            // arrives and nothing is selected yet.
            if (!m_selected && !Rows().empty())
                Select(Rows().front(), TVC_UNKNOWN);
            SendNotice(NM_SETFOCUS);
            Redraw();
            return 0;
        case WM_KILLFOCUS:
            SendNotice(NM_KILLFOCUS);
            Redraw();
            return 0;
        case WM_LBUTTONDOWN: {
            m_label.Close(true);
            SetFocus(m_window);
            Node* const node = HitTest(at, flags);
            if (!node)
                return 0;
            // A press on the button only opens or closes: no NM_CLICK, no selection, and no drag
            // can start from it.
            if (flags == TVHT_ONITEMBUTTON) {
                Expand(*node, TVE_TOGGLE);
                return 0;
            }
            // The handle is kept because the program may delete the item during NM_CLICK; node is
            // used further down only after FindReal has confirmed it.
            const HTREEITEM item = m_pressed = node->handle;
            m_pressedAt = at;
            // With the capture, moves and the button release arrive even when the pointer has left
            // the window.
            SetCapture(m_window);
            if (SendNotice(NM_CLICK) || !FindReal(item))
                return 0;
            // A click on the check box toggles it without moving the selection.
            if (flags == TVHT_ONITEMSTATEICON && Style() & TVS_CHECKBOXES)
                ToggleCheck(*node);
            else if (flags & TVHT_ONITEM || Style() & TVS_FULLROWSELECT)
                Select(node, TVC_BYMOUSE);
            return 0;
        }
        case WM_LBUTTONDBLCLK: {
            const HTREEITEM item = HandleOf(HitTest(at, flags));
            if (SendNotice(NM_DBLCLK) || !FindReal(item))
                return 0;
            // The second of two quick clicks arrives as a double click. Treating it as another
            // press makes the check box toggle twice.
            if (flags == TVHT_ONITEMSTATEICON && HasChecks())
                return Handle(WM_LBUTTONDOWN, wParam, lParam);
            if (flags & (TVHT_ONITEM | TVHT_ONITEMBUTTON))
                Expand(*FindReal(item), TVE_TOGGLE);
            return 0;
        }
        case WM_MOUSEMOVE: {
            // A drag begins once the pointer is more than 4 pixels from the press on either axis:
            // from x 100, 104 is still a click and 105 is a drag.
            if (Node* const node = m_pressed ? FindReal(m_pressed) : nullptr;
                node && !(Style() & TVS_DISABLEDRAGDROP) &&
                (std::abs(at.x - m_pressedAt.x) > 4 || std::abs(at.y - m_pressedAt.y) > 4)) {
                // Releasing the capture sends WM_CAPTURECHANGED, which clears m_pressed, so one
                // press starts at most one drag. It also leaves the mouse free for the program's
                // own drag.
                ReleaseCapture();
                Tell(TVN_BEGINDRAG, 0, nullptr, node, m_pressedAt);
                return 0;
            }
            Node* const hot = HitTest(at, flags);
            if (hot != m_hotNode) {
                m_hotNode = hot;
                Redraw();
            }
            break;
        }
        case WM_MOUSELEAVE:
            m_hotNode = nullptr;
            break;
        case WM_LBUTTONUP:
            // Releases the capture only if this window holds it; m_pressed is then cleared through
            // WM_CAPTURECHANGED.
            if (GetCapture() == m_window)
                ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            m_pressed = nullptr;
            return 0;
        case WM_RBUTTONDOWN:
            SetFocus(m_window);
            return 0;
        case WM_RBUTTONUP:
            // Unless the program answers nonzero, the click becomes WM_CONTEXTMENU, which carries
            // screen coordinates.
            if (!SendNotice(NM_RCLICK)) {
                POINT screen = at;
                ClientToScreen(m_window, &screen);
                SendMessage(m_window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_window),
                            MAKELPARAM(screen.x, screen.y));
            }
            return 0;
        case WM_CHAR:
            if (const auto row = RowAfterTyping(static_cast<char>(wParam), m_selected ? RowOf(*m_selected) : -1))
                Select(Rows()[static_cast<size_t>(*row)], TVC_BYKEYBOARD);
            return 0;
        case WM_KEYDOWN: {
            NMTVKEYDOWN notice{{}, static_cast<WORD>(wParam), 0};
            // The program sees the key first, and a nonzero answer keeps the tree from acting on
            // it.
            if (!SendNotice(TVN_KEYDOWN, notice.hdr))
                PressKey(static_cast<int>(wParam));
            return 0;
        }
        default:
            break;
    }
    handled = false;
    return 0;
}

// Creates the node, fills it in and links it among its siblings. An unknown parent gives nullptr
// and changes nothing.
HTREEITEM TreeView::Insert(const TVINSERTSTRUCT& insert) {
    Node* const parent = Find(insert.hParent);
    if (!parent)
        return nullptr;
    auto made = std::make_unique<Node>();
    Node& node = *made;
    // Numbers that never come again: a stale handle finds nothing.
    node.handle = reinterpret_cast<HTREEITEM>(++m_lastHandle << 4);
    node.parent = parent;
    node.level = parent->level + 1;
    // With check boxes an item starts unchecked. Store runs afterwards, so a state given by the
    // program overrides this.
    node.state = Style() & TVS_CHECKBOXES ? INDEXTOSTATEIMAGEMASK(1) : 0;
    m_nodes.emplace(node.handle, std::move(made));
    // Must come before the search for a place, because TVI_SORT compares node.text.
    Store(node, insert.item);
    std::vector<Node*>& siblings = parent->children;
    auto place = siblings.end();
    if (insert.hInsertAfter == TVI_FIRST) {
        place = siblings.begin();
    } else if (insert.hInsertAfter == TVI_SORT) {
        // Stops at the first sibling that sorts after the new text, so "b" put into a, b, c lands
        // behind the old b. This is right only if the siblings are already sorted.
        place = std::find_if(siblings.begin(), siblings.end(), [&](Node* other) {
            return text::CompareNoCase(node.text.c_str(), other->text.c_str()) < 0;
        });
    } else if (insert.hInsertAfter && insert.hInsertAfter != TVI_LAST) {
        // The new item goes right behind the named sibling, or to the end if that handle is not
        // among them.
        place = std::find_if(siblings.begin(), siblings.end(),
                             [&](Node* other) { return other->handle == insert.hInsertAfter; });
        if (place != siblings.end())
            ++place;
    }
    siblings.insert(place, &node);
    Changed();
    return node.handle;
}

// Copies only the fields named in the mask. Inserting, TVM_SETITEM and a finished label edit all
// come through here.
void TreeView::Store(Node& node, const TVITEM& item) {
    if (item.mask & TVIF_TEXT) {
        // LPSTR_TEXTCALLBACK is a marker and not a string, so it has to be recognised before
        // anything is copied. A null pointer stores an empty text.
        node.asksText = item.pszText == LPSTR_TEXTCALLBACK;
        node.text = node.asksText || !item.pszText ? "" : item.pszText;
    }
    if (item.mask & TVIF_IMAGE)
        node.image = item.iImage;
    if (item.mask & TVIF_SELECTEDIMAGE)
        node.selectedImage = item.iSelectedImage;
    if (item.mask & TVIF_PARAM)
        node.data = item.lParam;
    if (item.mask & TVIF_CHILDREN)
        node.childCount = item.cChildren;
    // Replaces just the bits in stateMask: a mask of TVIS_BOLD with state 0 removes bold and
    // leaves the rest.
    if (item.mask & TVIF_STATE)
        node.state = (node.state & ~item.stateMask) | (item.state & item.stateMask);
}

bool TreeView::Give(TVITEM& item) {
    Node* const node = FindReal(item.hItem);
    if (!node)
        return false;
    // The text is written into the caller's buffer, limited by cchTextMax. It comes from TextOf,
    // so the program may be asked for it in turn.
    if (item.mask & TVIF_TEXT && item.pszText && item.cchTextMax > 0)
        text::Copy(item.pszText, static_cast<size_t>(item.cchTextMax), TextOf(*node));
    if (item.mask & TVIF_IMAGE)
        item.iImage = node->image;
    if (item.mask & TVIF_SELECTEDIMAGE)
        item.iSelectedImage = node->selectedImage;
    if (item.mask & TVIF_PARAM)
        item.lParam = node->data;
    if (item.mask & TVIF_CHILDREN)
        item.cChildren = HasChildren(*node);
    // Filled in whatever the mask says.
    item.state = node->state;
    return true;
}

// With all below, children first. The selection goes to a neighbour.
void TreeView::Delete(Node& node) {
    // Children go from the back, so erasing one moves no siblings. If the last of three is
    // selected, the selection steps to the second, the first and finally to this node.
    while (!node.children.empty())
        Delete(*node.children.back());
    // The root is a member and not in the table, so only what hangs below it is removed.
    if (&node == &m_root)
        return;
    std::vector<Node*>& siblings = node.parent->children;
    // Searches from the back, where the loop above takes its children. base() points one past the
    // match, hence the minus one.
    const auto place = std::find(siblings.rbegin(), siblings.rend(), &node).base() - 1;
    if (m_selected == &node) {
        // Prefers the next sibling, then the previous one, then the parent; a lone top-level item
        // leaves nothing selected. No selection notices are sent here.
        Node* const next = place + 1 != siblings.end() ? place[1]
                           : place != siblings.begin() ? place[-1]
                           : node.parent == &m_root    ? nullptr
                                                       : node.parent;
        node.state &= ~TVIS_SELECTED;
        m_selected = next;
        if (next)
            next->state |= TVIS_SELECTED;
    }
    if (m_dropTarget == &node)
        m_dropTarget = nullptr;
    if (m_hotNode == &node)
        m_hotNode = nullptr;
    siblings.erase(place);
    // Has to happen before the notice below, because m_rows still points to this node and the
    // program may ask for rows while it handles the notice.
    m_rowsAreFresh = false;
    // Out of the table first: whoever deletes it again in the notice finds nothing.
    const auto kept = m_nodes.extract(node.handle);
    // kept still owns the node, so the notice can carry its handle and lParam. The node is freed
    // on return, and the caller's reference is dead from then on.
    Tell(TVN_DELETEITEM, 0, &node, nullptr);
}

TVITEM TreeView::Describe(const Node* node) const {
    TVITEM item{};
    // A null node gives an item of zeros with an empty mask, which is how Tell fills the side of a
    // notice that does not apply.
    if (!node)
        return item;
    item.mask = TVIF_HANDLE | TVIF_STATE | TVIF_PARAM | TVIF_IMAGE | TVIF_SELECTEDIMAGE;
    item.hItem = node->handle;
    item.state = node->state;
    item.lParam = node->data;
    item.iImage = node->image;
    item.iSelectedImage = node->selectedImage;
    return item;
}

LRESULT TreeView::Tell(UINT code, UINT action, const Node* before, const Node* now, POINT at) {
    NMTREEVIEW notice{};
    notice.action = action;
    notice.itemOld = Describe(before);
    notice.itemNew = Describe(now);
    notice.ptDrag = at;
    return SendNotice(code, notice.hdr);
}

// Returns the stored text, or asks with TVN_GETDISPINFO. The program may fill the buffer or point
// pszText at a string of its own, so the answer is read through pszText.
std::string TreeView::TextOf(const Node& node) {
    if (!node.asksText)
        return node.text;
    char buffer[512] = "";
    NMTVDISPINFO ask{};
    ask.item = Describe(&node);
    ask.item.mask = TVIF_TEXT;
    ask.item.pszText = buffer;
    ask.item.cchTextMax = sizeof(buffer);
    SendNotice(TVN_GETDISPINFO, ask.hdr);
    return ask.item.pszText ? ask.item.pszText : "";
}

// The selected item shows selectedImage and the others image. I_IMAGECALLBACK in the one that
// applies means asking the program each time.
int TreeView::ImageOf(const Node& node) {
    const bool selected = &node == m_selected;
    const int image = selected ? node.selectedImage : node.image;
    if (image != I_IMAGECALLBACK)
        return image;
    NMTVDISPINFO ask{};
    ask.item = Describe(&node);
    ask.item.mask = selected ? TVIF_SELECTEDIMAGE : TVIF_IMAGE;
    SendNotice(TVN_GETDISPINFO, ask.hdr);
    return selected ? ask.item.iSelectedImage : ask.item.iImage;
}

bool TreeView::HasChildren(const Node& node) {
    // A positive childCount is enough even without child nodes: the item gets a button, and the
    // program can add the children when it is first expanded. With I_CHILDRENCALLBACK the
    // program's answer alone decides.
    if (node.childCount != I_CHILDRENCALLBACK)
        return !node.children.empty() || node.childCount > 0;
    NMTVDISPINFO ask{};
    ask.item = Describe(&node);
    ask.item.mask = TVIF_CHILDREN;
    SendNotice(TVN_GETDISPINFO, ask.hdr);
    // Describe left cChildren at 0, so a program that does not answer means no children.
    return ask.item.cChildren > 0;
}

// Finds the item in a TVGN_ relation to node. Next and previous go by siblings, the visible
// variants by rows, and the result is null where there is none.
Node* TreeView::Relative(UINT relation, Node* node) {
    const auto sibling = [&](int step) -> Node* {
        if (!node || node == &m_root)
            return nullptr;
        const std::vector<Node*>& all = node->parent->children;
        const auto place = std::find(all.begin(), all.end(), node) - all.begin() + step;
        // Stepping back from the first sibling gives -1 and forward from the last gives the size;
        // both fall outside and give nullptr.
        return place >= 0 && place < static_cast<ptrdiff_t>(all.size()) ? all[static_cast<size_t>(place)] : nullptr;
    };
    const auto row = [&](int number) -> Node* {
        const std::vector<Node*>& rows = Rows();
        return number >= 0 && number < static_cast<int>(rows.size()) ? rows[static_cast<size_t>(number)] : nullptr;
    };
    switch (relation) {
        case TVGN_ROOT:
            return m_root.children.empty() ? nullptr : m_root.children.front();
        case TVGN_NEXT:
            return sibling(1);
        case TVGN_PREVIOUS:
            return sibling(-1);
        case TVGN_PARENT:
            // The root stays hidden from the program, so a top-level item has no parent.
            return !node || node == &m_root || node->parent == &m_root ? nullptr : node->parent;
        case TVGN_CHILD:
            return node && !node->children.empty() ? node->children.front() : nullptr;
        case TVGN_FIRSTVISIBLE:
            return row(m_top);
        case TVGN_LASTVISIBLE:
            // The last row of the expanded tree, even when it is scrolled out of view.
            return Rows().empty() ? nullptr : Rows().back();
        case TVGN_NEXTVISIBLE:
            return node && RowOf(*node) >= 0 ? row(RowOf(*node) + 1) : nullptr;
        case TVGN_PREVIOUSVISIBLE:
            return node && RowOf(*node) >= 0 ? row(RowOf(*node) - 1) : nullptr;
        case TVGN_DROPHILITE:
            return m_dropTarget;
        case TVGN_CARET:
            return m_selected;
        default:
            return nullptr;
    }
}

// Opens or closes an item and returns true only if that changed something; PressKey relies on this
// to decide whether to move the selection instead.
bool TreeView::Expand(Node& node, UINT how) {
    const HTREEITEM handle = node.handle;
    const bool isOpen = node.state & TVIS_EXPANDED;
    // The low two bits hold the action; flags such as TVE_COLLAPSERESET sit above them and must
    // not disturb the comparison.
    const bool open = (how & 3) == TVE_TOGGLE ? !isOpen : (how & 3) == TVE_EXPAND;
    if (open == isOpen || (open && !HasChildren(node)))
        return false;
    const UINT action = open ? TVE_EXPAND : TVE_COLLAPSE;
    // The program may refuse here, add the children, or delete the item, so the handle is looked
    // up before node is touched again.
    if (Tell(TVN_ITEMEXPANDING, action, nullptr, &node) || !FindReal(handle))
        return false;
    // TVIS_EXPANDEDONCE stays set after a collapse, so the program can tell that the item was open
    // before.
    node.state = open ? node.state | TVIS_EXPANDED | TVIS_EXPANDEDONCE : node.state & ~TVIS_EXPANDED;
    if (!open) {
        // What is hidden cannot stay selected.
        for (const Node* at = m_selected; at; at = at->parent) {
            // Climbs from the selected item: if one on the way has node as its parent, the
            // selection lies inside. When node itself is selected nothing matches and it stays
            // selected.
            if (at->parent == &node) {
                Select(&node, TVC_UNKNOWN);
                break;
            }
        }
        // TVE_COLLAPSERESET also deletes the children, once the selection has had its chance to
        // move up to node.
        while (how & TVE_COLLAPSERESET && !node.children.empty())
            Delete(*node.children.back());
    }
    LayOut();
    // Looked up once more, as the notices for selection and deletion have run in between.
    Tell(TVN_ITEMEXPANDED, action, nullptr, FindReal(handle));
    return true;
}

// Asks with TVN_SELCHANGING, moves the selection, brings the item into view and then reports
// TVN_SELCHANGED. Selecting the current item again succeeds without notices; a refusal returns
// false.
bool TreeView::Select(Node* node, UINT by) {
    if (node == m_selected)
        return true;
    const HTREEITEM before = HandleOf(m_selected), now = HandleOf(node);
    if (Tell(TVN_SELCHANGING, by, m_selected, node))
        return false;
    // The notice may have deleted the item. m_selected is also read afresh below, since a deletion
    // may have moved it.
    node = now ? FindReal(now) : nullptr;
    if (now && !node)
        return false;
    if (m_selected)
        m_selected->state &= ~TVIS_SELECTED;
    // Set before the later notices, so a program that asks for TVGN_CARET in them gets the new
    // item.
    m_selected = node;
    if (node) {
        node->state |= TVIS_SELECTED;
        ShowNode(*node);
    }
    Redraw();
    // Opening the ancestors in ShowNode sends notices too, so neither earlier pointer is trusted
    // here.
    Tell(TVN_SELCHANGED, by, before ? FindReal(before) : nullptr, now ? FindReal(now) : nullptr);
    return true;
}

void TreeView::ShowNode(Node& node) {
    // An item has no row until every ancestor is open, so this comes before RowOf.
    for (Node* parent = node.parent; parent && parent != &m_root; parent = parent->parent)
        Expand(*parent, TVE_EXPAND);
    // TVM_ENSUREVISIBLE and TVM_SELECTITEM get here before Handle has settled the layout, and
    // scrolling needs the current row count.
    if (m_layoutDue)
        LayOut();
    ShowRow(RowOf(node));
}

// Lists the shown items depth first, each parent directly before its children: an open A with A1
// and A2, then B, gives rows 0 to 3. The list is rebuilt only when stale, so do not hold on to it
// across a change to the tree.
const std::vector<Node*>& TreeView::Rows() {
    if (m_rowsAreFresh)
        return m_rows;
    m_rows.clear();
    // A lambda cannot name itself, so it is handed in as self to recurse.
    const auto add = [this](const auto& self, const Node& parent) -> void {
        for (Node* child : parent.children) {
            m_rows.push_back(child);
            if (child->state & TVIS_EXPANDED)
                self(self, *child);
        }
    };
    add(add, m_root);
    m_rowsAreFresh = true;
    return m_rows;
}

// A linear search through the rows; -1 means that the item is hidden under a collapsed parent.
int TreeView::RowOf(const Node& node) {
    const std::vector<Node*>& rows = Rows();
    const auto found = std::find(rows.begin(), rows.end(), &node);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

// Adds up the columns before the label. At level 1 with indent 19, root lines, no state image and
// 16 pixel images it is 19 + 19 + 16 + 3 = 57.
int TreeView::LabelLeft(const Node& node) {
    int x = ButtonLeft(node) + m_indent + StateWidth(node);
    int width = 0, height = 0;
    if (m_images && ImageList_GetIconSize(m_images, &width, &height))
        x += width + 3;
    return x;
}

RECT TreeView::LabelRect(Node& node) {
    const int y = (RowOf(node) - m_top) * m_rowHeight;
    const int left = LabelLeft(node);
    // The 6 extra pixels are margin; DrawNode starts the text 3 pixels in.
    return {left, y, left + Measure(*this).Width(TextOf(node)) + 6, y + m_rowHeight};
}

// Finds the row from y and the part of it from x. With root lines, indent 19, and state and item
// images 16 wide, a top-level row has its button at 0 to 18, check box at 19 to 34, image at 35 to
// 53 and label from 54. Points right of the label still return the node, so callers must look at
// flags.
Node* TreeView::HitTest(POINT point, UINT& flags) {
    const RECT client = Client();
    flags = TVHT_NOWHERE;
    const int row = m_top + point.y / m_rowHeight;
    // The client test comes first, so a point above or beside the window never reaches the row
    // list.
    if (!PtInRect(&client, point) || row >= static_cast<int>(Rows().size()))
        return nullptr;
    Node& node = *Rows()[static_cast<size_t>(row)];
    const int button = ButtonLeft(node);
    const RECT label = LabelRect(node);
    if (point.x < button)
        flags = TVHT_ONITEMINDENT;
    else if (point.x < button + m_indent)
        flags = HasChildren(node) && Style() & TVS_HASBUTTONS ? TVHT_ONITEMBUTTON : TVHT_ONITEMINDENT;
    else if (point.x >= label.right)
        flags = TVHT_ONITEMRIGHT;
    else if (point.x >= label.left)
        flags = TVHT_ONITEMLABEL;
    else if (point.x < button + m_indent + StateWidth(node))
        flags = TVHT_ONITEMSTATEICON;
    else
        flags = TVHT_ONITEMICON;
    return &node;
}

void TreeView::MeasureRows() {
    int width = 0, height = 0;
    if (m_images)
        ImageList_GetIconSize(m_images, &width, &height);
    // A fixed height wins. Otherwise the taller of text and image decides: a 13 pixel line needs
    // 19 and a 16 pixel image 18, so the row is 19.
    m_rowHeight = m_fixedHeight ? m_fixedHeight : max(Measure(*this).LineHeight() + 6, height + 2);
}

void TreeView::LayOut() {
    m_layoutDue = false;
    m_rowsAreFresh = false;
    m_width = 0;
    // Measuring every row is slow and serves only the horizontal bar, so it is skipped when the
    // style rules that bar out.
    if (HasBar(SB_HORZ)) {
        const Measure dc(*this);
        // LabelLeft has the scroll offset taken off; adding m_left back keeps the width the same
        // wherever the view is scrolled. The stored text is measured, so the program is not asked
        // for each row.
        for (const Node* node : Rows())
            m_width = max(m_width, LabelLeft(*node) + m_left + dc.Width(node->text) + 8);
    }
    FitView();
}

// Starts behind the given row, wraps round and tries that row last: from row 2 of 5 the order is
// 3, 4, 0, 1, 2. Row -1 starts at 0, and in an empty tree the loop never reaches the division.
int TreeView::RowStartingWith(const std::string& start, int row) {
    for (int step = 1; step <= RowCount(); ++step) {
        const int at = (max(-1, row) + step) % RowCount();
        if (text::EqualNoCase(TextOf(*Rows()[static_cast<size_t>(at)]).substr(0, start.size()), start))
            return at;
    }
    return -1;
}

void TreeView::PressKey(int key) {
    // Keys that move by rows are settled here; the switch below takes those that act on the
    // selected item.
    if (const auto row = RowAfterKey(key, m_selected ? RowOf(*m_selected) : -1)) {
        Select(Rows()[static_cast<size_t>(*row)], TVC_BYKEYBOARD);
        return;
    }
    switch (key) {
        case VK_LEFT:
            // Left closes the item, or goes to its parent if there was nothing to close.
            // m_selected is tested again because Expand's notices can change it.
            if (m_selected && !Expand(*m_selected, TVE_COLLAPSE) && m_selected && m_selected->parent != &m_root)
                Select(m_selected->parent, TVC_BYKEYBOARD);
            return;
        case VK_RIGHT:
            // Right opens the item, or steps to its first child if it is open already.
            if (m_selected && !Expand(*m_selected, TVE_EXPAND) && m_selected && !m_selected->children.empty())
                Select(m_selected->children.front(), TVC_BYKEYBOARD);
            return;
        case VK_ADD:
        case VK_SUBTRACT:
            if (m_selected)
                Expand(*m_selected, key == VK_ADD ? TVE_EXPAND : TVE_COLLAPSE);
            return;
        case VK_SPACE:
            if (m_selected && Style() & TVS_CHECKBOXES)
                ToggleCheck(*m_selected);
            return;
        case VK_RETURN:
            SendNotice(NM_RETURN);
            return;
        case VK_F2:
            EditLabel(m_selected);
            return;
        default:
            return;
    }
}

// Opens an edit box over the label if the style allows it and the program does not refuse with a
// nonzero answer. The item is shown first because LabelRect needs its row.
HWND TreeView::EditLabel(Node* node) {
    if (!(Style() & TVS_EDITLABELS) || !node)
        return nullptr;
    ShowNode(*node);
    NMTVDISPINFO begin{};
    begin.item = Describe(node);
    if (SendNotice(TVN_BEGINLABELEDIT, begin.hdr))
        return nullptr;
    RECT rect = LabelRect(*node);
    // Leaves some room for typing beyond the present text.
    rect.right += 20;
    // The callback keeps the handle and not the pointer, since the item may be gone when the edit
    // ends.
    return m_label.Open(m_window, rect, TextOf(*node), Font(), [this, handle = node->handle](const std::string* text) {
        Node* const edited = FindReal(handle);
        if (!edited)
            return;
        NMTVDISPINFO end{};
        end.item = Describe(edited);
        // A null text means the edit was cancelled; the program is still told, with a null
        // pszText.
        end.item.mask = text ? TVIF_TEXT | TVIF_HANDLE : TVIF_HANDLE;
        end.item.pszText = text ? const_cast<char*>(text->c_str()) : nullptr;
        // The new text is stored only if the program answers nonzero and the item has survived the
        // notice. The mask holds nothing else that Store copies.
        if (SendNotice(TVN_ENDLABELEDIT, end.hdr) && text && FindReal(handle)) {
            Store(*FindReal(handle), end.item);
            LayOut();
        }
    });
}

void TreeView::ToggleCheck(Node& node) {
    // Only index 2 counts as checked, so any other index becomes 2. The remaining state bits are
    // kept, and no notice is sent.
    const bool checked = (node.state & TVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
    node.state = (node.state & ~TVIS_STATEIMAGEMASK) | INDEXTOSTATEIMAGEMASK(checked ? 1 : 2);
    Redraw();
}

// Paints the background and the rows in view. The program's answer to the first custom draw notice
// decides whether anything is drawn here, whether each row asks again, and whether a closing
// notice follows.
void TreeView::Paint(HDC dc) {
    const RECT client = Client();
    NMTVCUSTOMDRAW draw{};
    draw.nmcd.dwDrawStage = CDDS_PREPAINT;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = client;
    const LRESULT answer = SendNotice(NM_CUSTOMDRAW, draw.nmcd.hdr);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    FillColor(dc, client, m_back == CLR_NONE ? GetSysColor(COLOR_WINDOW) : m_back);
    // One row more than fits whole, for the one cut off at the bottom: 100 pixels at height 18
    // show five rows and part of a sixth.
    const int last = min(static_cast<int>(Rows().size()), m_top + VisibleRows() + 1);
    for (int row = m_top; row < last; ++row) {
        const int y = (row - m_top) * m_rowHeight;
        // Rows outside the area being repainted are skipped, along with their notices and text
        // requests.
        const RECT line{0, y, client.right, y + m_rowHeight};
        if (RectVisible(dc, &line))
            DrawNode(dc, *Rows()[static_cast<size_t>(row)], y, answer & CDRF_NOTIFYITEMDRAW);
    }
    if (answer & CDRF_NOTIFYPOSTPAINT) {
        draw.nmcd.dwDrawStage = CDDS_POSTPAINT;
        SendNotice(NM_CUSTOMDRAW, draw.nmcd.hdr);
    }
}

void TreeView::DrawNode(HDC dc, Node& node, int y, bool asks) {
    // The program may change font or colours in its notice; saving and restoring the DC keeps that
    // from reaching the next row, so every path must get to RestoreDC.
    const int saved = SaveDC(dc);
    const RECT line{0, y, Client().right, y + m_rowHeight};
    // Without focus the selection is drawn only under TVS_SHOWSELALWAYS, but uItemState below
    // reports it either way.
    const bool selected = &node == m_selected && (HasFocus() || Style() & TVS_SHOWSELALWAYS);
    NMTVCUSTOMDRAW draw{};
    draw.nmcd.dwDrawStage = CDDS_ITEMPREPAINT;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = line;
    draw.nmcd.dwItemSpec = reinterpret_cast<DWORD_PTR>(node.handle);
    draw.nmcd.lItemlParam = node.data;
    draw.nmcd.uItemState = (&node == m_selected ? CDIS_SELECTED : 0) |
                           (&node == m_selected && HasFocus() ? CDIS_FOCUS : 0) | (&node == m_hotNode ? CDIS_HOT : 0);
    // The colours are only a proposal: the program may replace clrText and clrTextBk in the
    // notice, so they are used after it. CLR_NONE means no background of its own.
    draw.clrText = !IsEnabled()              ? GetSysColor(COLOR_GRAYTEXT)
                   : m_textColor == CLR_NONE ? GetSysColor(COLOR_WINDOWTEXT)
                                             : m_textColor;
    draw.clrTextBk = CLR_NONE;
    draw.iLevel = node.level;
    const LRESULT answer = asks ? SendNotice(NM_CUSTOMDRAW, draw.nmcd.hdr) : CDRF_DODEFAULT;
    if (!(answer & CDRF_SKIPDEFAULT)) {
        const std::string text = TextOf(node);
        const int left = LabelLeft(node);
        const RECT label{left, y, left + TextWidth(dc, text) + 6, y + m_rowHeight};
        const RECT marked = Style() & TVS_FULLROWSELECT ? line : label;
        if (draw.clrTextBk != CLR_NONE)
            FillColor(dc, marked, draw.clrTextBk);
        // Drawn over the program's background. Selection and drop mark come before the hover
        // colour, which needs TVS_TRACKSELECT.
        if (selected || &node == m_dropTarget)
            FillColor(dc, marked, HasFocus() || &node == m_dropTarget ? c_selected : c_quietRow);
        else if (&node == m_hotNode && Style() & TVS_TRACKSELECT)
            FillColor(dc, marked, c_hotRow);
        if (selected && HasFocus())
            FrameColor(dc, marked, c_selectedRim);
        // Lines go first, because DrawButton clears a box over them for its arrow.
        if (Style() & TVS_HASLINES)
            DrawBranch(dc, node, y);
        if (Style() & TVS_HASBUTTONS && HasChildren(node))
            DrawButton(dc, node, y);
        int x = ButtonLeft(node) + m_indent;
        int width = 0, height = 0;
        m_states.Draw(dc, HasChecks(), node.state, {x, y, left, y + m_rowHeight});
        x += StateWidth(node);
        // Centred in the row: a 16 pixel image in an 18 pixel row starts 1 pixel down.
        if (m_images && ImageList_GetIconSize(m_images, &width, &height))
            ImageList_Draw(m_images, ImageOf(node), dc, x, y + (m_rowHeight - height) / 2, ILD_TRANSPARENT);
        SetTextColor(dc, draw.clrText);
        RECT area{label.left + 3, y, label.right + 2, y + m_rowHeight};
        DrawText(dc, text.data(), static_cast<int>(text.size()), &area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        // Bold is the same text drawn again one pixel to the right, so the width measured for
        // normal text still serves.
        if (node.state & TVIS_BOLD) {
            OffsetRect(&area, 1, 0);
            DrawText(dc, text.data(), static_cast<int>(text.size()), &area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        }
    }
    if (answer & CDRF_NOTIFYPOSTPAINT) {
        draw.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
        SendNotice(NM_CUSTOMDRAW, draw.nmcd.hdr);
    }
    RestoreDC(dc, saved);
}

// Lines from the parent's button down, and across to the label.
void TreeView::DrawBranch(HDC dc, const Node& node, int y) {
    const COLORREF color = m_lineColor == CLR_DEFAULT ? c_branch : m_lineColor;
    const int middle = y + m_rowHeight / 2;
    // The middle of the item's own button column, the same point on which DrawButton centres its
    // arrow.
    int x = ButtonLeft(node) + m_indent / 2;
    const Node* at = &node;
    // Reads the parent's children, so it must not be called with the root.
    const auto isLast = [](const Node* one) { return one->parent->children.back() == one; };
    if (at->level > 0 || Style() & TVS_LINESATROOT) {
        const bool first = at->level == 0 && at->parent->children.front() == at;
        // The line starts at the middle for the very first top-level item and ends there for a
        // last sibling. With y 36 and height 18, a last child's line runs from 36 through 45.
        FillColor(dc, {x, first ? middle : y, x + 1, isLast(at) ? middle + 1 : y + m_rowHeight}, color);
        FillColor(dc, {x, middle, x + m_indent / 2, middle + 1}, color);
    }
    // Goes up one level and one indent to the left at a time. A line passes through this row only
    // where that ancestor has siblings further down.
    for (at = at->parent; at && at != &m_root; at = at->parent) {
        x -= m_indent;
        if (!isLast(at) && (at->level > 0 || Style() & TVS_LINESATROOT))
            FillColor(dc, {x, y, x + 1, y + m_rowHeight}, color);
    }
}

void TreeView::DrawButton(HDC dc, const Node& node, int y) {
    const double x = ButtonLeft(node) + m_indent / 2, middle = y + m_rowHeight / 2;
    const bool open = node.state & TVIS_EXPANDED;
    // Blanks an 11 pixel square, so the branch lines do not run through the arrow.
    if (Style() & TVS_HASLINES)
        FillColor(dc,
                  {static_cast<LONG>(x) - 5, static_cast<LONG>(middle) - 5, static_cast<LONG>(x) + 6,
                   static_cast<LONG>(middle) + 6},
                  m_back == CLR_NONE ? GetSysColor(COLOR_WINDOW) : m_back);
    // The closed arrow points right and the opened one down, both around the middle of the button
    // column.
    const gdi::SmoothPoint closed[3] = {{x - 2, middle - 4}, {x + 2, middle}, {x - 2, middle + 4}};
    const gdi::SmoothPoint opened[3] = {{x - 4, middle - 2}, {x, middle + 2}, {x + 4, middle - 2}};
    gdi::Smooth(dc).Polyline(open ? opened : closed, 3,
                             gdi::ArgbFromColor(&node == m_hotNode ? c_frameHot : RGB(96, 96, 96)), 1.4);
}

}  // namespace
}  // namespace controls

// Ties the class to the WC_TREEVIEW name, under which programs create tree view windows.
void user::RegisterTreeView() {
    controls::Register<controls::TreeView>(WC_TREEVIEW);
}
