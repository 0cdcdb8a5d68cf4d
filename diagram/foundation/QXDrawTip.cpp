/*
 * Keeps a list of rectangles with texts and paints a box with the text of the one under the
 * pointer into the owner's device context. MouseMove finds the item and either hands it to Show at
 * once or parks its id in m_waiting until a timer tick does so. Show keeps a copy in m_shown and
 * invalidates the old and the new box; the painting itself waits for the owner's call of Draw,
 * which looks the item up again by id. One timer per tip serves both the delay and the regular
 * check whether the pointer has left.
 */
#include "diagram/foundation/QXDrawTip.h"

#include <algorithm>
#include <map>
#include <utility>

#include "diagram/foundation/SettingsColor.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"

namespace {

constexpr int c_border = 4;
constexpr int c_gap = 2;  // between the item and its box
constexpr int c_checkInterval = 200;
constexpr int c_widest = 480;  // a longer text wraps
constexpr int c_lineGap = 2;

// Tips whose timer runs, by timer number: a tick that comes late finds nobody.
std::map<UINT_PTR, CQXDrawTip*>& Running() {
    // Left on the heap for good, so a tip destroyed while the program ends can still take itself
    // out of the map.
    static std::map<UINT_PTR, CQXDrawTip*>& running = *new std::map<UINT_PTR, CQXDrawTip*>;
    return running;
}

void SelectTipFont(CDC& dc, int item) {
    if (CFont* font = SettingsFont(item))
        dc.SelectObject(font);
}

// Breaks at the text's own lines and where the width ends.
constexpr UINT c_format = DT_NOPREFIX | DT_WORDBREAK | DT_EDITCONTROL | DT_EXTERNALLEADING;

CSize SizeOf(CDC& dc, const CString& text, int width) {
    CRect place(0, 0, width, 0);
    // An empty line is measured as one character, so it keeps the height of a line instead of
    // collapsing.
    dc.DrawText(text.IsEmpty() ? CString("高") : text, &place, c_format | DT_CALCRECT);
    return place.Size();
}

std::vector<CString> Texts(const CDrawTipDataArray& lines) {
    std::vector<CString> texts;
    for (int i = 0; i < lines.GetSize(); ++i)
        texts.push_back(lines.GetAt(i).GetText());
    return texts;
}

}  // namespace

CQXDrawTip::CQXDrawTip(IDrawTipNotify* notify) : m_notify(notify) {}

CQXDrawTip::~CQXDrawTip() {
    StopTimer();
}

const CQXDrawTip::Item* CQXDrawTip::Find(int id) const {
    for (const Item& item : m_items) {
        if (item.id == id)
            return &item;
    }
    return nullptr;
}

CQXDrawTip::Item* CQXDrawTip::Find(int id) {
    return const_cast<Item*>(std::as_const(*this).Find(id));
}

void CQXDrawTip::AddData(int id, CRect rect, const CDrawTipDataArray& lines, DWORD add, DWORD remove, CString title) {
    // Removal comes last and beats addition. Adding ABOVE gives 8 | 16 = 24, and BoxOf tests ABOVE
    // alone, so BELOW need not be removed.
    Item item{id, rect, Texts(lines), title, (BELOW | add) & ~remove};
    if (Item* old = Find(id))
        *old = item;
    else
        m_items.push_back(item);
}

void CQXDrawTip::ModifyData(int id, const char* title, const CDrawTipDataArray& lines) {
    if (Item* item = Find(id)) {
        item->lines = Texts(lines);
        item->title = title ? title : "";
    }
}

void CQXDrawTip::ModifyRect(int id, CRect rect) {
    if (Item* item = Find(id))
        item->rect = rect;
}

void CQXDrawTip::RemoveAll() {
    m_items.clear();
    Show(nullptr);
}

const CQXDrawTip::Item* CQXDrawTip::Hit(CPoint point) const {
    for (const Item& item : m_items) {
        if (item.rect.PtInRect(point) && (!item.lines.empty() || !item.title.IsEmpty()))
            return &item;
    }
    return nullptr;
}

CRect CQXDrawTip::BoxOf(const Item& item) const {
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CRect room = m_margin;
    if (room.IsRectEmpty())
        GetClientRect(m_notify->IDrawTipNotify_GetHandle(), &room);
    const int widest = room.IsRectEmpty() ? c_widest : std::min<int>(c_widest, room.Width() - 2 * c_border);
    // Must add up to what Draw walks through: a title 16 high and two lines of 15 give 16 + 4 + 17
    // + 17, and 8 for the borders, 62 in all.
    int width = 0, height = 0;
    if (!m_special && !item.title.IsEmpty()) {
        SelectTipFont(dc, 13);
        const CSize size = dc.GetTextExtent(item.title);
        width = size.cx;
        height = size.cy + c_border;
    }
    SelectTipFont(dc, 14);
    for (const CString& line : item.lines) {
        const CSize size = SizeOf(dc, line, widest);
        width = std::max<int>(width, size.cx);
        height += size.cy + c_lineGap;
    }
    CSize size(width + 2 * c_border, height + 2 * c_border);
    const bool above = (item.style & ABOVE) != 0;
    CPoint at(item.rect.left, above ? item.rect.top - c_gap - size.cy : item.rect.bottom + c_gap);
    if (!room.IsRectEmpty()) {
        // Flip to the other side before covering the item itself.
        if (!above && at.y + size.cy > room.bottom && item.rect.top - c_gap - size.cy >= room.top)
            at.y = item.rect.top - c_gap - size.cy;
        if (above && at.y < room.top && item.rect.bottom + c_gap + size.cy <= room.bottom)
            at.y = item.rect.bottom + c_gap;
        // The outer max wins when the box is larger than the room: 120 wide in 0 to 100 gives
        // min(x, -20), then 0, so the left edge stays in view.
        at.x = std::max<int>(room.left, std::min<int>(at.x, room.right - size.cx));
        at.y = std::max<int>(room.top, std::min<int>(at.y, room.bottom - size.cy));
    }
    return CRect(at, size);
}

void CQXDrawTip::Show(const Item* item) {
    const CRect old = m_box;
    m_waiting = -1;
    // A copy, since the owner may change the stored item without invalidating; MouseMove compares
    // the two to notice it.
    m_shown = item ? *item : Item();
    m_box = item ? BoxOf(*item) : CRect();
    if (!old.IsRectEmpty())
        m_notify->IDrawTipNotify_Invalidate(old);
    if (!m_box.IsRectEmpty())
        m_notify->IDrawTipNotify_Invalidate(m_box);
    // SetTimer repeats until killed, so this also ends the delay timer once its tick has shown the
    // item.
    if (item && m_autoCheck)
        StartTimer(c_checkInterval);
    else
        StopTimer();
}

BOOL CQXDrawTip::MouseMove(UINT, CPoint point) {
    const Item* item = Hit(point);
    const int id = item ? item->id : -1;
    if (item ? *item == m_shown : m_shown.id == -1) {
        if (m_waiting != -1) {
            m_waiting = -1;
            StopTimer();
        }
        return FALSE;
    }
    // While an item waits nothing is shown, so each further move over it starts the delay anew:
    // with 500 ms, moves at 0 and 400 show the tip at about 900. New text or a new place for the
    // id already shown skips the delay.
    if (item && m_delay > 0 && id != m_shown.id) {
        if (m_shown.id != -1)
            Show(nullptr);
        m_waiting = id;
        StartTimer(m_delay);
        return FALSE;
    }
    Show(item);
    return TRUE;
}

void CQXDrawTip::Renew(CPoint pointer) {
    if (m_shown.id != -1)
        MouseMove(0, pointer);
}

BOOL CQXDrawTip::MouseDown(UINT, CPoint point) {
    if (m_shown.id == -1 || !m_box.PtInRect(point))
        return FALSE;
    m_notify->IDrawTipNotify_MouseDown(m_shown.id, 0);
    return TRUE;
}

void CQXDrawTip::Draw(CDC* dc) {
    // Looked up afresh, so text changed since Show is drawn and an item removed or emptied is not.
    const Item* item = m_shown.id == -1 ? nullptr : Find(m_shown.id);
    if (!dc || !item || item->rect.IsRectEmpty())
        return;
    m_box = BoxOf(*item);
    const int saved = dc->SaveDC();
    dc->FillSolidRect(&m_box, SettingsColor(133, RGB(255, 255, 225)));
    const COLORREF border = SettingsColor(132, RGB(118, 118, 118));
    dc->Draw3dRect(&m_box, border, border);
    dc->SetBkMode(TRANSPARENT);
    CRect line = m_box;
    line.DeflateRect(c_border, c_border);
    if (!m_special && !item->title.IsEmpty()) {
        SelectTipFont(*dc, 13);
        const int height = dc->GetTextExtent(item->title).cy;
        CRect band(m_box.left + 1, m_box.top + 1, m_box.right - 1, line.top + height + 1);
        dc->FillSolidRect(&band, SettingsColor(135, RGB(225, 235, 245)));
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(SettingsColor(131, RGB(0, 0, 0)));
        line.bottom = line.top + height;
        dc->DrawText(item->title, &line, DT_LEFT | DT_SINGLELINE | DT_NOPREFIX);
        line.top = line.bottom + c_border;
    }
    SelectTipFont(*dc, 14);
    dc->SetTextColor(SettingsColor(m_special ? 171 : 131, RGB(0, 0, 0)));
    for (const CString& text : item->lines) {
        line.top += c_lineGap / 2;
        line.bottom = line.top + SizeOf(*dc, text, line.Width()).cy;
        dc->DrawText(text, &line, c_format);
        line.top = line.bottom + c_lineGap / 2;
    }
    dc->RestoreDC(saved);
}

void CQXDrawTip::StartTimer(int milliseconds) {
    StopTimer();
    // A number of its own: the owner's window has timers too, and several tips.
    static UINT_PTR last = 7000;
    // Remembered because KillTimer needs the window the timer was set on, even if the owner has
    // another by then.
    m_timerWindow = m_notify->IDrawTipNotify_GetHandle();
    if (!m_timerWindow)
        return;
    m_timer = ++last;
    Running()[m_timer] = this;
    ::SetTimer(m_timerWindow, m_timer, milliseconds, &CQXDrawTip::OnTimer);
}

void CQXDrawTip::StopTimer() {
    if (!m_timer)
        return;
    Running().erase(m_timer);
    ::KillTimer(m_timerWindow, m_timer);
    m_timer = 0;
}

// The callback gets no object, so the number leads back to the tip. A waiting id whose item is
// gone gives a null Find, and Show then shows nothing.
void CQXDrawTip::OnTimer(HWND window, UINT, UINT_PTR id, DWORD) {
    auto found = Running().find(id);
    if (found == Running().end())
        return;
    CQXDrawTip* tip = found->second;
    if (tip->m_waiting != -1) {
        tip->Show(tip->Find(tip->m_waiting));
        return;
    }
    // The pointer may have left the strip without a last move.
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(window, &point);
    // The item's present rectangle counts, not the copy in m_shown, so an item moved away or
    // emptied loses its tip here too.
    const Item* shown = tip->Find(tip->m_shown.id);
    if (!shown || !shown->rect.PtInRect(point))
        tip->Show(nullptr);
}
