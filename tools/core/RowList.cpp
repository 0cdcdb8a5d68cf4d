#include "tools/core/RowList.h"

#include <algorithm>

#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

BEGIN_MESSAGE_MAP(CRowList, CListCtrl)
ON_NOTIFY_REFLECT(LVN_GETDISPINFO, OnGetDispInfo)
END_MESSAGE_MAP()

void CRowList::Take(CWnd& dialog, int id, const std::vector<Column>& columns, DWORD extendedStyle) {
    SubclassDlgItem(id, &dialog);
    SetExtendedStyle(LVS_EX_FULLROWSELECT | extendedStyle);
    CRect client;
    GetClientRect(&client);
    const int width = client.Width() - GetSystemMetrics(SM_CXVSCROLL) - 2;
    int at = 0;
    for (const Column& column : columns)
        InsertColumn(at++, text::InUsersCharacters(column.title.Str()), LVCFMT_LEFT, width * column.percent / 100);
}

void CRowList::TakeForSecurities(CWnd& dialog, int id) {
    Take(dialog, id, {{"代码", 45}, {"名称", 55}});
}

void CRowList::Show(Rows rows) {
    SetItemState(-1, 0, LVIS_SELECTED | LVIS_FOCUSED);
    m_rows = std::move(rows);
    const int count = static_cast<int>(m_rows.size());
    if (GetStyle() & LVS_OWNERDATA) {
        SetItemCountEx(count);
        Invalidate();
        return;
    }
    DeleteAllItems();
    for (int row = 0; row < count; ++row) {
        InsertItem(row, m_rows[row].front(), row);
        for (size_t column = 1; column < m_rows[row].size(); ++column)
            SetItemText(row, static_cast<int>(column), m_rows[row][column]);
    }
}

void CRowList::Show(const tools::Securities& securities) {
    Rows rows;
    for (const common::CodeProperty& security : securities)
        rows.push_back({security.code.toString(), security.name});
    Show(std::move(rows));
}

void CRowList::ShowAgain(Rows rows, const std::function<int(int)>& newRow) {
    const std::vector<int> selected = SelectedRows();
    const int focused = GetNextItem(-1, LVNI_FOCUSED), top = GetTopIndex();
    Show(std::move(rows));
    const auto restore = [&](int oldRow, UINT state) {
        if (const int row = oldRow < 0 ? -1 : newRow(oldRow); row >= 0)  // -1 would mean all rows
            SetItemState(row, state, state);
    };
    for (const int row : selected)
        restore(row, LVIS_SELECTED);
    restore(focused, LVIS_FOCUSED);
    if (const int row = top > 0 ? newRow(top) : -1; row >= 0) {
        EnsureVisible(GetItemCount() - 1, FALSE);
        EnsureVisible(row, FALSE);  // from below: it is the topmost now
    }
}

std::vector<int> CRowList::SelectedRows() const {
    std::vector<int> rows;
    for (int row = SelectedRow(); row >= 0; row = GetNextItem(row, LVNI_SELECTED))
        rows.push_back(row);
    return rows;
}

void CRowList::Select(int row) {
    row = std::min<int>(row, GetItemCount() - 1);
    if (row < 0)
        return;
    SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    EnsureVisible(row, FALSE);
}

void CRowList::OnGetDispInfo(NMHDR* header, LRESULT* result) {
    LVITEM& cell = reinterpret_cast<NMLVDISPINFO*>(header)->item;
    *result = 0;
    const size_t row = cell.iItem, column = cell.iSubItem;
    if ((cell.mask & LVIF_TEXT) && row < m_rows.size() && column < m_rows[row].size())
        text::Copy(cell.pszText, cell.cchTextMax, m_rows[row][column].Str());
}
