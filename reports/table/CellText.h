#pragma once

#include <string>

#include "diagram/foundation/DrawCell.h"
#include "helpers/quotes/QuoteWrapper.h"
#include "marketdata/CodeProperty.h"

// Colours of DrawTool.
enum CellColor : WORD {
    COLOR_HEADER = 2,
    COLOR_RECEIPT = 3,
    COLOR_CODE = 5,
    COLOR_NAME = 6,
    COLOR_OWN_NAME = 7,
    COLOR_RISE = 8,
    COLOR_LEVEL = 9,
    COLOR_FALL = 10,
    COLOR_AMOUNT = 11,
    COLOR_BID = 12,
    COLOR_ASK = 13,
    COLOR_VOLUME = 14,
    COLOR_RATIO = 15,
};

enum WatchState : int { WATCH_OFF, WATCH_ON, WATCH_UNKNOWN };

// Colour, font and alignment 0 keep those of the column's header.
struct CellText {
    std::string text;
    WORD color = COLOR_LEVEL;
    WORD font = 2;
    DWORD align = ITEM_RIGHT;
};

// All that the cells of one row are made from.
struct RowFigures {
    int row;
    const TableQuoteEx& quote;
    const common::CodeProperty* property = nullptr;
    const common::FinanceData* finance = nullptr;
    int watchState = WATCH_UNKNOWN;
    bool ownGroup = false;
};

std::string NumberText(double value, double divisor, int decimals, unsigned flags);  // begins with a blank
WORD ColorAgainst(double value, double base);
bool TradesAfterHours(const common::CodeProperty& security);  // two boards do, at a fixed price
