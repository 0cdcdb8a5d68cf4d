#pragma once

#include <mutex>

#include "common/QuoteRecord.h"

namespace common {

// What an owner that hears on the data center's threads puts into its requests instead of itself; a window hears
// through a CWindowFeed. After release() nothing reaches the owner any more, and nothing is on its way. The owner must
// not call it from one of its callbacks.
class QuoteDataRelay final : public QuoteReceiver {
public:
    explicit QuoteDataRelay(QuoteDataCallBacker* owner) : m_owner(owner) {}
    void release() {
        const std::lock_guard lock(m_lock);
        m_owner = nullptr;
    }
    void onQuote(int id, const Result& result, QuoteRecord& record) override {
        if (std::holds_alternative<SharedCosts>(record))  // goes other ways
            return;
        const std::lock_guard lock(m_lock);
        if (m_owner)
            HandOn(*m_owner, id, result, record);
    }

private:
    std::mutex m_lock;
    QuoteDataCallBacker* m_owner;
};

}  // namespace common
