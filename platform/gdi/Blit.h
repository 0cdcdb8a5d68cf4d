#pragma once

#include "platform/gdi/Context.h"

namespace gdi {

// `part` of a picture into `to` (coordinates of the program), stretched by the context's mode. Parts outside the
// picture draw nothing.
bool BlitPicture(Context& context, const RECT& to, const Pixels& source, const RECT& part, DWORD operation);

// The part in another size: each pixel takes the mean of what it covers, or its neighbours when it grows; or else
// the nearest pixel.
PixelsPtr Scaled(const Pixels& source, const RECT& part, int width, int height, bool smooth);

// The same stretched over `to`, but only as much of it as lies in `clip`; no pixels when nothing does.
struct PlacedPixels {
    PixelsPtr pixels;
    RECT place{0, 0, 0, 0};
};
PlacedPixels ScaledInto(const Pixels& source, const RECT& part, const RECT& to, const RECT& clip, bool smooth);

// Blends a picture whose colours are multiplied with its alpha. `alpha` thins it further; 255: as it is.
void BlendPicture(Context& context, int x, int y, const Pixels& source, const RECT& part, int alpha, bool useAlpha);

}  // namespace gdi
