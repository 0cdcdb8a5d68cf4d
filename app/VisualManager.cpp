#include "app/VisualManager.h"

#include "helpers/text/Paths.h"
#include "platform/gdi/Picture.h"

IMPLEMENT_DYNCREATE(CQXVisualManager, CMFCVisualManagerVS2005)

static constexpr COLORREF DARK = 0x403C3B, DROPPED = 0xB0581E, HIGHLIGHTED = 0xB5622B, GRIP = 0x998F8A, FACE = 0x221E1C,
                          SEPARATOR = 0x695F5A, CAPTION = 0x38302C, CAPTION_TEXT = 0xFFFFFF, TAB_STRIP = 0x262220,
                          TAB_ACTIVE = 0x121212, TAB_HOT = 0x38302C, TAB_LINE = 0xE08F5B, TAB_TEXT = 0xFFFFFF,
                          TAB_IDLE_TEXT = 0xADA39E, DISABLED_TEXT = 0x6D635E;

void CQXVisualManager::OnUpdateSystemColors() {
    CMFCVisualManagerVS2005::OnUpdateSystemColors();
    for (CBrush* brush : {&m_brBarBkgnd, &m_brMenuLight}) {
        brush->DeleteObject();
        brush->CreateSolidBrush(DARK);
    }
    afxGlobalData.clrBarFace = FACE;
    afxGlobalData.clrBarText = TEXT;
    afxGlobalData.clrGrayedText = DISABLED_TEXT;
    afxGlobalData.clrActiveCaption = CAPTION;
    afxGlobalData.clrCaptionText = CAPTION_TEXT;
    CFont& font = afxGlobalData.fontRegular;
    font.DeleteObject();
    font.CreateFont(12, 0, 0, 0, FW_NORMAL, FALSE, FALSE, 0, GB2312_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                    DEFAULT_QUALITY, FF_SWISS, "宋体");
}

// False without that picture in the skin folder.
static bool DrawSkin(CDC* dc, const char* file, const CRect& rect, bool atOwnHeight) {
    CxImage picture(GetFolderByKind(FOLDER_SKIN) + file, CXIMAGE_FORMAT_BMP);
    return picture.IsValid() && picture.Stretch(dc->m_hDC, rect.left, rect.top, rect.Width(),
                                                atOwnHeight ? picture.GetHeight() : rect.Height());
}

void CQXVisualManager::OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip, BOOL nonClient) {
    const bool isMenuBar = pane && pane->IsKindOf(RUNTIME_CLASS(CMFCMenuBar));
    if (isMenuBar && DrawSkin(dc, "menu_bar_background.bmp", client, true))
        return;
    if (!isMenuBar && pane && pane->IsKindOf(RUNTIME_CLASS(CMFCToolBar)))
        dc->FillSolidRect(&client, FACE);
    else
        CMFCVisualManagerOffice2003::OnFillBarBackground(dc, pane, client, clip, nonClient);
}

// A docked pane looks alike with and without the keys, like the pages around it.
COLORREF CQXVisualManager::OnDrawPaneCaption(CDC* dc, CDockablePane* pane, BOOL, CRect caption, CRect button) {
    return CMFCVisualManagerVS2005::OnDrawPaneCaption(dc, pane, TRUE, caption, button);
}

void CQXVisualManager::OnDrawBarGripper(CDC* dc, CRect rect, BOOL horizontal, CBasePane*) {
    const CPoint middle = rect.CenterPoint();
    for (const int along : {-5, -1, 3})
        dc->FillSolidRect(horizontal ? rect.left + 3 : middle.x + along, horizontal ? middle.y + along : rect.top + 3,
                          2, 2, GRIP);
}

void CQXVisualManager::OnDrawSeparator(CDC* dc, CBasePane*, CRect rect, BOOL horizontal) {
    const CPoint middle = rect.CenterPoint();
    if (horizontal)
        dc->FillSolidRect(middle.x, rect.top + 5, 1, rect.Height() - 10, SEPARATOR);
    else
        dc->FillSolidRect(rect.left + 3, middle.y, rect.Width() - 6, 1, SEPARATOR);
}

void CQXVisualManager::OnDrawPaneDivider(CDC* dc, CPaneDivider*, CRect rect, BOOL) {
    dc->FillSolidRect(&rect, FACE);
}

void CQXVisualManager::OnDrawButtonBorder(CDC* dc, CMFCToolBarButton*, CRect rect, AFX_BUTTON_STATE state) {
    if (state != ButtonsIsRegular)
        dc->Draw3dRect(&rect, DARK, DARK);
}

void CQXVisualManager::OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton* button, CRect rect, COLORREF& text) {
    const CRect inner(rect.left + 2, rect.top, rect.right - 2, rect.bottom);
    if (!DrawSkin(dc, "menu_hot_background.bmp", inner, false))
        CMFCVisualManagerOfficeXP::OnHighlightMenuItem(dc, button, rect, text);
}

void CQXVisualManager::OnFillHighlightedArea(CDC* dc, CRect rect, CBrush*, CMFCToolBarButton* button) {
    const auto* menu = DYNAMIC_DOWNCAST(CMFCToolBarMenuButton, button);
    const bool isDropped = menu && !menu->IsInPopupMenu() && menu->IsDroppedDown();
    dc->FillSolidRect(&rect, isDropped ? DROPPED : HIGHLIGHTED);
}

// --- Tabs ------------------------------------------------------------------------------------------------------------

void CQXVisualManager::OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl*) {
    dc->FillSolidRect(&rect, TAB_STRIP);
}

// The active tab has the ground of its page and a line at the outer edge, like the tabs of the pages.
void CQXVisualManager::OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs) {
    CRect area;
    tabs->GetTabsRect(area);
    // Tabs of the one-note style have room to lean over their neighbour. These stand upright beside it.
    if (const auto* leaning = DYNAMIC_DOWNCAST(CMFCTabCtrl, tabs); leaning && leaning->IsOneNoteStyle())
        rect.left += rect.Height();
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(&area);
    const bool isHot = tab == tabs->GetHighlightedTab();
    if (active || isHot)
        dc->FillSolidRect(&rect, active ? TAB_ACTIVE : TAB_HOT);
    if (active) {
        const bool onTop = tabs->GetLocation() == CMFCBaseTabCtrl::LOCATION_TOP;
        dc->FillSolidRect(rect.left, onTop ? rect.top : rect.bottom - 2, rect.Width(), 2, TAB_LINE);
    }
    OnDrawTabContent(dc, rect, tab, active, tabs, active || isHot ? TAB_TEXT : TAB_IDLE_TEXT);
    dc->RestoreDC(saved);
}
