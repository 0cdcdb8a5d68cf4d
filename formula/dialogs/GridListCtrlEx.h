#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "formula/dialogs/NumEdit.h"

// How the cells of a column are edited.
struct CGridColumnTrait {
    bool editable = false;
    int maxBytes = 0;  // 0: any
    std::optional<NumberRange> numbers;
};

// A report list with a focus cell that is edited in place.
class CGridListCtrlEx : public CListCtrl {
public:
    CGridListCtrlEx();
    ~CGridListCtrlEx() override;

    void AddColumn(const CString& title, int width, const CGridColumnTrait& trait = {});
    void EditCell(int row, int column);
    void EndEdit(bool keep);
    CString GetSelectionText() const;  // a line for each row, a tab between two cells
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    class CCellEdit;

    int GetFocusRow() const { return GetNextItem(-1, LVNI_FOCUSED); }
    int GetColumnCount() const { return static_cast<int>(m_traits.size()); }
    void SetFocusCell(int row, int column);
    void EditNeighbour(int step);
    void CopySelection();
    void MoveSelectedRows(int before);

    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point) { OnLButtonDown(flags, point); }
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnBeginDrag(NMHDR*, LRESULT*);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnChar(UINT c, UINT repeat, UINT flags);
    void OnCustomDraw(NMHDR* notice, LRESULT* result);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::vector<CGridColumnTrait> m_traits;
    std::unique_ptr<CCellEdit> m_edit;  // hidden between two edits
    int m_column = 0;
    int m_editedRow = -1;
    bool m_dragging = false;
    CString m_search;
    DWORD m_typedAt = 0;
};
