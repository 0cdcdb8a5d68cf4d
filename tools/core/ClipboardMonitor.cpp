#include "tools/core/ClipboardMonitor.h"

#include "platform/system/UserStore.h"
#include "platform/user/Clipboard.h"
#include "tools/core/Services.h"

namespace {

constexpr size_t c_longestText = 20;
constexpr char c_storeKey[] = "Velmora\\Settings", c_storeName[] = "ClipboardMonitor";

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

void CClipboardMonitor::Start() {
    if (!IsOn() && CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0))
        AddClipboardFormatListener(m_hWnd);
}

void CClipboardMonitor::Toggle() {
    if (IsOn())
        DestroyWindow();
    else
        Start();
    userstore::SetInt(c_storeKey, c_storeName, IsOn());
}

void CClipboardMonitor::Resume() {
    if (userstore::GetInt(c_storeKey, c_storeName))
        Start();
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
