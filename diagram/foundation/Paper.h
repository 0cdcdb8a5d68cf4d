#pragma once

#include "platform/mfc/Dc.h"

// What is light on dark on the screen is printed black on white.

inline COLORREF InkOf(const CDC& dc, COLORREF onScreen) {
    return dc.IsPrinting() ? RGB(0, 0, 0) : onScreen;
}

inline COLORREF PaperOf(const CDC& dc, COLORREF onScreen) {
    return dc.IsPrinting() ? RGB(255, 255, 255) : onScreen;
}
