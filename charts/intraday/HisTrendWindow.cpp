/*
 * Shows the minutes of one past day beside a table of that day's figures. SetDate starts two
 * independent requests, the minutes through the DayChart and the daily bar through m_feed, and
 * either may answer first. TakeBar keeps the bar whose date matches m_date, and painting combines
 * whatever has come in so far. Page keys and menu commands do not change the date themselves; they
 * call m_step, whose owner picks the day.
 */
#include "charts/intraday/HisTrendWindow.h"

#include "charts/data/Texts.h"
#include "diagram/foundation/DrawTool.h"
#include "helpers/text/Dates.h"
#include "outside/sharedon/ChinaTime.h"
#include "platform/user/Resources.h"

namespace {

constexpr DialogTemplate c_template{"历史回忆", 0, 0, 430, 250, WS_POPUP | WS_CAPTION | WS_SYSMENU};
const DialogResource c_resource(ThisModule(), CHisTrendWindow::IDD, c_template);

int DateOf(const common::KlineBar& bar) {
    return static_cast<int>(bar.time / china::DATE_UNIT);
}

}  // namespace

// The window's own header names the security.
class CHisTrendWindow::DayChart : public CDrawFenShi {
public:
    explicit DayChart(std::shared_ptr<IQuoteWrapper> quotes) : CDrawFenShi(normal, std::move(quotes)) {}

    // The date is stored before the request, because CompleteWish writes m_date into the wish as
    // the one day wanted.
    void ShowDay(const common::CodeProperty& code, int date) {
        m_date = date;
        SetTradingDate(date);
        SetCode(code);
        ClearData();
        RequestData(true);
    }
    TitleItems GetTitleItems() override { return {}; }
    void RepaintWindow() { InvalidateRect({}); }

private:
    void CompleteWish(ChartWish& wish) override { wish.data.days = {m_date}; }

    int m_date = 0;
};

BEGIN_MESSAGE_MAP(CHisTrendWindow, CPlainDialog)
ON_WM_PAINT()
ON_COMMAND(c_previousDayId, OnPreviousDay)
ON_COMMAND(c_nextDayId, OnNextDay)
END_MESSAGE_MAP()

CHisTrendWindow::CHisTrendWindow(std::function<void(bool)> step, std::shared_ptr<IQuoteWrapper> quotes)
    : m_step(std::move(step)), m_chart(std::make_unique<DayChart>(quotes)), m_feed(*this, nullptr, std::move(quotes)) {}

// Destroying the window here, while the members still exist, lets messages sent during destruction
// find a complete object.
CHisTrendWindow::~CHisTrendWindow() {
    if (GetSafeHwnd())
        DestroyWindow();
}

void CHisTrendWindow::Fill() {
    m_menu.CreateMenu();
    m_menu.AppendMenu(MF_STRING, c_previousDayId, "前一日");
    m_menu.AppendMenu(MF_STRING, c_nextDayId, "后一日");
    SetMenu(&m_menu);
    m_chart->SetWindow(m_hWnd);
    m_chart->Create(nullptr);
}

// Page Up steps back and Page Down forward. Returning TRUE uses up the key, so the focused control
// does not see it.
BOOL CHisTrendWindow::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && (message->wParam == VK_PRIOR || message->wParam == VK_NEXT)) {
        m_step(message->wParam == VK_NEXT);
        return TRUE;
    }
    return CDialog::PreTranslateMessage(message);
}

void CHisTrendWindow::SetDate(const common::CodeProperty& code, int date) {
    // Hide sets m_date to 0, so opening the same day again passes this test and requests afresh.
    if (date == m_date && code.code == m_chart->GetCodeProperty()->code)
        return;
    // The old request and bar go first, or figures of the previous day could appear under the new
    // caption. RequestDayBar comes last because it takes the code from the chart, which ShowDay
    // has just set.
    m_feed.Cancel();
    m_date = date;
    m_bar.reset();
    CString caption;
    caption.Format("%d / %s%s", date, GetWeekdayText(date), ChartText(c_recallCaptionText));
    SetWindowText(caption);
    m_chart->ShowDay(code, date);
    RequestDayBar();
}

void CHisTrendWindow::Hide() {
    ShowWindow(SW_HIDE);
    m_feed.Cancel();
    m_chart->CancelData();
    m_date = 0;
}

// Not the chart's own bar: that may be adjusted, and the minutes are not.
void CHisTrendWindow::RequestDayBar() {
    common::KlineRequest request;
    request.period = PeriodToKlineType(PERIOD_DAY);
    request.code = m_chart->GetCodeProperty()->code;
    // The end is the last moment of the shown day, so later days stay out of the answer.
    request.end = static_cast<uint64_t>(m_date) * china::DATE_UNIT + china::END_OF_DAY;
    request.count = 2;
    request.adjust = 0;
    m_feed.RequestBars(request);
}

// The request asks for two bars, and bars of other days are dropped here.
void CHisTrendWindow::TakeBar(const common::KlineBar& bar) {
    if (DateOf(bar) != m_date)
        return;
    m_bar = bar;
    m_chart->RepaintWindow();
}

void CHisTrendWindow::onHistoryKline(int, const common::Result& result, std::vector<common::KlineBar>& bars,
                                     IndicatorMap&) {
    if (!result.ok || bars.empty())
        return;
    for (const common::KlineBar& bar : bars)
        TakeBar(bar);
    // A first bar later than the shown day means that day has moved out of the range: with m_date
    // 20240304 the bars may now be those of 20240305 and 20240306. A new request, ending at
    // m_date, brings it back.
    if (DateOf(bars.front()) > m_date) {  // the window has stood open for days
        m_feed.Cancel();
        RequestDayBar();
    }
}

void CHisTrendWindow::onRealTimeKline(int, const common::Result& result, const common::KlineBar& bar,
                                      const RealTimeIndicatorMap&) {
    if (result.ok)
        TakeBar(bar);
}

// The previous close comes with the minutes. A new security has none.
const CDrawHisTrendRTable& CHisTrendWindow::UpdateTable() {
    m_chart->TakeSnapshot();
    // The bar alone is not enough: until minutes are there the previous close is missing too, so
    // the table keeps its labels and date with empty values.
    const bool isKnown = m_bar && m_chart->GetPointCount() > 0;
    m_table.SetDayData(*m_chart->GetCodeProperty(), isKnown ? &*m_bar : nullptr, m_chart->GetPreClose(), m_date);
    return m_table;
}

void CHisTrendWindow::OnPaint() {
    constexpr int c_header = 30;
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    // The chart takes three quarters: of a client 800 wide it gets 600, and the table starts at
    // 602.
    const int split = client.Width() * 3 / 4;
    dc.FillSolidRect(&client, ChartColor(CHART_BACKGROUND).color);
    // Painting happens often, so the chart is given its place only when the size has really
    // changed.
    if (const CRect chart(0, c_header, split, client.bottom); chart != m_chart->GetRect())
        m_chart->SetRect(chart);
    m_chart->Draw(&dc);
    dc.FillSolidRect(0, c_header, client.Width(), 1, ChartColor(CHART_AXIS).color);
    dc.FillSolidRect(split, c_header, 1, client.Height() - c_header, ChartColor(CHART_AXIS).color);
    dc.SetBkMode(TRANSPARENT);
    DrawHeader(&dc, {0, 0, split, c_header});
    UpdateTable().Draw(&dc, {split + 2, c_header + 12, client.right, client.bottom});
}

// Code and name meet around the middle of the band: at a width of 600 the code ends at 294 and the
// name starts at 306. An empty text shows a dash.
void CHisTrendWindow::DrawHeader(CDC* dc, CRect band) {
    const auto write = [dc](const CString& text, CRect place, UINT side, WORD color, WORD fontCode) {
        CFont* wanted = DrawTool::GetFont(fontCode, false);
        const CFontScope font(dc, wanted ? wanted : ChartFont(FONT_TITLE));
        dc->SetTextColor(DrawTool::GetColor(color));
        dc->DrawText(text.IsEmpty() ? CString("-") : text, &place, side | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    };
    const common::CodeProperty& code = *m_chart->GetCodeProperty();
    const int middle = band.CenterPoint().x;
    write(code.code.code.c_str(), {band.left, band.top, middle - 6, band.bottom}, DT_RIGHT, 5, 8);
    write(CString(code.name), {middle + 6, band.top, band.right, band.bottom}, DT_LEFT, 6, 9);
}
