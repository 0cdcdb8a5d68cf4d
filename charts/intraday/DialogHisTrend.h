#pragma once

#include "marketdata/CodeProperty.h"

class CTechKLineMgr;

// The minutes of an earlier day, in a window beside its day bar. This first version has no window.
class CDialogHisTrend {
public:
    explicit CDialogHisTrend(CTechKLineMgr*) {}

    bool ShowDate(const common::CodeProperty&, int /*date*/) { return false; }  // YYYYMMDD
    void Hide() {}
};
