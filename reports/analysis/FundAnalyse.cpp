/*
 * Draws a panel with the fund flows of one security and fetches its figures from a web service.
 * MakeLoad prepares a request as a function; that one posts, parses the reply into figures of its
 * own, and answers a second function, which stores them in the members and redraws. Draw works
 * from the stored figures alone and never waits for the service. It first divides the height, then
 * lets the helpers paint the circle, the main amounts, the four sizes and their nets from top to
 * bottom.
 */
#include "reports/analysis/FundAnalyse.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Format.h"
#include "reports/analysis/PanelPainter.h"
#include "reports/analysis/ServiceReplies.h"

namespace {

// The order matters: the first four colour the inflows of the four sizes and the last four, at
// size + 4, the outflows. The circle takes them in the order of the shares.
constexpr COLORREF c_sizeColors[] = {RGB(117, 41, 30), RGB(149, 1, 0),  RGB(255, 13, 16), RGB(255, 95, 95),
                                     RGB(0, 93, 56),   RGB(0, 134, 81), RGB(0, 178, 89),  RGB(0, 230, 49)};
constexpr const char* c_sizeNames[] = {"特大", "大单", "中单", "小单"};
constexpr int c_labelFont = 2002, c_titleFont = 2036;
constexpr int c_titleHeight = 22, c_rowStep = 20, c_barHeight = 15, c_axis = 162;
// A block is a margin of 10, four rows of c_rowStep and another 10: 10 + 4 * 20 + 10 = 100.
constexpr int c_blockHeight = 100;                         // of the sizes, and of their net amounts
constexpr int c_leastUpper = 60, c_leastWithCircle = 120;  // what stands above them: three lines, or six and the circle

// Screen coordinates grow downwards, so the sine is subtracted and angles run counterclockwise, as
// Pie draws: 90 degrees at radius 70 lies 70 above the centre.
CPoint OnCircle(CPoint center, double degrees, int radius) {
    const double angle = degrees * std::numbers::pi / 180;
    return {center.x + static_cast<int>(std::cos(angle) * radius),
            center.y - static_cast<int>(std::sin(angle) * radius)};
}

void DrawSlice(CDC& dc, CPoint center, int radius, double from, double to, COLORREF color) {
    const CPoint begin = OnCircle(center, from, radius), end = OnCircle(center, to, radius);
    // Whole pixels can make both ends of a thin slice coincide, and Pie then fills everything. A
    // single share of 100% also has equal ends, but spans 360 degrees and is rightly drawn whole.
    if (begin == end && to - from < 180)
        return;  // it would come out as the whole circle
    CBrush brush(color);
    CBrush* before = dc.SelectObject(&brush);
    dc.Pie(center.x - radius, center.y - radius, center.x + radius, center.y + radius, begin.x, begin.y, end.x, end.y);
    // The brush must leave the device context before its destructor deletes it.
    dc.SelectObject(before);
}

}  // namespace

common::Result CFundAnalyse::parseZJLX(const CString& reply, FundFigures& figures) {
    Json::Value root;
    const common::Result result = checkJsonResponse(reply, root);
    if (!result.ok) {
        g_logger.Error("服务器返回的内容是 %s", result.message);
        return result;
    }
    // Cleared only after the reply has passed the check, so a failed one leaves the caller's
    // figures as they were.
    figures = {};
    // Each entry writes over the amounts of the one before, so those of the last entry stand.
    for (const Json::Value& day : JsonMember(root, "datas")) {
        size_t size = 0;
        for (const std::string name : {"sp", "large", "medium", "little"}) {
            figures.in[size] = NumberMember(day, (name + "_in").c_str());
            figures.out[size++] = NumberMember(day, (name + "_out").c_str());
        }
        figures.mainIn = NumberMember(day, "main_in");
        figures.mainOut = NumberMember(day, "main_out");
        figures.mainNet = NumberMember(day, "main_sub");
        size_t index = 0;
        for (const Json::Value& share : JsonMember(day, "percent")) {
            // Surplus entries are ignored, one that is no string counts as 0, and a value of 130
            // becomes 100.
            if (index < figures.shares.size())
                figures.shares[index++] = share.isString() ? std::clamp(JsonInt(share), 0, 100) : 0;
        }
    }
    return result;
}

CRefresher::Load CFundAnalyse::MakeLoad() {
    // Yesterday's must not pass for today's: a security that was delisted overnight has no newer ones.
    if (const int today = TimeHelper::getServerDate(); std::exchange(m_day, today) != today && m_isKnown) {
        ForgetAll();
        Redraw();
    }
    if (!IsOfShanghaiOrShenzhen(Code()))
        return {};
    // The address is fixed now and copied into the function, which therefore keeps asking for this
    // security whatever Code() answers later.
    const std::string address =
        ServiceBase(&IQxQuoteSys::GetZJLXUrl) + "?stockCode=" + CUrlOperator::encode(Code().toString());
    return [this, address]() -> CRefresher::Show {
        CString reply;
        FundFigures figures;
        // After a failed post the reply is not parsed. The empty answer leaves the figures shown
        // so far in place.
        if (!HttpHelper::getInstance()->post(address, "", reply) || !parseZJLX(reply, figures).ok)
            return {};
        return [this, figures] {
            // The figures and the flag are set before Redraw, since Draw reads both.
            m_figures = figures;
            m_isKnown = true;
            Redraw();
        };
    };
}

// Scales the amounts to the largest and lifts small positive ones to a visible length: 200, 10, 0,
// 50 give 1, 0.075, 0, 0.25. Division by zero cannot occur, as a positive amount makes the largest
// positive too.
std::array<double, 4> CFundAnalyse::BarRatios(const std::array<double, 4>& amounts) {
    constexpr double leastSeen = 0.075;
    const double most = std::ranges::max(amounts);
    std::array<double, 4> ratios{};
    for (size_t i = 0; i < ratios.size(); ++i)
        ratios[i] = amounts[i] > 0 ? std::max(amounts[i] / most, leastSeen) : 0;
    return ratios;
}

// Dashes keep figures that have not arrived apart from a real zero.
std::string CFundAnalyse::AmountText(double amount) const {
    return m_isKnown ? FixedText(amount, 2).Str() : "--";
}

int CFundAnalyse::Draw(CDC* dc) {
    if (!dc || m_rect.Width() < 100)
        return 0;
    RenewAfterBreak();
    CPanelPainter painter(*dc, m_rect);
    CRect title(m_rect.left, m_rect.top, m_rect.right, m_rect.top + c_titleHeight);
    const auto ground = GetGroundPicture("Diagram\\Title\\titlenormal_bg.png", 30);
    if (ground->IsValid())
        CDrawGraph::DrawExtrudeBitmap(dc, ground.get(), title, CRect(1, -1, 1, -1));
    else
        dc->FillSolidRect(&title, SettingsColor(30, RGB(32, 34, 38)));
    painter.Text(AsOf().empty() ? "资金分析" : "资金分析 " + AsOf(), CRect(0, 0, m_rect.Width(), c_titleHeight),
                 DT_CENTER, painter.colors.text, SettingsFont(c_titleFont));
    // What has no room is left out.
    int blocks = 2;
    // Blocks are dropped from the bottom until the upper part has its 60. A height of 300 leaves
    // 78: both blocks, but no circle. A height of 250 leaves 28, so the nets go, the upper part
    // grows to 128 and the circle fits.
    int upper = m_rect.Height() - c_titleHeight - blocks * c_blockHeight;
    for (; blocks > 0 && upper < c_leastUpper; upper += c_blockHeight)
        --blocks;
    if (upper >= c_leastWithCircle)
        DrawPie(*dc, painter, upper);
    DrawMainForce(painter, upper);
    if (blocks > 0)
        DrawSizes(painter, c_titleHeight + upper);
    if (blocks > 1)
        DrawNets(painter, c_titleHeight + upper + c_blockHeight);
    return 1;
}

void CFundAnalyse::DrawPie(CDC& dc, CPanelPainter& painter, int height) {
    constexpr int leastLabelled = 18;
    // For a height of 128 the radius is 58 and the centre lies at 82, so the circle ends at 140,
    // 10 above the end of its part.
    const int radius = std::min(70, height / 2 - 6), labelRadius = radius * 5 / 7;
    // The painter counts from the panel's corner, Pie from that of the device context; hence the
    // same point twice.
    const CPoint place(95, std::min(120, c_titleHeight + height - 10 - radius)), center = place + m_rect.TopLeft();
    dc.SelectStockObject(NULL_PEN);
    const int sum = std::accumulate(m_figures.shares.begin(), m_figures.shares.end(), 0);
    // Without shares two dim halves stand in, and the division by the sum below is avoided.
    if (sum == 0) {
        DrawSlice(dc, center, radius, 0, 180, RGB(28, 37, 35));
        DrawSlice(dc, center, radius, 180, 360, RGB(37, 28, 28));
        return;
    }
    std::array<double, 9> angles{};
    for (size_t i = 0; i < m_figures.shares.size(); ++i) {
        // Dividing by the real sum closes the circle even when rounded shares do not add up to
        // 100: 33 of 99 spans 120 degrees.
        angles[i + 1] = angles[i] + 360.0 * m_figures.shares[i] / sum;
        DrawSlice(dc, center, radius, angles[i], angles[i + 1], c_sizeColors[i]);
    }
    for (size_t i = 0; i < m_figures.shares.size(); ++i) {
        // Slices under 18 degrees have no room for a label: of a sum of 100, a share of 5 gets one
        // and 4 does not.
        if (360 * m_figures.shares[i] < leastLabelled * sum || m_figures.shares[i] <= 1)
            continue;
        const CPoint at = OnCircle(place, (angles[i] + angles[i + 1]) / 2, labelRadius);
        painter.Text(std::to_string(m_figures.shares[i]) + "%", CRect(at.x - 10, at.y - 10, at.x + 10, at.y + 10),
                     DT_CENTER, RGB(255, 255, 255), painter.figures);
    }
}

void CFundAnalyse::DrawMainForce(CPanelPainter& painter, int height) {
    const PanelColors& colors = painter.colors;
    const struct {
        const char* label;
        double amount;
        COLORREF color;
    } rows[] = {{"流入(万)", m_figures.mainIn, colors.inflow},
                {"流出(万)", m_figures.mainOut, colors.outflow},
                {"主力净流入(万)", m_figures.mainNet, colors.OfNet(m_figures.mainNet)}};
    const bool isBesideCircle = height >= c_leastWithCircle;  // the amounts stand below their names
    const int below = isBesideCircle ? 20 : 0, step = isBesideCircle ? std::min(50, (height - 40) / 2) : c_rowStep;
    const int left = isBesideCircle ? m_rect.Width() - 130 : 8, right = m_rect.Width() - 10;
    // Places the rows so that the last ends with this part. For a height of 128 the step is 44 and
    // the top 22; the last amount then runs from 130 to 150, which is 22 + 128.
    int top = std::min(60, c_titleHeight + height - 2 * step - 20 - below);
    for (const auto& row : rows) {
        painter.Text(row.label, CRect(left, top, right, top + 20), isBesideCircle ? DT_RIGHT : DT_LEFT, colors.text,
                     SettingsFont(c_labelFont));
        painter.Text(AmountText(row.amount), CRect(left, top + below, right, top + below + 20), DT_RIGHT, row.color,
                     painter.figures);
        top += step;
    }
}

void CFundAnalyse::DrawSizes(CPanelPainter& painter, int begin) {
    const double most = std::max(std::ranges::max(m_figures.in), std::ranges::max(m_figures.out));
    const int unit = most >= 1000000 ? 28 : most >= 100000 ? 36 : most >= 10000 ? 44 : 50;  // clear of the figures
    // Each side is scaled to its own largest amount, so an inflow bar and an outflow bar of equal
    // length need not mean equal amounts.
    const auto in = BarRatios(m_figures.in), out = BarRatios(m_figures.out);
    painter.Separator(begin);
    for (size_t size = 0; size < in.size(); ++size) {
        const int top = begin + 10 + static_cast<int>(size) * c_rowStep;
        const auto span = [top](int left, double right) {
            return CRect(left, top, static_cast<int>(right), top + c_barHeight);
        };
        painter.Text(c_sizeNames[size], span(8, 40), DT_LEFT, painter.colors.text, SettingsFont(c_labelFont));
        painter.Fill(span(42, 42 + in[size] * unit), c_sizeColors[size]);
        painter.Fill(span(c_axis, c_axis + out[size] * unit), c_sizeColors[size + 4]);
        painter.Text(AmountText(m_figures.in[size]), span(77, 157), DT_RIGHT, painter.colors.inflow, painter.figures);
        painter.Text(AmountText(m_figures.out[size]), span(192, 272), DT_RIGHT, painter.colors.outflow,
                     painter.figures);
    }
}

// Inflows grow to the left of the axis, outflows to the right; the figure stands on the free side.
void CFundAnalyse::DrawNets(CPanelPainter& painter, int begin) {
    std::array<double, 4> nets;
    std::ranges::transform(m_figures.in, m_figures.out, nets.begin(), std::minus());
    // The largest net in either direction gets 100 pixels: beside a net of -200, one of 50 gets
    // 25. When all are zero the bars have no length.
    const double most = std::max(std::ranges::max(nets), -std::ranges::min(nets));
    painter.Separator(begin);
    for (size_t size = 0; size < nets.size(); ++size) {
        const int top = begin + 10 + static_cast<int>(size) * c_rowStep;
        const auto span = [top](int left, int right) { return CRect(left, top, right, top + c_barHeight); };
        const int length = most > 0 ? static_cast<int>(std::abs(nets[size]) / most * 100) : 0;
        painter.Text(std::string("净") + c_sizeNames[size], span(8, 50), DT_LEFT, painter.colors.text,
                     SettingsFont(c_labelFont));
        if (nets[size] >= 0) {
            painter.Fill(span(c_axis - length, c_axis), c_sizeColors[2]);
            painter.Text(AmountText(nets[size]), span(c_axis + 5, c_axis + 105), DT_LEFT, painter.colors.inflow,
                         painter.figures);
        } else {
            painter.Fill(span(c_axis, c_axis + length), c_sizeColors[7]);
            painter.Text(AmountText(nets[size]), span(c_axis - 105, c_axis - 5), DT_RIGHT, painter.colors.outflow,
                         painter.figures);
        }
    }
}
