#pragma once

#include <optional>

#include "formula/dialogs/NumEdit.h"
#include "formula/grid/GridColumnTraitImage.h"

// Cells that are edited in a line laid over them.
class CGridColumnTraitEdit : public CGridColumnTraitImage {
public:
    void SetMaxLength(int bytes) { m_maxLength = bytes; }
    void SetNumeric(bool numeric, double minimum, double maximum, int decimals);

    CWnd* BeginEdit(CGridListCtrlEx& grid, int row, int col) override;
    virtual CEdit* CreateEditor(CGridListCtrlEx& grid, int row, int col, DWORD style, const CRect& rect);

private:
    int m_maxLength = -1;
    std::optional<NumberRange> m_numbers;
};

// The editor of one cell. It ends the edit itself, tells the grid's owner, and deletes itself with its window.
class CGridEditorText : public CEdit {
public:
    CGridEditorText(CGridListCtrlEx& grid, int row, int col) : m_grid(grid), m_row(row), m_col(col) {}

    void SetNumeric(const std::optional<NumberRange>& numbers) { m_numbers = numbers; }
    virtual void EndEdit(bool commit);
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    void PostNcDestroy() override { delete this; }
    void OnChar(UINT c, UINT repeat, UINT flags);
    void OnKillFocus(CWnd* next);
    void OnChange();

    CGridListCtrlEx& m_grid;
    const int m_row;
    const int m_col;
    std::optional<NumberRange> m_numbers;
    bool m_closing = false;
    bool m_modified = false;
};
