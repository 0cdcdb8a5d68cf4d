/*
 * Asks a service over HTTP for one page of fund-flow rows. The four queries differ in their path
 * and leading keys and share ask(), which builds the address, waits for the reply, checks it and
 * fills the list and the total. Failures leave through failure(), so the caller gets a fixed text
 * while the log gets the cause.
 */
#include "marketdata/IFundFlowMgr.h"

#include "config/FindSettings.h"
#include "config/UrlMng.h"
#include "marketdata/Log.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/text/Language.h"

using common::Result;

namespace {

constexpr int c_success = 200;  // this service has no 0

// Looked up anew for each question. Missing settings and a null address both give an empty string,
// which ask() reports as missing configuration.
std::string baseAddress() {
    IUrlMng* addresses = FindSettings(&IQXInterfaceMng::GetUrlMng);
    const char* address = addresses ? addresses->GetApiUrlText("FundFlowUrl") : nullptr;
    return address ? address : "";
}

// `keys` comes by value: the question's own keys stay in front and the shared ones are added to
// the copy.
ServiceQuery allKeys(ServiceQuery keys, const FundFlowQuery& query) {
    keys.emplace_back("begin_date", query.begin_date);
    keys.emplace_back("end_date", query.end_date);
    keys.emplace_back("date_type", std::to_string(query.date_type));
    keys.emplace_back("page_index", std::to_string(query.page_index));
    keys.emplace_back("page_size", std::to_string(query.page_size));
    keys.emplace_back("field", std::to_string(query.field));
    keys.emplace_back("order", std::to_string(query.order));
    return keys;
}

// A row with a strange code stays: tables place rows by their position in the page.
FundFlowItem readItem(const Json::Value& row) {
    FundFlowItem item;
    item.code.fromString(JsonText(row, "code"));
    // Blocks get their type from the market here, whatever fromString() made of it.
    if (item.code.market == common::MARKET_BK)
        item.code.type = common::TYPE_BLOCK;
    item.name = JsonText(row, "name");
    // NAN as the fallback keeps a missing number apart from a true 0.
    item.price = JsonDouble(row, "price", NAN);
    item.current_rate = JsonDouble(row, "current_rate", NAN);
    item.px_change_rate = JsonDouble(row, "px_change_rate", NAN);
    item.turnover_rate = JsonDouble(row, "turnover_rate", NAN);
    item.main_flow = JsonDouble(row, "main_flow", NAN);
    item.main_zjc = JsonDouble(row, "main_zjc", NAN);
    item.retail_flow = JsonDouble(row, "retail_flow", NAN);
    item.retail_zjc = JsonDouble(row, "retail_zjc", NAN);
    return item;
}

// The user cannot do anything about the cause: that is for the log.
Result failure(const char* path, const std::string& cause, int code = 0) {
    theLog.Error("资金流向服务请求失败：%s,%s", path, cause);
    return {false, text::InUsersCharacters("暂时无法获取，请稍后再试！").Str(), code};
}

Result ask(const char* path, const ServiceQuery& first, const FundFlowQuery& query, IFundFlowMgr::List& list,
           int& total) {
    const std::string base = baseAddress();
    if (base.empty())
        return failure(path, "未获取到资金流向配置");
    CString text;
    if (!HttpHelper::getInstance()->get(withQuery(base + path, allKeys(first, query)), text))
        return failure(path, "资金动向数据HTTP请求失败！");
    const ServiceReply answer = readServiceReply(text, c_success);
    // This failure carries the code of the service's reply; the earlier ones, which have no reply
    // to read, leave it at 0.
    if (!answer.result.ok)
        return failure(path, answer.result.message, answer.result.code);
    // Rows are appended, so what the caller's list held before stays in front. On failure neither
    // `list` nor `total` is touched.
    total = JsonInt(answer.data(), "total");
    for (const Json::Value& row : JsonMember(answer.data(), "list"))
        list.push_back(readItem(row));
    return {};
}

class FundFlowMgr final : public IFundFlowMgr {
public:
    Result queryBlockFundFlow(int blockType, const FundFlowQuery& query, List& list, int& total) override {
        return ask("/capital_flow/block", {{"block_type", std::to_string(blockType)}}, query, list, total);
    }
    Result queryStockFundFlow(const std::string& condition, const FundFlowQuery& query, List& list,
                              int& total) override {
        return ask("/capital_flow/stock", {{"condition", condition}}, query, list, total);
    }
    Result queryBlockComponentFundFlow(const std::string& blockCode, const std::string& condition,
                                       const FundFlowQuery& query, List& list, int& total) override {
        const ServiceQuery first{{"condition", condition}, {"block_code", blockCode}};
        return ask("/capital_flow/block/component", first, query, list, total);
    }
    Result querySelfStockFundFlow(const FundFlowQuery& query, List& list, int& total) override {
        return ask("/capital_flow/stock/optional", {}, query, list, total);
    }
};

}  // namespace

IFundFlowMgr* IFundFlowMgr::instance() {
    // Made at the first call, once even if threads race; the object belongs to this function, and
    // callers must not delete it.
    static FundFlowMgr manager;
    return &manager;
}
