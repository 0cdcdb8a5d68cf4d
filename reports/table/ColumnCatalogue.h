#pragma once

#include "reports/table/CellText.h"

// The names of the columns. The settings hold titles and widths by these numbers, and users' files their own choice: a
// number never changes, and a new column takes a free one.
enum ColumnId : int {
    COLUMN_NUMBER = 1,
    COLUMN_ARROW = 2,
    COLUMN_CODE = 3,
    COLUMN_NAME = 4,
    COLUMN_PRE_CLOSE = 5,
    COLUMN_OPEN = 6,
    COLUMN_HIGH = 7,
    COLUMN_LOW = 8,
    COLUMN_LATEST = 9,
    COLUMN_VOLUME = 10,
    COLUMN_AMOUNT = 11,
    COLUMN_ALL_BIDS = 12,
    COLUMN_ALL_ASKS = 13,
    COLUMN_BEST_BID = 14,
    COLUMN_BEST_ASK = 15,
    COLUMN_LOT_SIZE = 16,
    COLUMN_LAST_VOLUME = 17,
    COLUMN_INNER_VOLUME = 18,
    COLUMN_OUTER_VOLUME = 19,
    COLUMN_RISE_SPEED = 20,
    COLUMN_AVERAGE_PRICE = 22,
    COLUMN_CHANGE = 23,
    COLUMN_AMPLITUDE = 24,
    COLUMN_CHANGE_RATE = 25,
    COLUMN_ORDER_RATIO = 26,
    COLUMN_ORDER_DIFFERENCE = 27,
    COLUMN_VOLUME_RATIO = 28,
    COLUMN_NEWS = 29,
    COLUMN_AFTER_HOURS_AMOUNT = 30,
    COLUMN_AFTER_HOURS_VOLUME = 31,
    COLUMN_INDUSTRY = 32,
    COLUMN_RECEIPT = 33,
    COLUMN_BID_PRICE = 10001,  // of the best level; four more follow each of these
    COLUMN_BID_VOLUME = 10006,
    COLUMN_ASK_PRICE = 10011,
    COLUMN_ASK_VOLUME = 10016,
    COLUMN_FIVE_DAY_VOLUME = 10021,
    COLUMN_LIMIT_UP = 10022,
    COLUMN_LIMIT_DOWN = 10023,
    COLUMN_TURNOVER = 10033,
    COLUMN_PE_RATIO = 10034,
    COLUMN_PB_RATIO = 10035,
    COLUMN_FLOAT_VALUE = 10037,
    COLUMN_TOTAL_VALUE = 10038,
    COLUMN_WATCH = 10039,
    COLUMN_MAIN_FLOW = 10084,
    COLUMN_MAIN_SHARE = 10085,
    COLUMN_RETAIL_FLOW = 10086,
    COLUMN_RETAIL_SHARE = 10087,
    COLUMN_OWN_STOCK = 10088,  // its cells add the stock to the user's group, or take it out
    COLUMN_UP_COUNT = 20001,
    COLUMN_DOWN_COUNT = 20002,
    COLUMN_LIMIT_UP_COUNT = 20005,
    COLUMN_LIMIT_DOWN_COUNT = 20006,
    COLUMN_FLAT_COUNT = 20009,
    COLUMN_LEADING_NAME = 20017,
    COLUMN_LEADING_RATE = 20018,
    COLUMN_LAGGING_NAME = 20019,
    COLUMN_LAGGING_RATE = 20020,
    COLUMN_LEADING_CODE = 20023,
    COLUMN_LAGGING_CODE = 20024,
    COLUMN_INTEREST = 21001,
    COLUMN_FULL_PRICE = 21002,
    COLUMN_NET_VALUE = 23001,
};

CellText NoFigure(const RowFigures&);  // " -"

// What the code knows of a column, whichever report shows it. One that only the settings know has no figures.
struct ReportColumn {
    using Format = CellText (*)(const RowFigures&);
    struct Sort {
        int field = common::FieldType_Unsorted;
        unsigned families = 0;  // of the lists that the server sorts by it
    };

    int id;
    Sort sort;
    Format format = NoFigure;        // also for a row without a quote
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

CellText FormatCell(int column, const RowFigures& figures);
