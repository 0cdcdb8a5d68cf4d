/*
 * Shows the newest trades of m_trades, the oldest of them in the top row, with as many rows as the
 * height holds. Arriving trades only join the list, in a way each derived class decides, and
 * ShowTaken then rewrites every row from it. FirstShown turns a row into an index of the list, so
 * the same trades can be shown again after a resize without a new request. Rows are made anew when
 * their number or the security changes.
 */
#include "reports/panels/TickList.h"

#include <algorithm>

#include "config/QuoteSys.h"
#include "diagram/foundation/QXCalculate.h"
#include "helpers/quotes/MergeByTime.h"
#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/mfc/Dc.h"
#include "reports/table/CellText.h"

namespace {

constexpr int c_rowHeight = 20, c_rowsWithoutRoom = 10;
// It replaces the five characters of hours and minutes, and DrawSelf knows such a row by this very
// text.
constexpr const char* c_sameMinute = "         ";
constexpr UINT c_titleText = 4208;
constexpr WORD c_figureFont = 2, c_timeFont = 4;
constexpr DWORD c_priceFlags = ITEM_MARK_ROOM | ITEM_RIGHT;

}  // namespace

CTickList::CTickList() {
    // The height is not shared out: every row is c_rowHeight high, which RowsThatFit and MouseDown
    // count on when they divide by it.
    SetStyle(TABLE_SELECT_ONE | TABLE_SHARE_WIDTH | 1);
    SetTableMargin(CRect(0, 6, 0, 0));
    SetRowHeight(c_rowHeight);
    SetColCount(1);
}

int CTickList::Create(IDrawBaseParam* param) {
    CreateTitle(257)->AddTextItem(LanguageText(c_titleText), 0x40, 0, 1.0);
    return UpdateParam(param);
}

BOOL CTickList::SetRect(CRect rect) {
    if (!CTradeTable::SetRect(rect))
        return FALSE;
    // A resize that leaves the number of rows alone keeps the cells. Otherwise they are made empty
    // and filled at once from the stored trades.
    if (RowsThatFit() != GetRowCount()) {
        CreateNormal();
        ShowStoredTicks();
    }
    return TRUE;
}

int CTickList::MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) {
    const int row = (point.y - GetTableRect().top) / c_rowHeight;
    // A press below the last trade is swallowed, so an empty row cannot be selected. With 3
    // trades, a press 70 pixels down falls on row 3 and goes no further.
    return row < RowsUsed() ? CTradeTable::MouseDown(flags, point, nullptr) : 1;
}

void CTickList::Forget() {
    CTradeTable::Forget();
    // The columns of a row can depend on the market of the security, so the rows are made anew and
    // not just emptied.
    CreateNormal();
}

int CTickList::RowsThatFit() const {
    const int rows = GetTableRect().Height() / c_rowHeight;
    // A height of 405 gives 20 rows. One of 15 gives none, and ten are made instead so that the
    // list has cells before it has room.
    return rows < 1 ? c_rowsWithoutRoom : rows;
}

int CTickList::RowsUsed() const {
    return static_cast<int>(std::min<size_t>(m_trades.size(), GetRowCount()));
}

void CTickList::CreateNormal() {
    const int rows = RowsThatFit();
    g_logger.Debug("分笔单元格创建函数 行数 %d", rows);
    RemoveAllCell();
    for (int row = 0; row < rows; ++row)
        CreateRow(row);
    SetRowCount(rows);
}

void CTickList::ShowStoredTicks() {
    // With 500 trades and 20 rows all rows are used and row 0 shows trade 480. With 3 trades only
    // rows 0 to 2 are, and the rest are made anew to lose what they held.
    const int used = RowsUsed();
    for (int row = 0; row < GetRowCount(); ++row) {
        if (row < used)
            WriteRow(row, FirstShown() + row);
        else
            CreateRow(row);
    }
    if (used > 0)
        SelectNewest();
}

// A selection on the newest trade goes on with the trades.
void CTickList::SelectNewest() {
    const int selected = GetLastActiveRow();
    // The selection is compared with the newest row of the last writing, so m_newestRow is
    // replaced only afterwards. With row 2 of three selected, a fourth trade moves the selection
    // to row 3, while a selection on row 1 stays there.
    const bool follows = selected < 0 || selected >= m_newestRow;
    m_newestRow = RowsUsed() - 1;
    if (follows)
        SetActiveRow(m_newestRow);
}

CDrawRTick::CDrawRTick() {
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    m_supportTrade = system && system->GetSupportTrade();
}

int CDrawRTick::UpdateParam(IDrawBaseParam* param) {
    m_isBlock = param && param->GetInt("IsBlock", 0);
    m_date = 0;
    return 1;
}

void CDrawRTick::SetCodeProperty(const common::CodeProperty* security) {
    // This has to come before the base class takes the new security, while Code() still answers
    // the old one. Another security starts with today, which is 0.
    if (security && security->code != Code())
        m_date = 0;
    CTickList::SetCodeProperty(security);
}

void CDrawRTick::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id != LAYOUT_HISTORY_DAY || !param)
        return CTickList::OnLayoutNotify(id, param);
    const int asked = param->GetInt("Date", 0);
    // Today is kept as 0, so a request for today's date while today is shown changes nothing and
    // does not start the list again.
    const int date = asked == TimeHelper::getServerDate() ? 0 : asked;
    if (date == m_date)
        return;
    m_date = date;
    Restart();
}

void CDrawRTick::AddTrade(const common::DealTick& trade) {
    // The times are in milliseconds and compared by whole seconds: 34200250 and 34200900 both give
    // 34200, so the later trade takes the row of the earlier. Only the last entry is looked at,
    // which relies on trades arriving in order.
    if (!m_trades.empty() && m_trades.back().time / 1000 == trade.time / 1000)
        m_trades.back() = trade;
    else
        m_trades.push_back(trade);
}

void CDrawRTick::CreateRow(int row) {
    // The count of trades takes its room from the price, whose share falls from 0.4 to 0.3.
    const bool withCount = Code().market == common::MARKET_SZ && !m_isBlock;
    CreateTradeCell({{0.3, COLOR_HEADER, c_timeFont, ITEM_LEFT},
                     {withCount ? 0.3 : 0.4, 0, c_figureFont, c_priceFlags | (m_supportTrade ? ITEM_SELECTABLE : 0u)},
                     {0.2, COLOR_AMOUNT, c_figureFont, ITEM_RIGHT},
                     {0.2, COLOR_VOLUME, c_figureFont, ITEM_RIGHT}},
                    withCount, 0, row);
}

// Hours and minutes stand in the top row and where a minute begins.
void CDrawRTick::WriteRow(int row, size_t trade) {
    std::string time = TimeText(m_trades[trade]);
    // Below the top row there is always a trade before this one, since the index is at least the
    // row. After 09:31:02, the trade of 09:31:05 keeps only ":05" behind the blanks.
    if (row > 0 && MinuteOf(m_trades[trade]) == MinuteOf(m_trades[trade - 1]))
        time.replace(0, 5, c_sameMinute);
    Write(row, TIME, time);
    WriteFigures(row, m_trades[trade]);
}

// Seconds stand under seconds, however wide the font's blanks are.
BOOL CDrawRTick::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    const CDrawItem* drawn = GetItem(cell, item);
    CFont* font = DrawTool::GetFont(c_timeFont, false);
    if (item == TIME && drawn && font && drawn->text.starts_with(c_sameMinute)) {
        dc->SelectObject(font);
        // The text is moved by the difference of the two widths, measured in the font it is drawn
        // with: if "00:00" takes 40 pixels and the blanks 36, it starts 4 further right.
        rect.left += dc->GetTextExtent("00:00").cx - dc->GetTextExtent(c_sameMinute).cx;
    }
    return CTickList::DrawSelf(dc, cell, item, rect);
}

void CDrawRQSZZTick::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    common::CodeID code;
    // A page or web notice that names another, known security is turned into a request of this
    // list's own. The same or an unknown one goes to the base class.
    if ((id == LAYOUT_PAGE_STOCK || id == LAYOUT_WEB_REFRESH) && param && param->GetCodeID(code).ok && code != Code()) {
        if (const auto security = PropertyOf(code)) {
            GetRequestData(nullptr, security.get(), FALSE);
            return;
        }
    }
    CTickList::OnLayoutNotify(id, param);
}

// A push with the time of the newest trade is a newer state of it; in a history such trades are many.
void CDrawRQSZZTick::AddTrade(const common::DealTick& trade) {
    ReplaceOrAppendNewer(m_trades, trade);
}

void CDrawRQSZZTick::CreateRow(int row) {
    CreateTradeCell({{0.3, COLOR_HEADER, c_timeFont, ITEM_LEFT},
                     {0.4, 0, c_figureFont, c_priceFlags},
                     {0.3, COLOR_AMOUNT, c_figureFont, ITEM_RIGHT}},
                    false, 0, row);
}

void CDrawRQSZZTick::WriteRow(int row, size_t trade) {
    const common::CodeProperty& security = Security();
    const double price = m_trades[trade].price, close = security.preClose;
    // The mark tells the step from the trade before, even when that one is above the top row, and
    // the first trade's step from the previous close. The colour always compares with the close:
    // at a close of 10.00, a fall from 10.20 to 10.10 has a fall mark and the colour of a gain.
    const int step = CQXCalculate::Compare(price, trade > 0 ? m_trades[trade - 1].price : close);
    const DWORD mark = step > 0 ? ITEM_RISE_MARK : step < 0 ? ITEM_FALL_MARK : 0u;
    Write(row, TIME, TimeText(m_trades[trade]));
    // The marks not wanted are cleared by name, or a row would keep the one of the trade it showed
    // before.
    Write(row, PRICE, NumberText(price, security.priceUnit, security.decimals, 0), ColorAgainst(price, close), mark,
          (ITEM_RISE_MARK | ITEM_FALL_MARK) & ~mark);
    // A lot size of 0 counts as 1. A volume of 1500000 in lots of 100 is 15000 lots, which passes
    // 10000 and gets two decimals.
    const double lots = m_trades[trade].volume / std::max(1, security.lotSize);
    Write(row, VOLUME, NumberText(lots, 1, lots >= 10000 ? 2 : 0, VF_UNIT_10K), COLOR_LEVEL);
}

BOOL CDrawRQSZZTick::SetActiveRow(int row) {
    if (row >= RowsUsed() || !CTickList::SetActiveRow(row))
        return FALSE;
    // With 500 trades in 20 rows, row 18 is trade 498, so "Begin" carries the volume of trade 499
    // and "Count" that of 498. Both are whole lots, rounded down: 250 shares in lots of 100 give
    // 2.
    const size_t selected = FirstShown() + row;
    double later = 0;
    for (size_t trade = selected + 1; trade < m_trades.size(); ++trade)
        later += m_trades[trade].volume;
    const int lotSize = std::max(1, Security().lotSize);
    const auto lots = [lotSize](double shares) { return std::to_string(static_cast<int64_t>(shares / lotSize)); };
    CDrawBaseParam param;
    param.SetString("Begin", lots(later).c_str());
    param.SetString("Count", lots(m_trades[selected].volume).c_str());
    if (m_pRegionNode)
        m_pRegionNode->SendLayoutNotify(LAYOUT_TICK_SELECTED, &param);
    return TRUE;
}
