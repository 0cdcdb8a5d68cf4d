#include "platform/mfc/CommonDialog.h"

CString CCommonDialog::TextOf(int id) const {
    CString text;
    GetDlgItemText(id, text);
    return text;
}

bool CCommonDialog::Ask(const CString& question) {
    CString caption;
    GetWindowText(caption);
    return MessageBox(question, caption, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

void CCommonDialog::Tell(const CString& text) {
    CString caption;
    GetWindowText(caption);
    MessageBox(text, caption, MB_OK | MB_ICONWARNING);
}
