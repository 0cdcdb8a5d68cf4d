/*
 * Turns notices about added, deleted and changed formulas into updates of the store, the file and
 * the user's settings, and tells those who depend on them. Handle picks the step by the kind of
 * notice, which also decides the type behind the untyped parameter. Listeners are kept by index
 * type and name; a rename moves them to the new key before Tell looks them up there. Store and
 * settings are brought up to date before the listeners hear of a change, because they may
 * calculate at once.
 */
#include "formula/service/FormulaChanges.h"

#include "app/Verbs.h"
#include "formula/model/FormulaText.h"
#include "formula/service/ChartLists.h"
#include "formula/service/Warnings.h"
#include "outside/hostora/FindService.h"
#include "tools/Utilane.h"

namespace {

// What a calculator or a chart must know of; a new description or group changes no line.
constexpr DWORD LISTENED_CHANGES =
    CHANGE_NAME | CHANGE_STYLE | CHANGE_COORDINATE | CHANGE_CONTENT | CHANGE_PARAMS | CHANGE_DELETED;
constexpr DWORD ANNOUNCED_CHANGES = CHANGE_NAME | CHANGE_DESCRIPTION | CHANGE_STYLE;
constexpr DWORD CHANGES_OF_FIGURES = CHANGE_NAME | CHANGE_CONTENT | CHANGE_PARAMS | CHANGE_DELETED;

enum { ADDED, DELETED, MODIFIED };

// Whether a formula calls the technical one of that name, straight or by way of others.
class CCalls {
public:
    CCalls(const CFormulaStore& store, const CString& name) : m_store(store), m_name(name) {}

    bool AreIn(const CIndexFormula& formula) {
        const std::shared_ptr<const CVariableTable> table = formula.GetCompiled();
        for (int i = 0; table && i < table->GetCount(); ++i) {
            if (AreIn(table->GetAt(i)->root))
                return true;
        }
        return false;
    }

private:
    bool AreIn(const CNodePtr& node) {
        if (!node)
            return false;
        if (AreIn(node->left) || AreIn(node->right) ||
            std::ranges::any_of(node->element.args, [this](const CNodePtr& arg) { return AreIn(arg); }))
            return true;
        const CString& called = node->element.text;
        // Each name is followed once, which ends the search when formulas call each other in a
        // circle: from A to B and back to A, the second B is turned away. It also means that a
        // CCalls object is good for one question only.
        if (node->op != OP_REFERENCE || !m_seen.insert(called).second)
            return false;
        const CIndexFormula* formula = m_store.FindReferred(called, INDEX_TECHNICAL);
        // The name in the text is compared too, since a deleted formula is no longer in the store
        // when its callers are looked for.
        return called == m_name || (formula && (formula->GetName() == m_name || AreIn(*formula)));
    }

    const CFormulaStore& m_store;
    const CString m_name;
    std::set<CString> m_seen;
};

}  // namespace

bool FollowInSettings(const CString& oldName, const ExpPropery& formula, DWORD changes) {
    FollowInStoredPanes(oldName, formula, changes);
    if (formula.indexType != INDEX_TECHNICAL || !(changes & CHANGE_NAME))
        return false;
    // Each result is taken on its own, so that a hit in one place does not keep the others from
    // being renamed.
    const bool inLists = RenameInChartLists(oldName, formula.name);
    const bool inDrawings = RenameInDrawings(oldName, formula.name);
    return RenameInWarnings(oldName, formula.name) || inLists || inDrawings;
}

CFormulaChanges::CFormulaChanges(CFormulaStore& store, CFormulaIndexFile& file, Announce announce)
    : m_store(store), m_file(file), m_announce(std::move(announce)) {}

int CFormulaChanges::Handle(int kind, void* param) {
    if (!param)
        return kind == NOTIFY_ADDED || kind == NOTIFY_DELETED ? 0 : 1;
    // Only the notices about listeners carry this type; for the others the pointer is not read.
    const auto listen = static_cast<const CIndexListenParam*>(param);
    switch (kind) {
        case NOTIFY_ADDED:
            return AddFormula(*static_cast<std::shared_ptr<CIndexFormula>*>(param));
        case NOTIFY_DELETED:
            return DeleteFormula(*static_cast<const CIndexFormula*>(param));
        case NOTIFY_MODIFIED:
            return ModifyFormula(*static_cast<const CIndexModifyParam*>(param));
        case NOTIFY_LISTEN:
            m_listeners[{listen->indexType, listen->name}].insert(listen->listener);
            return 1;
        case NOTIFY_LISTEN_END:
            m_listeners[{listen->indexType, listen->name}].erase(listen->listener);
            return 1;
        case NOTIFY_LISTENER_GONE:
            // One listener can stand under several names, and a pointer left under any of them
            // would be called after its object is gone.
            for (auto& [key, listeners] : m_listeners)
                listeners.erase(listen->listener);
            return 1;
        default:
            return 1;
    }
}

int CFormulaChanges::AddFormula(std::shared_ptr<CIndexFormula> formula) {
    if (!m_store.Add(formula))
        return 0;
    m_file.SaveIndexItem(*formula);
    m_announce({PropertyOf(*formula), formula->GetName(), ADDED});
    return 1;
}

int CFormulaChanges::DeleteFormula(const CIndexFormula& formula) {
    // Copied first: Remove may free the formula, and both are needed after it.
    const CString name = formula.GetName();
    const int type = formula.GetIndexType();
    m_file.DeleteIndexItem(formula);
    m_announce({PropertyOf(formula), name, DELETED});
    FollowInStoredPanes(name, PropertyOf(formula), CHANGE_DELETED);
    // Gone from the store before the listeners hear of it, so that a new calculation does not find
    // it.
    m_store.Remove(name, type);
    NotifyListeners(name, type, name, CHANGE_DELETED);
    return 1;
}

int CFormulaChanges::ModifyFormula(const CIndexModifyParam& change) {
    CIndexFormula& formula = *change.formula;
    const int type = formula.GetIndexType();
    if (m_store.Lookup(change.oldName, type) != &formula)  // another window has deleted it: it must not come back
        return 0;
    if (change.changeFlags & CHANGE_NAME) {
        // The formula bears its new name already, while the store still has it under the old one.
        // The lock spans both steps, so that no thread which locks the store finds it missing, and
        // kept holds it alive in between.
        const std::lock_guard lock(m_store);
        const std::shared_ptr<CIndexFormula> kept = m_store.Remove(change.oldName, type);
        if (!m_store.Add(kept)) {  // the new name is taken
            formula.SetName(change.oldName);
            m_store.Add(kept);
            return 0;
        }
    }
    m_file.UpdateIndexItem(change.oldName, formula);
    // Comes before the listeners are told, as callers are then looked for by the new name.
    if (change.changeFlags & CHANGE_NAME && type == INDEX_TECHNICAL)
        m_file.FollowNewName(m_store, change.oldName, formula.GetName());
    if (change.changeFlags & (CHANGE_NAME | CHANGE_STYLE) &&
        FollowInSettings(change.oldName, PropertyOf(formula), change.changeFlags)) {
        TellSettingsChanged();
        if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
            tools->WatchWarnings();
    }
    NotifyListeners(change.oldName, type, formula.GetName(), change.changeFlags);
    if (change.changeFlags & ANNOUNCED_CHANGES)
        m_announce({PropertyOf(formula), change.oldName, MODIFIED});
    return 1;
}

void CFormulaChanges::NotifyListeners(const CString& oldName, int indexType, const CString& newName,
                                      DWORD changeFlags) {
    if (!(changeFlags & LISTENED_CHANGES))
        return;
    if (changeFlags & CHANGE_NAME) {
        // Taken out into a set of its own, so this works even when both names are equal. The
        // insert below adds to those who already wait under the new name.
        const std::set<IIndexNotify*> moved = std::move(m_listeners[{indexType, oldName}]);
        m_listeners.erase({indexType, oldName});
        m_listeners[{indexType, newName}].insert(moved.begin(), moved.end());
    }
    Tell(oldName, indexType, newName, changeFlags);
    if (indexType == INDEX_TECHNICAL && changeFlags & CHANGES_OF_FIGURES)
        NotifyCallers(newName);
}

// What they call is read anew with each calculation, but somebody has to begin it.
void CFormulaChanges::NotifyCallers(const CString& name) {
    // Collected first and told later: a listener may change m_listeners, which would upset the
    // loop over it, and the store stays locked only for the search.
    std::vector<Key> callers;
    {
        const std::lock_guard lock(m_store);
        for (const auto& [key, listeners] : m_listeners) {
            const CIndexFormula* formula = listeners.empty() ? nullptr : m_store.Lookup(key.second, key.first);
            if (formula && CCalls(m_store, name).AreIn(*formula))
                callers.push_back(key);
        }
    }
    // Goes straight to Tell: CCalls has found the indirect callers too, so no further round is
    // needed.
    for (const auto& [type, caller] : callers)
        Tell(caller, type, caller, CHANGE_CONTENT);
}

// A listener may end others, or itself, while it is told.
void CFormulaChanges::Tell(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) {
    // Works on a copy and looks each one up again: if A ends B while A is told, B is skipped
    // without being touched.
    const std::set<IIndexNotify*> told = m_listeners[{indexType, newName}];
    for (IIndexNotify* listener : told) {
        if (m_listeners[{indexType, newName}].contains(listener))
            listener->OnIndexChanged(oldName, indexType, newName, changeFlags);
    }
}
