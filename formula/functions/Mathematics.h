/*
 * Calculates one number from the numbers of a single bar, in the shape that handlers::EachBar
 * accepts. That handler calls the function even where an argument is missing and drops the outcome
 * afterwards, so the functions must cope with such input.
 */
#pragma once

#include <algorithm>
#include <cmath>

#include "formula/model/FormulaText.h"
#include "formula/model/OperateNode.h"

// What the mathematical functions make of the numbers of one bar.
namespace math {

// Turns an undefined outcome into a missing value: Sqrt(-1) and Acos(2) leave the bar empty.
inline double NumberOrNothing(double x) {
    return std::isnan(x) ? NO_VALUE : x;
}

// What is a whole number but for its last digits, as 4.35*100, counts as it.
inline double Settled(double x) {
    const double whole = std::round(x);
    return std::abs(x - whole) < 0.000001 ? whole : x;
}

inline double Abs(double x) {
    return std::abs(x);
}
inline double Acos(double x) {
    return NumberOrNothing(std::acos(x));
}
inline double Asin(double x) {
    return NumberOrNothing(std::asin(x));
}
inline double Atan(double x) {
    return NumberOrNothing(std::atan(x));
}
inline double Ceiling(double x) {
    return std::ceil(Settled(x));
}
inline double Cos(double x) {
    return NumberOrNothing(std::cos(x));
}
inline double Exp(double x) {
    return NumberOrNothing(std::exp(x));
}
// Settling first matters: 4.35*100 lies just below 435 as a double and would otherwise give 434.
inline double Floor(double x) {
    return std::floor(Settled(x));
}
inline double IntPart(double x) {
    return std::trunc(Settled(x));
}
// Keeps the sign: -2.25 gives -0.25.
inline double FracPart(double x) {
    const double settled = Settled(x);
    return settled - std::trunc(settled);
}
// Halves go away from zero: 2.5 becomes 3 and -2.5 becomes -3.
inline double Round(double x) {
    return x < 0 ? Ceiling(x - 0.5) : Floor(x + 0.5);
}
inline double Sign(double x) {
    return IsZero(x) ? 0 : x > 0 ? 1 : -1;
}
inline double Sin(double x) {
    return NumberOrNothing(std::sin(x));
}
inline double Sqrt(double x) {
    return NumberOrNothing(std::sqrt(x));
}
inline double Tan(double x) {
    return NumberOrNothing(std::tan(x));
}
// Both are natural logarithms: formulas in use count on it, and on the short constant of LN.
inline double Log(double x) {
    return NumberOrNothing(std::log(x));
}
inline double Ln(double x) {
    return NumberOrNothing(std::log(x) / std::log(2.71828));
}

inline double Max(double a, double b) {
    return std::max(a, b);
}
inline double Min(double a, double b) {
    return std::min(a, b);
}
inline double Max6(double a, double b, double c, double d, double e, double f) {
    return std::max({a, b, c, d, e, f});
}
inline double Min6(double a, double b, double c, double d, double e, double f) {
    return std::min({a, b, c, d, e, f});
}
inline double Mod(double m, double n) {
    const double rest = Settled(std::fmod(m, n));
    // Settling can lift the rest to n itself: 5.9999999 and 3 leave 2.9999999, which settles to 3
    // and must count as 0.
    return IsAtMost(std::abs(n), std::abs(rest)) ? 0 : rest;
}
inline double Pow(double a, double b) {
    return std::pow(a, b);
}
// The bounds may come in either order and are included: 5 lies between 9 and 1.
inline double Between(double a, double b, double c) {
    return (IsAtMost(b, a) && IsAtMost(a, c)) || (IsAtMost(c, a) && IsAtMost(a, b));
}

inline double Not(double x) {
    return IsZero(x);
}
inline double Reverse(double x) {
    return -x;
}
// Here the bounds are excluded and b must be the lower one.
inline double Range(double a, double b, double c) {
    return IsGreater(a, b) && IsGreater(c, a);
}

double Rand(double n);  // 0 to n - 1

}  // namespace math
