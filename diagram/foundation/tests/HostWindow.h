/*
 * Gives a test a real popup window in which one diagram can live. Show ties the two together; from
 * then on paint, mouse, wheel and key messages become direct calls on the diagram, and the
 * diagram's calls back through the region interface are counted or answered with a fixed value.
 * Until Show has run the diagram pointer is null and messages take the default way. The counters
 * and the last press result are public, so that a test can read them afterwards.
 */
#pragma once

#include "diagram/foundation/DrawBase.h"
#include "platform/mfc/Mfc.h"

// A window that hosts one diagram, and the region node that the diagram sees.
class HostWindow : public CWnd, public IRegionNode {
public:
    // The member initialisers have run before this body, so messages that CreateEx sends already
    // find a null diagram. Without CS_DBLCLKS Windows would send a second WM_LBUTTONDOWN in place
    // of WM_LBUTTONDBLCLK.
    explicit HostWindow(CSize size) {
        CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "host", WS_POPUP | WS_VISIBLE, CRect(CPoint(50, 50), size),
                 nullptr, 0);
    }
    ~HostWindow() override { DestroyWindow(); }

    // The node is set first, so that the diagram has its host when it gets its rectangle and
    // becomes visible. Only the pointer is kept and nothing here deletes it: the diagram must live
    // as long as messages can arrive.
    void Show(IDrawBase* shown) {
        diagram = shown;
        CRect client;
        GetClientRect(&client);
        diagram->SetRegionNode(this);
        diagram->SetRect(client);
        diagram->SetVisible(TRUE);
        // Qualified because the two-argument Invalidate below hides the one of CWnd; this repaint
        // is not counted.
        CWnd::Invalidate();
    }

    IDrawBase* diagram = nullptr;
    int invalidated = 0;
    int posted = 0;
    // Result of the latest left press; -1 until there has been one.
    int lastResult = -1;

    CString GetLayerName() override { return "layer"; }
    HWND GetHWnd() override { return m_hWnd; }
    int Reserved2(CString) override { return 0; }
    int SetDiagramMaximize(IDrawBase*, BOOL) override { return 0; }
    BOOL Invalidate(const RECT* rect, BOOL erase) override {
        ++invalidated;
        return ::InvalidateRect(m_hWnd, rect, erase);
    }
    BOOL SetCursor(UINT) override { return TRUE; }
    BOOL SetLayerParam(const CString&, const CString&) override { return TRUE; }
    IRequestCollector* CreateRequestCollector() override { return nullptr; }
    BOOL Reserved8(void*, void*, int) override { return FALSE; }
    void SendLayoutNotify(UINT, IDrawBaseParam*) override {}
    void SendDiagramMsg(UINT, IDrawBaseParam*, const CString&, const CString&, const CString&, BOOL) override {}
    void PostDiagramMsg(UINT, IDrawBaseParam*, const CString&, const CString&, const CString&, BOOL) override {
        ++posted;
    }
    void* GetHostObject() override { return nullptr; }
    void SetStockList(const CCodePropertyArray&) override {}
    int GetStockList(CCodePropertyArray&) override { return 0; }
    int SetCurStockIndex(int, BOOL) override { return 0; }
    int SetCurStock(const common::CodeProperty*, BOOL) override { return 0; }
    void SetWindowCapture(ICaptureSink*) override {}
    void ReleaseWindowCapture() override {}
    void UpdateClickHide() override {}

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        const CPoint at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
        const UINT flags = static_cast<UINT>(wParam);
        if (!diagram)
            return CWnd::WindowProc(message, wParam, lParam);
        switch (message) {
            case WM_PAINT: {
                CPaintDC dc(this);
                diagram->Draw(&dc);
                diagram->DrawOverlay(&dc);
                return 0;
            }
            case WM_MOUSEMOVE:
                return diagram->MouseMove(flags, at, nullptr);
            case WM_LBUTTONDOWN:
                return lastResult = diagram->MouseDown(flags, at, nullptr);
            case WM_LBUTTONDBLCLK:
                return diagram->MouseDBDown(flags, at, nullptr);
            case WM_RBUTTONDOWN:
                return diagram->RButtonDown(flags, at, m_hWnd, nullptr);
            case WM_LBUTTONUP:
                return diagram->MouseUp(flags, at, nullptr);
            case WM_MOUSEWHEEL:
                // The cast keeps the sign: a turn of -120 arrives as 65416 in the high word and
                // becomes -120 again.
                return diagram->OnMouseWheel(flags, static_cast<short>(HIWORD(wParam)), at);
            case WM_KEYDOWN:
                // For a key message wParam is the virtual key, so flags holds the key here.
                return diagram->OnKey(flags, 1, 0);
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
};
