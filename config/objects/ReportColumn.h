#pragma once

#include <map>
#include <memory>
#include <string>

#include "config/ReportColumn.h"
#include "config/core/ConfigBase.h"

class CQxColumnProperty final : public IQxReportColProp {
public:
    CQxColumnProperty(CConfigBase* columns, CConfigBase* sets, CConfigBase* units);

    int Save() override;
    int IsModified() override { return m_columns->IsModified() || m_sets->IsModified(); }
    TableColProperty* GetColumnInfo(int id) override;
    QuoteExtendUnit* GetQuoteExtendUnit(const char* key) override;
    int GetColumnGroups(CStringArray* out) override;
    CArray<TableColProperty*>* GetGroupColumns(const CString& group) override;
    int GetGroupColumnMap(CMapWordToPtr* out, const CString& group) override;
    CString GetFinanceGroupName() override { return "财务"; }
    CString GetDdeGroupName() override { return "DDE"; }
    int GetDispColumnGroups(const CString& set, CStringArray* out) override;
    int GetDispColumnNames(const CString& set, CStringArray* out) override;
    CString* GetColumnTitle(CString* out, int id) override;
    int GetColumnCellMask(int id) override;
    int GetColumnWidth(int id) override;
    int GetDispColumnWidths(const CString& set, const CString& group, CUIntArray** out) override;
    void SaveDispColumns(const CString& set, const CString& group, const CUIntArray* pairs) override;
    int AddDispColumnGroup(const CString& set, const CString& group, const CUIntArray* pairs) override;
    int RemoveDispColumnGroup(const CString& set, const CString& group) override;

private:
    TableColProperty* Register(const TiXmlElement* item);
    void ReadUnits(TiXmlElement* config);
    TiXmlElement* FindGroup(const CString& set, const CString& group, bool usersOnly = false);
    TiXmlElement* AddGroup(const CString& set, const CString& group);
    void WritePairs(TiXmlElement* group, const CUIntArray& pairs);

    CConfigBase* m_columns;
    CConfigBase* m_sets;
    std::map<int, std::unique_ptr<TableColProperty>> m_registry;
    std::map<std::string, QuoteExtendUnit> m_units;
    std::map<CString, CArray<TableColProperty*>> m_groups;
    std::map<std::pair<CString, CString>, CUIntArray> m_pairs;  // by set and group
};
