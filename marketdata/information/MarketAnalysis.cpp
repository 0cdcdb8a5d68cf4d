/*
 * Serves subscriptions and one-time questions about the market through the best analysis session
 * of the moment. Both become an Entry under the caller's id: enter() stores it, send() marks it
 * with the server it goes to, and onAnswer() finds it by that id and passes the decoded data to
 * its callback. Entries that could not be sent yet wait for sendWaiting(), and takeBackFrom()
 * makes those of one server wait again. m_mutex guards the entries and is let go before the code
 * sends or calls a callback.
 */
#include "marketdata/information/MarketAnalysis.h"

#include <algorithm>
#include <set>
#include <vector>

#include "marketdata/IConnectServer.h"
#include "marketdata/information/AnalysisRecords.h"
#include "marketdata/information/BarTime.h"
#include "marketdata/information/InfoSession.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeHelper.h"

using common::Result;

// An answer has the message number of its question plus 1. The unsubscribe message is the entry's
// kind plus 4, under the id of the subscription.
constexpr int c_answerOffset = 1, c_unsubscribeOffset = 4;

IMarketAnalysis* IMarketAnalysis::instance() {
    return MarketAnalysis::instance();
}

MarketAnalysis* MarketAnalysis::instance() {
    static auto* const service = new MarketAnalysis;  // never destroyed: sessions call it until the very end
    return service;
}

void MarketAnalysis::release() {
    std::map<int, Entry> dropped;  // the callbacks end outside the lock
    // No server is told; what still arrives finds no entry in onAnswer() and is dropped.
    std::lock_guard lock(m_mutex);
    dropped.swap(m_entries);
}

// One that is ready, else one that is connected, else null.
static std::shared_ptr<InfoSession> bestSession() {
    std::set<std::shared_ptr<IServer>> connected;
    IConnectServer::instance()->getConnectServerList(connected, common::ServerLabel_MarketAnalysis);
    std::shared_ptr<InfoSession> best;
    for (const auto& server : connected) {
        // Replaced until a ready one is found, which then stays.
        if (!best || !best->isReady())
            best = std::dynamic_pointer_cast<InfoSession>(server);
    }
    return best;
}

int MarketAnalysis::getLineNumber() {
    const auto session = bestSession();
    // Grows with each takeBackFrom(), so a caller that compares two numbers sees that the line has
    // changed between them.
    return session && session->isReady() ? m_lineNumber.load() : 0;
}

static std::string dayBody(uint64_t time) {
    Json::Value body;
    body["date"] = dayOf(time);
    return WriteJson(body);
}

Result MarketAnalysis::subscribeDistributionOfFluctuations(int id, CallBacker callback) {
    return enter(id, {Distribution, true, "", std::move(callback)});
}

Result MarketAnalysis::subscribeTrendOfFluctuations(int id, CallBacker callback) {
    return enter(id, {Trend, true, "", std::move(callback)});
}

Result MarketAnalysis::subscribeStrengthAnalysis(int id, CallBacker callback) {
    return enter(id, {Strength, true, "", std::move(callback)});
}

Result MarketAnalysis::requestDistributionOfFluctuation(int id, uint64_t time, CallBacker callback) {
    return enter(id, {Distribution, false, dayBody(time), std::move(callback)});
}

Result MarketAnalysis::requestTrendOfFluctuations(int id, uint64_t time, CallBacker callback) {
    return enter(id, {Trend, false, dayBody(time), std::move(callback)});
}

Result MarketAnalysis::requestStrengthAnalysis(int id, uint64_t first, uint64_t second, CallBacker callback) {
    // Compared as days: two times of one day are a valid range even in reverse.
    if (dayOf(second) < dayOf(first))
        return {false, "参数错误"};
    Json::Value body;
    body["begin"] = dayOf(first);
    body["end"] = dayOf(second);
    return enter(id, {Strength, false, WriteJson(body), std::move(callback)});
}

// Entered before it is sent: its answer may be quick.
Result MarketAnalysis::enter(int id, Entry entry) {
    const auto session = bestSession();
    if (!session)
        return {false, "无可用市场分析服务器"};
    {
        std::lock_guard lock(m_mutex);
        // Fails for an empty callback and for an id in use, whose entry stays as it was.
        if (!entry.callback || !m_entries.try_emplace(id, std::move(entry)).second)
            return {false, "参数错误"};
    }
    // A session that is connected but not ready gives an ok result here, and the entry waits.
    const Result result = send(id, *session);
    if (!result.ok)
        cancel(id);
    return result;
}

// An entry that is on its way already, or finds the session not ready, is left alone. Readiness is read under the
// lock: a session that stops being ready afterwards takes the entry back.
Result MarketAnalysis::send(int id, InfoSession& session) {
    std::unique_lock lock(m_mutex);
    const auto found = m_entries.find(id);
    if (found == m_entries.end() || found->second.serverId != c_notSent || !session.isReady())
        return {};
    // Marked while the lock is held, so that another thread does not send it a second time.
    found->second.serverId = session.getServerInfo().serverId;
    const uint16_t message = found->second.message();
    const std::string body = found->second.body;
    const bool isQuestion = !found->second.isSubscription;
    lock.unlock();
    // A question starts the watch for a silent server; a subscription does not.
    return isQuestion ? session.ask(message, id, body) : session.send(message, id, body);
}

// A send fails only on a connection that is ending, and that takes its entries back.
void MarketAnalysis::sendWaiting() {
    const auto session = bestSession();
    if (!session)
        return;
    std::vector<int> ids;
    {
        std::lock_guard lock(m_mutex);
        // The ids alone are taken, because send() locks again; one that was cancelled since then
        // is passed over there.
        for (const auto& [id, entry] : m_entries)
            ids.push_back(id);
    }
    for (const int id : ids) {
        if (!send(id, *session).ok)
            return;
    }
}

void MarketAnalysis::probe(InfoSession& session) {
    const int serverId = session.getServerInfo().serverId;
    const auto isPushed = [&](const auto& entry) {
        return entry.second.isSubscription && entry.second.serverId == serverId;
    };
    std::unique_lock lock(m_mutex);
    const bool hasSubscriptions = std::ranges::any_of(m_entries, isPushed);
    lock.unlock();
    // A question that must be answered, so that a server with nothing to push can still be found
    // silent. No entry is made for its id, so onAnswer() drops the answer.
    if (hasSubscriptions)
        session.ask(Distribution, generateRequestID(), dayBody(TimeHelper::getServerDateTime()));
}

void MarketAnalysis::takeBackFrom(int serverId) {
    ++m_lineNumber;
    std::lock_guard lock(m_mutex);
    for (auto& [id, entry] : m_entries) {
        // Questions are taken back as well as subscriptions, to be sent again by sendWaiting().
        if (entry.serverId == serverId)
            entry.serverId = c_notSent;
    }
}

Result MarketAnalysis::cancel(int id) {
    std::unique_lock lock(m_mutex);
    const auto taken = m_entries.extract(id);
    lock.unlock();
    // A question needs no word to the server: its answer will find no entry.
    if (!taken || !taken.mapped().isSubscription)
        return {};
    const Entry& entry = taken.mapped();
    const auto server = IConnectServer::instance()->getServer(entry.serverId, common::ServerLabel_MarketAnalysis);
    if (const auto session = std::dynamic_pointer_cast<InfoSession>(server))
        session->send(static_cast<uint16_t>(entry.kind + c_unsubscribeOffset), id);
    return {};
}

void MarketAnalysis::onAnswer(int message, int id, const Json::Value& body) {
    // A refusal has one message number for all kinds, so the id alone decides whose it is.
    const bool refused = message == InfoSession::c_refusal;
    Entry entry;
    {
        std::lock_guard lock(m_mutex);
        const auto found = m_entries.find(id);
        if (found == m_entries.end() || (!refused && message != found->second.message() + c_answerOffset))
            return;
        // Copied, so that the callback can run without the lock and outlives a cancel() from
        // another thread.
        entry = found->second;
        // One answer ends a question; a subscription stays, even after a refusal.
        if (!entry.isSubscription)
            m_entries.erase(found);
    }
    const int code = JsonInt(body, "code", -1);
    // A refusal is a failure even with code 0, and a missing code reads as -1.
    if (refused || code != 0)
        return deliver(id, entry, {false, body.isObject() ? JsonText(body, "msg") : "json解析失败！", code}, {});
    deliver(id, entry, {}, JsonMember(body, "data"));
}

// Of a pushed list only the newest record is news; a failure comes with an empty one.
template <class Record, class Hear>
static void deliverNewest(const std::vector<Record>& records, const Result& result, Hear hear) {
    // The readers sort ascending, so the last is the newest: of the minutes 931, 933 and 932 it is
    // 933. Success without a usable row calls nobody.
    if (!records.empty())
        hear(records.back());
    else if (!result.ok)
        hear(Record());
}

void MarketAnalysis::deliver(int id, const Entry& entry, const Result& result, const Json::Value& data) {
    common::MarketAnalysisCallBacker& to = *entry.callback;
    switch (entry.kind) {
        case Distribution:
            return to.onDistributionOfFluctuations(id, result, readDistribution(data));
        case Trend:
            if (!entry.isSubscription)
                return to.onHistoryTrendOfFluctuations(id, result, readTrend(data));
            return deliverNewest(readTrend(data), result,
                                 [&](const auto& record) { to.onRealTimeTrendOfFluctuations(id, result, record); });
        case Strength:
            if (!entry.isSubscription)
                return to.onHistoryStrengthAnalysis(id, result, readStrength(data));
            return deliverNewest(readStrength(data), result,
                                 [&](const auto& record) { to.onRealTimeStrengthAnalysis(id, result, record); });
    }
}
