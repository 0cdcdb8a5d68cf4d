/*
 * Logs accounts in and out, picks the current one and starts pushed messages. Login and Server
 * each create an account, fill it in and pass it to LogIn, which registers it with the account
 * manager and makes it current. The session also keeps a flag telling whether the user has settled
 * which trade account is meant; Login, Logout and MakeCurrent update it along with the manager's
 * accounts, and Accounts marks a row only while it is set.
 */
#include <arpa/inet.h>

#include <stdexcept>

#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Lists.h"
#include "drivers/trade/Session.h"
#include "trade/Account.h"
#include "trade/Orderix.h"
#include "trade/channel/TerminalInfo.h"
#include "trade/model/DataList.h"

namespace {

// The end of the input and the end of the program both become an exception here, so no login is
// tried without a password. A blank line still counts as an empty password.
CString Password() {
    const std::optional<CString> password = console::ReadPassword();
    if (!password)
        throw std::runtime_error("no password");
    return *password;
}

// Takes over the account. A failed login throws while the holder still owns it; only the last
// step, release(), lets go of it.
void LogIn(IAccountMng& accounts, Held<IAccount> account) {
    CString text;
    if (!account->Login(text, 0, 1, ""))
        throw std::runtime_error(text.IsEmpty() ? "the login failed" : text.Str());
    accounts.AddAccount(account.get());
    accounts.SetCurrentAccount(account.release());
    console::Print(text.IsEmpty() ? CString("ok") : text);
}

void Login(Session& session, const Words& words) {
    IAccountMng& accounts = *session.Core().GetAccountMng();
    Held<IAccount> account(accounts.CreateAccount(AccountType_Trade));
    // Read before any former account is removed, so a missing password throws with the earlier
    // login still in place.
    account->SetPassword(Password());
    account->SetSiteId(words.size() > 1 ? words[1] : CString("1"));
    account->SetAccountContent(words[0]);
    account->SetStationAddress(static_cast<int32_t>(inet_addr(GetLocalIpAddress())));
    // One that another terminal has put offline would be in the way, as "logged in already".
    IAccount* former = accounts.FindAccount(words[0], account->GetSiteId(), AccountType_Trade);
    // Set before the attempt, because LogIn may throw. If the account typed is the current one and
    // logged in, it stays named after a failure; otherwise none is named.
    session.SetAccountNamed(former && former->IsLoggedIn() && former == accounts.GetCurrentAccount(AccountType_Trade));
    if (former && !former->IsLoggedIn())
        accounts.RemoveAccount(former);
    // The id is needed after the login, when `account` has been moved from and is empty.
    const int id = account->GetAccountId();
    LogIn(accounts, std::move(account));
    // An operator's cells are named one by one.
    IAccount* current = accounts.GetCurrentAccount(AccountType_Trade);
    // The current account may be the one just logged in or a child of it, recognised by its parent
    // id. With any other, the user still has to name one.
    session.SetAccountNamed(current && (current->GetAccountId() == id || current->GetParentAccountId() == id));
    AwaitFirstLists(session.Account());
}

// Without a user, neither account content nor password is set and no further line is read. Unlike
// Login, this leaves the session's named flag alone.
void Server(Session& session, const Words& words) {
    IAccountMng& accounts = *session.Core().GetAccountMng();
    Held<IAccount> account(accounts.CreateAccount(static_cast<int>(WholeNumber(words[0]))));
    if (words.size() > 1) {
        account->SetAccountContent(words[1]);
        account->SetPassword(Password());
    }
    LogIn(accounts, std::move(account));
}

void Logout(Session& session, const Words&) {
    IAccountMng& accounts = *session.Core().GetAccountMng();
    IAccount* account = &session.Account();
    // A child account leaves through its parent: the parent is looked up by id and removed in its
    // place. Where none is found, the account itself is removed.
    IAccount* main = accounts.FindAccountById(account->GetParentAccountId(), AccountType_Trade);
    accounts.RemoveAccount(main ? main : account);
    session.SetAccountNamed(false);
}

// The loop goes on after a match, so that a number held at two sites is noticed. With 1001 at
// sites 1 and 2, "accounts 1001" throws and "accounts 1001 2" takes the second. Nothing is changed
// before exactly one match is known.
void MakeCurrent(Session& session, const Words& words) {
    IAccountMng& accounts = *session.Core().GetAccountMng();
    IAccount* named = nullptr;
    for (int i = 0; i < accounts.GetAccountCount(AccountType_Trade); ++i) {
        IAccount* account = accounts.GetAccountAt(i, AccountType_Trade);
        if (account->GetFundAccount() != words[0] || (words.size() > 1 && account->GetSiteId() != words[1]))
            continue;
        if (named)
            throw std::runtime_error("two brokers have that account: name the site, too");
        named = account;
    }
    if (!named)
        throw std::runtime_error("no such account");
    accounts.SetCurrentAccount(named);
    session.SetAccountNamed(true);
}

void Accounts(Session& session, const Words& words) {
    IAccountMng& accounts = *session.Core().GetAccountMng();
    if (!words.empty())
        MakeCurrent(session, words);
    // While no account is named this is null, which matches no row, so the table shows no star.
    const IAccount* current = session.IsAccountNamed() ? accounts.GetCurrentAccount(AccountType_Trade) : nullptr;
    console::Print("current\taccount\tname\tcategory\tlogged_in\tstatus");
    for (int i = 0; i < accounts.GetAccountCount(AccountType_Trade); ++i) {
        IAccount* account = accounts.GetAccountAt(i, AccountType_Trade);
        CString line;
        line.Format("%s\t%s\t%s\t%d\t%d\t%d", account == current ? "*" : "", account->GetFundAccount(),
                    account->GetDisplayName(), account->GetCategory(), account->IsLoggedIn(), account->GetStatus());
        console::Print(line);
    }
}

void Push(Session& session, const Words& words) {
    const CString user = words.empty() ? CString() : words[0];
    // A second word is what makes it ask for a token; otherwise token and address are passed on
    // empty.
    const bool renews = words.size() > 1;
    session.Core().GetAccountMng()->StartPushInfo("", "", user, renews ? Password() : CString(),
                                                  renews ? words[1] : CString());
}

const Commands commands{
    {"login", "ACCOUNT [SITE]", "the password is the next line; site 1 unless named", Login},
    {"logout", "", "the current account", Logout},
    {"server", "TYPE [USER]", "logs in to a server; with a user, the password is the next line", Server},
    {"accounts", "[ACCOUNT] [SITE]", "all that are logged in; the named one becomes the current one", Accounts},
    {"push", "[USER] [ADDRESS]", "shows pushed messages; with an address that renews it, the token is the next line",
     Push},
};

}  // namespace
