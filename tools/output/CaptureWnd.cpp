/*
 * Covers the monitors with a still picture of themselves, lets the user draw, move and resize a
 * rectangle on it, and saves that part as a bitmap. Start creates the window hidden and sets a
 * timer, whose tick calls Freeze to take the picture and show the window. From there m_state goes
 * from Empty through Drawing to Chosen, and m_heldEdges tells Follow which edges to move while the
 * button is down. A double click inside the rectangle leads to Save; Escape or a successful save
 * destroys the window, and OnDestroy releases the picture.
 */
#include "tools/output/CaptureWnd.h"

#include <algorithm>
#include <utility>

#include "helpers/text/StringTableRef.h"
#include "lang/Lexicana.h"
#include "platform/mfc/FileDialog.h"
#include "platform/user/Desktop.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"
#include "tools/output/Pictures.h"

namespace {

constexpr UINT c_delay = 300, c_cursorId = 3152, c_hintId = 101;
constexpr int c_grip = 4;
constexpr RECT c_hintText{5, 26, 168, 144};  // below the head of the hint's picture
constexpr COLORREF c_frameColor = RGB(0, 160, 255);

}  // namespace

BEGIN_MESSAGE_MAP(CCaptureWnd, CWnd)
ON_WM_TIMER()
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONUP()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CCaptureWnd::Start() {
    // The origin is negative when a monitor stands left of or above the main one. The popup has no
    // border, so client points serve directly as pixels of m_desktop.
    const CRect desktop(CPoint(GetSystemMetrics(SM_XVIRTUALSCREEN), GetSystemMetrics(SM_YVIRTUALSCREEN)),
                        CSize(GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN)));
    // Without WS_VISIBLE the window stays out of its own picture. A second Start during a capture
    // does nothing.
    if (!m_hWnd && CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, AfxRegisterWndClass(CS_DBLCLKS), "截屏",
                            WS_POPUP | WS_CLIPCHILDREN, desktop, nullptr, 0))
        SetTimer(1, c_delay);
}

void CCaptureWnd::OnTimer(UINT_PTR id) {
    KillTimer(id);
    Freeze();
}

void CCaptureWnd::Freeze() {
    CBitmap desktop;
    if (!desktop.Attach(CaptureDesktop()) || !m_desktop.CreateFromHBITMAP(desktop)) {
        DestroyWindow();
        return tools::Tell("无法截取屏幕！");
    }
    m_cursor = static_cast<HCURSOR>(LanguagePicture(c_cursorId, IMAGE_CURSOR));
    // The object can serve for several captures, so what the last one left is reset.
    m_state = Empty;
    m_chosen.SetRectEmpty();
    m_heldEdges = 0;
    m_hint.Create(WS_CHILD | WS_VISIBLE | ES_MULTILINE | ES_READONLY, CRect(CPoint(10, 10), CSize(172, 146)), this,
                  c_hintId);
    m_hint.SetFont(CFont::FromHandle(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT))));
    m_hint.SetRect(&c_hintText);
    m_hint.LoadBackground();
    CPoint pointer;
    GetCursorPos(&pointer);
    ScreenToClient(&pointer);
    ShowHint(pointer);
    Show();
}

void CCaptureWnd::Show() {
    ShowWindow(SW_SHOW);
    SetForegroundWindow();
    SetFocus();
}

void CCaptureWnd::OnDestroy() {
    m_desktop.Destroy();
    if (m_cursor)
        DestroyCursor(std::exchange(m_cursor, nullptr));
    CWnd::OnDestroy();
}

BOOL CCaptureWnd::PreTranslateMessage(MSG* message) {
    if (message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
        return FALSE;
    DestroyWindow();
    return TRUE;
}

void CCaptureWnd::ShowHint(CPoint pointer) {
    CString hint = QuoteText(m_state == Empty ? c_drawAreaText : m_state == Drawing ? c_endAreaText : c_adjustAreaText);
    hint = hint.TrimLeft("\r\n").TrimRight();
    hint.AppendFormat("\r\n%s(%d,%d)", QuoteText(c_cornerText), m_chosen.left, m_chosen.top);
    hint.AppendFormat("\r\n%s%d×%d", QuoteText(c_areaSizeText), m_chosen.Width(), m_chosen.Height());
    hint.AppendFormat("\r\n%s(%d,%d)", QuoteText(c_pointerText), pointer.x, pointer.y);
    m_hint.SetWindowText(hint);
    // The text is drawn without a background, so the old one goes away only if the whole control
    // is erased.
    m_hint.Invalidate();
}

void CCaptureWnd::OnPaint() {
    CPaintDC dc(this);
    m_desktop.Draw(dc);
    if (m_chosen.IsRectEmpty())
        return;
    dc.Draw3dRect(&m_chosen, c_frameColor, c_frameColor);
    const CPoint middle = m_chosen.CenterPoint();
    // Eight grips, at the corners and the middles of the sides. Right and bottom lie just outside
    // a CRect, hence the - 1: from 100 to 200 they stand at 100, 150 and 199.
    for (const int x : {m_chosen.left, middle.x, m_chosen.right - 1}) {
        for (const int y : {m_chosen.top, middle.y, m_chosen.bottom - 1}) {
            if (CPoint(x, y) != middle)
                dc.FillSolidRect(x - 2, y - 2, 5, 5, c_frameColor);
        }
    }
}

// Combines a horizontal and a vertical edge, each within 4 pixels to either side of the frame. For
// a rectangle from 100 to 200 both ways, (98, 150) gives Left, (98, 98) gives Left | Top = 3, and
// (150, 150) gives Inside, whose 15 is all four edges and so moves the whole. Where it is too
// narrow to tell, Left and Top win.
int CCaptureWnd::EdgesAt(CPoint point) const {
    CRect reach = m_chosen;
    reach.InflateRect(c_grip, c_grip);
    if (m_state != Chosen || !reach.PtInRect(point))
        return 0;
    const int across = point.x < m_chosen.left + c_grip ? Left : point.x >= m_chosen.right - c_grip ? Right : 0;
    const int down = point.y < m_chosen.top + c_grip ? Top : point.y >= m_chosen.bottom - c_grip ? Bottom : 0;
    return across | down ? across | down : Inside;
}

BOOL CCaptureWnd::OnSetCursor(CWnd*, UINT, UINT) {
    CPoint pointer;
    GetCursorPos(&pointer);
    ScreenToClient(&pointer);
    const int edges = EdgesAt(pointer);
    const LPCSTR shape = edges == Inside                                      ? IDC_SIZEALL
                         : edges == Left || edges == Right                    ? IDC_SIZEWE
                         : edges == Top || edges == Bottom                    ? IDC_SIZENS
                         : edges == (Left | Top) || edges == (Right | Bottom) ? IDC_SIZENWSE
                         : edges                                              ? IDC_SIZENESW
                                                                              : IDC_CROSS;
    SetCursor(!edges && m_cursor ? m_cursor : LoadCursor(nullptr, shape));
    return TRUE;
}

void CCaptureWnd::OnLButtonDown(UINT, CPoint point) {
    m_heldEdges = EdgesAt(point);
    // A new rectangle begins without size and grows by its right and bottom edges. A press outside
    // an existing one holds nothing and leaves it as it is.
    if (m_state == Empty) {
        m_state = Drawing;
        m_chosen = CRect(point, point);
        m_heldEdges = Right | Bottom;
    }
    m_pressed = point;
    m_chosenAtPress = m_chosen;
    if (m_heldEdges)
        SetCapture();
    ShowHint(point);
}

void CCaptureWnd::Follow(CPoint point) {
    const CRect desktop(0, 0, m_desktop.GetWidth(), m_desktop.GetHeight());
    // Counts from the rectangle at the press, not from the last move, so edges that were cut off
    // or crossed come back with the pointer. A left edge dragged from 100 to 230, past a right
    // edge at 200, becomes 200 to 230 by NormalizeRect.
    CRect moved = m_chosenAtPress;
    int dx = point.x - m_pressed.x, dy = point.y - m_pressed.y;
    // A whole move is held back at the border to keep its size; a pulled edge is cut by
    // IntersectRect instead.
    if (m_heldEdges == Inside) {
        dx = std::clamp<int>(dx, -moved.left, desktop.right - moved.right);
        dy = std::clamp<int>(dy, -moved.top, desktop.bottom - moved.bottom);
    }
    moved.left += m_heldEdges & Left ? dx : 0;
    moved.right += m_heldEdges & Right ? dx : 0;
    moved.top += m_heldEdges & Top ? dy : 0;
    moved.bottom += m_heldEdges & Bottom ? dy : 0;
    moved.NormalizeRect();
    m_chosen.IntersectRect(&moved, &desktop);
    Invalidate(FALSE);
}

void CCaptureWnd::OnMouseMove(UINT, CPoint point) {
    if (m_heldEdges)
        Follow(point);
    ShowHint(point);
}

void CCaptureWnd::OnLButtonUp(UINT, CPoint point) {
    if (!m_heldEdges)
        return;
    Follow(point);
    m_heldEdges = 0;
    ReleaseCapture();
    // A click without a drag leaves no area, and the next press starts anew.
    m_state = m_chosen.IsRectEmpty() ? Empty : Chosen;
    ShowHint(point);
}

void CCaptureWnd::OnRButtonUp(UINT, CPoint point) {
    if (m_heldEdges)
        return;
    m_state = Empty;
    m_chosen.SetRectEmpty();
    Invalidate(FALSE);
    ShowHint(point);
}

// With CS_DBLCLKS the second press arrives here instead of in OnLButtonDown, so it is passed on
// when it is not meant for saving.
void CCaptureWnd::OnLButtonDblClk(UINT flags, CPoint point) {
    if (m_state == Chosen && m_chosen.PtInRect(point))
        Save();
    else
        OnLButtonDown(flags, point);
}

// No dialog could stand above this window, so it steps aside for them.
void CCaptureWnd::Save() {
    ShowWindow(SW_HIDE);
    CFileDialog ask(FALSE, "bmp", nullptr, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, "图片文件(*.bmp)|*.bmp||",
                    tools::ParentOrMain(nullptr));
    // Cancelling, like a failed write below, brings the window back with its rectangle for another
    // try.
    if (ask.DoModal() != IDOK)
        return Show();
    CxImage part;
    m_desktop.Crop(m_chosen.left, m_chosen.top, m_chosen.right, m_chosen.bottom, &part);
    if (!WriteBitmap(ask.GetPathName().Str(), part)) {
        tools::Tell(QuoteText(c_exportFailedText));
        return Show();
    }
    DestroyWindow();
    tools::Tell(QuoteText(c_savedText));
}
