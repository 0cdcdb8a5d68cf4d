// The login of a trading account at its broker's gateway.

#include <cstdlib>
#include <utility>

#include "config/TradeConfig.h"
#include "helpers/text/StringTableRef.h"
#include "trade/BusinessLogic.h"
#include "trade/Orderix.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/AccountMng.h"
#include "trade/channel/Core.h"
#include "trade/channel/Services.h"
#include "trade/channel/TerminalInfo.h"
#include "trade/channel/Texts.h"
#include "trade/channel/TradeBizEngine.h"
#include "trade/channel/UiThread.h"
#include "trade/feedora/Feedora.h"
#include "trade/model/AccountLists.h"
#include "trade/model/AccountRequests.h"
#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"

namespace {

constexpr char c_redirectCode[] = "301";

IBusinessLogic* LogicOf(IAccount& account, CTradeBizEngine::Kind kind) {
    IOrderixObj* core = GetOrderix();
    return core ? static_cast<CTradeBizEngine*>(core->GetTradeBizEngine())->Get(&account, kind) : nullptr;
}

IBusinessLogic* MainLogicOf(IAccount& account) {
    const bool isFutures = account.GetCategory() == TradeCategory_Futures;
    return LogicOf(account, isFutures ? CTradeBizEngine::Futures : CTradeBizEngine::Stock);
}

int LoginRequestOf(int category) {
    if (category == TradeCategory_Futures)
        return Request_FuturesLogin;
    return category == TradeCategory_Operator ? Request_OperatorLogin : Request_StockLogin;
}

}  // namespace

bool CAccount::LoginTrade(const LoginCall& call) {
    if (!Services().channelManager || !Services().channels) {
        call.text = QuoteText(c_textNoGatewayChannels);
        return false;
    }
    // Asked before anything is sent, too: a gateway would give this login the place of the first.
    if (!IsLoggedInElsewhere(GetAccountContent(), call.text) && OpenGatewayChannel(call.text) && RunTradeLogin(call)) {
        call.text = TradeText(c_textLoggedIn);
        RegisterDataChannel(call.reconnect);
        return true;
    }
    SetOwnsChannel(1);  // also a line that its creator brought is not used again
    CloseChannel();
    for (const auto& sub : m_manager.SubAccountsOf(m_id)) {
        sub->SetLoggedIn(0);
        sub->CloseChannel();
    }
    return false;
}

bool CAccount::IsLoggedInElsewhere(const CString& fundAccount, CString& text) {
    IAccount* other = fundAccount.IsEmpty() ? nullptr : m_manager.FindAccount(fundAccount, GetSiteId(), m_type);
    if (!other || other == this)
        return false;
    text = TradeText(c_textLoggedInAlready);
    return true;
}

bool CAccount::OpenGatewayChannel(CString& text) {
    ForgetDeadChannel();
    if (GetConnectHandle()) {
        SetConnected(1);
        return true;
    }
    SecureConnectParams client{.type = c_securedConnection};
    FillSecureConnectParams(&client);
    const int kind = c_gatewayKindBase + std::atoi(GetSiteId());
    const int channel = GetParentAccountId() ? 0 : CreateChannel(kind, "", &client);
    if (channel && AdoptChannel(channel))
        return true;
    text = QuoteText(c_textCannotConnect);
    return false;
}

void CAccount::SetTerminalValues() {
    const CString macAddress = Services().channelManager->GetMacAddress(GetConnectHandle());
    SetRecordValue("macadd", macAddress);
    SetRecordValue("terminal_os", GetOsDescription());
    SetRecordValue("cpuid", GetCpuIdString());
    SetRecordValue("disk_serial_id", GetHardDiskSerial());
    SetRecordValue("internal_ip", GetLocalIpAddress(macAddress));
    SetRecordValue("disk_space", GetDiskSpaceInfo());
    if (!Services().clientVersion.IsEmpty())
        SetRecordValue("client_ver", Services().clientVersion);
    if (const CString telephone = m_manager.GetMobileTelephone(); !telephone.IsEmpty())
        SetRecordValue("pc_mobile_telephone", telephone);
}

bool CAccount::RunTradeLogin(const LoginCall& call) {
    SetTerminalValues();
    IBusinessLogic* logic = MainLogicOf(*this);
    const auto request = RequestAs<IReqLogin>(logic ? logic->CreateRequest(LoginRequestOf(GetCategory())) : nullptr);
    if (!request) {
        call.text = TradeText(c_textLoginFailed);
        return false;
    }
    FillLoginRequest(*request);
    if (!logic->Execute(request.get())) {
        const CString code = request->GetResultCode();
        Set(m_refused, !code.IsEmpty() && code != c_redirectCode);
        call.text = request->GetResultText();
        return false;
    }
    IDataList* rows = request->GetAnswerList();
    if (!rows || !dynamic_cast<ILoginItem*>(rows->GetAt(0))) {
        call.text = TradeText(c_textLoginFailed);
        return false;
    }
    return TakeLoginAnswer(*rows, call);
}

void CAccount::FillLoginRequest(IReqLogin& request) {
    if (GetCategory() == TradeCategory_Operator) {
        request.SetString("l_op_code", GetAccountContent());
        request.SetString("vc_op_password", GetPassword());
        Set(m_operatorLogin, true);
    }
    request.SetInt("pc_cell_type", GetCategory());
    request.SetOpBranchNo(GetBranchNo());
    request.SetBranchNo(GetBranchNo());
    request.SetInputContent(GetInputContent());
    request.SetContentType(GetContentType());
    request.SetAccountContent(GetAccountContent());
    request.SetOpStation(Get(m_stationText));
    constexpr int c_withCommPassword = 2;
    if (GetEntrustSafety() == c_withCommPassword) {
        request.SetString("CommPassword", GetCommPassword());
        request.SetString("comm_pwd", GetCommPassword());
    }
    SetRecordValue("entrust_safety", std::to_string(GetEntrustSafety()));
}

bool CAccount::TakeLoginAnswer(IDataList& rows, const LoginCall& call) {
    IDataItem& row = *rows.GetAt(0);
    const int category = GetCategory();
    const CString fundAccount = category == TradeCategory_Operator ? GetAccountContent() : row.GetFundAccount();
    if (IsLoggedInElsewhere(fundAccount, call.text))
        return false;
    if (category == TradeCategory_Operator && !LoginOperatorSubAccounts(rows, call.reconnect)) {
        call.text = TradeText(c_textNoCell);
        return false;
    }
    StoreLoginRow(row, fundAccount);
    if (category == TradeCategory_ManyFunds)
        LoginFundSubAccounts(rows, call.reconnect);
    Set(m_hasLoggedIn, true);
    return true;
}

void CAccount::StoreLoginRow(IDataItem& row, const CString& fundAccount) {
    Set(m_actionIn, row.GetInt("action_in") == 1);
    const CString role = row.GetString("role_type");
    if (!role.IsEmpty())
        SetRoleType(std::atoi(role));
    SetRecordValue("role_type", role);
    StoreCustomer(row, fundAccount);

    if (!row.GetBranchNo().IsEmpty())  // some brokers do not repeat it
        SetBranchNo(row.GetBranchNo());
    const CString branch = GetBranchNo();
    for (const char* name : {"branch_no", "branch"})
        SetRequestValue(name, branch);
    for (const char* name : {"op_branch_no", "branch_no", "KHBranch"})
        SetRecordValue(name, branch);
    SetRecordValue("op_station", Get(m_stationText));
    SetRecordValue("pc_cell_type", std::to_string(GetCategory()));
    SetRecordValue("SessionNo", "");
    StoreSession(row);
}

void CAccount::StoreCustomer(IDataItem& row, const CString& fundAccount) {
    SetClientId(row.GetString("client_id"));
    SetClientName(row.GetString("client_name"));
    SetAssetProp(row.GetString("asset_prop"));
    SetFundAccount(fundAccount);
    for (const char* name : {"fund_account", "fundaccount"})
        SetRequestValue(name, fundAccount);
}

void CAccount::StoreSession(IDataItem& row) {
    Set(m_brokersDate, row.GetInt("init_date"));
    for (const char* name : {"SessionNo", "logon_session", "UserCode", "UserParam1", "UserParam2", "UserParam3"}) {
        if (const CString value = row.GetString(name); !value.IsEmpty())
            SetRecordValue(name, value);
    }
    if (const CString session = row.GetString("logon_session"); !session.IsEmpty())
        SetRequestValue("logon_session", session);
}

// The quotes of contracts come over the line of a futures account, also where that is an operator's.
void CAccount::RegisterDataChannel(bool reconnect) {
    IQXDSEngine* engine = Services().dataEngine;
    if (!engine || (GetParentAccountId() && GetCategory() != TradeCategory_Futures))
        return;
    const int channel = GetConnectHandle();
    const int kind = c_gatewayKindBase + GetCategory();
    if (reconnect)
        engine->MoveChannel(channel, kind, Get(m_dataChannel));
    else
        engine->RegisterChannel(channel, kind, 0, 0);
    Set(m_dataChannel, channel);
}

void CAccount::StartBizTimers() {
    if (!IsUiThread()) {
        PostToUi([self = shared_from_this()] { self->StartBizTimers(); });
        return;
    }
    if (!IsLoggedIn())
        return;
    if (IBusinessLogic* logic = MainLogicOf(*this))
        logic->StartTimer();
    if (GetCategory() != TradeCategory_Stock || SiteValue("GATEXFutu") != "1")
        return;
    if (IBusinessLogic* futures = LogicOf(*this, CTradeBizEngine::Futures))
        futures->StartTimer();
}

const TradeSite* CAccount::FindSite(const CString& id) {
    return GetTradeConfig() ? GetTradeConfig()->FindSite(id) : nullptr;
}

CString CAccount::SiteValue(const char* name) {
    const TradeSite* site = FindSite(GetSiteId());
    return site && site->values.contains(name) ? site->values.at(name) : CString();
}
