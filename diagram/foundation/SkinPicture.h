#pragma once

#include <memory>

#include "diagram/foundation/Api.h"
#include "platform/gdi/Picture.h"
#include "platform/text/CString.h"

// A picture of the current skin folder, by its path below it ("Diagram\Tab\itemDown.png"). Loaded once for all; an
// unreadable one is an empty picture, so callers can always draw and fall back to plain fills. User-interface thread.
PLOTBASE_API std::shared_ptr<CxImage> GetSkinPicture(const CString& name);

// The skin's grounds go with the colours that items 3, 27, 30, 138, 149 and 1010 are shipped with. Once the user has
// given such an item another colour, texts chosen for it stand on it, and the skin's shade would hide them.
PLOTBASE_API bool IsColorAsShipped(int item);
PLOTBASE_API std::shared_ptr<CxImage> GetGroundPicture(const CString& name, int item);  // then an empty picture
PLOTBASE_API COLORREF GroundColor(int item, COLORREF shade);                            // then the item's own colour
// Icons whose greys are drawn for the skin's dark ground, for one of the user's own: in the ink of the texts there.
PLOTBASE_API std::shared_ptr<CxImage> WithInk(const CxImage& icon, COLORREF ink);
