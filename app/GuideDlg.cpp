/*
 * Shows a list of PNG pictures one at a time over a frame window. ShowOver loads them and creates
 * the dialog on first use, OnPaint draws the picture at m_index, and a click moves m_index on.
 * Past the last picture the window is only hidden, so the next ShowOver can use it again.
 */
#include "app/GuideDlg.h"

static constexpr DialogTemplate c_guide{"", 0, 0, 320, 200, WS_POPUP | WS_CAPTION};
static const DialogResource c_res351(ThisModule(), 351, c_guide);

BEGIN_MESSAGE_MAP(CGuideDlg, CDialog)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CGuideDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    ModifyStyle(WS_CAPTION, 0);
    ModifyStyleEx(WS_EX_WINDOWEDGE | WS_EX_DLGMODALFRAME, 0, SWP_FRAMECHANGED);
    return TRUE;
}

void CGuideDlg::ShowOver(CWnd* frame, const std::vector<CString>& files) {
    m_index = 0;
    m_pictures.clear();
    for (const CString& file : files) {
        CxImage picture(file, CXIMAGE_FORMAT_PNG);
        // Files that are no valid picture are left out, so m_index counts loaded pictures, not
        // names in the list.
        if (picture.IsValid())
            m_pictures.push_back(picture);
    }
    if (m_pictures.empty() || (!m_hWnd && !Create(351, frame)))
        return;
    CRect rect;
    frame->GetWindowRect(&rect);
    MoveWindow(&rect);
    ShowWindow(SW_SHOW);
    Invalidate();
}

void CGuideDlg::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    if (m_index < m_pictures.size())
        m_pictures[m_index].Draw(dc.m_hDC, area);
}

void CGuideDlg::OnLButtonDown(UINT keys, CPoint point) {
    if (++m_index < m_pictures.size())
        Invalidate();
    else
        ShowWindow(SW_HIDE);
    CDialog::OnLButtonDown(keys, point);
}
