/*
 * Reads and writes the stock selection settings as value attributes of named elements under one
 * section; writing goes to the user's copy, which is created on demand.
 */
#include "config/objects/FormualCfg.h"

#include "config/QuoteConfig.h"

namespace {
constexpr char c_select[] = "//selectstock";
}

CString CQxFormualCfg::Value(const char* name) {
    return m_file->GetString(c_select + CString("/") + name, "value");
}

int CQxFormualCfg::GetSelectOption() {
    return m_file->GetInt("//selectstock/option", "value", c_settingAbsent);
}

int CQxFormualCfg::SetValue(const char* name, const CString& value) {
    return m_file->SetNodeString(m_file->FirstOrNewChild(m_file->AddUserNode(c_select), name), "value", value);
}
