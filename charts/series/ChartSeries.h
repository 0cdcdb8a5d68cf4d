#pragma once

#include <functional>
#include <memory>
#include <string>

#include "charts/series/NewestValue.h"
#include "charts/series/SeriesWork.h"
#include "helpers/quotes/QuoteDataRelay.h"
#include "helpers/quotes/QuoteTableRelay.h"
#include "helpers/window/OwnedTasks.h"
#include "helpers/window/Ticker.h"

// The data of one chart: a wish goes in, snapshots come out. It asks the data center, and joins, calculates and aligns
// on a thread that it shares with the series of the same thread name. All calls are for the thread of the chart's
// window. No snapshot answers a wish before its first history has come or was refused.
class CChartSeries final : public common::QuoteReceiver, public IQuoteWrapperCallBacker {
public:
    // `changed` is called on the series' thread after each snapshot: it only asks for a paint.
    CChartSeries(std::shared_ptr<IQuoteWrapper> quotes, std::function<void()> changed,
                 const std::string& thread = "KLINE");
    ~CChartSeries() { Stop(); }

    void Stop();  // nothing runs or calls any more; before the chart or its calculator ends
    // Asks for nothing of the chart's own; while that is live, overlays and the servers' indicators follow.
    void Show(const ChartWish& wish);
    bool Ask(const ChartWish& wish, bool again);  // false: it is on its way already, or was refused
    void Cancel();                                // the last snapshot stays
    void Recalculate(const FormulaKey& formula);  // its text or parameters changed
    std::shared_ptr<const ChartData> Latest() const { return m_latest.Get(); }  // null before the first

private:
    void onQuote(int id, const common::Result& result, common::QuoteRecord& record) override;
    void onQuoteRTableQuoteEx(int id, const common::Result& result, const std::vector<TableQuoteEx>& rows) override;

    void Post(std::function<void()> call);
    void PostOrder();
    void Follow(const ChartWish& wish);
    void AskOverlays();
    bool Send(int id, const common::CodeID& code);
    void TakeBack(int& id);
    void TakeBackAll();

    const std::shared_ptr<IQuoteWrapper> m_quotes;
    const std::shared_ptr<common::QuoteDataRelay> m_relay;
    const std::shared_ptr<QuoteTableRelay> m_tableRelay;
    const std::shared_ptr<COwnedTasks> m_tasks;
    const std::shared_ptr<COwnedTasks> m_waitingTasks;  // of this series alone: they hold up no other
    SeriesOrder m_order;
    CNewestValue<ChartData> m_latest;

    // Of the series' thread alone.
    CSeriesWork m_work;
    bool m_updateDue = false;

    static constexpr int c_renewPause = 3000;
    CTicker m_ticker{c_renewPause, [this] { Post([this] { m_work.RenewServerFormulas(); }); }};
};

int LastTradingDay();  // YYYYMMDD: today when it is one
