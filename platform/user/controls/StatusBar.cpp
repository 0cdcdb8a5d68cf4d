#include <cstring>
#include <vector>

#include "platform/user/BarControls.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_grip = 14;

struct Part {
    int right = -1;
    std::string text;
    UINT kind = 0;
    LPARAM data = 0;
    HICON icon = nullptr;
};

class StatusBar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    LRESULT HandlePart(UINT message, WPARAM wParam, LPARAM lParam);
    RECT RectOf(size_t part) const;
    RECT Grip() const;
    void DrawPart(HDC dc, size_t index);

    std::vector<Part> m_parts{1};
};

LRESULT StatusBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const edges = reinterpret_cast<int*>(lParam);
    switch (message) {
        case SB_SETPARTS:
            if (wParam == 0 || wParam > 256)
                return FALSE;
            m_parts.resize(wParam);
            for (size_t i = 0; i < wParam; ++i)
                m_parts[i].right = edges[i];
            Redraw();
            return TRUE;
        case SB_GETPARTS:
            for (size_t i = 0; edges && i < min<size_t>(wParam, m_parts.size()); ++i)
                edges[i] = m_parts[i].right;
            return static_cast<LRESULT>(m_parts.size());
        case SB_SETTEXT:
        case SB_GETTEXT:
        case SB_GETTEXTLENGTH:
        case SB_GETRECT:
        case SB_SETICON:
        case SB_GETICON:
            return LOBYTE(wParam) < m_parts.size() ? HandlePart(message, wParam, lParam) : 0;
        case WM_LBUTTONDOWN:
            if (POINT at = PointOf(lParam); CRect(Grip()).PtInRect(at) && ClientToScreen(m_window, &at))
                SendMessage(GetParent(m_window), WM_NCLBUTTONDOWN, HTBOTTOMRIGHT, MAKELPARAM(at.x, at.y));
            return 0;
        default:
            return Control::Handle(message, wParam, lParam);
    }
}

LRESULT StatusBar::HandlePart(UINT message, WPARAM wParam, LPARAM lParam) {
    Part& part = m_parts[LOBYTE(wParam)];
    switch (message) {
        case SB_SETTEXT:
            part.kind = wParam & 0xFF00;
            part.data = lParam;
            part.text = part.kind & SBT_OWNERDRAW ? "" : TextOf(lParam);
            Redraw();
            return TRUE;
        case SB_SETICON:
            part.icon = reinterpret_cast<HICON>(lParam);
            Redraw();
            return TRUE;
        case SB_GETICON:
            return reinterpret_cast<LRESULT>(part.icon);
        case SB_GETRECT:
            *reinterpret_cast<RECT*>(lParam) = RectOf(LOBYTE(wParam));
            return TRUE;
        case SB_GETTEXT:
            if (part.kind & SBT_OWNERDRAW)
                return part.data;
            std::strcpy(reinterpret_cast<char*>(lParam), part.text.c_str());
            [[fallthrough]];
        default:
            return MAKELRESULT(part.text.size(), part.kind);
    }
}

RECT StatusBar::Grip() const {
    const RECT client = Client();
    return {client.right - (Style() & SBARS_SIZEGRIP ? c_grip : 0), client.bottom - c_grip, client.right,
            client.bottom};
}

RECT StatusBar::RectOf(size_t part) const {
    const auto edge = [this](size_t of) { return m_parts[of].right < 0 ? Grip().left : m_parts[of].right; };
    return {part ? edge(part - 1) + 2 : 0, 2, edge(part), Client().bottom};
}

void StatusBar::Paint(HDC dc) {
    const RECT client = Client();
    FillColor(dc, client, GetSysColor(COLOR_BTNFACE));
    FillColor(dc, {0, 0, client.right, 1}, c_frameOff);
    for (size_t i = 0; i < m_parts.size(); ++i)
        DrawPart(dc, i);
    if (RECT grip = Grip(); !IsRectEmpty(&grip))
        DrawFrameControl(dc, &grip, DFC_SCROLL, DFCS_SCROLLSIZEGRIP);
}

void StatusBar::DrawPart(HDC dc, size_t index) {
    const Part& part = m_parts[index];
    RECT rect = RectOf(index);
    if (index)
        FillColor(dc, {rect.left - 2, 4, rect.left - 1, rect.bottom - 3}, c_frameOff);
    if (part.kind & SBT_OWNERDRAW) {
        DRAWITEMSTRUCT item{
            0,    static_cast<UINT>(GetDlgCtrlID(m_window)), static_cast<UINT>(index), ODA_DRAWENTIRE, 0, m_window, dc,
            rect, static_cast<ULONG_PTR>(part.data)};
        SendMessage(Receiver(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        return;
    }
    if (part.icon) {
        DrawIconEx(dc, rect.left + 2, (rect.top + rect.bottom) / 2 - 8, part.icon, 16, 16, 0, nullptr, DI_NORMAL);
        rect.left += 18;
    }
    rect.left += 3;
    DrawLabel(dc, part.text, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS, IsEnabled());
}

}  // namespace
}  // namespace controls

void user::RegisterStatusBar() {
    controls::Register<controls::StatusBar>(STATUSCLASSNAME);
}
