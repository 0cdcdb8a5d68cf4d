/*
 * Runs a small box for editing a text at a given point of the screen. DDX carries the text between
 * m_text and the edit control in both directions. Arrange lays the controls out in pixels, once
 * from OnInitDialog and again from OnSize.
 */
#include "reports/dialogs/MarkContentDlg.h"

#include <algorithm>

#include "reports/dialogs/DialogParts.h"

namespace {

constexpr int c_dialog = 2007, c_edit = 2000;
constexpr DialogItem c_items[] = {
    {"Edit", "", c_edit, 7, 7, 136, 86, ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | WS_BORDER | WS_TABSTOP},
    item::Button("确定", IDOK, 36, 97),
    item::Button("取消", IDCANCEL, 93, 97),
};
constexpr DialogTemplate c_template{"输入标记文本内容", 0, 0, 150, 118, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), c_dialog, c_template);

}  // namespace

BEGIN_MESSAGE_MAP(CMarkContentDlg, CPlainDialog)
ON_WM_SIZE()
END_MESSAGE_MAP()

CMarkContentDlg::CMarkContentDlg(CPoint screen, const CString& text)
    : CPlainDialog(c_dialog), m_position(screen), m_text(text) {}

void CMarkContentDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_edit, m_edit);
    DDX_Text(dx, c_edit, m_text);
}

BOOL CMarkContentDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    CRect frame;
    GetWindowRect(&frame);
    // Its buttons stay on the screen when it opens at the last row.
    const int left = std::min<int>(m_position.x, ::GetSystemMetrics(SM_CXSCREEN) - frame.Width());
    // On a screen 1080 high, a frame 240 high that is asked for at 1000 opens at 840.
    const int top = std::min<int>(m_position.y, ::GetSystemMetrics(SM_CYSCREEN) - frame.Height());
    SetWindowPos(nullptr, left, top, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    Arrange();
    m_edit.SetFocus();
    m_edit.SetSel(m_text.GetLength(), m_text.GetLength());
    // FALSE keeps the focus on the edit; TRUE would let the system give it to the first control.
    return FALSE;
}

void CMarkContentDlg::OnSize(UINT type, int width, int height) {
    CDialog::OnSize(type, width, height);
    // WM_SIZE can come before DDX has attached m_edit, when Arrange could not move it.
    if (m_edit.GetSafeHwnd())
        Arrange();
}

void CMarkContentDlg::Arrange() {
    CRect client;
    GetClientRect(&client);
    GetDlgItem(IDOK)->MoveWindow(client.right - 200, client.bottom - 40, 80, 30, FALSE);
    GetDlgItem(IDCANCEL)->MoveWindow(client.right - 100, client.bottom - 40, 80, 30, FALSE);
    m_edit.MoveWindow(0, 0, client.Width(), client.Height() - 50, FALSE);
    Invalidate();
}
