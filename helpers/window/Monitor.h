#pragma once

#include "platform/user/User.h"

// What opens beside a window or at a point stays on its monitor. Off all of them, the nearest counts.
inline MONITORINFO MonitorOf(HWND window) {
    MONITORINFO monitor{sizeof(MONITORINFO), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    return monitor;
}

inline MONITORINFO MonitorAt(POINT point) {
    MONITORINFO monitor{sizeof(MONITORINFO), {}, {}, 0};
    GetMonitorInfo(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST), &monitor);
    return monitor;
}
