#pragma once

#include "trade/channel/UiThread.h"
#include "trade/logic/basket/BasketTradeEntrustData.h"
#include "trade/logic/portfolio/Tracking.h"

// An account's basket trades. What is not stored is not sent, and each change of an order is stored at once: so a
// restart neither sends a basket twice nor loses its orders.
class CBasketTradeEntrustMng : public CTradeTracking {
public:
    CBasketTradeEntrustMng(IAccount& account, CBasketLocalStore& store)
        : CTradeTracking(account, InfoType_Basket), m_store(store) {}
    ~CBasketTradeEntrustMng() override { SaveChanges(); }

    bool Init();  // loads the trades of the day and compares them with the broker's orders
    std::shared_ptr<CBasketTradeEntrustData> Find(int id) const {
        return std::static_pointer_cast<CBasketTradeEntrustData>(FindTrade(id));
    }
    void SetEntrustParam(int id, int kind, double value) override;
    bool WithdrawEntrust(int id) override;
    bool RemoveEntrust(int id) override;

private:
    static CBasketTradeEntrustData& AsBasket(CPricedTrade& trade) {
        return static_cast<CBasketTradeEntrustData&>(trade);
    }

    Trade NewTrade() override { return std::make_shared<CBasketTradeEntrustData>(m_account); }
    int Send(IStockBiz& stocks, CPricedTrade& trade, const Lines& lines, const CString& tradeUnit) override;
    bool ApplyEntrustPush(CPricedTrade& trade, CTradeOrder& order, const IStockEntrustItem& row) override;
    void OnOrdersChanged(CPricedTrade& trade) override;
    void OnNewHoldings() override;

    bool LoadTrade(const IBasketProcessItem& record);
    bool SaveTrade(CBasketTradeEntrustData& trade);
    bool StoreOrders(CBasketTradeEntrustData& trade, const Lines& lines, const CString& tradeUnit, const CString& mark,
                     Orders& orders);
    void SaveChanges();
    void SaveChangesLater();
    void ApplyDeal(CBasketTradeEntrustData& trade, const CTradeOrder& order);
    void SetWaiting(CBasketTradeEntrustData& trade, CTradeLine& line, int64_t amount);

    CBasketLocalStore& m_store;
    COneShotTimer m_saving;
    std::vector<std::pair<CString, CString>> m_notices;  // with their trade units; shown when the orders are counted
};
