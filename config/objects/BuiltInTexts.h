#pragma once

#include <cstddef>
#include <iterator>

// The texts that the string table begins with.
struct BuiltInText {
    const char* section;
    int id;
    const char* text;
};

extern const BuiltInText g_builtInTexts[];
extern const size_t g_builtInTextCount;
