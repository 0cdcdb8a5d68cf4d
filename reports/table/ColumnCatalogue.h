#pragma once

#include <optional>

#include "reports/table/CellText.h"

// The names of the columns. Their titles and widths stand in the settings.
enum ColumnId : int {
    COLUMN_NUMBER = 1,
    COLUMN_ARROW,
    COLUMN_CODE,
    COLUMN_NAME,
    COLUMN_PRE_CLOSE,
    COLUMN_OPEN,
    COLUMN_HIGH,
    COLUMN_LOW,
    COLUMN_LATEST,
    COLUMN_VOLUME,
    COLUMN_AMOUNT,
    COLUMN_ALL_BIDS,
    COLUMN_ALL_ASKS,
    COLUMN_BEST_BID,
    COLUMN_BEST_ASK,
    COLUMN_LOT_SIZE,
    COLUMN_LAST_VOLUME,
    COLUMN_INNER_VOLUME,
    COLUMN_OUTER_VOLUME,
    COLUMN_RISE_SPEED,
    COLUMN_AVERAGE_PRICE = 22,
    COLUMN_CHANGE,
    COLUMN_AMPLITUDE,
    COLUMN_CHANGE_RATE,
    COLUMN_ORDER_RATIO,
    COLUMN_ORDER_DIFFERENCE,
    COLUMN_VOLUME_RATIO,
    COLUMN_NEWS,
    COLUMN_AFTER_HOURS_AMOUNT,
    COLUMN_AFTER_HOURS_VOLUME,
    COLUMN_INDUSTRY,
    COLUMN_RECEIPT,
    COLUMN_BID_PRICE = 10001,  // of the best level; four more follow each of these
    COLUMN_BID_VOLUME = 10006,
    COLUMN_ASK_PRICE = 10011,
    COLUMN_ASK_VOLUME = 10016,
    COLUMN_FIVE_DAY_VOLUME = 10021,
    COLUMN_LIMIT_UP,
    COLUMN_LIMIT_DOWN,
    COLUMN_TURNOVER = 10033,
    COLUMN_PE_RATIO,
    COLUMN_PB_RATIO,
    COLUMN_FLOAT_VALUE = 10037,
    COLUMN_TOTAL_VALUE,
    COLUMN_WATCH,
    COLUMN_MAIN_FLOW = 10084,
    COLUMN_MAIN_SHARE,
    COLUMN_RETAIL_FLOW,
    COLUMN_RETAIL_SHARE,
    COLUMN_OWN_STOCK,  // its cells add the stock to the user's group, or take it out
    COLUMN_UP_COUNT = 20001,
    COLUMN_DOWN_COUNT,
    COLUMN_LIMIT_UP_COUNT = 20005,
    COLUMN_LIMIT_DOWN_COUNT,
    COLUMN_FLAT_COUNT = 20009,
    COLUMN_SAMPLE_COUNT,
    COLUMN_SAMPLE_PRICE,
    COLUMN_SAMPLE_AMOUNT,
    COLUMN_SAMPLE_SHARES,
    COLUMN_SAMPLE_VALUE,
    COLUMN_SAMPLE_PART,
    COLUMN_SAMPLE_PE_RATIO,
    COLUMN_LEADING_NAME,
    COLUMN_LEADING_RATE,
    COLUMN_LAGGING_NAME,
    COLUMN_LAGGING_RATE,
    COLUMN_LEADING_CODE = 20023,
    COLUMN_LAGGING_CODE,
    COLUMN_INTEREST = 21001,
    COLUMN_FULL_PRICE,
    COLUMN_NET_VALUE = 23001,
    COLUMN_OPTION = 26001,  // and the others of options, which no quote fills
    COLUMN_NEWEST_PRICE = 60008,
};

CellText NoFigure(const RowFigures&);  // "-"

// What the code knows of a column, whichever report shows it.
struct ReportColumn {
    using Format = CellText (*)(const RowFigures&);
    struct Sort {
        int field = common::FieldType_Unsorted;
        unsigned families = 0;  // of the lists that the server sorts by it
    };

    int id;
    Sort sort;
    Format format;                   // null: quotes do not fill it
    Format placeholder = NoFigure;   // until the next reply, when the column is added; null: its cells stay as they are
    DWORD align = ITEM_RIGHT;        // of its title
    DWORD narrowAlign = ITEM_RIGHT;  // the same in the small tables
    bool isLeading = false;          // stays at the left while the others scroll
};

const ReportColumn& ColumnOf(int id);  // also for an unknown one
inline bool IsLeadingColumn(int id) {
    return ColumnOf(id).isLeading;
}
bool IsFinanceColumn(int id);

// The field by which the server sorts that column of that list; FieldType_Unsorted when it cannot.
int SortFieldOf(int column, const common::CodeID& list);

// Nothing for a column that quotes do not fill.
std::optional<CellText> FormatCell(int column, const RowFigures& figures);
// What a column that is added shows until the next reply. Nothing: its cells stay as they are.
std::optional<CellText> PlaceholderOf(int column, const RowFigures& figures);
