/*
 * Gives access to the information provider and to the values under any path, with GetItemValues
 * fixed to the Infomation section.
 */
#pragma once

#include "config/Info.h"
#include "config/core/ConfigObject.h"

class CQxInfo final : public CConfigObject<IQxInfo> {
public:
    using CConfigObject::CConfigObject;

    void GetInfoProvider(CString* out) override;
    void GetItemValues(CStringArray* out) override { GetNodeValues(out, "//Infomation"); }
    void GetNodeValues(CStringArray* out, const CString& path) override;
    int SetInfoProvider(CString value) override;
};
