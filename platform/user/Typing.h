#pragma once

#include "platform/Types.h"

// Posted to the focus when an input method begins to hold letters back and no caret is there.
inline constexpr UINT WM_IME_STARTCOMPOSITION = 0x010D;

// Where no caret is, what an input method holds back stands as this field would show it, be it hidden or not.
void SetTypingField(HWND field);

// A window with this property, as a field for numbers, gets the wide digits and signs of an input method as plain keys.
inline constexpr const char* c_plainKeys = "PlainKeys";
