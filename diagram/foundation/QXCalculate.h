#pragma once

#include "diagram/foundation/Api.h"
#include "marketdata/CodeProperty.h"

// Arithmetic on quote records and its display texts. Prices as in the records (currency × price unit), amounts in yuan,
// volumes in shares. A text buffer holds at least 64 bytes and may be null. A reference of 0 or less gives 0 and "--".
class PLOTBASE_API CQXCalculate {
public:
    static long long Round(double value);  // halves away from zero
    // 1 above the reference, -1 below it, 0 the same price. Reckoned ones, as averages, come in single precision:
    // 34.16 may be 34159.99985.
    static int Compare(double price, double reference);
    // Change in currency, against the previous close or a given reference.
    static double GetZhangdie(double price, const common::CodeProperty& code, char* text = nullptr);
    static double GetZhangdie(double price, const common::CodeProperty& code, char* text, double reference);
    // Change and amplitude as fractions: 0.05 is 5%.
    static double GetFudu(double price, const common::CodeProperty& code, char* text = nullptr);
    static double GetFudu(double price, const common::CodeProperty& code, char* text, double reference);
    static double GetZhenFu(long high, long low, long reference, char* text = nullptr);
    static double GetJunjia(double amount, long long volume, const common::CodeProperty& code);  // in currency
    // Lots: the current volume, and the day's volume with its unit word.
    static double GetXianshou(unsigned long long volume, const common::CodeProperty& code, char* text = nullptr);
    static double GetZongshou(unsigned long long volume, const common::CodeProperty& code, char* text = nullptr);
    // Figures of the last report by number; 0 and an empty text for unknown ones.
    static double GetDataByID(int id, const common::FinanceData* data);
    static void GetTextByID(int id, const common::FinanceData* data, char* text);
};
