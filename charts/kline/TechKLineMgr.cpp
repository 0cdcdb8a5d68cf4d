#include "charts/kline/TechKLineMgr.h"

#include "charts/panes/DrawTechLinePLMR.h"
#include "outside/sharedon/PerformanceTesting.h"

CTechKLineMgr::CTechKLineMgr(Variant variant, std::shared_ptr<IQuoteWrapper> quotes)
    : m_variant(variant),
      m_pDrawTip(std::make_unique<CQXDrawTip>(this)),
      m_pQuoteWrapper(std::move(quotes)),
      m_pRelay(std::make_shared<common::QuoteDataRelay>(this)),
      m_tasks(std::make_shared<CChartTasks>()) {
    m_bVisible = TRUE;
    if (variant == simple)
        m_nTechType = CHART_KLINE;
    if (variant == historyRecall)
        m_bCallAuctionShown = false;
    m_pDrawTip->SetDelayShowTime(1000);
    for (int i = c_firstIndicatorColor; i < c_firstIndicatorColor + 8; ++i)
        m_lineColors.push_back(GetLineColor(i).color);
    CreateFormulaCalc(this);
    ISelfBlockManager::instance()->registerCallBacker(this);
}

// First nothing reaches the diagram any more, then its parts go. A drag or a menu that it ends may still hold panes.
CTechKLineMgr::~CTechKLineMgr() {
    ISelfBlockManager::instance()->unregisterCallBacker(this);
    m_pRelay->release();
    CancelAllRequests();
    m_tasks->Detach();
    for (const PaneList& panes : {m_listKLinePanes, m_listFenshiPanes, m_listSavedKLinePanes, m_listSavedFenshiPanes}) {
        for (const PanePtr& pane : panes)
            pane->SetIndicatorName({});
    }
}

int CTechKLineMgr::Release() {
    SaveLayoutIfChanged();
    delete this;
    return 0;
}

void CTechKLineMgr::SaveLayoutIfChanged() {
    if (!m_bLayoutDirty || m_variant == historyRecall || m_codeProperty.code.market == common::MARKET_EX)
        return;
    m_bLayoutDirty = false;
    if (m_pPaneLayout)
        m_pPaneLayout->Save(m_nTechType);
}

int CTechKLineMgr::Create(IDrawBaseParam* param) {
    const CPerformanceTesting testing("CTechKLineMgr::Create");
    if (!m_pPaneLayout) {
        m_pPaneLayout = std::make_unique<CTechKLineLayout>(this, m_pRegionNode);
        m_pHiddenLayout = std::make_unique<CTechKLineLayout>(this, m_pRegionNode);
    }
    UpdateParam(param);
    ReCreate(param);
    ApplyToolBarDisplay(param);
    return 1;
}

int CTechKLineMgr::UpdateParam(IDrawBaseParam* param) {
    if (param) {
        m_bIsBlock = param->GetInt("IsBlock", 0) != 0;
        const int techType = param->GetInt("tech_type", 0), type = techType & 15;
        const bool known = type == CHART_FENSHI || type == CHART_KLINE;
        if (known && m_pBottom && type != m_nTechType) {
            ShowOtherKind();
        } else if (known && !m_pBottom) {
            m_nTechType = static_cast<short>(type);
            m_nPeriod = techType & ~15 ? TechTypeToPeriod(techType & ~15) : m_nPeriod;
        }
        ApplyToolBarDisplay(param);
    }
    SetLayerParam();
    return 1;
}

// So that the page opens with the same chart again.
void CTechKLineMgr::SetLayerParam() {
    CString value;
    value.Format("%d", m_nTechType == CHART_KLINE ? PeriodToTechType(m_nPeriod) | CHART_KLINE : CHART_FENSHI);
    if (m_pRegionNode)
        m_pRegionNode->SetLayerParam("Candora", value);
}

void CTechKLineMgr::ReCreate(IDrawBaseParam*) {
    const CPerformanceTesting testing("CTechKLineMgr::ReCreate");
    {
        const std::lock_guard lock(m_mtxData);
        m_nCursorBar = 0;
        PaneList& panes = GetPaneList();
        const bool kline = m_nTechType == CHART_KLINE;
        if (m_pPaneLayout && panes.empty())
            m_pPaneLayout->Load(m_nTechType, panes, m_variant == dova,
                                kline ? m_kline.GetBarWidth() : static_cast<float>(m_fenshi.GetTotalPoints()));
        if (kline)
            ChartOptionFlags |= OPTION_VALUE_GRID;
        if (!m_pBottom) {
            m_pBottom = std::make_unique<CDrawBottom>(this, m_pRegionNode);
            m_pBottom->SetPeriod(m_nPeriod);
        }
        m_pBottom->SetVisible(kline);
        if (m_variant == simple)
            m_pBottom->SetPeriodLabel(CDrawBottom::withoutMenu);
        if (const PanePtr main = GetMainPane())
            m_nRequestCount = kline ? main->GetMaxBarCount() : main->GetBarCapacity();
        if (m_pTab) {
            m_pTab->ReLoadCfg();
        } else if (m_variant == normal || m_variant == dova) {
            m_pTab = std::make_unique<CTechKLineTab>(this);
            m_nTabHeight = m_pTab->GetHeight();
        }
        CreateToolBar();
    }
    RecalcLayout();
    ApplyOverlaySettings();
    InvalidateRect({});
}

void CTechKLineMgr::SetRegionNode(IRegionNode* node) {
    {
        const std::lock_guard lock(m_mtxData);
        if (m_pPaneLayout) {
            m_pPaneLayout->SetRegionNode(node);
            m_pHiddenLayout->SetRegionNode(node);
        }
        for (const PaneList& panes :
             {m_listKLinePanes, m_listFenshiPanes, m_listSavedKLinePanes, m_listSavedFenshiPanes}) {
            for (const PanePtr& pane : panes)
                pane->SetRegionNode(node);
        }
        if (m_pAdvisoryPane)
            m_pAdvisoryPane->SetRegionNode(node);
        if (m_pBottom)
            m_pBottom->SetRegionNode(node);
    }
    CDrawBase::SetRegionNode(node);  // waits for a repaint that another thread has begun
    if (m_pToolBar)
        m_pToolBar->SetParentWnd(GetHWnd());
}

void CTechKLineMgr::GetDefaultTemplateIndicators(int kind, std::vector<CString>& items, double& mainShare) {
    CArray<TechTemplete*> templetes;
    IQxKLineTab* tab = GetKLineTab();
    if (!tab || tab->GetTempleteCount(kind) <= 0 || tab->GetTemplete(0, kind, &templetes) <= 0 || templetes.IsEmpty()) {
        items = {"成交量(VOL),1", "MACD,1", "KDJ,1"};
        mainShare = 0.55;
        return;
    }
    CString text = templetes[0]->m_szDefaultIndex;
    mainShare = templetes[0]->m_dRaito;
    for (int colon = text.Find(':'); colon >= 0; colon = text.Find(':')) {
        items.push_back(text.Left(colon));
        text = text.Mid(colon + 1);
    }
    items.push_back(text);
}
