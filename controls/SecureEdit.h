#pragma once

#include <vector>

#include "controls/Widgetra.h"
#include "platform/mfc/Controls.h"
#include "platform/user/WheelSteps.h"

// Keeps the real text apart: while masking is on, the edit control itself only ever holds the mask.
class WIDGETRA_API CSecureEdit : public CEdit {
public:
    void SetCharFilter(int filter) { m_filter = filter; }  // 1 digits, 2 also letters, 3 all; else none
    int GetCharFilter() const { return m_filter; }
    void SetShowCount(int count) { m_showCount = count; }  // characters at the end that stay readable
    void SetUsed(int masks) { m_masks = masks; }
    void SetRealText(const CString& text) { m_real = text; }
    CString GetRealText() const { return m_real; }
    void OnShow();
    BOOL IsPassed(UINT character) const;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    afx_msg BOOL OnUpdate();
    DECLARE_MESSAGE_MAP()

    bool m_isShowing = false;

private:
    bool EditMasked(UINT message, WPARAM wParam, LPARAM lParam);
    void Replace(const CString& entered, int reach = 0);

    int m_filter = 1;
    int m_showCount = 0;
    bool m_masks = true;
    CString m_real;
    CString m_leadByte;
};

// A box of accounts, each "prefix-account"; it can list them masked. Its edit holds the account alone.
class WIDGETRA_API CSecretComBox : public CComboBox {
public:
    CSecretComBox();

    int AddString(const char* entry);
    void SetHide(int hide);
    int SetCurSel(int index);
    void ShowText();
    CString GetEditText() const { return m_edit.m_hWnd ? m_edit.GetRealText() : CString(); }
    void ResetContent();
    void RemoveAllItem();

protected:
    BOOL RecalcText();
    int GetNextSel(int delta) const { return min(max(m_current - delta, 0), static_cast<int>(m_entries.size()) - 1); }
    void PreSubclassWindow() override { AttachEdit(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // Deaf to the box, which would write the listed entry into it: the account of that entry comes instead.
    class WIDGETRA_API CAccountEdit : public CSecureEdit {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    };

    void AttachEdit();
    void TakeChosen();

    std::vector<CString> m_entries;
    int m_current = -1;
    CWheelSteps m_wheel;
    bool m_isComputed = false;
    CAccountEdit m_edit;
};
