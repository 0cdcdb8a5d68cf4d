// How a transaction packs its request and reads the answer.

#include <cstdlib>

#include "config/TradeConfig.h"
#include "outside/kzrjycommd/ProtoMessage.h"
#include "trade/channel/Core.h"
#include "trade/channel/Records.h"
#include "trade/channel/Services.h"
#include "trade/channel/Texts.h"
#include "trade/channel/Trading.h"
#include "trade/model/Catalogue.h"
#include "trade/model/FuturesLists.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockLists.h"

namespace {

void LogTraffic(const char* format, int function, std::source_location at = std::source_location::current()) {
    orderixLog.FormatLog(0, "%d>%s %d ", format, at.line(), "CTrading", orderixLog.GetTickCount(), function);
}

void Overlay(TradeFields& fields, const TradeFields& later) {
    for (const auto& [name, value] : later)
        fields[name] = value;
}

void AddRows(IRowReader& rows, IDataList& list) {
    for (; !rows.AtEnd(); rows.NextRow()) {
        IDataItem* item = list.NewItem();
        for (int column = 0; column < rows.ColumnCount(); ++column)
            item->AddField(rows.ColumnName(column), rows.ValueText(column));
        list.Add(item);
    }
}

}  // namespace

std::string CTrading::TradePack() {
    LogTraffic("Client_Action_Send:%d", m_function);
    if (!Services().channels)
        return {};
    m_serial = m_requestNo == Request_StockAutoPush ? 0 : Services().channels->NextSerial(m_channel);
    SetHeaders();
    TradeFields units = m_requestFields;
    if (m_account) {
        Overlay(units, m_account->GetRequestValues());
        units["reqserialno"] = std::to_string(m_serial);
    }
    for (const auto& [name, value] : units)
        m_message.PushText(name.c_str(), value);
    if (!m_account)
        return m_message.Compose();

    if (m_requestNo != Request_StockAutoPush) {
        m_message.PushText("providertype", "0");
        m_message.PushText("division", "0");
    }
    const std::string record = MakeRecord();
    if (record.empty())
        return {};
    m_message.PushText("jyreq", "qxreq");
    m_message.PushUnit(c_protoBinaryUnit, "qxreq", record);
    return m_message.Compose();
}

void CTrading::SetHeaders() {
    m_message.SetHeaderValue(ProtoHeader_Function, m_function);
    m_message.SetHeaderValue(ProtoHeader_Value1, m_account ? m_account->GetHeaderValue1() : 0);
    m_message.SetHeaderValue(ProtoHeader_Value2, m_account ? m_account->GetHeaderValue2() : 0);
    m_message.SetHeaderValue(ProtoHeader_Value3, m_account ? m_account->GetHeaderValue3() : 0);
    if (m_account)
        m_message.SetHeaderValue(ProtoHeader_Station, m_account->GetStationAddress());
    m_message.SetHeaderValue(ProtoHeader_Error, 0);
    m_message.SetHeaderValue(ProtoHeader_Serial, int32_t(m_serial));
}

std::string CTrading::MakeRecord() {
    if (m_requestNo == Request_StockAutoPush)
        return MakeSubscriptionRecord(m_recordFields);
    TradeFields fields;
    if (ITradeConfig* config = m_account->GetTradeConfig())
        fields = config->GetDefaultFields(m_requestNo);
    Overlay(fields, m_account->GetRecordValues());
    Overlay(fields, m_recordFields);
    fields["client_id"] = m_account->GetClientId();
    fields["fund_account"] = m_account->GetFundAccount();
    fields["password"] = m_account->GetPassword();
    const CString branch = m_account->GetRecordBranch();
    return MakeRequestRecord(std::atoi(branch.IsEmpty() ? m_account->GetBranchNo() : branch), m_function, fields);
}

CTrading::Parsed CTrading::ParseData(std::string_view bytes) {
    LogTraffic("Client_Action_Rec:%d", m_function);
    ReleaseAnswerList();
    if (!m_message.Parse(bytes)) {
        m_error = CProtoMsg::GetLastErrorText();
        if (m_error.IsEmpty())
            m_error = TradeText(c_textServerFault);
        return Parsed::Unreadable;
    }
    if (const int function = m_message.GetHeaderValue(ProtoHeader_Function); function != m_function) {
        LogTraffic("Client_Action_Rec_Back:%d", function);
        return Parsed::OtherFunction;
    }
    if (m_account) {
        m_account->SetHeaderValue2(m_message.GetHeaderValue(ProtoHeader_Value2));
        m_account->SetHeaderValue3(m_message.GetHeaderValue(ProtoHeader_Value3));
    }
    if (m_message.GetHeaderValue(ProtoHeader_Error)) {
        m_error = m_message.GetText("errormessage");
        m_inDoubt = false;
        return Parsed::Refused;
    }
    m_error.Empty();
    return ParseRecord();
}

CTrading::Parsed CTrading::ParseRecord() {
    CString unit = m_message.GetText("jyans");
    const std::string bytes = m_message.GetUnit(unit.IsEmpty() ? "qxans" : unit.MakeLower().GetString());
    if (bytes.empty())
        return Parsed::Accepted;
    const std::optional<AnswerRecord> record = ReadAnswerRecord(bytes, m_requestNo == Request_StockAutoPush);
    if (!record) {
        m_error = TradeText(c_textServerFault);
        return Parsed::Unreadable;
    }
    m_answerList = NewAnswerList(m_requestNo);
    if (auto* pushes = dynamic_cast<CStockAutoPushList*>(m_answerList)) {
        pushes->SetPacketType(record->packetType);
        pushes->SetPushFunction(record->pushFunction);
    } else if (auto* futuresPushes = dynamic_cast<CFuturesAutoPushList*>(m_answerList)) {
        constexpr int c_usualPacketType = 4;
        const CString type = m_message.GetText("packettype");
        futuresPushes->SetPacketType(type.IsEmpty() ? c_usualPacketType : std::atoi(type));
    }
    if (record->rows)
        AddRows(*record->rows, *m_answerList);
    m_inDoubt = m_answerList->GetCount() == 0;
    return Parsed::Accepted;
}
