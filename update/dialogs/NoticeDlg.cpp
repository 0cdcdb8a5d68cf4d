/*
 * Gives the update dialogs their common buttons, skins, fonts and colours. A derived dialog calls
 * SetFonts() and Dress() from its OnInitDialog(), when its controls exist, and WhiteOn() from its
 * colour handler.
 */
#include "update/dialogs/NoticeDlg.h"

#include "platform/mfc/Dc.h"
#include "skin/Facette.h"

constexpr int c_width = 536, c_height = 309;

BEGIN_MESSAGE_MAP(CNoticeDlg, CDialog)
ON_BN_CLICKED(c_yesId, OnYes)
ON_BN_CLICKED(c_noId, OnNo)
ON_BN_CLICKED(c_closeId, OnNo)
END_MESSAGE_MAP()

BOOL CNoticeDlg::PreTranslateMessage(MSG* message) {
    const WPARAM key = message->wParam;
    // TRUE ends the handling here; otherwise CDialog would take Enter as OK and Escape as Cancel.
    if (message->message == WM_KEYDOWN && (key == VK_RETURN || key == VK_ESCAPE || key == VK_CANCEL))
        return TRUE;
    return CDialog::PreTranslateMessage(message);
}

// Each id in `places` must belong to a control of the dialog. Centring comes last because it
// depends on the new size.
void CNoticeDlg::Dress(const char* skin, std::span<const Place> places) {
    Facette_Init(m_hWnd, FALSE);
    Facette_SubclassWindow(m_hWnd, skin);
    SetWindowPos(nullptr, 0, 0, c_width, c_height, SWP_NOMOVE | SWP_NOZORDER);
    for (const Place& place : places) {
        CWnd* const control = GetDlgItem(place.id);
        control->MoveWindow(place.left, place.top, place.width, place.height);
        if (place.skin)
            Facette_SubclassWindow(control->m_hWnd, place.skin);
    }
    CenterWindow();
}

// Sizes are in tenths of a point, so 18 and 9 points. An id that no control has gives them all the
// small font.
void CNoticeDlg::SetFonts(int largeId) {
    m_largeFont.CreatePointFont(180, "微软雅黑");
    m_smallFont.CreatePointFont(90, "微软雅黑");
    for (CWnd* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT))
        child->SetFont(child->GetDlgCtrlID() == largeId ? &m_largeFont : &m_smallFont);
}

// Only c_dark and c_lighter fit: with another colour the letters would stand on a ground that
// differs from the brush.
HBRUSH CNoticeDlg::WhiteOn(CDC& dc, COLORREF ground) {
    dc.SetTextColor(RGB(255, 255, 255));
    dc.SetBkColor(ground);
    return ground == c_dark ? m_darkBrush : m_lighterBrush;
}
