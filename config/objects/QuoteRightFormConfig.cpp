/*
 * Builds quote forms, as columns of cells, from two XML documents: an installed file and a
 * built-in resource. Parse runs on the installed one first and keeps what is already known, so the
 * resource fills gaps. Each form is read by columns or by rows, but both ways end in the same
 * column vectors. Cells copy their attributes, so the documents can go once the constructor ends.
 */
#include "config/objects/QuoteRightFormConfig.h"

#include <cstdio>

#include "config/core/MyXmlDocument.h"
#include "config/core/Services.h"
#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

int Int(const TiXmlElement* element, const char* name, int absent) {
    return element->Attribute(name) ? NumberOf(element, name) : absent;
}

}  // namespace

CQXQuoteRightFormConfig::CQXQuoteRightFormConfig() {
    CMyXmlDocument file, resource;
    // Must come before the resource: for a form in both documents, the first one parsed wins.
    if (file.ReadFile("public/layout/diagram/right_stockform_config.xml"))
        Parse(file.RootElement());
    if (resource.LoadFromResource(3163))
        Parse(resource.RootElement());
}

IQXQuoteRightForm* CQXQuoteRightFormConfig::GetForm(const char* name) {
    const auto found = m_forms.find(name);
    return found == m_forms.end() ? nullptr : found->second.get();
}

// What an earlier document has is not taken again.
void CQXQuoteRightFormConfig::Parse(TiXmlElement* root) {
    // The field list is taken as a whole: if the first document gave at least one id, the second
    // adds none.
    if (m_textSelect.empty()) {
        for (const TiXmlElement* item : ChildrenOf(root->FirstChildElement("global_config"), "item_text_select"))
            ParseItemTextSelect(item->GetText());
    }
    for (TiXmlElement* form : ChildrenOf(root, "form")) {
        // A new name gets an empty slot, filled just below. A later form of the same name, even in
        // the same document, is dropped.
        auto& known = m_forms[TextOf(form, "name")];
        if (!known)
            known = std::make_unique<CForm>(form);
    }
}

// "10101-10110,10001": a range leaves out its last number.
void CQXQuoteRightFormConfig::ParseItemTextSelect(const CString& text) {
    for (const std::string& piece : text::Split(text.Str(), ",")) {
        int first = 0, end = 0;
        // The number of values read tells the two shapes apart: "10001" gives 1 and "10101-10110"
        // gives 2. Text without a leading number gives neither and is skipped.
        const int numbers = std::sscanf(piece.c_str(), " %d - %d", &first, &end);
        if (numbers == 1)
            AddTextSelect(first);
        // For "10101-10110" this adds 10101 to 10109. A range whose end is not above its start
        // adds nothing.
        for (; numbers == 2 && first < end; ++first)
            AddTextSelect(first);
    }
}

void CQXQuoteRightFormConfig::AddTextSelect(int fieldId) {
    // Zero is refused before the insert, and a repeated id fails it; both are logged and otherwise
    // ignored.
    if (fieldId == 0 || !m_textSelect.insert(fieldId).second)
        g_logger.Error("字段[%d]已经在列表中存在，属于多余字段，本次忽略。", fieldId);
}

CQXQuoteRightFormConfig::CForm::CForm(TiXmlElement* element)
    : m_rowMinHeight(Int(element, "row_min_height", 19)),
      m_fixColCount(Int(element, "fix_col_count", 0)),
      m_algorithmType(Int(element, "algorithm_type", 0)),
      m_initColumnCount(Int(element, "init_column_count", 0)) {
    // Any other read_mode, or none, means rows.
    if (TextOf(element, "read_mode") == "column")
        ReadColumns(element);
    else
        ReadRows(element);
}

void CQXQuoteRightFormConfig::CForm::ReadColumns(TiXmlElement* element) {
    for (TiXmlElement* child : ChildrenOf(element, "column")) {
        auto column = std::make_unique<CColumn>();
        for (const TiXmlElement* cell : ChildrenOf(child, "cell"))
            column->cells.push_back(std::make_unique<CCell>(cell));
        // The form is as high as its longest column; shorter columns are not padded here.
        m_rowCount = max(m_rowCount, column->GetCellCount());
        m_columns.push_back(std::move(column));
    }
}

// Turns rows into columns: cell i of each row goes to column i. Rows may differ in length.
void CQXQuoteRightFormConfig::CForm::ReadRows(TiXmlElement* element) {
    for (TiXmlElement* row : ChildrenOf(element, "row")) {
        const auto cells = ChildrenOf(row, "cell");
        // A row longer than those before it opens new columns, which start out empty.
        while (m_columns.size() < cells.size())
            m_columns.push_back(std::make_unique<CColumn>());
        for (size_t i = 0; i < cells.size(); ++i) {
            // Fills the rows this column missed with nulls, so the new cell lands at index
            // m_rowCount. If row 0 has 2 cells and row 1 has 3, column 2 gets a null at 0 and its
            // cell at 1.
            m_columns[i]->cells.resize(m_rowCount);
            m_columns[i]->cells.push_back(std::make_unique<CCell>(cells[i]));
        }
        ++m_rowCount;
    }
    // Columns that the last rows did not reach are padded too, so in row mode every column has
    // m_rowCount entries.
    for (const auto& column : m_columns)
        column->cells.resize(m_rowCount);
}

// The second colour mask counts only beside the first.
CQXQuoteRightFormConfig::CCell::CCell(const TiXmlElement* element)
    : m_caption(ShownText(TextOf(element, "caption"))),
      m_colorWith(TextOf(element, "color_with")),
      m_textOutputFormat(TextOf(element, "text_output_format")),
      m_fieldId(Int(element, "field_id", 0)),
      m_cellBorderMask(Int(element, "cell_border_mask", 0)),
      m_textFontMask(Int(element, "text_font_mask", 1)),
      m_textColorMask(element->Attribute("text_color_mask")
                          ? Int(element, "update_text_color_mask", Int(element, "text_color_mask", 2))
                          : 2),
      m_itemMask(Int(element, "item_mask", 1)),
      m_formatTextMask(Int(element, "format_text_mask", 0x1000)),
      m_formatUnit(Int(element, "format_unit", 1)),
      m_formatDecimal(Int(element, "format_decimal", 0)),
      m_needRedraw(Int(element, "need_redraw", 0)),
      m_widthRatio(element->Attribute("width_ratio") ? std::atof(element->Attribute("width_ratio")) : 1.0),
      m_itemId(Int(element, "item_id", 0)) {}
