#pragma once

#include "platform/mfc/Wnd.h"

// While it is on, a code or a name that another program copies opens that security.
class CClipboardMonitor : public CWnd {
public:
    ~CClipboardMonitor() override { DestroyWindow(); }

    bool IsOn() const { return m_hWnd != nullptr; }
    void Toggle();  // is kept for the next start
    void Resume();  // as the user left it

private:
    void Start();
    afx_msg LRESULT OnClipboardUpdate(WPARAM, LPARAM);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()
};
