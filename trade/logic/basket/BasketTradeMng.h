/*
 * Declares the keeper of an account's baskets, which puts a cache in front of the local database
 * and hands the trades to the tracking object of its base class. The lists it returns by pointer
 * are its own cached ones.
 */
#pragma once

#include <map>
#include <optional>

#include "trade/logic/basket/BasketLocalStore.h"
#include "trade/logic/basket/BasketTradeEntrustMng.h"
#include "trade/logic/portfolio/PortfolioMng.h"

// The database is changed first: what it has not taken, the cache does not show.
class CBasketTradeMng final : public CPortfolioMng<IBasketTradeMng, CBasketTradeEntrustMng> {
public:
    using CPortfolioMng::CPortfolioMng;
    // The tracking saves its last changes in its destructor and uses `m_store` for that. It
    // belongs to the base class, which is destroyed after the members here, so it has to go first.
    ~CBasketTradeMng() override { m_tracking.reset(); }

    bool Init() override;
    void ClearCache() override;

    IBasketList* GetBasketList() override;
    IBasketDetailList* GetBasketDetailList(int basketId) override;
    int AddBasket(const CString& name, const CString& remark) override;
    bool DeleteBasket(const CString& name) override;
    bool UpdateBasket(int basketId, const CString& name, const CString& remark) override;
    bool IsBasketNameUsed(const CString& name) override;
    bool SaveBasketDetails(int basketId, IBasketDetailList* details, int mode) override;

    bool PrepareEntrust(int basketId, const CString& tradeUnit, int& tradeId) override;
    bool LoadEntrustDetails(int basketId, int tradeId) override {
        return Rebuild(tradeId, GetBasketDetailList(basketId));
    }
    void SetEntrustBasketName(int tradeId, int, const CString& name) override { SetUnsentName(tradeId, name); }
    IBasketProcessList* GetProcessList(const CString& tradeUnit) override;
    IBasketProcessItem* GetProcessItem(int tradeId) override;
    IBasketProcessDetailList* GetProcessDetailList(int tradeId) override;

private:
    IBasketItem* FindBasket(int basketId);
    bool JoinDetails(int basketId, const IBasketDetailList& details, int mode, IBasketDetailList& all);
    bool RecomputeAbsRatio(IBasketDetailList& all, std::vector<int>& changed);
    void TellShares(int basketId, const std::vector<int>& changed);

    CBasketLocalStore m_store;
    // Without a value it has not been loaded, which differs from a loaded list without baskets.
    std::optional<IBasketList> m_baskets;
    // A std::map, so adding the constituents of another basket does not move the lists already
    // handed out.
    std::map<int, IBasketDetailList> m_details;  // by basket
};
