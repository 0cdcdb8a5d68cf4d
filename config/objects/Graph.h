/*
 * Answers the quote report's highlight numbers and its double-click layout name from the config
 * file.
 */
#pragma once

#include "config/Graph.h"
#include "config/core/ConfigObject.h"

class CQxGraphCfg final : public CConfigObject<IQxGraph> {
public:
    using CConfigObject::CConfigObject;

    int GetQuoteReportHighlight(int* times, int* span) override;
    void GetQuoteReportDblClickLayout(CString* out) override;
};
