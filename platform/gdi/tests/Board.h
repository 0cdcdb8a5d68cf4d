/*
 * Gives tests a context with its own bitmap, which they draw on through the HDC conversion and
 * compare through Rows(). The constructor paints it white, so untouched pixels read as '.'.
 * Colours must match exactly to get their letter.
 */
#pragma once

#include <string>

#include "platform/gdi/Gdi.h"

// A small white bitmap to draw on, told back as text: one letter a pixel.
class Board {
public:
    Board(int width, int height) : m_width(width), m_height(height) {
        bitmap = CreateCompatibleBitmap(nullptr, width, height);
        m_old = SelectObject(dc, bitmap);
        PatBlt(dc, 0, 0, width, height, WHITENESS);
    }
    // The old bitmap goes back first, because a bitmap still selected is not freed at once by
    // DeleteObject.
    ~Board() {
        SelectObject(dc, m_old);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    operator HDC() const { return dc; }

    // '.' white, '#' black, 'r' 'g' 'b' full colours, '?' anything else.
    std::string Rows() const {
        // Both origins are zeroed so that (x, y) means the bitmap's own pixels, then restored. A
        // clip stays in force, and pixels outside it read as '?'.
        const int saved = SaveDC(dc);
        SetWindowOrgEx(dc, 0, 0, nullptr);
        SetViewportOrgEx(dc, 0, 0, nullptr);
        std::string rows;
        for (int y = 0; y < m_height; ++y) {
            for (int x = 0; x < m_width; ++x)
                rows += Letter(GetPixel(dc, x, y));
            rows += '\n';
        }
        RestoreDC(dc, saved);
        return rows;
    }

    const HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP bitmap;

private:
    static char Letter(COLORREF color) {
        switch (color) {
            case RGB(255, 255, 255):
                return '.';
            case RGB(0, 0, 0):
                return '#';
            case RGB(255, 0, 0):
                return 'r';
            case RGB(0, 255, 0):
                return 'g';
            case RGB(0, 0, 255):
                return 'b';
            default:
                return '?';
        }
    }
    const int m_width;
    const int m_height;
    HGDIOBJ m_old;
};
