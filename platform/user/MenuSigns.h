#pragma once

#include "platform/Types.h"

// What may stand in place of an item's bitmap: signs that whoever paints the menu draws. Those of a bar are for a child
// that fills its frame; the first is the icon of the window in the item's data.
inline const HBITMAP HBMMENU_SYSTEM = reinterpret_cast<HBITMAP>(1), HBMMENU_MBAR_RESTORE = reinterpret_cast<HBITMAP>(2),
                     HBMMENU_MBAR_MINIMIZE = reinterpret_cast<HBITMAP>(3),
                     HBMMENU_MBAR_CLOSE = reinterpret_cast<HBITMAP>(5),
                     HBMMENU_POPUP_CLOSE = reinterpret_cast<HBITMAP>(8),
                     HBMMENU_POPUP_RESTORE = reinterpret_cast<HBITMAP>(9),
                     HBMMENU_POPUP_MAXIMIZE = reinterpret_cast<HBITMAP>(10),
                     HBMMENU_POPUP_MINIMIZE = reinterpret_cast<HBITMAP>(11);
