#pragma once

#include <memory>
#include <vector>

#include "formula/dialogs/FormulaDialog.h"
#include "formula/dialogs/SpinEditWnd.h"
#include "formula/model/FormulaStore.h"
#include "platform/user/WheelSteps.h"

// The parameter tip of a library formula with a spin edit for every "Param#n". A new value is in force at once: it is
// kept, and the charts are told.
class CParamEditWnd : public CWnd {
public:
    explicit CParamEditWnd(CFormulaStore& store) : m_store(store) {}

    // Where the dialog's item `place` is, also in the tab order.
    void CreateIn(CWnd* dialog, int place, UINT id);
    void SetData(std::shared_ptr<CIndexFormula> formula);
    void RestoreDefaults();
    void ShowValues();  // another window may have changed them
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    struct Piece {
        CPoint place;
        CString text;
    };

    void AddSpinEdit(int index);
    void LayoutLine(CDC& dc, CString line, std::vector<CSpinEditWnd*>& unplaced);
    void PlaceCaption(CDC& dc, const CString& text);
    void PlaceText(CDC& dc, CString text);
    void PlaceSpinEdit(CSpinEditWnd& spin);
    void NewRow() { m_pen = {1, m_pen.y + m_rowHeight}; }
    void ScrollTo(int row);

    void OnPaint();
    void OnVScroll(UINT request, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnLButtonDown(UINT, CPoint) { SetFocus(); }
    void OnRButtonDown(UINT, CPoint) { SetFocus(); }
    const CIndexParam* ParamAt(size_t place) const;  // null: it has fewer by now
    LRESULT OnValueChanged(WPARAM name, LPARAM param);
    LRESULT OnEntered(WPARAM, LPARAM field);

    CFormulaStore& m_store;
    std::shared_ptr<CIndexFormula> m_formula;
    CFont* m_font = nullptr;  // the dialog's
    std::vector<std::unique_ptr<CSpinEditWnd>> m_spins;
    std::vector<Piece> m_pieces;
    CPoint m_pen;  // where the next piece goes
    int m_width = 0;
    int m_spinWidth = 0;
    int m_rowHeight = 1;
    int m_firstRow = 0;
    int m_pageRows = 1;
    CWheelSteps m_wheel;
};

// Adjusts the parameters of one formula.
class CIndexParamModifyDlg : public CFormulaDialog {
public:
    CIndexParamModifyDlg(CFormulaStore& store, CIndexFormula& formula, CWnd* parent);

private:
    BOOL OnInitDialog() override;
    void OnEnable(BOOL) { m_params.ShowValues(); }
    void OnRestore();
    DECLARE_MESSAGE_MAP()

    std::shared_ptr<CIndexFormula> m_formula;
    CParamEditWnd m_params;
};
