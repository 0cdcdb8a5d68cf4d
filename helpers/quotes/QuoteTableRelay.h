#pragma once

#include <mutex>

#include "helpers/quotes/QuoteWrapper.h"

// As QuoteDataRelay, for the rows of a table: some may still be on their way after a cancel.
class QuoteTableRelay final : public IQuoteWrapperCallBacker {
public:
    explicit QuoteTableRelay(IQuoteWrapperCallBacker* owner) : m_owner(owner) {}
    void release() {
        const std::lock_guard lock(m_lock);
        m_owner = nullptr;
    }
    void onQuoteRTableQuoteEx(int id, const common::Result& result, const std::vector<TableQuoteEx>& rows) override {
        const std::lock_guard lock(m_lock);
        if (m_owner)
            m_owner->onQuoteRTableQuoteEx(id, result, rows);
    }

private:
    std::mutex m_lock;
    IQuoteWrapperCallBacker* m_owner;
};
