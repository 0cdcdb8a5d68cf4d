#pragma once

#include <memory>
#include <vector>

#include "common/Records.h"

// A row of a quote table with what is traded at the fixed price after the close.
struct TableQuoteEx : common::TableQuote {
    double afterHoursAmount = 0;
    uint64_t afterHoursVolume = 0;
    bool hasAfterHours = false;  // else nobody has asked for these two, or no answer has come
};

// Gets the rows of IQuoteWrapper's table requests, in the server's order and on the data center's threads.
struct IQuoteWrapperCallBacker {
    virtual void onQuoteRTableQuoteEx(int id, const common::Result& result, const std::vector<TableQuoteEx>& rows) = 0;

protected:
    ~IQuoteWrapperCallBacker() = default;
};

struct QuoteTableRequest {
    int direction = common::SORT_KEEP;
    int field = common::FieldType_Unsorted;
    std::vector<common::CodeID> codes;  // securities, a market or a block
    int pageSize = 0;
    int pageIndex = 0;
    std::shared_ptr<IQuoteWrapperCallBacker> callback;
};

struct HisTimeShareRequest {
    common::CodeID code;
    std::vector<int> dates;  // YYYYMMDD
    std::shared_ptr<common::QuoteDataCallBacker> callback;
    bool stays = false;  // the user chose the day: no other takes its place
};

// How diagrams ask the data center: history and live data of one request come under one id of the caller's, in order.
// An id serves one request at a time; a cancel frees it, and wakes whoever waits for it. Asking and cancelling return
// at once, and a request stands whatever the servers do: after a break and on a new day a whole history comes unasked
// and replaces the one before, and one that fails is asked for until it comes. Days of minutes come one by one, oldest
// first; the newest ones move on with the calendar, unless they are to stay. "No data" is a refusal of the call, or a
// history that is empty (failed or not): data may still follow.
class IQuoteWrapper {
public:
    static std::shared_ptr<IQuoteWrapper> create();
    virtual ~IQuoteWrapper() = default;

    virtual int newRequestID() = 0;
    virtual common::Result requestKlineData(int id, const common::KlineRequest& request) = 0;
    virtual common::Result cancelKlineData(int id) = 0;
    virtual common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result requestHisTimeShareData(int id, const HisTimeShareRequest& request) = 0;
    virtual common::Result cancelTimeShareData(int id) = 0;
    virtual common::Result requestDealTickData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelDealTickData(int id) = 0;
    virtual common::Result requestCallAuctionData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelCallAuctionData(int id) = 0;
    virtual common::Result requestShortTermData(int id, const common::ShortTermRequest& request) = 0;
    virtual common::Result cancelShortTermData(int id) = 0;

    // These have no callback: the first call waits up to 10 seconds for the data, later ones give what is there.
    virtual std::vector<common::KlineBar> subscribeKlineData(int id, const common::KlineRequest& request) = 0;
    virtual std::vector<common::TableQuote> subscribeQuoteTableBatch(int id,
                                                                     const common::RTableQuoteSubscribe& request) = 0;
    virtual common::DealTick subscribeDealTick(int id, const common::TimeShareRequest& request) = 0;  // the latest

    virtual common::Result requestQuoteTable(int id, const QuoteTableRequest& request) = 0;
    virtual common::Result requestAfterHoursQuote(int id, const QuoteTableRequest& request) = 0;
    virtual common::Result cancelQuoteTable(int id) = 0;
    virtual common::Result cancelAfterHoursQuote(int id) = 0;
    virtual TableQuoteEx getTableQuote(const common::CodeID& code) = 0;  // an empty row when there was none yet

    virtual common::Result requestHisQuoteData(int id, const common::CostDistributionRequest& request) = 0;
    virtual common::Result cancelHisQuoteData(int id) = 0;
};
