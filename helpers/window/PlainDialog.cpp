/*
 * Fills and reads dialog controls by their ids, and gives plain dialogs their common start: Fill,
 * then the skin, then centring. ShowModeless creates the window if there is none and otherwise
 * brings the existing one to the front.
 */
#include "helpers/window/PlainDialog.h"

#include "platform/text/Language.h"
#include "skin/Facette.h"

void FillCombo(CWnd& dialog, int id, const std::vector<CString>& entries, int chosen) {
    dialog.SendDlgItemMessage(id, CB_RESETCONTENT);
    for (const CString& entry : entries)
        dialog.SendDlgItemMessage(id, CB_ADDSTRING, 0, LPARAM(entry.GetString()));
    // An index of -1 leaves nothing chosen; ComboChoice then returns -1, too.
    dialog.SendDlgItemMessage(id, CB_SETCURSEL, chosen);
}

void FillCombo(CWnd& dialog, int id, std::initializer_list<const char*> texts, int chosen) {
    std::vector<CString> entries;
    for (const char* written : texts)
        entries.push_back(text::InUsersCharacters(written));
    FillCombo(dialog, id, entries, chosen);
}

int ComboChoice(const CWnd& dialog, int id) {
    return static_cast<int>(::SendDlgItemMessage(dialog, id, CB_GETCURSEL, 0, 0));
}

CString TrimmedText(const CWnd& dialog, int id) {
    CString text;
    dialog.GetDlgItemText(id, text);
    return text.Trim(" \t\r\n　");  // an input method types wide blanks, too
}

BOOL CPlainDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    Fill();
    Facette_Init(m_hWnd, TRUE);
    CenterWindow();
    return TRUE;
}

// The owner may be on another monitor by now. Else the window stays where the user has put it.
static bool IsOverOwner(const CWnd& window) {
    const CWnd* owner = window.GetParent();
    CRect own, place, common;
    window.GetWindowRect(&own);
    // Without an owner the rectangle stays empty and overlaps nothing, so the window is centred.
    if (owner)
        owner->GetWindowRect(&place);
    return common.IntersectRect(&own, &place);
}

void CPlainDialog::ShowModeless(CWnd* owner) {
    // CDialog's constructor keeps the template's id in m_nIDHelp, so Create can use it later.
    if (!m_hWnd && !Create(m_nIDHelp, owner))
        return;
    if (!IsWindowVisible() && !IsOverOwner(*this))
        CenterWindow();
    ShowWindow(IsIconic() ? SW_RESTORE : SW_SHOW);
    SetActiveWindow();
    // A field of the dialog that already has the focus keeps it; otherwise the first tab stop gets
    // it.
    if (!::IsChild(m_hWnd, ::GetFocus()))
        GotoDlgCtrl(GetNextDlgTabItem(nullptr));
}
