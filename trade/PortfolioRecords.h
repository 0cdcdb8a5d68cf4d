#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/CString.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/EntrustStatus.h"

// What the records and lists of baskets and of combinations have in common. A record belongs to the list or the trade
// that holds it.

// A member with its getter and setter: GetName and SetName.
#define RECORD_MEMBER(Type, Name)       \
public:                                 \
    Type Get##Name() const {            \
        return m_##Name;                \
    }                                   \
    void Set##Name(const Type& value) { \
        m_##Name = value;               \
    }                                   \
                                        \
private:                                \
    Type m_##Name {}

enum StockStatus { StockStatus_Normal, StockStatus_UpperLimit, StockStatus_LowerLimit, StockStatus_Suspended };

// Where a line's price comes from. 0 to 4 are the fifth to the first sell price, 6 to 10 the first to the fifth buy
// price.
enum PriceType { PriceType_Last = 5, PriceType_Limit = 11, PriceType_OwnSide = 12, PriceType_OtherSide = 13 };
inline constexpr int c_offsetInTicks = 6;  // a PricePYUnit; every other one is percent

// One security of a basket or combination.
class CConstituent {
    RECORD_MEMBER(int, DetailID);
    RECORD_MEMBER(CString, StockCode);
    RECORD_MEMBER(CString, StockName);
    RECORD_MEMBER(int, ExchangeType);  // the type of its quote code
    RECORD_MEMBER(int64_t, EntrustAmount);
    RECORD_MEMBER(int, Ratio);  // its weight
    RECORD_MEMBER(int, EntrustBS);
    RECORD_MEMBER(double, AbsRatio);  // its share of all weights

public:
    bool IsSameSecurity(const CConstituent& other) const {
        return m_StockCode == other.m_StockCode && m_ExchangeType == other.m_ExchangeType;
    }
};

// One run of a basket or combination: how it is priced, and how far it has come.
class CTradeRecord {
    RECORD_MEMBER(int, TradeID);  // negative until it is sent
    RECORD_MEMBER(int, PortfolioID);
    RECORD_MEMBER(CString, PortfolioName);
    RECORD_MEMBER(int, TradeDate);
    RECORD_MEMBER(int, TradeTime);
    RECORD_MEMBER(int, TradeEndTime);
    RECORD_MEMBER(CString, FundAccount);
    RECORD_MEMBER(int, ValueProgress);  // how many of EntrustCount are finished
    RECORD_MEMBER(int, EntrustPercent);
    RECORD_MEMBER(CString, TradeUnit);
    RECORD_MEMBER(int, PriceType);
    RECORD_MEMBER(int, PricePYUnit);
    RECORD_MEMBER(double, PricePY);  // the offset, towards the other side
    RECORD_MEMBER(int, TradeType);
    RECORD_MEMBER(int64_t, EntrustPiece);  // copies; by value, the money
    RECORD_MEMBER(int, UseHold);           // 1: what is held is not bought again
    RECORD_MEMBER(int, EntrustBS);         // 0: each line's own
    RECORD_MEMBER(int, EntrustCount);
    RECORD_MEMBER(double, BusinessBalance);
    RECORD_MEMBER(double, SellBalance);
};

// One security of a trade. What it needs waits, hangs at the broker, or is dealt.
class CTradeLine {
    RECORD_MEMBER(int, ProcessID);
    RECORD_MEMBER(int, TradeID);
    RECORD_MEMBER(int, TradeDate);
    RECORD_MEMBER(int, DetailID);
    RECORD_MEMBER(CString, StockCode);
    RECORD_MEMBER(CString, StockName);
    RECORD_MEMBER(int, ExchangeType);
    RECORD_MEMBER(int, Ratio);
    RECORD_MEMBER(int64_t, PieceAmount);  // of one copy
    RECORD_MEMBER(double, AbsRatio);
    RECORD_MEMBER(int64_t, NeedEntrustAmount);
    RECORD_MEMBER(int64_t, BusinessAmount);
    RECORD_MEMBER(double, BusinessBalance);
    RECORD_MEMBER(int64_t, WaitEntrustAmount);
    RECORD_MEMBER(int, UseHold);
    RECORD_MEMBER(int, SelectFlag);
    RECORD_MEMBER(int64_t, TotalNeedEntrustAmount);  // as last reckoned: any other was typed
    RECORD_MEMBER(bool, KeepsAmount);                // typed: holdings and quotes change it no more
    RECORD_MEMBER(int, EntrustBS);
    RECORD_MEMBER(double, EntrustPrice);  // 0: none yet
    RECORD_MEMBER(CString, RiseDownRate);
    RECORD_MEMBER(int64_t, EnableSellAmount);
    RECORD_MEMBER(int64_t, CurrentAmount);
    RECORD_MEMBER(int64_t, HangAmount);
    RECORD_MEMBER(int, StockStatus);
    RECORD_MEMBER(CString, DealRate);
    RECORD_MEMBER(CString, FundRatio);
};

// One order of a trade.
class CTradeOrder {
    RECORD_MEMBER(int, EntrustID);
    RECORD_MEMBER(int, TradeID);
    RECORD_MEMBER(int, TradeDate);
    RECORD_MEMBER(int, ProcessID);
    RECORD_MEMBER(CString, TradeUnit);
    RECORD_MEMBER(CString, EntrustNo);  // "?" and its mark until the broker has told it
    RECORD_MEMBER(CString, StockCode);
    RECORD_MEMBER(CString, StockName);
    RECORD_MEMBER(CString, ExchangeType);  // the gateway's
    RECORD_MEMBER(int, EntrustBS);
    RECORD_MEMBER(double, EntrustPrice);
    RECORD_MEMBER(int64_t, EntrustAmount);
    RECORD_MEMBER(int64_t, CancelAmount);
    RECORD_MEMBER(double, BusinessPrice);
    RECORD_MEMBER(int64_t, BusinessAmount);
    RECORD_MEMBER(double, BusinessBalance);
    RECORD_MEMBER(CString, EntrustStatus);
    RECORD_MEMBER(CString, EntrustProp);
    RECORD_MEMBER(int, ConnectHandle);  // the line on which it left; 0: one that is gone
    RECORD_MEMBER(CString, Mark);       // empty for one that was read from the store
    RECORD_MEMBER(int, BrokersDate);    // its number is this day's; 0: it was not told

public:
    // As the store has it: "12@20260105", or the number alone.
    CString GetDatedNo() const {
        return m_BrokersDate ? m_EntrustNo + "@" + std::to_string(m_BrokersDate).c_str() : m_EntrustNo;
    }
    void SetDatedNo(const CString& text) {
        const int at = text.Find('@');
        m_EntrustNo = at < 0 ? text : text.Left(at);
        m_BrokersDate = at < 0 ? 0 : std::atoi(text.Mid(at + 1));
    }
    int StatusNumber() const { return std::atoi(m_EntrustStatus); }
    bool IsInDoubt() const { return m_EntrustNo[0] == '?'; }
    bool IsFinished() const { return HasEnded(StatusNumber()); }
    bool IsCancelable() const { return !IsFinished() && StatusNumber() != EntrustStatus_Cancelling && !IsInDoubt(); }
    void CopyTo(CTradeOrder* target) const { *target = *this; }
};

// Records in the order in which they came. It owns them; one made by `new` ends by Release.
template <class Item, class List>
class CRecordList {
public:
    CRecordList() = default;
    CRecordList(const CRecordList&) = delete;
    CRecordList& operator=(const CRecordList&) = delete;
    ~CRecordList() { RemoveAll(); }
    void Release() { delete static_cast<List*>(this); }

    int GetCount() const { return static_cast<int>(m_items.size()); }
    Item* GetAt(int index) const { return index >= 0 && index < GetCount() ? m_items[index] : nullptr; }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

    Item* NewItem() const { return new Item; }  // the caller's until it is added
    bool Add(Item* item) {
        if (item)
            m_items.push_back(item);
        return item;
    }
    Item* AddCopy(const Item& item) { return m_items.emplace_back(new Item(item)); }
    // Both lists hold the same records afterwards: one of them must detach them.
    bool AddList(const List* other) {
        if (!other || other == this)
            return false;
        m_items.insert(m_items.end(), other->begin(), other->end());
        return other->GetCount() > 0;
    }

    bool Remove(const Item* item) {
        return RemoveAt(IndexIf([&](const Item& other) { return &other == item; }));
    }
    bool RemoveAt(int index) {
        const Item* item = GetAt(index);
        const bool removed = DetachAt(index);
        delete item;
        return removed;
    }
    void RemoveAll() {
        for (const Item* item : m_items)
            delete item;
        DetachAll();
    }
    bool DetachAt(int index) {
        if (!GetAt(index))
            return false;
        m_items.erase(m_items.begin() + index);
        return true;
    }
    void DetachAll() { m_items.clear(); }

    int CopyInto(List* target) const {
        const int count = GetCount();
        for (int i = 0; i < count; ++i)
            target->AddCopy(*m_items[i]);
        return count;
    }
    List* Clone() const {
        auto* clone = new List;
        CopyInto(clone);
        return clone;
    }

    template <class Test>
    int IndexIf(Test test) const {
        const auto found = std::find_if(begin(), end(), [&](const Item* item) { return test(*item); });
        return found == end() ? -1 : static_cast<int>(found - begin());
    }
    template <class Test>
    Item* FindIf(Test test) const {
        return GetAt(IndexIf(test));
    }

protected:
    struct SortKey {
        template <class Value>
        SortKey(std::string_view name, Value value)
            : name(name),
              less([=](const Item* a, const Item* b) { return std::invoke(value, a) < std::invoke(value, b); }) {}

        std::string_view name;
        std::function<bool(const Item*, const Item*)> less;
    };

    // A name that no key has changes nothing.
    void SortBy(std::string_view name, bool descending, std::initializer_list<SortKey> keys) {
        const auto key = std::ranges::find(keys, name, &SortKey::name);
        if (key != keys.end())
            std::ranges::stable_sort(m_items,
                                     [&](Item* a, Item* b) { return descending ? key->less(b, a) : key->less(a, b); });
    }

private:
    std::vector<Item*> m_items;
};

template <class Item, class List>
class CConstituentList : public CRecordList<Item, List> {
public:
    Item* FindSameSecurity(const CConstituent& other) const {
        return this->FindIf([&](const Item& item) { return item.IsSameSecurity(other); });
    }
    void Sort(const char* key, int descending) {
        this->SortBy(key, descending,
                     {{"StockCode", &Item::GetStockCode},
                      {"StockName", &Item::GetStockName},
                      {"AbsRatio", &Item::GetAbsRatio},
                      {"EntrustAmount", &Item::GetEntrustAmount},
                      {"ExchangeType", &Item::GetExchangeType},
                      {"Ratio", &Item::GetRatio},
                      {"EntrustBS", &Item::GetEntrustBS}});
    }
};

template <class Item, class List>
class CTradeRecordList : public CRecordList<Item, List> {
public:
    int IndexOfId(int tradeId) const {
        return this->IndexIf([&](const Item& item) { return item.GetTradeID() == tradeId; });
    }
    bool RemoveById(int tradeId, int& index) { return this->RemoveAt(index = IndexOfId(tradeId)); }
    bool DetachById(int tradeId, int& index) { return this->DetachAt(index = IndexOfId(tradeId)); }
    void Sort(const char* key, int descending) {
        this->SortBy(key, descending,
                     {{"TradeID", &Item::GetTradeID},
                      {List::c_nameKey, &Item::GetPortfolioName},
                      {"TradeType", &Item::GetTradeType},
                      {"EntrustPiece", &Item::GetEntrustPiece},
                      {"ValueProgress", &Item::GetValueProgress},
                      {"BusinessBalance", &Item::GetBusinessBalance},
                      {"SellBalance", &Item::GetSellBalance},
                      {"TradeTime", &Item::GetTradeTime},
                      {"TradeEndTime", &Item::GetTradeEndTime},
                      {"EntrustBS", &Item::GetEntrustBS}});
    }
};

template <class Item, class List>
class CTradeLineList : public CRecordList<Item, List> {
public:
    int IndexOfDetailId(int id) const {
        return this->IndexIf([&](const Item& item) { return item.GetDetailID() == id; });
    }
    Item* FindByCode(const CString& code, int market) const {
        return this->FindIf(
            [&](const Item& item) { return item.GetStockCode() == code && item.GetExchangeType() == market; });
    }
    void Sort(const char* key, int descending) {
        this->SortBy(key, descending,
                     {{"StockCode", &Item::GetStockCode},
                      {"StockName", &Item::GetStockName},
                      {"EntrustBS", &Item::GetEntrustBS},
                      {"EntrustPrice", &Item::GetEntrustPrice},
                      {"WaitEntrustAmount", &Item::GetWaitEntrustAmount},
                      {"BusinessAmount", &Item::GetBusinessAmount},
                      {"HangAmount", &Item::GetHangAmount},
                      {"StockStatus", &Item::GetStockStatus},
                      {"EnableSellAmount", &Item::GetEnableSellAmount},
                      {"Ratio", &Item::GetRatio},
                      {"RiseDownRate", [](const Item* item) { return std::atof(item->GetRiseDownRate()); }},
                      {"DealRate", [](const Item* item) { return std::atof(item->GetDealRate()); }},
                      {"FundRatio", [](const Item* item) { return std::atof(item->GetFundRatio()); }}});
    }
};
