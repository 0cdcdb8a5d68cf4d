#pragma once

#include <memory>

#include "charts/series/ChartData.h"
#include "common/QuoteRecord.h"

// What has come for one security: a whole history replaces, a push extends. Each overlay is one more.
class IFeed {
public:
    enum Change { unchanged, extended, replaced };  // replaced: values may stand at other places than before

    virtual ~IFeed() = default;
    virtual Change Take(const ChartRequest& asked, bool ok, common::QuoteRecord& record) = 0;
    virtual void Fill(ChartData& data) = 0;  // bars, first, minutes
    virtual Overlaid LayOver(const ChartData& chart) = 0;
    virtual IndicatorSeries GetServerIndicator(int id) const = 0;  // a value for each bar; empty when none came
};

std::unique_ptr<IFeed> MakeBarFeed();
std::unique_ptr<IFeed> MakeMinuteFeed(const common::CodeProperty& code, int days);
