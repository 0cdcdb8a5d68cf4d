#pragma once

#include <map>
#include <memory>
#include <vector>

#include "config/DockMng.h"
#include "config/core/ConfigBase.h"

class CQXDockMngCfg final : public IQxDockMng {
public:
    explicit CQXDockMngCfg(CConfigBase* file) : m_file(file) {}

    int GetQuoteDockWnds(CStringArray* names, CStringArray* panelNames) override;
    int GetTradeDockWnds(CStringArray* names, CStringArray* panelNames) override;
    int GetDockGroupNames(CStringArray* out) override;
    void GetDefaultGroup(CString* out) override;
    int SetDefaultGroup(const CString& name) override;
    int GetDockGroupWnds(const CString& group, CArray<DockWndInfo*>* out) override;
    int SaveDockGroup(const CString& group, CArray<DockWndInfo*>* wnds) override;
    int GetDockWndActiveGroup(const CString& panel, CString group) override;
    int SetDockWndActiveGroup(const CString& panel, const int& activeGroup, CString group) override;
    void GetDockWndAccountKey(CString* out, const CString& panel, CString group) override;
    int SetDockWndAccountKey(const CString& panel, CString key, CString group) override;

private:
    using Windows = std::vector<std::unique_ptr<DockWndInfo>>;

    int AddWindows(const char* path, CStringArray* names, CStringArray* panelNames);
    Windows* GroupWindows(const CString& group);                        // null: no such group
    DockWndInfo* FindWindow(const CString& panel, CString& group);      // an empty group becomes the default one
    DockWndInfo& WindowToChange(const CString& panel, CString& group);  // made when missing
    int WriteGroup(const CString& group, const CArray<DockWndInfo*>& windows);
    int WriteGroup(const CString& group);

    CConfigBase* m_file;
    std::map<CString, Windows> m_groups;
};
