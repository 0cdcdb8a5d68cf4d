/*
 * Declares the object that implements IQxMiscellany over a shared configuration document. It has
 * no fields of its own: each call goes to m_file from the base class, so a change is seen by the
 * next read.
 */
#pragma once

#include "config/Miscellany.h"
#include "config/core/ConfigObject.h"

class CQxMiscellany final : public CConfigObject<IQxMiscellany> {
public:
    using CConfigObject::CConfigObject;

    int GetLeadList(std::vector<common::CodeID>* out) override;
    int GetIsDisplayLead() override;
    void SetIsDisplayLead(int show) override;
    int GetServerUpdateDate(const CString& type, const CString& attribute, CString* out) override;
    bool SetServerUpdateDate(const CString& type, const CString& attribute, const CString& value) override;
    // Names the server element by an attribute and its value, with the value first.
    int RemoveServerUpdateDate(const CString& keyValue, const CString& keyAttribute) override;
    bool GetDefaultIndependentTrade(int type, CString* name, CString* path, int* cellID) override;
    bool SetDefaultIndependentTrade(int type, const CString& name) override;
    // The three arrays run in parallel: index i in each belongs to the same item.
    int GetIndependentTradeList(int type, CStringArray* names, CStringArray* paths, CUIntArray* cellIDs) override;
    bool SetIndependentTradeList(int type, const CStringArray& names, const CStringArray& paths,
                                 const CUIntArray& cellIDs) override;
    bool SetIndependentTradePath(int type, const CString& name, const CString& path) override;
    CString GetClickHideButtonStatus(const CString& button) override;
    void SetClickHideButtonStatus(const CString& button, const CString& status) override;

private:
    TiXmlElement* TradeList(int type);  // only the user has them
};
