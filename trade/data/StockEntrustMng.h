#pragma once

#include <initializer_list>

#include "trade/data/TradeDataMng.h"

// The stock orders: single ones can be asked for, and join the list without a new load.
class CTradeStockEntrustMng : public CTradeDataMng, public IStockEntrustMng {
public:
    using CTradeDataMng::CTradeDataMng;

    int Refresh(int synchronous) override { return CTradeDataMng::Refresh(synchronous); }
    int QueryEntrust(const CString& entrustNo, const CString& exchangeType, const CString& tradeUnit) override;
    int QueryEntrustByLocate(const CString& locateEntrustNo, const CString& tradeUnit) override;
    void OnVQNotify(int type, LPARAM request) override;

private:
    int Query(int type, std::initializer_list<CNVData> fields);
    void Join(const IDataItem& row);
};
