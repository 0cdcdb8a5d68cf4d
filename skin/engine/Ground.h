#pragma once

#include <optional>

#include "platform/Types.h"

// "What lies under me?"
namespace skin {

// The colour that the skin has there: that of a tab's page, else of the nearest skinned frame.
std::optional<COLORREF> GroundColor(HWND window);
bool IsSystemGround(HBRUSH brush);

// Paints a part of the window's client area with it. The program's own brush comes first. `opacity` (to 255) is that of
// the parent's picture over its colour. Answers the text colour that the program wants for this window, if it wants
// one.
std::optional<COLORREF> PaintGround(HWND window, HDC dc, const RECT& part, int opacity = 255);

// For what surrounds other controls: cuts those out of the context.
void ExcludeSiblings(HWND window, HDC dc);

// Skinned tab controls say which colour their page has.
void SetPageColor(HWND tabs, std::optional<COLORREF> color);

}  // namespace skin
