#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "config/MenuBar.h"
#include "helpers/window/Mailbox.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Mfc.h"

class CLinkageParam;
class IMainWnd;
class IQXInterfaceMng;
class IQxMenuBar;
class IQxQuoteSys;

// The "id" of a MenuBar.xml button.
enum MenuBarButton {
    Button_Close = 1,
    Button_Maximize = 2,
    Button_Minimize = 3,
    Button_ToolBar = 4,
    Button_Quotes = 5,
    Button_Information = 7,
    Button_Program = 8,
    Button_OtherProgram = 11,
    Button_Trade = 12,
    Button_BrokersPage = 14,
    Button_Page = 89,
    Button_FirstOfPair = 90,
    Button_Browser = 91,
    Button_SecondOfPair = 92
};

// The main window's caption: its menus from the left, the window buttons from the right, a logo between them.
// The rest of the strip moves the main window.
class CDlgMenuBar : public CDialog {
public:
    static constexpr int c_height = 31;

    CDlgMenuBar();
    ~CDlgMenuBar() override;

    BOOL CreateBar(CWnd* parent);
    int OnLinkage(CLinkageParam* bag);  // 1
    // The first item with this "module.command" and extra text.
    int FindMenuItem(const CString& action, const CString& extra, CMenuTopButton** top, CMenuItem** item);
    int SetItemState(const CString& action, int state, const CString& extra);
    void UpdateWindowButton();
    void SetButtonPairState(int on);
    int HandleBtnDown(int button, int index);

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}

    afx_msg void OnSize(UINT kind, int width, int height);
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonUp(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg void OnMenuSelect(UINT item, UINT flags, HMENU menu);
    afx_msg void OnInitMenuPopup(CMenu* popup, UINT index, BOOL system);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    struct Button {
        MenuButtonRecord* record;
        std::shared_ptr<CxImage> normal, over, down;
        CRect rect;
    };
    struct Caption {
        CMenuTopButton* menu;
        CRect rect;
    };

    // Menus and buttons of the settings
    void LoadMenus();
    void FilterMenuItems();
    void RemoveEndedCampaigns(CMenuTopButton* menu);
    static bool IsMainWindowZoomed();
    void BuildButtons();
    void LoadLogo();
    Button MakeButton(MenuButtonRecord* record) const;
    Button* FindButton(int id);

    // Where everything stands
    void Arrange();
    void ArrangeButtons(const CRect& client);
    void ArrangeCaptions(const CRect& client);
    void ArrangeLogo(const CRect& client);
    int ButtonsLeft(const CRect& client) const;
    int CaptionAt(CPoint point) const;
    int ButtonAt(CPoint point) const;
    void DrawCaptions(CDC& dc);
    void DrawButtons(CDC& dc);
    void DrawLineWarning(CDC& dc, const CRect& client, const CString& trouble);
    void SetCurrentMenu(int index);
    void Redraw(const CRect& rect);

    // Open menus
    // Opens menus from the current caption on. The chosen item, of the menu m_dispatchMenu; null when there is none
    // or the bar is gone.
    CMenuItem* TrackMenus();
    void SwitchMenuTo(int index);
    void InstallKeyHook();
    void RemoveKeyHook();
    bool FilterMenuInput(const MSG& message);
    bool OnMenuKeyDown(UINT key);
    static LRESULT MenuInputFilter(int code, WPARAM wParam, LPARAM lParam);
    static LRESULT MenuKeyboardProc(int code, WPARAM wParam, LPARAM lParam);

    // What choosing does
    void Dispatch(const CMenuTopButton& top, CMenuItem& item);
    void Execute(const CMenuItem& item);
    void ApplyPanelRules(const CMenuTopButton& top, CMenuItem& item);
    void FollowViewSwitch(CMenuItem& item);
    void ShowPanel(const CString& panel, int mode);
    CString ButtonParam(int id);

    // Lists that exist only while the program runs
    using Entries = std::vector<std::unique_ptr<CMenuItem>>;
    void RebuildDynamicMenus(const CString& caption);  // empty: all
    void FillLists(CMenuTopButton& top, const CString& caption = "");
    Entries ListEntries(const CMenuItem& item) const;

    IQXInterfaceMng* m_settings = nullptr;
    IQxMenuBar* m_menuSettings = nullptr;
    std::vector<Caption> m_captions;
    std::vector<Button> m_buttons;
    std::shared_ptr<CxImage> m_logo;
    CMailbox m_mailbox;
    CRect m_logoRect, m_separatorRect;
    std::map<int, std::string> m_lists;  // what the lists were filled with, by the number of their entry
    int m_currentMenu = -1, m_nextMenu = -1, m_dispatchMenu = -1;
    bool m_tracking = false;
    bool m_atLeaf = true;          // the selected item has no sub-menu
    HMENU m_selectedIn = nullptr;  // the pop-up in which it stands
    CPoint m_lastPoint;
    int m_hotButton = -1, m_pressedButton = -1;
    HHOOK m_keyHook = nullptr;
};
