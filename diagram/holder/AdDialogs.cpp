/*
 * Shows a notice in one of two modal dialogs built from templates kept in code: a picture that
 * gives the window its size, or a text with confirm and cancel. Each dialog keeps its own copy of
 * the notice, from which it takes the link and the number for the read record. Such a record is
 * sent on a double click on the picture or on confirming the text; closing or cancelling sends
 * none. Neither window has a caption, so presses in the upper part are turned into caption
 * presses.
 */
#include "diagram/holder/AdDialogs.h"

#include "app/Verbs.h"
#include "config/QuoteSys.h"
#include "diagram/holder/AdService.h"
#include "diagram/holder/Services.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/Url.h"
#include "skin/Facette.h"

namespace {

// The dialogs find their templates by these numbers, so the constructors and the resources
// registered below must use the same ones.
constexpr UINT c_pictureTemplate = 32782;
constexpr UINT c_textTemplate = 32779;
enum Control { ID_TITLE = 32780, ID_TEXT = 32781, ID_CONFIRM = 32783, ID_CANCEL = 32784 };
// In pixels of the client area, unlike the template measures below, which are dialog units. A
// press at y = 160 still moves the window, one at 161 does not.
constexpr int c_captionHeight = 160;

// IDCANCEL lets CDialog close the window without a handler here. 339 + 11 = 350 puts the button
// flush with the right edge.
constexpr DialogItem c_pictureItems[] = {{"Button", "×", IDCANCEL, 339, 0, 11, 11}};
constexpr DialogTemplate c_picture{
    "", 0, 0, 350, 200, WS_POPUP | WS_VISIBLE | DS_CENTER, c_pictureItems, 0, "Microsoft Sans Serif", 10};
const DialogResource c_pictureResource(ThisModule(), c_pictureTemplate, c_picture);

constexpr DialogItem c_textItems[] = {
    {"Button", "×", IDCANCEL, 303, 0, 11, 11},        {"Static", "通知消息", ID_TITLE, 12, 10, 280, 12},
    {"Static", "文字内容", ID_TEXT, 12, 32, 290, 90}, {"Button", "确定", ID_CONFIRM, 98, 132, 51, 17},
    {"Button", "取消", ID_CANCEL, 165, 132, 51, 17},
};
constexpr DialogTemplate c_text{
    "", 0, 0, 314, 157, WS_POPUP | WS_VISIBLE | DS_CENTER, c_textItems, 0, "Microsoft Sans Serif", 10};
const DialogResource c_textResource(ThisModule(), c_textTemplate, c_text);

// Without a frame the upper part of the window moves it.
void DragByUpperPart(CWnd& window, CPoint point) {
    if (point.y <= c_captionHeight)
        window.PostMessage(WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(point.x, point.y));
}

// An address that IsWebAddress rejects is dropped without a message, and the caller goes on as
// usual.
void OpenLink(const CString& address) {
    if (IsWebAddress(address))
        OpenInBrowser(address, Delivery::AtOnce);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgAdPicture, CDialog)
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

CDlgAdPicture::CDlgAdPicture(const AdDialogInfo& info, const CString& file)
    : CDialog(c_pictureTemplate), m_info(info), m_file(file) {}

BOOL CDlgAdPicture::OnInitDialog() {
    CDialog::OnInitDialog();
    // Without a picture there is nothing to show: the dialog ends itself and DoModal returns 0.
    if (!m_picture.Load(m_file)) {
        EndDialog(0);
        return FALSE;
    }
    const int width = m_picture.GetWidth();
    // The window has no border, so the picture's size in pixels is that of the whole window and
    // the template's size no longer counts. It must be centred again, as DS_CENTER worked with the
    // old size.
    SetWindowPos(nullptr, 0, 0, width, m_picture.GetHeight(), SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    CWnd* close = GetDlgItem(IDCANCEL);
    Facette_SubclassWindow(*close, "ad.btn.close");
    CRect size;
    close->GetWindowRect(&size);
    // Puts the button in the top right corner: with a picture 500 wide and a button 22 wide it
    // starts at x = 478.
    close->SetWindowPos(nullptr, width - size.Width(), 0, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    return TRUE;
}

// The ground of the button, too.
BOOL CDlgAdPicture::OnEraseBkgnd(CDC* dc) {
    m_picture.Draw(*dc);
    // TRUE tells Windows that the ground is done, so no brush is painted over the picture.
    return TRUE;
}

void CDlgAdPicture::OnLButtonDown(UINT flags, CPoint point) {
    DragByUpperPart(*this, point);
    CDialog::OnLButtonDown(flags, point);
}

void CDlgAdPicture::OnLButtonDblClk(UINT, CPoint) {
    OpenLink(m_info.jumpUrl);
    // Tells the server which kind of notice was read; the text dialog sends 3.
    constexpr int pictureNotice = 2;
    SendReadRecord(pictureNotice, m_info.serialNo);
    EndDialog(IDOK);
}

BEGIN_MESSAGE_MAP(CDlgAdPop, CDialog)
ON_WM_LBUTTONDOWN()
ON_WM_CTLCOLOR()
ON_BN_CLICKED(ID_CONFIRM, OnBnClickedButtonConfirm)
ON_BN_CLICKED(ID_CANCEL, OnBnClickedButtonCancel)
END_MESSAGE_MAP()

CDlgAdPop::CDlgAdPop(const AdDialogInfo& info) : CDialog(c_textTemplate), m_info(info) {}

BOOL CDlgAdPop::OnInitDialog() {
    CDialog::OnInitDialog();
    // Brush and font are members because they are used for every later repaint, long after this
    // method has returned.
    m_background.CreateSolidBrush(RGB(34, 34, 34));
    m_font.CreatePointFont(100, "微软雅黑");
    Facette_SubclassWindow(*GetDlgItem(IDCANCEL), "ad.btn.close");
    Facette_SubclassWindow(*GetDlgItem(ID_CONFIRM), "ad.btn.confirm");
    Facette_SubclassWindow(*GetDlgItem(ID_CANCEL), "ad.btn.cancel");
    SetDlgItemText(ID_TITLE, m_info.title);
    SetDlgItemText(ID_TEXT, m_info.image);
    return TRUE;
}

void CDlgAdPop::OnLButtonDown(UINT flags, CPoint point) {
    DragByUpperPart(*this, point);
    CDialog::OnLButtonDown(flags, point);
}

// The buttons keep the colours of the base class; only the two labels and the dialog itself turn
// dark. The control paints with the returned brush after this call, so the brush has to outlive
// it. The transparent mode lets it show behind the letters.
HBRUSH CDlgAdPop::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    const int id = control->GetDlgCtrlID();
    const bool isLabel = id == ID_TITLE || id == ID_TEXT;
    if (!isLabel && kind != CTLCOLOR_DLG)
        return CDialog::OnCtlColor(dc, control, kind);
    dc->SetTextColor(RGB(190, 190, 190));
    dc->SetBkMode(TRANSPARENT);
    dc->SelectObject(&m_font);
    return m_background;
}

void CDlgAdPop::OnBnClickedButtonConfirm() {
    constexpr int textNotice = 3;
    constexpr int readWithoutRecord = 3;
    // With jumpType 3 only the record is left out; the log entry and the link follow all the same.
    if (m_info.jumpType != readWithoutRecord)
        SendReadRecord(textNotice, m_info.serialNo);
    IUserLog::instance()->LogAction("点击广告", {m_info.serialNo, m_info.title}, 1, "");
    OpenLink(m_info.jumpUrl);
    // The same result as for cancelling, so a caller can't tell the two apart from DoModal.
    EndDialog(0);
}
