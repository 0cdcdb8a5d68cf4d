#pragma once

#include "reports/table/MiniQuoteReport.h"

// The small table of a group of the user's: its title button chooses the group.
class CDrawMiniQuoteReportEx : public CDrawMiniQuoteReport {
public:
    void OnTitleBtnClick(int id) override;
};
