/*
 * Fetches the figures of one security from the reference service. The three functions work alike:
 * askReference sends a named request, a failed result goes back unchanged, and a good reply is
 * copied from JSON into the caller's record. Finance and depth figures run through tables of keys
 * and member pointers that readMembers walks, while exit rights come as an array of events that is
 * sorted by date.
 */
#include "marketdata/reference/Figures.h"

#include <algorithm>

#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/JsonReader.h"

using common::DepthData;
using common::FinanceData;
using common::Result;

namespace {

// Ties a JSON key to a member of Record, so that one loop can fill records of different types.
template <class Record>
struct Member {
    const char* key;
    double Record::*value;
};

// The key is made from the member's own name, so renaming a member also changes the key that is
// looked up in the reply.
#define MEMBER(record, name) \
    { #name, &record::name }

// A further figure needs just a line here, provided that the member is a double.
constexpr Member<FinanceData> c_finance[] = {
    MEMBER(FinanceData, total_shares),
    MEMBER(FinanceData, float_shares_A),
    MEMBER(FinanceData, float_shares_B),
    MEMBER(FinanceData, float_shares_H),
    MEMBER(FinanceData, country_shares),
    MEMBER(FinanceData, sponsor_shares),
    MEMBER(FinanceData, legal_person_shares),
    MEMBER(FinanceData, staff_shares),
    MEMBER(FinanceData, total_assets),
    MEMBER(FinanceData, total_current_assets),
    MEMBER(FinanceData, fixed_asset),
    MEMBER(FinanceData, intangible_assets),
    MEMBER(FinanceData, total_current_liab),
    MEMBER(FinanceData, total_noncurrent_liab),
    MEMBER(FinanceData, total_quity_atsopc),
    MEMBER(FinanceData, capital_reserve),
    MEMBER(FinanceData, total_revenue),
    MEMBER(FinanceData, op),
    MEMBER(FinanceData, invest_income),
    MEMBER(FinanceData, non_operating_income_payout),
    MEMBER(FinanceData, profit_total_amt),
    MEMBER(FinanceData, net_profit),
    MEMBER(FinanceData, profit_after_tax),
    MEMBER(FinanceData, f001n),
    MEMBER(FinanceData, np_per_share),
    MEMBER(FinanceData, roe),
    MEMBER(FinanceData, f005n),
    MEMBER(FinanceData, f006n),
    MEMBER(FinanceData, shareholder_equity_ratio),
};

constexpr Member<DepthData> c_depth[] = {
    MEMBER(DepthData, asset_liab_ratio),
    MEMBER(DepthData, operating_income_yoy),
    MEMBER(DepthData, total_shares_z),
    MEMBER(DepthData, roe),
    MEMBER(DepthData, net_selling_rate),
    MEMBER(DepthData, gross_selling_rate),
    MEMBER(DepthData, f001n),
    MEMBER(DepthData, float_shares),
    MEMBER(DepthData, pb),
    MEMBER(DepthData, np_per_share),
    MEMBER(DepthData, pe),
    MEMBER(DepthData, total_revenue),
    MEMBER(DepthData, net_profit),
    MEMBER(DepthData, float_shares_z),
    MEMBER(DepthData, np_growth),
    MEMBER(DepthData, total_shares),
};

#undef MEMBER

// The length of the array is deduced, so neither table needs a count or an end mark.
template <class Record, size_t count>
void readMembers(const Json::Value& data, const Member<Record> (&members)[count], Record& record) {
    // The member's present value is passed as the fallback for a missing key.
    for (const Member<Record>& member : members)
        record.*member.value = JsonDouble(data, member.key, record.*member.value);
    // This one is text and can't stand in the tables of doubles; every Record used here must have
    // it.
    record.report_num = JsonText(data, "report_num");
}

}  // namespace

Result askFinanceData(const common::CodeID& code, std::shared_ptr<FinanceData>& out) {
    const ServiceReply reply = askReference("getStockFinance", &code, "发送查询财务数据HTTP请求失败！");
    if (!reply.result.ok)
        return reply.result;
    // Made only after a good reply, so a failure leaves the caller's pointer as it was.
    out = std::make_shared<FinanceData>();
    readMembers(reply.data(), c_finance, *out);
    return {};
}

Result askDepthData(const common::CodeID& code, DepthData& out) {
    const ServiceReply reply = askReference("getDeepData", &code, "发送查询深度数据HTTP请求失败！");
    if (reply.result.ok)
        readMembers(reply.data(), c_depth, out);
    return reply.result;
}

Result askExitRights(const common::CodeID& code, std::vector<common::ExcludeRightInfo>& out) {
    const ServiceReply reply = askReference("getExitRight", &code, "发送查询除权数据HTTP请求失败！");
    if (!reply.result.ok)
        return reply.result;
    // A reply that is no array is a failure, but an empty array is a success without events.
    if (!reply.data().isArray())
        return {false, "找不到数据内容！"};
    // Events are appended, so the caller must pass an empty vector to get this reply's events
    // alone.
    for (const Json::Value& event : reply.data()) {
        out.push_back({JsonInt(event, "date"), JsonDouble(event, "bonus"), JsonDouble(event, "rights"),
                       JsonDouble(event, "rightsPrice"), JsonDouble(event, "dividend")});
    }
    // Events of the same date keep the order of the reply: dates 5, 3, 5 become 3, 5, 5 with the
    // two fives in their former order.
    std::stable_sort(out.begin(), out.end(), [](const auto& a, const auto& b) { return a.date < b.date; });
    return {};
}
