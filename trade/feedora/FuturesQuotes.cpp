/*
 * Keeps the table of futures contracts and passes their quotes to the sinks that watch them. The
 * class is a sink itself: its requests leave through m_gateways, and the frames come back to
 * OnDataArrive on the thread of m_sinks. The last channel in m_channels is asked for all
 * contracts, and once these are in, for pushes of the watched codes. A lost request starts again
 * from the contracts at once, a refused one after a pause that Tick watches. Since callers and the
 * sinks' thread meet here, one lock covers all of this state.
 */
#include "trade/feedora/FuturesQuotes.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <set>

#include "outside/kzrjycommd/GatewayMessage.h"
#include "outside/packmill/PackRow.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Gbk.h"
#include "trade/QuotePackets.h"
#include "trade/feedora/StockCodes.h"

namespace {

constexpr uint16_t c_contractKey = 0x4001;
constexpr size_t c_recordHead = 19;
constexpr int c_mostDoublings = 6;  // of the pause after a refusal

struct ContractRow {
    StockUserInfo info;
    FuturesQuoteBody quote;
};

// Nothing for a contract whose code does not fit into a key: cut short it could be another's.
std::optional<ContractRow> ReadContract(IRowReader& row) {
    const auto text = [&](const char* column) { return row.ValueText(row.FindColumn(column)); };
    const std::string code = text("contract_code");
    const int scale = row.ValueInt(row.FindColumn("price_scale"));
    // A code may fill the field to its last byte. Without a positive scale the prices would mean
    // nothing.
    if (code.empty() || code.size() > sizeof CodeInfo::code || scale <= 0)
        return {};
    // A text of 3520.5 at a scale of 10 goes to WholePrice as 35205.
    const auto price = [&](const char* column) { return WholePrice(std::atof(text(column)) * scale); };
    const FuturesQuoteBody quote{.last = price("last"),
                                 .buy = {price("buy")},
                                 .sell = {price("sell")},
                                 .preSettlement = price("pre_settlement"),
                                 .upperLimit = price("upper"),
                                 .lowerLimit = price("lower")};
    return ContractRow{{.key = CodeInfo::FromText(c_contractKey, code.c_str()),
                        .name = text("contract_name"),
                        .preClose = quote.preSettlement,
                        .upperLimit = quote.upperLimit,
                        .lowerLimit = quote.lowerLimit,
                        .priceScale = scale,
                        .decimals = row.ValueInt(row.FindColumn("price_decimals"))},
                       quote};
}

// The key of m_contracts and of the quotes in ReadRows, so that a sink may spell a code in any
// letter case.
std::string NameOf(const CodeInfo& key) {
    return text::Lower(key.ToText());
}

}  // namespace

CFuturesQuotes::CFuturesQuotes(CGatewayRequests& gateways, CSinks& sinks)
    : m_gateways(gateways), m_sinks(sinks), m_ownSink(sinks.Add(this)) {}

void CFuturesQuotes::AddChannel(int channel) {
    const std::lock_guard lock(m_lock);
    // A channel that is added again moves to the end instead of standing there twice: 3, 5 and
    // then 3 gives 5, 3.
    std::erase(m_channels, channel);
    m_channels.push_back(channel);
    AskForContracts();
}

bool CFuturesQuotes::Find(const std::string& code, StockUserInfo& info) {
    const std::lock_guard lock(m_lock);
    const auto contract = m_contracts.find(text::Lower(code));
    if (contract != m_contracts.end())
        info = contract->second;
    return contract != m_contracts.end();
}

void CFuturesQuotes::Request(int sink, uint16_t type, const std::vector<CodeInfo>& keys) {
    const std::lock_guard lock(m_lock);
    // Only the watch goes; the line is not told, and ReadRows passes over rows that nobody
    // watches.
    if (keys.empty())
        m_watches.erase(sink);
    else if (m_watches[sink].Request(type, keys))
        AskForPushes();
    else
        m_watches[sink].Tell(m_sinks, sink);
}

void CFuturesQuotes::Tick() {
    const std::lock_guard lock(m_lock);
    // Zero means that no retry is planned.
    if (m_retryAt && SteadyClock::Now() >= m_retryAt)
        AskForContracts();
}

// Falls back channel by channel until one takes the request: with 3, 5 and a failed send to 5, 5
// is removed and 3 is asked. If none is left, nothing happens until AddChannel. The known
// contracts stay, so Find goes on working meanwhile.
void CFuturesQuotes::AskForContracts() {
    m_hasContracts = false;
    m_retryAt = 0;
    while (!m_channels.empty() && !Send(""))
        m_channels.pop_back();
}

void CFuturesQuotes::AskForPushes() {
    // The wish is not lost: it stays in m_watches, and OnDataArrive calls again when the contracts
    // are in.
    if (!m_hasContracts)
        return;
    // A set, so that a code wanted by several sinks is asked for once. Unknown codes are left out,
    // the others go in the gateway's own spelling.
    std::set<std::string> wanted;
    for (const auto& [sink, watch] : m_watches) {
        for (const CodeInfo& key : watch.Keys()) {
            if (const auto contract = m_contracts.find(NameOf(key)); contract != m_contracts.end())
                wanted.insert(contract->second.key.ToText());
        }
    }
    std::string codes;
    for (const std::string& code : wanted)
        codes += (codes.empty() ? "" : ",") + code;
    // An empty list must not be sent, for Send would take it as the request for all contracts.
    if (!codes.empty() && !Send(codes))
        AskForContracts();
}

// Replaces the former request, whose frames may still wait to be delivered: the serial tells them apart.
bool CFuturesQuotes::Send(const std::string& codes) {
    CGatewayMessage message;
    message.Set(CGatewayMessage::Function, c_futuresQuoteFunction);
    message.Set(CGatewayMessage::Serial, ++m_serial);
    if (!codes.empty())
        message.AddText("contract_code", codes);
    // Called with m_lock held. That cannot lock up on a quick answer, as frames are queued in
    // m_sinks and not delivered from inside this call.
    return m_gateways.Send(m_channels.back(), m_ownSink, message.Compose());
}

int CFuturesQuotes::OnDataArrive(const char* bytes, int length) {
    const std::lock_guard lock(m_lock);
    if (!bytes) {
        // The same channel is tried first; the one before it takes over only if nothing can be
        // sent there.
        AskForContracts();
        return 1;
    }
    CGatewayMessage message;
    const bool isRead = message.Parse({bytes, size_t(length)});
    // A readable frame with another serial belongs to a replaced request. An unreadable one has no
    // serial to go by and counts as a refusal.
    if (isRead && message.Get(CGatewayMessage::Serial) != m_serial)
        return 1;
    if (!isRead || message.Get(CGatewayMessage::Function) != c_futuresQuoteFunction ||
        message.Get(CGatewayMessage::Error) || !ReadRows(message.Unit("qxans"))) {
        // The pause doubles with each refusal in a row: 1, 2, 4 times socketRetry, and 64 times
        // from the seventh on.
        m_retryAt = SteadyClock::Now() + (TimeLimits::Get().socketRetry << std::min(m_refusals++, c_mostDoublings));
    } else if (m_hasContracts) {
        // Reset by pushed quotes only, not by the contracts: a gateway that lists contracts but
        // refuses pushes would otherwise be asked again without growing pauses.
        m_refusals = 0;
    } else {
        // Must be set before AskForPushes, which does nothing without it.
        m_hasContracts = true;
        m_sinks.PostStatus(FeedoraStatus::c_dataFlow);
        AskForPushes();
    }
    return 1;
}

bool CFuturesQuotes::ReadRows(std::string_view record) {
    // The cut is held to the record's size, since substr throws beyond the end; a missing unit
    // arrives here as an empty record.
    const auto rows = UnpackRows(record.substr(std::min(c_recordHead, record.size())));
    if (!rows)
        return false;
    std::map<std::string, FuturesQuoteBody> quotes;
    for (; !rows->AtEnd(); rows->NextRow()) {
        if (const std::optional<ContractRow> contract = ReadContract(*rows)) {
            m_contracts[NameOf(contract->info.key)] = contract->info;
            quotes[NameOf(contract->info.key)] = contract->quote;
        }
    }
    for (auto& [sink, watch] : m_watches) {
        for (const CodeInfo& key : watch.Keys()) {
            // The record carries the key as the sink gave it, not the gateway's spelling.
            if (const auto quote = quotes.find(NameOf(key)); quote != quotes.end())
                watch.Update(key, MakeQuoteRecord(key, quote->second));
        }
        watch.Tell(m_sinks, sink);
    }
    return true;
}
