#pragma once

#include <string>

#include "common/TableQuote.h"
#include "marketdata/CodeProperty.h"

// The fields that the cells of the right-hand forms name. Reports have other columns under the same numbers.
enum FormField : int {
    FIELD_OPEN = 10001,
    FIELD_HIGH,
    FIELD_LOW,
    FIELD_LATEST,
    FIELD_OPEN_TOO = 10007,
    FIELD_HIGH_TOO,
    FIELD_LOW_TOO,
    FIELD_LATEST_TOO,
    FIELD_BID_PRICE = 10101,  // of the best level; four more follow each of these
    FIELD_BID_VOLUME = 10201,
    FIELD_ASK_PRICE = 10401,
    FIELD_ASK_VOLUME = 10501,
    FIELD_FLOAT_VALUE = 20003,
    FIELD_TURNOVER = 20077,
    FIELD_TOTAL_VALUE,
    FIELD_AVERAGE_PRICE,
    FIELD_VOLUME,
    FIELD_VOLUME_RATIO,
    FIELD_ORDER_DIFFERENCE,
    FIELD_INNER_VOLUME,
    FIELD_LIMIT_DOWN,
    FIELD_ORDER_RATIO,
    FIELD_OUTER_VOLUME,
    FIELD_LIMIT_UP,
    FIELD_AMOUNT = 20089,
    FIELD_CHANGE_RATE,
    FIELD_CHANGE,
    FIELD_PRE_CLOSE = 20093,
    FIELD_AMPLITUDE,
    FIELD_ALL_BIDS,
    FIELD_ALL_ASKS,
    FIELD_UP_COUNT,
    FIELD_DOWN_COUNT,
    FIELD_FLAT_COUNT,
    FIELD_REVERSAL_CLOSE = 20111,
    FIELD_AFTER_HOURS_VOLUME = 20130,
    FIELD_AFTER_HOURS_AMOUNT,
};

struct FieldFormat {
    int field;
    int decimals;  // below 0: those of a price
    unsigned flags;
};

struct FieldValue {
    std::string text;  // empty for a field that the form does not know
    double value = 0;  // in the record's units
};

// `afterHours` is null while its figures do not apply.
FieldValue StockFieldValue(FieldFormat format, const common::TableQuote& quote,
                           const common::AfterHoursQuote* afterHours, const common::CodeProperty& security);
// The prices of the trend-reversal service are not scaled.
FieldValue ReversalFieldValue(FieldFormat format, const common::TableQuote& quote);
