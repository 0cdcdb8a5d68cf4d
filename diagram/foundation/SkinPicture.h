#pragma once

#include <memory>

#include "diagram/foundation/Api.h"
#include "platform/gdi/Picture.h"
#include "platform/text/CString.h"

// A picture of the current skin folder, by its path below it ("Diagram\Tab\itemDown.png"). Loaded once for all; an
// unreadable one is an empty picture, so callers can always draw and fall back to plain fills. User-interface thread.
PLOTBASE_API std::shared_ptr<CxImage> GetSkinPicture(const CString& name);
