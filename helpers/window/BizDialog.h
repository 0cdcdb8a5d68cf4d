#pragma once

#include <vector>

#include "app/MainWnd.h"
#include "keyboard/Keyboard.h"
#include "platform/mfc/Mfc.h"

// The base of the windows that modules make for the main program's layouts: a dialog that does not block and knows
// its main window, its layout cell and its parameters. What the main program sends arrives as virtual operations;
// typed keys go to the keyboard wizard first.
class CQXBizDialog : public CDialogEx, public IBizWindow {
public:
    // With autoDelete the object ends with its window. The template is looked up in the calling module.
    explicit CQXBizDialog(UINT id, CWnd* parent = nullptr, int autoDelete = 1, HINSTANCE module = ThisModule());

    HWND GetHwnd() override { return m_hWnd; }
    int Init(IMainWnd* mainWnd, ILayoutPanel* panel, IQXParam* param) override;
    ILayoutPanel* GetLayoutPanel() override { return m_layoutPanel; }

    BOOL PreTranslateMessage(MSG* message) override;

    // To the windows of the layout that registered for the message. The bag stays the caller's.
    virtual int SendLinkageMsg(int message, CLinkageParam* bag);
    virtual int PostLinkageMsg(int message, CLinkageParam* bag);  // -1: there is no layout to send it through

    virtual BOOL OnIdentify() { return TRUE; }  // the user picked this window while asking for names
    virtual BOOL OnBizInit();                   // main window, cell and parameters are known
    virtual void OnBizActivate(BOOL) {}         // became the shown tab of its cell, or no longer is
    virtual void OnBizNotify(LPARAM) {}
    virtual void OnBizSetFocus() {}
    virtual BOOL OnLinkageMsg(CLinkageParam*) { return FALSE; }
    virtual void OnPanelShow(LPARAM) {}  // the panel around was shown in this mode
    virtual void OnBizTimeout() {}
    virtual void OnLayoutParam(LPARAM) {}  // the layout was opened with these parameters
    virtual void OnKeyboardStock(LPARAM) {}
    // The wizard opens a security by itself; a number key is the pages' to run.
    virtual BOOL OnKeyboardCommand(WPARAM kind, LPARAM value);
    virtual BOOL GetKeyboardContext(KeyboardAttachInfo*) { return TRUE; }  // FALSE: no wizard here
    virtual int OnNotifyEvent(WPARAM, LPARAM) { return 0; }

    // Linkage messages that OnLinkageMsg wants to hear of, until the window is destroyed.
    void RegisterLinkage(int message);

protected:
    void OnOK() override;
    void OnCancel() override {}  // Escape never closes a window of a layout
    void PostNcDestroy() override;

    ILayoutWindow* GetLayoutHost() const { return m_layoutPanel ? m_layoutPanel->GetLayoutWindow() : nullptr; }
    bool OfferToKeyboard(MSG* message);  // true: the wizard took the key

    afx_msg LRESULT OnWindowNotice(WPARAM code, LPARAM value);
    afx_msg LRESULT OnLinkageNotify(WPARAM bag, LPARAM value);
    afx_msg LRESULT OnKeyboardNotify(WPARAM kind, LPARAM value);
    afx_msg LRESULT OnFrameEvent(WPARAM event, LPARAM data);
    afx_msg void OnDestroy();  // a derived window's own one calls it
    DECLARE_MESSAGE_MAP()

    int m_autoDelete;
    ILayoutPanel* m_layoutPanel = nullptr;
    IQXParam* m_params = nullptr;
    IMainWnd* m_mainWnd = nullptr;
    IKeyboard* m_keyboard = nullptr;
    KeyboardAttachInfo m_keyboardAttach;
    int m_activating = 0;  // while OnBizActivate runs because a tab was chosen

private:
    std::vector<int> m_linkages;
};
