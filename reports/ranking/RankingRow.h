#pragma once

#include <memory>

#include "common/TableQuote.h"
#include "diagram/foundation/DrawTableBase.h"

// A row of a ranking is one cell of three items: name, price and what is ranked.
enum RankingItem : int { RANKING_NAME, RANKING_PRICE, RANKING_MEASURE };

void CreateRankingCell(CDrawTableBase& table, double nameShare, double priceShare, DWORD cellFlags);  // appends it
// In narrow cells bold figures would run together, and a sign be cut.
void FitRankingFigures(CDrawTableBase& table, int cellWidth);
void WriteNameAndPrice(CDrawTableBase& table, int cell, const common::TableQuote& quote);
