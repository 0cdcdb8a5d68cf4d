#pragma once

#include "platform/mfc/Dc.h"

// The colours that are offered first, as cells of a rectangle.
namespace palette {

void Draw(CDC& dc, const CRect& area, COLORREF marked);
COLORREF ColorAt(const CRect& area, CPoint point);  // CLR_INVALID outside

}  // namespace palette
