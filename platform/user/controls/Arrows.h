#pragma once

#include "platform/user/controls/Control.h"

namespace controls {

// An edit whose keys up and down mean its arrows has their window under this name.
constexpr const char* c_arrowsProperty = "UpDown";

// Arrows as a part of another control. It hears UDN_DELTAPOS, positive for up and right, and answers TRUE.
inline HWND MakeArrows(HWND parent, DWORD style) {
    const HWND arrows =
        CreateWindowEx(0, UPDOWN_CLASS, "", WS_CHILD | style, 0, 0, 0, 0, parent, nullptr, nullptr, nullptr);
    SendMessage(arrows, UDM_SETRANGE32, 0, 1);
    return arrows;
}

// -1 or 1 for such a notice, else 0.
inline int StepOfArrows(HWND arrows, LPARAM notice) {
    const auto* const header = reinterpret_cast<const NMHDR*>(notice);
    if (header->hwndFrom != arrows || header->code != UDN_DELTAPOS)
        return 0;
    return reinterpret_cast<const NMUPDOWN*>(notice)->iDelta < 0 ? -1 : 1;
}

}  // namespace controls
