/*
 * Carries out the user's commands on formulas: add, change, write new, edit, select and manage.
 * The editor works apart from the library; its result goes in through AddToLibrary or
 * ChangeInLibrary, which announce it with SendIndexNotify. That call can refuse, and then the user
 * is told and the change does not stay.
 */
#include "formula/dialogs/FormulaCommands.h"

#include "formula/dialogs/CheckPasswordDlg.h"
#include "formula/dialogs/FormulaEditerDlg.h"
#include "formula/dialogs/FormulaManagerDlg.h"
#include "formula/dialogs/SelectIndexDlg.h"
#include "formula/service/FormulaCore.h"
#include "platform/text/Language.h"

namespace {

// Values of the mode argument of OpenIndexDialog, so their numbers must stay in step with its
// callers. Other values open nothing.
enum DialogMode { c_usage = 1, c_parameters, c_edit, c_new };

void TellRefused(const CIndexFormula& formula) {
    ShowHint(text::InUsersCharacters("公式保存失败：%s", formula.GetName()), MB_ICONWARNING);
}

}  // namespace

CIndexFormula* AddToLibrary(std::shared_ptr<CIndexFormula> formula) {
    // Hands over the address of the shared pointer, so receivers can take a share in the formula.
    // The plain pointer returned gives the caller no ownership.
    if (SendIndexNotify(NOTIFY_ADDED, &formula))
        return formula.get();
    TellRefused(*formula);
    return nullptr;
}

bool ChangeInLibrary(CFormulaCore& core, CIndexFormula& formula, const CIndexFormula& edited) {
    // The copy must be made before the update: it supplies the old name and group for the
    // notification and the state to return to if that is refused.
    const std::shared_ptr<CIndexFormula> before = formula.Clone();
    const auto become = [&](const CIndexFormula& other) {
        // The store is locked only while the formula is overwritten, and is free again before the
        // notification goes out.
        const std::lock_guard lock(core.GetStore());
        return formula.UpdateFrom(other);
    };
    CIndexModifyParam change{&formula, before->GetName(), before->GetFormulaType()};
    change.changeFlags = become(edited);
    // No flags means that the edited formula brought no change. False then comes without a
    // message, so callers cannot read it as a refusal.
    if (!change.changeFlags)
        return false;
    if (SendIndexNotify(NOTIFY_MODIFIED, &change))
        return true;
    // Receivers have refused, so the formula in the library gets its old content back.
    become(*before);
    TellRefused(edited);
    return false;
}

CIndexFormula* WriteNewFormula(CFormulaCore& core, int indexType, int group, CWnd* parent) {
    // A blank formula tells the editor the type and group of the new one; it does not itself enter
    // the library.
    CIndexFormula empty;
    empty.SetIndexType(indexType);
    empty.SetFormulaType(group);
    CFormulaEditerDlg editor(core, empty, parent);
    return editor.DoModal() == IDOK ? AddToLibrary(editor.GetFormula()) : nullptr;
}

bool EditFormula(CFormulaCore& core, CIndexFormula& formula, CWnd* parent) {
    // Checked before the password, as there is no source that a password could open.
    if (formula.IsOfServers()) {
        ShowHint(text::InUsersCharacters("%s由服务器计算，没有可以修改的公式。", formula.GetName()));
        return false;
    }
    if (!MayOpenSource(formula, parent))
        return false;
    CFormulaEditerDlg editor(core, formula, parent);
    return editor.DoModal() == IDOK && ChangeInLibrary(core, formula, *editor.GetFormula());
}

// The service's ways into the dialogs. Without a parent a dialog belongs to the main window.

ExpPropery CFormulaCore::SelectIndex(int filter, int mode, CWnd* parent) {
    // Without m_file no dialog opens, and the caller gets the same empty result as after a cancel.
    if (!m_file)
        return {};
    CSelectIndexDlg dialog(*this, filter, mode, parent);
    return dialog.DoModal() == IDOK ? dialog.GetResult() : ExpPropery();
}

void CFormulaCore::OpenIndexDialog(const CString& name, int indexType, int mode, CWnd* parent) {
    // m_file is tested first, so the store is not searched without it.
    CIndexFormula* formula = m_file ? m_store->FindReferred(name, indexType) : nullptr;
    if (!formula)
        return;
    const std::shared_ptr<CIndexFormula> kept = formula->shared_from_this();  // another window may delete it
    if (mode == c_usage)
        CIndexUsageDlg(*formula, parent).DoModal();
    else if (mode == c_parameters)
        CIndexParamModifyDlg(*m_store, *formula, parent).DoModal();
    else if (mode == c_edit)
        EditFormula(*this, *formula, parent);
    else if (mode == c_new)
        WriteNewFormula(*this, indexType, formula->GetFormulaType(), parent);
}

void CFormulaCore::ShowFormulaManager(CWnd* parent) {
    if (m_file)
        CFormulaManagerDlg(*this, parent).DoModal();
}
