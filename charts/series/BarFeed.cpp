// Bars of one security. No server has bars of single trades, so there each trade is one.
#include <algorithm>

#include "charts/series/Feed.h"
#include "marketdata/SecurityKind.h"

namespace {

using Bars = CKLineData::Bars;

// A trade has one price, which serves as open, high, low and close. Negative volume becomes 0
// before the unsigned conversion. A price of 12340 and a volume of 200 give an amount of 2468; a
// repo counts a fixed amount for each piece instead.
common::KlineBar BarOf(const common::DealTick& trade, const common::CodeID& code) {
    const auto volume = static_cast<uint64_t>(std::max(trade.volume, 0.0));
    const double paid = IsRepo(code) ? c_repoPiece : trade.price / 1000;
    return {trade.time, trade.price, trade.price, trade.price, trade.price, volume, paid * volume, 0};
}

// Keeps the bars and the server's indicators of one security. History or a list of trades replaces
// them, a pushed bar or trade extends them, and Fill and LayOver hand out copies.
class CBarFeed : public IFeed {
public:
    Change Take(const ChartRequest& asked, bool ok, common::QuoteRecord& record) override {
        if (auto* history = std::get_if<common::HistoryBars>(&record))
            return Replace(asked, std::move(*history));
        if (const auto* trades = std::get_if<std::vector<common::DealTick>>(&record)) {
            Bars bars;
            for (const common::DealTick& trade : *trades)
                bars.push_back(BarOf(trade, asked.code.code));
            // The empty second part clears the indicators held so far, as single trades bring
            // none.
            return Replace(asked, {std::move(bars), {}});
        }
        if (const auto* pushed = std::get_if<common::PushedBar>(&record); pushed && ok)
            return Extend(asked, *pushed);
        if (const auto* trade = std::get_if<common::DealTick>(&record); trade && ok)
            return Extend(asked, {BarOf(*trade, asked.code.code), {}});
        return unchanged;
    }

    void Fill(ChartData& data) override {
        // A copy, so the bars already handed out do not change when later pushes alter m_bars.
        data.bars = std::make_shared<const Bars>(m_bars);
        data.first = m_first;
    }

    // A day on which this security was not traded stays empty; a week that ended earlier for it is the same week.
    Overlaid LayOver(const ChartData& chart) override {
        // The earlier time goes first, whichever of the two bars it belongs to.
        const auto isSame = [&chart](const common::KlineBar& a, const common::KlineBar& b) {
            return IsSameBar(std::min(a.time, b.time), std::max(a.time, b.time), chart.request.period,
                             chart.request.custom);
        };
        // Both lists run from old to new, so one pass with a single forward iterator is enough.
        const Bars& under = *chart.bars;
        Bars aligned(under.size());
        bool any = false;
        auto next = m_bars.begin();
        for (size_t i = 0; i < under.size(); ++i) {
            // Passes over bars that the chart does not have: with days 3 and 5 in the chart, day 4
            // of this security is dropped.
            while (next != m_bars.end() && next->time < under[i].time && !isSame(*next, under[i]))
                ++next;
            if (next == m_bars.end())
                break;
            // This security's next bar is newer: the slot stays empty and the bar waits for a
            // later one.
            if (!isSame(*next, under[i]))
                continue;
            aligned[i] = *next++;
            any = true;
        }
        // Without a single match the result has no bars at all, rather than a row of empty ones.
        return {std::make_shared<const Bars>(any ? std::move(aligned) : Bars()), nullptr};
    }

    IndicatorSeries GetServerIndicator(int id) const override {
        const auto held = m_indicators.find(id);
        return held == m_indicators.end() ? IndicatorSeries() : held->second;
    }

private:
    // Fewer than were asked for: the first day of all is there, and nothing older could change a figure.
    Change Replace(const ChartRequest& asked, common::HistoryBars history) {
        // An empty answer does not wipe out bars already held.
        if (history.bars.empty() && !m_bars.empty())
            return unchanged;
        m_bars = std::move(history.bars);
        m_indicators = std::move(history.indicators);
        // With 200 bars and a lead of 50 asked for, 250 received bars put the first at 50, while
        // 180 put it at 0.
        const bool more = asked.period != PERIOD_TICK && static_cast<int>(m_bars.size()) >= asked.bars + asked.lead;
        m_first = more ? asked.lead : 0;
        return replaced;
    }

    Change Extend(const ChartRequest& asked, const common::PushedBar& pushed) {
        if (!JoinPushedBar(m_bars, pushed.bar, asked.period, asked.custom))
            return unchanged;
        for (const auto& [id, value] : pushed.indicators) {
            const auto series = m_indicators.find(id);
            if (series == m_indicators.end())
                continue;
            // Keeps one value for each bar: a newly joined bar lengthens the series, and the
            // pushed value then goes into its last place. Indicators that the history did not
            // bring are passed over.
            series->second.bars.resize(m_bars.size());
            series->second.bars.back() = value;
        }
        return extended;
    }

    Bars m_bars;
    int m_first = 0;
    IndicatorMap m_indicators;
};

}  // namespace

std::unique_ptr<IFeed> MakeBarFeed() {
    return std::make_unique<CBarFeed>();
}
