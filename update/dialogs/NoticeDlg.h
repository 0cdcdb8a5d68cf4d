/*
 * Declares the base of the update's dialogs, whose three buttons end it with IDYES or IDNO, and
 * which holds the fonts and brushes that derived dialogs draw with.
 */
#pragma once

#include <span>

#include "platform/mfc/Dialog.h"
#include "platform/mfc/GdiObjects.h"
#include "update/UpdateObj.h"

// What all dialogs of the update share: Enter, Escape and the break key mean nothing, and the dark look.
class RENEWKIT_API CNoticeDlg : public CDialog {
public:
    static constexpr int c_yesId = 1004, c_noId = 1005, c_closeId = 1008;
    static constexpr DWORD c_bareStyle = WS_POPUP | WS_SYSMENU | WS_CLIPCHILDREN;

    explicit CNoticeDlg(UINT id, CWnd* parent = nullptr, HINSTANCE module = ThisModule())
        : CDialog(id, parent, module) {}
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    static constexpr COLORREF c_dark = RGB(18, 18, 18), c_lighter = RGB(34, 34, 34);
    // Pixels in the client area. Without a skin the control is moved but not subclassed.
    struct Place {
        int id, left, top, width, height;
        const char* skin = nullptr;
    };

    void Dress(const char* skin, std::span<const Place> places);
    void SetFonts(int largeId);
    HBRUSH WhiteOn(CDC& dc, COLORREF ground);

    afx_msg void OnYes() { EndDialog(IDYES); }
    afx_msg void OnNo() { EndDialog(IDNO); }
    DECLARE_MESSAGE_MAP()

private:
    // The controls and colour handlers work with the bare handles, so these must last as long as
    // the window.
    CFont m_largeFont, m_smallFont;
    CBrush m_darkBrush{c_dark}, m_lighterBrush{c_lighter};
};
