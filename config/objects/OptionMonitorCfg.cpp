/*
 * Reads the option monitor's settings into vectors and structs at construction and answers from
 * them afterwards. Indicators and classifies are never written back; the two column lists and the
 * two parameter sets are. Edits to those stay in memory until Save, which reads each one again
 * from the document and rewrites it if it differs. An unchanged setting therefore gets no user
 * node from here.
 */
#include "config/objects/OptionMonitorCfg.h"

#include <algorithm>

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {

constexpr char c_columns[] = "//object_table/table_columns";
constexpr char c_tColumns[] = "//t_report_table/table_columns";
constexpr char c_left[] = "//t_report_params_left";
constexpr char c_right[] = "//t_report_params_right";

// Leaves value alone when the attribute is absent, so the caller's default survives, while an
// explicit "0" still replaces it.
void TakeInt(const TiXmlElement* element, const char* name, int& value) {
    if (element->Attribute(name))
        value = IntOf(element, name);
}

}  // namespace

CQxOptionMonitorCfg::CQxOptionMonitorCfg(CConfigBase* file) : m_file(file) {
    // The two tables differ in their default width, 100 against 0, and in whether remarks pass
    // through ShownText.
    m_indicators = ReadIndicators("//object_table/indicators", 100, false);
    m_tIndicators = ReadIndicators("//t_report_table/indicators", 0, true);
    for (const TiXmlElement* item : ChildrenOf(m_file->FindNode("//t_report_table/classifies"), "classify"))
        m_classes.push_back({IntOf(item, "id"), IntOf(item, "group_id"), ShownText(TextOf(item, "name")),
                             ShownText(TextOf(item, "display_text"))});
    m_columns = ReadColumns(c_columns);
    m_tColumns = ReadColumns(c_tColumns);
    m_left = ReadParams(c_left);
    m_right = ReadParams(c_right);
}

CQxOptionMonitorCfg::Indicators CQxOptionMonitorCfg::ReadIndicators(const char* path, int width, bool shownRemarks) {
    Indicators indicators;
    for (const TiXmlElement* element : ChildrenOf(m_file->FindNode(path), "indicator")) {
        OptionIndicatorItem item;
        item.id = IntOf(element, "id");
        item.group = IntOf(element, "group");
        item.name = TextOf(element, "name");
        item.display_text = ShownText(TextOf(element, "display_text"));
        item.precision = IntOf(element, "precision");
        item.unit = TextOf(element, "unit");
        item.width = width;
        // In the first table an indicator without a width keeps 100, and one with width="0" gets
        // 0.
        TakeInt(element, "width", item.width);
        // The fallback, "none" in Chinese, stands in for a missing attribute; one that is present
        // but empty stays empty.
        item.remark = element->Attribute("remark") ? TextOf(element, "remark") : CString("无");
        if (shownRemarks)
            item.remark = ShownText(item.remark);
        indicators.push_back(item);
    }
    return indicators;
}

// Keeps document order, which WriteColumns relies on: its comparison sees the same ids in another
// order as a change.
CQxOptionMonitorCfg::Columns CQxOptionMonitorCfg::ReadColumns(const char* path) {
    Columns columns;
    for (const TiXmlElement* column : ChildrenOf(m_file->FindNode(path), "column"))
        columns.push_back(IntOf(column, "id"));
    return columns;
}

OptionReportParam CQxOptionMonitorCfg::ReadParams(const char* path) {
    OptionReportParam params;
    const TiXmlElement* section = m_file->FindNode(path);
    const TiXmlElement* element = section ? section->FirstChildElement("param") : nullptr;
    // Without the section or its param element, the caller gets a default OptionReportParam.
    if (!element)
        return params;
    // The three numbers keep their defaults when absent; the three texts below are assigned in
    // either case.
    TakeInt(element, "UnderlyingPriceSelector", params.UnderlyingPriceSelector);
    TakeInt(element, "DateCalcSelector", params.DateCalcSelector);
    TakeInt(element, "ImpliedVolatility", params.ImpliedVolatility);
    params.Volatility = TextOf(element, "Volatility");
    params.Interest = TextOf(element, "Interest");
    params.Dividend = TextOf(element, "Dividend");
    return params;
}

// The pointer leads into the vector itself. It stays valid as long as this object, because the
// indicator vectors are not changed after construction.
OptionIndicatorItem* CQxOptionMonitorCfg::Find(Indicators& indicators, int id) {
    const auto found = std::ranges::find(indicators, id, &OptionIndicatorItem::id);
    return found == indicators.end() ? nullptr : &*found;
}

// Gives -1 for an index outside the list.
int CQxOptionMonitorCfg::IdAt(const Columns& columns, int index) {
    return index >= 0 && index < static_cast<int>(columns.size()) ? columns[index] : -1;
}

int CQxOptionMonitorCfg::Add(Columns& columns, int id) {
    // Keeps ids unique within a list, which is why Remove can stop at the first match.
    if (std::ranges::find(columns, id) != columns.end())
        return 0;
    columns.push_back(id);
    return 1;
}

int CQxOptionMonitorCfg::Remove(Columns& columns, int id) {
    const auto found = std::ranges::find(columns, id);
    if (found == columns.end())
        return 0;
    columns.erase(found);
    return 1;
}

int CQxOptionMonitorCfg::ClearTColumns() {
    m_tColumns.clear();
    return 1;
}

void CQxOptionMonitorCfg::WriteColumns(const char* path, const Columns& columns) {
    // Compares with a fresh read first: creating the user's node for an equal list would store a
    // copy of what is already in force.
    TiXmlElement* list = ReadColumns(path) == columns ? nullptr : m_file->GetOrCreateUserNode(path);
    if (!list)
        return;
    // The node may hold earlier columns, which would otherwise stay in front of the new ones.
    m_file->ClearChildren(list);
    for (int id : columns)
        m_file->SetNodeInt(m_file->AddChild(list, "column"), "id", id);
}

void CQxOptionMonitorCfg::WriteParams(const char* path, const OptionReportParam& params) {
    // A missing section reads as defaults, so untouched default parameters write nothing.
    TiXmlElement* section = ReadParams(path) == params ? nullptr : m_file->GetOrCreateUserNode(path);
    if (!section)
        return;
    m_file->ClearChildren(section);
    TiXmlElement* param = m_file->AddChild(section, "param");
    m_file->SetNodeInt(param, "UnderlyingPriceSelector", params.UnderlyingPriceSelector);
    m_file->SetNodeInt(param, "DateCalcSelector", params.DateCalcSelector);
    m_file->SetNodeInt(param, "ImpliedVolatility", params.ImpliedVolatility);
    m_file->SetNodeString(param, "Volatility", params.Volatility);
    m_file->SetNodeString(param, "Interest", params.Interest);
    m_file->SetNodeString(param, "Dividend", params.Dividend);
}

int CQxOptionMonitorCfg::Save() {
    // The in-memory state has to reach the document before m_file->Save() runs, or the edits would
    // not be in what is saved.
    WriteColumns(c_columns, m_columns);
    WriteColumns(c_tColumns, m_tColumns);
    WriteParams(c_left, m_left);
    WriteParams(c_right, m_right);
    return m_file->Save();
}
