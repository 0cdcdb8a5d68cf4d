#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "trade/PortfolioRecords.h"
#include "trade/QuotePackets.h"
#include "trade/channel/SinkRelay.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/portfolio/Notifier.h"

class IAccount;
class IStockHoldItem;

// One run of a basket or combination: its lines, whose prices follow the quotes while somebody listens, and the orders
// that have gone out for them. Who calls it holds a share of it, for a listener may remove it.
class CPricedTrade : public CPortfolioNotifier,
                     public std::enable_shared_from_this<CPricedTrade>,
                     private IFeedoraSink {
public:
    CPricedTrade(IAccount& account, int byValueType) : m_account(account), m_byValueType(byValueType) {}
    virtual ~CPricedTrade() = default;
    void InitQuote();

    virtual CTradeRecord& GetProcessItem() = 0;
    virtual CTradeLine* LineAt(int index) = 0;  // null behind the last
    virtual std::vector<CTradeOrder*> Orders() = 0;
    CTradeLine* FindProcessDetail(int processId);
    CTradeLine* FindProcessDetailByDetailId(int detailId);
    void EmptyLines();

    int Id() { return GetProcessItem().GetTradeID(); }
    void SetId(int id);  // also of its lines and orders
    // A trade whose first send is in doubt has no lasting id yet, and must not be built anew for all that.
    bool IsSent() { return Id() > 0 || HasOrders(); }
    bool IsByValue() { return GetProcessItem().GetTradeType() == m_byValueType; }

    void SetEntrustParam(int kind, double value);
    void RecomputeAmount(CTradeLine& line);
    void ReadHolding(CTradeLine& line);

    // Until the trade is sent: then its own deals change the holdings, and its amounts are counted from its orders.
    void UpdateHoldings(const IStockHoldItem* changed);  // null: there is a new list

    // Both move an amount between waiting and hanging.
    CTradeOrder& NoteOrder(CTradeLine& line, const CString& tradeUnit, const CString& mark);
    void TakeBack(CTradeOrder& order);  // it is not at the broker; the record ends

    void RenewSubscription();  // or ends it, when nobody listens

protected:
    static void FillLine(CTradeLine& line, const CConstituent& constituent, const CTradeRecord& trade);
    void SetAmount(CTradeLine& line);

    virtual bool HasOrders() const = 0;
    virtual void RemoveLines() = 0;
    virtual CTradeOrder& AddOrder() = 0;
    virtual void RemoveOrder(const CTradeOrder& order) = 0;
    virtual void OnDirectionChanged(CTradeLine&) {}

    IAccount& m_account;

private:
    using Security = std::pair<CString, int>;  // code and market

    int OnStatus(const FeedoraStatus* status) override;
    int OnDataArrive(const char* bytes, int length) override;
    void Subscribe();
    void Unsubscribe();
    bool LookupCode(const CTradeLine& line, StockUserInfo& security) const;
    void UpdateFromQuote(CTradeLine& line, const StockQuoteBody& quote);
    void Reprice(CTradeLine& line);
    bool SetParam(int kind, double value);
    void FollowHolding(CTradeLine& line);

    const int m_byValueType;
    bool m_subscribed = false;
    std::map<Security, StockQuoteBody> m_quotes;
    CSinkRelay m_relay{*this, CSinkRelay::Quotes};
};

// The same with the records of baskets, or of combinations.
template <class Record, class LineList, class OrderList>
class CPricedTradeOf : public CPricedTrade {
public:
    using CPricedTrade::CPricedTrade;

    Record& GetProcessItem() override { return m_record; }
    LineList& GetProcessDetailList() { return m_lines; }
    OrderList& GetEntrustDetailList() { return m_orders; }
    CTradeLine* LineAt(int index) override { return m_lines.GetAt(index); }
    std::vector<CTradeOrder*> Orders() override { return {m_orders.begin(), m_orders.end()}; }

protected:
    bool HasOrders() const override { return m_orders.GetCount() > 0; }
    void RemoveLines() override { m_lines.RemoveAll(); }
    CTradeOrder& AddOrder() override { return *m_orders.AddCopy({}); }
    void RemoveOrder(const CTradeOrder& order) override { m_orders.Remove(&order); }

    Record m_record;
    LineList m_lines;
    OrderList m_orders;
};
