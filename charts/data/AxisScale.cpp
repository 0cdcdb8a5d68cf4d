#include "charts/data/AxisScale.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double c_farthest = 100000;  // pixels that every drawing call can take

int64_t PowerOfTenBelow(int64_t value) {
    int64_t power = 1;
    while (power <= value / 10)
        power *= 10;
    return power;
}

int CeilDivide(int value, int divisor) {
    return value / divisor + (value % divisor != 0);
}

// Makes round steps for a range of `range` units in a height that may be too low or too high for them.
void FitSteps(int height, int64_t range, AxisTicks& ticks) {
    const int64_t unit = PowerOfTenBelow(range);
    ticks.count = static_cast<int>(range / unit);
    ticks.step = unit;
    if (height < 30 * ticks.count + 30) {
        const int each = height > 30 ? std::max(CeilDivide(30 * ticks.count, height - 30), 1) : ticks.count;
        ticks.count /= each;
        ticks.step = each * unit;
    } else if (height > 60 * ticks.count + 60) {
        const int parts = CeilDivide(height - 60, 60 * ticks.count);
        ticks.count *= parts;
        if (parts > 1) {
            const int64_t part = unit / parts;
            const int64_t digit = PowerOfTenBelow(part);
            ticks.step = part / digit * digit;
            if (ticks.step)
                ticks.count = static_cast<int>(range / ticks.step);
        }
    }
}

}  // namespace

int ValueScale::PixelOf(double value) const {
    double low = min, high = max;
    if (IsLogarithmic()) {
        if (value <= 0)
            return static_cast<int>(-c_farthest);
        low = std::log(min), high = std::log(max), value = std::log(value);
    }
    const double pixel = high != low ? (value - low) * height / (high - low) : (value - low) * height + 0.5;
    return static_cast<int>(std::clamp(pixel, -c_farthest, c_farthest));
}

double ValueScale::ValueAt(int pixel) const {
    return height > 0 ? ValueAtPart(static_cast<double>(pixel) / height) : min;
}

double ValueScale::ValueAtPart(double part) const {
    return IsLogarithmic() ? min * std::pow(max / min, part) : min + (max - min) * part;
}

AxisTicks CalcAxisScale(int height, double& max, double& min) {
    AxisTicks ticks;
    ticks.count = std::min(height / 60, 12);
    if (ticks.count <= 0)
        ticks.count = 2;
    double half = (max - min) * 0.5;
    if (static_cast<int64_t>(half * 1000) == 0)
        half = ticks.count * 0.01 * max;
    max += half / ticks.count;
    min -= half / ticks.count;
    const int64_t range = static_cast<int64_t>(max - min);
    if (range > 0) {
        FitSteps(height, range, ticks);
        if (ticks.step) {
            const int64_t magnitude = PowerOfTenBelow(ticks.step);
            const double rest = max - std::floor(max / magnitude) * magnitude;
            if (range % ticks.step - static_cast<int64_t>(rest) >= 0.2 * ticks.step)
                ++ticks.count;
        }
        ticks.count = std::max(ticks.count + 1, 2);
    }
    ticks.unitPerPixel = height > 0 ? static_cast<float>((max - min) / height) : 0;
    return ticks;
}
