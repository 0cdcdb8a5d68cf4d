#include "reports/table/CellText.h"

#include <cmath>
#include <cstring>

#include "diagram/foundation/QXCalculate.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/sharedon/TradeCalendar.h"
#include "reports/Services.h"
#include "reports/table/Columns.h"

namespace {

constexpr WORD c_arrowFont = 1, c_codeFont = 8, c_nameFont = 9;
constexpr unsigned c_withUnit = VF_AUTO_UNIT | VF_ZERO_DASH;
constexpr unsigned c_rate = VF_PERCENT | VF_ZERO_DECIMALS;

CellText Unaligned(CellText cell) {
    cell.align = 0;
    return cell;
}

class CellWriter {
public:
    explicit CellWriter(const RowFigures& figures)
        : m_figures(figures), m_quote(figures.quote), m_security(figures.property ? *figures.property : c_unknown) {}

    std::optional<CellText> Identity(int column) const;
    std::optional<CellText> Trading(int column) const;
    std::optional<CellText> OrderBook(int column) const;
    std::optional<CellText> Valuation(int column) const;
    std::optional<CellText> Members(int column) const;

private:
    inline static const common::CodeProperty c_unknown;

    CellText Price(double value, WORD color) const {
        const bool isScaled = m_quote.code.market != common::MARKET_EX;
        return {NumberText(value, isScaled ? m_security.priceUnit : 1, m_security.decimals, VF_ZERO_DASH), color};
    }
    CellText Price(double value) const { return Price(value, ColorAgainst(value, m_quote.preClose)); }
    CellText Lots(uint64_t shares, WORD color, unsigned flags = c_withUnit) const {
        return {NumberText(static_cast<double>(shares), m_security.lotSize, 2, flags), color};
    }
    static CellText Plain(double value, WORD color, unsigned flags = VF_ZERO_DASH) {
        return {NumberText(value, 1, 2, flags), color};
    }
    static CellText Signed(double value, unsigned flags = VF_ZERO_DASH) {
        return Plain(value, ColorAgainst(value, 0), flags);
    }
    static CellText Count(uint32_t count, WORD color) { return {NumberText(count, 1, 0, VF_ZERO_DASH), color}; }
    static CellText Member(const std::string& text, WORD font) {
        return {text.empty() ? "--" : text, COLOR_NAME, font, ITEM_CENTER};
    }
    // A rate of 0 is a figure only when there is a previous close.
    CellText Rate(double value, WORD color, unsigned flags) const {
        const bool known = std::fabs(m_quote.preClose) >= 0.005 || std::fabs(value) >= 0.005;
        return known ? Plain(value, color, flags) : CellText{"-", color};
    }
    CellText Arrow() const;
    CellText Industry() const;
    CellText Watch() const;
    CellText Finance(int column) const;
    bool AwaitsAfterHours() const;

    const RowFigures& m_figures;
    const TableQuoteEx& m_quote;
    const common::CodeProperty& m_security;
};

CellText CellWriter::Arrow() const {
    const WORD color = m_quote.latest == 0 ? WORD(COLOR_LEVEL) : ColorAgainst(m_quote.latest, m_quote.preClose);
    if (color == COLOR_LEVEL)
        return {" ", color, c_arrowFont};
    return {LanguageText(color == COLOR_RISE ? 4854 : 4855).Str(), color, c_arrowFont};
}

CellText CellWriter::Industry() const {
    common::CodeID block;
    ISystemBlockManager::instance()->getStockBusinessBlockInfo(m_quote.code, block);
    const auto industry = PropertyOf(block);
    return {industry ? industry->name : " -", COLOR_NAME, c_nameFont, ITEM_CLIPPED};
}

CellText CellWriter::Watch() const {
    const int state = m_quote.code.type == common::TYPE_STOCK ? m_figures.watchState : WATCH_UNKNOWN;
    return {state == WATCH_ON    ? "编辑盯盘"
            : state == WATCH_OFF ? "+添加盯盘"
                                 : "",
            COLOR_VOLUME, c_nameFont, ITEM_CENTER};
}

CellText CellWriter::Finance(int column) const {
    char text[64] = {};
    CQXCalculate::GetTextByID(column, m_figures.finance, text);
    return {*text ? text : " -", COLOR_RATIO, 0, 0};
}

// Two boards trade at a fixed price after the close; until then they have no such figures.
bool CellWriter::AwaitsAfterHours() const {
    const bool hasSession = m_security.boardCode == 216003 || m_security.boardCode == 216011;
    return hasSession && m_quote.code.type == common::TYPE_STOCK && common::ITradeCalendar::instance()->isTradingNow();
}

std::optional<CellText> CellWriter::Identity(int column) const {
    const bool known = m_figures.property != nullptr;
    switch (column) {
        case COLUMN_NUMBER:
            return CellText{std::to_string(m_figures.row), COLOR_HEADER, 2, ITEM_CENTER};
        case COLUMN_ARROW:
            return Arrow();
        case COLUMN_CODE:
            return CellText{known ? m_security.code.code : m_quote.code.code, COLOR_CODE, c_codeFont, ITEM_LEFT};
        case COLUMN_NAME:
            return CellText{known ? m_security.name : "-", m_figures.ownGroup ? COLOR_OWN_NAME : COLOR_NAME, c_nameFont,
                            ITEM_CLIPPED | ITEM_LEFT};
        case 32:
            return Industry();
        case COLUMN_RECEIPT: {
            const bool marked = m_security.code.type == common::TYPE_STOCK && m_security.marginTrading >= 1 &&
                                m_security.marginTrading <= 3;
            return CellText{marked ? "R" : "", COLOR_RECEIPT, 2, 0};
        }
        case COLUMN_WATCH:
            return Watch();
    }
    return {};
}

std::optional<CellText> CellWriter::Trading(int column) const {
    switch (column) {
        case 5:
            return Price(m_quote.preClose, COLOR_LEVEL);
        case 6:
            return Price(m_quote.open);
        case 7:
            return Price(m_quote.high);
        case 8:
            return Price(m_quote.low);
        case 9:
            return Price(m_quote.latest);
        case 10:
            return Lots(m_quote.volume, COLOR_VOLUME);
        case COLUMN_AMOUNT:
            return Plain(m_quote.amount, COLOR_AMOUNT, c_withUnit);
        case 17:
            return Lots(m_quote.lastVolume, COLOR_VOLUME);
        case 18:
            return Lots(m_quote.innerVolume, COLOR_FALL);
        case 19:
            return Lots(m_quote.outerVolume, COLOR_RISE);
        case 20:
            return Rate(m_quote.riseSpeed, ColorAgainst(m_quote.riseSpeed, 0), VF_PERCENT);
        case 22:
            return Price(m_quote.averagePrice);
        case 23:
            return Price(m_quote.change, ColorAgainst(m_quote.change, 0));
        case 24:
            return Rate(m_quote.amplitude, COLOR_LEVEL, c_rate);
        case COLUMN_CHANGE_RATE:
            return Rate(m_quote.changeRate, ColorAgainst(m_quote.changeRate, 0), c_rate);
        case 28:
            return Plain(m_quote.volumeRatio, COLOR_RATIO);
        case 30:
            return AwaitsAfterHours() ? Plain(0, COLOR_AMOUNT)
                                      : Plain(m_quote.afterHoursAmount, COLOR_AMOUNT, VF_AUTO_UNIT | VF_ZERO_DECIMALS);
        case 31:
            return AwaitsAfterHours() ? Lots(0, COLOR_VOLUME)
                                      : Lots(m_quote.afterHoursVolume, COLOR_VOLUME, VF_AUTO_UNIT | VF_ZERO_DECIMALS);
        case 10021:
            return Unaligned(Lots(0, COLOR_AMOUNT));
        case 10022: {  // servers send impossible limits for securities that have none
            const bool none = m_quote.limitUpPrice / m_security.priceUnit >= 999999990;
            return Unaligned(Price(none ? 0 : m_quote.limitUpPrice, COLOR_RISE));
        }
        case 10023: {
            const bool none = m_quote.limitDownPrice / m_security.priceUnit <= 0.01;
            return Unaligned(Price(none ? 0 : m_quote.limitDownPrice, COLOR_FALL));
        }
        case 10033:
            return Plain(m_quote.turnoverRate, COLOR_RATIO, VF_PERCENT | VF_ZERO_DASH);
    }
    return {};
}

std::optional<CellText> CellWriter::OrderBook(int column) const {
    switch (column) {
        case 12:
            return Lots(m_quote.totalBuyVolume, COLOR_BID);
        case 13:
            return Lots(m_quote.totalSellVolume, COLOR_ASK);
        case 14:
            return Price(m_quote.buyPrice[0]);
        case 15:
            return Price(m_quote.sellPrice[0]);
        case 26:
            return Signed(m_quote.orderRatio);
        case 27:
            return CellText{NumberText(m_quote.orderDiff, 1, 0, VF_ZERO_DASH), ColorAgainst(m_quote.orderDiff, 0)};
    }
    if (column < 10001 || column > 10020)
        return {};
    const int level = (column - 10001) % 5;
    if (column <= 10005)
        return Price(m_quote.buyPrice[level]);
    if (column <= 10010)
        return Lots(m_quote.buyVolume[level], COLOR_BID);
    return column <= 10015 ? Price(m_quote.sellPrice[level]) : Lots(m_quote.sellVolume[level], COLOR_ASK);
}

std::optional<CellText> CellWriter::Valuation(int column) const {
    switch (column) {
        case 10034:
            return Signed(m_quote.peRatio);
        case 10035:
            return Plain(m_quote.pbRatio, COLOR_RATIO);
        case 10037:
            return Plain(m_quote.floatMarketValue, COLOR_RISE, c_withUnit);
        case 10038:
            return Plain(m_quote.totalMarketValue, COLOR_RISE, c_withUnit);
        case 21001:
            return Plain(0, COLOR_RISE);
        case 21002:  // a bond's interest comes in the field of a fund's net value, in currency
            return Price(m_quote.latest == 0 ? 0 : m_quote.latest + m_quote.iopv * m_security.priceUnit, COLOR_LEVEL);
        case 23001:
            return Plain(m_quote.iopv, COLOR_VOLUME);
    }
    return IsFinanceColumn(column) ? std::optional(Finance(column)) : std::nullopt;
}

std::optional<CellText> CellWriter::Members(int column) const {
    const auto name = [](const auto& field) { return std::string(field, strnlen(field, sizeof field)); };
    switch (column) {
        case 20001:
            return Count(m_quote.upCount, COLOR_RISE);
        case 20002:
            return Count(m_quote.downCount, COLOR_FALL);
        case 20005:
            return Count(m_quote.limitUpCount, COLOR_RISE);
        case 20006:
            return Count(m_quote.limitDownCount, COLOR_FALL);
        case 20009:
            return Count(m_quote.flatCount, COLOR_LEVEL);
        case 20017:
            return Member(name(m_quote.leadingName), c_nameFont);
        case 20018:
            return Signed(m_quote.leadingChangeRate, c_rate);
        case 20019:
            return Member(name(m_quote.laggingName), c_nameFont);
        case 20020:
            return Signed(m_quote.laggingChangeRate, c_rate);
        case 20023:
            return Member(m_quote.leadingCode.code, c_codeFont);
        case 20024:
            return Member(m_quote.laggingCode.code, c_codeFont);
    }
    return {};
}

}  // namespace

std::optional<CellText> FormatCell(int column, const RowFigures& figures) {
    const CellWriter writer(figures);
    for (const auto topic : {&CellWriter::Trading, &CellWriter::Identity, &CellWriter::OrderBook,
                             &CellWriter::Valuation, &CellWriter::Members}) {
        if (auto cell = (writer.*topic)(column))
            return cell;
    }
    return {};
}

std::string NumberText(double value, double divisor, int decimals, unsigned flags) {
    char text[64] = {};
    FormatUnitText(value, 0, static_cast<int64_t>(divisor), decimals, text, flags);
    return text;
}

WORD ColorAgainst(double value, double base) {
    return value > base ? COLOR_RISE : value < base ? COLOR_FALL : COLOR_LEVEL;
}
