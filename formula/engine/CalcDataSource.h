#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "formula/engine/CalcSeries.h"
#include "formula/engine/QuoteDataInterface.h"
#include "formula/engine/QuoteDataProvider.h"

// The bars of one security and period as series of numbers, and what else formulas ask about the security.
class CCalcDataSource {
public:
    explicit CCalcDataSource(std::shared_ptr<IQuoteDataProvider> provider);

    // The whole past, for formulas that look back to the first bar. Of days that is more than any security has; minutes
    // are too many to fetch all, and only who pages far back needs more of them, twice as many each time.
    static constexpr int c_whole = 12000;
    static int GetReach(int whole) { return whole / 8 * 7; }  // so many newest bars have enough others before them
    static int FindWhole(int bars) {
        int whole = c_whole;
        while (GetReach(whole) < bars)
            whole *= 2;
        return whole;
    }

    // `custom`: the length of the bars when the period is the user's own. False: all is as it was.
    bool SetCodeInfo(const common::CodeProperty& code, short period, int adjustKind, const common::TermInfo& custom);
    void SetBars(const std::vector<common::KlineBar>& bars);
    bool PrepareData(const common::KlineRequest& request);  // fetches the bars; false when none came
    void Clear();                                           // security and period stay
    // Puts our bars in front of those, as far as they are older.
    void ContinueWith(const CCalcDataSource& newer);
    // Of those that came for BuildWholeRequest the newest stay, as many as any formula looks back; of minutes whole
    // days, or the first bar would move all the time.
    void KeepWhole(int whole = c_whole);
    // The bars from `first` up to `end` alone.
    void Cut(const CCalcDataSource& from, int first, int end);

    // Waits for what the calls of that kind ask a server for, so that they answer at once. These may run on any thread
    // and outlive the source. `span`: the time that its bars cover, or will.
    using Fetch = std::function<void()>;
    Fetch FetchBars(const common::KlineRequest& span);
    Fetch FetchIndex(const common::KlineRequest& span);
    Fetch FetchIndicators(IndicatorKind kind, const common::KlineRequest& span);
    Fetch FetchFinance();
    Fetch FetchDynaInfo();

    const common::CodeProperty& GetCode() const { return m_code; }
    short GetPeriod() const { return m_period; }
    bool GetTerm(common::TermInfo& term) const;  // false: the bars have no fixed length
    bool HasTime() const;                        // of day
    int GetPeriodValue() const;
    int GetAdjustKind() const { return m_adjustKind; }
    common::KlineRequest BuildKlineRequest() const;                     // for the time that the bars cover
    common::KlineRequest BuildWholeRequest(int whole = c_whole) const;  // for formulas that look back to the first bar

    int GetBarCount() const { return static_cast<int>(GetSeries(QUOTE_DATE).size()); }
    uint64_t GetBarTime(int bar) const;   // 17 digits
    uint64_t GetBarBegin(int bar) const;  // the same, except for minutes that bear the time at which they end
    const std::vector<double>& GetSeries(unsigned short fieldId) const { return SeriesOf(m_series, fieldId); }

    double GetCapital();
    double GetFinance(int id);
    double GetDynaInfo(int id);
    // A series of the market's index at the times of our bars. False when the security has none.
    bool GetIndexData(unsigned short fieldId, CCalcSeries& result);
    // The day figures that were fetched, each kind of value with one for each bar. Empty when there are none.
    std::vector<std::vector<double>> GetIndicators(IndicatorKind kind);

private:
    using Series = std::array<std::vector<double>, QUOTE_DDZ + 1>;  // the field numbers begin at 1

    static const std::vector<double>& SeriesOf(const Series& series, unsigned short fieldId);
    void FollowDynaInfo();
    common::KlineRequest OwnRequest(const common::KlineRequest& request) const;
    CCalcDataSource* GetIndex();  // null when the security has none, or its bars no fixed length
    common::KlineRequest IndexRequest(common::KlineRequest span) const;
    CIndicatorsDataWrapper::Question IndicatorQuestion(IndicatorKind kind, const common::KlineRequest& span) const;

    std::shared_ptr<IQuoteDataProvider> m_provider;
    common::CodeProperty m_code;
    short m_period;
    int m_adjustKind = 0;
    common::TermInfo m_custom;
    Series m_series;
    std::shared_ptr<IBarFeed> m_bars;
    std::unique_ptr<CCalcDataSource> m_index;
    std::shared_ptr<CIndicatorsDataWrapper> m_indicators;
    std::shared_ptr<void> m_dynaInfo;  // followed since it was first asked for
};
