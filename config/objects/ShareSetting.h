#pragma once

#include "config/ShareSetting.h"

class CShareSetting final : public IShareSetting {
public:
    void Release() override { delete this; }
    int Load(const CString& path) override;  // -1 no file, -2 no config, -3 no server, -4 no XML
    int GetProxy(ShareProxy* out) override;

private:
    ShareProxy m_proxy{};
};
