/*
 * Runs the small bar chart: a price pane, an indicator pane laid over it and another one below. A
 * new period or zoom step ends in RequestData, while a new indicator or trade formula changes its
 * pane and hands a fresh wish to m_series.Show. The order of m_panes matters throughout: prices
 * first, the overlay at index 1, the lower indicator last.
 */
#include "charts/light/DrawTechKLine.h"

#include <algorithm>

#include "charts/panes/DrawTechLine.h"
#include "config/KLinePosition.h"

namespace {

constexpr int c_bars = 364;
constexpr DWORD c_mainChartFormula = 0x8;
constexpr const char* c_mainButton = "kline_main_index";
constexpr const char* c_subButton = "kline_sub_index";
constexpr const char* c_usualOverPrices = "MA";
constexpr const char* c_usualBelow = "成交量(VOL)";

// The pool never ends a thread, so the names come round again.
std::string NextThreadName() {
    constexpr unsigned c_threads = 32;
    static std::atomic<unsigned> made = 0;
    // The first chart gets SINGLEKLINE0, the 32nd SINGLEKLINE31, and the 33rd SINGLEKLINE0 again.
    // The counter is atomic, so charts made on different threads do not draw the same number at
    // once.
    return "SINGLEKLINE" + std::to_string(made++ % c_threads);
}

// "MA(5,10,20)" becomes "MA": the values behind it name their parameters again.
CString WithoutParameters(const CString& title) {
    const int open = title.ReverseFind('(');
    // Cuts only when everything from the last bracket on is digits, dots, commas and brackets.
    // "成交量(VOL)" therefore keeps its bracket, and a title that begins with the bracket is not cut
    // to nothing.
    const bool isList = open > 0 && title.Mid(open).SpanIncluding("(0123456789.,)") == title.Mid(open);
    return isList ? title.Left(open) : title;
}

}  // namespace

CDrawTechKLine::CDrawTechKLine(Mode mode, std::shared_ptr<IQuoteWrapper> quotes)
    : CLightChart(mode, std::move(quotes), NextThreadName()) {
    CreateFormulaCalc(this);
}

// Its menu may be open.
CDrawTechKLine::~CDrawTechKLine() {
    for (const auto& pane : m_panes) {
        // The panes are shared and can outlive the chart, so each button gets an empty list and a
        // null listener while this object is still whole. The cast passes over the price pane,
        // which is given no such button.
        if (auto* line = dynamic_cast<CDrawTechLine*>(pane.get()))
            line->CreateMoreButton({}, {}, nullptr);
    }
}

void CDrawTechKLine::CreatePanes(IDrawBaseParam* param) {
    ChartOptionFlags |= OPTION_VALUE_GRID;
    m_panes = {std::make_shared<CTechKLineImp>(this, m_pRegionNode, m_kline.GetBarWidth())};
    // The overlay must be added before the lower pane: SwitchIndicator finds them as m_panes[1]
    // and m_panes.back(), and Create turns the last pane into the bottom one.
    AddIndicatorPane(KnownIndicators(param->GetString("main_index", ""), c_usualOverPrices), c_mainButton, true);
    AddIndicatorPane(KnownIndicators(param->GetString("sub_index", ""), c_usualBelow), c_subButton, false);

    m_pBottom->SetPeriod(m_nPeriod);
    // Only a single chart reads display_period: 1 gives a label with a menu, 0 no label, and other
    // values, such as the default -1, a label without a menu. The other modes act as if it were 1.
    const int label = m_mode == single ? param->GetInt("display_period", -1) : 1;
    SetPeriodLabel(label == 1 ? CDrawBottom::withMenu : label == 0 ? CDrawBottom::noLabel : CDrawBottom::withoutMenu);
    if (label == 1)
        m_pBottom->TrimPeriodMenu();
}

std::vector<CString> CDrawTechKLine::KnownIndicators(const CString& list, const char* fallback) {
    std::vector<CString> names;
    ICalcoraMng* formulas = GetFormulaMng();
    // With "MA,KDJ" the first round takes characters 0 to 1 and moves start to 3; the second finds
    // no comma, takes the rest and sets start to 7, which ends the loop. Names the formula manager
    // does not know are dropped, and without a manager the loop does not run.
    for (int start = 0; formulas && start < list.GetLength();) {
        const int comma = list.Find(',', start), end = comma < 0 ? list.GetLength() : comma;
        const CString name = list.Mid(start, end - start);
        if (!formulas->GetIndexProperty(name, INDEX_TECHNICAL).name.IsEmpty())
            names.push_back(name);
        start = end + 1;
    }
    // The result is never empty, which AddIndicatorPane needs for names.front(). The fallback is
    // added without being looked up.
    if (names.empty())
        names.emplace_back(fallback);
    return names;
}

void CDrawTechKLine::AddIndicatorPane(const std::vector<CString>& names, const char* button, bool overlay) {
    const auto pane = std::make_shared<CDrawTechLine>(this, m_pRegionNode, m_kline.GetBarWidth());
    pane->SetOverlay(overlay);
    pane->SetCloseButtonVisible(FALSE);
    pane->SetIndicatorName(names.front());
    pane->SetIndexProperty(GetIndexInfo(names.front(), INDEX_TECHNICAL));
    pane->CreateMoreButton(names, button, this);
    m_panes.push_back(pane);
}

// Prices are adjusted as on the big chart.
void CDrawTechKLine::RequestData(bool again) {
    if (IQXKLinePosition* position = GetKLinePosition())
        SetBarOption(position->GetExrightType());
    CLightChart::RequestData(again);
}

// More than the usual number only for a chart that has room for them.
void CDrawTechKLine::CompleteWish(ChartWish& wish) {
    // A pane with room for 200 bars still asks for 364, one with room for 500 asks for 500.
    wish.data.bars = std::max(c_bars, GetPaneBarCapacity());
}

BOOL CDrawTechKLine::IsMinuteBased() {
    return IsMinutePeriod(m_nPeriod) || (m_nPeriod == PERIOD_CUSTOM && GetCustomPeriod().unit == CustomPeriod::minutes);
}

// Returns -1 if nothing changed, else 0. Force is for a custom period whose definition changed
// while its number stayed the same. It may run before Create: m_nPeriod is kept, and CreatePanes
// hands it to the bottom bar.
int CDrawTechKLine::ChangePeriod(short period, BOOL force) {
    if (!force && period == m_nPeriod)
        return -1;
    m_nPeriod = period;
    if (m_pBottom && period == PERIOD_CUSTOM)
        m_pBottom->ReloadCustomPeriod();
    if (m_pBottom)
        m_pBottom->SetPeriod(period);
    // The bars of the old period must go before new ones are asked for. A hidden chart does not
    // ask here; SetVisible does so later.
    ClearData();
    if (m_bVisible)
        RequestData(true);
    return 0;
}

void CDrawTechKLine::ReloadSettings() {
    for (const auto& pane : m_panes)
        pane->LoadSettings();
    CLightChart::ReloadSettings();
    // ReloadCustomPeriod stands before the comparison so that the bottom bar rereads the
    // definition even while another period is shown. ChangePeriod asks for data itself, hence the
    // else.
    if (m_pBottom && m_pBottom->ReloadCustomPeriod() && m_nPeriod == PERIOD_CUSTOM)
        ChangePeriod(PERIOD_CUSTOM, TRUE);
    else if (m_bVisible)
        RequestData(false);
}

void CDrawTechKLine::Zoom(bool in) {
    ResetCursor();
    const float width = m_kline.ZoomStep(in);
    // All panes take the same width, or their bars would no longer stand under each other. Fit
    // comes afterwards because the capacity depends on that width.
    for (const auto& pane : m_panes)
        pane->SetBarWidth(width);
    m_view.Fit(GetPaneBarCapacity());
    RequestData(false);
}

BOOL CDrawTechKLine::ScrollByPixels(int dx) {
    // The cast drops the fraction in both directions: at a bar width of 8, moving 20 pixels
    // scrolls 2 bars, and moving 7 gives 0 and returns FALSE.
    const int bars = m_panes.empty() ? 0 : static_cast<int>(dx / m_kline.GetBarWidth());
    if (bars == 0)
        return FALSE;
    // The cursor keeps its place on the screen, not its bar: its offset from the first visible bar
    // is taken before scrolling and applied to the new range.
    const int position = m_view.cursor - m_view.first;
    m_view.Scroll(-bars, GetPaneBarCapacity());
    if (m_ptCursor.x >= 0)
        PlaceCursor(position, m_ptCursor.y);
    InvalidateRect({});
    return TRUE;
}

void CDrawTechKLine::DrawAxesAndMarks(CDC* dc) {
    Main().DrawPriceMarks(dc);
    m_pBottom->Draw(dc);
}

void CDrawTechKLine::DrawTitle(CGraphics* graphics) {
    auto* owner = dynamic_cast<CTechKLineImp*>(graphics->GetOwner());
    if (!owner || !HasCode())
        return;
    const int bar = GetTitleBar();
    TitleItems items;
    owner->GetTitleItems(items, bar);
    CRect button = owner->GetMoreButtonRect();
    for (const auto& pane : m_panes) {
        // An overlay has no title line of its own, so its items follow those of the price pane,
        // and its button replaces the price pane's as the end of the title.
        if (owner != &Main() || !pane->IsOverlay())
            continue;
        pane->GetTitleItems(items, bar);
        button = pane->GetMoreButtonRect();
    }
    graphics->SetTitleEnd(button.IsRectEmpty() ? -1 : int(button.left));
    // Parameters are cut only when the full titles do not fit.
    if (!graphics->HasRoomFor(items)) {
        for (CToptextType& item : items)
            item.strText = WithoutParameters(item.strText);
    }
    graphics->DrawTitleItems(items);
}

int CDrawTechKLine::SwitchIndicator(const CString& name, int indexType) {
    if (!m_panes.empty() && indexType == INDEX_TRADING) {  // chosen again, it is switched off
        ShowTradeFormula(name.CompareNoCase(Main().GetTradeFormula()) == 0 ? CString() : name);
        return 1;
    }
    if (m_panes.empty() || indexType != INDEX_TECHNICAL)
        return 0;
    // The flag of the formula picks the pane: with it the overlay, without it the lower one.
    CTechKLineImp& pane = GetIndexInfo(name, indexType) & c_mainChartFormula ? *m_panes[1] : *m_panes.back();
    if (pane.GetIndicatorName() == name)
        return 0;
    ShowIndicator(pane, name);
    return 1;
}

void CDrawTechKLine::ShowIndicator(CTechKLineImp& pane, const CString& name) {
    pane.SetIndicatorName(name);
    pane.SetIndexProperty(GetIndexInfo(name, INDEX_TECHNICAL));
    m_series.Show(MakeWish());
    InvalidateRect({});
}

void CDrawTechKLine::ShowTradeFormula(const CString& name) {
    Main().SetTradeFormula(name);
    m_series.Show(MakeWish());
    InvalidateRect({});
}

void CDrawTechKLine::TakeIndicators(const CDrawTechKLine& from) {
    // Pane 0 has no indicator, so the copy starts at 1. The same index is used in the other chart,
    // which must therefore have its panes already.
    for (size_t i = 1; i < m_panes.size(); ++i)
        ShowIndicator(*m_panes[i], from.m_panes[i]->GetIndicatorName());
    ShowTradeFormula(from.Main().GetTradeFormula());
}

void CDrawTechKLine::OnButtonEvent(ButtonInfo* button, int index) {
    if (const CString name = button ? button->getParam(index) : CString(); !name.IsEmpty())
        SwitchIndicator(name, INDEX_TECHNICAL);
}

void CDrawTechKLine::OnIndexChanged(const CString& oldName, int indexType, const CString& newName,
                                    DWORD changeFlags) {
    const bool deleted = changeFlags & CHANGE_DELETED;
    if (indexType == INDEX_TRADING && !m_panes.empty() && Main().GetTradeFormula() == oldName) {
        m_series.Recalculate({indexType, oldName});
        ShowTradeFormula(deleted ? CString() : newName);
    }
    for (const auto& pane : m_panes) {
        // The search goes on after a match, since both indicator panes can show the same formula.
        // A deleted one gives way to the usual indicator of its pane, whereas a deleted trade
        // formula above leaves none.
        if (indexType != INDEX_TECHNICAL || !pane->IsIndicatorPane() || pane->GetIndicatorName() != oldName)
            continue;
        m_series.Recalculate({indexType, oldName});
        const char* usual = pane->IsOverlay() ? c_usualOverPrices : c_usualBelow;
        ShowIndicator(*pane, deleted ? CString(usual) : newName);
    }
}
