// Pointer over the bars of a price pane: what each of them says.
#include <cstdlib>

#include "charts/data/Texts.h"
#include "charts/panes/TechKLineImp.h"
#include "helpers/text/ValueFormat.h"

namespace {

CString Line(UINT id, const CString& value) {
    return ChartText(id) + ": " + value;
}

void Add(CDrawTipDataArray& lines, const CString& text) {
    CDrawTipData line;
    line.SetParam(0, text);
    lines.Add(line);
}

// A ratio in percent with its sign; nothing to say reads "--".
CString PercentText(double percent) {
    if (percent == 0)
        return "--";
    // The sign is taken from the rounded text, not from the number, so that 0.004 reads "0.00%"
    // without a plus. atof stops at the percent sign.
    const CString text = FixedText(percent, 2) + "%";
    return std::atof(text) > 0 ? "+" + text : text;
}

CString UnitText(double value, int divisor) {
    char text[64] = "";
    // The divisor is held at 1 or more, so a lot size of zero cannot reach the division.
    FormatUnitText(value, 0, max(divisor, 1), 2, text, VF_AUTO_UNIT | VF_ZERO_DASH);
    CString shown = text;
    shown.Trim();
    return value == 0 ? CString("--") : shown;
}

}  // namespace

// The half width is at least 1, so even the thinnest bar can be hit across three pixels. PtInRect
// leaves out the right and bottom edges; the added 1 brings them in and keeps a bar whose high
// equals its low one pixel tall.
CRect CTechKLineImp::GetBarRect(int position, const common::KlineBar& bar) const {
    const int half = max(static_cast<int>(m_fBodyWidth) / 2, 1), x = static_cast<int>(m_slots[position].x);
    return {x - half, m_scale.ValueToY(bar.high), x + half + 1, m_scale.ValueToY(bar.low) + 1};
}

// Returns the index in the bar data, not the position on screen, or -1. On a miss the rectangle
// may hold that of the last bar tried, so use it only after a hit.
int CTechKLineImp::FindBarAt(CPoint point, CRect* rect) {
    const CKLineData* data = m_pManager->GetBarData();
    const VisibleBars visible = GetVisibleBars(data->GetCount());
    // There can be fewer slots than visible bars, and GetBarRect indexes the slots unchecked.
    for (int i = 0; i < min<int>(visible.count, m_slots.size()); ++i) {
        const common::KlineBar* bar = data->GetBar(visible.first + i);
        *rect = GetBarRect(i, *bar);
        if (IsRealBar(*bar) && rect->PtInRect(point))
            return visible.first + i;
    }
    return -1;
}

// Selects the trading system when its title or one of its icons is clicked; a click elsewhere in
// the pane deselects it.
int CTechKLineImp::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    const bool before = m_bTradeSelected;
    m_bTradeSelected = m_rcTradeTitle.PtInRect(point);
    for (const SignalIcon& icon : m_signalIcons)
        m_bTradeSelected |= icon.rect.PtInRect(point) != 0;
    // The former state counts too, since losing the selection changes the picture as much as
    // gaining it.
    if (m_bTradeSelected || before)
        IDrawTipNotify_Invalidate({});
    return m_bTradeSelected;
}

int CTechKLineImp::MouseDBDown(UINT, CPoint point, qxRefMouseMsg*) {
    CRect rect;
    return FindBarAt(point, &rect) >= 0;
}

int CTechKLineImp::MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) {
    // The tip's area and text must fit the new point before the tip itself handles the move.
    SetTipAt(m_ptTip = point);
    return m_pTip->MouseMove(flags, point) != 0;
}

void CTechKLineImp::HideTip() {
    m_ptTip = {-1, -1};
    m_pTip->ModifyRect(0, {});
    m_pTip->Renew(m_ptTip);  // it may reach beyond the chart
}

// Empties the tip's area first, so that nothing stays behind when the point hits neither a bar nor
// an icon. A bar goes before an icon under the same point.
void CTechKLineImp::SetTipAt(CPoint point) {
    static constexpr const char* c_signalTexts[] = {"多头买入", "多头卖出", "空头卖出", "空头买入"};
    m_pTip->ModifyRect(0, {});
    CRect rect;
    const int bar = m_pManager->GetCodeProperty()->code.code.empty() ? -1 : FindBarAt(point, &rect);
    if (bar >= 0)
        ShowBarTip(bar, rect);
    for (const SignalIcon& icon : m_signalIcons) {
        if (bar >= 0 || !icon.rect.PtInRect(point))
            continue;
        CDrawTipDataArray lines;
        // Kinds count from 1 and the texts from 0: kind 3, sell short, takes the third text.
        Add(lines, c_signalTexts[icon.kind - 1]);
        m_pTip->ModifyRect(0, icon.rect);
        m_pTip->ModifyData(0, m_strTradeFormula, lines);
    }
}

void CTechKLineImp::ShowBarTip(int index, const CRect& rect) {
    const CKLineData* data = m_pManager->GetBarData();
    const common::KlineBar& bar = *data->GetBar(index);
    // The first bar has none before it; the null is checked below, and the change then reads "--".
    const common::KlineBar* before = data->GetBar(index - 1);
    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    // Prices are held as multiples of this unit: 12340 with a unit of 1000 is shown as 12.34. The
    // fallback of 1 avoids a division by zero.
    const double unit = code->priceUnit > 0 ? code->priceUnit : 1;
    CDrawTipDataArray lines;
    const struct {
        UINT id;
        double price;
    } prices[] = {
        {c_barOpenText, bar.open}, {c_barHighText, bar.high}, {c_barLowText, bar.low}, {c_barCloseText, bar.close}};
    for (const auto& [id, price] : prices)
        Add(lines, Line(id, CGraphics::FormatValue(price / unit, code->decimals)));
    Add(lines, Line(c_shortVolumeText, UnitText(static_cast<double>(bar.volume), code->lotSize)));
    Add(lines, Line(c_barAmountText, UnitText(bar.amount, 1)));
    // A close of 10250 after 10000 gives +2.50%. Zero stands for both no change and no earlier
    // close, and PercentText shows "--" for it.
    Add(lines,
        Line(c_barChangeText, PercentText(before && before->close > 0 ? (bar.close / before->close - 1) * 100 : 0)));
    Add(lines,
        Line(c_barTurnoverText, bar.turnover > 0 ? CGraphics::FormatValue(bar.turnover, 2) + "%" : CString("--")));
    const CTime time = m_pManager->GetTimeByIndex(index);
    CString title;
    title.Format("%04d/%02d/%02d", time.GetYear(), time.GetMonth(), time.GetDay());
    m_pTip->ModifyRect(0, rect);
    m_pTip->ModifyData(0, title, lines);
}
