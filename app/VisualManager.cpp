/*
 * Paints the program's bars, menus, pane captions and tabs in its own dark colours on top of MFC's
 * Visual Studio 2005 look. MFC calls the overrides while it draws; OnUpdateSystemColors prepares
 * brushes, caption colours and a font that the inherited drawing uses as well. Pictures from the
 * skin folder are optional, and a base class draws where one is missing. Colours are COLORREF
 * values with blue first: DARK, 0x403C3B, is red 0x3B, green 0x3C and blue 0x40.
 */
#include "app/VisualManager.h"

#include <algorithm>

#include "helpers/text/Paths.h"
#include "platform/gdi/Picture.h"

IMPLEMENT_DYNCREATE(CQXVisualManager, CMFCVisualManagerVS2005)

static constexpr COLORREF DARK = 0x403C3B, DROPPED = 0xB0581E, HIGHLIGHTED = 0xB5622B, TAB_STRIP = 0xDEDEDE,
                          TAB_TEXT = 0xFFFFFF, GRIP = 0x998F8A, FACE = 0x221E1C, SEPARATOR = 0x695F5A,
                          CAPTION = 0x38302C, CAPTION_TEXT = 0xFFFFFF;

void CQXVisualManager::OnUpdateSystemColors() {
    // The base class sets up its own brushes and font, so it runs first; otherwise it would
    // overwrite what follows.
    CMFCVisualManagerVS2005::OnUpdateSystemColors();
    for (CBrush* brush : {&m_brBarBkgnd, &m_brMenuLight}) {
        // A CBrush has to let go of its old handle before it can take a new one. The same holds
        // for the font below.
        brush->DeleteObject();
        brush->CreateSolidBrush(DARK);
    }
    // afxGlobalData is shared by MFC's controls, so these colours and the font reach beyond this
    // class.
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
    // The width is always stretched. At its own height a picture 30 high fills 200 by 30 even in a
    // rectangle 200 by 22; otherwise it is fitted to the 22.
    return picture.IsValid() && picture.Stretch(dc->m_hDC, rect.left, rect.top, rect.Width(),
                                                atOwnHeight ? picture.GetHeight() : rect.Height());
}

void CQXVisualManager::OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip, BOOL nonClient) {
    const bool isMenuBar = pane && pane->IsKindOf(RUNTIME_CLASS(CMFCMenuBar));
    if (isMenuBar && DrawSkin(dc, "menu_bar_background.bmp", client, true))
        return;
    // CMFCMenuBar derives from CMFCToolBar, so a menu bar would pass this test too. It is kept out
    // to get the inherited background when its picture is missing.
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
    // Three dots of 2 by 2 pixels, even about the middle: with the middle at 10 they start at 5, 9
    // and 13, and the last ends at 15. On a horizontal bar they stand one above the other.
    for (const int along : {-5, -1, 3})
        dc->FillSolidRect(horizontal ? rect.left + 3 : middle.x + along, horizontal ? middle.y + along : rect.top + 3,
                          2, 2, GRIP);
}

// A horizontal bar gets an upright line, 5 pixels short at both ends: 14 long in a bar 24 high. On
// a vertical bar the line lies flat, 3 pixels short at each side.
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
    // Both colours are the same, which makes a flat frame instead of a raised one. A regular
    // button gets none.
    if (state != ButtonsIsRegular)
        dc->Draw3dRect(&rect, DARK, DARK);
}

// With the picture, the text colour stays as the caller set it; only the inherited drawing may
// change it.
void CQXVisualManager::OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton* button, CRect rect, COLORREF& text) {
    const CRect inner(rect.left + 2, rect.top, rect.right - 2, rect.bottom);
    if (!DrawSkin(dc, "menu_hot_background.bmp", inner, false))
        CMFCVisualManagerOfficeXP::OnHighlightMenuItem(dc, button, rect, text);
}

void CQXVisualManager::OnFillHighlightedArea(CDC* dc, CRect rect, CBrush*, CMFCToolBarButton* button) {
    const auto* menu = DYNAMIC_DOWNCAST(CMFCToolBarMenuButton, button);
    // Only a menu opened from the bar itself counts as dropped; an entry with an open submenu is
    // highlighted like the others. For a button that is no menu button the cast gives null.
    const bool isDropped = menu && !menu->IsInPopupMenu() && menu->IsDroppedDown();
    dc->FillSolidRect(&rect, isDropped ? DROPPED : HIGHLIGHTED);
}

// --- Tabs ------------------------------------------------------------------------------------------------------------

void CQXVisualManager::OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl* tabs) {
    CMFCVisualManagerVS2005::OnEraseTabsArea(dc, rect, tabs);
    dc->FillSolidRect(&rect, TAB_STRIP);
}

static void FillTab(CDC& dc, const CRect& rect, bool active, bool hot) {
    struct Fill {
        COLORREF upper[2], lower[2];
    };
    static constexpr Fill ACTIVE{{0xBB612D, 0xDB6841}, {0xDB6841, 0xBB612D}},
        HOT{{0xC15325, 0xEF9577}, {0x954618, 0xC35E31}}, OTHER{{0x686666, 0xC8C8C8}, {0x515151, 0x4E4E4E}};
    // Active goes before hot, so the active tab does not change under the mouse.
    const Fill& fill = active ? ACTIVE : hot ? HOT : OTHER;
    CRect upper = rect, lower = rect;
    // The upper part takes six tenths, rounded down: 12 of 20 pixels, also 12 of 21.
    upper.bottom = lower.top = rect.top + rect.Height() * 6 / 10;
    CDrawingManager drawing(dc);
    drawing.FillGradient(upper, fill.upper[0], fill.upper[1]);
    drawing.FillGradient(lower, fill.lower[0], fill.lower[1]);
}

// Draws one tab in steps that depend on each other: outline, fill clipped to it, edges, the joint
// with the page, then the label. For example, a one-note tab on top from 100 to 180 and 20 high
// leans by 20, and its outline runs (100,20), (120,0), (178,0), (180,2), (180,20).
void CQXVisualManager::OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs) {
    CRect area;
    tabs->GetTabsRect(area);
    // Only tabs of the one-note style have room to lean over their neighbour.
    const auto* leaning = DYNAMIC_DOWNCAST(CMFCTabCtrl, tabs);
    const int lean = leaning && leaning->IsOneNoteStyle() ? rect.Height() : 0;
    // The first tab has no neighbour to its left and the active one lies over its own, so both
    // show their whole slant.
    const int shift = tab == 0 || active ? 0 : lean;
    // A tab with less than about 10 pixels to show is left out. With the area ending at 200, a tab
    // starting at 175 with a shift of 20 is skipped, since 200 is below 205; as the active tab it
    // is drawn.
    if (area.right < rect.left + shift + 10 || area.left >= rect.right - 10)
        return;
    const bool onTop = tabs->GetLocation() == CMFCBaseTabCtrl::LOCATION_TOP;
    if (!onTop)
        rect.OffsetRect(0, -1);

    CPoint outline[] = {{rect.left, rect.bottom},
                        {rect.left + lean, rect.top},
                        {rect.right - 2, rect.top},
                        {rect.right, rect.top + 2},
                        {rect.right, rect.bottom}};
    const bool isCut = rect.right > area.right;
    for (CPoint& point : outline) {
        // Points beyond the tab area are pulled back to its right end, which gives a cut tab a
        // straight side.
        point.x = min(point.x, area.right);
        if (!onTop)
            point.y = rect.top + rect.bottom - point.y;
    }

    const int saved = dc->SaveDC();
    dc->IntersectClipRect(area.left, rect.top - 1, max(area.right, rect.right) + 1, rect.bottom + 2);
    // A second saved state inside the first: the polygon clips the fill only, and restoring this
    // state brings back the rectangle for the edges and the label.
    const int unclipped = dc->SaveDC();
    CRgn shape;
    shape.CreatePolygonRgn(outline, static_cast<int>(std::size(outline)), WINDING);
    dc->SelectClipRgn(&shape, RGN_AND);
    FillTab(*dc, rect, active, tab == tabs->GetHighlightedTab());
    dc->RestoreDC(unclipped);

    // In the example above, the lines to the left of 100 + 20 - 10 = 110 are held back, so just
    // the upper half of the slant is drawn.
    if (shift)  // the slanted edge leaves the tab before alone
        dc->ExcludeClipRect(area.left, rect.top - 1, rect.left + lean - 10, rect.bottom + 2);
    CPen edge(PS_SOLID, 1, afxGlobalData.clrBarDkShadow);
    CPen light(PS_SOLID, 1, afxGlobalData.clrBarHilite);
    CPen* before = dc->SelectObject(&edge);
    dc->Polyline(outline, static_cast<int>(std::size(outline)));
    if (isCut) {
        dc->MoveTo(area.right, rect.top);
        dc->LineTo(area.right, rect.bottom);
    }
    // The light inner line follows the slant and the top one pixel inside the edge; tabs below the
    // page go without it.
    if (onTop) {
        const CPoint inner[] = {{rect.left + 1, rect.bottom},
                                {rect.left + lean, rect.top + 1},
                                {min(rect.right - 1, area.right), rect.top + 1}};
        dc->SelectObject(&light);
        dc->Polyline(inner, static_cast<int>(std::size(inner)));
    }
    // The pens are local, and GDI does not delete an object that is still selected, so the earlier
    // pen goes back in.
    dc->SelectObject(before);
    if (active) {  // joined with its page
        // A line one pixel high covers the edge between tab and page. It has the tab's own colour,
        // or the window colour when the tab has none, which is reported as -1.
        const COLORREF own = tabs->GetTabBkColor(tab);
        const int left = onTop ? rect.left + 2 : rect.left + 1;
        const int right = min(onTop ? rect.right + 1 : rect.right, area.right);
        dc->FillSolidRect(left, onTop ? rect.bottom : rect.top, right - left, 1,
                          own != static_cast<COLORREF>(-1) ? own : afxGlobalData.clrWindow);
    }

    // The label starts after the slant and ends before the edge: 120 to 176 in the example, or 2
    // pixels before the end of the area if that comes first.
    rect.left += onTop ? lean : lean + 4;
    rect.right = min(onTop ? rect.right - 4 : rect.right, area.right - 2);
    OnDrawTabContent(dc, rect, tab, active, tabs, TAB_TEXT);
    // Comes after the label, so that the label is clipped too, and drops the clipping before the
    // next tab is drawn.
    dc->RestoreDC(saved);
}
