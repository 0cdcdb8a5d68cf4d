#pragma once

#include <memory>
#include <vector>

#include "platform/mfc/DockablePane.h"

class DockTree;
struct DockNode;

// How places are shown while a pane is dragged: marked, in every mode.
enum AFX_DOCK_TYPE { DT_UNDEFINED = 0, DT_IMMEDIATE = 1, DT_STANDARD = 2, DT_SMART = 0x80 };

// The bar between two docked panes. Dragged, it gives to the one side what it takes from the other.
class CPaneDivider : public CWnd {
    DECLARE_DYNAMIC(CPaneDivider)

public:
    static int m_nDefaultWidth;  // pixels

    CPaneDivider(CFrameWndEx& frame, DockNode& node) : m_frame(frame), m_node(node) {}
    BOOL Create();

protected:
    void PostNcDestroy() override;
    afx_msg void OnPaint();
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    void DragTo(CSize way);
    void SetSize(int size);

    CFrameWndEx& m_frame;
    DockNode& m_node;
};

// The panes of a frame. Each one docked cuts its strip from what the earlier ones left, so the first has the whole
// side; what remains in the middle is the frame's client window.
class CDockingManager {
public:
    explicit CDockingManager(CFrameWndEx& frame);
    ~CDockingManager();
    CDockingManager(const CDockingManager&) = delete;
    CDockingManager& operator=(const CDockingManager&) = delete;

    static void SetDockingMode(AFX_DOCK_TYPE) {}

    BOOL EnableDocking(DWORD sides);
    // At the side of its alignment, as wide or high as the rectangle; without one as it is.
    void DockPane(CDockablePane* pane, const RECT* rect = nullptr);
    // Where it was docked last, after it floated or was a page.
    void PutBack(CDockablePane* pane);
    void ResizePane(CDockablePane* pane, CSize size);  // as wide or high as that where it is docked
    void RemovePane(CDockablePane* pane, BOOL destroy, BOOL adjustLayout);
    CDockablePane* FindPaneByID(UINT id) const;
    const std::vector<CDockablePane*>& GetPaneList() const { return m_panes; }
    void AdjustDockingLayout();

    // Where all panes stand, as text. RestoreLayout leaves out panes that do not exist and docks those that the text
    // does not know. Those that cannot be moved stay shown or hidden, and as high as they are. A text that cannot be
    // read changes nothing and answers FALSE.
    CString SaveLayout() const;
    BOOL RestoreLayout(const CString& layout);
    static std::vector<CString> GetShownPanes(const CString& layout);  // their names in such a text

    // The user drags it: it floats with the mouse until it is dropped on a marked place or anywhere else.
    void DragPane(CDockablePane* pane, CPoint screenPoint);

private:
    friend class CDockablePane;
    friend class CFrameWndEx;
    friend class CTabbedPane;
    struct Place;

    void Join(CDockablePane* pane);   // it was made with this frame
    void Leave(CDockablePane* pane);  // its window ends
    void Replace(CDockablePane* old, CDockablePane* by);
    void Forget(CDockablePane* pane);  // its place closes
    void BringHome(CDockablePane* pane);
    Place PlaceAt(const CDockablePane& pane, CPoint screenPoint, CSize size) const;
    void Drop(CDockablePane* pane, const Place& place);
    void FrameIsGone() { m_isClosing = true; }

    CFrameWndEx& m_frame;
    DWORD m_sides = 0;
    std::vector<CDockablePane*> m_panes;
    std::unique_ptr<DockTree> m_tree;
    bool m_isClosing = false;
};
