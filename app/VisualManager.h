/*
 * Overrides the hooks that MFC calls while it paints menus, tool bars, tabs and docked panes. Text
 * gets one fixed light colour, and the border and shadow of pop-up menus are dropped by empty
 * bodies.
 */
#pragma once

#include "platform/mfc/VisualManager.h"

// The dark look of the main window's menus, tool bars and tabs.
class CQXVisualManager : public CMFCVisualManagerVS2005 {
    // MFC makes its visual manager from a runtime class, so this class must be dynamically
    // creatable.
    DECLARE_DYNCREATE(CQXVisualManager)

public:
    void OnUpdateSystemColors() override;
    void OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip, BOOL nonClient = FALSE) override;
    void OnDrawMenuBorder(CDC*, CMFCPopupMenu*, CRect) override {}
    void OnDrawMenuShadow(CDC*, const CRect&, const CRect&, int, int, int, CBitmap*, CBitmap*, BOOL) override {}
    void OnDrawButtonBorder(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state) override;
    void OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton* button, CRect rect, COLORREF& text) override;
    // Neither flag is looked at: from here a highlighted or disabled item gets the same text
    // colour as any other.
    COLORREF GetMenuItemTextColor(CMFCToolBarMenuButton*, BOOL, BOOL) override { return TEXT; }
    COLORREF GetToolbarButtonTextColor(CMFCToolBarButton*, AFX_BUTTON_STATE) override { return TEXT; }
    void OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl* tabs) override;
    void OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs) override;
    void OnFillHighlightedArea(CDC* dc, CRect rect, CBrush* brush, CMFCToolBarButton* button) override;
    void OnDrawBarGripper(CDC* dc, CRect rect, BOOL horizontal, CBasePane*) override;
    void OnDrawSeparator(CDC* dc, CBasePane*, CRect rect, BOOL horizontal) override;
    COLORREF OnDrawPaneCaption(CDC* dc, CDockablePane* pane, BOOL active, CRect caption, CRect button) override;
    void OnDrawPaneDivider(CDC* dc, CPaneDivider*, CRect rect, BOOL) override;

private:
    // A COLORREF is 0x00BBGGRR. With three equal bytes the order makes no difference here, but it
    // will for a tinted colour.
    static constexpr COLORREF TEXT = 0xEEEEEE;
};
