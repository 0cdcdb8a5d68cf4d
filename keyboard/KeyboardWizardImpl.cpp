/*
 * Turns keys pressed in other windows into a search in the wizard. A key press opens the window at
 * once and is then translated for its input line; characters that arrive as WM_CHAR are gathered
 * in m_pending until they are whole, then a posted message shows the window. Create makes the
 * window, and without one the other calls do nothing.
 */
#include "keyboard/KeyboardWizardImpl.h"

#include "keyboard/WizardDlg.h"
#include "platform/text/Gbk.h"
#include "platform/user/CommonControls.h"
#include "platform/user/User.h"

namespace {

bool IsDown(int key) {
    return GetKeyState(key) < 0;
}

// Somebody is typing into a field: its keys are its own. A date has no caret.
bool IsFieldFocused() {
    GUITHREADINFO info{};
    info.cbSize = sizeof info;
    char name[64] = "";
    GetClassName(GetFocus(), name, sizeof name);
    return (GetGUIThreadInfo(0, &info) && info.hwndCaret) || text::EqualNoCase(name, DATETIMEPICK_CLASS);
}

// A Chinese character comes as two messages.
bool EndsInHalf(const CString& text) {
    // A lone lead byte at the end means that the second byte is still to come: 0xC6 is half a
    // character, 0xC6 0xBD a whole one.
    const char *start = text, *end = start + text.GetLength();
    const char* last = text::PreviousChar(start, end);
    return last + 1 == end && text::IsLeadByte(*last);
}

}  // namespace

CKeyboardWizardImpl::CKeyboardWizardImpl() = default;
CKeyboardWizardImpl::~CKeyboardWizardImpl() = default;

BOOL CKeyboardWizardImpl::PreTranslateKey(const MSG* message, int mode) {
    if (!m_window || IsDown(VK_LWIN) || IsDown(VK_RWIN))
        return FALSE;
    if (message->message == WM_KEYDOWN) {
        const WPARAM key = message->wParam;
        // The range covers digits, letters, the keypad digits and the keypad's '*'. Combinations
        // with Ctrl stay with the caller.
        if (IsDown(VK_CONTROL) || key < 0x30 || key > 0x6A || key == VK_APPS || IsFieldFocused())
            return FALSE;
        ShowWithMode(mode);
        // Its character goes to the input line, which has the focus now, before the keys that already wait.
        MSG typed = *message;
        typed.hwnd = GetFocus();
        TranslateMessage(&typed);
        return TRUE;
    }
    if (message->message != WM_CHAR || IsFieldFocused())
        return FALSE;
    const unsigned char c = static_cast<unsigned char>(message->wParam);
    const bool letter = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    // A '-' cannot begin a text, only continue one. The last test lets in second bytes below 0x80,
    // such as 0x40, which would otherwise be refused as signs.
    if (!letter && c != '*' && c < 0x80 && !(c == '-' && !m_pending.IsEmpty()) && !EndsInHalf(m_pending))
        return FALSE;
    m_pending += static_cast<char>(c);
    m_window->SetSearchText(m_pending);
    if (!EndsInHalf(m_pending))
        m_window->PostMessage(CKeyboardWizardDlg::c_showCaught);
    return TRUE;
}

BOOL CKeyboardWizardImpl::Attach(const KeyboardAttachInfo* info) {
    Create();
    if (m_window && info && info->owner)
        m_window->Attach(*info);
    return TRUE;
}

void CKeyboardWizardImpl::ShowWithText(CString text) {
    if (!m_window || text.IsEmpty())
        return;
    m_window->ShowInput(text);
    // Characters left here would be put in front of the next one that is caught.
    m_pending = "";
}

void CKeyboardWizardImpl::ShowWithMode(int mode) {
    if (!m_window)
        return;
    m_window->ShowEmpty(mode);
    m_pending = "";
}

void CKeyboardWizardImpl::Hide() {
    if (m_window)
        m_window->ShowWindow(SW_HIDE);
}

void CKeyboardWizardImpl::SetPosRect(int left, int top, int right, int bottom) {
    if (m_window)
        m_window->SetKeepOpenRect(CRect(left, top, right, bottom));
}

void CKeyboardWizardImpl::Create() {
    if (m_window)
        return;
    auto window = std::make_unique<CKeyboardWizardDlg>(this);
    // The window is kept only when it was really created; after a failure m_window stays null and
    // the next Attach tries again.
    if (window->CreateWizard())
        m_window = std::move(window);
}

void CKeyboardWizardImpl::Destroy() {
    m_window.reset();
}
