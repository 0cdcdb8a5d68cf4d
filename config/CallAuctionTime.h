#pragma once

// A span of the trading day in minutes after midnight.
struct QXTypeTime {
    short begin = 0;
    short end = 0;
};

class IQxCallAuctionTimeCfg {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual void Reset() = 0;  // the next question reads the file again
    virtual QXTypeTime GetCallAuctionTime(int marketType, int index) = 0;

protected:
    ~IQxCallAuctionTimeCfg() = default;
};
