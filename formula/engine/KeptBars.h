#pragma once

#include <map>
#include <mutex>

#include "formula/engine/QuoteDataProvider.h"

// For who calculates the same securities again and again: their past is fetched once and kept, later only what is new.
// Each time bars are read once, so no pushes are asked for.
class CKeptBars final : public IQuoteDataProvider, public std::enable_shared_from_this<CKeptBars> {
public:
    explicit CKeptBars(std::shared_ptr<IQuoteDataProvider> provider) : m_provider(std::move(provider)) {}

    bool GetFinanceData(const common::CodeID& code, common::FinanceData* data) override {
        return m_provider->GetFinanceData(code, data);
    }
    double GetDynaValue(const common::CodeProperty& code, int id) override {
        return m_provider->GetDynaValue(code, id);
    }
    std::shared_ptr<void> FollowDynaInfo(const common::CodeID& code) override;
    std::unique_ptr<IBarFeed> CreateBarFeed() override;
    IIndicators* GetIndicators() override { return m_provider->GetIndicators(); }

    using Bars = std::vector<common::KlineBar>;
    Bars Find(const common::KlineRequest& request) const;  // oldest first; none: all have to be fetched
    void Keep(const common::KlineRequest& request, const Bars& bars);

private:
    // Packed, for a whole market has millions.
    struct Past {
        int64_t asked = 0;
        size_t count = 0;
        std::string packed;
    };

    const std::shared_ptr<IQuoteDataProvider> m_provider;
    mutable std::mutex m_lock;
    std::map<common::KlineSubscribe, Past> m_pasts;
    std::map<common::CodeID, std::shared_ptr<void>> m_followed;
};
