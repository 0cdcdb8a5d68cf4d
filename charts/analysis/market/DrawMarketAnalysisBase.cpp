/*
 * Common frame of the market views: title, date pickers, axis, legend, tip and the life of one
 * request at a time. A derived class supplies Request and the handlers of the replies, and fills
 * m_series and the axis. RequestData cancels what is running, takes a new id and hands a Relay to
 * the data center; the Relay posts replies back, and those whose id is no longer m_requestId are
 * dropped. The day shown follows the newest trading day until the user picks an earlier one.
 * KeepUp repeats requests that ran into trouble.
 */
#include "charts/analysis/market/DrawMarketAnalysisBase.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "diagram/foundation/Paper.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/Paths.h"
#include "marketdata/IQuoteLine.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/Url.h"
#include "platform/system/Files.h"
#include "web/Webpane.h"

namespace {

constexpr int c_rowHeight = 22, c_tipAlpha = 180;
constexpr COLORREF c_background = RGB(18, 18, 18), c_white = RGB(255, 255, 255), c_titleColor = RGB(0, 255, 255);
constexpr COLORREF c_troubleColor = RGB(255, 160, 0);

// A positive size is the height of the whole cell, not of the characters alone.
void MakeFont(CFont& font, const char* face, int size, int weight) {
    font.CreateFont(size, 0, 0, 0, weight, 0, 0, 0, DEFAULT_CHARSET, 0, 0, CLEARTYPE_QUALITY, FF_SWISS, face);
}

}  // namespace

// Stands in for the view on the data center's threads, and may outlive it.
class CDrawMarketAnalysisBase::Relay final : public common::MarketAnalysisCallBacker {
public:
    // The address is taken while the view surely exists; later posts go through it and do not
    // touch the view.
    explicit Relay(CDrawMarketAnalysisBase& view) : m_view(&view), m_address(view.m_mailbox.GetAddress()) {}

    void onDistributionOfFluctuations(int id, const common::Result& result,
                                      const common::DistributionOfFluctuations& data) override {
        Post(&MarketAnalysisCallBacker::onDistributionOfFluctuations, id, result, data);
    }
    void onHistoryTrendOfFluctuations(int id, const common::Result& result,
                                      const std::vector<common::TrendOfFluctuations>& data) override {
        Post(&MarketAnalysisCallBacker::onHistoryTrendOfFluctuations, id, result, data);
    }
    void onHistoryStrengthAnalysis(int id, const common::Result& result,
                                   const std::vector<common::StrengthAnalysis>& data) override {
        Post(&MarketAnalysisCallBacker::onHistoryStrengthAnalysis, id, result, data);
    }
    void onRealTimeTrendOfFluctuations(int id, const common::Result& result,
                                       const common::TrendOfFluctuations& data) override {
        Post(&MarketAnalysisCallBacker::onRealTimeTrendOfFluctuations, id, result, data);
    }
    void onRealTimeStrengthAnalysis(int id, const common::Result& result,
                                    const common::StrengthAnalysis& data) override {
        Post(&MarketAnalysisCallBacker::onRealTimeStrengthAnalysis, id, result, data);
    }

private:
    template <class Handler, class Data>
    void Post(Handler handler, int id, const common::Result& result, const Data& data) {
        // Captures by copy, as the references belong to the caller and may be gone when the
        // function runs.
        m_address.Post([=, view = m_view] {
            // Tested when the function runs, not when the reply arrives, so a request cancelled in
            // between is dropped as well.
            if (id != view->m_requestId)
                return;
            view->ShowTrouble(view->m_wrapper->getTrouble(id));
            (view->*handler)(id, result, data);
        });
    }

    // May dangle, so the relay's own methods just pass it on; it is used inside the posted
    // function alone.
    CDrawMarketAnalysisBase* const m_view;
    const CMailbox::Address m_address;
};

// The label font is made from the axis options because the axis draws in whatever font is
// selected.
CDrawMarketAnalysisBase::CDrawMarketAnalysisBase(Wrapper wrapper, Cancel cancel, bool hasColumns)
    : m_wrapper(std::move(wrapper)), m_axis({.hasSlots = hasColumns}), m_cancel(cancel) {
    MakeFont(m_labelFont, m_axis.GetOptions().face, m_axis.GetOptions().size, FW_NORMAL);
    MakeFont(m_titleFont, "楷体", 20, FW_BOLD);
}

CDrawMarketAnalysisBase::~CDrawMarketAnalysisBase() {
    // The pickers were given a pointer to this view, so their windows go while it still exists.
    CancelRequest();
    for (const auto& picker : m_pickers)
        picker->DestroyWindow();
}

int CDrawMarketAnalysisBase::Create(IDrawBaseParam* param) {
    // Comes before AddPicker, which hands the title to the picker.
    m_title = param ? param->GetString("title", "") : CString();
    AddPicker(0);
    return 1;
}

CDatePickerCtrl& CDrawMarketAnalysisBase::AddPicker(int date) {
    const CDatePickerCtrl::Options options{nullptr, 0, true, m_title};
    CDatePickerCtrl& picker = *m_pickers.emplace_back(std::make_unique<CDatePickerCtrl>(date, this, options));
    // Without a host window the picker is an object that merely holds its date; code that sends it
    // messages checks m_hWnd first.
    if (m_pRegionNode && m_pRegionNode->GetHWnd()) {
        picker.Create(CDatePickerCtrl::c_template, CWnd::FromHandle(m_pRegionNode->GetHWnd()));
        picker.ShowWindow(SW_HIDE);
    }
    return picker;
}

// Counted from the right: number 0 touches the margin, and each further one lies a width and a gap
// to the left.
CRect CDrawMarketAnalysisBase::PickerBox(size_t index) const {
    const int right = m_rect.right - c_margin - static_cast<int>(index) * (c_pickerWidth + c_pickerGap);
    return {right - c_pickerWidth, m_rect.top + c_margin, right, m_rect.top + c_margin + c_rowHeight};
}

CRect CDrawMarketAnalysisBase::LegendRow() const {
    return {m_rect.left, m_rect.top + c_margin + c_rowHeight, m_rect.right, m_rect.top + c_margin + 2 * c_rowHeight};
}

BOOL CDrawMarketAnalysisBase::SetRect(CRect rect) {
    if (rect == m_rect)
        return FALSE;
    m_rect = rect;
    // The axis gets what is left below the row of the title and the row of the legend.
    m_axis.SetRect({rect.left, LegendRow().bottom, rect.right, rect.bottom});
    for (size_t i = 0; i < m_pickers.size() && m_pickers[i]->m_hWnd; ++i) {
        const CRect box = PickerBox(i);
        m_pickers[i]->MoveWindow(&box);
        // The calendar hangs on the lower right corner of its picker and has to move along.
        m_pickers[i]->PostMessage(CDatePickerCtrl::c_placeCalendar, box.right, box.bottom);
    }
    Redraw();
    return TRUE;
}

// The pickers are shown here and not while drawing, which showing a window may lead to.
void CDrawMarketAnalysisBase::SetVisible(BOOL visible) {
    // The negations make any two nonzero BOOLs equal. It is worked out before the base class is
    // told of the change.
    const bool isNew = !visible != !m_bVisible;
    CDrawBase::SetVisible(visible);
    for (const auto& picker : m_pickers)
        picker->ShowWindow(visible ? SW_SHOWNA : SW_HIDE);
    if (!visible) {
        CancelRequest();
        CloseCalendars();
        m_hoverIndex = -1;
    } else if (isNew) {
        // Asked for on the change to visible, not when a view already on show is shown again.
        RequestData();
    }
}

int CDrawMarketAnalysisBase::NewestTradingDay() {
    return LastTradingDay(TimeHelper::getServerDate());
}

// An earlier day that the user has picked stays. False: no other day has become the newest. It goes back when today
// turns out to be a holiday.
bool CDrawMarketAnalysisBase::FollowNewestDay() {
    const int day = NewestTradingDay();
    // The order counts: an unknown day, 0, is not stored, while a new one is stored even if a
    // picked day keeps it from being shown. With 20240328 stored and 20240329 found, the first
    // call moves on and the second returns false.
    if (!day || std::exchange(m_newestDay, day) == day || m_pickedDay)
        return false;
    ShowNewestDay(day);
    return true;
}

int CDrawMarketAnalysisBase::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    // Asks again for the same day where neither the newest day has changed nor the user has picked
    // one.
    if (!FollowNewestDay() && !m_pickedDay)
        RequestData();
    return 1;
}

void CDrawMarketAnalysisBase::KeepUp() {
    if (!m_bVisible || FollowNewestDay() || m_date == 0)
        return;
    const Trouble trouble = m_wrapper->getTrouble(m_requestId);
    // While an answer is due nothing is changed, so the text of the last trouble stays until the
    // outcome of the new attempt is known.
    if (trouble == Trouble::unanswered)
        return;
    ShowTrouble(trouble);
    if (trouble != Trouble::none)
        RequestData();
}

void CDrawMarketAnalysisBase::ShowTrouble(Trouble trouble) {
    if (std::exchange(m_trouble, trouble) != trouble)
        Redraw();
}

CString CDrawMarketAnalysisBase::GetTroubleText() const {
    return m_trouble == Trouble::lineBroken ? c_lineBrokenText : m_trouble == Trouble::refused ? "请求数据失败" : "";
}

void CDrawMarketAnalysisBase::OnDateChanged(CDatePickerCtrl*, int date) {
    // Refreshed first, so that picking the newest day counts as no pick and the view goes on
    // following: with 20240329 as newest, that date gives 0 and 20240315 is kept.
    m_newestDay = NewestTradingDay();
    m_pickedDay = date == m_newestDay ? 0 : date;
    ShowDay(date);
}

void CDrawMarketAnalysisBase::ShowDay(int date) {
    // For the same day the old figures stay on show until the reply replaces them.
    if (date != m_date)
        ClearData();
    SetDate(date);
    RequestData();
}

void CDrawMarketAnalysisBase::SetDate(int date) {
    m_date = date;
    // The front picker is the one Create adds; before that there is none.
    if (!m_pickers.empty())
        m_pickers.front()->SetDate(date);
}

uint64_t CDrawMarketAnalysisBase::RequestTime() const {
    long today = 0, time = 0;
    TimeHelper::getServerTime(today, time);
    // Today is asked for up to the server's present time, an earlier day with a time of 0.
    return WantedDay() * china::DATE_UNIT + (WantedDay() == today ? time : 0);
}

void CDrawMarketAnalysisBase::ClearData() {
    for (chartlet::Series& series : m_series)
        series.values.clear();
    // A limit of 0 makes the axis flat, with a single line at the bottom.
    FitYAxis(0, 1);
    Redraw();
}

void CDrawMarketAnalysisBase::RequestData() {
    CancelRequest();
    if (WantedDay() == 0)
        return;
    // The id is stored before the request goes out, since replies are compared with it.
    m_requestId = m_wrapper->newRequestID();
    if (!Request(m_requestId, std::make_shared<Relay>(*this)).ok)
        CancelRequest();
}

void CDrawMarketAnalysisBase::CancelRequest() {
    // -1 means that no request is running. The id is reset along with the cancel, so a second call
    // does nothing.
    if (m_requestId >= 0)
        (*m_wrapper.*m_cancel)(std::exchange(m_requestId, -1));
}

// The lines stand at whole counts: a quarter of 10, 30 or 50 is none, a fifth is.
void CDrawMarketAnalysisBase::FitYAxis(double most, double step) {
    // Rounds up to the next step: 23 with step 10 gives 30 in five parts of 6, 130 with step 100
    // gives 200 in four parts of 50.
    const double limit = std::ceil(most / step) * step;
    m_axis.SetYAsixByLimitValue(0, limit, std::fmod(limit, 4) == 0 ? 4 : 5);
}

// --- The mouse

void CDrawMarketAnalysisBase::CloseCalendars(const CDatePickerCtrl* except) {
    for (const auto& picker : m_pickers) {
        if (picker.get() != except && picker->m_hWnd)
            picker->PostMessage(CDatePickerCtrl::c_hideCalendar);
    }
}

void CDrawMarketAnalysisBase::TellClicked() {
    CDrawBaseParam param;
    // The sender's id lets OnLayoutNotify tell the view's own notice from those of others.
    param.SetInt("this_addr", GetDiagramId());
    if (m_pRegionNode)
        m_pRegionNode->SendLayoutNotify(LAYOUT_SELECTION_TAKEN, &param);
}

void CDrawMarketAnalysisBase::OnDatePickerClicked(CDatePickerCtrl* picker) {
    CloseCalendars(picker);
    TellClicked();
}

int CDrawMarketAnalysisBase::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    CloseCalendars();
    TellClicked();
    // The box is set by DrawTitle, so it can be hit once the title has been drawn.
    if (m_helpBox.PtInRect(point))
        OpenHelp();  // last: the view may be gone afterwards
    return 0;
}

void CDrawMarketAnalysisBase::OpenHelp() {
    // A copy, since the view and its m_title may be gone while the dialog is being shown.
    const CString title = m_title;
    const char* page = title == "涨跌分布" ? "distribution.html" : title == "涨跌趋势" ? "trend.html" : "analysis.html";
    const CString path = GetModulePath() + "public/html/" + page;
    auto* browser = FindService<IWebpane>("Webpane.MainInterface");
    if (browser && m_pRegionNode && files::Exists(path.Str()))
        browser->ShowWebDialog(CWnd::FromHandle(m_pRegionNode->GetHWnd()), title, FileAddress(path.Str()).c_str());
}

void CDrawMarketAnalysisBase::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id != LAYOUT_SELECTION_TAKEN || !param || param->GetInt("this_addr", 0) == GetDiagramId())
        return;
    // Another view was clicked: its click takes away the cursor line, the tip and the open
    // calendars here.
    m_hoverIndex = -1;
    CloseCalendars();
    Redraw();
}

int CDrawMarketAnalysisBase::MouseMove(UINT, CPoint point, qxRefMouseMsg*) {
    CRect reach = m_axis.GetSeriesRect();
    // On an axis of points the last one lies on the right edge itself, which PtInRect leaves out;
    // the margin makes it reachable.
    reach.right += c_margin;
    const int index = reach.PtInRect(point) ? m_axis.GetIndexFromXAxisValue(point.x - reach.left) : -1;
    if (index < 0 && m_hoverIndex < 0)
        return 0;
    // Held to the values present: without data the result is -1 and no tip appears. The first
    // series stands for all, so they should be of equal length.
    m_hoverIndex = std::min<int>(index, static_cast<int>(m_series.front().values.size()) - 1);
    m_hoverY = point.y;
    Redraw();
    return 0;
}

// --- Drawing

int CDrawMarketAnalysisBase::Draw(CDC* dc) {
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(&m_rect);
    dc->FillSolidRect(&m_rect, PaperOf(*dc, c_background));
    dc->SetBkMode(TRANSPARENT);
    DrawTitle(dc);
    dc->SelectObject(&m_labelFont);
    m_axis.Draw(dc);
    DrawSeries(dc);
    dc->SetTextColor(InkOf(*dc, c_grey));
    if (CRect area = m_axis.GetSeriesRect(); m_series.front().values.empty()) {
        // An empty plot has two meanings: the request was answered without trouble and there is
        // nothing, or the answer is still due.
        const bool isAnswered = m_date != 0 && m_wrapper->getTrouble(m_requestId) == Trouble::none;
        dc->DrawText(isAnswered ? "暂无数据" : "正在加载", &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
    dc->SetTextColor(InkOf(*dc, c_white));
    DrawLegend(dc);
    // Comes last, as it lies over the lines and the legend.
    DrawTip(dc);
    dc->RestoreDC(saved);
    return 1;
}

void CDrawMarketAnalysisBase::DrawTitle(CDC* dc) {
    dc->SelectObject(&m_titleFont);
    dc->SetTextColor(InkOf(*dc, c_titleColor));
    const CPoint at(m_rect.left + c_margin, m_rect.top + c_margin);
    dc->TextOut(at.x, at.y, m_title);
    const auto icon = GetSkinPicture("Diagram\\TechKLine\\ques21.png");
    // Measured while the title font is still selected, so the icon sits right behind the text.
    m_helpBox = CRect(CPoint(at.x + dc->GetTextExtent(m_title).cx + 2 * c_margin, at.y - 1),
                      CSize(icon->GetWidth(), icon->GetHeight()));
    icon->Draw(*dc, m_helpBox);
    dc->SelectObject(&m_labelFont);
    dc->SetTextColor(c_troubleColor);
    CRect rest(m_helpBox.right + 2 * c_margin, at.y, m_rect.right, at.y + c_rowHeight);
    dc->DrawText(GetTroubleText(), &rest, DT_VCENTER | DT_SINGLELINE);
}

void CDrawMarketAnalysisBase::DrawSeries(CDC* dc) {
    for (const chartlet::Series& series : m_series)
        chartlet::DrawLine(dc, m_axis, series);
}

void CDrawMarketAnalysisBase::DrawLegend(CDC* dc) {
    const CRect row = LegendRow();
    int x = m_axis.GetSeriesRect().left;
    for (const chartlet::Series& series : m_series) {
        // -1 asks for the last value; an empty series shows "--".
        const CString text = series.name + " " + chartlet::WholeNumber(series.GetValue(-1));
        const CSize size = dc->GetTextExtent(text);
        dc->FillSolidRect(x, row.top + 3 + size.cy / 2, 20, 2, series.color);
        dc->TextOut(x + 23, row.top + 3, text);
        // 20 for the stroke, 3 before the text and 20 after it: a text 60 wide puts the next entry
        // 103 further on.
        x += 43 + size.cx;
    }
}

std::vector<CString> CDrawMarketAnalysisBase::GetTipLines() const {
    std::vector<CString> lines;
    // The index may stem from an earlier, longer set of labels, so it is checked again at each
    // drawing.
    if (m_hoverIndex < 0 || m_hoverIndex >= m_axis.GetXLabelCount())
        return lines;
    // On an axis of points the first line names the point, here its label; with slots the tip
    // starts with the values.
    if (!m_axis.GetOptions().hasSlots)
        lines.push_back(m_axis.GetXAxisLabel(m_hoverIndex).text);
    for (const chartlet::Series& series : m_series)
        lines.push_back(series.name + ":" + chartlet::WholeNumber(series.GetValue(m_hoverIndex)));
    return lines;
}

void CDrawMarketAnalysisBase::DrawTip(CDC* dc) {
    const std::vector<CString> lines = GetTipLines();
    if (lines.empty())
        return;
    const CRect area = m_axis.GetSeriesRect();
    const int x = m_axis.XOf(m_hoverIndex);
    dc->FillSolidRect(x, area.top, 1, area.Height(), m_axis.GetOptions().hoverColor);

    CSize line(0, 0);
    for (const CString& text : lines)
        line = CSize(std::max<int>(line.cx, dc->GetTextExtent(text).cx),
                     std::max<int>(line.cy, dc->GetTextExtent(text).cy));
    const CSize box(line.cx + 2 * c_margin, static_cast<int>(lines.size()) * line.cy + 2 * c_margin);
    CBitmap bitmap;
    // Made compatible with dc, not with tip: a new memory DC holds a monochrome bitmap and would
    // give one without colours.
    bitmap.CreateCompatibleBitmap(dc, box.cx, box.cy);
    CDC tip;
    tip.CreateCompatibleDC(dc);
    const int saved = tip.SaveDC();
    tip.SelectObject(&bitmap);
    tip.SelectObject(&m_labelFont);
    tip.FillSolidRect(0, 0, box.cx, box.cy, RGB(0, 0, 0));
    tip.SetTextColor(c_white);
    for (size_t i = 0; i < lines.size(); ++i)
        tip.TextOut(c_margin, c_margin + static_cast<int>(i) * line.cy, lines[i]);
    // The box stands to the right of the cursor line and changes to the left where it would pass
    // the edge.
    const int left = x + c_margin + box.cx > m_rect.right ? x - c_margin - box.cx : x + c_margin;
    // Moved up where it would pass the lower edge. The alpha of 180 out of 255 applies to the
    // whole box, text included.
    dc->AlphaBlend(left, std::min<int>(m_hoverY, m_rect.bottom - box.cy), box.cx, box.cy, &tip, 0, 0, box.cx, box.cy,
                   {AC_SRC_OVER, 0, c_tipAlpha, 0});
    // Takes the bitmap and the font out of the DC before the bitmap is destroyed; one that is
    // still selected cannot be deleted.
    tip.RestoreDC(saved);
}
