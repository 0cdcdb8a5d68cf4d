/*
 * Gathers what has come for a chart and its overlays in m_next, calculates the formulas over it
 * and publishes copies. Orders and answers mark what is new in m_change and m_changed; Update,
 * which has to run after them, does the work and clears both. A formula is calculated when
 * m_next.formulas lacks it, so erasing an entry orders a new calculation. Formulas that ask
 * servers run beside the thread, and their calculation number decides whether the lines still fit
 * the bars.
 */
#include "charts/series/SeriesWork.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>

#include "charts/Log.h"
#include "charts/data/SpecialIndicators.h"
#include "formula/Calcora.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Wait.h"
#include "platform/system/WaitedWork.h"

constexpr uint64_t c_longestRest = 300;

CSeriesWork::CSeriesWork(Publish publish, Beside beside, std::function<bool()> stopped)
    : m_publish(std::move(publish)), m_beside(std::move(beside)), m_stopped(std::move(stopped)) {}

// Reads the wish from m_order, so Follow must store the new order first. An empty list of days
// means one day.
std::unique_ptr<IFeed> CSeriesWork::MakeFeed(const common::CodeProperty& code) const {
    const ChartRequest& wanted = m_order.wish.data;
    return wanted.kind == CHART_KLINE ? MakeBarFeed() : MakeMinuteFeed(code, max<int>(wanted.days.size(), 1));
}

void CSeriesWork::Follow(SeriesOrder order) {
    const bool other = !m_feed || order.wish.number != m_order.wish.number;
    // Another calculator knows nothing of these bars: `replaced` makes BeginCalculation reset it
    // and hand them over.
    if (other || order.wish.calc != m_order.wish.calc)
        m_change = IFeed::replaced;
    // Added to and not assigned, for several orders may come before one update.
    m_changed |= order.wish.formulas != m_order.wish.formulas || order.overlays != m_order.overlays;
    if (order.wish.lineColors != m_order.wish.lineColors) {  // the lines bear them
        // The old lines move to m_before, where they stand in for formulas whose servers take
        // their time.
        m_before = std::exchange(m_next.formulas, {});
        m_changed = true;
    }
    m_order = std::move(order);
    const ChartWish& wish = m_order.wish;
    if (other) {
        m_feed = MakeFeed(wish.data.code);
        m_overlays.clear();
        // Only the working copy is emptied; the snapshot published last stays with its readers.
        // Until m_answered is set again, Update puts out nothing.
        m_next = {};
        m_next.wish = wish.number;
        m_answered = false;
        m_askedAt = SteadyClock::Now();
    }
    std::erase_if(m_next.formulas,
                  [&wish](const auto& held) { return !std::ranges::count(wish.formulas, held.first); });
    std::erase_if(m_overlays, [&wish](const auto& held) {
        return !std::ranges::count(wish.overlays, held.first, &common::CodeProperty::code);
    });
    for (const common::CodeProperty& overlay : wish.overlays) {
        if (!m_overlays.contains(overlay.code))
            m_overlays[overlay.code] = MakeFeed(overlay);
    }
}

// An id that the order no longer holds matches nothing below, so late answers to requests taken
// back have no effect.
void CSeriesWork::Take(int id, bool ok, common::QuoteRecord& record) {
    if (id == m_order.own || id == m_order.auction || id == m_order.row) {
        const IFeed::Change change = m_feed->Take(m_order.asked, ok, record);
        // Relies on the order of the enum: a push after a whole history must not weaken `replaced`
        // to `extended`.
        m_change = std::max(m_change, change);
        if (id == m_order.own && change == IFeed::replaced) {
            if (!m_answered)
                m_restsAt = SteadyClock::Now() + std::min(SteadyClock::Now() - m_askedAt, c_longestRest);
            m_answered = true;
            // Days that a formula takes are adjusted, too, even where no bar here differs.
            if (m_next.request.adjust != m_order.asked.adjust) {
                m_next.formulas.clear();
                // The next calculation gets this number, so results of those still running count
                // as too old in TakeLines. With the formulas cleared, no lines are left to be
                // moved either.
                m_firstOfBars = m_calculation + 1;
            }
            // Set only when the history is here: until then m_next holds the data of the former
            // request and must say so.
            m_next.request = m_order.asked;
        }
    }
    if (const auto* rows = std::get_if<std::vector<common::TableQuote>>(&record); rows && id == m_order.row)
        TakeLimits(*rows);
    for (const auto& [code, overlayId] : m_order.overlays) {
        // at() finds a feed because an order has ids only for overlays of its own wish, and Follow
        // has made a feed for each of these.
        if (id == overlayId)
            m_changed |= m_overlays.at(code)->Take(m_order.asked, ok, record) != IFeed::unchanged;
    }
}

// The first row may be empty.
void CSeriesWork::TakeLimits(const std::vector<common::TableQuote>& rows) {
    for (const common::TableQuote& row : rows) {
        // Rows without a limit are passed over, and equal limits cause no new snapshot.
        if (row.limitUpPrice <= 0 || (row.limitUpPrice == m_next.limitUp && row.limitDownPrice == m_next.limitDown))
            continue;
        m_next.limitUp = row.limitUpPrice;
        m_next.limitDown = row.limitDownPrice;
        m_changed = true;
    }
}

void CSeriesWork::Refuse(int id) {
    if (id != m_order.own || m_answered)
        return;
    m_answered = true;
    // m_change still stands at `replaced` from Follow, as Update has returned early until now. So
    // the next one publishes empty bars, marked as refused.
    m_next.request = m_order.asked;
}

void CSeriesWork::Forget(const FormulaKey& formula) {
    m_next.formulas.erase(formula);
    m_before.erase(formula);
    m_changed = true;
}

// How many places further on the former bars stand now. A dividend changes their prices: then they are gone.
static std::optional<int> FindFormer(const CKLineData::Bars& former, const CKLineData::Bars& bars) {
    if (former.empty() || bars.empty())
        return {};
    // The later of the two starts lies in both unless one ends before it. If the new bars begin 50
    // earlier, the result is 50; if they begin 2 later, it is -2. Both must be sorted by time.
    const uint64_t time = std::max(former.front().time, bars.front().time);
    const auto then = std::ranges::lower_bound(former, time, {}, &common::KlineBar::time);
    const auto now = std::ranges::lower_bound(bars, time, {}, &common::KlineBar::time);
    if (then == former.end() || now == bars.end() || then->time != now->time || then->open != now->open)
        return {};
    return static_cast<int>((now - bars.begin()) - (then - former.begin()));
}

// A copy, for the lines themselves are published. The newest bar gets no figure: it would stand still while trades go
// on.
static FormulaLines Move(const FormulaLines& lines, int places, int bars) {
    TechLines moved;
    for (const auto& from : *lines.lines) {
        CTechLineData& to = *moved.emplace_back(std::make_unique<CTechLineData>());
        to.name = from->name;
        to.statement = from->statement;
        to.flags = from->flags;
        to.pen = from->pen;
        to.band = from->band;
        to.format = from->format;
        to.AllocValues(bars);
        to.colors.resize(from->colors.empty() ? 0 : bars);
        // With 10 bars and 2 places the last source index is 6, which lands on 8, and bar 9 stays
        // empty. With -2 places the first two values have no bar any more and are skipped.
        const int end = std::min<int>(from->values.size(), bars - 1 - places);
        for (int i = std::max(-places, 0); i < end; ++i) {
            const QXDrawData& value = from->values[i];
            to.values[i + places] = {value.value, value.item ? std::make_unique<DrawingItem>(*value.item) : nullptr};
            if (i < std::ssize(from->colors))
                to.colors[i + places] = from->colors[i];
        }
    }
    return {lines.title, std::make_shared<const TechLines>(std::move(moved))};
}

// Bars and lines go out together, so that they always agree. The bars do not wait where the chart has none yet, nor a
// push for a slow calculation: its old lines still stand at the right bars.
void CSeriesWork::Update() {
    if (!m_answered || (!m_changed && m_change == IFeed::unchanged))
        return;
    m_changed = false;
    const IFeed::Change change = std::exchange(m_change, IFeed::unchanged);
    // Held here because Fill puts other bars into m_next, while BeginCalculation still has to
    // compare the two.
    const auto former = m_next.bars ? m_next.bars : std::make_shared<const CKLineData::Bars>();
    const bool barsFirst = former->empty() || (m_slow && change == IFeed::extended);
    if (change != IFeed::unchanged) {
        m_feed->Fill(m_next);
        m_next.refused = m_next.bars->empty();
    }
    m_next.overlays.clear();
    // After Fill, since overlays are laid over the new bars. They are rebuilt at each update, even
    // if only an overlay has changed.
    for (const auto& [code, feed] : m_overlays)
        m_next.overlays[code] = feed->LayOver(m_next);
    if (change != IFeed::unchanged) {
        // Goes out while m_next still holds the old lines, which BeginCalculation takes away.
        if (barsFirst && !m_order.wish.formulas.empty())
            m_publish(std::make_shared<const ChartData>(m_next));
        BeginCalculation(change, *former);
    }
    if (CalculateMissing())
        m_publish(std::make_shared<const ChartData>(m_next));
}

void CSeriesWork::BeginCalculation(IFeed::Change change, const CKLineData::Bars& former) {
    // Leaves m_next without formulas, so CalculateMissing calculates them all. After a push the
    // old bars keep their places and the lines need no moving.
    m_before = std::exchange(m_next.formulas, {});
    ++m_calculation;
    if (change == IFeed::replaced) {
        const std::optional<int> places = FindFormer(former, *m_next.bars);
        // Besides dropping lines that fit no longer, this keeps the loop below from reading
        // `places` when it is empty.
        if (!places)
            m_before.clear();
        for (auto& [formula, lines] : m_before)
            lines = Move(lines, *places, static_cast<int>(m_next.bars->size()));
        m_firstOfBars = m_calculation;
    }
    IFormulaCalc* calc = m_order.wish.calc;
    if (!calc)
        return;
    if (change == IFeed::replaced)
        calc->ResetAll();
    // What a formula takes from days and weeks is comparable with today's minutes; those of a past day have the prices
    // of then.
    constexpr int c_none = 0, c_forward = 1;
    const std::vector<int>& days = m_next.request.days;
    // Only a single day before the last trading day counts; several days, or none given, take
    // forward prices.
    const bool isPast = days.size() == 1 && days[0] < LastTradingDay(TimeHelper::getServerDate());
    if (m_next.minutes)
        calc->SetRequest(m_next.minutes->GetCode(), PERIOD_MINUTE_POINTS, *m_next.bars, isPast ? c_none : c_forward);
    else
        calc->SetRequest(m_next.request.code, m_next.request.period, *m_next.bars, m_next.request.adjust,
                         m_next.request.custom);
}

// False: the series was stopped meanwhile.
bool CSeriesWork::CalculateMissing() {
    constexpr std::chrono::milliseconds c_slow(50);
    const auto start = std::chrono::steady_clock::now();
    g_logger.Debug("指标计算开始：%d", m_order.wish.formulas.size());
    for (const FormulaKey& formula : m_order.wish.formulas) {
        // Asked before each formula, so that stopping waits for one calculation at most and not
        // for the whole list.
        if (m_stopped())
            return false;
        if (!m_next.formulas.contains(formula))
            m_next.formulas[formula] = Calculate(formula);
    }
    g_logger.Debug("指标计算结束：%d", m_order.wish.formulas.size());
    // Measured over the whole list; the next push then decides by it whether the bars go out ahead
    // of the lines.
    m_slow = std::chrono::steady_clock::now() - start > c_slow;
    return true;
}

// Null lines: what they need did not come.
static FormulaLines LinesOf(IFormulaCalc& calc, const FormulaKey& formula, int bars) {
    TechLines lines;
    for (int i = calc.GetLineCount(formula.name, formula.type); i > 0; --i)
        lines.emplace_back(std::make_unique<CTechLineData>())->AllocValues(bars);
    std::vector<CTechLineData*> pointers = Pointers(lines);
    // A formula without lines is no failure: it returns an empty list and not null.
    if (!pointers.empty() && !calc.GetDrawData(formula.name, formula.type, &pointers))
        return {};
    return {calc.GetIndexTitle(formula.name, formula.type), std::make_shared<const TechLines>(std::move(lines))};
}

FormulaLines CSeriesWork::Calculate(const FormulaKey& formula) {
    IFormulaCalc* calc = m_order.wish.calc;
    const CString title = calc ? calc->GetIndexTitle(formula.name, formula.type) : CString();
    // The servers' indicators come from the feed, so they need no calculator.
    if (const int id = formula.type == INDEX_TECHNICAL ? SpecialIndicatorId(formula.name) : 0)
        return {title, std::make_shared<const TechLines>(LinesOfServer(id, formula.name))};
    if (!calc || m_next.bars->empty())
        return {title, std::make_shared<const TechLines>()};
    // A copy that shares the lines. It is what the chart shows until server lines arrive, or when
    // the calculation lacks its data.
    const FormulaLines before =
        m_before.try_emplace(formula, FormulaLines{title, std::make_shared<const TechLines>()}).first->second;
    if (calc->AsksServers(formula.name, formula.type)) {
        CalculateBeside(formula);
        return before;
    }
    const int bars = static_cast<int>(m_next.bars->size());
    const FormulaLines lines = LinesOf(*calc, formula, bars);
    return lines.lines ? lines : Move(before, 0, bars);
}

// Who pages through securities shall not wait for what the formulas of the last one have asked for. So these ask
// when the chart has stood as long as it was in coming: on a good line at once.
void CSeriesWork::CalculateBeside(const FormulaKey& formula) {
    // One run at a time for each formula. TakeLines clears the mark, and asks again if the bars
    // have changed meanwhile.
    if (std::exchange(m_serverFormulas[formula], true))
        return;
    const auto lines = std::make_shared<FormulaLines>();
    m_beside(
        [lines, formula, calc = m_order.wish.calc, bars = static_cast<int>(m_next.bars->size()), restsAt = m_restsAt] {
            if (const uint64_t now = SteadyClock::Now(); now < restsAt)
                waits::Until(waits::WaitedWork::IsGivenUp, restsAt - now);
            FormulaLines found = LinesOf(*calc, formula, bars);
            // When given up, the lines stay null and TakeLines keeps what it has.
            if (!waits::WaitedWork::IsGivenUp())
                *lines = std::move(found);
        },
        [this, lines, formula, calculation = m_calculation] { TakeLines(formula, *lines, calculation); });
}

// Those of fewer bars still stand at the right ones, and newer lines follow. None: the chart was left meanwhile, or no
// server has answered.
void CSeriesWork::TakeLines(const FormulaKey& formula, FormulaLines lines, int calculation) {
    // Cleared before anything can return, or the formula would never be asked for again.
    m_serverFormulas[formula] = false;
    if (!std::ranges::count(m_order.wish.formulas, formula) || !m_order.wish.calc || !m_next.bars)
        return;
    const auto former = m_next.formulas.find(formula);
    if (!lines.lines && former != m_next.formulas.end())
        lines = Move(former->second, 0, static_cast<int>(m_next.bars->size()));
    // A run begun at 7 is still good at 9 if the bars were last replaced at 5, but not if at 8:
    // its values would stand at the wrong bars.
    if (calculation >= m_firstOfBars && lines.lines) {
        m_next.formulas[formula] = std::move(lines);
        m_changed = true;
    }
    if (calculation != m_calculation)
        CalculateBeside(formula);
}

void CSeriesWork::RenewServerFormulas() {
    if (m_order.own < 0)  // nobody looks at the chart
        return;
    for (const FormulaKey& formula : m_order.wish.formulas) {
        // m_serverFormulas has an entry for those that have asked servers before; one still
        // running is left alone by CalculateBeside.
        if (m_serverFormulas.contains(formula) && m_next.formulas.contains(formula))
            CalculateBeside(formula);
    }
}

// The servers know one of the indicators under another number.
TechLines CSeriesWork::LinesOfServer(int id, const CString& name) const {
    constexpr int c_strengthPlus = 18, c_strength = 8, c_strengthOfEdition9 = 15;
    // Number 18 is read as 15 in edition 9 and as 8 in the others; the name stays as the chart
    // gave it.
    if (id == c_strengthPlus)
        id = IVersionDefine::instance()->GetEdition() == 9 ? c_strengthOfEdition9 : c_strength;
    return ParseSpecialIndexStyle(name, m_feed->GetServerIndicator(id), m_order.wish.lineColors);
}
