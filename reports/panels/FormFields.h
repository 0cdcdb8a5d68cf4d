#pragma once

#include <string>

#include "common/TableQuote.h"
#include "marketdata/CodeProperty.h"

// The fields that the cells of the right-hand forms name. Of the five levels, the first.
enum FormField : int {
    FIELD_BID_PRICE = 10101,
    FIELD_BID_VOLUME = 10201,
    FIELD_ASK_PRICE = 10401,
    FIELD_ASK_VOLUME = 10501,
    FIELD_LIMIT_DOWN = 20084,
    FIELD_LIMIT_UP = 20087,
    FIELD_AFTER_HOURS_VOLUME = 20130,
    FIELD_AFTER_HOURS_AMOUNT = 20131,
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
