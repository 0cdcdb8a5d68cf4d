#pragma once

#include <functional>
#include <map>
#include <set>

#include "formula/library/FormulaIndexFile.h"
#include "formula/service/IndexNotify.h"

// What the user keeps by a formula's name follows a change, in his files at once: panes, templates, tabs, warnings.
// True: some that are in use bear a new name.
bool FollowInSettings(const CString& oldName, const ExpPropery& formula, DWORD changes);

// Does what the notices ask for: changes store and file, then tells the calculators that use the formula and the rest
// of the program. Runs on the user-interface thread only.
class CFormulaChanges {
public:
    using Announce = std::function<void(const CIndexChangeInfo&)>;

    CFormulaChanges(CFormulaStore& store, CFormulaIndexFile& file, Announce announce);
    int Handle(int kind, void* param);  // IndexNotifyKind; 0 when nothing was done

private:
    using Key = std::pair<int, CString>;  // index type and name

    int AddFormula(std::shared_ptr<CIndexFormula> formula);
    int DeleteFormula(const CIndexFormula& formula);
    int ModifyFormula(const CIndexModifyParam& change);
    void NotifyListeners(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags);
    void NotifyCallers(const CString& name);
    void Tell(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags);

    CFormulaStore& m_store;
    CFormulaIndexFile& m_file;
    Announce m_announce;
    std::map<Key, std::set<IIndexNotify*>> m_listeners;
};
