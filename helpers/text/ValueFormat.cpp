#include "helpers/text/ValueFormat.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "helpers/text/StringTableRef.h"

namespace {

constexpr size_t c_buffer = 64;
constexpr double k10K = 1e4;
constexpr double k100M = 1e8;
constexpr double c_trillion = 1e12;

// Never destroyed: windows still format while the module ends.
struct UnitTexts {
    CString tenThousand =
        GetStringTable().GetString(10013, "system", "万");  // without a unit the figure would be wrong
    CString hundredMillion = GetStringTable().GetString(10014, "system", "亿");
};
const UnitTexts& Units() {
    static const auto* const texts = new UnitTexts;
    return *texts;
}

int64_t Whole(double value) {
    return static_cast<int64_t>(std::clamp(value, -9.2e18, 9.2e18));
}

CString ZeroFilled(double value, int digits) {
    CString text;
    text.Format("%0*lld", std::min(digits, 60), Whole(value));
    return text;
}

// A cut number would be a wrong one.
void Write(char* out, const CString& text) {
    const bool fits = text.GetLength() < static_cast<int>(c_buffer);
    strcpy(out, fits ? text.GetString() : " -");
}

// A negative number brings its own minus; a mark before it would read "--5.00".
CString WithMark(char mark, const CString& number) {
    if (number[0] != '-')
        return CString(mark) + number;
    return mark == '-' ? number : ' ' + number;
}

// Without decimals a figure is cut off, not rounded. Below ten thousand it is written whole.
bool Reaches(double shown, double unit, double unitBelow, int decimals) {
    return decimals > 0 ? ReachesUnit(shown, unit, unitBelow, unitBelow > 1 ? decimals : 0) : shown >= unit;
}

char SignMark(int64_t value, int64_t base, unsigned flags) {
    if (value > base && (flags & VF_PLUS_MARK))
        return '+';
    return value < base && (flags & VF_MINUS_MARK) ? '-' : ' ';
}

}  // namespace

CString FixedText(double value, int decimals) {
    CString text;
    text.Format("%.*f", std::min(decimals, 15), value);
    return std::atof(text) == 0 ? text.TrimLeft('-') : text;
}

bool ReachesUnit(double value, double unit, double unitBelow, int decimals) {
    return RoundToDecimals(value / unitBelow, decimals) >= unit / unitBelow;
}

bool IsMissingValue(double value) {
    return value == 0 && std::signbit(value);
}

bool CValueFormatter::IsNearZero() const {
    return std::fabs(value) < 1e-6;
}

void CValueFormatter::LoadUnitTexts() {
    Units();
}

void CValueFormatter::WriteDash() {
    if (out)
        strcpy(out, " -");
}

bool CValueFormatter::Format() {
    if (divisor == 0)
        divisor = 1;
    if (!IsValid() || !std::isfinite(value))
        WriteDash();
    else
        Write(out, IsNearZero() ? FormatZero() : WithMark(SignMark(Whole(value), base, flags), FormatNumber()));
    return true;
}

CString CValueFormatter::FormatZero() const {
    if (flags & VF_ZERO_BLANK)
        return " ";
    const CString percent = flags & VF_PERCENT ? "%" : "";
    if (flags & VF_ZERO_DECIMALS)
        return ' ' + FormatPlain(0) + percent;
    if (flags & VF_ZERO_DASH)
        return " -";
    return flags & VF_PERCENT ? ' ' + FormatPlain(0) + percent : " 0";
}

CString CValueFormatter::FormatNumber() const {
    const double shown = value / static_cast<double>(divisor);
    const CString number = decimals < 0 ? ZeroFilled(shown, -decimals) : FormatUnits(shown);
    return flags & VF_PERCENT ? number + "%" : number;
}

CString CValueFormatter::FormatPlain(double shown) const {
    if (decimals < 0)
        return ZeroFilled(shown, -decimals);
    CString whole;
    whole.Format("%lld", Whole(shown));
    return decimals > 0 ? FixedText(shown, decimals) : whole;
}

CString CValueFormatter::FormatUnits(double shown) const {
    const UnitTexts& units = Units();
    if (flags & VF_AUTO_UNIT) {
        const auto reaches = [&](double unit, double unitBelow) {
            return Reaches(shown, unit, unitBelow, decimals) &&
                   (magnitude == 0 || static_cast<double>(magnitude) >= unit);
        };
        if (reaches(c_trillion, k100M))
            return FormatPlain(shown / c_trillion) + units.tenThousand + units.hundredMillion;
        if (reaches(k100M, k10K))
            return FormatPlain(shown / k100M) + units.hundredMillion;
        if (reaches(k10K, 1))
            return FormatPlain(shown / k10K) + units.tenThousand;
        CString whole;
        whole.Format("%lld", Whole(shown + 0.5));
        return shown > 0 ? whole : FormatPlain(shown);
    }
    if (flags & VF_UNIT_100M)
        return shown >= k100M ? FormatPlain(shown / k100M) + units.hundredMillion : FormatPlain(shown + 1e-5);
    if ((flags & VF_UNIT_10K) && shown >= k10K)
        return FormatPlain(shown / k10K) + units.tenThousand;
    return FormatPlain(shown);
}

bool FormatValue(CValueFormatter& formatter) {
    return formatter.Format();
}

bool FormatUnitText(double value, int64_t base, int64_t divisor, int decimals, char* out, unsigned flags,
                    int64_t magnitude) {
    CValueFormatter formatter;
    formatter.magnitude = magnitude;
    formatter.value = value;
    formatter.base = base;
    formatter.divisor = divisor;
    formatter.decimals = decimals;
    formatter.flags = flags;
    formatter.out = out;
    return formatter.Format();
}

bool FormatAmountText(double value, int decimals, char* out) {
    if (value > 1e11)
        decimals = value < 1e14 ? 1 : 0;
    return FormatUnitText(value, 0, 1, decimals, out, VF_AUTO_UNIT | VF_ZERO_DASH);
}

void FormatLongText(int value, int base, int64_t divisor, int decimals, char* out, unsigned flags) {
    if (divisor == 0)
        divisor = 1;
    if (decimals > 10)
        decimals = 2;
    const char* const percent = flags & VF_PERCENT ? "%" : "";
    if (value == 0 || divisor < 0) {
        if (flags & VF_ZERO_BLANK)
            return Write(out, " ");
        if (!(flags & VF_ZERO_DECIMALS))
            return Write(out, " -");
        return Write(out, ' ' + FixedText(0, std::max(decimals, 0)) + percent);
    }
    const double shown = static_cast<double>(value) / static_cast<double>(divisor);
    CString number;
    if (decimals < 0)
        number = ZeroFilled(shown, -decimals);
    else if (decimals > 0 || std::fabs(shown) > 0.001)
        number = FixedText(shown, decimals);
    else
        return Write(out, flags & VF_ZERO_BLANK ? " " : " -");
    Write(out, WithMark(SignMark(value, base, flags), number) + percent);
}

void FormatDoubleText(double value, int divisor, int decimals, char* out, unsigned flags) {
    if (!std::isfinite(value))
        return Write(out, " -");
    const double shown = value / (divisor == 0 ? 1 : divisor);
    if (decimals < 0)
        return Write(out, ' ' + ZeroFilled(shown, -decimals));

    const auto print = [&](double number) {
        return decimals > 0 ? FixedText(number, decimals) : FixedText(std::trunc(number), 0);
    };
    const auto write = [&](const CString& number, const char* unit = "") { Write(out, ' ' + number + unit); };
    if (flags & VF_AUTO_UNIT) {
        if (shown >= c_trillion && decimals == 0)
            return write(print(shown / c_trillion), "萬億");
        if (Reaches(shown, 1e11, k100M, decimals))
            return write(print(shown / 1e11), "千億");
        if (Reaches(shown, k100M, k10K, decimals))
            return write(print(shown / k100M), "億");
        if (Reaches(shown, k10K, 1, decimals))
            return write(print(shown / k10K), "萬");
        if (decimals > 0 && shown > 0)
            return write(FixedText(std::trunc(shown + 0.5), 0));
        return write(print(shown));
    }
    if (flags & VF_UNIT_100M) {
        if (shown >= k100M)
            return write(print(shown / k100M), "億");
        return write(print(decimals > 0 ? shown + 1e-5 : shown));
    }
    if (flags & VF_UNIT_10K)
        return shown >= k10K ? write(print(shown / k10K), "萬") : write(print(shown));
    if (decimals > 0)
        return write(print(shown));
    if (shown == 0)
        return Write(out, flags & VF_ZERO_BLANK ? " " : " -");
    if (flags & VF_INT64)
        return write(print(shown));
    const double whole = std::trunc(value) / (divisor == 0 ? 1 : divisor);
    write(FixedText(flags & VF_ROUND_UP ? std::ceil(whole) : std::round(whole), 0));
}

unsigned CeilDiv(unsigned a, unsigned b) {
    return b == 0 ? 0 : a / b + (a % b != 0);
}

int64_t DivideRounded(int64_t value, int divisor, int mode) {
    if (divisor == 0)
        return 0;
    const int64_t quotient = value / divisor;
    const int64_t rest = value % divisor;
    const int away = (value < 0) != (divisor < 0) ? -1 : 1;
    if (rest == 0)
        return quotient;
    if (mode > 0)
        return away > 0 ? quotient + 1 : quotient;
    if (mode < 0)
        return away < 0 ? quotient - 1 : quotient;
    return std::llabs(rest) * 2 >= std::llabs(static_cast<int64_t>(divisor)) ? quotient + away : quotient;
}

double RoundToDecimals(double value, int decimals) {
    const double scale = std::pow(10.0, decimals);
    // 1.005 lies just below the half that its reader sees.
    const double scaled = value * scale;
    return std::round(scaled + std::copysign(std::fabs(scaled) * 1e-15, scaled)) / scale;
}

CString DoubleToDigits(double value, int decimals) {
    CString text = FixedText(std::fabs(RoundToDecimals(value, decimals)), std::max(decimals, 0));
    text.Remove('.');
    return text;
}

int ParseScaledText(const char* text, int base, int /*divisor*/, int decimals) {
    const double digits = strtod(DoubleToDigits(text ? atof(text) : 0, decimals), nullptr);
    const int scaled = static_cast<int>(std::min<double>(digits, INT32_MAX));
    return scaled >= base ? scaled : -scaled;
}

long ToLong(const char* text) {
    return text ? strtol(text, nullptr, 10) : 0;
}
