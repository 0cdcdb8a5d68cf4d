#include "controls/ControlListWnd.h"

#include <algorithm>
#include <utility>

#include "controls/small/Common.h"
#include "helpers/text/Drawing.h"

using namespace controls;

static constexpr int c_rowHeight = 20;

BEGIN_MESSAGE_MAP(CControlListWnd, CWnd)
ON_WM_CREATE()
ON_WM_MOUSEWHEEL()
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_VSCROLL()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CControlListWnd::~CControlListWnd() {
    Release();
}

BOOL CControlListWnd::PreCreateWindow(CREATESTRUCT& create) {
    create.dwExStyle |= WS_EX_CONTROLPARENT;  // the dialog's keys reach the buttons
    return CWnd::PreCreateWindow(create);
}

int CControlListWnd::OnCreate(CREATESTRUCT* create) {
    if (CWnd::OnCreate(create) == -1)
        return -1;
    SetFont("GB321", 14, 0);
    return 0;
}

void CControlListWnd::SetFont(CFont* font, int redraw) {
    LOGFONT record{};
    if (!font || !font->GetLogFont(&record)) {
        CWnd::SetFont(m_font.get(), redraw);
        return;
    }
    auto* copy = new CFont;
    copy->CreateFontIndirect(&record);
    UseFont(copy, redraw);
}

void CControlListWnd::SetFont(const char* face, int height, int style) {
    UseFont(CreateFontByFlags(face, height, style), TRUE);
}

void CControlListWnd::UseFont(CFont* font, BOOL redraw) {
    CWnd::SetFont(font, redraw);
    for (const Item& item : m_items)
        item.button->SetFont(font, redraw);
    m_font.reset(font);
}

CButton* CControlListWnd::GetControl(const char* caption, UINT id) {
    auto* button = new CButton;
    const DWORD kind = m_type == ControlButton_Radio ? BS_AUTORADIOBUTTON : BS_PUSHBUTTON | WS_TABSTOP;
    button->Create(caption, WS_CHILD | BS_NOTIFY | kind, CRect(0, 0, ClientRectOf(*this).Width(), c_rowHeight), this,
                   id);
    button->SetFont(m_font.get());
    return button;
}

UINT CControlListWnd::FreeId() const {
    int id = Count();
    while (::GetDlgItem(m_hWnd, id))
        ++id;
    return id;
}

void CControlListWnd::AddItem(const char* caption, DWORD value) {
    if (!caption || !m_hWnd)
        return;
    m_items.push_back({value, std::unique_ptr<CButton>(GetControl(caption, FreeId()))});
    UpdateScroll();
}

void CControlListWnd::ModifyItem(int index, const char* caption) {
    if (index >= 0 && index < Count())
        m_items[index].button->SetWindowText(caption);
}

void CControlListWnd::RemoveItem(int index) {
    if (index < 0 || index >= Count())
        return;
    const std::unique_ptr<CButton> removed = std::move(m_items[index].button);
    m_items.erase(m_items.begin() + index);
    removed->DestroyWindow();
    UpdateScroll();
}

void CControlListWnd::DeleteAllItems() {
    Release();
    UpdateScroll();
}

// A button that had the focus still sends a command when it ends.
void CControlListWnd::Release() {
    const std::vector<Item> ended = std::exchange(m_items, {});
    m_topRow = 0;
}

int CControlListWnd::PageRows() const {
    return max(ClientRectOf(*this).Height() / c_rowHeight, 1);
}

void CControlListWnd::UpdateScroll() {
    if (!m_hWnd)
        return;
    const bool scrolls = Count() > PageRows();
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE, 0, scrolls ? Count() - 1 : 0,
                    static_cast<UINT>(scrolls ? PageRows() : 0)};
    SetScrollInfo(SB_VERT, &info);
    ShowScrollBar(SB_VERT, scrolls);
    if (!m_items.empty())
        m_items.front().button->ModifyStyle(0, WS_GROUP | WS_TABSTOP);
    ScrollTo(m_topRow);
}

void CControlListWnd::ScrollTo(int row) {
    m_topRow = std::clamp(row, 0, max(Count() - PageRows(), 0));
    if (Count() > PageRows())
        SetScrollPos(SB_VERT, m_topRow);
    const int width = ClientRectOf(*this).Width();
    for (int index = 0; index < Count(); ++index)
        m_items[index].button->SetWindowPos(nullptr, 0, (index - m_topRow) * c_rowHeight, width, c_rowHeight,
                                            SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Invalidate();
}

void CControlListWnd::SendNotify(int index) {
    ControlListNotify notice{{m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), ControlListNotify::c_clicked}, index};
    GetParent()->SendMessage(WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
}

BOOL CControlListWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
    const auto item =
        std::ranges::find(m_items, int{LOWORD(wParam)}, [](const Item& item) { return item.button->GetDlgCtrlID(); });
    if (item == m_items.end())
        return CWnd::OnCommand(wParam, lParam);
    const int index = static_cast<int>(item - m_items.begin());
    const bool isPressed = IsDown(VK_LBUTTON);  // an entry that moved away would miss the click
    if (HIWORD(wParam) == BN_SETFOCUS && !isPressed)
        ScrollTo(std::clamp(m_topRow, index - PageRows() + 1, index));
    else if (HIWORD(wParam) == BN_CLICKED)
        SendNotify(index);
    return TRUE;
}

void CControlListWnd::OnVScroll(UINT code, UINT position, CScrollBar* bar) {
    if (bar)
        return;
    switch (code) {
        case SB_LINEUP:
            return ScrollTo(m_topRow - 1);
        case SB_LINEDOWN:
            return ScrollTo(m_topRow + 1);
        case SB_PAGEUP:
            return ScrollTo(m_topRow - PageRows());
        case SB_PAGEDOWN:
            return ScrollTo(m_topRow + PageRows());
        case SB_THUMBTRACK:
            return ScrollTo(static_cast<int>(position));
        case SB_TOP:
            return ScrollTo(0);
        case SB_BOTTOM:
            return ScrollTo(Count());
    }
}

BOOL CControlListWnd::OnMouseWheel(UINT, short delta, CPoint) {
    ScrollTo(m_topRow - m_wheel.Step(delta));
    return TRUE;
}

BOOL CControlListWnd::OnEraseBkgnd(CDC* dc) {
    dc->FillSolidRect(ClientRectOf(*this), RGB(255, 255, 255));
    return TRUE;
}

HBRUSH CControlListWnd::OnCtlColor(CDC* dc, CWnd*, UINT) {
    dc->SetBkMode(TRANSPARENT);
    return static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
}
