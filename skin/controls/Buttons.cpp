#include "skin/controls/Buttons.h"

#include "platform/user/ControlNumbers.h"
#include "skin/Facette.h"
#include "skin/engine/Ground.h"
#include "skin/theme/Resources.h"

namespace skin {
namespace {

// By state. The spelling is that of the theme document.
constexpr const char* c_buttonStates[] = {"Normal", "Over", "Down", "Disable", "Focus"};
constexpr const char* c_boxStates[] = {"Normal", "Over", "Down", "Disible", "Focus"};

Picture ImageOf(HWND button) {
    CxImage image;
    if (const LRESULT icon = SendMessage(button, BM_GETIMAGE, IMAGE_ICON, 0))
        image.CreateFromHICON(reinterpret_cast<HICON>(icon));
    else if (const LRESULT bitmap = SendMessage(button, BM_GETIMAGE, IMAGE_BITMAP, 0))
        image.CreateFromHBITMAP(reinterpret_cast<HBITMAP>(bitmap));
    return Picture(image);
}

void DrawState(HDC dc, const RECT& rect, const CSkinElement& look, int state) {
    look.Image(std::string("pic") + c_buttonStates[state])
        .Or(look.Image("picNormal"))
        .Draw9Grid(dc, rect, look.Rect("border9grid", 5));
}

void FrameText(HDC dc, const std::string& text, const RECT& area, UINT format) {
    RECT frame = area;
    const int height = DrawText(dc, text.c_str(), -1, &frame, format | DT_CALCRECT);
    OffsetRect(&frame, 0, format & DT_VCENTER ? (HeightOf(area) - height) / 2 : 0);
    InflateRect(&frame, 2, 1);
    DrawFocusRect(dc, &frame);
}

}  // namespace

void CSkinButtonSB::SetLockState(bool isLocked) {
    m_isLocked = isLocked;
    Invalidate();
}

bool CSkinButtonSB::Paints() const {
    return (Style() & BS_TYPEMASK) != BS_OWNERDRAW;
}

bool CSkinButtonSB::IsPressed() const {
    return m_isLocked || Ask(BM_GETSTATE) & BST_PUSHED;
}

RECT CSkinButtonSB::SpinPart() const {
    RECT part = Client();
    part.left = part.right - (m_element.Has("spinbtnLabel") ? m_element.Number("spinbtnWidth") : 0);
    return part;
}

LRESULT CSkinButtonSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN && Contains(SpinPart(), PointOf(lParam)))
        PostMessage(GetParent(m_window), WM_SKIN_SPINCLICK, reinterpret_cast<WPARAM>(m_window), 0);
    return CSkinBase::Handle(message, wParam, lParam);
}

void CSkinButtonSB::Paint(HDC dc, const RECT& client) {
    PaintGround(m_window, dc, client);
    PaintPushButton(dc, client, m_element, CurrentState());
}

void CSkinButtonSB::PaintPushButton(HDC dc, const RECT& client, const CSkinElement& look, State state) {
    RECT body = client;
    if (const RECT spin = SpinPart(); !IsRectEmpty(&spin)) {
        body.right = spin.left;
        const bool isSpinDown = state == DOWN && IsHot(spin);
        if (const auto spinLook = Resources().GetElement("button", look.Text("spinbtnLabel")))
            DrawState(dc, spin, *spinLook, state == DOWN && !isSpinDown ? OVER : state);
        if (isSpinDown)
            state = OVER;
    }
    DrawState(dc, body, look, state);
    m_items.DrawChildren(dc, *this, body, StateBits(state));
    RECT area = Inset(body, 2, 2);
    if (const POINT offset = look.Pair("textOffset", 1); state == DOWN)
        OffsetRect(&area, offset.x, offset.y);
    if (Style() & (BS_ICON | BS_BITMAP))
        ImageOf(m_window).DrawCentered(dc, area);
    else if (look.IsNotFalse("showText"))
        DrawCaption(
            dc, area,
            look.Color(std::string("text") + c_buttonStates[state] + "Color", state == DISABLED ? c_keyColor : 0));
    if (state == FOCUSED && look.IsTrue("drawFocusRect"))
        DrawFocusRect(dc, &client);
}

void CSkinButtonSB::DrawCaption(HDC dc, RECT area, COLORREF color) const {
    const DWORD across = Style() & BS_CENTER, down = Style() & BS_VCENTER;
    const UINT format = across == BS_LEFT ? DT_LEFT : across == BS_RIGHT ? DT_RIGHT : DT_CENTER;
    const std::string text = TextOf(m_window);
    if (!(Style() & BS_MULTILINE)) {
        const UINT place = down == BS_TOP ? 0 : down == BS_BOTTOM ? DT_BOTTOM : DT_VCENTER;
        return Write(dc, text, area, format | place | DT_SINGLELINE | DT_NOCLIP, color);
    }
    RECT needed = area;
    DrawText(dc, text.c_str(), -1, &needed, DT_WORDBREAK | DT_CALCRECT);
    const int spare = HeightOf(area) - HeightOf(needed);
    area.top += down == BS_TOP ? 0 : down == BS_BOTTOM ? spare : spare / 2;
    Write(dc, text, area, format | DT_WORDBREAK, color);
}

Picture CSkinCheckBtnSB::Box(const CSkinElement& look, LRESULT check, int state) {
    if (check == BST_INDETERMINATE && look.kind == "checkbutton")
        return look.Image("picIndeterminate");
    const std::string name = check == BST_CHECKED ? "picChecked" : "picUncheck";
    return look.Image(name + c_boxStates[state]).Or(look.Image(name + "Normal"));
}

void CSkinCheckBtnSB::Paint(HDC dc, const RECT& client) {
    const std::optional<COLORREF> programs = PaintGround(m_window, dc, client);
    const LRESULT check = Ask(BM_GETCHECK);
    const State state = CurrentState();
    if (const auto button = Style() & BS_PUSHLIKE ? Resources().GetElement("button") : std::nullopt)
        return PaintPushButton(dc, client, *button, check && state != DISABLED ? DOWN : state);

    const Picture box = Box(m_element, check, state == FOCUSED && check && !HasKeyFocus() ? NORMAL : state);
    const bool isAtRight = Style() & BS_LEFTTEXT;
    box.Draw(dc, isAtRight ? client.right - box.Width() : 0, (client.bottom - box.Height()) / 2);
    RECT area = client;
    if (isAtRight)
        area.right -= box.Width();
    else
        area.left += box.Width() + 3;
    const std::string text = TextOf(m_window);
    UINT format = c_oneLine;
    if (RECT needed = area; Style() & BS_MULTILINE) {
        format = DT_WORDBREAK;
        area.top = max(0, (area.bottom - DrawText(dc, text.c_str(), -1, &needed, format | DT_CALCRECT)) / 2);
    }
    const std::string color = std::string("text") + c_boxStates[state] + "Color";
    Write(dc, text, area, format, TextColor(color.c_str(), state == DISABLED ? std::nullopt : programs));

    const unsigned checked[] = {STATE_CHECKED, STATE_CHECKED_OVER, STATE_CHECKED_DISABLED};
    const unsigned unchecked[] = {STATE_UNCHECKED, STATE_UNCHECKED_OVER, STATE_DISABLED};
    m_items.DrawChildren(dc, *this, client,
                         (check == BST_CHECKED ? checked : unchecked)[state == DISABLED ? 2 : state == OVER]);
    if (HasFocus() && m_element.IsTrue("drawFocusRect"))
        DrawFocusRect(dc, &client);
    else if (HasKeyFocus() && !text.empty())  // the edge of the small box is easily missed
        FrameText(dc, text, area, format);
}

void CSkinGroupBtnSB::Paint(HDC dc, const RECT& client) {
    ExcludeSiblings(m_window, dc);
    const std::optional<COLORREF> programs = PaintGround(m_window, dc, client);
    const std::string title = TextOf(m_window);
    const Picture logo = Style() & (BS_ICON | BS_BITMAP) ? ImageOf(m_window) : m_element.Image("imagelogo");
    const SIZE text{TextSize(dc, title).cx, TextSize(dc, "国").cy};
    const int half = max<int>(text.cy, logo.Height()) / 2;
    const int width = title.empty() && !logo ? 0 : text.cx + 8 + (logo ? logo.Width() + 2 : 0);
    const DWORD align = Style() & BS_CENTER;
    const int left = align == BS_CENTER ? (client.right - width) / 2 : align == BS_RIGHT ? client.right - 8 - width : 8;
    const RECT strip{left, 1, left + width, 1 + 2 * half};
    logo.Draw(dc, left + 5, 1);
    Write(dc, title, {left + (logo ? logo.Width() + 8 : 5), strip.top, strip.right, strip.bottom},
          c_oneLine | DT_NOCLIP, IsEnabled() ? TextColor("textColor", programs) : GetSysColor(COLOR_GRAYTEXT));
    Exclude(dc, strip);
    Outline(dc, {1, 1 + half, client.right - 1, client.bottom - 1}, m_element.Shade("borderColor"),
            m_element.Number("borderRound"));
}

}  // namespace skin
