#pragma once

#include "platform/Types.h"

class CDC;
class CTechKLineMgr;

// The user's drawings on a chart. This first version has none: it takes no input and draws nothing.
class CDrawToolMgr {
public:
    explicit CDrawToolMgr(CTechKLineMgr*) {}

    // 1: taken
    int OnMouseDown(UINT, CPoint) { return 0; }
    int OnDoubleClick(UINT, CPoint) { return 0; }
    int UpdateCursor(CPoint) { return 0; }
    int OnContextMenu(UINT, CPoint, HWND) { return 0; }
    int OnKey(UINT, UINT, UINT) { return 0; }        // while a text is written
    int OnObjectKey(UINT, UINT, UINT) { return 0; }  // for the selected drawing
    void Draw(CDC*) {}
    void ShowPalette() {}
};
