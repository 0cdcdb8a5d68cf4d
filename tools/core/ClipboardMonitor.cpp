#include "tools/core/ClipboardMonitor.h"

#include "platform/user/Clipboard.h"
#include "tools/core/Services.h"

namespace {

constexpr size_t c_longestText = 20;

std::string CopiedText(HWND window) {
    if (!OpenClipboard(window))
        return "";
    std::string copied;
    if (const HANDLE data = GetClipboardData(CF_TEXT)) {
        if (const auto* bytes = static_cast<const char*>(GlobalLock(data)))
            copied = bytes;
        GlobalUnlock(data);
    }
    CloseClipboard();
    return copied;
}

}  // namespace

BEGIN_MESSAGE_MAP(CClipboardMonitor, CWnd)
ON_MESSAGE(WM_CLIPBOARDUPDATE, OnClipboardUpdate)
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CClipboardMonitor::Toggle() {
    if (IsOn())
        DestroyWindow();
    else if (CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0))
        AddClipboardFormatListener(m_hWnd);
}

LRESULT CClipboardMonitor::OnClipboardUpdate(WPARAM, LPARAM) {
    const std::string copied = CopiedText(m_hWnd);
    if (copied.size() > c_longestText)
        return 0;
    if (const auto security = tools::FindSecurityByCodeOrName(copied))
        OpenSecurity(security->code);
    return 0;
}

void CClipboardMonitor::OnDestroy() {
    RemoveClipboardFormatListener(m_hWnd);
    CWnd::OnDestroy();
}
