#pragma once

#include <cstdint>

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

struct TableColProperty {
    char title[32];
    int32_t cellMask;
    int32_t id;
    int32_t width;
};

struct QuoteExtendUnit {
    CString quoteUnit;
    CString tradingUnit;
};

// The registry of report columns, and which of them each kind of report shows. A set ("default", "index" ...) holds
// named groups ("行情", "财务" ...); a group is a flat list of column id and width pairs.
class IQxReportColProp {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual TableColProperty* GetColumnInfo(int id) = 0;
    virtual QuoteExtendUnit* GetQuoteExtendUnit(const char* key) = 0;
    virtual int GetColumnGroups(CStringArray* out) = 0;
    virtual CArray<TableColProperty*>* GetGroupColumns(const CString& group) = 0;
    virtual int GetGroupColumnMap(CMapWordToPtr* out, const CString& group) = 0;
    virtual CString GetFinanceGroupName() = 0;
    virtual CString GetDdeGroupName() = 0;
    virtual int GetDispColumnGroups(const CString& set, CStringArray* out) = 0;
    virtual int GetDispColumnNames(const CString& set, CStringArray* out) = 0;  // built-in groups only
    virtual CString* GetColumnTitle(CString* out, int id) = 0;
    virtual int GetColumnCellMask(int id) = 0;
    virtual int GetColumnWidth(int id) = 0;
    // The pairs stay the settings' own. Answers the number of entries, -1 when the group is unknown.
    virtual int GetDispColumnWidths(const CString& set, const CString& group, CUIntArray** out) = 0;
    virtual void SaveDispColumns(const CString& set, const CString& group, const CUIntArray* pairs) = 0;
    virtual int AddDispColumnGroup(const CString& set, const CString& group, const CUIntArray* pairs) = 0;
    virtual int RemoveDispColumnGroup(const CString& set, const CString& group) = 0;

protected:
    ~IQxReportColProp() = default;
};
