#include "helpers/window/SecurityMark.h"

#include <algorithm>

#include "config/FindSettings.h"
#include "helpers/window/Monitor.h"
#include "helpers/window/LossOfWork.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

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

const QxCodeMark* FindMark(const common::CodeID& code) {
    IQxUserDataCfg* marks = FindSettings(&IQXInterfaceMng::GetUserDataCfg);
    return marks ? marks->GetCodeMark(code.toFullString().c_str()) : nullptr;
}

void StoreMark(const common::CodeID& code, int type, const CString& text) {
    QxCodeMark mark{type, {}, text};
    text::Copy(mark.code, code.toFullString());
    if (IQxUserDataCfg* marks = FindSettings(&IQXInterfaceMng::GetUserDataCfg))
        marks->SetCodeMark(&mark);
}

void RemoveMark(const common::CodeID& code) {
    if (IQxUserDataCfg* marks = FindSettings(&IQXInterfaceMng::GetUserDataCfg))
        marks->RemoveCodeMark(code.toFullString());
}

bool MayDropMarkTexts(const std::vector<common::CodeID>& codes, const CString& known) {
    std::vector<CString> lost;
    int bytes = 0;
    for (const common::CodeID& code : codes) {
        const QxCodeMark* mark = FindMark(code);
        if (!mark || mark->text.IsEmpty() || mark->text == known)
            continue;
        lost.push_back(mark->text);
        bytes += mark->text.GetLength();
    }
    if (bytes <= c_quicklyTyped)
        return true;
    const CString others = lost.size() > 1 ? text::InUsersCharacters("等%d条", lost.size()) : CString();
    const CString question = text::InUsersCharacters(
        "标记文字“%s”%s将被删除，是否继续？", std::string(text::Cut(lost.front().Str(), 2 * c_quicklyTyped)), others);
    return ::MessageBox(::GetActiveWindow(), question, "提示", MB_ICONQUESTION | MB_YESNO) == IDYES;
}

BEGIN_MESSAGE_MAP(CMarkContentDlg, CPlainDialog)
ON_WM_SIZE()
END_MESSAGE_MAP()

CMarkContentDlg::CMarkContentDlg(const CString& text, CWnd* parent, std::optional<CPoint> screen)
    : CPlainDialog(c_dialog, parent), m_position(screen), m_text(text) {}

void CMarkContentDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_edit, m_edit);
    DDX_Text(dx, c_edit, m_text);
}

BOOL CMarkContentDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    if (m_position) {
        CRect frame;
        GetWindowRect(&frame);
        // Its buttons stay on the screen when it opens at the last row.
        const CRect screen(MonitorAt(*m_position).rcWork);
        const int left = std::min<int>(m_position->x, screen.right - frame.Width());
        const int top = std::min<int>(m_position->y, screen.bottom - frame.Height());
        SetWindowPos(nullptr, left, top, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    }
    Arrange();
    m_edit.SetFocus();
    m_edit.SetSel(m_text.GetLength(), m_text.GetLength());
    return FALSE;
}

void CMarkContentDlg::OnCancel() {
    CString text;
    m_edit.GetWindowText(text);
    if (MayDiscard(*this, text.GetLength() > c_quicklyTyped && text != m_text, "标记文字"))
        CPlainDialog::OnCancel();
}

void CMarkContentDlg::OnSize(UINT type, int width, int height) {
    CDialog::OnSize(type, width, height);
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
