/*
 * Runs news items through a line or a column and opens them in the browser. The items are read
 * from the settings when the dialog starts; the timer and the mouse push the same m_track, and
 * painting and hit testing both ask PlaceItems where the items stand, so what is clicked is what
 * is seen. Whatever changes the font or the form must call MeasureItems again, which starts the
 * round anew. Without settings there are no items and no timer runs.
 */
#include "bars/status/ScrollNewsBar.h"

#include <algorithm>
#include <cstring>

#include "app/Verbs.h"
#include "bars/status/NewsLookSheet.h"
#include "config/Color.h"
#include "config/FindSettings.h"
#include "config/Font.h"
#include "config/ScrollNews.h"
#include "diagram/foundation/SettingsColor.h"
#include "platform/mfc/Menu.h"
#include "platform/system/Clock.h"
#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_ticker{"", 0, 0, 330, 18, WS_CHILD | WS_CLIPSIBLINGS};
const DialogResource c_res104(ThisModule(), 104, c_ticker);

enum { ID_MULTI_LINE = 32774, ID_FLOAT = 32775, ID_LOOK = 32777 };
enum Way { UPWARDS = 1, DOWNWARDS, LEFTWARDS, RIGHTWARDS };
constexpr UINT_PTR c_scrollTimer = 1;
constexpr int c_textColor = 1003, c_backgroundColor = 1004;
constexpr int c_handle = 16, c_gap = 20, c_lineIndent = 15;
constexpr int c_slowest = 101;  // milliseconds for a pixel

// Measuring and painting must use the same font; on null both keep the default one of the DC.
CFont* NewsFont() {
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    return fonts ? fonts->GetMarqueeFont(FALSE) : nullptr;
}

}  // namespace

BEGIN_MESSAGE_MAP(CScrollNewsBar, CDialog)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONUP()
END_MESSAGE_MAP()

CScrollNewsBar::CScrollNewsBar(const CIndexPanels& indices, std::function<void()> formChanged)
    : m_indices(indices), m_formChanged(std::move(formChanged)) {}

BOOL CScrollNewsBar::OnInitDialog() {
    CDialog::OnInitDialog();
    m_settings = FindSettings(&IQXInterfaceMng::GetScrollNews);
    if (!m_settings)
        return FALSE;
    m_isFixed = m_settings->GetScrollFixed() != 0;
    m_isMultiLine = m_settings->GetScrollMultiLine() != 0;
    LoadItems();
    // Comes after the form and the items are known, as it measures heights for a column and widths
    // for a line.
    LoadLook();
    return FALSE;
}

void CScrollNewsBar::LoadItems() {
    CStringArray values;
    m_settings->GetDynamicNews(&values);
    // Three values make an item: two for its text, one for its address. An incomplete rest is
    // dropped, of 7 values the last one.
    for (int i = 0; i + 2 < values.GetSize(); i += 3)
        m_items.push_back({values[i] + " " + values[i + 1], values[i + 2]});
}

void CScrollNewsBar::LoadLook() {
    m_background = SettingsColor(c_backgroundColor, RGB(255, 255, 255));
    m_textColor = SettingsColor(c_textColor, RGB(0, 0, 0));
    MeasureItems();
    // The same id replaces the running timer, so a new speed holds at once. Without settings there
    // are no items either, so m_settings isn't touched.
    if (!m_items.empty())
        SetTimer(c_scrollTimer, std::clamp(m_settings->GetScrollSpeed(), 1, c_slowest));
    Invalidate(FALSE);
}

// --- Where the items stand -------------------------------------------------------------------------------------------

void CScrollNewsBar::MeasureItems() {
    CClientDC dc(this);
    if (CFont* font = NewsFont())
        dc.SelectObject(font);
    std::vector<int> lengths;
    for (const Item& item : m_items) {
        const CSize size = dc.GetTextExtent(item.text);
        // In a line the item gets a blank tail too, so two texts stand 40 pixels apart, and the
        // first half of that is still clickable.
        lengths.push_back(m_isMultiLine ? size.cy : size.cx + c_gap);
    }
    m_track.SetItems(lengths, c_gap);
}

CScrollNewsBar::Areas CScrollNewsBar::LayoutAreas() const {
    CRect all;
    GetClientRect(&all);
    const int menu = all.right - c_handle;
    // Docked, the empty rectangles switch grip and menu area off, as no point lies in them. A
    // floating line of 500 pixels is split into 0 to 16, 16 to 484 and 484 to 500.
    if (m_isFixed)
        return {CRect(), all, CRect()};
    if (m_isMultiLine)
        return {{0, 0, menu, c_handle}, {0, c_handle, all.right, all.bottom}, {menu, 0, all.right, c_handle}};
    return {{0, 0, c_handle, all.bottom}, {c_handle, 0, menu, all.bottom}, {menu, 0, all.right, all.bottom}};
}

std::vector<CScrollNewsBar::Placed> CScrollNewsBar::PlaceItems() const {
    const CRect area = LayoutAreas().scroll;
    std::vector<Placed> placed;
    // `start` counts from the scroll area and may be negative: in a line whose area begins at 16,
    // an item at -30 with length 120 reaches from -14 to 106.
    for (const auto& [item, start, length] : m_track.GetSeen(m_isMultiLine ? area.Height() : area.Width())) {
        placed.push_back({item, m_isMultiLine
                                    ? CRect(c_lineIndent, area.top + start, area.right, area.top + start + length)
                                    : CRect(area.left + start, area.top, area.left + start + length, area.bottom)});
    }
    return placed;
}

const CScrollNewsBar::Item* CScrollNewsBar::HitItem(CPoint point) const {
    // An item that is partly scrolled out reaches under the handles, where it mustn't answer.
    if (!LayoutAreas().scroll.PtInRect(point))
        return nullptr;
    for (const Placed& placed : PlaceItems()) {
        if (placed.rect.PtInRect(point))
            return &m_items[placed.item];
    }
    return nullptr;
}

void CScrollNewsBar::Step() {
    // The way is read at each step, so a drag changes it at once; any value but UPWARDS or
    // LEFTWARDS goes forward.
    const bool goesBack =
        m_isMultiLine ? m_settings->GetVerticalScrollWay() == UPWARDS : m_settings->GetHorizonScrollWay() == LEFTWARDS;
    m_track.Move(goesBack ? -1 : 1);
    InvalidateRect(LayoutAreas().scroll, FALSE);
}

bool CScrollNewsBar::IsLineCentred() const {
    const int middle = LayoutAreas().scroll.CenterPoint().y;
    return std::ranges::any_of(PlaceItems(), [&](const Placed& one) { return one.rect.CenterPoint().y == middle; });
}

// It stands still under the pointer; a docked column shows one line, and rests when that is in the middle.
void CScrollNewsBar::OnTimer(UINT_PTR) {
    constexpr uint64_t c_rest = 5000;
    CPoint pointer;
    GetCursorPos(&pointer);
    const bool isOver = ::WindowFromPoint(pointer) == m_hWnd;
    ScreenToClient(&pointer);
    if (!IsWindowVisible() || ::GetCapture() == m_hWnd || (isOver && HitItem(pointer)) ||
        GetTickCount64() < m_restsUntil)
        return;
    Step();
    if (m_isFixed && m_isMultiLine && IsLineCentred())
        m_restsUntil = GetTickCount64() + c_rest;
}

// --- Drawing ---------------------------------------------------------------------------------------------------------

void CScrollNewsBar::OnPaint() {
    CPaintDC screen(this);
    CMemDC dc(&screen);
    const Areas areas = LayoutAreas();
    dc.FillSolidRect(&areas.scroll, m_background);
    if (CFont* font = NewsFont())
        dc.SelectObject(font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(m_textColor);
    for (Placed& placed : PlaceItems())
        dc.DrawText(m_items[placed.item].text, &placed.rect, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    // Comes last, so that the handles cover the ends of items that run beyond the scroll area.
    if (!m_isFixed)
        DrawHandles(dc, areas);
}

void CScrollNewsBar::DrawHandles(CDC& dc, const Areas& areas) const {
    dc.FillSolidRect(&areas.grip, m_background);
    dc.FillSolidRect(&areas.menu, m_background);
    const int middle = areas.menu.CenterPoint().y;
    for (const int y : {middle - 4, middle - 1, middle + 2}) {
        dc.FillSolidRect(areas.menu.left + 3, y, 10, 1, m_textColor);
        for (const int x : {5, 9})
            dc.FillSolidRect(x, y, 2, 2, m_textColor);
    }
    if (m_isMultiLine) {
        m_indices.DrawTitleStrip(dc, areas.grip);
        dc.FillSolidRect(0, areas.grip.bottom, areas.menu.right, 1, RGB(85, 85, 85));
        dc.FillSolidRect(0, areas.grip.bottom + 1, areas.menu.right, 1, RGB(0, 0, 0));
    }
}

void CScrollNewsBar::RedrawTitleStrip() {
    if (m_hWnd && !m_isFixed && m_isMultiLine)
        InvalidateRect(LayoutAreas().grip, FALSE);
}

// --- Mouse -----------------------------------------------------------------------------------------------------------

BOOL CScrollNewsBar::OnSetCursor(CWnd*, UINT, UINT) {
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    ::SetCursor(::LoadCursor(nullptr, LayoutAreas().grip.PtInRect(point) ? IDC_SIZEALL
                                      : HitItem(point)                   ? IDC_HAND
                                                                         : IDC_ARROW));
    // TRUE ends the handling; otherwise the default cursor could be set again.
    return TRUE;
}

void CScrollNewsBar::OnLButtonDown(UINT, CPoint point) {
    const Areas areas = LayoutAreas();
    if (areas.grip.PtInRect(point)) {
        // The parent gets this as a press on its title bar, so Windows itself moves the frame; the
        // message wants screen coordinates.
        ClientToScreen(&point);
        ::PostMessage(::GetParent(m_hWnd), WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(point.x, point.y));
    } else if (areas.menu.PtInRect(point)) {
        ShowMenu(point);
    } else if (m_settings) {
        // The capture stands for a pressed button. It is taken only with settings, so OnMouseMove
        // and OnLButtonUp use m_settings unchecked.
        m_dragPoint = point;
        m_wasDragged = false;
        SetCapture();
    }
}

// Dragged news go on in the direction in which they were pulled.
void CScrollNewsBar::OnMouseMove(UINT, CPoint point) {
    constexpr int c_tremble = 3;
    const int moved = m_isMultiLine ? point.y - m_dragPoint.y : point.x - m_dragPoint.x;
    // Below 3 pixels m_dragPoint stays, so small moves add up: pressed at 100, 102 does nothing,
    // 103 moves the band by 3, and from then on single pixels count.
    if (::GetCapture() != m_hWnd || moved == 0 || (!m_wasDragged && std::abs(moved) < c_tremble))
        return;
    m_dragPoint = point;
    m_wasDragged = true;
    m_track.Move(moved);
    if (m_isMultiLine)
        m_settings->SetVerticalScrollWay(moved < 0 ? UPWARDS : DOWNWARDS);
    else
        m_settings->SetHorizonScrollWay(moved < 0 ? LEFTWARDS : RIGHTWARDS);
    Invalidate(FALSE);
}

void CScrollNewsBar::OnLButtonUp(UINT, CPoint point) {
    // The second press of a double click arrives in OnLButtonDblClk and takes no capture, so with
    // one click set its release doesn't open the item again.
    if (::GetCapture() != m_hWnd)
        return;
    ReleaseCapture();
    if (!m_wasDragged && m_settings->GetClickWay() == 0)
        Open(point);
}

void CScrollNewsBar::OnLButtonDblClk(UINT, CPoint point) {
    if (m_settings && m_settings->GetClickWay() != 0)
        Open(point);
}

void CScrollNewsBar::Open(CPoint point) {
    const Item* item = HitItem(point);
    if (item && !item->address.IsEmpty())
        OpenInBrowser(item->address);
}

// --- Its menu --------------------------------------------------------------------------------------------------------

void CScrollNewsBar::ShowMenu(CPoint point) {
    if (!m_settings)
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(m_isMultiLine ? MF_CHECKED : MF_STRING, ID_MULTI_LINE, "多行模式");
    menu.AppendMenu(m_isFixed ? MF_STRING : MF_CHECKED, ID_FLOAT, "浮动显示");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, ID_LOOK, "高级设置");
    ClientToScreen(&point);
    Facette_Menu_EnableSkin(1);
    const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, point.x, point.y, this);
    Facette_Menu_EnableSkin(0);
    // 0 means that the menu was closed without a choice. Each != flips just the chosen form:
    // docked, ID_FLOAT gives true != true, so the news float, and line or column stays.
    if (chosen == ID_LOOK)
        EditLook();
    else if (chosen)
        ChangeForm(m_isFixed != (chosen == ID_FLOAT), m_isMultiLine != (chosen == ID_MULTI_LINE));
}

void CScrollNewsBar::ChangeForm(bool isFixed, bool isMultiLine) {
    m_settings->SetScrollFixed(m_isFixed = isFixed);
    m_settings->SetScrollMultiLine(m_isMultiLine = isMultiLine);
    m_restsUntil = 0;
    MeasureItems();
    // Flags and lengths must be new by now, as the callback may ask for IsFixed and IsMultiLine.
    m_formChanged();
    Invalidate(FALSE);
}

void CScrollNewsBar::EditLook() {
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    // The slider runs against the delay: 31 milliseconds for a pixel show as 70 and are stored as
    // 31 again.
    NewsLook before{m_background, m_textColor, c_slowest - m_settings->GetScrollSpeed(), m_settings->GetClickWay()};
    if (CFont* font = NewsFont())
        font->GetLogFont(&before.font);
    NewsLook look = before;
    // The dialog runs a message loop, in which this window can be destroyed. After Cancel the
    // edited copy is dropped.
    if (CPropSheet(look, this).DoModal() != IDOK || !m_hWnd || !colors || !fonts)
        return;
    if (look.background != before.background)
        colors->SetColor(c_backgroundColor, &look.background);
    if (look.text != before.text)
        colors->SetColor(c_textColor, &look.text);
    if (CFont font; std::memcmp(&look.font, &before.font, sizeof look.font) != 0 && font.CreateFontIndirect(&look.font))
        fonts->SetMarqueeFont(&font);
    m_settings->SetScrollSpeed(c_slowest - look.speed);
    m_settings->SetClickWay(look.clickWay);
    colors->Save();
    fonts->Save();
    LoadLook();
}
