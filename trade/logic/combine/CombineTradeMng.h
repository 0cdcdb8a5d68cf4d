/*
 * Manages an account's combinations and the trades prepared from them. Changes go through the
 * gateway to the broker, while the combinations and their details are kept in a cache here. The
 * base class adds the tracking, which yields the batches and their lines. A trade is prepared
 * first, and its lines are loaded afterwards from the details of its combination.
 */
#pragma once

#include <map>
#include <optional>

#include "trade/logic/combine/CombineGateway.h"
#include "trade/logic/combine/CombineTradeEntrustMng.h"
#include "trade/logic/portfolio/PortfolioMng.h"

// The broker is asked first: what it has not taken, the cache does not show.
class CCombineTradeMng final : public CPortfolioMng<ICombineTradeMng, CCombineTradeEntrustMng> {
public:
    explicit CCombineTradeMng(IAccount& account) : CPortfolioMng(account), m_gateway(account) {}
    // The tracking belongs to the base class, whose members would outlive the gateway and the
    // cache below. Dropping it here ends it while both still exist.
    ~CCombineTradeMng() override { m_tracking.reset(); }

    bool Init() override;
    void ClearCache() override;

    ICombineList* GetCombineList() override;
    CString AddCombine(const CString& name, const CString& remark, int powerType) override;
    int DeleteCombine(const CString& modelCode) override;
    bool UpdateCombine(ICombineItem* combination, const CString& name, const CString& remark) override;
    // Answers from the cached list alone. While no list is held the answer is false, whatever
    // names the broker knows.
    bool IsCombineNameUsed(const CString& name) override {
        return m_combinations && m_combinations->IsModelNameUsed(name);
    }

    ICombineDetailList* GetCombineDetailList(int combineId) override;
    ICombineDetailList* GetCombineDetailListByCode(const CString& modelCode) override;
    bool SaveCombineDetails(const CString& modelCode, ICombineDetailList* details, int mode) override;
    bool DeleteAllCombineDetails(const CString& modelCode) override;
    bool AddCombineDetail(const CString& modelCode, ICombineDetailItem* detail) override;
    bool UpdateCombineDetailAmount(const CString& modelCode, int detailId, int64_t amount) override;
    bool DeleteCombineDetail(int combineId, ICombineDetailItem* detail) override;

    bool PrepareEntrust(const CString& combiNo, int combineId, const CString& tradeUnit, int& tradeId) override;
    // The details are looked up when the lines are loaded, so a trade is built from the
    // constituents as they are then, not as they were in PrepareEntrust.
    bool LoadEntrustDetails(int combineId, int tradeId) override {
        return Rebuild(tradeId, GetCombineDetailList(combineId));
    }
    void SetEntrustCombineName(int tradeId, int, const CString& name) override { SetUnsentName(tradeId, name); }
    ICombineProcessList* GetProcessList(const CString& combiNo, bool refresh) override {
        return m_tracking->GetProcessList(combiNo, refresh);
    }
    ICombineProcessItem* GetProcessItem(int tradeId) override;
    ICombineProcessDetailList* GetProcessDetailList(int tradeId, bool refresh) override;

private:
    ICombineItem* FindByCode(const CString& modelCode) const;
    ICombineItem* FindById(int combineId) const;
    bool JoinDetails(const ICombineItem& combination, const ICombineDetailList& details, int mode,
                     const ICombineDetailList& former);
    void ReloadDetails(const ICombineItem& combination);
    void RecomputeWeights(ICombineDetailList& details);

    CCombineGateway m_gateway;
    // Without a value no list is held; a list without rows is a value of its own.
    std::optional<ICombineList> m_combinations;
    // A std::map leaves its elements in place, so adding the details of one combination does not
    // move those of another.
    std::map<int, ICombineDetailList> m_details;  // by combination
};
