/*
 * Paints bars, buttons, menus, tabs and pane captions in the current look. One shared set of
 * system colours and fonts feeds a single manager object, and each derived look overrides some
 * steps and inherits the rest. The Office looks keep brushes made from the shared colours, so
 * OnUpdateSystemColors has to run before they paint; SetDefaultManager does this for a new
 * manager. After a change of the system colours the shared data must be read first and the
 * manager's brushes renewed second.
 */
#include "platform/mfc/VisualManager.h"

#include "platform/mfc/DockablePane.h"
#include "platform/mfc/Docking.h"
#include "platform/system/Thread.h"

// --- Colours and fonts that all share --------------------------------------------------------------------------------

AFX_GLOBAL_DATA::AFX_GLOBAL_DATA() {
    OnSettingChange();
}

void AFX_GLOBAL_DATA::OnSettingChange() {
    clrBarFace = GetSysColor(COLOR_BTNFACE);
    clrBarShadow = GetSysColor(COLOR_BTNSHADOW);
    clrBarDkShadow = GetSysColor(COLOR_3DDKSHADOW);
    clrBarLight = GetSysColor(COLOR_3DLIGHT);
    clrBarHilite = GetSysColor(COLOR_BTNHIGHLIGHT);
    clrBarText = GetSysColor(COLOR_BTNTEXT);
    clrTextHilite = GetSysColor(COLOR_HIGHLIGHTTEXT);
    clrHilite = GetSysColor(COLOR_HIGHLIGHT);
    clrGrayedText = GetSysColor(COLOR_GRAYTEXT);
    clrWindow = GetSysColor(COLOR_WINDOW);
    clrActiveCaption = GetSysColor(COLOR_ACTIVECAPTION);
    clrCaptionText = GetSysColor(COLOR_CAPTIONTEXT);
    // A brush or font object holds one handle at a time, so the old one goes before the new one is
    // made. On the first call there is nothing to delete.
    brBarFace.DeleteObject();
    brBarFace.CreateSolidBrush(clrBarFace);

    NONCLIENTMETRICS metrics{};
    // Windows tells the version of the structure by its size and refuses the call if this is not
    // set.
    metrics.cbSize = sizeof(metrics);
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof(metrics), &metrics, 0);
    fontRegular.DeleteObject();
    fontRegular.CreateFontIndirect(&metrics.lfMenuFont);
    // The same description with only the weight changed, so the bold font matches the regular one
    // in face and height.
    metrics.lfMenuFont.lfWeight = FW_BOLD;
    fontBold.DeleteObject();
    fontBold.CreateFontIndirect(&metrics.lfMenuFont);
}

// Built at the first use. The colours stay as they were read then until OnSettingChange runs
// again.
AFX_GLOBAL_DATA& GetGlobalData() {
    static AFX_GLOBAL_DATA& data = *new AFX_GLOBAL_DATA;  // the drawing layer may end before static objects do
    return data;
}

void CDrawingManager::FillGradient(const CRect& rect, COLORREF start, COLORREF finish, BOOL horizontal) {
    if (rect.IsRectEmpty())
        return;
    const auto corner = [](LONG x, LONG y, COLORREF color) {
        // Gradient colours have 16 bits a channel, so each byte moves to the upper half: 0xFF
        // becomes 0xFF00.
        return TRIVERTEX{x,
                         y,
                         static_cast<WORD>(GetRValue(color) << 8),
                         static_cast<WORD>(GetGValue(color) << 8),
                         static_cast<WORD>(GetBValue(color) << 8),
                         0};
    };
    TRIVERTEX corners[] = {corner(rect.left, rect.top, start), corner(rect.right, rect.bottom, finish)};
    // The two numbers are indexes into corners: upper left and lower right.
    GRADIENT_RECT whole{0, 1};
    // The flags name the direction in which the colour changes, while the parameter names the
    // direction of the even lines, so horizontal goes with the V flag.
    m_dc.GradientFill(corners, 2, &whole, 1, horizontal ? GRADIENT_FILL_RECT_V : GRADIENT_FILL_RECT_H);
}

// --- Who paints ------------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CMFCBaseVisualManager, CObject)
IMPLEMENT_DYNCREATE(CMFCVisualManager, CMFCBaseVisualManager)
IMPLEMENT_DYNCREATE(CMFCVisualManagerOfficeXP, CMFCVisualManager)
IMPLEMENT_DYNCREATE(CMFCVisualManagerOffice2003, CMFCVisualManagerOfficeXP)
IMPLEMENT_DYNCREATE(CMFCVisualManagerVS2005, CMFCVisualManagerOffice2003)

static CMFCVisualManager* s_manager = nullptr;

// Makes the plain manager if none has been set. Callers should ask again each time and not keep
// the pointer, because SetDefaultManager deletes the object behind it.
CMFCVisualManager* CMFCVisualManager::GetInstance() {
    if (!s_manager)
        SetDefaultManager(nullptr);
    return s_manager;
}

// The class must derive from CMFCVisualManager and be creatable at run time: the cast is not
// checked and the new object is used at once.
void CMFCVisualManager::SetDefaultManager(const CRuntimeClass* manager) {
    if (!manager)
        manager = RUNTIME_CLASS(CMFCVisualManager);
    CMFCVisualManager* before = s_manager;
    s_manager = static_cast<CMFCVisualManager*>(manager->CreateObject());
    // The new manager needs its brushes before the first window paints with it.
    s_manager->OnUpdateSystemColors();
    delete before;
    // Only marks the windows as invalid, frames and children included; they paint later, when
    // their messages are handled, and by then find the new manager. The result of RedrawWindow
    // also serves as the sign to go on with the next window.
    const auto repaint = [](HWND window, LPARAM) -> BOOL {
        return RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    };
    // Reaches the top-level windows of the calling thread only, so the call belongs on the thread
    // that owns the windows.
    EnumThreadWindows(GetCurrentThreadId(), repaint, 0);
}

// --- The plain look --------------------------------------------------------------------------------------------------

static void Frame(CDC* dc, const CRect& rect, COLORREF color) {
    dc->Draw3dRect(&rect, color, color);
}

// A third of the one colour and two thirds of the other.
static COLORREF Lighter(COLORREF color, COLORREF towards) {
    // The second colour weighs double: from 0 towards 255 gives 510 / 3 = 170. The sum is at most
    // 765, so int is needed and a byte would overflow.
    const auto mix = [](int a, int b) { return (a + 2 * b) / 3; };
    return RGB(mix(GetRValue(color), GetRValue(towards)), mix(GetGValue(color), GetGValue(towards)),
               mix(GetBValue(color), GetBValue(towards)));
}

void CMFCVisualManager::OnFillBarBackground(CDC* dc, CBasePane*, CRect client, CRect, BOOL) {
    dc->FillSolidRect(&client, afxGlobalData.clrBarFace);
}

void CMFCVisualManager::OnDrawBarGripper(CDC* dc, CRect rect, BOOL horizontal, CBasePane*) {
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    // A raised handle three pixels thick at the start of the bar. For a horizontal bar and a rect
    // of 0, 0, 10, 24 it covers 2, 2, 5, 22.
    if (horizontal)
        rect = CRect(rect.left + 2, rect.top + 2, rect.left + 5, rect.bottom - 2);
    else
        rect = CRect(rect.left + 2, rect.top + 2, rect.right - 2, rect.top + 5);
    dc->Draw3dRect(&rect, look.clrBarHilite, look.clrBarShadow);
}

void CMFCVisualManager::OnDrawSeparator(CDC* dc, CBasePane*, CRect rect, BOOL horizontal) {
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    // A dark and a light line side by side look like a groove. On a horizontal bar the groove
    // stands upright: in a rect 8 wide and 24 high the lines are at x = 3 and x = 4, from y = 2,
    // 20 pixels long.
    const CPoint middle = rect.CenterPoint();
    if (horizontal) {
        dc->FillSolidRect(middle.x - 1, rect.top + 2, 1, rect.Height() - 4, look.clrBarShadow);
        dc->FillSolidRect(middle.x, rect.top + 2, 1, rect.Height() - 4, look.clrBarHilite);
    } else {
        dc->FillSolidRect(rect.left + 2, middle.y - 1, rect.Width() - 4, 1, look.clrBarShadow);
        dc->FillSolidRect(rect.left + 2, middle.y, rect.Width() - 4, 1, look.clrBarHilite);
    }
}

void CMFCVisualManager::OnFillButtonInterior(CDC* dc, CMFCToolBarButton* button, CRect rect, AFX_BUTTON_STATE state) {
    // A regular button is not filled, so the bar's background shows through. The null brush asks
    // for the plain highlight colour.
    if (state != ButtonsIsRegular)
        OnFillHighlightedArea(dc, rect, nullptr, button);
}

// Derived looks pass a brush of their own; without one the fill is mixed from the shared colours.
// Since it is virtual, overriding it changes the highlight of buttons too.
void CMFCVisualManager::OnFillHighlightedArea(CDC* dc, CRect rect, CBrush* brush, CMFCToolBarButton*) {
    if (brush)
        dc->FillRect(&rect, brush);
    else
        dc->FillSolidRect(&rect, Lighter(afxGlobalData.clrHilite, afxGlobalData.clrBarHilite));
}

void CMFCVisualManager::OnDrawButtonBorder(CDC* dc, CMFCToolBarButton*, CRect rect, AFX_BUTTON_STATE state) {
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    // A dark upper left edge looks sunken and a light one raised; a regular button gets no edge.
    if (state == ButtonsIsPressed)
        dc->Draw3dRect(&rect, look.clrBarShadow, look.clrBarHilite);
    else if (state == ButtonsIsHighlighted)
        dc->Draw3dRect(&rect, look.clrBarHilite, look.clrBarShadow);
}

COLORREF CMFCVisualManager::GetToolbarButtonTextColor(CMFCToolBarButton* button, AFX_BUTTON_STATE) {
    // Only the style decides here; the state is ignored.
    return button->m_nStyle & TBBS_DISABLED ? afxGlobalData.clrGrayedText : afxGlobalData.clrBarText;
}

void CMFCVisualManager::OnDrawMenuBorder(CDC* dc, CMFCPopupMenu*, CRect rect) {
    // Two rings, the second one pixel further in. The rect is a copy, so the caller's is not
    // changed.
    dc->Draw3dRect(&rect, afxGlobalData.clrBarLight, afxGlobalData.clrBarDkShadow);
    rect.DeflateRect(1, 1);
    dc->Draw3dRect(&rect, afxGlobalData.clrBarHilite, afxGlobalData.clrBarShadow);
}

// The plain look has no shadow; a look that wants one overrides this.
void CMFCVisualManager::OnDrawMenuShadow(CDC*, const CRect&, const CRect&, int, int, int, CBitmap*, CBitmap*, BOOL) {}

void CMFCVisualManager::OnDrawMenuLabel(CDC* dc, CRect rect) {
    dc->FillSolidRect(&rect, afxGlobalData.clrBarFace);
}

void CMFCVisualManager::OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton*, CRect rect, COLORREF& text) {
    dc->FillSolidRect(&rect, afxGlobalData.clrHilite);
    // The caller has to draw the item's text in this colour, as it is the one that goes with the
    // fill.
    text = afxGlobalData.clrTextHilite;
}

COLORREF CMFCVisualManager::GetMenuItemTextColor(CMFCToolBarMenuButton*, BOOL highlighted, BOOL disabled) {
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    // Disabled wins over highlighted, so a disabled item stays grey even under the mouse.
    return disabled ? look.clrGrayedText : highlighted ? look.clrTextHilite : look.clrBarText;
}

void CMFCVisualManager::OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl*) {
    dc->FillSolidRect(&rect, afxGlobalData.clrBarFace);
}

void CMFCVisualManager::OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs) {
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    const COLORREF own = tabs->GetTabBkColor(tab);
    const bool isHot = tab == tabs->GetHighlightedTab();
    // The tab's own colour comes first, then active, then hot. -1 means that the tab has no colour
    // of its own.
    const COLORREF fill = own != static_cast<COLORREF>(-1) ? own
                          : active                         ? look.clrWindow
                          : isHot                          ? look.clrBarHilite
                                                           : look.clrBarFace;
    // Inactive tabs are two pixels shorter on the side away from the page, so the active one
    // stands out: a top tab from 0 to 20 shrinks to 2 to 20, a bottom tab to 0 to 18.
    const bool onTop = tabs->GetLocation() == CMFCBaseTabCtrl::LOCATION_TOP;
    if (!active)
        onTop ? rect.top += 2 : rect.bottom -= 2;
    dc->FillSolidRect(&rect, fill);
    Frame(dc, rect, look.clrBarShadow);
    if (active)  // open towards its page
        dc->FillSolidRect(rect.left + 1, onTop ? rect.bottom - 1 : rect.top, rect.Width() - 2, 1, fill);
    OnDrawTabContent(dc, rect, tab, active, tabs, static_cast<COLORREF>(-1));
}

void CMFCVisualManager::OnDrawTabContent(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs,
                                         COLORREF text) {
    const UINT image = tabs->GetTabIcon(tab);
    CImageList* images = tabs->GetImageList();
    // Without a list or a picture the label gets the whole width.
    if (images && image != static_cast<UINT>(-1)) {
        // Reckons with pictures of 16 pixels: in a tab 24 high the picture starts 4 below the top.
        // The label then loses 20 on the left, the picture with 2 on each side.
        images->Draw(dc, static_cast<int>(image), CPoint(rect.left + 2, rect.top + (rect.Height() - 16) / 2),
                     ILD_TRANSPARENT);
        rect.left += 20;
    }
    CString label;
    tabs->GetTabLabel(tab, label);
    if (text != static_cast<COLORREF>(-1))
        dc->SetTextColor(text);
    else
        dc->SetTextColor(active ? afxGlobalData.clrBarText
                                : Lighter(afxGlobalData.clrBarFace, afxGlobalData.clrBarText));
    // Keeps the fill of the tab behind the letters. Neither this mode nor the text colour is put
    // back for the caller.
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(label, &rect, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX);
}

COLORREF CMFCVisualManager::OnDrawPaneCaption(CDC* dc, CDockablePane* pane, BOOL active, CRect caption, CRect button) {
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    const COLORREF text = active ? look.clrCaptionText : look.clrBarText;
    dc->FillSolidRect(&caption, active ? look.clrActiveCaption : look.clrBarLight);
    CString title;
    pane->GetWindowText(title);
    // The title starts 4 pixels in and ends at the button, or at the caption's edge if the
    // button's rect is empty; longer titles end in dots.
    CRect room(caption.left + 4, caption.top, button.IsRectEmpty() ? caption.right : button.left, caption.bottom);
    CFont* before = dc->SelectObject(&afxGlobalData.fontRegular);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(text);
    dc->DrawText(title, &room, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    // The shared font must not stay selected, or OnSettingChange could not delete it while this DC
    // lives.
    dc->SelectObject(before);
    // The cross: two pixels wide, so that it reads at this size.
    for (int i = 0; i < 8 && !button.IsRectEmpty(); i++) {
        // One stroke runs down to the right, the other down to the left. Row 0 has pixels 3 and 4
        // and pixels 10 and 11, row 7 the same with the strokes swapped, so the cross is 9 wide
        // and 8 high. An empty rect ends the loop before its first turn.
        dc->FillSolidRect(button.left + 3 + i, button.top + 3 + i, 2, 1, text);
        dc->FillSolidRect(button.left + 10 - i, button.top + 3 + i, 2, 1, text);
    }
    // Lets the caller draw further signs on the caption in the matching colour.
    return text;
}

void CMFCVisualManager::OnDrawPaneDivider(CDC* dc, CPaneDivider*, CRect rect, BOOL) {
    dc->FillSolidRect(&rect, afxGlobalData.clrBarFace);
}

// --- Flat, with a frame around what is hot ---------------------------------------------------------------------------

void CMFCVisualManagerOfficeXP::OnUpdateSystemColors() {
    // Brushes are made here once and not at each paint, so they keep the old colours until this
    // runs again.
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    const auto renew = [](CBrush& brush, COLORREF color) {
        brush.DeleteObject();
        brush.CreateSolidBrush(color);
    };
    renew(m_brBarBkgnd, look.clrBarFace);
    renew(m_brMenuLight, Lighter(look.clrBarFace, look.clrWindow));
    // One third highlight and two thirds window for hot items; the next line swaps the arguments
    // for a stronger pressed colour. With a highlight channel of 0 and a window channel of 255 the
    // results are 170 and 85.
    renew(m_brHighlight, Lighter(look.clrHilite, look.clrWindow));
    renew(m_brHighlightDn, Lighter(look.clrWindow, look.clrHilite));
    m_clrMenuItemBorder = look.clrHilite;
}

void CMFCVisualManagerOfficeXP::OnFillBarBackground(CDC* dc, CBasePane*, CRect client, CRect, BOOL) {
    dc->FillRect(&client, &m_brBarBkgnd);
}
void CMFCVisualManagerOfficeXP::OnDrawMenuBorder(CDC* dc, CMFCPopupMenu*, CRect rect) {
    Frame(dc, rect, afxGlobalData.clrBarShadow);
}
void CMFCVisualManagerOfficeXP::OnDrawMenuLabel(CDC* dc, CRect rect) {
    dc->FillRect(&rect, &m_brBarBkgnd);
}

void CMFCVisualManagerOfficeXP::OnHighlightMenuItem(CDC* dc, CMFCToolBarMenuButton* button, CRect rect,
                                                    COLORREF& text) {
    // The fill comes first, as it would cover the frame.
    OnFillHighlightedArea(dc, rect, &m_brHighlight, button);
    Frame(dc, rect, m_clrMenuItemBorder);
    // Asks the virtual method, so a look that overrides the menu text colours also changes them
    // here.
    text = GetMenuItemTextColor(button, TRUE, FALSE);
}

void CMFCVisualManagerOfficeXP::OnDrawButtonBorder(CDC* dc, CMFCToolBarButton*, CRect rect, AFX_BUTTON_STATE state) {
    // Hot and pressed buttons get the same frame; only the fill from OnFillButtonInterior tells
    // them apart.
    if (state != ButtonsIsRegular)
        Frame(dc, rect, m_clrMenuItemBorder);
}

void CMFCVisualManagerOfficeXP::OnFillButtonInterior(CDC* dc, CMFCToolBarButton* button, CRect rect,
                                                     AFX_BUTTON_STATE state) {
    if (state != ButtonsIsRegular)
        OnFillHighlightedArea(dc, rect, state == ButtonsIsPressed ? &m_brHighlightDn : &m_brHighlight, button);
}

// --- The same with soft gradients ------------------------------------------------------------------------------------

void CMFCVisualManagerOffice2003::OnFillBarBackground(CDC* dc, CBasePane* pane, CRect client, CRect clip,
                                                      BOOL nonClient) {
    CMFCVisualManagerOfficeXP::OnFillBarBackground(dc, pane, client, clip, nonClient);
}

void CMFCVisualManagerOffice2003::OnFillButtonInterior(CDC* dc, CMFCToolBarButton* button, CRect rect,
                                                       AFX_BUTTON_STATE state) {
    CMFCVisualManagerOfficeXP::OnFillButtonInterior(dc, button, rect, state);
}

// --- Tabs that lean over each other ----------------------------------------------------------------------------------

void CMFCVisualManagerVS2005::OnEraseTabsArea(CDC* dc, CRect rect, const CMFCBaseTabCtrl*) {
    // The brush is the one that OnUpdateSystemColors of the Office XP look makes.
    dc->FillRect(&rect, &m_brBarBkgnd);
}

void CMFCVisualManagerVS2005::OnDrawTab(CDC* dc, CRect rect, int tab, BOOL active, const CMFCBaseTabCtrl* tabs) {
    // Other kinds of tab controls give null here and, like tabs in another style, get the upright
    // shape of the base look.
    const auto* leaning = DYNAMIC_DOWNCAST(CMFCTabCtrl, tabs);
    if (!leaning || !leaning->IsOneNoteStyle())
        return CMFCVisualManagerOffice2003::OnDrawTab(dc, rect, tab, active, tabs);
    const AFX_GLOBAL_DATA& look = afxGlobalData;
    const int height = rect.Height();
    const bool onTop = tabs->GetLocation() == CMFCBaseTabCtrl::LOCATION_TOP;
    // Rises from the lower left over a width equal to the height, then runs along the top to a cut
    // corner on the right. A rect of 0, 0, 100, 20 gives 0,19; 20,0; 97,0; 99,2; 99,19.
    CPoint outline[] = {{rect.left, rect.bottom - 1},
                        {rect.left + height, rect.top},
                        {rect.right - 3, rect.top},
                        {rect.right - 1, rect.top + 2},
                        {rect.right - 1, rect.bottom - 1}};
    if (!onTop) {
        // Tabs below the page hang upside down: with top 0 and bottom 20, y = 19 becomes 0, 2
        // becomes 17 and 0 becomes 19.
        for (CPoint& point : outline)
            point.y = rect.top + rect.bottom - 1 - point.y;
    }
    const COLORREF own = tabs->GetTabBkColor(tab);
    CBrush fill(own != static_cast<COLORREF>(-1) ? own : active ? look.clrWindow : look.clrBarFace);
    CPen pen(PS_SOLID, 1, look.clrBarShadow);
    CBrush* brushBefore = dc->SelectObject(&fill);
    CPen* penBefore = dc->SelectObject(&pen);
    // Fills with the brush, draws the edge with the pen and closes the shape from the last point
    // to the first.
    dc->Polygon(outline, static_cast<int>(std::size(outline)));
    // The old objects go back before pen and fill are destroyed; GDI does not properly delete what
    // is still selected.
    dc->SelectObject(penBefore);
    dc->SelectObject(brushBefore);
    // Picture and label start where the slope ends, 20 pixels in for a tab 20 high.
    rect.left += height;
    OnDrawTabContent(dc, rect, tab, active, tabs, static_cast<COLORREF>(-1));
}
