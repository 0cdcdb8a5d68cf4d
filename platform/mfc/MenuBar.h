#pragma once

#include "platform/mfc/ToolBar.h"

// An item that opens a menu or stands in one, as the visual manager sees it.
class CMFCToolBarMenuButton : public CMFCToolBarButton {
    DECLARE_DYNCREATE(CMFCToolBarMenuButton)

public:
    CMFCToolBarMenuButton() = default;
    CMFCToolBarMenuButton(UINT id, HMENU menu, int image, LPCSTR text)
        : CMFCToolBarButton(id, image, text), m_menu(menu) {}

    HMENU GetMenu() const { return m_menu; }
    BOOL IsDroppedDown() const { return m_isDroppedDown; }
    BOOL IsInPopupMenu() const { return m_isInPopupMenu; }

    std::unique_ptr<CMFCToolBarButton> Clone() const override { return std::make_unique<CMFCToolBarMenuButton>(*this); }

private:
    friend class CMFCMenuBar;
    friend class VisualMenuPainter;

    HMENU m_menu = nullptr;
    BOOL m_isDroppedDown = FALSE;
    BOOL m_isInPopupMenu = FALSE;
};

// The top items of a menu as a bar.
class CMFCMenuBar : public CMFCToolBar {
    DECLARE_DYNCREATE(CMFCMenuBar)

public:
    void CreateFromMenu(HMENU menu);  // stays the caller's

protected:
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()
};
