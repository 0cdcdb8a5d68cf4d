/*
 * Reckons changes, rates, lots and report figures, and writes the display text into the caller's
 * buffer if there is one. The text is rounded or shortened, while the returned number keeps its
 * full value. Price methods first ask Compare whether two prices count as the same, so that
 * rounding noise does not show as a change. Report figures go through one table, which ties a
 * number to its field and to the way it is written.
 */
#include "diagram/foundation/QXCalculate.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "helpers/text/ValueFormat.h"
#include "platform/text/CString.h"

namespace {

// The buffer size callers must provide. Longer text is cut to 63 bytes and the closing zero.
constexpr int c_textSize = 64;

double Finite(double value) {
    return std::isfinite(value) ? value : 0;
}

// A price unit of 0 counts as 1, so the division in GetZhangdie stays valid.
double Unit(const common::CodeProperty& code) {
    return code.priceUnit == 0 ? 1 : code.priceUnit;
}

// 1250 shares in lots of 100 are 12.5 lots. A lot size of 0 or less counts as 1.
double Lots(unsigned long long volume, const common::CodeProperty& code) {
    return static_cast<double>(volume) / (code.lotSize > 0 ? code.lotSize : 1);
}

void Write(char* text, const char* what) {
    if (text)
        std::snprintf(text, c_textSize, "%s", what);
}

void WriteNumber(char* text, double value, int decimals, const char* unit) {
    if (text)
        Write(text, FixedText(value, decimals) + unit);
}

// With 万 and 亿 above ten thousand.
void WriteBigNumber(char* text, double value) {
    if (!text)
        return;
    // One byte more than the caller's buffer, as a leading blank is dropped below.
    char shown[c_textSize + 1] = {};
    FormatUnitText(value, 0, 1, 2, shown, VF_AUTO_UNIT, 0);
    Write(text, shown[0] == ' ' ? shown + 1 : shown);
}

enum class Kind { shares, perShare, ratio, money };
// Holds a pointer to the member, so one lookup serves both the number and the text. The kind
// selects the unit and scale in GetTextByID.
struct FinanceField {
    int id;
    double common::FinanceData::*member;
    Kind kind;
};

using F = common::FinanceData;
constexpr FinanceField c_fields[] = {
    {40001, &F::total_shares, Kind::shares},
    {40003, &F::float_shares_A, Kind::shares},
    {40004, &F::float_shares_B, Kind::shares},
    {40005, &F::float_shares_H, Kind::shares},
    {40009, &F::country_shares, Kind::shares},
    {40013, &F::sponsor_shares, Kind::shares},
    {40017, &F::legal_person_shares, Kind::shares},
    {40018, &F::staff_shares, Kind::shares},
    {50004, &F::f001n, Kind::perShare},
    {50005, &F::np_per_share, Kind::perShare},
    {50006, &F::roe, Kind::ratio},
    {50008, &F::f005n, Kind::perShare},
    {50009, &F::f006n, Kind::perShare},
    {50010, &F::shareholder_equity_ratio, Kind::ratio},
    {50015, &F::total_assets, Kind::money},
    {50016, &F::total_current_assets, Kind::money},
    {50017, &F::fixed_asset, Kind::money},
    {50018, &F::intangible_assets, Kind::money},
    {50019, &F::total_current_liab, Kind::money},
    {50020, &F::total_noncurrent_liab, Kind::money},
    {50022, &F::total_quity_atsopc, Kind::money},
    {50023, &F::capital_reserve, Kind::money},
    {50028, &F::total_revenue, Kind::money},
    {50029, &F::profit_total_amt, Kind::money},
    {50030, &F::op, Kind::money},
    {50031, &F::invest_income, Kind::money},
    {50032, &F::non_operating_income_payout, Kind::money},
    {50033, &F::profit_total_amt, Kind::money},
    {50034, &F::net_profit, Kind::money},
    {50040, &F::profit_after_tax, Kind::money},
};

const FinanceField* Find(int id) {
    for (const FinanceField& field : c_fields) {
        if (field.id == id)
            return &field;
    }
    return nullptr;
}

}  // namespace

long long CQXCalculate::Round(double value) {
    // llround has no defined result for infinity or NaN, so these become 0 first.
    return std::llround(Finite(value));
}

int CQXCalculate::Compare(double price, double reference) {
    constexpr double c_least = 0.001, c_singlePrecision = 2e-7;
    const double difference = price - reference;
    // The tolerance grows with the price. For 34160 it is 34160 × 2e-7 = 0.0068, so 34159.99985
    // counts as the same price. The negated test also gives 0 when a value is NaN.
    if (!(std::fabs(difference) >= std::max(c_least, std::fabs(reference) * c_singlePrecision)))
        return 0;
    return difference > 0 ? 1 : -1;
}

double CQXCalculate::GetZhangdie(double price, const common::CodeProperty& code, char* text) {
    return GetZhangdie(price, code, text, code.preClose);
}

double CQXCalculate::GetZhangdie(double price, const common::CodeProperty& code, char* text, double reference) {
    // Written this way round so that NaN is turned away together with 0 and negative values.
    if (!(reference > 0)) {
        Write(text, "--");
        return 0;
    }
    // With a unit of 1000, 10500 against 10000 gives 500 / 1000 = 0.5. Equal prices give exactly
    // 0, so noise cannot show up as a signed zero.
    const double change = Compare(price, reference) == 0 ? 0 : Finite((price - reference) / Unit(code));
    WriteNumber(text, change, code.decimals, "");
    return change;
}

double CQXCalculate::GetFudu(double price, const common::CodeProperty& code, char* text) {
    return GetFudu(price, code, text, code.preClose);
}

double CQXCalculate::GetFudu(double price, const common::CodeProperty&, char* text, double reference) {
    if (!(reference > 0)) {
        Write(text, "--");
        return 0;
    }
    // The price unit cancels out, so it is not needed: 10500 against 10000 gives 0.05 and the text
    // 5.00%.
    const double rate = Compare(price, reference) == 0 ? 0 : Finite((price - reference) / reference);
    WriteNumber(text, rate * 100, 2, "%");
    return rate;
}

double CQXCalculate::GetZhenFu(long high, long low, long reference, char* text) {
    if (reference <= 0) {
        Write(text, "--");
        return 0;
    }
    // Converted before dividing, or the whole-number division would lose the fraction. High 10500,
    // low 9900 and reference 10000 give 0.06.
    const double amplitude = static_cast<double>(high - low) / reference;
    WriteNumber(text, amplitude * 100, 2, "%");
    return amplitude;
}

double CQXCalculate::GetJunjia(double amount, long long volume, const common::CodeProperty&) {
    return volume == 0 ? 0 : Finite(amount / volume);
}

double CQXCalculate::GetXianshou(unsigned long long volume, const common::CodeProperty& code, char* text) {
    const double lots = Lots(volume, code);
    // Started lots are not shown: 12.5 lots write 12, but 12.5 is returned.
    WriteNumber(text, std::floor(lots), 0, "");
    return lots;
}

double CQXCalculate::GetZongshou(unsigned long long volume, const common::CodeProperty& code, char* text) {
    const double lots = Lots(volume, code);
    if (lots < 10000)
        WriteNumber(text, std::floor(lots), 0, "");
    else
        WriteBigNumber(text, lots);
    return lots;
}

double CQXCalculate::GetDataByID(int id, const common::FinanceData* data) {
    const FinanceField* field = Find(id);
    // 0 may mean an unknown number, no data or a true zero; the caller cannot tell them apart.
    return data && field ? data->*field->member : 0;
}

void CQXCalculate::GetTextByID(int id, const common::FinanceData* data, char* text) {
    // Cleared first, so that each early return below leaves an empty text.
    Write(text, "");
    if (!data)
        return;
    // This one is a text, not a number, and has no entry in c_fields, so it must be handled before
    // the lookup.
    if (id == 50002) {
        Write(text, data->report_num.c_str());
        return;
    }
    const FinanceField* field = Find(id);
    const double value = GetDataByID(id, data);
    // A figure of 0 is left blank instead of being written as a number.
    if (!field || value == 0)
        return;
    switch (field->kind) {
        case Kind::shares:
            WriteBigNumber(text, value);
            break;
        case Kind::perShare:
            WriteNumber(text, value, 2, "元");
            break;
        case Kind::ratio:
            // Ratios are held as fractions: 0.125 is written as 12.50%.
            WriteNumber(text, value * 100, 2, "%");
            break;
        case Kind::money:
            // Shown in thousands: 1234500 becomes 1234.50 with the unit behind it.
            WriteNumber(text, value / 1000, 2, "千元");
            break;
    }
}
