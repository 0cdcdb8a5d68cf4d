#include "trade/data/PacketFilter.h"

#include <vector>

#include "trade/channel/ProtoMsg.h"
#include "trade/channel/Records.h"
#include "trade/model/DataItem.h"
#include "trade/model/EntrustStatus.h"

namespace {

constexpr int c_orderFunction = 9406;
constexpr int c_pushFunction = 60000;

bool Parse(CProtoMsg& message, const char* bytes, int length) {
    return bytes && length > 0 && message.Parse({bytes, static_cast<size_t>(length)});
}

// The unit `pointer` holds the name of the unit with the record.
std::vector<CDataItem> RowsOf(CProtoMsg& message, const char* pointer, bool isPush) {
    const std::string bytes = message.GetUnit(message.GetText(pointer));
    const std::optional<AnswerRecord> record = ReadAnswerRecord(bytes, isPush);
    std::vector<CDataItem> rows;
    for (IRowReader* reader = record ? record->rows.get() : nullptr; reader && !reader->AtEnd(); reader->NextRow()) {
        CDataItem& row = rows.emplace_back();
        for (int column = 0; column < reader->ColumnCount(); ++column)
            row.AddField(reader->ColumnName(column), reader->ValueText(column));
    }
    return rows;
}

}  // namespace

CGATEXPacketFilterStrategy::Scope CGATEXPacketFilterStrategy::Scope::Of(const IDataItem& row) {
    return {row.GetInt("init_date"), row.GetFundAccount()};
}

bool CGATEXPacketFilterStrategy::Scope::Fits(const Scope& other) const {
    return (!day || !other.day || day == other.day) &&
           (account.IsEmpty() || other.account.IsEmpty() || account == other.account);
}

void CGATEXPacketFilterStrategy::Scope::Learn(const Scope& other) {
    if (!day)
        day = other.day;
    if (account.IsEmpty())
        account = other.account;
}

// The newest that fits.
CGATEXPacketFilterStrategy::Entrust* CGATEXPacketFilterStrategy::Find(const CString& number, const Scope& scope) {
    Entrust* found = nullptr;
    for (auto [at, end] = m_entrusts.equal_range(number); at != end; ++at) {
        if (at->second.scope.Fits(scope))
            found = &at->second;
    }
    return found;
}

CGATEXPacketFilterStrategy::Entrust& CGATEXPacketFilterStrategy::FindOrAdd(const CString& number, const Scope& scope) {
    Entrust* entrust = Find(number, scope);
    if (!entrust)
        entrust = &m_entrusts.emplace(number, Entrust())->second;
    entrust->scope.Learn(scope);
    return *entrust;
}

void CGATEXPacketFilterStrategy::OnRequestRow(int serial, const IDataItem& row) {
    const std::lock_guard lock(m_lock);
    m_requests.try_emplace(serial, Scope::Of(row));
}

void CGATEXPacketFilterStrategy::OnAnswerRow(int serial, const IDataItem& row) {
    const std::lock_guard lock(m_lock);
    const auto request = m_requests.find(serial);
    Scope scope = Scope::Of(row);
    if (request != m_requests.end())
        scope.Learn(request->second);
    // Its first push can be faster than the answer.
    if (request != m_requests.end() || Find(row.GetEntrustNo(), scope))
        FindOrAdd(row.GetEntrustNo(), scope).own = true;
}

bool CGATEXPacketFilterStrategy::FilterPushRow(const IDataItem& row) {
    const std::lock_guard lock(m_lock);
    Entrust& entrust = FindOrAdd(row.GetEntrustNo(), Scope::Of(row));
    if (entrust.own)
        return true;
    if (entrust.finalPassed)
        return false;
    entrust.finalPassed = HasEnded(EntrustStatusOf(row.GetString("entrust_status")));
    return entrust.finalPassed;
}

void CGATEXPacketFilterStrategy::Reset() {
    const std::lock_guard lock(m_lock);
    m_requests.clear();
    m_entrusts.clear();
}

void CTradePacketFilter::OnSendPacket(int, const char* bytes, int length) {
    CProtoMsg message;
    if (!Parse(message, bytes, length) || message.GetHeaderValue(ProtoHeader_Function) != c_orderFunction)
        return;
    for (const CDataItem& row : RowsOf(message, "jyreq", false))
        m_strategy.OnRequestRow(message.GetHeaderValue(ProtoHeader_Serial), row);
}

bool CTradePacketFilter::AcceptPacket(int, const char* bytes, int length) {
    CProtoMsg message;
    if (!Parse(message, bytes, length))
        return true;
    const int function = message.GetHeaderValue(ProtoHeader_Function);
    if (function == c_orderFunction) {
        for (const CDataItem& row : RowsOf(message, "jyans", false))
            m_strategy.OnAnswerRow(message.GetHeaderValue(ProtoHeader_Serial), row);
    }
    if (function != c_pushFunction)
        return true;
    const std::vector<CDataItem> rows = RowsOf(message, "jyans", true);
    bool passes = rows.empty();
    for (const CDataItem& row : rows)
        passes |= m_strategy.FilterPushRow(row);
    return passes;
}
