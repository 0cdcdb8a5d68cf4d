#include "tools/warnings/WarningCondition.h"

#include <charconv>
#include <cmath>

#include "helpers/text/StringTableRef.h"
#include "platform/text/Gbk.h"
#include "tools/core/Services.h"

namespace {

constexpr double c_priceUnit = 1000;

bool IsOperator(int id) {
    return id == AT_LEAST || id == AT_MOST || (id >= ABOVE && id <= BELOW);
}

}  // namespace

// Rows of the extended market are not multiplied.
double LatestPriceOf(const common::TableQuote& quote) {
    return quote.code.market == common::MARKET_EX ? quote.latest : quote.latest / c_priceUnit;
}

std::optional<double> ParseFigure(const CString& text) {
    const char* end = text.GetString() + text.GetLength();
    double figure = 0;
    const auto [stop, error] = std::from_chars(text.GetString(), end, figure);
    if (error != std::errc() || stop != end || !std::isfinite(figure))
        return {};
    return figure;
}

std::optional<WarningCondition> WarningCondition::Parse(const CString& stored) {
    std::vector<std::string> parts = text::Split(stored.Str(), ",");
    const int field = std::atoi(parts.front().c_str());
    const bool isWhole = field == FIELD_INDICATOR
                             ? parts.size() == 5 || parts.size() == 6
                             : parts.size() == 3 && field >= FIELD_LATEST && field <= FIELD_PE_RATIO;
    if (!isWhole || !IsOperator(std::atoi(parts[1].c_str())) || !ParseFigure(parts[2]))
        return {};
    parts.resize(6);
    return WarningCondition{field, std::atoi(parts[1].c_str()), parts[2], parts[3], parts[4], parts[5]};
}

CString WarningCondition::Stored() const {
    CString stored;
    stored.Format("%d,%d,%s", field, comparison, value);
    if (field == FIELD_INDICATOR)
        stored += "," + formula + "," + line + (statement.IsEmpty() ? "" : "," + statement);
    return stored;
}

CString WarningCondition::FieldName() const {
    return field == FIELD_INDICATOR ? formula + "." + line : QuoteText(field);
}

CString WarningCondition::Describe() const {
    const CString unit = UnitOf(field);
    return FieldName() + " " + QuoteText(comparison) + " " + value + (unit == "%" ? "%" : "");
}

const char* WarningCondition::UnitOf(int field) {
    if (field == FIELD_LATEST || field == FIELD_AMOUNT)
        return "元";
    if (field == FIELD_CHANGE_RATE || field == FIELD_AMPLITUDE || field == FIELD_TURNOVER)
        return "%";
    return field == FIELD_LOTS ? "手" : "";
}

std::optional<double> WarningCondition::FigureOf(const common::TableQuote& quote,
                                                 const common::CodeProperty& security) const {
    const auto unlessZero = [](double ratio) { return ratio == 0 ? std::optional<double>() : ratio; };  // not known
    switch (field) {
        case FIELD_LATEST:
            return LatestPriceOf(quote);
        case FIELD_CHANGE_RATE:
            return quote.changeRate;
        case FIELD_LOTS:
            return static_cast<double>(quote.volume / (security.lotSize > 0 ? security.lotSize : 1));
        case FIELD_AMOUNT:
            return quote.amount;
        case FIELD_VOLUME_RATIO:
            return unlessZero(quote.volumeRatio);
        case FIELD_AMPLITUDE:
            return quote.amplitude;
        case FIELD_TURNOVER:
            return quote.turnoverRate;
        case FIELD_PE_RATIO:
            return unlessZero(quote.peRatio);
    }
    return {};
}

// The figure counts as the screen shows it: a change of 4.998 reads 5.00 and is at least 5.
bool WarningCondition::HoldsFor(double figure) const {
    const std::optional<double> limit = ParseFigure(value);
    if (!limit || !std::isfinite(figure))
        return false;
    const double steps = field == FIELD_LATEST || field == FIELD_INDICATOR ? 1000 : 100;
    const double shown = std::round(figure * steps) / steps;
    switch (comparison) {
        case AT_LEAST:
            return shown >= *limit;
        case AT_MOST:
            return shown <= *limit;
        case ABOVE:
            return shown > *limit;
        case BELOW:
            return shown < *limit;
    }
    return shown == *limit;
}
