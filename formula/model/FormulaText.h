#pragma once

#include <cmath>
#include <vector>

#include "formula/Calcora.h"

class CIndexFormula;

// Small numbers count as no in conditions.
inline bool IsZero(double x) {
    return std::abs(x) <= 0.00001;
}

// Two figures that are reckoned in different ways differ in their last digits where they are equal: operators and
// functions compare by these. Among small ones, as what a large company turns over in a minute, a smaller difference
// counts; `figure` is either of the two. Handed to a loop over many bars, an object is quicker than a function.
inline constexpr double c_alwaysCounts = 0.000001, c_neverCounts = 0.000000001, c_share = 0.000001;
inline bool Counts(double difference, double figure) {
    return difference > c_alwaysCounts || (difference > c_neverCounts && difference > std::abs(figure) * c_share);
}
inline bool IsNoise(double difference, double figure) {
    return difference < c_neverCounts || (difference < c_alwaysCounts && difference < std::abs(figure) * c_share);
}
inline constexpr auto IsGreater = [](double a, double b) { return Counts(a - b, b); };
inline bool IsAtMost(double a, double b) {
    return IsNoise(a - b, b);
}

// The pieces between characters of `delimiters`, without the empty ones.
std::vector<CString> SplitString(const CString& text, const CString& delimiters);

// Names of the formula language as the editor sees them; both bytes of a double-byte character belong to one.
constexpr bool IsIdentStartChar(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}
constexpr bool IsIdentChar(char c) {
    return IsIdentStartChar(c) || (c >= '0' && c <= '9');
}

inline constexpr int c_longestName = 40;  // bytes of a formula's name
// The number of the text that tells what is wrong with a name; 0 for a good one.
int FaultInName(const CString& name);

// Listeners and special line names are kept under this: MACD-1.
CString FormatIndexKey(const CString& name, int indexType);

// 12.500 becomes 12.5 and 3.000 becomes 3.
CString TrimNumberText(CString text);

DWORD StyleToPropertyFlags(WORD style);
ExpPropery PropertyOf(const CIndexFormula& formula);
