#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "platform/Types.h"
#include "platform/text/CString.h"

class IBasketTradeMng;
class ICombineTradeMng;
class ITradeConfig;
class ITradeDataCore;
class ITrading;
class IVQNotify;
struct ChannelStatus;
struct SecureConnectParams;
struct TradeAccountConfig;

using TradeFields = std::map<std::string, CString>;

// Whom an account is with: a broker, or one of the servers.
enum AccountType {
    AccountType_Trade = 0,
    AccountType_Level1 = 1,
    AccountType_Level2 = 2,
    AccountType_Information = 3,
    AccountType_Center = 4,
    AccountType_Futures = 5,
    AccountType_HK = 6,
    AccountType_Foreign = 7,
    AccountType_Commodities = 8,
    AccountType_CAE = 9,
    AccountType_Option = 10,
    AccountType_US = 11,
    AccountType_Vexa = 12,
    AccountType_CAE_HN = 13,
    AccountType_CAE_HEB = 14,
    AccountType_CAE_HXBJ = 15,
    AccountType_Server9002 = 16,
    AccountType_PrependOrder = 17,
    AccountType_HKLevel2 = 18,
    AccountType_PushInfo = 19,
    AccountType_STARMarket = 20,
};

// What a trading account trades; its site says so.
enum TradeCategory {
    TradeCategory_Stock = 0,
    TradeCategory_Futures = 1,
    TradeCategory_Margin = 2,
    TradeCategory_Operator = 3,  // has a sub-account for each of its cells
    TradeCategory_OtherStock = 4,
    TradeCategory_ManyFunds = 5,  // has a sub-account for each further fund account
    TradeCategory_Option = 6,
};

enum AccountStatus {
    AccountStatus_None = 0,
    AccountStatus_Reconnecting = 1,
    AccountStatus_LoggedIn = 3,
    AccountStatus_LoginFailed = 4,
    AccountStatus_ForcedOffline = 5,
};

enum AccountChange { AccountChange_Current = 0, AccountChange_Added = 1, AccountChange_Removed = 2 };

// One login. Its values may be read and set from any thread; it is logged out and released on the UI thread.
class IAccount {
public:
    virtual void Release() = 0;
    virtual void Logout() = 0;             // for good: the passwords are wiped
    virtual void CloseTransactions() = 0;  // what waits for an answer ends as unanswered
    virtual void StopReconnectThread() = 0;
    virtual int GetAccountId() = 0;
    virtual int GetAccountType() = 0;
    virtual int GetServerId() = 0;

    // The site
    virtual CString GetSiteId() = 0;
    virtual void SetSiteId(const CString& site) = 0;  // brings category, names, branch and other values
    virtual CString GetSiteName() = 0;
    virtual CString GetSiteAltName() = 0;
    virtual CString GetSiteText1() = 0;
    virtual CString GetSiteText2() = 0;
    virtual int GetSiteValue() = 0;
    virtual int GetCategory() = 0;
    virtual void SetCategory(int category) = 0;
    virtual ITradeConfig* GetTradeConfig() = 0;                // null while the settings are missing
    virtual const TradeAccountConfig* GetAccountConfig() = 0;  // never null

    // What a login sends
    virtual CString GetInputContent() = 0;
    virtual void SetInputContent(const CString& text) = 0;
    virtual CString GetContentType() = 0;
    virtual void SetContentType(const CString& text) = 0;
    virtual CString GetAccountContent() = 0;  // what the user typed as account or name
    virtual void SetAccountContent(const CString& text) = 0;
    virtual CString GetPassword() = 0;
    virtual void SetPassword(const CString& text) = 0;
    virtual int GetEntrustSafety() = 0;
    virtual void SetEntrustSafety(int safety) = 0;  // 2 sends the communication password too
    virtual CString GetCommPassword() = 0;
    virtual void SetCommPassword(const CString& text) = 0;

    // What a login brings
    virtual CString GetClientId() = 0;
    virtual void SetClientId(const CString& text) = 0;
    virtual CString GetFundAccount() = 0;
    virtual void SetFundAccount(const CString& text) = 0;
    virtual CString GetClientName() = 0;
    virtual void SetClientName(const CString& text) = 0;
    virtual CString GetAssetProp() = 0;
    virtual void SetAssetProp(const CString& text) = 0;
    virtual int GetRoleType() = 0;
    virtual void SetRoleType(int role) = 0;
    virtual CString GetServerText() = 0;
    virtual void SetServerText(const CString& text) = 0;
    virtual CString GetDisplayName() = 0;
    virtual int IsActionIn() = 0;
    virtual int IsOperatorLogin() = 0;
    virtual int GetShLevel2State() = 0;
    virtual int GetSzLevel2State() = 0;
    virtual int GetParentAccountId() = 0;  // 0: a main account
    virtual void SetParentAccountId(int id) = 0;

    // What every request carries
    virtual CString GetBranchNo() = 0;
    virtual void SetBranchNo(const CString& text) = 0;
    virtual CString GetRecordBranch() = 0;
    virtual void SetRecordBranch(const CString& text) = 0;
    virtual int GetHeaderValue1() = 0;
    virtual void SetHeaderValue1(int value) = 0;
    virtual int GetHeaderValue2() = 0;
    virtual void SetHeaderValue2(int value) = 0;
    virtual int GetHeaderValue3() = 0;
    virtual void SetHeaderValue3(int value) = 0;
    virtual int32_t GetStationAddress() = 0;  // IPv4, network byte order
    virtual void SetStationAddress(int32_t address) = 0;
    virtual TradeFields GetRequestValues() = 0;  // copies: a login on another thread changes them
    virtual TradeFields GetRecordValues() = 0;
    virtual void SetRequestValue(const char* name, const CString& value) = 0;
    virtual void SetRecordValue(const char* name, const CString& value) = 0;

    // Logging in, and staying so. `text` tells of failure or success. Blocks its caller.
    virtual int Login(CString& text, int reconnect, int mayCreateChannel, const CString& address) = 0;
    virtual int IsLoggedIn() = 0;
    virtual void SetLoggedIn(int loggedIn) = 0;
    virtual int IsLoggingIn() = 0;  // a login runs, or the account's thread waits to try again
    virtual int GetStatus() = 0;
    virtual void SetStatus(int status) = 0;
    virtual int ForceOffline(int flag) = 0;
    virtual int RetryLogin() = 0;
    virtual int StartReconnect() = 0;
    virtual int ReconnectTo(const CString& address) = 0;
    virtual void SetReconnectToPending(int pending) = 0;
    virtual int IsReconnectSuppressed() = 0;
    virtual void SetReconnectSuppressed(int suppressed) = 0;

    // The channel
    virtual int GetConnectHandle() = 0;
    virtual int SetConnectHandle(int handle) = 0;
    virtual int IsConnected() = 0;
    virtual void SetConnected(int connected) = 0;
    virtual int GetOwnsChannel() = 0;
    virtual void SetOwnsChannel(int owns) = 0;
    virtual int OpenChannel(int kind, const char* address, const SecureConnectParams* client, int value) = 0;
    virtual int IsRedirected() = 0;
    virtual void SetRedirected(int redirected) = 0;
    virtual void RedirectChannel(const CString& address) = 0;

    // Asynchronous transactions; they enter and leave by themselves
    virtual void AddTrading(ITrading* trading) = 0;
    virtual void RemoveTrading(ITrading* trading) = 0;
    virtual void RemoveTradingListener(HWND listener) = 0;
    virtual void RemoveTradingCallback(IVQNotify* listener) = 0;

    // Made on first use, ended with the account
    virtual ITradeDataCore* GetTradeDataCore() = 0;
    virtual IBasketTradeMng* GetBasketTradeMng() = 0;
    virtual ICombineTradeMng* GetCombineTradeMng() = 0;

    // Kept for callers
    virtual int IsProfitMonitored() = 0;
    virtual void SetProfitMonitored(int monitored) = 0;
    virtual void* GetUserData() = 0;
    virtual void SetUserData(void* data) = 0;
    virtual CString GetExtraText1() = 0;
    virtual void SetExtraText1(const CString& text) = 0;
    virtual CString GetExtraText2() = 0;
    virtual void SetExtraText2(const CString& text) = 0;

    int ReservedZero() { return 0; }
    CString ReservedText1() { return {}; }
    CString ReservedText2() { return {}; }
    CString ReservedText3(int) { return {}; }

protected:
    virtual ~IAccount() = default;
};

// Told on the UI thread.
class IAccountChange {
public:
    // A null account with AccountChange_Current: a type has lost its current account.
    virtual void OnAccountChanged(IAccount* account, int kind) = 0;
    virtual void OnAccountStatus(IAccount* account) = 0;

protected:
    ~IAccountChange() = default;
};

// All accounts by type, and the current one of each. Read from any thread, changed on the UI thread.
// The usual way: CreateAccount, SetSiteId, SetAccountContent, SetPassword, Login; then AddAccount and
// SetCurrentAccount, or Release when the login failed.
class IAccountMng {
public:
    virtual void Release() = 0;
    virtual void RemoveAccountsOfType(int type) = 0;
    virtual void DropAll() = 0;
    virtual void CloseAllTransactions() = 0;
    virtual void StopAll() = 0;
    virtual int GetAccountCount(int type) = 0;
    virtual IAccount* GetAccountAt(int index, int type) = 0;
    virtual IAccount* FindAccountById(int id, int type) = 0;
    virtual IAccount* CreateAccount(int type) = 0;  // the caller's until it is added
    virtual void AddAccount(IAccount* account) = 0;
    virtual void RemoveAccount(IAccount* account) = 0;  // logs it out and releases it, with its sub-accounts
    virtual IAccount* GetCurrentAccount(int type) = 0;
    virtual void SetCurrentAccount(IAccount* account) = 0;
    virtual int HandleChannelStatus(const ChannelStatus* status) = 0;
    virtual void AddAccountListener(IAccountChange* listener) = 0;
    virtual void RemoveAccountListener(IAccountChange* listener) = 0;
    virtual void CallAccountStatus(IAccount* account) = 0;
    virtual void NotifyAccountChanged(IAccount* account, int kind) = 0;
    virtual int GetCurrentAccountCount() = 0;
    virtual IAccount* GetCurrentAccountAt(int index) = 0;
    virtual IAccount* FindAccount(const CString& fundAccount, const CString& site, int type) = 0;
    virtual void SetReconnectEnabled(bool enabled) = 0;
    // The fourth text is the first token, the fifth the address that renews it.
    virtual void StartPushInfo(const CString& text1, const CString& text2, const CString& text3, const CString& text4,
                               const CString& text5) = 0;
    virtual CString GetPushText1() = 0;
    virtual CString GetPushText2() = 0;
    virtual CString GetPushText3() = 0;
    virtual CString GetPushDialogText() = 0;  // the token

protected:
    virtual ~IAccountMng() = default;
};
