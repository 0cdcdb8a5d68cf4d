#include "skin/controls/Slider.h"

#include <algorithm>

#include "platform/user/CommonControls.h"
#include "skin/engine/Ground.h"

namespace skin {

RECT CSkinSliderCtrlSB::PartRect(UINT question) const {
    RECT rect{};
    Ask(question, 0, Address(&rect));
    return rect;
}

// Without a thumb to drag, a press sets the value.
LRESULT CSkinSliderCtrlSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_LBUTTONDOWN || Style() & TBS_VERT || m_element.Image("thumbHorizNormal"))
        return CSkinBase::Handle(message, wParam, lParam);
    SetFocus(m_window);
    JumpTo(GET_X_LPARAM(lParam));
    return 0;
}

void CSkinSliderCtrlSB::JumpTo(int x) const {
    const RECT channel = PartRect(TBM_GETCHANNELRECT);
    const LRESULT low = Ask(TBM_GETRANGEMIN), high = Ask(TBM_GETRANGEMAX);
    const double value = low + 1.0 * (x - channel.left) * (high - low) / max(WidthOf(channel), 1);
    Ask(TBM_SETPOS, TRUE, value > high - 1 ? high : static_cast<LPARAM>(value));
    const HWND parent = GetParent(m_window);
    SendMessage(parent, WM_HSCROLL, MAKEWPARAM(TB_THUMBPOSITION, Ask(TBM_GETPOS)), Address(m_window));
    SendMessage(parent, WM_HSCROLL, TB_ENDTRACK, Address(m_window));
}

void CSkinSliderCtrlSB::Paint(HDC dc, const RECT& client) {
    PaintGround(m_window, dc, client);
    const bool vertical = Style() & TBS_VERT;
    const std::string way = vertical ? "Vert" : "Horiz";
    const RECT thumb = PartRect(TBM_GETTHUMBRECT), channel = PartRect(TBM_GETCHANNELRECT);  // it always lies flat
    const auto drawChannel = [&](const Picture& picture, int end) {
        const int x = (client.right - picture.Width()) / 2, y = (client.bottom - picture.Height()) / 2;
        const RECT band = vertical ? RECT{x, channel.left, x + picture.Width(), end}
                                   : RECT{channel.left, y, end, y + picture.Height()};
        const int ends = m_element.Number("channelOffset", 5);
        if (m_element.IsTrue("drawSize"))
            picture.DrawThreePart(dc, band, ends, ends, vertical);
        else
            picture.CopyPart(dc, band.left, band.top, {0, 0, WidthOf(band), HeightOf(band)});
    };
    drawChannel(m_element.Image("channel" + way + "Normal"), channel.right);
    drawChannel(m_element.Image("channel" + way + "Active"),
                (vertical ? thumb.top + thumb.bottom : thumb.left + thumb.right) / 2);
    const char* state = GetCapture() == m_window ? "Down" : IsHot(thumb) || HasKeyFocus() ? "Over" : "Normal";
    const Picture picture = m_element.Image("thumb" + way + state).Or(m_element.Image("thumb" + way + "Normal"));
    const RECT band =
        vertical ? RECT{0, thumb.top, client.right, thumb.bottom} : RECT{thumb.left, 0, thumb.right, client.bottom};
    picture.Draw(dc, max((band.left + band.right) / 2 - picture.Width() / 2, 0),
                 max((band.top + band.bottom) / 2 - picture.Height() / 2, 0));
    if (HasFocus() && m_element.IsTrue("drawFocusRect"))
        DrawFocusRect(dc, &client);
}

void CSkinSpinButtonSB::Paint(HDC dc, const RECT& client) {
    if (const int x = client.right / 2 - 1; Style() & UDS_HORZ) {
        PaintGround(m_window, dc, client);
        DrawArrow(dc, {0, 0, x, client.bottom}, "Left");
        DrawArrow(dc, {x + 2, 0, client.right, client.bottom}, "Right");
        return;
    }
    Fill(dc, client, GetSysColor(IsEnabled() ? COLOR_WINDOW : COLOR_BTNFACE));  // it stands in a field
    const int y = client.bottom / 2 - 1;
    DrawArrow(dc, {0, 0, client.right, y}, "Top");
    DrawArrow(dc, {0, y + 2, client.right, client.bottom}, "Bottom");
}

void CSkinSpinButtonSB::DrawArrow(HDC dc, const RECT& rect, const std::string& direction) const {
    const char* disabled = direction == "Right" ? "Disable" : "Disble";  // so the theme document spells them
    const char* state = !IsEnabled() ? disabled : !IsHot(rect) ? "Normal" : IsPressed() ? "Down" : "Over";
    m_element.Image("bmp" + direction + state).Or(m_element.Image("bmp" + direction + "Normal")).DrawPadded(dc, rect);
}

}  // namespace skin
