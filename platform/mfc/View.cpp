/*
 * Gives a view its window class, paints it through the derived class's OnDraw and keeps its frame
 * informed. A click makes the view active, and OnActivateView then takes the focus.
 */
#include "platform/mfc/View.h"

#include "platform/mfc/Frame.h"

IMPLEMENT_DYNAMIC(CView, CWnd)

BEGIN_MESSAGE_MAP(CView, CWnd)
ON_WM_PAINT()
ON_WM_DESTROY()
ON_WM_MOUSEACTIVATE()
END_MESSAGE_MAP()

LPCSTR AfxFrameClass() {
    // No background brush, so Windows erases nothing and OnDraw has to cover the view.
    WNDCLASS windowClass{CS_DBLCLKS, ::DefWindowProc, 0, 0, nullptr, nullptr, LoadCursor(nullptr, IDC_ARROW), nullptr,
                         nullptr,    "AfxFrameOrView"};
    return AfxRegisterClass(&windowClass) ? windowClass.lpszClassName : nullptr;
}

BOOL CView::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass)
        create.lpszClass = AfxFrameClass();
    return create.lpszClass != nullptr;
}

void CView::OnPaint() {
    CPaintDC dc(this);
    OnDraw(&dc);
}

void CView::OnDestroy() {
    CFrameWnd* frame = GetParentFrame();
    // The view deletes itself after its window, so the frame must drop its pointer now.
    if (frame && frame->GetActiveView() == this)
        frame->SetActiveView(nullptr);
    CWnd::OnDestroy();
}

int CView::OnMouseActivate(CWnd* top, UINT hitTest, UINT message) {
    const int answer = CWnd::OnMouseActivate(top, hitTest, message);
    if (answer == MA_NOACTIVATE || answer == MA_NOACTIVATEANDEAT)
        return answer;
    // A click into a control of the view has its focus already; a click beside it must not take that away.
    const HWND focus = ::GetFocus();
    CFrameWnd* frame = GetParentFrame();
    if (frame && focus != m_hWnd && !::IsChild(m_hWnd, focus)) {
        if (frame->GetActiveView() == this)
            OnActivateView(TRUE, this, this);
        else
            frame->SetActiveView(this);
    }
    return answer;
}

void CView::OnActivateView(BOOL activate, CView* activated, CView*) {
    if (!activate || activated != this)
        return;
    const HWND active = ::GetActiveWindow();
    // Takes the focus only inside the active window; a view activated in a background window must
    // not pull the focus over.
    if (active == m_hWnd || ::IsChild(active, m_hWnd))
        SetFocus();
}
