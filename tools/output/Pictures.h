#pragma once

#include <functional>
#include <string>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"

CxImage PaintPicture(CSize size, const std::function<void(CDC&)>& paint);
bool WriteBitmap(const std::string& path, const CxImage& picture);  // all or nothing

// The largest rectangle of these proportions in the middle of the room.
CRect FitInto(CSize size, const CRect& room);
