#pragma once

#include <functional>
#include <vector>

#include "diagram/foundation/QXDrawTip.h"
#include "reports/table/PageInfo.h"

class IDrawQuoteTabCtrlExNotify {
public:
    virtual void OnTabPageChanged(const PageInfo* page) = 0;
    virtual void OnTabCommand(UINT id) = 0;  // after the bar has done what the command says
    virtual void InvalidateTabCtrl(const CRect* rect, BOOL erase) = 0;
    virtual HWND GetTabCtrlWnd() = 0;

protected:
    ~IDrawQuoteTabCtrlExNotify() = default;
};

// One tab: a group of pages, of which it shows one.
struct CDrawQuoteTabEx {
    enum State { normal, hovered, selected };

    std::vector<PageInfo> pages;  // never empty
    int current = 0;
    bool listsSelfGroups = false;
    CRect rect;
    CRect arrow;  // opens the menu of pages; empty when there is no choice

    const PageInfo& GetCurPage() const { return pages[current]; }
    const CString& GetCurPageName() const { return GetCurPage().name; }
    void Draw(CDC* dc, State state) const;
    void DrawPrint(CDC* dc, State state) const;
};

// How many pages follow a heading, up to the next. It counts the blocks of its category, also those without a page.
int HeadedPages(const std::vector<PageInfo>& pages, int heading);

// The tabs below the market report.
class CDrawQuoteTabCtrlEx : public IDrawTipNotify {
public:
    explicit CDrawQuoteTabCtrlEx(IDrawQuoteTabCtrlExNotify& owner);
    virtual ~CDrawQuoteTabCtrlEx() = default;

    static int GetHeight();
    void Reload();  // reads the tabs from the settings and tells the owner which page is current
    void SetRect(const CRect& bar);
    const std::vector<CDrawQuoteTabEx>& GetTabs() const { return m_tabs; }

    bool UpdateHover(UINT flags, CPoint point);  // both: whether the point is on the tabs
    bool OnLButtonDown(CPoint point);
    bool SelectPageByName(const CString& name);  // blocks and groups only, a group first
    bool SelectPageByCode(const common::CodeID& code);

    void Draw(CDC* dc) const;
    void DrawOverlay(CDC* dc) { m_tip.Draw(dc); }
    void DrawPrint(CDC* dc) const;

    void IDrawTipNotify_Invalidate(CRect rect) override;
    HWND IDrawTipNotify_GetHandle() override { return m_owner.GetTabCtrlWnd(); }

private:
    void ReadTabs();
    void RecalcLayout();
    int TabAt(CPoint point) const;  // -1: none
    CDrawQuoteTabEx::State StateOf(int tab) const;
    bool SelectPage(const std::function<bool(const PageInfo&)>& wanted);
    void Activate(int tab, int page);
    void ChoosePage(int tab, CPoint point);

    IDrawQuoteTabCtrlExNotify& m_owner;
    std::vector<CDrawQuoteTabEx> m_tabs;
    int m_activeTab = 0;
    int m_hoverTab = -1;
    CQXDrawTip m_tip;
    CRect m_bar;
};
