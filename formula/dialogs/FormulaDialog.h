#pragma once

#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/RichEdit.h"
#include "platform/user/Resources.h"

// What the dialogs of the formulas share.

constexpr DWORD c_dialogStyle = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
constexpr DWORD c_defaultButton = BS_DEFPUSHBUTTON | WS_TABSTOP;
constexpr DWORD c_checkBox = BS_AUTOCHECKBOX | WS_TABSTOP;
constexpr DWORD c_field = WS_BORDER | WS_TABSTOP | ES_AUTOHSCROLL;
constexpr DWORD c_textPane = WS_BORDER | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL;
constexpr DWORD c_dropList = CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP;
constexpr DWORD c_tree = WS_BORDER | WS_TABSTOP | TVS_SHOWSELALWAYS;
constexpr DWORD c_reportList = WS_BORDER | WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS;

CString QuoteText(int id);
CString SystemText(int id);
int ShowHint(const CString& text, UINT type = MB_ICONINFORMATION);  // under the caption 提示
CString WindowText(const CWnd& window);
CString Capitals(const CString& name);

// The small pictures of trees and lists.
class CFormulaIcons : public CImageList {
public:
    enum { IndexType, Group, Formula, Fields };
    CFormulaIcons();
};

// The plain pane for messages and help.
class CCompilerEditCtrl : public CRichEditCtrl {
public:
    void Setup(UINT id, CWnd* dialog);
};

class CFormulaDialog : public CDialog {
protected:
    using CDialog::CDialog;

    void ApplySkin();  // at the end of OnInitDialog
    CString ItemText(int id) const { return WindowText(*GetDlgItem(id)); }
    void ShowItems(std::initializer_list<int> ids, bool show);
    void EnableItem(int id, bool enable) { GetDlgItem(id)->EnableWindow(enable); }
    CRect ItemRect(int id) const;
};
