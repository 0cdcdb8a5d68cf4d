#include "platform/user/controls/Control.h"

namespace controls {

LRESULT Control::Dispatch(HWND window, UINT message, WPARAM wParam, LPARAM lParam, Maker make) {
    auto* control = reinterpret_cast<Control*>(GetWindowLong(window, 0));
    if (!control) {
        if (message != WM_NCCREATE)
            return DefWindowProc(window, message, wParam, lParam);
        control = make(window).release();
        SetWindowLong(window, 0, reinterpret_cast<LONG_PTR>(control));
    }
    ++control->m_running;
    const LRESULT result = control->Handle(message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        SetWindowLong(window, 0, 0);
        control->m_gone = true;
    }
    if (--control->m_running == 0 && control->m_gone)
        delete control;
    return result;
}

LRESULT Control::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            if (wParam) {
                PaintNow(reinterpret_cast<HDC>(wParam));
                return 0;
            }
            PAINTSTRUCT paint;
            const HDC dc = BeginPaint(m_window, &paint);
            if (dc)
                PaintNow(dc);
            EndPaint(m_window, &paint);
            return 0;
        }
        case WM_PRINTCLIENT:
            PaintNow(reinterpret_cast<HDC>(wParam));
            return 0;
        case WM_ERASEBKGND:
            return TRUE;
        case WM_SETFONT:
            m_font = reinterpret_cast<HFONT>(wParam);
            FontChanged();
            if (lParam)
                Redraw();
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(m_font);
        case WM_MOUSEMOVE:
            TrackLeaving();
            break;
        case WM_MOUSELEAVE:
            m_hot = false;
            Redraw();
            break;
        case WM_SETTEXT:
        case WM_ENABLE:
        case WM_SIZE:
        case WM_STYLECHANGED: {
            const LRESULT result = Default(message, wParam, lParam);
            Redraw();
            return result;
        }
        default:
            break;
    }
    return Default(message, wParam, lParam);
}

void Control::PaintNow(HDC dc) {
    const int saved = SaveDC(dc);
    SelectObject(dc, Font());
    SetBkMode(dc, TRANSPARENT);
    Paint(dc);
    RestoreDC(dc, saved);
}

void Control::TrackLeaving() {
    if (m_hot)
        return;
    m_hot = true;
    TRACKMOUSEEVENT track{sizeof(TRACKMOUSEEVENT), TME_LEAVE, m_window, 0};
    TrackMouseEvent(&track);
    Redraw();
}

void Control::ChangeStyle(DWORD remove, DWORD add) {
    SetWindowLong(m_window, GWL_STYLE, static_cast<LONG_PTR>((Style() & ~remove) | add));
}

RECT Control::Client() const {
    RECT rect{};
    GetClientRect(m_window, &rect);
    return rect;
}

std::string Control::Text() const {
    std::string text(static_cast<size_t>(GetWindowTextLength(m_window)) + 1, 0);
    text.resize(static_cast<size_t>(GetWindowText(m_window, text.data(), static_cast<int>(text.size()))));
    return text;
}

HFONT Control::Font() const {
    return m_font ? m_font : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

LRESULT Control::SendCommand(UINT code) const {
    return SendMessage(Receiver(), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(m_window), code),
                       reinterpret_cast<LPARAM>(m_window));
}

LRESULT Control::SendNotice(UINT code, NMHDR& header) const {
    header = {m_window, static_cast<UINT_PTR>(GetDlgCtrlID(m_window)), code};
    return SendMessage(Receiver(), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

LRESULT Control::SendNotice(UINT code) const {
    NMHDR header;
    return SendNotice(code, header);
}

HBRUSH Control::AskColors(HDC dc, UINT message) const {
    const auto brush = reinterpret_cast<HBRUSH>(
        SendMessage(Receiver(), message, reinterpret_cast<WPARAM>(dc), reinterpret_cast<LPARAM>(m_window)));
    return brush ? brush
                 : GetSysColorBrush(message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX ? COLOR_WINDOW
                                                                                                : COLOR_BTNFACE);
}

int Control::Measure::Width(std::string_view text) const {
    return TextWidth(m_dc, text);
}

int Control::Measure::LineHeight() const {
    TEXTMETRIC metrics{};
    GetTextMetrics(m_dc, &metrics);
    return metrics.tmHeight;
}

void FillColor(HDC dc, const RECT& rect, COLORREF color) {
    const COLORREF old = SetBkColor(dc, color);
    ExtTextOut(dc, 0, 0, ETO_OPAQUE, &rect, nullptr, 0, nullptr);
    SetBkColor(dc, old);
}

void FrameColor(HDC dc, const RECT& rect, COLORREF color) {
    FillColor(dc, {rect.left, rect.top, rect.right, rect.top + 1}, color);
    FillColor(dc, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, color);
    FillColor(dc, {rect.left, rect.top + 1, rect.left + 1, rect.bottom - 1}, color);
    FillColor(dc, {rect.right - 1, rect.top + 1, rect.right, rect.bottom - 1}, color);
}

int TextWidth(HDC dc, std::string_view text) {
    SIZE size{};
    GetTextExtentPoint32(dc, text.data(), static_cast<int>(text.size()), &size);
    return text.empty() ? 0 : size.cx;
}

void DrawLabel(HDC dc, const std::string& text, RECT rect, UINT format, bool enabled) {
    const COLORREF old = GetTextColor(dc);
    if (!enabled)
        SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
    DrawText(dc, text.data(), static_cast<int>(text.size()), &rect, format);
    SetTextColor(dc, old);
}

}  // namespace controls
