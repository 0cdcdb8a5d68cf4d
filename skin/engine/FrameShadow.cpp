#include "skin/engine/FrameShadow.h"

#include <algorithm>
#include <cmath>

#include "platform/gdi/Picture.h"
#include "skin/engine/Drawing.h"

namespace skin {

void FrameShadow::Change(const Settings& settings) {
    m_settings = settings;
    Reshape();
}

void FrameShadow::Enable(bool on) {
    if (!on && m_window) {
        DestroyWindow(m_window);
        m_window = nullptr;
        m_drawn = {};
    }
    const bool mayHave = !(StyleOf(m_frame) & WS_CHILD) && !(ExStyleOf(m_frame) & WS_EX_TOOLWINDOW);
    if (on && !m_window && mayHave)  // a static lets the mouse through
        m_window = CreateWindowEx(WS_EX_LAYERED | WS_EX_TRANSPARENT | WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW, "Static", "",
                                  WS_POPUP, 0, 0, 0, 0, m_frame, nullptr, nullptr, nullptr);
    Follow();
}

void FrameShadow::Follow() {
    if (!m_window)
        return;
    if (!IsWindowVisible(m_frame) || IsZoomed(m_frame) || IsIconic(m_frame)) {
        ShowWindow(m_window, SW_HIDE);
        return;
    }
    const RECT place = Inset(RectIn(m_frame, nullptr), -m_settings.size, -m_settings.size);
    if (m_drawn.cx != WidthOf(place) || m_drawn.cy != HeightOf(place))
        Draw(place);
    SetWindowPos(m_window, m_frame, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void FrameShadow::Reshape() {
    m_drawn = {};
    Follow();
}

// Only what lies beside the frame is there: without a compositor the rest would hide it. Where the frame's corners are
// cut off, the shadow goes on.
HRGN FrameShadow::MakeRim() const {
    const int size = m_settings.size;
    const HRGN rim = CreateRectRgn(0, 0, m_drawn.cx, m_drawn.cy), frame = CreateRectRgn(0, 0, 0, 0);
    if (GetWindowRgn(m_frame, frame) == ERROR)
        SetRectRgn(frame, 0, 0, m_drawn.cx - 2 * size, m_drawn.cy - 2 * size);
    OffsetRgn(frame, size, size);
    CombineRgn(rim, rim, frame, RGN_DIFF);
    DeleteObject(frame);
    return rim;
}

void FrameShadow::Draw(const RECT& place) {
    m_drawn = {WidthOf(place), HeightOf(place)};
    const auto [opacity, fade, size, color] = m_settings;
    const auto outside = [&](int at, int length) {
        return std::max({m_settings.size - at, at + m_settings.size + 1 - length, 0});
    };
    const gdi::PixelsPtr pixels = gdi::MakePixels(m_drawn.cx, m_drawn.cy);
    for (int y = 0; y < m_drawn.cy; ++y) {
        for (int x = 0; x < m_drawn.cx; ++x) {
            const double away = std::hypot(outside(x, m_drawn.cx), outside(y, m_drawn.cy));
            const double share = std::clamp((size + 1 - away) / (fade + 1), 0.0, 1.0);
            const auto alpha = static_cast<uint32_t>(share * opacity);
            pixels->Row(y)[x] = alpha << 24 | GetRValue(color) * alpha / 255 << 16 |
                                GetGValue(color) * alpha / 255 << 8 | GetBValue(color) * alpha / 255;
        }
    }
    ShowLayered(m_window, CxImage::FromPixels(pixels, true));
    SetWindowRgn(m_window, MakeRim(), FALSE);
}

}  // namespace skin
