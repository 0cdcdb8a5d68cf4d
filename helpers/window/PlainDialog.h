#pragma once

#include <initializer_list>
#include <vector>

#include "helpers/window/Background.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dialog.h"
#include "platform/user/Resources.h"

// The controls of our templates, at the sizes that most have.
namespace item {

constexpr DWORD c_dialog = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
constexpr DWORD c_page = WS_CHILD | WS_CAPTION;

constexpr DialogItem Label(const char* text, int x, int y, int width, int id = -1) {
    return {"Static", text, id, x, y, width, 9, SS_LEFT | SS_NOPREFIX};
}
constexpr DialogItem Button(const char* text, int id, int x, int y, int width = 50) {
    return {"Button", text, id, x, y, width, 14, (id == IDOK ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON) | WS_TABSTOP};
}
constexpr DialogItem Check(const char* text, int id, int x, int y, int width) {
    return {"Button", text, id, x, y, width, 11, BS_AUTOCHECKBOX | WS_TABSTOP};
}
constexpr DialogItem Edit(int id, int x, int y, int width, DWORD style = 0) {
    return {"Edit", "", id, x, y, width, 13, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP | style};
}
constexpr DialogItem Combo(int id, int x, int y, int width) {
    return {"ComboBox", "", id, x, y, width, 140, CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP};
}
constexpr DialogItem List(int id, int x, int y, int width, int height, DWORD style = LVS_SINGLESEL) {
    return {
        WC_LISTVIEW, "",    id,     x,
        y,           width, height, LVS_REPORT | LVS_SHOWSELALWAYS | LVS_NOSORTHEADER | WS_BORDER | WS_TABSTOP | style};
}

}  // namespace item

// Puts the entries into a combo box of the dialog and chooses one. Texts of the program appear in the user's
// characters.
void FillCombo(CWnd& dialog, int id, const std::vector<CString>& entries, int chosen);
void FillCombo(CWnd& dialog, int id, std::initializer_list<const char*> texts, int chosen);
int ComboChoice(const CWnd& dialog, int id);
CString TrimmedText(const CWnd& dialog, int id);

// A dialog as most are: it wears the skin and opens in the middle of its owner.
class CPlainDialog : public CDialog {
public:
    using CDialog::CDialog;

    // For one that does not block: made at the first call, in front at each.
    void ShowModeless(CWnd* owner);
    // For InBackground. What is asked ends with the window, not with the object.
    const CMailbox::Address& GetMailbox() const { return m_mailbox.GetAddress(); }

protected:
    virtual void Fill() {}  // the controls, before they get the skin

    BOOL OnInitDialog() override;
    void PostNcDestroy() override { m_mailbox.Renew(); }

private:
    CMailbox m_mailbox;
};
