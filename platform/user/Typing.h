#pragma once

#include "platform/Types.h"

// Where no caret is, what an input method holds back stands as this field would show it, be it hidden or not.
void SetTypingField(HWND field);
