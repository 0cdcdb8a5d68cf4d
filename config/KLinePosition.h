#pragma once

#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// The panes of the charts: groups of indicator names, each group with its share of the height.
// Type 1 is the intraday chart, 2 the K-line chart. Read one chart to its end before the other.
class IQXKLinePosition {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetPaneNames(int type, CStringArray* out, BOOL restart) = 0;
    virtual float GetNextPaneRatio(int type) = 0;
    virtual int SetPaneNames(int type, const CStringArray* names, BOOL clear, BOOL save) = 0;
    virtual int AddPaneRatio(int type, float ratio) = 0;
    virtual void SetExchangeName(const char* name) = 0;
    virtual void GetExchangeName(CString* out) = 0;
    virtual void SetMoreKLineName(const char* name) = 0;
    virtual void GetMoreKLineName(CString* out) = 0;
    virtual void SetKLineShape(const char* value) = 0;
    virtual void GetKLineShape(CString* out) = 0;
    virtual void SetExrightType(int type) = 0;  // kept for the logged-in account
    virtual int GetExrightType() = 0;

protected:
    ~IQXKLinePosition() = default;
};
