/*
 * Builds a table of captions and values from a form in the settings and keeps it filled from the
 * newest quote row. Forget prepares the table for a security and lays the form out anew when the
 * security or the level changed. Arriving rows are only stored, together with the arrows they give
 * rise to, and ShowTaken then writes the texts. Layout and filling share m_values, which ties cell
 * indexes to the configured cells, so it must be rebuilt whenever the cells are. CDrawRStockForm
 * chooses the form by type and level and adds after-hours figures.
 */
#include "reports/panels/QuoteForm.h"

#include <string_view>

#include "config/QuoteRightFormConfig.h"
#include "config/QuoteSys.h"
#include "diagram/foundation/DrawGraph.h"
#include "helpers/quotes/KnownQuote.h"
#include "outside/sharedon/TradeCalendar.h"
#include "reports/table/CellText.h"

namespace {

constexpr int c_arrowWidth = 8, c_tallestRow = 26;
constexpr int c_exchangeTraded = 10014;

IQXQuoteRightFormConfig* Forms() {
    return FindSettings(&IQXInterfaceMng::GetQuoteRightFormConfig);
}

// A missing column is answered like a missing cell, so callers have one pointer to test.
IQXQuoteRightFormCell* CellAt(IQXQuoteRightForm& form, int column, int row) {
    IQXQuoteRightFormColumn* cells = form.GetColumn(column);
    return cells ? cells->GetCell(row) : nullptr;
}

void HideFiveQuoteWnd() {
    if (IMainWnd* main = MainWnd())
        main->HideFiveQuoteWnd();
}

}  // namespace

CQuoteForm::CQuoteForm() {
    SetStyle(TABLE_SHARE_WIDTH | TABLE_SHARE_HEIGHT | 1);
    SetTableMargin(CRect(0, 6, 0, 0));
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    m_supportTrade = system && system->GetSupportTrade();
}

// The level is part of the form's name in CDrawRStockForm, so a change of it makes the built
// layout stale. Nothing is rebuilt here: the emptied m_builtFor makes the next Forget do it.
// Without parameters the level is the plain one.
int CQuoteForm::UpdateParam(IDrawBaseParam* param) {
    const bool level2 = param && param->GetInt("Level2", 0);
    if (level2 != m_level2)
        m_builtFor.reset();
    m_level2 = level2;
    return 1;
}

BOOL CQuoteForm::SetRect(CRect rect) {
    const BOOL changed = CLivePanel::SetRect(rect);
    // The limit is worked out from the table's new height, so it has to follow the base class, and
    // it is renewed even when that reports no change.
    LimitRowHeight();
    return changed;
}

// The rows share the height, but a form that has a whole screen's is not pulled apart.
void CQuoteForm::LimitRowHeight() {
    // Ten rows may take 260 pixels at most: a table 300 high gets rows of 26, while one 250 high
    // gets 0, which leaves the sharing of the height in force.
    SetRowHeight(GetTableRect().Height() > GetRowCount() * c_tallestRow ? c_tallestRow : 0);
}

void CQuoteForm::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_PAGE_LEFT)
        HideFiveQuoteWnd();
    CLivePanel::OnLayoutNotify(id, param);
}

void CQuoteForm::Forget() {
    // The old row goes first: without it nothing can be written into the cells, and the first new
    // row has nothing to be compared with, so it brings no arrow.
    m_quote.reset();
    // For the same security and level the cells stay and only their values are wiped. An emptied
    // m_builtFor equals no code and so forces the layout.
    if (m_builtFor != Code()) {
        HideFiveQuoteWnd();
        LoadFormLayout(FormName());
        LimitRowHeight();
        m_builtFor = Code();
    }
    ClearValueCells();
}

void CQuoteForm::LoadFormLayout(const char* name) {
    // Everything is emptied before the form is looked up. A null name or an unknown form thus
    // leaves an empty table, not the rows of the security before, and m_values never points at
    // removed cells.
    RemoveAllCell();
    SetRowCount(0);
    m_values.clear();
    IQXQuoteRightForm* form = name && Forms() ? Forms()->GetForm(name) : nullptr;
    if (!form)
        return;
    SetRowMinHeight(form->GetRowMinHeight());
    SetFixColCount(form->GetFixColCount());
    if (form->GetAlgorithmType() == 0)
        CreateGridCells(*form);
    else if (form->GetAlgorithmType() == 1)
        CreatePairCells(*form);
}

void CQuoteForm::CreateGridCells(IQXQuoteRightForm& form) {
    const int columns = form.GetColumnCount();
    int rows = form.GetRowCount();
    // One left-out field at the bottom of any column takes the whole last row away, for all
    // columns. The loop stops there, so 12 rows become 11 and not fewer.
    for (int column = 0; column < columns && rows > 0; ++column) {
        IQXQuoteRightFormCell* last = CellAt(form, column, rows - 1);
        if (last && IsFieldLeftOut(last->GetFieldId())) {
            --rows;
            break;
        }
    }
    // Cells are made column by column: with 5 rows, index 7 is row 2 of column 1. With no rows the
    // loop does not run, so nothing is divided by zero.
    for (int index = 0; index < columns * rows; ++index) {
        IQXQuoteRightFormCell* cell = CellAt(form, index / rows, index % rows);
        if (!cell) {
            // A gap in the form still gets an empty cell, or the indexes of all later cells would
            // move up and m_values would name the wrong ones.
            CreateCell("", 0, 0, 0, 0, 0, -1);
            continue;
        }
        CreateCell(cell->GetCaption(), cell->GetTextColorMask(), cell->GetTextFontMask(), ItemMask(*cell),
                   cell->GetCellBorderMask(), 0, -1);
        // A cell without a field is a mere caption and is not written again.
        if (cell->GetFieldId())
            m_values.push_back({index, cell->GetItemId(), cell});
    }
    SetColCount(columns);
    SetRowCount(rows);
}

// Each configured column is one cell: a caption and its value.
void CQuoteForm::CreatePairCells(IQXQuoteRightForm& form) {
    for (int column = 0; column < form.GetColumnCount(); ++column) {
        IQXQuoteRightFormCell *caption = CellAt(form, column, 0), *value = CellAt(form, column, 1);
        if (!caption || !value)
            continue;
        CArray<ItemConstructionStruct, const ItemConstructionStruct&> items;
        for (IQXQuoteRightFormCell* part : {caption, value}) {
            items.Add({"", static_cast<WORD>(part->GetTextColorMask()), static_cast<WORD>(part->GetTextFontMask()),
                       ItemMask(*part), part->GetWidthRatio(), 0});
        }
        // Incomplete pairs are skipped, so the index comes from the cells made so far and not from
        // the column. Item 0 is the caption, item 1 the value.
        const int index = GetCellCount();
        CreateCell(items, value->GetCellBorderMask(), -1);
        SetCellText(index, 0, caption->GetCaption(), 0, 0, 0, 0, FALSE);
        if (value->GetFieldId())
            m_values.push_back({index, 1, value});
    }
    if (form.GetInitColumnCount()) {
        SetColCount(form.GetInitColumnCount());
        SetRowCount(form.GetColumnCount());
    }
}

DWORD CQuoteForm::ItemMask(IQXQuoteRightFormCell& configured) const {
    // Forms() needs no test here: the configured cell came out of those settings.
    const bool selectable = m_supportTrade && Forms()->IsTextSelectField(configured.GetFieldId());
    return configured.GetItemMask() | (selectable ? DWORD{ITEM_SELECTABLE} : 0);
}

void CQuoteForm::ClearValueCells() {
    for (const auto& [cell, item, configured] : m_values) {
        SetCellText(cell, item, "-", configured->GetTextColorMask(), 0, 0, 0, FALSE);
        SetItemExtent(cell, item, ARROW_FLAT);
    }
}

void CQuoteForm::onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) {
    if (!result.ok || rows.size() != 1 || !IsKnownQuote(rows[0]))
        return;
    // The arrows compare the stored row with the new one, so they are set before it is replaced. A
    // refused, unknown or multiple answer leaves the last values standing.
    if (m_quote) {
        SetArrow(FIELD_BID_PRICE, m_quote->buyPrice[0], rows[0].buyPrice[0]);
        SetArrow(FIELD_ASK_PRICE, m_quote->sellPrice[0], rows[0].sellPrice[0]);
    }
    m_quote = rows[0];
}

void CQuoteForm::SetArrow(int field, double before, double now) {
    // A zero on either side means there is no price to compare, as when one side of the book is
    // empty. From 10.01 to 10.02 the arrow points up, and a next row with 10.02 makes it flat
    // again.
    const Arrow arrow = now == 0 || before == 0 || now == before ? ARROW_FLAT : now > before ? ARROW_UP : ARROW_DOWN;
    for (const auto& [cell, item, configured] : m_values) {
        if (configured->GetFieldId() == field)
            SetItemExtent(cell, item, arrow);
    }
}

void CQuoteForm::UpdateAllCells() {
    // FormatFieldValue and ColorOf read m_quote unchecked and rely on this test.
    if (!m_quote)
        return;
    IMainWnd* main = MainWnd();
    for (const auto& [cell, item, configured] : m_values) {
        const int field = configured->GetFieldId();
        const FieldValue value = FormatFieldValue(
            {field, configured->GetFormatDecimal(), static_cast<unsigned>(configured->GetFormatTextMask())});
        SetCellText(cell, item, value.text.c_str(), ColorOf(*configured, value), configured->GetTextFontMask(), 0, 0,
                    FALSE);
        if (main)
            main->SetFiveQuoteFieldText(field, value.text.c_str());
    }
}

WORD CQuoteForm::ColorOf(IQXQuoteRightFormCell& configured, const FieldValue& value) const {
    const std::string_view with = configured.GetColorWith() ? configured.GetColorWith() : "";
    if (with != "close" && with != "0" && with != "1")
        return configured.GetTextColorMask();
    if (value.text == " -")
        return COLOR_LEVEL;
    // The setting names what the value is measured against: "close" the previous close, "0" zero
    // and "1" one, the last two coming from the comparison itself as 0 or 1. A ratio of 1.2 under
    // "1" is therefore coloured as above its mark.
    return ColorAgainst(value.value, with == "close" ? m_quote->preClose : with == "1");
}

// The arrows stand outside their cells, where DrawSelf cannot paint.
int CQuoteForm::Draw(CDC* dc) {
    if (!CDrawTableBase::Draw(dc))
        return 0;
    for (const auto& [cell, item, configured] : m_values) {
        const int64_t arrow = GetItemExtent(cell, item);
        // Only cells of the second column show an arrow. It starts at the cell's right edge and a
        // quarter down: a cell from 100 to 124 gets one from 106 to 124.
        if (arrow == ARROW_FLAT || GetColumn(cell) != 1)
            continue;
        const CRect place = GetCellRect(cell);
        if (place.IsRectEmpty())
            continue;
        const bool up = arrow == ARROW_UP;
        CDrawGraph::DrawArrow(
            dc, CRect(place.right, place.top + place.Height() / 4, place.right + c_arrowWidth, place.bottom),
            DrawTool::GetColor(up ? COLOR_RISE : COLOR_FALL), up ? 0x10001 : 0x10000);
    }
    return 1;
}

const char* CDrawRStockForm::FormName() const {
    // Indexes and blocks have one form whatever the level. Types not named here share the stock
    // forms.
    switch (Code().type) {
        case common::TYPE_FUND:
            if (m_codeProperty.fundInvestType == c_exchangeTraded)
                return m_level2 ? "etf_stock_level2" : "etf_stock_level1";
            return m_level2 ? "fund_level2" : "fund_level1";
        case common::TYPE_INDEX:
            return "stock_level1_index";
        case common::TYPE_BOND:
            return m_level2 ? "bond_level2" : "bond_level1";
        case common::TYPE_BLOCK:
            return "stock_level1_httpindex";
    }
    return m_level2 ? "stock_level2" : "stock_level1_Ex";
}

bool CDrawRStockForm::IsAfterHoursCapable() const {
    return TradesAfterHours(m_codeProperty);
}

bool CDrawRStockForm::IsAfterHoursShown() const {
    return IsAfterHoursCapable() && !common::ITradeCalendar::instance()->isTradingNow();
}

bool CDrawRStockForm::IsFieldLeftOut(int field) const {
    return (field == FIELD_AFTER_HOURS_VOLUME || field == FIELD_AFTER_HOURS_AMOUNT) && !IsAfterHoursCapable();
}

FieldValue CDrawRStockForm::FormatFieldValue(FieldFormat format) const {
    const bool isAfterHours = format.field == FIELD_AFTER_HOURS_VOLUME || format.field == FIELD_AFTER_HOURS_AMOUNT;
    // The after-hours row is passed on only for its own two fields and only outside trading. In
    // all other cases the formatter gets null.
    return StockFieldValue(format, *m_quote, isAfterHours && IsAfterHoursShown() ? &m_afterHours : nullptr,
                           m_codeProperty);
}

void CDrawRStockForm::subscribeData() {
    // The figures of the security before must not stand until the first new row. After-hours data
    // is asked for only when the quote request was accepted.
    m_afterHours = {};
    if (m_feed.SubscribeQuote(Code()) >= 0 && IsAfterHoursCapable())
        m_feed.SubscribeAfterHours(Code());
}

void CDrawRStockForm::onRealTimeAfterHours(int, const common::Result& result,
                                           const std::vector<common::AfterHoursQuote>& rows) {
    if (result.ok && !rows.empty())
        m_afterHours = rows[0];
}

int CDrawRStockForm::RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) {
    constexpr DWORD selectableText = 16;
    const int handled = CQuoteForm::RButtonDown(flags, point, view, nullptr);
    const int cell = GetActiveCellID();
    CString text;
    if ((GetSignal() & selectableText) && GetCellText(cell, 0, text) > 0.0001 && Code().type == common::TYPE_STOCK)
        ResetCell(cell);
    return handled;
}
