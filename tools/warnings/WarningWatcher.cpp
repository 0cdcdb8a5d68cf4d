#include "tools/warnings/WarningWatcher.h"

#include <algorithm>
#include <utility>

#include "common/Messages.h"
#include "helpers/text/Programs.h"
#include "helpers/text/StringTableRef.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "tools/core/Services.h"
#include "tools/core/UtilaneObj.h"
#include "tools/warnings/WarningCondition.h"

namespace {

constexpr int c_roundSeconds = 60;
constexpr int c_messageWithCodeButton = 29;

}  // namespace

// The calculators of a round that still waits for a server are left to it.
CWarningWatcher::~CWarningWatcher() {
    if (m_round && m_round->IsCalculated())
        m_round->Finish();
    else if (m_round)
        m_round->Abandon();
}

// What is known so far is forgotten: a warning that starts now is judged by fresh figures only.
void CWarningWatcher::Renew() {
    m_items = warnings::Load();
    m_indicators.clear();
    m_secondsToRound = 0;
    Subscribe();
}

void CWarningWatcher::Subscribe() {
    m_feed.Cancel();
    m_quotes.clear();
    m_arrived.clear();
    std::set<common::CodeID> codes;
    for (const AlterItem& item : m_items) {
        if (item.status == 1)
            codes.insert(warnings::CodeOf(item));
    }
    if (codes.empty())
        return;
    common::RTableQuoteSubscribe request;
    request.codes.assign(codes.begin(), codes.end());
    request.pageSize = static_cast<int32_t>(codes.size());
    m_feed.SubscribeTable(request);
}

void CWarningWatcher::onRealTimeQuoteTable(int, const common::Result& result,
                                           const std::vector<common::TableQuote>& rows) {
    if (result.ok)
        m_arrived.insert(m_arrived.end(), rows.begin(), rows.end());
}

void CWarningWatcher::Tick() {
    if (!m_feed.IsOpen())
        Subscribe();  // nothing to watch, or no server had it
    m_secondsToRound = std::max<int>(0, m_secondsToRound - c_tickSeconds);
    if (!common::ITradeCalendar::instance()->isTradingNow())
        m_indicators.clear();
    else if (m_secondsToRound == 0 && !m_round)
        StartRound();
}

void CWarningWatcher::StartRound() {
    m_secondsToRound = c_roundSeconds;
    std::set<IndicatorKey> wanted;
    for (const AlterItem& item : m_items) {
        for (const CString& stored : item.conditions) {
            const auto condition = WarningCondition::Parse(stored);
            if (item.status == 1 && condition && condition->field == FIELD_INDICATOR)
                wanted.insert({warnings::CodeOf(item), condition->formula, condition->line});
        }
    }
    if (wanted.empty())
        return;
    m_round = std::make_shared<CIndicatorRound>(wanted);
    CThreadPool::instance()->addTask([round = m_round, wake = m_wake] {
        round->Calculate();
        wake();
    });
}

// Row by row: a price that touches a limit and goes back counts, too.
bool CWarningWatcher::Judge() {
    bool hasAlerted = false;
    for (const common::TableQuote& row : std::exchange(m_arrived, {})) {
        if (row.latest <= 0)
            continue;
        m_quotes[row.code] = row;
        hasAlerted |= AlertWhatHolds(row.code);
    }
    if (m_round && m_round->IsCalculated()) {
        m_indicators = std::exchange(m_round, nullptr)->Finish();
        for (const auto& [key, value] : IndicatorValues(m_indicators))
            hasAlerted |= AlertWhatHolds(key.code);
    }
    if (hasAlerted)
        Subscribe();
    return hasAlerted;
}

bool CWarningWatcher::Holds(const AlterItem& item) const {
    const common::CodeID code = warnings::CodeOf(item);
    const auto holds = [&](const CString& stored) {
        const auto condition = WarningCondition::Parse(stored);
        if (!condition)
            return false;
        if (condition->field == FIELD_INDICATOR) {
            const auto value = m_indicators.find({code, condition->formula, condition->line});
            return value != m_indicators.end() && condition->HoldsFor(value->second);
        }
        const auto quote = m_quotes.find(code);
        if (quote == m_quotes.end())
            return false;
        const auto figure = condition->FigureOf(quote->second, tools::SecuritiesOf({code}).front());
        return figure && condition->HoldsFor(*figure);
    };
    return !item.conditions.IsEmpty() && std::all_of(item.conditions.begin(), item.conditions.end(), holds);
}

bool CWarningWatcher::AlertWhatHolds(const common::CodeID& code) {
    warnings::Items due;
    for (AlterItem& item : m_items) {
        if (item.status == 1 && warnings::CodeOf(item) == code && Holds(item)) {
            item.status = 0;
            due.push_back(item);
        }
    }
    if (due.empty())
        return false;
    warnings::Store(m_items);
    for (const AlterItem& item : due)
        Alert(item);
    return true;
}

void CWarningWatcher::Alert(const AlterItem& item) const {
    const common::CodeProperty security = tools::SecuritiesOf({warnings::CodeOf(item)}).front();
    const CString conditions = warnings::DescribeConditions(item);
    CString price = "--";
    if (const auto quote = m_quotes.find(security.code); quote != m_quotes.end())
        price.Format("%.*f", security.decimals, LatestPriceOf(quote->second));
    warnings::AddAlert(
        {TimeHelper::getFormatServerDateTime(), item.name, security.code.toFullString(), conditions, price});

    PlaySoundAsync(item.sound, item.soundPath);
    if (item.tip != 1)
        return;
    common::MessageItem message;
    message.type = c_messageWithCodeButton;
    message.columnName = QuoteText(10383).Str();
    message.content = (FillIn(QuoteText(10378), item.name) + "\r\n" +
                       FillIn(QuoteText(10379), security.code.code + " " + security.name) + "\r\n" +
                       FillIn(QuoteText(10380), conditions))
                          .Str();
    message.stockExchangeCode = security.code.toString();
    message.noSound = 1;
    CUtilaneObj::Get().PushSystemMessage(&message);
}
