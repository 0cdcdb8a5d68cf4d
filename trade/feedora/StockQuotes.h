#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "common/Connection.h"
#include "common/QuoteDataCallBacker.h"
#include "marketdata/IRealTimeQuote.h"
#include "trade/feedora/QuoteWatch.h"
#include "trade/feedora/Sinks.h"

// Quotes of stocks, funds and bonds: one table of the data center for each sink. The data center may hold this object
// beyond Stop; it tells the sinks nothing from then on.
class CStockQuotes final : public common::QuoteDataCallBacker,
                           public common::StatusCallBacker,
                           public std::enable_shared_from_this<CStockQuotes> {
public:
    explicit CStockQuotes(CSinks& sinks) : m_sinks(sinks) {}
    void Start();
    void Stop();

    void Request(int sink, uint16_t type, const std::vector<CodeInfo>& keys);
    void Drop(int sink) { Request(sink, 0, {}); }

private:
    struct Table {
        CQuoteWatch watch;
        int id = 0;  // at the data center; new for each list of codes, so that late rows find nobody
    };

    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;
    void onStatus(common::StatusType status, const common::Result& result, int) override;
    void Subscribe(int id, const std::vector<CodeInfo>& keys);

    CSinks& m_sinks;
    const std::shared_ptr<IRealTimeQuote> m_quotes = IRealTimeQuote::instance();
    std::mutex m_asking;  // keeps the calls to the data center in order; taken before m_lock
    std::mutex m_lock;    // of the members below; never held while the data center is called
    std::map<int, Table> m_tables;
    bool m_stopped = false;
};
