#pragma once

#include <vector>

#include "formula/dialogs/FormulaDialog.h"
#include "formula/grid/GridListCtrlEx.h"
#include "formula/model/IndexFormula.h"

// The editor's table of a formula's parameters, one to a numbered row.
class CParamGrid : public CGridListCtrlEx {
public:
    void Fill(const CIndexParams& params);
    std::vector<CIndexParam> ReadParams();  // of the rows that have a name; unchecked and without values
    bool MoveSelectedRowsTo(int dropRow) override;

private:
    void AddColumn(const CString& title, int width, std::unique_ptr<CGridColumnTrait> trait);
    void AddColumns();
    void NumberRows();

    CFormulaIcons m_icons;
};
