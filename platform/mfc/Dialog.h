#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/DataExchange.h"
#include "platform/mfc/Wnd.h"

// A dialog. Its controls stand in a table beside its code, registered by module and number:
//   constexpr DialogItem c_askItems[] = {{"Button", "确定", IDOK, 60, 30, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP}};
//   constexpr DialogTemplate c_ask{"新建", 0, 0, 170, 50, WS_POPUP | WS_CAPTION | WS_SYSMENU, c_askItems};
//   static const DialogResource c_res1002(ThisModule(), 1002, c_ask);
// The number is looked up in the module whose code constructs the dialog.
class CDialog : public CWnd {
    DECLARE_DYNAMIC(CDialog)

public:
    CDialog() = default;  // for Create
    explicit CDialog(UINT id, CWnd* parent = nullptr, HINSTANCE module = ThisModule())
        : m_nIDHelp(id), m_module(module), m_pParentWnd(parent) {}

    // A dialog that does not block. Without a parent given it belongs to the main window.
    virtual BOOL Create(UINT id, CWnd* parent = nullptr, HINSTANCE module = ThisModule());
    BOOL CreateIndirect(const DialogTemplate* dialog, CWnd* parent = nullptr, HINSTANCE module = ThisModule());
    using CWnd::Create;

    // Blocks the owner until EndDialog; its argument is the answer, -1 when the dialog could not be made.
    virtual INT_PTR DoModal();
    void EndDialog(int result);

    void NextDlgCtrl() const;
    void PrevDlgCtrl() const;
    void GotoDlgCtrl(CWnd* control);
    void SetDefID(UINT id) { SendMessage(DM_SETDEFID, id); }
    DWORD GetDefID() const { return static_cast<DWORD>(SendMessage(DM_GETDEFID)); }
    void MapDialogRect(RECT* rect) const { ::MapDialogRect(m_hWnd, rect); }

    virtual BOOL OnInitDialog();  // FALSE: the focus was set here
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    virtual void OnOK();  // saves the data and ends the dialog; a modeless one must destroy itself instead
    virtual void OnCancel();

    INT_PTR DoModalFrom(const DialogTemplate& dialog);

    afx_msg LRESULT HandleInitDialog(WPARAM wParam, LPARAM lParam);
    afx_msg void OnOKCommand() { OnOK(); }
    afx_msg void OnCancelCommand() { OnCancel(); }

    DECLARE_MESSAGE_MAP()

    UINT m_nIDHelp = 0;  // the template's number
    HINSTANCE m_module = nullptr;
    CWnd* m_pParentWnd = nullptr;

private:
    HWND CreateFrom(const DialogTemplate& dialog, HWND owner, HINSTANCE module);

    bool m_wantsCenter = false;
};

// A dialog with a background of its own.
class CDialogEx : public CDialog {
    DECLARE_DYNAMIC(CDialogEx)

public:
    CDialogEx() = default;
    explicit CDialogEx(UINT id, CWnd* parent = nullptr, HINSTANCE module = ThisModule())
        : CDialog(id, parent, module) {}

    void SetBackgroundColor(COLORREF color, BOOL repaint = TRUE);  // 0xFFFFFFFF: the system's
    void SetBackgroundImage(HBITMAP bitmap, BOOL repaint = TRUE);  // from the top left; stays the caller's

protected:
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

private:
    CBrush m_brush;
    HBITMAP m_image = nullptr;
};
