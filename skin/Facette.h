#pragma once

#include "platform/Types.h"

#define FACETTE_API extern "C" __attribute__((visibility("default")))

// The skin library's functions. Each answers 1 when it is done.
FACETTE_API int Facette_LoadSkinResourceFromFolder(const char* folder);  // "skin\KZRSkins", below the installation
FACETTE_API int Facette_Init(HWND window, int withChildren);
FACETTE_API int Facette_SubclassWindow(HWND window, const char* skinName);
FACETTE_API int Facette_UnsubclassWindow(HWND window);
FACETTE_API int Facette_Menu_EnableSkin(int enable);  // for the pop-up menus shown from then on
FACETTE_API int Facette_Static_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Static_SetTextColor(HWND window, COLORREF color, int redraw);
FACETTE_API int Facette_Edit_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Edit_SetTextColor(HWND window, COLORREF color, int redraw);
FACETTE_API int UnstallFacette();
