/*
 * Lays out and fills the cells of ranking tables. CreateRankingCell appends a cell of three items,
 * FitRankingFigures chooses the fonts of such cells by width, and WriteNameAndPrice fills the
 * first two items, leaving the third to its caller. All of them rely on the items being added in
 * the order of RankingItem.
 */
#include "reports/ranking/RankingRow.h"

#include "helpers/text/ValueFormat.h"
#include "marketdata/ISelfBlockManager.h"
#include "reports/Services.h"
#include "reports/table/CellText.h"

constexpr WORD nameFont = 1, plainFont = 6, figureFont = 15;

void CreateRankingCell(CDrawTableBase& table, double nameShare, double priceShare, DWORD cellFlags) {
    CArray<ItemConstructionStruct, const ItemConstructionStruct&> items;
    items.Add({"", COLOR_NAME, nameFont, ITEM_LEFT | ITEM_CLIPPED, nameShare, 0});
    items.Add({"", COLOR_LEVEL, figureFont, ITEM_RIGHT | ITEM_CLIPPED, priceShare, 0});
    // What the other two leave: shares of 0.5 and 0.25 give 0.25, so together they must stay below
    // 1.
    items.Add({"", COLOR_LEVEL, figureFont, ITEM_RIGHT | ITEM_CLIPPED, 1 - nameShare - priceShare, 0});
    table.CreateCell(items, cellFlags, -1);
}

void FitRankingFigures(CDrawTableBase& table, int cellWidth) {
    constexpr int c_leastForBold = 180;
    for (int i = 0; i < table.GetCellCount(); ++i) {
        CDrawCell* cell = table.GetCell(i);
        if (!cell || cell->items.size() != 3)
            continue;
        // Either font is set anew, so a cell widened from 170 to 180 gets figureFont back.
        for (const RankingItem item : {RANKING_PRICE, RANKING_MEASURE})
            cell->items[item].font = cellWidth < c_leastForBold ? plainFont : figureFont;
    }
}

void WriteNameAndPrice(CDrawTableBase& table, int cell, const common::TableQuote& quote) {
    const auto property = PropertyOf(quote.code);
    const common::CodeProperty security = property ? *property : common::CodeProperty();
    const bool own = ISelfBlockManager::instance()->isSelfStock(quote.code);
    table.SetCellText(cell, RANKING_NAME, property ? security.name.c_str() : "-", own ? COLOR_LEVEL : COLOR_NAME, 0, 0,
                      0, 0);
    // A quote without a previous close, 0, is coloured against the one kept with the security.
    const double preClose = quote.preClose != 0 ? quote.preClose : static_cast<double>(security.preClose);
    table.SetCellText(cell, RANKING_PRICE,
                      NumberText(quote.latest, security.priceUnit, security.decimals, VF_ZERO_DASH).c_str(),
                      ColorAgainst(quote.latest, preClose), 0, 0, 0, 0);
}
