#pragma once

#include "controls/QXGridCtrl.h"

// The quote grid as a table of securities: column filter, marks, a total row, rows and columns moved by their headers.
class WIDGETRA_API CQXGridTable : public CQXGridCtrl {
    DECLARE_DYNAMIC(CQXGridTable)

public:
    static const CRuntimeClass* GetThisClass() { return RUNTIME_CLASS(CQXGridTable); }
    explicit CQXGridTable(int rows = 0, int cols = 0, int fixedRows = 0, int fixedCols = 0);

    // Types: 0 "<", 1 "=" with ? and *, 2 ">"; negative: none. Answers the number of rows hidden.
    int FilterCol(int col, int firstType, const CString& firstText, int secondType, const CString& secondText,
                  int either);
    static BOOL IsStringMatch(const CString& text, const CString& pattern);
    void SetFilterMode(int mode) { m_filterMode = mode; }
    int GetFilterMode() const { return m_filterMode; }
    void SetTotalMode(int mode);
    int GetTotalMode() const { return m_totalMode; }
    void SetLineDragMode(int mode) { m_lineDragMode = mode; }  // also needs EnableDragAndDrop
    int GetLineDragMode() const { return m_lineDragMode; }

    virtual BOOL HideRow(int row, BOOL refresh = TRUE);
    virtual BOOL ShowRow(int row, BOOL refresh = TRUE);
    virtual BOOL HideCol(int col, BOOL refresh = TRUE) { return Refreshed(SetColumnWidth(col, 0), refresh); }
    virtual BOOL ShowCol(int col, BOOL refresh = TRUE) {
        return Refreshed(SetColumnWidth(col, 1) && AutoSizeColumn(col), refresh);
    }
    virtual BOOL MoveRowTo(int from, int to);  // before `to`; -1: behind the last
    virtual BOOL MoveColTo(int from, int to);
    virtual CString CalcTotalData(int col) { return col > 0 ? "#Total" : "统计:"; }
    virtual void ResetTotalData(int col = -1);
    virtual void SetCellCheckBox(int row, int col);
    virtual void SetColCheckBox(int col);
    BOOL AddColumnState(int col, UINT bits) { return ChangeColumnState(col, 0, bits); }
    BOOL DelColumnState(int col, UINT bits) { return ChangeColumnState(col, bits, 0); }
    BOOL SetColumnBKColor(int col, COLORREF color);
    BOOL SetColumnFgColor(int col, COLORREF color);

    void GetClientRect(RECT* rect) const override;
    BOOL SetRowCount(int rows) override { return WithTotals(CQXGridCtrl::SetRowCount(rows)); }
    BOOL SetColumnCount(int cols) override { return WithTotals(CQXGridCtrl::SetColumnCount(cols)); }
    int InsertColumn(const char* heading, UINT format = DT_CENTER | DT_VCENTER | DT_SINGLELINE, int col = -1) override {
        return WithTotals(CGridCtrl::InsertColumn(heading, format, col));
    }
    int InsertColumn(int source, int col, BOOL refresh) override {
        return WithTotals(CQXGridCtrl::InsertColumn(source, col, refresh));
    }
    BOOL DeleteColumn(int col) override { return WithTotals(CQXGridCtrl::DeleteColumn(col)); }
    CString GetMenuName(int, int) override { return "设置过滤信息"; }

    virtual void OnColFilter();
    virtual void OnCancelColFilter() { FilterCol(-1, -1, "", -1, "", 0); }
    virtual void OnMarkCodeByString() { Mark(20); }
    virtual void OnMarkCodeByIcon(UINT id) { Mark(static_cast<int>(id - c_firstMarkId)); }
    virtual void OnCancelMarkCode() { Mark(-1); }

protected:
    static constexpr UINT c_filterId = 4804, c_unfilterId = 4805, c_markId = 4806, c_unmarkId = 4807,
                          c_firstMarkId = 4808, c_lastMarkId = 4818;

    void OnDraw(CDC* dc) override;
    void OnFixedRowClick(CCellID cell) override;
    bool MoveLineByKey(Axis axis, int step) override;
    BOOL OnPrepareDragging(UINT keys, CPoint point);
    int CalcDraggingPoint(int previous, CPoint point, int phase);  // phase: -1 first, 0 going on, 1 last
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnRButtonDown(UINT keys, CPoint point);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnSysKeyDown(UINT key, UINT repeat, UINT flags);
    DECLARE_MESSAGE_MAP()

private:
    BOOL Refreshed(BOOL result, BOOL refresh);
    int WithTotals(int result) { return ResetTotalData(-1), result; }
    BOOL ChangeColumnState(int col, UINT remove, UINT add);
    void Mark(int image);
    void ShowFilterMenu(int col, CPoint point);
    bool ShowFilterMenuByKey();

    int m_filterMode = 1, m_totalMode = 1, m_lineDragMode = 1;
    int m_menuColumn = -1;
    int m_totalHeight = GetDefCellHeight();
    std::vector<CString> m_totals;
};
