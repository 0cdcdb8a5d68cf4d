#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/Dialog.h"

// Keys for entering a password with the mouse. They stand elsewhere each time the dialog is made.
class WIDGETRA_API CKeyboardDlg : public CDialog {
public:
    explicit CKeyboardDlg(CWnd* parent = nullptr);

    BOOL Create(CWnd* parent);
    void SetWnd(CWnd* target) { m_target = target ? target->m_hWnd : nullptr; }
    void SetCharFilter(int filter) { m_filter = filter; }  // 1 digits, 2 also letters; else all
    BOOL IsPassFilter(char character) const;
    void OnShow();

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnBtnKeyDown(UINT id);
    afx_msg void OnBtnBack() { Type(VK_BACK); }
    afx_msg void OnBtnCapsLockClicked() { m_isCapsLock = !m_isCapsLock, OnShow(); }
    afx_msg void OnBtnShiftClicked() { m_isShift = !m_isShift, OnShow(); }
    DECLARE_MESSAGE_MAP()

private:
    char CharacterOf(int id) const;
    void Type(char character);

    HWND m_target = nullptr;
    int m_offset = 0;
    int m_filter = 0;
    bool m_isCapsLock = false, m_isShift = false;
};
