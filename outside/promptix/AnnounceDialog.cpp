#include "outside/promptix/AnnounceDialog.h"

#include "platform/mfc/Dc.h"

namespace {

constexpr int ID_FAILED = 1001;
constexpr DialogItem c_failed{"Static", "公告加载失败", ID_FAILED, 0, 0, 10, 10, SS_CENTER | SS_CENTERIMAGE};
constexpr DialogItem c_closableItems[] = {c_failed};
constexpr DialogItem c_fixedItems[] = {c_failed,
                                       {"Button", "退出程序", IDABORT, 0, 0, 60, 16, BS_PUSHBUTTON | WS_TABSTOP}};
constexpr DWORD STYLE = WS_POPUP | WS_CAPTION | DS_MODALFRAME;
// Before the login it is the program's only window, so the taskbar knows it.
constexpr DialogTemplate c_closable{"公告", 0, 0, 200, 100, STYLE | WS_SYSMENU, c_closableItems, WS_EX_APPWINDOW};
constexpr DialogTemplate c_fixed{"公告", 0, 0, 200, 100, STYLE, c_fixedItems, WS_EX_APPWINDOW};

constexpr CSize SIZE_WITHOUT_PICTURE(360, 160);
constexpr int MARGIN = 8;

}  // namespace

BEGIN_MESSAGE_MAP(CAnnounceDialog, CDialog)
ON_WM_PAINT()
ON_BN_CLICKED(IDABORT, OnEndProgram)
END_MESSAGE_MAP()

CAnnounceDialog::CAnnounceDialog(std::shared_ptr<CxImage> picture, bool canClose, CWnd* owner)
    : m_picture(std::move(picture)), m_canClose(canClose) {
    m_pParentWnd = owner;
}

INT_PTR CAnnounceDialog::DoModal() {
    return DoModalFrom(m_canClose ? c_closable : c_fixed);
}

void CAnnounceDialog::OnCancel() {
    if (m_canClose)
        EndDialog(IDCANCEL);
}

// As large as it is, or as the screen allows.
CSize CAnnounceDialog::PictureSize() const {
    if (!m_picture)
        return SIZE_WITHOUT_PICTURE;
    const int widest = GetSystemMetrics(SM_CXSCREEN) * 9 / 10;
    const int highest = GetSystemMetrics(SM_CYSCREEN) * 8 / 10;
    const int width = m_picture->GetWidth(), height = m_picture->GetHeight();
    const double scale = min(1.0, min(double(widest) / width, double(highest) / height));
    return {max(1, int(width * scale)), max(1, int(height * scale))};
}

BOOL CAnnounceDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    m_place = CRect(CPoint(0, 0), PictureSize());
    CWnd* failed = GetDlgItem(ID_FAILED);
    failed->MoveWindow(m_place);
    failed->ShowWindow(m_picture ? SW_HIDE : SW_SHOW);
    CSize client = m_place.Size();
    CWnd* button = GetDlgItem(IDABORT);
    if (button) {
        CRect buttonRect;
        button->GetWindowRect(&buttonRect);
        button->SetWindowPos(nullptr, (client.cx - buttonRect.Width()) / 2, client.cy + MARGIN, 0, 0,
                             SWP_NOSIZE | SWP_NOZORDER);
        client.cy += buttonRect.Height() + 2 * MARGIN;
    }
    CRect window(CPoint(0, 0), client);
    AdjustWindowRectEx(&window, GetStyle(), FALSE, GetExStyle());
    SetWindowPos(nullptr, 0, 0, window.Width(), window.Height(), SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    return TRUE;
}

void CAnnounceDialog::OnPaint() {
    CPaintDC dc(this);
    if (m_picture)
        m_picture->Draw(dc.m_hDC, m_place);
}
