#include "platform/mfc/DockTree.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/VisualManager.h"

IMPLEMENT_DYNAMIC(CPaneDivider, CWnd)

int CPaneDivider::m_nDefaultWidth = 4;

BEGIN_MESSAGE_MAP(CPaneDivider, CWnd)
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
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

void CPaneDivider::OnLButtonDown(UINT, CPoint point) {
    m_grip = point;
    SetCapture();
}

void CPaneDivider::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() != this)
        return;
    ClientToScreen(&point);
    m_frame.ScreenToClient(&point);
    const CRect& area = m_node.rect;
    const int cut = m_node.isSideBySide ? point.x - m_grip.x - area.left : point.y - m_grip.y - area.top;
    const int length = m_node.isSideBySide ? area.Width() : area.Height();
    const int width = m_node.isSideBySide ? m_node.divider.Width() : m_node.divider.Height();
    const int size = max(0, min(m_node.isFirstSized ? cut : length - width - cut, length - width));
    if (size == m_node.size)
        return;
    m_node.size = size;
    m_frame.RecalcLayout();
}

void CPaneDivider::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this)
        ReleaseCapture();
}
