#include "outside/identra/Account.h"

#include <algorithm>

#include "outside/identra/AccountService.h"
#include "outside/identra/Activities.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Ini.h"
#include "platform/text/Language.h"

namespace {
enum LoginKind { BY_PASSWORD = 1, BY_CODE = 2, BY_TOKEN = 3 };
constexpr size_t QUOTE_TOKEN_LENGTH = 32;
constexpr const char* GUIDE_FILE = "system\\lmrsetting\\guide.ini";
}  // namespace

ILoginAccount* ILoginAccount::instance() {
    static Account& instance = *new Account;
    return &instance;
}

// Such accounts need no token: the login window tells the user what to do with them.
static bool IsRefusedAccount(int status) {
    constexpr int c_mustBeCorrected = 700, c_accountInsteadOfPhone = 701;
    return status == c_mustBeCorrected || status == c_accountInsteadOfPhone;
}

common::Result Account::Login(const CString& account, const CString& secret, const int* kind, LoginAccountInfo* info) {
    const int way = kind ? *kind : BY_PASSWORD;
    Json::Value data;
    const common::Result result = AskLogin(way, account, secret, data);
    if (!result.ok)
        return result;
    LoggedIn login = ReadLogin(way, data);
    if (login.info.token.IsEmpty() && !IsRefusedAccount(login.info.status))
        return {false, text::InUsersCharacters("服务器返回的数据有误").Str(), 0};
    if (info)
        *info = login.info;
    const std::string user = login.info.userId.Str();
    HttpHelper::setUserInfo(login.info.token, login.info.ucId);
    {
        std::lock_guard guard(m_lock);
        m_login = std::move(login);
        m_quoteToken.clear();
        if (way == BY_PASSWORD)
            m_proven = {account, secret};
    }
    Activities::Get().BeginLogin(user);
    return result;
}

common::Result Account::AskLogin(int kind, const CString& account, const CString& secret, Json::Value& data) {
    const AccountSettings::Addresses addresses = AccountSettings::Get().GetAddresses();
    Json::Value body;
    if (kind == BY_TOKEN) {
        CString token, ucId;
        HttpHelper::getUserInfo(token, ucId);
        body["token"] = JsonFromGbk(token.Str());
        body["ucId"] = JsonFromGbk(ucId.Str());
        return AskAccountService(addresses.authority, body, data);
    }
    const bool byCode = kind == BY_CODE;
    body[byCode ? "phone" : "account"] = JsonFromGbk(account.Str());
    body[byCode ? "code" : "password"] = JsonFromGbk(secret.Str());
    body["product"] = JsonFromGbk(addresses.product);
    body["clientType"] = IVersionDefine::instance()->GetClientType();
    return AskAccountService(byCode ? addresses.codeLogin : addresses.login, body, data);
}

Account::LoggedIn Account::ReadLogin(int kind, const Json::Value& data) {
    LoggedIn login;
    LoginAccountInfo& info = login.info;
    info.loginKind = kind;
    info.account = JsonText(data, "account");
    info.phone = JsonText(data, "phone");
    info.nickName = JsonText(data, "nickName");
    info.ucId = JsonText(data, "ucId");
    info.userId = JsonText(data, "userId");
    info.token = JsonText(data, "token");
    info.status = JsonInt(data, "status");
    info.accountName = JsonText(data, "accountName");
    info.isNewUser = JsonInt(data, "isNewUser") != 0;
    info.newUserUrl = JsonText(data, "newUserUrl");
    login.privilegeIndex = JsonText(data, "privilegeIndex");
    login.privilegeModel = JsonText(data, "privilegeModel");
    login.logoUrl = JsonText(data, "logoUrl");
    login.guide = JsonInt(data, "guide") != 0;
    if (kind == BY_TOKEN && info.token.IsEmpty())
        HttpHelper::getUserInfo(info.token, info.ucId);
    return login;
}

common::Result Account::GetAccountInfo(LoginAccountInfo& info) {
    std::lock_guard guard(m_lock);
    info = m_login ? m_login->info : LoginAccountInfo();
    return m_login ? common::Result() : common::Result{false, "用户未登录", 0};
}

template <class Field>
CString Account::Read(Field field) {
    std::lock_guard guard(m_lock);
    return m_login ? field(*m_login) : CString();
}

void Account::GetAccountKey(std::string& key) {
    key = Read([](const LoggedIn& login) { return login.info.userId; }).Str();
}

CString Account::GetUserPrivilegeIndex() {
    return Read([](const LoggedIn& login) { return login.privilegeIndex; });
}

CString Account::GetUserPrivilegeModel() {
    return Read([](const LoggedIn& login) { return login.privilegeModel; });
}

CString Account::GetLogoUrl() {
    return Read([](const LoggedIn& login) { return login.logoUrl; });
}

// The same answer all through a run; later runs do not show the guide to this account again.
bool Account::IsGuideNeeded() {
    std::lock_guard guard(m_lock);
    if (!m_login)
        return false;
    if (!m_guideNeeded) {
        const std::string& user = m_login->info.userId.Str();
        m_guideNeeded = m_login->guide && ini::GetInt(GUIDE_FILE, "Shown", user) == 0;
        if (*m_guideNeeded)
            ini::SetInt(GUIDE_FILE, "Shown", user, 1);
    }
    return *m_guideNeeded;
}

common::Result Account::SaveLoginInput(const CString& account, const CString& codePhone, const CString& password,
                                       bool remember) {
    AccountSettings::StoredLogins logins = AccountSettings::Get().Load();
    logins.rememberPassword = remember;
    if (!codePhone.IsEmpty())
        logins.lastPhone = codePhone;
    if (!account.IsEmpty()) {
        logins.lastAccount = account;
        PutFirst(logins.accounts, account, password, remember);
    }
    AccountSettings::Get().Save(logins);
    return {};
}

// The login dialog also calls after a cancel: a password that no server has taken is not kept, the old one is.
void Account::PutFirst(std::vector<AccountSettings::StoredLogin>& accounts, const CString& account,
                       const CString& password, bool remember) {
    AccountSettings::StoredLogin login{account, {}, {}, {}};
    const auto known =
        std::find_if(accounts.begin(), accounts.end(), [&](const auto& one) { return one.name == account; });
    if (known != accounts.end()) {
        login = *known;
        accounts.erase(known);
    }
    std::lock_guard guard(m_lock);
    const bool proven = m_proven.account == account && m_proven.password == password;
    if (!remember)
        login.password = login.passwordHash = "";
    else if (proven)
        login.password = password;
    if (m_login && m_proven.account == account)
        login.nickName = m_login->info.nickName;
    accounts.insert(accounts.begin(), login);
}

// Threads that waited for another one's request take its answer instead of asking again.
std::string Account::GetQuoteToken(bool refresh) {
    const unsigned asked = m_asked;
    std::lock_guard asking(m_asking);
    CString userToken;
    {
        std::lock_guard guard(m_lock);
        if (!m_login)
            return {};
        const uint64_t age = SteadyClock::Now() - m_quoteTokenTime;
        const bool fresh = !m_quoteToken.empty() && age < static_cast<uint64_t>(TimeLimits::Get().quoteToken);
        if (asked != m_asked || (fresh && !refresh))
            return m_quoteToken;
        userToken = m_login->info.token;
    }
    Json::Value body, data;
    body["token"] = JsonFromGbk(userToken.Str());
    const common::Result result = AskAccountService(AccountSettings::Get().GetAddresses().quoteToken, body, data);
    std::string token = result.ok ? JsonText(data, "quoteToken") : std::string();
    if (token.size() != QUOTE_TOKEN_LENGTH)
        token.clear();
    ++m_asked;
    std::lock_guard guard(m_lock);
    if (!m_login || m_login->info.token != userToken)  // another login since
        return {};
    const bool isSilent = !result.ok && result.code == 0;
    if (isSilent && !refresh)
        token = m_quoteToken;  // the quote servers say when it has run out
    m_quoteToken = token;
    m_quoteTokenTime = SteadyClock::Now();
    return token;
}
