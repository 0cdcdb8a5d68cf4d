// The rows, and which of them are chosen.
#include <algorithm>
#include <numeric>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/controls/ListView.h"

namespace controls {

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

}  // namespace controls
