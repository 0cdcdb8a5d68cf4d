#pragma once

#include <functional>
#include <map>
#include <memory>

#include "trade/Basket.h"

class CFolderLock;
class IAccount;
class ISqlite3DB;
class ISqliteDatabase;

// An account's baskets and its trades of the day, in VQDataExt.db of its folder. While it is not open all fails.
class CBasketLocalStore {
public:
    // The first time from the template. Fails while another process holds the folder.
    bool Open(ISqlite3DB& service, IAccount& account);
    // Trades of other days go into the history of all accounts. When that fails they stay, and are not loaded.
    void MoveHistory(ISqlite3DB& service);

    // Commits when `work` answers true; else nothing of it stays. The operations that write belong into one.
    bool Transaction(const std::function<bool()>& work);

    // Loading appends to the list. Adding gives the record its id, which is used up even when that fails.
    bool LoadBaskets(IBasketList& baskets);
    bool AddBasket(IBasketItem& basket);
    bool UpdateBasket(int basketId, const CString& name, const CString& remark);
    bool DeleteBasket(int basketId);  // with its constituents

    bool LoadBasketDetails(int basketId, IBasketDetailList& details);
    bool AddBasketDetail(IBasketDetailItem& detail);
    bool UpdateBasketDetail(const IBasketDetailItem& detail);
    bool DeleteBasketDetails(int basketId);

    bool LoadProcessItems(int date, IBasketProcessList& trades);
    bool LoadProcessDetails(int tradeId, IBasketProcessDetailList& lines);
    bool LoadEntrustDetails(int tradeId, IBasketEntrustDetailList& orders);
    bool AddProcessItem(IBasketProcessItem& trade);
    bool AddProcessDetails(const IBasketProcessItem& trade, IBasketProcessDetailList& lines);
    bool AddEntrustDetail(IBasketEntrustDetailItem& order);
    bool UpdateProgress(const IBasketProcessItem& trade);
    bool UpdateProgress(const CTradeLine& line);
    bool UpdateProgress(const IBasketEntrustDetailItem& order);
    bool DeleteEntrustDetail(int entrustId);
    bool DeleteTrade(int tradeId);  // with its lines and orders

private:
    using Database = std::shared_ptr<ISqliteDatabase>;

    int ReadMaxNo(int maxType);
    template <class Record>
    bool AddNew(Record& record, const std::function<void(int)>& setId);
    template <class List>
    bool CopyToHistory(const Database& history, int today);
    template <class Record>
    bool DeleteOtherDays(int today);

    std::shared_ptr<CFolderLock> m_folderLock;  // outlives the database
    Database m_database;
    CString m_fundAccount;
    CString m_historyFile;
    std::map<int, int> m_lastIds;  // by MaxType
};
