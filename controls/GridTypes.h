#pragma once

#include <utility>

#include "platform/mfc/Wnd.h"

struct CCellID {
    int row = -1;
    int col = -1;

    constexpr CCellID() = default;
    constexpr CCellID(int row, int col) : row(row), col(col) {}
    bool operator==(const CCellID&) const = default;
};

struct CCellRange {
    int minRow = -1, minCol = -1, maxRow = -1, maxCol = -1;

    bool InRange(int row, int col) const { return row >= minRow && row <= maxRow && col >= minCol && col <= maxCol; }
    CCellID GetTopLeft() const { return {minRow, minCol}; }
    bool operator==(const CCellRange&) const = default;
};

// The state word of a cell.
constexpr UINT GVIS_FOCUSED = 0x1, GVIS_SELECTED = 0x2, GVIS_DROPHILITED = 0x4, GVIS_READONLY = 0x8, GVIS_FIXED = 0x10,
               GVIS_FIXEDROW = 0x20, GVIS_FIXEDCOL = 0x40, GVIS_MODIFIED = 0x80, GVIS_SORTNUMERIC = 0x800,
               GVIS_COMPARECOLOR = 0x1000, GVIS_CHECKED = 0x4000;
// Which members of an item count.
constexpr UINT GVIF_TEXT = 0x1, GVIF_IMAGE = 0x2, GVIF_PARAM = 0x4, GVIF_STATE = 0x8, GVIF_BKCLR = 0x10,
               GVIF_FGCLR = 0x20, GVIF_FORMAT = 0x40, GVIF_FONT = 0x80, GVIF_MARGIN = 0x100;
constexpr int GVL_NONE = 0, GVL_HORZ = 1, GVL_VERT = 2, GVL_BOTH = 3;       // grid lines
constexpr int GVS_DEFAULT = 0, GVS_HEADER = 1, GVS_DATA = 2, GVS_BOTH = 3;  // the rows that auto-sizing measures
// GetNextItem: a direction, with the five lowest state bits or GVNI_MODIFIED.
constexpr int GVNI_MODIFIED = 0x20, GVNI_ABOVE = 0x100, GVNI_BELOW = 0x200, GVNI_TOLEFT = 0x400, GVNI_TORIGHT = 0x800,
              GVNI_AREA = 0xA00, GVNI_ALL = 0xE00;
// To the owner by WM_NOTIFY, beside NM_CLICK, NM_DBLCLK and NM_RCLICK. A negative answer refuses an edit.
constexpr UINT GVN_SELCHANGING = -100u, GVN_SELCHANGED = -101u, GVN_BEGINLABELEDIT = -105u, GVN_ENDLABELEDIT = -106u,
               GVN_BEGINDRAG = -109u, GVN_ODCACHEHINT = -113u, GVN_GETDISPINFO = -150u;

struct _GV_ITEM {
    int row = 0, col = 0;
    UINT mask = 0;
    UINT state = 0;
    UINT format = 0;
    int image = -1;
    COLORREF backColor = CLR_DEFAULT, textColor = CLR_DEFAULT;
    LPARAM param = 0;
    LOGFONT font{};
    UINT margin = 0;
    CString text;
};

class CGridCellBase;

struct tagGV_DISPINFO {
    NMHDR hdr;
    _GV_ITEM item;
    // The owner of a virtual grid may name a cell of its own: this one then is of that kind, with its options or time.
    const CGridCellBase* kind = nullptr;
};

struct GV_NOTIFYINFO {
    NMHDR hdr;
    int row, col;
};

struct GV_CACHEINFO {
    NMHDR hdr;
    CCellRange range;
};
