#pragma once

#include <memory>

#include "keyboard/Keyboard.h"

class CKeyboardWizardDlg;

// The wizard as a service; user-interface thread.
class CKeyboardWizardImpl : public IKeyboard {
public:
    CKeyboardWizardImpl();
    ~CKeyboardWizardImpl();

    BOOL PreTranslateKey(const MSG* message, int mode) override;
    BOOL Attach(const KeyboardAttachInfo* info) override;
    void ShowWithText(CString text) override;
    void ShowWithMode(int mode) override;
    void Hide() override;
    void SetPosRect(int left, int top, int right, int bottom) override;
    void Create() override;
    void ClearInput() override { m_pending = ""; }
    void Destroy() override;

private:
    std::unique_ptr<CKeyboardWizardDlg> m_window;
    CString m_pending;  // characters caught before the window has the focus
};
