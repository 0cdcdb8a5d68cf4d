#pragma once

#include <memory>
#include <string>

#include "platform/mfc/Controls.h"
#include "platform/mfc/GdiObjects.h"

// A message in a borderless window at the screen's corner. Once it is open it frees itself with its window.
class CInfoWnd : public CWnd {
public:
    explicit CInfoWnd(const std::string& title = "", const std::string& content = "")
        : m_title(title), m_content(content) {}

    static HWND Open(std::unique_ptr<CInfoWnd> window, CSize size, HWND owner);  // null: it could not be made
    static void PlayMusicWhenWanted();                                           // asks a server, in the background

    void InitParamFromJson(const char* json);  // acts at once on a logout and a time-out
    bool HasAddress() const { return !m_address.empty(); }

protected:
    void PostNcDestroy() override;
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnDestroy();
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnCloseButton() { PostMessage(WM_CLOSE); }
    DECLARE_MESSAGE_MAP()

private:
    void ShowAtCorner(CSize size);
    CRect TitleRect() const;
    bool RunAction();  // false: the message has none

    std::string m_title, m_content, m_action, m_address;
    bool m_isOpen = false;
    CButton m_close;
    CFont m_titleFont, m_textFont;
};
