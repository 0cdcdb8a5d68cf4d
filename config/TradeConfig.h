#pragma once

#include <map>
#include <string>
#include <vector>

#include "outside/wirelux/Wirelux.h"
#include "platform/text/CString.h"

using TradeFields = std::map<std::string, CString>;

struct TradeSite {
    CString id, name, altName, branch, text1, text2;
    int category = 0;
    int header = 0;
    int value = 0;
    TradeFields record;  // for every request of the site's accounts
    TradeFields values;  // "StockCell", "FuturesCell", "GATEXFutu"
};

struct OrderResultSettings {
    bool show = true;
    CString soundType = "0";
    CString soundFile;
};

struct TradeAccountConfig {
    int pushValue = 1;  // push mode
    bool push = true;
    bool confirm = true;
    OrderResultSettings success, failure;
    bool isUseLocal = false;  // futures contracts come from here
    int codeMatchType = 0;
    std::vector<TradeFields> contracts;  // the row source of a contract list
    std::vector<int> pushInit = {20100, 20103, 20105, 20107};
};

// Ready for use: what the file keeps sealed is opened.
struct TradeSecrets {
    SecureConnectParams client;
    CString cipherKey, serverPassword, pushUser;
};

// "Settara.TradeConfigObj": system\lmrconfig\TradeConfig.xml, read once. Never changes and serves any thread.
class ITradeConfig {
public:
    virtual const TradeSite* FindSite(const CString& id) = 0;  // null: unknown
    virtual const TradeAccountConfig& GetAccountConfig(const CString& site, const CString& fundAccount) = 0;
    virtual const TradeFields& GetDefaultFields(int requestNo) = 0;
    virtual CString GetCodeText(const char* table, const CString& code) = 0;  // empty: unknown
    virtual const TradeSecrets& GetSecrets() = 0;

protected:
    ~ITradeConfig() = default;
};
