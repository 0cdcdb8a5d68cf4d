#pragma once

#include <cstdint>

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

struct DockWndInfo {
    char name[32];
    char panelName[32];
    int32_t id;
    int32_t activeGroup;
    char accountKey[32];
};

// Windows that can be docked into the main frame, and the user's groups of them. An empty group name means the
// default group. Records handed out die when their group is saved again.
// A window is known by its panel: the numbers of the windows change with the order in which they are opened. What is
// set for one that no group has yet makes the group and its record; 0: it could not be kept.
class IQxDockMng {
public:
    virtual int GetQuoteDockWnds(CStringArray* names, CStringArray* panelNames) = 0;
    virtual int GetTradeDockWnds(CStringArray* names, CStringArray* panelNames) = 0;
    virtual int GetDockGroupNames(CStringArray* out) = 0;
    virtual void GetDefaultGroup(CString* out) = 0;
    virtual int SetDefaultGroup(const CString& name) = 0;
    virtual int GetDockGroupWnds(const CString& group, CArray<DockWndInfo*>* out) = 0;
    virtual int SaveDockGroup(const CString& group, CArray<DockWndInfo*>* wnds) = 0;
    virtual int GetDockWndActiveGroup(const CString& panel, CString group) = 0;
    virtual int SetDockWndActiveGroup(const CString& panel, const int& activeGroup, CString group) = 0;
    virtual void GetDockWndAccountKey(CString* out, const CString& panel, CString group) = 0;
    virtual int SetDockWndAccountKey(const CString& panel, CString key, CString group) = 0;

protected:
    ~IQxDockMng() = default;
};
