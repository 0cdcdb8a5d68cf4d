/*
 * Declares a read-only tree of forms, columns and cells, looked up by form name, plus a set of
 * field ids for text selection. All of it is built in the constructor and owned by the
 * configuration object, so the interface pointers it hands out are valid while that object lives.
 * Lookups that find nothing return null.
 */
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "config/QuoteRightFormConfig.h"

class TiXmlElement;

class CQXQuoteRightFormConfig final : public IQXQuoteRightFormConfig {
public:
    CQXQuoteRightFormConfig();  // the installed file, then the default document for what it lacks

    IQXQuoteRightForm* GetForm(const char* name) override;
    BOOL IsTextSelectField(int fieldId) override { return m_textSelect.contains(fieldId); }

private:
    // Each value is read once from the XML element, with a default for a missing attribute; there
    // are no setters.
    class CCell final : public IQXQuoteRightFormCell {
    public:
        explicit CCell(const TiXmlElement* element);

        // Points into the cell's own string, so it must not be used after the configuration is
        // gone.
        const char* GetCaption() override { return m_caption; }
        int GetCellBorderMask() override { return m_cellBorderMask; }
        int GetFieldId() override { return m_fieldId; }
        int GetFormatUnit() override { return m_formatUnit; }
        int GetItemId() override { return m_itemId; }
        int GetFormatDecimal() override { return m_formatDecimal; }
        int GetFormatTextMask() override { return m_formatTextMask; }
        // Null, not an empty string, tells the caller that no name is given.
        const char* GetColorWith() override { return m_colorWith.IsEmpty() ? nullptr : m_colorWith.GetString(); }
        int GetTextFontMask() override { return m_textFontMask; }
        int GetTextColorMask() override { return m_textColorMask; }
        int GetItemMask() override { return m_itemMask; }
        int GetNeedRedraw() override { return m_needRedraw; }
        double GetWidthRatio() override { return m_widthRatio; }
        CString GetTextOutputFormat() override { return m_textOutputFormat; }

    private:
        CString m_caption;
        CString m_colorWith;
        CString m_textOutputFormat;
        int m_fieldId;
        int m_cellBorderMask;
        int m_textFontMask;
        int m_textColorMask;
        int m_itemMask;
        int m_formatTextMask;
        int m_formatUnit;
        int m_formatDecimal;
        int m_needRedraw;
        double m_widthRatio;
        int m_itemId;
    };

    class CColumn final : public IQXQuoteRightFormColumn {
    public:
        int GetCellCount() override { return static_cast<int>(cells.size()); }
        // Null can mean an index out of range or a gap left by a short row, so check the result
        // even for an index below GetCellCount.
        IQXQuoteRightFormCell* GetCell(int index) override {
            return index >= 0 && index < GetCellCount() ? cells[index].get() : nullptr;
        }

        std::vector<std::unique_ptr<CCell>> cells;  // null where a row was shorter
    };

    class CForm final : public IQXQuoteRightForm {
    public:
        explicit CForm(TiXmlElement* element);

        int GetRowMinHeight() override { return m_rowMinHeight; }
        int GetFixColCount() override { return m_fixColCount; }
        int GetColumnCount() override { return static_cast<int>(m_columns.size()); }
        // For a form read by columns this is the longest column, and a single column may have
        // fewer cells. For one read by rows every column has this many entries, gaps included.
        int GetRowCount() override { return m_rowCount; }
        int GetAlgorithmType() override { return m_algorithmType; }
        int GetInitColumnCount() override { return m_initColumnCount; }
        IQXQuoteRightFormColumn* GetColumn(int index) override {
            return index >= 0 && index < GetColumnCount() ? m_columns[index].get() : nullptr;
        }

    private:
        void ReadColumns(TiXmlElement* element);
        void ReadRows(TiXmlElement* element);

        int m_rowMinHeight;
        int m_fixColCount;
        int m_algorithmType;
        int m_initColumnCount;
        // Has to start at 0, since both readers count up from it.
        int m_rowCount = 0;
        // Filled by the constructor and unchanged afterwards, which keeps the pointers from
        // GetColumn valid.
        std::vector<std::unique_ptr<CColumn>> m_columns;
    };

    void Parse(TiXmlElement* root);
    void ParseItemTextSelect(const CString& text);
    void AddTextSelect(int fieldId);

    // A form stays at its address when others are added, as the map holds pointers.
    std::map<CString, std::unique_ptr<CForm>> m_forms;
    std::set<int> m_textSelect;
};
