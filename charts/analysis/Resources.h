#pragma once

#include "platform/mfc/GdiObjects.h"
#include "platform/text/CString.h"

CString LanguageText(UINT id);  // empty without the language library

// Fills the list from a strip of the language library; it stays empty without one.
void LoadImageStrip(CImageList& list, UINT bitmap, CSize image, COLORREF mask);
