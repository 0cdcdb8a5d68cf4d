#pragma once

#include <condition_variable>
#include <mutex>

#include "common/QuoteDataCallBacker.h"
#include "marketdata/CodeProperty.h"

// Prints what the servers deliver, one line for each record, tab between the fields.
class Answers : public common::QuoteDataCallBacker {
public:
    explicit Answers(const common::CodeProperty& code) : m_unit(code.priceUnit), m_decimals(code.decimals) {}

    void wait();  // for one delivery; throws when it is a failure or does not come

    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& indicators) override;
    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& indicators) override;
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& ticks) override;
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;

private:
    std::string price(double value) const;
    template <class Records, class Line>
    void print(const common::Result& result, const Records& records, Line line);

    const double m_unit;
    const int m_decimals;
    std::mutex m_mutex;
    std::condition_variable m_arrived;
    bool m_delivered = false;
    common::Result m_result;
};
