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
class IQxDockMng {
public:
    virtual int GetQuoteDockWnds(CStringArray* names, CStringArray* panelNames) = 0;
    virtual int GetTradeDockWnds(CStringArray* names, CStringArray* panelNames) = 0;
    virtual int GetDockGroupNames(CStringArray* out) = 0;
    virtual void GetDefaultGroup(CString* out) = 0;
    virtual int SetDefaultGroup(const CString& name) = 0;
    virtual int GetDockGroupWnds(const CString& group, CArray<DockWndInfo*>* out) = 0;
    virtual int SaveDockGroup(const CString& group, CArray<DockWndInfo*>* wnds) = 0;
    virtual int GetDockWndActiveGroup(const int& id, CString group) = 0;
    virtual int SetDockWndActiveGroup(const int& id, const int& activeGroup, CString group) = 0;
    virtual void GetDockWndAccountKey(CString* out, const int& id, CString group) = 0;
    virtual int SetDockWndAccountKey(const int& id, CString key, CString group) = 0;

protected:
    ~IQxDockMng() = default;
};
