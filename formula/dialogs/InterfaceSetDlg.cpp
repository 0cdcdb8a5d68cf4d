/*
 * Edits a copy of the formula editor's settings and stores it only on OK, so Cancel leaves the
 * settings as they were. The combo chooses which colour item of the copy the two colour buttons
 * show, and m_shown remembers that item. A newly picked colour lives only in the buttons until
 * TakeColors moves it into the copy. That has to happen before another item is shown and before
 * the copy is stored.
 */
#include "formula/dialogs/InterfaceSetDlg.h"

namespace {

enum { c_lineNumbers = 1050, c_functionTips, c_colors, c_fore, c_back, c_restore };

constexpr DialogItem c_items[] = {
    {"Button", "编辑习惯", -1, 7, 6, 226, 34, BS_GROUPBOX},
    {"Button", "显示行号", c_lineNumbers, 16, 20, 70, 12, c_checkBox},
    {"Button", "显示函数提示", c_functionTips, 110, 20, 80, 12, c_checkBox},
    {"Button", "语法颜色", -1, 7, 46, 226, 52, BS_GROUPBOX},
    {"Static", "颜色组:", -1, 16, 60, 50, 10},
    item::Combo(c_colors, 16, 73, 84),
    {"Static", "文本颜色", -1, 110, 60, 50, 10},
    item::Button("", c_fore, 110, 73),
    {"Static", "背景颜色", -1, 170, 60, 50, 10},
    item::Button("", c_back, 170, 73),
    item::Button("恢复缺省值", c_restore, 7, 106, 58),
    item::Button("确定", IDOK, 125, 106),
    item::Button("取消", IDCANCEL, 183, 106),
};
constexpr DialogTemplate c_dialog{"界面设置", 0, 0, 240, 127, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), 141, c_dialog);

}  // namespace

BEGIN_MESSAGE_MAP(CInterfaceSetDlg, CFormulaDialog)
ON_BN_CLICKED(c_restore, OnRestore)
ON_CBN_SELCHANGE(c_colors, OnItemChanged)
END_MESSAGE_MAP()

void CInterfaceSetDlg::Fill() {
    m_items.SubclassDlgItem(c_colors, this);
    m_fore.SubclassDlgItem(c_fore, this);
    m_back.SubclassDlgItem(c_back, this);
    m_fore.EnableOtherButton("Other");
    m_back.EnableOtherButton("Other");
    // The selected row later serves as an index into colors, so the rows must keep the order of
    // that list.
    for (const CFormulaColorItem& item : m_edited.colors)
        m_items.AddString(item.name);
    m_items.SetCurSel(0);
    ShowSettings();
}

void CInterfaceSetDlg::ShowSettings() {
    CheckDlgButton(c_lineNumbers, m_edited.displayLineNum);
    CheckDlgButton(c_functionTips, m_edited.displayFunTip);
    ShowColors();
}

void CInterfaceSetDlg::ShowColors() {
    const CFormulaColorItem& item = m_edited.colors[m_shown];
    m_fore.SetColor(item.fore);
    m_back.SetColor(item.back);
    // The background item has no text of its own, so only its back colour can be picked.
    m_fore.EnableWindow(item.id != CFormulaColorItem::Background);
}

void CInterfaceSetDlg::TakeColors() {
    m_edited.colors[m_shown].fore = m_fore.GetColor();
    m_edited.colors[m_shown].back = m_back.GetColor();
}

void CInterfaceSetDlg::OnItemChanged() {
    // Must run while m_shown still names the old item: going from item 0 to 2, the buttons'
    // colours belong in colors[0].
    TakeColors();
    // Without a selection GetCurSel gives -1, which would become a huge index in the unsigned
    // m_shown.
    m_shown = std::max(m_items.GetCurSel(), 0);
    ShowColors();
}

void CInterfaceSetDlg::OnRestore() {
    m_edited = m_settings.GetDefaults();
    ShowSettings();
}

void CInterfaceSetDlg::OnOK() {
    TakeColors();
    m_edited.displayLineNum = IsDlgButtonChecked(c_lineNumbers);
    m_edited.displayFunTip = IsDlgButtonChecked(c_functionTips);
    m_settings.Set(m_edited);
    CDialog::OnOK();
}
