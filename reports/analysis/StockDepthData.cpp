/*
 * Reads the finance figures of the current stock and paints them in two columns of eight rows. The
 * table c_figures ties each label to a member of the depth data and to a kind, and its order is
 * the layout. Draw walks through it and lets FormatDepthValue turn each number into text. A load
 * works on its own copy of the code and replaces m_depth as a whole once it has succeeded.
 */
#include "reports/analysis/StockDepthData.h"

#include <cmath>

#include "helpers/text/ValueFormat.h"
#include "marketdata/ICodePropertyMng.h"
#include "platform/text/Format.h"
#include "reports/analysis/PanelPainter.h"

namespace {

using Depth = common::DepthData;

// Left and right in turn. The first label names the report.
constexpr struct {
    const char* label;
    double Depth::*value;
    int kind;
} c_figures[] = {{"", &Depth::f001n, DEPTH_PLAIN},
                 {"PE(动)", &Depth::pe, DEPTH_PLAIN},
                 {"净资产", &Depth::np_per_share, DEPTH_PLAIN},
                 {"市净率", &Depth::pb, DEPTH_PLAIN},
                 {"总收入", &Depth::total_revenue, DEPTH_AMOUNT},
                 {"同比", &Depth::operating_income_yoy, DEPTH_RATIO},
                 {"净利润", &Depth::net_profit, DEPTH_AMOUNT},
                 {"同比", &Depth::np_growth, DEPTH_RATIO},
                 {"毛利率", &Depth::gross_selling_rate, DEPTH_RATIO},
                 {"净利率", &Depth::net_selling_rate, DEPTH_RATIO},
                 {"ROE", &Depth::roe, DEPTH_RATIO},
                 {"负债率", &Depth::asset_liab_ratio, DEPTH_RATIO},
                 {"总股本", &Depth::total_shares, DEPTH_AMOUNT},
                 {"总值", &Depth::total_shares_z, DEPTH_AMOUNT},
                 {"流通股", &Depth::float_shares, DEPTH_AMOUNT},
                 {"流值", &Depth::float_shares_z, DEPTH_AMOUNT}};

// The unit follows the size without its sign, so -250000000 shows as "-2.50亿". Below that unit the
// decimals go: 12345 shows as "1万" and 9999 as it is.
std::string AmountText(double value) {
    const double size = std::abs(value);
    if (ReachesUnit(size, 1e12, 1e8, 2))
        return text::FormatText("%0.2f%s", {value / 1e12, "万亿"});
    if (ReachesUnit(size, 1e8, 1e4, 0))
        return text::FormatText("%0.2f%s", {value / 1e8, "亿"});
    return size >= 1e4 ? text::FormatText("%0.0f%s", {value / 1e4, "万"}) : text::FormatText("%0.0f", {value});
}

}  // namespace

std::string FormatDepthValue(int kind, double value) {
    // Zero counts as no figure, whatever the kind, so a true zero looks the same.
    if (value == 0)
        return "- -";
    if (kind == DEPTH_PLAIN)
        return FixedText(value, 2).Str();
    // Ratios come as fractions: 0.1234 shows as "12.34%".
    if (kind == DEPTH_RATIO)
        return (FixedText(value * 100, 2) + "%").Str();
    return kind == DEPTH_AMOUNT ? AmountText(value) : "";
}

CStockDepthData::CStockDepthData() : CSecurityPage(20000) {
    MakeLabelFont(m_labelFont);
}

CRefresher::Load CStockDepthData::MakeLoad() {
    return [this, code = Code()]() -> CRefresher::Show {
        Depth depth;
        if (!ICodePropertyMng::instance()->getDepthData(code, depth).ok)
            return {};
        return [this, depth] {
            m_depth = depth;
            Redraw();
        };
    };
}

int CStockDepthData::Draw(CDC* dc) {
    if (!dc || m_rect.Width() < 100)
        return 0;
    CPanelPainter painter(*dc, m_rect);
    int index = 0;
    for (const auto& figure : c_figures) {
        const int row = index / 2, left = index % 2 ? 145 : 8;
        // Row 0 spans 5 to 27, row 1 spans 32 to 57, and each further row lies 30 lower.
        const int top = row == 0 ? 5 : 2 + 30 * row, bottom = top + (row == 0 ? 22 : 25);
        // The index moves on here, after row and left have used it.
        const std::string label = index++ == 0 ? "收益(" + m_depth.report_num + ")" : figure.label;
        // Comparing the member pointer finds the PE entry wherever it stands in the table.
        const bool isLoss = figure.value == &Depth::pe && m_depth.pe < 0;
        painter.Text(label, CRect(left, top, left + 53, bottom), DT_LEFT, painter.colors.text, &m_labelFont);
        painter.Text(isLoss ? "亏损" : FormatDepthValue(figure.kind, m_depth.*figure.value),
                     CRect(left + 55, top, left + 125, bottom), DT_RIGHT, painter.colors.text,
                     isLoss ? &m_labelFont : painter.figures);
    }
    painter.Footnote(AsOf());
    return 1;
}
