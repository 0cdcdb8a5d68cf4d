#pragma once

#include <functional>
#include <vector>

#include "platform/mfc/CommonControls.h"
#include "tools/core/Services.h"

// A list of texts in a dialog. With LVS_OWNERDATA it takes thousands of rows at once, but has no check boxes.
class CRowList : public CListCtrl {
public:
    struct Column {
        CString title;
        int percent;  // of the width
    };
    using Rows = std::vector<std::vector<CString>>;

    void Take(CWnd& dialog, int id, const std::vector<Column>& columns, DWORD extendedStyle = 0);
    void TakeForSecurities(CWnd& dialog, int id);

    void Show(Rows rows);  // nothing is selected afterwards
    void Show(const tools::Securities& securities);
    // After a change: what was selected stays so wherever it stands now, and so does what one has scrolled to. `newRow`
    // tells where an old row is now; -1: gone.
    void ShowAgain(Rows rows, const std::function<int(int)>& newRow);

    std::vector<int> SelectedRows() const;
    int SelectedRow() const { return GetNextItem(-1, LVNI_SELECTED); }  // -1: none
    void Select(int row);  // adds to the selection; a row beyond the end means the last

private:
    afx_msg void OnGetDispInfo(NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

    Rows m_rows;
};

// Takes the rows, given in ascending order, out of what the list stands for.
template <class Element>
void EraseRows(std::vector<Element>& elements, const std::vector<int>& rows) {
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        elements.erase(elements.begin() + *row);
}
