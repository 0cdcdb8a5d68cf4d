#include "formula/service/FormulaChanges.h"

#include "app/Verbs.h"
#include "formula/model/FormulaText.h"
#include "formula/service/ChartLists.h"

namespace {

// What a calculator or a chart must know of; a new description or group changes no line.
constexpr DWORD LISTENED_CHANGES =
    CHANGE_NAME | CHANGE_STYLE | CHANGE_COORDINATE | CHANGE_CONTENT | CHANGE_PARAMS | CHANGE_DELETED;
constexpr DWORD ANNOUNCED_CHANGES = CHANGE_NAME | CHANGE_DESCRIPTION | CHANGE_STYLE;

enum { ADDED, DELETED, MODIFIED };

}  // namespace

CFormulaChanges::CFormulaChanges(CFormulaStore& store, CFormulaIndexFile& file, Announce announce)
    : m_store(store), m_file(file), m_announce(std::move(announce)) {}

int CFormulaChanges::Handle(int kind, void* param) {
    if (!param)
        return kind == NOTIFY_ADDED || kind == NOTIFY_DELETED ? 0 : 1;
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
    const CString name = formula.GetName();
    const int type = formula.GetIndexType();
    m_file.DeleteIndexItem(formula);
    m_announce({PropertyOf(formula), name, DELETED});
    FollowInStoredPanes(name, PropertyOf(formula), CHANGE_DELETED);
    m_store.Remove(name, type);
    NotifyListeners(name, type, name, CHANGE_DELETED);
    return 1;
}

int CFormulaChanges::ModifyFormula(const CIndexModifyParam& change) {
    CIndexFormula& formula = *change.formula;
    const int type = formula.GetIndexType();
    if (change.changeFlags & CHANGE_NAME) {
        const std::lock_guard lock(m_store);
        const std::shared_ptr<CIndexFormula> kept = m_store.Remove(change.oldName, type);
        if (!m_store.Add(kept)) {  // the new name is taken
            formula.SetName(change.oldName);
            m_store.Add(kept);
            return 0;
        }
    }
    m_file.UpdateIndexItem(change.oldName, formula);
    if (change.changeFlags & CHANGE_NAME && type == INDEX_TECHNICAL &&
        RenameInChartLists(change.oldName, formula.GetName()))
        TellSettingsChanged();
    if (change.changeFlags & (CHANGE_NAME | CHANGE_STYLE))
        FollowInStoredPanes(change.oldName, PropertyOf(formula), change.changeFlags);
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
        const std::set<IIndexNotify*> moved = std::move(m_listeners[{indexType, oldName}]);
        m_listeners.erase({indexType, oldName});
        m_listeners[{indexType, newName}].insert(moved.begin(), moved.end());
    }
    // A listener may end others, or itself, while it is told.
    const std::set<IIndexNotify*> told = m_listeners[{indexType, newName}];
    for (IIndexNotify* listener : told) {
        if (m_listeners[{indexType, newName}].contains(listener))
            listener->OnIndexChanged(oldName, indexType, newName, changeFlags);
    }
}
