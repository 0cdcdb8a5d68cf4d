#pragma once

#include <optional>
#include <vector>

#include "common/TableQuote.h"
#include "marketdata/CodeProperty.h"
#include "platform/text/CString.h"

// Fields and operators are the numbers of their names in the string table. All fields stand in WarningCondition.cpp.
enum WarningField { FIELD_INDICATOR = 10305, FIELD_LATEST = 10398 };
enum WarningOperator { AT_LEAST = 10393, AT_MOST = 10394, ABOVE = 10522, EQUAL = 10523, BELOW = 10524 };

double LatestPriceOf(const common::TableQuote& quote);   // in yuan
std::optional<double> ParseFigure(const CString& text);  // the whole text, and a finite number

// Stored as "field,operator,value", for an indicator with ",formula,line,statement" behind it. The line's name may tell
// a parameter (MA5) and changes with it, the statement stays. Those stored in earlier times have none.
struct WarningCondition {
    int field = FIELD_LATEST;
    int comparison = AT_LEAST;
    CString value;  // as typed
    CString formula, line, statement;
    bool operator==(const WarningCondition&) const = default;

    static std::optional<WarningCondition> Parse(const CString& stored);
    CString Stored() const;

    CString FieldName() const;
    CString Describe() const;          // "最新价 大于等于 12.50"
    static std::vector<int> Fields();  // as the user finds them
    static const char* UnitOf(int field);

    bool Contradicts(const WarningCondition& other) const;  // no figure can meet both
    bool Replaces(const WarningCondition& older) const;     // which was typed before it
    bool NeedsSecurity() const;                             // for the figure; others do without what is known of it
    std::optional<double> FigureOf(const common::TableQuote& quote, const common::CodeProperty& security) const;
    bool HoldsFor(double figure) const;

private:
    bool HasSameSubject(const WarningCondition& other) const;
};
