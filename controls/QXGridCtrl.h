#pragma once

#include "controls/GridCtrl.h"

struct RefreshDispTextProp {
    COLORREF backColor = CLR_DEFAULT;  // the cell's
    COLORREF textColor = CLR_DEFAULT;
    CFont* font = nullptr;
};

// The grid for quotes: cells are set from numbers, coloured by rise and fall, and repainted at once.
class WIDGETRA_API CQXGridCtrl : public CGridCtrl {
    DECLARE_DYNAMIC(CQXGridCtrl)

public:
    // UpdateCellText's flags; the high word holds those of the number's format. It answers -1 failed, -2 unchanged,
    // 0 changed, 1 and repainted, 2 and repainted with the given look.
    static constexpr int c_repaint = 0x1, c_withLook = 0x2, c_difference = 0x8;
    static constexpr int c_checkCell = 0x20000, c_comboCell = 0x40000, c_dateCell = 0x80000, c_numericCell = 0x100000,
                         c_urlCell = 0x200000;

    static const CRuntimeClass* GetThisClass() { return RUNTIME_CLASS(CQXGridCtrl); }
    explicit CQXGridCtrl(int rows = 0, int cols = 0, int fixedRows = 0, int fixedCols = 0);

    void BeginUpdateData() { SetRedraw(FALSE); }
    void EndUpdateData() { SetRedraw(TRUE, TRUE); }
    virtual int UpdateCellText(int row, int col, LONG value, LONG reference, LONG divisor, short decimals, int flags,
                               RefreshDispTextProp* look = nullptr) {
        return UpdateNumber(row, col, value, reference, divisor, decimals, flags, look);
    }
    virtual int UpdateCellText(int row, int col, ULONG value, LONG reference, LONG divisor, short decimals, int flags,
                               RefreshDispTextProp* look = nullptr) {
        return UpdateNumber(row, col, value, reference, divisor, decimals, flags, look);
    }
    virtual int UpdateCellText(int row, int col, float value, LONG reference, LONG divisor, short decimals, int flags,
                               RefreshDispTextProp* look = nullptr) {
        return UpdateNumber(row, col, value, reference, divisor, decimals, flags, look);
    }
    virtual int UpdateCellText(int row, int col, const CString& text, int flags, RefreshDispTextProp* look = nullptr);
    virtual BOOL RedrawUpdateCell(int row, int col, COLORREF backColor, COLORREF textColor, CFont* font,
                                  CDC* dc = nullptr);
    virtual BOOL RedrawUpdateCell(int row, int col, RefreshDispTextProp* look, CDC* dc = nullptr) {
        return look && RedrawUpdateCell(row, col, look->backColor, look->textColor, look->font, dc);
    }

    BOOL SetItemText(int row, int col, const char* text) override;
    virtual DWORD GetCellState(int row, int col) { return GetItemState(row, col); }
    virtual DWORD GetCellState(const CCellID& cell) { return GetItemState(cell.row, cell.col); }
    virtual CString GetMenuName(int, int) { return "选项"; }
    virtual BOOL CancelSort() { return SetSortColumn(-1), TRUE; }
    CGridCellBase* CreateCell(int row, int col, int flags = 0) override;
    BOOL DeleteColumn(int col) override;
    using CGridCtrl::InsertColumn;
    virtual int InsertColumn(int source, int col, BOOL refresh);  // a copy

    virtual void SetNonFixedFont(const LOGFONT* font) { GetDefaultCell(FALSE, FALSE)->SetFont(font); }
    virtual void SetFixedColFont(const LOGFONT* font) { GetDefaultCell(FALSE, TRUE)->SetFont(font); }
    virtual void SetFixedColBkColor(COLORREF color) { GetDefaultCell(FALSE, TRUE)->SetBackClr(color); }
    virtual void SetFixedColTextColor(COLORREF color) { GetDefaultCell(FALSE, TRUE)->SetTextClr(color); }
    virtual void SetFixedRowFont(const LOGFONT* font) { GetDefaultCell(TRUE, FALSE)->SetFont(font); }
    virtual void SetFixedRowBkColor(COLORREF color) { GetDefaultCell(TRUE, FALSE)->SetBackClr(color); }
    virtual void SetFixedRowTextColor(COLORREF color) { GetDefaultCell(TRUE, FALSE)->SetTextClr(color); }
    virtual void SetFixedRowColFont(const LOGFONT* font) { GetDefaultCell(TRUE, TRUE)->SetFont(font); }
    virtual void SetFixedRowColBkColor(COLORREF color) { GetDefaultCell(TRUE, TRUE)->SetBackClr(color); }
    virtual void SetFixedRowColTextColor(COLORREF color) { GetDefaultCell(TRUE, TRUE)->SetTextClr(color); }

protected:
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    int UpdateNumber(int row, int col, double value, LONG reference, LONG divisor, short decimals, int flags,
                     RefreshDispTextProp* look);
    int RepaintUpdated(int row, int col, int flags, RefreshDispTextProp* look);
};
