#pragma once

#include <string>

// The first character of the clipboard's text that GBK lacks and that would be pasted as "?", such as "U+20BB7"; ""
// without one.
std::string ForeignInClipboard();
