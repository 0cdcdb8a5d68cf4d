#include <atomic>

#include "skin/Facette.h"
#include "skin/engine/Frame.h"
#include "skin/engine/Ground.h"
#include "skin/theme/Resources.h"

// The ground of a frame's client area, and the colours of the controls on it.
namespace skin {
namespace {

std::atomic<MessageCallback> g_callback{nullptr};

}  // namespace

void SetMessageCallback(MessageCallback callback) {
    g_callback = callback;
}

bool CSkinWndSB::HasClientPicture() const {
    const std::string& style = m_element.Text("background.drawStyle");
    return !style.empty() && style != "nodraw";
}

void CSkinWndSB::PaintClientBackground(HDC dc) {
    // What the picture has as borders and caption is no ground, not even in a window that has none.
    const RECT client = Client(), borders = m_element.Rect("background.borderWidth", 0),
               cut = m_element.Rect("background.borderOffset", 0);
    const int caption = m_element.Number("background.captionHeight");
    const Picture picture = FramePicture();
    const RECT inside{borders.left, borders.top + caption, picture.Width() - borders.right,
                      picture.Height() - borders.bottom};
    const std::string& style = m_element.Text("background.drawStyle");
    const SavedDC saved(dc);
    Fill(dc, client, m_element.Shade("background.backgroundColor", GetSysColor(COLOR_BTNFACE)));
    if (style == "draw9grid")
        picture.Draw9GridPart(dc, client, m_element.Rect("background.border9grid", 0), inside);
    else if (style == "stretchBlt")
        picture.DrawPart(dc, client,
                         {cut.left, cut.top + caption, picture.Width() - cut.right, picture.Height() - cut.bottom});
    else if (style == "transparentBlt")
        PaintGround(m_window, dc, client);
    m_items.DrawChildren(dc, *this, client, STATE_NORMAL);
    SendMessage(m_window, WM_SKIN_PAINTCLIENT, reinterpret_cast<WPARAM>(dc), 0);
    DrawOverClient(dc);
}

// The program answers first; the skin's colours take the place of the system's only.
LRESULT CSkinWndSB::AnswerColors(UINT message, HDC dc, HWND control) const {
    const auto brush = reinterpret_cast<HBRUSH>(Program(message, reinterpret_cast<WPARAM>(dc), Address(control)));
    const bool isSystems =
        message == WM_CTLCOLOREDIT ? !brush || brush == GetSysColorBrush(COLOR_WINDOW) : IsSystemGround(brush);
    if (!isSystems)
        return Address(brush);
    if (const CSkinBase* skin = Of(control); const HBRUSH own = skin ? skin->OwnColors(dc) : nullptr)
        return Address(own);
    if (message == WM_CTLCOLOREDIT)
        return Address(brush);
    const COLORREF ground = GroundColor(control).value_or(GetSysColor(COLOR_BTNFACE));
    SetBkColor(dc, ground);
    return Address(Resources().GetBrush(ground));
}

std::optional<LRESULT> CSkinWndSB::HandleClient(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_ERASEBKGND:  // as ground, so that the program can paint over it and controls can ask for it
            if (!HasClientPicture())
                break;
            PaintClientBackground(reinterpret_cast<HDC>(wParam));
            return TRUE;
        case WM_CTLCOLORDLG:
        case WM_CTLCOLORSTATIC:
        case WM_CTLCOLORBTN:
        case WM_CTLCOLOREDIT:
            return AnswerColors(message, reinterpret_cast<HDC>(wParam), reinterpret_cast<HWND>(lParam));
        case WM_SKIN_CLICK:
        case WM_SKIN_ITEMCLICK:
        case WM_SKIN_PAINTCLIENT:
        case WM_SKIN_SPINCLICK:
            if (const MessageCallback callback = g_callback)
                return callback(m_window, message, wParam, lParam);
            break;
        default:
            break;
    }
    return std::nullopt;
}

}  // namespace skin
