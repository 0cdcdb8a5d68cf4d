#pragma once

#include "platform/mfc/MenuBar.h"
#include "platform/mfc/TabCtrl.h"

class CPaneDivider;
class CDockablePane;

// Colours and fonts that bars, tabs and panes share.
struct AFX_GLOBAL_DATA {
    COLORREF clrBarFace, clrBarShadow, clrBarDkShadow, clrBarLight, clrBarHilite, clrBarText;
    COLORREF clrTextHilite, clrHilite, clrGrayedText, clrWindow, clrActiveCaption, clrCaptionText;
    CBrush brBarFace;
    CFont fontRegular, fontBold;

    AFX_GLOBAL_DATA();
    void OnSettingChange();  // reads the system's colours again
};
AFX_GLOBAL_DATA& GetGlobalData();
#define afxGlobalData GetGlobalData()

// Fills for visual managers.
class CDrawingManager {
public:
    explicit CDrawingManager(CDC& dc) : m_dc(dc) {}
    // Horizontal: the colour changes from the top line to the bottom line.
    void FillGradient(const CRect& rect, COLORREF start, COLORREF finish, BOOL horizontal = TRUE);

private:
    CDC& m_dc;
};

class CMFCPopupMenu;  // only named: menus are windows of the layer below

class CMFCBaseVisualManager : public CObject {
    DECLARE_DYNCREATE(CMFCBaseVisualManager)
};

// How bars, menus, tabs and panes look. A program derives its own and makes it the default; every element is painted
// through the one that GetInstance answers. This first one paints plainly.
class CMFCVisualManager : public CMFCBaseVisualManager {
    DECLARE_DYNCREATE(CMFCVisualManager)

public:
    enum AFX_BUTTON_STATE { ButtonsIsRegular = 0, ButtonsIsPressed = 1, ButtonsIsHighlighted = 2 };

    static CMFCVisualManager* GetInstance();
    static void SetDefaultManager(const CRuntimeClass* manager);  // null: the plain one; repaints all frames

    virtual void OnUpdateSystemColors() {}

    // Bars and their buttons
    virtual void OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip, BOOL nonClient = FALSE);
    virtual void OnDrawBarGripper(CDC* dc, CRect rect, BOOL horizontal, CBasePane* pane);
    virtual void OnDrawSeparator(CDC* dc, CBasePane* pane, CRect rect, BOOL horizontal);
    virtual void OnFillButtonInterior(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state);
    virtual void OnDrawButtonBorder(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state);
    virtual void OnFillHighlightedArea(CDC* dc, CRect rect, CBrush* brush, CMFCToolBarButton* button);
    virtual COLORREF GetToolbarButtonTextColor(CMFCToolBarButton* button, AFX_BUTTON_STATE state);

    // Menus
    virtual void OnDrawMenuBorder(CDC* dc, CMFCPopupMenu* menu, CRect rect);
    virtual void OnDrawMenuShadow(CDC* paintDC, const CRect& client, const CRect& exclude, int depth, int minBrightness,
                                  int maxBrightness, CBitmap* bottom, CBitmap* right, BOOL rightToLeft);
    virtual void OnDrawMenuLabel(CDC* dc, CRect rect);
    virtual void OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton* button, CRect rect, COLORREF& text);
    virtual COLORREF GetMenuItemTextColor(CMFCToolBarMenuButton* button, BOOL highlighted, BOOL disabled);

    // Tabs. The content is the picture and the label; -1 as colour: the usual one.
    virtual void OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl* tabs);
    virtual void OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs);
    virtual void OnDrawTabContent(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs,
                                  COLORREF text);

    // Docking panes. The caption's answer is the colour of its text.
    virtual COLORREF OnDrawPaneCaption(CDC* dc, CDockablePane* pane, BOOL active, CRect caption, CRect buttons);
    virtual void OnDrawPaneDivider(CDC* dc, CPaneDivider* divider, CRect rect, BOOL autoHide);
};

class CMFCVisualManagerOfficeXP : public CMFCVisualManager {
    DECLARE_DYNCREATE(CMFCVisualManagerOfficeXP)

public:
    void OnUpdateSystemColors() override;
    void OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip, BOOL nonClient = FALSE) override;
    void OnDrawMenuBorder(CDC* dc, CMFCPopupMenu* menu, CRect rect) override;
    void OnDrawMenuLabel(CDC* dc, CRect rect) override;
    void OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton* button, CRect rect, COLORREF& text) override;
    void OnDrawButtonBorder(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state) override;
    void OnFillButtonInterior(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state) override;

protected:
    CBrush m_brBarBkgnd, m_brMenuLight, m_brHighlight, m_brHighlightDn;
    COLORREF m_clrMenuItemBorder = 0;
};

class CMFCVisualManagerOffice2003 : public CMFCVisualManagerOfficeXP {
    DECLARE_DYNCREATE(CMFCVisualManagerOffice2003)

public:
    void OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip, BOOL nonClient = FALSE) override;
    void OnFillButtonInterior(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state) override;
};

class CMFCVisualManagerVS2005 : public CMFCVisualManagerOffice2003 {
    DECLARE_DYNCREATE(CMFCVisualManagerVS2005)

public:
    void OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl* tabs) override;
    void OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs) override;
};
