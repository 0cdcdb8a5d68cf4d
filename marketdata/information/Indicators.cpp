/*
 * Fetches daily indicator values of one code from an HTTP service. Each public query describes
 * itself as a Question, and the shared ask() sends it, puts the returned days in order and appends
 * a record per day to `out`. The values of a record follow the order of the member list that the
 * Question names.
 */
#include "marketdata/IIndicators.h"

#include <cfloat>
#include <map>
#include <optional>
#include <span>

#include "marketdata/connection/QuoteLine.h"
#include "marketdata/connection/Settings.h"
#include "marketdata/information/BarTime.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/JsonReader.h"

using common::CodeID;
using common::Result;

namespace {

constexpr const char* c_moneyFlow[] = {"large_buy_amt",  "large_sell_amt",  "big_buy_amt",   "big_sell_amt",
                                       "middle_buy_amt", "middle_sell_amt", "small_buy_amt", "small_sell_amt"};
constexpr const char* c_valuation[] = {"upper", "lower", "upperForward", "lowerForward"};
constexpr const char* c_profitRatio[] = {"ratio"};

struct Question {
    const char* path;
    std::span<const char* const> members;  // of a day, in the order of the values
    // Without a value no "adjust" key is sent.
    std::optional<int> adjustKind;
};

Result ask(const Question& question, const CodeID& code, const IIndicators::Range& range,
           std::vector<IndicatorRecord>& out) {
    // Both ends are cut to whole days and count as part of the range, so two times of one day ask
    // for that day.
    const int begin = dayOf(range.first), end = dayOf(range.second);
    if (begin > end)
        return {false, "参数错误"};
    IQxQuoteSys* settings = quoteSettings();
    ServiceQuery query{{"code", code.toString()}, {"begin", std::to_string(begin)}, {"end", std::to_string(end)}};
    if (question.adjustKind)
        query.emplace_back("adjust", std::to_string(*question.adjustKind));
    const std::string base = settings ? settings->GetIndicatorsUrl().Str() : "";
    const ServiceReply answer = getFromService(base, question.path, query);
    if (!base.empty())  // an installation may have no such service
        QuoteLine::shared().noteAnswer(QuoteLine::Indicators, answer.answered || answer.result.ok);
    if (!answer.result.ok)
        return answer.result;

    // Sorts the days and lets the last of two with one date win. The pointers lead into `answer`,
    // which must outlive the loop that reads them.
    std::map<int, const Json::Value*> days;
    for (const Json::Value& day : answer.data()) {
        // A day without a date reads as -1, which lies before `begin`, and falls out.
        const int date = JsonInt(day, "date", -1);
        if (date >= begin && date <= end)
            days[date] = &day;
    }
    for (const auto& [date, day] : days) {
        IndicatorRecord& record = out.emplace_back();
        record.time = date * china::DATE_UNIT;
        // A missing member becomes DBL_MAX rather than being left out, so that the positions in
        // `values` still fit the members.
        for (const char* member : question.members)
            record.values.push_back(JsonDouble(*day, member, DBL_MAX));
    }
    return {};
}

class Indicators final : public IIndicators {
public:
    Result getMoneyFlowData(const CodeID& code, const Range& range, std::vector<IndicatorRecord>& out) override {
        return ask({"/moneyFlow", c_moneyFlow, {}}, code, range, out);
    }
    Result getValuationData(const CodeID& code, const Range& range, std::vector<IndicatorRecord>& out) override {
        // Refused before anything is sent.
        if (code.type != common::TYPE_STOCK || (code.market != common::MARKET_SH && code.market != common::MARKET_SZ))
            return {false, "个股估值接口仅支持沪深个股"};
        return ask({"/valuation", c_valuation, {}}, code, range, out);
    }
    Result getProfitRatioData(const CodeID& code, const Range& range, int adjustKind,
                              std::vector<IndicatorRecord>& out) override {
        return ask({"/profitRatio", c_profitRatio, adjustKind}, code, range, out);
    }
};

}  // namespace

IIndicators* IIndicators::instance() {
    static Indicators indicators;
    return &indicators;
}
