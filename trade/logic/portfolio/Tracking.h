#pragma once

#include <map>
#include <memory>
#include <vector>

#include "trade/InfoCenter.h"
#include "trade/TradeData.h"
#include "trade/channel/Helpers.h"
#include "trade/logic/portfolio/PricedTrade.h"

class IStockBiz;
class IStockEntrustItem;

// The basket trades, or the combination trades, of an account: sends what waits in them, and finds their orders in the
// account's order list.
//
// An amount stops waiting before it is sent, and its order is known by its mark until the broker tells the number. It
// waits again only when the order is surely not at the broker: it was refused, it never left, or a whole list that a
// later login has brought shows neither its mark nor an order without a mark that can be it.
class CTradeTracking : public CPortfolioNotifier, private ITradeDataCallBack {
public:
    using Trade = std::shared_ptr<CPricedTrade>;

    CTradeTracking(IAccount& account, InfoType infoType) : m_account(account), m_infoType(infoType) {}
    virtual ~CTradeTracking();

    Trade FindTrade(int id) const;
    std::vector<Trade> Trades() const;  // by id
    std::vector<Trade> UnsentTrades(int portfolioId) const;
    // That of the id, else a new one, whose id is handed back. Null for one that was sent.
    Trade Prepare(int& id, int portfolioId, const CString& name, const CString& tradeUnit);

    virtual void SetEntrustParam(int id, int kind, double value);
    int SendEntrust(const CString& tradeUnit, int& id);
    virtual bool WithdrawEntrust(int id) = 0;
    virtual bool RemoveEntrust(int id);

protected:
    // What has become of an order that was to be sent: a number, c_inDoubtPrefix and more, or nothing and a reason.
    struct Outcome {
        CString entrustNo;
        CString reason;
        int brokersDate = 0;  // with the number; 0: it was not told
    };
    using Lines = std::vector<CTradeLine*>;
    using Orders = std::vector<CTradeOrder*>;

    void Listen();
    Trade AddTrade(int id);
    void MoveTrade(CPricedTrade& trade, int id);
    void TakeOutcomes(CPricedTrade& trade, const Orders& orders, const std::vector<Outcome>& outcomes);
    int RefuseLines(const Lines& lines, const char* reason);  // answers 0
    void ShowTradeMessage(const CString& text, const CString& tradeUnit) const;
    bool HasAnothersNumber(const CTradeOrder& order) const;
    bool ReportWithdrawal(bool sent, const char* what, const CString& tradeUnit) const;

    virtual Trade NewTrade() = 0;
    // Notes an order for each line, sends them and calls TakeOutcomes; or calls RefuseLines.
    virtual int Send(IStockBiz& stocks, CPricedTrade& trade, const Lines& lines, const CString& tradeUnit) = 0;
    virtual void TakeBack(CPricedTrade& trade, CTradeOrder& order) { trade.TakeBack(order); }
    // True: something has changed.
    virtual bool ApplyEntrustPush(CPricedTrade& trade, CTradeOrder& order, const IStockEntrustItem& row) = 0;
    virtual void OnOrdersChanged(CPricedTrade& trade) = 0;  // once for all changes that came together
    virtual void OnNewHoldings() {}                         // a whole list from the broker

    IAccount& m_account;

private:
    int GetDataMask() override { return TradeData_StockHold | TradeData_StockEntrust; }
    void OnDataList(IDataList* list, int kind, IAccount* account) override;
    void OnDataItem(IDataItem* item, int updated, int kind, IAccount* account) override;
    void OnRows(const std::vector<const IDataItem*>& rows, int kind, IAccount* account, bool isWhole);
    void OnEntrustRows(const std::vector<const IDataItem*>& rows, bool isWhole);
    bool IsProvedMissing(const CTradeOrder& order) const;
    using RowsByNumber = std::multimap<CString, const IStockEntrustItem*>;  // and by mark, as an order in doubt has it
    bool CanBeAmong(const RowsByNumber& rows, const CTradeOrder& order) const;
    bool IsKnown(const IStockEntrustItem& row) const;  // as that of an order of today
    Lines SendableLines(CPricedTrade& trade, std::vector<CString>& unsendable);
    void Report(const CString& tradeUnit) const;

    const InfoType m_infoType;
    std::map<int, Trade> m_trades;
    int m_lastTemporaryId = 0;
    TradeDataCallBacks m_registered;

    struct Sending {
        int accepted = 0;
        int inDoubt = 0;
        std::vector<CString> failures;
    };
    std::unique_ptr<Sending> m_sending;  // there during a send
};
