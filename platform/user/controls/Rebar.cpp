#include <vector>

#include "platform/user/BarControls.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_grip = 9, c_rim = 2;

class Rebar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    RECT RectOf(size_t band) const;
    void Insert(size_t at, const REBARBANDINFO& band);
    void PlaceChildren();

    std::vector<REBARBANDINFO> m_bands;
};

LRESULT Rebar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case RB_INSERTBAND:
            Insert(min<size_t>(wParam, m_bands.size()), *reinterpret_cast<const REBARBANDINFO*>(lParam));
            return TRUE;
        case RB_GETBANDCOUNT:
            return static_cast<LRESULT>(m_bands.size());
        case RB_GETRECT:
            if (wParam < m_bands.size())
                *reinterpret_cast<RECT*>(lParam) = RectOf(wParam);
            return wParam < m_bands.size();
        case WM_COMMAND:
        case WM_NOTIFY:
            return SendMessage(Receiver(), message, wParam, lParam);
        case WM_SIZE:
            PlaceChildren();
            break;
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

RECT Rebar::RectOf(size_t band) const {
    RECT rect = Client();
    for (size_t i = 0; i < band; ++i)
        rect.left += m_bands[i].cx;
    if (band + 1 < m_bands.size())
        rect.right = rect.left + m_bands[band].cx;
    return rect;
}

void Rebar::Insert(size_t at, const REBARBANDINFO& band) {
    m_bands.insert(m_bands.begin() + static_cast<ptrdiff_t>(at), band);
    SetParent(band.hwndChild, m_window);
    CRect child, own;
    GetWindowRect(band.hwndChild, child);
    GetWindowRect(m_window, own);
    const int missing = child.Height() + 2 * c_rim - Client().bottom;
    if (Style() & RBS_AUTOSIZE && missing > 0)
        SetWindowPos(m_window, nullptr, 0, 0, own.Width(), own.Height() + missing,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    PlaceChildren();
    Redraw();
}

void Rebar::PlaceChildren() {
    for (size_t i = 0; i < m_bands.size(); ++i) {
        const CRect rect = RectOf(i);
        MoveWindow(m_bands[i].hwndChild, rect.left + c_grip, c_rim, max(0, rect.Width() - c_grip - c_rim),
                   max(0, rect.Height() - 2 * c_rim), TRUE);
    }
}

void Rebar::Paint(HDC dc) {
    FillColor(dc, Client(), GetSysColor(COLOR_BTNFACE));
    for (size_t i = 0; i < m_bands.size(); ++i) {
        const RECT rect = RectOf(i);
        FillColor(dc, {rect.left + 3, 4, rect.left + 5, rect.bottom - 4}, c_frameOff);
    }
}

}  // namespace
}  // namespace controls

void user::RegisterRebar() {
    controls::Register<controls::Rebar>(REBARCLASSNAME);
}
