/*
 * Builds a dark window with four labels on top and four pages below, of which one is visible. A
 * label, its page and the page's template follow from one index: label 1148 is page 1 with
 * template 337. A click leads through OnLabel() to ShowPage(), which has the labels redrawn, and
 * OnCtlColor() then marks the chosen one.
 */
#include "app/FiveQuoteWnd.h"

static constexpr int FIRST_LABEL = 1147, LAST_LABEL = 1150;

static constexpr DialogItem c_items[] = {
    {"Static", "盘口信息", 1147, 0, 1, 35, 8, SS_CENTER | SS_NOTIFY},
    {"Static", "主力跟踪", 1148, 35, 1, 35, 8, SS_CENTER | SS_NOTIFY},
    {"Static", "深度数据", 1149, 70, 1, 35, 8, SS_CENTER | SS_NOTIFY},
    {"Static", "板块信息", 1150, 105, 1, 35, 8, SS_CENTER | SS_NOTIFY},
};
static constexpr DialogTemplate c_window{"", 0, 0, 297, 243, 0x40080040, c_items, 0, "微软雅黑", 9};
static const DialogResource c_res335(ThisModule(), 335, c_window);

BEGIN_MESSAGE_MAP(CDlgNewFiveQuote, CDialog)
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_CTLCOLOR()
ON_CONTROL_RANGE(STN_CLICKED, FIRST_LABEL, LAST_LABEL, OnLabel)
END_MESSAGE_MAP()

BOOL CDlgNewFiveQuote::OnInitDialog() {
    CDialog::OnInitDialog();
    for (int i = 0; i < 4; i++) {
        if (!m_pages[i]->Create(static_cast<UINT>(336 + i), this))
            return FALSE;
    }
    ShowPage(0);
    PlacePages();
    return TRUE;
}

// The pages begin under the labels, wherever the template's font puts them, and end one pixel
// above the lower edge: a label bottom of 20 in a height of 300 leaves 279. max() keeps the height
// from going negative in a very low window.
void CDlgNewFiveQuote::PlacePages() {
    CRect label, area;
    GetDlgItem(FIRST_LABEL)->GetWindowRect(&label);
    ScreenToClient(&label);
    GetClientRect(&area);
    for (CDialog* page : m_pages) {
        if (page->m_hWnd)
            page->MoveWindow(label.left, label.bottom, area.Width(), max(0, area.Height() - label.bottom - 1));
    }
}

void CDlgNewFiveQuote::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    // WM_SIZE can come while the window is being created, when labels and pages may still be
    // absent; m_page is -1 until OnInitDialog() shows the first page.
    if (m_page >= 0)
        PlacePages();
}

void CDlgNewFiveQuote::ShowPage(int page) {
    m_page = page;
    for (int id = FIRST_LABEL; id <= LAST_LABEL; id++)
        GetDlgItem(id)->Invalidate();
    for (int i = 0; i < 4; i++)
        m_pages[i]->ShowWindow(i == page ? SW_SHOWNORMAL : SW_HIDE);
}

void CDlgNewFiveQuote::OnLabel(UINT id) {
    const int page = static_cast<int>(id) - FIRST_LABEL;
    if (page != m_page)
        ShowPage(page);
}

void CDlgNewFiveQuote::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    dc.FillSolidRect(&area, RGB(18, 18, 18));
}

HBRUSH CDlgNewFiveQuote::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    if (kind != CTLCOLOR_STATIC)
        return CDialog::OnCtlColor(dc, control, kind);
    dc->SetTextColor(RGB(255, 255, 255));
    return control->GetDlgCtrlID() == FIRST_LABEL + m_page ? m_chosen : m_background;
}
