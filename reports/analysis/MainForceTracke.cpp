/*
 * Asks the service for the money that the main force moved over 3, 5 and 10 days and paints one of
 * these spans as a panel. The function from MakeLoad requests and parses without touching the
 * diagram; the one that it returns stores the periods in m_periods and redraws. Draw picks a
 * period by m_selected, which a click on a tab changes without a new request, since one reply
 * holds all the spans. Until a load succeeds, the same layout shows dashes.
 */
#include "reports/analysis/MainForceTracke.h"

#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Format.h"
#include "reports/analysis/PanelPainter.h"
#include "reports/analysis/ServiceReplies.h"

// The order binds tab i, c_days[i] and element i of Periods together. TabRect divides the width by
// 3, so another span needs changes there and in Periods too.
constexpr int c_days[] = {3, 5, 10};
constexpr int c_rowStep = 25, c_rowHeight = 22;

// The dashes tell an unknown amount from a real zero, which shows as "0". Other amounts keep two
// decimals: 12345 yuan are 1.2345 and show as "1.23".
std::string CMainForceTracke::InTenThousands(double yuan) const {
    return m_periods ? FixedText(yuan / 10000, yuan == 0 ? 0 : 2).Str() : "--";
}

CMainForceTracke::CMainForceTracke() : CSecurityPage(5000) {
    MakeLabelFont(m_labelFont);
}

std::optional<CMainForceTracke::Periods> CMainForceTracke::parseMainForceTracke(const CString& reply) {
    g_logger.Info("收到 主力跟踪 的应答");
    const Json::Value data = DataOfReply(reply, "CMainForceTracke::parseMainForceTracke");
    if (!data.isObject())
        return {};
    Periods periods;
    for (size_t i = 0; i < periods.size(); ++i) {
        const auto figure = [&](const std::string& name) {
            return NumberMember(data, (name + std::to_string(c_days[i])).c_str());
        };
        Period& period = periods[i];
        period.inflow = figure("capital_inflow_");
        period.outflow = figure("capital_outflow_");
        period.net = figure("capital_net_inflow_");
        size_t size = 0;
        // The index moves on in the second assignment, so that both sides of a size share a slot:
        // "big_sell_amt_5" lands in periods[1].sell[1]. DrawSizes names its rows in this same
        // order.
        for (const std::string name : {"large", "big", "middle", "small"}) {
            period.buy[size] = figure(name + "_buy_amt_");
            period.sell[size++] = figure(name + "_sell_amt_");
        }
    }
    return periods;
}

CRefresher::Load CMainForceTracke::MakeLoad() {
    // Put together before the load starts, because Code() reads the diagram and the load must not.
    const std::string address = ServiceBase(&IQxQuoteSys::GetSjzDataUrl) +
                                "/getMainInformation?code=" + CUrlOperator::encode(Code().toString());
    return [this, address]() -> CRefresher::Show {
        CString reply;
        if (!HttpHelper::getInstance()->get(address, reply))
            return {};
        const std::optional<Periods> periods = parseMainForceTracke(reply);
        if (!periods)
            return {};
        // A failed request or reply has returned an empty function before this, so the periods
        // already held stay.
        return [this, periods] {
            m_periods = periods;
            Redraw();
        };
    };
}

CRect CMainForceTracke::TabRect(size_t tab) const {
    // The division drops a remainder: a width of 200 gives tabs of 66, and the last two pixels
    // belong to no tab.
    const int width = m_rect.Width() / 3, left = static_cast<int>(tab) * width;
    return CRect(left, 0, left + width, 25);
}

int CMainForceTracke::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    for (size_t tab = 0; tab < std::size(c_days); ++tab) {
        // The point counts from where m_rect does, the tabs from the panel's own corner.
        if (TabRect(tab).PtInRect(CPoint(point.x - m_rect.left, point.y - m_rect.top))) {
            m_selected = tab;
            Redraw();
            return 1;
        }
    }
    return 0;
}

int CMainForceTracke::Draw(CDC* dc) {
    if (!dc)
        return 0;
    CPanelPainter painter(*dc, m_rect);
    for (size_t tab = 0; tab < std::size(c_days); ++tab) {
        const COLORREF color = tab == m_selected ? RGB(255, 95, 95) : RGB(153, 153, 153);
        painter.Text(std::to_string(c_days[tab]) + "日", TabRect(tab), DT_CENTER, color, painter.figures);
    }
    const Period period = m_periods ? (*m_periods)[m_selected] : Period();
    DrawTotals(painter, period);
    painter.Separator(107);
    DrawSizes(painter, period);
    painter.Footnote(AsOf());
    return 1;
}

void CMainForceTracke::DrawTotals(CPanelPainter& painter, const Period& period) {
    const PanelColors& colors = painter.colors;
    const int middle = (m_rect.Width() - 12) / 2;
    int top = 35;
    // Each call moves top on by 25, so the rows begin at 35, 60 and 85. The last ends at 107,
    // where Draw puts the separator.
    const auto row = [&](const char* label, double amount, COLORREF color) {
        painter.Text(label, CRect(8, top, middle, top + c_rowHeight), DT_LEFT, colors.text, &m_labelFont);
        painter.Text(InTenThousands(amount) + (m_periods ? "万元" : ""),
                     CRect(middle + 5, top, m_rect.Width() - 20, top + c_rowHeight), DT_RIGHT, color, painter.figures);
        top += c_rowStep;
    };
    row("主力流入", period.inflow, colors.inflow);
    row("主力流出", period.outflow, colors.outflow);
    row("主力净流向", period.net, colors.OfNet(period.net));
}

void CMainForceTracke::DrawSizes(CPanelPainter& painter, const Period& period) {
    constexpr const char* names[] = {"超大", "大单", "中单", "小单"};
    const PanelColors& colors = painter.colors;
    // With a width of 208 a third is 60: the labels take 8 to 48, the inflows 53 to 103, the
    // outflows 108 to 188.
    const int third = (m_rect.Width() - 28) / 3;
    CRect label(8, 117, third - 12, 139), in(third - 7, 117, 2 * third - 17, 139),
        out(2 * third - 12, 117, m_rect.Width() - 20, 139);
    painter.Text("(万元)", label, DT_LEFT, colors.text, &m_labelFont);
    painter.Text("流入", in, DT_RIGHT, colors.text, &m_labelFont);
    painter.Text("流出", out, DT_RIGHT, colors.text, &m_labelFont);
    for (size_t size = 0; size < std::size(names); ++size) {
        for (CRect* place : {&label, &in, &out})
            place->OffsetRect(0, c_rowStep);
        painter.Text(names[size], label, DT_LEFT, colors.text, &m_labelFont);
        painter.Text(InTenThousands(period.buy[size]), in, DT_RIGHT, colors.inflow, painter.figures);
        painter.Text(InTenThousands(period.sell[size]), out, DT_RIGHT, colors.outflow, painter.figures);
    }
}
