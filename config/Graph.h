/*
 * Hands out the highlight settings of quote reports and their double-click layout, without any
 * setters.
 */
#pragma once

#include "platform/text/CString.h"

class IQxGraph {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetQuoteReportHighlight(int* times, int* span) = 0;
    virtual void GetQuoteReportDblClickLayout(CString* out) = 0;

protected:
    ~IQxGraph() = default;
};
