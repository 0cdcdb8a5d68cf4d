/*
 * Turns each quote callback into a call on an owner that a derived class looks after. An override
 * wraps its arguments in a lambda and passes it to WithOwner, the one place that decides whether
 * the owner is still there to be called. The class keeps no state of its own, so any locking or
 * lifetime check belongs in the derived class.
 */
#pragma once

#include <functional>

#include "common/QuoteDataCallBacker.h"

// Hands every callback on to somebody who may be gone by then.
class ForwardedQuotes : public common::QuoteDataCallBacker {
public:
    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& indicators) override {
        // The lambda captures by reference, here and in the other overrides. WithOwner must
        // therefore run it before returning; if it were stored for later, it would refer to
        // arguments that no longer exist.
        WithOwner([&](auto& owner) { owner.onHistoryKline(id, result, bars, indicators); });
    }
    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& indicators) override {
        WithOwner([&](auto& owner) { owner.onHistoryTimeShare(id, result, points, indicators); });
    }
    // The history lists are passed as the caller's own objects, not as copies. An owner may change
    // them or move them out, and the caller then sees the result.
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& ticks) override {
        WithOwner([&](auto& owner) { owner.onHistoryDealTick(id, result, ticks); });
    }
    void onHistoryCallaction(int id, const common::Result& result,
                             std::vector<common::CallAuctionItem>& items) override {
        WithOwner([&](auto& owner) { owner.onHistoryCallaction(id, result, items); });
    }
    void onHistoryShortTerm(int id, const common::Result& result, std::vector<common::ShortTermItem>& items) override {
        WithOwner([&](auto& owner) { owner.onHistoryShortTerm(id, result, items); });
    }
    // Pushed data arrives as const references, so an owner has to copy whatever it wants to keep
    // beyond the call.
    void onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                         const RealTimeIndicatorMap& indicators) override {
        WithOwner([&](auto& owner) { owner.onRealTimeKline(id, result, bar, indicators); });
    }
    void onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                             const RealTimeIndicatorMap& indicators) override {
        WithOwner([&](auto& owner) { owner.onRealTimeTimeShare(id, result, point, indicators); });
    }
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override {
        WithOwner([&](auto& owner) { owner.onRealTimeQuoteTable(id, result, rows); });
    }
    void onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& tick) override {
        WithOwner([&](auto& owner) { owner.onRealTimeDealTick(id, result, tick); });
    }
    void onRealTimeCallAuction(int id, const common::Result& result, const common::CallAuctionItem& item) override {
        WithOwner([&](auto& owner) { owner.onRealTimeCallAuction(id, result, item); });
    }
    void onRealTimeAfterHours(int id, const common::Result& result,
                              const std::vector<common::AfterHoursQuote>& rows) override {
        WithOwner([&](auto& owner) { owner.onRealTimeAfterHours(id, result, rows); });
    }
    void onRealTimeShortTerm(int id, const common::Result& result, const common::ShortTermItem& item) override {
        WithOwner([&](auto& owner) { owner.onRealTimeShortTerm(id, result, item); });
    }
    // Unlike the other history callbacks, this one passes its data as const, so the owner can read
    // it but not take it over.
    void onHistoryCostDistribution(int id, const common::Result& result,
                                   const common::CostDistribution& costs) override {
        WithOwner([&](auto& owner) { owner.onHistoryCostDistribution(id, result, costs); });
    }

protected:
    // Protected, so that nobody can delete an object through a pointer to this class; it serves
    // only as a base.
    ~ForwardedQuotes() = default;
    // Calls with the owner, or not at all.
    virtual void WithOwner(const std::function<void(common::QuoteDataCallBacker&)>& call) = 0;
};
