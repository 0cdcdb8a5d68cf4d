#include <algorithm>
#include <utility>

#include "platform/system/Machine.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

class ProgressBar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    LRESULT MoveTo(int position) {
        const int before = std::exchange(m_position, std::clamp(position, m_minimum, m_maximum));
        if (before != m_position)
            Redraw();
        return before;
    }
    LRESULT SetRange(int minimum, int maximum) {
        const LRESULT before = MAKELRESULT(m_minimum, m_maximum);
        m_minimum = minimum;
        m_maximum = max(minimum, maximum);
        m_position = std::clamp(m_position, m_minimum, m_maximum);
        Redraw();
        return before;
    }

    int m_minimum = 0;
    int m_maximum = 100;
    int m_position = 0;
    int m_step = 10;
    COLORREF m_bar = CLR_DEFAULT;
    COLORREF m_back = CLR_DEFAULT;
};

LRESULT ProgressBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case PBM_SETRANGE:
            return SetRange(LOWORD(static_cast<DWORD_PTR>(lParam)), HIWORD(static_cast<DWORD_PTR>(lParam)));
        case PBM_SETRANGE32:
            return SetRange(static_cast<int>(wParam), static_cast<int>(lParam));
        case PBM_GETRANGE:
            return wParam ? m_minimum : m_maximum;
        case PBM_SETPOS:
            return MoveTo(static_cast<int>(wParam));
        case PBM_DELTAPOS:
            return MoveTo(m_position + static_cast<int>(wParam));
        case PBM_GETPOS:
            return m_position;
        case PBM_SETSTEP:
            return std::exchange(m_step, static_cast<int>(wParam));
        case PBM_STEPIT: {
            // Past the end it begins anew.
            const int next = m_position + m_step;
            return MoveTo(next > m_maximum ? m_minimum + (next - m_maximum) : next);
        }
        case PBM_SETBARCOLOR:
            Redraw();
            return std::exchange(m_bar, static_cast<COLORREF>(lParam));
        case PBM_SETBKCOLOR:
            Redraw();
            return std::exchange(m_back, static_cast<COLORREF>(lParam));
        default:
            return Control::Handle(message, wParam, lParam);
    }
}

void ProgressBar::Paint(HDC dc) {
    const RECT rect = Client();
    FillColor(dc, rect, m_back == CLR_DEFAULT ? RGB(230, 230, 230) : m_back);
    FrameColor(dc, rect, RGB(188, 188, 188));
    RECT bar{rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
    const int range = max(1, m_maximum - m_minimum);
    if (Style() & PBS_VERTICAL)
        bar.top = bar.bottom - MulDiv(bar.bottom - bar.top, m_position - m_minimum, range);
    else
        bar.right = bar.left + MulDiv(bar.right - bar.left, m_position - m_minimum, range);
    FillColor(dc, bar, m_bar == CLR_DEFAULT ? RGB(6, 176, 37) : m_bar);
}

}  // namespace
}  // namespace controls

void user::RegisterProgressBar() {
    controls::Register<controls::ProgressBar>(PROGRESS_CLASS);
}
