#pragma once

#include <map>
#include <string>

#include "config/TradeConfig.h"

class CTradeConfig final : public ITradeConfig {
public:
    CTradeConfig();  // reads the installed file; what is missing there has its default

    const TradeSite* FindSite(const CString& id) override;
    const TradeAccountConfig& GetAccountConfig(const CString&, const CString&) override { return m_account; }
    const TradeFields& GetDefaultFields(int requestNo) override;
    CString GetCodeText(const char* table, const CString& code) override;
    const TradeSecrets& GetSecrets() override { return m_secrets; }

private:
    std::map<std::string, TradeSite> m_sites;
    TradeAccountConfig m_account;  // one for all accounts
    std::map<int, TradeFields> m_defaultFields;
    std::map<std::string, TradeFields> m_codeTables;
    TradeSecrets m_secrets;
};
