/*
 * Runs SQL with bound values against one SQLite file and converts texts between GBK and UTF-8 on
 * the way. SetSql keeps the text and drops old values and rows, the Bind calls append values, and
 * both Execute methods go through Run, which prepares, binds and steps. Values stay after a run,
 * so a second one uses them again. The transaction flag is compared with SQLite's own state before
 * each run.
 */
#include "trade/stashwell/SqliteDatabase.h"

#include <sqlite3.h>

#include <charconv>
#include <memory>

#include "platform/system/Paths.h"
#include "platform/text/Convert.h"

namespace {

constexpr int c_patience = 2000;  // milliseconds, with a file that somebody else has locked

CString ValueText(sqlite3_stmt* statement, int column) {
    if (sqlite3_column_type(statement, column) == SQLITE_FLOAT) {
        char digits[32];  // SQLite's own text has too few to give the same number back
        // Without a precision to_chars writes the shortest text that reads back as the same
        // double, at most 24 characters: 1.0 / 3 gives 0.3333333333333333.
        return std::string(digits,
                           std::to_chars(digits, std::end(digits), sqlite3_column_double(statement, column)).ptr);
    }
    const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    // NULL has no text, so it arrives as an empty string and cannot be told from one.
    return value ? text::Utf8ToGbk(value) : "";
}

void AddRow(sqlite3_stmt* statement, IDataList& rows) {
    IDataItem* row = rows.NewItem();
    for (int column = 0; column < sqlite3_column_count(statement); ++column)
        row->AddField(text::Utf8ToGbk(sqlite3_column_name(statement, column)).c_str(), ValueText(statement, column));
    rows.Add(row);
}

}  // namespace

ISqliteDatabase* CSqliteDatabase::Open(const char* path) {
    sqlite3* handle = nullptr;
    // Without SQLITE_OPEN_CREATE a missing file is an error and is not created.
    const int opened = sqlite3_open_v2(paths::Native(path).c_str(), &handle, SQLITE_OPEN_READWRITE, nullptr);
    // Made before the result is looked at, because SQLite mostly gives a handle even when opening
    // fails, and Close must release it.
    auto* database = new CSqliteDatabase(handle);
    // Only reading tells whether the file is a database.
    if (opened == SQLITE_OK && sqlite3_busy_timeout(handle, c_patience) == SQLITE_OK &&
        database->Do("PRAGMA synchronous = EXTRA; SELECT count(*) FROM sqlite_master;"))
        return database;
    database->Close();
    return nullptr;
}

CSqliteDatabase::~CSqliteDatabase() {
    sqlite3_close(m_database);
}

bool CSqliteDatabase::Do(const char* sql) {
    return sqlite3_exec(m_database, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
}

bool CSqliteDatabase::HasLostTransaction() const {
    // Autocommit is on when SQLite has no open transaction. With the flag set, that means BEGIN
    // failed or SQLite rolled back by itself, and further statements would be committed one by
    // one.
    return m_inTransaction && sqlite3_get_autocommit(m_database);
}

void CSqliteDatabase::BeginTransaction() {
    // Set whether or not BEGIN succeeds, so that a failed one counts as a lost transaction.
    m_inTransaction = true;
    // IMMEDIATE takes the write lock now, so a competing writer shows here and not halfway
    // through.
    Do("BEGIN IMMEDIATE;");
}

int CSqliteDatabase::CommitTransaction() {
    // After a failed commit the flag stays set until RollbackTransaction.
    if (!Do("COMMIT;"))
        return 0;
    m_inTransaction = false;
    return 1;
}

void CSqliteDatabase::RollbackTransaction() {
    m_inTransaction = false;
    Do("ROLLBACK;");
}

void CSqliteDatabase::SetSql(const char* sql) {
    m_sql = text::GbkToUtf8(sql ? sql : "");
    m_values.clear();
    m_rows.reset();
}

void CSqliteDatabase::BindText(const CString& value) {
    m_values.emplace_back(text::GbkToUtf8(value.Str()));
}

int CSqliteDatabase::ExecuteQuery() {
    m_rows.reset(new CDataList);
    const int result = Run(m_rows.get());
    if (result != SQLITE_OK)
        m_rows.reset();
    return result;
}

int CSqliteDatabase::Bind(sqlite3_stmt* statement) const {
    // SQLite would take a parameter without a value as NULL and store it silently.
    if (sqlite3_bind_parameter_count(statement) != static_cast<int>(m_values.size()))
        return SQLITE_RANGE;
    int result = SQLITE_OK;
    for (int place = 1; place <= static_cast<int>(m_values.size()) && result == SQLITE_OK; ++place) {
        const auto& value = m_values[place - 1];
        // SQLITE_STATIC makes no copy: m_values must stay unchanged until Run has finalized the
        // statement.
        if (const auto* words = std::get_if<std::string>(&value))
            result = sqlite3_bind_text(statement, place, words->data(), static_cast<int>(words->size()), SQLITE_STATIC);
        else if (const auto* whole = std::get_if<int64_t>(&value))
            result = sqlite3_bind_int64(statement, place, *whole);
        else
            result = sqlite3_bind_double(statement, place, std::get<double>(value));
    }
    return result;
}

int CSqliteDatabase::Run(IDataList* rows) {
    if (HasLostTransaction())
        return SQLITE_ABORT;
    for (const char* rest = m_sql.c_str(); *rest;) {
        sqlite3_stmt* statement = nullptr;
        // Moves `rest` behind the statement just compiled, so "A;B;" takes two turns.
        int result = sqlite3_prepare_v2(m_database, rest, -1, &statement, &rest);
        const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> owner(statement, sqlite3_finalize);
        // No statement together with SQLITE_OK means that only blanks or comments were left, which
        // is success.
        if (result != SQLITE_OK || !statement)
            return result;
        // The values belong to a single statement. More text behind it is refused before the first
        // step, so nothing has been run.
        if (!m_values.empty() && std::string_view(rest).find_first_not_of(" \t\r\n") != std::string_view::npos)
            return SQLITE_MISUSE;
        if ((result = Bind(statement)) != SQLITE_OK)
            return result;
        while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
            if (rows)
                AddRow(statement, *rows);
        }
        if (result != SQLITE_DONE)
            return result;
    }
    return SQLITE_OK;
}
