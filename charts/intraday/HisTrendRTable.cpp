/*
 * Turns one day's bar into twelve rows of label and value and paints them as a two-column table.
 * SetDayData formats the texts once and Draw only lays them out, so a change of day needs a new
 * SetDayData before the next Draw.
 */
#include "charts/intraday/HisTrendRTable.h"

#include <algorithm>

#include "charts/data/Texts.h"
#include "charts/drawing/BaseDC.h"
#include "charts/drawing/ChartColors.h"
#include "charts/kline/KindValues.h"
#include "diagram/foundation/DrawTool.h"
#include "helpers/text/Dates.h"
#include "helpers/text/ValueFormat.h"

namespace {

CString Figure(double value, int64_t divisor, int decimals, unsigned flags) {
    char text[128] = "";
    CValueFormatter formatter{.value = value, .divisor = divisor, .decimals = decimals, .flags = flags, .out = text};
    formatter.Format();
    return text;
}

}  // namespace

void CDrawHisTrendRTable::SetDayData(const common::CodeProperty& code, const common::KlineBar* bar, double preClose,
                                     int date) {
    const common::KlineBar day = bar ? *bar : common::KlineBar();
    const int64_t unit = std::max<int64_t>(static_cast<int64_t>(code.priceUnit), 1);
    // The percent is a factor, not a result: a previous close of 2000 gives 0.05, so a rise of 50
    // becomes 2.5%. It stays 0 without a previous close or a close, which also zeroes the change
    // rate and the amplitude.
    const double volume = static_cast<double>(day.volume), percent = preClose > 0 && day.close > 0 ? 100 / preClose : 0;
    CString dateText;
    // The remainder drops the century, and the padding keeps six digits: 20090105 becomes 090105.
    dateText.Format(" %06d/%s", date % 1000000, GetWeekdayText(date));
    m_rows = {{ChartText(c_dateText), dateText}};
    const auto add = [&](const CString& label, double value, int64_t divisor, unsigned flags) {
        m_rows.push_back({label, bar ? Figure(value, divisor, code.decimals, flags) : CString()});
    };
    add(ChartText(c_openPriceText), day.open, unit, VF_ZERO_DASH);
    add(ChartText(c_highPriceText), day.high, unit, VF_ZERO_DASH);
    add(ChartText(c_closePriceText), day.close, unit, VF_ZERO_DASH);
    add(ChartText(c_lowPriceText), day.low, unit, VF_ZERO_DASH);
    add(ChartText(c_volumeText), volume, std::max<int>(code.lotSize, 1), VF_ZERO_BLANK | VF_AUTO_UNIT);
    add(ChartText(c_amountText), day.amount, 1, VF_ZERO_DASH | VF_AUTO_UNIT);
    // Amount by volume is already a price in currency, hence the divisor 1 where the other prices
    // take the unit.
    add(ChartText(c_averagePriceText), volume > 0 && !kind::HasPoints(code.code) ? day.amount / volume : 0, 1,
        VF_ZERO_DASH);
    // Zero has two meanings here, an unchanged price or an unknown previous close, and the two
    // flags keep them apart.
    add(ChartText(c_priceMoveText) + ChartText(c_valueText), percent > 0 ? day.close - preClose : 0, unit,
        percent > 0 ? VF_ZERO_BLANK : VF_ZERO_DASH);
    add(ChartText(c_changeRateText), (day.close - preClose) * percent, 1, VF_ZERO_DASH | VF_PERCENT);
    add(ChartText(c_amplitudeText), (day.high - day.low) * percent, 1, VF_ZERO_DASH | VF_PERCENT);
    add(ChartText(c_turnoverText), day.turnover, 1, VF_ZERO_DASH | VF_PERCENT);
}

void CDrawHisTrendRTable::Draw(CDC* dc, const CRect& rect) const {
    constexpr int c_rowHeight = 18, c_margin = 4;
    constexpr UINT c_line = DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
    const CFontScope font(dc, ChartFont(FONT_TITLE));
    CRect row(rect.left + c_margin, rect.top, rect.right - c_margin, rect.top + c_rowHeight);
    for (size_t i = 0; i < m_rows.size(); ++i, row.OffsetRect(0, c_rowHeight)) {
        dc->SetTextColor(DrawTool::GetColor(2));
        dc->DrawText(m_rows[i].label, &row, DT_LEFT | c_line);
        dc->SetTextColor(DrawTool::GetColor(6));
        dc->DrawText(m_rows[i].value, &row, DT_RIGHT | c_line);
        // The numbers are positions in the order that SetDayData fills: 8 is the price move and 11
        // the turnover, the last row. A row added before them shifts both rules.
        if (i == 8 || i == 11)
            dc->FillSolidRect(rect.left, row.bottom - 1, rect.Width(), 1, ChartColor(CHART_AXIS).color);
    }
}
