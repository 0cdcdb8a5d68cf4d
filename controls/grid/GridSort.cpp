// Sorting, and the grid as a text file.
#include <algorithm>
#include <cstdlib>

#include "controls/GridCtrl.h"
#include "controls/grid/Numbers.h"
#include "platform/mfc/App.h"
#include "platform/system/Files.h"

// SortItems points this at its grid just before sorting, because a compare function receives two
// cells and a parameter but no grid.
CGridCtrl* CGridCtrl::m_This = nullptr;

static const char* TextOfCell(LPARAM cell) {
    return reinterpret_cast<const CGridCellBase*>(cell)->GetText();
}

// Short ones first.
static std::string OrderOfText(std::string text) {
    constexpr size_t c_paddedLength = 20;
    // Leading zeros up to 20 characters let a plain comparison put shorter text first: "9A" gets
    // 18 zeros and "10A" gets 17, so "9A" comes before "10A". The inner min keeps the unsigned
    // subtraction from wrapping for longer text, and empty text stays empty and so sorts first.
    return text.empty() ? text : text.insert(0, c_paddedLength - min(text.size(), c_paddedLength), '0');
}

// Whatever is no number, such as the dash for no value, goes before all numbers: one among them would part them.
int CGridCtrl::pfnCellTextCompare(LPARAM cell1, LPARAM cell2, LPARAM) {
    if (!cell1 || !cell2)
        return 0;
    const char *a = TextOfCell(cell1), *b = TextOfCell(cell2);
    const std::optional<double> first = WholeNumber(a), second = WholeNumber(b);
    if (first && second)
        return (*first > *second) - (*first < *second);
    if (first || second)
        return first ? 1 : -1;
    return OrderOfText(a).compare(OrderOfText(b));
}

int CGridCtrl::pfnCellNumericCompare(LPARAM cell1, LPARAM cell2, LPARAM) {
    if (!cell1 || !cell2)
        return 0;
    const auto value = [](const char* text) {
        // Text that is no whole number counts by its leading digits, so "12abc" is 12 and a dash
        // is 0. Unlike in pfnCellTextCompare, it sorts in among the numbers.
        return WholeNumber(text).value_or(static_cast<double>(std::atoll(text)));
    };
    const double a = value(TextOfCell(cell1)), b = value(TextOfCell(cell2));
    return (a > b) - (a < b);
}

void CGridCtrl::SetSortColumn(int col) {
    if (col == m_sortColumn)
        return;
    InvalidateCellRect(0, std::exchange(m_sortColumn, col));
    InvalidateCellRect(0, col);
}

BOOL CGridCtrl::SortItems(Compare compare, int col, BOOL ascending, LPARAM param) {
    ForgetPositions();
    SetSortColumn(col);
    m_isAscending = ascending;
    return SortItems(compare ? compare : pfnCellTextCompare, col, ascending, param, m_fixed[Rows], -1);
}

BOOL CGridCtrl::SortItems(Compare compare, int col, BOOL ascending, LPARAM param, int low, int high) {
    if (high == -1)
        high = GetRowCount() - 1;
    if (low >= high || !IsValid(low, col) || !IsValid(high, col))
        return FALSE;
    // Without a comparison for data rows a virtual grid keeps its order, which counts as success.
    if (m_isVirtual && !m_virtualCompare)
        return TRUE;
    m_This = this;
    const auto cell = [stored = m_order[col]](const Row& row) {
        return reinterpret_cast<LPARAM>(row.cells[stored].get());
    };
    const auto goesBefore = [&](const Row& a, const Row& b) {
        return m_isVirtual ? m_virtualCompare(a.dataRow, b.dataRow) : compare(cell(a), cell(b), param) < 0;
    };
    // Descending order swaps the arguments instead of negating the result: equal rows then go
    // before each other in neither direction, as std::stable_sort requires, and keep their present
    // order. The + 1 is there because high is inclusive.
    std::stable_sort(m_rows.begin() + low, m_rows.begin() + high + 1,
                     [&](const Row& a, const Row& b) { return ascending ? goesBefore(a, b) : goesBefore(b, a); });
    GetTopleftNonFixedCell(TRUE);
    return TRUE;
}

BOOL CGridCtrl::Save(const char* file, char separator) {
    std::string content;
    for (int row = 0; row < GetRowCount(); ++row) {
        // Fields are written without quoting, so the separator must be a character that no cell
        // text contains. With a comma, two rows of two cells become "a,b\r\nc,d\r\n".
        for (int col = 0; col < GetColumnCount(); ++col)
            content += GetItemText(row, col).Str() + (col + 1 < GetColumnCount() ? std::string(1, separator) : "\r\n");
    }
    if (files::Write(file, content))
        return TRUE;
    AfxMessageBox("Unable to save grid list");
    return FALSE;
}

BOOL CGridCtrl::Load(const char* file, char separator) {
    if (m_isVirtual)
        return FALSE;
    std::string content;
    // The file is read before anything is deleted, so a failed read leaves the grid as it was.
    if (!files::Read(file, content)) {
        AfxMessageBox("Unable to load grid data");
        return FALSE;
    }
    DeleteAllItems();
    std::vector<std::string> lines = text::Split(content, "\n");
    // Save ends the last row with a line break too, and the empty piece behind it would otherwise
    // become a row.
    if (lines.back().empty())
        lines.pop_back();
    const bool mayRedraw = std::exchange(m_mayRedraw, false);
    for (std::string& line : lines) {
        if (line.ends_with('\r'))
            line.pop_back();
        const std::vector<std::string> fields = text::Split(line, std::string(1, separator));
        // The first line supplies the columns, one for each field; each later line adds a row of
        // its own.
        const int row = &line == &lines.front() ? 0 : InsertRow(fields[0].c_str());
        for (int col = 0; col < std::ssize(fields); ++col)
            row == 0 ? InsertColumn(fields[col].c_str()) : SetItemText(row, col, fields[col].c_str());
    }
    SetRedraw(mayRedraw);
    AutoSize();
    return TRUE;
}
