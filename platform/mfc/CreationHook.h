#pragma once

#include "platform/mfc/Wnd.h"

// Puts an object under the next window that this thread makes, before its first message.
class CreationHook {
public:
    explicit CreationHook(CWnd* object);
    ~CreationHook();

private:
    static LRESULT OnHook(int code, WPARAM wParam, LPARAM lParam);

    CWnd* m_object;
    CWnd* m_before;  // creations nest
};
