/*
 * Declares a report window and the child view in which its content scrolls. The report owns the
 * columns, a main data grid and a list of sub forms, and its row methods reach each grid through
 * the index `sub`, which defaults to the main grid. Layout results, scroll positions, the header
 * drag, the selection and the row to copy are kept as plain fields shared by all these parts.
 * Selection and copy source are indices and not pointers, so inserting or removing rows or forms
 * ahead of them changes what they refer to.
 */
#pragma once

#include <memory>
#include <vector>

#include "controls/DataGrid.h"
#include "controls/TextRangeCalcer.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Menu.h"
#include "platform/user/WheelSteps.h"

class CBarChart3D;
class CComplexCurveChart;
class CCurveChart;
class CPrintDialog;
class CSubChart;
class TiXmlElement;

// The part of a report that scrolls. It holds the focus and leaves all work to the report.
class WIDGETRA_API CReportView : public CWnd {
    DECLARE_DYNAMIC(CReportView)

public:
    BOOL CreateView(CVadevOvavur* report, const RECT& rect);
    // Invalidates the whole view, so the line at the former x disappears in the same repaint that
    // draws the new one.
    void ShowDragLine(int x) { m_bShowDragLine = TRUE, m_nDragLineX = x, Invalidate(); }
    void HideDragLine() { m_bShowDragLine = FALSE, Invalidate(); }

protected:
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg BOOL OnMouseWheel(UINT keys, short delta, CPoint point);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnRButtonDown(UINT keys, CPoint point);
    afx_msg void OnLButtonDblClk(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    void DrawFrame(HDC dc);

    // Not owned. The report holds this view as a member, so it outlives the view.
    CVadevOvavur* m_pReport = nullptr;
    int m_bShowDragLine = FALSE;
    int m_nDragLineX = 0;
    CWheelSteps m_wheel;
};

// A report: under one header the main grid, and below it further grids and charts. It keeps copies of all that it is
// given; what the getters point to is its own. It can be filled, saved and read without a window.
class WIDGETRA_API CVadevOvavur : public CWnd {
    DECLARE_DYNAMIC(CVadevOvavur)

public:
    CVadevOvavur();
    ~CVadevOvavur() override;
    int CreateControl(WORD id, CWnd* parent, const RECT* rect, int visible = TRUE);

    void InitColumns(const GRID_COLUMN* columns, int count);
    void SetGlobalInfo(const REPORT_GLOBALINFO* info);
    // Hands out a copy: changing it has no effect until it is passed to SetGlobalInfo.
    REPORT_GLOBALINFO GetGlobalInfo() const { return m_globalInfo; }

    // As in CDataGrid. Nothing happens when `sub` is no data grid.
    int GetRowCount(int sub = c_mainGrid);
    CDataGridRow* GetRow(int row, int sub = c_mainGrid);
    void PushRow(const CDataGridRow& row, int sub = c_mainGrid);
    void PushRows(const char** texts, int rowCount, int columnCount, int sub = c_mainGrid);
    void InsertRow(int index, const CDataGridRow& row, int sub = c_mainGrid);
    int RemoveRow(int row, int sub = c_mainGrid, CDataGridRow* out = nullptr);
    int PopRow(int sub = c_mainGrid, CDataGridRow* out = nullptr);
    int ClearRows(int sub = c_mainGrid);

    int GetSubFormCount() const { return static_cast<int>(m_subForms.size()); }
    CSubForm* GetSubForm(int index);
    CSubForm* GetSubForm(const char* title);
    // Appends by inserting one past the last index: with three forms the new one goes in at 3.
    void PushSubForm(const CSubForm& form) { InsertSubForm(GetSubFormCount(), form); }
    void InsertSubForm(int index, const CSubForm& form);
    int RemoveSubForm(int index, CSubForm* out = nullptr);  // `out` takes the title and its colours, not the data
    // With three forms this removes index 2. With none it passes -1, so RemoveSubForm has to
    // accept an index outside the list.
    int PopSubForm(CSubForm* out = nullptr) { return RemoveSubForm(GetSubFormCount() - 1, out); }
    int ClearSubForms();  // how many there were

    int CalcTextHeight(HDC dc, const char* text, RECT* rect, UINT format);

    // --- ReportSelection.cpp ---
    int SelectRow(int row, int sub = c_mainGrid);
    void ClearSelected();
    SELECTED_INFO GetSelectedInfo();
    void AdjustSelectedRow();                 // scrolls to it
    void Sort(int column, eSortState state);  // all grids

    // --- ReportFile.cpp: a failure leaves the old file, or the old report, as it was ---
    int ExportXml(const char* path);
    int ImportXml(const char* path, int keepLayout = FALSE);  // keepLayout: settings and columns stay

    // --- ReportPrint.cpp: asks for the printer unless a dialog that has one is given ---
    BOOL Print(CPrintDialog* dialog = nullptr);

protected:
    friend class CDataGrid;
    friend class CReportView;
    friend class CSubForm;

    // WM_USER is 0x400, so this is 0x500, in the range that Windows leaves to a window class for
    // its own messages.
    static constexpr UINT WM_ZR_RELAYOUT = WM_USER + 0x100;

    void ReLayoutGrid();
    void SetRecalcForEveryGrid();
    void DrawView(HDC dc);
    void Enter2ColorMode();  // they nest
    void Leave2ColorMode();

    void ClearSelectState();
    void ClearSortState();
    void SetRowRecalc(int sub, int row);
    CSubForm* GetPointSubForm(POINT point, int& index);
    // Looks the row up from the stored indices at each call, so no row pointer is kept that a
    // removal could leave dangling. Before a row has been chosen it asks GetRow for row -1.
    CDataGridRow* GetCopyRow() { return GetRow(m_nCopyRow, m_nCopySubForm); }
    void ClipString(const CString& text);
    // These three take points from the view's client area, while the report's own mouse handlers
    // below get points in the report window, where the header lies. The two must not be mixed.
    void OnLButtonDownView(CPoint point);
    void OnRButtonDownView(CPoint point);
    void OnLButtonDbClkView(CPoint point);

    // The export and import helpers are static: they see only the element and the grid or chart
    // handed to them, so anything that depends on the report's settings has to be dealt with by
    // the caller.
    static void ExportDataGrid2Xml(TiXmlElement& element, CDataGrid& grid);
    static void ExportChart2Xml(TiXmlElement& element, CSubChart& chart);
    static void ExportBarChart3D2Xml(TiXmlElement& element, CBarChart3D& chart);
    static void ExportCurveChart2Xml(TiXmlElement& element, CCurveChart& chart);
    static void ExportComplexCurveChart2Xml(TiXmlElement& element, CComplexCurveChart& chart);
    static void ImportDataGridFromXml(const TiXmlElement& element, CDataGrid& grid);
    static void ImportChartFromXml(const TiXmlElement& element, CSubChart& chart);
    static void ImportBarChart3DFromXml(const TiXmlElement& element, CBarChart3D& chart);
    static void ImportCurveChartFromXml(const TiXmlElement& element, CCurveChart& chart);
    static void ImportComplexCurveChartFromXml(const TiXmlElement& element, CComplexCurveChart& chart);

    afx_msg LRESULT OnReLayout(WPARAM, LPARAM);
    afx_msg void OnSize(UINT kind, int width, int height);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg void OnSetFocus(CWnd* before);
    afx_msg void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg BOOL OnMouseWheel(UINT keys, short delta, CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    // Windows sends a double click message in place of the second button-down. Without this
    // forwarding, the second of two quick presses on the header would be lost.
    afx_msg void OnLButtonDblClk(UINT keys, CPoint point) { OnLButtonDown(keys, point); }
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    // Arrives however the capture is lost, including by the report's own ReleaseCapture, so
    // EndDrag has to tolerate a call when the drag is already over.
    afx_msg void OnCaptureChanged(CWnd*) { EndDrag(); }
    afx_msg void OnCopyRow();
    afx_msg void OnCopyCell();
    DECLARE_MESSAGE_MAP()

private:
    // Rejects -1, which the column fields below use for none. The cast keeps the comparison
    // signed; against the unsigned size, -1 would turn into a huge number. With three columns, 0
    // to 2 pass.
    bool IsColumn(int index) const { return index >= 0 && index < static_cast<int>(m_columns.size()); }
    int GetColumnIndexByName(const char* name) const;
    CSubForm* FormAt(int sub);  // the main grid too
    CDataGrid* GetSubGridByIndex(int sub);
    void SubFormsWillChange();

    // --- ReportLayout.cpp ---
    void ReLayoutGridImp();
    CSize MeasureContent(HDC dc, CSize room);
    // The bars depend on each other: a vertical bar takes width from the view, so content that
    // just fitted may now need the horizontal bar, which takes height in turn.
    bool SwitchOneBar(CSize content, bool mayHide);
    void PlaceWindows();
    void ScrollDownTo(int position);
    void DrawContent(HDC dc, CRect visible);

    // --- ReportHeader.cpp ---
    void CalcHeader(HDC dc);
    int HeaderFormat(const GRID_COLUMN& column) const;
    void DrawHeader(HDC dc);
    void DrawHeaderCell(HDC dc, const GRID_COLUMN& column, int left);
    void InvalidateHeader();
    CRect Corner() const;
    int ColumnLeft(int column) const;  // in the window
    void FindHeaderPart(CPoint point);
    void DragTo(int x);
    void EndDrag();

    void Notify(UINT message, SELECTED_INFO* info);
    void ImportLayout(const TiXmlElement& root, const TiXmlElement& columnSet);
    void ImportSubForm(const TiXmlElement& element);
    std::vector<int> PageStarts(int room);
    bool PrintPages(HDC printer);
    void PrintPage(HDC printer, CSize paper, int top, int bottom);

    WORD m_nCtrlID = 0;
    REPORT_GLOBALINFO m_globalInfo;
    ReportColumns m_columns;
    // Kept apart from m_subForms, so GetSubFormCount does not count it.
    CDataGrid m_mainGrid;
    // Held by pointer, so a form keeps its address when others come or go and the vector moves its
    // elements.
    std::vector<std::unique_ptr<CSubForm>> m_subForms;
    ColorSwap m_savedColors;
    // Counts entries not yet left. After two enters and one leave it stands at 1 and the mode
    // still holds, so every enter needs its leave.
    int m_twoColorDepth = 0;

    int m_nHeaderHeight = 0;
    // These have no default here, so the constructor has to set them before a layout reads them.
    int m_cxVScroll, m_cyHScroll;
    int m_bVScrollShown = FALSE, m_bHScrollShown = FALSE;
    int m_nContentWidth = 0, m_nContentHeight = 0;  // never less than the view
    int m_nViewWidth = 0, m_nViewHeight = 0;
    // Content less view gives the furthest position. As content is never less than the view, this
    // cannot be negative: 300 pixels in a view of 500 count as 500 and give 0, while 900 give 400.
    int m_nVScrollPos = 0, m_nHScrollPos = 0;  // in pixels
    CReportView m_view;
    CMenu m_menu;
    CScrollBar m_vScrollBar, m_hScrollBar;

    int m_nEdgeColumn = -1;  // whose right edge is under the pointer
    int m_bDragging = FALSE;
    int m_nDragStartWidth = 0;
    // A request for WM_MOUSELEAVE is used up by one leave, so it has to be made again when the
    // pointer comes back; the flag tells whether one is pending.
    int m_bMouseTracked = FALSE;
    int m_nHotHeaderColumn = -1;

    int m_nSelSubForm = -1, m_nSelRow = -1, m_nSelColumn = -1;
    int m_bScrollToSelection = FALSE;
    int m_nCopySubForm = -1, m_nCopyRow = -1, m_nCopyColumn = -1;
    int m_nPendingLayouts = 0;
    CTextRangeCalcer m_textCalcer;
};
