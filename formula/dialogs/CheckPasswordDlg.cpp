/*
 * Asks for a password and compares it with the one kept, either before a protected formula is
 * opened or to confirm a new password. Both functions run the same modal dialog, which closes with
 * IDOK only after a match, so that result alone is the answer.
 */
#include "formula/dialogs/CheckPasswordDlg.h"

#include "formula/dialogs/FormulaDialog.h"
#include "formula/dialogs/Texts.h"
#include "formula/library/Password.h"
#include "formula/model/IndexFormula.h"
#include "helpers/text/StringTableRef.h"

namespace {

constexpr int c_password = 1012, c_label = 1064;
constexpr DialogItem c_items[] = {
    {"Static", "请将密码重新输入一遍", c_label, 10, 10, 160, 10},
    {"Edit", "", c_password, 10, 24, 160, 14, c_field | ES_PASSWORD},
    item::Button("确定", IDOK, 62, 50),
    item::Button("取消", IDCANCEL, 120, 50),
};
constexpr DialogTemplate c_dialog{"密码保护—请输入密码", 0, 0, 180, 72, item::c_dialog, c_items};
// The number 145 must equal the one passed to CFormulaDialog below, which finds the template by
// it.
const DialogResource c_resource(ThisModule(), 145, c_dialog);

class CCheckPasswordDlg : public CFormulaDialog {
public:
    CCheckPasswordDlg(const CString& kept, const CString& label, CWnd* parent)
        : CFormulaDialog(145, parent), m_kept(kept), m_label(label) {}

private:
    void Fill() override {
        // Limits typing to the length that the header sets for passwords.
        SendDlgItemMessage(c_password, EM_LIMITTEXT, c_passwordBytes);
        // The formula's name, when given, replaces the request to type the password again.
        if (!m_label.IsEmpty())
            SetDlgItemText(c_label, m_label);
    }
    void OnOK() override {
        // CDialog::OnOK closes the dialog, so it is called only on a match. Otherwise the dialog
        // stays open for another try.
        if (PasswordMatches(m_kept, ItemText(c_password)))
            return CDialog::OnOK();
        MessageBox(QuoteText(c_wrongPasswordText), SystemText(c_errorText), MB_ICONERROR);
        GetDlgItem(c_password)->SetFocus();
        // Selects the whole entry so that typing replaces it.
        SendDlgItemMessage(c_password, EM_SETSEL, 0, -1);
    }

    CString m_kept;
    CString m_label;
};

}  // namespace

bool MayOpenSource(const CIndexFormula& formula, CWnd* parent) {
    // The dialog is not even created for a formula without a password.
    return !formula.HasPassword() ||
           CCheckPasswordDlg(formula.GetPassword(), formula.GetName(), parent).DoModal() == IDOK;
}

bool ConfirmPassword(const CString& password, CWnd* parent) {
    return CCheckPasswordDlg(password, "", parent).DoModal() == IDOK;
}
