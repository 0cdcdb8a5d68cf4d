/*
 * Declares a quote table that is also the listener for two tab controls: the bar of market pages
 * and the strip of column sets. The bar reports a chosen page through OnTabPageChanged and asks
 * for repaints and a window through the other callbacks. The report keeps two rectangles, so code
 * here must be clear about which one it measures against.
 */
#pragma once

#include "diagram/foundation/DiagramTab.h"
#include "reports/market/QuoteTabCtrl.h"
#include "reports/self/SelfReport.h"

// The report of the whole market: tabs below choose the list, a strip at the left the set of columns.
class CDrawQuoteReportSTARMarketEx : public CDrawQuoteReportSelfBlock,
                                     public IDrawQuoteTabCtrlExNotify,
                                     public IDiagramTabNotify {
public:
    CDrawQuoteReportSTARMarketEx();

    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    // Returns the whole report and not the inherited m_rect, so code that needs just the table has
    // to read m_rect.
    CRect GetRect() override { return m_wholeRect; }
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int OnMessage(UINT message, LPARAM data) override;
    int Draw(CDC* dc) override;
    int DrawOverlay(CDC* dc) override;
    int DrawPrint(CDC* dc) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    void ReSize(int column, int width) override;
    BOOL MoveCol(int from, int to) override;

    virtual void SwitchPage(const PageInfo& page, CString columnSet);  // an empty set: the one that suits the page

    // The bar passes the address of a local copy, so the page must be copied if it is needed after
    // the call.
    void OnTabPageChanged(const PageInfo* page) override;
    void OnTabCommand(UINT) override { ReloadWhenGroupDiffers(); }
    void InvalidateTabCtrl(const CRect* rect, BOOL erase) override { InvalidateRegion(rect, erase); }
    HWND GetTabCtrlWnd() override { return HostWindow(); }
    void OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) override;
    using CDrawQuoteReportSelfBlock::OnTabSettingClick;
    // A settings click with these arguments has no effect here. Without the using-declaration
    // above, this override would hide the base's other overloads of the name.
    void OnTabSettingClick(int, CPoint) override {}

protected:
    void ApplyColumnSet(CString name, bool reset) override;
    void OnSelfGroupsChanged() override;
    void RebuildColumnGroupTabs() override;

private:
    void ChooseColumnSet(HWND view, CPoint point);
    void ShowGroup(CString name);
    void ShowMarketList(IDrawBaseParam& param);
    void ShowRanking(int column, int direction);
    void onDiagramMsgQXTool(IDrawBaseParam* param);
    void SelectConfiguredPage(IDrawBaseParam& param);

    CDrawQuoteTabCtrlEx m_tabCtrl;
    CDiagramTab m_groupTab;
    bool m_noTabLeft = false;
    CRect m_wholeRect;  // m_rect is the table's
};
