/*
 * Turns a client's frames into requests, has the broker serve them and wraps the results as
 * messages. OnFrame decodes the frame and merges its units and record into one row of fields, then
 * Dispatch picks the handler by function. Answers leave through Reply, where counted mishaps may
 * spoil them; pushes go around it. Subscriptions and the quote wish keep their whole request, so
 * that later pushes carry its number and header.
 */
#include "peers/gateway/GatewayLine.h"

#include <algorithm>
#include <initializer_list>

#include "peers/broker/OrderRows.h"

namespace peers {

using broker::c_fileField;
using broker::Row;
using broker::Rows;

constexpr int c_stockPushes = 60000, c_synchronise = 60003, c_futuresPushes = 60005, c_contractQuotes = 60006;
constexpr int c_firstOfCenter = 50610, c_lastOfCenter = 50631;
constexpr int c_orderPush = 1000, c_dealPush = 1001, c_pushPacket = 5;
// Both heads end in two u32 lengths, so the length of the body lies 8 bytes before the end of
// either: 2+2+2+5+8 is 19, 1+1+4+12+8 is 26.
constexpr size_t c_recordHead = 19, c_pushHead = 26;

// A count of 1 gives true once and is then 0; zero or a negative count gives false and stays as it
// is.
static bool UseUp(int& count) {
    return count > 0 && count-- > 0;
}

// The units, and over them the fields of the record. Nothing when the record cannot be read.
static std::optional<Row> FieldsOf(const GatewayMessage& message) {
    Row fields;
    // From last to first, so that of units with one name the first is set last, the one that
    // message[] finds too.
    for (auto unit = message.units.rbegin(); unit != message.units.rend(); ++unit)
        fields.Set({unit->name, unit->bytes});
    if (message["jyreq"].empty())
        return fields;
    // The unit jyreq holds the name of the unit with the record. If that one is absent, the record
    // is empty and fails the size test.
    const std::string_view record = message[message["jyreq"]];
    const bool isPush = message.header[GatewayMessage::Function] == c_stockPushes;
    const size_t head = isPush ? c_pushHead : c_recordHead;
    // The size test comes first, as the subtraction would wrap below zero. With a head of 19, a
    // record of 49 bytes must say 30 at offset 11.
    if (record.size() < head || LittleAt(record, head - 8, 4) != record.size() - head)
        return std::nullopt;
    const std::optional<Rows> rows = UnpackRows(record.substr(head));
    if (!rows || rows->size() != 1)
        return std::nullopt;
    return fields.Set(rows->front());
}

static std::string Record(int function, const Rows& rows, int pushFunction) {
    const std::string body = PackRows(rows);
    if (function >= c_firstOfCenter && function <= c_lastOfCenter)
        return body;
    const std::string lengths = Little(body.size(), 4) + Little(0, 4);
    if (function != c_stockPushes)
        return Little(1, 2) + Little(1, 2) + Little(function, 2) + Little(0, 5) + lengths + body;
    return Little(1, 1) + Little(pushFunction ? c_pushPacket : 0, 1) + Little(pushFunction, 4) + std::string(12, '\0') +
           lengths + body;
}

GatewayLine::GatewayLine(Loop& loop, int socket, Gateway& gateway, int number)
    : Line(loop, socket, gateway.faults), m_gateway(gateway), m_broker(gateway.m_broker), m_number(number) {}

void GatewayLine::OnFrame(const Frame& frame) {
    const std::optional<GatewayMessage> message = GatewayMessage::Read(frame.body);
    if (!message)
        return Close();
    const std::optional<Row> fields = FieldsOf(*message);
    // Built even when the fields are unreadable, because Fail needs the number and the header.
    const Request request{frame.request, message->header, fields.value_or(Row())};
    if (!fields)
        return Fail(request, "请求格式错误");
    Dispatch(request);
    // Comes after the answer; changes made by this request reach subscribed lines without waiting
    // for the next tick.
    m_gateway.PushChanges();
}

// Synchronising and logging in come before the test of errorCode, so a client can still get in
// while its other requests are refused as busy.
void GatewayLine::Dispatch(const Request& request) {
    const int function = request.Function();
    if (function == c_synchronise)
        Synchronise(request);
    else if (broker::Broker::IsLogin(function))
        LogIn(request);
    else if (m_faults.errorCode)
        Fail(request, "系统繁忙，请稍后再试");
    else if (function == c_stockPushes || function == c_futuresPushes)
        Subscribe(request);
    else if (function == c_contractQuotes)
        AnswerQuotes(request);
    else
        Serve(request);
}

void GatewayLine::Synchronise(const Request& request) {
    if (m_faults.loginCode)
        return Fail(request, "登录被拒绝");
    GatewayMessage message = Heading(request);
    message.units = {{"jrid", "gateway-" + std::to_string(m_number)},
                     {"version", "1.0"},
                     {"updatestr_crc", "0"},
                     {"onlineNums", std::to_string(m_gateway.Clients())},
                     {"maxnums", "1000"}};
    Reply(request, message);
}

void GatewayLine::LogIn(const Request& request) {
    // A refused login is a normal answer with an error row; the Failed value in the header stays
    // 0, unlike in Synchronise.
    if (m_faults.loginCode)
        return Reply(request, WithRows(request, {{{"error_no", m_faults.loginCode}, {"error_info", "登录被拒绝"}}}));
    const broker::Broker::Login login = m_broker.LogIn(request.Function(), request.fields, m_number);
    // First, so that no order of the old line is taken after the client has seen its lists.
    m_gateway.TakeOver(login.endedLine);
    Reply(request, WithRows(request, login.rows));
}

// Stock pushes are ended by flag 2, those of futures by packet type 2 with flag 1.
void GatewayLine::Subscribe(const Request& request) {
    const Row& fields = request.fields;
    if (fields["subscribeflag"] == "2" || fields["packettype"] == "2") {
        const std::string& account = fields[fields["fundaccount"].empty() ? "fund_account" : "fundaccount"];
        m_subscriptions.erase({account, request.Function()});
        return Reply(request, WithRows(request, {}));
    }
    try {
        // Subscriber may throw, and then no entry is made. A second subscription to the same
        // account and function replaces the first, and pushes carry the newer number.
        m_subscriptions[{m_broker.Subscriber(fields, m_number).number, request.Function()}] = request;
        Reply(request, WithRows(request, {}));
    } catch (const broker::Refusal& refusal) {
        Fail(request, refusal.text);
    }
}

void GatewayLine::Tell(const broker::Change& change) {
    const bool isFutures = change.order.instrument->IsContract();
    const auto found =
        m_subscriptions.find({change.order.account->number, isFutures ? c_futuresPushes : c_stockPushes});
    if (found == m_subscriptions.end())
        return;
    const Request& request = found->second;
    const Row row = isFutures ? FuturesPushRow(change) : OrderRow(change.order);
    Push(request.number, WithRows(request, {row}, c_orderPush).Bytes());
    if (change.deal && !isFutures)
        Push(request.number, WithRows(request, {DealRow(*change.deal)}, c_dealPush).Bytes());
}

void GatewayLine::AnswerQuotes(const Request& request) {
    const Rows quotes = m_broker.ContractQuotes(broker::Split(request.fields["contract_code"], ','));
    // A request that names no contract is answered but leaves the earlier wish in force.
    if (!request.fields["contract_code"].empty()) {
        m_quoteWish = request;
        m_toldQuotes = quotes;
    }
    Reply(request, WithRows(request, quotes));
}

void GatewayLine::PushQuotes() {
    if (!m_quoteWish)
        return;
    const Rows quotes = m_broker.ContractQuotes(broker::Split(m_quoteWish->fields["contract_code"], ','));
    Rows changed = quotes;
    std::erase_if(changed, [this](const Row& row) { return std::ranges::count(m_toldQuotes, row) > 0; });
    // Not before this point, as the comparison above needs the quotes told last. Rows are compared
    // whole: if one of two contracts moves, its full row alone is pushed.
    m_toldQuotes = quotes;
    if (!changed.empty())
        Push(m_quoteWish->number, WithRows(*m_quoteWish, changed).Bytes());
}

void GatewayLine::Serve(const Request& request) {
    const bool isOrder = m_broker.IsOrder(request.Function());
    // Here the broker has not seen the order; with the "lost" count below it has been given the
    // order and just the answer is missing. Other requests do not use up these counts.
    if (isOrder && UseUp(m_gateway.m_mishaps.ignored))
        return Close();
    const broker::Answer answer = m_broker.Serve(request.Function(), request.fields, m_number);
    if (isOrder && UseUp(m_gateway.m_mishaps.lost))
        return Close();
    if (!answer.failure.empty())
        return Fail(request, answer.failure);
    // A file may hold any byte, which rows cannot.
    if (answer.rows.size() == 1 && answer.rows[0].Has(c_fileField)) {
        GatewayMessage message = WithRows(request, {});
        message.units.push_back({c_fileField, answer.rows[0][c_fileField], true});
        return Reply(request, message);
    }
    Reply(request, WithRows(request, answer.rows));
}

GatewayMessage GatewayLine::Heading(const Request& request) const {
    GatewayMessage message{request.header};
    message.header[GatewayMessage::Node] = 1;
    message.header[GatewayMessage::Connection] = m_number;
    message.header[GatewayMessage::Failed] = 0;
    return message;
}

static void Empty(Rows& rows, std::initializer_list<const char*> fields) {
    for (Row& row : rows) {
        for (const char* field : fields) {
            if (row.Has(field))
                row.Set({field, ""});
        }
    }
}

// The rows are a copy, so blanking fields leaves the caller's untouched. The unit jyans names the
// one with the record, as jyreq does in a request.
GatewayMessage GatewayLine::WithRows(const Request& request, Rows rows, int pushFunction) const {
    GatewayMessage message = Heading(request);
    if (m_gateway.m_mishaps.isDateless)
        Empty(rows, {"init_date", "entrust_date", "date"});
    if (m_gateway.m_mishaps.isMarkless)
        Empty(rows, {"order_mark"});
    message.units = {{"jyans", "qxans"}, {"qxans", Record(request.Function(), rows, pushFunction), true}};
    // The record of this function has no place for the packet type, so a unit tells it: 5 in a
    // push, 0 in an answer.
    if (request.Function() == c_futuresPushes)
        message.units.push_back({"packettype", std::to_string(pushFunction ? c_pushPacket : 0)});
    return message;
}

void GatewayLine::Reply(const Request& request, GatewayMessage message) {
    if (UseUp(m_gateway.m_mishaps.otherFunction))
        ++message.header[GatewayMessage::Function];
    const auto record = std::ranges::find(message.units, "qxans", &GatewayMessage::Unit::name);
    // Bytes() writes the message's lengths afterwards, so the message still reads well and just
    // the record is short: of 19+41 bytes 30 remain, while the head still promises 41. A message
    // without a record leaves the count alone.
    if (record != message.units.end() && UseUp(m_gateway.m_mishaps.broken))
        record->bytes.resize(record->bytes.size() / 2);
    Answer(request.number, message.Bytes());
}

void GatewayLine::Fail(const Request& request, const std::string& text) {
    GatewayMessage message = Heading(request);
    message.header[GatewayMessage::Failed] = 1;
    message.units = {{"errormessage", text}};
    Reply(request, message);
}

}  // namespace peers
