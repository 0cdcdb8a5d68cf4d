#pragma once

#include <vector>

#include "charts/data/KLineData.h"
#include "charts/drawtools/ToolArea.h"
#include "marketdata/CodeProperty.h"
#include "platform/system/Clock.h"
#include "platform/text/CString.h"

struct DrawToolPane {
    CString name;
    bool hasPrices;
    CToolArea area;
};

// The chart as its drawing tools know it: bars, panes with the scales of their last picture, and a window.
class IDrawToolHost {
public:
    virtual const common::CodeProperty* GetCodeProperty() = 0;
    virtual const CKLineData::Bars& GetBars() = 0;
    virtual short GetPeriodType() = 0;
    virtual CustomPeriod GetCustomPeriod() = 0;
    virtual CTime GetTimeByIndex(int index) = 0;
    virtual int TimeToIndex(const CTime& time) = 0;
    virtual bool LoadBars(int count) = 0;  // true: they are there, or all that there are
    virtual std::vector<DrawToolPane> GetDrawToolPanes() = 0;
    virtual CPoint GetPaletteCorner() = 0;
    virtual HWND GetHWnd() = 0;
    virtual void InvalidateRect(CRect rect) = 0;  // empty: all
    virtual void HideTips() = 0;

protected:
    ~IDrawToolHost() = default;
};
