#pragma once

#include <string>
#include <string_view>

#include "platform/Types.h"

// The forms in which the theme document writes its values. None of them fails: what is malformed reads as its default.
namespace skin {

COLORREF ParseColor(std::string_view value);  // RGB(r,g,b)
RECT ParseRect(std::string_view value);       // (l,t,r,b); a missing number is -1
POINT ParsePair(std::string_view value);      // (x,y); a missing number is 0
std::string ColorText(COLORREF color);

// The states in which a drawn item is shown.
enum StateBit : unsigned {
    STATE_NORMAL = 0x01,
    STATE_OVER = 0x02,
    STATE_DOWN = 0x04,
    STATE_DISABLED = 0x08,
    STATE_CHECKED_DISABLED = 0x10,
    STATE_CHECKED = 0x20,
    STATE_CHECKED_OVER = 0x40,
    STATE_UNCHECKED = 0x80,
    STATE_UNCHECKED_OVER = 0x100,
    STATE_ALL = 0x200,
};
unsigned ParseState(std::string_view value);

// A place inside a container. A negative left or top, and a right or bottom up to 0, count from the far edge.
struct Layout {
    static constexpr int c_center = 10000;
    int left = 0, right = 0, top = 0, bottom = 0, width = 0, height = 0;
    bool isPrograms = false;  // not from a look: it outlives that, and zeros fill the container

    RECT In(const RECT& container) const;
    bool MovesWindow() const { return isPrograms || left || right || top || bottom; }
};

}  // namespace skin
