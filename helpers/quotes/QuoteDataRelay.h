#pragma once

#include <mutex>

#include "helpers/quotes/ForwardedQuotes.h"

namespace common {

// What a diagram puts into its requests instead of itself:
//   m_relay = std::make_shared<common::QuoteDataRelay>(this);
// After release() nothing reaches the owner any more, and nothing is on its way. The owner must not call it from one of
// its callbacks.
class QuoteDataRelay final : public ForwardedQuotes {
public:
    explicit QuoteDataRelay(QuoteDataCallBacker* owner) : m_owner(owner) {}
    void release() {
        const std::lock_guard lock(m_lock);
        m_owner = nullptr;
    }
    void onHistoryCostDistribution(int, const Result&, const CostDistribution&) override {}  // goes other ways

private:
    void WithOwner(const std::function<void(QuoteDataCallBacker&)>& call) override {
        const std::lock_guard lock(m_lock);
        if (m_owner)
            call(*m_owner);
    }

    std::mutex m_lock;
    QuoteDataCallBacker* m_owner;
};

}  // namespace common
