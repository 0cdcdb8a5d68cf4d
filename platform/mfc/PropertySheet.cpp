/*
 * Runs a dialog with tabs whose pages are child dialogs. Pages are collected before or after the
 * sheet opens; Open sizes the sheet from their templates, and a page's window is made only when it
 * is first activated. Every change of page goes through Activate, which asks the old page and then
 * the new one by notification, and either may refuse. OK and Apply ask the pages in the same way.
 * The sheet keeps plain pointers to its pages, so they must outlive their stay in it.
 */
#include "platform/mfc/PropertySheet.h"

#include <algorithm>
#include <utility>

#include "platform/mfc/CommonControls.h"
#include "platform/text/Language.h"

IMPLEMENT_DYNAMIC(CPropertyPage, CDialog)
IMPLEMENT_DYNAMIC(CPropertySheet, CDialog)

// --- A page ----------------------------------------------------------------------------------------------------------

CPropertyPage::CPropertyPage(UINT id, LPCSTR caption, HINSTANCE module) : CDialog(id, nullptr, module) {
    // The caption falls back to the template's title, and to an empty text when there is no
    // template.
    const DialogTemplate* dialog = FindDialogTemplate(module, static_cast<int>(id));
    const char* title = dialog && dialog->title ? dialog->title : "";
    m_caption = caption ? CString(caption) : text::InUsersCharacters(title);
}

void CPropertyPage::SetModified(BOOL changed) {
    m_isModified = changed;
    // A page that is in no sheet only remembers the change.
    if (m_sheet)
        m_sheet->ShowWhetherModified();
}

BOOL CPropertyPage::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (CDialog::OnNotify(wParam, lParam, result))
        return TRUE;
    // In the answers 0 means yes, hence the negations: OnApply returning FALSE gives 1, which
    // Agrees reads as a refusal.
    switch (reinterpret_cast<const NMHDR*>(lParam)->code) {
        case PSN_SETACTIVE:
            *result = OnSetActive() ? 0 : -1;
            return TRUE;
        case PSN_KILLACTIVE:
            *result = !OnKillActive();
            return TRUE;
        case PSN_APPLY:
            *result = !OnApply();
            return TRUE;
        case PSN_RESET:
            OnReset();
            *result = 0;
            return TRUE;
    }
    return FALSE;
}

// --- The sheet -------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CPropertySheet, CDialog)
ON_NOTIFY(TCN_SELCHANGE, AFX_IDC_TAB_CONTROL, OnSelChange)
ON_COMMAND(ID_APPLY_NOW, OnApplyNow)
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
    return static_cast<CTabCtrl*>(GetDlgItem(AFX_IDC_TAB_CONTROL));
}

void CPropertySheet::SetTitle(LPCSTR text) {
    m_caption = text;
    if (m_hWnd)
        SetWindowText(text);
}

void CPropertySheet::AddPage(CPropertyPage* page) {
    // With a window the call takes the way of the message, so callers and senders of PSM_ADDPAGE
    // end in the same code in DefWindowProc. Removing and selecting work alike.
    if (m_hWnd)
        SendMessage(PSM_ADDPAGE, 0, reinterpret_cast<LPARAM>(page));
    else
        Append(*page);
}

void CPropertySheet::RemovePage(int index) {
    if (m_hWnd)
        SendMessage(PSM_REMOVEPAGE, index);
    else
        Remove(index);
}

BOOL CPropertySheet::SetActivePage(int index) {
    if (m_hWnd)
        return static_cast<BOOL>(SendMessage(PSM_SETCURSEL, index));
    if (!GetPage(index))
        return FALSE;
    // Without a window there is nothing to activate yet; OnInitDialog starts with this page.
    m_first = index;
    return TRUE;
}

LRESULT CPropertySheet::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case PSM_ADDPAGE:
            Append(*reinterpret_cast<CPropertyPage*>(lParam));
            return TRUE;
        case PSM_REMOVEPAGE:
            Remove(static_cast<int>(wParam));
            return 0;
        case PSM_SETCURSEL:
            return Activate(static_cast<int>(wParam));
        case PSM_SETCURSELID: {
            // An id that is not found gives an index one past the end, for which Activate returns
            // FALSE.
            const auto found = std::ranges::find(m_pages, static_cast<UINT>(lParam), &CPropertyPage::m_nIDHelp);
            return Activate(static_cast<int>(found - m_pages.begin()));
        }
        case PSM_PRESSBUTTON:
            // Within this range, whatever is neither OK nor Cancel acts as Apply.
            if (wParam >= PSBTN_OK && wParam <= PSBTN_CANCEL)
                SendMessage(WM_COMMAND, wParam == PSBTN_OK ? IDOK : wParam == PSBTN_CANCEL ? IDCANCEL : ID_APPLY_NOW);
            return 0;
        case PSM_GETTABCONTROL:
            return reinterpret_cast<LRESULT>(::GetDlgItem(m_hWnd, AFX_IDC_TAB_CONTROL));
        case PSM_GETCURRENTPAGEHWND:
            return reinterpret_cast<LRESULT>(GetActivePage() ? GetActivePage()->m_hWnd : nullptr);
        case PSM_ISDIALOGMESSAGE:
            return TakeKey(reinterpret_cast<MSG*>(lParam));
    }
    return CDialog::DefWindowProc(message, wParam, lParam);
}

void CPropertySheet::Append(CPropertyPage& page) {
    page.m_sheet = this;
    m_pages.push_back(&page);
    // Pages added earlier get their tabs in OnInitDialog.
    if (m_hWnd)
        InsertTab(GetPageCount() - 1);
}

void CPropertySheet::Remove(int index) {
    CPropertyPage* page = GetPage(index);
    if (!page)
        return;
    m_pages.erase(m_pages.begin() + index);
    // Unlinked first, so that the page no longer reports changes to this sheet. Its window is
    // destroyed, but the object is left to its owner.
    page->m_sheet = nullptr;
    if (!m_hWnd)
        return;
    page->DestroyWindow();
    GetTabControl()->DeleteItem(index);
    FitTabRows();
    if (index == m_active) {
        // No page is active any more, so Activate has nobody to ask. The page that moved into the
        // gap follows, or the new last one: of three pages, removing the active 2 leads to 1.
        m_active = -1;
        Activate(min(index, GetPageCount() - 1));
    } else if (index < m_active) {
        // The active page has moved down by one place: removing 1 while 3 is active makes it 2.
        m_active--;
    }
}

static constexpr DWORD c_dialogStyle = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER;

INT_PTR CPropertySheet::DoModal() {
    m_psh.dwFlags &= ~PSH_MODELESS;
    return Open(c_dialogStyle, 0);
}

BOOL CPropertySheet::Create(CWnd* parent, DWORD style, DWORD exStyle) {
    m_psh.dwFlags |= PSH_MODELESS;
    m_pParentWnd = parent;
    // All bits set stands for the usual dialog style, here with WS_VISIBLE added because no modal
    // loop will show the window.
    return static_cast<BOOL>(Open(style == 0xFFFFFFFF ? c_dialogStyle | WS_VISIBLE : style, exStyle));
}

// As large as its largest page, in dialog units.
INT_PTR CPropertySheet::Open(DWORD style, DWORD exStyle) {
    int width = 120, height = 60;
    for (const CPropertyPage* page : m_pages) {
        if (const DialogTemplate* dialog = FindDialogTemplate(page->m_module, static_cast<int>(page->m_nIDHelp))) {
            width = max(width, dialog->width);
            height = max(height, dialog->height);
        }
    }
    // Room for the tabs and the border around a page. A largest page of 200 by 150 gives a tab
    // control of 208 by 170, buttons at 180 and a sheet of 218 by 200.
    width += 8;
    height += 20;
    const int buttons = height + 10;
    const bool canApply = !(m_psh.dwFlags & PSH_NOAPPLYNOW);
    // The left edge of the rightmost button, 163 in that example. With Apply there, Cancel moves
    // to 109 and OK to 55; without it they are at 163 and 109.
    const int right = width + 5 - 50;
    const DialogItem items[] = {
        {WC_TABCONTROL, "", AFX_IDC_TAB_CONTROL, 5, 5, width, height,
         WS_TABSTOP | WS_CLIPSIBLINGS | (m_isStacked ? TCS_MULTILINE : 0)},
        {"Button", "确定", IDOK, right - (canApply ? 108 : 54), buttons, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
        {"Button", "取消", IDCANCEL, right - (canApply ? 54 : 0), buttons, 50, 14, WS_TABSTOP},
        {"Button", "应用(&A)", ID_APPLY_NOW, right, buttons, 50, 14, WS_TABSTOP | WS_DISABLED, 0, !canApply},
    };
    // A sheet can be opened again, so what the last window left behind is reset.
    m_active = -1;
    m_tabRows = 1;
    const DialogTemplate dialog{m_caption, 0, 0, width + 10, buttons + 20, style, items, exStyle};
    return m_psh.dwFlags & PSH_MODELESS ? CreateIndirect(&dialog, m_pParentWnd) : DoModalFrom(dialog);
}

void CPropertySheet::Close(int result) {
    if (m_psh.dwFlags & PSH_MODELESS)
        DestroyWindow();
    else
        EndDialog(result);
}

void CPropertySheet::InsertTab(int index) {
    const CPropertyPage& page = *m_pages[index];
    int image = -1;
    if (page.m_psp.dwFlags & PSP_USEHICON) {
        // The image list is made for the first page with an icon. Pages without one keep image -1.
        if (!m_icons.m_hImageList)
            m_icons.Create(16, 16, ILC_COLOR32 | ILC_MASK, 0, 1);
        image = m_icons.Add(page.m_psp.hIcon);
        GetTabControl()->SetImageList(&m_icons);
    }
    GetTabControl()->InsertItem(index, page.m_caption, image);
    FitTabRows();
}

// Each further row of tabs makes the sheet higher, not its pages lower.
void CPropertySheet::FitTabRows() {
    CTabCtrl& tabs = *GetTabControl();
    CRect tab;
    // Without a tab there is no height to measure by.
    if (!tabs.GetItemRect(0, &tab))
        return;
    const int rows = static_cast<int>(tabs.SendMessage(TCM_GETROWCOUNT));
    // Only the difference to the last known count matters: from 1 row to 3 at 20 pixels each adds
    // 40, and going back takes them off again. The new count is stored at once, so a second call
    // changes nothing.
    const int more = (rows - std::exchange(m_tabRows, rows)) * tab.Height();
    if (more == 0)
        return;
    const auto grow = [more](CWnd& window) {
        CRect rect;
        window.GetWindowRect(&rect);
        window.SetWindowPos(nullptr, 0, 0, rect.Width(), rect.Height() + more,
                            SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    };
    grow(*this);
    grow(tabs);
    for (const int id : {IDOK, IDCANCEL, static_cast<int>(ID_APPLY_NOW)}) {
        CWnd* button = GetDlgItem(id);
        if (!button)
            continue;
        CRect place;
        button->GetWindowRect(&place);
        ScreenToClient(&place);
        button->SetWindowPos(nullptr, place.left, place.top + more, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    // The tab control has a new size, so the page in it must be fitted again.
    if (GetActivePage())
        Place(*GetActivePage());
}

void CPropertySheet::Place(CPropertyPage& page) {
    CRect room;
    GetTabControl()->GetWindowRect(&room);
    ScreenToClient(&room);
    // Turns the outer rectangle of the tab control into the part that is left for a page.
    GetTabControl()->AdjustRect(FALSE, &room);
    page.SetWindowPos(&wndTop, room.left, room.top, room.Width(), room.Height(), SWP_NOACTIVATE);
}

BOOL CPropertySheet::OnInitDialog() {
    // Icons of an earlier opening go first, or InsertTab would add to them.
    m_icons.DeleteImageList();
    for (int index = 0; index < GetPageCount(); index++)
        InsertTab(index);
    if (m_tabRows > 1 && GetStyle() & DS_CENTER)  // it was placed with one
        CenterWindow();
    // A first page that does not exist becomes page 0.
    Activate(GetPage(m_first) ? m_first : 0);
    return TRUE;
}

BOOL CPropertySheet::CreatePage(CPropertyPage& page) {
    const DialogTemplate* found = FindDialogTemplate(page.m_module, static_cast<int>(page.m_nIDHelp));
    if (!found)
        return FALSE;
    // Changes go into a copy; the template found is shared and constant.
    DialogTemplate dialog = *found;
    // A page becomes a child without frame or caption. It also loses WS_VISIBLE, so that Activate
    // can show it after it has agreed.
    dialog.style = (dialog.style & ~(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_VISIBLE | DS_MODALFRAME)) |
                   WS_CHILD | DS_CONTROL;
    dialog.exStyle |= WS_EX_CONTROLPARENT;
    return page.CreateIndirect(&dialog, this, page.m_module);
}

// Sends a notification to the page as if from a control, and takes 0 as consent.
bool CPropertySheet::Agrees(CPropertyPage& page, UINT notice) {
    PSHNOTIFY record{{m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), notice}, 0};
    return page.SendMessage(WM_NOTIFY, record.hdr.idFrom, reinterpret_cast<LPARAM>(&record)) == 0;
}

// A page that is hidden has been left already: a derived sheet asks it before it lets its own list move on.
BOOL CPropertySheet::Activate(int index) {
    CPropertyPage* next = GetPage(index);
    CPropertyPage* before = GetActivePage();
    if (before && !(before->GetStyle() & WS_VISIBLE))
        before = nullptr;
    // Choosing the page that already shows succeeds without asking it anything.
    if (!next || next == before)
        return next != nullptr;
    if (before && !Agrees(*before, PSN_KILLACTIVE))
        return FALSE;
    // Pages that were never visited have no window, and other methods tell them by that.
    if (!next->m_hWnd && !CreatePage(*next))
        return FALSE;
    Place(*next);
    // Asked before anything is switched: after a refusal the old page is still visible and
    // m_active unchanged.
    if (!Agrees(*next, PSN_SETACTIVE))
        return FALSE;
    if (before)
        before->ShowWindow(SW_HIDE);
    m_active = index;
    // This sends no TCN_SELCHANGE, so OnSelChange is not entered again.
    GetTabControl()->SetCurSel(index);
    next->ShowWindow(SW_SHOW);
    return TRUE;
}

// --- The user --------------------------------------------------------------------------------------------------------

BOOL CPropertySheet::PreTranslateMessage(MSG* message) {
    return CWnd::PreTranslateMessage(message) || SendMessage(PSM_ISDIALOGMESSAGE, 0, reinterpret_cast<LPARAM>(message));
}

BOOL CPropertySheet::TakeKey(MSG* message) {
    const UINT kind = message->message;
    if (kind == WM_KEYDOWN && message->wParam == VK_TAB && GetKeyState(VK_CONTROL) < 0 && !m_pages.empty()) {
        // Adding count - 1 is a step back without negative numbers: of 4 pages, back from 0 gives
        // 3, and forward from 3 gives 0.
        SetActivePage((m_active + (GetKeyState(VK_SHIFT) < 0 ? GetPageCount() - 1 : 1)) % GetPageCount());
        return TRUE;
    }
    const bool isInput = (kind >= WM_KEYFIRST && kind <= WM_KEYLAST) || (kind >= WM_MOUSEFIRST && kind <= WM_MOUSELAST);
    // Only keyboard and mouse messages go on to the dialog keys; others are left to normal
    // dispatch.
    return isInput && IsDialogMessage(m_hWnd, message);
}

void CPropertySheet::OnSelChange(NMHDR*, LRESULT* result) {
    *result = 0;
    // The control has moved its selection before it tells, so after a refusal the tab is set back
    // to the page still shown.
    if (!SetActivePage(GetTabControl()->GetCurSel()))  // the old page keeps it
        GetTabControl()->SetCurSel(m_active);
}

BOOL CPropertySheet::ApplyAll() {
    CPropertyPage* active = GetActivePage();
    // The page in view must first agree to be left, as with a change of tab, although it stays in
    // view.
    if (active && !Agrees(*active, PSN_KILLACTIVE))
        return FALSE;
    for (CPropertyPage* page : m_pages) {
        // Pages never opened hold no input and are not asked. A refusal stops the round, but pages
        // before it have already applied and are no longer marked as modified.
        if (page->m_hWnd && !Agrees(*page, PSN_APPLY))
            return FALSE;
        page->m_isModified = FALSE;
    }
    ShowWhetherModified();
    return TRUE;
}

void CPropertySheet::ShowWhetherModified() {
    const bool isModified = std::ranges::any_of(m_pages, [](const CPropertyPage* page) { return page->m_isModified; });
    // One modified page is enough to enable Apply.
    if (m_hWnd)
        ::EnableWindow(::GetDlgItem(m_hWnd, ID_APPLY_NOW), isModified);
}

void CPropertySheet::OnOK() {
    // If a page refuses, the sheet stays open.
    if (ApplyAll())
        Close(IDOK);
}

void CPropertySheet::OnCancel() {
    for (CPropertyPage* page : m_pages) {
        // Only pages with a window are told to reset; their answer is not used, so no page can
        // prevent the cancel.
        if (page->m_hWnd)
            Agrees(*page, PSN_RESET);
    }
    Close(IDCANCEL);
}

void CPropertySheet::OnApplyNow() {
    ApplyAll();
}
