#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "app/QXParam.h"

class CLayoutView;
class CValtriView;
class TiXmlElement;

// One window of a layout. Windows of modules free themselves, so a window that is gone counts as none.
struct CNodeWndDescription {
    CString caption;
    CString location;  // the id of the window, or "ChildLayout"
    CQXParam param;
    ILayoutWindow* childLayout = nullptr;

    bool IsChildLayout() const { return location == "ChildLayout"; }
    void SetWindow(IBizWindow* window);
    IBizWindow* GetWindow() const;
    HWND GetHwnd() const;

private:
    IBizWindow* m_window = nullptr;
    HWND m_hwnd = nullptr;
};

// A cell of a layout: split into two, or with one window, several behind tabs, or none.
struct CLayoutNode {
    enum Split { NoSplit = 0, Stacked = 1, SideBySide = 2 };

    char side = 0;  // L or T: the first cell of its parent
    int size = 0;   // pixels, 0: what the other one leaves
    bool draggable = true;
    std::unique_ptr<CLayoutNode> first;
    std::unique_ptr<CLayoutNode> second;
    CLayoutView* panel = nullptr;  // the view that shows it
    std::vector<std::unique_ptr<CNodeWndDescription>> windows;

    bool IsLeaf() const { return !first && !second; }
    Split GetSplitDirection() const;
    bool IsFirst() const { return side == 'L' || side == 'l' || side == 'T' || side == 't'; }
};

// A layout with its windows. Its file is NAME.xml, the user's own before the installed ones.
class CLayoutContext {
public:
    CLayoutContext(const CString& name, CValtriView* owner) : m_name(name), m_owner(owner) {}

    bool Load();
    bool Save(const CString& path) const;  // structure and windows only

    bool CreateWindows(CLayoutView* rootView);
    void FocusWindow() const;
    // With wParam 1 each window hears in lParam whether it is the shown one of its cell.
    void Broadcast(WPARAM wParam, LPARAM lParam, bool post) const;
    CLayoutNode* FindNodeByPanel(const CLayoutView* view);
    bool ContainsWindow(const IBizWindow* window) const;
    ILayoutWindow* FindLayoutWindow(const CString& caption) const;
    CValtriView* GetOwner() const { return m_owner; }
    // It should have windows, but none of their modules is there.
    bool IsHollow() const;

    static CString UserLayoutFile(const CString& name);  // empty: no name for a file

private:
    using Visit = std::function<bool(CLayoutNode&)>;  // false ends the walk
    static bool Walk(CLayoutNode& node, const Visit& visit);
    bool Walk(const Visit& visit) const { return Walk(m_root, visit); }

    bool CreateCell(CLayoutNode& node);
    void ChooseFocus(const CLayoutNode& node);
    static void ReadNode(CLayoutNode& node, TiXmlElement& element);
    static void ReadChildren(CLayoutNode& parent, TiXmlElement* first);

    const CString m_name;
    CValtriView* const m_owner;
    CString m_focusName;
    const CNodeWndDescription* m_focus = nullptr;
    mutable CLayoutNode m_root;
};
