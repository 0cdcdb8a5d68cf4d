/*
 * Implements a toolbar with plain buttons, separators and combo boxes. The bar owns clones of the
 * buttons it is given; Arrange asks each for its size and, when applied, stores its rectangle,
 * which painting and hit tests use later. Clicks and combo notices end as WM_COMMAND at the bar's
 * owner, and OnUpdateCmdUI brings the enabled and checked states back into the style bits. A combo
 * button keeps its items apart from its window, so the window can be made anew at any time.
 */
#include "platform/mfc/ToolBar.h"

#include <utility>

#include "platform/mfc/Frame.h"
#include "platform/mfc/VisualManager.h"

IMPLEMENT_DYNCREATE(CMFCToolBarButton, CObject)
IMPLEMENT_DYNCREATE(CMFCToolBarComboBoxButton, CMFCToolBarButton)
IMPLEMENT_DYNCREATE(CMFCToolBar, CBasePane)

static constexpr int c_barHeight = 24;
static constexpr int c_separatorWidth = 8;

// --- A button --------------------------------------------------------------------------------------------------------

SIZE CMFCToolBarButton::OnCalculateSize(CDC* dc, const CSize& defaultSize, BOOL horizontal) {
    // A separator is 8 pixels long in the direction of the bar and as thick as the other buttons.
    if (m_nStyle & TBBS_SEPARATOR)
        return horizontal ? SIZE{c_separatorWidth, defaultSize.cy} : SIZE{defaultSize.cx, c_separatorWidth};
    const int text = m_strText.IsEmpty() ? 0 : dc->GetTextExtent(m_strText).cx + 8;
    // A picture takes the usual width, and so does a button with neither text nor picture, which
    // would otherwise vanish. With a text of 30 and a usual width of 23 the sizes are 38 for text
    // alone and 61 with a picture.
    const int picture = m_image == -1 && text ? 0 : defaultSize.cx;
    return {text + picture, defaultSize.cy};
}

void CMFCToolBarButton::OnDraw(CDC* dc, const CRect& rect, HIMAGELIST images, BOOL highlighted) {
    CMFCVisualManager* look = CMFCVisualManager::GetInstance();
    // The bar's direction is read from the rectangle: a width of 8 can come just from a horizontal
    // bar, since a vertical one hands out its full thickness.
    if (m_nStyle & TBBS_SEPARATOR)
        return look->OnDrawSeparator(dc, nullptr, rect, rect.Width() == c_separatorWidth);
    // Pressed and checked look alike and both outrank the highlight.
    const bool isDown = (m_nStyle & (TBBS_PRESSED | TBBS_CHECKED)) != 0;
    const auto state = isDown        ? CMFCVisualManager::ButtonsIsPressed
                       : highlighted ? CMFCVisualManager::ButtonsIsHighlighted
                                     : CMFCVisualManager::ButtonsIsRegular;
    look->OnFillButtonInterior(dc, this, rect, state);
    look->OnDrawButtonBorder(dc, this, rect, state);
    CRect room = rect;
    if (images && m_image != -1) {
        int width = 0, height = 0;
        ImageList_GetIconSize(images, &width, &height);
        ImageList_Draw(images, m_image, dc->m_hDC, room.left + 4, room.top + (room.Height() - height) / 2,
                       ILD_TRANSPARENT);
        // The text is centred in what the picture leaves over.
        room.left += width + 4;
    }
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(look->GetToolbarButtonTextColor(this, state));
    dc->DrawText(m_strText, &room, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
}

// --- A combo box -----------------------------------------------------------------------------------------------------

CMFCToolBarComboBoxButton::CMFCToolBarComboBoxButton(const CMFCToolBarComboBoxButton& other)
    : CMFCToolBarButton(other),
      m_items(other.m_items),
      m_comboStyle(other.m_comboStyle),
      m_width(other.m_width),
      m_selected(other.m_selected),
      m_center(other.m_center) {}

INT_PTR CMFCToolBarComboBoxButton::AddItem(LPCSTR text, DWORD_PTR data) {
    // The list is kept even while there is no window; OnChangeParentWnd fills a new combo box from
    // it.
    m_items.push_back({text, data});
    // The data goes to the position that AddString reports for the new string.
    if (m_combo)
        m_combo->SetItemData(m_combo->AddString(text), data);
    return GetCount() - 1;
}

void CMFCToolBarComboBoxButton::RemoveAllItems() {
    m_items.clear();
    m_selected = -1;
    if (m_combo)
        m_combo->ResetContent();
}

BOOL CMFCToolBarComboBoxButton::SelectItem(int index, BOOL notify) {
    // Just the upper end is checked, so -1 passes and clears the selection.
    if (index >= GetCount())
        return FALSE;
    m_selected = index;
    if (m_combo) {
        m_combo->SetCurSel(index);
        // CB_SETCURSEL sends no notice by itself, so one is sent in the form a user's choice would
        // have. Without a window there is none.
        if (notify)
            m_parent->SendMessage(WM_COMMAND, MAKEWPARAM(m_nID, CBN_SELCHANGE),
                                  reinterpret_cast<LPARAM>(m_combo->m_hWnd));
    }
    return TRUE;
}

LPCSTR CMFCToolBarComboBoxButton::GetItem(int index) const {
    if (index == -1)
        index = m_selected;
    // Null if the index is out of range, or if -1 was asked for and nothing is selected.
    return index >= 0 && index < GetCount() ? m_items[index].text.GetString() : nullptr;
}

SIZE CMFCToolBarComboBoxButton::OnCalculateSize(CDC*, const CSize& defaultSize, BOOL) {
    return {m_width ? m_width : 150, defaultSize.cy};
}

void CMFCToolBarComboBoxButton::OnMove() {
    if (!m_combo)
        return;
    constexpr int c_list = 200;  // the height of a combo box includes its list
    CRect closed;
    m_combo->GetWindowRect(&closed);
    // A closed box of 18 pixels in a row of 22 that starts at 1 goes to 1 + 2 = 3.
    const int top = m_center ? m_rect.top + (m_rect.Height() - closed.Height()) / 2 : m_rect.top;
    m_combo->SetWindowPos(nullptr, m_rect.left, top, m_rect.Width(), closed.Height() + c_list,
                          SWP_NOZORDER | SWP_NOACTIVATE);
}

void CMFCToolBarComboBoxButton::OnChangeParentWnd(CWnd* parent) {
    CMFCToolBarButton::OnChangeParentWnd(parent);
    // The old window ends first in every case; without a new parent the button goes on with its
    // items alone.
    m_combo.reset();
    if (!parent || !parent->m_hWnd)
        return;
    m_combo = std::make_unique<CComboBox>();
    // The place and size are provisional. OnMove sets the real ones when the bar arranges its
    // buttons.
    m_combo->Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | CBS_HASSTRINGS | m_comboStyle, CRect(0, 0, m_width, 200),
                    parent, m_nID);
    m_combo->SetFont(&afxGlobalData.fontRegular);
    for (const Item& item : m_items)
        m_combo->SetItemData(m_combo->AddString(item.text), item.data);
    m_combo->SetCurSel(m_selected);
}

// --- The bar ---------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMFCToolBar, CBasePane)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_DESTROY()
END_MESSAGE_MAP()

BOOL CMFCToolBar::Create(CWnd* parent, DWORD style, UINT id) {
    // Just these bits are remembered for the layout and the painting.
    m_dwStyle = style & (CBRS_ALIGN_ANY | CBRS_BORDER_ANY | CBRS_GRIPPER | 0xFF);
    // As a window style the gripper's bit would be a frame.
    return CWnd::Create(nullptr, nullptr, (style & ~CBRS_GRIPPER) | WS_CLIPCHILDREN, CRect(), parent, id);
}

int CMFCToolBar::InsertButton(const CMFCToolBarButton& button, INT_PTR at) {
    // The position behind the last button is valid; anything beyond it, or a negative one,
    // appends.
    if (at < 0 || at > GetCount())
        at = GetCount();
    // The bar keeps a copy, so the caller may pass a local object, as InsertSeparator does.
    const auto& added = *m_buttons.insert(m_buttons.begin() + at, button.Clone());
    // Before the layout, so that a combo box already has a window for OnMove to place.
    added->OnChangeParentWnd(this);
    AdjustLayout();
    return static_cast<int>(at);
}

int CMFCToolBar::InsertSeparator(INT_PTR at) {
    CMFCToolBarButton separator;
    separator.m_nStyle = TBBS_SEPARATOR;
    return InsertButton(separator, at);
}

void CMFCToolBar::RemoveAllButtons() {
    // Their windows still send notices while they end.
    const auto ended = std::exchange(m_buttons, {});
    // With the list empty already, such a notice finds no button in OnCommand. The old buttons end
    // when the function returns, after the indexes are reset.
    m_hot = m_pressed = -1;
    AdjustLayout();
}

CMFCToolBarButton* CMFCToolBar::GetButton(int index) const {
    return index >= 0 && index < GetCount() ? m_buttons[index].get() : nullptr;
}

int CMFCToolBar::CommandToIndex(UINT id) const {
    for (int index = 0; index < GetCount(); index++) {
        if (m_buttons[index]->m_nID == id)
            return index;
    }
    return -1;
}

CSize CMFCToolBar::Arrange(BOOL horizontal, BOOL apply) {
    CClientDC dc(this);
    dc.SelectObject(&afxGlobalData.fontRegular);
    // Buttons are 23 by 22 in a bar 24 thick, which leaves one pixel free at either side.
    const CSize usual(c_barHeight - 1, c_barHeight - 2);
    const int gripper = m_dwStyle & CBRS_GRIPPER ? 8 : 2;
    CPoint at = horizontal ? CPoint(gripper, 1) : CPoint(1, gripper);
    for (const auto& button : m_buttons) {
        const CSize size = button->OnCalculateSize(&dc, usual, horizontal);
        // Without apply it just measures, so a size can be asked for in a direction the bar does
        // not have now.
        if (apply) {
            button->m_rect = CRect(at, size);
            // Needs the new m_rect, from which a combo box places its window.
            button->OnMove();
        }
        horizontal ? at.x += size.cx : at.y += size.cy;
    }
    // A horizontal bar with gripper and two picture buttons measures 8 + 23 + 23 + 2 = 56 by 24.
    return horizontal ? CSize(at.x + 2, c_barHeight) : CSize(c_barHeight, at.y + 2);
}

CSize CMFCToolBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
    CSize size = Arrange(horizontal, FALSE);
    // The measured length is given up for 32767; the thickness stays.
    if (stretch)
        (horizontal ? size.cx : size.cy) = 32767;
    return size;
}

void CMFCToolBar::AdjustLayout() {
    // Measuring text needs a device context of the window. Buttons added earlier are arranged by
    // the first OnSize.
    if (!m_hWnd)
        return;
    Arrange(TRUE, TRUE);
    Invalidate();
}

void CMFCToolBar::OnSize(UINT type, int cx, int cy) {
    CBasePane::OnSize(type, cx, cy);
    Arrange(TRUE, TRUE);
}

void CMFCToolBar::OnDestroy() {
    // While the bar's window still exists, so the combo boxes end before their parent.
    RemoveAllButtons();
    CBasePane::OnDestroy();
}

void CMFCToolBar::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    CMFCVisualManager* look = CMFCVisualManager::GetInstance();
    look->OnFillBarBackground(&dc, this, area, dc.m_ps.rcPaint);
    if (m_dwStyle & CBRS_GRIPPER)
        look->OnDrawBarGripper(&dc, CRect(0, 0, 8, area.bottom), TRUE, this);
    dc.SelectObject(&afxGlobalData.fontRegular);
    for (int index = 0; index < GetCount(); index++)
        m_buttons[index]->OnDraw(&dc, m_buttons[index]->m_rect, m_images, index == m_hot);
}

// Whoever made the bar his gets its commands.
BOOL CMFCToolBar::OnCommand(WPARAM wParam, LPARAM lParam) {
    const int index = CommandToIndex(LOWORD(wParam));
    auto* combo = DYNAMIC_DOWNCAST(CMFCToolBarComboBoxButton, GetButton(index));
    // Brought up to date before the owner hears of it, so GetItem in its handler already gives the
    // new choice.
    if (combo && combo->m_combo && HIWORD(wParam) == CBN_SELCHANGE)
        combo->m_selected = combo->m_combo->GetCurSel();
    CWnd* owner = GetOwner();
    owner->SendMessage(WM_COMMAND, wParam, lParam);
    // After the notice a plain command with the same id follows, so a handler for ordinary
    // commands runs for a combo box too.
    if (combo && HIWORD(wParam) == CBN_SELCHANGE)
        owner->SendMessage(WM_COMMAND, LOWORD(wParam), 0);
    return TRUE;
}

void CMFCToolBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) {
    class ButtonState : public CCmdUI {
    public:
        // Holds a reference to the button's style, so what a command handler sets lands in the
        // button directly.
        explicit ButtonState(CMFCToolBarButton& button) : m_style(button.m_nStyle) { m_nID = button.m_nID; }
        void Enable(BOOL on) override {
            m_bEnableChanged = TRUE;
            Set(TBBS_DISABLED, !on);
        }
        void SetCheck(int check) override { Set(TBBS_CHECKED, check != 0); }
        void SetRadio(BOOL on) override { SetCheck(on); }
        void SetText(LPCSTR) override {}

    private:
        void Set(UINT flag, bool on) { m_style = on ? m_style | flag : m_style & ~flag; }
        UINT& m_style;
    };
    // Without a target frame the owner is asked.
    CWnd* asked = target ? static_cast<CWnd*>(target) : GetOwner();
    for (const auto& button : m_buttons) {
        const UINT before = button->m_nStyle;
        // Separators have no state, and buttons with a window of their own are left out.
        if (before & TBBS_SEPARATOR || button->GetHwnd())
            continue;
        ButtonState(*button).DoUpdate(asked, disableIfNoHandler);
        // Idle work comes here again and again; painting just the changed buttons avoids flicker.
        if (button->m_nStyle != before)
            InvalidateRect(&button->m_rect);
    }
}

// --- The mouse on it -------------------------------------------------------------------------------------------------

int CMFCToolBar::HitTest(CPoint point) const {
    for (int index = 0; index < GetCount(); index++) {
        const CMFCToolBarButton& button = *m_buttons[index];
        // Disabled buttons are passed over, so they are neither highlighted nor pressed.
        if (!(button.m_nStyle & (TBBS_SEPARATOR | TBBS_DISABLED)) && button.m_rect.PtInRect(point))
            return index;
    }
    return -1;
}

void CMFCToolBar::SetHot(int index) {
    if (index == m_hot)
        return;
    // Both the button that loses the highlight and the one that gets it are repainted; -1 gives no
    // button and is skipped.
    for (const int changed : {m_hot, index}) {
        if (const CMFCToolBarButton* button = GetButton(changed))
            InvalidateRect(&button->m_rect);
    }
    m_hot = index;
}

void CMFCToolBar::OnMouseMove(UINT, CPoint point) {
    SetHot(HitTest(point));
    TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&track);
}

void CMFCToolBar::OnMouseLeave() {
    SetHot(-1);
}

void CMFCToolBar::OnLButtonDown(UINT, CPoint point) {
    m_pressed = HitTest(point);
    CMFCToolBarButton* button = GetButton(m_pressed);
    if (!button)
        return;
    button->m_nStyle |= TBBS_PRESSED;
    InvalidateRect(&button->m_rect);
    // The release then reaches the bar even if the mouse has left it, and the pressed look can be
    // taken back.
    SetCapture();
}

void CMFCToolBar::OnLButtonUp(UINT, CPoint point) {
    // If the buttons were removed during the press, m_pressed is -1 already and nothing happens.
    CMFCToolBarButton* button = GetButton(std::exchange(m_pressed, -1));
    if (!button)
        return;
    ReleaseCapture();
    button->m_nStyle &= ~TBBS_PRESSED;
    InvalidateRect(&button->m_rect);
    // The command is sent just when the button is released where it was pressed; leaving it first
    // cancels the click. It comes last, because a handler may remove the buttons.
    if (GetButton(HitTest(point)) == button)
        GetOwner()->SendMessage(WM_COMMAND, button->m_nID, 0);
}
