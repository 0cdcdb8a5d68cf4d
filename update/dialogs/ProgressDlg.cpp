/*
 * Shows the progress of an update as a window whose whole skin changes with each tenth.
 * OnInitDialog() sets the window up, and ShowPercent() swaps the skin when the tenth changes.
 */
#include "update/dialogs/ProgressDlg.h"

#include <utility>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"
#include "skin/Facette.h"

// Puts the PNG into the module at build time. The labels mark its start and end, so their
// difference is its size.
asm(".pushsection .rodata\nupdate_icon_begin:\n.incbin \"" ICON_FILE "\"\nupdate_icon_end:\n.popsection\n");
extern const BYTE update_icon_begin[] asm("update_icon_begin") __attribute__((visibility("hidden")));
extern const BYTE update_icon_end[] asm("update_icon_end") __attribute__((visibility("hidden")));

BEGIN_MESSAGE_MAP(CProgressDlg, CNoticeDlg)
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

BOOL CProgressDlg::OnInitDialog() {
    CNoticeDlg::OnInitDialog();
    const Place places[] = {{c_captionId, 40, 15, 200, 18}, {m_statusId, 160, 100, 360, 18}};
    SetFonts(0);
    Dress("UpdateDlg", places);
    // Made once and shared by later windows of the process, so it must not be destroyed with a
    // dialog.
    static const HICON icon =
        CxImage(update_icon_begin, static_cast<DWORD>(update_icon_end - update_icon_begin), CXIMAGE_FORMAT_PNG)
            .MakeIcon();
    SetIcon(icon, TRUE);
    SetIcon(icon, FALSE);
    return TRUE;
}

void CProgressDlg::ShowPercent(int percent) {
    const int tenth = percent / 10;
    // 47 gives 4. 100 gives 10, which is refused, so the skin of the nineties stays. The range is
    // tested first, so a refused value doesn't reach m_tenth.
    if (tenth < 0 || tenth > 9 || std::exchange(m_tenth, tenth) == tenth)
        return;
    Facette_SubclassWindow(m_hWnd, ("updaterDlg" + std::to_string(tenth)).c_str());
    Invalidate();
}

HBRUSH CProgressDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    return kind == CTLCOLOR_STATIC ? WhiteOn(*dc, c_dark) : CNoticeDlg::OnCtlColor(dc, control, kind);
}
