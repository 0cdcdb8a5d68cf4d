#pragma once

#include <vector>

#include "platform/mfc/Dialog.h"

// The client's own message box. Styles and results are those of the standard one.
class CMsgBox : public CDialog {
public:
    CMsgBox(const CString& text, const CString& caption, UINT style, CWnd* owner);

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}  // only a button, Esc or the close box ends the box
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

private:
    void LayoutControls();
    CSize SplitTextLines(CDC& dc, int widthLimit);  // the size of the text block
    int TextLeft() const;

    CString m_text, m_caption;
    std::vector<int> m_buttons;  // those that are shown, from the right to the left
    HICON m_icon = nullptr;
    CSize m_iconSize{0, 0};
    std::vector<CString> m_lines;
    int m_lineHeight = 0, m_textTop = 0, m_buttonHeight = 0;
};
