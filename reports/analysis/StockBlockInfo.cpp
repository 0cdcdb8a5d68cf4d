/*
 * Loads four texts about the current stock and lays them out as rows of a table with one column.
 * The parsed paragraphs stay in m_paragraphs, unwrapped, because the line breaks depend on the
 * width. BuildLines makes the rows anew from them after a load, a change of size or a change of
 * stock.
 */
#include "reports/analysis/StockBlockInfo.h"

#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/Url.h"
#include "reports/analysis/ServiceReplies.h"
#include "reports/analysis/TextFitting.h"
#include "reports/table/CellText.h"

CStockBlockInfo::CStockBlockInfo() : CSecurityPage(5000) {
    SetStyle(0x1 | TABLE_SHARE_WIDTH);
    CreateVerScroll(289);
    SetColCount(1);
    SetRowHeight(22);
}

std::optional<CStockBlockInfo::Paragraphs> CStockBlockInfo::parseStockBlockInfo(const CString& reply) {
    constexpr std::pair<const char*, const char*> members[] = {{"主要板块：", "data"},
                                                               {"主营业务：", "main_operation_business"},
                                                               {"公司名称：", "chiname"},
                                                               {"公司地址：", "office_address_cn"}};
    g_logger.Info("收到 板块信息 的应答");
    const Json::Value data = DataOfReply(reply, "CStockBlockInfo::parseStockBlockInfo");
    if (!data.isObject())
        return {};
    Paragraphs paragraphs;
    for (const auto& [heading, name] : members) {
        // A member that is missing or not a text gives the placeholder, so a usable reply always
        // yields eight entries.
        const std::string text = TextMember(data, name);
        paragraphs.push_back(heading);
        paragraphs.push_back(text.empty() ? "无 信 息" : text);
    }
    return paragraphs;
}

CRefresher::Load CStockBlockInfo::MakeLoad() {
    const std::string address = ServiceBase(&IQxQuoteSys::GetSjzDataUrl) +
                                "/getModuleInformation?code=" + CUrlOperator::encode(Code().toString());
    return [this, address]() -> CRefresher::Show {
        CString reply;
        if (!HttpHelper::getInstance()->get(address, reply))
            return {};
        const std::optional<Paragraphs> paragraphs = parseStockBlockInfo(reply);
        if (!paragraphs)
            return {};
        // Reached only with paragraphs: after a failure the old rows stay.
        return [this, paragraphs] {
            m_paragraphs = *paragraphs;
            BuildLines();
        };
    };
}

void CStockBlockInfo::Forget() {
    // Cleared first, since BuildLines takes the rows from here and so removes those of the stock
    // before.
    m_paragraphs.clear();
    BuildLines();
}

BOOL CStockBlockInfo::SetRect(CRect rect) {
    // The base goes first, so that BuildLines wraps to the new width.
    const BOOL changed = CSecurityPage::SetRect(rect);
    if (changed)
        BuildLines();
    return changed;
}

void CStockBlockInfo::BuildLines() {
    constexpr int indentAndGap = 14;
    const TextWidth widthOf = TableTextWidth();
    RemoveAllCell();
    int row = 0;
    for (const std::string& paragraph : m_paragraphs) {
        // In a collapsed table the limit can be negative; then each character takes a line of its
        // own, along with a mark that closes it.
        for (const std::string& line : WrapTextToLines(paragraph, GetTableRect().Width() - indentAndGap, widthOf))
            CreateCell(line.c_str(), COLOR_HEADER, 1, ITEM_CLIPPED | ITEM_LEFT, CELL_DOTTED_HORIZONTAL, 0, row++);
    }
    SetRowCount(row + 1);
    Redraw();
}
