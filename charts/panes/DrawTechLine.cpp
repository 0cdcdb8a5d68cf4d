/*
 * Draws a technical indicator, either in a pane of its own or over the prices, from lines that the
 * host has computed. SetIndicatorName registers the name with the host, AddToWish asks for its
 * formula, and GetLines hands the result to drawing and range. CheckApplicable stands before all
 * of them: an indicator that does not suit the security or period has no lines, and its title
 * gives the reason. Draw first fixes the scale in SetScaleValues, then paints grid, lines and
 * title, and last the drop-down button. SetRect and SetOverlay both place the buttons anew.
 */
#include "charts/panes/DrawTechLine.h"

#include <algorithm>
#include <cmath>

#include "charts/data/SpecialIndicators.h"
#include "charts/data/Texts.h"
#include "charts/drawing/MarkColor.h"
#include "charts/drawing/Marks.h"
#include "diagram/foundation/ButtonInfo.h"
#include "formula/Calcora.h"
#include "helpers/text/WithoutNoise.h"
#include "platform/mfc/Wnd.h"

namespace {

// Lines without TECHLINE_ITEMS count at every bar. The others need an item there, and a segment
// also needs a valid value at its far end.
bool IsDrawn(const CTechLineData& line, const QXDrawData& data) {
    if (!(line.flags & TECHLINE_ITEMS))
        return true;
    return data.item && (data.item->kind != ITEM_SEGMENT || data.item->value != INVALID_VALUE);
}

}  // namespace

CDrawTechLine::CDrawTechLine(CManagerBase* host, IRegionNode* region, float barWidth, int fixedBars)
    : CTechKLineImp(host, region, barWidth), m_nFixedBars(fixedBars) {
    ModifyStyle(GS_TITLE, 0);
    // The fixed number becomes the capacity, and SetRect then uses LayoutPoints instead of the
    // layout for bars.
    if (fixedBars > 0)
        m_nBarCapacity = fixedBars;
}

CDrawTechLine::~CDrawTechLine() {
    // Gives back the reference that SetIndicatorName took, so the host has to outlive the pane.
    if (!m_strName.IsEmpty())
        m_pManager->RefIndicator(m_strName, false);
}

BOOL CDrawTechLine::IsDDIndicator() {
    return m_strName == "DDX" || m_strName == "DDY" || m_strName == "DDZ";
}

void CDrawTechLine::SetIndicatorName(const CString& name) {
    const CString before = m_strName;
    // The new name is taken before the old one is given back. Setting the same name again thus
    // does not drop its last reference in between.
    if (!name.IsEmpty())
        m_pManager->RefIndicator(name, true);
    SetName(name);
    if (!before.IsEmpty())
        m_pManager->RefIndicator(before, false);
}

void CDrawTechLine::SetOverlay(int overlay) {
    CTechKLineImp::SetOverlay(overlay);
    m_bShowClose = overlay != 1;
    PlaceButtons();
}

void CDrawTechLine::AddToWish(ChartWish& wish) {
    if (!m_strName.IsEmpty())
        wish.formulas.push_back({INDEX_TECHNICAL, m_strName});
}

// The servers send also what does not suit this security or period.
const TechLines& CDrawTechLine::GetLines() const {
    static const TechLines none;
    // Returning an empty list here keeps unsuitable values out of the drawing and the range alike.
    if (!CheckApplicable().IsEmpty())
        return none;
    return *m_pManager->GetFormulaLines({INDEX_TECHNICAL, m_strName}).lines;
}

BOOL CDrawTechLine::SetRect(CRect rect) {
    BOOL done = TRUE;
    if (m_nFixedBars > 0) {
        done = LayoutPoints(rect);
    } else {
        done = CTechKLineImp::SetRect(rect);
    }
    m_scale.SetSections(min(max(rect.Height() / 30, 2), 14));
    PlaceButtons();
    return done;
}

void CDrawTechLine::PlaceButtons() {
    constexpr int c_size = 12;
    const CRect margins = GetDrawRect();
    // The button is centred in the top margin: with a margin of 20 it starts (20 - 12) / 2 = 4
    // pixels down.
    const int right = m_rect.right - margins.right - 2, top = m_rect.top + (margins.top - c_size) / 2;
    m_rcClose = {right - c_size, top, right, top + c_size};
    // An empty rectangle stands for no button. It is used when the button is switched off or a
    // corner lies outside the pane, and Draw then passes -1 as the end of the title.
    if (!m_bShowClose || !m_rect.PtInRect(m_rcClose.TopLeft()) || !m_rect.PtInRect(m_rcClose.BottomRight()))
        m_rcClose = {};
    if (!m_pMoreButton)
        return;
    constexpr int c_usualWidth = 150;  // without a picture
    const int picture = static_cast<int>(m_pMoreButton->getDropDownImageWidth());
    // The button takes half the picture's width, 75 pixels without a picture, and ends at the
    // right margin.
    const int width = (picture > 0 ? picture : c_usualWidth) / 2;
    const CRect button(right + 2 - width, m_rect.top, right + 2, m_rect.top + margins.top);
    m_pMoreButton->getRectInfo()->SetBtnRect(button);
    m_pMoreButton->getRectInfo()->SetDropDownRect(button);
    m_pMoreButton->getRectInfo()->SetCaptionRect({button.left, button.top, button.right - 5, button.bottom});
}

// Values of the lines in currency; the range is in the bars' unit, to be compared with that of the prices. Only what is
// drawn counts.
void CDrawTechLine::GetValueRange(double* max, double* min, double* base) {
    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    const double unit = code->code.code.empty() ? 1000 : code->priceUnit;
    bool any = false;
    double high = 0, low = 0;
    // The first valid value replaces both zeros. Without any, values from 50 to 60 would give a
    // range from 0 to 60.
    const auto take = [&](double value) {
        if (value == INVALID_VALUE)
            return;
        high = any ? std::max(high, value) : value;
        low = any ? std::min(low, value) : value;
        any = true;
    };
    *base = 0;
    for (const auto& line : GetLines()) {
        if (!(line->flags & TECHLINE_OUTPUT) || line->flags & TECHLINE_HIDDEN)
            continue;
        const VisibleBars visible = GetVisibleBars(static_cast<int>(line->values.size()));
        const int end = visible.first + visible.count;
        // Sticks stand on zero. Over prices they come up from the lower edge, or they would press the bars flat.
        const bool overPrices = m_bOverlay && GetStyleFlag();
        if (line->flags & (overPrices ? DWORD(TECHLINE_VOL_STICK) : c_sticks) && visible.count > 0)
            take(0);
        for (int i = visible.first; i < end; ++i) {
            const QXDrawData& data = line->values[i];
            if (!IsDrawn(*line, data))
                continue;
            take(data.value);
            // The base is the first drawn value that is not 0, in currency and not multiplied by
            // the unit.
            if (*base == 0 && data.value != INVALID_VALUE)
                *base = data.value;
            if (!data.item || data.item->kind == ITEM_BACKGROUND)
                continue;
            // The far end of a segment counts only if it is on the screen. With end at 100, a
            // segment from bar 95 counts at distance 4 but not at 5.
            if (data.item->kind != ITEM_SEGMENT || i + data.item->Distance() < end)
                take(data.item->value);
            take(data.item->low);
            take(data.item->close);
        }
    }
    // An overlay without values leaves max and min as the caller set them; a pane of its own gets
    // 0 for both.
    if (any || !m_bOverlay) {
        *max = high * unit;
        *min = low * unit;
    }
    double shift = 0;
    // Both ends move by the same amount, so the range keeps its height.
    if (IsShift() && CalcShiftValue(*max, *min, m_rcPane, &shift)) {
        *max += shift;
        *min += shift;
    }
}

// An indicator over the prices shares their scale when its values are prices; else it has one of its own.
void CDrawTechLine::SetScaleValues() {
    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    // Ranges come in the bars' unit and are divided by it for the scale: 12500 with a unit of 1000
    // becomes 12.5. A unit of at least 1 rules out a division by zero.
    const double unit = code->code.code.empty() ? 1000 : max(code->priceUnit, 1.0);
    double highest = 0, lowest = 0, base = 0;
    int mode = SCALE_PLAIN;
    if (m_bOverlay && GetStyleFlag()) {
        // The host's range and mode replace the indicator's own here, so its values are placed
        // among the prices.
        m_pManager->GetValueRange(&highest, &lowest, &base);
        if (m_pManager->GetChartType() == CHART_KLINE)
            CalcAxisScale(m_rcPane.Height(), highest, lowest);
        mode = m_pManager->GetScaleMode();
    } else {
        GetValueRange(&highest, &lowest, &base);
        // A line that is 5 throughout gives 5000 at a unit of 1000, and the scale then runs from 4
        // to 6. A line of zeros keeps its empty range.
        if (highest == lowest && highest != 0) {  // a flat line runs through the middle
            highest += unit;
            lowest -= unit;
        }
    }
    m_scale.SetValueRange({lowest / unit, highest / unit, base, 1, IsDDIndicator() ? 4 : 2}, mode);
}

bool CDrawTechLine::HasRoom() const {
    // The bottom pane of an intraday chart is drawn at any height above zero. Others need more
    // than one and a half top margins, so over 30 pixels for a margin of 20.
    const bool lowest = m_bTimeShare && m_bBottomPane;
    return !m_rcPane.IsRectEmpty() && (lowest || m_rcPane.Height() > GetMargins().top * 3 / 2);
}

int CDrawTechLine::Draw(CDC* dc) {
    if (!dc || m_slots.empty())
        return -1;
    if (!HasRoom()) {
        DrawEmpty(dc);
        return 0;
    }
    // A day band painted by an overlay would lie over the prices that are already there.
    if (m_bOverlay)
        ModifyStyle(0, GS_DAY_BAND);
    SetScaleValues();
    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    // Grid and axes come before the lines so that they lie beneath them. An overlay leaves both
    // out, and the close button and title as well.
    if (!m_bOverlay) {
        m_scale.DrawGrid(m_bTimeShare);
        m_scale.DrawAxes();
        DrawCloseButton(&paper);
    }
    DrawLines();
    if (!m_bOverlay) {
        m_scale.SetTitleEnd(m_rcClose.IsRectEmpty() ? -1 : int(m_rcClose.left));
        m_pManager->DrawTitle(&m_scale);
    }
    m_scale.EndDraw();
    // The button is painted straight on dc, after the scale has ended its drawing.
    if (m_pMoreButton) {
        m_pMoreButton->setCaptionColor(AreChartsLight() ? std::optional(RGB(0, 0, 0)) : std::nullopt);
        m_pMoreButton->draw(dc);
    }
    return 0;
}

void CDrawTechLine::DrawLines() {
    // The index also counts the lines that are skipped, because m_nSelectedLine refers to places
    // in the full list.
    for (size_t i = 0; i < GetLines().size(); ++i) {
        const CTechLineData& line = *GetLines()[i];
        if (!(line.flags & TECHLINE_OUTPUT))
            continue;
        const VisibleBars visible = GetVisibleBars(static_cast<int>(line.values.size()));
        if (line.flags & TECHLINE_BAND)
            m_scale.DrawBackgroundBands(visible, line);
        else
            m_scale.DrawIndicatorLine(visible, line, m_scale.m_nSelectedLine == static_cast<int>(i));
    }
}

void CDrawTechLine::DrawEmpty(CDC* dc) {
    if (!m_bOverlay)
        DrawCloseButton(dc);
    CTechKLineImp::DrawEmpty(dc);
}

CString CDrawTechLine::CheckApplicable() const {
    // Ordinary indicators suit everything. For the special ones the first rule that fails gives
    // the text, so the order of the checks decides which reason is shown.
    if (!SpecialIndicatorId(m_strName))
        return {};
    const int traits = SpecialTraits(m_strName);
    const common::CodeID& code = m_pManager->GetCodeProperty()->code;
    if (code.market == common::MARKET_EX)  // it has no such servers
        return "该指标不支持当前品种";
    const int type = code.type;
    const bool block = type == common::TYPE_BLOCK, stock = type == common::TYPE_STOCK;
    // Intraday charts are settled in this branch; the rules for types and periods below hold for
    // the other charts only.
    if (m_pManager->GetChartType() == CHART_FENSHI) {
        if (!(traits & SPECIAL_INTRADAY))
            return "该指标仅适用K线图表";
        return block ? "该指标只在非板块中显示" : "";
    }
    if (block && traits & SPECIAL_NOT_FOR_BLOCKS)
        return "该指标只在非板块中显示";
    // An index, for example, is neither stock nor block and is refused here if the trait is set.
    if (!stock && !block && traits & SPECIAL_STOCK_OR_BLOCK)
        return "该指标只在个股或板块中显示";
    if (!stock && traits & SPECIAL_STOCKS_ONLY)
        return "该指标只在个股显示";
    const short period = m_pManager->GetPeriodType();
    if (stock && traits & SPECIAL_DAYS_ONLY && period != PERIOD_DAY)
        return "该指标只在个股日线级别显示";
    // Bars that are made here, of trades or of other bars, come without the servers' indicators.
    return period == PERIOD_CUSTOM || period == PERIOD_TICK ? "该指标不支持当前周期" : "";
}

CString CDrawTechLine::ValueText(const CTechLineData& line, int bar) const {
    const int count = static_cast<int>(line.values.size());
    // A bar past the end shows the last value. With no values at all, or a negative bar, the index
    // is below 0 and the text is a dash.
    const int at = min(bar, count - 1);
    if (at < 0 || line.values[at].value == INVALID_VALUE)
        return " - ";
    const double value = WithoutNoise(line.values[at].value);
    CString text = CGraphics::FormatValue(value, const_cast<CDrawTechLine*>(this)->IsDDIndicator() ? 4 : 3);
    if (line.name == "短" || line.name == "长") {
        const double before = at > 0 && line.values[at - 1].value != INVALID_VALUE ? line.values[at - 1].value : 0;
        // The comparison is made at three decimals, and equality counts as up: 1.2349 followed by
        // 1.2344 gives 1234 twice and an upward arrow. A missing value before counts as 0.
        text += std::trunc(value * 1000) < std::trunc(before * 1000) ? " ↓" : " ↑";
    }
    return text;
}

int CDrawTechLine::GetTitleItems(TitleItems& items, int cursor) {
    if (IsHiddenByMenu() || m_strName.IsEmpty())
        return 0;
    const CString refusal = CheckApplicable();
    CString title = m_pManager->GetFormulaLines({INDEX_TECHNICAL, m_strName}).title;
    if (title.IsEmpty())
        title = m_strName;
    if (GetOverlayOrder())
        title = "<" + ChartText(c_overlaidText) + " " + title + ">";
    items.push_back(MakeTitleTextItem(title, ChartColor(CHART_HEAD_NAME).color, this));
    // The refusal takes the place of the values, so the title still names the indicator and says
    // why it is empty.
    if (!refusal.IsEmpty()) {
        items.push_back(MakeTitleTextItem(refusal, RGB(255, 0, 0), this));
        return static_cast<int>(items.size());
    }
    for (const auto& line : GetLines()) {
        if (!(line->flags & TECHLINE_OUTPUT) || line->flags & TECHLINE_NO_TEXT || line->name.IsEmpty())
            continue;
        // A cursor on a call auction point has no bar of the indicator under it, so each value is
        // shown as a dash.
        const CString value = m_pManager->GetCursorIndex() >= 0 ? CString(" - ") : ValueText(*line, cursor);
        items.push_back(MakeTitleTextItem(line->name + ":" + value, line->pen.color, this));
    }
    return static_cast<int>(items.size());
}
