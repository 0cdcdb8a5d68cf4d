/*
 * Shows an interval of minutes on three pages and adds what the day's trades tell once they
 * arrive. Fill puts up the figures handed to the constructor, OnInitDialog asks for the trades,
 * and onHistoryDealTick keeps them in m_deals. RecalcTicks then sums them for all three pages; it
 * runs again for a new threshold, without another request. Until the trades are there, only the
 * figures from the minutes are shown.
 */
#include "charts/intraday/FenShiStatisticDlg.h"

#include <algorithm>

#include "charts/data/Texts.h"
#include "charts/data/TradingSession.h"
#include "diagram/foundation/QXCalculate.h"
#include "helpers/text/Dates.h"
#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/ChinaTime.h"
#include "platform/user/Resources.h"

namespace {

using Dlg = CFenShiStatisticDlg;

// The list's place also serves the other two pages, which CreatePages moves onto it.
constexpr DialogItem c_items[] = {
    item::Label("起始时间", 6, 9, 36),
    {"Static", "", Dlg::c_startId, 42, 9, 22, 9},
    item::Label("终止时间", 66, 9, 36),
    {"Static", "", Dlg::c_endId, 102, 9, 22, 9},
    item::Label("大单阀值", 128, 9, 36),
    item::Edit(Dlg::c_thresholdId, 164, 7, 31, ES_NUMBER),
    item::Button("修改", Dlg::c_applyId, 198, 6, 31),
    {WC_TABCONTROL, "", Dlg::c_tabsId, 6, 25, 223, 16, WS_TABSTOP},
    {WC_LISTVIEW, "", Dlg::c_listId, 6, 43, 223, 200, LVS_REPORT | WS_BORDER | WS_TABSTOP},
};
constexpr DialogTemplate c_template{"区间统计", 0, 0, 235, 248, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

// The arguments pass unchecked through a variable argument list, so each must have the type its
// placeholder names: an int for %d, a double for %.2f.
template <class... Values>
CString Text(const char* format, Values... values) {
    CString text;
    text.Format(format, values...);
    return text;
}

int MinuteOf(const CTime& time) {
    return time.GetHour() * 60 + time.GetMinute();
}

// Minute 571 is 9 * 60 + 31 and gives 93100, the HHMMSS form that DealStatistics::Of compares
// with.
int ClockOfMinute(int minute) {
    return minute / 60 * 10000 + minute % 60 * 100;
}

}  // namespace

BEGIN_MESSAGE_MAP(CFenShiStatisticDlg, CPlainDialog)
ON_BN_CLICKED(c_applyId, OnApply)
ON_NOTIFY(TCN_SELCHANGE, c_tabsId, OnTabChanged)
END_MESSAGE_MAP()

CFenShiStatisticDlg::CFenShiStatisticDlg(const common::CodeProperty& code, const CTime& start, const CTime& end,
                                         const IntervalStatistics& values, CWnd* parent,
                                         std::shared_ptr<IQuoteWrapper> quotes)
    : CPlainDialog(IDD, parent),
      m_code(code),
      m_start(start),
      m_end(end),
      m_values(values),
      m_feed(*this, nullptr, std::move(quotes)) {}

// CreatePages uses both controls, so they must be bound before it runs.
void CFenShiStatisticDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_tabsId, m_tabs);
    DDX_Control(dx, c_listId, m_list);
}

void CFenShiStatisticDlg::Fill() {
    SetWindowText(CString(m_code.name) + " " + c_template.title);
    SetDlgItemText(c_startId, Text("%02d:%02d", m_start.GetHour(), m_start.GetMinute()));
    SetDlgItemText(c_endId, Text("%02d:%02d", m_end.GetHour(), m_end.GetMinute()));
    SetDlgItemInt(c_thresholdId, m_nThreshold, FALSE);
    // The pages must exist before the next two calls write into their controls.
    CreatePages();
    SetStatisticData();
    RecalcTicks();
}

// Only the newest day's trades can be had: those of several days stay unknown.
BOOL CFenShiStatisticDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    if (const int day = static_cast<int>(TimeToDateInt(m_end)); TimeToDateInt(m_start) == day)
        m_feed.RequestTrades(m_code.code, day);
    return TRUE;
}

void CFenShiStatisticDlg::CreatePages() {
    constexpr std::pair<UINT, int> c_columns[] = {
        {c_directionText, 50}, {c_dealPriceText, 60}, {c_volumeText, 70}, {c_dateText, 55}, {c_timeText, 75}};
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    for (int i = 0; i < static_cast<int>(std::size(c_columns)); ++i)
        m_list.InsertColumn(i, ChartText(c_columns[i].first), LVCFMT_LEFT, c_columns[i].second);
    m_tabs.InsertItem(0, ChartText(c_statisticsText));
    m_tabs.InsertItem(1, ChartText(c_largeOrderText) + ChartText(c_dealsText));
    m_tabs.InsertItem(2, ChartText(c_volumeAtPricesText));
    m_tabs.SetCurSel(0);

    CRect place;
    m_list.GetWindowRect(&place);
    // GetWindowRect answers in screen coordinates, but the pages are children of this dialog and
    // are placed in its own.
    ScreenToClient(&place);
    m_figures.Create(CStatisticDataDlg::IDD, this);
    m_levels.Create(CPriceVolDistributeDlg::IDD, this);
    m_figures.MoveWindow(&place);
    m_levels.MoveWindow(&place);
    // SetCurSel sends no TCN_SELCHANGE, so the first page has to be shown by hand.
    OnTabChanged(nullptr, nullptr);
}

void CFenShiStatisticDlg::OnTabChanged(NMHDR*, LRESULT*) {
    // The order must match that of the tabs inserted in CreatePages, as the tab's index picks the
    // page.
    CWnd* const pages[] = {&m_figures, &m_list, &m_levels};
    for (int i = 0; i < static_cast<int>(std::size(pages)); ++i)
        pages[i]->ShowWindow(i == m_tabs.GetCurSel() ? SW_SHOW : SW_HIDE);
}

// Prices in m_values are already in the unit shown, unlike those of the trades, which RecalcTicks
// has to divide first.
void CFenShiStatisticDlg::SetStatisticData() {
    using Page = CStatisticDataDlg;
    const double change = m_values.changeRatio * 100;
    const std::pair<int, CString> texts[] = {{Page::c_minutesId, Text("%d", m_values.bars)},
                                             {Page::c_openId, PriceText(m_values.open, m_code)},
                                             {Page::c_closeId, PriceText(m_values.close, m_code)},
                                             {Page::c_averageId, PriceText(m_values.average, m_code)},
                                             {Page::c_volumeId, FormatLots(m_values.volume, m_code.lotSize)},
                                             {Page::c_changeId, (change >= 1 ? "+" : "") + FixedText(change, 2) + "%"}};
    for (const auto& [id, text] : texts)
        m_figures.SetDlgItemText(id, text);
    // The range has a method of its own because RecalcTicks may widen it later, and the amplitude
    // must follow.
    ShowRange(m_values.high, m_values.low);
}

void CFenShiStatisticDlg::ShowRange(double high, double low) {
    m_figures.SetDlgItemText(CStatisticDataDlg::c_highId, PriceText(high, m_code));
    m_figures.SetDlgItemText(CStatisticDataDlg::c_lowId, PriceText(low, m_code));
    // With an open of 10, a high of 10.5 and a low of 10.2 the amplitude is 3.00%. Without an open
    // it is shown as 0 rather than divided by zero.
    const double amplitude = m_values.open > 0 ? (high - low) / m_values.open : 0;
    m_figures.SetDlgItemText(CStatisticDataDlg::c_amplitudeId, Text("%.2f%%", amplitude * 100));
}

// After a night they come again, then those of the new day.
void CFenShiStatisticDlg::onHistoryDealTick(int, const common::Result& result, Deals& deals) {
    const auto day = static_cast<uint64_t>(TimeToDateInt(m_end));
    // A failed answer or one that ends on another day leaves the earlier trades standing. An empty
    // answer is accepted: m_deals then holds an empty list, which means no trades rather than
    // unknown ones.
    if (!result.ok || (!deals.empty() && deals.back().time / china::DATE_UNIT != day))
        return;
    m_deals = std::move(deals);
    RecalcTicks();
}

void CFenShiStatisticDlg::OnApply() {
    BOOL read = FALSE;
    // An empty field or a number too large for a UINT is not read; the old threshold then stays
    // and is written back into the field. A typed 0 is taken and makes every trade with a
    // direction a large one.
    if (const UINT typed = GetDlgItemInt(c_thresholdId, &read, FALSE); read)
        m_nThreshold = typed;
    SetDlgItemInt(c_thresholdId, m_nThreshold, FALSE);
    RecalcTicks();
}

// A minute holds the trades of the sixty seconds before its time.
void CFenShiStatisticDlg::RecalcTicks() {
    // An interval that starts with the first session also takes in whatever was traded earlier
    // that day, hence the lower bound of 0. Otherwise 10:05 to 10:10 becomes 100400 to 101000.
    const bool fromOpening = MinuteOf(m_start) <= TradingSessionInfo().sessions[0].start;
    const int from = fromOpening ? 0 : ClockOfMinute(MinuteOf(m_start) - 1);
    if (!m_deals)
        return m_figures.ShowNoDeals();
    // The threshold is typed in lots but compared in shares: 500 lots of 100 are 50000. Converting
    // to double before the multiplication keeps a large entry from wrapping around.
    const DealStatistics sums = DealStatistics::Of(*m_deals, from, ClockOfMinute(MinuteOf(m_end)),
                                                   static_cast<double>(m_nThreshold) * m_code.lotSize);
    m_figures.ShowDeals(sums, m_code.lotSize);
    // Without trades highest and lowest are both 0, and the low shown would drop to 0.
    if (sums.count > 0) {  // minutes tell only their last price
        // Trade prices are whole multiples of the price unit's fraction: 105000 with a unit of
        // 10000 is 10.5. The lower limit of 1 prevents a division by zero.
        const double unit = std::max<double>(m_code.priceUnit, 1);
        ShowRange(std::max(m_values.high, sums.highest / unit), std::min(m_values.low, sums.lowest / unit));
    }
    m_levels.ShowDeals(sums, m_code);
    ListLargeDeals(sums.largeDeals);
}

void CFenShiStatisticDlg::ListLargeDeals(const Deals& deals) {
    const CString buy = ChartText(c_activeBuyText), sell = ChartText(c_activeSellText),
                  day = Text("%02d/%02d", m_end.GetMonth(), m_end.GetDay());
    // The list is filled again at each recalculation, so the old rows must go first.
    m_list.DeleteAllItems();
    for (const common::DealTick& deal : deals) {
        char lots[128] = "";
        CQXCalculate::GetXianshou(static_cast<unsigned long long>(deal.volume), m_code, lots);
        // Large trades have direction 0 or 1 only, so two texts are enough. The row that
        // InsertItem returns is the one the other columns are written to.
        const int clock = ClockOf(deal), row = m_list.InsertItem(m_list.GetItemCount(), deal.direction ? sell : buy);
        m_list.SetItemText(row, 1, PriceText(deal.price / std::max<double>(m_code.priceUnit, 1), m_code));
        m_list.SetItemText(row, 2, lots);
        m_list.SetItemText(row, 3, day);
        // 93015 splits into 9, 30 and 15 and reads 09:30:15.
        m_list.SetItemText(row, 4, Text("%02d:%02d:%02d", clock / 10000, clock / 100 % 100, clock % 100));
    }
}
