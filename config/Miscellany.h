/*
 * Gathers small settings that have little to do with each other: the lead list and its switch,
 * update dates found by type and attribute, the independent trading programs of each type, and the
 * status of buttons.
 */
#pragma once

#include <vector>

#include "common/Records.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class IQxMiscellany {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    // Clear a vector before using it again, or the earlier records stay in front of the new ones.
    virtual int GetLeadList(std::vector<common::CodeID>* out) = 0;  // appends
    virtual int GetIsDisplayLead() = 0;
    virtual void SetIsDisplayLead(int show) = 0;
    virtual int GetServerUpdateDate(const CString& type, const CString& attribute, CString* out) = 0;
    virtual bool SetServerUpdateDate(const CString& type, const CString& attribute, const CString& value) = 0;
    virtual int RemoveServerUpdateDate(const CString& keyValue, const CString& keyAttribute) = 0;
    virtual bool GetDefaultIndependentTrade(int type, CString* name, CString* path, int* cellID) = 0;
    virtual bool SetDefaultIndependentTrade(int type, const CString& name) = 0;
    // The arrays run in parallel: names[1], paths[1] and cellIDs[1] describe one program. Keep
    // their lengths equal when handing them to SetIndependentTradeList.
    virtual int GetIndependentTradeList(int type, CStringArray* names, CStringArray* paths, CUIntArray* cellIDs) = 0;
    virtual bool SetIndependentTradeList(int type, const CStringArray& names, const CStringArray& paths,
                                         const CUIntArray& cellIDs) = 0;
    virtual bool SetIndependentTradePath(int type, const CString& name, const CString& path) = 0;
    virtual CString GetClickHideButtonStatus(const CString& button) = 0;
    virtual void SetClickHideButtonStatus(const CString& button, const CString& status) = 0;  // written at once

protected:
    ~IQxMiscellany() = default;
};
