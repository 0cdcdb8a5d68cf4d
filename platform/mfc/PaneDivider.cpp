/*
 * Runs the bar between the two parts of a split node. A press on it starts a message loop that
 * turns mouse moves into a new size for the node; a changed size makes the frame lay itself out
 * again. The object owns itself: the end of its window clears the node's pointer to it and deletes
 * it.
 */
#include "platform/mfc/DockTree.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/VisualManager.h"

IMPLEMENT_DYNAMIC(CPaneDivider, CWnd)

int CPaneDivider::m_nDefaultWidth = 4;

BEGIN_MESSAGE_MAP(CPaneDivider, CWnd)
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CPaneDivider::Create() {
    return CWnd::Create(nullptr, nullptr, WS_CLIPSIBLINGS, CRect(), &m_frame, 0);
}

void CPaneDivider::PostNcDestroy() {
    m_node.bar = nullptr;
    delete this;
}

void CPaneDivider::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    CMFCVisualManager::GetInstance()->OnDrawPaneDivider(&dc, this, area, FALSE);
}

BOOL CPaneDivider::OnSetCursor(CWnd*, UINT, UINT) {
    ::SetCursor(LoadCursor(nullptr, m_node.isSideBySide ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

// A loop of its own: Escape is for the drag, whoever has the keys.
void CPaneDivider::OnLButtonDown(UINT, CPoint grip) {
    // Kept in a local because a dispatched message may destroy the bar, and PostNcDestroy then
    // deletes this object. After that only locals may be used.
    const HWND window = m_hWnd;
    const int before = m_node.size;
    SetCapture();
    while (::GetCapture() == window) {
        MSG message;
        if (GetMessage(&message, nullptr, 0, 0) <= 0) {
            // The loop has swallowed WM_QUIT; posted again, it reaches the loop outside.
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        const bool isDragged = ::GetCapture() == window;  // waiting may have ended it, and the bar with it
        if (isDragged && message.message == WM_MOUSEMOVE) {
            // Both points are relative to the bar, which moves with the layout, so the difference
            // is only the way still to go.
            DragTo(CPoint(message.lParam) - grip);
        } else if (isDragged && message.message == WM_LBUTTONUP) {
            break;
        } else if (isDragged && message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) {
            SetSize(before);
            break;
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    if (::GetCapture() == window)
        ReleaseCapture();
}

// By how much the bar itself would move.
void CPaneDivider::DragTo(CSize way) {
    const CRect& area = m_node.rect;
    const CRect& bar = m_node.divider;
    const int cut = m_node.isSideBySide ? bar.left + way.cx - area.left : bar.top + way.cy - area.top;
    const int length = m_node.isSideBySide ? area.Width() : area.Height();
    const int width = m_node.isSideBySide ? bar.Width() : bar.Height();
    // In a length of 200 with a bar of 4, a cut at 150 gives 150 when the first part has the size,
    // else 200 - 4 - 150 = 46. The limits are 0 and 196.
    SetSize(max(0, min(m_node.isFirstSized ? cut : length - width - cut, length - width)));
}

void CPaneDivider::SetSize(int size) {
    if (size == m_node.size)
        return;
    m_node.size = size;
    m_frame.RecalcLayout();
}
