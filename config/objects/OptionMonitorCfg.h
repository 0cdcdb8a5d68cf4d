/*
 * Declares the option monitor's settings as an in-memory copy of one configuration document. The
 * constructor fills the vectors, the inline accessors serve and edit them, and Save carries
 * columns and report parameters back. The methods with a T in the name work on the second table's
 * indicators and columns through the same static helpers as the first.
 */
#pragma once

#include <memory>
#include <vector>

#include "config/OptionMonitorCfg.h"
#include "config/core/ConfigBase.h"

class CQxOptionMonitorCfg final : public IQXOptionMonitorCfg {
public:
    explicit CQxOptionMonitorCfg(CConfigBase* file);
    /* Edits not yet saved are written here, so the document behind m_file must outlive this
       object. The qualified call names this class's Save directly, with no virtual dispatch during
       destruction. */
    ~CQxOptionMonitorCfg() override { CQxOptionMonitorCfg::Save(); }

    int Save() override;
    int IsModified() override { return m_file->IsModified(); }
    int GetIndicatorCount() override { return static_cast<int>(m_indicators.size()); }
    /* Null for an index out of range; otherwise a pointer to the stored item, not a copy. */
    OptionIndicatorItem* GetIndicator(int index) override { return At(m_indicators, index); }
    OptionIndicatorItem* FindIndicator(int id) override { return Find(m_indicators, id); }
    int GetColumnCount() override { return static_cast<int>(m_columns.size()); }
    int GetColumnId(int index) override { return IdAt(m_columns, index); }
    /* Returns 1 when the id was added and 0 when the list already had it. */
    int AddColumn(int id) override { return Add(m_columns, id); }
    int RemoveColumn(int id) override { return Remove(m_columns, id); }
    int GetTIndicatorCount() override { return static_cast<int>(m_tIndicators.size()); }
    OptionIndicatorItem* GetTIndicator(int index) override { return At(m_tIndicators, index); }
    OptionIndicatorItem* FindTIndicator(int id) override { return Find(m_tIndicators, id); }
    int GetTColumnCount() override { return static_cast<int>(m_tColumns.size()); }
    int GetTColumnId(int index) override { return IdAt(m_tColumns, index); }
    int GetClassifyCount() override { return static_cast<int>(m_classes.size()); }
    OptionClassifyItem* GetClassify(int index) override { return At(m_classes, index); }
    int AddTColumn(int id) override { return Add(m_tColumns, id); }
    int RemoveTColumn(int id) override { return Remove(m_tColumns, id); }
    int ClearTColumns() override;
    /* The caller gets the stored struct and may change it in place; Save finds such changes by
       comparing with the document. */
    OptionReportParam* GetReportParams(BOOL left) override { return left ? &m_left : &m_right; }

private:
    using Indicators = std::vector<OptionIndicatorItem>;
    using Columns = std::vector<int>;

    /* Shared by indicators and classifies, whose item types differ. */
    template <class Item>
    static Item* At(std::vector<Item>& items, int index) {
        return index >= 0 && index < static_cast<int>(items.size()) ? &items[index] : nullptr;
    }
    static OptionIndicatorItem* Find(Indicators& indicators, int id);
    static int IdAt(const Columns& columns, int index);
    static int Add(Columns& columns, int id);
    static int Remove(Columns& columns, int id);

    /* The width applies to indicators that state none. */
    Indicators ReadIndicators(const char* path, int width, bool shownRemarks);
    Columns ReadColumns(const char* path);
    OptionReportParam ReadParams(const char* path);
    void WriteColumns(const char* path, const Columns& columns);
    void WriteParams(const char* path, const OptionReportParam& params);

    /* Borrowed: nothing here deletes it. */
    CConfigBase* m_file;
    Indicators m_indicators;
    Indicators m_tIndicators;
    std::vector<OptionClassifyItem> m_classes;
    /* Ids in order of display position as GetColumnId indexes them, without duplicates from
       AddColumn. */
    Columns m_columns;
    Columns m_tColumns;
    OptionReportParam m_left;
    OptionReportParam m_right;
};
