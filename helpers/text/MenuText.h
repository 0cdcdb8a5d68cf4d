#pragma once

#include "platform/text/CString.h"

// A name as the text of a menu entry, where a single "&" would underline the next letter.
inline CString MenuText(CString name) {
    name.Replace("&", "&&");
    return name;
}
