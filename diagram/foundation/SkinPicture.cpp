/*
 * Chooses pictures and shades that suit the ground they stand on. IsColorAsShipped is the one
 * switch behind both the ground picture and the ground colour, so for the same item they change
 * over together. Loaded pictures are shared between callers, while WithInk builds a new image and
 * leaves its source alone.
 */
#include "diagram/foundation/SkinPicture.h"

#include <algorithm>
#include <map>
#include <utility>

#include "diagram/foundation/SettingsColor.h"
#include "helpers/text/Paths.h"

std::shared_ptr<CxImage> GetSkinPicture(const CString& name) {
    // Never destroyed, so code that still draws during exit finds the map intact.
    static std::map<CString, std::shared_ptr<CxImage>>& known = *new std::map<CString, std::shared_ptr<CxImage>>;
    std::shared_ptr<CxImage>& picture = known[name];
    if (!picture) {
        // Stored before loading, so a failed load is not tried again on the next call.
        picture = std::make_shared<CxImage>();
        picture->Load(GetFolderByKind(1) + "\\" + name);
    }
    return picture;
}

bool IsColorAsShipped(int item) {
    static constexpr std::pair<int, COLORREF> c_shipped[] = {{3, RGB(18, 18, 18)},   {27, RGB(204, 204, 204)},
                                                             {30, RGB(32, 34, 38)},  {138, RGB(24, 26, 34)},
                                                             {149, RGB(28, 30, 34)}, {1010, RGB(28, 30, 34)}};
    const auto known = std::ranges::find(c_shipped, item, &std::pair<int, COLORREF>::first);
    // The listed colour doubles as the fallback, so missing settings count as unchanged; an item
    // outside the list gives false.
    return known != std::end(c_shipped) && SettingsColor(item, known->second) == known->second;
}

std::shared_ptr<CxImage> GetGroundPicture(const CString& name, int item) {
    return IsColorAsShipped(item) ? GetSkinPicture(name) : std::make_shared<CxImage>();
}

COLORREF GroundColor(int item, COLORREF shade) {
    return IsColorAsShipped(item) ? shade : SettingsColor(item, shade);
}

std::shared_ptr<CxImage> WithInk(const CxImage& icon, COLORREF ink) {
    constexpr int c_mostTint = 40;
    gdi::PixelsPtr pixels = gdi::MakePixels(icon.GetWidth(), icon.GetHeight());
    for (int y = 0; y < icon.GetHeight(); ++y) {
        for (int x = 0; x < icon.GetWidth(); ++x) {
            const COLORREF own = icon.GetPixelColor(x, y);
            // The spread of the channels tells grey from colour: (200, 190, 180) spreads 20 and
            // takes the ink, (200, 60, 60) spreads 140 and stays.
            const auto [least, most] = std::minmax({GetRValue(own), GetGValue(own), GetBValue(own)});
            const COLORREF color = most - least > c_mostTint ? own : ink;
            const uint32_t alpha = icon.AlphaGet(x, y);
            // Channels are premultiplied by alpha: red 200 at alpha 128 is stored as 100.
            pixels->Row(y)[x] = alpha << 24 | GetRValue(color) * alpha / 255 << 16 |
                                GetGValue(color) * alpha / 255 << 8 | GetBValue(color) * alpha / 255;
        }
    }
    return std::make_shared<CxImage>(CxImage::FromPixels(std::move(pixels), true));
}
