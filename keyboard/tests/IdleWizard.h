#pragma once

#include "keyboard/Keyboard.h"

// A keyboard wizard that does nothing, for tests of windows.
struct IdleWizard : IKeyboard {
    BOOL PreTranslateKey(const MSG*, int) override { return FALSE; }
    BOOL Attach(const KeyboardAttachInfo*) override { return TRUE; }
    void ShowWithText(CString) override {}
    void ShowWithMode(int) override {}
    void Hide() override {}
    void SetPosRect(int, int, int, int) override {}
    void Create() override {}
    void ClearInput() override {}
    void Destroy() override {}
};
