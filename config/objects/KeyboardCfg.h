#pragma once

#include "config/KeyboardCfg.h"
#include "config/core/ConfigObject.h"

class CQxKeyboardCfg final : public CConfigObject<IQxKeyboardCfg> {
public:
    using CConfigObject::CConfigObject;

    int GetOrderTypeMarketList(std::vector<CString>* out, const CString& orderTypeId) override;
    int GetOrderTypeMarkets(CStringArray* out, const CString& orderTypeId) override;
    int GetShortcuts(CStringArray* out) override;
    int GetClickFrequencyThreshold() override;
    int GetClickFrequencies(ClickFrequencyMap* out) override;
    int SetClickFrequencies(const ClickFrequencyMap* in) override;
};
