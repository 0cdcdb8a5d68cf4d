/*
 * Maps the members of basket records to the columns of their SQLite tables. A Column turns one
 * pair of getter and setter into two functions without the member's type: one binds the value to a
 * statement, the other reads it back from a result row by the column's name. A Table gathers the
 * columns of one record type, and TableOf picks it by the static type of a pointer, so storage
 * code can be written once for all five records.
 */
#pragma once

#include <functional>
#include <type_traits>
#include <vector>

#include "trade/Basket.h"
#include "trade/model/DataItem.h"
#include "trade/stashwell/Stashwell.h"

// Which member of a record stands in which column of its table.

template <class Value>
void BindValue(ISqliteDatabase& database, const Value& value) {
    if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>)
        database.BindInt(value);
    else if constexpr (std::is_floating_point_v<Value>)
        database.BindReal(value);
    else
        database.BindText(value);
}

template <class Record>
struct Column {
    // Value is deduced from the getter and the setter at once, so a pair with different types does
    // not compile. Only the pointer `name` is kept, which must outlive the column, as a string
    // literal does.
    template <class Owner, class Value>
    Column(const char* name, Value (Owner::*get)() const, void (Owner::*set)(const Value&))
        : name(name),
          bind([=](ISqliteDatabase& database, const Record& record) { BindValue(database, (record.*get)()); }),
          read([=](const IDataItem& row, Record& record) {
              if constexpr (std::is_integral_v<Value>)
                  (record.*set)(static_cast<Value>(row.GetInt64(name)));
              else if constexpr (std::is_floating_point_v<Value>)
                  (record.*set)(row.GetDouble(name));
              else
                  (record.*set)(row.GetString(name));
          }) {}

    const char* name;
    std::function<void(ISqliteDatabase&, const Record&)> bind;
    std::function<void(const IDataItem&, Record&)> read;
};

template <class Record>
struct Table {
    const char* name;
    int maxType;                          // its counter of ids
    bool addsAccount;                     // it has a column FundAccount that the record lacks
    std::vector<Column<Record>> columns;  // the id first
};

// Chosen by the type of the argument.
const Table<IBasketItem>& TableOf(const IBasketItem*);
const Table<IBasketDetailItem>& TableOf(const IBasketDetailItem*);
const Table<IBasketProcessItem>& TableOf(const IBasketProcessItem*);
const Table<IBasketProcessDetailItem>& TableOf(const IBasketProcessDetailItem*);
const Table<IBasketEntrustDetailItem>& TableOf(const IBasketEntrustDetailItem*);
