/*
 * Runs a strip of buttons in two groups, one packed from the right edge and one from the left,
 * with popup menus, caption tips and a mark that folds the strip away. Methods that change items
 * end in Changed, which lets Arrange set the rectangles anew and asks for a repaint. Arrange gives
 * hidden items an empty rectangle, and both painting and hit testing go by that. MouseDown
 * remembers the item in m_pressed; MouseUp over the same item hands it to Fire, which opens the
 * menu, updates the item and calls the owner last, because the bar may not outlive that call.
 */
#include "diagram/foundation/QXToolBar.h"

#include <algorithm>
#include <cstdlib>

#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/QXDrawTip.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/MenuText.h"
#include "platform/mfc/Dc.h"
#include "platform/mfc/Menu.h"
#include "platform/text/Gbk.h"
#include "platform/user/User.h"
#include "skin/Facette.h"

namespace {

constexpr int c_height = 26;
constexpr int c_padding = 8;
constexpr int c_arrowWidth = 12;
constexpr int c_collapseWidth = 14;
constexpr int c_handleHeight = 8;
constexpr char c_folder[] = "Diagram\\TechKLine\\";

// Indexes into m_sides; a caller's side is reduced with side != 0, so any nonzero value means
// left.
enum { right = 0, left = 1 };

// 7 x 5, its middle in the middle of `place`.
void DrawChevron(CDC* dc, const CRect& place, COLORREF color, bool down) {
    constexpr int c_half = 3, c_thickness = 2;
    // Seven columns two pixels high. Pointing down, the offset is 3 - |x|, which is 0 at the ends
    // and 3 in the middle; pointing up it is |x|. In a place from 0 to 14 the middle is 13 / 2 =
    // 6, so columns 3 to 9 are filled.
    const int middle = (place.left + place.right - 1) / 2, top = (place.top + place.bottom - c_half - c_thickness) / 2;
    for (int x = -c_half; x <= c_half; ++x)
        dc->FillSolidRect(middle + x, top + (down ? c_half - std::abs(x) : std::abs(x)), 1, c_thickness, color);
}

std::vector<MenuListStruct> ToVector(const CMenuListArray& entries) {
    std::vector<MenuListStruct> copy;
    for (int i = 0; i < entries.GetSize(); ++i)
        copy.push_back(entries.GetAt(i));
    return copy;
}

// Marks the entries at every depth with their item's index, so the entry handed to the owner tells
// which button it belongs to.
void SetGroup(std::vector<MenuListStruct>& entries, int group) {
    for (MenuListStruct& entry : entries) {
        entry.nGroup = group;
        SetGroup(entry.vecChildren, group);
    }
}

}  // namespace

// Shows an item's caption.
struct CQXToolBar::Tip : IDrawTipNotify {
    explicit Tip(CQXToolBar* bar) : bar(bar), drawn(this) {}
    void IDrawTipNotify_Invalidate(CRect rect) override {
        // InvalidateRect with a null window would repaint every window on the desktop.
        if (bar->m_window)
            InvalidateRect(bar->m_window, rect.IsRectEmpty() ? nullptr : &rect, FALSE);
    }
    HWND IDrawTipNotify_GetHandle() override { return bar->m_window; }

    CQXToolBar* bar;
    CQXDrawTip drawn;
};

void MenuListStruct::Set(int group, int id, const char* text, int param1, int param2, WORD flags) {
    nGroup = group;
    nID = id;
    text::Copy(szText, text ? text : "");
    nParam1 = param1;
    nParam2 = param2;
    wFlags = flags;
}

BOOL CDrawToolBarItem::GetMenuItem(MenuListStruct& out) const {
    // With no entries, chosen may still hold what an earlier list left there.
    if (entries.empty())
        return FALSE;
    out = chosen;
    return TRUE;
}

void CDrawToolBarItem::SetSelfDrawImage(const CString& normal, const CString& over, const CString& down) {
    imageNames[0] = normal;
    imageNames[1] = over;
    imageNames[2] = down;
}

CQXToolBar::CQXToolBar() : m_tip(std::make_unique<Tip>(this)) {}
CQXToolBar::~CQXToolBar() = default;

int CQXToolBar::GetHeight() const {
    const int height = GetSkinPicture(CString(c_folder) + "toolbar_bg.png")->GetHeight();
    return height > 0 ? height : c_height;
}

void CQXToolBar::SetParentWnd(HWND window) {
    m_window = window;
}

BOOL CQXToolBar::SetRect(const CRect& rect) {
    // Taken over even when the rectangle is unchanged, since MouseDown flips the flag without
    // touching m_rect.
    m_collapsed = rect.Height() == 0;
    if (rect == m_rect)
        return FALSE;
    m_rect = rect;
    Arrange();
    return TRUE;
}

// Depth first, so with repeated ids the first in menu order wins. The pointer leads into the list
// and dies when the list changes.
const MenuListStruct* CQXToolBar::FindEntry(const std::vector<MenuListStruct>& entries, int id) {
    for (const MenuListStruct& entry : entries) {
        if (entry.nID == id)
            return &entry;
        if (const MenuListStruct* found = FindEntry(entry.vecChildren, id))
            return found;
    }
    return nullptr;
}

void CQXToolBar::Fill(Item& item, int index, std::vector<MenuListStruct> entries) {
    SetGroup(entries, index);
    item.entries = std::move(entries);
    if (item.entries.empty())
        return;
    // A selection that survives in the new list is kept: current 12 stays if 12 is there, else the
    // first entry takes over. One of the two is found, so the dereference below holds.
    if (!FindEntry(item.entries, item.current))
        item.current = item.entries.front().nID;
    item.chosen = *FindEntry(item.entries, item.current);
}

int CQXToolBar::AddItem(DWORD styleAdd, DWORD styleRemove, std::vector<MenuListStruct> entries, int side,
                        const CString& caption, int visible) {
    auto& items = m_sides[side != 0];
    const int index = static_cast<int>(items.size());
    // Held by pointer, so m_over, m_pressed and m_lastClicked stay valid while the list grows.
    auto item = std::make_unique<Item>();
    item->style = (item->style | styleAdd) & ~styleRemove;
    item->caption = caption;
    item->visible = visible != 0;
    // Fill keeps a current id that it finds, so the first entry must be set before it runs.
    if (!entries.empty())
        item->current = entries.front().nID;
    Fill(*item, index, std::move(entries));
    items.push_back(std::move(item));
    Changed();
    return index;
}

int CQXToolBar::Add(DWORD styleAdd, DWORD styleRemove, const CMenuListArray& entries, int side, const CString& caption,
                    int visible) {
    return AddItem(styleAdd, styleRemove, ToVector(entries), side, caption, visible);
}

int CQXToolBar::Add(DWORD styleAdd, DWORD styleRemove, const MenuListStruct* entry, int side, const CString& caption,
                    int visible) {
    std::vector<MenuListStruct> entries;
    // Without an entry the button shows its caption, and the owner gets a null entry on a click.
    if (entry)
        entries.push_back(*entry);
    return AddItem(styleAdd, styleRemove, std::move(entries), side, caption, visible);
}

CDrawToolBarItem* CQXToolBar::GetToolBarItem(int index, int side) {
    auto& items = m_sides[side != 0];
    return index >= 0 && index < static_cast<int>(items.size()) ? items[index].get() : nullptr;
}

MenuListStruct* CQXToolBar::Entry(int index, int id, int side) {
    Item* item = GetToolBarItem(index, side);
    return item ? const_cast<MenuListStruct*>(FindEntry(item->entries, id)) : nullptr;
}

void CQXToolBar::SetSelectedItem(int index, int id, int side) {
    if (MenuListStruct* entry = Entry(index, id, side)) {
        Item* item = GetToolBarItem(index, side);
        item->current = id;
        item->chosen = *entry;
        Changed();
    }
}

void CQXToolBar::SetSelectedToolBarItem(int index, int selected, int side) {
    if (Item* item = GetToolBarItem(index, side)) {
        item->selected = selected != 0;
        Changed();
    }
}

void CQXToolBar::SetToolBarItemVisible(int index, BOOL visible, int side) {
    if (Item* item = GetToolBarItem(index, side)) {
        item->visible = visible;
        Changed();
    }
}

void CQXToolBar::SetToolBarItemVisible(const CString& caption, BOOL visible) {
    // An empty name would match the items that have no caption.
    if (caption.IsEmpty())
        return;
    for (auto& items : m_sides) {
        for (auto& item : items) {
            if (item->caption == caption)
                item->visible = visible;
        }
    }
    Changed();
}

void CQXToolBar::ModifyItemStyle(int index, int id, WORD add, WORD remove, int side) {
    if (MenuListStruct* entry = Entry(index, id, side)) {
        entry->wFlags = static_cast<WORD>((entry->wFlags | add) & ~remove);
        Changed();
    }
}

void CQXToolBar::ModifyItemText(int index, int id, const CString& text, int side) {
    if (MenuListStruct* entry = Entry(index, id, side)) {
        text::Copy(entry->szText, text.Str());
        Item* item = GetToolBarItem(index, side);
        // chosen is a copy and would otherwise hand the owner the old text.
        if (item->current == id)
            item->chosen = *entry;
        Changed();
    }
}

void CQXToolBar::ReSetToolBarItem(int index, const CMenuListArray& entries, int side) {
    if (Item* item = GetToolBarItem(index, side)) {
        Fill(*item, index, ToVector(entries));
        Changed();
    }
}

// Items are known by the command of their first entry.
void CQXToolBar::setKSV(int ksv, int kline, int auction, int stock, int stockDay) {
    for (auto& items : m_sides) {
        for (auto& item : items) {
            // Items without entries count as 0. masked is kept apart from visible, so when ksv
            // ends an item returns to whatever visible says.
            const int id = item->entries.empty() ? 0 : item->entries.front().nID;
            // 41 and 42 share their other conditions and differ in auction, so the two do not show
            // together.
            if (id == 41)
                item->visible = !ksv && !kline && stock && !auction;
            else if (id == 42)
                item->visible = !ksv && !kline && stock && auction;
            else if (id == 58)
                item->visible = !ksv && kline && stockDay;
            else
                item->masked = ksv && id != 7 && id != 35 && id != 36;
        }
    }
    Changed();
}

CString CQXToolBar::TextOf(const Item& item) {
    const MenuListStruct* entry = FindEntry(item.entries, item.current);
    return entry ? CString(entry->szText) : item.caption;
}

int CQXToolBar::WidthOf(const Item& item) const {
    if (item.style & Item::ownPictures) {
        const int width = GetSkinPicture(CString(c_folder) + item.imageNames[0])->GetWidth();
        if (width > 0)
            return width + c_padding;
    }
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    if (CFont* font = SettingsFont(5))
        dc.SelectObject(font);
    return dc.GetTextExtent(TextOf(item)).cx + 2 * c_padding + (item.style & Item::menu ? c_arrowWidth : 0);
}

void CQXToolBar::Arrange() {
    // The right group is placed first and takes its room; the fold mark's 14 pixels stay free.
    int rightEdge = m_rect.right - c_collapseWidth, leftEdge = m_rect.left;
    for (auto& item : m_sides[right]) {
        item->rect = CRect();
        if (!item->visible || item->masked)
            continue;
        const int width = WidthOf(*item);
        item->rect = CRect(rightEdge - width, m_rect.top, rightEdge, m_rect.bottom);
        rightEdge -= width;
    }
    for (auto& item : m_sides[left]) {
        item->rect = CRect();
        if (!item->visible || item->masked)
            continue;
        const int width = WidthOf(*item);
        if (leftEdge + width <= rightEdge)
            item->rect = CRect(leftEdge, m_rect.top, leftEdge + width, m_rect.bottom);
        // Moves on even when the item did not fit, so no narrower one slips in after it: with 150
        // to 200 free and widths 60 and 30, the edge goes to 210 and both stay hidden.
        leftEdge += width;
    }
}

void CQXToolBar::Changed() {
    // The tip has its own copy of the rectangle and would stay on for an item that is gone from
    // the bar.
    if (m_over && !m_over->visible) {
        m_over = nullptr;
        m_tip->drawn.ModifyRect(1, CRect());
    }
    Arrange();
    if (m_window && !m_rect.IsRectEmpty())
        InvalidateRect(m_window, &m_rect, FALSE);
}

CRect CQXToolBar::CollapseRect() const {
    return CRect(m_rect.right - c_collapseWidth, m_rect.top, m_rect.right, m_rect.bottom);
}

CRect CQXToolBar::HandleRect() const {
    // Measured from the top with a height of its own, because a folded bar may have a rectangle of
    // height 0.
    return CRect(m_rect.right - c_collapseWidth, m_rect.top, m_rect.right, m_rect.top + c_handleHeight);
}

bool CQXToolBar::OnBar(CPoint point) const {
    return m_collapsed ? HandleRect().PtInRect(point) : m_rect.PtInRect(point);
}

CDrawToolBarItem* CQXToolBar::Hit(CPoint point) {
    // Folding in MouseDown does not rearrange, so the old rectangles are still there.
    if (m_collapsed)
        return nullptr;
    for (auto& items : m_sides) {
        for (auto& item : items) {
            if (item->rect.PtInRect(point))
                return item.get();
        }
    }
    return nullptr;
}

void CQXToolBar::Draw(CDC* dc) {
    if (!dc || dc->IsPrinting() || m_collapsed || m_rect.IsRectEmpty())
        return;
    const int saved = dc->SaveDC();
    CRect band = m_rect;
    const auto background = GetGroundPicture(CString(c_folder) + "toolbar_bg.png", 149);
    if (background->IsValid()) {
        CDrawGraph::DrawExtrudeBitmap(dc, background.get(), band, CRect(1, 0, 1, 0));
    } else {
        dc->FillSolidRect(&band, SettingsColor(149, RGB(35, 38, 45)));
        dc->FillSolidRect(band.left, band.bottom - 1, band.Width(), 1, SettingsColor(150, RGB(60, 64, 72)));
    }
    dc->SetBkMode(TRANSPARENT);
    for (auto& items : m_sides) {
        for (auto& item : items) {
            if (!item->rect.IsRectEmpty())
                DrawItem(dc, *item);
        }
    }
    DrawChevron(dc, CollapseRect(), SettingsColor(151, RGB(200, 200, 200)), false);
    dc->RestoreDC(saved);
}

void CQXToolBar::DrawItem(CDC* dc, const Item& item) {
    const bool held = &item == m_pressed, pressed = held || item.selected, over = &item == m_over;
    if (item.style & Item::ownPictures) {
        auto picture = GetSkinPicture(CString(c_folder) + item.imageNames[pressed ? 2 : over ? 1 : 0]);
        // A missing picture for the state falls back to the normal one; if that is missing too,
        // the text is drawn below.
        if (!picture->IsValid())
            picture = GetSkinPicture(CString(c_folder) + item.imageNames[0]);
        if (picture->IsValid() && !pressed && !over && !IsColorAsShipped(149))
            picture = WithInk(*picture, SettingsColor(151, RGB(210, 210, 210)));
        if (picture->IsValid()) {
            picture->Draw(*dc, item.rect.left + (item.rect.Width() - picture->GetWidth()) / 2,
                          item.rect.top + (item.rect.Height() - picture->GetHeight()) / 2);
            return;
        }
    }
    // Fire has the same test, so what looks disabled does not act. With several entries the menu
    // still opens and greys them one by one.
    const bool greyed = item.entries.size() == 1 && (item.entries.front().wFlags & ENTRY_GREYED);
    if ((pressed || over) && !greyed) {
        const char* const name = held            ? "toolbar_item_down.png"
                                 : item.selected ? "toolbar_item_on.png"
                                                 : "toolbar_item_over.png";
        const auto picture = GetGroundPicture(CString(c_folder) + name, 149);
        CRect box = item.rect;
        // Centres the picture's height: an item 26 high with a picture of 20 loses 3 above and
        // below.
        box.DeflateRect(1, (box.Height() - picture->GetHeight()) / 2);
        if (picture->IsValid())
            CDrawGraph::DrawExtrudeBitmap(dc, picture.get(), box, CRect(2, 2, 2, 2));
        else
            dc->FillSolidRect(&item.rect, SettingsColor(153, RGB(55, 75, 110)));
    }
    dc->SetBkMode(TRANSPARENT);
    CFont* font = SettingsFont(pressed || over ? 6 : 5);
    CFont* old = font ? dc->SelectObject(font) : nullptr;
    const COLORREF color = SettingsColor(pressed || over ? 152 : 151, RGB(210, 210, 210));
    dc->SetTextColor(greyed ? SettingsColor(150, RGB(90, 90, 90)) : color);
    CRect place = item.rect;
    if (item.style & Item::menu) {
        place.right -= c_arrowWidth;
        // With the item's right edge at 100, place ends at 88 and the mark is centred between 84
        // and 96.
        DrawChevron(dc, {place.right - 4, place.top, place.right + c_arrowWidth - 4, place.bottom}, color, true);
    }
    dc->DrawText(TextOf(item), &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    if (old)
        dc->SelectObject(old);
}

void CQXToolBar::DrawTop(CDC* dc) {
    if (!dc || dc->IsPrinting())
        return;
    if (m_collapsed) {
        const int saved = dc->SaveDC();
        const CRect handle = HandleRect();
        dc->FillSolidRect(&handle, SettingsColor(149, RGB(35, 38, 45)));
        DrawChevron(dc, handle, SettingsColor(151, RGB(200, 200, 200)), true);
        dc->RestoreDC(saved);
        return;
    }
    // The tip's box reaches beyond the bar, so it has to be painted after whatever lies around the
    // bar.
    m_tip->drawn.Draw(dc);
}

BOOL CQXToolBar::MouseMove(UINT flags, CPoint point) {
    // The button was let go where the bar did not hear of it; a later release here must not fire.
    if (!(flags & MK_LBUTTON))
        m_pressed = nullptr;
    Item* over = Hit(point);
    if (over != m_over) {
        m_over = over;
        if (m_window)
            InvalidateRect(m_window, &m_rect, FALSE);
        if (over && !over->caption.IsEmpty()) {
            CDrawTipDataArray lines;
            CDrawTipData line;
            line.SetParam(0, over->caption);
            lines.Add(line);
            m_tip->drawn.AddData(1, over->rect, lines);
        } else {
            m_tip->drawn.ModifyRect(1, CRect());
        }
    }
    m_tip->drawn.MouseMove(flags, point);
    return OnBar(point);
}

BOOL CQXToolBar::MouseDown(UINT flags, CPoint point) {
    if (!OnBar(point))
        return FALSE;
    // The tip would stand beside the menu and the dialog that the button opens.
    m_tip->drawn.ModifyRect(1, CRect());
    // ModifyRect does not repaint; this move finds no item and takes the box off. m_over stays as
    // it is, so the tip does not return before the pointer has left the button.
    m_tip->drawn.MouseMove(flags, point);
    if (m_collapsed || CollapseRect().PtInRect(point)) {
        // Flipped before the call, so a SetRect made by the owner in answer decides the final
        // state.
        m_collapsed = !m_collapsed;
        if (m_notify)
            m_notify->OnHideChanged(m_collapsed);
        return TRUE;
    }
    m_pressed = Hit(point);
    if (m_window)
        InvalidateRect(m_window, &m_rect, FALSE);
    return TRUE;
}

// It would undo the first press, or meet the button that has taken the place of the first. A menu may open again.
BOOL CQXToolBar::MouseDBDown(UINT flags, CPoint point) {
    // Other buttons set no m_pressed here, so the release that follows fires nothing.
    const Item* item = Hit(point);
    return item && item->style & Item::menu ? MouseDown(flags, point) : OnBar(point);
}

BOOL CQXToolBar::MouseUp(UINT, CPoint point) {
    // Read now, because Fire may destroy the bar and its members with it.
    const BOOL onBar = OnBar(point);
    Item* item = m_pressed;
    m_pressed = nullptr;
    if (item && m_window)
        InvalidateRect(m_window, &m_rect, FALSE);
    if (item && item == Hit(point))
        Fire(item);  // the bar may be gone afterwards
    return onBar;
}

BOOL CQXToolBar::RButtonDown(UINT, CPoint point) {
    return OnBar(point);
}
BOOL CQXToolBar::RButtonUp(UINT, CPoint point) {
    return OnBar(point);
}

const MenuListStruct* CQXToolBar::ChooseEntry(const Item& item) {
    std::vector<const MenuListStruct*> places;  // ids may repeat: entries are told apart by their place
    const auto build = [&](const auto& self, const std::vector<MenuListStruct>& entries) -> HMENU {
        HMENU menu = CreatePopupMenu();
        for (const MenuListStruct& entry : entries) {
            UINT flags = MF_STRING;
            if (entry.wFlags & ENTRY_GREYED)
                flags |= MF_GRAYED;
            // A list of one has nothing to choose between, so it gets no tick for being current.
            const bool current = entries.size() > 1 && entry.nID == item.current && entry.wFlags & ENTRY_CHOOSABLE;
            if (current || entry.wFlags & ENTRY_TICKED)
                flags |= MF_CHECKED;
            if (entry.vecChildren.empty()) {
                // The command is the place counted from 1, as TrackPopupMenu returns 0 when
                // nothing is chosen. For A, B with children C and D, then E, the places are A, C,
                // D, E; a result of 3 gives D.
                places.push_back(&entry);
                AppendMenu(menu, flags, places.size(), MenuText(entry.szText));
            } else {
                AppendMenu(menu, flags | MF_POPUP, reinterpret_cast<UINT_PTR>(self(self, entry.vecChildren)),
                           MenuText(entry.szText));
            }
            if (entry.wFlags & ENTRY_SEPARATOR)
                AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
        }
        return menu;
    };
    HMENU menu = build(build, item.entries);
    CPoint at(item.rect.left, item.rect.bottom);
    ClientToScreen(m_window, &at);
    Facette_Menu_EnableSkin(1);
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_LEFTALIGN, at.x, at.y, 0, m_window, nullptr);
    Facette_Menu_EnableSkin(0);
    DestroyMenu(menu);
    // Points into item.entries, so the caller must keep that item alive.
    return chosen > 0 ? places[chosen - 1] : nullptr;
}

void CQXToolBar::Fire(Item* item) {
    if (item->entries.size() == 1 && (item->entries.front().wFlags & ENTRY_GREYED))
        return;
    if (item->style & Item::menu) {
        // The menu runs its own message loop, in which the bar may be destroyed; then neither item
        // nor a member may be touched.
        const std::weak_ptr<int> life = m_life;
        const Item shown = *item;  // the entries may change while the menu is open
        const MenuListStruct* entry = ChooseEntry(shown);
        if (life.expired())
            return;
        CPoint mouse;  // the menu has had it
        ::GetCursorPos(&mouse);
        ::ScreenToClient(m_window, &mouse);
        MouseMove(0, mouse);
        if (!entry)
            return;
        // The choice goes out to the owner in either case, but an entry that is not choosable
        // leaves label and tick alone.
        item->chosen = *entry;
        if (entry->wFlags & ENTRY_CHOOSABLE)
            item->current = entry->nID;
    }
    if (item->style & Item::staysPressed)
        item->selected = true;
    // Null until a first click, and equal to item when the same button is pressed again.
    Item* previous = m_lastClicked;
    m_lastClicked = item;
    Changed();
    if (!m_notify)
        return;
    // A copy on the stack, so the owner may change or destroy the items during the call. Nothing
    // of the bar may be touched after it.
    MenuListStruct entry = item->chosen;
    m_notify->OnItemClick(item->entries.empty() ? nullptr : &entry, previous, item);
}
