/*
 * Manages an account's baskets and joins them to the trades made from them. Baskets and
 * constituents are loaded from the local database on first use and then kept. A change is written
 * to the database first and enters the cache only if that succeeded, after which trades that are
 * not yet sent are rebuilt and listeners told. Sending and following of orders is left to the
 * tracking object, which Init creates and which works on the same store.
 */
#include "trade/logic/basket/BasketTradeMng.h"

#include "outside/hostora/FindService.h"
#include "trade/Account.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/portfolio/Pricing.h"
#include "trade/stashwell/Stashwell.h"

bool CBasketTradeMng::Init() {
    if (m_tracking)
        return false;
    // Created before the database is opened, so the methods that go through `m_tracking` find an
    // object even when Init fails afterwards.
    m_tracking = std::make_unique<CBasketTradeEntrustMng>(m_account, m_store);
    auto* service = FindService<ISqlite3DB>("Stashwell.Sqlite3DB");
    if (!service || !m_store.Open(*service, m_account))
        return false;
    // Former days' trades leave the working tables before the tracking loads those of today.
    m_store.MoveHistory(*service);
    return m_tracking->Init();
}

void CBasketTradeMng::ClearCache() {
    m_baskets.reset();
    m_details.clear();
}

IBasketList* CBasketTradeMng::GetBasketList() {
    // The list is created in place and filled. If loading fails it is dropped again, so the next
    // call makes a new attempt instead of showing a half-read list as complete.
    if (!m_baskets && !m_store.LoadBaskets(m_baskets.emplace()))
        m_baskets.reset();
    return m_baskets ? &*m_baskets : nullptr;
}

IBasketDetailList* CBasketTradeMng::GetBasketDetailList(int basketId) {
    // A new entry means that the basket was not loaded yet. The result points into the map and is
    // valid until the basket is deleted or the cache cleared.
    const auto [place, isNew] = m_details.try_emplace(basketId);
    if (!isNew || m_store.LoadBasketDetails(basketId, place->second))
        return &place->second;
    m_details.erase(place);
    return nullptr;
}

IBasketItem* CBasketTradeMng::FindBasket(int basketId) {
    return GetBasketList() ? m_baskets->FindById(basketId) : nullptr;
}

bool CBasketTradeMng::IsBasketNameUsed(const CString& name) {
    return GetBasketList() && m_baskets->IsNameUsed(name);
}

int CBasketTradeMng::AddBasket(const CString& name, const CString& remark) {
    if (!GetBasketList() || IsBasketNameUsed(name))
        return 0;
    IBasketItem basket;
    basket.SetBasketName(name);
    basket.SetRemark(remark);
    basket.SetCreateDate(TodayYmd());
    basket.SetFundAccount(m_account.GetFundAccount());
    if (!m_store.Transaction([&] { return m_store.AddBasket(basket); }))
        return 0;
    // The cache gets its copy after the commit, when the record has the id that the store gave it.
    m_notifier.NotifyListeners(PortfolioCode_Added, m_baskets->AddCopy(basket));
    return basket.GetBasketID();
}

bool CBasketTradeMng::DeleteBasket(const CString& name) {
    const IBasketItem* basket = GetBasketList() ? m_baskets->FindByName(name) : nullptr;
    if (!basket)
        return false;
    // Copied, for `basket` points into the cache, which a listener may clear before the entry is
    // removed below.
    const int id = basket->GetBasketID();
    if (!m_store.Transaction([&] { return m_store.DeleteBasket(id); }))
        return false;
    m_details.erase(id);
    // Told while the basket is still in the cache, so a listener can look it up. The cache is
    // tested again afterwards because the listener may have cleared it.
    m_notifier.NotifyListeners(PortfolioCode_Deleted, id);
    if (m_baskets)
        m_baskets->Remove(m_baskets->FindById(id));
    return true;
}

bool CBasketTradeMng::UpdateBasket(int basketId, const CString& name, const CString& remark) {
    IBasketItem* basket = FindBasket(basketId);
    if (!basket)
        return false;
    // A basket may keep its own name while its remark changes. Without this test the name would
    // count as used by itself.
    const bool isRenamed = name != basket->GetBasketName();
    if ((isRenamed && IsBasketNameUsed(name)) || !m_store.UpdateBasket(basketId, name, remark))
        return false;
    basket->SetBasketName(name);
    basket->SetRemark(remark);
    if (isRenamed)
        m_notifier.NotifyListeners(PortfolioCode_Renamed, basket);
    return true;
}

bool CBasketTradeMng::SaveBasketDetails(int basketId, IBasketDetailList* details, int mode) {
    // The range test relies on SaveMode_Append being the lowest mode and SaveMode_Merge the
    // highest.
    if (!details || !FindBasket(basketId) || mode < SaveMode_Append || mode > SaveMode_Merge)
        return false;
    // An empty list has nothing to append or merge. Only with SaveMode_Replace does it mean
    // something: the basket is emptied.
    if (!details->GetCount() && mode != SaveMode_Replace)
        return true;
    IBasketDetailList all;
    std::vector<int> changed;
    // The work is done on the local list `all`, so when either step fails the cache is as it was.
    if (!m_store.Transaction(
            [&] { return JoinDetails(basketId, *details, mode, all) && RecomputeAbsRatio(all, changed); }))
        return false;
    IBasketDetailList& cached = m_details[basketId];
    cached.RemoveAll();
    all.CopyInto(&cached);
    RebuildUnsentTrades(basketId, &all);
    TellShares(basketId, changed);
    return true;
}

// What is there is read from the database: `details` may be the cached list, changed by the caller.
bool CBasketTradeMng::JoinDetails(int basketId, const IBasketDetailList& details, int mode, IBasketDetailList& all) {
    if (!(mode == SaveMode_Replace ? m_store.DeleteBasketDetails(basketId) : m_store.LoadBasketDetails(basketId, all)))
        return false;
    // Only constituents that were there before count as matches. With SaveMode_Append none do, so
    // the same stock can be added twice; after a replacement the list starts empty.
    const int formerCount = mode == SaveMode_Append ? 0 : all.GetCount();
    return std::ranges::all_of(details, [&](const IBasketDetailItem* given) {
        IBasketDetailItem detail = *given;
        detail.SetBasketID(basketId);
        const int index = all.IndexIf([&](const CConstituent& other) { return other.IsSameSecurity(detail); });
        if (index < 0 || index >= formerCount)
            return m_store.AddBasketDetail(*all.AddCopy(detail));
        if (mode != SaveMode_Merge)
            return true;
        // The merged record takes over the id of the former one, so the existing row is updated
        // and lines that refer to it still find it.
        detail.SetBasketDetailID(all.GetAt(index)->GetBasketDetailID());
        return m_store.UpdateBasketDetail(*all.GetAt(index) = detail);
    });
}

bool CBasketTradeMng::RecomputeAbsRatio(IBasketDetailList& all, std::vector<int>& changed) {
    return std::ranges::all_of(all, [&](IBasketDetailItem* detail) {
        // One new constituent shifts the shares of all: weights 1 and 1 give 0.50 each, and with a
        // third of weight 2 they fall to 0.25, 0.25 and 0.50. Only rows whose share differs are
        // written and listed in `changed`.
        const double share = WeightShare(*detail, all);
        if (share == detail->GetAbsRatio())
            return true;
        detail->SetAbsRatio(share);
        changed.push_back(detail->GetBasketDetailID());
        return m_store.UpdateBasketDetail(*detail);
    });
}

void CBasketTradeMng::TellShares(int basketId, const std::vector<int>& changed) {
    for (const auto& trade : m_tracking->UnsentTrades(basketId)) {
        for (const int detailId : changed) {
            if (const CTradeLine* line = trade->FindProcessDetailByDetailId(detailId); line && trade->IsByValue())
                trade->NotifyListeners(PortfolioCode_Share, line);
        }
    }
}

bool CBasketTradeMng::PrepareEntrust(int basketId, const CString& tradeUnit, int& tradeId) {
    const IBasketItem* basket = FindBasket(basketId);
    return basket && m_tracking->Prepare(tradeId, basketId, basket->GetBasketName(), tradeUnit);
}

IBasketProcessList* CBasketTradeMng::GetProcessList(const CString& tradeUnit) {
    auto* records = new CBasketProcessList;
    for (const auto& trade : m_tracking->Trades()) {
        if (trade->Id() > 0 && trade->GetProcessItem().GetTradeUnit() == tradeUnit)
            records->Add(GetProcessItem(trade->Id()));
    }
    return records;
}

IBasketProcessItem* CBasketTradeMng::GetProcessItem(int tradeId) {
    const auto trade = m_tracking->Find(tradeId);
    return trade ? &trade->GetProcessItem() : nullptr;
}

IBasketProcessDetailList* CBasketTradeMng::GetProcessDetailList(int tradeId) {
    const auto trade = m_tracking->Find(tradeId);
    return trade ? &trade->GetProcessDetailList() : nullptr;
}
