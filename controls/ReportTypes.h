#pragma once

#include <vector>

#include "controls/Widgetra.h"
#include "platform/text/CString.h"
#include "platform/user/User.h"

class CDataGrid;
class CDataGridRow;
class CVadevOvavur;

// The report file holds these codes as numbers. "Keep" leaves the matter to the column, and from there to the report.
enum eAlignStyle : int { ALIGN_KEEP, ALIGN_LEFT, ALIGN_CENTER, ALIGN_RIGHT };
enum eTextMode : int { TEXT_MODE_KEEP, TEXT_MODE_SINGLE_LINE, TEXT_MODE_WRAPPED };
enum eSortState : int { SORT_STATE_ASCENDING, SORT_STATE_DESCENDING, SORT_STATE_NONE };
enum eGridLineMode : int { GRID_LINES_BOTH, GRID_LINES_HORIZONTAL, GRID_LINES_VERTICAL, GRID_LINES_NONE };
enum eColumnLayout : int { COLUMN_FIXED, COLUMN_PROPORTIONAL };
enum eSubFormType : int { SUBFORM_DATA_GRID, SUBFORM_BAR_CHART, SUBFORM_CURVE_CHART, SUBFORM_COMPLEX_CURVE_CHART };

constexpr int c_mainGrid = -1;  // in place of a sub-form's index

struct REPORT_GLOBALINFO {
    int bHeaderVisible = TRUE;
    COLORREF clrReportBg = RGB(255, 255, 255);
    COLORREF clrHeaderBgLight = RGB(255, 255, 255);
    COLORREF clrHeaderBgNormal = RGB(240, 240, 240);
    COLORREF clrHeaderBgDark = RGB(127, 127, 127);
    COLORREF clrHeaderFont = RGB(0, 0, 0);
    COLORREF clrCellFont = RGB(0, 0, 0);
    COLORREF clrCellBg = RGB(255, 255, 255);
    COLORREF clrCellBgEx = RGB(235, 241, 250);  // odd rows
    COLORREF clrGridLine = RGB(195, 195, 195);
    COLORREF clrSubFormTitleFont = RGB(45, 93, 205);
    COLORREF clrSubFormTitleLine = RGB(112, 155, 220);
    int nHeaderAlign = ALIGN_LEFT;
    int nCellAlign = ALIGN_LEFT;
    int bEnableDragColumnWidth = TRUE;
    int bEnableZebraStyle = TRUE;
    int nHeaderTextMode = TEXT_MODE_SINGLE_LINE;
    int nCellTextMode = TEXT_MODE_SINGLE_LINE;
    int bEnableSelectRow = TRUE;
    int bAutoClearSelected = TRUE;  // when rows or sub-forms come, go or are sorted
    int bEnableCopy = TRUE;
    int nGridLineMode = GRID_LINES_BOTH;
    int bEnableSort = TRUE;
    int bExpandSelectedRow = TRUE;  // wraps its texts
    int bEnableSelectedFontColor = TRUE;
    int bEnableSelectedBgColor = TRUE;
    COLORREF clrSelectedFontColor = RGB(255, 255, 255);
    COLORREF clrSelectedBgColor = RGB(31, 68, 124);
    int b2ColorMode = FALSE;
    COLORREF clr2ColorModeFront = RGB(0, 0, 0);
    COLORREF clr2COlorModeBg = RGB(255, 255, 255);
};

// Both take column and direction from the grid of `a`.
WIDGETRA_API bool _StringLessThan(CDataGridRow& a, CDataGridRow& b);
WIDGETRA_API bool _NumberLessThan(CDataGridRow& a, CDataGridRow& b);
using RowLessThan = bool (*)(CDataGridRow&, CDataGridRow&);

struct GRID_COLUMN {
    CString strText;
    int bEnableHeaderFontColor = FALSE;
    COLORREF clrHeaderFont = 0;
    int bEnableCellFontColor = FALSE;
    COLORREF clrCellFont = 0;
    int nHeaderAlign = ALIGN_KEEP;
    int nCellAlign = ALIGN_KEEP;
    int nLayoutType = COLUMN_FIXED;
    int nWidth = 100;
    int nScale = 100;  // per cent of what the fixed columns leave
    int nMinWidth = 50;
    RowLessThan pfnLessThan = _StringLessThan;
    eSortState nSortState = SORT_STATE_NONE;
};
using ReportColumns = std::vector<GRID_COLUMN>;

struct SELECTED_INFO {
    int nSubFormIndex = -1;
    int nRowIndex = -1;
    CDataGrid* pDataGrid = nullptr;
    CDataGridRow* pRow = nullptr;
};

// Sent to the parent: wParam is the report's id, lParam points to a SELECTED_INFO.
constexpr UINT WM_ZR_SELCHANGED = WM_USER + 1;  // lParam 0: a click beside all rows. pDataGrid null: the main grid
constexpr UINT WM_ZR_ROWDBLCLK = WM_USER + 2;

constexpr UINT ID_ZR_COPYROW = 1, ID_ZR_COPYCELL = 2;
