/*
 * Shows the log and the versions of an update and asks for a yes or no. Two templates are
 * registered under the numbers 130 and 131, and the constructors pick between them. The base class
 * fills in the texts; the derived one calls it for that and then sets fonts, skins and positions.
 * Colours are chosen for each control when it asks for them through OnCtlColor().
 */
#include "update/dialogs/AskUserDlg.h"

#include "platform/mfc/Dc.h"

namespace {

constexpr int c_captionId = 1009, c_logoId = 10010, c_pictureId = 1011, c_titleId = 1012;
constexpr int c_dragBand = 160;

constexpr DialogItem c_demandItems[] = {
    {"Static", "升级日志：", -1, 7, 7, 100, 9},
    {"Edit", "", CAskUserDlg::c_logId, 7, 18, 379, 135, ES_MULTILINE | ES_READONLY | WS_BORDER | WS_VSCROLL},
    {"Static", "", CAskUserDlg::c_versionsId, 7, 156, 379, 20},
    {"Button", "是", CAskUserDlg::c_yesId, 280, 176, 50, 14, WS_TABSTOP},
    {"Button", "否", CAskUserDlg::c_noId, 336, 176, 50, 14, WS_TABSTOP}};
constexpr DialogTemplate c_demand{"检测到可升级版本", 0, 0, 393, 197, WS_POPUP | WS_CAPTION | DS_MODALFRAME,
                                  c_demandItems};
const DialogResource c_res130(ThisModule(), 130, c_demand);

// The sizes are zero because c_places in CAskUserNewDlg::OnInitDialog() sets them; a control
// without an entry there would stay without a size.
constexpr DialogItem c_offerItems[] = {
    {"Button", "立即升级", CAskUserDlg::c_yesId, 0, 0, 0, 0, WS_TABSTOP},
    {"Button", "暂不升级", CAskUserDlg::c_noId, 0, 0, 0, 0, WS_TABSTOP},
    {"Button", "", CAskUserDlg::c_closeId, 0, 0, 0, 0},
    {"Button", "", c_logoId, 0, 0, 0, 0},
    {"Button", "", c_pictureId, 0, 0, 0, 0},
    {"Edit", "", CAskUserDlg::c_logId, 0, 0, 0, 0, ES_MULTILINE | ES_READONLY | WS_VSCROLL},
    {"Static", "", CAskUserDlg::c_versionsId, 0, 0, 0, 0},
    {"Static", "自动升级", c_captionId, 0, 0, 0, 0},
    {"Static", "检测到可升级版本", c_titleId, 0, 0, 0, 0}};
constexpr DialogTemplate c_offer{"自动升级", 0, 0, 393, 197, CNoticeDlg::c_bareStyle, c_offerItems};
const DialogResource c_res131(ThisModule(), 131, c_offer);

}  // namespace

BEGIN_MESSAGE_MAP(CAskUserDlg, CNoticeDlg)
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

BOOL CAskUserDlg::OnInitDialog() {
    CNoticeDlg::OnInitDialog();
    SetDlgItemText(c_logId, m_log);
    SetDlgItemText(c_versionsId, m_versions);
    return TRUE;
}

// The wheel turns the text, whichever button has the focus.
BOOL CAskUserDlg::PreTranslateMessage(MSG* message) {
    if (message->message == WM_MOUSEWHEEL)
        message->hwnd = GetDlgItem(c_logId)->m_hWnd;
    return CNoticeDlg::PreTranslateMessage(message);
}

HBRUSH CAskUserDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    // Tested by id, because a read-only edit control asks for its colours as a static one does, so
    // `kind` would not tell them apart.
    if (control->GetDlgCtrlID() != c_logId)
        return CNoticeDlg::OnCtlColor(dc, control, kind);
    dc->SetTextColor(RGB(0, 0, 0));
    dc->SetBkColor(RGB(255, 255, 255));
    return static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
}

BEGIN_MESSAGE_MAP(CAskUserNewDlg, CAskUserDlg)
ON_WM_CTLCOLOR()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CAskUserNewDlg::OnInitDialog() {
    // Pixels in the window of 536 by 309 that Dress() sets: the yes button ends at 415 + 104 = 519
    // and 240 + 36 = 276.
    static constexpr Place c_places[] = {{c_yesId, 415, 240, 104, 36, "askuser.queren"},
                                         {c_noId, 300, 240, 104, 36, "askuser.quxiao"},
                                         {c_closeId, 500, 5, 24, 24, "askuser.close"},
                                         {c_logoId, 10, 10, 22, 22, "askuser.logo"},
                                         {c_pictureId, 10, 50, 54, 54, "askuser.pic"},
                                         {c_logId, 30, 120, 470, 98},  // whole lines
                                         {c_captionId, 40, 15, 100, 15},
                                         {c_titleId, 85, 50, 315, 40},
                                         {c_versionsId, 85, 90, 415, 15}};
    CAskUserDlg::OnInitDialog();
    SetFonts(c_titleId);
    Dress("AskUserNewDlg", c_places);
    return TRUE;
}

HBRUSH CAskUserNewDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    const int id = control->GetDlgCtrlID();
    if (id == c_logId)
        return WhiteOn(*dc, c_dark);
    if (id == c_captionId || id == c_versionsId || id == c_titleId)
        return WhiteOn(*dc, c_lighter);
    // CAskUserDlg is passed over: its only special case is the log, which is handled above.
    return CNoticeDlg::OnCtlColor(dc, control, kind);
}

void CAskUserNewDlg::OnLButtonDown(UINT flags, CPoint point) {
    if (point.y <= c_dragBand) {
        // The window has no caption to drag, so the press is posted as one on a caption. That
        // message takes screen coordinates, while `point` counts from the client area.
        CPoint screen = point;
        ClientToScreen(&screen);
        PostMessage(WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(screen.x, screen.y));
    }
    CAskUserDlg::OnLButtonDown(flags, point);
}
