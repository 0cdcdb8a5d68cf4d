/*
 * Turns short texts into items and lists for the tests, and turns them back for comparison, so
 * that data and expectation are each one string.
 */
#pragma once

#include <sstream>
#include <string>
#include <vector>

#include "trade/model/DataList.h"

// Items as "name=value name=value", lists with "|" between their items.

inline void Fill(IDataItem& item, const std::string& fields) {
    std::istringstream words(fields);
    for (std::string word; words >> word;) {
        // Blanks end a field, so a value can't contain one. Without "=" the whole word becomes
        // both name and value.
        const size_t equals = word.find('=');
        item.AddField(word.substr(0, equals).c_str(), word.substr(equals + 1));
    }
}

inline void Fill(IDataList& list, const std::vector<std::string>& rows) {
    for (const std::string& row : rows) {
        // The list makes the item, so that it has the list's own class; after Add the list owns
        // it.
        IDataItem* item = list.NewItem();
        Fill(*item, row);
        list.Add(item);
    }
}

template <class Item>
Item Row(const std::string& fields) {
    Item item;
    Fill(item, fields);
    return item;
}

template <class List>
Held<List> Rows(const std::vector<std::string>& rows) {
    Held<List> list(new List);
    Fill(*list, rows);
    return list;
}

inline std::string Text(const IDataItem& item) {
    std::string fields;
    for (int i = 0; i < item.GetFieldCount(); ++i)
        fields += (i ? " " : "") + item.GetNameAt(i).Str() + "=" + item.GetValueAt(i).Str();
    return fields;
}

inline std::string Text(const IDataList& list) {
    std::string rows;
    // Every slot must hold an item, as null slots aren't skipped.
    for (int i = 0; i < list.GetCount(); ++i)
        rows += (i ? "|" : "") + Text(*list.GetAt(i));
    return rows;
}
