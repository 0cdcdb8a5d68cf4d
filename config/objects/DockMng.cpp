#include "config/objects/DockMng.h"

#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {
constexpr char c_group[] = "//DockGroup";
constexpr char c_default[] = "//DefaultGroup";
}  // namespace

int CQXDockMngCfg::AddWindows(const char* path, CStringArray* names, CStringArray* panelNames) {
    for (const TiXmlElement* window : ChildrenOf(m_file->FindBuiltInNode(path))) {
        names->Add(TextOf(window, "name"));
        panelNames->Add(TextOf(window, "panelName"));
    }
    return static_cast<int>(names->GetSize());
}

int CQXDockMngCfg::GetQuoteDockWnds(CStringArray* names, CStringArray* panelNames) {
    return AddWindows("//AllDock/Quote", names, panelNames);
}

int CQXDockMngCfg::GetTradeDockWnds(CStringArray* names, CStringArray* panelNames) {
    return AddWindows("//AllDock/Trade", names, panelNames);
}

int CQXDockMngCfg::GetDockGroupNames(CStringArray* out) {
    for (const TiXmlElement* group : {m_file->FindNode(c_group, userLayer), m_file->FindBuiltInNode(c_group)}) {
        for (; group; group = group->NextSiblingElement("DockGroup"))
            out->Add(TextOf(group, "name"));
    }
    return static_cast<int>(out->GetSize());
}

void CQXDockMngCfg::GetDefaultGroup(CString* out) {
    *out = m_file->GetString(c_default, "name");
}

int CQXDockMngCfg::SetDefaultGroup(const CString& name) {
    return m_file->SetNodeString(m_file->AddUserNode(c_default), "name", name);
}

CQXDockMngCfg::Windows* CQXDockMngCfg::GroupWindows(const CString& group) {
    const auto known = m_groups.find(group);
    if (known != m_groups.end())
        return &known->second;
    TiXmlElement* element = m_file->FindNodeByAttr(c_group, "name", group);
    if (!element)
        return nullptr;
    Windows& windows = m_groups[group];
    for (const TiXmlElement* child : ChildrenOf(element)) {
        auto window = std::make_unique<DockWndInfo>();
        text::Copy(window->name, TextOf(child, "name").Str());
        text::Copy(window->panelName, TextOf(child, "panelName").Str());
        text::Copy(window->accountKey, TextOf(child, "AccountKey").Str());
        window->id = IntOf(child, "id");
        window->activeGroup = IntOf(child, "ActiveGroup");
        windows.push_back(std::move(window));
    }
    return &windows;
}

int CQXDockMngCfg::GetDockGroupWnds(const CString& group, CArray<DockWndInfo*>* out) {
    if (const Windows* windows = GroupWindows(group)) {
        out->RemoveAll();
        for (const auto& window : *windows)
            out->Add(window.get());
    }
    return static_cast<int>(out->GetSize());
}

int CQXDockMngCfg::WriteGroup(const CString& group, const CArray<DockWndInfo*>& windows) {
    TiXmlElement* element = m_file->AddUserNode(c_group, "name", group);
    if (!element)
        return 0;
    m_file->ClearChildren(element);
    for (const DockWndInfo* window : windows) {
        TiXmlElement* child = m_file->AddChild(element, "UserWnd");
        m_file->SetNodeString(child, "name", window->name);
        m_file->SetNodeString(child, "panelName", window->panelName);
        m_file->SetNodeInt(child, "id", window->id);
        m_file->SetNodeInt(child, "ActiveGroup", window->activeGroup);
        m_file->SetNodeString(child, "AccountKey", window->accountKey);
    }
    return 1;
}

int CQXDockMngCfg::WriteGroup(const CString& group) {
    CArray<DockWndInfo*> windows;
    GetDockGroupWnds(group, &windows);
    return WriteGroup(group, windows);
}

int CQXDockMngCfg::SaveDockGroup(const CString& group, CArray<DockWndInfo*>* wnds) {
    const int written = WriteGroup(group, *wnds);
    m_groups.erase(group);  // last: the windows may be our own records
    return written;
}

DockWndInfo* CQXDockMngCfg::FindWindow(const CString& panel, CString& group) {
    if (group.IsEmpty())
        GetDefaultGroup(&group);
    const std::string_view name = text::Cut(panel.Str(), sizeof(DockWndInfo::panelName) - 1);
    const Windows* windows = GroupWindows(group);
    for (size_t i = 0; windows && i < windows->size(); ++i) {
        if ((*windows)[i]->panelName == name)
            return (*windows)[i].get();
    }
    return nullptr;
}

DockWndInfo& CQXDockMngCfg::WindowToChange(const CString& panel, CString& group) {
    if (DockWndInfo* window = FindWindow(panel, group))
        return *window;
    if (group.IsEmpty()) {
        group = "默认";
        m_file->SetNodeString(m_file->AddUserNode(c_default), "name", group);
    }
    Windows* known = GroupWindows(group);
    DockWndInfo& window = *(known ? *known : m_groups[group]).emplace_back(std::make_unique<DockWndInfo>());
    text::Copy(window.panelName, panel.Str());
    return window;
}

int CQXDockMngCfg::GetDockWndActiveGroup(const CString& panel, CString group) {
    const DockWndInfo* window = FindWindow(panel, group);
    return window ? window->activeGroup : 0;
}

int CQXDockMngCfg::SetDockWndActiveGroup(const CString& panel, const int& activeGroup, CString group) {
    WindowToChange(panel, group).activeGroup = activeGroup;
    return WriteGroup(group);
}

void CQXDockMngCfg::GetDockWndAccountKey(CString* out, const CString& panel, CString group) {
    const DockWndInfo* window = FindWindow(panel, group);
    *out = window ? window->accountKey : "";
}

int CQXDockMngCfg::SetDockWndAccountKey(const CString& panel, CString key, CString group) {
    text::Copy(WindowToChange(panel, group).accountKey, key.Str());
    return WriteGroup(group);
}
