/*
 * Asks a service for the largest holders of a stock and shows them as table rows. MakeLoad returns
 * a load that posts the request and parses the reply; the load returns a show that fills the
 * table. While m_isKnown is set no further load is made, and GetRequestData and Forget clear it. A
 * failed load returns an empty show, so the old rows stay and a later load can try again.
 */
#include "reports/holders/MajorityShareholder.h"

#include <algorithm>

#include "config/QuoteSys.h"
#include "config/ReportColumn.h"
#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ServiceReply.h"

namespace {

constexpr WORD c_font = 6;
constexpr DWORD c_centered = ITEM_CLIPPED | ITEM_CENTER;
// Indexed by the result of MapHolderType, 0 to 4, so both lists have to change together.
constexpr DWORD c_typeTags[] = {ITEM_KIND_2, ITEM_KIND_1, ITEM_KIND_3, ITEM_KIND_4, ITEM_KIND_5};

std::optional<CellText> CellOf(int column, int row, const MajorityShareholderRow& holder) {
    const auto cell = [](const std::string& text, DWORD flags = 0) {
        return CellText{text, COLOR_LEVEL, c_font, c_centered | flags};
    };
    switch (column) {
        case COLUMN_NUMBER:
            return cell(std::to_string(row), ITEM_LEFT);
        case 10040:
            return cell(holder.name, c_typeTags[holder.type]);
        case 10042:
            // A count that the reply lacks leaves the cell empty, which keeps it apart from a
            // reported zero.
            return cell(holder.shares
                            ? NumberText(static_cast<double>(*holder.shares), 1, 2, VF_AUTO_UNIT | VF_ZERO_DASH)
                            : "");
        case 10043:
            return cell(holder.ratio ? NumberText(*holder.ratio, 1, 2, VF_PERCENT | VF_ZERO_DASH) : "");
        case 10044:
            return cell(holder.category);
    }
    return {};
}

}  // namespace

int MapHolderType(const std::string& type) {
    constexpr const char* types[] = {"519001", "519002", "519003", "SHEBAO"};
    // "519002" gives 1. An unknown type makes find return the end, which is 4, the last entry of
    // c_typeTags.
    return static_cast<int>(std::ranges::find(types, type) - types);
}

std::optional<Holders> ParseMajorityShareholderData(const CString& reply) {
    const ServiceReply answer = readServiceReply(reply);
    // Whatever the code: it is 200 in place of 0 with some services. But an ill one may add an empty list.
    const bool hasHolders = answer.data().isArray() && !answer.data().empty();
    // An empty list with a good code passes and yields no holders, which empties the table. The
    // same list with a bad code yields nothing, and the rows on screen remain. A list with rows
    // passes in either case.
    if (!hasHolders && (answer.answered ? !answer.result.ok : !answer.data().isArray())) {
        g_logger.Error("json解析失败！respond[%s]", reply);
        return {};
    }
    Holders holders;
    for (const Json::Value& element : answer.data()) {
        MajorityShareholderRow& holder = holders.emplace_back();
        holder.id = TextMember(element, "holderId");
        holder.name = TextMember(element, "holderName");
        holder.type = MapHolderType(TextMember(element, "typesSecuritiesType"));
        holder.category = TextMember(element, "shareCtgry");
        // A negative, fractional or textual count leaves shares unset.
        if (const Json::Value& shares = JsonMember(element, "numberSharesHeld"); shares.isUInt64())
            holder.shares = shares.asUInt64();
        if (const Json::Value& ratio = JsonMember(element, "heldRatio"); ratio.isNumeric())
            holder.ratio = ratio.asDouble();
    }
    return holders;
}

int CDrawMajorityShareholder::Create(IDrawBaseParam* param) {
    if (!param)
        return 0;
    ReadSwitches(*param);
    CreateFrame(param->GetString("title", ""), 1);
    InitColInfo(param->GetString("colInfo", ""));
    SetFixColCount(1);
    // The loop begins behind the fixed column, so SetFixColCount has to come first.
    for (int column = GetFixColCount(); column < GetColCount(); ++column) {
        const CString title = GetItem(CPoint(column, 0), 0)->text;
        SetCellText(CPoint(column, 0), 0, title, 0, 0, ITEM_CENTER, ITEM_RIGHT, 0);  // as the cells below it
    }
    return 1;
}

// Beside a chart, name and shares have to fit to the left of the scroll arrows.
BOOL CDrawMajorityShareholder::SetRect(CRect rect) {
    constexpr int narrowBelow = 400;
    constexpr ColInfoStruct narrow[] = {{24, COLUMN_NUMBER}, {132, 10040}, {92, 10042}};
    for (ColInfoStruct info : narrow) {
        const TableColProperty* column = FindColumn(info.id);
        if (!column || GetColumnIndex(info.id) < 0)
            continue;
        // At 400 pixels the configured widths come back, at 399 the narrow ones apply, together
        // 248 pixels. The loop works on a copy, so the table of narrow widths stays as it is.
        if (rect.Width() >= narrowBelow)
            info.width = column->width;
        SetColInfo(GetColumnIndex(info.id), &info);
    }
    // Last, so that the layout already works with the new widths.
    return CSecurityPage::SetRect(rect);
}

int CDrawMajorityShareholder::GetRequestData(IRequestCollector* collector, const common::CodeProperty* code,
                                             BOOL force) {
    // Cleared before the base class runs, since MakeLoad returns nothing while the holders are
    // known.
    m_isKnown = false;
    return CSecurityPage::GetRequestData(collector, code, force);
}

void CDrawMajorityShareholder::Forget() {
    m_isKnown = false;
    ShowHolders({});
}

CRefresher::Load CDrawMajorityShareholder::MakeLoad() {
    // The service is asked by digits alone, and those of an index are also a stock's of the other exchange.
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (m_isKnown || !system || Code().code.empty() || Code().type != common::TYPE_STOCK)
        return {};
    Json::Value body;
    body["secCode"] = JsonFromGbk(Code().code);
    body["holderRankType"] = 2;
    // Address and body are captured by value, so the load reads no member of the table; only the
    // show does, and a change of security cannot alter a request under way.
    return [this, address = system->GetBaseUrl() + "/bussmacd/hlzz/kline/detailForFlowGd",
            body = WriteJson(body)]() -> CRefresher::Show {
        CString reply;
        if (!HttpHelper::getInstance()->post(address, body, reply))
            return {};
        const std::optional<Holders> holders = ParseMajorityShareholderData(reply);
        if (!holders)
            return {};
        // The holders are copied, as the local result ends with the load.
        return [this, holders = *holders] {
            // Set here and not in the load, so that holders count as known only once they are
            // shown.
            m_isKnown = true;
            ShowHolders(holders);
        };
    };
}

void CDrawMajorityShareholder::ShowHolders(const Holders& holders) {
    // The active row belongs to the old list and has to go before the rows are replaced.
    RemoveAllActiveRow();
    CreateRowCell(GetFixRowCount() + static_cast<int>(holders.size()));
    ScrollTo(0);
    int row = GetFixRowCount();
    for (const MajorityShareholderRow& holder : holders) {
        // Going by the column ids keeps each value under its heading wherever the column stands.
        // Columns that CellOf does not know are left untouched.
        for (const auto& [id, index] : m_columnIndex) {
            if (const auto text = CellOf(id, row, holder))
                WriteCell(PointToIndex(index, row), *text);
        }
        ++row;
    }
    Redraw();
}
