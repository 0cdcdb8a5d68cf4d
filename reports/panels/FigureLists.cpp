#include "reports/panels/FigureLists.h"

#include <iterator>
#include <ranges>

#include "config/ReportColumn.h"
#include "diagram/foundation/QXCalculate.h"
#include "helpers/quotes/KnownQuote.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/sharedon/TimeHelper.h"
#include "reports/panels/FormFields.h"
#include "reports/table/CellText.h"

namespace {

enum : int {
    c_upperLimitText = 4253,
    c_lowerLimitText = 4254,
    c_priceToEarningsText = 4255,
    c_priceToBookText = 4256,
    c_turnoverText = 4264,
    c_floatingSharesText = 4356,
    c_amountText = 4357,
    c_dealsText = 4358,
    c_volumePerDealText = 4359,
    c_amountPerDealText = 4360,
    c_volumePerMinuteText = 4361,
    c_amountPerMinuteText = 4362,
    c_yuanText = 10054,
    c_bonusSharesText = 10201,
    c_rightsSharesText = 10202,
    c_rightsPriceText = 10203,
    c_dividendText = 10204,
};

constexpr WORD c_font = 3;
constexpr int c_askAgain = 5 * 60 * 1000;  // the service may have been away

constexpr int c_financeFields[] = {50002, 40001, 40003, 50006, 50028, 50033, 50009, 40009, 40013, 40017,
                                   40004, 40005, 40018, 50015, 50016, 50017, 50018, 50019, 50020, 50023,
                                   50008, 50022, 50030, 50031, 50032, 50040, 50034, 50004, 50005, 50010};
constexpr UINT c_valueCaptions[] = {c_upperLimitText,    c_lowerLimitText,      c_priceToEarningsText,
                                    c_priceToBookText,   c_turnoverText,        c_floatingSharesText,
                                    c_amountText,        c_dealsText,           c_volumePerDealText,
                                    c_amountPerDealText, c_volumePerMinuteText, c_amountPerMinuteText};

void MakeScrolledList(CDrawTableBase& table, int rowHeight) {
    table.SetStyle(TABLE_SHARE_WIDTH | 1);
    table.SetRowHeight(rowHeight);
    table.CreateVerScroll(33);
}

// Captions at the left, room for their values at the right.
void CreateCaptions(CDrawTableBase& table, const std::vector<CString>& captions) {
    for (const CString& caption : captions)
        table.CreateCell(caption, COLOR_HEADER, c_font, ITEM_LEFT, 0, 0, -1);
    for (size_t row = 0; row < captions.size(); ++row)
        table.CreateCell("", COLOR_HEADER, c_font, ITEM_RIGHT, 0, 0, -1);
    table.SetColCount(2);
    table.SetRowCount(static_cast<int>(captions.size()));
}

void WriteValue(CDrawTableBase& table, int row, const std::string& text) {
    table.SetCellText(CPoint(1, row), 0, text.empty() ? " -" : text.c_str(), 0, 0, 0, 0, FALSE);
}

}  // namespace

CFetchedList::CFetchedList() : CSecurityPage(c_askAgain) {
    MakeScrolledList(*this, 22);
}

int CFetchedList::GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) {
    if (!security || security->code.code.empty())
        return 0;
    SetCodeProperty(security);
    return CSecurityPage::GetRequestData(collector, security, force);
}

void CDrawRFinance::BuildFinanceCells() {
    IQxReportColProp* columns = FindSettings(&IQXInterfaceMng::GetColumnProperty);
    std::vector<CString> captions;
    for (const int field : c_financeFields) {
        const TableColProperty* column = columns ? columns->GetColumnInfo(field) : nullptr;
        captions.emplace_back(column ? column->title : "");
    }
    CreateCaptions(*this, captions);
}

CRefresher::Load CDrawRFinance::MakeLoad() {
    if (Code().code.empty())
        return {};
    return [this, code = Code()]() -> CRefresher::Show {
        std::shared_ptr<common::FinanceData> figures;
        if (!ICodePropertyMng::instance()->getStockFinanceData(code, figures).ok)
            return {};
        return [this, figures] { ShowFigures(figures.get()); };
    };
}

void CDrawRFinance::ShowFigures(const common::FinanceData* figures) {
    for (int row = 0; row < std::ssize(c_financeFields); ++row) {
        char text[64] = {};
        CQXCalculate::GetTextByID(c_financeFields[row], figures, text);
        WriteValue(*this, row, text);
    }
    Redraw();
}

CString ExitRightText(const common::ExcludeRightInfo& event) {
    const struct {
        double value;
        int text;
        bool isMoney;
    } parts[] = {{event.bonusShares * 10, c_bonusSharesText, false},
                 {event.rightsShares * 10, c_rightsSharesText, false},
                 {event.rightsPrice, c_rightsPriceText, true},
                 {event.cashDividend * 10, c_dividendText, true}};
    CString text;
    text.Format(" %02d/%02d/%02d", event.date / 10000 % 100, event.date / 100 % 100, event.date % 100);
    for (const auto& part : parts) {
        if (part.value == 0)
            continue;
        CString number;
        number.Format("%.3f", part.value);
        text += " " + FillIn(QuoteText(part.text), number);
        if (part.isMoney)
            text += SystemText(c_yuanText);
    }
    return text;
}

CRefresher::Load CDrawExitRight::MakeLoad() {
    if (Code().code.empty())
        return {};
    return [this, code = Code()]() -> CRefresher::Show {
        std::vector<common::ExcludeRightInfo> events;
        if (!ICodePropertyMng::instance()->getExitRightInfo(code, events).ok)
            return {};
        return [this, events] { ShowEvents(events); };
    };
}

void CDrawExitRight::ShowEvents(const std::vector<common::ExcludeRightInfo>& events) {
    RemoveAllCell();
    for (const common::ExcludeRightInfo& event : events | std::views::reverse)
        CreateCell(ExitRightText(event), COLOR_HEADER, c_font, ITEM_LEFT, 0, 0, -1);
    SetColCount(1);
    SetRowCount(static_cast<int>(events.size()));
    Redraw();
}

CDrawRValue::CDrawRValue() {
    MakeScrolledList(*this, 20);
    BuildValueCells();
}

void CDrawRValue::BuildValueCells() {
    std::vector<CString> captions;
    for (const UINT text : c_valueCaptions)
        captions.push_back(LanguageText(text));
    CreateCaptions(*this, captions);
}

void CDrawRValue::onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) {
    if (result.ok && rows.size() == 1)
        ShowQuote(rows[0]);
}

// No record counts the day's trades, so three rows stay without a value.
void CDrawRValue::ShowQuote(const common::TableQuote& quote) {
    const auto limit = [&](int field) {
        return StockFieldValue({field, -1, VF_ZERO_DASH}, quote, nullptr, m_codeProperty).text;
    };
    const auto figure = [](double value, unsigned flags) { return NumberText(value, 1, 2, flags | VF_ZERO_DASH); };
    const auto per = [](double value, double count) { return count > 0 ? value / count : 0; };
    const int minutes = quote.quoteTime ? TimeHelper::getOpenMinute(quote.quoteTime) : 0;
    const std::string values[] = {
        limit(FIELD_LIMIT_UP),
        limit(FIELD_LIMIT_DOWN),
        figure(quote.peRatio, 0),
        figure(quote.pbRatio, 0),
        IsKnownQuote(quote) ? StockFieldValue({FIELD_TURNOVER, 2, 0}, quote, nullptr, m_codeProperty).text : "",
        figure(per(quote.floatMarketValue, quote.latest / m_codeProperty.priceUnit), VF_AUTO_UNIT),
        figure(quote.amount, VF_AUTO_UNIT),
        "",
        "",
        "",
        figure(per(per(static_cast<double>(quote.volume), m_codeProperty.lotSize), minutes), VF_AUTO_UNIT),
        figure(per(quote.amount, minutes), VF_AUTO_UNIT),
    };
    for (int row = 0; row < std::ssize(values); ++row)
        WriteValue(*this, row, values[row]);
}
