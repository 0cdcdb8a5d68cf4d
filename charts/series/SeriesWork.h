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
// changed; Update makes the snapshot, once for all of them. It never waits for a server: formulas that ask one are
// calculated beside it.
class CSeriesWork {
public:
    using Publish = std::function<void(std::shared_ptr<const ChartData>)>;
    // Does `work` on a thread where it may wait, and `then` as a call to this.
    using Beside = std::function<void(std::function<void()> work, std::function<void()> then)>;

    CSeriesWork(Publish publish, Beside beside, std::function<bool()> stopped);

    void Follow(SeriesOrder order);
    void Take(int id, bool ok, common::QuoteRecord& record);
    void Refuse(int id);
    void Forget(const FormulaKey& formula);
    void RenewServerFormulas();  // their figures change without a new bar, and may have been long in coming
    void Update();

private:
    std::unique_ptr<IFeed> MakeFeed(const common::CodeProperty& code) const;
    void TakeLimits(const std::vector<common::TableQuote>& rows);
    void BeginCalculation(IFeed::Change change, const CKLineData::Bars& former);
    bool CalculateMissing();
    FormulaLines Calculate(const FormulaKey& formula);
    void CalculateBeside(const FormulaKey& formula);
    void TakeLines(const FormulaKey& formula, FormulaLines lines, int calculation);
    TechLines LinesOfServer(int id, const CString& name) const;

    const Publish m_publish;
    const Beside m_beside;
    const std::function<bool()> m_stopped;
    SeriesOrder m_order;
    std::unique_ptr<IFeed> m_feed;
    std::map<common::CodeID, std::unique_ptr<IFeed>> m_overlays;
    ChartData m_next;
    IFeed::Change m_change = IFeed::unchanged;  // of the chart's own data
    bool m_changed = false;                     // anything else
    bool m_answered = false;                    // nothing is published before
    uint64_t m_askedAt = 0;                     // of the present wish
    uint64_t m_restsAt = 0;                     // from then on its formulas may ask
    bool m_slow = false;                        // the last calculation was

    int m_calculation = 0;                        // counts the bars given to the calculator
    int m_firstOfBars = 0;                        // the first one whose values stand at the present places
    std::map<FormulaKey, FormulaLines> m_before;  // of the calculation before, at the present places
    std::map<FormulaKey, bool> m_serverFormulas;  // true: being calculated
};
