/*
 * Reads text as a number only if all of it is one, and compares two texts on that basis, leaving
 * it to the caller what to do with other text.
 */
#pragma once

#include <charconv>
#include <cmath>
#include <optional>

#include "platform/text/Gbk.h"
#include "platform/text/Typed.h"

// A text that is a number from end to end, with the blank, signs and units that quotes are written with.
inline std::optional<double> WholeNumber(std::string_view text) {
    text = text::Trim(text);
    if (text.starts_with('+'))
        text.remove_prefix(1);
    double unit = 1;
    // Each unit is taken off at most once, in this order, and the sizes multiply: "1.5万亿" loses 亿,
    // then 万, and gives 1.5e12. A percentage keeps its figure, so "12%" is 12.
    for (const auto& [name, size] : {std::pair<std::string_view, double>("%", 1), {"亿", 1e8}, {"万", 1e4}}) {
        if (!text.ends_with(name))
            continue;
        text.remove_suffix(name.size());
        unit *= size;
    }
    const std::string plain = text::WithoutThousands(text);
    const char* const last = plain.data() + plain.size();
    double value = 0;
    // The fixed format stops at an exponent, so "1e5" is refused, as is empty text. from_chars
    // also reads "inf" and "nan", hence the finite check.
    const auto [end, error] = std::from_chars(plain.data(), last, value, std::chars_format::fixed);
    if (error != std::errc() || end != last || !std::isfinite(value))
        return std::nullopt;
    return value * unit;
}

inline std::optional<int> CompareAsNumbers(std::string_view a, std::string_view b) {
    const std::optional<double> first = WholeNumber(a), second = WholeNumber(b);
    if (!first || !second)
        return std::nullopt;
    return (*first > *second) - (*first < *second);
}
