/*
 * Keeps one warning condition as a field, a comparison and a limit, plus formula and line for an
 * indicator, and tests figures against it. The table c_fields supplies unit, decimals and the way
 * to get the figure from a quote. FigureOf fetches that figure and HoldsFor judges it; Contradicts
 * tries sample figures on HoldsFor, and Replaces builds on Contradicts. Stored and Parse mirror
 * each other and must change together. The limit stays text, so it is shown and saved as it was
 * entered.
 */
#include "tools/warnings/WarningCondition.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "helpers/text/StringTableRef.h"
#include "platform/text/Gbk.h"
#include "tools/core/Services.h"

namespace {

constexpr double c_priceUnit = 1000;

using Quote = common::TableQuote;
using Security = common::CodeProperty;

// What can be warned of. A new field needs its row here, and its name in the string table under that number.
struct Field {
    // Also the first part of the stored text, so changing a number cuts off the conditions already
    // saved with it.
    int number;
    const char* unit;
    int decimals;  // on the screen
    // A row sets one of the two functions, or neither if quotes cannot supply the figure; FigureOf
    // then returns nothing.
    double (*figure)(const Quote&) = nullptr;
    double (*figureOfSecurity)(const Quote&, const Security&) = nullptr;
};

// HoldsFor rejects NAN for every comparison. Left at zero, an unknown ratio would meet a condition
// such as at most 10.
double UnlessZero(double ratio) {
    return ratio == 0 ? NAN : ratio;  // not known
}

constexpr Field c_fields[] = {
    {FIELD_LATEST, "元", 3, LatestPriceOf},
    {10399, "%", 2, [](const Quote& quote) { return quote.changeRate; }},
    {10400, "手", 2, nullptr,
     [](const Quote& quote, const Security& security) {
         // A volume of 12300 with lots of 100 gives 123. Without a lot size the divisor is 1,
         // which avoids dividing by zero.
         return static_cast<double>(quote.volume / (security.lotSize > 0 ? security.lotSize : 1));
     }},
    {10401, "元", 2, [](const Quote& quote) { return quote.amount; }},
    {10402, "", 2, [](const Quote& quote) { return UnlessZero(quote.volumeRatio); }},
    {10403, "%", 2, [](const Quote& quote) { return quote.amplitude; }},
    {10404, "%", 2, [](const Quote& quote) { return UnlessZero(quote.turnoverRate); }},
    {10405, "", 2, [](const Quote& quote) { return UnlessZero(quote.peRatio); }},
    {FIELD_INDICATOR, "", 3},  // calculated elsewhere
};

const Field* FindField(int number) {
    const Field* field = std::ranges::find(c_fields, number, &Field::number);
    return field == std::end(c_fields) ? nullptr : field;
}

// Relies on the order of the ids: whatever lies between ABOVE and BELOW passes too, and HoldsFor
// treats it as equality.
bool IsOperator(int id) {
    return id == AT_LEAST || id == AT_MOST || (id >= ABOVE && id <= BELOW);
}

}  // namespace

// Rows of the extended market are not multiplied.
double LatestPriceOf(const common::TableQuote& quote) {
    // Elsewhere the price comes in thousandths: 12340 means 12.34.
    return quote.code.market == common::MARKET_EX ? quote.latest : quote.latest / c_priceUnit;
}

std::optional<double> ParseFigure(const CString& text) {
    const char* end = text.GetString() + text.GetLength();
    double figure = 0;
    // The whole text must be a number, so "5x", " 5", "+5" and an empty text fail. The conversion
    // accepts "inf" and "nan", hence the further test.
    const auto [stop, error] = std::from_chars(text.GetString(), end, figure);
    if (error != std::errc() || stop != end || !std::isfinite(figure))
        return {};
    return figure;
}

std::optional<WarningCondition> WarningCondition::Parse(const CString& stored) {
    std::vector<std::string> parts = text::Split(stored.Str(), ",");
    const int field = std::atoi(parts.front().c_str());
    const bool isWhole =
        field == FIELD_INDICATOR ? parts.size() == 5 || parts.size() == 6 : parts.size() == 3 && FindField(field);
    // The count is tested first, because only then are the second and third parts sure to exist.
    if (!isWhole || !IsOperator(std::atoi(parts[1].c_str())) || !ParseFigure(parts[2]))
        return {};
    // Fills the missing parts with empty texts: formula, line and statement for ordinary fields,
    // just the statement for an indicator stored with five parts.
    parts.resize(6);
    return WarningCondition{field, std::atoi(parts[1].c_str()), parts[2], parts[3], parts[4], parts[5]};
}

CString WarningCondition::Stored() const {
    CString stored;
    stored.Format("%d,%d,%s", field, comparison, value);
    // The statement is added only if known, which gives the forms with five and six parts.
    if (field == FIELD_INDICATOR)
        stored += "," + formula + "," + line + (statement.IsEmpty() ? "" : "," + statement);
    return stored;
}

CString WarningCondition::FieldName() const {
    return field == FIELD_INDICATOR ? formula + "." + line : QuoteText(field);
}

CString WarningCondition::Describe() const {
    const CString unit = UnitOf(field);
    // Only percent is written out; other units are left to the reader.
    return FieldName() + " " + QuoteText(comparison) + " " + value + (unit == "%" ? "%" : "");
}

std::vector<int> WarningCondition::Fields() {
    std::vector<int> numbers;
    for (const Field& field : c_fields)
        numbers.push_back(field.number);
    return numbers;
}

const char* WarningCondition::UnitOf(int field) {
    const Field* known = FindField(field);
    return known ? known->unit : "";
}

bool WarningCondition::HasSameSubject(const WarningCondition& other) const {
    // The statement identifies a line better than its displayed name, but both sides must have
    // one. Otherwise the names decide; for ordinary fields they are both empty and so equal.
    const bool knowsStatements = !statement.IsEmpty() && !other.statement.IsEmpty();
    return field == other.field && formula == other.formula &&
           (knowsStatements ? statement == other.statement : line == other.line);
}

// If any figure meets both, one of the limits does, or the next one that the screen can show.
bool WarningCondition::Contradicts(const WarningCondition& other) const {
    const std::optional<double> limits[] = {ParseFigure(value), ParseFigure(other.value)};
    const Field* known = FindField(field);
    if (!HasSameSubject(other) || !limits[0] || !limits[1] || !known)
        return false;
    // The smallest difference that the screen shows: 0.01 for two decimals. Above 5 and below 5.02
    // go together, as 5.01 meets both; above 5 and below 5.01 contradict each other, since no
    // shown figure lies between.
    const double step = std::pow(10, -known->decimals);
    return std::ranges::none_of(limits, [&](const std::optional<double>& limit) {
        return std::ranges::any_of(std::array{*limit - step, *limit, *limit + step},
                                   [&](double figure) { return HoldsFor(figure) && other.HoldsFor(figure); });
    });
}

// At least 5 replaces at least 3, having the same comparison. At most 8 leaves at least 5 in
// place, because the two describe a range.
bool WarningCondition::Replaces(const WarningCondition& older) const {
    return HasSameSubject(older) && (comparison == older.comparison || Contradicts(older));
}

// Where this is false, FigureOf ignores the security it is given.
bool WarningCondition::NeedsSecurity() const {
    const Field* known = FindField(field);
    return known && known->figureOfSecurity;
}

std::optional<double> WarningCondition::FigureOf(const common::TableQuote& quote,
                                                 const common::CodeProperty& security) const {
    const Field* known = FindField(field);
    if (known && known->figureOfSecurity)
        return known->figureOfSecurity(quote, security);
    return known && known->figure ? std::optional(known->figure(quote)) : std::nullopt;
}

// The figure counts as the screen shows it: a change of 4.998 reads 5.00 and is at least 5.
bool WarningCondition::HoldsFor(double figure) const {
    const std::optional<double> limit = ParseFigure(value);
    const Field* known = FindField(field);
    if (!limit || !known || !std::isfinite(figure))
        return false;
    const double steps = std::pow(10, known->decimals);
    // The limit itself is not rounded. Dividing the whole number gives the same double as parsing
    // the shown text, so the exact comparisons below work: 5.01 equals a limit of "5.01".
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
    // Every other comparison means equality with the shown figure.
    return shown == *limit;
}
