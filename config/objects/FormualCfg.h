/*
 * Maps three stock selection settings to element names, which the string getters and all setters
 * pass to two private helpers.
 */
#pragma once

#include "config/FormualCfg.h"
#include "config/core/ConfigObject.h"

class CQxFormualCfg final : public CConfigObject<IQxFormualCfg> {
public:
    using CConfigObject::CConfigObject;

    void GetSelectTime(CString* out) override { *out = Value("time"); }
    void GetSelectStockRange(CString* out) override { *out = Value("stockrange"); }
    int GetSelectOption() override;
    int SetSelectTime(const CString& value) override { return SetValue("time", value); }
    int SetSelectStockRange(const CString& value) override { return SetValue("stockrange", value); }
    /* Written as decimal text, which GetSelectOption reads back as a number: 3 is stored as "3". */
    int SetSelectOption(int value) override { return SetValue("option", std::to_string(value)); }

private:
    CString Value(const char* name);
    int SetValue(const char* name, const CString& value);
};
