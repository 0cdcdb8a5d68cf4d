#pragma once

#include <charconv>
#include <cmath>
#include <optional>

#include "platform/text/Gbk.h"

// A text that is a number from end to end, with the blank, "+" and "%" that quotes are written with.
inline std::optional<double> WholeNumber(std::string_view text) {
    text = text::Trim(text);
    if (text.starts_with('+'))
        text.remove_prefix(1);
    if (text.ends_with('%'))
        text.remove_suffix(1);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value))
        return std::nullopt;
    return value;
}

inline std::optional<int> CompareAsNumbers(std::string_view a, std::string_view b) {
    const std::optional<double> first = WholeNumber(a), second = WholeNumber(b);
    if (!first || !second)
        return std::nullopt;
    return (*first > *second) - (*first < *second);
}
