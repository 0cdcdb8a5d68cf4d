#include "platform/mfc/PropertySheet.h"

#include <algorithm>

#include "platform/mfc/CommonControls.h"

IMPLEMENT_DYNAMIC(CPropertyPage, CDialog)
IMPLEMENT_DYNAMIC(CPropertySheet, CDialog)

static constexpr int c_tabs = 0x3020;
static constexpr int c_apply = 0x3021;

// --- A page ----------------------------------------------------------------------------------------------------------

CPropertyPage::CPropertyPage(UINT id, LPCSTR caption, HINSTANCE module) : CDialog(id, nullptr, module) {
    const DialogTemplate* dialog = FindDialogTemplate(module, static_cast<int>(id));
    m_caption = caption ? caption : dialog ? dialog->title : "";
}

void CPropertyPage::SetModified(BOOL changed) {
    m_isModified = changed;
    if (m_sheet)
        m_sheet->ShowWhetherModified();
}

// --- The sheet -------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CPropertySheet, CDialog)
ON_NOTIFY(TCN_SELCHANGE, c_tabs, OnSelChange)
ON_COMMAND(c_apply, OnApplyNow)
END_MESSAGE_MAP()

CPropertySheet::CPropertySheet(LPCSTR caption, CWnd* parent, UINT firstPage)
    : CDialog(0, parent), m_caption(caption), m_first(static_cast<int>(firstPage)) {}

CPropertyPage* CPropertySheet::GetPage(int index) const {
    return index >= 0 && index < GetPageCount() ? m_pages[index] : nullptr;
}

int CPropertySheet::GetPageIndex(const CPropertyPage* page) const {
    const auto found = std::ranges::find(m_pages, page);
    return found == m_pages.end() ? -1 : static_cast<int>(found - m_pages.begin());
}

CTabCtrl* CPropertySheet::GetTabControl() const {
    return static_cast<CTabCtrl*>(GetDlgItem(c_tabs));
}

void CPropertySheet::SetTitle(LPCSTR text) {
    m_caption = text;
    if (m_hWnd)
        SetWindowText(text);
}

void CPropertySheet::AddPage(CPropertyPage* page) {
    page->m_sheet = this;
    m_pages.push_back(page);
    if (m_hWnd)
        InsertTab(GetPageCount() - 1);
}

void CPropertySheet::RemovePage(int index) {
    CPropertyPage* page = GetPage(index);
    if (!page)
        return;
    m_pages.erase(m_pages.begin() + index);
    page->m_sheet = nullptr;
    if (!m_hWnd)
        return;
    page->DestroyWindow();
    GetTabControl()->DeleteItem(index);
    if (index == m_active) {
        m_active = -1;
        SetActivePage(min(index, GetPageCount() - 1));
    } else if (index < m_active) {
        m_active--;
    }
}

// As large as its largest page, in dialog units.
INT_PTR CPropertySheet::DoModal() {
    int width = 120, height = 60;
    for (const CPropertyPage* page : m_pages) {
        if (const DialogTemplate* dialog = FindDialogTemplate(page->m_module, static_cast<int>(page->m_nIDHelp))) {
            width = max(width, dialog->width);
            height = max(height, dialog->height);
        }
    }
    width += 8;
    height += 20;
    const int buttons = height + 10;
    const bool canApply = !(m_psh.dwFlags & PSH_NOAPPLYNOW);
    const int right = width + 5 - 50;
    const DialogItem items[] = {
        {WC_TABCONTROL, "", c_tabs, 5, 5, width, height, WS_TABSTOP | WS_CLIPSIBLINGS},
        {"Button", "确定", IDOK, right - (canApply ? 108 : 54), buttons, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
        {"Button", "取消", IDCANCEL, right - (canApply ? 54 : 0), buttons, 50, 14, WS_TABSTOP},
        {"Button", "应用(&A)", c_apply, right, buttons, 50, 14, WS_TABSTOP | WS_DISABLED, 0, !canApply},
    };
    m_active = -1;
    return DoModalFrom({m_caption, 0, 0, width + 10, buttons + 20,
                        WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER, items});
}

void CPropertySheet::InsertTab(int index) {
    const CPropertyPage& page = *m_pages[index];
    GetTabControl()->InsertItem(index, page.m_caption);
}

BOOL CPropertySheet::OnInitDialog() {
    for (int index = 0; index < GetPageCount(); index++)
        InsertTab(index);
    SetActivePage(GetPage(m_first) ? m_first : 0);
    return TRUE;
}

BOOL CPropertySheet::CreatePage(CPropertyPage& page) {
    const DialogTemplate* found = FindDialogTemplate(page.m_module, static_cast<int>(page.m_nIDHelp));
    if (!found)
        return FALSE;
    DialogTemplate dialog = *found;
    dialog.style = (dialog.style & ~(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_VISIBLE | DS_MODALFRAME)) |
                   WS_CHILD | DS_CONTROL;
    dialog.exStyle |= WS_EX_CONTROLPARENT;
    if (!page.CreateIndirect(&dialog, this, page.m_module))
        return FALSE;
    CRect room;
    GetTabControl()->GetWindowRect(&room);
    ScreenToClient(&room);
    GetTabControl()->AdjustRect(FALSE, &room);
    page.SetWindowPos(&wndTop, room.left, room.top, room.Width(), room.Height(), SWP_NOACTIVATE);
    return TRUE;
}

BOOL CPropertySheet::SetActivePage(int index) {
    CPropertyPage* next = GetPage(index);
    CPropertyPage* before = GetActivePage();
    if (!next || next == before)
        return next != nullptr;
    if (!m_hWnd) {
        m_first = index;
        return TRUE;
    }
    if (before && !before->OnKillActive())
        return FALSE;
    if ((!next->m_hWnd && !CreatePage(*next)) || !next->OnSetActive())
        return FALSE;
    if (before)
        before->ShowWindow(SW_HIDE);
    m_active = index;
    GetTabControl()->SetCurSel(index);
    next->ShowWindow(SW_SHOW);
    return TRUE;
}

// --- The user --------------------------------------------------------------------------------------------------------

void CPropertySheet::OnSelChange(NMHDR*, LRESULT* result) {
    *result = 0;
    if (!SetActivePage(GetTabControl()->GetCurSel()))  // the old page keeps it
        GetTabControl()->SetCurSel(m_active);
}

BOOL CPropertySheet::ApplyAll() {
    CPropertyPage* active = GetActivePage();
    if (active && !active->OnKillActive())
        return FALSE;
    for (CPropertyPage* page : m_pages) {
        if (page->m_hWnd && !page->OnApply())
            return FALSE;
        page->m_isModified = FALSE;
    }
    ShowWhetherModified();
    return TRUE;
}

void CPropertySheet::ShowWhetherModified() {
    const bool isModified = std::ranges::any_of(m_pages, [](const CPropertyPage* page) { return page->m_isModified; });
    if (m_hWnd)
        ::EnableWindow(::GetDlgItem(m_hWnd, c_apply), isModified);
}

void CPropertySheet::OnOK() {
    if (ApplyAll())
        EndDialog(IDOK);
}

void CPropertySheet::OnCancel() {
    for (CPropertyPage* page : m_pages) {
        if (page->m_hWnd)
            page->OnReset();
    }
    EndDialog(IDCANCEL);
}

void CPropertySheet::OnApplyNow() {
    ApplyAll();
}
