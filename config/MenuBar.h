#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "config/ToolBarButton.h"
#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

struct CMenuItem {
    int id = 0;  // command id, 16 bits
    int enabled = 1;
    int check = 0;
    CString command;  // the action after its first "."
    CString caption;
    CString extra;
    CString module;  // the action before its first "."
    CString grant;
    CString name;
};

struct CMenuTopButton {  // one entry of the menu bar
    CString caption;
    CString accessKey;
    HMENU menu = nullptr;
    std::unordered_map<WORD, CMenuItem*> items;  // of every depth, by command id
};

struct MenuButtonRecord {
    int id = 0;
    bool visible = true;
    CString caption, img, imgOver, imgDown, grant, param;
};

struct CToolBarLogo {
    int id = 0;
    CString img;
};

struct ToolBarRecord {
    double beginSize = 0;
    double endSize = 0;
    std::vector<CToolBarButton*> beginButtons;
    std::vector<CToolBarButton*> endButtons;
};

// Menu, buttons and tool bars at the top of the main window. Records belong to the settings but for those of a
// ToolBarRecord, which go back through ReleaseToolBar.
class IQxMenuBar {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetMainMenu(CPtrArray* out) = 0;                                                  // CMenuTopButton*
    virtual int SetItemSubMenu(CMenuTopButton** top, int entry, CPtrArray* items, int item) = 0;  // CMenuItem*
    virtual int RemoveMenuItems(CMenuTopButton** top, CWordArray* ids) = 0;  // an emptied menu becomes null
    virtual int SetMenuSubMenu(CMenuTopButton** top, int entry, CPtrArray* items) = 0;
    virtual int GetMenuButtons(CPtrArray* out) = 0;  // MenuButtonRecord*
    virtual int RemoveMenuButton(MenuButtonRecord** button) = 0;
    virtual MenuButtonRecord* GetCloseButton() = 0;
    virtual MenuButtonRecord* GetMaxButton() = 0;
    virtual MenuButtonRecord* GetRestoreButton() = 0;
    virtual MenuButtonRecord* GetMinButton() = 0;
    virtual int GetToolBar(const CString& name, ToolBarRecord* out) = 0;
    virtual void ReleaseToolBar(ToolBarRecord* toolBar) = 0;
    virtual int GetLogos(CPtrArray* out) = 0;  // CToolBarLogo*; replaces the list
    virtual const std::vector<std::string>& GetToolBarImageUrls() = 0;
    virtual MenuButtonRecord* GetShowButton() = 0;
    virtual MenuButtonRecord* GetHideButton() = 0;

protected:
    ~IQxMenuBar() = default;
};
