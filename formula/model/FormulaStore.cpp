/*
 * Keeps the formulas in one named list per index type and finds them by exact name or, for
 * references, by a converted spelling. Each access locks the store; the lock is recursive, so a
 * caller who already holds it may call these methods. The pointers handed out do not keep a
 * formula alive, which is why the caller's own lock must last until the copy is made.
 */
#include "formula/model/FormulaStore.h"

#include <algorithm>

#include "platform/text/Convert.h"
#include "platform/text/Language.h"

CIndexFormula* CFormulaStore::Lookup(const CString& name, int indexType) const {
    const std::lock_guard lock(m_lock);
    const auto found = m_formulas.find(indexType);
    return found == m_formulas.end() ? nullptr : found->second.Lookup(name);
}

CIndexFormula* CFormulaStore::FindReferred(const CString& name, int indexType) const {
    CIndexFormula* found = Lookup(name, indexType);
    // A name of plain ASCII has no characters to convert, so a second lookup could find nothing
    // new.
    const bool isLatin = std::ranges::all_of(name.Str(), [](char c) { return static_cast<unsigned char>(c) < 0x80; });
    if (found || isLatin)
        return found;
    // Only built-in formulas answer to the converted name; a user's formula must be referred to
    // exactly as it is spelled.
    CIndexFormula* other = Lookup(text::InUsersCharacters(text::ToSimplified(name.Str())), indexType);
    return other && other->IsSystem() ? other : nullptr;
}

bool CFormulaStore::Add(std::shared_ptr<CIndexFormula> formula) {
    const std::lock_guard lock(m_lock);
    if (!formula)
        return false;
    // Copied first because the formula itself is moved away in the next call. The list keeps this
    // copy as its key, so a later SetName does not change the name under which the formula is
    // found.
    const CString name = formula->GetName();
    return m_formulas[formula->GetIndexType()].Add(name, std::move(formula));
}

std::shared_ptr<CIndexFormula> CFormulaStore::Remove(const CString& name, int indexType) {
    const std::lock_guard lock(m_lock);
    const auto found = m_formulas.find(indexType);
    return found == m_formulas.end() ? nullptr : found->second.Remove(name);
}

int CFormulaStore::GetFormulaCount(int indexType) const {
    const std::lock_guard lock(m_lock);
    const auto found = m_formulas.find(indexType);
    return found == m_formulas.end() ? 0 : found->second.GetCount();
}

CIndexFormula* CFormulaStore::GetFormulaAt(int indexType, int position) const {
    const std::lock_guard lock(m_lock);
    const auto found = m_formulas.find(indexType);
    return found == m_formulas.end() ? nullptr : found->second.GetAt(position);
}

// Ordered by ascending index type, and within a type in the order of adding.
std::vector<CIndexFormula*> CFormulaStore::GetAll() const {
    const std::lock_guard lock(m_lock);
    std::vector<CIndexFormula*> all;
    for (const auto& [type, formulas] : m_formulas) {
        for (int i = 0; i < formulas.GetCount(); ++i)
            all.push_back(formulas.GetAt(i));
    }
    return all;
}
