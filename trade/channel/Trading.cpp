#include "trade/channel/Trading.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "outside/kzrjycommd/ProtoMessage.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TimeLimits.h"
#include "trade/BusinessLogic.h"
#include "trade/channel/Core.h"
#include "trade/channel/Exchange.h"
#include "trade/channel/GatewayFunctions.h"
#include "trade/channel/Texts.h"
#include "trade/model/DataList.h"
#include "trade/model/RequestNumbers.h"

namespace {

std::atomic<int> g_lastSequenceNo{0};

// The engine does not say why no answer will come: what it ends before its time limit has lost its line.
bool HasTimedOut(uint64_t sentAt) {
    return sentAt && SteadyClock::Now() - sentAt >= uint64_t(TimeLimits::Get().gatewayAnswer);
}

}  // namespace

ITrading* NewTrading(int autoDelete) {
    return new CTrading(autoDelete);
}

CTrading::~CTrading() {
    StopWaiting();
    ReleaseAnswerList();
}

int CTrading::SetRequestNo(int requestNo) {
    m_requestNo = requestNo;
    return m_function = GetGatewayFunctionNo(requestNo);
}

// A sub-account has no line of its own: it comes back with its main account.
void CTrading::SetAccount(IAccount* account) {
    m_account = account;
    m_channel = account ? account->GetConnectHandle() : 0;
    if (!account || m_channel || account->IsReconnectSuppressed() || account->IsLoggingIn() ||
        account->GetParentAccountId())
        return;
    CString text;
    account->Login(text, 1, 0, "");
    m_channel = account->GetConnectHandle();
}

void CTrading::Reset() {
    m_requestFields.clear();
    m_recordFields.clear();
    m_message.Reset();
}

int CTrading::AddUnitData(const char* name, const char* bytes, int length) {
    return length >= 0 && m_message.PushUnit(c_protoBinaryUnit, name, std::string_view(bytes, length));
}

CString CTrading::GetRecordValue(const char* name) {
    const auto field = m_recordFields.find(name);
    return field == m_recordFields.end() ? CString() : field->second;
}

bool CTrading::IsSubscription() const {
    return m_requestNo == Request_StockAutoPush || m_requestNo == Request_FuturesAutoPush;
}

// While an account logs in, its new line is for the login alone.
bool CTrading::HasChannel() {
    const bool isLogin = m_requestNo >= Request_Heartbeat && m_requestNo <= Request_OperatorLogin;
    return m_channel && (!m_account || isLogin || m_account->IsLoggedIn() || !m_account->IsLoggingIn());
}

std::string CTrading::PrepareSend() {
    const bool markHasLeft = !m_sentMark.IsEmpty() && m_sentMark == GetRecordValue(c_orderMarkField);
    if (markHasLeft || (m_waiting && !IsSubscription())) {
        m_error = TradeText(c_textServerFault);
        return {};
    }
    m_inDoubt = false;
    m_error.Empty();
    ReleaseAnswerList();
    if (!HasChannel()) {
        m_error = TradeText(c_textNoChannel);
        return {};
    }
    std::string bytes = TradePack();
    m_message.Reset();
    if (bytes.empty())
        m_error = "请求无法打包！";
    return bytes;
}

void CTrading::NoteSent() {
    m_inDoubt = true;
    m_sentMark = GetRecordValue(c_orderMarkField);
}

int CTrading::SendSync(int seconds) {
    const std::string bytes = PrepareSend();
    if (bytes.empty())
        return 0;
    const Exchange exchange =
        SendAndWait(m_channel, bytes, std::min<int>(seconds * 1000, TimeLimits::Get().gatewayAnswer));
    if (exchange.sent)
        NoteSent();
    if (exchange.answer.empty()) {
        m_error =
            !exchange.error.IsEmpty() ? exchange.error : TradeText(exchange.sent ? c_textServerFault : c_textNoChannel);
        return 0;
    }
    const Parsed parsed = ParseData(exchange.answer);
    if (parsed == Parsed::OtherFunction)
        m_error = TradeText(c_textServerFault);
    return parsed == Parsed::Accepted;
}

int CTrading::SendAsync(ITradingAsyncCallBack* callback, int) {
    const std::string bytes = PrepareSend();
    if (bytes.empty())
        return 0;
    StopWaiting();  // nothing of an earlier subscription may pass for this one's
    m_sentAt = SteadyClock::Now();
    const int sink = m_relay.Register("CTrading");
    if (!sink || !m_relay.Engine()->SendRequest(m_channel, sink, bytes.data(), int(bytes.size()), m_serial, 1)) {
        m_relay.Unregister();
        m_error = TradeText(c_textNoChannel);
        return 0;
    }
    NoteSent();
    m_callback = callback;
    m_waiting = true;
    m_ownsItself = m_autoDelete;
    m_sequenceNo = ++g_lastSequenceNo;
    if ((m_waitsOn = m_account))
        m_waitsOn->AddTrading(this);
    return 1;
}

int CTrading::OnDataArrive(const char* bytes, int length) {
    if (!m_waiting)
        return 1;
    if (!bytes || length <= 0) {
        EndUnanswered(HasTimedOut(m_sentAt) ? c_textTimedOut : c_textNoChannel);
        return 1;
    }
    Reset();
    const Parsed parsed = ParseData(std::string_view(bytes, length));
    if (parsed == Parsed::OtherFunction)
        return 1;
    m_sentAt = 0;
    m_answerStatus = parsed == Parsed::Accepted;
    // One unreadable push does not end those that follow.
    Report(!IsSubscription() || parsed == Parsed::Refused);
    return 1;
}

void CTrading::EndUnanswered(int text) {
    Reset();
    ReleaseAnswerList();
    m_answerStatus = 0;
    m_error = TradeText(text);
    Report(true);
}

// The callback may release this transaction, or send it again.
void CTrading::Report(bool last) {
    AddRef();
    if (last)
        StopWaiting();
    NotifyAsyncCallBack();
    if (!m_waiting)
        DropOwnReference();
    Release();
}

void CTrading::NotifyAsyncCallBack() {
    if (m_callback)
        m_callback->OnTradingResult(this, m_requestNo);
}

void CTrading::StopWaiting() {
    m_waiting = false;
    m_relay.Unregister();
    if (IAccount* account = std::exchange(m_waitsOn, nullptr))
        account->RemoveTrading(this);
}

void CTrading::DropOwnReference() {
    if (std::exchange(m_ownsItself, false))
        Release();
}

void CTrading::Close() {
    StopWaiting();
    m_callback = nullptr;
    DropOwnReference();
}

void CTrading::Abort() {
    if (m_waiting)
        EndUnanswered(c_textNoChannel);
}

int CTrading::GetFirstError(CString& text) {
    text.Empty();
    if (!m_answerList)
        return 1;
    IDataItem* first = m_answerList->GetAt(0);
    if (!first || first->GetErrorNo() == 0)
        return 0;
    text = first->GetErrorInfo();
    return 1;
}

int CTrading::IsAnswerOk() {
    CString text;
    return !GetFirstError(text);
}

IDataList* CTrading::DetachAnswerList() {
    return std::exchange(m_answerList, nullptr);
}

void CTrading::ReleaseAnswerList() {
    if (IDataList* list = DetachAnswerList())
        list->Release();
}
