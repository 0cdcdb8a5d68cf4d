#pragma once

#include <optional>

#include "platform/Types.h"

namespace skin {

constexpr COLORREF c_keyColor = RGB(255, 0, 255);  // see-through in bitmaps, and never recoloured

// A shift of hue, saturation and brightness; each from 0 to 200, and 100 changes nothing.
struct Hsb {
    int hue = 100, saturation = 100, brightness = 100;

    static Hsb FromDegrees(int hue, int saturation, int brightness);
    COLORREF Apply(COLORREF color) const;
    bool operator==(const Hsb&) const = default;
};

// The shift in force for the whole process; none until one is set.
void SetHsb(std::optional<Hsb> shift);
std::optional<Hsb> CurrentHsb();

COLORREF AdjustColorHSB(COLORREF color, COLORREF exempt = c_keyColor);
bool AdjustBitmapHSB(HBITMAP bitmap, COLORREF exempt);

}  // namespace skin
