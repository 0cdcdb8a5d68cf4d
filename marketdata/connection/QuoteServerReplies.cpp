/*
 * Decodes fixed-layout bodies and hands the records to whoever asked for them. History replies are
 * matched through m_history and table or after-hours answers through m_timingQueries. Pushes hold
 * items of mixed types: onSubscribeData cuts them apart, and onPushedRecord decodes each one
 * somebody subscribed to. Snapshots then go on to deliverRow, the other types to deliverPush.
 * Record sizes in pushedSize must agree with the decoders, as one wrong length shifts everything
 * behind it.
 */
#include <algorithm>

#include "marketdata/Log.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/QuoteRecords.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/TableQuoteDecoder.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/TimeHelper.h"

// The packed replies and pushes, on the socket's reader thread.

static const void* address(std::string_view body) {
    return body.data();
}

// `count` records, fewer when the body is cut short.
template <class Decode>
static auto readRecords(WireReader& reader, int count, size_t size, Decode decode) {
    std::vector<decltype(decode(reader))> records;
    // The count comes from the body and may promise more than is there, so the reservation is
    // bounded by the bytes left: a count of 500 with 30 bytes left and records of 10 reserves 3.
    // The size serves only this estimate; decode decides how far the reader moves.
    records.reserve(std::min<size_t>(count, reader.left() / size));
    for (int i = 0; i < count; ++i) {
        auto record = decode(reader);
        // A record that ran past the end is dropped, and the complete ones before it are kept.
        if (!reader.ok())
            break;
        records.push_back(std::move(record));
    }
    return records;
}

// Serves both table layouts; only the decoder and the length check differ. A sorted body that is
// too short is dropped before the query is answered.
void QuoteServer::onTableQuote(int requestId, std::string_view body, bool sorted) {
    CPerformanceTesting timing(sorted ? "QuoteServer::onTableQuoteSort" : "QuoteServer::onTableQuote");
    if (sorted && body.size() < 4) {
        theLog.Error("返回TableQuoteSort数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    const auto query = m_timingQueries.answer(requestId);
    if (!query || !query->subscriber.callback)
        return;
    std::vector<common::TableQuote> rows;
    if (sorted)
        decodeTableQuoteSort(body, rows);
    else
        decodeTableQuote(body, rows);
    const int id = query->subscriber.id;
    // The callback gets what mergeTableQuoteBatch returns for this subscriber, not the bare rows
    // of the reply.
    query->subscriber.callback->onRealTimeQuoteTable(id, {}, mergeTableQuoteBatch(id, requestId, std::move(rows)));
}

void QuoteServer::OnAfterHours(int requestId, std::string_view body) {
    theLog.Debug("OnAfterHours：nID[%d]", requestId);
    if (body.size() < 2) {
        theLog.Error("返回AfterHours数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    const auto query = m_timingQueries.answer(requestId);
    if (!query || !query->subscriber.callback)
        return;
    WireReader reader(body.data(), body.size());
    // A 16-bit count, then the records.
    const int count = reader.u16();
    query->subscriber.callback->onRealTimeAfterHours(query->subscriber.id, {},
                                                     readRecords(reader, count, c_afterHoursSize, decodeAfterHours));
}

void QuoteServer::onDealTick(int requestId, std::string_view body) {
    theLog.Debug("onDealTick：nID[%d]", requestId);
    // The header is 11 bytes: 9 that are skipped, because the request is found by its id, and 2
    // for the count. A shorter body leaves the request in m_history.
    if (body.size() < 11) {
        theLog.Error("返回DealTick数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    const auto request = m_history.take(HistoryKind::DealTick, requestId);
    if (!request || !request->callback)
        return;
    WireReader reader(body.data(), body.size());
    reader.skip(9);
    const int count = reader.u16();
    auto ticks = readRecords(reader, count, c_dealTickSize, decodeDealTick);
    request->callback->onHistoryDealTick(request->id, {}, ticks);
}

void QuoteServer::onTimeShare(int requestId, std::string_view body) {
    // The header takes 9 skipped bytes, 8 for the date, 4 for the previous close and 2 for the
    // count, 23 together.
    if (body.size() < 23) {
        theLog.Error("返回TimeShare数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    const auto request = m_history.take(HistoryKind::TimeShare, requestId);
    if (!request) {
        theLog.Error("onTimeShare：ID[%d],未匹配请求", requestId);
        return;
    }
    if (!request->callback) {
        theLog.Error("onTimeShare：ID[%d],回调指针失效", requestId);
        return;
    }
    WireReader reader(body.data(), body.size());
    reader.skip(9);
    const uint64_t date = reader.u64();
    const double preClose = storedPrice(reader.f32());
    const int count = reader.u16();
    // Date and previous close stand once in the header, so the lambda hands them to the decoder
    // for each minute.
    auto points = readRecords(reader, count, c_minuteSize,
                              [&](WireReader& minute) { return decodeTimeSharePoint(minute, date, preClose); });
    theLog.Debug("onTimeShare：ID[%d],size[%d]", requestId, points.size());
    // Packed replies bring no indicators, but the callback is shared with OnTimeShareData, which
    // has them; hence the empty map.
    IndicatorMap noIndicators;
    request->callback->onHistoryTimeShare(request->id, {}, points, noIndicators);
}

void QuoteServer::onKline(int requestId, std::string_view body) {
    theLog.Debug("收到Kline数据：ID[%d],buf[%p],nLen[%d]", requestId, address(body), body.size());
    if (body.size() < 11) {
        theLog.Error("返回Kline数据长度错误：ID[%d],buf[%p],nLen[%d]", requestId, address(body), body.size());
        return;
    }
    const auto request = m_history.take(HistoryKind::Kline, requestId);
    if (!request || !request->callback) {
        theLog.Error("onKline：ID[%d],未匹配请求", requestId);
        return;
    }
    WireReader reader(body.data(), body.size());
    reader.skip(9);
    const int count = reader.u16();
    // The same callback as in doKlineIndicatorsTask is served, with an empty indicator map and on
    // the calling thread.
    auto bars = readRecords(reader, count, c_klineSize, decodeKline);
    IndicatorMap noIndicators;
    request->callback->onHistoryKline(request->id, {}, bars, noIndicators);
}

void QuoteServer::OnCallauction(int requestId, std::string_view body) {
    theLog.Debug("OnCallauction：nID[%d]", requestId);
    if (body.size() < 11) {
        theLog.Error("返回Callauction数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    const auto request = m_history.take(HistoryKind::Callauction, requestId);
    if (!request || !request->callback)
        return;
    WireReader reader(body.data(), body.size());
    // As with deal ticks, 9 bytes are skipped and 2 give the count.
    reader.skip(9);
    const int count = reader.u16();
    auto steps = readRecords(reader, count, c_callAuctionSize, decodeCallAuction);
    request->callback->onHistoryCallaction(request->id, {}, steps);
}

void QuoteServer::OnShortTerm(int requestId, std::string_view body) {
    theLog.Debug("OnShortTerm：nID[%d]", requestId);
    if (body.size() < 2) {
        theLog.Error("返回ShortTerm数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    const auto request = m_history.take(HistoryKind::ShortTerm, requestId);
    if (!request || !request->callback)
        return;
    WireReader reader(body.data(), body.size());
    // This reply starts with the count at once; there is no 9-byte field to skip.
    const int count = reader.u16();
    auto events = readRecords(reader, count, c_shortTermSize, decodeShortTerm);
    request->callback->onHistoryShortTerm(request->id, {}, events);
}

// The length of a pushed record, 0 for an unknown type.
static size_t pushedSize(uint16_t type, const WireReader& record, size_t indexSize) {
    // The index size is passed in because it depends on the server, not on the type. A new type
    // has to be added here and in onPushedRecord.
    switch (type) {
        case SNAPSHOT_INDEX:
            return indexSize;
        case SNAPSHOT_STOCK:
        case SNAPSHOT_FUND:
        case SNAPSHOT_BOND:
            return snapshotSize(type);
        case SUBSCRIBE_TIME_SHARE:
            return c_minuteSize;
        case SUBSCRIBE_DEAL_TICK:
            return c_dealTickSize;
        case SUBSCRIBE_AFTER_HOURS:
            return c_afterHoursSize;
        case SUBSCRIBE_CALL_AUCTION:
            return c_callAuctionSize;
        case SUBSCRIBE_SHORT_TERM: {
            // A copy of the reader looks ahead, so the caller's position does not move. The last
            // two bytes of the fixed part tell the kind of event, and kinds 1 to 8 are followed by
            // 4 more bytes: kind 3 is 4 bytes longer than kind 9.
            WireReader kind = record;
            kind.skip(c_shortTermSize - 2);
            const uint16_t event = kind.u16();
            return c_shortTermSize + (event >= 1 && event <= 8 ? 4 : 0);
        }
        default:
            return type >= SUBSCRIBE_FIRST_KLINE && type <= SUBSCRIBE_LAST_KLINE ? c_klineSize : 0;
    }
}

// Whether the items of a push end where its body ends.
static bool fitsBody(WireReader reader, int count, size_t indexSize) {
    // Walks the items without decoding them, on a reader passed by value, so the caller can still
    // read from the first item. Each item is 9 bytes of code, 2 of type and the record. An unknown
    // type ends the walk, since its length cannot be told.
    for (int i = 0; i < count; ++i) {
        reader.skip(9);
        const uint16_t type = reader.u16();
        const size_t size = pushedSize(type, reader, indexSize);
        if (size == 0)
            return false;
        reader.skip(size);
    }
    return reader.ok() && reader.left() == 0;
}

void QuoteServer::onSubscribeData(int requestId, std::string_view body) {
    // The least that makes sense is a count of 2 bytes and one item's code and type, 9 + 2.
    if (body.size() < 13) {
        theLog.Error("返回订阅数据长度错误！buf[%p],nLen[%d]", address(body), body.size());
        return;
    }
    WireReader reader(body.data(), body.size());
    const int count = reader.u16();
    // Some servers push indices in 185 bytes and some in 181.
    const size_t indexSize =
        fitsBody(reader, count, c_shortIndexSnapshotSize) ? c_shortIndexSnapshotSize : c_indexSnapshotSize;
    for (int i = 0; i < count; ++i) {
        std::string code = reader.text(9);
        const uint16_t type = reader.u16();
        // Short-term events are subscribed to for the whole market, so the security's own code
        // would not match the key.
        if (type == SUBSCRIBE_SHORT_TERM)
            code = c_wholeMarket;
        const size_t size = pushedSize(type, reader, indexSize);
        // The next item cannot be found without this one's length, so the rest of the push is
        // given up; items before it have already been delivered.
        if (size == 0 || size > reader.left()) {
            theLog.Error("无法识别的数据类型！buf[%p],nLen[%d]", address(body), body.size());
            return;
        }
        theLog.Debug("收到订阅数据！type[%d],nServerID[%d]", type, requestId);
        // The decoder gets a reader of just this record, and the loop counts on part moving the
        // main reader past it.
        onPushedRecord({code, type}, reader.part(size));
    }
}

void QuoteServer::onPushedRecord(const SubscribeMessage& key, WireReader record) {
    // Asks first whether the key is subscribed at all, which saves decoding records that nobody
    // wants.
    if (!m_subscriptions.push(key))
        return;
    // Files the decoded record as the latest for its key, withdraws the subscribers' last quotes
    // and then calls each subscriber.
    const auto deliver = [&](const LastPushRecord& data) {
        const auto subscribers = m_subscriptions.push(key, data);
        if (!subscribers)
            return;
        m_lastQuotes.withdraw(subscribers);
        for (const Subscriber& subscriber : *subscribers)
            deliverPush(subscriber, data);
    };
    // Relies on the snapshot types having the lowest numbers, with SNAPSHOT_BOND as the last of
    // them.
    if (key.nType <= SNAPSHOT_BOND) {
        common::TableQuote row;
        decodeSnapshot(key.nType, row, record);
        return deliverRow(key, row);
    }
    switch (key.nType) {
        case SUBSCRIBE_TIME_SHARE:
            // A pushed minute comes without the header of onTimeShare, so the server's current
            // date is used and the previous close is 0.
            return deliver(decodeTimeSharePoint(record, TimeHelper::getServerDate(), 0));
        case SUBSCRIBE_DEAL_TICK:
            return deliver(decodeDealTick(record));
        case SUBSCRIBE_AFTER_HOURS:
            return deliver(decodeAfterHours(record));
        case SUBSCRIBE_SHORT_TERM:
            return deliver(decodeShortTerm(record));
        case SUBSCRIBE_CALL_AUCTION:
            return deliver(decodeCallAuction(record));
        // Only the bar types are left here, because pushedSize returned 0 for unknown types and
        // onSubscribeData stopped at them.
        default:
            return deliver(decodeKline(record));
    }
}

// A row goes through each subscriber's own table, which may hold more than this one security.
void QuoteServer::deliverRow(const SubscribeMessage& key, const common::TableQuote& row) {
    // Filled in by push; the merge needs it to know which server request the row belongs to.
    int serverRequestId = -1;
    const auto subscribers = m_subscriptions.push(key, row, &serverRequestId);
    if (!subscribers)
        return;
    for (const Subscriber& subscriber : *subscribers) {
        // Done for each subscriber in turn, even without a callback, so that its table stays
        // current. The last quote is withdrawn after the merge and before the callback.
        const std::vector<common::TableQuote> rows = mergeTableQuoteBatch(subscriber.id, serverRequestId, {row});
        m_lastQuotes.withdraw(subscriber.id);
        if (subscriber.callback)
            subscriber.callback->onRealTimeQuoteTable(subscriber.id, {}, rows);
    }
}
