#pragma once

#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "trade/Account.h"

class CAccount;
class IPushDialog;

class CAccountMng final : public IAccountMng {
public:
    using Accounts = std::vector<std::shared_ptr<CAccount>>;

    CAccountMng();

    void Release() override;
    void RemoveAccountsOfType(int type) override;
    void DropAll() override;
    void CloseAllTransactions() override;
    void StopAll() override;
    int GetAccountCount(int type) override { return int(OfType(type).size()); }
    IAccount* GetAccountAt(int index, int type) override;
    IAccount* FindAccountById(int id, int type) override;
    IAccount* CreateAccount(int type) override;
    void AddAccount(IAccount* account) override;
    void RemoveAccount(IAccount* account) override;
    IAccount* GetCurrentAccount(int type) override;
    void SetCurrentAccount(IAccount* account) override;
    int HandleChannelStatus(const ChannelStatus* status) override;
    void AddAccountListener(IAccountChange* listener) override;
    void RemoveAccountListener(IAccountChange* listener) override;
    void CallAccountStatus(IAccount* account) override;
    void NotifyAccountChanged(IAccount* account, int kind) override;
    int GetCurrentAccountCount() override;
    IAccount* GetCurrentAccountAt(int index) override;
    IAccount* FindAccount(const CString& fundAccount, const CString& site, int type) override;
    void SetReconnectEnabled(bool enabled) override { m_reconnectEnabled = enabled; }
    void StartPushInfo(const CString& text1, const CString& text2, const CString& text3, const CString& text4,
                       const CString& text5) override;
    CString GetPushText1() override { return PushText(1); }
    CString GetPushText2() override { return PushText(2); }
    CString GetPushText3() override { return PushText(3); }
    CString GetPushDialogText() override;

    Accounts All();
    Accounts SubAccountsOf(int id);
    void StopThreads();
    CString GetMobileTelephone() { return PushText(3); }

private:
    Accounts OfType(int type);
    CString PushText(int number);
    void Drop(CAccount& account);
    void OnChannelLost(CAccount& account);
    void OnChannelRestored(CAccount& account);
    void OnTakenOver(CAccount& account);
    template <class Tell>
    void TellListeners(Tell tell);

    std::mutex m_lock;    // of the next four
    Accounts m_accounts;  // in the order added
    std::map<int, IAccount*> m_current;
    int m_lastId = 0;
    std::array<CString, 5> m_pushTexts;
    std::atomic<bool> m_reconnectEnabled{true};

    // The UI thread's
    std::vector<IAccountChange*> m_listeners;
    std::shared_ptr<IPushDialog> m_pushDialog;
};

// What the channel manager calls, on its own thread.
int OnChannelStatus(const ChannelStatus* status);
