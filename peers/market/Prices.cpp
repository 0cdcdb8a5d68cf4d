/*
 * Computes price histories on demand from seeded dice instead of storing them. The constructor
 * draws the moves of the market and the industries; Closes() turns them, with a security's own
 * moves, into daily closes, Plan() adds open and volume, MinutesOf() splits a day into minutes and
 * TradesOf() a minute into seconds. Each finer level ends at the figures of the coarser one.
 * DayMinutes() cuts the present day at the given moment, and Bars() joins minutes into longer
 * periods. Fresh dice are seeded for each purpose and day, so the order of calls doesn't change a
 * result.
 */
#include "peers/market/Prices.h"

#include <algorithm>
#include <cmath>

#include "peers/market/Calendar.h"
#include "peers/market/Dice.h"
#include "peers/market/Names.h"

namespace peers {

// Seconds since midnight: trading runs from 9:30 to 11:30 and again from 13:00. The opening price
// is known from 9:25 on, before the first minute begins.
constexpr int c_morning = 9 * 3600 + 30 * 60, c_noon = 11 * 3600 + 30 * 60, c_afternoon = 13 * 3600,
              c_matched = 9 * 3600 + 25 * 60;

// What a random number is for.
enum Purpose : uint64_t {
    // Each purpose sits above bit 40, and what is combined with it by XOR stays below: a day's
    // index, a year, a date, or at most a date times 10000, about 2.0e11 against 2^40, about
    // 1.1e12. So two purposes never get the same number for one security. Changing a value redraws
    // all that depends on it.
    c_market = 1ull << 40,
    c_industry = 2ull << 40,
    c_move = 3ull << 40,
    c_plan = 4ull << 40,
    c_minutes = 5ull << 40,
    c_trades = 6ull << 40,
    c_rights = 7ull << 40,
    c_pause = 8ull << 40
};

// Minutes of trading count from 0 and leave out the lunch break. The result is -1 before 9:30,
// stays at 119 from 11:29 until 13:00, becomes 120 at 13:00, and stays at the day's last minute
// after the close. Callers must handle the -1 before they use it as an index.
int MinuteAt(int second) {
    if (second < c_morning)
        return -1;
    if (second < c_afternoon)
        return std::min(second, c_noon - 1) / 60 - c_morning / 60;
    return std::min(120 + (second - c_afternoon) / 60, c_minutesOfDay - 1);
}

// Gives the first second of a minute. Minute 119 begins at 11:29 and minute 120 at 13:00.
int SecondOfMinute(int minute) {
    return minute < 120 ? c_morning + minute * 60 : c_afternoon + (minute - 120) * 60;
}

// Writes the clock time as hours times 100 plus minutes: minute 119 begins at second 41340, which
// gives 1129. Such numbers can't be subtracted to get a duration.
int MinuteTime(int minute) {
    const int second = SecondOfMinute(minute);
    return second / 3600 * 100 + second / 60 % 60;
}

// Two decimals mean steps of 0.01; any other number is taken as three. The result is at least one
// step, so 0.003 becomes 0.01 with two decimals. Since no price reaches zero, the divisions by a
// price stay finite.
static double RoundTo(double price, int decimals) {
    const double scale = decimals == 2 ? 100 : 1000;
    return std::max(1.0, std::round(price * scale)) / scale;
}

// Keeps a price within the day's limits.
static double Within(const Security& security, double before, double price) {
    // The limits are rounded like prices, so that a price at the limit is one that can be dealt
    // at: after 10.21 with a limit of 0.1 the range is 9.19 to 11.23. A limit of zero or less
    // means none.
    price = RoundTo(price, security.decimals);
    if (security.limit <= 0)
        return price;
    return std::clamp(price, RoundTo(before * (1 - security.limit), security.decimals),
                      RoundTo(before * (1 + security.limit), security.decimals));
}

// Draws what securities have in common, so that they move together. The volumes and share prices
// are appended in the order of All() and later read by a security's number, so both orders must
// agree.
Prices::Prices(const Securities& securities) : m_securities(securities) {
    const size_t days = TradingDays().size();
    Dice market(SeedOf("market"), c_market);
    for (size_t day = 0; day < days; ++day)
        m_marketMoves.push_back(0.009 * market.Bell());
    m_industryMoves.resize(Industries().size());
    for (size_t industry = 0; industry < m_industryMoves.size(); ++industry) {
        // Seeded with the industry's position in Industries(), which ties each series to the order
        // of that list.
        Dice dice(industry, c_industry);
        for (size_t day = 0; day < days; ++day)
            m_industryMoves[industry].push_back(0.008 * dice.Bell());
    }
    for (const Security& security : securities.All()) {
        // For an index or block, the usual volume is the sum over its members, and the share price
        // is their mean weighted by volume: 1000 shares at 10 and 3000 at 20 give 17.5. A member
        // adds just its own shares, not those of members it may have.
        double volume = security.floatShares * security.turnover, amount = volume * security.close;
        for (const int member : security.members) {
            const Security& stock = securities[member];
            volume += stock.floatShares * stock.turnover;
            amount += stock.floatShares * stock.turnover * stock.close;
        }
        // The floor keeps the usual volume above zero, and the test on the next line keeps a
        // security without shares from dividing zero by zero.
        m_usualVolumes.push_back(std::max(volume, 1000.0));
        m_sharePrices.push_back(volume > 0 ? amount / volume : security.close);
    }
}

static bool IsPaused(const Security& security, size_t day) {
    if (security.kind != Kind::Stock)
        return false;
    // A stock marked as suspended rests from c_firstDay on. Its earlier history is dealt like that
    // of the others.
    if (security.suspended && TradingDays()[day] >= c_firstDay)
        return true;
    // Before c_firstDay a pause covers the first four days of a run of 30 trading days. The hash
    // takes the number of the run and not the day, so all four days get the same answer: days 60
    // to 63 share run 2. About one run in 60 has a pause.
    return day % 30 < 4 && Mix(security.seed ^ c_pause ^ day / 30) % 60 == 0 && TradingDays()[day] < c_firstDay;
}

// How a security moves on a day: with the market, with its industry, and by itself.
double Prices::Move(int security, size_t day) const {
    // Returns a fraction, 0.01 for one percent. It depends only on the security and the day, so
    // Closes() can walk backwards or forwards and meet the same moves.
    const Security& one = m_securities[security];
    if (IsPaused(one, day))
        return 0;
    const double market = m_marketMoves[day];
    Dice dice(one.seed, c_move ^ day);
    switch (one.kind) {
        case Kind::Bond:
            // A bond with a price limit follows half of the market's move; one without hardly
            // moves and ignores the market.
            return one.limit > 0 ? 0.5 * market + 0.01 * dice.Bell() : 0.0006 * dice.Bell();
        case Kind::Index:
        case Kind::Block:
            // A negative industry marks an index or block that belongs to none. Stocks have no
            // such test below, so theirs must be a valid position.
            return market + (one.industry >= 0 ? m_industryMoves[static_cast<size_t>(one.industry)][day] : 0) +
                   0.002 * dice.Bell();
        case Kind::Fund:
            return market + 0.006 * dice.Bell();
        case Kind::Stock:
            break;
    }
    const double own = dice.Bell();
    // A strong draw of its own takes a stock right to its limit, whatever the market does. Rises
    // need less than falls, 2.2 against 2.6, so they are the more frequent.
    if (own > 2.2 || own < -2.6)
        return own > 0 ? one.limit : -one.limit;
    return market + m_industryMoves[static_cast<size_t>(one.industry)][day] + 0.016 * own;
}

// What the close of the day before is worth in the shares of this one.
static double Before(const Security& security, int date, double close) {
    // A close of 10.00 with a dividend of 0.50 and a bonus of 0.2 shares becomes 9.50 / 1.2,
    // rounded to 7.92. The dates must be equal, so an event counts only if it is dated on a
    // trading day.
    for (const ExRight& event : security.declared) {
        if (event.date == date)
            close = RoundTo((close - event.dividend) / (1 + event.bonus), security.decimals);
    }
    return close;
}

// The closes of the trading days from the oldest to the newest one wanted. They are anchored at the day before the
// first one: older ones are in its shares, later ones in their own.
std::vector<double> Prices::Closes(int security, size_t oldest, size_t newest) const {
    const Security& one = m_securities[security];
    const size_t anchor = static_cast<size_t>(TradingDayIndex(c_firstDay)) - 1;
    // Days that the loops don't reach keep a close of 0, so callers must ask for each day they
    // read, including the one before. Later days always start from the anchor, however late the
    // oldest one is.
    std::vector<double> closes(TradingDays().size());
    closes[anchor] = one.close;
    double price = one.close;
    for (size_t day = anchor; day > oldest; --day) {
        // A long way from the anchor the price is drawn back to it, so that no history begins near zero.
        const double pull = 0.002 * std::log(price / one.close);
        // At twice the anchor's price the pull is 0.002 * ln 2, about 0.0014, so each step back
        // lowers the price by that much more. At the anchor itself it is zero.
        const double change = (1 + Move(security, day)) * (1 + pull) - 1;
        // Going back undoes the day's move: a close of 11.00 after a rise of 0.1 came from 10.00.
        // The price goes on unrounded and only the stored close is rounded, so errors don't add up
        // over years.
        price /= 1 + (one.limit > 0 ? std::clamp(change, -one.limit, one.limit) : change);
        closes[day - 1] = RoundTo(price, one.decimals);
    }
    for (size_t day = anchor + 1; day < closes.size() && day <= newest; ++day) {
        // Forward, a day starts from the close as it stands after that day's event, so limits and
        // moves refer to the price that is shown as the previous close.
        const double before = Before(one, TradingDays()[day], closes[day - 1]);
        closes[day] = Within(one, before, before * (1 + Move(security, day)));
    }
    return closes;
}

Prices::Day Prices::Plan(int security, size_t index, const std::vector<double>& closes) const {
    const Security& one = m_securities[security];
    // The first day of all has no predecessor and takes its own close as the one before, which
    // makes its move zero. Both closes must have been computed, as they are divided below.
    Day day{.before = Before(one, TradingDays()[index], closes[index ? index - 1 : 0]), .close = closes[index]};
    day.traded = !IsPaused(one, index) && TradingDays()[index] >= one.listed;
    Dice dice(one.seed, c_plan ^ index);
    const double move = day.close / day.before - 1;
    const double noise = one.kind == Kind::Stock || one.kind == Kind::Fund ? 0.004 : 0.0015;
    // The open has about a third of the day's move behind it: from 10.00 to a close of 10.50 it
    // lies near 10.15, give or take the noise.
    day.open = Within(one, day.before, day.before * (1 + 0.3 * move + noise * dice.Bell()));
    // Big moves bring big volume in either direction: 0.05 multiplies it by exp(0.3), about 1.35.
    // It is filled in even when the day isn't traded, so `traded` has to be asked first.
    day.volume = m_usualVolumes[static_cast<size_t>(security)] * std::exp(0.3 * dice.Bell() + 6 * std::abs(move));
    return day;
}

Prices::Day Prices::PlanOf(int security, int date) const {
    const int index = TradingDayIndex(date);
    return index < 0 ? Day{} : PlansOf(security, index, index).front();
}

// Computes the closes once for the whole range, from one day before it, because Plan() needs the
// previous close. `first` must not be negative.
std::vector<Prices::Day> Prices::PlansOf(int security, int first, int last) const {
    const auto closes = Closes(security, static_cast<size_t>(std::max(first - 1, 0)), static_cast<size_t>(last));
    std::vector<Day> days;
    for (int index = first; index <= last; ++index)
        days.push_back(Plan(security, static_cast<size_t>(index), closes));
    return days;
}

std::vector<Bar> Prices::MinutesOf(int security, int date, const Day& day) const {
    std::vector<Bar> bars;
    if (!day.traded)
        return bars;
    const Security& one = m_securities[security];
    const bool isSum = one.kind == Kind::Index || one.kind == Kind::Block;
    const double lot = one.kind == Kind::Bond ? 10 : 100;
    const double swing = day.before * (one.kind == Kind::Stock ? 0.0009 : one.kind == Kind::Bond ? 0.0001 : 0.0004);
    Dice dice(one.seed, c_minutes ^ static_cast<uint64_t>(date));

    // A random walk, bent so that it ends at the close.
    double walk[c_minutesOfDay], weights[c_minutesOfDay], sum = 0, allWeights = 0;
    // This first pass is needed because the second one divides by the sum of all weights and takes
    // out the walk's final offset, neither of which is known earlier.
    for (int i = 0; i < c_minutesOfDay; ++i) {
        walk[i] = sum += swing * dice.Bell();
        // 119.5 lies between the last minute of the morning and the first of the afternoon. The
        // factor is about 0.5 there and about 2 at both ends of the day, and a minute in twenty
        // gets an extra burst.
        const double fromMiddle = std::abs(i - 119.5) / 120;
        weights[i] = (0.5 + 1.5 * fromMiddle * fromMiddle) * (0.3 + dice.Unit() + (dice.Below(20) == 0 ? 2 : 0));
        allWeights += weights[i];
    }
    bars.reserve(c_minutesOfDay);
    double last = day.open, value = 0, volume = 0;
    for (int i = 0; i < c_minutesOfDay; ++i) {
        // Most of a day's move comes early.
        const double part = (i + 1.0) / c_minutesOfDay, moved = 1 - std::pow(1 - part, 4);
        // Each minute opens at the close of the last one, so there are no gaps within a day.
        Bar bar{.date = date, .time = MinuteTime(i), .open = last};
        // After a quarter of the day `moved` is 1 - 0.75^4, about 0.68. Taking `sum * part` off
        // the walk brings it to zero at the end, and the last minute is given the planned close
        // itself, so that days and minutes agree exactly.
        bar.close = i + 1 == c_minutesOfDay
                        ? day.close
                        : Within(one, day.before, day.open + (day.close - day.open) * moved + walk[i] - sum * part);
        const double high = std::max(bar.open, bar.close), low = std::min(bar.open, bar.close);
        bar.high = std::max(high, Within(one, day.before, high + 0.5 * swing * dice.Unit()));
        bar.low = std::min(low, Within(one, day.before, low - 0.5 * swing * dice.Unit()));
        // Rounded to whole lots: 1234 shares become 1200. The minutes may therefore add up to
        // slightly more or less than the planned volume, and a quiet one may have none.
        bar.volume = static_cast<uint64_t>(std::round(day.volume * weights[i] / allWeights / lot) * lot);
        const double mean = (bar.open + bar.high + bar.low + bar.close) / 4;
        const double shares = static_cast<double>(bar.volume);
        // The level of an index isn't the price of its shares. Its members' mean price is scaled
        // by the level instead: 17.5 at a close of 3000 becomes 17.675 at 3030. A fixed `paid`
        // comes before both.
        bar.amount = shares * (one.paid > 0 ? one.paid
                               : isSum      ? m_sharePrices[static_cast<size_t>(security)] * mean / one.close
                                            : mean);
        value += shares * mean;
        volume += shares;
        // The mean of the day so far, weighted by volume and in the unit of the price, so for an
        // index it is in points and can't be had from the amount. Before the first share is dealt
        // it is the close.
        bar.average = volume > 0 ? value / volume : bar.close;
        last = bar.close;
        bars.push_back(bar);
    }
    return bars;
}

// Replays a finished minute second by second. Its dice depend on the security, the date and the
// time, so repeated calls for the same minute give the same trades.
std::vector<Trade> Prices::TradesOf(int security, const Bar& minute) const {
    const Security& one = m_securities[security];
    const uint64_t lot = one.kind == Kind::Bond ? 10 : 100;
    const int begin = minute.time / 100 * 3600 + minute.time % 100 * 60;
    Dice dice(one.seed, c_trades ^ static_cast<uint64_t>(minute.date) * 10000 ^ static_cast<uint64_t>(minute.time));
    // The price goes by both extremes on its way from open to close.
    const bool upFirst = dice.Below(2) == 0;
    // The seconds at which the price reaches the marks below. The ranges of the two middle ones
    // don't overlap, so no leg has length zero and the division by its length holds.
    const int turns[] = {0, 4 + dice.Below(22), 32 + dice.Below(22), 59};
    const double marks[] = {minute.open, upFirst ? minute.high : minute.low, upFirst ? minute.low : minute.high,
                            minute.close};
    double sums[60], all = 0;
    for (double& sum : sums) {
        const double unit = dice.Unit();
        // Running sums, which make the share of a second the difference of two neighbours.
        // Squaring the draw gives many small trades and a few large ones.
        sum = all += 0.05 + unit * unit;
    }
    std::vector<Trade> trades;
    trades.reserve(60);
    const uint64_t lots = minute.volume / lot;
    uint64_t done = 0;
    double before = minute.open;
    for (int second = 0, leg = 0; second < 60; ++second) {
        // A turn still belongs to the leg that ends there. With turns at 0, 10 and 40, second 10
        // has part 1 and gets the extreme itself, and second 11 is 1/30 of the way to the next.
        while (leg < 2 && second > turns[leg + 1])
            ++leg;
        const double part = static_cast<double>(second - turns[leg]) / (turns[leg + 1] - turns[leg]);
        Trade trade{.second = begin + second};
        trade.price = RoundTo(marks[leg] + (marks[leg + 1] - marks[leg]) * part, one.decimals);
        // Counting up to a running total and not by single shares keeps what rounding drops for
        // later seconds. The last second takes the rest, so the trades add up to the minute's
        // whole lots.
        const uint64_t until =
            second == 59 ? lots : static_cast<uint64_t>(static_cast<double>(lots) * sums[second] / all);
        trade.volume = (until - done) * lot;
        // 1 for a rise against the second before, 0 for a fall, and a draw if the price stayed.
        // That second counts even if it had no trade to list.
        trade.direction = trade.price != before ? trade.price > before : dice.Below(2);
        trade.count = 1 + static_cast<int>(std::min<uint64_t>((until - done) / 40, 500));
        // Extremes and the close are always dealt at, even in a minute of few trades.
        if (trade.volume > 0 || second == turns[1] || second == turns[2] || second == 59)
            trades.push_back(trade);
        done = until;
        before = trade.price;
    }
    return trades;
}

std::vector<Bar> Prices::DayMinutes(int security, int date, const Day& day, Moment now) const {
    std::vector<Bar> bars = date > now.date ? std::vector<Bar>() : MinutesOf(security, date, day);
    if (date < now.date || bars.empty())
        return bars;
    const int minute = MinuteAt(now.second);
    // Before the opening the minute is -1 and nothing remains, so the test for empty bars must
    // come before the minute is used. From a minute's 59th second on, as well as at lunch and
    // after the close, its bar is complete.
    bars.resize(static_cast<size_t>(minute + 1));
    if (bars.empty() || now.second >= SecondOfMinute(minute) + 59)
        return bars;
    Bar& last = bars.back();
    // Works on a copy, because TradesOf() must see the finished minute to give the trades that it
    // really has. The copy starts again at the open and takes in what was dealt up to now.
    Bar part = last;
    part.high = part.low = part.close = part.open;
    part.volume = 0;
    for (const Trade& trade : TradesOf(security, last)) {
        if (trade.second > now.second)
            break;
        part.high = std::max(part.high, trade.price);
        part.low = std::min(part.low, trade.price);
        part.close = trade.price;
        part.volume += trade.volume;
    }
    // The amount grows in step with the volume, which also suits an index, whose prices can't be
    // multiplied by shares.
    part.amount = last.volume ? last.amount * static_cast<double>(part.volume) / static_cast<double>(last.volume) : 0;
    last = part;
    return bars;
}

std::vector<Bar> Prices::MinutesUntil(int security, Moment now) const {
    const int index = TradingDayIndex(now.date);
    if (index < 0)
        return {};
    // The date comes from the list and not from `now`: if the index stands for an earlier day,
    // DayMinutes() returns that day whole.
    const int date = TradingDays()[static_cast<size_t>(index)];
    return DayMinutes(security, date, PlanOf(security, date), now);
}

std::vector<Bar> Prices::ChartPoints(int security, int date, Moment now) const {
    if (!IsTradingDay(date))
        return {};
    const Day day = PlanOf(security, date);
    std::vector<Bar> points = DayMinutes(security, date, day, now);
    for (Bar& point : points) {
        // Charts label a minute by its end, bars by its beginning: 930 becomes 931, and 1129
        // becomes 1130. Adding to minutes since midnight carries the hour over correctly.
        const int end = SecondOfMinute(MinuteAt(point.time / 100 * 3600 + point.time % 100 * 60)) / 60 + 1;
        point.time = end / 60 * 100 + end % 60;
    }
    // The opening price gets a point of its own at 930, which is free now that the minutes start
    // at 931. Between 9:25 and 9:30 it is the only point.
    if (day.traded && (date < now.date || (date == now.date && now.second >= c_matched)))
        points.insert(points.begin(), {.date = date, .time = 930, .close = day.open, .average = day.open});
    return points;
}

// Moves a bar's date and time to the start of its period, so that bars of one period become equal
// and Join() merges them. Times must be beginnings of minutes. Doing it twice changes nothing,
// which Bars() relies on for periods of minutes.
void MoveToPeriod(Period period, Bar& bar) {
    int length = 0;
    switch (period) {
        case Period::Minute5:
            length = 5;
            break;
        case Period::Minute15:
            length = 15;
            break;
        case Period::Minute30:
            length = 30;
            break;
        case Period::Minute60:
            length = 60;
            break;
        case Period::Minute120:
            length = 120;
            break;
        case Period::None:
        case Period::Minute1:
            return;
        default:
            bar.time = 0;
    }
    if (length) {
        const int minute = MinuteAt(bar.time / 100 * 3600 + bar.time % 100 * 60);
        // Counts minutes of trading, so no period spans lunch: with 60 minutes, 10:45 is minute 75
        // and goes to 60, which is 10:30, and 13:10 goes to 13:00.
        bar.time = MinuteTime(minute / length * length);
    } else if (period == Period::Week) {
        const int64_t day = DayNumber(bar.date);
        // Goes back to the Monday, even if that wasn't a trading day: day 0 goes to -3, and day 4
        // stays.
        bar.date = DateOfDay(day - (day + 3) % 7);  // day 0 was a Thursday
    } else if (period == Period::Month) {
        bar.date = bar.date / 100 * 100 + 1;
    } else if (period == Period::Quarter) {
        // August gives (8 - 1) / 3 * 3 + 1 = 7, so 20240815 becomes 20240701.
        bar.date = bar.date / 10000 * 10000 + ((bar.date / 100 % 100 - 1) / 3 * 3 + 1) * 100 + 1;
    } else if (period == Period::Year) {
        bar.date = bar.date / 10000 * 10000 + 101;
    }
}

static void Join(std::vector<Bar>& bars, const Bar& next) {
    // Compares with the last bar only, so bars must come in order of time. The first bar of a
    // period gives the open, the latest one the close.
    if (bars.empty() || bars.back().date != next.date || bars.back().time != next.time) {
        bars.push_back(next);
        return;
    }
    Bar& bar = bars.back();
    bar.high = std::max(bar.high, next.high);
    bar.low = std::min(bar.low, next.low);
    bar.close = next.close;
    bar.volume += next.volume;
    bar.amount += next.amount;
}

std::vector<ExRight> Prices::ExRightsOf(int security) const {
    const Security& one = m_securities[security];
    std::vector<ExRight> events;
    const bool paysYearly = one.kind == Kind::Stock && one.earnings > 0;
    for (int year = 2018; paysYearly && year <= 2024; ++year) {
        Dice dice(one.seed, c_rights ^ static_cast<uint64_t>(year));
        const int wanted = year * 10000 + (year == 2024 ? 500 : 600) + 1 + dice.Below(28);
        // Taken from the list of trading days, so that the event falls on a day with bars.
        const int date = TradingDays()[static_cast<size_t>(TradingDayIndex(wanted) + 1)];
        const double bonus = dice.Below(8) == 0 ? 0.1 * (2 + dice.Below(4)) : 0;
        // Earnings of 1.50 with a draw of 0.5 pay 0.3 of them, 0.45. Events that neither pay nor
        // give shares are left out, as are those up to the listing.
        const double dividend = std::round(one.earnings * (0.2 + 0.2 * dice.Unit()) * 100) / 100;
        if (date > one.listed && (dividend > 0 || bonus > 0))
            events.push_back({date, bonus, dividend});
    }
    // TurnBack() goes through the events by date, so the declared ones must be in order and later
    // than those drawn. Only declared events enter Closes(); the drawn ones serve to convert its
    // prices.
    events.insert(events.end(), one.declared.begin(), one.declared.end());
    return events;
}

// Bars come in the shares of the first day, later ones in their own. Turns them into what was paid then, or into the
// shares of today or of the oldest day.
static void TurnBack(std::vector<Bar>& bars, Adjust adjust, const std::vector<ExRight>& events, int decimals) {
    const double scale = std::pow(10, decimals);
    for (Bar& bar : bars) {
        for (const ExRight& event : events) {
            // Bars before c_firstDay are already in that day's shares, so only later events remain
            // to be applied. The oldest comes first, as each one builds on the shares left by the
            // one before.
            if (adjust != Adjust::Forward || event.date <= std::max(bar.date, c_firstDay))
                continue;
            for (double* price : {&bar.open, &bar.high, &bar.low, &bar.close, &bar.average})
                *price = std::round((*price - event.dividend) / (1 + event.bonus) * scale) / scale;
            bar.amount = (bar.amount - static_cast<double>(bar.volume) * event.dividend) / (1 + event.bonus);
        }
        if (adjust == Adjust::Forward)
            continue;
        for (auto event = events.rbegin(); event != events.rend(); ++event) {
            // Going from the newest event to the oldest, the rest are older still, so the loop can
            // stop. Without adjustment only events between the bar and c_firstDay are undone, and
            // bars from c_firstDay on stay as they are.
            if (event->date <= bar.date && adjust == Adjust::None)
                break;
            if (event->date > std::max(bar.date, c_firstDay))
                continue;
            // Undoes the division in reverse: 7.92 * 1.2 + 0.50 is 10.004, rounded to 10.00.
            for (double* price : {&bar.open, &bar.high, &bar.low, &bar.close, &bar.average})
                *price = std::round((*price * (1 + event->bonus) + event->dividend) * scale) / scale;
            bar.amount = bar.amount * (1 + event->bonus) + static_cast<double>(bar.volume) * event->dividend;
        }
    }
}

std::vector<Bar> Prices::Paid(int security, std::vector<Bar> bars) const {
    TurnBack(bars, Adjust::None, ExRightsOf(security), m_securities[security].decimals);
    return bars;
}

std::vector<Bar> Prices::Bars(int security, Period period, Adjust adjust, Range range, Moment now) const {
    std::vector<Bar> bars;
    if (period == Period::None)
        return bars;
    const bool byMinutes = period < Period::Day || period == Period::Minute120;
    const std::vector<double> closes = Closes(security);
    std::vector<ExRight> events = ExRightsOf(security);
    // Events still to come mustn't count yet, or a forward adjustment would refer to shares that
    // don't exist today.
    std::erase_if(events, [&now](const ExRight& event) { return event.date > now.date; });
    const int last = TradingDayIndex(range.end ? std::min(range.end, now.date) : now.date);
    // Days are gone through from the newest to the oldest, until there are enough bars.
    std::vector<std::vector<Bar>> days;
    size_t found = 0;
    int before = 0;
    for (int index = last; index >= 0; --index) {
        const int date = TradingDays()[static_cast<size_t>(index)];
        if (date < range.start || date < m_securities[security].listed)
            break;
        const Day day = Plan(security, static_cast<size_t>(index), closes);
        const std::vector<Bar> minutes = DayMinutes(security, date, day, now);
        std::vector<Bar> parts;
        for (Bar bar : minutes) {
            // Days of longer periods stay apart for now. TurnBack() compares each day's own date
            // with the events, and a week with an event in it would otherwise be adjusted as a
            // whole by its Monday.
            MoveToPeriod(byMinutes ? period : Period::Day, bar);
            Join(parts, bar);
        }
        // Paused days, and today before the opening, give no bar and don't count.
        if (parts.empty())
            continue;
        Bar begin = parts.front();
        MoveToPeriod(period, begin);
        if (byMinutes)
            found += parts.size();
        else if (begin.date != before)
            ++found;
        before = begin.date;
        // The oldest bar of a longer period is whole only when the one before it has begun.
        if (range.start == 0 && found > range.count && !byMinutes)
            break;
        days.push_back(std::move(parts));
        // Days are taken whole, so minutes can overshoot: 10 bars wanted at 4 a day take three
        // days, and the two oldest are cut off below. With a start date the count plays no part.
        if (range.start == 0 && found >= range.count && (byMinutes || period == Period::Day))
            break;
    }
    // Back to the order of time, which Join() needs, and each day is adjusted before it is merged
    // into a longer bar.
    for (auto day = days.rbegin(); day != days.rend(); ++day) {
        TurnBack(*day, adjust, events, m_securities[security].decimals);
        for (Bar bar : *day) {
            MoveToPeriod(period, bar);
            Join(bars, bar);
        }
    }
    if (range.start == 0 && bars.size() > range.count)
        bars.erase(bars.begin(), bars.end() - static_cast<long>(range.count));
    return bars;
}

}  // namespace peers
