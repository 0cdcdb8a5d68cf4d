/*
 * Fills and renews the code tables. Files of the last start come first, then a refresh on the
 * thread pool asks the service for basic data and blocks, and records of the quote server add
 * prices and unknown securities. Edits of the table structure go through change(), which works on
 * a copy and exchanges the pointer, while prices are written into the property objects that old
 * and new tables share. m_mutex guards the state of the refresh, and checkSchedule begins the
 * daily refresh and the retries.
 */
#include "marketdata/reference/ReferenceData.h"

#include <malloc.h>

#include <chrono>
#include <cmath>
#include <future>

#include "marketdata/IQuoteLine.h"
#include "marketdata/Log.h"
#include "marketdata/connection/StoredPrice.h"
#include "marketdata/reference/BasicDataReader.h"
#include "marketdata/reference/ServiceRequest.h"
#include "marketdata/services/SystemBlockManager.h"
#include "outside/sharedon/Convert.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/system/Files.h"

using common::CodeID;

constexpr char c_basicFile[] = "system\\lmrconfig\\basicData.data";
constexpr char c_blockFile[] = "system\\lmrconfig\\blockData.data";
// Counted from the beginning of the failed refresh, not from its end: one begun at 5000 that fails
// at 20000 is due again at 65000.
constexpr uint64_t c_retryPause = 60000;
constexpr std::chrono::milliseconds c_blockPatience(300);
constexpr long c_opening = 90000000;

// Emptiness is tested apart from parsing, because an empty string can parse as a message without
// entries. On false the message may be partly filled and must not be used.
template <class Message>
static bool loadMessage(const char* path, Message& message) {
    std::string content;
    if (files::Read(path, content) && !content.empty() && message.ParseFromString(content))
        return true;
    theLog.Error("基础数据缓存读取失败：%s", path);
    return false;
}

static void saveMessage(const char* path, const google::protobuf::MessageLite& message) {
    if (!files::Write(path, message.SerializeAsString()))
        theLog.Error("基础数据缓存保存失败：%s", path);
}

// Identifiers that can't be read are skipped. A block whose stocks are all skipped still gets its
// entry, with an empty list.
static void handOver(const BkData& data) {
    SystemBlockManager::Members members;
    for (const auto& [text, detail] : data.blockbasicdatas()) {
        CodeID block;
        if (!block.fromString(text))
            continue;
        std::vector<CodeID>& stocks = members[block];
        for (const std::string& stock : detail.stocks()) {
            CodeID code;
            if (code.fromString(stock))
                stocks.push_back(std::move(code));
        }
    }
    SystemBlockManager::instance()->initMarketBlock(members);
}

void ReferenceData::readAhead() {
    // A promise can't be copied; behind a shared_ptr it leaves the task copyable.
    const auto done = std::make_shared<std::promise<void>>();
    m_ahead = done->get_future();
    CThreadPool::instance()->addTask([self = shared_from_this(), done] {
        self->loadFiles();
        done->set_value();
    });
}

common::Result ReferenceData::init() {
    // get() waits for the reading and leaves the future invalid, so a further init would read the
    // files itself.
    if (m_ahead.valid())
        m_ahead.get();
    else
        loadFiles();
    // Begun only after the files are in, or their older content could replace what the refresh
    // brought.
    startRefresh();
    const auto isEmpty = [](const ReferenceTables& tables) { return tables.empty(); };
    if (read(isEmpty)) {  // the first start: names are read only once by many
        std::unique_lock lock(m_mutex);
        // Ends at the time limit, when the names are there, or when the refresh is over without
        // them, so a quick failure doesn't use up the whole limit.
        m_changed.wait_for(lock, std::chrono::milliseconds(TimeLimits::Get().firstCodes),
                           [this] { return m_ready || !m_refreshing; });
    }
    // Asked again because the wait may have ended without names. The refresh goes on after this
    // failure and may still fill the tables.
    if (read(isEmpty))
        return {false, "基础数据尚未就绪！"};
    return {};
}

void ReferenceData::loadFiles() {
    BasicData basic;
    if (loadMessage(c_basicFile, basic))
        change([&](ReferenceTables& tables) { tables.update(basic); });
    BkData blocks;
    if (loadMessage(c_blockFile, blocks))
        handOver(blocks);
}

// Readers are held up only for the exchange of the pointer, not for the copy or the edit.
// m_changeMutex makes edits follow one another; two that began from the same copy would lose the
// changes of one.
void ReferenceData::change(const std::function<void(ReferenceTables&)>& edit) {
    std::lock_guard changeLock(m_changeMutex);
    const auto fresh = std::make_shared<ReferenceTables>(*read([this](const ReferenceTables&) { return m_tables; }));
    edit(*fresh);
    // Declared before the lock and so destroyed after it: after the swap it holds the old tables,
    // whose release may take long.
    std::shared_ptr<const ReferenceTables> dropped = fresh;  // ends outside the lock
    std::unique_lock lock(m_tableMutex);
    m_tables.swap(dropped);
    ++m_renewals;
}

// Calls during a running refresh are merged: three of them lead to one further round, not three.
// The lock is released before the task is queued.
void ReferenceData::startRefresh() {
    {
        std::lock_guard lock(m_mutex);
        m_failedAt.reset();
        if (m_refreshing) {
            m_refreshAgain = true;
            return;
        }
        m_refreshing = true;
    }
    CThreadPool::instance()->addTask([self = shared_from_this()] { self->runRefreshes(); });
}

void ReferenceData::runRefreshes() {
    while (true) {
        refresh();
        malloc_trim(0);  // each reply takes many times what is kept of it, on another thread every day
        // The test of m_refreshAgain and the clearing of m_refreshing share one lock, so a call of
        // startRefresh either gets its further round here or queues a new task; none is lost in
        // between.
        std::lock_guard lock(m_mutex);
        if (!m_refreshAgain) {
            m_refreshing = false;
            m_changed.notify_all();
            return;
        }
        m_refreshAgain = false;
    }
}

// m_refreshing stays set between rounds, so this waits for the added ones too.
void ReferenceData::waitForRefresh() {
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return !m_refreshing; });
}

void ReferenceData::refresh() {
    // Taken before the questions, so that a line that comes back while they are under way counts
    // as back since then and allows an early retry.
    const uint64_t begun = SteadyClock::Now();
    // Asked beside the basic data to save time, but read after it, since readBlockData needs the
    // new tables.
    auto blockReply = std::async(std::launch::async, [] { return askReference("getBlockData"); });
    const bool basic = refreshBasicData();
    if (basic && blockReply.wait_for(c_blockPatience) != std::future_status::ready)
        setReady();  // the start waits for names, but not for a list of blocks that stays out
    const bool blocks = refreshBlockData(blockReply.get());
    // Without a new list of blocks handOver hasn't run, so the manager is told separately that the
    // tables are new.
    if (basic && !blocks)
        SystemBlockManager::instance()->updateIndex();
    if (basic)
        setReady();
    std::lock_guard lock(m_mutex);
    // One failed half is enough for a retry, and the retry asks for both again.
    if (!basic || !blocks)
        m_failedAt = begun;
}

bool ReferenceData::refreshBasicData() {
    const ServiceReply reply = askReference("getBasicData");
    if (!reply.result.ok)
        return false;
    const BasicData data = readBasicData(reply.data());
    const size_t sections[] = {data.stockbasicdatas().size(), data.fundbasicdatas().size(),
                               data.indexbasicdatas().size(), data.bondbasicdatas().size(),
                               data.blockbasicdatas().size()};
    // A reply with all five sections empty is a failure. With some empty, say funds, the others
    // are used and the funds in memory stay, but the file isn't written, so that it keeps the last
    // complete set.
    const auto missing = std::count(std::begin(sections), std::end(sections), 0u);
    if (missing == std::ssize(sections))
        return false;
    change([&](ReferenceTables& tables) { tables.update(data); });
    if (missing == 0)
        saveMessage(c_basicFile, data);
    return true;
}

bool ReferenceData::refreshBlockData(const ServiceReply& reply) {
    if (!reply.result.ok)
        return false;
    const auto tables = read([this](const ReferenceTables&) { return m_tables; });
    const BkData data = readBlockData(reply.data(), *tables);
    // An empty list counts as a failure, so the file and the members handed over before stay in
    // use.
    if (data.blockbasicdatas().empty())
        return false;
    saveMessage(c_blockFile, data);
    handOver(data);
    return true;
}

void ReferenceData::setReady() {
    std::lock_guard lock(m_mutex);
    m_ready = true;
    m_changed.notify_all();
}

// The identifier of a record: its text may lack the market.
static CodeID codeOfRecord(const ReferenceTables& tables, const CodePropertyRecord& record, common::SecurityType type) {
    CodeID code;
    // The text gives the market, but the list in which the record came decides the type.
    if (record.code.find('.') != record.code.npos && code.fromString(record.code)) {
        code.type = type;
        return code;
    }
    if (type == common::TYPE_STOCK && record.marketNumber != 0)
        return {type, marketOfNumber(record.marketNumber), record.code};
    if (type == common::TYPE_BLOCK)
        return {type, common::MARKET_BK, record.code};
    // Only the market is taken from these lookups. An index 399001 that the tables lack gets
    // Shenzhen from its first digit, and remains an index although findText derives a stock.
    if (!tables.isKnownText(record.code, type, code) && !tables.findText(record.code, code))
        code.market = common::MARKET_OTHER;
    return {type, code.market, record.code};
}

void ReferenceData::noteTold(const std::vector<CodeID>& codes) {
    const long today = TimeHelper::getServerDate();
    std::lock_guard lock(m_mutex);
    // The first call on a new date empties the set; later calls on that date, such as those for
    // other types, add to it.
    if (std::exchange(m_toldOn, today) != today)
        m_told.clear();
    m_told.insert(codes.begin(), codes.end());
}

void ReferenceData::initProperty(const std::vector<CodePropertyRecord>& records, common::SecurityType type) {
    std::vector<ReferenceTables::Property> unknown;
    const auto tables = read([this](const ReferenceTables&) { return m_tables; });
    std::vector<CodeID> codes;
    for (const CodePropertyRecord& record : records)
        codes.push_back(codeOfRecord(*tables, record, type));
    noteTold(codes);  // before they have their prices, or the daily clearing could take these
    for (size_t i = 0; i < records.size(); ++i) {
        const CodePropertyRecord& record = records[i];
        const CodeID& code = codes[i];
        if (code.code.empty())
            continue;
        // A known property is changed in place, so its price shows without an exchange of tables.
        // Only unknown securities need the copy that change() makes.
        ReferenceTables::Property property = tables->find(code);
        if (!property) {
            property = newProperty(code);
            property->name = Convert::utf8_2_gbk(record.name);
            unknown.push_back(property);
        }
        // Besides NaN and infinity this turns away prices too large for the scaling: 1e36 times
        // 1000 exceeds the range of a float and gives 0.
        const double preClose = std::isfinite(record.preClose * 1000.0f) ? storedPrice(record.preClose) : 0;
        // The same price sent again after another login leaves the limit prices alone.
        if (preClose == property->preClose)
            continue;
        property->preClose = preClose;
        // The limits belonged to the former price; 0 lets a snapshot write them anew.
        property->limitUpPrice = 0;
        property->limitDownPrice = 0;
    }
    // Counted even if no security is new, since prices may have changed.
    ++m_renewals;
    if (unknown.empty())
        return;
    change([&](ReferenceTables& changed) {
        for (const ReferenceTables::Property& property : unknown) {
            // Looked up again, as a refresh may have added the code since the tables were read, or
            // the records may name it twice.
            if (!changed.find(property->code))
                changed.add(property);
        }
    });
}

// Today's table may have come before the opening; no other follows until the next login.
void ReferenceData::dropPricesBefore(long date) {
    const auto tables = read([this](const ReferenceTables&) { return m_tables; });
    std::set<CodeID> todays;
    {
        std::lock_guard lock(m_mutex);
        // If the last table came on another date, the set stays empty and all prices are dropped.
        if (m_toldOn == date)
            todays = m_told;
    }
    for (int type = common::TYPE_STOCK; type <= common::TYPE_BLOCK; ++type) {
        for (const auto& [code, property] : tables->table(type)) {
            if (todays.contains(property->code))
                continue;
            property->preClose = 0;
            property->limitUpPrice = 0;
            property->limitDownPrice = 0;
        }
    }
}

// On the morning of each trading day the prices of the day before are dropped: snapshots write only what is 0.
void ReferenceData::checkSchedule() {
    long date = 0, time = 0;
    if (TimeHelper::getServerTime(date, time)) {
        const bool open = time >= c_opening;
        // After a start before the opening, date - 1 makes this day's opening count as unseen. It
        // needs only to differ from date and is not used as a calendar day.
        if (m_pricesOf == 0)  // the refresh at the start counts for this day
            m_pricesOf = open ? date : date - 1;
        const auto calendar = common::ITradeCalendar::instance();
        // Without a calendar every day is taken for a trading day.
        if (open && m_pricesOf != date && (!calendar || calendar->isTradingDay(static_cast<int>(date)))) {
            m_pricesOf = date;
            // Dropped before the refresh begins, because the new tables take over the prices they
            // find in the old ones.
            dropPricesBefore(date);
            return startRefresh();
        }
    }
    bool retry;
    {
        std::lock_guard lock(m_mutex);
        // Only decided under the lock: startRefresh takes m_mutex itself and would block if it
        // were called here.
        retry =
            m_failedAt && (SteadyClock::Now() >= *m_failedAt + c_retryPause || IQuoteLine::isBackSince(*m_failedAt));
    }
    if (retry)
        startRefresh();
}
