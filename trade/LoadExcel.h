#pragma once

#include <vector>

#include "platform/text/CString.h"

class IBasketDetailList;
class ICombineDetailList;
class IDataItem;

class IExportFormatter {
public:
    virtual CString FormatText(const char* text) = 0;  // of what FormatValue has made
    virtual CString FormatValue(CString value) = 0;

protected:
    ~IExportFormatter() = default;
};

class IExportColumn {
public:
    virtual CString GetFieldName() = 0;
    virtual IExportFormatter* GetFormatter() = 0;  // may be null
    virtual CString GetCaption() = 0;

protected:
    ~IExportColumn() = default;
};

class IExportColumnSet {
public:
    virtual int GetColumnCount() = 0;
    virtual IExportColumn* GetColumn(int index) = 0;  // may be null

protected:
    ~IExportColumnSet() = default;
};

// Writes records into a workbook (.xls) or a text table (.csv), and reads constituents from a workbook's first sheet.
// It asks the user for the file. 1: done, or the user did not want to; 0: failed, and an older file is as it was.
class ILoadExcel {
public:
    using Items = std::vector<IDataItem*>;

    virtual int ExportItems(IExportColumnSet* columns, const Items* items, CString sheet) = 0;
    // Collects sheets, until one call saves them all.
    virtual int AddItemsSheet(IExportColumnSet* columns, const Items* items, CString sheet, int save) = 0;
    virtual int ExportCombineDetails(IExportColumnSet* columns, ICombineDetailList* details, CString sheet) = 0;
    virtual int ImportCombineDetails(IExportColumnSet* columns, ICombineDetailList* details) = 0;
    virtual int ExportBasketDetails(IExportColumnSet* columns, IBasketDetailList* details, CString sheet) = 0;
    virtual int ImportBasketDetails(IExportColumnSet* columns, IBasketDetailList* details) = 0;

    virtual void AnswerNextDialog(const CString& path) = 0;  // for callers without windows: it is not shown

protected:
    ~ILoadExcel() = default;
};
