#pragma once

#include <memory>
#include <string>

#include "platform/gdi/Gdi.h"
#include "platform/user/Controls.h"
#include "platform/user/User.h"

// What all controls have in common. Each window of a control's class has one object; it lives until the last message
// of its window returns, even if a notice to the parent destroyed the window.
namespace controls {

class Control {
public:
    explicit Control(HWND window) : m_window(window) {}
    virtual ~Control() = default;
    Control(const Control&) = delete;

    using Maker = std::unique_ptr<Control> (*)(HWND);
    static LRESULT Dispatch(HWND window, UINT message, WPARAM wParam, LPARAM lParam, Maker make);

protected:
    // Takes painting, font, text, state and hovering; the rest goes to the window layer.
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    // The font is selected and the background mode transparent.
    virtual void Paint(HDC dc) = 0;
    virtual void FontChanged() {}

    LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam) {
        return DefWindowProc(m_window, message, wParam, lParam);
    }

    DWORD Style() const { return static_cast<DWORD>(GetWindowLong(m_window, GWL_STYLE)); }
    void ChangeStyle(DWORD remove, DWORD add);
    bool IsEnabled() const { return IsWindowEnabled(m_window); }
    bool HasFocus() const { return GetFocus() == m_window; }
    bool IsHot() const { return m_hot; }
    RECT Client() const;
    std::string Text() const;
    HFONT Font() const;
    void Redraw() { InvalidateRect(m_window, nullptr, FALSE); }
    void Redraw(const RECT& part) { InvalidateRect(m_window, &part, FALSE); }

    // Who is told and asked; a drop-down list has its combo box there.
    virtual HWND Receiver() const { return GetParent(m_window); }
    // WM_COMMAND and WM_NOTIFY to the parent.
    LRESULT SendCommand(UINT code) const;
    LRESULT SendNotice(UINT code, NMHDR& header) const;
    LRESULT SendNotice(UINT code) const;
    // Lets the parent set colours and font of the context; answers the brush for the background.
    HBRUSH AskColors(HDC dc, UINT message) const;

    // A context outside of painting, with the control's font, to measure texts.
    class Measure {
    public:
        explicit Measure(const Control& control) : Measure(control.m_window, control.Font()) {}
        Measure(HWND window, HFONT font) : m_window(window), m_dc(GetDC(window)), m_old(SelectObject(m_dc, font)) {}
        ~Measure() {
            SelectObject(m_dc, m_old);
            ReleaseDC(m_window, m_dc);
        }
        Measure(const Measure&) = delete;
        operator HDC() const { return m_dc; }
        int Width(std::string_view text) const;
        int LineHeight() const;

    private:
        const HWND m_window;
        const HDC m_dc;
        const HGDIOBJ m_old;
    };

    const HWND m_window;

private:
    void PaintNow(HDC dc);
    void TrackLeaving();

    HFONT m_font = nullptr;
    int m_running = 0;
    bool m_gone = false;
    bool m_hot = false;
};

template <class T>
void Register(const char* name, UINT style = CS_DBLCLKS, LPCSTR cursor = IDC_ARROW) {
    WNDCLASS record{};
    record.style = style | CS_GLOBALCLASS;
    record.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        return Control::Dispatch(window, message, wParam, lParam,
                                 [](HWND made) -> std::unique_ptr<Control> { return std::make_unique<T>(made); });
    };
    record.cbWndExtra = sizeof(LONG_PTR);
    record.hCursor = LoadCursor(nullptr, cursor);
    record.lpszClassName = name;
    RegisterClass(&record);
}

// The flat look that all share.
constexpr COLORREF c_frame = RGB(171, 173, 179), c_frameHot = RGB(0, 120, 215), c_frameOff = RGB(204, 204, 204),
                   c_line = RGB(229, 229, 229), c_hotRow = RGB(229, 243, 255), c_quietRow = RGB(217, 217, 217);

void FillColor(HDC dc, const RECT& rect, COLORREF color);
void FrameColor(HDC dc, const RECT& rect, COLORREF color);
int TextWidth(HDC dc, std::string_view text);
// Greyed for a disabled control, without touching the context's own colour.
void DrawLabel(HDC dc, const std::string& text, RECT rect, UINT format, bool enabled);

inline std::string TextOf(LPARAM lParam) {
    return lParam ? reinterpret_cast<const char*>(lParam) : "";
}
inline POINT PointOf(LPARAM lParam) {
    return {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
}

}  // namespace controls
