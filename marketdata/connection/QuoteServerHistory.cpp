/*
 * Sends the requests for past market data and gives them up again. A request method checks the
 * login, builds a package and hands it with the caller's callback to requestHistory, filed under a
 * HistoryKind and the caller's id. The data comes later through a reply handler that looks up the
 * same kind, so the Result returned here tells only how the asking went. The cancel methods all
 * end in cancelHistory, which works on m_history alone.
 */
#include <charconv>

#include "marketdata/Log.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/IndicatorMessages.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/Refusals.h"
#include "marketdata/connection/WireWriter.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/TimeHelper.h"

using common::Result;

// Width in bytes of the code in packed bodies; pushed items carry their code in a field of the
// same 9 bytes.
constexpr size_t c_codeFieldSize = 9;

// The answer is success whether or not m_history still holds a request of this kind and id.
Result QuoteServer::cancelHistory(HistoryKind kind, int id) {
    m_history.cancel(kind, id);
    return {};
}

// A request already asked under this id gives success without a second package. Two ids are in
// play: id belongs to the caller and comes back to it in the callback, while generateRequestID
// numbers the package, and the reply is matched by that number.
Result QuoteServer::requestKlineData(int id, const common::KlineRequest& request) {
    CPerformanceTesting timing("QuoteServer::requestKlineData");
    if (!m_loggedIn)
        return notReady();
    const auto code = canonicalCode(request.code);
    if (!code)
        return unknownCode();
    if (isAsked(HistoryKind::Kline, id))
        return {};
    hqtcp::KlineIndexReq body;
    body.set_code(code->toString());
    body.set_fqtype(fqTypeOfAdjust(request.adjust));
    body.set_level(levelOfTerm(request.period.type));
    // A count is sent only when no begin is given: begin 0 with count 500 asks for 500 bars, while
    // any other begin sends 0 and leaves the range to the dates.
    body.set_count(request.begin == 0 ? static_cast<uint32_t>(request.count) : 0);
    // The division keeps the date part, which fits the 32-bit field; a begin of 0 stays 0.
    body.set_startdate(static_cast<uint32_t>(request.begin / china::DATE_UNIT));
    body.set_enddate(static_cast<uint32_t>(request.end / china::DATE_UNIT));
    body.set_attachindex(request.attachIndicators);

    const Result result = requestHistory(HistoryKind::Kline, id, request.callback,
                                         buildPackage(2010, generateRequestID(), body), request.urgency);
    // Both log lines print the fields of the body, so they show the values as they were sent, not
    // as the caller gave them.
    if (result.ok)
        theLog.Debug("申请历史K线云指标数据：nID[%d],code[%s],BeginDate[%u],EndDate[%u],MaxCount[%u],TermLevel[%d].",
                     id, body.code(), body.startdate(), body.enddate(), body.count(), body.level());
    else
        theLog.Error(
            "申请历史K线云指标数据失败：nID[%d],ErrorInfo[%s],code[%s],BeginDate[%u],EndDate[%u],"
            "MaxCount[%u],TermLevel[%d].",
            id, result.message, body.code(), body.startdate(), body.enddate(), body.count(), body.level());
    return result;
}

Result QuoteServer::cancelKlineDataRequest(int id) {
    theLog.Debug("取消申请历史K线数据：nID[%d]", id);
    return cancelHistory(HistoryKind::Kline, id);
}

Result QuoteServer::requestTimeShareData(int id, const common::TimeShareRequest& request) {
    CPerformanceTesting timing("QuoteServer::requestTimeShareData");
    if (!m_loggedIn)
        return notReady();
    const auto code = canonicalCode(request.code);
    if (!code)
        return unknownCode();
    // As with bars, an id that is already asked for is not sent again and counts as success.
    if (isAsked(HistoryKind::TimeShare, id))
        return {};
    hqtcp::TrendIndexReq body;
    body.set_code(code->toString());
    body.set_date(request.date);
    body.set_attachindex(request.option);

    const Result result =
        requestHistory(HistoryKind::TimeShare, id, request.callback, buildPackage(2040, generateRequestID(), body));
    if (result.ok)
        theLog.Debug("申请历史分时数据：nID[%d],code[%s],nDate[%u]", id, body.code(), body.date());
    else
        theLog.Error("申请历史分时数据失败：nID[%d],ErrorInfo[%s],code[%s],nDate[%u]", id, result.message, body.code(),
                     body.date());
    return result;
}

Result QuoteServer::cancelTimeShareDataRequest(int id) {
    theLog.Debug("取消申请历史分时数据：nID[%d]", id);
    return cancelHistory(HistoryKind::TimeShare, id);
}

// Requests whose body is the code's text alone.
Result QuoteServer::requestOfCode(HistoryKind kind, uint16_t msgId, int id, const common::TimeShareRequest& request) {
    // The login is not checked here, so callers have to do it first. A code longer than the field
    // is refused like an unknown one; the null test must stay in front, because the size test
    // dereferences the code.
    const auto code = canonicalCode(request.code);
    if (!code || code->toString().size() > c_codeFieldSize)
        return unknownCode();
    const std::string body = WireWriter().text(code->toString(), c_codeFieldSize).bytes();
    return requestHistory(kind, id, request.callback, buildPackage(msgId, generateRequestID(), body));
}

Result QuoteServer::requestDealTickData(int id, const common::TimeShareRequest& request) {
    CPerformanceTesting timing("QuoteServer::requestDealTickData");
    if (!m_loggedIn)
        return notReady();
    // The package carries the code but no date, so a request for another day could not be told
    // apart by the server and is refused here.
    if (request.date != TimeHelper::getServerDate())
        return onlyTodaysTrades();
    const Result result = requestOfCode(HistoryKind::DealTick, 1010, id, request);
    if (!result.ok)
        theLog.Error("申请分笔成交数据失败：nID[%d]", id);
    return result;
}

Result QuoteServer::cancelDealTickDataRequest(int id) {
    theLog.Debug("取消申请分笔成交数据：nID[%d]", id);
    return cancelHistory(HistoryKind::DealTick, id);
}

Result QuoteServer::requestCallactionData(int id, const common::TimeShareRequest& request) {
    CPerformanceTesting timing("QuoteServer::requestCallactionData");
    if (!m_loggedIn)
        return notReady();
    const Result result = requestOfCode(HistoryKind::Callauction, 1130, id, request);
    if (!result.ok)
        theLog.Error("申请集合竞价数据失败：nID[%d]", id);
    return result;
}

Result QuoteServer::cancelCallactionDataRequest(int id) {
    theLog.Debug("取消申请集合竞价数据：nID[%d]", id);
    return cancelHistory(HistoryKind::Callauction, id);
}

Result QuoteServer::requestShortTermData(int id, const common::ShortTermRequest& request) {
    CPerformanceTesting timing("QuoteServer::requestShortTermData");
    if (!m_loggedIn)
        return notReady();
    // The package has no body: neither a code nor a date goes out with it.
    const Result result =
        requestHistory(HistoryKind::ShortTerm, id, request.callback, buildPackage(1140, generateRequestID()));
    if (!result.ok)
        theLog.Error("申请短线精灵数据失败：nID[%d]", id);
    return result;
}

Result QuoteServer::cancelShortTermDataRequest(int id) {
    theLog.Debug("取消申请短线精灵数据：nID[%d]", id);
    return cancelHistory(HistoryKind::ShortTerm, id);
}

// Maps the caller's period number to the server's level. The numbers do not follow the length of
// the period: 4 is 60 minutes, but 120 minutes is 9. Whatever has no case of its own, such as 5,
// counts as days.
static hqtcp::KLineLevel levelOfDistribution(int period) {
    switch (period) {
        case 0:
            return hqtcp::MINIUTE1;
        case 1:
            return hqtcp::MINIUTE5;
        case 2:
            return hqtcp::MINIUTE15;
        case 3:
            return hqtcp::MINIUTE30;
        case 4:
            return hqtcp::MINIUTE60;
        case 6:
            return hqtcp::WEEK;
        case 7:
            return hqtcp::MONTH;
        case 8:
            return hqtcp::YEAR;
        case 9:
            return hqtcp::MINIUTE120;
        default:
            return hqtcp::DAY;
    }
}

// The number at the start of the text; false when there is none or it does not fit.
static bool leadingNumber(const std::string& text, int32_t& number) {
    // std::from_chars stops at the first character that is no digit, so "935x" gives 935. It
    // accepts a leading minus but no leading blank or plus, and it leaves number untouched when it
    // fails, as on an empty text or on 99999999999, which overflows 32 bits.
    return std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc();
}

// The one request that goes out under the caller's own id.
Result QuoteServer::requestCostDistributionData(int id, const common::CostDistributionRequest& request) {
    CPerformanceTesting timing("QuoteServer::requestCostDistributionData");
    std::string dateText = request.dateText;
    // Dates may come with or without dashes: "2024-01-05" becomes "20240105" and then the number
    // 20240105.
    std::erase(dateText, '-');
    int32_t date = 0, time = 0;  // bars of days have the time -1
    // An empty time is allowed and leaves time at 0, while an empty date is refused. This runs
    // before the login check, so a bad date is reported even when not logged in.
    if (!leadingNumber(dateText, date) || (!request.timeText.empty() && !leadingNumber(request.timeText, time)))
        return badDate();
    if (!m_loggedIn)
        return notReady();
    hqtcp::CmfbByDateReq body;
    body.set_code(request.code.toString());
    body.set_level(levelOfDistribution(request.period));
    // Only the exact texts "q" and "h" choose an adjustment; everything else, the empty text
    // included, asks for BFQ.
    body.set_fqtype(request.adjustText == "q" ? hqtcp::QFQ : request.adjustText == "h" ? hqtcp::HFQ : hqtcp::BFQ);
    body.set_date(date);
    body.set_time(time);
    // The same id serves as package number and as history id, so the number in the reply is the
    // caller's own.
    const Result result =
        requestHistory(HistoryKind::CostDistribution, id, request.callback, buildPackage(4000, id, body));
    if (!result.ok)
        theLog.Error("申请筹码分布数据失败：nID[%d]", id);
    return result;
}
