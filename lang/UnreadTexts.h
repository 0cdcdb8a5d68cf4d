#pragma once

#include <span>

#include "platform/Types.h"

struct NumberedText {
    UINT id;
    const char* text;
};

// Numbers that nothing in the program asks for, in their order. Where one of these words stands on the screen, it comes
// from somewhere else.
std::span<const NumberedText> UnreadTexts();
