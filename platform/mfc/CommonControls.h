/*
 * Drives the system's common controls through window messages: an inline method typically packs
 * its arguments into one message, sends it to the control's window and casts the answer back.
 * Items, colours, ranges and positions live in that window, so an object needs a created or
 * attached window before its other methods are of use. Create supplies the window class name and
 * leaves the rest to CWnd. Richer calls come in two forms, one that takes the system's own
 * structure and one that takes plain arguments. Controls that can be owner-drawn pair a protected
 * OnChildNotify with an empty virtual DrawItem for derived classes to fill.
 */
#pragma once

#include "platform/mfc/Controls.h"
#include "platform/user/CommonControls.h"

// Lists, trees, tabs, headers, tips, bars and pickers as objects.

class CHeaderCtrl : public CWnd {
    DECLARE_DYNAMIC(CHeaderCtrl)

public:
    using CWnd::Create;
    // A Create declared here would hide the base class's overloads of that name, so the using
    // declaration brings them back into view.
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(WC_HEADER, nullptr, style, rect, parent, id);
    }
    int GetItemCount() const { return static_cast<int>(SendMessage(HDM_GETITEMCOUNT)); }
    // The caller sets the structure's mask first, because it chooses which fields are filled. Text
    // also needs a buffer and its size in the structure.
    BOOL GetItem(int index, HDITEM* item) const {
        return static_cast<BOOL>(SendMessage(HDM_GETITEM, index, LPARAM(item)));
    }
    BOOL SetItem(int index, HDITEM* item) { return static_cast<BOOL>(SendMessage(HDM_SETITEM, index, LPARAM(item))); }
    int InsertItem(int at, HDITEM* item) { return static_cast<int>(SendMessage(HDM_INSERTITEM, at, LPARAM(item))); }
    BOOL DeleteItem(int index) { return static_cast<BOOL>(SendMessage(HDM_DELETEITEM, index)); }
    BOOL GetItemRect(int index, RECT* rect) const {
        return static_cast<BOOL>(SendMessage(HDM_GETITEMRECT, index, LPARAM(rect)));
    }
    int HitTest(HDHITTESTINFO* info) { return static_cast<int>(SendMessage(HDM_HITTEST, 0, LPARAM(info))); }
    // Order is the place from left to right, index the number the item was given. If item 2 has
    // been dragged to the front, OrderToIndex(0) returns 2.
    int OrderToIndex(int order) const { return static_cast<int>(SendMessage(HDM_ORDERTOINDEX, order)); }
    // A negative count is replaced by the present number of items, so with the default the array
    // must have room for that many ints.
    BOOL GetOrderArray(int* order, int count = -1) {
        return static_cast<BOOL>(SendMessage(HDM_GETORDERARRAY, count < 0 ? GetItemCount() : count, LPARAM(order)));
    }
    // The array lists item indexes from left to right, and count should match the number of items.
    // For three columns, {2, 0, 1} shows item 2 first.
    BOOL SetOrderArray(int count, int* order) {
        return static_cast<BOOL>(SendMessage(HDM_SETORDERARRAY, count, LPARAM(order)));
    }
    CImageList* SetImageList(CImageList* images);

    // An owner-drawn item gets no picture from this empty body; a derived class overrides it to
    // paint.
    virtual void DrawItem(DRAWITEMSTRUCT*) {}  // HDF_OWNERDRAW

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

// Rows and columns are named by zero-based index, and an index is only a place: inserting,
// deleting or sorting can give the same row another one. Keep a lasting key in the item data
// instead.
class CListCtrl : public CWnd {
    DECLARE_DYNAMIC(CListCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(WC_LISTVIEW, nullptr, style, rect, parent, id);
    }

    COLORREF GetBkColor() const { return static_cast<COLORREF>(SendMessage(LVM_GETBKCOLOR)); }
    BOOL SetBkColor(COLORREF color) { return static_cast<BOOL>(SendMessage(LVM_SETBKCOLOR, 0, color)); }
    COLORREF GetTextColor() const { return static_cast<COLORREF>(SendMessage(LVM_GETTEXTCOLOR)); }
    BOOL SetTextColor(COLORREF color) { return static_cast<BOOL>(SendMessage(LVM_SETTEXTCOLOR, 0, color)); }
    COLORREF GetTextBkColor() const { return static_cast<COLORREF>(SendMessage(LVM_GETTEXTBKCOLOR)); }
    BOOL SetTextBkColor(COLORREF color) { return static_cast<BOOL>(SendMessage(LVM_SETTEXTBKCOLOR, 0, color)); }
    CImageList* GetImageList(int kind) const;
    CImageList* SetImageList(CImageList* images, int kind);
    DWORD GetExtendedStyle() const { return static_cast<DWORD>(SendMessage(LVM_GETEXTENDEDLISTVIEWSTYLE)); }
    // The zero wParam is an empty mask, which makes the control replace the whole extended style.
    // To add one flag, combine it with GetExtendedStyle() first, or the other flags are lost. The
    // old style is returned.
    DWORD SetExtendedStyle(DWORD style) {
        return static_cast<DWORD>(SendMessage(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, style));
    }

    // Columns
    int InsertColumn(int at, const LVCOLUMN* column) {
        return static_cast<int>(SendMessage(LVM_INSERTCOLUMN, at, LPARAM(column)));
    }
    int InsertColumn(int at, LPCSTR heading, int format = LVCFMT_LEFT, int width = -1, int subItem = -1);
    BOOL DeleteColumn(int column) { return static_cast<BOOL>(SendMessage(LVM_DELETECOLUMN, column)); }
    BOOL GetColumn(int index, LVCOLUMN* column) const {
        return static_cast<BOOL>(SendMessage(LVM_GETCOLUMN, index, LPARAM(column)));
    }
    BOOL SetColumn(int index, const LVCOLUMN* column) {
        return static_cast<BOOL>(SendMessage(LVM_SETCOLUMN, index, LPARAM(column)));
    }
    int GetColumnWidth(int column) const { return static_cast<int>(SendMessage(LVM_GETCOLUMNWIDTH, column)); }
    // Only the low 16 bits of the width travel. LVSCW_AUTOSIZE, which is -1, goes as 0xFFFF and is
    // still understood, since the system's own macro packs it the same way.
    BOOL SetColumnWidth(int column, int width) {
        return static_cast<BOOL>(SendMessage(LVM_SETCOLUMNWIDTH, column, MAKELPARAM(width, 0)));
    }
    BOOL GetColumnOrderArray(int* order, int count = -1) const;
    BOOL SetColumnOrderArray(int count, int* order) {
        return static_cast<BOOL>(SendMessage(LVM_SETCOLUMNORDERARRAY, count, LPARAM(order)));
    }
    CHeaderCtrl* GetHeaderCtrl() const;

    // Items
    int GetItemCount() const { return static_cast<int>(SendMessage(LVM_GETITEMCOUNT)); }
    // In an ordinary list this only reserves memory ahead of many insertions. In an LVS_OWNERDATA
    // list it sets how many rows exist.
    void SetItemCount(int count) { SendMessage(LVM_SETITEMCOUNT, count); }
    // The flags matter to LVS_OWNERDATA lists, where they can hold back the repainting or the
    // scrolling that a new count brings.
    BOOL SetItemCountEx(int count, DWORD flags = 0) {
        return static_cast<BOOL>(SendMessage(LVM_SETITEMCOUNT, count, flags));
    }
    // The place comes from iItem in the structure, and iSubItem must be 0 because this makes a
    // row, not a cell. The returned index can differ from the one asked for when the list sorts
    // itself; -1 means failure.
    int InsertItem(const LVITEM* item) { return static_cast<int>(SendMessage(LVM_INSERTITEM, 0, LPARAM(item))); }
    int InsertItem(int at, LPCSTR text, int image = -1);
    // Later rows move up by one, so a loop that deletes several rows should run from the highest
    // index down. After deleting row 3, the old row 4 answers to 3.
    BOOL DeleteItem(int item) { return static_cast<BOOL>(SendMessage(LVM_DELETEITEM, item)); }
    BOOL DeleteAllItems() { return static_cast<BOOL>(SendMessage(LVM_DELETEALLITEMS)); }
    // Row, column and wanted fields are all read from the structure (iItem, iSubItem, mask), which
    // is why wParam stays 0.
    BOOL GetItem(LVITEM* item) const { return static_cast<BOOL>(SendMessage(LVM_GETITEM, 0, LPARAM(item))); }
    BOOL SetItem(const LVITEM* item) { return static_cast<BOOL>(SendMessage(LVM_SETITEM, 0, LPARAM(item))); }
    CString GetItemText(int item, int subItem) const;
    int GetItemText(int item, int subItem, LPSTR text, int size) const;
    BOOL SetItemText(int item, int subItem, LPCSTR text);
    DWORD_PTR GetItemData(int item) const;
    BOOL SetItemData(int item, DWORD_PTR data);
    UINT GetItemState(int item, UINT mask) const {
        return static_cast<UINT>(SendMessage(LVM_GETITEMSTATE, item, mask));
    }
    BOOL SetItemState(int item, UINT state, UINT mask);
    // The check box is a state image whose number sits in bits 12 to 15: 1 is empty, 2 is ticked.
    // A ticked row gives 0x2000, and shifted by 12 that is 2. A row with no state image gives 0
    // and counts as unchecked.
    BOOL GetCheck(int item) const { return (GetItemState(item, LVIS_STATEIMAGEMASK) >> 12) == 2; }
    // Writes image 2 (0x2000) or 1 (0x1000) into the same bits that GetCheck reads. The mask
    // confines the change to them, so selection and focus stay as they were.
    BOOL SetCheck(int item, BOOL check = TRUE) {
        return SetItemState(item, INDEXTOSTATEIMAGEMASK(check ? 2 : 1), LVIS_STATEIMAGEMASK);
    }
    // The search starts after the given item and leaves it out, so -1 includes the first row. It
    // returns -1 when nothing matches the flags.
    int GetNextItem(int item, int flags) const {
        return static_cast<int>(SendMessage(LVM_GETNEXTITEM, item, MAKELPARAM(flags, 0)));
    }
    // The selected items one by one; null after the last.
    POSITION GetFirstSelectedItemPosition() const;
    int GetNextSelectedItem(POSITION& position) const;
    UINT GetSelectedCount() const { return static_cast<UINT>(SendMessage(LVM_GETSELECTEDCOUNT)); }
    // The mark is the row from which a Shift selection extends, not the selection itself; it is -1
    // when there is none.
    int GetSelectionMark() { return static_cast<int>(SendMessage(LVM_GETSELECTIONMARK)); }
    int SetSelectionMark(int item) { return static_cast<int>(SendMessage(LVM_SETSELECTIONMARK, 0, item)); }
    // The row at after is itself skipped, so passing the last hit finds the next one, and -1
    // searches from the top. The result is -1 when nothing is found.
    int FindItem(LVFINDINFO* info, int after = -1) const {
        return static_cast<int>(SendMessage(LVM_FINDITEM, after, LPARAM(info)));
    }
    // The comparison receives the two rows' item data, not their indexes, and data as its third
    // argument. Rows must therefore carry data that can be compared before this is called.
    BOOL SortItems(PFNLVCOMPARE compare, DWORD_PTR data) {
        return static_cast<BOOL>(SendMessage(LVM_SORTITEMS, data, LPARAM(compare)));
    }
    // The comparison gets the numbers that the items had before the sort began.
    BOOL SortItemsEx(PFNLVCOMPARE compare, DWORD_PTR data) {
        // A comparison that works from row numbers has to read the rows itself, so data is the way
        // to hand it the list or its window.
        return static_cast<BOOL>(SendMessage(LVM_SORTITEMSEX, data, LPARAM(compare)));
    }
    int GetHotItem() const { return static_cast<int>(SendMessage(LVM_GETHOTITEM)); }
    int SetHotItem(int item) { return static_cast<int>(SendMessage(LVM_SETHOTITEM, item)); }

    // Places
    BOOL GetItemRect(int item, RECT* rect, UINT part) const;
    BOOL GetSubItemRect(int item, int subItem, int part, CRect& rect);
    int HitTest(LVHITTESTINFO* info) const { return static_cast<int>(SendMessage(LVM_HITTEST, 0, LPARAM(info))); }
    int HitTest(CPoint point, UINT* flags = nullptr) const;
    // Takes a point in client coordinates like HitTest, but also fills iSubItem, which tells the
    // columns of a report apart.
    int SubItemHitTest(LVHITTESTINFO* info) {
        return static_cast<int>(SendMessage(LVM_SUBITEMHITTEST, 0, LPARAM(info)));
    }
    // With partialOK TRUE a row that already shows in part is left where it is; with FALSE the
    // list scrolls until it shows in full.
    BOOL EnsureVisible(int item, BOOL partialOK) {
        return static_cast<BOOL>(SendMessage(LVM_ENSUREVISIBLE, item, partialOK));
    }
    int GetTopIndex() const { return static_cast<int>(SendMessage(LVM_GETTOPINDEX)); }
    // Counts rows that fit in full in list and report views. In the icon views the answer is the
    // total number of items.
    int GetCountPerPage() const { return static_cast<int>(SendMessage(LVM_GETCOUNTPERPAGE)); }
    BOOL Scroll(CSize by) { return static_cast<BOOL>(SendMessage(LVM_SCROLL, by.cx, by.cy)); }
    // This only marks the rows for painting. They change on the next paint message, or at once if
    // the window is then updated.
    BOOL RedrawItems(int first, int last) { return static_cast<BOOL>(SendMessage(LVM_REDRAWITEMS, first, last)); }
    BOOL Update(int item) { return static_cast<BOOL>(SendMessage(LVM_UPDATE, item)); }
    // Measures the bare text, so a column sized to this number alone would cut it off; add room
    // for the margins.
    int GetStringWidth(LPCSTR text) const { return static_cast<int>(SendMessage(LVM_GETSTRINGWIDTH, 0, LPARAM(text))); }
    // The edit box exists only while the label is being edited, so the returned pointer must not
    // be kept beyond that.
    CEdit* EditLabel(int item);
    CEdit* GetEditControl() const;

    virtual void DrawItem(DRAWITEMSTRUCT*) {}  // LVS_OWNERDRAWFIXED

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

// Items are named by handle, not by place. A handle stays good while siblings come, go or are
// sorted, and ends when its item or an ancestor is deleted.
class CTreeCtrl : public CWnd {
    DECLARE_DYNAMIC(CTreeCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(WC_TREEVIEW, nullptr, style, rect, parent, id);
    }

    HTREEITEM InsertItem(const TVINSERTSTRUCT* item) {
        return reinterpret_cast<HTREEITEM>(SendMessage(TVM_INSERTITEM, 0, LPARAM(item)));
    }
    HTREEITEM InsertItem(LPCSTR text, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST);
    HTREEITEM InsertItem(LPCSTR text, int image, int selectedImage, HTREEITEM parent = TVI_ROOT,
                         HTREEITEM after = TVI_LAST);
    // The whole branch below the item goes with it. TVI_ROOT stands for the invisible parent of
    // the top level, which is how DeleteAllItems empties the tree.
    BOOL DeleteItem(HTREEITEM item) { return static_cast<BOOL>(SendMessage(TVM_DELETEITEM, 0, LPARAM(item))); }
    BOOL DeleteAllItems() { return DeleteItem(TVI_ROOT); }
    UINT GetCount() const { return static_cast<UINT>(SendMessage(TVM_GETCOUNT)); }

    // The relation goes in wParam and the starting item in lParam; null means there is no such
    // item. To walk a branch, take GetChildItem once and then GetNextSiblingItem until null.
    HTREEITEM GetNextItem(HTREEITEM item, UINT relation) const {
        return reinterpret_cast<HTREEITEM>(SendMessage(TVM_GETNEXTITEM, relation, LPARAM(item)));
    }
    // Returns the first top-level item; the others are reached as its next siblings.
    HTREEITEM GetRootItem() const { return GetNextItem(nullptr, TVGN_ROOT); }
    HTREEITEM GetChildItem(HTREEITEM item) const { return GetNextItem(item, TVGN_CHILD); }
    HTREEITEM GetNextSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXT); }
    HTREEITEM GetPrevSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PREVIOUS); }
    HTREEITEM GetParentItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PARENT); }
    HTREEITEM GetFirstVisibleItem() const { return GetNextItem(nullptr, TVGN_FIRSTVISIBLE); }
    HTREEITEM GetNextVisibleItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXTVISIBLE); }
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
    HTREEITEM GetDropHilightItem() const { return GetNextItem(nullptr, TVGN_DROPHILITE); }
    BOOL ItemHasChildren(HTREEITEM item) const;

    // A null item clears the selection or the drop highlight, depending on kind.
    BOOL Select(HTREEITEM item, UINT kind) {
        return static_cast<BOOL>(SendMessage(TVM_SELECTITEM, kind, LPARAM(item)));
    }
    BOOL SelectItem(HTREEITEM item) { return Select(item, TVGN_CARET); }
    // The highlight is separate from the selection and stays until it is changed, so end a drag
    // with SelectDropTarget(nullptr).
    BOOL SelectDropTarget(HTREEITEM item) { return Select(item, TVGN_DROPHILITE); }
    // The parent hears of an expansion made this way only the first time; after that the item is
    // marked as expanded once and further calls are silent. Code that fills branches on demand
    // depends on this.
    BOOL Expand(HTREEITEM item, UINT how) { return static_cast<BOOL>(SendMessage(TVM_EXPAND, how, LPARAM(item))); }
    // Closed parents are opened as needed. FALSE is no sign of failure: it also comes back when
    // items had to be expanded or nothing had to scroll.
    BOOL EnsureVisible(HTREEITEM item) { return static_cast<BOOL>(SendMessage(TVM_ENSUREVISIBLE, 0, LPARAM(item))); }

    BOOL GetItem(TVITEM* item) const { return static_cast<BOOL>(SendMessage(TVM_GETITEM, 0, LPARAM(item))); }
    BOOL SetItem(const TVITEM* item) { return static_cast<BOOL>(SendMessage(TVM_SETITEM, 0, LPARAM(item))); }
    CString GetItemText(HTREEITEM item) const;
    BOOL SetItemText(HTREEITEM item, LPCSTR text);
    DWORD_PTR GetItemData(HTREEITEM item) const;
    BOOL SetItemData(HTREEITEM item, DWORD_PTR data);
    UINT GetItemState(HTREEITEM item, UINT mask) const;
    BOOL SetItemState(HTREEITEM item, UINT state, UINT mask);
    BOOL GetItemImage(HTREEITEM item, int& image, int& selectedImage) const;
    BOOL SetItemImage(HTREEITEM item, int image, int selectedImage);
    // Uses the list's encoding: state image 2 in bits 12 to 15 is ticked, so 0x2000 >> 12 == 2. A
    // tree without check boxes gives 0 and thus FALSE.
    BOOL GetCheck(HTREEITEM item) const { return (GetItemState(item, TVIS_STATEIMAGEMASK) >> 12) == 2; }
    BOOL SetCheck(HTREEITEM item, BOOL check = TRUE) {
        return SetItemState(item, INDEXTOSTATEIMAGEMASK(check ? 2 : 1), TVIS_STATEIMAGEMASK);
    }

    BOOL GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const;
    // The point in info is in client coordinates. The control also writes flags there that tell
    // the label, icon, button or empty space apart; null means no item was hit.
    HTREEITEM HitTest(TVHITTESTINFO* info) const {
        return reinterpret_cast<HTREEITEM>(SendMessage(TVM_HITTEST, 0, LPARAM(info)));
    }
    HTREEITEM HitTest(CPoint point, UINT* flags = nullptr) const;
    // This is how many items fit in the window in full, not how many the tree holds; GetCount
    // gives that.
    UINT GetVisibleCount() const { return static_cast<UINT>(SendMessage(TVM_GETVISIBLECOUNT)); }
    CImageList* GetImageList(UINT kind) const;
    CImageList* SetImageList(CImageList* images, int kind);
    // Orders only the direct children of the item by their text; deeper levels keep their order.
    BOOL SortChildren(HTREEITEM item) { return static_cast<BOOL>(SendMessage(TVM_SORTCHILDREN, 0, LPARAM(item))); }
    // The structure names the parent and the comparison, which receives the item data of two
    // children rather than their handles.
    BOOL SortChildrenCB(TVSORTCB* how) { return static_cast<BOOL>(SendMessage(TVM_SORTCHILDRENCB, 0, LPARAM(how))); }
    UINT GetIndent() const { return static_cast<UINT>(SendMessage(TVM_GETINDENT)); }
    void SetIndent(UINT indent) { SendMessage(TVM_SETINDENT, indent); }
    // Returns the former height; -1 goes back to the default.
    int SetItemHeight(int height) { return static_cast<int>(SendMessage(TVM_SETITEMHEIGHT, height)); }
    COLORREF SetBkColor(COLORREF color) { return static_cast<COLORREF>(SendMessage(TVM_SETBKCOLOR, 0, color)); }
    COLORREF SetTextColor(COLORREF color) { return static_cast<COLORREF>(SendMessage(TVM_SETTEXTCOLOR, 0, color)); }
    COLORREF SetLineColor(COLORREF color) { return static_cast<COLORREF>(SendMessage(TVM_SETLINECOLOR, 0, color)); }
    CEdit* EditLabel(HTREEITEM item);
    CEdit* GetEditControl() const;
};

class CTabCtrl : public CWnd {
    DECLARE_DYNAMIC(CTabCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(WC_TABCONTROL, nullptr, style, rect, parent, id);
    }
    int GetItemCount() const { return static_cast<int>(SendMessage(TCM_GETITEMCOUNT)); }
    LONG InsertItem(int at, TCITEM* item) { return static_cast<LONG>(SendMessage(TCM_INSERTITEM, at, LPARAM(item))); }
    LONG InsertItem(int at, LPCSTR text, int image = -1);
    BOOL DeleteItem(int item) { return static_cast<BOOL>(SendMessage(TCM_DELETEITEM, item)); }
    BOOL DeleteAllItems() { return static_cast<BOOL>(SendMessage(TCM_DELETEALLITEMS)); }
    BOOL GetItem(int index, TCITEM* item) const {
        return static_cast<BOOL>(SendMessage(TCM_GETITEM, index, LPARAM(item)));
    }
    BOOL SetItem(int index, TCITEM* item) { return static_cast<BOOL>(SendMessage(TCM_SETITEM, index, LPARAM(item))); }
    BOOL GetItemRect(int index, RECT* rect) const {
        return static_cast<BOOL>(SendMessage(TCM_GETITEMRECT, index, LPARAM(rect)));
    }
    int GetCurSel() const { return static_cast<int>(SendMessage(TCM_GETCURSEL)); }
    // The parent gets no selection-change notice for this call, so the caller has to switch the
    // visible page itself. Returns the tab selected before, or -1 if there was none.
    int SetCurSel(int item) { return static_cast<int>(SendMessage(TCM_SETCURSEL, item)); }
    int HitTest(TCHITTESTINFO* info) const { return static_cast<int>(SendMessage(TCM_HITTEST, 0, LPARAM(info))); }
    // From the control's rectangle to the room for the page, or back when larger.
    void AdjustRect(BOOL larger, RECT* rect) { SendMessage(TCM_ADJUSTRECT, larger, LPARAM(rect)); }
    CSize SetItemSize(CSize size);
    // Width goes in the low word and height in the high word: CSize(6, 3) is sent as 0x00030006.
    void SetPadding(CSize size) { SendMessage(TCM_SETPADDING, 0, MAKELPARAM(size.cx, size.cy)); }
    int SetMinTabWidth(int width) { return static_cast<int>(SendMessage(TCM_SETMINTABWIDTH, 0, width)); }
    CImageList* GetImageList() const;
    CImageList* SetImageList(CImageList* images);

    virtual void DrawItem(DRAWITEMSTRUCT*) {}  // TCS_OWNERDRAWFIXED

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

// One tip window serves many tools, and it tells them apart by window and id together. Later calls
// for a tool must name the same pair it was added with.
class CToolTipCtrl : public CWnd {
    DECLARE_DYNAMIC(CToolTipCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(CWnd* parent, DWORD style = 0);

    // Switching off only stops tips from showing; the tools stay registered.
    void Activate(BOOL active) { SendMessage(TTM_ACTIVATE, active); }
    // A tool is a whole window, or with an id a rectangle in it.
    BOOL AddTool(CWnd* window, LPCSTR text = LPSTR_TEXTCALLBACK, const RECT* rect = nullptr, UINT_PTR id = 0);
    void DelTool(CWnd* window, UINT_PTR id = 0);
    void SetToolRect(CWnd* window, UINT_PTR id, const RECT* rect);
    void UpdateTipText(LPCSTR text, CWnd* window, UINT_PTR id = 0);
    int GetToolCount() const { return static_cast<int>(SendMessage(TTM_GETTOOLCOUNT)); }
    // Tools that are not subclassed by the tip window show nothing unless their mouse messages are
    // passed in here, usually before they are dispatched.
    void RelayEvent(MSG* message) { SendMessage(TTM_RELAYEVENT, 0, LPARAM(message)); }
    // Only the low 16 bits of the time are sent, and the control takes them as signed, so the
    // longest delay is 32767. A value of -1 restores the default for that kind.
    void SetDelayTime(DWORD kind, int milliseconds) {
        SendMessage(TTM_SETDELAYTIME, kind, MAKELPARAM(milliseconds, 0));
    }
    // The automatic kind derives all three delays from one number: 500 gives 500 before the tip
    // shows, 5000 until it hides, and 100 when moving on to another tool.
    void SetDelayTime(UINT milliseconds) { SetDelayTime(TTDT_AUTOMATIC, static_cast<int>(milliseconds)); }
    // Setting a width also turns on multi-line tips, so line breaks in the text take effect only
    // after this call.
    int SetMaxTipWidth(int width) { return static_cast<int>(SendMessage(TTM_SETMAXTIPWIDTH, 0, width)); }
    // The tip window takes its colours in wParam, unlike the other controls here, which read them
    // from lParam.
    void SetTipBkColor(COLORREF color) { SendMessage(TTM_SETTIPBKCOLOR, color); }
    void SetTipTextColor(COLORREF color) { SendMessage(TTM_SETTIPTEXTCOLOR, color); }
    BOOL SetTitle(UINT icon, LPCSTR title) { return static_cast<BOOL>(SendMessage(TTM_SETTITLE, icon, LPARAM(title))); }
    void Pop() { SendMessage(TTM_POP); }
    void Update() { SendMessage(TTM_UPDATE); }

private:
    TOOLINFO Tool(CWnd* window, UINT_PTR id) const;
};

class CProgressCtrl : public CWnd {
    DECLARE_DYNAMIC(CProgressCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(PROGRESS_CLASS, nullptr, style, rect, parent, id);
    }
    // Both ends share one 32-bit value, lower in the low word: 0 to 100 goes as 0x00640000. Use
    // SetRange32 for negative or larger limits.
    void SetRange(short lower, short upper) { SendMessage(PBM_SETRANGE, 0, MAKELPARAM(lower, upper)); }
    void SetRange32(int lower, int upper) { SendMessage(PBM_SETRANGE32, lower, upper); }
    int GetPos() const { return static_cast<int>(SendMessage(PBM_GETPOS)); }
    int SetPos(int position) { return static_cast<int>(SendMessage(PBM_SETPOS, position)); }
    // The bar stops at the end of its range, whereas StepIt starts again from the beginning when
    // it passes the end. Both return the position before the move.
    int OffsetPos(int by) { return static_cast<int>(SendMessage(PBM_DELTAPOS, by)); }
    int SetStep(int step) { return static_cast<int>(SendMessage(PBM_SETSTEP, step)); }
    int StepIt() { return static_cast<int>(SendMessage(PBM_STEPIT)); }
    // Has no effect while visual styles draw the bar. Returns the former colour.
    COLORREF SetBarColor(COLORREF color) { return static_cast<COLORREF>(SendMessage(PBM_SETBARCOLOR, 0, color)); }
    COLORREF SetBkColor(COLORREF color) { return static_cast<COLORREF>(SendMessage(PBM_SETBKCOLOR, 0, color)); }
};

class CSliderCtrl : public CWnd {
    DECLARE_DYNAMIC(CSliderCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(TRACKBAR_CLASS, nullptr, style, rect, parent, id);
    }
    int GetPos() const { return static_cast<int>(SendMessage(TBM_GETPOS)); }
    // TRUE asks for the thumb to be redrawn at once. A position outside the range is moved to its
    // nearer end.
    void SetPos(int position) { SendMessage(TBM_SETPOS, TRUE, position); }
    void GetRange(int& minimum, int& maximum) const { minimum = GetRangeMin(), maximum = GetRangeMax(); }
    void SetRange(int minimum, int maximum, BOOL redraw = FALSE);
    int GetRangeMin() const { return static_cast<int>(SendMessage(TBM_GETRANGEMIN)); }
    int GetRangeMax() const { return static_cast<int>(SendMessage(TBM_GETRANGEMAX)); }
    // The line size is the step of the arrow keys; the page size, set below, is that of Page Up,
    // Page Down and clicks in the channel.
    int SetLineSize(int size) { return static_cast<int>(SendMessage(TBM_SETLINESIZE, 0, size)); }
    int SetPageSize(int size) { return static_cast<int>(SendMessage(TBM_SETPAGESIZE, 0, size)); }
    // Takes effect only with the TBS_AUTOTICKS style; 5 over a range of 0 to 20 marks every fifth
    // position.
    void SetTicFreq(int every) { SendMessage(TBM_SETTICFREQ, every); }
};

class CSpinButtonCtrl : public CWnd {
    DECLARE_DYNAMIC(CSpinButtonCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(UPDOWN_CLASS, nullptr, style, rect, parent, id);
    }
    // Null detaches the present buddy. The result is the previous one, looked up from its window
    // handle.
    CWnd* SetBuddy(CWnd* buddy) {
        return FromHandle(reinterpret_cast<HWND>(SendMessage(UDM_SETBUDDY, WPARAM(buddy ? buddy->m_hWnd : nullptr))));
    }
    CWnd* GetBuddy() const { return FromHandle(reinterpret_cast<HWND>(SendMessage(UDM_GETBUDDY))); }
    // Goes through the 32-bit message. A lower bound above the upper one is allowed and turns the
    // arrows round: with 100 and 0 the up arrow counts down.
    void SetRange(short lower, short upper) { SetRange32(lower, upper); }
    void SetRange32(int lower, int upper) { SendMessage(UDM_SETRANGE32, lower, upper); }
    // The control writes the two bounds straight through the pointers in wParam and lParam.
    void GetRange32(int& lower, int& upper) const { SendMessage(UDM_GETRANGE32, WPARAM(&lower), LPARAM(&upper)); }
    int GetPos() const { return static_cast<int>(SendMessage(UDM_GETPOS32)); }
    int SetPos(int position) { return static_cast<int>(SendMessage(UDM_SETPOS32, 0, position)); }
    // Each entry gives a holding time in seconds and a step, in ascending order of time. With {0,
    // 1} and {2, 5} the value moves by 1 at first and by 5 after two seconds.
    BOOL SetAccel(int count, UDACCEL* steps) {
        return static_cast<BOOL>(SendMessage(UDM_SETACCEL, count, LPARAM(steps)));
    }
    // Accepts 10 or 16. Returns the former base, or 0 if the new one is refused.
    int SetBase(int base) { return static_cast<int>(SendMessage(UDM_SETBASE, base)); }
};

class CMonthCalCtrl : public CWnd {
    DECLARE_DYNAMIC(CMonthCalCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(MONTHCAL_CLASS, nullptr, style, rect, parent, id);
    }
    // Works for calendars with a single selection; it fails under MCS_MULTISELECT, as does
    // SetCurSel.
    BOOL GetCurSel(SYSTEMTIME* day) const { return static_cast<BOOL>(SendMessage(MCM_GETCURSEL, 0, LPARAM(day))); }
    BOOL GetCurSel(CTime& day) const;
    BOOL SetCurSel(const SYSTEMTIME* day) { return static_cast<BOOL>(SendMessage(MCM_SETCURSEL, 0, LPARAM(day))); }
    BOOL SetCurSel(const CTime& day);
    BOOL SetRange(const CTime* first, const CTime* last);  // null: open on that side
    void SetToday(const CTime& day);
    // The number of months; SetDayState takes a mask for each of GMR_DAYSTATE.
    int GetMonthRange(SYSTEMTIME* first, SYSTEMTIME* last, DWORD which) const;
    // Needs the MCS_DAYSTATE style and as many masks as GetMonthRange returns for GMR_DAYSTATE,
    // which includes months shown only in part. Bit 0 is day 1, so 0x00004001 makes the 1st and
    // the 15th bold.
    BOOL SetDayState(int months, const MONTHDAYSTATE* days) {
        return static_cast<BOOL>(SendMessage(MCM_SETDAYSTATE, months, LPARAM(days)));
    }
    // Gives the size that shows one whole month; a smaller window cuts it off.
    BOOL GetMinReqRect(RECT* rect) const { return static_cast<BOOL>(SendMessage(MCM_GETMINREQRECT, 0, LPARAM(rect))); }
    COLORREF SetColor(int part, COLORREF color) {
        return static_cast<COLORREF>(SendMessage(MCM_SETCOLOR, part, color));
    }
};

class CDateTimeCtrl : public CWnd {
    DECLARE_DYNAMIC(CDateTimeCtrl)

public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CWnd::Create(DATETIMEPICK_CLASS, nullptr, style, rect, parent, id);
    }
    // GDT_VALID or, when "no time" is ticked, GDT_NONE.
    DWORD GetTime(SYSTEMTIME* time) const {
        return static_cast<DWORD>(SendMessage(DTM_GETSYSTEMTIME, 0, LPARAM(time)));
    }
    DWORD GetTime(CTime& time) const;
    // Clearing the time works only with the DTS_SHOWNONE style. Call SetTime() with no argument
    // for that: a literal nullptr fits this overload and the CTime one equally and does not
    // compile.
    BOOL SetTime(const SYSTEMTIME* time = nullptr) {  // null: no time
        return static_cast<BOOL>(SendMessage(DTM_SETSYSTEMTIME, time ? GDT_VALID : GDT_NONE, LPARAM(time)));
    }
    BOOL SetTime(const CTime* time);
    BOOL SetRange(const CTime* first, const CTime* last);  // null: open on that side
    // Null returns to the format of the control's style. Literal text inside a format goes in
    // single quotes.
    BOOL SetFormat(LPCSTR format) { return static_cast<BOOL>(SendMessage(DTM_SETFORMAT, 0, LPARAM(format))); }
    COLORREF SetMonthCalColor(int part, COLORREF color) {
        return static_cast<COLORREF>(SendMessage(DTM_SETMCCOLOR, part, color));
    }
};
