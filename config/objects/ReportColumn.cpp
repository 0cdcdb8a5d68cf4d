#include "config/objects/ReportColumn.h"

#include <algorithm>

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_registry[] = "//ColumnProperty";
constexpr char c_set[] = "//DispColumn";

// Built-in names first, then those that only the user has.
void AddNames(TiXmlElement* builtIn, TiXmlElement* own, CStringArray* out) {
    const auto first = out->GetSize();
    for (TiXmlElement* parent : {builtIn, own}) {
        for (const TiXmlElement* child : ChildrenOf(parent)) {
            const CString name = ShownText(child, "name");
            if (std::find(out->begin() + first, out->end(), name) == out->end())
                out->Add(name);
        }
    }
}

bool SamePairs(const CUIntArray& a, const CUIntArray& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end());
}

}  // namespace

CQxColumnProperty::CQxColumnProperty(CConfigBase* columns, CConfigBase* sets, CConfigBase* units)
    : m_columns(columns), m_sets(sets) {
    for (TiXmlElement* group : ChildrenOf(m_columns->FindBuiltInNode(c_registry))) {
        for (const TiXmlElement* item : ChildrenOf(group))
            Register(item);
    }
    ReadUnits(units->FindNode("//extend_config"));
}

int CQxColumnProperty::Save() {
    const int columns = m_columns->Save();
    return m_sets->Save() && columns;
}

// The first definition of an id stays.
TableColProperty* CQxColumnProperty::Register(const TiXmlElement* item) {
    const int id = IntOf(item, "id");
    auto& column = m_registry[id];
    if (!column) {
        column = std::make_unique<TableColProperty>();
        text::Copy(column->title, ShownText(TextOf(item, "name")).Str());
        column->cellMask = HexOf(item, "CellMask");
        column->id = id;
        column->width = IntOf(item, "width");
    }
    return column.get();
}

// The trading unit follows the quote unit.
void CQxColumnProperty::ReadUnits(TiXmlElement* config) {
    for (const TiXmlElement* code : ChildrenOf(config, "code")) {
        const TiXmlElement* quote = code->FirstChildElement("quote_unit");
        const TiXmlElement* trading = quote ? quote->NextSiblingElement("trading_unit") : nullptr;
        if (trading)
            m_units.try_emplace((TextOf(code, "code") + TextOf(code, "market").Mid(2)).Str(),
                                QuoteExtendUnit{quote->GetText(), trading->GetText()});
    }
}

TableColProperty* CQxColumnProperty::GetColumnInfo(int id) {
    const auto known = m_registry.find(id);
    if (known != m_registry.end())
        return known->second.get();
    const TiXmlElement* item = m_columns->FindNodeByInt("//*/Item", "id", id);
    return item ? Register(item) : nullptr;
}

QuoteExtendUnit* CQxColumnProperty::GetQuoteExtendUnit(const char* key) {
    const auto known = m_units.find(key);
    return known == m_units.end() ? nullptr : &known->second;
}

int CQxColumnProperty::GetColumnGroups(CStringArray* out) {
    AddNames(m_columns->FindBuiltInNode(c_registry), m_columns->FindNode(c_registry, userLayer), out);
    return static_cast<int>(out->GetSize());
}

CArray<TableColProperty*>* CQxColumnProperty::GetGroupColumns(const CString& group) {
    const auto known = m_groups.find(group);
    if (known != m_groups.end())
        return &known->second;
    TiXmlElement* element = ChildShowing(m_columns->FindNode(c_registry, userLayer), group);
    if (!element)
        element = ChildShowing(m_columns->FindBuiltInNode(c_registry), group);
    if (!element)
        return nullptr;
    CArray<TableColProperty*>& columns = m_groups[group];
    for (const TiXmlElement* item : ChildrenOf(element))
        columns.Add(Register(item));
    return &columns;
}

int CQxColumnProperty::GetGroupColumnMap(CMapWordToPtr* out, const CString& group) {
    const CArray<TableColProperty*>* columns = GetGroupColumns(group);
    if (!columns)
        return 0;
    for (TableColProperty* column : *columns)
        out->SetAt(static_cast<WORD>(column->id), column);
    return 1;
}

int CQxColumnProperty::GetDispColumnGroups(const CString& set, CStringArray* out) {
    AddNames(m_sets->FindBuiltInNode(c_set, "name", set), m_sets->FindNodeByAttr(c_set, "name", set, userLayer), out);
    return static_cast<int>(out->GetSize());
}

int CQxColumnProperty::GetDispColumnNames(const CString& set, CStringArray* out) {
    AddNames(m_sets->FindBuiltInNode(c_set, "name", set), nullptr, out);
    return static_cast<int>(out->GetSize());
}

CString* CQxColumnProperty::GetColumnTitle(CString* out, int id) {
    const TableColProperty* column = GetColumnInfo(id);
    *out = column ? column->title : "";
    return out;
}

int CQxColumnProperty::GetColumnCellMask(int id) {
    const TableColProperty* column = GetColumnInfo(id);
    return column ? column->cellMask : -1;
}

int CQxColumnProperty::GetColumnWidth(int id) {
    const TableColProperty* column = GetColumnInfo(id);
    return column ? column->width : -1;
}

TiXmlElement* CQxColumnProperty::FindGroup(const CString& set, const CString& group, bool usersOnly) {
    TiXmlElement* own = ChildShowing(m_sets->FindNodeByAttr(c_set, "name", set, userLayer), group);
    return own || usersOnly ? own : ChildShowing(m_sets->FindBuiltInNode(c_set, "name", set), group);
}

int CQxColumnProperty::GetDispColumnWidths(const CString& set, const CString& group, CUIntArray** out) {
    auto known = m_pairs.find({set, group});
    if (known == m_pairs.end()) {
        TiXmlElement* element = FindGroup(set, group);
        if (!element)
            return -1;
        known = m_pairs.try_emplace({set, group}).first;
        for (const TiXmlElement* item : ChildrenOf(element)) {
            known->second.Add(static_cast<UINT>(IntOf(item, "ColumnID")));
            known->second.Add(static_cast<UINT>(IntOf(item, "ColumnWidth")));
        }
    }
    *out = &known->second;
    return static_cast<int>(known->second.GetSize());
}

TiXmlElement* CQxColumnProperty::AddGroup(const CString& set, const CString& group) {
    const bool isUsers = !FindGroup(set, group);
    TiXmlElement* own = m_sets->AddChild(m_sets->AddUserNode(c_set, "name", set), "ColumnGroup");
    WriteText(*m_sets, own, "name", group, isUsers);
    return own;
}

void CQxColumnProperty::WritePairs(TiXmlElement* group, const CUIntArray& pairs) {
    m_sets->ClearChildren(group);
    for (INT_PTR i = 0; i < pairs.GetSize(); i += 2) {
        TiXmlElement* item = m_sets->AddChild(group, "Item");
        m_sets->SetNodeInt(item, "ColumnID", static_cast<int>(pairs[i]));
        m_sets->SetNodeInt(item, "ColumnWidth", static_cast<int>(pairs[i + 1]));
    }
}

void CQxColumnProperty::SaveDispColumns(const CString& set, const CString& group, const CUIntArray* pairs) {
    CUIntArray* stored = nullptr;
    if (!pairs || pairs->GetSize() % 2 != 0 ||
        (GetDispColumnWidths(set, group, &stored) >= 0 && SamePairs(*stored, *pairs)))
        return;
    TiXmlElement* own = FindGroup(set, group, true);
    WritePairs(own ? own : AddGroup(set, group), *pairs);
    m_pairs[{set, group}] = *pairs;
    Save();
}

int CQxColumnProperty::AddDispColumnGroup(const CString& set, const CString& group, const CUIntArray* pairs) {
    if (!pairs || pairs->GetSize() % 2 != 0 || FindGroup(set, group))
        return 0;
    WritePairs(AddGroup(set, group), *pairs);
    return 1;
}

// A built-in group comes back with the next start: only the user's file is written.
int CQxColumnProperty::RemoveDispColumnGroup(const CString& set, const CString& group) {
    if (!m_sets->RemoveNode(FindGroup(set, group)))
        return 0;
    m_pairs.erase({set, group});
    return 1;
}
