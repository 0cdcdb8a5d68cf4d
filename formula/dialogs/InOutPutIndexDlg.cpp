#include "formula/dialogs/InOutPutIndexDlg.h"

#include <utility>

#include "formula/dialogs/CheckPasswordDlg.h"
#include "formula/dialogs/Texts.h"
#include "formula/library/Password.h"
#include "formula/model/FormulaText.h"
#include "formula/service/FormulaCore.h"
#include "helpers/text/StringTableRef.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"

namespace {

enum { c_description = 1002, c_formulas = 1017, c_usage = 1036, c_all = 1040 };
enum { c_overwrite = 1044, c_ignore, c_hint, c_none, c_source };

constexpr DialogItem c_items[] = {
    {WC_TREEVIEW, "", c_formulas, 0, 0, 205, 231, c_tree},
    item::Button("全部选中", c_all, 210, 3),
    {"Button", "全部取消", c_none, 210, 3, 50, 14, WS_TABSTOP, 0, true},
    {"Button", "忽略同名", c_ignore, 269, 5, 56, 10, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "覆盖同名(非系统)", c_overwrite, 269, 23, 90, 10, BS_AUTORADIOBUTTON},
    {"Edit", "", c_description, 207, 64, 166, 14, c_field | ES_READONLY | WS_GROUP},
    {RICHEDIT_CLASS, "", c_usage, 207, 78, 166, 79, c_textPane | ES_READONLY},
    {RICHEDIT_CLASS, "", c_source, 208, 159, 166, 72, c_textPane | ES_READONLY},
    {"Static", "系统存在同名公式,再次点击可以更名", c_hint, 3, 235, 160, 8, 0, 0, true},
    item::Button("确定", IDOK, 255, 235),
    item::Button("取消", IDCANCEL, 324, 235),
};
constexpr DialogTemplate c_dialog{"导出公式", 0, 0, 378, 253, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), 140, c_dialog);

// What the editor would say of a name; empty for a good one.
CString RefusalOf(const CString& name) {
    if (name.GetLength() > c_longestName)
        return text::InUsersCharacters("公式名称过长");
    const int fault = FaultInName(name);
    return fault ? QuoteText(fault) : CString();
}

}  // namespace

BEGIN_MESSAGE_MAP(CInOutPutIndexDlg, CFormulaDialog)
ON_BN_CLICKED(c_all, OnCheckAll)
ON_BN_CLICKED(c_none, OnCheckNone)
ON_NOTIFY(NM_CLICK, c_formulas, OnClick)
ON_NOTIFY(TVN_KEYDOWN, c_formulas, OnKey)
ON_NOTIFY(TVN_SELCHANGED, c_formulas, OnSelectionChanged)
ON_NOTIFY(TVN_ENDLABELEDIT, c_formulas, OnLabelEdited)
END_MESSAGE_MAP()

void CInOutPutIndexDlg::Fill() {
    m_tree.SubclassDlgItem(c_formulas, this);
    m_usage.Setup(c_usage, this);
    m_source.Setup(c_source, this);
    CheckDlgButton(c_ignore, TRUE);
}

BOOL CInOutPutIndexDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    Facette_SubclassWindow(GetDlgItem(c_hint)->m_hWnd, "redstatic");
    return TRUE;
}

void CInOutPutIndexDlg::OnOK() {
    const CString hint = ItemText(c_hint);
    const BOOL wasHinting = GetDlgItem(c_hint)->IsWindowVisible();
    SetDlgItemText(c_hint, QuoteText(c_processingText) + "......");
    ShowItems({c_hint}, true);
    UpdateWindow();
    if (Exchange())
        return CDialog::OnOK();
    if (!GetSafeHwnd())
        return;
    SetDlgItemText(c_hint, hint);
    ShowItems({c_hint}, wasHinting);
}

std::vector<std::shared_ptr<CIndexFormula>> CInOutPutIndexDlg::GetChecked() const {
    std::vector<std::shared_ptr<CIndexFormula>> checked;
    for (const HTREEITEM item : m_tree.GetItemsBelow()) {
        const std::shared_ptr<CIndexFormula> formula = m_tree.GetNode(item).formula;
        if (formula && m_tree.GetCheck(item))
            checked.push_back(formula);
    }
    return checked;
}

void CInOutPutIndexDlg::CheckAll(bool check) {
    ShowItems({c_all}, !check);
    ShowItems({c_none}, check);
    for (const HTREEITEM item : m_tree.GetItemsBelow())
        m_tree.SetCheck(item, check);
}

// The box of the item itself changes after this.
void CInOutPutIndexDlg::ToggleBelow(HTREEITEM toggled) {
    for (const HTREEITEM item : m_tree.GetItemsBelow(toggled))
        m_tree.SetCheck(item, !m_tree.GetCheck(toggled));
}

// A second click on a name renames, where the tree allows it.
void CInOutPutIndexDlg::OnClick(NMHDR*, LRESULT* result) {
    *result = 0;
    CPoint point;
    GetCursorPos(&point);
    m_tree.ScreenToClient(&point);
    UINT part = 0;
    const HTREEITEM clicked = m_tree.HitTest(point, &part);
    const HTREEITEM label = part & TVHT_ONITEMLABEL ? clicked : nullptr;
    if (std::exchange(m_clickedLabel, label) == label && m_tree.GetNode(label).formula)
        m_tree.PostMessage(TVM_EDITLABEL, 0, reinterpret_cast<LPARAM>(label));
    if (clicked && part & TVHT_ONITEMSTATEICON)
        ToggleBelow(clicked);
}

void CInOutPutIndexDlg::OnKey(NMHDR* notice, LRESULT* result) {
    *result = 0;
    const HTREEITEM selected = m_tree.GetSelectedItem();
    if (selected && reinterpret_cast<NMTVKEYDOWN*>(notice)->wVKey == VK_SPACE)
        ToggleBelow(selected);
}

void CInOutPutIndexDlg::OnSelectionChanged(NMHDR*, LRESULT*) {
    const CIndexFormula none;
    const std::shared_ptr<CIndexFormula> selected = m_tree.GetSelectedNode().formula;
    const CIndexFormula& formula = selected ? *selected : none;
    SetDlgItemText(c_description, formula.GetDescription());
    m_usage.SetWindowText(formula.GetUsage());
    m_source.SetWindowText(formula.HasPassword() ? CString() : formula.GetContent());
    ShowItems({c_hint}, IsNameTaken(formula));
}

void CInOutPutIndexDlg::OnLabelEdited(NMHDR* notice, LRESULT* result) {
    *result = FALSE;
    const TVITEM& item = reinterpret_cast<NMTVDISPINFO*>(notice)->item;
    const std::shared_ptr<CIndexFormula> formula = m_tree.GetNode(item.hItem).formula;
    if (!formula || !item.pszText || formula->GetName().CompareNoCase(item.pszText) == 0)
        return;
    Rename(*formula, Capitals(item.pszText));
    m_tree.RefreshFormula(formula.get());
    ShowItems({c_hint}, IsNameTaken(*formula));
}

bool CImportIndexDlg::ReadFile(const CString& path) {
    CConfigBase document;
    document.LoadExchanged(path);
    m_types = CFormulaDocument::ReadTypes(document, userLayer);
    for (const std::shared_ptr<CIndexFormula>& formula : CFormulaDocument::ReadFormulas(document, userLayer)) {
        formula->ModifyStyle(0, STYLE_SYSTEM);  // the user's file would not keep its source
        formula->SetPassword(AsHash(formula->GetPassword()));
        m_store.Add(formula);
    }
    return !m_types.empty();
}

void CImportIndexDlg::Fill() {
    CInOutPutIndexDlg::Fill();
    SetWindowText(QuoteText(c_importFormulasText));
    m_tree.Rebuild(m_types, m_store, VIEW_LIBRARY | VIEW_NAME_ONLY, TVS_CHECKBOXES | TVS_EDITLABELS);
}

bool CImportIndexDlg::IsNameTaken(const CIndexFormula& formula) const {
    return m_core.GetStore().Lookup(formula.GetName(), formula.GetIndexType());
}

void CImportIndexDlg::Rename(CIndexFormula& formula, const CString& name) {
    const CString refusal =
        m_store.Lookup(name, formula.GetIndexType()) ? QuoteText(c_nameExistsText) : RefusalOf(name);
    if (!refusal.IsEmpty()) {
        ShowHint(refusal, MB_ICONWARNING);
        return;
    }
    const std::shared_ptr<CIndexFormula> kept = m_store.Remove(formula.GetName(), formula.GetIndexType());
    kept->SetName(name);
    m_store.Add(kept);
}

bool CImportIndexDlg::Exchange() {
    CString faulty, misnamed, lost;
    std::vector<std::shared_ptr<CIndexFormula>> wanted;
    for (const std::shared_ptr<CIndexFormula>& checked : GetChecked()) {
        const CIndexFormula* namesake = m_core.GetStore().Lookup(checked->GetName(), checked->GetIndexType());
        if (namesake && (namesake->IsSystem() || !IsDlgButtonChecked(c_overwrite)))
            continue;
        wanted.push_back(checked);
        if (namesake && namesake->GetContent() != checked->GetContent())
            lost += " " + checked->GetName();
        if (!RefusalOf(checked->GetName()).IsEmpty())
            misnamed += " " + checked->GetName();
    }
    if (!misnamed.IsEmpty()) {
        ShowHint(text::InUsersCharacters("以下公式的名称不能使用，请再次点击名称更改：%s", misnamed), MB_ICONWARNING);
        return false;
    }
    if (!lost.IsEmpty() && ShowHint(text::InUsersCharacters("以下公式将被文件中的同名公式覆盖，是否继续？%s", lost),
                                    MB_ICONQUESTION | MB_YESNO) != IDYES)
        return false;
    for (const std::shared_ptr<CIndexFormula>& checked : wanted) {
        const std::shared_ptr<CIndexFormula> formula = checked->Clone();
        if (CompileFormula(*formula))
            m_chosen.push_back(formula);
        else
            faulty += " " + formula->GetName();
    }
    if (!faulty.IsEmpty())
        ShowHint(text::InUsersCharacters("以下公式编译失败，未导入：%s", faulty), MB_ICONWARNING);
    else if (m_chosen.empty())
        ShowHint("没有导入任何公式。");
    return !m_chosen.empty();
}

void CExportIndexDlg::Fill() {
    CInOutPutIndexDlg::Fill();
    SetWindowText(QuoteText(c_exportFormulasText));
    ShowItems({c_ignore, c_overwrite}, false);
    m_tree.Rebuild(m_core.GetIndexTypes(), m_core.GetStore(), VIEW_LIBRARY | VIEW_CALCULATED, TVS_CHECKBOXES);
}

// How many are on disk afterwards. Others that the file holds stay.
int CExportIndexDlg::Write(const std::vector<std::shared_ptr<CIndexFormula>>& formulas) {
    CConfigBase document;
    document.LoadExchanged(m_path);
    int written = 0;
    for (const std::shared_ptr<CIndexFormula>& formula : formulas) {
        const std::shared_ptr<CIndexFormula> copy = formula->Clone();
        copy->SetPassword(AsHash(copy->GetPassword()));
        written += CFormulaDocument(document, m_core.GetIndexTypes()).Write(*copy, true);
    }
    return document.StoreExchanged(m_path) ? written : 0;
}

bool CExportIndexDlg::Exchange() {
    const std::vector<std::shared_ptr<CIndexFormula>> checked = GetChecked();
    if (checked.empty()) {
        ShowHint(QuoteText(c_nothingToExportText));
        return false;
    }
    for (const std::shared_ptr<CIndexFormula>& formula : checked) {
        if (!MayOpenSource(*formula, this))
            return false;
    }
    const int written = Write(checked);
    if (written == 0) {
        ShowHint(text::InUsersCharacters("公式文件保存失败：%s", m_path), MB_ICONWARNING);
        return false;
    }
    CString text;
    text.Format(QuoteText(c_countOfExportedText), written);
    ShowHint(text);
    return true;
}
