#pragma once

#include <functional>

#include "trade/LoadExcel.h"
#include "trade/logic/spreadsheet/Workbook.h"

class ExcelRWFile final : public ILoadExcel {
public:
    int ExportItems(IExportColumnSet* columns, const Items* items, CString sheet) override;
    int AddItemsSheet(IExportColumnSet* columns, const Items* items, CString sheet, int save) override;
    int ExportCombineDetails(IExportColumnSet* columns, ICombineDetailList* details, CString sheet) override;
    int ImportCombineDetails(IExportColumnSet* columns, ICombineDetailList* details) override;
    int ExportBasketDetails(IExportColumnSet* columns, IBasketDetailList* details, CString sheet) override;
    int ImportBasketDetails(IExportColumnSet* columns, IBasketDetailList* details) override;
    void AnswerNextDialog(const CString& path) override { m_nextPath = path; }

private:
    using CellOf = std::function<CString(size_t record, const CString& field)>;

    ExcelSheet& AddSheet(IExportColumnSet& columns, CString name, size_t records, const CellOf& cellOf);
    template <class List>
    int ExportDetails(IExportColumnSet* columns, const List* details, const CString& sheet);
    template <class List>
    int ImportDetails(IExportColumnSet* columns, List* details);
    CString ChoosePath(bool open, const char* filter);  // empty: the user did not want to
    int Save(const char* filter);

    std::vector<ExcelSheet> m_workbook;
    CString m_nextPath;
};
