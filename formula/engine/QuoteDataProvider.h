#pragma once

#include <memory>
#include <vector>

#include "common/Kline.h"
#include "formula/engine/IndicatorsDataWrapper.h"
#include "marketdata/CodeProperty.h"

// A subscription of bars: asks for them on first use and keeps them up to date until it is destroyed.
class IBarFeed {
public:
    virtual ~IBarFeed() = default;
    virtual std::vector<common::KlineBar> GetBars(const common::KlineRequest& request) = 0;  // may wait for a server
};

// What calculations ask of the data center. All calculators share one; any thread may call it, and it may wait.
class IQuoteDataProvider {
public:
    virtual ~IQuoteDataProvider() = default;
    virtual bool GetFinanceData(const common::CodeID& code, common::FinanceData* data) = 0;
    virtual double GetDynaValue(const common::CodeProperty& code, int id) = 0;
    // While somebody holds this, only the first GetDynaValue waits for the security's live data.
    virtual std::shared_ptr<void> FollowDynaInfo(const common::CodeID&) { return nullptr; }
    virtual std::unique_ptr<IBarFeed> CreateBarFeed() = 0;
    virtual IIndicators* GetIndicators() { return nullptr; }  // null: nobody serves them
};
