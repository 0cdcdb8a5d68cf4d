#pragma once

#include "platform/mfc/Wnd.h"

// The hidden window behind UiThread.h. Its messages carry the number of a task, never an address.
class CWndTrading : public CWnd {
public:
    CWndTrading();
    ~CWndTrading() override;

    void StopPosting();  // waiting tasks and timers are dropped, and new ones refused

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
};
