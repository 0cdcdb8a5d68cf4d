#pragma once

#include <functional>
#include <map>
#include <memory>

#include "charts/series/Feed.h"

// A wish with the ids under which its data come; -1 is none.
struct SeriesOrder {
    ChartWish wish;
    ChartRequest asked;  // under `own`
    int own = -1, auction = -1, row = -1;
    std::map<common::CodeID, int> overlays;
};

// What stands behind a chart's series, alone on its thread: feeds, formulas, alignment. Calls only note what has
// changed; Update makes the snapshot, once for all of them.
class CSeriesWork {
public:
    using Publish = std::function<void(std::shared_ptr<const ChartData>)>;

    CSeriesWork(Publish publish, std::function<bool()> stopped);

    void Follow(SeriesOrder order);
    void Take(int id, bool ok, common::QuoteRecord& record);
    void Refuse(int id);
    void Forget(const FormulaKey& formula);
    void Update();

private:
    std::unique_ptr<IFeed> MakeFeed(const common::CodeProperty& code) const;
    void TakeLimits(const std::vector<common::TableQuote>& rows);
    void BeginCalculation(IFeed::Change change);
    bool CalculateMissing();
    FormulaLines Calculate(const FormulaKey& formula) const;
    TechLines LinesOfServer(int id, const CString& name) const;

    const Publish m_publish;
    const std::function<bool()> m_stopped;
    SeriesOrder m_order;
    std::unique_ptr<IFeed> m_feed;
    std::map<common::CodeID, std::unique_ptr<IFeed>> m_overlays;
    ChartData m_next;
    IFeed::Change m_change = IFeed::unchanged;  // of the chart's own data
    bool m_changed = false;                     // anything else
    bool m_answered = false;                    // nothing is published before
    bool m_slow = false;                        // the last calculation was
};
