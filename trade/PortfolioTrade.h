#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

class IVQNotify;

// What the managers of baskets and of combinations have in common. UI thread only.

inline constexpr int c_portfolioEvent = 771;  // its value points to a PortfolioEvent, during the call only

struct PortfolioEvent {
    int code;
    LPARAM value;  // a record or a number
};

enum PortfolioListener { PortfolioListener_Manager = 11, PortfolioListener_Tracking = 12 };

enum PortfolioCode {
    // To listeners of the manager.
    PortfolioCode_Added = 0,    // the basket or combination
    PortfolioCode_Deleted = 1,  // its id
    PortfolioCode_Renamed = 2,  // the basket or combination

    // To listeners of the tracking.
    PortfolioCode_TradeRemoved = 5,  // the trade's id
    PortfolioCode_LineDealt = 8,     // the line
    PortfolioCode_TradeSent = 23,    // the process record, which has its lasting id now
    PortfolioCode_Progress = 24,     // the process record

    // To listeners of one trade; the value is the line, unless something else is said.
    PortfolioCode_LineAdded = 6,
    PortfolioCode_LineRemoved = 7,   // the constituent's id
    PortfolioCode_LinesEmptied = 9,  // the trade's id
    PortfolioCode_TradeType = 13,
    PortfolioCode_Direction = 15,
    PortfolioCode_Amount = 17,
    PortfolioCode_Weight = 18,
    PortfolioCode_Share = 19,
    PortfolioCode_Repriced = 20,
    PortfolioCode_Holding = 21,
    PortfolioCode_Snapshot = 25,  // 0
    PortfolioCode_Quote = 26,
};

// A trade that was sent takes the first three only.
enum EntrustParam {
    EntrustParam_PriceType = 10,
    EntrustParam_PricePYUnit = 11,
    EntrustParam_PricePY = 12,
    EntrustParam_TradeType = 13,
    EntrustParam_EntrustPiece = 14,
    EntrustParam_EntrustBS = 15,
    EntrustParam_UseHold = 16,
};

// How constituents join those that are there.
enum SaveMode { SaveMode_Append = 1, SaveMode_Replace = 2, SaveMode_AddNew = 3, SaveMode_Merge = 4 };

class IPortfolioTradeMng {
public:
    virtual void Release() = 0;
    virtual bool Init() = 0;  // once
    virtual void ClearCache() = 0;

    // Builds the lines of a prepared trade anew. False without constituents, and for a trade that was sent.
    virtual bool LoadEntrustDetails(int portfolioId, int tradeId) = 0;
    virtual void SetEntrustParam(int tradeId, int kind, double value) = 0;
    virtual void GetEntrustDirection(int tradeId, int& direction) = 0;  // stays when the trade has none of its own

    // Sends what waits and has a price and a direction. The first send gives the trade its lasting id. What came of it
    // is told to the information centre; an order whose fate is not known does not wait again until that is known.
    virtual int SendEntrust(const CString& tradeUnit, int& tradeId) = 0;
    int SendEntrustByValue(const CString& tradeUnit, int tradeId) { return SendEntrust(tradeUnit, tradeId); }
    virtual bool WithdrawEntrust(int tradeId) = 0;
    virtual bool RemoveEntrust(int tradeId) = 0;  // forgets it; its orders stay at the broker

    virtual int AddCallback(IVQNotify* listener, int kind) = 0;  // a PortfolioListener, also the call's parameter
    virtual void RemoveCallback(IVQNotify* listener, int kind) = 0;
    // A trade's prices follow the quotes only while somebody listens to it. -1: no such trade.
    virtual int AddEntrustCallback(IVQNotify* listener, int parameter, int tradeId) = 0;
    virtual void RemoveEntrustCallback(IVQNotify* listener, int, int tradeId) = 0;

protected:
    virtual ~IPortfolioTradeMng() = default;
};
