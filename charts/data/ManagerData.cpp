// A chart's side of its series: the wish, and the snapshot on the screen.
#include "charts/data/ManagerBase.h"
#include "charts/drawing/ChartColors.h"
#include "charts/drawing/Marks.h"
#include "config/Color.h"
#include "config/FindSettings.h"
#include "marketdata/IQuoteLine.h"

namespace {

// A null instance is read as a default Line, so the caller gets a text in that case too. The
// loading text needs the state Ready; in other states the broken flag picks between the two line
// texts.
const char* WhyNothingCame() {
    IQuoteLine* quotes = IQuoteLine::instance();
    const IQuoteLine::Line line = quotes ? quotes->get() : IQuoteLine::Line();
    if (line.state == IQuoteLine::Ready)
        return "正在加载...";
    return line.broken ? c_lineBrokenText : "正在连接行情服务器...";
}

}  // namespace

// The wish carries the current m_nWish, and TakeData takes a snapshot only if it bears that same
// number.
ChartWish CManagerBase::BeginWish() {
    constexpr int c_lineColors = 23;  // in the settings
    ChartWish wish;
    wish.number = m_nWish;
    wish.data.code = *GetCodeProperty();
    wish.data.kind = GetChartType();
    wish.data.period = GetPeriodType();
    wish.data.custom = GetCustomPeriod();
    // Options 1 and 2 go through as they are; any other value becomes 0.
    wish.data.adjust = GetBarOption() == 1 || GetBarOption() == 2 ? GetBarOption() : 0;
    wish.calc = m_pFormulaCalc;
    if (IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor)) {
        // Colours are numbered from 1 in the settings, so colour 1 lands in lineColors[0]. Without
        // settings the list stays empty.
        for (int line = 1; line <= c_lineColors; ++line)
            wish.lineColors.push_back(colors->GetColor(line));
    }
    return wish;
}

// False means that nothing changed: there is no snapshot, it is the one already held, or it
// answers a wish that ForgetData has since outdated.
bool CManagerBase::TakeData(std::shared_ptr<const ChartData> data) {
    if (!data || data == m_data || data->wish != m_nWish)
        return false;
    ShowData(std::move(data));
    return true;
}

void CManagerBase::ShowData(std::shared_ptr<const ChartData> data) {
    m_data = std::move(data);
    if (m_data->minutes) {
        m_fenshi = *m_data->minutes;
        SetVisibleRange(0, m_fenshi.GetPointCount(), m_fenshi.GetPointCount());
        return;
    }
    // Follow compares the old bars with the new ones, so it must run before SetBars replaces the
    // old ones.
    m_view.Follow(m_kline.GetBars(), *m_data->bars, m_data->first, GetPaneBarCapacity());
    m_kline.SetBars(m_data->bars);
}

// Raising the number first makes TakeData refuse snapshots for earlier wishes that are still on
// their way.
void CManagerBase::ForgetData() {
    ++m_nWish;
    m_data.reset();
    m_view = {};
    if (GetChartType() == CHART_KLINE)
        m_kline.Clear();
    else
        m_fenshi.InitData(*GetCodeProperty(), 0, true, GetDayCount());
    m_fenshi.m_bars.Clear();
}

// The reference points into m_data or to the static empty entry, so don't keep it past the next
// snapshot.
const FormulaLines& CManagerBase::GetFormulaLines(const FormulaKey& formula) const {
    static const FormulaLines none{{}, std::make_shared<const TechLines>()};
    if (!m_data)
        return none;
    const auto held = m_data->formulas.find(formula);
    return held == m_data->formulas.end() ? none : held->second;
}

Overlaid CManagerBase::GetOverlaid(const common::CodeID& code) const {
    return m_data && m_data->overlays.contains(code) ? m_data->overlays.at(code) : Overlaid();
}

void CManagerBase::DrawWhyEmpty(CDC* dc, CRect area) {
    // More than one call auction point counts as content, even while the chart has no other
    // points.
    const bool auction = GetChartType() == CHART_FENSHI && GetCallAuctionPoints() && m_fenshi.GetCallAuctionCount() > 1;
    if (GetPointCount() > 0 || auction || GetCodeProperty()->code.code.empty())
        return;
    CQXBaseDC paper(dc);
    const CFontScope font(&paper, ChartFont(FONT_TITLE));
    const COLORREF oldColor = dc->GetTextColor();
    const int oldMode = dc->SetBkMode(TRANSPARENT);
    paper.SetTextColor(ChartColor(CHART_PANE_TEXT).color);
    // An area 400 high is cut to 300, which puts the text's middle at 150 instead of 200.
    area.bottom -= area.Height() / 4;  // off the middle line of the minutes
    paper.DrawText(m_data ? "暂无数据" : WhyNothingCame(), &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc->SetBkMode(oldMode);
    dc->SetTextColor(oldColor);
}
