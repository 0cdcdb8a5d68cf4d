#include "trade/channel/AccountMng.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

#include "helpers/text/StringTableRef.h"
#include "lang/Lexicana.h"
#include "outside/wirelux/Wirelux.h"
#include "platform/user/Dialog.h"
#include "trade/Orderix.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"
#include "trade/channel/Makers.h"
#include "trade/channel/Services.h"
#include "trade/channel/TerminalInfo.h"
#include "trade/channel/Texts.h"
#include "trade/channel/UiThread.h"
#include "trade/newsarbor/Newsarbor.h"

namespace {

constexpr int c_channelRestored = 3;

void PostChange(IAccount* account, int kind) {
    if (IOrderixObj* core = GetOrderix())
        core->PostBizMsg(account, kind);
}

// The servers to which an account finds back by itself.
bool IsKeptConnected(int type) {
    return type >= AccountType_Level1 && type <= AccountType_STARMarket && type != AccountType_Foreign &&
           type != AccountType_Server9002 && type != AccountType_HKLevel2 && type != AccountType_PushInfo;
}

void TellLevel2TakenOver() {
    constexpr int c_textTakenOver = 4072;
    if (const CString text = LanguageText(c_textTakenOver); !text.IsEmpty())
        ShowMessageBox(text, SystemText(c_textHintCaption), MB_OK);
    else
        orderixLog.Error("加载ILexicana失败！");
}

}  // namespace

int OnChannelStatus(const ChannelStatus* status) {
    if (!status || !GetOrderix())
        return 0;
    PostToUi([copy = *status] { GetOrderix()->GetAccountMng()->HandleChannelStatus(&copy); },
             TradingMessage_ChannelStatus);
    return 1;
}

CAccountMng::CAccountMng() {
    if (IChannelManager* channels = Services().channelManager)
        channels->SetStatusCallback(OnChannelStatus);
}

void CAccountMng::Release() {
    if (IChannelManager* channels = Services().channelManager)
        channels->RemoveStatusCallback(OnChannelStatus);
    delete this;
}

CAccountMng::Accounts CAccountMng::All() {
    const std::lock_guard guard(m_lock);
    return m_accounts;
}

CAccountMng::Accounts CAccountMng::OfType(int type) {
    Accounts accounts = All();
    std::erase_if(accounts, [type](const auto& account) { return account->GetAccountType() != type; });
    return accounts;
}

CAccountMng::Accounts CAccountMng::SubAccountsOf(int id) {
    Accounts accounts = OfType(AccountType_Trade);
    std::erase_if(accounts, [id](const auto& account) { return account->GetParentAccountId() != id; });
    return accounts;
}

IAccount* CAccountMng::GetAccountAt(int index, int type) {
    if (index < 0)
        throw std::invalid_argument("negative account index");
    const Accounts accounts = OfType(type);
    return index < std::ssize(accounts) ? accounts[index].get() : nullptr;
}

IAccount* CAccountMng::FindAccountById(int id, int type) {
    for (const auto& account : OfType(type)) {
        if (account->GetAccountId() == id)
            return account.get();
    }
    return nullptr;
}

IAccount* CAccountMng::FindAccount(const CString& fundAccount, const CString& site, int type) {
    for (const auto& account : OfType(type)) {
        if (account->GetFundAccount() == fundAccount && account->GetSiteId() == site)
            return account.get();
    }
    return nullptr;
}

IAccount* CAccountMng::CreateAccount(int type) {
    std::unique_lock lock(m_lock);
    CAccount* account = CAccount::Create(*this, ++m_lastId, type);
    lock.unlock();
    if (Services().information && (type == AccountType_Information || type == AccountType_Center))
        Services().information->RegisterAccount(account);
    return account;
}

void CAccountMng::AddAccount(IAccount* account) {
    if (!account)
        return;
    const auto added = static_cast<CAccount*>(account)->shared_from_this();
    {
        const std::lock_guard guard(m_lock);
        if (std::ranges::count(m_accounts, added))
            return;
        m_accounts.push_back(added);
    }
    PostChange(account, AccountChange_Added);
}

// Those who hold on to an account hear of its end while it is still whole.
void CAccountMng::Drop(CAccount& account) {
    const auto dropped = account.shared_from_this();
    if (std::ranges::count(All(), dropped))
        NotifyAccountChanged(&account, AccountChange_Removed);
    {
        const std::lock_guard guard(m_lock);
        std::erase(m_accounts, dropped);
        std::erase_if(m_current, [&](const auto& entry) { return entry.second == &account; });
    }
    account.Logout();
    for (const auto& sub : SubAccountsOf(account.GetAccountId()))
        Drop(*sub);
    account.Release();
}

void CAccountMng::RemoveAccount(IAccount* account) {
    if (!account)
        return;
    const int type = account->GetAccountType();
    const bool hadCurrent = GetCurrentAccount(type);
    Drop(*static_cast<CAccount*>(account));
    if (!hadCurrent || GetCurrentAccount(type))
        return;
    for (const auto& other : OfType(type)) {
        if (!other->IsOperatorLogin())
            return SetCurrentAccount(other.get());
    }
    NotifyAccountChanged(nullptr, AccountChange_Current);
}

void CAccountMng::RemoveAccountsOfType(int type) {
    for (const auto& account : OfType(type))
        Drop(*account);
    PostChange(nullptr, AccountChange_Current);
}

void CAccountMng::DropAll() {
    for (const auto& account : All())
        account->SetReconnectSuppressed(1);
    for (const auto& account : All())
        Drop(*account);
    m_pushDialog.reset();
}

void CAccountMng::CloseAllTransactions() {
    for (const auto& account : All())
        account->CloseTransactions();
}

void CAccountMng::StopAll() {
    if (IChannelManager* channels = Services().channelManager)
        channels->NotifyClosing();
    StopThreads();
}

void CAccountMng::StopThreads() {
    for (const auto& account : All())
        account->StopReconnectThread();
}

IAccount* CAccountMng::GetCurrentAccount(int type) {
    const std::lock_guard guard(m_lock);
    const auto current = m_current.find(type);
    return current == m_current.end() ? nullptr : current->second;
}

void CAccountMng::SetCurrentAccount(IAccount* account) {
    if (!account || account->IsOperatorLogin())
        return;
    {
        const std::lock_guard guard(m_lock);
        if (std::exchange(m_current[account->GetAccountType()], account) == account)
            return;
    }
    PostChange(account, AccountChange_Current);
}

int CAccountMng::GetCurrentAccountCount() {
    const std::lock_guard guard(m_lock);
    return int(m_current.size());
}

IAccount* CAccountMng::GetCurrentAccountAt(int index) {
    const std::lock_guard guard(m_lock);
    return index >= 0 && index < std::ssize(m_current) ? std::next(m_current.begin(), index)->second : nullptr;
}

// Sub-accounts come first: they must have let go of the old line before their main account brings the new one.
int CAccountMng::HandleChannelStatus(const ChannelStatus* status) {
    if (!status || !status->handle)
        return 1;
    Accounts accounts = All();
    std::ranges::stable_partition(accounts, [](const auto& account) { return account->GetParentAccountId() != 0; });
    const bool hasEnded = status->status == ChannelStatus::c_lost || status->status == ChannelStatus::c_takenOver;
    for (const auto& account : accounts) {
        if (hasEnded ? !account->LoseChannel(status->handle) : account->GetConnectHandle() != status->handle)
            continue;
        if (account->IsReconnectSuppressed() && account->GetAccountType() != AccountType_HKLevel2)
            continue;
        if (status->status == ChannelStatus::c_lost)
            OnChannelLost(*account);
        else if (status->status == ChannelStatus::c_takenOver)
            OnTakenOver(*account);
        else if (status->status == c_channelRestored)
            OnChannelRestored(*account);
    }
    return 1;
}

void CAccountMng::OnChannelLost(CAccount& account) {
    const bool isTrade = account.GetAccountType() == AccountType_Trade;
    if (isTrade)
        account.ForgetDeadChannel();
    if (!m_reconnectEnabled || !(isTrade || IsKeptConnected(account.GetAccountType())))
        return;
    account.ReportStatus(AccountStatus_Reconnecting);
    if (!account.GetParentAccountId())
        account.StartReconnect();
}

void CAccountMng::OnChannelRestored(CAccount& account) {
    CString text;
    if (IsKeptConnected(account.GetAccountType()) && !account.Login(text, 0, 0, ""))
        account.StartReconnect();
    else
        account.SetConnected(1);
    account.ReportStatus(account.GetStatus());
}

void CAccountMng::OnTakenOver(CAccount& account) {
    account.SetLoggedIn(0);
    if (m_reconnectEnabled)
        account.ForceOffline(1);
}

void CAccountMng::AddAccountListener(IAccountChange* listener) {
    if (listener)
        m_listeners.push_back(listener);
}

void CAccountMng::RemoveAccountListener(IAccountChange* listener) {
    if (const auto first = std::ranges::find(m_listeners, listener); first != m_listeners.end())
        m_listeners.erase(first);
}

template <class Tell>
void CAccountMng::TellListeners(Tell tell) {
    for (IAccountChange* listener : std::vector(m_listeners)) {
        if (std::ranges::count(m_listeners, listener))
            tell(*listener);
    }
}

void CAccountMng::CallAccountStatus(IAccount* told) {
    if (!told)
        return;
    const auto account = static_cast<CAccount*>(told)->shared_from_this();
    const int type = account->GetAccountType();
    const bool isLevel2 = type == AccountType_Level2 || type == AccountType_HKLevel2;
    if (isLevel2 && account->IsForcedOffline() && account->GetConnectHandle() > 0) {
        account->SetOwnsChannel(1);
        account->CloseChannel();
        TellLevel2TakenOver();
    }
    // The box serves messages, and a listener may remove the account.
    TellListeners([&](IAccountChange& listener) {
        if (!account->HasEnded())
            listener.OnAccountStatus(told);
    });
}

void CAccountMng::NotifyAccountChanged(IAccount* account, int kind) {
    if (IOrderixObj* core = GetOrderix())
        TellProfitMonitor(core->GetTradeProfitMonitor(), account, kind);
    TellListeners([&](IAccountChange& listener) { listener.OnAccountChanged(account, kind); });
}

void CAccountMng::StartPushInfo(const CString& text1, const CString& text2, const CString& text3, const CString& text4,
                                const CString& text5) {
    constexpr int c_pushService = 19;
    {
        const std::lock_guard guard(m_lock);
        m_pushTexts = {text1, text2, text3, text4, text5};
    }
    IChannelManager* channels = Services().channelManager;
    const std::vector<ConnectInfo> sites =
        channels ? channels->GetConnectInfos(c_pushService) : std::vector<ConnectInfo>();
    if (sites.empty())
        return;
    CString terminal = channels->GetMacAddress(0);
    if (terminal.IsEmpty())
        terminal = GetLocalIpAddress();
    m_pushDialog.reset();
    m_pushDialog = StartPushDialog(text5, text4, sites[0].address, std::to_string(sites[0].port), text3, terminal);
}

CString CAccountMng::GetPushDialogText() {
    return m_pushDialog ? m_pushDialog->GetToken() : PushText(4);
}

CString CAccountMng::PushText(int number) {
    const std::lock_guard guard(m_lock);
    return m_pushTexts[number - 1];
}
