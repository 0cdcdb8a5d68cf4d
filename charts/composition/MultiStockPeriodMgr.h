#pragma once

#include "charts/composition/MultiPeriodComposeMgr.h"
#include "charts/composition/MultiStockComposeMgr.h"
#include "diagram/foundation/QXToolBar.h"

// The page of many charts: a tool bar over several securities, or over several periods of one.
class CMultiStockPeriodMgr : public CDrawBase, private IToolBarNotify {
public:
    enum Command { grid4 = 26, grid9, grid16 };  // the others are those of a chart's tool bar

    explicit CMultiStockPeriodMgr(QuoteSource quotes = [] { return IQuoteWrapper::create(); });
    ~CMultiStockPeriodMgr() override { StopPageTimer(); }

    int Create(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    void SetCodeProperty(const common::CodeProperty* code) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int OnMessage(UINT message, LPARAM value) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg* extra) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* extra) override;
    int MouseUp(UINT flags, CPoint point, qxRefMouseMsg*) override { return m_toolBar.MouseUp(flags, point); }
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg* extra) override;
    int OnMouseWheel(UINT flags, short delta, CPoint point) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return Draw(dc); }
    int DrawOverlay(CDC* dc) override;

    void OnMenuCommand(int command);
    CComposeMgr& Shown() { return m_bShowsStocks ? static_cast<CComposeMgr&>(m_stocks) : m_periods; }

private:
    void ShowComposition(bool stocks, const common::CodeProperty& code);
    common::CodeProperty GetCurrentCode();
    void FollowGridSetting();
    void ChooseGridSize(int size);
    void BuildToolBar();
    void UpdateToolBar();
    void OnItemClick(MenuListStruct* entry, CDrawToolBarItem* previous, CDrawToolBarItem* item) override;
    int OnHideChanged(int hidden) override;
    void StartPageTimer();
    void StopPageTimer();
    static void OnPageTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    CMultiStockComposeMgr m_stocks;
    CMultiPeriodComposeMgr m_periods;
    bool m_bShowsStocks = true;
    int m_nGridSetting = 0;  // as it was last read
    CQXToolBar m_toolBar;
    bool m_bToolBarBuilt = false;
    int m_nToolBarHeight = 0;
    HWND m_timerWindow = nullptr;  // while the timer runs
};
