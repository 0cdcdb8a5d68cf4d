// The panes of a chart from the settings, and back.
#include <algorithm>

#include "charts/kline/PaneSet.h"
#include "charts/kline/TechKLineLayout.h"
#include "charts/panes/DrawTStockTrendVolume.h"
#include "charts/panes/DrawTechLine.h"
#include "config/KLinePosition.h"
#include "config/KLineTab.h"

namespace {

// These names are written by Save and recognised by CreatePane, so their spelling is part of the
// saved layout. A changed one would no longer match what is already stored.
constexpr const char* c_main = "MAIN";
constexpr const char* c_volume = "VOLUMN";
// Load takes a ratio at or below this as the end of the stored groups.
constexpr float c_smallestRatio = 0.01f;

// With `restart` the reading begins at the first group, otherwise it goes on with the next. The
// position lives in the settings object, so the calls must keep the order in which Load makes
// them.
std::vector<CString> NextNames(IQXKLinePosition* position, int kind, bool restart) {
    CStringArray names;
    position->GetPaneNames(kind, &names, restart);
    return {names.begin(), names.end()};
}

// The indicators and the price pane's share of the first template of the settings.
void GetDefaultTemplateIndicators(IQxKLineTab* tab, int kind, std::vector<CString>& items, double& mainShare) {
    CArray<TechTemplete*> templetes;
    // Any gap on the way to the first template leads to the built-in set, so the caller gets items
    // and a share in either case.
    if (!tab || tab->GetTempleteCount(kind) <= 0 || tab->GetTemplete(0, kind, &templetes) <= 0 || templetes.IsEmpty()) {
        items = {"成交量(VOL),1", "MACD,1", "KDJ,1"};
        mainShare = 0.55;
        return;
    }
    CString text = templetes[0]->m_szDefaultIndex;
    mainShare = templetes[0]->m_dRaito;
    // The items are joined by colons: "MACD,1:KDJ,1" gives "MACD,1" in the loop and "KDJ,1" after
    // it. A text without a colon is a single item.
    for (int colon = text.Find(':'); colon >= 0; colon = text.Find(':')) {
        items.push_back(text.Left(colon));
        text = text.Mid(colon + 1);
    }
    items.push_back(text);
}

PanePtr CreateTrendPane(CManagerBase* owner) {
    const auto pane = std::make_shared<CDrawTStockTrend>(owner, owner->GetRegionNode());
    pane->LoadLimitRuler();
    return pane;
}

}  // namespace

CString IndicatorOfItem(const CString& item) {
    const int comma = item.Find(',');
    return comma < 0 ? item : item.Left(comma);
}

// Without the settings object the pane keeps the formulas and style it was built with.
PanePtr CTechKLineLayout::CreatePricePane(float scale) {
    const auto pane = std::make_shared<CTechKLineImp>(m_pOwner, m_pOwner->GetRegionNode(), scale);
    if (IQXKLinePosition* position = m_pOwner->GetKLinePosition()) {
        CString trade, color, shape;
        position->GetExchangeName(&trade);
        position->GetMoreKLineName(&color);
        position->GetKLineShape(&shape);
        pane->SetTradeFormula(trade);
        pane->SetColorFormula(color);
        pane->SetChartStyle(CTechKLineImp::TypeCodeFromText(shape));
        // This goes to the chart and not to the pane, so creating a price pane also changes the
        // chart's own option.
        m_pOwner->SetBarOption(position->GetExrightType());
    }
    return pane;
}

// The kind decides what `scale` means: for minutes it is passed on as a whole number of points
// with a bar width of 1, for bars it is the width itself.
PanePtr CTechKLineLayout::CreateIndicatorPane(int kind, const CString& name, float scale) {
    PanePtr pane;
    if (kind == CHART_FENSHI) {
        pane = std::make_shared<CDrawTechLine>(m_pOwner, m_pOwner->GetRegionNode(), 1.f, static_cast<int>(scale));
        pane->SetTimeShare(TRUE);
        pane->ModifyStyle(0x54010, 0x2000040);
    } else {
        pane = std::make_shared<CDrawTechLine>(m_pOwner, m_pOwner->GetRegionNode(), scale);
    }
    // Save finds the pane again by this name; a pane without one is stored under a fixed name or
    // not at all.
    pane->SetIndicatorName(name);
    pane->SetIndexProperty(m_pOwner->GetIndexInfo(name, INDEX_TECHNICAL));
    return pane;
}

// The two fixed names choose the class of the pane, any other name is an indicator. The result is
// null for the fixed volume name among bars, where volume is an indicator like others, so names
// that come from the settings need a check.
PanePtr CTechKLineLayout::CreatePane(int kind, const CString& name, float scale, bool overlay, bool bottomPane) {
    PanePtr pane;
    if (name != c_main && name != c_volume)
        pane = CreateIndicatorPane(kind, name, scale);
    else if (kind == CHART_KLINE)
        pane = name == c_main ? CreatePricePane(scale) : PanePtr();
    else if (name == c_main)
        pane = CreateTrendPane(m_pOwner);
    else
        pane = std::make_shared<CDrawTStockTrendVolume>(m_pOwner, m_pOwner->GetRegionNode());
    if (!pane)
        return nullptr;
    pane->SetOverlay(overlay);
    pane->SetBottomPane(bottomPane);
    return pane;
}

// Each ratio of the settings has a group of panes above it and one below.
int CTechKLineLayout::Load(int kind, PaneList& panes, bool useDefault, float scale) {
    ClearSplitters();
    // A list that has panes already is only counted; nothing is read for it.
    if (!panes.empty())
        return static_cast<int>(panes.size());
    IQXKLinePosition* position = m_pOwner->GetKLinePosition();
    const std::vector<CString> top = position && !useDefault ? NextNames(position, kind, true) : std::vector<CString>();
    if (std::find(top.begin(), top.end(), c_main) == top.end())  // a chart without its prices is of no use
        return CreateDefaultPanes(kind, panes, scale);

    // The group read last: it stands below the newest line and will stand above the next one.
    std::vector<PanePtr> above;
    const auto add = [&](const CString& name, bool overlay) {
        // Names that give no pane are passed over, so neither list holds a null.
        if (PanePtr pane = CreatePane(kind, name, scale, overlay, false)) {
            panes.push_back(pane);
            above.push_back(std::move(pane));
        }
    };
    // The first name of a group is the pane that owns the place, and the rest are drawn over it.
    // Save has to keep that order.
    for (size_t i = 0; i < top.size(); ++i)
        add(top[i], i > 0);
    int order = 0;  // of what has a scale of its own; one indicator of the prices shares theirs
    // With three overlays the orders are 0, 1, 2 if the first has the style flag, and 1, 2, 3 if
    // it has not.
    for (size_t i = 1; i < above.size(); ++i)
        above[i]->SetOverlayOrder(i == 1 && above[i]->GetStyleFlag() ? 0 : ++order);
    // Ratios and groups are read in turn, a ratio first and then the names below it, just as Save
    // writes them.
    for (float ratio = position->GetNextPaneRatio(kind); ratio > c_smallestRatio;
         ratio = position->GetNextPaneRatio(kind)) {
        const std::vector<CString> below = NextNames(position, kind, false);
        // No line is made for this ratio, and `above` is left as it is for the next one.
        if (below.empty())  // of an indicator that is gone: those above take its height
            continue;
        CTechKLineSplitter& splitter = AddSplitter(ratio);
        for (const PanePtr& pane : above)
            splitter.AddPane(pane.get(), true);
        // Cleared once the line has its upper panes, so that `add` collects the lower ones.
        above.clear();
        for (size_t i = 0; i < below.size(); ++i)
            add(below[i], i > 0);
        for (size_t i = 0; i < above.size(); ++i) {
            splitter.AddPane(above[i].get(), false);
            above[i]->SetOverlayOrder(static_cast<int>(i));
        }
    }
    // The last group has no line under it, so its first pane is the bottom one. The group is empty
    // if none of its names gave a pane.
    above.empty() ? void() : above.front()->SetBottomPane(TRUE);
    return static_cast<int>(panes.size());
}

int CTechKLineLayout::CreateDefaultPanes(int kind, PaneList& panes, float scale) {
    if (kind == CHART_KLINE) {
        CreateDefaultKLinePanes(panes, scale);
    } else {
        // Prices take two thirds of the height and the volume gets the rest.
        constexpr float c_priceShare = 0.667f;
        panes = {CreatePane(kind, c_main, scale, false, false), CreatePane(kind, c_volume, scale, false, true)};
        Stack({panes.front()}, {panes.back()}, c_priceShare);
    }
    return static_cast<int>(panes.size());
}

// Candles with their averages, and below them the indicators of the first template.
void CTechKLineLayout::CreateDefaultKLinePanes(PaneList& panes, float scale) {
    std::vector<CString> items;
    double share = 1;
    GetDefaultTemplateIndicators(m_pOwner->GetKLineTab(), CHART_KLINE, items, share);
    const PaneList top = {CreatePane(CHART_KLINE, c_main, scale, false, false),
                          CreatePane(CHART_KLINE, "MA", scale, true, false)};
    PaneList below;
    for (const CString& item : items) {
        const int comma = item.Find(',');
        // An item without a comma, or with nothing before it, gives an empty name and is dropped.
        const CString name = comma > 0 ? item.Left(comma) : CString();
        // MA is over the prices already, and a second one below would only repeat it.
        if (!name.IsEmpty() && name != "MA")
            below.push_back(CreatePane(CHART_KLINE, name, scale, false, false));
    }
    Stack(top, below, static_cast<float>(share));
    // Prices go in first, then their overlay, then the lower panes from top to bottom. Save relies
    // on this order when there are no lines.
    panes.insert(panes.end(), top.begin(), top.end());
    panes.insert(panes.end(), below.begin(), below.end());
}

// Panes without a formula have fixed names; overlaid securities are not kept.
std::vector<CString> CTechKLineLayout::CollectNames(int kind, const std::vector<CTechKLineImp*>& panes, bool above) {
    std::vector<CString> names;
    for (CTechKLineImp* pane : panes) {
        const CString name = pane->GetIndicatorName();
        if (pane->GetPaneKind() == PANE_OVERLAY_STOCK)
            continue;
        if (!name.IsEmpty())
            names.push_back(name);
        else if (above)
            names.push_back(c_main);
        else if (kind == CHART_FENSHI)
            names.push_back(c_volume);
    }
    return names;
}

// Into the settings; the main window writes them within a second.
void CTechKLineLayout::Save(int kind) {
    IQXKLinePosition* position = m_pOwner->GetKLinePosition();
    if (!position)
        return;
    const auto write = [&](const std::vector<CString>& names, bool first) {
        CStringArray list;
        for (const CString& name : names)
            list.Add(name);
        position->SetPaneNames(kind, &list, first, FALSE);
    };
    std::vector<CTechKLineImp*> above;
    for (const PanePtr& pane : m_pSet->GetPanes())  // without a splitter all of them share one area
        above.push_back(pane.get());
    // With lines, the top group is what stands above the first of them; the rest follows from the
    // groups below each line.
    if (!m_splitters.empty())
        above = m_splitters.front().m_above;
    const std::vector<CString> top = CollectNames(kind, above, true);
    // Leaves before anything is written, so a chart without panes to name does not replace the
    // layout that is stored.
    if (top.empty())
        return;
    // The top group has to go first: its flag starts the list of this kind, and the ratios and
    // groups that follow belong to it.
    write(top, true);
    for (const CTechKLineSplitter& splitter : m_splitters) {
        position->AddPaneRatio(kind, splitter.m_fRatio);
        const std::vector<CString> below = CollectNames(kind, splitter.m_below, false);
        // If only overlaid securities stand below a line, its ratio is stored without names, and
        // Load then passes over that ratio.
        if (!below.empty())
            write(below, false);
    }
    const PanePtr main = m_pSet->GetMain();
    // The counterpart of CreatePricePane: what is stored here is what the next price pane starts
    // with. The last value is the chart's own and not the pane's.
    if (kind == CHART_KLINE && main) {
        position->SetExchangeName(main->GetTradeFormula());
        position->SetMoreKLineName(main->GetColorFormula());
        position->SetKLineShape(CTechKLineImp::TypeCodeToText(main->GetChartStyle()));
        position->SetExrightType(m_pOwner->GetBarOption());
    }
}
