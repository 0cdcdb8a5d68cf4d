#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "formula/model/IndexFormula.h"

// All formulas of the library by index type. Who reads a formula holds the lock from finding it to the copy:
//   const std::lock_guard lock(store);
class CFormulaStore {
public:
    void lock() { m_lock.lock(); }
    void unlock() { m_lock.unlock(); }

    CIndexFormula* Lookup(const CString& name, int indexType) const;
    // What a chart, a template or another formula refers to. A built-in formula has its name in the user's characters;
    // who referred to it may have read others: on another system, or in a formula that somebody gave away.
    CIndexFormula* FindReferred(const CString& name, int indexType) const;
    bool Add(std::shared_ptr<CIndexFormula> formula);  // under its own name; false when that is taken
    std::shared_ptr<CIndexFormula> Remove(const CString& name, int indexType);
    int GetFormulaCount(int indexType) const;
    CIndexFormula* GetFormulaAt(int indexType, int position) const;
    std::vector<CIndexFormula*> GetAll() const;

private:
    mutable std::recursive_mutex m_lock;
    std::map<int, CMapFormulaData<CIndexFormula>> m_formulas;
};
