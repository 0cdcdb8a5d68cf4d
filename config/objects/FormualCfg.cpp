#include "config/objects/FormualCfg.h"

#include "config/QuoteConfig.h"

namespace {
constexpr char kSelect[] = "//selectstock";
}

CString CQxFormualCfg::Value(const char* name) {
    return m_file->GetString(kSelect + CString("/") + name, "value");
}

int CQxFormualCfg::GetSelectOption() {
    return m_file->GetInt("//selectstock/option", "value", kSettingAbsent);
}

int CQxFormualCfg::SetValue(const char* name, const CString& value) {
    return m_file->SetNodeString(m_file->FirstOrNewChild(m_file->AddUserNode(kSelect), name), "value", value);
}
