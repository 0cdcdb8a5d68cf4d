#pragma once

#include <unordered_map>
#include <vector>

#include "common/CodeInfo.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

using ClickFrequencyMap = std::unordered_map<CodeInfo, int>;

// The keyboard wizard's short cuts, its order styles and how often each security was picked.
class IQxKeyboardCfg {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetOrderTypeMarketList(std::vector<CString>* out, const CString& orderTypeId) = 0;
    virtual int GetOrderTypeMarkets(CStringArray* out, const CString& orderTypeId) = 0;
    virtual int GetShortcuts(CStringArray* out) = 0;  // Key, KeyName, CmdID for each
    virtual int GetClickFrequencyThreshold() = 0;
    virtual int GetClickFrequencies(ClickFrequencyMap* out) = 0;
    virtual int SetClickFrequencies(const ClickFrequencyMap* in) = 0;

protected:
    ~IQxKeyboardCfg() = default;
};
