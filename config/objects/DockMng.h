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
    int GetDockWndActiveGroup(const int& id, CString group) override;
    int SetDockWndActiveGroup(const int& id, const int& activeGroup, CString group) override;
    void GetDockWndAccountKey(CString* out, const int& id, CString group) override;
    int SetDockWndAccountKey(const int& id, CString key, CString group) override;

private:
    using Windows = std::vector<std::unique_ptr<DockWndInfo>>;

    int AddWindows(const char* path, CStringArray* names, CStringArray* panelNames);
    const Windows* GroupWindows(const CString& group);  // null: no such group
    DockWndInfo* FindWindow(int id, CString& group);    // an empty group becomes the default one
    TiXmlElement* OwnElement(int id, const CString& group);

    CConfigBase* m_file;
    std::map<CString, Windows> m_groups;
};
