#pragma once

#include "platform/mfc/GdiObjects.h"

// Fills the list from a strip of the language library; it stays empty without one.
void LoadImageStrip(CImageList& list, UINT bitmap, CSize image, COLORREF mask);
