#pragma once

#include <cstdint>

enum ScaleMode {
    SCALE_PLAIN = 0,
    SCALE_LOG10 = 4,
    SCALE_LOG = 5,
    SCALE_PERCENT = 6,  // of the base value: securities drawn over each other
    SCALE_GOLDEN = 7,
    SCALE_QUARTERS = 8,
};

// Where a value stands, in pixels above the lower edge.
struct ValueScale {
    double min = 0;
    double max = 0;
    int height = 0;
    int mode = SCALE_PLAIN;

    bool IsLogarithmic() const { return (mode == SCALE_LOG10 || mode == SCALE_LOG) && min > 0; }
    int PixelOf(double value) const;  // far outside: still a small number that can be drawn
    double ValueAt(int pixel) const;
    double ValueAtPart(double part) const;  // of the height
};

// The lines of a value axis.
struct AxisTicks {
    int count = 0;     // horizontal sections
    int64_t step = 0;  // between two lines, in the unit of the values
    float unitPerPixel = 0;
};

// Widens a range a little and divides it into round steps, a line every 30 to 60 pixels.
AxisTicks CalcAxisScale(int height, double& max, double& min);
