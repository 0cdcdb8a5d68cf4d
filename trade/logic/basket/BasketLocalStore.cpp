/*
 * Keeps baskets, basket trades, their lines and their orders in an SQLite database of the account.
 * Open takes the folder's lock, opens the file and reads the last ids; until it succeeds there is
 * no database and the operations fail. The templates at the top build their SQL from the
 * descriptions that TableOf gives, so loading, adding and archiving share one path for the record
 * types. Single operations do not begin a transaction themselves; callers group them with
 * Transaction. MoveHistory copies the trades of other days into a second database before it
 * deletes them here.
 */
#include "trade/logic/basket/BasketLocalStore.h"

#include <algorithm>

#include "helpers/text/Paths.h"
#include "platform/system/Files.h"
#include "trade/AccountFolder.h"
#include "trade/channel/Core.h"
#include "trade/logic/base/FolderLock.h"
#include "trade/logic/basket/BasketTables.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/model/DataList.h"

namespace {

using Database = std::shared_ptr<ISqliteDatabase>;

// The range must cover the numbers that the tables in BasketTables.cpp carry, since Open reads a
// last id for each of them.
constexpr int c_firstMaxType = 1001, c_lastMaxType = 1005;

// The record type of a list, taken from what its GetAt points to; nothing is called, as decltype
// only looks at the type.
template <class List>
using ItemOf = std::remove_pointer_t<decltype(std::declval<List>().GetAt(0))>;

// The service gives the files that it keeps beside a database the rights of that; an interrupted one has left its own.
Database OpenOrCopyTemplate(ISqlite3DB& service, const CString& path) {
    std::string empty;
    // The template is read and written only when the file does not exist, so existing data is not
    // replaced by it. If either step fails, nothing is opened.
    const bool isThere = files::Exists(path) || (files::Read(GetFolderByKind(FOLDER_CONFIG) + "VQData.db", empty) &&
                                                 files::Write(path, empty, true));
    for (const char* beside : {"", "-journal", "-wal", "-shm"})
        AccountFolder::CloseToOthers(path.Str() + beside);
    ISqliteDatabase* database = isThere ? service.OpenDatabase(path) : nullptr;
    if (!database) {
        orderixLog.Error("%s cannot be opened", path);
        return nullptr;
    }
    // The last holder closes the database. That of the history has no holder beyond MoveHistory
    // and is closed when that returns.
    return {database, [](ISqliteDatabase* opened) { opened->Close(); }};
}

template <class... Values>
bool Prepare(const Database& database, const CString& sql, const Values&... values) {
    // This check is what makes Run and Query, and all that is built on them, fail while there is
    // no database.
    if (!database)
        return false;
    // The values are bound from left to right, so their order in a call must be that of the
    // question marks.
    database->SetSql(sql);
    (BindValue(*database, values), ...);
    return true;
}

template <class... Values>
bool Run(const Database& database, const CString& sql, const Values&... values) {
    return Prepare(database, sql, values...) && database->ExecuteStatement() == 0;
}

// Null means failure; a query that finds nothing is expected to give an empty list instead.
// Callers here read the list before they run another statement and do not release it.
template <class... Values>
const IDataList* Query(const Database& database, const CString& sql, const Values&... values) {
    return Prepare(database, sql, values...) && database->ExecuteQuery() == 0 ? database->GetResultList() : nullptr;
}

// In the order of their ids.
template <class List, class Value>
bool Load(const Database& database, List& list, const char* condition, const Value& value) {
    const auto& table = TableOf(static_cast<ItemOf<List>*>(nullptr));
    CString sql;
    // Only the value is bound. The condition becomes part of the SQL and must be fixed text with
    // one question mark. The first column of a table is its id.
    sql.Format("SELECT * FROM %s WHERE %s ORDER BY %s;", table.name, condition, table.columns[0].name);
    const IDataList* rows = Query(database, sql, value);
    for (int i = 0; rows && i < rows->GetCount(); ++i) {
        // An empty record is added first and then filled in place, column by column.
        ItemOf<List>& record = *list.AddCopy({});
        for (const auto& column : table.columns)
            column.read(*rows->GetAt(i), record);
    }
    // True also when no row matched, so an empty list is not taken for a failure.
    return rows;
}

template <class Record>
bool Insert(const Database& database, const char* verb, const Record& record, const CString& fundAccount) {
    const auto& table = TableOf(&record);
    // Both lists begin with a comma, which Mid(1) cuts off. For a table that adds the account this
    // gives "INSERT INTO BasketProcessDetail(FundAccount,ProcessID,...) VALUES(?,?,...);".
    CString names = table.addsAccount ? ",FundAccount" : "", places = table.addsAccount ? ",?" : "";
    for (const auto& column : table.columns) {
        names += CString(",") + column.name;
        places += ",?";
    }
    CString sql;
    sql.Format("%s INTO %s(%s) VALUES(%s);", verb, table.name, names.Mid(1), places.Mid(1));
    if (!Prepare(database, sql))
        return false;
    // FundAccount stands first among the names, so it must be bound before the columns.
    if (table.addsAccount)
        database->BindText(fundAccount);
    for (const auto& column : table.columns)
        column.bind(*database, record);
    return database->ExecuteStatement() == 0;
}

bool InTransaction(const Database& database, const std::function<bool()>& work) {
    if (!database)
        return false;
    database->BeginTransaction();
    // A failed commit is rolled back just like work that answered false.
    if (work() && database->CommitTransaction())
        return true;
    database->RollbackTransaction();
    orderixLog.Error("a change of the baskets could not be stored");
    return false;
}

}  // namespace

// Another process in the folder stops this before any file is touched. A last id that cannot be
// read gives the database up as a whole, so that no record is added under an id already in use.
bool CBasketLocalStore::Open(ISqlite3DB& service, IAccount& account) {
    const AccountFolder folder = AccountFolder::Of(account);
    m_folderLock = CFolderLock::Take(folder.path);
    if (!m_folderLock)
        return false;
    m_fundAccount = account.GetFundAccount();
    // The common history knows a trade by its fund account alone.
    m_historyFile = (folder.isFirstSite ? GetFolderByKind(FOLDER_USER).Str() : folder.path) + "HistoryVQData.db";
    m_database = OpenOrCopyTemplate(service, folder.path + "VQDataExt.db");
    for (int maxType = c_firstMaxType; maxType <= c_lastMaxType; ++maxType) {
        // After the reset the remaining reads give -1 too, and Open answers false.
        if ((m_lastIds[maxType] = ReadMaxNo(maxType)) < 0)
            m_database.reset();
    }
    return m_database != nullptr;
}

int CBasketLocalStore::ReadMaxNo(int maxType) {  // -1: it cannot be read, and no new id would be sure to be new
    const IDataList* rows = Query(m_database, "SELECT MaxNo FROM TradeMaxNo WHERE MaxType = ?;", maxType);
    return rows && rows->GetAt(0) ? rows->GetAt(0)->GetInt("MaxNo") : -1;
}

bool CBasketLocalStore::Transaction(const std::function<bool()>& work) {
    return InTransaction(m_database, work);
}

// The id goes into the record before Insert, which reads it back through the first column. The
// setter is passed in because each record type names its own differently.
template <class Record>
bool CBasketLocalStore::AddNew(Record& record, const std::function<void(int)>& setId) {
    const int maxType = TableOf(&record).maxType;
    // The count in memory is not taken back by a rollback. If MaxNo is 5 and adding id 6 fails,
    // the next record gets 7 and MaxNo becomes 7.
    const int id = ++m_lastIds[maxType];
    setId(id);
    return Insert(m_database, "INSERT", record, m_fundAccount) &&
           Run(m_database, "UPDATE TradeMaxNo SET MaxNo = ? WHERE MaxType = ?;", id, maxType);
}

// Replacing: rows that were copied but not deleted come again.
template <class List>
bool CBasketLocalStore::CopyToHistory(const Database& history, int today) {
    List records;
    // The first record that cannot be inserted ends the copying with false, and the transaction
    // around it is rolled back.
    return Load(m_database, records, "TradeDate<>?", today) && std::ranges::all_of(records, [&](const auto* record) {
               return Insert(history, "INSERT OR REPLACE", *record, m_fundAccount);
           });
}

template <class Record>
bool CBasketLocalStore::DeleteOtherDays(int today) {
    const auto& table = TableOf(static_cast<Record*>(nullptr));
    CString remove, count;
    remove.Format("DELETE FROM %s WHERE TradeDate<>?;", table.name);
    // The stored count falls back to the highest id that is left: 8 if rows 7 and 8 remain, 0 if
    // none does. m_lastIds is not changed, so ids go on rising until the next Open.
    count.Format("UPDATE TradeMaxNo SET MaxNo = (SELECT ifnull(max(%s), 0) FROM %s) WHERE MaxType = ?;",
                 table.columns[0].name, table.name);
    return Run(m_database, remove, today) && Run(m_database, count, table.maxType);
}

void CBasketLocalStore::MoveHistory(ISqlite3DB& service) {
    // Read once, so that copying and deleting choose the same rows even if midnight passes in
    // between.
    const int today = TodayYmd();
    // A look at all three tables first: without old rows the history is neither opened nor
    // created.
    const IDataList* old =
        Query(m_database,
              "SELECT 1 FROM (SELECT TradeDate FROM BasketProcessMain UNION SELECT TradeDate FROM "
              "BasketProcessDetail UNION SELECT TradeDate FROM BasketEntrustDetail) WHERE TradeDate<>?;",
              today);
    if (!old || !old->GetCount())
        return;
    const Database history = OpenOrCopyTemplate(service, m_historyFile);
    const bool copied = InTransaction(history, [&] {
        return CopyToHistory<IBasketProcessList>(history, today) &&
               CopyToHistory<IBasketProcessDetailList>(history, today) &&
               CopyToHistory<IBasketEntrustDetailList>(history, today);
    });
    // The two databases have no common transaction. The history is therefore committed first, and
    // after a failure there the rows stay here for the next attempt.
    if (!copied)
        return;
    Transaction([&] {
        return DeleteOtherDays<IBasketProcessItem>(today) && DeleteOtherDays<IBasketProcessDetailItem>(today) &&
               DeleteOtherDays<IBasketEntrustDetailItem>(today);
    });
}

bool CBasketLocalStore::LoadBaskets(IBasketList& baskets) {
    return Load(m_database, baskets, "FundAccount = ?", m_fundAccount);
}

// The caller must have set the fund account: this table does not add it, and LoadBaskets finds
// baskets by it.
bool CBasketLocalStore::AddBasket(IBasketItem& basket) {
    return AddNew(basket, [&](int id) { basket.SetBasketID(id); });
}

bool CBasketLocalStore::UpdateBasket(int basketId, const CString& name, const CString& remark) {
    return Run(m_database, "UPDATE BasketMain SET BasketName = ?,Remark = ? WHERE BasketID = ?;", name, remark,
               basketId);
}

// The constituents go first. Only within a Transaction do they come back if deleting the basket
// itself fails.
bool CBasketLocalStore::DeleteBasket(int basketId) {
    return DeleteBasketDetails(basketId) && Run(m_database, "DELETE FROM BasketMain WHERE BasketID = ?;", basketId);
}

bool CBasketLocalStore::LoadBasketDetails(int basketId, IBasketDetailList& details) {
    return Load(m_database, details, "BasketID = ?", basketId);
}

bool CBasketLocalStore::AddBasketDetail(IBasketDetailItem& detail) {
    return AddNew(detail, [&](int id) { detail.SetBasketDetailID(id); });
}

bool CBasketLocalStore::UpdateBasketDetail(const IBasketDetailItem& detail) {
    return Run(m_database,
               "UPDATE BasketDetail SET StockCode=?,StockName=?,ExchangeType=?,EntrustAmount=?,Ratio=?,EntrustBS=?,"
               "AbsRatio=? WHERE BasketDetailID = ?;",
               detail.GetStockCode(), detail.GetStockName(), detail.GetExchangeType(), detail.GetEntrustAmount(),
               detail.GetRatio(), detail.GetEntrustBS(), detail.GetAbsRatio(), detail.GetBasketDetailID());
}

bool CBasketLocalStore::DeleteBasketDetails(int basketId) {
    return Run(m_database, "DELETE FROM BasketDetail WHERE BasketID = ?;", basketId);
}

// No condition on the account is needed, as the database lies in the folder of one account.
bool CBasketLocalStore::LoadProcessItems(int date, IBasketProcessList& trades) {
    return Load(m_database, trades, "TradeDate = ?", date);
}

bool CBasketLocalStore::LoadProcessDetails(int tradeId, IBasketProcessDetailList& lines) {
    return Load(m_database, lines, "TradeID = ?", tradeId);
}

bool CBasketLocalStore::LoadEntrustDetails(int tradeId, IBasketEntrustDetailList& orders) {
    return Load(m_database, orders, "TradeID = ?", tradeId);
}

bool CBasketLocalStore::AddProcessItem(IBasketProcessItem& trade) {
    return AddNew(trade, [&](int id) { trade.SetTradeID(id); });
}

// The trade must have its id already, so AddProcessItem comes first. Each line takes over the
// trade's id and date, by which it is later loaded and archived. The first failure ends the loop,
// and the lines before it are undone only by a surrounding Transaction.
bool CBasketLocalStore::AddProcessDetails(const IBasketProcessItem& trade, IBasketProcessDetailList& lines) {
    return std::ranges::all_of(lines, [&](IBasketProcessDetailItem* line) {
        line->SetTradeID(trade.GetTradeID());
        line->SetTradeDate(trade.GetTradeDate());
        return AddNew(*line, [&](int id) { line->SetProcessID(id); });
    });
}

// The order must already carry its trade's id and date; only its own id is set here.
bool CBasketLocalStore::AddEntrustDetail(IBasketEntrustDetailItem& order) {
    return AddNew(order, [&](int id) { order.SetEntrustID(id); });
}

// With the price rule, which a sent trade may still change: the rest is priced by it after a restart too.
bool CBasketLocalStore::UpdateProgress(const IBasketProcessItem& trade) {
    return Run(m_database,
               "UPDATE BasketProcessMain SET EntrustCount=?, ValueProgress=?, TradeEndTime=?, BusinessBalance=?, "
               "SellBalance=?, PriceType=?, PricePYUnit=?, PricePY=? WHERE TradeID = ?;",
               trade.GetEntrustCount(), trade.GetValueProgress(), trade.GetTradeEndTime(), trade.GetBusinessBalance(),
               trade.GetSellBalance(), trade.GetPriceType(), trade.GetPricePYUnit(), trade.GetPricePY(),
               trade.GetTradeID());
}

bool CBasketLocalStore::UpdateProgress(const CTradeLine& line) {
    return Run(m_database,
               "UPDATE BasketProcessDetail SET NeedEntrustAmount=?,BusinessAmount=?,BusinessBalance=?,"
               "WaitEntrustAmount=?,TotalNeedEntrustAmount=? WHERE ProcessID = ?;",
               line.GetNeedEntrustAmount(), line.GetBusinessAmount(), line.GetBusinessBalance(),
               line.GetWaitEntrustAmount(), line.GetTotalNeedEntrustAmount(), line.GetProcessID());
}

// EntrustNo is filled from GetDatedNo, the same accessor that the table description uses, so
// inserting and updating store the same form.
bool CBasketLocalStore::UpdateProgress(const IBasketEntrustDetailItem& order) {
    return Run(m_database,
               "UPDATE BasketEntrustDetail SET EntrustNo=?,BusinessPrice=?,BusinessAmount=?,BusinessBalance=?,"
               "CancelAmount=?,EntrustStatus=? WHERE EntrustID = ?;",
               order.GetDatedNo(), order.GetBusinessPrice(), order.GetBusinessAmount(), order.GetBusinessBalance(),
               order.GetCancelAmount(), order.GetEntrustStatus(), order.GetEntrustID());
}

bool CBasketLocalStore::DeleteEntrustDetail(int entrustId) {
    return Run(m_database, "DELETE FROM BasketEntrustDetail WHERE EntrustID = ?;", entrustId);
}

// The three tables are linked by TradeID alone. A failure stops the chain, so this too belongs
// into a Transaction.
bool CBasketLocalStore::DeleteTrade(int tradeId) {
    return Run(m_database, "DELETE FROM BasketProcessMain WHERE TradeID = ?;", tradeId) &&
           Run(m_database, "DELETE FROM BasketProcessDetail WHERE TradeID = ?;", tradeId) &&
           Run(m_database, "DELETE FROM BasketEntrustDetail WHERE TradeID = ?;", tradeId);
}
