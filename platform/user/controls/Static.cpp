#include "platform/gdi/Picture.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

class Static : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    DWORD Type() const { return Style() & SS_TYPEMASK; }
    LRESULT SetImage(UINT kind, HANDLE image);
    void DrawByOwner(HDC dc);
    void DrawImage(HDC dc, const RECT& rect);
    void DrawLines(HDC dc, const RECT& rect);
    bool DrawShape(HDC dc, const RECT& rect);

    HANDLE m_image = nullptr;
};

LRESULT Static::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_STATIC;
        case WM_NCHITTEST:
            return Style() & SS_NOTIFY ? HTCLIENT : HTTRANSPARENT;
        case WM_LBUTTONDOWN:
            if (Style() & SS_NOTIFY)
                SendCommand(STN_CLICKED);
            return 0;
        case WM_LBUTTONDBLCLK:
            if (Style() & SS_NOTIFY)
                SendCommand(STN_DBLCLK);
            return 0;
        case WM_ENABLE:
            if (Style() & SS_NOTIFY)
                SendCommand(wParam ? STN_ENABLE : STN_DISABLE);
            break;
        case STM_GETICON:
            return Type() == SS_ICON ? reinterpret_cast<LRESULT>(m_image) : 0;
        case STM_GETIMAGE:
            return reinterpret_cast<LRESULT>(m_image);
        case STM_SETICON:
            return SetImage(IMAGE_ICON, reinterpret_cast<HANDLE>(wParam));
        case STM_SETIMAGE:
            return SetImage(static_cast<UINT>(wParam), reinterpret_cast<HANDLE>(lParam));
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

// The control takes the size of its picture, unless the picture is centred or stretched in it.
LRESULT Static::SetImage(UINT kind, HANDLE image) {
    if ((kind == IMAGE_BITMAP) != (Type() == SS_BITMAP))
        return 0;
    const HANDLE old = m_image;
    m_image = image;
    CxImage picture;
    const bool valid = kind == IMAGE_BITMAP ? picture.CreateFromHBITMAP(static_cast<HBITMAP>(image))
                                            : picture.CreateFromHICON(static_cast<HICON>(image));
    if (valid && !(Style() & (SS_CENTERIMAGE | SS_REALSIZECONTROL)))
        SetWindowPos(m_window, nullptr, 0, 0, picture.GetWidth(), picture.GetHeight(),
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    Redraw();
    return reinterpret_cast<LRESULT>(old);
}

void Static::Paint(HDC dc) {
    const RECT rect = Client();
    if (Type() == SS_OWNERDRAW) {
        DrawByOwner(dc);
        return;
    }
    const HBRUSH brush = AskColors(dc, WM_CTLCOLORSTATIC);
    if (DrawShape(dc, rect))
        return;
    FillRect(dc, &rect, brush);
    if (Type() == SS_ICON || Type() == SS_BITMAP)
        DrawImage(dc, rect);
    else
        DrawLines(dc, rect);
}

void Static::DrawByOwner(HDC dc) {
    AskColors(dc, WM_CTLCOLORSTATIC);
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_STATIC;
    item.CtlID = static_cast<UINT>(GetDlgCtrlID(m_window));
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = IsEnabled() ? 0 : ODS_DISABLED;
    item.hwndItem = m_window;
    item.hDC = dc;
    item.rcItem = Client();
    SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

void Static::DrawImage(HDC dc, const RECT& rect) {
    CxImage image;
    const bool valid = Type() == SS_ICON ? image.CreateFromHICON(static_cast<HICON>(m_image))
                                         : image.CreateFromHBITMAP(static_cast<HBITMAP>(m_image));
    if (!valid)
        return;
    if (Style() & SS_CENTERIMAGE)
        image.Draw(dc, (rect.right - image.GetWidth()) / 2, (rect.bottom - image.GetHeight()) / 2);
    else
        image.Draw(dc, rect);
}

void Static::DrawLines(HDC dc, const RECT& rect) {
    const DWORD style = Style();
    UINT format =
        DT_EXPANDTABS | (style & SS_NOPREFIX ? DT_NOPREFIX : 0) | (style & SS_EDITCONTROL ? DT_EDITCONTROL : 0);
    switch (Type()) {
        case SS_CENTER:
            format |= DT_CENTER | DT_WORDBREAK | DT_EXTERNALLEADING;
            break;
        case SS_RIGHT:
            format |= DT_RIGHT | DT_WORDBREAK | DT_EXTERNALLEADING;
            break;
        case SS_SIMPLE:
            format |= DT_SINGLELINE;
            break;
        case SS_LEFTNOWORDWRAP:
            break;
        default:
            format |= DT_WORDBREAK | DT_EXTERNALLEADING;
            break;
    }
    if (style & SS_CENTERIMAGE)
        format = (format & ~DT_WORDBREAK) | DT_SINGLELINE | DT_VCENTER;
    switch (style & SS_ELLIPSISMASK) {
        case SS_ENDELLIPSIS:
            format = (format & ~DT_WORDBREAK) | DT_SINGLELINE | DT_END_ELLIPSIS;
            break;
        case SS_PATHELLIPSIS:
            format = (format & ~DT_WORDBREAK) | DT_SINGLELINE | DT_PATH_ELLIPSIS;
            break;
        case SS_WORDELLIPSIS:
            format = (format & ~DT_WORDBREAK) | DT_SINGLELINE | DT_WORD_ELLIPSIS;
            break;
        default:
            break;
    }
    DrawLabel(dc, Text(), rect, format, IsEnabled());
}

// Frames and bars without a text. False: it is something else.
bool Static::DrawShape(HDC dc, const RECT& rect) {
    RECT area = rect;
    switch (Type()) {
        case SS_BLACKRECT:
            FillColor(dc, rect, GetSysColor(COLOR_3DDKSHADOW));
            return true;
        case SS_GRAYRECT:
            FillColor(dc, rect, GetSysColor(COLOR_BTNSHADOW));
            return true;
        case SS_WHITERECT:
            FillColor(dc, rect, GetSysColor(COLOR_BTNHIGHLIGHT));
            return true;
        case SS_BLACKFRAME:
            FrameColor(dc, rect, GetSysColor(COLOR_3DDKSHADOW));
            return true;
        case SS_GRAYFRAME:
            FrameColor(dc, rect, GetSysColor(COLOR_BTNSHADOW));
            return true;
        case SS_WHITEFRAME:
            FrameColor(dc, rect, GetSysColor(COLOR_BTNHIGHLIGHT));
            return true;
        case SS_ETCHEDHORZ:
            FillColor(dc, {area.left, area.top, area.right, area.top + 1}, c_frameOff);
            return true;
        case SS_ETCHEDVERT:
            FillColor(dc, {area.left, area.top, area.left + 1, area.bottom}, c_frameOff);
            return true;
        case SS_ETCHEDFRAME:
            FrameColor(dc, rect, c_frameOff);
            return true;
        default:
            return false;
    }
}

}  // namespace
}  // namespace controls

void user::RegisterStatic() {
    controls::Register<controls::Static>("Static");
}
