// The accounts that a login opens beside its own, on its line. They are made once and stay the same over later logins.

#include "config/TradeConfig.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/AccountMng.h"
#include "trade/model/DataList.h"

namespace {

IDataItem* RowOf(IDataList& rows, const char* field, CAccount& sub) {
    return rows.FindItem(field, sub.GetAccountContent());
}

}  // namespace

CAccount* CAccount::CreateSubAccount(const TradeSite& site, const CString& accountContent) {
    auto* sub = static_cast<CAccount*>(m_manager.CreateAccount(AccountType_Trade));
    sub->SetParentAccountId(m_id);
    sub->SetOwnsChannel(1);
    sub->SetAccountContent(accountContent);
    sub->SetSiteId(site.id);
    return sub;
}

void CAccount::ShareLine(CAccount& sub) {
    sub.SetPassword(GetPassword());
    sub.SetConnectHandle(GetConnectHandle());
    sub.SetStationAddress(GetStationAddress());
    sub.Set(sub.m_forcedOffline, 0);
    sub.SetReconnectSuppressed(0);
}

bool CAccount::MakesSubAccounts(bool reconnect) {
    return m_manager.SubAccountsOf(m_id).empty() && !(reconnect && Get(m_hasLoggedIn));
}

int CAccount::LoginOperatorSubAccounts(IDataList& rows, bool reconnect) {
    if (!MakesSubAccounts(reconnect))
        return ReloginCells(rows);
    std::vector<CAccount*> cells;
    for (int i = 0; i < rows.GetCount(); ++i) {
        IDataItem& row = *rows.GetAt(i);
        const TradeSite* site = FindSite(SiteValue(row.GetString("futures_flag") == "1" ? "FuturesCell" : "StockCell"));
        if (!site)
            continue;
        CAccount* cell = CreateSubAccount(*site, row.GetString("l_workgroup_id"));
        if (!LoginCell(*cell, &row, false)) {
            cell->ReleaseOnUiThread();
            continue;
        }
        m_manager.AddAccount(cell);
        cells.push_back(cell);
    }
    if (!cells.empty())
        m_manager.SetCurrentAccount(cells.front());
    return int(cells.size());
}

// A cell that got no answer would stay off for good: the whole login is then tried again.
int CAccount::ReloginCells(IDataList& rows) {
    int count = 0;
    for (const auto& cell : m_manager.SubAccountsOf(m_id)) {
        if (LoginCell(*cell, RowOf(rows, "l_workgroup_id", *cell), true))
            ++count;
        else if (!cell->Get(cell->m_refused) && !cell->HasEnded())
            return 0;
    }
    return count;
}

bool CAccount::LoginCell(CAccount& cell, IDataItem* row, bool reconnect) {
    ShareLine(cell);
    cell.SetRecordValue("l_op_code", GetAccountContent());
    cell.SetRecordValue("vc_op_password", GetPassword());
    for (const char* name : {"l_login_session", "l_login_data"}) {
        if (row)
            cell.SetRecordValue(name, row->GetString(name));
    }
    CString text;
    return cell.Login(text, reconnect, 0, "");
}

int CAccount::LoginFundSubAccounts(IDataList& rows, bool reconnect) {
    if (!MakesSubAccounts(reconnect)) {
        for (const auto& sub : m_manager.SubAccountsOf(m_id))
            ShareSession(*sub, RowOf(rows, "fund_account", *sub));
        return 1;
    }
    const TradeSite* site = FindSite(GetSiteId());
    for (int i = 0; site && i < rows.GetCount(); ++i) {
        IDataItem& row = *rows.GetAt(i);
        if (row.GetFundAccount() == GetFundAccount())
            continue;
        CAccount* sub = CreateSubAccount(*site, row.GetFundAccount());
        ShareSession(*sub, &row);
        m_manager.AddAccount(sub);
    }
    return 1;
}

// A further fund account sends no login: it works with this one's values, and over them those of its own row.
void CAccount::ShareSession(CAccount& sub, IDataItem* row) {
    if (!row || sub.HasEnded())
        return;
    ShareLine(sub);
    for (const auto& [name, value] : GetRecordValues())
        sub.SetRecordValue(name.c_str(), value);
    sub.StoreCustomer(*row, row->GetFundAccount());
    sub.StoreSession(*row);
    sub.SetLoggedIn(1);
    sub.StartBizTimers();
}
