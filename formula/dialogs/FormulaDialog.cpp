#include "formula/dialogs/FormulaDialog.h"

#include "formula/dialogs/Texts.h"
#include "helpers/text/StringTableRef.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "platform/user/ForeignText.h"

int ShowHint(const CString& text, UINT type) {
    return ::MessageBox(::GetActiveWindow(), text, SystemText(c_hintCaptionText), type);
}

int ShowHint(const char* literal, UINT type) {
    return ShowHint(text::InUsersCharacters(literal), type);
}

CString WindowText(const CWnd& window) {
    CString text;
    window.GetWindowText(text);
    return text;
}

CString Capitals(const CString& name) {
    return text::Upper(name.Str());
}

CFormulaIcons::CFormulaIcons() {
    constexpr int c_size = 16;
    constexpr COLORREF c_mask = RGB(0, 128, 128), c_blue = RGB(60, 120, 200), c_yellow = RGB(240, 185, 70);
    CClientDC screen(nullptr);
    CBitmap strip;
    strip.CreateCompatibleBitmap(&screen, 4 * c_size, c_size);
    {
        CDC dc;
        dc.CreateCompatibleDC(&screen);
        CBitmap* old = dc.SelectObject(&strip);
        dc.FillSolidRect(0, 0, 4 * c_size, c_size, c_mask);
        for (const int folder : {IndexType, Group}) {
            dc.FillSolidRect(folder * c_size + 1, 3, 6, 2, folder == Group ? c_yellow : c_blue);
            dc.FillSolidRect(folder * c_size + 1, 5, 14, 9, folder == Group ? c_yellow : c_blue);
        }
        for (int bar = 0; bar < 3; ++bar) {
            dc.FillSolidRect(Formula * c_size + 2 + 4 * bar, 9 - 3 * bar, 3, 5 + 3 * bar, RGB(220, 70, 60));
            dc.FillSolidRect(Fields * c_size + 2, 3 + 4 * bar, 12, 2, c_blue);
        }
        dc.SelectObject(old);
    }
    Create(c_size, c_size, ILC_COLOR32 | ILC_MASK, 4, 1);
    Add(&strip, c_mask);
}

bool MayPaste() {
    const std::string foreign = ForeignInClipboard();
    if (!foreign.empty())
        ShowHint(text::InUsersCharacters("公式不能保存字符%s，没有粘贴。", foreign), MB_ICONWARNING);
    return foreign.empty();
}

void CCompilerEditCtrl::Setup(UINT id, CWnd* dialog) {
    SubclassDlgItem(id, dialog);
    SetDefaultCharFormat({sizeof(CHARFORMAT), CFM_FACE | CFM_SIZE | CFM_COLOR, 0, 200, 0, "Courier New"});
    SetEventMask(GetEventMask() | ENM_CHANGE | ENM_SELCHANGE);
}

void CFormulaDialog::ShowItems(std::initializer_list<int> ids, bool show) {
    for (const int id : ids)
        GetDlgItem(id)->ShowWindow(show ? SW_SHOW : SW_HIDE);
}

CRect CFormulaDialog::ItemRect(int id) const {
    CRect rect;
    GetDlgItem(id)->GetWindowRect(&rect);
    ScreenToClient(&rect);
    return rect;
}
