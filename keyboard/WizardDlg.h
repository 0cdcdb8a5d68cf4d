/*
 * Declares a dialog that is also the region node of the list it draws, so the list can reach its
 * window through IRegionNode. The dialog is made once, then hidden and shown again rather than
 * destroyed. The order is construction, CreateWizard, then Attach, which sets the owner, the
 * window that gets the focus back and the tables to search.
 */
#pragma once

#include <memory>

#include "diagram/foundation/RegionNode.h"
#include "helpers/window/Ticker.h"
#include "keyboard/DataList.h"
#include "keyboard/SearchThread.h"
#include "platform/mfc/Mfc.h"

class CKeyboardWizardImpl;
class CKeyboardWizardDlg;

// The wizard's input line.
class CInputEditCtrl : public CEdit {
protected:
    afx_msg BOOL OnChange();
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnChar(UINT character, UINT repeat, UINT flags);
    // An empty handler, so the edit control's own menu does not open.
    afx_msg void OnContextMenu(CWnd*, CPoint) {}
    afx_msg UINT OnGetDlgCode() { return CEdit::OnGetDlgCode() | DLGC_WANTMESSAGE; }  // Enter opens, it ends nothing
    DECLARE_MESSAGE_MAP()
};

// Hides the wizard.
class CWizardCloseButton : public CButton {
public:
    void DrawItem(DRAWITEMSTRUCT* draw) override;
};

// The pop-up with the input line and the list of what was found.
class CKeyboardWizardDlg : public CDialog, public IRegionNode {
public:
    static constexpr UINT c_showCaught = 1036;  // the message that shows what SetSearchText got

    explicit CKeyboardWizardDlg(CKeyboardWizardImpl* service);
    ~CKeyboardWizardDlg() override;

    BOOL CreateWizard();
    void Attach(const KeyboardAttachInfo& info);
    void SetKeepOpenRect(const CRect& rect) { m_keepOpen = rect; }
    // Just stores the text; it is shown when c_showCaught arrives and OnShowCaught takes it.
    void SetSearchText(const CString& text) { m_caught = text; }
    void ShowInput(const CString& text);  // at most 16 bytes
    void ShowEmpty(int mode);
    BOOL OnListKey(UINT key, UINT repeat, UINT flags);  // TRUE: the key is the list's

    // Of the node methods down to UpdateClickHide, GetHWnd, Invalidate and the two for the capture
    // do something; the others give fixed answers or do nothing.
    CString GetLayerName() override { return CString(); }
    HWND GetHWnd() override { return m_hWnd; }
    int Reserved2(CString) override { return 1; }
    int SetDiagramMaximize(IDrawBase*, BOOL) override { return 1; }
    BOOL Invalidate(const RECT* rect, BOOL erase) override;
    BOOL SetCursor(UINT) override { return FALSE; }
    BOOL SetLayerParam(const CString&, const CString&) override { return TRUE; }
    IRequestCollector* CreateRequestCollector() override { return nullptr; }
    BOOL Reserved8(void*, void*, int) override { return TRUE; }
    void SendLayoutNotify(UINT, IDrawBaseParam*) override {}
    void SendDiagramMsg(UINT, IDrawBaseParam*, const CString&, const CString&, const CString&, BOOL) override {}
    void PostDiagramMsg(UINT, IDrawBaseParam*, const CString&, const CString&, const CString&, BOOL) override {}
    void* GetHostObject() override { return nullptr; }
    void SetStockList(const CCodePropertyArray&) override {}
    int GetStockList(CCodePropertyArray&) override { return 0; }
    int SetCurStockIndex(int, BOOL) override { return 1; }
    int SetCurStock(const common::CodeProperty*, BOOL) override { return 1; }
    void SetWindowCapture(ICaptureSink* sink) override;
    void ReleaseWindowCapture() override;
    void UpdateClickHide() override {}

protected:
    BOOL OnInitDialog() override;
    // Empty, because the base class would end the dialog on Enter.
    void OnOK() override {}
    // Hides instead of ending, so the window stays ready for the next showing.
    void OnCancel() override { ShowWindow(SW_HIDE); }

    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnSize(UINT kind, int width, int height);
    afx_msg void OnPaint();
    // Claims that the background is erased; OnPaint fills the whole client area, and erasing first
    // would flicker.
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg void OnActivate(UINT state, CWnd* other, BOOL minimized);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    afx_msg LRESULT OnInputChanged(WPARAM, LPARAM);
    afx_msg LRESULT OnSearchDone(WPARAM, LPARAM);
    afx_msg LRESULT OnShowCaught(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void Tell(WPARAM what);
    void GiveFocusBack();
    void EmptyList();
    void SearchAgain();

    // Not owned; has to outlive the dialog, which calls it from OnShowCaught.
    CKeyboardWizardImpl* m_service;
    CInputEditCtrl m_input;
    CWizardCloseButton m_close;
    CDrawDataList m_list;
    // Null until CreateWizard has made the window, and again from the start of the destructor.
    std::unique_ptr<CSearchThread> m_search;
    CTicker m_waiting{[this] { SearchAgain(); }};  // for the names of the securities, which come after the first login
    // Handed to Windows by OnCtlColor, so it lives as long as the dialog.
    CBrush m_inputBrush;
    CString m_caught;  // typed before the wizard had the focus
    CRect m_keepOpen;  // client coordinates of the owner
    HWND m_owner = nullptr;
    // Equal to the owner when Attach is given no window for it.
    HWND m_focusBack = nullptr;
    // Not owned; null while no one holds the capture through this node.
    ICaptureSink* m_capture = nullptr;
};
