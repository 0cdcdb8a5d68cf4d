#include "formula/dialogs/FormulaManagerDlg.h"

#include "formula/dialogs/FormulaCommands.h"
#include "formula/dialogs/InOutPutIndexDlg.h"
#include "formula/dialogs/InterfaceSetDlg.h"
#include "formula/dialogs/Texts.h"
#include "formula/service/FormulaCore.h"
#include "helpers/text/StringTableRef.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Language.h"

namespace {

enum { c_new = 1019, c_modify, c_delete, c_import, c_export, c_find = 1074, c_editorSettings };

constexpr DialogItem c_items[] = {
    {WC_TABCONTROL, "", CLibraryTabsDlg::c_tabs, 0, 0, 256, 16, WS_TABSTOP},
    {WC_TREEVIEW, "", CLibraryTabsDlg::c_systemTree, 0, 16, 258, 285, c_tree},
    {WC_TREEVIEW, "", CLibraryTabsDlg::c_allTree, 0, 16, 258, 285, c_tree},
    {WC_TREEVIEW, "", CLibraryTabsDlg::c_userTree, 0, 16, 258, 285, c_tree},
    item::Button("新建", c_new, 262, 13, 43),
    item::Button("修改", c_modify, 262, 37, 43),
    item::Button("删除", c_delete, 262, 61, 43),
    item::Button("查找", c_find, 262, 85, 43),
    item::Button("导入公式", c_import, 262, 109, 43),
    item::Button("导出公式", c_export, 262, 133, 43),
    item::Button("界面设置", c_editorSettings, 262, 265, 43),
    item::Button("关闭", IDOK, 262, 287, 43),
};
constexpr DialogTemplate c_dialog{"公式管理器", 0, 0, 309, 305, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), 130, c_dialog);

// The formulas of a file stay in it, and go along to whoever receives it.
bool MayExportTo(const CString& path) {
    if (!files::Exists(path.Str()))
        return true;
    CConfigBase document;
    document.LoadExchanged(path);
    const size_t count = CFormulaDocument::ReadFormulas(document, userLayer).size();
    const std::string name = paths::FileName(path.Str());
    const CString question =
        count ? text::InUsersCharacters("%s 已存在，其中有%d个公式。\n保留这些公式，并将选中的公式添加到该文件吗？",
                                        name, count)
              : text::InUsersCharacters("%s 已存在。\n要替换它吗？", name);
    return ShowHint(question, MB_ICONQUESTION | MB_YESNO) == IDYES;
}

}  // namespace

BEGIN_MESSAGE_MAP(CFormulaManagerDlg, CLibraryTabsDlg)
ON_BN_CLICKED(c_new, OnNew)
ON_BN_CLICKED(c_modify, OnModify)
ON_BN_CLICKED(c_delete, OnDelete)
ON_BN_CLICKED(c_find, OnFind)
ON_BN_CLICKED(c_import, OnImport)
ON_BN_CLICKED(c_export, OnExport)
ON_BN_CLICKED(c_editorSettings, OnEditorSettings)
END_MESSAGE_MAP()

void CFormulaManagerDlg::Fill() {
    BuildTrees();
}

void CFormulaManagerDlg::ShowNode(const CRootInfo& node) {
    const bool hasSource = node.formula && !node.formula->IsOfServers();
    EnableItem(c_modify, hasSource);
    EnableItem(c_delete, hasSource);
}

void CFormulaManagerDlg::ShowInTrees(CIndexFormula* formula) {
    if (!formula)
        return;
    for (CFormulaTreeCtrl& tree : m_trees)
        tree.RefreshFormula(formula);
    if (!GetCurrentTree().FindItem(formula))
        ShowTree(c_allTab);
}

void CFormulaManagerDlg::OnNew() {
    const CRootInfo node = GetCurrentTree().GetSelectedNode();
    if (node.kind != CRootInfo::None)
        ShowInTrees(WriteNewFormula(m_core, node.indexType, node.group, this));
}

void CFormulaManagerDlg::OnModify() {
    const std::shared_ptr<CIndexFormula> formula = GetCurrentTree().GetSelectedNode().formula;
    if (formula && EditFormula(m_core, *formula, this))
        ShowInTrees(formula.get());
}

void CFormulaManagerDlg::OnDelete() {
    const std::shared_ptr<CIndexFormula> formula = GetCurrentTree().GetSelectedNode().formula;
    if (!formula)
        return;
    if (formula->IsSystem()) {
        ShowHint(QuoteText(c_systemFormulaStaysText), MB_ICONWARNING);
        return;
    }
    for (CFormulaTreeCtrl& tree : m_trees)
        tree.RemoveFormula(formula.get());
    if (!SendIndexNotify(NOTIFY_DELETED, formula.get()))
        ShowInTrees(formula.get());
    ShowNode(GetCurrentTree().GetSelectedNode());
}

void CFormulaManagerDlg::OnFind() {
    const CString keyword = GetCurrentTree().Find(true);
    for (CFormulaTreeCtrl& tree : m_trees)
        tree.SetKeyword(keyword);
}

// Deleting moves the selection on: a second click, or a key that is held, would take the next formula too.
bool CFormulaManagerDlg::IsSecondPress(const MSG& message) {
    constexpr LPARAM c_wasDown = 0x40000000;
    if (message.hwnd != GetDlgItem(c_delete)->GetSafeHwnd())
        return false;
    if (message.message == WM_KEYDOWN)
        return message.lParam & c_wasDown;
    return (message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK) &&
           message.time - std::exchange(m_pressed, message.time) < GetDoubleClickTime();
}

BOOL CFormulaManagerDlg::PreTranslateMessage(MSG* message) {
    if (IsSecondPress(*message))
        return TRUE;
    if (message->message != WM_KEYDOWN || message->wParam != VK_F3)
        return CDialog::PreTranslateMessage(message);
    GetCurrentTree().Find(false);
    return TRUE;
}

CString CFormulaManagerDlg::AskFile(bool open) {
    const CString filter = QuoteText(c_formulaFilesText);
    // Only a new file gets an ending: one that is there may have none.
    CFileDialog dialog(open, open ? nullptr : "xml", nullptr, OFN_HIDEREADONLY, filter, this);
    if (dialog.DoModal() != IDOK)
        return {};
    return open || MayExportTo(dialog.GetPathName()) ? dialog.GetPathName() : AskFile(open);
}

void CFormulaManagerDlg::OnImport() {
    const CString path = AskFile(true);
    if (path.IsEmpty())
        return;
    CImportIndexDlg dialog(m_core, this);
    if (!dialog.ReadFile(path)) {
        ShowHint(QuoteText(c_unknownVersionText));
        return;
    }
    if (dialog.DoModal() != IDOK)
        return;
    for (const std::shared_ptr<CIndexFormula>& imported : dialog.GetChosen()) {
        CIndexFormula* known = m_core.GetStore().Lookup(imported->GetName(), imported->GetIndexType());
        if (known)
            ChangeInLibrary(m_core, *known, *imported);
        ShowInTrees(known ? known : AddToLibrary(imported));
    }
}

void CFormulaManagerDlg::OnExport() {
    const CString path = AskFile(false);
    if (!path.IsEmpty())
        CExportIndexDlg(m_core, path, this).DoModal();
}

void CFormulaManagerDlg::OnEditorSettings() {
    CInterfaceSetDlg(m_core.GetSettings(), this).DoModal();
}
