/*
 * Remembers how chart panes are arranged, plus a few chart options and a number for each account.
 * Pane reading has a state: the position moves on from call to call, so the order of calls
 * matters. The other settings can be read and written in any order.
 */
#pragma once

#include <functional>
#include <map>
#include <string>

#include "config/KLinePosition.h"
#include "config/core/ConfigObject.h"

class CQXLinePositionCtrl final : public CConfigObject<IQXKLinePosition> {
public:
    // Answers the logged-in account's key, empty when nobody is.
    using AccountKey = std::function<std::string()>;

    // Takes a function, not a key, so each request asks for the account of that moment.
    CQXLinePositionCtrl(CConfigBase* file, AccountKey accountKey)
        : CConfigObject(file), m_accountKey(std::move(accountKey)) {}

    int GetPaneNames(int type, CStringArray* out, BOOL restart) override;
    float GetNextPaneRatio(int type) override;
    int SetPaneNames(int type, const CStringArray* names, BOOL clear, BOOL save) override;
    int AddPaneRatio(int type, float ratio) override;
    void SetExchangeName(const char* name) override { SetOption("//ExchangeName", "name", name); }
    void GetExchangeName(CString* out) override { *out = m_file->GetString("//ExchangeName", "name"); }
    void SetMoreKLineName(const char* name) override { SetOption("//MoreKLineName", "name", name); }
    void GetMoreKLineName(CString* out) override { *out = m_file->GetString("//MoreKLineName", "name"); }
    void SetKLineShape(const char* value) override { SetOption("//KLineShape", "value", value); }
    void GetKLineShape(CString* out) override;
    void SetExrightType(int type) override;
    int GetExrightType() override;

private:
    TiXmlElement* Chart(int type, bool create);
    void SetOption(const char* path, const char* attribute, const char* value);
    std::map<std::string, std::string> ReadExrightTypes();

    const AccountKey m_accountKey;
    // One position serves both charts, so finish one chart before reading the other, and start
    // each with restart set.
    size_t m_position = 0;  // children already read, of either chart
};
