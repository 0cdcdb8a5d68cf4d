#pragma once

#include "helpers/window/PlainDialog.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/RichEdit.h"

// What the dialogs of the formulas share.

constexpr DWORD c_checkBox = BS_AUTOCHECKBOX | WS_TABSTOP;
constexpr DWORD c_field = WS_BORDER | WS_TABSTOP | ES_AUTOHSCROLL;
constexpr DWORD c_textPane = WS_BORDER | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL;
constexpr DWORD c_dropList = CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP;
constexpr DWORD c_tree = WS_BORDER | WS_TABSTOP | TVS_SHOWSELALWAYS;
constexpr DWORD c_reportList = WS_BORDER | WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS;

int ShowHint(const CString& text, UINT type = MB_ICONINFORMATION);  // under the caption 提示
int ShowHint(const char* literal, UINT type = MB_ICONINFORMATION);  // in the user's characters
CString WindowText(const CWnd& window);
CString Capitals(const CString& name);

// The small pictures of trees and lists.
class CFormulaIcons : public CImageList {
public:
    enum { IndexType, Group, Formula, Fields };
    CFormulaIcons();
};

// False: the clipboard has a character that no formula can keep, and the user knows it.
bool MayPaste();
template <class Field>
class CKeptText : public Field {
protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        const bool isRefused = message == WM_PASTE && !(this->GetStyle() & ES_READONLY) && !MayPaste();
        return isRefused ? 0 : Field::WindowProc(message, wParam, lParam);
    }
};

// The plain pane for messages and help.
class CCompilerEditCtrl : public CKeptText<CRichEditCtrl> {
public:
    void Setup(UINT id, CWnd* dialog);
};

class CFormulaDialog : public CPlainDialog {
protected:
    using CPlainDialog::CPlainDialog;

    CString ItemText(int id) const { return WindowText(*GetDlgItem(id)); }
    void ShowItems(std::initializer_list<int> ids, bool show);
    void EnableItem(int id, bool enable) { GetDlgItem(id)->EnableWindow(enable); }
    CRect ItemRect(int id) const;
};
