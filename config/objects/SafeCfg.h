#pragma once

#include "config/SafeCfg.h"
#include "config/core/ConfigBase.h"

class CQXSafeCfg final : public IQXSafeCfg {
public:
    explicit CQXSafeCfg(CConfigBase* file) : m_file(file) {}

    CString GetUIResZipPassword() override { return m_file->GetString(kArchive, "password"); }
    bool IsUIResZip() override { return m_file->GetInt(kArchive, "iszip", 0) == 1; }

private:
    static constexpr char kArchive[] = "//Password/UIResZipPassword";

    CConfigBase* m_file;
};
