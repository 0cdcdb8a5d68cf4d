#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "trade/Account.h"

class CAccountMng;
class IDataItem;
class IDataList;
class IReqLogin;
struct ServerLoginKind;
struct TradeSite;

// One row of the answer to a Level-2 login.
struct Level2Rights {
    CString userNo, nickname, productName, serviceName;
    int32_t endDate = 0;  // both YYYYMMDD
    int32_t date = 0;
    char status = 0;
};

// The account holds itself until Release. Other threads and posted tasks share that hold, so that the values which
// they read outlive it; everything that acts ends with Logout and Release.
class CAccount final : public IAccount, public std::enable_shared_from_this<CAccount> {
public:
    static CAccount* Create(CAccountMng& manager, int id, int type);
    CAccount(CAccountMng& manager, int id, int type) : m_manager(manager), m_id(id), m_type(type) {}

    void Release() override;
    void Logout() override;
    void CloseTransactions() override;
    void StopReconnectThread() override;
    int GetAccountId() override { return m_id; }
    int GetAccountType() override { return m_type; }
    int GetServerId() override;

    CString GetSiteId() override { return Get(m_siteId); }
    void SetSiteId(const CString& site) override;
    CString GetSiteName() override { return Get(m_siteName); }
    CString GetSiteAltName() override { return Get(m_siteAltName); }
    CString GetSiteText1() override { return Get(m_siteText1); }
    CString GetSiteText2() override { return Get(m_siteText2); }
    int GetSiteValue() override { return Get(m_siteValue); }
    int GetCategory() override { return Get(m_category); }
    void SetCategory(int category) override { Set(m_category, category); }
    ITradeConfig* GetTradeConfig() override;
    const TradeAccountConfig* GetAccountConfig() override;

    CString GetInputContent() override { return Get(m_inputContent); }
    void SetInputContent(const CString& text) override { Set(m_inputContent, text); }
    CString GetContentType() override { return Get(m_contentType); }
    void SetContentType(const CString& text) override { Set(m_contentType, text); }
    CString GetAccountContent() override { return Get(m_accountContent); }
    void SetAccountContent(const CString& text) override { Set(m_accountContent, text); }
    CString GetPassword() override { return Get(m_password); }
    void SetPassword(const CString& text) override { SetSecret(m_password, text); }
    int GetEntrustSafety() override { return Get(m_entrustSafety); }
    void SetEntrustSafety(int safety) override { Set(m_entrustSafety, safety); }
    CString GetCommPassword() override { return Get(m_commPassword); }
    void SetCommPassword(const CString& text) override { SetSecret(m_commPassword, text); }

    CString GetClientId() override { return Get(m_clientId); }
    void SetClientId(const CString& text) override { Set(m_clientId, text); }
    CString GetFundAccount() override { return Get(m_fundAccount); }
    void SetFundAccount(const CString& text) override { Set(m_fundAccount, text); }
    CString GetClientName() override { return Get(m_clientName); }
    void SetClientName(const CString& text) override { Set(m_clientName, text); }
    CString GetAssetProp() override { return Get(m_assetProp); }
    void SetAssetProp(const CString& text) override { Set(m_assetProp, text); }
    int GetRoleType() override { return Get(m_roleType); }
    void SetRoleType(int role) override { Set(m_roleType, role); }
    CString GetServerText() override { return Get(m_serverText); }
    void SetServerText(const CString& text) override { Set(m_serverText, text); }
    CString GetDisplayName() override;
    int GetBrokersDate() { return Get(m_brokersDate); }  // at the last login; 0: it was not told
    int IsActionIn() override { return Get(m_actionIn); }
    int IsOperatorLogin() override { return Get(m_operatorLogin); }
    int GetShLevel2State() override { return Get(m_shLevel2State); }
    int GetSzLevel2State() override { return Get(m_szLevel2State); }
    int GetParentAccountId() override { return Get(m_parentId); }
    void SetParentAccountId(int id) override { Set(m_parentId, id); }

    CString GetBranchNo() override { return Get(m_branchNo); }
    void SetBranchNo(const CString& text) override { Set(m_branchNo, text); }
    CString GetRecordBranch() override { return Get(m_recordBranch); }
    void SetRecordBranch(const CString& text) override { Set(m_recordBranch, text); }
    int GetHeaderValue1() override { return Get(m_header1); }
    void SetHeaderValue1(int value) override { Set(m_header1, value); }
    int GetHeaderValue2() override { return Get(m_header2); }
    void SetHeaderValue2(int value) override { Set(m_header2, value); }
    int GetHeaderValue3() override { return Get(m_header3); }
    void SetHeaderValue3(int value) override { Set(m_header3, value); }
    int32_t GetStationAddress() override { return Get(m_stationAddress); }
    void SetStationAddress(int32_t address) override;
    TradeFields GetRequestValues() override { return Get(m_requestValues); }
    TradeFields GetRecordValues() override { return Get(m_recordValues); }
    void SetRequestValue(const char* name, const CString& value) override;
    void SetRecordValue(const char* name, const CString& value) override;

    int Login(CString& text, int reconnect, int mayCreateChannel, const CString& address) override;
    int IsLoggedIn() override { return Get(m_loggedIn); }
    void SetLoggedIn(int loggedIn) override { Set(m_loggedIn, loggedIn); }
    int IsLoggingIn() override;
    int GetStatus() override { return Get(m_status); }
    void SetStatus(int status) override { Set(m_status, status); }
    int ForceOffline(int flag) override;
    int RetryLogin() override;
    int StartReconnect() override;
    int ReconnectTo(const CString& address) override;
    void SetReconnectToPending(int pending) override { Set(m_reconnectToPending, pending); }
    int IsReconnectSuppressed() override { return Get(m_suppressed); }
    void SetReconnectSuppressed(int suppressed) override;

    int GetConnectHandle() override { return Get(m_channel); }
    int SetConnectHandle(int handle) override;
    int IsConnected() override { return Get(m_connected); }
    void SetConnected(int connected) override { Set(m_connected, connected); }
    int GetOwnsChannel() override { return Get(m_ownsChannel); }
    void SetOwnsChannel(int owns) override { Set(m_ownsChannel, owns); }
    int OpenChannel(int kind, const char* address, const SecureConnectParams* client, int value) override;
    int IsRedirected() override { return Get(m_redirected); }
    void SetRedirected(int redirected) override { Set(m_redirected, redirected); }
    void RedirectChannel(const CString& address) override;

    void AddTrading(ITrading* trading) override;
    void RemoveTrading(ITrading* trading) override;
    void RemoveTradingListener(HWND listener) override;
    void RemoveTradingCallback(IVQNotify* listener) override;

    ITradeDataCore* GetTradeDataCore() override;
    IBasketTradeMng* GetBasketTradeMng() override;
    ICombineTradeMng* GetCombineTradeMng() override;

    int IsProfitMonitored() override { return Get(m_profitMonitored); }
    void SetProfitMonitored(int monitored) override { Set(m_profitMonitored, monitored); }
    void* GetUserData() override { return Get(m_userData); }
    void SetUserData(void* data) override { Set(m_userData, data); }
    CString GetExtraText1() override { return Get(m_extraText1); }
    void SetExtraText1(const CString& text) override { Set(m_extraText1, text); }
    CString GetExtraText2() override { return Get(m_extraText2); }
    void SetExtraText2(const CString& text) override { Set(m_extraText2, text); }

    // For the account manager
    bool HasEnded() const { return Get(m_ended); }
    bool IsForcedOffline() const { return Get(m_forcedOffline); }
    bool LoseChannel(int handle);  // false: it is not this account's any more
    void ForgetDeadChannel();
    void CloseChannel();
    void ReportStatus(int status);
    std::vector<Level2Rights> GetLevel2Rights() const { return Get(m_level2Rights); }

private:
    template <class Value>
    Value Get(const Value& member) const {
        const std::lock_guard guard(m_lock);
        return member;
    }
    template <class Value>
    void Set(Value& member, const std::type_identity_t<Value>& value) {
        const std::lock_guard guard(m_lock);
        member = value;
    }
    template <class Helper>
    Helper* GetHelper(std::shared_ptr<Helper>& member, std::shared_ptr<Helper> (*make)(IAccount&));
    void SetSecret(CString& member, const CString& text);
    void WipeSecrets();
    void ReleaseOnUiThread();
    int CreateChannel(int kind, const char* address, const SecureConnectParams* client);  // a logout ends the attempt
    bool AdoptChannel(int handle);  // one that it made itself; false, and it is destroyed, after Logout

    // AccountLogin.cpp
    struct LoginCall {
        CString& text;
        bool reconnect;
        bool mayCreateChannel;
        const CString& address;
    };
    bool BeginLogin();
    bool SettleLogin(bool accepted, bool reconnect);
    void EndLogin();
    bool LoginByType(const LoginCall& call);

    // AccountTradeLogin.cpp
    bool LoginTrade(const LoginCall& call);
    bool IsLoggedInElsewhere(const CString& fundAccount, CString& text);
    bool OpenGatewayChannel(CString& text);
    void SetTerminalValues();
    bool RunTradeLogin(const LoginCall& call);
    void FillLoginRequest(IReqLogin& request);
    bool TakeLoginAnswer(IDataList& rows, const LoginCall& call);
    void StoreLoginRow(IDataItem& row, const CString& fundAccount);
    void StoreCustomer(IDataItem& row, const CString& fundAccount);
    void StoreSession(IDataItem& row);
    void RegisterDataChannel(bool reconnect);
    void StartBizTimers();
    const TradeSite* FindSite(const CString& id);
    CString SiteValue(const char* name);

    // AccountSubLogins.cpp
    int LoginOperatorSubAccounts(IDataList& rows, bool reconnect);
    int ReloginCells(IDataList& rows);
    bool LoginCell(CAccount& cell, IDataItem* row, bool reconnect);
    int LoginFundSubAccounts(IDataList& rows, bool reconnect);
    void ShareSession(CAccount& sub, IDataItem* row);
    void ShareLine(CAccount& sub);
    bool MakesSubAccounts(bool reconnect);
    CAccount* CreateSubAccount(const TradeSite& site, const CString& accountContent);

    // AccountServerLogins.cpp
    bool LoginServer(const ServerLoginKind& kind, const LoginCall& call);
    int OpenServerChannel(const ServerLoginKind& kind, const LoginCall& call);
    bool ReplaceChannel(int channel);
    void GiveUpChannel(const ServerLoginKind& kind, int channel);
    std::string ExchangeLogin(int channel, std::string_view request);
    bool GreetServer(const ServerLoginKind& kind, int channel, CString& text);
    bool SendLoginPacket(const ServerLoginKind& kind, int channel);
    bool AskServerText(int channel, int family);
    bool Synchronise(const ServerLoginKind& kind, int channel);

    // AccountLevel2Logins.cpp
    bool LoginLevel2(const ServerLoginKind& kind, int channel, CString& text);
    bool ReadLevel2Rights(std::string_view record, CString& text);
    bool LoginHKLevel2(const LoginCall& call);

    // AccountReconnect.cpp
    void ReconnectProc();
    bool ReconnectToAddress();
    bool ReconnectOnce();
    bool AwaitNextAttempt(int pause);

    CAccountMng& m_manager;
    const int m_id;
    const int m_type;

    mutable std::mutex m_lock;  // of all below; never held while calling out
    std::condition_variable m_changed;
    std::shared_ptr<CAccount> m_self;
    bool m_ended = false;

    CString m_siteId, m_siteName, m_siteAltName, m_siteText1, m_siteText2;
    int m_siteValue = 0;
    int m_category = TradeCategory_Stock;
    const TradeAccountConfig* m_accountConfig = nullptr;

    CString m_inputContent = "1";
    CString m_contentType = "0";
    CString m_accountContent, m_password, m_commPassword;
    int m_entrustSafety = 1;

    CString m_clientId, m_fundAccount, m_clientName, m_assetProp, m_serverText;
    int m_roleType = 0;
    int m_brokersDate = 0;
    bool m_actionIn = false;
    bool m_operatorLogin = false;
    int m_shLevel2State = 0;
    int m_szLevel2State = 0;
    std::vector<Level2Rights> m_level2Rights;
    int m_parentId = 0;

    CString m_branchNo, m_recordBranch, m_stationText;
    int m_header1 = 0;
    int m_header2 = -1;
    int m_header3 = -1;
    int32_t m_stationAddress = -1;
    TradeFields m_requestValues, m_recordValues;

    std::thread::id m_loginThread;  // of the login that runs
    int m_loggedIn = 0;
    bool m_hasLoggedIn = false;
    int m_status = AccountStatus_None;
    int m_retries = 0;
    bool m_refused = false;  // the last login was answered with a no
    bool m_gaveUp = false;   // suppressed by a refusal or another terminal, until somebody logs in by hand
    int m_forcedOffline = 0;
    int m_suppressed = 0;
    int m_reconnectToPending = 0;
    CString m_reconnectAddress;
    std::thread m_thread;
    bool m_reconnecting = false;  // the thread has not yet decided to end
    bool m_stopping = false;

    int m_channel = 0;
    int m_dataChannel = 0;  // the one that the data-source engine knows
    int m_newChannel = 0;   // of a server login, until it has succeeded
    int m_deadChannel = 0;  // the last one that was told as ended
    int m_connected = 0;
    int m_ownsChannel = 0;
    int m_redirected = 0;
    std::vector<ITrading*> m_pending;

    std::shared_ptr<ITradeDataCore> m_dataCore;
    std::shared_ptr<IBasketTradeMng> m_baskets;
    std::shared_ptr<ICombineTradeMng> m_combinations;

    int m_profitMonitored = 0;
    void* m_userData = nullptr;
    CString m_extraText1, m_extraText2;
};

constexpr int c_securedConnection = 2;  // a type of connection that shows the client certificate

// For a secured channel. 0 without the communication settings.
int FillSecureConnectParams(SecureConnectParams* params);
