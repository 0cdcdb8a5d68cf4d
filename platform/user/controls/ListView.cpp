#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/ListView.h"
#include "platform/user/Looks.h"
#include "platform/user/controls/LabelEdit.h"
#include "platform/user/controls/ScrolledControl.h"
#include "platform/user/controls/StateImages.h"

namespace controls {
namespace {

constexpr COLORREF c_selected = RGB(204, 232, 255), c_selectedRim = RGB(153, 209, 255);

struct Cell {
    std::string text;
    bool asks = false;  // the parent is asked for the text each time
    int image = I_IMAGENONE;
};
struct Row {
    std::vector<Cell> cells;
    UINT state = 0;
    LPARAM data = 0;
    int indent = 0;
};

// A list in columns. With LVS_OWNERDATA the parent keeps the rows and is asked for what is shown.
class ListView : public ScrolledControl {
public:
    explicit ListView(HWND window) : ScrolledControl(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override;
    int RowCount() override { return Count(); }
    int TopFor(int lastRow) override { return max(0, lastRow + 1 - VisibleRows()); }
    int VisibleRows() const override;
    bool HasBar(int) override { return !(Style() & LVS_NOSCROLL); }
    void Scrolled() override;
    int RowStartingWith(const std::string& start, int row) override {
        return FindRow(row, {LVFI_STRING | LVFI_PARTIAL | LVFI_WRAP, start.c_str(), 0, {0, 0}, 0});
    }

private:
    LRESULT HandleRows(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleColumns(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT FromHeader(NMHEADER& notice);

    bool IsVirtual() const { return Style() & LVS_OWNERDATA; }
    bool IsReport() const { return (Style() & LVS_TYPEMASK) == LVS_REPORT; }
    bool HasChecks() const { return m_extended & LVS_EX_CHECKBOXES; }
    int Count() const { return static_cast<int>(m_rows.size()); }
    bool Has(int row) const { return row >= 0 && row < Count(); }
    Row& At(int row) { return m_rows[static_cast<size_t>(row)]; }
    const Row& At(int row) const { return m_rows[static_cast<size_t>(row)]; }
    LRESULT AskHeader(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessage(m_header, message, wParam, lParam);
    }
    int ColumnCount() const { return static_cast<int>(AskHeader(HDM_GETITEMCOUNT)); }

    int Insert(const LVITEM& item);
    bool Store(const LVITEM& item);
    bool Give(LVITEM& item);
    bool Delete(int row);
    void DeleteAll();
    void Sort(PFNLVCOMPARE compare, LPARAM data, bool byIndex);
    int FindRow(int after, const LVFINDINFO& find);
    int Next(int from, UINT flags) const;

    struct Shown {
        std::string text;
        int image = I_IMAGENONE;
    };
    Shown CellOf(int row, int column);

    bool SetState(int row, UINT state, UINT mask);
    void SelectOnly(int row);
    void SelectRange(int from, int to);
    void SetFocusRow(int row);
    void ToggleCheck(int row);
    NMITEMACTIVATE ItemNotice(POINT at, int row, int column) const;

    int HeaderHeight() const;
    int StateWidth() const { return m_states.Width(HasChecks()); }
    UINT StateImageOf(int row);
    RECT RowRect(int row) const;
    RECT CellRect(int row, int column) const;
    RECT IconRect(int row, int column);  // empty, at its place, without a picture
    RECT LabelRect(int row, int column = 0);
    RECT PartRect(int row, int column, int part);
    int HitTest(POINT point, UINT& flags, int* column = nullptr);
    int ColumnWidthFor(int column, int how);

    void MeasureRows();
    void LayOut();
    void PlaceHeader();
    // Thousands of rows may follow each other: the bars wait until something is shown or asked.
    void Changed() {
        m_layoutDue = true;
        Redraw();
    }
    void RedrawRow(int row) {
        const bool isInSight = row >= m_top && (row - m_top) * m_rowHeight < Client().bottom;
        if (Has(row) && isInSight)
            Redraw(RowRect(row));
    }

    void Press(POINT at, WPARAM keys, bool right);
    void Release();
    void PressKey(int key);
    HWND EditLabel(int row);

    // The receiver may change the colours, and with `state` take CDIS_SELECTED and CDIS_FOCUS away.
    LRESULT AskDraw(HDC dc, DWORD stage, int row, int column, const RECT& rect, COLORREF& text, COLORREF& back,
                    UINT* state = nullptr);
    void DrawRow(HDC dc, int row, bool asks);
    void DrawCell(HDC dc, int row, int column, RECT rect, COLORREF color);

    std::vector<Row> m_rows;
    int m_leastRowHeight = 0;
    HWND m_header = nullptr;
    HWND m_tips = nullptr;
    HIMAGELIST m_images[2] = {nullptr, nullptr};
    StateImages m_states{0};
    DWORD m_extended = 0;
    COLORREF m_back = GetSysColor(COLOR_WINDOW), m_textColor = GetSysColor(COLOR_WINDOWTEXT), m_textBack = CLR_NONE;
    int m_rowHeight = 18;
    int m_focus = -1, m_mark = -1, m_hotRow = -1;
    bool m_layoutDue = false;
    POINT m_pressedAt{0, 0};
    int m_pressedRow = -1;
    bool m_pressed = false;
    bool m_narrowsLater = false;  // pressed on one of several chosen rows: they may be dragged together
    LabelEdit m_label;
};

LRESULT ListView::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    if (const LRESULT result = HandleRows(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleColumns(message, wParam, lParam, handled); handled)
        return result;
    if (m_layoutDue)
        LayOut();
    if (const LRESULT result = HandleView(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleInput(message, wParam, lParam, handled); handled)
        return result;
    return ScrolledControl::Handle(message, wParam, lParam);
}

LRESULT ListView::HandleRows(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LVM_INSERTITEM:
            return Insert(*reinterpret_cast<const LVITEM*>(lParam));
        case LVM_SETITEM:
            return Store(*reinterpret_cast<const LVITEM*>(lParam));
        case LVM_GETITEM:
            return Give(*reinterpret_cast<LVITEM*>(lParam));
        case LVM_DELETEITEM:
            return Delete(row);
        case LVM_DELETEALLITEMS:
            DeleteAll();
            return TRUE;
        case LVM_GETITEMCOUNT:
            return Count();
        case LVM_SETITEMCOUNT:
            if (IsVirtual()) {
                m_rows.resize(wParam);
                if (!Has(m_focus))
                    m_focus = -1;
                Changed();
            }
            return TRUE;
        case LVM_SETITEMTEXT: {
            LVITEM item = *reinterpret_cast<const LVITEM*>(lParam);
            item.mask = LVIF_TEXT;
            item.iItem = row;
            return Store(item);
        }
        case LVM_GETITEMTEXT: {
            auto& item = *reinterpret_cast<LVITEM*>(lParam);
            if (!Has(row) || !item.pszText || item.cchTextMax <= 0)
                return 0;
            text::Copy(item.pszText, static_cast<size_t>(item.cchTextMax), CellOf(row, item.iSubItem).text);
            return static_cast<LRESULT>(std::char_traits<char>::length(item.pszText));
        }
        case LVM_SETITEMSTATE: {
            const auto& item = *reinterpret_cast<const LVITEM*>(lParam);
            if (row >= 0)
                return SetState(row, item.state, item.stateMask);
            for (int i = 0; i < Count(); ++i)
                SetState(i, item.state, item.stateMask);
            return TRUE;
        }
        case LVM_GETITEMSTATE:
            return Has(row) ? At(row).state & static_cast<UINT>(lParam) : 0;
        case LVM_GETSELECTEDCOUNT:
            return std::count_if(m_rows.begin(), m_rows.end(),
                                 [](const Row& one) { return one.state & LVIS_SELECTED; });
        case LVM_GETNEXTITEM:
            return Next(row, LOWORD(static_cast<DWORD_PTR>(lParam)));
        case LVM_FINDITEM:
            return FindRow(row, *reinterpret_cast<const LVFINDINFO*>(lParam));
        case LVM_SORTITEMS:
        case LVM_SORTITEMSEX:
            if (IsVirtual())
                return FALSE;
            Sort(reinterpret_cast<PFNLVCOMPARE>(lParam), static_cast<LPARAM>(wParam), message == LVM_SORTITEMSEX);
            return TRUE;
        case LVM_GETSELECTIONMARK:
            return m_mark;
        case LVM_SETSELECTIONMARK:
            return std::exchange(m_mark, static_cast<int>(lParam));
        case LVM_EDITLABEL:
            return reinterpret_cast<LRESULT>(EditLabel(row));
        case LVM_GETEDITCONTROL:
            return reinterpret_cast<LRESULT>(m_label.Window());
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListView::HandleColumns(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const int column = static_cast<int>(wParam);
    switch (message) {
        case LVM_INSERTCOLUMN:
        case LVM_SETCOLUMN: {
            const auto& from = *reinterpret_cast<const LVCOLUMN*>(lParam);
            HDITEM item{};
            item.mask = (from.mask & LVCF_WIDTH ? HDI_WIDTH : 0) | (from.mask & LVCF_TEXT ? HDI_TEXT : 0) |
                        (from.mask & LVCF_IMAGE ? HDI_IMAGE : 0) | (from.mask & LVCF_ORDER ? HDI_ORDER : 0) |
                        (from.mask & LVCF_FMT || message == LVM_INSERTCOLUMN ? HDI_FORMAT : 0);
            item.cxy = from.cx;
            item.pszText = from.pszText;
            item.iImage = from.iImage;
            item.iOrder = from.iOrder;
            item.fmt =
                HDF_STRING |
                (from.mask & LVCF_FMT ? from.fmt & (LVCFMT_JUSTIFYMASK | LVCFMT_IMAGE | LVCFMT_BITMAP_ON_RIGHT) : 0);
            if (message == LVM_SETCOLUMN)
                return AskHeader(HDM_SETITEM, wParam, reinterpret_cast<LPARAM>(&item));
            const int index = static_cast<int>(AskHeader(HDM_INSERTITEM, wParam, reinterpret_cast<LPARAM>(&item)));
            for (Row& row : m_rows) {
                if (static_cast<int>(row.cells.size()) > index)
                    row.cells.insert(row.cells.begin() + index, Cell());
            }
            LayOut();
            return index;
        }
        case LVM_GETCOLUMN: {
            auto& to = *reinterpret_cast<LVCOLUMN*>(lParam);
            HDITEM item{};
            item.mask = HDI_WIDTH | HDI_FORMAT | HDI_IMAGE | HDI_ORDER | (to.mask & LVCF_TEXT ? HDI_TEXT : 0);
            item.pszText = to.pszText;
            item.cchTextMax = to.cchTextMax;
            if (!AskHeader(HDM_GETITEM, wParam, reinterpret_cast<LPARAM>(&item)))
                return FALSE;
            to.cx = item.cxy;
            to.fmt = item.fmt & (LVCFMT_JUSTIFYMASK | LVCFMT_IMAGE | LVCFMT_BITMAP_ON_RIGHT);
            to.iImage = item.iImage;
            to.iOrder = item.iOrder;
            to.iSubItem = column;
            return TRUE;
        }
        case LVM_DELETECOLUMN:
            if (!AskHeader(HDM_DELETEITEM, wParam))
                return FALSE;
            for (Row& row : m_rows) {
                if (column < static_cast<int>(row.cells.size()))
                    row.cells.erase(row.cells.begin() + column);
            }
            LayOut();
            return TRUE;
        case LVM_GETCOLUMNWIDTH: {
            HDITEM item{};
            item.mask = HDI_WIDTH;
            AskHeader(HDM_GETITEM, wParam, reinterpret_cast<LPARAM>(&item));
            return item.cxy;
        }
        case LVM_SETCOLUMNWIDTH: {
            HDITEM item{};
            item.mask = HDI_WIDTH;
            item.cxy = ColumnWidthFor(column, static_cast<short>(lParam));
            return AskHeader(HDM_SETITEM, wParam, reinterpret_cast<LPARAM>(&item));
        }
        case LVM_SETLEASTROWHEIGHT:
            m_leastRowHeight = static_cast<int>(wParam);
            MeasureRows();
            LayOut();
            return TRUE;
        case LVM_GETHEADER:
            return reinterpret_cast<LRESULT>(m_header);
        case LVM_GETCOLUMNORDERARRAY:
            return AskHeader(HDM_GETORDERARRAY, wParam, lParam);
        case LVM_SETCOLUMNORDERARRAY: {
            const LRESULT done = AskHeader(HDM_SETORDERARRAY, wParam, lParam);
            Redraw();
            return done;
        }
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListView::HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const int row = static_cast<int>(wParam);
    const auto setColor = [&](COLORREF& color) {
        color = static_cast<COLORREF>(lParam);
        Redraw();
        return TRUE;
    };
    switch (message) {
        case LVM_SETBKCOLOR:
            return setColor(m_back);
        case LVM_GETBKCOLOR:
            return m_back;
        case LVM_SETTEXTCOLOR:
            return setColor(m_textColor);
        case LVM_GETTEXTCOLOR:
            return m_textColor;
        case LVM_SETTEXTBKCOLOR:
            return setColor(m_textBack);
        case LVM_GETTEXTBKCOLOR:
            return m_textBack;
        case LVM_SETIMAGELIST: {
            if (wParam > 2)
                return 0;
            const auto images = reinterpret_cast<HIMAGELIST>(lParam);
            const HIMAGELIST before =
                wParam == LVSIL_STATE ? m_states.Set(images) : std::exchange(m_images[wParam], images);
            MeasureRows();
            LayOut();
            return reinterpret_cast<LRESULT>(before);
        }
        case LVM_GETIMAGELIST:
            if (wParam == LVSIL_STATE)
                return reinterpret_cast<LRESULT>(m_states.Get(HasChecks()));
            return wParam > 2 ? 0 : reinterpret_cast<LRESULT>(m_images[wParam]);
        case LVM_SETEXTENDEDLISTVIEWSTYLE: {
            const DWORD before = m_extended;
            m_extended = wParam ? (m_extended & ~static_cast<DWORD>(wParam)) |
                                      (static_cast<DWORD>(lParam) & static_cast<DWORD>(wParam))
                                : static_cast<DWORD>(lParam);
            if (m_extended & ~before & LVS_EX_CHECKBOXES) {
                for (Row& one : m_rows)
                    one.state = (one.state & ~LVIS_STATEIMAGEMASK) | INDEXTOSTATEIMAGEMASK(1);
            }
            const LONG_PTR header = GetWindowLong(m_header, GWL_STYLE) & ~LONG_PTR{HDS_DRAGDROP};
            SetWindowLong(m_header, GWL_STYLE, header | (m_extended & LVS_EX_HEADERDRAGDROP ? HDS_DRAGDROP : 0));
            Redraw();
            return before;
        }
        case LVM_GETEXTENDEDLISTVIEWSTYLE:
            return m_extended;
        case LVM_GETITEMRECT: {
            auto& rect = *reinterpret_cast<RECT*>(lParam);
            const int part = rect.left;
            if (!Has(row))
                return FALSE;
            rect = PartRect(row, 0, part);
            return TRUE;
        }
        case LVM_GETSUBITEMRECT: {
            auto& rect = *reinterpret_cast<RECT*>(lParam);
            const int column = rect.top;
            const int part = rect.left;
            if (!Has(row))
                return FALSE;
            rect = PartRect(row, column, part);
            return TRUE;
        }
        case LVM_HITTEST:
        case LVM_SUBITEMHITTEST: {
            auto& hit = *reinterpret_cast<LVHITTESTINFO*>(lParam);
            hit.iSubItem = 0;
            return hit.iItem = HitTest(hit.pt, hit.flags, message == LVM_SUBITEMHITTEST ? &hit.iSubItem : nullptr);
        }
        case LVM_ENSUREVISIBLE:
            ShowRow(row);
            return Has(row);
        case LVM_SCROLL:
            ScrollTo(m_top + static_cast<int>(lParam) / m_rowHeight, m_left + static_cast<int>(wParam));
            return TRUE;
        case LVM_REDRAWITEMS:
        case LVM_UPDATE:
            Redraw();
            return TRUE;
        case LVM_GETTOPINDEX:
            return m_top;
        case LVM_GETCOUNTPERPAGE:
            return VisibleRows();
        case LVM_GETSTRINGWIDTH:
            return Measure(*this).Width(TextOf(lParam));
        case LVM_SETHOTITEM:
            Redraw();
            return std::exchange(m_hotRow, row);
        case LVM_GETHOTITEM:
            return m_hotRow;
        case LVM_SETTOOLTIPS:
            return reinterpret_cast<LRESULT>(std::exchange(m_tips, reinterpret_cast<HWND>(wParam)));
        case LVM_GETTOOLTIPS:
            return reinterpret_cast<LRESULT>(m_tips);
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListView::HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const POINT at = PointOf(lParam);
    const auto tellClick = [&](UINT code) {
        UINT flags;
        int column = 0;
        const int row = HitTest(at, flags, &column);
        NMITEMACTIVATE notice = ItemNotice(at, row, column);
        return SendNotice(code, notice.hdr);
    };
    switch (message) {
        case WM_CREATE:
            m_header =
                CreateWindowEx(0, WC_HEADER, "", WS_CHILD | HDS_HORZ | (Style() & LVS_NOSORTHEADER ? 0 : HDS_BUTTONS),
                               0, 0, 0, 0, m_window, nullptr, nullptr, nullptr);
            MeasureRows();
            LayOut();
            return 0;
        case WM_DESTROY:
            DeleteAll();
            break;
        case WM_SIZE: {
            MeasureRows();
            LayOut();
            break;
        }
        case WM_STYLECHANGED:
            LayOut();
            break;
        case WM_NOTIFY: {
            auto& notice = *reinterpret_cast<NMHEADER*>(lParam);
            if (notice.hdr.hwndFrom == m_header)
                return FromHeader(notice);
            break;
        }
        case WM_COMMAND:
            m_label.Command(wParam, lParam);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            SendNotice(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
            Redraw();
            return 0;
        case WM_LBUTTONDOWN:
            Press(at, wParam, false);
            return 0;
        case WM_RBUTTONDOWN:
            Press(at, wParam, true);
            return 0;
        case WM_LBUTTONDBLCLK: {
            const LRESULT result = tellClick(NM_DBLCLK);
            UINT flags;
            if (HitTest(at, flags) >= 0)
                tellClick(LVN_ITEMACTIVATE);
            return result;
        }
        case WM_RBUTTONDBLCLK:
            tellClick(NM_RDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            if (m_pressed && m_pressedRow >= 0 &&
                (std::abs(at.x - m_pressedAt.x) > 4 || std::abs(at.y - m_pressedAt.y) > 4)) {
                m_pressed = false;
                if (GetCapture() == m_window)
                    ReleaseCapture();
                NMITEMACTIVATE notice = ItemNotice(m_pressedAt, m_pressedRow, 0);
                SendNotice(LVN_BEGINDRAG, notice.hdr);
            }
            break;
        case WM_LBUTTONUP: {
            UINT flags;
            const int row = HitTest(at, flags);
            const bool checks = HasChecks() && flags == LVHT_ONITEMSTATEICON && row == m_pressedRow;
            Release();
            tellClick(NM_CLICK);
            if (checks && Has(row))
                ToggleCheck(row);
            return 0;
        }
        case WM_RBUTTONUP:
            if (!tellClick(NM_RCLICK)) {
                POINT screen = at;
                ClientToScreen(m_window, &screen);
                SendMessage(m_window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_window),
                            MAKELPARAM(screen.x, screen.y));
            }
            return 0;
        case WM_CAPTURECHANGED:
            m_pressed = false;
            return 0;
        case WM_KEYDOWN: {
            NMLVKEYDOWN notice{{}, static_cast<WORD>(wParam), 0};
            if (!SendNotice(LVN_KEYDOWN, notice.hdr))
                PressKey(static_cast<int>(wParam));
            return 0;
        }
        case WM_CHAR:
            if (const auto found = RowAfterTyping(static_cast<char>(wParam), m_focus)) {
                SelectOnly(*found);
                SetFocusRow(*found);
            }
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListView::FromHeader(NMHEADER& notice) {
    switch (notice.hdr.code) {
        case HDN_ITEMCHANGED:
            LayOut();
            break;
        case HDN_ENDDRAG:
            Redraw();
            break;
        case HDN_ITEMCLICK: {
            NMLISTVIEW click{};
            click.iItem = -1;
            click.iSubItem = notice.iItem;
            SendNotice(LVN_COLUMNCLICK, click.hdr);
            break;
        }
        case HDN_DIVIDERDBLCLICK:
            SendMessage(m_window, LVM_SETCOLUMNWIDTH, static_cast<WPARAM>(notice.iItem), LVSCW_AUTOSIZE);
            break;
        default:
            break;
    }
    return SendMessage(GetParent(m_window), WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
}

int ListView::Insert(const LVITEM& item) {
    if (IsVirtual() || item.iSubItem)
        return -1;
    int row = std::clamp(item.iItem, 0, Count());
    if (Style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING) && item.mask & LVIF_TEXT && item.pszText &&
        item.pszText != LPSTR_TEXTCALLBACK) {
        const int wanted = Style() & LVS_SORTASCENDING ? -1 : 1;
        for (row = 0; row < Count() && text::CompareNoCase(item.pszText, CellOf(row, 0).text.c_str()) != wanted;)
            ++row;
    }
    Row fresh;
    fresh.state = HasChecks() ? INDEXTOSTATEIMAGEMASK(1) : 0;
    m_rows.insert(m_rows.begin() + row, std::move(fresh));
    if (m_focus >= row)
        ++m_focus;
    if (m_mark >= row)
        ++m_mark;
    LVITEM stored = item;
    stored.iItem = row;
    Store(stored);
    NMLISTVIEW notice{};
    notice.iItem = row;
    SendNotice(LVN_INSERTITEM, notice.hdr);
    Changed();
    return row;
}

bool ListView::Store(const LVITEM& item) {
    if (!Has(item.iItem) || IsVirtual() || item.iSubItem < 0 || item.iSubItem > 255)
        return false;
    Row& row = At(item.iItem);
    if (row.cells.size() <= static_cast<size_t>(item.iSubItem))
        row.cells.resize(static_cast<size_t>(item.iSubItem) + 1);
    Cell& cell = row.cells[static_cast<size_t>(item.iSubItem)];
    if (item.mask & LVIF_TEXT) {
        cell.asks = item.pszText == LPSTR_TEXTCALLBACK;
        cell.text = cell.asks || !item.pszText ? "" : item.pszText;
    }
    if (item.mask & LVIF_IMAGE)
        cell.image = item.iImage;
    if (item.mask & LVIF_PARAM)
        row.data = item.lParam;
    if (item.mask & LVIF_INDENT)
        row.indent = item.iIndent;
    if (item.mask & LVIF_STATE)
        SetState(item.iItem, item.state, item.stateMask ? item.stateMask : item.state);
    RedrawRow(item.iItem);
    return true;
}

bool ListView::Give(LVITEM& item) {
    if (!Has(item.iItem))
        return false;
    const Shown shown = item.mask & (LVIF_TEXT | LVIF_IMAGE) ? CellOf(item.iItem, item.iSubItem) : Shown();
    if (item.mask & LVIF_TEXT && item.pszText && item.cchTextMax > 0)
        text::Copy(item.pszText, static_cast<size_t>(item.cchTextMax), shown.text);
    if (item.mask & LVIF_IMAGE)
        item.iImage = shown.image;
    if (item.mask & LVIF_PARAM)
        item.lParam = At(item.iItem).data;
    if (item.mask & LVIF_STATE)
        item.state = At(item.iItem).state & item.stateMask;
    if (item.mask & LVIF_INDENT)
        item.iIndent = At(item.iItem).indent;
    const std::vector<Cell>& cells = At(item.iItem).cells;
    if (item.mask & LVIF_NORECOMPUTE && static_cast<size_t>(item.iSubItem) < cells.size()) {
        const Cell& cell = cells[static_cast<size_t>(item.iSubItem)];
        item.iImage = cell.image;
        if (cell.asks)
            item.pszText = LPSTR_TEXTCALLBACK;
    }
    return true;
}

bool ListView::Delete(int row) {
    if (!Has(row))
        return false;
    NMLISTVIEW notice{};
    notice.iItem = row;
    notice.lParam = At(row).data;
    SendNotice(LVN_DELETEITEM, notice.hdr);
    if (!Has(row))
        return false;
    m_rows.erase(m_rows.begin() + row);
    const auto moved = [&](int& place) {
        place = place == row ? (row < Count() ? row : Count() - 1) : place - (place > row);
    };
    if (m_focus >= 0)
        moved(m_focus);
    if (m_mark >= 0)
        moved(m_mark);
    Changed();
    return true;
}

void ListView::DeleteAll() {
    m_label.Close(false);
    NMLISTVIEW notice{};
    notice.iItem = -1;
    const bool silent = SendNotice(LVN_DELETEALLITEMS, notice.hdr);
    const std::vector<Row> rows = std::exchange(m_rows, {});
    m_focus = m_mark = m_hotRow = -1;
    m_top = 0;
    for (int i = static_cast<int>(rows.size()) - 1; i >= 0 && !silent && !IsVirtual(); --i) {
        notice = {};
        notice.iItem = i;
        notice.lParam = rows[static_cast<size_t>(i)].data;
        SendNotice(LVN_DELETEITEM, notice.hdr);
    }
    LayOut();
}

void ListView::Sort(PFNLVCOMPARE compare, LPARAM data, bool byIndex) {
    std::vector<int> order(m_rows.size());
    std::iota(order.begin(), order.end(), 0);
    // Merge sort: a comparison that contradicts itself does no harm.
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
        return compare(byIndex ? a : At(a).data, byIndex ? b : At(b).data, data) < 0;
    });
    std::vector<Row> sorted;
    sorted.reserve(m_rows.size());
    int focus = -1;
    for (const int row : order) {
        if (row == m_focus)
            focus = static_cast<int>(sorted.size());
        sorted.push_back(std::move(At(row)));
    }
    m_rows = std::move(sorted);
    m_focus = focus;
    Redraw();
}

int ListView::FindRow(int after, const LVFINDINFO& find) {
    if (IsVirtual()) {
        NMLVFINDITEM ask{{}, max(-1, after) + 1, find};
        const auto found = static_cast<int>(SendNotice(LVN_ODFINDITEM, ask.hdr));
        return Has(found) ? found : -1;
    }
    const int start = max(-1, after) + 1;
    for (int i = 0; i < Count(); ++i) {
        const int row = start + i;
        if (row >= Count() && !(find.flags & LVFI_WRAP))
            return -1;
        const int at = row % Count();
        if (find.flags & LVFI_PARAM) {
            if (At(at).data == find.lParam)
                return at;
            continue;
        }
        const std::string text = CellOf(at, 0).text;
        const std::string_view wanted = find.psz ? find.psz : "";
        if (text::EqualNoCase(find.flags & LVFI_PARTIAL ? std::string_view(text).substr(0, wanted.size()) : text,
                              wanted))
            return at;
    }
    return -1;
}

int ListView::Next(int from, UINT flags) const {
    const UINT state = flags & (LVNI_FOCUSED | LVNI_SELECTED | LVNI_DROPHILITED);  // the same bits
    const int step = flags & LVNI_ABOVE ? -1 : 1;
    for (int row = from < 0 && step > 0 ? 0 : from + step; Has(row); row += step) {
        const UINT has = At(row).state | (row == m_focus ? LVIS_FOCUSED : 0);
        if ((has & state) == state)
            return row;
    }
    return -1;
}

ListView::Shown ListView::CellOf(int row, int column) {
    const Row& record = At(row);
    Shown shown;
    bool asksText = IsVirtual(), asksImage = IsVirtual() && (column == 0 || m_extended & LVS_EX_SUBITEMIMAGES);
    if (static_cast<size_t>(column) < record.cells.size()) {
        const Cell& cell = record.cells[static_cast<size_t>(column)];
        shown = {cell.text, cell.image};
        asksText |= cell.asks;
        asksImage |= cell.image == I_IMAGECALLBACK;
    }
    if (!asksText && !asksImage)
        return shown;
    char buffer[512] = "";
    NMLVDISPINFO ask{};
    ask.item.mask = (asksText ? LVIF_TEXT : 0) | (asksImage ? LVIF_IMAGE : 0);
    ask.item.iItem = row;
    ask.item.iSubItem = column;
    ask.item.pszText = buffer;
    ask.item.cchTextMax = sizeof(buffer);
    ask.item.iImage = I_IMAGENONE;
    ask.item.lParam = record.data;
    SendNotice(LVN_GETDISPINFO, ask.hdr);
    if (asksText)
        shown.text = ask.item.pszText ? ask.item.pszText : "";
    if (asksImage)
        shown.image = ask.item.iImage;
    return shown;
}

// Without data of its own the list asks; a parent that does not answer leaves it as it was set.
UINT ListView::StateImageOf(int row) {
    NMLVDISPINFO ask{};
    ask.item = {LVIF_STATE | LVIF_IMAGE, row, 0, At(row).state, LVIS_STATEIMAGEMASK, nullptr, 0, I_IMAGENONE, 0, 0};
    if (IsVirtual() && StateWidth())
        SendNotice(LVN_GETDISPINFO, ask.hdr);
    return ask.item.state & LVIS_STATEIMAGEMASK;
}

bool ListView::SetState(int row, UINT state, UINT mask) {
    if (!Has(row))
        return false;
    if (IsVirtual() && mask & LVIS_STATEIMAGEMASK) {
        const UINT image = StateImageOf(row);
        if (!Has(row))
            return false;
        At(row).state = (At(row).state & ~LVIS_STATEIMAGEMASK) | image;
    }
    const UINT before = At(row).state;
    const UINT after = (before & ~mask) | (state & mask);
    if (before == after)
        return true;
    NMLISTVIEW notice{};
    notice.iItem = row;
    notice.uOldState = before;
    notice.uNewState = after;
    notice.uChanged = LVIF_STATE;
    notice.lParam = At(row).data;
    if (SendNotice(LVN_ITEMCHANGING, notice.hdr) || !Has(row))
        return false;
    if (after & ~before & LVIS_SELECTED && Style() & LVS_SINGLESEL) {
        for (int i = 0; i < Count(); ++i) {
            if (i != row && At(i).state & LVIS_SELECTED)
                SetState(i, 0, LVIS_SELECTED);
        }
    }
    if (!Has(row))
        return false;
    if (after & ~before & LVIS_FOCUSED) {
        if (Has(m_focus) && m_focus != row) {
            At(m_focus).state &= ~LVIS_FOCUSED;
            RedrawRow(m_focus);
        }
        m_focus = row;
    }
    if (before & ~after & LVIS_FOCUSED && m_focus == row)
        m_focus = -1;
    At(row).state = after;
    RedrawRow(row);
    SendNotice(LVN_ITEMCHANGED, notice.hdr);
    return true;
}

void ListView::SelectOnly(int row) {
    for (int i = 0; i < Count(); ++i) {
        if (i != row && At(i).state & LVIS_SELECTED)
            SetState(i, 0, LVIS_SELECTED);
    }
    if (Has(row))
        SetState(row, LVIS_SELECTED, LVIS_SELECTED);
}

void ListView::SelectRange(int from, int to) {
    for (int i = 0; i < Count(); ++i)
        SetState(i, i >= min(from, to) && i <= max(from, to) ? LVIS_SELECTED : 0, LVIS_SELECTED);
}

void ListView::SetFocusRow(int row) {
    SetState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    ShowRow(row);
}

void ListView::ToggleCheck(int row) {
    const bool checked = StateImageOf(row) == INDEXTOSTATEIMAGEMASK(2);
    SetState(row, INDEXTOSTATEIMAGEMASK(checked ? 1 : 2), LVIS_STATEIMAGEMASK);
}

NMITEMACTIVATE ListView::ItemNotice(POINT at, int row, int column) const {
    NMITEMACTIVATE notice{};
    notice.iItem = row;
    notice.iSubItem = column;
    notice.ptAction = at;
    notice.lParam = Has(row) ? At(row).data : 0;
    notice.uKeyFlags = (GetKeyState(VK_SHIFT) < 0 ? 4 : 0) | (GetKeyState(VK_CONTROL) < 0 ? 2 : 0);
    return notice;
}

void ListView::FontChanged() {
    if (m_header)
        SendMessage(m_header, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
    MeasureRows();
    LayOut();
}

void ListView::MeasureRows() {
    int width = 0, height = 0;
    if (m_images[LVSIL_SMALL])
        ImageList_GetIconSize(m_images[LVSIL_SMALL], &width, &height);
    m_rowHeight = max(max(Measure(*this).LineHeight() + 6, height + 2), m_leastRowHeight);
    if (!(Style() & LVS_OWNERDRAWFIXED))
        return;
    MEASUREITEMSTRUCT measure{
        ODT_LISTVIEW, static_cast<UINT>(GetDlgCtrlID(m_window)), 0, 0, static_cast<UINT>(m_rowHeight), 0};
    SendMessage(GetParent(m_window), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    m_rowHeight = max(1, static_cast<int>(measure.itemHeight));
}

int ListView::HeaderHeight() const {
    if (!IsReport() || Style() & LVS_NOCOLUMNHEADER)
        return 0;
    RECT room{0, 0, 100, 100};
    WINDOWPOS place{};
    HDLAYOUT layout{&room, &place};
    AskHeader(HDM_LAYOUT, 0, reinterpret_cast<LPARAM>(&layout));
    return place.cy;
}

int ListView::VisibleRows() const {
    return max(1, static_cast<int>(Client().bottom - HeaderHeight()) / m_rowHeight);
}

void ListView::LayOut() {
    m_layoutDue = false;
    if (!m_header)
        return;
    const int columns = ColumnCount();
    m_width = 0;
    for (int i = 0; i < columns; ++i) {
        RECT rect;
        AskHeader(HDM_GETITEMRECT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&rect));
        m_width = max<int>(m_width, rect.right);
    }
    FitView();
    PlaceHeader();
}

void ListView::PlaceHeader() {
    const int height = HeaderHeight();
    SetWindowPos(m_header, nullptr, -m_left, 0, Client().right + m_left, height,
                 SWP_NOZORDER | SWP_NOACTIVATE | (height ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

void ListView::Scrolled() {
    m_label.Close(true);
    PlaceHeader();
}

RECT ListView::RowRect(int row) const {
    const int top = HeaderHeight() + (row - m_top) * m_rowHeight;
    return {-m_left, top, max<int>(m_width, 0) - m_left, top + m_rowHeight};
}

RECT ListView::CellRect(int row, int column) const {
    RECT head{};
    AskHeader(HDM_GETITEMRECT, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&head));
    const RECT line = RowRect(row);
    return {head.left - m_left, line.top, head.right - m_left, line.bottom};
}

RECT ListView::IconRect(int row, int column) {
    RECT rect = CellRect(row, column);
    rect.left += column ? 0 : StateWidth();
    int width = 0, height = 0;
    const bool hasPicture = m_images[LVSIL_SMALL] && CellOf(row, column).image >= 0 &&
                            ImageList_GetIconSize(m_images[LVSIL_SMALL], &width, &height);
    rect.right = rect.left + (hasPicture ? width + 2 : 0);
    return rect;
}

RECT ListView::LabelRect(int row, int column) {
    RECT rect = CellRect(row, column);
    rect.left = IconRect(row, column).right;
    return rect;
}

RECT ListView::PartRect(int row, int column, int part) {
    if (part == LVIR_ICON)
        return IconRect(row, column);
    if (column)
        return CellRect(row, column);
    return part == LVIR_BOUNDS ? RowRect(row) : LabelRect(row);
}

int ListView::HitTest(POINT point, UINT& flags, int* column) {
    flags = LVHT_NOWHERE;
    const RECT client = Client();
    if (!PtInRect(&client, point) || point.y < HeaderHeight()) {
        flags = point.y < HeaderHeight()   ? LVHT_ABOVE
                : point.y >= client.bottom ? LVHT_BELOW
                : point.x < 0              ? LVHT_TOLEFT
                                           : LVHT_TORIGHT;
        return -1;
    }
    const int row = m_top + (point.y - HeaderHeight()) / m_rowHeight;
    if (!Has(row))
        return -1;
    const int columns = ColumnCount();
    for (int i = 0; i < columns; ++i) {
        const RECT cell = CellRect(row, i);
        if (!PtInRect(&cell, point))
            continue;
        if (column)
            *column = i;
        // Only the first column counts, unless whole rows are chosen.
        if (i && !column && !(m_extended & LVS_EX_FULLROWSELECT))
            return -1;
        const RECT icon = IconRect(row, i);
        flags = point.x < icon.left ? LVHT_ONITEMSTATEICON : point.x < icon.right ? LVHT_ONITEMICON : LVHT_ONITEMLABEL;
        return row;
    }
    return -1;
}

int ListView::ColumnWidthFor(int column, int how) {
    if (how != LVSCW_AUTOSIZE && how != LVSCW_AUTOSIZE_USEHEADER)
        return how;
    const Measure dc(*this);
    int width = 0;
    if (how == LVSCW_AUTOSIZE_USEHEADER) {
        char title[256] = "";
        HDITEM item{};
        item.mask = HDI_TEXT;
        item.pszText = title;
        item.cchTextMax = sizeof(title);
        AskHeader(HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item));
        width = dc.Width(title) + 16;
        // The last column takes what is left.
        if (column == ColumnCount() - 1)
            width = max<int>(width, Client().right - CellRect(0, column).left - m_left);
    }
    const int last = IsVirtual() ? min(Count(), m_top + VisibleRows() + 1) : Count();
    for (int row = IsVirtual() ? m_top : 0; row < last; ++row) {
        const Shown shown = CellOf(row, column);
        int iconWidth = 0, height = 0;
        if (shown.image >= 0 && m_images[LVSIL_SMALL])
            ImageList_GetIconSize(m_images[LVSIL_SMALL], &iconWidth, &height);
        width = max(width, dc.Width(shown.text) + iconWidth + 14 + (column == 0 ? StateWidth() : 0));
    }
    return width;
}

void ListView::Press(POINT at, WPARAM keys, bool right) {
    m_label.Close(true);
    if (!HasFocus())
        SetFocus(m_window);
    UINT flags;
    const int row = HitTest(at, flags);
    m_pressedRow = row;
    m_narrowsLater = false;
    if (row >= 0 && flags == LVHT_ONITEMSTATEICON && HasChecks() && !right) {
        SetFocusRow(row);
        return;
    }
    const bool single = Style() & LVS_SINGLESEL;
    if (row < 0) {
        if (!(keys & (MK_CONTROL | MK_SHIFT)))
            SelectOnly(-1);
        return;
    }
    if (keys & MK_SHIFT && !single && m_mark >= 0)
        SelectRange(m_mark, row);
    else if (keys & MK_CONTROL && !single)
        SetState(row, At(row).state ^ LVIS_SELECTED, LVIS_SELECTED);
    else if (!(At(row).state & LVIS_SELECTED))
        SelectOnly(row);
    else
        m_narrowsLater = !right;
    if (!(keys & MK_SHIFT))
        m_mark = row;
    SetFocusRow(row);
    if (right)
        return;
    m_pressed = true;
    m_pressedAt = at;
    SetCapture(m_window);
}

void ListView::Release() {
    if (std::exchange(m_pressed, false) && m_narrowsLater)
        SelectOnly(m_pressedRow);
    if (GetCapture() == m_window)
        ReleaseCapture();
}

void ListView::PressKey(int key) {
    switch (key) {
        case VK_LEFT:
            ScrollTo(m_top, m_left - 12);
            return;
        case VK_RIGHT:
            ScrollTo(m_top, m_left + 12);
            return;
        case VK_SPACE:
            if (!Has(m_focus))
                return;
            if (HasChecks())
                ToggleCheck(m_focus);
            else
                SetState(m_focus, LVIS_SELECTED, LVIS_SELECTED);
            return;
        case VK_RETURN: {
            NMITEMACTIVATE notice = ItemNotice({0, 0}, m_focus, 0);
            SendNotice(NM_RETURN);
            if (Has(m_focus))
                SendNotice(LVN_ITEMACTIVATE, notice.hdr);
            return;
        }
        case VK_F2:
            EditLabel(m_focus);
            return;
        default:
            break;
    }
    const int to = RowAfterKey(key, m_focus).value_or(-1);
    if (to < 0)
        return;
    const bool shift = GetKeyState(VK_SHIFT) < 0 && !(Style() & LVS_SINGLESEL);
    if (shift && m_mark >= 0) {
        SelectRange(m_mark, to);
    } else if (GetKeyState(VK_CONTROL) >= 0) {
        SelectOnly(to);
        m_mark = to;
    }
    SetFocusRow(to);
}

HWND ListView::EditLabel(int row) {
    if (!(Style() & LVS_EDITLABELS) || !Has(row))
        return nullptr;
    ShowRow(row);
    NMLVDISPINFO begin{};
    begin.item.iItem = row;
    begin.item.lParam = At(row).data;
    if (SendNotice(LVN_BEGINLABELEDIT, begin.hdr))
        return nullptr;
    return m_label.Open(m_window, LabelRect(row), CellOf(row, 0).text, Font(), [this, row](const std::string* text) {
        NMLVDISPINFO end{};
        end.item.iItem = row;
        end.item.mask = text ? LVIF_TEXT : 0;
        end.item.pszText = text ? const_cast<char*>(text->c_str()) : nullptr;
        end.item.lParam = Has(row) ? At(row).data : 0;
        if (SendNotice(LVN_ENDLABELEDIT, end.hdr) && text && Has(row))
            Store(end.item);
    });
}

LRESULT ListView::AskDraw(HDC dc, DWORD stage, int row, int column, const RECT& rect, COLORREF& text, COLORREF& back,
                          UINT* state) {
    NMLVCUSTOMDRAW draw{};
    draw.nmcd.dwDrawStage = stage;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = rect;
    draw.nmcd.dwItemSpec = static_cast<DWORD_PTR>(max(0, row));
    if (Has(row)) {
        draw.nmcd.lItemlParam = At(row).data;
        draw.nmcd.uItemState =
            (At(row).state & LVIS_SELECTED ? CDIS_SELECTED : 0) | (row == m_focus && HasFocus() ? CDIS_FOCUS : 0);
    }
    draw.clrText = text;
    draw.clrTextBk = back;
    draw.iSubItem = column;
    const LRESULT answer = SendNotice(NM_CUSTOMDRAW, draw.nmcd.hdr);
    text = draw.clrText != CLR_DEFAULT ? draw.clrText : IsEnabled() ? m_textColor : GetSysColor(COLOR_GRAYTEXT);
    back = draw.clrTextBk;
    if (state)
        *state &= draw.nmcd.uItemState;
    return answer;
}

void ListView::Paint(HDC dc) {
    const RECT client = Client();
    COLORREF text = m_textColor, back = m_textBack;
    const LRESULT answer = AskDraw(dc, CDDS_PREPAINT, -1, 0, client, text, back);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    if (m_back != CLR_NONE)
        FillColor(dc, client, m_back);
    else
        SendMessage(GetParent(m_window), WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc), 0);
    const int last = min(Count(), m_top + VisibleRows() + 1);
    for (int row = m_top; row < last; ++row) {
        const RECT rect = RowRect(row);
        if (RectVisible(dc, &rect))
            DrawRow(dc, row, answer & CDRF_NOTIFYITEMDRAW);
    }
    if (m_extended & LVS_EX_GRIDLINES && IsReport()) {
        for (int y = HeaderHeight() + m_rowHeight - 1; y < client.bottom; y += m_rowHeight)
            FillColor(dc, {0, y, client.right, y + 1}, c_line);
        const int columns = ColumnCount();
        for (int i = 0; i < columns; ++i) {
            const int x = static_cast<int>(CellRect(0, i).right) - 1;
            FillColor(dc, {x, HeaderHeight(), x + 1, client.bottom}, c_line);
        }
    }
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskDraw(dc, CDDS_POSTPAINT, -1, 0, client, text, back);
}

void ListView::DrawRow(HDC dc, int row, bool asks) {
    const RECT rect = RowRect(row);
    const bool selected = At(row).state & LVIS_SELECTED;
    if (Style() & LVS_OWNERDRAWFIXED) {
        DRAWITEMSTRUCT item{ODT_LISTVIEW,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(row),
                            ODA_DRAWENTIRE,
                            (At(row).state & (LVIS_SELECTED | LVIS_DROPHILITED) ? ODS_SELECTED : 0) |
                                (row == m_focus && HasFocus() ? ODS_FOCUS : 0),
                            m_window,
                            dc,
                            rect,
                            static_cast<ULONG_PTR>(At(row).data)};
        SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        return;
    }
    const int saved = SaveDC(dc);
    COLORREF text = IsEnabled() ? m_textColor : GetSysColor(COLOR_GRAYTEXT), back = m_textBack;
    UINT state = CDIS_SELECTED | CDIS_FOCUS;
    const LRESULT answer = asks ? AskDraw(dc, CDDS_ITEMPREPAINT, row, 0, rect, text, back, &state) : CDRF_DODEFAULT;
    if (!(answer & CDRF_SKIPDEFAULT) && Has(row)) {
        const bool shown = selected && (HasFocus() || Style() & LVS_SHOWSELALWAYS);
        const bool isTarget = At(row).state & LVIS_DROPHILITED;
        RECT marked = rect;
        if (!(m_extended & LVS_EX_FULLROWSELECT))
            marked = LabelRect(row);
        const int columns = max(1, ColumnCount());
        for (int column = 0; column < columns; ++column) {
            const RECT cell = ColumnCount() ? CellRect(row, column) : rect;
            COLORREF cellText = text, cellBack = back;
            UINT cellState = state;
            const LRESULT cellAnswer =
                answer & CDRF_NOTIFYSUBITEMDRAW
                    ? AskDraw(dc, CDDS_ITEMPREPAINT | CDDS_SUBITEM, row, column, cell, cellText, cellBack, &cellState)
                    : CDRF_DODEFAULT;
            if (cellAnswer & CDRF_SKIPDEFAULT)
                continue;
            if (cellBack != CLR_NONE && cellBack != CLR_DEFAULT && cellBack != m_back)
                FillColor(dc, cell, cellBack);
            RECT part;
            if (shown && cellState & CDIS_SELECTED && IntersectRect(&part, &cell, &marked))
                FillColor(dc, part, HasFocus() ? c_selected : c_quietRow);
            if (isTarget && IntersectRect(&part, &cell, &marked))
                FillColor(dc, part, c_selectedRim);
            else if (row == m_hotRow && !shown && IntersectRect(&part, &cell, &marked))
                FillColor(dc, part, c_hotRow);
            if (Has(row))
                DrawCell(dc, row, column, cell, cellText);
            if (cellAnswer & CDRF_NOTIFYPOSTPAINT)
                AskDraw(dc, CDDS_ITEMPOSTPAINT | CDDS_SUBITEM, row, column, cell, cellText, cellBack);
        }
        if (shown && state & CDIS_FOCUS && HasFocus() && row == m_focus)
            FrameColor(dc, marked, c_selectedRim);
    }
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskDraw(dc, CDDS_ITEMPOSTPAINT, row, 0, rect, text, back);
    RestoreDC(dc, saved);
}

void ListView::DrawCell(HDC dc, int row, int column, RECT rect, COLORREF color) {
    const Shown shown = CellOf(row, column);
    if (column == 0 && StateWidth()) {
        const int saved = SaveDC(dc);
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
        m_states.Draw(dc, HasChecks(), StateImageOf(row), {rect.left + 1, rect.top, rect.right, rect.bottom});
        RestoreDC(dc, saved);
        rect.left += StateWidth();
    }
    int width = 0, height = 0;
    if (shown.image >= 0 && m_images[LVSIL_SMALL] && ImageList_GetIconSize(m_images[LVSIL_SMALL], &width, &height)) {
        const int saved = SaveDC(dc);
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
        ImageList_Draw(m_images[LVSIL_SMALL], shown.image, dc, rect.left + 2, (rect.top + rect.bottom - height) / 2,
                       ILD_TRANSPARENT);
        RestoreDC(dc, saved);
        rect.left += width + 2;
    }
    HDITEM head{};
    head.mask = HDI_FORMAT;
    AskHeader(HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&head));
    const int justify = column ? head.fmt & LVCFMT_JUSTIFYMASK : LVCFMT_LEFT;
    const COLORREF old = SetTextColor(dc, color);
    RECT area{rect.left + (column ? 6 : 4), rect.top, rect.right - 6, rect.bottom};
    DrawText(dc, shown.text.data(), static_cast<int>(shown.text.size()), &area,
             DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX |
                 (justify == LVCFMT_RIGHT    ? DT_RIGHT
                  : justify == LVCFMT_CENTER ? DT_CENTER
                                             : 0));
    SetTextColor(dc, old);
}

}  // namespace
}  // namespace controls

void user::RegisterListView() {
    controls::Register<controls::ListView>(WC_LISTVIEW);
}
