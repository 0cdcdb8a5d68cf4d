/*
 * Tests the database object on real files in a temporary folder: values that come back unchanged,
 * a transaction that cannot begin, and files that must not open. The fixture makes a fresh a.db
 * with two tables for each test, and a second connection to the same file plays the competitor for
 * the lock.
 */
#include <gtest/gtest.h>

#include <memory>

#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"
#include "trade/stashwell/SqliteDatabase.h"

namespace {

class Database : public testing::Test {
protected:
    using Opened = std::shared_ptr<ISqliteDatabase>;

    static Opened Open() {
        // The interface's destructor is protected, so the shared pointer has to end the object
        // through Close.
        return {CSqliteDatabase::Open("a.db"), [](ISqliteDatabase* database) { database->Close(); }};
    }
    static int Run(const Opened& database, const char* sql) {
        database->SetSql(sql);
        return database->ExecuteStatement();
    }
    int Count() {
        m_database->SetSql("SELECT * FROM T;");
        // -1 can never be mistaken for a number of rows.
        return m_database->ExecuteQuery() ? -1 : m_database->GetResultList()->GetCount();
    }
    void SetUp() override {
        // Open creates no file, but SQLite takes an empty one as an empty database.
        files::Write("a.db", "");
        m_database = Open();
        ASSERT_EQ(Run(m_database, "CREATE TABLE T(Name TEXT, Amount INTEGER, Share REAL); CREATE TABLE U(A);\n"), 0);
    }

    // Declared before m_database, so it is destroyed after the connection has been closed.
    const TemporaryInstallation m_folder;
    Opened m_database;
};

TEST_F(Database, GivesBackWhatWasBoundAndKeepsItInUtf8) {
    const CString name = "昞'\",;?--";
    m_database->SetSql("INSERT INTO T VALUES(?,?,?);");
    m_database->BindText(name);
    // More than 32 bits can hold.
    m_database->BindInt(5000000000);
    // Two values for three marks: Bind refuses before anything is stored. Both values stay bound,
    // so the BindReal below completes the set.
    EXPECT_NE(m_database->ExecuteStatement(), 0) << "a value is missing";
    m_database->BindReal(1.0 / 3);
    ASSERT_EQ(m_database->ExecuteStatement(), 0);

    ASSERT_EQ(Count(), 1);
    const IDataItem& row = *m_database->GetResultList()->GetAt(0);
    EXPECT_EQ(row.GetString("Name"), name);
    EXPECT_EQ(row.GetInt64("Amount"), 5000000000);
    EXPECT_EQ(row.GetDouble("Share"), 1.0 / 3);
    EXPECT_NE(files::Read("a.db").find(u8"昞'"), std::string::npos);
}

TEST_F(Database, TransactionThatCouldNotBeginWritesNothing) {
    const Opened other = Open();
    other->BeginTransaction();
    // The other connection holds the write lock, so this BEGIN waits out its two seconds and
    // fails.
    m_database->BeginTransaction();
    other->RollbackTransaction();
    // The lock is free again by now, so the refusal comes from the lost transaction alone.
    EXPECT_NE(Run(m_database, "INSERT INTO T VALUES('a',1,1);"), 0);
    EXPECT_FALSE(m_database->CommitTransaction());
    m_database->RollbackTransaction();
    EXPECT_EQ(Count(), 0);
}

TEST_F(Database, OpensNeitherMissingFilesNorOthers) {
    files::Write("b.db", std::string(2000, 'x'));
    EXPECT_FALSE(CSqliteDatabase::Open("b.db"));
    EXPECT_FALSE(CSqliteDatabase::Open("c.db"));
    EXPECT_FALSE(files::Exists("c.db"));
}

}  // namespace
