#pragma once

#include <memory>

#include "marketdata/CodeProperty.h"

class CHisTrendWindow;
class CTechKLineMgr;

// The minutes of an earlier day, in a window beside its day bar. The window is made when it is first needed.
class CDialogHisTrend {
public:
    explicit CDialogHisTrend(CTechKLineMgr* owner);
    ~CDialogHisTrend();

    bool ShowDate(const common::CodeProperty& code, int date);  // YYYYMMDD: of the bar under the owner's cursor
    void Hide();

private:
    void Step(bool forward);

    CTechKLineMgr* m_pOwner;
    std::unique_ptr<CHisTrendWindow> m_window;
    uint64_t m_barTime = 0;
};
