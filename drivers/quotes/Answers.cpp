#include "drivers/quotes/Answers.h"

#include <chrono>
#include <cstdio>
#include <stdexcept>

#include "marketdata/ICodePropertyMng.h"
#include "marketdata/PlainPrices.h"
#include "outside/sharedon/ChinaTime.h"
#include "platform/text/Convert.h"
#include "platform/text/Format.h"

constexpr std::chrono::seconds c_patience(15);

void Answers::wait() {
    std::unique_lock lock(m_mutex);
    if (!m_arrived.wait_for(lock, c_patience, [this] { return m_delivered; }))
        throw std::runtime_error("no answer");
    if (!m_result.ok)
        throw std::runtime_error(text::GbkToUtf8(m_result.message));
}

std::string Answers::price(double value) const {
    return text::FormatText("%.*f", {m_decimals, value / m_unit});
}

template <class Records, class Line>
void Answers::print(const common::Result& result, const Records& records, Line line) {
    std::lock_guard lock(m_mutex);
    for (const auto& record : records)
        std::printf("%s\n", text::GbkToUtf8(line(record)).c_str());
    std::fflush(stdout);
    m_result = result;
    m_delivered = true;
    m_arrived.notify_all();
}

// To the minute; days alone without a time.
static std::string shown(uint64_t time) {
    return std::to_string(time % china::DATE_UNIT == 0 ? time / china::DATE_UNIT : time / 100000);
}

void Answers::onHistoryKline(int, const common::Result& result, std::vector<common::KlineBar>& bars, IndicatorMap&) {
    print(result, bars, [this](const common::KlineBar& bar) {
        return text::FormatText("%s\t%s\t%s\t%s\t%s\t%llu\t%.0f",
                                {shown(bar.time), price(bar.open), price(bar.high), price(bar.low), price(bar.close),
                                 bar.volume, bar.amount});
    });
}

void Answers::onHistoryTimeShare(int, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                                 IndicatorMap&) {
    print(result, points, [this](const common::TimeSharePoint& point) {
        return text::FormatText("%s\t%s\t%s\t%llu\t%.0f", {shown(point.time), price(point.price), price(point.avgPrice),
                                                           point.volume, point.amount});
    });
}

void Answers::onHistoryDealTick(int, const common::Result& result, std::vector<common::DealTick>& ticks) {
    print(result, ticks, [this](const common::DealTick& tick) {
        constexpr const char* directions[] = {"buy", "sell", "-"};
        const bool known = tick.direction >= 0 && tick.direction < 2;
        return text::FormatText("%llu\t%s\t%.0f\t%s",
                                {tick.time, price(tick.price), tick.volume, directions[known ? tick.direction : 2]});
    });
}

void Answers::onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) {
    print(result, rows, [](common::TableQuote row) {
        if (HasPlainPrices(row, {row.code}))
            MultiplyPrices(row);
        const auto known = PropertyOf(row.code);
        const common::CodeProperty security = known ? *known : common::CodeProperty();
        return text::FormatText("%s\t%s\t%.*f\t%.2f%%\t%llu\t%.0f\t%s",
                                {row.code.toString(), security.name, security.decimals, row.latest / security.priceUnit,
                                 row.changeRate, row.volume, row.amount, row.leadingName});
    });
}
