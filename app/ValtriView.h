/*
 * Declares the panel host, which is the parent window of its layout views and the ILayoutWindow
 * through which their windows make requests. Each opened layout has a LayoutEntry in m_entries,
 * and m_current points to the one shown. An entry leaves the map only when its windows cannot be
 * created, so going back to a layout finds it as it was left.
 */
#pragma once

#include <map>
#include <memory>
#include <string>

#include "app/LayoutView.h"

// The host of a panel: keeps every layout that was opened in it and shows one of them.
class CValtriView : public CView, public ILayoutWindow {
    DECLARE_DYNCREATE(CValtriView)

public:
    // Owner "public_owner" and layout "Self" give "[public_owner]Self". The brackets keep an empty
    // owner visible: "[]Self".
    static CString KeyOf(const CString& owner, const CString& layout) { return "[" + owner + "]" + layout; }

    BOOL CreateIn(CWnd* parent);
    void ResizeTo(int width, int height);
    void NotifyWindows(WPARAM wParam, LPARAM lParam, bool post);  // of the shown layout
    CString GetCurrentLayout() const { return m_current ? m_current->name : CString(); }
    // False as well while no layout is open.
    bool IsHollow() const { return m_current && m_current->context.IsHollow(); }

    int OpenLayout(const CString& target, const CString& layout, const CString& owner, int activate,
                   int value) override;
    int ResizeHost(int width, int height) override;
    int RegisterLinkage(int message, IBizWindow* listener) override;
    int UnregisterLinkage(int message, IBizWindow* listener) override;
    CString GetWindowLayoutKey(IBizWindow* window) override;
    int SendLinkageMsg(int message, CLinkageParam* bag, int value, int post) override;
    int RegisterHotKey(int kind, int value1, int value2, IBizWindow* listener) override;
    int UnregisterHotKey(int value1, int value2, IBizWindow* listener) override;
    CString GetPanelName() override;
    int SetCaption(const CString& caption) override;

protected:
    // Empty, because the layout's view covers this window and does the drawing.
    void OnDraw(CDC*) override {}
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnSetFocus(CWnd* old);
    afx_msg int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

private:
    // One opened layout. The context takes the host as its owner, the view takes the context.
    struct LayoutEntry {
        LayoutEntry(const CString& name, CValtriView* owner) : name(name), context(name, owner) {}
        CString name;
        CLayoutContext context;
        // Not owned by the entry: GetLayout destroys the window itself before it erases the entry.
        CLayoutView* view = nullptr;
    };

    LayoutEntry* GetLayout(const CString& layout, const CString& owner);
    void Show(LayoutEntry& entry);
    int OpenChild(const CString& target, const CString& layout, const CString& owner, int activate, int value);

    std::map<std::string, std::unique_ptr<LayoutEntry>> m_entries;
    // Points into m_entries; null until the first layout has been opened, so its users test it.
    LayoutEntry* m_current = nullptr;
};
