#pragma once

#include <cstdint>

#include "platform/text/CString.h"

// Quote values as a trader reads them: sign mark, unit word, fixed decimals. Three formatters that differ in detail;
// each caller uses the one whose output it shows. The buffers hold at least 64 bytes: what does not fit reads " -".

enum ValueFormatFlag : uint16_t {
    VF_AUTO_UNIT = 0x0001,      // unit word by size
    VF_UNIT_100M = 0x0002,      // only the hundred-million unit
    VF_UNIT_10K = 0x0004,       // only the ten-thousand unit
    VF_INT64 = 0x0010,          // FormatDoubleText: the whole number, cut off
    VF_ROUND_UP = 0x0080,       // FormatDoubleText: up instead of to nearest
    VF_PLUS_MARK = 0x0100,      // "+" above the base
    VF_MINUS_MARK = 0x0200,     // "-" below the base
    VF_PERCENT = 0x0400,        // "%" at the end
    VF_ZERO_BLANK = 0x1000,     // zero reads " "
    VF_ZERO_DASH = 0x2000,      // zero reads " -"
    VF_ZERO_DECIMALS = 0x4000,  // zero reads 0 with its decimals
};

// -0.0 marks a missing value: "== 0" does not tell it from zero.
bool IsMissingValue(double value);

// Options in flags; out[0] is the sign mark, the number begins at out[1].
class CValueFormatter {
public:
    int64_t magnitude = 0;  // the size that chooses the unit; 0: the shown number alone
    double value = 0;
    int64_t base = 0;  // the sign mark compares with it
    int64_t divisor = 1;
    int decimals = 0;  // < 0: whole number with that many digits, filled with zeros
    unsigned flags = 0;
    char* out = nullptr;

    bool Format();

    bool IsValid() const { return out && !IsMissingValue(value); }
    bool IsNearZero() const;
    static void LoadUnitTexts();  // once, from the string table

private:
    CString FormatZero() const;
    CString FormatNumber() const;
    CString FormatUnits(double shown) const;
    CString FormatPlain(double shown) const;
    void WriteDash();
};

bool FormatValue(CValueFormatter& formatter);
bool FormatUnitText(double value, int64_t base, int64_t divisor, int decimals, char* out, unsigned flags,
                    int64_t magnitude = 0);
bool FormatAmountText(double value, int decimals, char* out);
void FormatLongText(int value, int base, int64_t divisor, int decimals, char* out, unsigned flags);
// Traditional unit words; no zero text and no "%" once there are decimals.
void FormatDoubleText(double value, int divisor, int decimals, char* out, unsigned flags);

CString FixedText(double value, int decimals);  // never "-0.00"
// Whether a number is written in this unit: what the unit below would round up to 10000.00万 reads 1.00亿.
bool ReachesUnit(double value, double unit, double unitBelow, int decimals);

unsigned CeilDiv(unsigned a, unsigned b);
int64_t DivideRounded(int64_t value, int divisor, int mode);  // > 0 up, < 0 down, 0 nearest, halves away from zero
double RoundToDecimals(double value, int decimals);           // halves away from zero
CString DoubleToDigits(double value, int decimals);           // without sign and point
int ParseScaledText(const char* text, int base, int divisor, int decimals);  // "1.25" with 2 decimals is 125
long ToLong(const char* text);
CString FormatChineseNumber(double value);  // 一百零五点二
