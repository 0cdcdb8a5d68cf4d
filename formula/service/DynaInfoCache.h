#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "formula/engine/QuoteDataProvider.h"
#include "helpers/quotes/QuoteWrapper.h"

// The latest of one security: what DYNAINFO reads.
struct DynaInfoRecord {
    common::CodeProperty code;
    common::TableQuote quote;
    common::DealTick tick;
    int openMinutes = 0;  // since the day's open

    double GetValue(int id) const;  // NO_VALUE for an id without a meaning
};

// Live data for all calculators. A security is subscribed when a formula first asks for it and stays subscribed while
// somebody follows it, so only the first question waits for the server; questions about others do not wait with it.
class CDynaInfoCache : public IQuoteDataProvider {
public:
    explicit CDynaInfoCache(std::shared_ptr<IQuoteWrapper> wrapper);

    bool GetFinanceData(const common::CodeID& code, common::FinanceData* data) override;
    double GetDynaValue(const common::CodeProperty& code, int id) override;
    std::shared_ptr<void> FollowDynaInfo(const common::CodeID& code) override { return EntryOf(code); }
    std::unique_ptr<IBarFeed> CreateBarFeed() override;
    IIndicators* GetIndicators() override { return IIndicators::instance(); }

private:
    struct Entry {
        explicit Entry(std::shared_ptr<IQuoteWrapper> wrapper);
        ~Entry();

        const std::shared_ptr<IQuoteWrapper> wrapper;
        const int quoteId, tickId;
        std::mutex lock;  // held while the security's first data are waited for
    };
    std::shared_ptr<Entry> EntryOf(const common::CodeID& code);
    bool Refresh(DynaInfoRecord& record);  // false: no quote has come yet

    const std::shared_ptr<IQuoteWrapper> m_wrapper;
    std::mutex m_lock;  // of the map alone
    std::map<common::CodeID, std::weak_ptr<Entry>> m_entries;
};
