/*
 * Keeps an account's combinations and their constituents in a cache in front of the broker, and
 * passes changes on to the prepared trades. A single change goes to the gateway first; the cache,
 * the listeners and the trades follow only when it was accepted. A whole list is joined with what
 * the broker has and then read again, whatever came of it. Constituents are loaded when first
 * asked for. Init has to come before any work with constituents or trades, as it creates the
 * tracking they use.
 */
#include "trade/logic/combine/CombineTradeMng.h"

#include "trade/Account.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/portfolio/Pricing.h"
#include "trade/model/ExchangeType.h"

namespace {

// A spreadsheet may give the weight or the amount under its own name only, and the market without its exchange.
void Complete(ICombineDetailItem& detail, const ICombineItem& combination) {
    detail.SetModelCode(combination.GetModelCode());
    detail.SetCombineID(combination.GetCombineID());
    StockUserInfo security;
    // The market is settled first, because the exchange text below is derived from it when the row
    // has none.
    if (!detail.GetExchangeType() && LookupSecurity(detail.GetStockCode(), detail.GetExchangeTypeText(), security))
        detail.SetExchangeType(security.key.type);
    if (detail.GetExchangeTypeText().IsEmpty() && detail.GetExchangeType())
        detail.SetExchangeTypeText(ExchangeTypeOfMarket(detail.GetExchangeType()));
    // An amount of its own wins over the named field: in a weighted combination, amount 0 and
    // ratio 30 give 30, while amount 50 and ratio 30 give 50.
    const int64_t named =
        combination.GetPowerType() == PowerType_Weight ? detail.GetRatio() : detail.GetEntrustAmount();
    SetWeightedAmount(detail, combination.GetPowerType(), detail.GetAmount() ? detail.GetAmount() : named);
}

// A combination has a code once.
ICombineDetailItem* FindCode(const ICombineDetailList& details, const ICombineDetailItem& wanted) {
    return details.FindIf([&](const CConstituent& detail) { return detail.GetStockCode() == wanted.GetStockCode(); });
}

ICombineDetailItem* FindId(const ICombineDetailList& details, int id) {
    return details.FindIf([&](const CConstituent& detail) { return detail.GetDetailID() == id; });
}

}  // namespace

bool CCombineTradeMng::Init() {
    // A second call changes nothing, so the trades already tracked survive it.
    if (m_tracking)
        return false;
    m_tracking = std::make_unique<CCombineTradeEntrustMng>(m_account, m_gateway);
    return true;
}

void CCombineTradeMng::ClearCache() {
    // Pointers handed out from either cache end here. The trades are kept.
    m_combinations.reset();
    m_details.clear();
}

ICombineList* CCombineTradeMng::GetCombineList() {
    // The list is created first because the query appends to it. A failure and an empty answer
    // both drop it again, so the caller gets null and the next call asks anew.
    if (!m_combinations && !(m_gateway.QueryCombines(m_combinations.emplace()) && m_combinations->GetCount()))
        m_combinations.reset();
    return m_combinations ? &*m_combinations : nullptr;
}

ICombineItem* CCombineTradeMng::FindByCode(const CString& modelCode) const {
    return m_combinations ? m_combinations->FindByModelCode(modelCode) : nullptr;
}

ICombineItem* CCombineTradeMng::FindById(int combineId) const {
    return m_combinations ? m_combinations->FindById(combineId) : nullptr;
}

CString CCombineTradeMng::AddCombine(const CString& name, const CString& remark, int powerType) {
    ICombineItem combination;
    combination.SetModelName(name);
    combination.SetRemark(remark);
    combination.SetPowerType(powerType);
    combination.SetEnOperatorNo(m_account.GetFundAccount());
    // The gateway writes the new id and model code into `combination`, so the copy for the cache
    // can be made only after it. An empty code tells the caller that the name is used or the
    // broker refused.
    if (IsCombineNameUsed(name) || !m_gateway.AddCombine(combination))
        return {};
    if (!m_combinations)
        m_combinations.emplace();
    m_notifier.NotifyListeners(PortfolioCode_Added, m_combinations->AddCopy(combination));
    return combination.GetModelCode();
}

int CCombineTradeMng::DeleteCombine(const CString& modelCode) {
    const ICombineItem* combination = FindByCode(modelCode);
    if (!combination || !m_gateway.DeleteCombine(modelCode))
        return 0;
    // The combination stays cached until the end, since GetCombineDetailList needs it to load
    // constituents that were not read before.
    const int id = combination->GetCombineID();
    // A broker that has deleted them with the combination refuses, and nothing is lost by that.
    for (int i = 0; const ICombineDetailList* details = GetCombineDetailList(id); ++i) {
        // The cached list does not shrink while the broker deletes, so the index moves through it
        // until the end or the first refusal.
        if (!details->GetAt(i) || !m_gateway.DeleteDetail(*details->GetAt(i)))
            break;
    }
    m_details.erase(id);
    m_notifier.NotifyListeners(PortfolioCode_Deleted, id);
    // Looked up again by id, because `combination` would be dead if a listener had dropped the
    // cache.
    if (m_combinations)
        m_combinations->Remove(FindById(id));
    return 1;
}

bool CCombineTradeMng::UpdateCombine(ICombineItem* combination, const CString& name, const CString& remark) {
    if (!m_combinations || !combination)
        return false;
    const bool isRenamed = name != combination->GetModelName();
    // Nothing to change counts as success, and the broker is not asked.
    if (!isRenamed && remark == combination->GetRemark())
        return true;
    // Changed in a copy, so a refusal leaves the cached combination as it was.
    ICombineItem changed = *combination;
    changed.SetModelName(name);
    changed.SetRemark(remark);
    // The name is checked only for a real renaming: a change of the remark alone would find the
    // combination's own name in use.
    if ((isRenamed && IsCombineNameUsed(name)) || !m_gateway.UpdateCombine(changed))
        return false;
    *combination = changed;
    m_notifier.NotifyListeners(PortfolioCode_Renamed, combination);
    return true;
}

// Null means that the constituents are unknown, an empty list that there are none. An empty answer
// is cached, a failed one is asked for again.
ICombineDetailList* CCombineTradeMng::GetCombineDetailList(int combineId) {
    if (const auto cached = m_details.find(combineId); cached != m_details.end())
        return &cached->second;
    const ICombineItem* combination = FindById(combineId);
    ICombineDetailList details;
    if (!combination || !m_gateway.QueryDetails(*combination, details))
        return nullptr;
    RecomputeWeights(details);
    details.CopyInto(&m_details[combineId]);
    return &m_details[combineId];
}

ICombineDetailList* CCombineTradeMng::GetCombineDetailListByCode(const CString& modelCode) {
    const ICombineItem* combination = FindByCode(modelCode);
    return combination ? GetCombineDetailList(combination->GetCombineID()) : nullptr;
}

void CCombineTradeMng::RecomputeWeights(ICombineDetailList& details) {
    for (int i = 0; ICombineDetailItem* detail = details.GetAt(i); ++i) {
        // A share depends on the whole list, so one changed weight can shift all the others. Every
        // constituent is therefore computed again, but only those with a new share are told to the
        // prepared trades.
        const double share = WeightShare(*detail, details);
        if (share == detail->GetAbsRatio())
            continue;
        detail->SetAbsRatio(share);
        m_tracking->NotifyDetailChange(*detail, DetailChange_Share);
    }
}

bool CCombineTradeMng::SaveCombineDetails(const CString& modelCode, ICombineDetailList* details, int mode) {
    const ICombineItem* found = FindByCode(modelCode);
    // The range check relies on Append being the lowest mode and Merge the highest; a new mode has
    // to lie between them.
    if (!details || !found || mode < SaveMode_Append || mode > SaveMode_Merge)
        return false;
    // An empty list gives the other modes nothing to do. For Replace it means that every
    // constituent is to go.
    if (!details->GetCount() && mode != SaveMode_Replace)
        return true;
    // What is there is read from the broker: `details` may be the cached list, changed by the caller.
    const ICombineItem combination = *found;
    ICombineDetailList former;
    if (!m_gateway.QueryDetails(combination, former))
        return false;
    const bool done = JoinDetails(combination, *details, mode, former);
    // Read again even after a failure, because the broker may have taken some of the changes
    // before it refused one.
    ReloadDetails(combination);
    return done;
}

// The broker has no transactions. So what is to go goes last, when all that is to come is there.
bool CCombineTradeMng::JoinDetails(const ICombineItem& combination, const ICombineDetailList& details, int mode,
                                   const ICombineDetailList& former) {
    // With A and B there and B and C given, Append adds B and C, AddNew adds only C, Merge updates
    // B and adds C, and Replace does the same and then deletes A. The first refusal stops the
    // rest; what was done before it stays.
    const bool joined = std::ranges::all_of(details, [&](const ICombineDetailItem* given) {
        ICombineDetailItem detail = *given;
        Complete(detail, combination);
        const ICombineDetailItem* known = FindCode(former, detail);
        if (!known || mode == SaveMode_Append)
            return m_gateway.AddDetail(detail);
        // When neither the caller nor the quotes can tell the exchange, the one the broker already
        // has for the code is kept.
        if (detail.GetExchangeTypeText().IsEmpty())
            detail.SetExchangeTypeText(known->GetExchangeTypeText());
        return mode == SaveMode_AddNew || m_gateway.UpdateDetail(detail);
    });
    // Nothing is deleted unless every addition and update went through.
    return joined && (mode != SaveMode_Replace || std::ranges::all_of(former, [&](const ICombineDetailItem* detail) {
                          return FindCode(details, *detail) || m_gateway.DeleteDetail(*detail);
                      }));
}

// When the broker does not answer, nobody knows the constituents: prepared trades lose their lines.
void CCombineTradeMng::ReloadDetails(const ICombineItem& combination) {
    const int id = combination.GetCombineID();
    ICombineDetailList details;
    if (m_gateway.QueryDetails(combination, details)) {
        RecomputeWeights(details);
        // The list is refilled in place, so a pointer that a caller got earlier still leads to the
        // present constituents. After a failed query it is dropped, and the next request loads it
        // again.
        m_details[id].RemoveAll();
        details.CopyInto(&m_details[id]);
    } else {
        m_details.erase(id);
    }
    // The lines are built anew as a whole, since one save can add, change and drop constituents
    // together.
    RebuildUnsentTrades(id, &details);
}

bool CCombineTradeMng::DeleteAllCombineDetails(const CString& modelCode) {
    ICombineDetailList none;
    // With nothing given there is nothing to add, and no former code is found in the list, so each
    // one is deleted.
    return SaveCombineDetails(modelCode, &none, SaveMode_Replace);
}

bool CCombineTradeMng::AddCombineDetail(const CString& modelCode, ICombineDetailItem* detail) {
    // Loaded before: a cached list with the new one alone would pass for all.
    ICombineDetailList* details = GetCombineDetailListByCode(modelCode);
    // Also refuses a code that is already in the combination; its amount is changed through
    // UpdateCombineDetailAmount.
    if (!details || !detail || FindCode(*details, *detail))
        return false;
    // The caller's own item is completed, and the gateway gives it its id. The combination is
    // surely there, or its list would have been null.
    Complete(*detail, *FindByCode(modelCode));
    if (!m_gateway.AddDetail(*detail))
        return false;
    const ICombineDetailItem& added = *details->AddCopy(*detail);
    // Shares first, so that the new line is built with its final share. The share told for it here
    // finds no line yet and does nothing.
    RecomputeWeights(*details);
    m_tracking->NotifyDetailChange(added, DetailChange_Added);
    return true;
}

bool CCombineTradeMng::UpdateCombineDetailAmount(const CString& modelCode, int detailId, int64_t amount) {
    ICombineDetailList* details = GetCombineDetailListByCode(modelCode);
    ICombineDetailItem* detail = details ? FindId(*details, detailId) : nullptr;
    if (!detail)
        return false;
    const int powerType = FindByCode(modelCode)->GetPowerType();
    // Changed in a copy, so a refusal leaves the cached constituent and the trades as they were.
    ICombineDetailItem changed = *detail;
    SetWeightedAmount(changed, powerType, amount);
    if (!m_gateway.UpdateDetail(changed))
        return false;
    *detail = changed;
    // Told before the shares are computed again: `changed` still has the old share, and telling it
    // later would put that back into the lines.
    m_tracking->NotifyDetailChange(changed, powerType == PowerType_Weight ? DetailChange_Weight : DetailChange_Amount);
    RecomputeWeights(*details);
    return true;
}

bool CCombineTradeMng::DeleteCombineDetail(int combineId, ICombineDetailItem* detail) {
    const auto cached = m_details.find(combineId);
    // Nothing is loaded here: the constituents must have been read before.
    if (!detail || cached == m_details.end() || !m_gateway.DeleteDetail(*detail))
        return false;
    ICombineDetailList& details = cached->second;
    // Found by code, as `detail` may be a copy of the caller's. If it points into the cached list,
    // it is dead once the removal is done.
    if (const ICombineDetailItem* own = FindCode(details, *detail)) {
        // The trades are told while the constituent still exists, and the remaining shares are
        // computed only when it is gone.
        m_tracking->NotifyDetailChange(*own, DetailChange_Deleted);
        details.Remove(own);
        RecomputeWeights(details);
    }
    return true;
}

bool CCombineTradeMng::PrepareEntrust(const CString& combiNo, int combineId, const CString& tradeUnit, int& tradeId) {
    const ICombineItem* combination = FindById(combineId);
    if (!combination || !m_tracking->Prepare(tradeId, combineId, combination->GetModelName(), tradeUnit))
        return false;
    // The record can be found only after Prepare has settled `tradeId`. Sending and refreshing
    // name the batch's combination by this number.
    GetProcessItem(tradeId)->SetCombiNo(combiNo);
    GetProcessItem(tradeId)->SetModelCode(combination->GetModelCode());
    return true;
}

ICombineProcessItem* CCombineTradeMng::GetProcessItem(int tradeId) {
    const auto trade = m_tracking->Find(tradeId);
    // The record belongs to the trade, so the pointer is good only as long as the trade is
    // tracked.
    return trade ? &trade->GetProcessItem() : nullptr;
}

ICombineProcessDetailList* CCombineTradeMng::GetProcessDetailList(int tradeId, bool refresh) {
    const auto trade = m_tracking->Find(tradeId);
    if (!trade)
        return nullptr;
    // A batch without lines is read even when no refresh is asked for. A prepared trade fails
    // RefreshProcess and keeps the lines it was built with. When the broker does not answer, the
    // list comes back with its former figures.
    if ((refresh || !trade->LineAt(0)) && trade->RefreshProcess())
        trade->RefreshLines();
    return &trade->GetProcessDetailList();
}
