/*
 * Keeps drawings in a plain vector behind the settings interface, so that a test can fill and
 * compare them directly. Reading takes two calls, GetGraphs for the names and ids and
 * GetAllGraphParams for the values; both walk the vector in the same order, which is what ties the
 * nth count to the nth name.
 */
#pragma once

#include <vector>

#include "config/KLineDrawToolGraph.h"

// The drawings' part of the settings, in memory.
class MadeUpGraphs final : public IQXKLineDrawToolGraph {
public:
    struct Entry {
        CString name, label, id;
        std::vector<CString> values;
        // Compares member by member, so the order of the values matters too.
        bool operator==(const Entry&) const = default;
    };

    int Save() override { return ++saves; }
    int IsModified() override { return modified; }
    int GetGraphs(CStringArray* names, CStringArray* labels, CStringArray* ids) override {
        for (const Entry& entry : entries)
            names->Add(entry.name), labels->Add(entry.label), ids->Add(entry.id);
        return static_cast<int>(entries.size());
    }
    int GetGraphParams(const CString&, CStringArray*, CStringArray*) override { return 0; }
    // The values of all entries form one flat list, cut up by the counts: entries of 11 and 1
    // values give counts 11 and 1, and the second entry's value is at index 11.
    int GetAllGraphParams(CUIntArray* counts, CStringArray* names, CStringArray* values) override {
        for (const Entry& entry : entries) {
            counts->Add(static_cast<UINT>(entry.values.size()));
            for (const CString& value : entry.values)
                names->Add("parameter"), values->Add(value);
        }
        return static_cast<int>(entries.size());
    }
    // Appends without looking for an equal id, so duplicates stay visible to a test. The parameter
    // names are dropped.
    int AddGraph(const CString& name, const CString& label, const CString& id, CStringArray*,
                 CStringArray* values) override {
        entries.push_back({name, label, id, {}});
        for (INT_PTR i = 0; i < values->GetSize(); ++i)
            entries.back().values.push_back((*values)[i]);
        return 1;
    }
    int ClearGraphs() override { return entries.clear(), 0; }
    int RenamePane(const CString&, const CString&) override { return 0; }

    std::vector<Entry> entries;
    int saves = 0, modified = 0;
};
