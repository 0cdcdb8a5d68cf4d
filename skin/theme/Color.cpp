#include "skin/theme/Color.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Pixels.h"

// Every step cuts its fraction off: skins were tuned against exactly these figures.
namespace skin {
namespace {

std::mutex g_lock;
std::optional<Hsb> g_shift;

struct HLSValue {
    double hue, lightness, saturation;
};

HLSValue RGBToHLS(COLORREF color) {
    const int r = GetRValue(color), g = GetGValue(color), b = GetBValue(color);
    const int most = std::max({r, g, b}), least = std::min({r, g, b});
    const double lightness = (most + least) * 0.5 / 255;
    if (most == least)
        return {0, lightness, 0};
    const double high = most / 255.0, low = least / 255.0, span = high - low;
    const double sector = most == r   ? (g / 255.0 - b / 255.0) / span
                          : most == g ? (b / 255.0 - r / 255.0) / span + 2
                                      : (r / 255.0 - g / 255.0) / span + 4;
    const double hue = sector / 6;
    return {hue < 0 ? hue + 1 : hue, lightness, span / (lightness < 0.5 ? high + low : 2 - high - low)};
}

int HueToChannel(double low, double high, double sector) {
    sector += sector > 6 ? -6 : sector < 0 ? 6 : 0;
    const double value = sector < 1   ? low + (high - low) * sector
                         : sector < 3 ? high
                         : sector < 4 ? low + (high - low) * (4 - sector)
                                      : low;
    return static_cast<int>(value * 255);
}

int Index(double share) {
    return std::clamp(static_cast<int>(share * 255), 0, 255);
}

COLORREF HLSToRGB(const HLSValue& value) {
    const auto [hue, lightness, saturation] = value;
    if (saturation < 0x1p-23)
        return RGB(Index(lightness), Index(lightness), Index(lightness));
    const double high =
        lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
    const double low = 2 * lightness - high;
    return RGB(HueToChannel(low, high, hue * 6 + 2), HueToChannel(low, high, hue * 6),
               HueToChannel(low, high, hue * 6 - 2));
}

int Change(int stored) {
    return std::clamp(stored, 0, 200) - 100;
}

}  // namespace

Hsb Hsb::FromDegrees(int hue, int saturation, int brightness) {
    return {static_cast<int>((hue + 180.0) * 200 / 360), saturation + 100, brightness + 100};
}

COLORREF Hsb::Apply(COLORREF color) const {
    const HLSValue from = RGBToHLS(color);
    int turned = Index(from.hue) + Change(hue) * 180 / 100 * 255 / 360;
    turned += turned < 0 ? 255 : turned > 255 ? -255 : 0;
    const int filled = std::min(Index(from.saturation) * (Change(saturation) * 255 / 100 + 255) / 255, 255);
    const COLORREF shifted = HLSToRGB({turned / 255.0, from.lightness, filled / 255.0});
    const int lift = Change(brightness);
    const auto lit = [&](int channel) { return channel + (lift > 0 ? 255 - channel : channel) * lift / 200; };
    return RGB(lit(GetRValue(shifted)), lit(GetGValue(shifted)), lit(GetBValue(shifted)));
}

void SetHsb(std::optional<Hsb> shift) {
    const std::lock_guard guard(g_lock);
    g_shift = shift;
}

std::optional<Hsb> CurrentHsb() {
    const std::lock_guard guard(g_lock);
    return g_shift;
}

COLORREF AdjustColorHSB(COLORREF color, COLORREF exempt) {
    const std::optional<Hsb> shift = CurrentHsb();
    return shift && color != exempt ? shift->Apply(color) : color;
}

bool AdjustBitmapHSB(HBITMAP bitmap, COLORREF exempt) {
    BITMAP size{};
    if (!GetObject(bitmap, sizeof(size), &size))
        return false;
    const std::optional<Hsb> shift = CurrentHsb();
    if (!shift)
        return true;
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), size.bmWidth, size.bmHeight, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    std::vector<uint32_t> pixels(static_cast<size_t>(size.bmWidth) * size.bmHeight);
    const HDC dc = CreateCompatibleDC(nullptr);
    GetDIBits(dc, bitmap, 0, size.bmHeight, pixels.data(), &info, DIB_RGB_COLORS);
    for (uint32_t& pixel : pixels) {
        if (const COLORREF color = gdi::ColorFromPixel(pixel); color != exempt)
            pixel = (pixel & 0xFF000000) | (gdi::PixelFromColor(shift->Apply(color)) & 0xFFFFFF);
    }
    SetDIBits(dc, bitmap, 0, size.bmHeight, pixels.data(), &info, DIB_RGB_COLORS);
    DeleteDC(dc);
    return true;
}

}  // namespace skin
