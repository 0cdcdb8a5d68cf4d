/*
 * Answers questions about securities, from reference tables held in memory and from caches for
 * finance, exit rights and depth data that are filled by the functions given to them. It also sets
 * the server time and keeps the trading calendar up to date. Trading days come from a local file
 * first and then from the service, and the maintenance task asks for them again at intervals. The
 * maintenance task and the pool work with a plain pointer to the single instance, which is why it
 * has to live as long as the process.
 */
#include "marketdata/reference/CodePropertyMng.h"

#include "marketdata/Log.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/reference/Figures.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/system/Files.h"
#include "platform/text/Format.h"
#include "platform/text/Gbk.h"

using common::CodeID;
using common::Result;

constexpr char c_tradeDaysFile[] = "system\\lmrconfig\\tradeDays.data";
// Trading days are asked for again ten minutes after a good answer, but one minute after a failed
// one.
constexpr uint64_t c_daysLifetime = 600000, c_pauseAfterFailure = 60000;
// Shorter than the reload interval, so that each reload finds the old data expired.
constexpr uint64_t c_depthLifetime = 15000;  // its page reloads every 20 seconds

ICodePropertyMng* ICodePropertyMng::instance() {
    return CodePropertyMng::instance();
}

CodePropertyMng* CodePropertyMng::instance() {
    // A function-local static is initialized once even when several threads arrive together, so
    // the maintenance task is registered once, after construction is complete.
    static auto* const service = [] {  // never destroyed: threads ask until the very end
        auto* created = new CodePropertyMng;
        MaintainThread::instance()->addMaintainTask(created);
        return created;
    }();
    return service;
}

CodePropertyMng::CodePropertyMng()
    : m_finance(askFinanceData, 0), m_exitRights(askExitRights, 0), m_depth(askDepthData, c_depthLifetime) {}

Result CodePropertyMng::init() {
    // Depth data is not cleared here; it was given a lifetime of its own.
    m_finance.clear();
    m_exitRights.clear();
    return m_data->init();
}

static Result notFound(const CodeID& code) {
    const char* pattern = "不可识别的代码类型[%s]!";
    switch (code.type) {
        case common::TYPE_STOCK:
            pattern = "找不到股票代码[%s]!";
            break;
        case common::TYPE_FUND:
            pattern = "找不到基金代码[%s]!";
            break;
        case common::TYPE_INDEX:
            pattern = "找不到指数代码[%s]!";
            break;
        case common::TYPE_BOND:
            pattern = "找不到债券代码[%s]!";
            break;
        case common::TYPE_BLOCK:
            pattern = "找不到板块代码[%s]!";
            break;
        default:
            break;
    }
    return {false, text::FormatText(pattern, {code.code})};
}

Result CodePropertyMng::getCodeProperty(const CodeID& code, std::shared_ptr<common::CodeProperty>& out) {
    // The lookup runs inside read, and the shared pointer keeps the property alive for the caller
    // afterwards. Null means that the code is unknown.
    out = m_data->read([&](const ReferenceTables& tables) { return tables.find(code); });
    return out ? Result() : notFound(code);
}

Result CodePropertyMng::getCodeIDByCode(const std::string& text, CodeID& out) {
    if (m_data->read([&](const ReferenceTables& tables) { return tables.findText(text, out); }))
        return {};
    return {false, "找不到对应的代码！"};
}

Result CodePropertyMng::getTable(common::SecurityType type, List& out) const {
    out.clear();
    m_data->read([&](const ReferenceTables& tables) {
        out.reserve(tables.table(type).size());
        // Only pointers are copied, so the list shares its properties with the tables.
        for (const auto& [code, property] : tables.table(type))
            out.push_back(property);
    });
    // An empty table counts as one that was not loaded, and the caller gets a failure instead of
    // an empty list.
    if (out.empty())
        return {false, "代码表尚未初始化！"};
    return {};
}

Result CodePropertyMng::getStockFinanceData(const CodeID& code, std::shared_ptr<common::FinanceData>& out) {
    // Reset before the check of the type, so that a refusal does not leave an earlier answer in
    // the caller's hands.
    out.reset();
    if (code.type != common::TYPE_STOCK)
        return {false, text::FormatText("不可识别的代码类型[%s]!", {code.code})};
    return m_finance.get(code, out);
}

Result CodePropertyMng::getExitRightInfo(const CodeID& code, std::vector<common::ExcludeRightInfo>& out) {
    out.clear();
    return m_exitRights.get(code, out);
}

Result CodePropertyMng::getDepthData(const CodeID& code, common::DepthData& out) {
    return m_depth.get(code, out);
}

Result CodePropertyMng::initProperty(const std::vector<CodePropertyRecord>& stocks,
                                     const std::vector<CodePropertyRecord>& indices,
                                     const std::vector<CodePropertyRecord>& funds,
                                     const std::vector<CodePropertyRecord>& bonds,
                                     const std::vector<CodePropertyRecord>& blocks) {
    m_data->initProperty(stocks, common::TYPE_STOCK);
    m_data->initProperty(indices, common::TYPE_INDEX);
    m_data->initProperty(funds, common::TYPE_FUND);
    m_data->initProperty(bonds, common::TYPE_BOND);
    m_data->initProperty(blocks, common::TYPE_BLOCK);
    // Readiness is declared last, once all five tables have been handed over.
    m_data->setReady();
    return {};
}

Result CodePropertyMng::getServerTime() {
    const ServiceReply reply = askReference("getServerTime");
    if (!reply.result.ok)
        return reply.result;
    const long long milliseconds = JsonInt64(reply.reply, "data");
    // A missing or unusable time must not reach the clock, which keeps what it had.
    if (milliseconds <= 0)
        return {false, "找不到数据内容！"};
    TimeHelper::initServerTime(static_cast<uint64_t>(milliseconds));
    return {};
}

static void handOver(const std::set<int>& days) {
    const auto calendar = common::ITradeCalendar::instance();
    // An empty set is held back, as it would replace the days that the calendar already has.
    if (calendar && !days.empty())
        calendar->setTradingDays(days);
}

void CodePropertyMng::LoadTradingDays() {
    std::set<int> days;
    // The saved days go to the calendar before the service is asked, so it has them even when the
    // request fails. Blank or unreadable lines give 0 in atoi and are skipped.
    for (const std::string& line : text::Split(files::Read(c_tradeDaysFile), "\n")) {
        if (const int day = atoi(line.c_str()))
            days.insert(day);
    }
    handOver(days);
    AskTradingDays();
}

void CodePropertyMng::AskTradingDays() {
    m_daysAskedAt = SteadyClock::Now();
    // The short pause is set before asking, so every early return below leaves it in force, and
    // only a usable answer extends it. Asked at 1000000, the next try is due at 1060000; an answer
    // at 1002000 moves it to 1602000.
    m_daysDueAt = m_daysAskedAt + c_pauseAfterFailure;
    const ServiceReply reply = askReference("getTradeDays");
    if (!reply.result.ok || !reply.data().isArray())
        return;
    std::set<int> days;
    for (const Json::Value& item : reply.data()) {
        if (const int day = JsonInt(item))
            days.insert(day);
    }
    if (days.empty())
        return;
    std::string lines;
    // The set yields the days sorted and without duplicates, so equal days give equal text and the
    // file is rewritten only when something changed.
    for (const int day : days)
        lines += std::to_string(day) + "\n";
    if (files::Read(c_tradeDaysFile) != lines && !files::Write(c_tradeDaysFile, lines))
        theLog.Error("交易日保存失败！");
    // Reached even if saving failed, since the calendar does not depend on the file.
    handOver(days);
    m_daysDueAt = SteadyClock::Now() + c_daysLifetime;
}

// A holiday may be declared overnight, and the program stands open for days. The start asks first.
void CodePropertyMng::KeepTradingDays() {
    const uint64_t now = SteadyClock::Now();
    // Zero means that the first request has not been made yet. After that a new one waits for its
    // due time, unless isBackSince reports true for the time of the last request.
    if (m_daysAskedAt == 0 || (now < m_daysDueAt && !IQuoteLine::isBackSince(m_daysAskedAt)))
        return;
    // Both times are moved before the task is queued, or the next maintenance round could queue
    // another while this one waits in the pool. AskTradingDays sets them anew when it runs.
    m_daysAskedAt = now;
    m_daysDueAt = now + c_daysLifetime;
    // The request runs in the pool, so the maintenance thread does not wait for the service.
    CThreadPool::instance()->addTask([this] { AskTradingDays(); });
}

void CodePropertyMng::initTradeDaysFromHolidays(const std::set<int>& holidays) {
    if (const auto calendar = common::ITradeCalendar::instance())
        calendar->setHolidays(holidays);
}

void CodePropertyMng::doMaintainTask() {
    m_data->checkSchedule();
    KeepTradingDays();
}
