/*
 * Takes in the reference data that the session needs besides quotes: server time, security
 * properties, classification and holidays. The handlers check the length of the body and drop a
 * bad one with a log entry. Time and properties are stored before onStatus announces them, whereas
 * holidays go to a pool thread and are not announced.
 */
#include <set>

#include "marketdata/Log.h"
#include "marketdata/connection/PropertyTable.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/WireReader.h"
#include "marketdata/reference/CodePropertyMng.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"

// Gives the log a plain pointer for %p; the body is a view and need not end in a zero.
static const void* address(std::string_view body) {
    return body.data();
}

void QuoteServer::onTimeRequest(std::string_view body) {
    theLog.Debug("收到服务时间回报！buf[%p],nLen[%d]", address(body), body.size());
    // The body is exactly one 64-bit number. It is multiplied by 1000 for TimeHelper, so
    // 1700000000 is stored as 1700000000000.
    if (body.size() != 8) {
        theLog.Error("返回服务时间数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    TimeHelper::initServerTime(WireReader(body.data(), body.size()).u64() * 1000);
    onStatus(common::StatusType_ServerTime, {});
}

void QuoteServer::OnCodeProperty(std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnCodeProperty");
    theLog.Debug("收到证券编码属性表回报！buf[%p],nLen[%d]", address(body), body.size());
    PropertyTable table;
    // The size is tested first, so the decoder does not see a body under 10 bytes.
    if (body.size() < 10 || !decodePropertyTable(body, table)) {
        theLog.Error("返回证券编码属性表数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    CodePropertyMng::instance()->initProperty(table.stocks, table.indices, table.funds, table.bonds, table.blocks);
    onStatus(common::StatusType_CodeProperty, {});
}

// Nobody uses the map.
void QuoteServer::OnCodeMap(std::string_view body) {
    theLog.Debug("收到证券分类编码映射表回报！buf[%p],nLen[%d]", address(body), body.size());
    if (body.size() < 2)
        theLog.Error("返回代码表数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
}

// That the table has come is all that counts.
void QuoteServer::OnClassification(std::string_view body) {
    theLog.Debug("收到分类信息表回报！buf[%p],nLen[%d]", address(body), body.size());
    if (body.size() < 2)
        theLog.Error("返回分类信息表数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
    else
        onStatus(common::StatusType_Classification, {false, ""});
}

// Goes straight to sendPackage and files no callback; the answer is handled by OnClassification,
// which needs no request id.
void QuoteServer::requestClassification() {
    const DataPackage package = buildPackage(1170, generateRequestID());
    const common::Result result = sendPackage(package);
    if (!result.ok)
        theLog.Error("证券编码分类表请求发送失败：ErrorInfo[%s].", result.message);
    theLog.Debug("证券编码分类表请求已发送:nRequestID[%d]", package.requestId);
}

void QuoteServer::OnHolidays(std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnHolidays");
    theLog.Debug("收到节假日信息回报！buf[%p],nLen[%d]", address(body), body.size());
    WireReader reader(body.data(), body.size());
    const int count = reader.u16();
    std::set<int> holidays;
    // A 16-bit count is followed by 32-bit dates, so two holidays take 2 + 2 * 4 = 10 bytes. The
    // loop stops when the body runs out.
    for (int i = 0; i < count && reader.ok(); ++i)
        holidays.insert(static_cast<int>(reader.u32()));
    // A table cut short is dropped whole, together with the dates already read, so the trade days
    // are not computed from a part of the holidays.
    if (!reader.ok()) {
        theLog.Error("返回节假日数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    // The set moves into the task, so the trade days may change only after this handler has
    // returned.
    CThreadPool::instance()->addTask(
        [holidays = std::move(holidays)] { CodePropertyMng::instance()->initTradeDaysFromHolidays(holidays); });
}
