#include "controls/small/Common.h"

#include <cstring>

#include "config/Color.h"
#include "config/FindSettings.h"
#include "platform/user/Clipboard.h"

namespace controls {

CString TextOf(const CWnd& window) {
    CString text;
    window.GetWindowText(text);
    return text;
}

CRect ClientRectOf(const CWnd& window) {
    CRect rect;
    window.GetClientRect(&rect);
    return rect;
}

CRect RectInParent(const CWnd& window) {
    CRect rect;
    window.GetWindowRect(&rect);
    if (window.GetStyle() & WS_CHILD)
        window.GetParent()->ScreenToClient(&rect);
    return rect;
}

CPoint CursorPoint() {
    CPoint point;
    GetCursorPos(&point);
    return point;
}

HGLOBAL TextToGlobal(const CString& text) {
    const size_t size = text.Str().size() + 1;
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_DDESHARE, size);
    if (void* bytes = GlobalLock(block)) {
        std::memcpy(bytes, text.GetString(), size);
        GlobalUnlock(block);
    }
    return block;
}

CString GlobalToText(HGLOBAL block) {
    const auto* bytes = block ? static_cast<const char*>(GlobalLock(block)) : nullptr;
    if (!bytes)
        return {};
    const CString text(bytes, static_cast<int>(strnlen(bytes, GlobalSize(block))));
    GlobalUnlock(block);
    return text;
}

CString ClipboardText(HWND window) {
    if (!OpenClipboard(window))
        return {};
    const CString text = GlobalToText(GetClipboardData(CF_TEXT));
    CloseClipboard();
    return text;
}

void SetClipboardText(HWND window, const CString& text) {
    if (!OpenClipboard(window))
        return;
    EmptyClipboard();
    SetClipboardData(CF_TEXT, TextToGlobal(text));
    CloseClipboard();
}

COLORREF SchemeColor(int item, COLORREF fallback) {
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    const ColorProperty* found = colors ? colors->GetColorItem(item, "") : nullptr;
    return found ? found->color : fallback;
}

}  // namespace controls
