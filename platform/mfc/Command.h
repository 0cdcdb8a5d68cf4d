#pragma once

#include "platform/Types.h"
#include "platform/mfc/MessageMap.h"
#include "platform/mfc/Object.h"

class CCmdTarget;
class CMenu;
class CWnd;

// Codes of OnCmdMsg besides the notification codes of controls.
inline constexpr int CN_COMMAND = 0;
inline constexpr int CN_UPDATE_COMMAND_UI = -1;

// Filled instead of calling the handler: who would take a command.
struct AFX_CMDHANDLERINFO {
    CCmdTarget* pTarget = nullptr;
};

// A notification on its way to a handler; the answer goes back in the result.
struct AFX_NOTIFY {
    LRESULT* pResult;
    struct NMHDR* pNMHDR;
};

// Whatever takes commands: windows, views, documents, the application.
class CCmdTarget : public CObject {
    DECLARE_DYNAMIC(CCmdTarget)

public:
    // Offers a command, a control's notification or an update request to the message map. FALSE: nobody took it.
    virtual BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info);

    // The hour-glass; calls nest.
    void BeginWaitCursor();
    void EndWaitCursor();
    void RestoreWaitCursor();

    virtual const AFX_MSGMAP* GetMessageMap() const { return GetThisMessageMap(); }

protected:
    static const AFX_MSGMAP* GetThisMessageMap();
};

// The hour-glass while this object lives.
class CWaitCursor {
public:
    CWaitCursor();
    ~CWaitCursor();
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
    void Restore();
};

// How a menu item or a tool-bar button stands at the moment; handlers of ON_UPDATE_COMMAND_UI set it.
class CCmdUI {
public:
    virtual ~CCmdUI() = default;

    virtual void Enable(BOOL on = TRUE);
    virtual void SetCheck(int check = 1);  // 0 off, 1 on, 2 neither
    virtual void SetRadio(BOOL on = TRUE);
    virtual void SetText(const char* text);
    void ContinueRouting() { m_bContinueRouting = TRUE; }

    // Asks the target; without a handler for the command the item is greyed when disableIfNoHandler.
    BOOL DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler);

    UINT m_nID = 0;
    UINT m_nIndex = 0;  // place in the menu
    UINT m_nIndexMax = 0;
    CMenu* m_pMenu = nullptr;  // set for menu items
    CMenu* m_pSubMenu = nullptr;
    CWnd* m_pOther = nullptr;  // set for controls and bars
    BOOL m_bEnableChanged = FALSE;
    BOOL m_bContinueRouting = FALSE;
};
