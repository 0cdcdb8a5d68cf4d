/*
 * Paints push buttons, a link and a colour button through owner drawing. DrawItem lays down the
 * background and the edge, sets the text colour in the device context and then calls the virtual
 * OnDraw, so a derived kind replaces just the content. Pointer messages pass through WindowProc
 * into FollowPointer, which keeps m_isHot for the edge and feeds the tip. A click on the colour
 * button runs a popup with a message loop of its own, whose answer is a colour, CLR_DEFAULT for
 * the full dialog or CLR_INVALID for no choice.
 */
#include "platform/mfc/Buttons.h"

#include <utility>

#include "platform/gdi/Picture.h"
#include "platform/mfc/App.h"
#include "platform/mfc/ColorDialog.h"
#include "platform/mfc/Palette.h"

IMPLEMENT_DYNAMIC(CMFCButton, CButton)
IMPLEMENT_DYNAMIC(CMFCLinkCtrl, CMFCButton)
IMPLEMENT_DYNAMIC(CMFCColorButton, CMFCButton)

static constexpr COLORREF c_edge = RGB(171, 173, 179);

CMFCButton::~CMFCButton() {
    DropImage();
}

// The button's kind sits in the BS_TYPEMASK bits as one number, so the old kind is cleared before
// BS_OWNERDRAW goes in. Without that style the parent would get no WM_DRAWITEM and DrawItem would
// not run.
BOOL CMFCButton::PreCreateWindow(CREATESTRUCT& create) {
    create.style = static_cast<LONG>((create.style & ~BS_TYPEMASK) | BS_OWNERDRAW);
    return CButton::PreCreateWindow(create);
}

// Does the same for a window that already exists when it is attached, such as a dialog's item, as
// its style did not pass through PreCreateWindow.
void CMFCButton::PreSubclassWindow() {
    ModifyStyle(BS_TYPEMASK, BS_OWNERDRAW);
}

void CMFCButton::SetFaceColor(COLORREF color, BOOL redraw) {
    m_face = color;
    if (redraw && m_hWnd)
        Invalidate();
}

void CMFCButton::SetTextColor(COLORREF color) {
    m_text = color;
    if (m_hWnd)
        Invalidate();
}

// Destroys the handles only when they are owned, but forgets them in both cases. Owner and flag
// are shared by icon and bitmap, so whoever sets a new picture must set m_ownsImage again.
void CMFCButton::DropImage() {
    if (m_ownsImage) {
        DestroyIcon(m_icon);
        DeleteObject(m_bitmap);
    }
    m_icon = nullptr;
    m_bitmap = nullptr;
    if (m_hWnd)
        Invalidate();
}

// Giving the same icon again must not drop it, or the handle kept below would already be
// destroyed. Null is tested first because m_icon may be null while a bitmap is shown, and the
// comparison alone would leave that bitmap standing. The repaint asked for in DropImage comes
// later as a message and finds the new icon.
void CMFCButton::SetImage(HICON icon, BOOL autoDestroy) {
    if (!icon || icon != m_icon)
        DropImage();
    m_icon = icon;
    m_ownsImage = autoDestroy;
}

void CMFCButton::SetImage(HBITMAP bitmap, BOOL autoDestroy) {
    if (!bitmap || bitmap != m_bitmap)
        DropImage();
    m_bitmap = bitmap;
    m_ownsImage = autoDestroy;
}

// The tip window goes, and FollowPointer makes another with the new text at the next pointer
// message; with an empty text none is made.
void CMFCButton::SetTooltip(LPCSTR text) {
    m_tipText = text;
    m_tip.DestroyWindow();
}

void CMFCButton::SetMouseCursorHand() {
    m_cursor = LoadCursor(nullptr, IDC_HAND);
}

LRESULT CMFCButton::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // TRUE ends the handling here; otherwise the default handling would put the class's cursor
    // back.
    if (message == WM_SETCURSOR && m_cursor) {
        SetCursor(m_cursor);
        return TRUE;
    }
    if (message == WM_LBUTTONDBLCLK)  // a second click, which a button that is drawn by its owner would swallow
        message = WM_LBUTTONDOWN;
    if (message == WM_DESTROY)
        m_tip.DestroyWindow();
    if (message == WM_MOUSEMOVE || message == WM_MOUSELEAVE || message == WM_LBUTTONDOWN)
        FollowPointer(message, wParam, lParam);
    return CButton::WindowProc(message, wParam, lParam);
}

// The button itself asks to hear when the pointer leaves, and repaints then.
void CMFCButton::FollowPointer(UINT message, WPARAM wParam, LPARAM lParam) {
    m_isHot = message != WM_MOUSELEAVE;
    if (m_tipText.IsEmpty())
        return;
    // The tip is made at the first pointer message that finds a text, so buttons nobody points at
    // cost no second window.
    if (!m_tip.m_hWnd && m_tip.Create(this, TTS_ALWAYSTIP))
        m_tip.AddTool(this, m_tipText);
    // WindowProc gets only parts of the message, but the tip wants a whole MSG, so the cursor's
    // place on the screen is asked for anew.
    MSG relayed{m_hWnd, message, wParam, lParam, 0, {}};
    GetCursorPos(&relayed.pt);
    if (m_isHot)
        m_tip.RelayEvent(&relayed);
    else
        m_tip.Pop();
}

void CMFCButton::DrawItem(DRAWITEMSTRUCT* item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    CRect rect = item->rcItem;
    const UINT state = item->itemState;
    if (m_face != CLR_INVALID && !m_bTransparent) {
        dc.FillSolidRect(rect, m_face);
    } else {
        // The parent is asked as if for a label, so the button blends with its surroundings. The
        // parent may change the device context while answering, so background mode and text colour
        // are set after this.
        const LRESULT brush = GetParent()->SendMessage(WM_CTLCOLORSTATIC, WPARAM(item->hDC), LPARAM(m_hWnd));
        ::FillRect(dc, rect, brush ? reinterpret_cast<HBRUSH>(brush) : GetSysColorBrush(COLOR_BTNFACE));
    }
    const bool isLit = m_isHot || state & ODS_SELECTED;
    // A flat button gets its edge while hot or pressed, one without borders gets none, and the
    // other two styles have it at all times.
    if (m_nFlatStyle != BUTTONSTYLE_NOBORDERS && (isLit || m_nFlatStyle != BUTTONSTYLE_FLAT)) {
        const COLORREF edge = isLit ? GetSysColor(COLOR_HIGHLIGHT) : c_edge;
        dc.Draw3dRect(rect, edge, edge);
    }
    dc.SetBkMode(TRANSPARENT);
    if (state & ODS_DISABLED)
        dc.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
    else
        dc.SetTextColor(m_text == CLR_INVALID ? GetSysColor(COLOR_BTNTEXT) : m_text);
    OnDraw(&dc, rect, state);
    // The focus frame lies two pixels inside the edge and is drawn last, over the content.
    rect.DeflateRect(2, 2);
    if (m_bDrawFocus && state & ODS_FOCUS)
        dc.DrawFocusRect(rect);
}

void CMFCButton::OnDraw(CDC* dc, const CRect& rect, UINT state) {
    CString text;
    GetWindowText(text);
    CxImage picture;
    if (m_icon)
        picture.CreateFromHICON(m_icon);
    else
        picture.CreateFromHBITMAP(m_bitmap);
    // The gap of 4 is needed only between a picture and a text. In a button 100 wide with a
    // picture of 16 and a text of 40, room is 20, the picture starts at (100 - 20 - 40) / 2 = 20
    // and the text at 40. Content that is too wide starts at the left edge.
    const int room = picture.GetWidth() + (picture.IsValid() && !text.IsEmpty() ? 4 : 0);
    CRect area = rect;
    dc->DrawText(text, &area, DT_SINGLELINE | DT_CALCRECT);
    const int shift = state & ODS_SELECTED ? 1 : 0;
    const int left = rect.left + max(0, (rect.Width() - room - area.Width()) / 2) + shift;
    picture.Draw(*dc, left, rect.top + (rect.Height() - picture.GetHeight()) / 2 + shift);
    area.SetRect(left + room, rect.top + shift, rect.right, rect.bottom + shift);
    dc->DrawText(text, &area, DT_SINGLELINE | DT_VCENTER);
}

// --- A link ----------------------------------------------------------------------------------------------------------

CMFCLinkCtrl::CMFCLinkCtrl() {
    m_nFlatStyle = BUTTONSTYLE_NOBORDERS;
    m_bTransparent = TRUE;
    m_bDrawFocus = FALSE;
    // Stays until SetTextColor is called; a disabled link is still grey, as DrawItem looks at that
    // first.
    m_text = RGB(0, 102, 204);
    SetMouseCursorHand();
}

void CMFCLinkCtrl::OnDraw(CDC* dc, const CRect& rect, UINT) {
    LOGFONT description{};
    dc->GetCurrentFont()->GetLogFont(&description);
    description.lfUnderline = TRUE;
    CFont font;
    font.CreateFontIndirect(&description);
    // The old font must be back before the local one is destroyed, for GDI does not delete a font
    // that is still selected.
    CFont* before = dc->SelectObject(&font);
    CString text;
    GetWindowText(text);
    CRect area = rect;
    dc->DrawText(text, &area, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
    dc->SelectObject(before);
}

// --- A colour --------------------------------------------------------------------------------------------------------

namespace {

// Stands below the button while it has the mouse.
class CPalettePopup : public CWnd {
public:
    CPalettePopup(COLORREF color, const CString& other) : m_marked(color), m_other(other) {}

    // The chosen colour; CLR_DEFAULT for "other", CLR_INVALID for none.
    COLORREF Track(CWnd& button);

protected:
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    static constexpr CRect c_cells{4, 4, 164, 124}, c_otherCell{6, 126, 162, 148};

    void Place(const CWnd& button);
    COLORREF ColorAt(CPoint screen) const;

    COLORREF m_marked;
    const CString m_other;
};

BEGIN_MESSAGE_MAP(CPalettePopup, CWnd)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CPalettePopup::Place(const CWnd& button) {
    CRect below;
    button.GetWindowRect(&below);
    const CSize size(c_cells.right + 6, (m_other.IsEmpty() ? c_cells : c_otherCell).bottom + 6);
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(button, MONITOR_DEFAULTTONEAREST), &monitor);
    // Opens upwards when there is no room below: with a button from 900 to 924, a height of 154
    // and a work area ending at 1040, 924 + 154 is too much, so y becomes 746.
    const int y = below.bottom + size.cy > monitor.rcWork.bottom ? below.top - size.cy : below.bottom;
    SetWindowPos(&wndTopMost, min(below.left, monitor.rcWork.right - size.cx), y, size.cx, size.cy,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

COLORREF CPalettePopup::ColorAt(CPoint point) const {
    ScreenToClient(&point);
    return !m_other.IsEmpty() && c_otherCell.PtInRect(point) ? CLR_DEFAULT : palette::ColorAt(c_cells, point);
}

COLORREF CPalettePopup::Track(CWnd& button) {
    const LPCSTR kind = AfxRegisterWndClass(0, LoadCursor(nullptr, IDC_ARROW), GetSysColorBrush(COLOR_WINDOW));
    if (!CreateEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, kind, "", WS_POPUP | WS_BORDER, 0, 0, 0, 0,
                  button, nullptr))
        return CLR_INVALID;
    Place(button);
    // With the capture, clicks outside the popup arrive here too and can close it. Losing the
    // capture ends the loop.
    SetCapture();
    MSG message;
    while (::GetCapture() == m_hWnd && m_hWnd) {
        // GetMessage has taken WM_QUIT off the queue, so it is posted again for the loop outside.
        if (GetMessage(&message, nullptr, 0, 0) <= 0) {
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        const COLORREF under = ColorAt(message.pt);
        const UINT kind = message.message;
        if (kind == WM_KEYDOWN || kind == WM_RBUTTONDOWN || (kind == WM_LBUTTONDOWN && under == CLR_INVALID))
            break;
        // The choice falls on release, so one may press, slide to another cell and let go there.
        if (kind == WM_LBUTTONUP && under != CLR_INVALID)
            return under;
        if (kind == WM_MOUSEMOVE && under != CLR_INVALID && std::exchange(m_marked, under) != under)
            Invalidate();
        DispatchMessage(&message);
    }
    return CLR_INVALID;
}

void CPalettePopup::OnPaint() {
    CPaintDC dc(this);
    palette::Draw(dc, c_cells, m_marked);
    if (m_other.IsEmpty())
        return;
    CRect cell = c_otherCell;
    const COLORREF edge = m_marked == CLR_DEFAULT ? GetSysColor(COLOR_HIGHLIGHT) : c_edge;
    dc.Draw3dRect(cell, edge, edge);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(m_other, &cell, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

COLORREF AskPalette(CWnd& button, COLORREF color, const CString& other) {
    CPalettePopup popup(color, other);
    const COLORREF chosen = popup.Track(button);
    // Track returns with the window still up; destroying it also gives the mouse capture back.
    popup.DestroyWindow();
    return chosen;
}

}  // namespace

BEGIN_MESSAGE_MAP(CMFCColorButton, CMFCButton)
ON_CONTROL_REFLECT_EX(BN_CLICKED, OnClicked)
END_MESSAGE_MAP()

void CMFCColorButton::SetColor(COLORREF color) {
    m_color = color;
    if (m_hWnd)
        Invalidate();
}

void CMFCColorButton::OnDraw(CDC* dc, const CRect& rect, UINT state) {
    const CRect patch(rect.left + 4, rect.top + 4, rect.right - 15, rect.bottom - 4);
    if (!(state & ODS_DISABLED))
        dc->FillSolidRect(patch, m_color);
    dc->Draw3dRect(patch, c_edge, c_edge);
    // Three rows of 5, 3 and 1 pixels, each starting one further right, make an arrow pointing
    // down. Its colour is the text colour set by DrawItem, so it greys with the button.
    for (int row = 0; row < 3; ++row)
        dc->FillSolidRect(rect.right - 11 + row, rect.CenterPoint().y - 1 + row, 5 - 2 * row, 1, dc->GetTextColor());
}

// TRUE keeps the click from the parent.
BOOL CMFCColorButton::OnClicked() {
    COLORREF chosen = AskPalette(*this, m_color, m_other);
    if (chosen == CLR_DEFAULT) {
        CColorDialog dialog(m_color, CC_FULLOPEN, this);
        chosen = dialog.DoModal() == IDOK ? dialog.GetColor() : CLR_INVALID;
    }
    if (chosen == CLR_INVALID)
        return TRUE;
    // Comes before the return, for FALSE lets the click go on to the parent, which may then read
    // the new colour.
    SetColor(chosen);
    return FALSE;
}
