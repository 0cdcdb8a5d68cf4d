#pragma once

#include "platform/Types.h"

// The menu-bar plug-in's tool bar: service "Navrail.ToolBar".
class IToolBar {
public:
    virtual BOOL IsCreated(const char* button, int flag) = 0;
    virtual BOOL IsCreated2(int reserved) = 0;
    virtual void HideToolBar() = 0;
    virtual void ShowToolBar() = 0;
    virtual int IsToolBarShown() = 0;
    virtual void SelectButton(const char* button) = 0;
    virtual void RefreshButtons() = 0;
    virtual int IsAutoHide() = 0;

protected:
    ~IToolBar() = default;
};

// The check marks and buttons of its menu bar: service "Navrail.MenuBar".
class IMenuBar {
public:
    virtual int SetItemState(const char* action, int state, const char* extra) = 0;  // 1: it changed
    virtual int GetItemState(const char* action, const char* extra) = 0;
    virtual void SelectMenu(int on) = 0;

protected:
    ~IMenuBar() = default;
};
