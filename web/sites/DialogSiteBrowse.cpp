/*
 * Shows web sites in tabs under a bar of buttons. A request comes through OpenAddress, which
 * selects the tab that has the address or lets OpenTab make one; the pages report back by window
 * messages that carry their window handle. Tab and page are matched by position alone, so m_tabs
 * and m_openPages must gain and lose the same index together. After each such change ShowTitles
 * renews texts and tips, and ShowSelected shows one page and hides the rest.
 */
#include "web/sites/DialogSiteBrowse.h"

#include <algorithm>

#include "lang/Lexicana.h"
#include "platform/text/Gbk.h"
#include "skin/Facette.h"
#include "web/dialogs/PageKeys.h"
#include "web/plugin/Services.h"
#include "web/sites/NavigationBar.h"

using namespace navigation;

namespace {

enum : int {
    c_closeText = 4828,
    c_reloadText = 4829,
    c_backText = 4830,
    c_forwardText = 4831,
};

constexpr int c_tabs = 4000;
constexpr DialogItem c_items[] = {{WC_TABCONTROL, "", c_tabs, 0, 0, 100, 15},
                                  Button("←", ID_BACK),
                                  Button("→", ID_FORWARD),
                                  Button("○", ID_REFRESH),
                                  Button("×", ID_CLOSE)};
constexpr DialogTemplate c_sites{"", 0, 0, 400, 240, WS_CHILD | WS_CLIPCHILDREN, c_items};
// Ties the template to 4001, the number the constructor and the plug-in's Create use. The sizes in
// it are provisional: Arrange sets the real ones.
const DialogResource c_res4001(ThisModule(), 4001, c_sites);

}  // namespace

// Counts characters, not bytes, so a GBK character is not cut in half. Nine two-byte characters
// are cut after 16 bytes and get "..."; exactly eight reach the end and stay as they are.
CString TabTextOf(const CString& title) {
    const char *start = title, *end = start + title.GetLength(), *cut = start;
    for (int count = 0; count < 8 && cut < end; ++count)
        cut += text::CharBytes(cut, end);
    return cut < end ? title.Left(static_cast<int>(cut - start)) + "..." : title;
}

// ID_CLOSE stays out of the button range: the bar's cross hides the whole panel, while the same id
// from the tab menu closes one tab through RunOnTab.
BEGIN_MESSAGE_MAP(CDialogSiteBrowse, CQXBizDialog)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_CONTROL_RANGE(BN_CLICKED, ID_BACK, ID_REFRESH, OnButton)
ON_BN_CLICKED(ID_CLOSE, OnCloseButton)
ON_NOTIFY(TCN_SELCHANGE, c_tabs, OnTabChosen)
ON_NOTIFY(NM_RCLICK, c_tabs, OnTabMenu)
ON_MESSAGE(CHtmlDialogChild::WM_NEW_WINDOW, OnNewWindow)
ON_MESSAGE(CHtmlDialogChild::WM_TITLE_CHANGED, OnTitleChanged)
ON_MESSAGE(CHtmlDialogChild::WM_HISTORY_CHANGED, OnHistoryChanged)
ON_MESSAGE(CHtmlDialogChild::WM_MAY_CLOSE, OnMayClose)
END_MESSAGE_MAP()

// --- Window ----------------------------------------------------------------------------------------------------------

BOOL CDialogSiteBrowse::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(c_tabs, this);
    Facette_Init(m_hWnd, TRUE);
    SkinButtons(m_hWnd);
    m_tabs.SetItemSize(CSize(50, 20));
    // Without TTS_NOPREFIX an ampersand in a page title would be swallowed as a shortcut mark.
    m_tips.Create(&m_tabs, TTS_NOPREFIX);
    m_tips.Activate(TRUE);
    return TRUE;
}

BOOL CDialogSiteBrowse::OnBizInit() {
    RegisterLinkage(LINKAGE_SITE_ADDRESS);
    return CQXBizDialog::OnBizInit();
}

BOOL CDialogSiteBrowse::GetKeyboardContext(KeyboardAttachInfo* info) {
    info->searchFlags = c_commandsBlocksSecurities;
    return TRUE;
}

BOOL CDialogSiteBrowse::OnLinkageMsg(CLinkageParam* bag) {
    if (bag->m_nMsgId == LINKAGE_SITE_ADDRESS)
        OpenAddress(bag->GetString("web_url"));
    return FALSE;
}

BOOL CDialogSiteBrowse::PreTranslateMessage(MSG* message) {
    // The tools are added without subclassing, so the tips see the mouse only through these
    // relayed messages.
    if (m_tips.GetSafeHwnd())
        m_tips.RelayEvent(message);
    return CQXBizDialog::PreTranslateMessage(message);
}

void CDialogSiteBrowse::OnSize(UINT type, int cx, int cy) {
    CQXBizDialog::OnSize(type, cx, cy);
    Arrange();
}

void CDialogSiteBrowse::Arrange() {
    // WM_SIZE can arrive before OnInitDialog has attached the tabs.
    if (!m_tabs.GetSafeHwnd())
        return;
    CRect client;
    GetClientRect(&client);
    const int bar = client.Width() < c_height ? 0 : c_height;
    PlaceButtons(m_hWnd, client.Width());
    constexpr int c_frame = 4;  // of the control's own page, which would show as a thin box under the tabs
    // Leaves 95 on the left and 35 on the right for the buttons: in a width of 800 the tabs run
    // from 95 to 765. max() keeps a tiny window from giving negative sizes.
    m_tabs.MoveWindow(95, c_frame, max(client.Width() - 130, 0), max(bar - c_frame, 0));
    for (const auto& page : m_openPages)
        page->MoveWindow(0, bar, client.Width(), client.Height() - bar);
    // The tips are bound to the rectangles of the tabs, so they must be set again after a move.
    ShowTitles();
}

void CDialogSiteBrowse::OnDestroy() {
    // The object is used again with a new window, so no page or tip window of the old one may
    // remain.
    m_openPages.clear();
    m_tips.DestroyWindow();
    CQXBizDialog::OnDestroy();
}

// The page before comes back by itself; the window with the five levels does not.
void CDialogSiteBrowse::OnCloseButton() {
    HidePanel("quote_site_browse");
    IMainWnd* main = MainWnd();
    if (!main || main->GetCurMenuName() != "资讯(&I)")
        return;
    const CString view = main->GetCurViewName();
    if (view.IsEmpty() || view == "分时走势" || view == "技术分析" || view == "成交明细" || view == "分价表")
        main->ShowFiveQuoteWnd();
}

// --- Tabs ------------------------------------------------------------------------------------------------------------

void CDialogSiteBrowse::OpenAddress(const CString& address) {
    const auto open = std::ranges::find(m_openPages, address, [](const auto& page) { return page->m_tabAddress; });
    if (open == m_openPages.end())
        return OpenTab("正在加载...", address);
    // SetCurSel sends no TCN_SELCHANGE, so the page has to be shown by hand.
    m_tabs.SetCurSel(static_cast<int>(open - m_openPages.begin()));
    ShowSelected();
}

void CDialogSiteBrowse::OpenTab(const CString& title, const CString& address) {
    auto page = std::make_unique<CHtmlDialogChild>();
    if (!m_hWnd || !page->Create(this))
        return;
    page->m_title = title;
    page->m_tabAddress = address;
    page->Navigate(address);
    // Count() does not include the new page yet, so it is the index of the new tab: with two pages
    // the tab goes to 2, and push_back then puts the page at 2 as well.
    m_tabs.SetCurSel(m_tabs.InsertItem(Count(), "新选项页"));
    m_openPages.push_back(std::move(page));
    Arrange();
    ShowSelected();
}

// The page ends with its tab: hidden, it would go on playing and keep its process.
void CDialogSiteBrowse::CloseTab(int tab) {
    const int selected = m_tabs.GetCurSel();
    // Tips are numbered from 1 to Count(). One fewer is needed now, so the last number goes;
    // ShowTitles gives the others their new titles and places.
    m_tips.DelTool(&m_tabs, Count());
    m_openPages[tab]->DestroyWindow();
    m_openPages.erase(m_openPages.begin() + tab);
    m_tabs.DeleteItem(tab);
    if (m_openPages.empty())
        return OnCloseButton();
    // The same page stays selected when a tab before it goes: with 3 selected, closing 1 gives 2.
    // When the selected tab itself goes, its right neighbour takes over, or the new last tab if
    // there is none.
    m_tabs.SetCurSel(min(selected > tab ? selected - 1 : selected, Count() - 1));
    ShowTitles();
    ShowSelected();
}

void CDialogSiteBrowse::ShowTitles() {
    for (int tab = 0; tab < Count(); ++tab) {
        CString text = TabTextOf(m_openPages[tab]->m_title);
        TCITEM item{};
        item.mask = TCIF_TEXT;
        item.pszText = text.GetBuffer();
        m_tabs.SetItem(tab, &item);
    }
    // A second loop, because each text can change the width of its tab and shift those after it:
    // the rectangles are right once all texts are set.
    for (int tab = 0; tab < Count(); ++tab) {
        CRect rect;
        m_tabs.GetItemRect(tab, &rect);
        // Removing the old tool first keeps the tips from piling up. The ids start at 1 because a
        // tool with a rectangle may not have id 0.
        m_tips.DelTool(&m_tabs, tab + 1);
        m_tips.AddTool(&m_tabs, m_openPages[tab]->m_title.Left(256), &rect, tab + 1);
    }
}

// With no tab selected, PageAt gives null: every page is hidden, the history buttons go grey and
// the window itself takes the focus.
void CDialogSiteBrowse::ShowSelected() {
    CHtmlDialogChild* selected = PageAt(m_tabs.GetCurSel());
    for (const auto& page : m_openPages)
        page->ShowWindow(page.get() == selected ? SW_SHOW : SW_HIDE);
    OnHistoryChanged(0, 0);
    NamePage();
    OnBizSetFocus();
}

// A print is headed by the name of the page's frame.
void CDialogSiteBrowse::NamePage() {
    CFrameWnd* frame = GetParentFrame();
    const CHtmlDialogChild* selected = PageAt(m_tabs.GetCurSel());
    if (frame && selected)
        frame->SetWindowText(selected->m_title);
}

// Also when another page was left: or Escape would be lost.
void CDialogSiteBrowse::OnBizSetFocus() {
    if (CHtmlDialogChild* selected = PageAt(m_tabs.GetCurSel()))
        selected->FocusPage();
    else
        SetFocus();
}

void CDialogSiteBrowse::RunOnTab(int tab, UINT button) {
    CHtmlDialogChild* page = PageAt(tab);
    if (!page)
        return;
    if (button == ID_BACK)
        page->GoBack();
    else if (button == ID_FORWARD)
        page->GoForward();
    else if (button == ID_REFRESH)
        page->Refresh();
    else if (button == ID_CLOSE)
        CloseTab(tab);
}

void CDialogSiteBrowse::OnTabMenu(NMHDR*, LRESULT*) {
    CPoint cursor;
    GetCursorPos(&cursor);
    TCHITTESTINFO hit{cursor};
    m_tabs.ScreenToClient(&hit.pt);
    // Beside the tabs HitTest gives -1, so PageAt gives null and no menu appears.
    const int tab = m_tabs.HitTest(&hit);
    const CHtmlDialogChild* page = PageAt(tab);
    if (!page)
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(page->m_canGoBack ? MF_STRING : MF_GRAYED, ID_BACK, LanguageText(c_backText));
    menu.AppendMenu(page->m_canGoForward ? MF_STRING : MF_GRAYED, ID_FORWARD, LanguageText(c_forwardText));
    menu.AppendMenu(MF_STRING, ID_CLOSE, LanguageText(c_closeText));
    menu.AppendMenu(MF_STRING, ID_REFRESH, LanguageText(c_reloadText));
    Facette_Menu_EnableSkin(TRUE);
    // The menu runs its own message loop, in which this page may be deleted and the tabs
    // renumbered. The window handle is kept because TabOf can look it up afterwards.
    const LPARAM window = reinterpret_cast<LPARAM>(page->m_hWnd);
    // TPM_RETURNCMD returns the choice instead of sending WM_COMMAND, so ID_CLOSE does not reach
    // OnCloseButton. A dismissed menu returns 0, which RunOnTab ignores.
    const UINT button = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, cursor.x, cursor.y, this);
    RunOnTab(TabOf(window), button);  // pages may have closed their tabs meanwhile
}

// --- What the pages say ----------------------------------------------------------------------------------------------

int CDialogSiteBrowse::TabOf(LPARAM pageWindow) const {
    const auto found = std::ranges::find(m_openPages, reinterpret_cast<HWND>(pageWindow), &CWnd::m_hWnd);
    return found == m_openPages.end() ? -1 : static_cast<int>(found - m_openPages.begin());
}

LRESULT CDialogSiteBrowse::OnNewWindow(WPARAM, LPARAM page) {
    // The address serves as title until the page tells its own. References into the opener stay
    // valid while the list grows, since it holds pointers.
    if (const CHtmlDialogChild* opener = PageAt(TabOf(page)))
        OpenTab(opener->m_newWindowAddress, opener->m_newWindowAddress);
    return 0;
}

LRESULT CDialogSiteBrowse::OnTitleChanged(WPARAM, LPARAM) {
    ShowTitles();
    NamePage();
    return 0;
}

LRESULT CDialogSiteBrowse::OnHistoryChanged(WPARAM, LPARAM) {
    // Any page may send this, but the buttons follow the selected one, so the history of a hidden
    // page does not change them.
    const CHtmlDialogChild* page = PageAt(m_tabs.GetCurSel());
    EnableButtons(m_hWnd, page && page->m_canGoBack, page && page->m_canGoForward);
    return 0;
}

// The user may be elsewhere, and the keyboard stays with him.
LRESULT CDialogSiteBrowse::OnMayClose(WPARAM, LPARAM page) {
    // Remembered first, because CloseTab ends in ShowSelected, which moves the focus to a page.
    const HWND focus = ::GetFocus();
    const bool isElsewhere = focus && !::IsChild(m_hWnd, focus);
    if (const int tab = TabOf(page); tab >= 0)
        CloseTab(tab);
    if (isElsewhere)
        ::SetFocus(focus);
    return 0;
}
