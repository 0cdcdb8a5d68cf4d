// The selected bars or minutes as a table in a file.
#include "outside/hostora/FindService.h"
#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/Graphics.h"
#include "diagram/foundation/QXCalculate.h"
#include "tools/Utilane.h"

namespace {

// Writes the selected interval out as a table. ExportIntervalData finds the output service, gives
// it the window and the selected rectangle, lets WriteInterval supply header, titles and rows, and
// then calls Export. WriteInterval chooses bars or minutes by m_nTechType. Both row writers hold
// m_mtxData while they read the series and divide prices by the price unit.
template <class... Texts>
CStringArray Row(const Texts&... texts) {
    // The fold over the comma adds the cells in argument order, so each row has to list its values
    // in the order of the titles.
    CStringArray row;
    (row.Add(texts), ...);
    return row;
}

template <class... Values>
CString Text(const char* format, const Values&... values) {
    CString text;
    // Printf rules apply: an argument must match its specifier exactly, which is why callers cast
    // integer volumes to double for "%.lf".
    text.Format(format, values...);
    return text;
}

CString TimeText(const CTime& time, bool withClock) {
    // 5 March 2024, 9:05 gives "2024/03/05", and " 09:05" is appended with the clock.
    CString text = Text("%d/%02d/%02d", time.GetYear(), time.GetMonth(), time.GetDay());
    return withClock ? text + Text(" %02d:%02d", time.GetHour(), time.GetMinute()) : text;
}

}  // namespace

void CTechKLineMgr::ExportIntervalData() {
    constexpr int c_allKinds = 7;
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    IDataToFileMng* file = tools ? tools->GetDataOutputMng() : nullptr;
    const HWND window = GetHWnd();
    if (!file || !window)
        return;
    // ClearMoveTip empties m_rcSelect before Export runs, so the service is given a copy that
    // still holds the selection.
    const CRect captured = m_rcSelect;
    file->SetOwnerWnd(&window);
    file->SetRect(&captured);
    WriteInterval(file);
    ClearMoveTip();
    file->Export(c_allKinds, "QX");
}

void CTechKLineMgr::WriteInterval(IDataToFileMng* file) {
    const auto [first, last] = GetSelectedInterval();
    const CString code = ChartText(4445, "代码");
    const CStringArray header = Row(code + ChartText(4452, "名称"), CString(m_codeProperty.name),
                                    code + ChartText(4594, "代码"), CString(m_codeProperty.code.toString()));
    file->SetHeaderRows(&header);
    // Minutes before the newest start are left out: with first at 100 and the newest start at 240,
    // the rows begin at 240.
    if (m_nTechType == CHART_KLINE)
        AddBarRows(file, first, last);
    else
        AddMinuteRows(file, max(first, m_fenshi.GetNewestStart()), last);
}

void CTechKLineMgr::AddBarRows(IDataToFileMng* file, int first, int last) {
    const CStringArray titles =
        Row(ChartText(4403, "时间"), ChartText(4485, "开盘价"), ChartText(4486, "最高价"), ChartText(4488, "最低价"),
            ChartText(4483, "收盘"), ChartText(4354, "成交量"), ChartText(4489, "成交额"));
    file->SetTitles(&titles);
    const std::lock_guard lock(m_mtxData);
    const double unit = m_codeProperty.priceUnit > 0 ? m_codeProperty.priceUnit : 1;
    const bool withClock = m_nPeriod == PERIOD_TICK || IsMinuteBased();
    // A negative start leaves the table with titles and no rows.
    for (int i = first; first >= 0 && i <= last; ++i) {
        const common::KlineBar* bar = m_kline.GetBar(i);
        if (!bar)
            return;
        const CStringArray row =
            Row(TimeText(GetTimeByIndex(i), withClock), Text("%.3lf", bar->open / unit),
                Text("%.3lf", bar->high / unit), Text("%.3lf", bar->low / unit), Text("%.3lf", bar->close / unit),
                Text("%.lf", static_cast<double>(bar->volume)), Text("%.3lf", bar->amount));
        file->AddRow(&row);
    }
}

void CTechKLineMgr::AddMinuteRows(IDataToFileMng* file, int first, int last) {
    const CStringArray titles = Row(ChartText(4403, "时间"), ChartText(4595, "最新价"), ChartText(4484, "涨跌幅"),
                                    ChartText(4259, "均价"), ChartText(4548, "量"));
    file->SetTitles(&titles);
    const std::lock_guard lock(m_mtxData);
    const double unit = m_codeProperty.priceUnit > 0 ? m_codeProperty.priceUnit : 1;
    // The end is cut to the points that exist, since the vectors below are indexed without a
    // further check.
    for (int i = first; i <= min(last, m_fenshi.GetPointCount() - 1); ++i) {
        const double price = m_fenshi.GetPrices()[i].price;
        // A ratio of 0.0123 becomes "1.23%". Volume is given in lots: 5000 with a lot size of 100
        // is written as 50, and a lot size below 1 counts as 1.
        const CStringArray row = Row(
            TimeText(GetTimeByIndex(i), true), CGraphics::FormatValue(price / unit, m_codeProperty.decimals),
            Text("%.2lf%%",
                 CQXCalculate::GetFudu(price, m_codeProperty, nullptr, m_fenshi.GetPreCloseOfPoint(i, false)) * 100),
            CGraphics::FormatValue(m_fenshi.GetAverages()[i] / unit, m_codeProperty.decimals),
            Text("%.lf", static_cast<double>(m_fenshi.GetVolumes()[i]) / max(m_codeProperty.lotSize, 1)));
        file->AddRow(&row);
    }
}
