/*
 * Turns the configured groups into a row of tabs, each showing one page and often offering a menu
 * of others. ReadTabs rebuilds the tabs, RecalcLayout places them, and Activate is where clicks,
 * menu choices, Reload and SelectPage end when they settle on a page; it also tells the owner.
 * ReadTabs replaces the vector, so an index or reference taken earlier must be checked or fetched
 * again after it. Painting and hit tests rely on the rectangles of the last layout.
 */
#include "reports/market/QuoteTabCtrl.h"

#include <algorithm>
#include <utility>

#include "config/ReportTab.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/MenuText.h"
#include "platform/mfc/Dc.h"
#include "reports/PopupMenu.h"
#include "reports/Services.h"
#include "tools/Utilane.h"

namespace {

constexpr int c_tabWidth = 100;
constexpr int c_menuColumn = 25;  // entries
constexpr UINT c_manageGroups = 4609;

std::shared_ptr<CxImage> Background() {
    return GetSkinPicture("Diagram\\QuoteReport\\tabDownBackground.png");
}

PageInfo PageOf(const TabItem& item) {
    PageInfo page;
    page.pageType = item.pageType;
    page.pageTagType = item.pageTagType;
    page.subPageCount = item.subItemCount;
    page.blockCode = item.code;
    page.colGroup = item.colGroup;
    page.SetBlockName(item.blockName);
    page.url = item.url;
    page.fixedRowCount = item.fixedRowCount;
    page.name = item.name;
    page.childMarkets = item.markets;
    return page;
}

// A block may have the name of a group; only the group has no code.
bool IsSelfGroupPage(const PageInfo& page) {
    return page.blockCode.code.empty() && IsSelfGroup(page.name);
}

CDrawQuoteTabEx TabOf(const TabGroup& items, int firstPage) {
    CDrawQuoteTabEx tab;
    for (int i = 0; i < items.GetSize(); ++i)
        tab.pages.push_back(PageOf(*items.GetAt(i)));
    // The group must not be empty, or the upper bound would be -1; ReadTabs skips such groups. A
    // first page of 7 among 5 pages becomes 4.
    tab.current = std::clamp<int>(firstPage, 0, items.GetSize() - 1);
    tab.listsSelfGroups = std::ranges::all_of(tab.pages, IsSelfGroupPage);
    return tab;
}

// The command of a page is its place plus one.
void AddPages(CPopupMenu& menu, const CDrawQuoteTabEx& tab) {
    const int count = static_cast<int>(tab.pages.size());
    const auto add = [&](CPopupMenu& to, int page, UINT flags) {
        // The plus one keeps command 0 free, which ChoosePage takes as nothing chosen.
        to.Add(page + 1, MenuText(tab.pages[page].name), flags | (page == tab.current ? MF_CHECKED : 0));
    };
    for (int page = 0; page < count; ++page) {
        const int headed = HeadedPages(tab.pages, page);
        if (headed <= 0) {
            add(menu, page, tab.pages[page].pageType == 0 ? MF_GRAYED : 0);  // a heading without blocks is no page
            continue;
        }
        CPopupMenu blocks;
        // Entry 25 opens the second column, entry 50 the third.
        for (int i = 0; i < headed; ++i)
            add(blocks, page + 1 + i, i > 0 && i % c_menuColumn == 0 ? MF_MENUBARBREAK : 0);
        menu.AddSubMenu(MenuText(tab.pages[page].name), blocks);
        // Steps over the pages just put in the submenu; the loop's own increment then passes the
        // heading.
        page += headed;
    }
}

}  // namespace

int HeadedPages(const std::vector<PageInfo>& pages, int heading) {
    if (pages[heading].subPageCount == 0)
        return 0;
    // The next page of type 0 ends the run. With types 0, 5, 5, 0 and heading 0, the search starts
    // at 1, stops at 3 and gives 2. Without a further heading the run goes to the end of the list.
    const auto first = pages.begin() + heading + 1;
    return static_cast<int>(std::ranges::find(first, pages.end(), 0, &PageInfo::pageType) - first);
}

CDrawQuoteTabCtrlEx::CDrawQuoteTabCtrlEx(IDrawQuoteTabCtrlExNotify& owner) : m_owner(owner), m_tip(this) {
    m_tip.SetSpecialExplanationTip(1);
    m_tip.EnableAutoCheckTip(true);
}

int CDrawQuoteTabCtrlEx::GetHeight() {
    return Background()->GetHeight();
}

// The owner is told even when the page is the same as before; without tabs it is not called.
void CDrawQuoteTabCtrlEx::Reload() {
    ReadTabs();
    if (!m_tabs.empty())
        Activate(m_activeTab, m_tabs[m_activeTab].current);
}

// Blocks and groups come and go while the program runs. Each tab stays on its page as long as that exists.
void CDrawQuoteTabCtrlEx::ReadTabs() {
    CArray<TabGroup*> groups;
    CUIntArray firstPages;
    if (IQxReportTab* settings = FindSettings(&IQXInterfaceMng::GetReportTab)) {
        settings->GetTabItems(&groups, &firstPages);
        settings->GetUserTabItems(&groups, &firstPages);
    }
    const std::vector<CDrawQuoteTabEx> before = std::exchange(m_tabs, {});
    for (int group = 0; group < groups.GetSize(); ++group) {
        if (!groups[group] || groups[group]->IsEmpty())
            continue;
        // The first pages are indexed by the group's place in the settings, which differs from the
        // tab's place once an empty group has been skipped.
        CDrawQuoteTabEx tab = TabOf(*groups[group], group < firstPages.GetSize() ? firstPages[group] : 0);
        // Old and new tabs are matched by position, then the old page is looked up by equality. If
        // a block was inserted before page 2, the page is found at 3 and current follows it; if it
        // is gone, the configured first page stays.
        if (m_tabs.size() < before.size()) {
            const auto kept = std::ranges::find(tab.pages, before[m_tabs.size()].GetCurPage());
            if (kept != tab.pages.end())
                tab.current = static_cast<int>(kept - tab.pages.begin());
        }
        m_tabs.push_back(std::move(tab));
    }
    // With three tabs an active tab of 4 becomes 2. With none it becomes 0, which is no valid
    // index, so users of m_activeTab test for an empty vector first.
    m_activeTab = std::clamp(m_activeTab, 0, std::max(0, static_cast<int>(m_tabs.size()) - 1));
    m_hoverTab = -1;
    RecalcLayout();
}

void CDrawQuoteTabCtrlEx::SetRect(const CRect& bar) {
    m_bar = bar;
    RecalcLayout();
}

// Tabs overlap by one pixel, and share the width when they do not fit.
void CDrawQuoteTabCtrlEx::RecalcLayout() {
    // Cleared before the early return, so no tips remain for tabs that are gone.
    m_tip.RemoveAll();
    const int count = static_cast<int>(m_tabs.size());
    if (count == 0 || m_bar.IsRectEmpty())
        return;
    // Eight tabs in 600 pixels get 75 each and start at 0, 74, 148 and so on; the last ends at
    // 593.
    const int width = std::min(c_tabWidth, m_bar.Width() / count);
    const int arrowWidth = GetSkinPicture("Diagram\\QuoteReport\\tabDownArrowNormal.png")->GetWidth();
    for (int i = 0; i < count; ++i) {
        CDrawQuoteTabEx& tab = m_tabs[i];
        tab.rect = CRect(CPoint(m_bar.left + i * (width - 1), m_bar.top), CSize(width, m_bar.Height()));
        // A tab of self groups has a menu even with a single page, because of the entry for
        // managing groups. A tab narrower than the arrow gets none.
        const bool hasMenu = (tab.pages.size() > 1 || tab.listsSelfGroups) && width >= arrowWidth;
        tab.arrow = tab.rect;
        // Without a menu left equals right, which makes the arrow empty: it is not drawn and
        // cannot be hit.
        tab.arrow.left = tab.rect.right - (hasMenu ? arrowWidth : 0);

        CDrawTipData line;
        line.SetParam(0, tab.GetCurPageName());
        CDrawTipDataArray lines;
        lines.Add(line);
        m_tip.AddData(i, CRect(tab.rect.left, tab.rect.top, tab.arrow.left, tab.rect.bottom), lines, CQXDrawTip::ABOVE,
                      CQXDrawTip::BELOW);
    }
}

// On the shared pixel the left tab wins, as the search runs from the left.
int CDrawQuoteTabCtrlEx::TabAt(CPoint point) const {
    const auto found =
        std::ranges::find_if(m_tabs, [&](const CDrawQuoteTabEx& tab) { return tab.rect.PtInRect(point); });
    return found == m_tabs.end() ? -1 : static_cast<int>(found - m_tabs.begin());
}

CDrawQuoteTabEx::State CDrawQuoteTabCtrlEx::StateOf(int tab) const {
    return tab == m_activeTab  ? CDrawQuoteTabEx::selected
           : tab == m_hoverTab ? CDrawQuoteTabEx::hovered
                               : CDrawQuoteTabEx::normal;
}

bool CDrawQuoteTabCtrlEx::UpdateHover(UINT flags, CPoint point) {
    const int tab = TabAt(point);
    // Repaints only when the tab under the mouse changes, which includes leaving the tabs (-1).
    if (std::exchange(m_hoverTab, tab) != tab)
        m_owner.InvalidateTabCtrl(&m_bar, TRUE);
    m_tip.MouseMove(flags, point);
    return tab >= 0;
}

bool CDrawQuoteTabCtrlEx::OnLButtonDown(CPoint point) {
    const int tab = TabAt(point);
    if (tab < 0)
        return false;
    // The arrow opens the menu of an inactive tab too, without activating it first. A click on the
    // active tab's name changes nothing but still counts as handled.
    if (m_tabs[tab].arrow.PtInRect(point)) {
        ChoosePage(tab, point);
    } else if (tab != m_activeTab) {
        ReadTabs();  // at the first start the blocks may come after the page
        if (tab < static_cast<int>(m_tabs.size()))
            Activate(tab, m_tabs[tab].current);
    }
    return true;
}

void CDrawQuoteTabCtrlEx::ChoosePage(int index, CPoint point) {
    ReadTabs();
    if (index >= static_cast<int>(m_tabs.size()))
        return;
    const CDrawQuoteTabEx tab = m_tabs[index];  // the tabs may be read anew while the menu is open
    // Pages use 1 to n, so n + 1 is free: with five pages this is 6.
    const UINT manage = static_cast<UINT>(tab.pages.size()) + 1;
    CPopupMenu menu;
    AddPages(menu, tab);
    if (tab.listsSelfGroups) {
        menu.AddSeparator();
        menu.Add(manage, LanguageText(c_manageGroups));
    }
    const UINT command = menu.TrackAt(m_owner.GetTabCtrlWnd(), point, TPM_BOTTOMALIGN);
    if (command == manage) {
        if (IUtilane* tools = Tools())
            tools->ShowSelfBlockMngWnd(nullptr);
        Reload();
        // The command counts in the copied list, so it is dropped if the tab's pages have changed
        // since. Command 3 selects page 2.
        m_owner.OnTabCommand(c_manageGroups);
    } else if (command > 0 && index < static_cast<int>(m_tabs.size()) && m_tabs[index].pages == tab.pages) {
        Activate(index, command - 1);
    }
}

void CDrawQuoteTabCtrlEx::Activate(int tab, int page) {
    m_activeTab = tab;
    m_tabs[tab].current = page;
    // Comes after the new page is set, as the tip carries its name.
    RecalcLayout();
    // A copy, because a reference into m_tabs would dangle if the owner's handler caused the tabs
    // to be read again.
    const PageInfo shown = m_tabs[tab].GetCurPage();
    m_owner.OnTabPageChanged(&shown);
    m_owner.InvalidateTabCtrl(&m_bar, TRUE);
}

bool CDrawQuoteTabCtrlEx::SelectPage(const std::function<bool(const PageInfo&)>& wanted) {
    ReadTabs();
    // The page already shown is tried first, so a match there does not jump to an equal page in a
    // tab further left. Activate still runs and tells the owner.
    if (!m_tabs.empty() && wanted(m_tabs[m_activeTab].GetCurPage())) {
        Activate(m_activeTab, m_tabs[m_activeTab].current);
        return true;
    }
    for (size_t tab = 0; tab < m_tabs.size(); ++tab) {
        const std::vector<PageInfo>& pages = m_tabs[tab].pages;
        if (const auto found = std::ranges::find_if(pages, wanted); found != pages.end()) {
            Activate(static_cast<int>(tab), static_cast<int>(found - pages.begin()));
            return true;
        }
    }
    return false;
}

bool CDrawQuoteTabCtrlEx::SelectPageByName(const CString& name) {
    const auto isNamed = [&](const PageInfo& page) {
        return page.pageTagType != PageInfo::c_marketTag && page.subPageCount == 0 && page.name == name;
    };
    // The second search runs only if no group has the name, and then takes a block.
    return SelectPage([&](const PageInfo& page) { return isNamed(page) && IsSelfGroupPage(page); }) ||
           SelectPage(isNamed);
}

bool CDrawQuoteTabCtrlEx::SelectPageByCode(const common::CodeID& code) {
    // Pages without a code would all match an empty one, so it is refused.
    return !code.code.empty() && SelectPage([&](const PageInfo& page) { return page.blockCode == code; });
}

void CDrawQuoteTabCtrlEx::Draw(CDC* dc) const {
    CRect ground = m_bar;
    if (IsColorAsShipped(149))
        CDrawGraph::DrawExtrudeBitmap(dc, Background().get(), ground, CRect(1, 0, 1, 0));
    else
        dc->FillSolidRect(&ground, SettingsColor(149, RGB(28, 30, 34)));
    // Painted from left to right, so each tab covers the last pixel of its left neighbour.
    for (int tab = 0; tab < static_cast<int>(m_tabs.size()); ++tab)
        m_tabs[tab].Draw(dc, StateOf(tab));
}

void CDrawQuoteTabCtrlEx::DrawPrint(CDC* dc) const {
    for (int tab = 0; tab < static_cast<int>(m_tabs.size()); ++tab)
        m_tabs[tab].DrawPrint(dc, StateOf(tab));
}

void CDrawQuoteTabCtrlEx::IDrawTipNotify_Invalidate(CRect rect) {
    m_owner.InvalidateTabCtrl(rect.IsRectEmpty() ? nullptr : &rect, TRUE);
}
