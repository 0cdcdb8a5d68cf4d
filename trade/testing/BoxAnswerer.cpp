/*
 * Looks every 10 milliseconds for a window titled "提示", hides it, hands its text to the answer
 * function and sends the box OK or Cancel. A timer callback gets no object, so Look finds the
 * answerer through g_answerer, which holds one at a time.
 */
#include "trade/testing/BoxAnswerer.h"

#include <string>

#include "platform/user/User.h"

namespace {

CBoxAnswerer* g_answerer = nullptr;

CString TextOf(HWND box) {
    HWND control = nullptr;  // the icon comes first
    while ((control = FindWindowEx(box, control, "Static", nullptr)) && !GetWindowTextLength(control)) {
    }
    std::string text(GetWindowTextLength(control) + 1, '\0');
    GetWindowText(control, text.data(), static_cast<int>(text.size()));
    return text.c_str();
}

}  // namespace

CBoxAnswerer::CBoxAnswerer(Answer answer) : m_answer(std::move(answer)), m_timer(SetTimer(nullptr, 0, 10, Look)) {
    g_answerer = this;
}

CBoxAnswerer::~CBoxAnswerer() {
    KillTimer(nullptr, m_timer);
    g_answerer = nullptr;
}

void CBoxAnswerer::Look(HWND, UINT, UINT_PTR, DWORD) {
    const HWND box = FindWindow(nullptr, "提示");
    if (!box || !g_answerer || g_answerer->m_busy)
        return;
    ShowWindow(box, SW_HIDE);
    // The answer may serve messages, and then this timer fires again inside it; the flag keeps the
    // box from being answered twice.
    g_answerer->m_busy = true;
    const bool ok = g_answerer->m_answer(TextOf(box), GetDlgItem(box, IDCANCEL) != nullptr);
    g_answerer->m_busy = false;
    SendMessage(box, WM_COMMAND, ok ? IDOK : IDCANCEL, 0);
}
