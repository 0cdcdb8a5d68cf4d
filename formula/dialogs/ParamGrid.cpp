/*
 * Fills an editable table with a formula's parameters and reads them back. Fill sets the row
 * height and the icons and adds the columns before it inserts rows. ReadParams goes through the
 * cells in the same column order, so both depend on c_numberColumns. The number in column 0 is a
 * label: it is written again after rows move, and is not read back.
 */
#include "formula/dialogs/ParamGrid.h"

#include <algorithm>
#include <cmath>

#include "formula/dialogs/Texts.h"
#include "formula/grid/GridColumnTraitEdit.h"
#include "helpers/text/StringTableRef.h"

namespace {

constexpr int c_nameBytes = 16, c_leastRows = 16;
constexpr int c_nameColumn = 1, c_firstNumberColumn = 2;
// The order of the number columns, for Fill as well as ReadParams; the titles that AddColumns
// takes must follow the same order.
constexpr double CIndexParam::*c_numberColumns[] = {&CIndexParam::min, &CIndexParam::max, &CIndexParam::defaultValue,
                                                    &CIndexParam::step};
constexpr NumberRange c_range{-100000000.0, 100000000.0};

// With the two decimals that the library keeps.
double NumberOf(const CString& text) {
    // Where ReadNumber finds no number the value is 0. A text of 1.239 gives 1.24, as 123.9 rounds
    // to 124.
    return std::round(ReadNumber(text).value_or(0) * 100) / 100;
}

}  // namespace

void CParamGrid::AddColumn(const CString& title, int width, std::unique_ptr<CGridColumnTrait> trait) {
    // Sorting would change the order of the rows, and a parameter's place counts.
    trait->GetColumnState().sortable = false;
    const int col = ColumnTraitCount();
    InsertColumnWithTrait(col, title, LVCFMT_LEFT, width, col, std::move(trait));
}

void CParamGrid::AddColumns() {
    AddColumn("No", 45, std::make_unique<CGridColumnTraitText>());
    auto name = std::make_unique<CGridColumnTraitEdit>();
    name->SetMaxLength(c_nameBytes);
    AddColumn(QuoteText(c_parameterNameText), 65, std::move(name));
    for (int i = 0; i < 4; ++i) {
        auto number = std::make_unique<CGridColumnTraitEdit>();
        number->SetNumeric(true, c_range.min, c_range.max, c_range.decimals);
        AddColumn(QuoteText(c_firstNumberText + i), i < 3 ? 63 : 51, std::move(number));
    }
}

void CParamGrid::Fill(const CIndexParams& params) {
    SetRowHeightFactor(1.5);
    SetImageList(&m_icons, LVSIL_SMALL);
    AddColumns();
    // At least 16 rows, so that a short list leaves room to type: 3 parameters leave 13 blank
    // rows, 20 leave none.
    for (int row = 0; row < std::max(c_leastRows, params.GetCount()); ++row) {
        InsertItem(row, "", 0);
        const CIndexParam* param = params.GetAt(row);
        if (!param)
            continue;
        SetItemText(row, c_nameColumn, param->name);
        int column = c_firstNumberColumn;
        for (const auto number : c_numberColumns)
            SetItemText(row, column++, c_range.Format(param->*number));
    }
    NumberRows();
}

void CParamGrid::NumberRows() {
    for (int row = 0; row < GetItemCount(); ++row)
        SetItemText(row, 0, std::to_string(row + 1).c_str());
}

// A parameter's number is its place, which the parameter tip refers to.
bool CParamGrid::MoveSelectedRowsTo(int dropRow) {
    const bool moved = CGridListCtrlEx::MoveSelectedRowsTo(dropRow);
    NumberRows();
    return moved;
}

std::vector<CIndexParam> CParamGrid::ReadParams() {
    // A cell still being edited must hand over its text before the cells are read.
    CommitCellEdit();
    std::vector<CIndexParam> params;
    for (int row = 0; row < GetItemCount(); ++row) {
        CIndexParam param{Capitals(GetItemText(row, c_nameColumn))};
        int column = c_firstNumberColumn;
        for (const auto number : c_numberColumns)
            param.*number = NumberOf(GetItemText(row, column++));
        // Rows without a name drop out and the places close up: names in rows 1 and 3 become the
        // first and second parameter.
        if (!param.name.IsEmpty())
            params.push_back(param);
    }
    return params;
}
