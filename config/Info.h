/*
 * Reads and changes the chosen information provider, and lists configured values into string
 * arrays, among them the values of a node named by its path.
 */
#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Which information provider serves news and reports.
class IQxInfo {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual void GetInfoProvider(CString* out) = 0;
    virtual void GetItemValues(CStringArray* out) = 0;
    virtual void GetNodeValues(CStringArray* out, const CString& path) = 0;
    virtual int SetInfoProvider(CString value) = 0;

protected:
    ~IQxInfo() = default;
};
