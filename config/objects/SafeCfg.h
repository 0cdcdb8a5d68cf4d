#pragma once

#include "config/SafeCfg.h"
#include "config/core/ConfigBase.h"

class CQXSafeCfg final : public IQXSafeCfg {
public:
    explicit CQXSafeCfg(CConfigBase* file) : m_file(file) {}

    CString GetUIResZipPassword() override { return m_file->GetString(c_archive, "password"); }
    bool IsUIResZip() override { return m_file->GetInt(c_archive, "iszip", 0) == 1; }

private:
    static constexpr char c_archive[] = "//Password/UIResZipPassword";

    CConfigBase* m_file;
};
