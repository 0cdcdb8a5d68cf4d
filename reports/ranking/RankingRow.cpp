#include "reports/ranking/RankingRow.h"

#include "marketdata/ISelfBlockManager.h"
#include "reports/Services.h"
#include "reports/table/CellText.h"

void CreateRankingCell(CDrawTableBase& table, double nameShare, double priceShare, DWORD cellFlags) {
    constexpr WORD nameFont = 1, figureFont = 15;
    CArray<ItemConstructionStruct, const ItemConstructionStruct&> items;
    items.Add({"", COLOR_NAME, nameFont, ITEM_LEFT | ITEM_CLIPPED, nameShare, 0});
    items.Add({"", COLOR_LEVEL, figureFont, ITEM_RIGHT | ITEM_CLIPPED, priceShare, 0});
    items.Add({"", COLOR_LEVEL, figureFont, ITEM_RIGHT | ITEM_CLIPPED, 1 - nameShare - priceShare, 0});
    table.CreateCell(items, cellFlags, -1);
}

void WriteNameAndPrice(CDrawTableBase& table, int cell, const common::TableQuote& quote, unsigned priceFlags) {
    const auto property = PropertyOf(quote.code);
    const common::CodeProperty security = property ? *property : common::CodeProperty();
    const bool own = ISelfBlockManager::instance()->isSelfStock(quote.code);
    table.SetCellText(cell, RANKING_NAME, property ? security.name.c_str() : "-", own ? COLOR_LEVEL : COLOR_NAME, 0, 0,
                      0, 0);
    const double preClose = quote.preClose != 0 ? quote.preClose : static_cast<double>(security.preClose);
    table.SetCellText(cell, RANKING_PRICE,
                      NumberText(quote.latest, security.priceUnit, security.decimals, priceFlags).c_str(),
                      ColorAgainst(quote.latest, preClose), 0, 0, 0, 0);
}
