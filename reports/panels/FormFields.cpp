#include "reports/panels/FormFields.h"

#include <optional>

#include "helpers/text/ValueFormat.h"
#include "reports/table/CellText.h"

namespace {

enum class Unit { plain, price, lots, wholeLots, count };

struct Figure {
    template <class Number>
    Figure(Number number, Unit of) : value(static_cast<double>(number)), unit(of) {}

    double value;
    Unit unit;
};

std::optional<Figure> LevelFigure(int field, const common::TableQuote& quote) {
    const int level = field % 100 - 1;
    if (level < 0 || level >= 5)
        return {};
    switch (field - level) {
        case FIELD_BID_PRICE:
            return Figure(quote.buyPrice[level], Unit::price);
        case FIELD_BID_VOLUME:
            return Figure(quote.buyVolume[level], Unit::wholeLots);
        case FIELD_ASK_PRICE:
            return Figure(quote.sellPrice[level], Unit::price);
        case FIELD_ASK_VOLUME:
            return Figure(quote.sellVolume[level], Unit::wholeLots);
    }
    return {};
}

std::optional<Figure> FigureOf(int field, const common::TableQuote& quote) {
    const struct {
        int field;
        Figure figure;
    } figures[] = {
        {FIELD_OPEN, {quote.open, Unit::price}},
        {FIELD_OPEN_TOO, {quote.open, Unit::price}},
        {FIELD_HIGH, {quote.high, Unit::price}},
        {FIELD_HIGH_TOO, {quote.high, Unit::price}},
        {FIELD_LOW, {quote.low, Unit::price}},
        {FIELD_LOW_TOO, {quote.low, Unit::price}},
        {FIELD_LATEST, {quote.latest, Unit::price}},
        {FIELD_LATEST_TOO, {quote.latest, Unit::price}},
        {FIELD_TURNOVER, {quote.turnoverRate, Unit::plain}},
        {FIELD_AVERAGE_PRICE, {quote.averagePrice, Unit::price}},
        {FIELD_VOLUME, {quote.volume, Unit::lots}},
        {FIELD_VOLUME_RATIO, {quote.volumeRatio, Unit::plain}},
        {FIELD_ORDER_DIFFERENCE, {quote.orderDiff, Unit::count}},  // comes in lots
        {FIELD_INNER_VOLUME, {quote.innerVolume, Unit::lots}},
        {FIELD_LIMIT_DOWN, {quote.limitDownPrice, Unit::price}},
        {FIELD_ORDER_RATIO, {quote.orderRatio, Unit::plain}},
        {FIELD_OUTER_VOLUME, {quote.outerVolume, Unit::lots}},
        {FIELD_LIMIT_UP, {quote.limitUpPrice, Unit::price}},
        {FIELD_AMOUNT, {quote.amount, Unit::plain}},
        {FIELD_CHANGE_RATE, {quote.changeRate, Unit::plain}},
        {FIELD_CHANGE, {quote.change, Unit::price}},
        {FIELD_PRE_CLOSE, {quote.preClose, Unit::price}},
        {FIELD_AMPLITUDE, {quote.amplitude, Unit::plain}},
        {FIELD_ALL_BIDS, {quote.totalBuyVolume, Unit::wholeLots}},
        {FIELD_ALL_ASKS, {quote.totalSellVolume, Unit::wholeLots}},
        {FIELD_UP_COUNT, {quote.upCount, Unit::count}},
        {FIELD_DOWN_COUNT, {quote.downCount, Unit::count}},
        {FIELD_FLAT_COUNT, {quote.flatCount, Unit::count}},
    };
    for (const auto& known : figures) {
        if (known.field == field)
            return known.figure;
    }
    return LevelFigure(field, quote);
}

FieldValue Format(std::optional<Figure> figure, FieldFormat format, const common::CodeProperty& scales) {
    if (!figure)
        return {};
    const Unit unit = figure->unit;
    const double divisor = unit == Unit::price                             ? scales.priceUnit
                           : unit == Unit::lots || unit == Unit::wholeLots ? scales.lotSize
                                                                           : 1;
    if (unit == Unit::wholeLots || unit == Unit::count)
        format.decimals = 0;
    if (format.field == FIELD_TURNOVER || format.field == FIELD_ORDER_RATIO)
        format.flags = VF_PERCENT;
    return {NumberText(figure->value, divisor, format.decimals < 0 ? scales.decimals : format.decimals, format.flags),
            figure->value};
}

// Servers do not tell that of funds and bonds.
bool HasTurnover(const common::CodeID& code) {
    return code.type != common::TYPE_FUND && code.type != common::TYPE_BOND;
}

// How the servers say that a security has no limit.
bool IsNoLimit(int field, double price) {
    return (field == FIELD_LIMIT_UP && price >= 999999990) || (field == FIELD_LIMIT_DOWN && price <= 0.01);
}

}  // namespace

FieldValue StockFieldValue(FieldFormat format, const common::TableQuote& quote,
                           const common::AfterHoursQuote* afterHours, const common::CodeProperty& security) {
    std::optional<Figure> figure = FigureOf(format.field, quote);
    if (format.field == FIELD_AFTER_HOURS_VOLUME || format.field == FIELD_AFTER_HOURS_AMOUNT) {
        if (!afterHours)
            return {"-"};
        figure = format.field == FIELD_AFTER_HOURS_VOLUME ? Figure(afterHours->volume, Unit::lots)
                                                          : Figure(afterHours->amount, Unit::plain);
        format.flags = VF_ZERO_DECIMALS | VF_AUTO_UNIT;
    }
    if (format.field == FIELD_CHANGE_RATE)
        format.flags |= VF_PERCENT;
    if (figure && IsNoLimit(format.field, figure->value / security.priceUnit))
        figure->value = 0;
    if (format.field == FIELD_TURNOVER && !HasTurnover(security.code))
        return {"-"};
    return Format(figure, format, security);
}

FieldValue ReversalFieldValue(FieldFormat format, const common::TableQuote& quote) {
    std::optional<Figure> figure = FigureOf(format.field, quote);
    switch (format.field) {
        case FIELD_FLOAT_VALUE:
            figure = Figure(quote.floatMarketValue, Unit::plain);
            break;
        case FIELD_TOTAL_VALUE:
            figure = Figure(quote.totalMarketValue, Unit::plain);
            break;
        case FIELD_REVERSAL_CLOSE:
            figure = Figure(quote.preClose, Unit::price);
            break;
        case FIELD_CHANGE_RATE:
            format.flags = VF_ZERO_DECIMALS | VF_PERCENT;
            break;
        case FIELD_CHANGE:
            format.flags = VF_ZERO_DECIMALS;
            break;
        case FIELD_AMPLITUDE:
            format.flags = VF_PERCENT;
            break;
    }
    return Format(figure, format, {.priceUnit = 1, .decimals = 2});
}
