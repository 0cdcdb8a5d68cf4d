#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/text/CString.h"

// Things with names, in the order they came in. Names compare byte by byte: ma and MA are two.
template <class T>
class CMapFormulaData {
public:
    CMapFormulaData() = default;
    CMapFormulaData(CMapFormulaData&&) noexcept = default;
    CMapFormulaData& operator=(CMapFormulaData&&) noexcept = default;

    // A copy has elements of its own.
    CMapFormulaData(const CMapFormulaData& other) {
        for (const Entry& entry : other.m_entries)
            Add(entry.name, std::make_shared<T>(*entry.element));
    }
    CMapFormulaData& operator=(const CMapFormulaData& other) {
        if (this != &other)
            *this = CMapFormulaData(other);
        return *this;
    }

    // False, and nothing changed, without an element or a name, or when the name is taken.
    bool Add(const CString& name, std::shared_ptr<T> element) {
        if (!element || name.IsEmpty() || !m_byName.emplace(name, element.get()).second)
            return false;
        m_entries.push_back({name, std::move(element)});
        return true;
    }

    T* Lookup(const CString& name) const {
        const auto found = m_byName.find(name);
        return found == m_byName.end() ? nullptr : found->second;
    }

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    T* GetAt(int index) const { return index >= 0 && index < GetCount() ? m_entries[index].element.get() : nullptr; }

    // Hands the element out; who does not keep it deletes it.
    std::shared_ptr<T> Remove(const CString& name) {
        if (m_byName.erase(name) == 0)
            return nullptr;
        for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry) {
            if (entry->name == name) {
                std::shared_ptr<T> element = std::move(entry->element);
                m_entries.erase(entry);
                return element;
            }
        }
        return nullptr;
    }

private:
    struct Entry {
        CString name;
        std::shared_ptr<T> element;
    };
    std::map<CString, T*> m_byName;
    std::vector<Entry> m_entries;
};
