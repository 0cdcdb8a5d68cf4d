/*
 * Declares one connection to an SQLite file together with the SQL text, values and rows of its
 * current statement. Constructor and destructor are private: Open makes the object on the heap and
 * Close deletes it, so no pointer to it or to its result list may be used after Close.
 */
#pragma once

#include <string>
#include <variant>
#include <vector>

#include "trade/model/DataList.h"
#include "trade/stashwell/Stashwell.h"

struct sqlite3;
struct sqlite3_stmt;

class CSqliteDatabase final : public ISqliteDatabase {
public:
    static ISqliteDatabase* Open(const char* path);

    void BeginTransaction() override;
    int CommitTransaction() override;
    void RollbackTransaction() override;
    void SetSql(const char* sql) override;
    void BindText(const CString& value) override;
    void BindInt(int64_t value) override { m_values.emplace_back(value); }
    void BindReal(double value) override { m_values.emplace_back(value); }
    int ExecuteQuery() override;
    // Without a list Run still steps through all rows, but drops them.
    int ExecuteStatement() override { return Run(nullptr); }
    IDataList* GetResultList() override { return m_rows.get(); }
    void Close() override { delete this; }

private:
    explicit CSqliteDatabase(sqlite3* database) : m_database(database) {}
    ~CSqliteDatabase() override;

    bool Do(const char* sql);
    bool HasLostTransaction() const;
    int Run(IDataList* rows);
    int Bind(sqlite3_stmt* statement) const;

    sqlite3* const m_database;
    // What the caller has asked for, not what SQLite reports; HasLostTransaction compares the two.
    bool m_inTransaction = false;
    std::string m_sql;  // UTF-8, like the texts of m_values
    // In the order of the "?" marks: element 0 fills parameter 1.
    std::vector<std::variant<std::string, int64_t, double>> m_values;
    Held<IDataList> m_rows;
};
