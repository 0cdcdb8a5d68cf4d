// Days of minutes of one security, its call auction, and the servers' indicators by date.
#include <algorithm>
#include <utility>

#include "charts/series/Feed.h"
#include "marketdata/PlainPrices.h"
#include "outside/sharedon/ChinaTime.h"

namespace {

int DateOf(uint64_t time) {
    return static_cast<int>(time / china::DATE_UNIT);
}

class CMinuteFeed : public IFeed {
public:
    CMinuteFeed(const common::CodeProperty& code, int days) { m_minutes.InitData(code, 0, true, days); }

    // A history is dealt with before `ok` is looked at: a failed day still counts among those
    // awaited. Any other failed answer changes nothing.
    Change Take(const ChartRequest&, bool ok, common::QuoteRecord& record) override {
        if (auto* day = std::get_if<common::HistoryMinutes>(&record))
            return TakeDay(ok, std::move(*day));
        if (!ok)
            return unchanged;
        if (const auto* items = std::get_if<std::vector<common::CallAuctionItem>>(&record)) {
            m_minutes.LoadCallAuction(*items);
            return extended;
        }
        if (const auto* rows = std::get_if<std::vector<common::TableQuote>>(&record))
            return !rows->empty() && TakeQuote(rows->front()) ? extended : unchanged;
        // A push that opens a new day moves the older days one place on. The date of day 0 then
        // differs from this one, and the change counts as replaced and not as extended.
        const int newest = m_minutes.GetDayDate(0);
        if (const auto* item = std::get_if<common::CallAuctionItem>(&record))
            m_minutes.ApplyCallAuctionRecord(*item);  // the first one of a day empties the chart
        else if (const auto* pushed = std::get_if<common::PushedMinute>(&record); !pushed || !Extend(*pushed))
            return unchanged;
        return m_minutes.GetDayDate(0) == newest ? extended : replaced;
    }

    void Fill(ChartData& data) override {
        m_minutes.FillBars();
        data.bars = m_minutes.m_bars.ShareBars();
        // A copy, because later pushes go on changing m_minutes while the snapshot is being read.
        data.minutes = std::make_shared<const CFenshiData>(m_minutes);
    }

    Overlaid LayOver(const ChartData&) override { return {nullptr, std::make_shared<const CFenshiData>(m_minutes)}; }

    // Joins the days from the oldest to the newest, the order in which the bars stand. A day
    // without values still takes POINTS_PER_DAY empty ones, or the later days would slip to the
    // left.
    IndicatorSeries GetServerIndicator(int id) const override {
        const auto held = m_indicators.find(id);
        if (held == m_indicators.end())
            return {};
        IndicatorSeries joined{id, {}, held->second.lines};
        for (int back = m_minutes.GetDayCount() - 1; back >= 0; --back) {
            const auto day = held->second.days.find(m_minutes.GetDayDate(back));
            if (day == held->second.days.end())
                joined.bars.resize(joined.bars.size() + POINTS_PER_DAY);
            else
                joined.bars.insert(joined.bars.end(), day->second.begin(), day->second.end());
        }
        // The newest day may be unfinished: with two days and 60 minutes of the second,
        // POINTS_PER_DAY + 60 values remain.
        joined.bars.resize(m_minutes.GetPointCount());
        return joined;
    }

private:
    // By value, since the prices may be multiplied in place and the same record is read again for
    // the limits.
    bool TakeQuote(common::TableQuote quote) {
        if (HasPlainPrices(quote, {m_minutes.GetCode().code}))
            MultiplyPrices(quote);
        return m_minutes.UpdatePreClose(quote.preClose);
    }

    // Kept by date and not by place, so values stay right when a new day moves the others on.
    struct Indicator {
        std::list<IndicatorLineInfo> lines;
        std::map<int, std::vector<IndicatorBar>> days;  // by date: a value for each minute

        void Place(uint64_t time, const IndicatorBar& value) {
            // A time outside the trading minutes has a negative index and is dropped. The first
            // value of a day makes its whole row; later ones find it there.
            if (const int minute = MinutePointIndex(time); minute >= 0)
                days.try_emplace(DateOf(time), POINTS_PER_DAY).first->second[minute] = value;
        }
    };

    // The days of a history come one by one, oldest first, and may be others than were asked for. They replace the old
    // ones together.
    Change TakeDay(bool ok, common::HistoryMinutes day) {
        if (!day.date && !day.points.empty())
            day.date = DateOf(day.points.front().time);
        // Dates must rise within one history. If days 3 and 4 have come and 3 comes again, a new
        // history has begun and the half one is dropped.
        if (!m_coming.empty() && day.date <= m_coming.back().date)
            m_coming.clear();
        m_coming.push_back(std::move(day));
        if (static_cast<int>(m_coming.size()) < m_minutes.GetDayCount())
            return unchanged;
        std::vector<common::HistoryMinutes> days = std::exchange(m_coming, {});
        // A failed answer for the newest day already held would only wipe out its points. For
        // another day it does replace them, as the old ones are no longer what was asked for.
        if (!ok && m_minutes.GetPointCount() > 0 && days.back().date == m_minutes.GetDayDate(0))
            return unchanged;
        // Replace takes the newest first, so that the index is the number of days back.
        std::reverse(days.begin(), days.end());
        Replace(days);
        return replaced;
    }

    void Replace(const std::vector<common::HistoryMinutes>& days) {
        // Copied before ClearData and loaded again below, unless it is older than the newest day.
        const std::vector<common::CallAuctionItem> auction = m_minutes.GetCallAuctionRecords();
        m_minutes.ClearData();
        m_indicators.clear();
        std::vector<int> dates;
        for (const common::HistoryMinutes& day : days) {
            // The first day is the running one and is told how many days lie behind it; the others
            // are filed as 1, 2 and so on.
            if (dates.empty())
                m_minutes.UpdataTreadEx(day.points, static_cast<int>(days.size()) - 1);
            else
                m_minutes.UpdateHisTrend(static_cast<int>(dates.size()), day.date, day.points);
            dates.push_back(day.date);
            KeepIndicators(day);
        }
        m_minutes.SetDates(dates);
        if (!auction.empty() && DateOf(auction.back().time) >= dates.front())
            m_minutes.LoadCallAuction(auction);
    }

    void KeepIndicators(const common::HistoryMinutes& day) {
        for (const auto& [id, series] : day.indicators) {
            Indicator& kept = m_indicators[id];
            // The newest day that brings line styles decides them, for the days come newest first.
            if (kept.lines.empty())
                kept.lines = series.lines;
            // Values pair with points by index, so the shorter of the two sets the end; the
            // point's time then gives the minute.
            for (size_t i = 0; i < std::min(series.bars.size(), day.points.size()); ++i)
                kept.Place(day.points[i].time, series.bars[i]);
        }
    }

    bool Extend(const common::PushedMinute& pushed) {
        // The point goes first: if it is not taken, its indicator values are left out too, and
        // both stay in step.
        if (!m_minutes.UpdateMinuteData(pushed.point))
            return false;
        for (const auto& [id, value] : pushed.indicators)
            m_indicators[id].Place(pushed.point.time, value);
        return true;
    }

    CFenshiData m_minutes;
    std::vector<common::HistoryMinutes> m_coming;
    std::map<int, Indicator> m_indicators;
};

}  // namespace

std::unique_ptr<IFeed> MakeMinuteFeed(const common::CodeProperty& code, int days) {
    return std::make_unique<CMinuteFeed>(code, days);
}
