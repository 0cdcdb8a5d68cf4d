#pragma once

#include <cstdint>

#include "platform/text/CString.h"

class IDataList;

// One SQLite file, for the UI thread. Texts are GBK here and UTF-8 in the file. What is committed is on the disk.
class ISqliteDatabase {
public:
    // When a transaction cannot begin, or the database gives it up, all that follows fails until it is ended.
    virtual void BeginTransaction() = 0;
    virtual int CommitTransaction() = 0;  // non-zero: committed
    virtual void RollbackTransaction() = 0;

    // Forgets the bound values. Several statements in one text only without "?".
    virtual void SetSql(const char* sql) = 0;
    virtual void BindText(const CString& value) = 0;  // each fills the next "?"
    virtual void BindInt(int64_t value) = 0;
    virtual void BindReal(double value) = 0;

    virtual int ExecuteQuery() = 0;  // both: 0 is success
    virtual int ExecuteStatement() = 0;
    virtual IDataList* GetResultList() = 0;  // stays the database's, until the next SetSql; null without a query

    virtual void Close() = 0;  // ends the object

protected:
    virtual ~ISqliteDatabase() = default;
};

// "Stashwell.Sqlite3DB"
class ISqlite3DB {
public:
    virtual ISqliteDatabase* OpenDatabase(const char* path) = 0;  // null: missing, or no database

protected:
    ~ISqlite3DB() = default;
};
