#pragma once

#include <utility>

#include "platform/mfc/Wnd.h"

namespace controls {

CString TextOf(const CWnd& window);
CRect ClientRectOf(const CWnd& window);
CRect RectInParent(const CWnd& window);
CPoint CursorPoint();
inline bool IsDown(int key) {
    return GetKeyState(key) < 0;
}

HGLOBAL TextToGlobal(const CString& text);
CString GlobalToText(HGLOBAL block);
CString ClipboardText(HWND window);
void SetClipboardText(HWND window, const CString& text);

// An item of the current colour scheme.
COLORREF SchemeColor(int item, COLORREF fallback);

// Puts a device context back as it was.
class SavedDC {
public:
    explicit SavedDC(CDC& dc) : m_dc(dc), m_saved(dc.SaveDC()) {}
    ~SavedDC() { m_dc.RestoreDC(m_saved); }
    SavedDC(const SavedDC&) = delete;

private:
    CDC& m_dc;
    int m_saved;
};

// Sets a flag for a scope.
class Raised {
public:
    explicit Raised(bool& flag) : m_flag(flag), m_before(flag) { flag = true; }
    ~Raised() { m_flag = m_before; }
    Raised(const Raised&) = delete;

private:
    bool& m_flag;
    bool m_before;
};

}  // namespace controls
