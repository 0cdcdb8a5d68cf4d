#include "tools/warnings/WarningWatcher.h"

#include <algorithm>
#include <utility>

#include "common/Messages.h"
#include "helpers/text/Programs.h"
#include "helpers/text/StringTableRef.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"
#include "tools/core/UtilaneObj.h"

namespace {

constexpr int c_roundSeconds = 60;
constexpr long c_closingPricesKnown = 150100000;

enum class Hours { Idle, Trading, Closed };

Hours PresentHours() {
    const auto calendar = common::ITradeCalendar::instance();
    long date, time;
    TimeHelper::getServerTime(date, time);
    if (calendar->isTradingNow())
        return Hours::Trading;
    return time >= c_closingPricesKnown && calendar->isTradingDay(static_cast<int>(date)) ? Hours::Closed : Hours::Idle;
}

// In the morning servers still tell yesterday's figures.
bool IsOf(int today, const common::TableQuote& quote) {
    return quote.latest > 0 && static_cast<int>(quote.quoteTime / china::DATE_UNIT) == today;
}

// The trading day of figures that are new to us. The opening auction brings the first of a day; who has not seen those
// before it cannot tell them from the last ones of the day before, until it trades.
int TradedDate(bool isSeenToday) {
    constexpr long c_auctionEnds = 92500000, c_opening = 93000000;
    long date, time;
    TimeHelper::getServerTime(date, time);
    const bool isOpen = time >= (isSeenToday ? c_auctionEnds : c_opening);
    return LastTradingDay(static_cast<int>(isOpen ? date : TimeHelper::getDayBeforeServerTime(date, 1)));
}

void ShowPopUp(const warnings::Alert& alert, size_t securities) {
    common::CodeID code;
    code.fromString(alert.code.Str());
    const CString names = warnings::DescribeSecurities(code, securities);
    common::MessageItem message;
    message.type = common::MessageColumn_Warning;
    message.columnName = QuoteText(c_warningText).Str();
    message.content =
        (FillIn(QuoteText(c_warnedNameText), alert.name) + "\r\n" + FillIn(QuoteText(c_warnedSecuritiesText), names) +
         "\r\n" + FillIn(QuoteText(c_warnedConditionText), alert.condition))
            .Str();
    message.stockExchangeCode = alert.code.Str();
    message.noSound = 1;
    CUtilaneObj::Get().PushSystemMessage(&message);
}

}  // namespace

CWarningWatcher::~CWarningWatcher() {
    if (m_round)
        m_round->Abandon();
    m_tasks->Detach();
}

// What is known so far is forgotten: a warning that starts now is judged by fresh figures only.
void CWarningWatcher::Renew() {
    m_items = warnings::Load();
    m_securities.clear();
    m_held.clear();
    m_secondsToRound = 0;
    if (m_round)
        m_round->Abandon();
    for (size_t i = 0; i < m_items.size(); ++i) {
        if (m_items[i].status != 1)
            continue;
        Watched watched{i, {}};
        for (const CString& stored : m_items[i].conditions) {
            if (const auto condition = WarningCondition::Parse(stored))
                watched.conditions.push_back(*condition);
        }
        const bool isWhole = watched.conditions.size() == static_cast<size_t>(m_items[i].conditions.GetSize());
        if (isWhole && !watched.conditions.empty())
            m_securities[warnings::CodeOf(m_items[i])].warnings.push_back(std::move(watched));
    }
    Subscribe();
}

void CWarningWatcher::Subscribe() {
    m_feed.Cancel();
    m_subscribed = m_securities.size();
    if (m_securities.empty())
        return;
    common::RTableQuoteSubscribe request;
    for (const auto& [code, security] : m_securities)
        request.codes.push_back(code);
    request.pageSize = static_cast<int32_t>(request.codes.size());
    request.urgency = common::Urgency::Background;
    m_feed.SubscribeTable(request);
}

// Row by row: a price that touches a limit and goes back counts, too. All rows come with each push, those that have not
// changed as well.
void CWarningWatcher::onRealTimeQuoteTable(int, const common::Result& result,
                                           const std::vector<common::TableQuote>& rows) {
    if (!result.ok)
        return;
    const int today = TimeHelper::getServerDate();
    for (const common::TableQuote& row : rows) {
        const auto security = m_securities.find(row.code);
        if (security == m_securities.end())
            continue;
        common::TableQuote& known = security->second.quote;
        if (row.quoteTime && row.quoteTime == known.quoteTime && row.latest == known.latest &&
            row.volume == known.volume)
            continue;
        known = row;
        if (!known.quoteTime)
            known.quoteTime = TimeOfUndated(row);
        Judge(*security, today);
    }
}

// Rows of blocks bear no time. They are of the day on which they last changed: after a sleep old ones come once more.
uint64_t CWarningWatcher::TimeOfUndated(const common::TableQuote& row) {
    if (row.latest <= 0 && row.preClose <= 0)  // its server has not answered yet
        return 0;
    Undated& last = m_undated[row.code];
    const int today = TimeHelper::getServerDate();
    if (row.latest != last.latest || row.volume != last.volume)
        last = {row.latest, row.volume, TradedDate(last.seen == today) * china::DATE_UNIT};
    last.seen = today;
    return last.time;
}

bool CWarningWatcher::Tick() {
    if (!m_feed.IsOpen())
        Subscribe();  // nothing to watch, or no server had it
    m_secondsToRound = std::max<int>(0, m_secondsToRound - c_tickSeconds);
    if (m_secondsToRound > 0 || (m_round && !m_round->IsOver()))
        return false;
    m_secondsToRound = c_roundSeconds;
    if (FollowLines())
        return true;
    StartRound();
    return false;
}

// While it trades all are calculated again and again, after the close each once more.
void CWarningWatcher::StartRound() {
    const Hours hours = PresentHours();
    if (hours == Hours::Idle)
        return;
    const int today = TimeHelper::getServerDate();
    CIndicatorRound::Wanted wanted;
    for (const auto& [code, security] : m_securities) {
        if (security.isClosed && security.indicatorDate == today)  // the computer may have slept since another close
            continue;
        for (const Watched& watched : security.warnings) {
            for (const WarningCondition& condition : watched.conditions) {
                if (condition.field == FIELD_INDICATOR)
                    wanted[code].insert({condition.formula, condition.statement});
            }
        }
    }
    if (wanted.empty())
        return m_round.reset();
    m_isClosingRound = hours == Hours::Closed;
    m_round = std::make_unique<CIndicatorRound>(std::move(wanted));  // made before the last one goes, with its bars
    m_tasks->Post([round = m_round.get(), wake = m_wake] {
        round->Calculate();
        wake();
    });
}

bool CWarningWatcher::TellWhatHeld() {
    if (m_round)
        TakeRound();
    return Announce();
}

// A round over the whole market takes long: what it has found so far is taken with each push of quotes. What an
// abandoned one finds is taken, too, and thrown away: else it would never be over.
void CWarningWatcher::TakeRound() {
    const CIndicatorRound::Results results = m_round->Take();
    const int date = m_round->Date();
    if (date != TimeHelper::getServerDate())  // the computer slept meanwhile: the new day needs its own round
        m_round->Abandon();
    if (m_round->IsAbandoned())
        return;
    for (const auto& [code, found] : results) {
        const auto security = m_securities.find(code);
        if (security == m_securities.end())
            continue;
        security->second.indicators = found.values;
        security->second.indicatorDate = date;
        security->second.isClosed = found.isAnswered && m_isClosingRound;
        Judge(*security, date);
    }
}

void CWarningWatcher::Judge(Securities::value_type& entry, int today) {
    auto& [code, security] = entry;
    const bool hasQuote = IsOf(today, security.quote), hasIndicators = security.indicatorDate == today;
    std::optional<common::CodeProperty> property;  // looked up when it is needed
    const auto getProperty = [&, &code = code]() -> const common::CodeProperty& {
        return property ? *property : property.emplace(tools::SecuritiesOf({code}).front());
    };
    static const common::CodeProperty any;
    const auto holds = [&](const WarningCondition& condition) {
        std::optional<double> figure;
        if (condition.field != FIELD_INDICATOR) {
            if (hasQuote)
                figure = condition.FigureOf(security.quote, condition.NeedsSecurity() ? getProperty() : any);
        } else if (const auto found = security.indicators.find({condition.formula, condition.statement});
                   hasIndicators && found != security.indicators.end()) {
            figure = found->second;
        }
        return figure && condition.HoldsFor(*figure);
    };
    std::erase_if(security.warnings, [&](const Watched& watched) {
        if (!std::ranges::all_of(watched.conditions, holds))
            return false;
        CString price = "--";
        if (hasQuote)
            price.Format("%.*f", getProperty().decimals, LatestPriceOf(security.quote));
        Stop(watched.item, warnings::DescribeConditions(m_items[watched.item]), price);
        return true;
    });
}

// A line keeps its statement when a parameter changes its name. Warnings stored in earlier times learn theirs here.
bool CWarningWatcher::FollowLines() {
    std::map<CString, std::vector<IndicatorLine>> formulas;
    bool hasChanged = false;
    for (size_t i = 0; i < m_items.size(); ++i) {
        bool isGone = false;
        for (CString& stored : m_items[i].conditions) {
            auto condition = WarningCondition::Parse(stored);
            if (!condition || condition->field != FIELD_INDICATOR)
                continue;
            if (!formulas.contains(condition->formula)) {
                const auto lines = LinesOf(condition->formula);
                if (!lines)
                    return false;  // the formulas are not there yet
                formulas[condition->formula] = *lines;
            }
            const std::vector<IndicatorLine>& lines = formulas[condition->formula];
            const auto line = std::ranges::find_if(lines, [&](const IndicatorLine& one) {
                return condition->statement.IsEmpty() ? one.name == condition->line
                                                      : one.statement == condition->statement;
            });
            isGone |= line == lines.end();
            if (line == lines.end() || (condition->line == line->name && condition->statement == line->statement))
                continue;
            condition->line = line->name;
            condition->statement = line->statement;
            stored = condition->Stored();
            hasChanged = true;
        }
        if (isGone && m_items[i].status == 1) {
            Stop(i, warnings::DescribeConditions(m_items[i]) + "，指标线已不存在，预警已停止", "--");
            m_held.back().item.tip = 1;
            hasChanged = true;
        }
    }
    if (!hasChanged)
        return false;
    if (!Announce())
        warnings::Store(m_items);
    Renew();
    return true;
}

void CWarningWatcher::Stop(size_t item, const CString& conditions, const CString& price) {
    m_items[item].status = 0;
    m_held.push_back({m_items[item],
                      {TimeHelper::getFormatServerDateTime(), m_items[item].name,
                       warnings::CodeOf(m_items[item]).toFullString(), conditions, price}});
}

// A warning for many securities makes one sound and opens one window, however many it holds for at once.
bool CWarningWatcher::Announce() {
    const std::vector<Notice> notices = std::exchange(m_held, {});
    if (notices.empty())
        return false;
    std::vector<warnings::Alert> alerts;
    std::set<std::pair<int, CString>> sounds;
    std::map<CString, std::vector<const Notice*>> popUps;
    for (const Notice& notice : notices) {
        alerts.push_back(notice.alert);
        sounds.insert({notice.item.sound, notice.item.soundPath});
        if (notice.item.tip == 1)
            popUps[notice.item.name].push_back(&notice);
    }
    warnings::Store(m_items, alerts);
    std::erase_if(m_securities, [](const auto& security) { return security.second.warnings.empty(); });
    if (m_securities.size() <= m_subscribed / 2)
        Subscribe();

    for (const auto& [sound, path] : sounds)
        PlaySoundAsync(sound, path);
    for (const auto& [name, held] : popUps)
        ShowPopUp(held.front()->alert, held.size());
    return true;
}
