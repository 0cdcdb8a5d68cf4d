#include "skin/engine/Frame.h"

#include "platform/user/Answers.h"
#include "skin/theme/Resources.h"

// The frame's measures and picture. Its input: FrameInput.cpp; its client area: FrameClient.cpp.
namespace skin {

void CSkinWndSB::ApplySkin() {
    const RECT client = Client();
    m_isActive = GetActiveWindow() == m_window || Style() & WS_CHILD;
    m_menuBar.SetElement(Resources().GetElement("menubar", m_element.Text("menuBarLabel")).value_or(CSkinElement()));
    SetFramePainted(m_window, FALSE);
    FrameChanged(m_window);
    KeepClientSize(client);
    ApplyLayeredPng();
    ApplyWindowRegion();
    RedrawWindow(m_window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void CSkinWndSB::RemoveSkin() {
    const RECT client = Client();
    m_shadow.Enable(false);
    ApplyLayeredPng();
    if (m_isShaped)
        SetWindowRgn(m_window, nullptr, TRUE);
    SetFramePainted(m_window, TRUE);
    FrameChanged(m_window);
    KeepClientSize(client);
}

// At once, so that a dialog can be centred right after it was skinned.
void CSkinWndSB::KeepClientSize(const RECT& client) const {
    const RECT now = Client(), whole = WholeRect(m_window);
    if (EqualRect(&now, &client) || IsRectEmpty(&client) || !HasCaption() || IsZoomed(m_window) || IsIconic(m_window))
        return;
    SetWindowPos(m_window, nullptr, 0, 0, whole.right + client.right - now.right,
                 whole.bottom + client.bottom - now.bottom, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

RECT CSkinWndSB::Borders() const {
    const bool hasEdge = Style() & (WS_BORDER | WS_DLGFRAME | WS_THICKFRAME) ||
                         ExStyleOf(m_window) & (WS_EX_DLGMODALFRAME | WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    const RECT widths = hasEdge ? m_element.Rect("background.borderWidth", 0) : RECT{};
    return {max(widths.left, 0), max(widths.top, 0), max(widths.right, 0), max(widths.bottom, 0)};
}

// Of the picture: what is never repeated.
RECT CSkinWndSB::Corners() const {
    return Widest(m_element.Rect("background.borderOffset", 0), Borders());
}

int CSkinWndSB::CaptionHeight() const {
    return HasCaption() && !HasButtonsInClient() ? m_element.Number("background.captionHeight") : 0;
}

bool CSkinWndSB::HasMenuInCaption() const {
    return m_element.IsTrue("titleMenuBar") && CaptionHeight() && !(ExStyleOf(m_window) & WS_EX_TOOLWINDOW);
}

RECT CSkinWndSB::TitleRect() const {
    const std::vector<Button> buttons = Buttons();
    const int top = Borders().top;
    return {Icon() ? c_iconPlace.right + 4 : c_iconPlace.left, top,
            buttons.empty() ? WholeRect(m_window).right - 2 : buttons.back().rect.left - 4, top + CaptionHeight()};
}

RECT CSkinWndSB::ClientFrom(const RECT& whole) {
    const RECT borders = Borders();
    RECT client{borders.left, borders.top + CaptionHeight(), WidthOf(whole) - borders.right,
                HeightOf(whole) - borders.bottom};
    if (!HasMenuInCaption())
        client.top += m_menuBar.Arrange(client, false);
    if (Style() & WS_VSCROLL && ExStyleOf(m_window) & WS_EX_LEFTSCROLLBAR)
        client.left += GetSystemMetrics(SM_CXVSCROLL);
    else if (Style() & WS_VSCROLL)
        client.right -= GetSystemMetrics(SM_CXVSCROLL);
    if (Style() & WS_HSCROLL)
        client.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    client.right = max(client.left, client.right);
    client.bottom = max(client.top, client.bottom);
    OffsetRect(&client, whole.left, whole.top);
    return client;
}

// From right to left.
std::vector<CSkinWndSB::Button> CSkinWndSB::Buttons() const {
    std::vector<Button> buttons;
    const DWORD style = Style(), exStyle = ExStyleOf(m_window);
    if (!HasButtonsInClient() && !(CaptionHeight() && style & WS_SYSMENU))
        return buttons;
    int right = WholeRect(m_window).right;
    const auto add = [&](int hit, const std::string& placed, const char* shown, bool isEnabled) {
        const Picture picture = m_element.Image(placed + ".picNormal");
        if (!picture)
            return;
        const POINT offset = m_element.Pair(placed + ".offset");
        right -= offset.x + picture.Width();
        buttons.push_back(
            {hit, shown, {right, offset.y, right + picture.Width(), offset.y + picture.Height()}, isEnabled});
    };
    const HMENU systemMenu = GetSystemMenu(m_window, FALSE);
    add(HTCLOSE, "btnclose", "btnclose",
        !systemMenu || !(GetMenuState(systemMenu, SC_CLOSE, MF_BYCOMMAND) & MF_GRAYED));
    if (exStyle & WS_EX_TOOLWINDOW)
        return buttons;
    if (style & (WS_MAXIMIZEBOX | WS_MINIMIZEBOX)) {
        if (style & WS_MAXIMIZEBOX || !m_element.IsNotFalse("btnmax.hideDisable"))
            add(HTMAXBUTTON, "btnmax", IsMaximized() ? "btnrestore" : "btnmax", style & WS_MAXIMIZEBOX);
        add(HTMINBUTTON, "btnmin", IsIconic(m_window) ? "btnrestore" : "btnmin", style & WS_MINIMIZEBOX);
    } else if (exStyle & WS_EX_CONTEXTHELP) {
        add(HTHELP, "btnhelp", "btnhelp", true);
    }
    return buttons;
}

void CSkinWndSB::DrawButtons(HDC dc) const {
    for (const Button& button : Buttons()) {
        const bool isHot = button.isEnabled && button.hit == m_hot;
        const char* state = isHot                            ? (button.hit == m_pressed ? ".picDown" : ".picOver")
                            : button.isEnabled && m_isActive ? ".picNormal"
                                                             : ".picDisable";
        const std::string name = button.name;
        m_element.Image(name + state)
            .Or(m_element.Image(name + ".picNormal"))
            .Draw(dc, button.rect.left, button.rect.top);
    }
}

Picture CSkinWndSB::FramePicture() const {
    const Picture active = m_element.Image("background.picFile");
    return m_isActive ? active : m_element.Image("background.picUnactiveFile").Or(active);
}

HICON CSkinWndSB::Icon() const {
    return ExStyleOf(m_window) & WS_EX_TOOLWINDOW ? nullptr : SmallIconOf(m_window);
}

void CSkinWndSB::SetTitleText(const std::string& text) {
    m_title = text;
    SetWindowText(m_window, text.c_str());
}

void CSkinWndSB::DrawFrame() {
    if (!IsWindowVisible(m_window))
        return;
    const FrameDC dc(m_window);
    const RECT whole = WholeRect(m_window), borders = Borders();
    const int caption = CaptionHeight();
    {
        const SavedDC saved(dc);
        Exclude(dc, {borders.left, borders.top + caption, whole.right - borders.right, whole.bottom - borders.bottom});
        const POINT ends = m_element.Pair("background.captionOffset");
        const Picture picture = FramePicture();
        Fill(dc, whole, m_element.Shade("background.backgroundColor", GetSysColor(COLOR_BTNFACE)));
        const RECT strip{borders.left, borders.top, whole.right - borders.right,
                         min(borders.top + caption, whole.bottom - borders.bottom)};
        picture.Draw9GridPart(dc, strip, {ends.x, 0, ends.y, 0},
                              {borders.left, borders.top, picture.Width() - borders.right, borders.top + caption});
        if (!IsRectEmpty(&strip))
            Exclude(dc, strip);
        DrawEdges(dc, picture, whole, Corners());
    }
    RECT title = TitleRect();
    if (HasMenuInCaption() && m_menuBar.Arrange(title, true))
        title.right = m_menuBar.Rect().left;
    m_menuBar.Draw(dc);
    if (!caption)
        return;
    DrawButtons(dc);
    if (const HICON icon = Icon())
        DrawIconEx(dc, c_iconPlace.left, c_iconPlace.top, icon, WidthOf(c_iconPlace), HeightOf(c_iconPlace), 0, nullptr,
                   DI_NORMAL);
    SelectObject(dc, Font());
    const COLORREF color = m_element.Color("textColor");
    Write(dc, m_title.empty() ? TextOf(m_window) : m_title, title, c_cellText,
          m_isActive ? color : m_element.Color("textUnactiveColor", color));
}

// The picture is all that shows, at its own size and with its alpha.
void CSkinWndSB::ApplyLayeredPng() {
    const Picture picture =
        m_element.Text("background.frameStyle") == "framepng" && !(Style() & WS_CHILD) && Of(m_window) == this
            ? FramePicture()
            : Picture();
    if (!picture && !m_isLayered)
        return;
    m_isLayered = static_cast<bool>(picture);
    const DWORD others = ExStyleOf(m_window) & ~WS_EX_LAYERED;
    SetWindowLong(m_window, GWL_EXSTYLE, m_isLayered ? others | WS_EX_LAYERED : others);
    if (m_isLayered)
        ShowLayered(m_window, picture.Image());
}

void CSkinWndSB::ApplyWindowRegion() {
    const std::string& style = m_element.Text("background.frameStyle");
    const bool isShaped = (style == "framebitmapround" || style == "framebitmaprgn" || style == "framepng") &&
                          FramePicture() && !(Style() & WS_CHILD) && !IsZoomed(m_window);
    if (!isShaped && !m_isShaped)
        return;
    m_isShaped = isShaped;
    const bool cornersOnly = style != "framebitmaprgn";
    const RECT cut = cornersOnly ? m_element.Rect("background.borderOffset", 0) : Borders();
    Trampoline_SetWindowRgn(
        m_window, isShaped ? ShapeOf(FramePicture(), WholeRect(m_window), Corners(), cut, cornersOnly) : nullptr, TRUE);
    m_shadow.Reshape();
}

void CSkinWndSB::LayoutChildren() const {
    for (HWND child = GetWindow(m_window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (CSkinBase* skin = Of(child))
            skin->ApplyLayout();
    }
}

LRESULT CSkinWndSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const std::optional<LRESULT> result = HandleInput(message, wParam, lParam))
        return *result;
    if (const std::optional<LRESULT> result = HandleClient(message, wParam, lParam))
        return *result;
    if (message == WM_NCCALCSIZE) {
        RECT& rect = *reinterpret_cast<RECT*>(lParam);
        rect = ClientFrom(rect);
        return 0;
    }
    const LRESULT result = CSkinBase::Handle(message, wParam, lParam);
    if (Of(m_window) != this)  // closed or unskinned meanwhile
        return result;
    switch (message) {
        case WM_NCPAINT:
            DrawFrame();
            TellPainted(wParam, lParam);
            break;
        case WM_NCACTIVATE:
            m_isActive = wParam;
            ApplyLayeredPng();
            [[fallthrough]];
        case WM_SETTEXT:
        case WM_SETICON:
            DrawFrame();
            break;
        case WM_SIZE:
            ApplyWindowRegion();
            LayoutChildren();
            if (HasClientPicture())
                Invalidate();
            DrawFrame();
            break;
        case WM_WINDOWPOSCHANGED:
            m_shadow.Follow();
            break;
        default:
            break;
    }
    return result;
}

}  // namespace skin
