#include "platform/user/controls/LabelEdit.h"

#include <utility>

#include "platform/user/ControlNumbers.h"

namespace controls {
namespace {

constexpr UINT c_close = WM_USER + 0x3F1;  // posted to the edit itself

LRESULT KeysOfLabel(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const label = static_cast<LabelEdit*>(GetProp(edit, "LabelEdit"));
    WNDCLASS record{};
    GetClassInfo(nullptr, "Edit", &record);
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS | DLGC_HASSETSEL;
    if (message == c_close && label) {
        label->Close(wParam);
        return 0;
    }
    if (message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE)) {
        PostMessage(edit, c_close, wParam == VK_RETURN, 0);
        return 0;
    }
    if (message == WM_CHAR && (wParam == VK_RETURN || wParam == VK_ESCAPE))
        return 0;
    return CallWindowProc(record.lpfnWndProc, edit, message, wParam, lParam);
}

}  // namespace

HWND LabelEdit::Open(HWND parent, const RECT& rect, const std::string& text, HFONT font, Done done) {
    Close(false);
    m_edit =
        CreateWindowEx(0, "Edit", text.c_str(), WS_CHILD | WS_BORDER | WS_CLIPSIBLINGS | ES_AUTOHSCROLL, rect.left,
                       rect.top, rect.right - rect.left, rect.bottom - rect.top, parent, nullptr, nullptr, nullptr);
    m_done = std::move(done);
    SetProp(m_edit, "LabelEdit", this);
    SetWindowLong(m_edit, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(KeysOfLabel));
    SendMessage(m_edit, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    SendMessage(m_edit, EM_SETSEL, 0, -1);
    ShowWindow(m_edit, SW_SHOW);
    SetFocus(m_edit);
    return m_edit;
}

void LabelEdit::Close(bool take) {
    const HWND edit = std::exchange(m_edit, nullptr);
    if (!edit)
        return;
    std::string text(static_cast<size_t>(GetWindowTextLength(edit)) + 1, 0);
    text.resize(static_cast<size_t>(GetWindowText(edit, text.data(), static_cast<int>(text.size()))));
    RemoveProp(edit, "LabelEdit");
    const HWND parent = GetParent(edit);
    const bool hadFocus = GetFocus() == edit;
    DestroyWindow(edit);
    if (hadFocus)
        SetFocus(parent);
    if (const Done done = std::exchange(m_done, nullptr))
        done(take ? &text : nullptr);
}

void LabelEdit::Command(WPARAM wParam, LPARAM lParam) {
    if (m_edit && reinterpret_cast<HWND>(lParam) == m_edit && HIWORD(wParam) == EN_KILLFOCUS)
        PostMessage(m_edit, c_close, TRUE, 0);
}

}  // namespace controls
