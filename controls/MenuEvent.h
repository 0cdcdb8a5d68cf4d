#pragma once

#include <set>

#include "controls/Widgetra.h"
#include "platform/mfc/Menu.h"

class CMenuEvent;

class ICheckNotify {
public:
    virtual BOOL OnCheckMenu(CMenuEvent* menu, UINT id) = 0;  // TRUE: the menu stays open

protected:
    ~ICheckNotify() = default;
};

// A pop-up menu in which several check marks can be changed in one go.
class WIDGETRA_API CMenuEvent : public CMenu {
public:
    void AddCheckMenuID(UINT id) { m_checkable.insert(id); }
    void SetCheckNotify(ICheckNotify* notify) { m_notify = notify; }
    BOOL TrackPopupMenuEvent(UINT flags, int x, int y, CWnd* owner, const RECT* rect = nullptr);
    static LRESULT MenuInputFilter(int code, WPARAM wParam, LPARAM lParam);
    virtual BOOL OnMenuInput(MSG& message);

protected:
    int GetCurSelMenuID(int& state, HWND window, HMENU menu, POINT point, BOOL byPoint);

private:
    ICheckNotify* m_notify = nullptr;
    std::set<UINT> m_checkable;
};
