/*
 * Turns method calls into the messages of the Windows common controls. Most methods fill a record
 * on the stack, send it and unpack the answer, so the state lives in the control and not in the
 * object. Shared helpers convert image lists, read texts of unknown length and build the records
 * for tree items, tips and time ranges. Owner drawing comes the other way: the parent passes
 * WM_DRAWITEM back and it ends in the control's DrawItem.
 */
#include "platform/mfc/CommonControls.h"

#include <cstring>

#include "platform/text/Gbk.h"

IMPLEMENT_DYNAMIC(CHeaderCtrl, CWnd)
IMPLEMENT_DYNAMIC(CListCtrl, CWnd)
IMPLEMENT_DYNAMIC(CTreeCtrl, CWnd)
IMPLEMENT_DYNAMIC(CTabCtrl, CWnd)
IMPLEMENT_DYNAMIC(CToolTipCtrl, CWnd)
IMPLEMENT_DYNAMIC(CProgressCtrl, CWnd)
IMPLEMENT_DYNAMIC(CSliderCtrl, CWnd)
IMPLEMENT_DYNAMIC(CSpinButtonCtrl, CWnd)
IMPLEMENT_DYNAMIC(CMonthCalCtrl, CWnd)
IMPLEMENT_DYNAMIC(CDateTimeCtrl, CWnd)

static CImageList* Images(LRESULT handle) {
    return CImageList::FromHandle(reinterpret_cast<HIMAGELIST>(handle));
}
// A null pointer becomes a null handle, which takes the image list away from the control.
static LPARAM Handle(const CImageList* images) {
    return reinterpret_cast<LPARAM>(images ? images->m_hImageList : nullptr);
}

// The controls write into their records' texts only when they are asked for one.
static LPSTR Writable(LPCSTR text) {
    return const_cast<LPSTR>(text);
}

// Reads a text of unknown length: `ask` fills a buffer and answers how much it wrote.
template <class Ask>
static CString ReadText(Ask ask) {
    // A full buffer may mean a cut text, so only an answer below size - 1 is believed. With 256
    // bytes, 254 characters are accepted, while 255 lead to another round with 512. `ask` must
    // count without the closing null.
    std::string buffer(256, '\0');
    for (;;) {
        const int length = ask(buffer.data(), static_cast<int>(buffer.size()));
        if (length < static_cast<int>(buffer.size()) - 1)
            return CString(buffer.c_str());
        buffer.assign(buffer.size() * 2, '\0');
    }
}

// Takes the drawing request that the parent sends back to its child. TRUE tells the caller that
// the message is done, so the base class does not see it.
template <class Control>
static BOOL DrawOwn(Control& control, UINT message, LPARAM lParam) {
    if (message != WM_DRAWITEM)
        return FALSE;
    control.DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

BOOL CHeaderCtrl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    return DrawOwn(*this, message, lParam) || CWnd::OnChildNotify(message, wParam, lParam, result);
}
BOOL CListCtrl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    return DrawOwn(*this, message, lParam) || CWnd::OnChildNotify(message, wParam, lParam, result);
}
BOOL CTabCtrl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    return DrawOwn(*this, message, lParam) || CWnd::OnChildNotify(message, wParam, lParam, result);
}

// The answer is the list that was set before, as with the other SetImageList methods here.
CImageList* CHeaderCtrl::SetImageList(CImageList* images) {
    return Images(SendMessage(HDM_SETIMAGELIST, 0, Handle(images)));
}

// --- Lists -----------------------------------------------------------------------------------------------------------

CImageList* CListCtrl::GetImageList(int kind) const {
    return Images(SendMessage(LVM_GETIMAGELIST, kind));
}
CImageList* CListCtrl::SetImageList(CImageList* images, int kind) {
    return Images(SendMessage(LVM_SETIMAGELIST, kind, Handle(images)));
}

int CListCtrl::InsertColumn(int at, LPCSTR heading, int format, int width, int subItem) {
    // The mask tells the control which fields count. A width or subItem of -1 stays in the record
    // but is not named in the mask, so the control does not read it.
    LVCOLUMN column{LVCF_TEXT | LVCF_FMT, format, width, Writable(heading), 0, subItem, 0, 0};
    if (width != -1)
        column.mask |= LVCF_WIDTH;
    if (subItem != -1)
        column.mask |= LVCF_SUBITEM;
    return InsertColumn(at, &column);
}

BOOL CListCtrl::GetColumnOrderArray(int* order, int count) const {
    // A negative count means all columns; `order` must then have room for as many numbers as the
    // header has items.
    if (count < 0)
        count = GetHeaderCtrl()->GetItemCount();
    return static_cast<BOOL>(SendMessage(LVM_GETCOLUMNORDERARRAY, count, reinterpret_cast<LPARAM>(order)));
}

CHeaderCtrl* CListCtrl::GetHeaderCtrl() const {
    return static_cast<CHeaderCtrl*>(FromHandle(reinterpret_cast<HWND>(SendMessage(LVM_GETHEADER))));
}

// With image -1 the item is made without naming a picture. The answer is the place the item really
// got, which can differ from `at` in a sorted list, or -1 on failure.
int CListCtrl::InsertItem(int at, LPCSTR text, int image) {
    const LVITEM item{image == -1 ? LVIF_TEXT : LVIF_TEXT | LVIF_IMAGE, at, 0, 0, 0, Writable(text), 0, image, 0, 0};
    return InsertItem(&item);
}

// Answers the number of characters written; a longer text is cut to fit `size`, the closing null
// included.
int CListCtrl::GetItemText(int item, int subItem, LPSTR text, int size) const {
    LVITEM record{LVIF_TEXT, item, subItem, 0, 0, text, size, 0, 0, 0};
    return static_cast<int>(SendMessage(LVM_GETITEMTEXT, item, reinterpret_cast<LPARAM>(&record)));
}

CString CListCtrl::GetItemText(int item, int subItem) const {
    return ReadText([&](LPSTR text, int size) { return GetItemText(item, subItem, text, size); });
}

BOOL CListCtrl::SetItemText(int item, int subItem, LPCSTR text) {
    const LVITEM record{LVIF_TEXT, item, subItem, 0, 0, Writable(text), 0, 0, 0, 0};
    return static_cast<BOOL>(SendMessage(LVM_SETITEMTEXT, item, reinterpret_cast<LPARAM>(&record)));
}

// The record starts with 0, so a failed request gives 0 and cannot be told from an item whose data
// is 0.
DWORD_PTR CListCtrl::GetItemData(int item) const {
    LVITEM record{LVIF_PARAM, item, 0, 0, 0, nullptr, 0, 0, 0, 0};
    GetItem(&record);
    return static_cast<DWORD_PTR>(record.lParam);
}

BOOL CListCtrl::SetItemData(int item, DWORD_PTR data) {
    const LVITEM record{LVIF_PARAM, item, 0, 0, 0, nullptr, 0, 0, static_cast<LPARAM>(data), 0};
    return SetItem(&record);
}

// Only the bits in `mask` change. To deselect, pass state 0 with the selected bit in the mask;
// item -1 means all items.
BOOL CListCtrl::SetItemState(int item, UINT state, UINT mask) {
    const LVITEM record{LVIF_STATE, item, 0, state, mask, nullptr, 0, 0, 0, 0};
    return static_cast<BOOL>(SendMessage(LVM_SETITEMSTATE, item, reinterpret_cast<LPARAM>(&record)));
}

// A position is the number of the item plus one, so that the first one is not null.
static POSITION SelectedAfter(const CListCtrl& list, int item) {
    // After the last selected item GetNextItem answers -1, and plus one that is null, which ends
    // the caller's loop.
    return reinterpret_cast<POSITION>(static_cast<INT_PTR>(list.GetNextItem(item, LVNI_SELECTED)) + 1);
}
POSITION CListCtrl::GetFirstSelectedItemPosition() const {
    return SelectedAfter(*this, -1);
}
int CListCtrl::GetNextSelectedItem(POSITION& position) const {
    // Position 4 stands for item 3, and the search goes on behind it. Call this only with a
    // position that is not null, for null would give item -1.
    const int item = static_cast<int>(reinterpret_cast<INT_PTR>(position)) - 1;
    position = SelectedAfter(*this, item);
    return item;
}

BOOL CListCtrl::GetItemRect(int item, RECT* rect, UINT part) const {
    // The message reads the wanted part from `left` before it writes the rectangle over it.
    rect->left = static_cast<LONG>(part);
    return static_cast<BOOL>(SendMessage(LVM_GETITEMRECT, item, reinterpret_cast<LPARAM>(rect)));
}

BOOL CListCtrl::GetSubItemRect(int item, int subItem, int part, CRect& rect) {
    // The request travels inside the rectangle: the part in `left` and the column in `top`. Both
    // are overwritten by the answer.
    rect.left = part;
    rect.top = subItem;
    return static_cast<BOOL>(SendMessage(LVM_GETSUBITEMRECT, item, reinterpret_cast<LPARAM>(&rect)));
}

// The point counts from the list's own client area. The answer is -1 when no item is there, and
// the flags then tell where the point lies.
int CListCtrl::HitTest(CPoint point, UINT* flags) const {
    LVHITTESTINFO info{point, 0, -1, 0};
    const int item = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return item;
}

// The edit box belongs to the list, which destroys it when the editing ends, so the pointer must
// not be kept.
CEdit* CListCtrl::EditLabel(int item) {
    return static_cast<CEdit*>(FromHandle(reinterpret_cast<HWND>(SendMessage(LVM_EDITLABEL, item))));
}
CEdit* CListCtrl::GetEditControl() const {
    return static_cast<CEdit*>(FromHandle(reinterpret_cast<HWND>(SendMessage(LVM_GETEDITCONTROL))));
}

// --- Trees -----------------------------------------------------------------------------------------------------------

HTREEITEM CTreeCtrl::InsertItem(LPCSTR text, HTREEITEM parent, HTREEITEM after) {
    TVINSERTSTRUCT record{parent, after, {}};
    record.item.mask = TVIF_TEXT;
    record.item.pszText = Writable(text);
    return InsertItem(&record);
}

HTREEITEM CTreeCtrl::InsertItem(LPCSTR text, int image, int selectedImage, HTREEITEM parent, HTREEITEM after) {
    TVINSERTSTRUCT record{parent, after, {}};
    // Both pictures are named in the mask; without the second, a selected item would show picture
    // 0 instead of its own.
    record.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE;
    record.item.pszText = Writable(text);
    record.item.iImage = image;
    record.item.iSelectedImage = selectedImage;
    return InsertItem(&record);
}

// Starts all tree requests that concern an existing item. The rest of the record is zero, so a
// getter whose request fails reads 0 or null from it.
static TVITEM ItemRecord(HTREEITEM item, UINT mask) {
    TVITEM record{};
    record.mask = mask | TVIF_HANDLE;
    record.hItem = item;
    return record;
}

BOOL CTreeCtrl::ItemHasChildren(HTREEITEM item) const {
    TVITEM record = ItemRecord(item, TVIF_CHILDREN);
    // A failed request counts as no children.
    return GetItem(&record) && record.cChildren != 0;
}

CString CTreeCtrl::GetItemText(HTREEITEM item) const {
    return ReadText([&](LPSTR buffer, int size) {
        TVITEM record = ItemRecord(item, TVIF_TEXT);
        record.pszText = buffer;
        record.cchTextMax = size;
        GetItem(&record);
        if (record.pszText != buffer && record.pszText)  // it may point to its own text instead
            text::Copy(buffer, static_cast<size_t>(size), record.pszText);
        // GetItem tells only success or failure, so the length is counted here. ReadText hands
        // over a zeroed buffer, and a failed request therefore yields an empty text.
        return static_cast<int>(strlen(buffer));
    });
}

BOOL CTreeCtrl::SetItemText(HTREEITEM item, LPCSTR text) {
    TVITEM record = ItemRecord(item, TVIF_TEXT);
    record.pszText = Writable(text);
    return SetItem(&record);
}

DWORD_PTR CTreeCtrl::GetItemData(HTREEITEM item) const {
    TVITEM record = ItemRecord(item, TVIF_PARAM);
    GetItem(&record);
    return static_cast<DWORD_PTR>(record.lParam);
}

BOOL CTreeCtrl::SetItemData(HTREEITEM item, DWORD_PTR data) {
    TVITEM record = ItemRecord(item, TVIF_PARAM);
    record.lParam = static_cast<LPARAM>(data);
    return SetItem(&record);
}

UINT CTreeCtrl::GetItemState(HTREEITEM item, UINT mask) const {
    TVITEM record = ItemRecord(item, TVIF_STATE);
    record.stateMask = mask;
    GetItem(&record);
    // The control may fill in more bits than were asked for, so the others are cut off.
    return record.state & mask;
}

BOOL CTreeCtrl::SetItemState(HTREEITEM item, UINT state, UINT mask) {
    TVITEM record = ItemRecord(item, TVIF_STATE);
    record.state = state;
    record.stateMask = mask;
    return SetItem(&record);
}

// Both numbers are written in any case; when the answer is FALSE they come from the zeroed record
// and mean nothing.
BOOL CTreeCtrl::GetItemImage(HTREEITEM item, int& image, int& selectedImage) const {
    TVITEM record = ItemRecord(item, TVIF_IMAGE | TVIF_SELECTEDIMAGE);
    const BOOL found = GetItem(&record);
    image = record.iImage;
    selectedImage = record.iSelectedImage;
    return found;
}

BOOL CTreeCtrl::SetItemImage(HTREEITEM item, int image, int selectedImage) {
    TVITEM record = ItemRecord(item, TVIF_IMAGE | TVIF_SELECTEDIMAGE);
    record.iImage = image;
    record.iSelectedImage = selectedImage;
    return SetItem(&record);
}

BOOL CTreeCtrl::GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const {
    memcpy(rect, &item, sizeof(item));  // the control reads the item where it writes the rectangle
    // FALSE, as for an item that is not visible, means that `rect` holds no rectangle, for its
    // first bytes are still the handle.
    return static_cast<BOOL>(SendMessage(TVM_GETITEMRECT, textOnly, reinterpret_cast<LPARAM>(rect)));
}

HTREEITEM CTreeCtrl::HitTest(CPoint point, UINT* flags) const {
    TVHITTESTINFO info{point, 0, nullptr};
    const HTREEITEM item = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return item;
}

CImageList* CTreeCtrl::GetImageList(UINT kind) const {
    return Images(SendMessage(TVM_GETIMAGELIST, kind));
}
CImageList* CTreeCtrl::SetImageList(CImageList* images, int kind) {
    return Images(SendMessage(TVM_SETIMAGELIST, kind, Handle(images)));
}
CEdit* CTreeCtrl::EditLabel(HTREEITEM item) {
    return static_cast<CEdit*>(
        FromHandle(reinterpret_cast<HWND>(SendMessage(TVM_EDITLABEL, 0, reinterpret_cast<LPARAM>(item)))));
}
CEdit* CTreeCtrl::GetEditControl() const {
    return static_cast<CEdit*>(FromHandle(reinterpret_cast<HWND>(SendMessage(TVM_GETEDITCONTROL))));
}

// --- Tabs and tips ---------------------------------------------------------------------------------------------------

LONG CTabCtrl::InsertItem(int at, LPCSTR text, int image) {
    // As in the list, -1 leaves the picture out of the mask.
    TCITEM item{image == -1 ? TCIF_TEXT : TCIF_TEXT | TCIF_IMAGE, 0, 0, Writable(text), 0, image, 0};
    return InsertItem(at, &item);
}

CSize CTabCtrl::SetItemSize(CSize size) {
    // Old and new size travel as two 16-bit halves, the width in the low one: 80 by 20 comes back
    // as low word 80 and high word 20.
    const auto before = static_cast<DWORD>(SendMessage(TCM_SETITEMSIZE, 0, MAKELPARAM(size.cx, size.cy)));
    return {LOWORD(before), HIWORD(before)};
}

CImageList* CTabCtrl::GetImageList() const {
    return Images(SendMessage(TCM_GETIMAGELIST));
}
CImageList* CTabCtrl::SetImageList(CImageList* images) {
    return Images(SendMessage(TCM_SETIMAGELIST, 0, Handle(images)));
}

// Made without a size, as the tip fits itself to its text when it shows. Being a popup, it has
// `parent` as its owner and is not confined to its area.
BOOL CToolTipCtrl::Create(CWnd* parent, DWORD style) {
    return CWnd::CreateEx(WS_EX_TOPMOST, TOOLTIPS_CLASS, nullptr, WS_POPUP | style, 0, 0, 0, 0,
                          parent ? parent->m_hWnd : nullptr, nullptr);
}

// Without an id the tool is the whole window, known by its parent and its handle.
TOOLINFO CToolTipCtrl::Tool(CWnd* window, UINT_PTR id) const {
    // The control knows a tool by hwnd and uId together. Adding, changing and deleting all build
    // the pair here, so the same window and id must be passed each time or the tool is not found.
    TOOLINFO tool{sizeof(TOOLINFO), 0, window->m_hWnd, id, {}, nullptr, nullptr, 0};
    if (id == 0) {
        tool.hwnd = ::GetParent(window->m_hWnd);
        tool.uId = reinterpret_cast<UINT_PTR>(window->m_hWnd);
        tool.uFlags = TTF_IDISHWND;
    }
    return tool;
}

// A tool with an id needs a rectangle too, since the one in the record is empty and no point lies
// in it. No flag asks the control to watch the window by itself, so the owner has to relay the
// mouse messages, as CMFCButton does.
BOOL CToolTipCtrl::AddTool(CWnd* window, LPCSTR text, const RECT* rect, UINT_PTR id) {
    TOOLINFO tool = Tool(window, id);
    tool.lpszText = Writable(text);
    if (rect)
        tool.rect = *rect;
    return static_cast<BOOL>(SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool)));
}

void CToolTipCtrl::DelTool(CWnd* window, UINT_PTR id) {
    TOOLINFO tool = Tool(window, id);
    SendMessage(TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

// Unlike in AddTool, `rect` must not be null here. It matters for tools with an id; a tool that is
// a whole window has no use for it.
void CToolTipCtrl::SetToolRect(CWnd* window, UINT_PTR id, const RECT* rect) {
    TOOLINFO tool = Tool(window, id);
    tool.rect = *rect;
    SendMessage(TTM_NEWTOOLRECT, 0, reinterpret_cast<LPARAM>(&tool));
}

void CToolTipCtrl::UpdateTipText(LPCSTR text, CWnd* window, UINT_PTR id) {
    TOOLINFO tool = Tool(window, id);
    tool.lpszText = Writable(text);
    SendMessage(TTM_UPDATETIPTEXT, 0, reinterpret_cast<LPARAM>(&tool));
}

void CSliderCtrl::SetRange(int minimum, int maximum, BOOL redraw) {
    // The first message does not redraw, so the slider is not painted with the new minimum and the
    // old maximum.
    SendMessage(TBM_SETRANGEMIN, FALSE, minimum);
    SendMessage(TBM_SETRANGEMAX, redraw, maximum);
}

// --- Days and times --------------------------------------------------------------------------------------------------

static SYSTEMTIME Fields(const CTime& time) {
    SYSTEMTIME fields{};
    time.GetAsSystemTime(fields);
    return fields;
}

static BOOL SetTimeRange(CWnd& control, UINT message, const CTime* first, const CTime* last) {
    // A missing side is filled with zeros just to keep its place in the array. With only `first`
    // given, the flags are GDTR_MIN and the control ignores the second entry.
    const SYSTEMTIME range[2] = {first ? Fields(*first) : SYSTEMTIME{}, last ? Fields(*last) : SYSTEMTIME{}};
    const DWORD sides = (first ? GDTR_MIN : 0) | (last ? GDTR_MAX : 0);
    return static_cast<BOOL>(control.SendMessage(message, sides, reinterpret_cast<LPARAM>(range)));
}

BOOL CMonthCalCtrl::GetCurSel(CTime& day) const {
    SYSTEMTIME fields{};
    if (!GetCurSel(&fields))
        return FALSE;
    // The calendar chooses days, so the time is set to midnight. `day` is left untouched when the
    // request fails.
    day = CTime(fields.wYear, fields.wMonth, fields.wDay, 0, 0, 0);
    return TRUE;
}

BOOL CMonthCalCtrl::SetCurSel(const CTime& day) {
    const SYSTEMTIME fields = Fields(day);
    return SetCurSel(&fields);
}

BOOL CMonthCalCtrl::SetRange(const CTime* first, const CTime* last) {
    return SetTimeRange(*this, MCM_SETRANGE, first, last);
}

void CMonthCalCtrl::SetToday(const CTime& day) {
    const SYSTEMTIME fields = Fields(day);
    SendMessage(MCM_SETTODAY, 0, reinterpret_cast<LPARAM>(&fields));
}

// Fills both records and answers how many months the range spans. `which` decides whether days
// shown from the neighbouring months count; neither pointer may be null.
int CMonthCalCtrl::GetMonthRange(SYSTEMTIME* first, SYSTEMTIME* last, DWORD which) const {
    SYSTEMTIME range[2] = {};
    const auto months = static_cast<int>(SendMessage(MCM_GETMONTHRANGE, which, reinterpret_cast<LPARAM>(range)));
    *first = range[0];
    *last = range[1];
    return months;
}

DWORD CDateTimeCtrl::GetTime(CTime& time) const {
    SYSTEMTIME fields{};
    const DWORD answer = GetTime(&fields);
    // A control whose check box is empty answers GDT_NONE. Then `time` keeps its old value, so
    // callers must look at the answer first.
    if (answer == GDT_VALID)
        time = CTime(fields);
    return answer;
}

BOOL CDateTimeCtrl::SetTime(const CTime* time) {
    // Null stands for no time and empties the check box. The cast picks the SYSTEMTIME overload,
    // as a bare null would fit this one just as well.
    if (!time)
        return SetTime(static_cast<const SYSTEMTIME*>(nullptr));
    const SYSTEMTIME fields = Fields(*time);
    return SetTime(&fields);
}

BOOL CDateTimeCtrl::SetRange(const CTime* first, const CTime* last) {
    return SetTimeRange(*this, DTM_SETRANGE, first, last);
}
