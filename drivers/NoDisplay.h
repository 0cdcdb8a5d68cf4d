#pragma once

#include <cstdlib>

// A driver that only draws or loads runs without a display too. Before display::RunApplication.
inline void DoWithoutDisplay() {
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
}
