#include "trade/channel/AccountImpl.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "config/TradeConfig.h"
#include "platform/system/Process.h"
#include "trade/BizEngine.h"
#include "trade/Orderix.h"
#include "trade/Trading.h"
#include "trade/channel/Core.h"
#include "trade/channel/Makers.h"
#include "trade/channel/Services.h"
#include "trade/channel/UiThread.h"

namespace {

void Wipe(CString& text) {
    explicit_bzero(text.GetBuffer(), text.GetLength());
    text.ReleaseBuffer(0);
}

}  // namespace

CAccount* CAccount::Create(CAccountMng& manager, int id, int type) {
    const auto account = std::make_shared<CAccount>(manager, id, type);
    account->m_self = account;
    return account.get();
}

void CAccount::Release() {
    Logout();
    // Each may still ask for the ones after it while it ends.
    const auto end = [this](auto& member) {
        auto helper = Get(member);
        Set(member, nullptr);
    };
    end(m_baskets);
    end(m_combinations);
    end(m_dataCore);
    end(m_self);
}

void CAccount::ReleaseOnUiThread() {
    if (IsUiThread() || !PostToUi([this] { Release(); }))
        Release();
}

// The line goes first: that ends a login that waits on it, and those who are called back can send nothing more.
void CAccount::Logout() {
    {
        const std::lock_guard guard(m_lock);
        if (std::exchange(m_ended, true))
            return;
        m_suppressed = 1;
    }
    CloseChannel();
    StopReconnectThread();
    {
        std::unique_lock lock(m_lock);
        m_changed.wait(
            lock, [this] { return m_loginThread == std::thread::id() || m_loginThread == std::this_thread::get_id(); });
        m_loggedIn = 0;
    }
    CloseTransactions();
    if (IOrderixObj* core = GetOrderix(); core && m_type == AccountType_Trade)
        core->GetTradeBizEngine()->RemoveAccount(this);
    WipeSecrets();
}

void CAccount::SetSecret(CString& member, const CString& text) {
    process::KeepMemoryOutOfDumps();
    const std::lock_guard guard(m_lock);
    Wipe(member);
    if (!m_ended)
        member = text;
}

void CAccount::WipeSecrets() {
    const std::lock_guard guard(m_lock);
    Wipe(m_password);
    Wipe(m_commPassword);
    for (TradeFields* fields : {&m_requestValues, &m_recordValues}) {
        for (auto& [name, value] : *fields)
            Wipe(value);
        fields->clear();
    }
}

int CAccount::GetServerId() {
    constexpr int c_ids[] = {1000, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 14, 15, 16, 17, 9002, 9001, 18, 19, 20};
    return m_type >= 0 && m_type < std::ssize(c_ids) ? c_ids[m_type] : 0;
}

ITradeConfig* CAccount::GetTradeConfig() {
    return Services().config;
}

const TradeAccountConfig* CAccount::GetAccountConfig() {
    static const TradeAccountConfig defaults;
    if (!Get(m_accountConfig)) {
        ITradeConfig* config = GetTradeConfig();
        Set(m_accountConfig, config ? &config->GetAccountConfig(GetSiteId(), GetFundAccount()) : &defaults);
    }
    return Get(m_accountConfig);
}

void CAccount::SetSiteId(const CString& id) {
    const TradeSite* site = FindSite(id);
    const std::lock_guard guard(m_lock);
    if (std::exchange(m_siteId, id) == id || !site)
        return;
    for (const auto& [name, value] : site->record)
        m_recordValues[name] = value;
    m_category = site->category;
    m_siteName = site->name;
    m_siteAltName = site->altName;
    m_siteText1 = site->text1;
    m_siteText2 = site->text2;
    m_siteValue = site->value;
    m_branchNo = m_recordBranch = site->branch;
    m_header1 = site->header;
}

CString CAccount::GetDisplayName() {
    const std::lock_guard guard(m_lock);
    const bool isAlternate = m_category == TradeCategory_ManyFunds && m_assetProp == "Z";
    CString name;
    name.Format("%s-%s(%s)", isAlternate ? m_siteAltName : m_siteName, m_fundAccount, m_clientName);
    return name;
}

void CAccount::SetStationAddress(int32_t address) {
    const std::lock_guard guard(m_lock);
    if (std::exchange(m_stationAddress, address) == address)
        return;
    uint8_t groups[4];
    std::memcpy(groups, &address, sizeof groups);
    m_stationText.Format("%.3d%.3d%.3d%.3d", int(groups[0]), int(groups[1]), int(groups[2]), int(groups[3]));
}

void CAccount::SetRequestValue(const char* name, const CString& value) {
    const std::lock_guard guard(m_lock);
    m_requestValues[name] = value;
}

void CAccount::SetRecordValue(const char* name, const CString& value) {
    const std::lock_guard guard(m_lock);
    m_recordValues[name] = value;
}

void CAccount::ReportStatus(int status) {
    IOrderixObj* core = GetOrderix();
    if (!core)
        return;
    SetStatus(status);
    core->PostAccountMsg(this);
}

int CAccount::ForceOffline(int flag) {
    if (!Services().channelManager || GetConnectHandle() <= 0)
        return 0;
    Set(m_forcedOffline, flag);
    if (flag) {
        Set(m_gaveUp, true);
        SetReconnectSuppressed(1);
    }
    ReportStatus(AccountStatus_ForcedOffline);
    return 1;
}

int CAccount::SetConnectHandle(int handle) {
    orderixLog.Debug("%d-%d", m_type, handle);
    const std::lock_guard guard(m_lock);
    m_channel = m_ended ? 0 : handle;
    return m_connected = m_channel != 0;
}

int CAccount::CreateChannel(int kind, const char* address, const SecureConnectParams* client) {
    return Services().channelManager->CreateChannelUnless(kind, address, client,
                                                          [this] { return HasEnded() || Get(m_stopping); });
}

bool CAccount::AdoptChannel(int handle) {
    {
        const std::lock_guard guard(m_lock);
        if (!m_ended) {
            m_channel = handle;
            m_connected = m_ownsChannel = 1;
            return true;
        }
    }
    Services().channelManager->DestroyChannel(handle);
    return false;
}

bool CAccount::LoseChannel(int handle) {
    const std::lock_guard guard(m_lock);
    if (m_channel != handle && m_newChannel != handle)
        return false;
    m_deadChannel = handle;
    if (m_channel != handle)
        return false;
    m_connected = 0;
    return true;
}

void CAccount::ForgetDeadChannel() {
    std::unique_lock lock(m_lock);
    if (!m_channel || m_channel != m_deadChannel)
        return;
    const int handle = std::exchange(m_channel, 0);
    const bool isOwn = !m_parentId;
    m_loggedIn = 0;
    lock.unlock();
    if (isOwn && Services().channelManager)
        Services().channelManager->DestroyChannel(handle);
}

// The channel of a sub-account is its main account's, whatever the flag says.
void CAccount::CloseChannel() {
    std::unique_lock lock(m_lock);
    const int handle = std::exchange(m_channel, 0);
    const int handles[] = {m_ownsChannel && !m_parentId ? handle : 0, std::exchange(m_newChannel, 0)};
    m_connected = 0;
    lock.unlock();
    for (const int own : handles) {
        if (own && Services().channelManager)
            Services().channelManager->DestroyChannel(own);
    }
}

int CAccount::OpenChannel(int kind, const char* address, const SecureConnectParams* client, int value) {
    IChannelManager* manager = Services().channelManager;
    const int handle = manager ? manager->OpenChannel(kind, address, client, value) : 0;
    if (handle) {
        const std::lock_guard guard(m_lock);
        m_channel = handle;
        m_ownsChannel = 1;
    }
    return handle;
}

void CAccount::RedirectChannel(const CString& address) {
    if (IChannelManager* manager = Services().channelManager)
        manager->Redirect(GetConnectHandle(), address);
}

void CAccount::AddTrading(ITrading* trading) {
    const std::lock_guard guard(m_lock);
    if (std::ranges::find(m_pending, trading) == m_pending.end())
        m_pending.push_back(trading);
}

void CAccount::RemoveTrading(ITrading* trading) {
    const std::lock_guard guard(m_lock);
    std::erase(m_pending, trading);
}

void CAccount::RemoveTradingListener(HWND listener) {
    for (ITrading* trading : Get(m_pending))
        trading->GetNotifyMng()->RemoveListener(listener);
}

void CAccount::RemoveTradingCallback(IVQNotify* listener) {
    for (ITrading* trading : Get(m_pending))
        trading->GetNotifyMng()->RemoveCallback(listener);
}

// One callback may end another transaction, or send a new one.
void CAccount::CloseTransactions() {
    for (ITrading* trading : Get(m_pending)) {
        if (std::ranges::count(Get(m_pending), trading))
            trading->Abort();
    }
}

template <class Helper>
Helper* CAccount::GetHelper(std::shared_ptr<Helper>& member, std::shared_ptr<Helper> (*make)(IAccount&)) {
    if (const auto helper = Get(member))
        return helper.get();
    const auto made = make(*this);
    const std::lock_guard guard(m_lock);
    if (!member)
        member = made;
    return member.get();
}

ITradeDataCore* CAccount::GetTradeDataCore() {
    return GetHelper(m_dataCore, MakeTradeDataCore);
}

IBasketTradeMng* CAccount::GetBasketTradeMng() {
    return GetHelper(m_baskets, MakeBasketTradeMng);
}

ICombineTradeMng* CAccount::GetCombineTradeMng() {
    return GetHelper(m_combinations, MakeCombineTradeMng);
}
