#include "tools/core/NameDialog.h"

#include "helpers/window/PlainDialog.h"
#include "tools/core/Services.h"

namespace {

constexpr int c_nameDialog = 7100, c_nameId = 101;

constexpr DialogItem c_nameItems[] = {
    item::Label("名称", 10, 14, 24),
    item::Edit(c_nameId, 36, 12, 144),
    item::Button("确定", IDOK, 76, 38),
    item::Button("取消", IDCANCEL, 130, 38),
};
constexpr DialogTemplate c_name{"", 0, 0, 190, 60, item::c_dialog, c_nameItems};
const DialogResource c_nameResource(ThisModule(), c_nameDialog, c_name);

class CNameDlg : public CPlainDialog {
public:
    explicit CNameDlg(CWnd* parent) : CPlainDialog(c_nameDialog, parent) {}

    CString m_caption, m_name;
    std::function<CString(const CString&)> m_refusal;

private:
    void Fill() override {
        SetWindowText(m_caption);
        SetDlgItemText(c_nameId, m_name);
    }
    void OnOK() override {
        m_name = TrimmedText(*this, c_nameId);
        const CString refusal = m_name.IsEmpty() ? CString("请输入名称！") : m_refusal ? m_refusal(m_name) : CString();
        if (refusal.IsEmpty())
            return CDialog::OnOK();
        tools::Tell(refusal);
        GotoDlgCtrl(GetDlgItem(c_nameId));
    }
};

}  // namespace

CString AskForName(CWnd* parent, const CString& caption, const CString& proposal,
                   std::function<CString(const CString&)> refusal) {
    CNameDlg dialog(parent);
    dialog.m_caption = caption;
    dialog.m_name = proposal;
    dialog.m_refusal = std::move(refusal);
    return dialog.DoModal() == IDOK ? dialog.m_name : CString();
}
