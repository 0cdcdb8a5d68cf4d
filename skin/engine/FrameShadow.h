#pragma once

#include "platform/Types.h"

namespace skin {

// A soft shadow around a frame: a see-through window that follows it and takes no input.
class FrameShadow {
public:
    struct Settings {
        int opacity = 120;
        int fade = 10;
        int size = 8;
        COLORREF color = 0;
    };

    explicit FrameShadow(HWND frame) : m_frame(frame) {}
    ~FrameShadow() { Enable(false); }
    FrameShadow(const FrameShadow&) = delete;

    const Settings& Current() const { return m_settings; }
    bool IsOn() const { return m_window; }
    void Change(const Settings& settings);
    void Enable(bool on);
    void Follow();
    void Reshape();  // the frame has another shape

private:
    void Draw(const RECT& place);
    HRGN MakeRim() const;

    const HWND m_frame;
    HWND m_window = nullptr;
    Settings m_settings;
    SIZE m_drawn{};
};

}  // namespace skin
