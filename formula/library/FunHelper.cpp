/*
 * Builds the function help from an XML resource once, in the constructor, and answers lookups from
 * memory. Functions are kept in the groups of the document; those outside the operator group are
 * also collected and added, sorted by name, to the group with code 0. That group serves
 * GetFunctionTip, and its entries are shared with the other groups, not copied.
 */
#include "formula/library/FunHelper.h"

#include <algorithm>

#include "config/core/ConfigBase.h"
#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {

constexpr int HELP_RESOURCE = 134;
constexpr DWORD ALL_FUNCTIONS = 0;
constexpr DWORD OPERATORS = 0x2000;

}  // namespace

CFunHelper::CFunHelper() {
    CMyXmlDocument document;
    // If the resource cannot be loaded there are no groups, and the lookups return null or false.
    if (!document.LoadFromResource(HELP_RESOURCE))
        return;
    for (TiXmlElement* type : ChildrenOf(document.RootElement(), "FunType")) {
        auto group = std::make_unique<CFunTypeItem>();
        group->code = HexOf(type, "type");
        group->name = ShownText(TextOf(type, "name"));
        for (TiXmlElement* function : ChildrenOf(type, "Fun")) {
            auto entry = std::make_shared<CFunHelperEntry>();
            for (const TiXmlElement* item : ChildrenOf(function, "Item")) {
                entry->items.push_back({TextOf(item, "name"), ShownText(TextOf(item, "description")),
                                        ShownText(TextOf(item, "usage")), TextOf(item, "algorithm"),
                                        ShownText(TextOf(item, "suchas"))});
            }
            // Each stored entry therefore has at least one item, which the name below and
            // GetFunctionTip rely on when they take items[0].
            if (entry->items.empty())
                continue;
            entry->name = entry->items[0].name;
            // Counts the items, not the functions: an entry with two items adds 2.
            group->itemCount += static_cast<int>(entry->items.size());
            group->entries.Add(entry->name, entry);
            if (group->code != OPERATORS)
                m_functions.push_back(entry);
        }
        m_types.push_back(std::move(group));
    }
    FillAllGroup();
}

// Runs after all groups are read, as the functions come from all over the document. Without a
// group of code 0 nothing is filled in, and GetFunctionTip then finds nothing.
void CFunHelper::FillAllGroup() {
    const auto all =
        std::find_if(m_types.begin(), m_types.end(), [](const auto& type) { return type->code == ALL_FUNCTIONS; });
    if (all == m_types.end())
        return;
    // Sorting comes before adding so that the entries go in by name, regardless of case; equal
    // names stay in document order.
    std::stable_sort(m_functions.begin(), m_functions.end(),
                     [](const auto& a, const auto& b) { return a->name.CompareNoCase(b->name) < 0; });
    for (const std::shared_ptr<CFunHelperEntry>& function : m_functions)
        (*all)->entries.Add(function->name, function);
}

const CFunTypeItem* CFunHelper::FindType(DWORD code) const {
    for (const std::unique_ptr<CFunTypeItem>& type : m_types) {
        if (type->code == code)
            return type.get();
    }
    return nullptr;
}

const CFunTypeItem* CFunHelper::GetTypeAt(int index) const {
    // An index out of range, including a negative one, gives null.
    return index >= 0 && index < GetTypeCount() ? m_types[index].get() : nullptr;
}

bool CFunHelper::GetFunctionTip(const CString& function, CString& tip) const {
    // Not by the function's category: STRIP is a style, but explained among the drawing functions.
    const CFunTypeItem* all = FindType(0);
    const CFunHelperEntry* entry = all ? all->entries.Lookup(function) : nullptr;
    if (!entry)
        return false;
    // Only the first item of a function is used. When false is returned, tip has not been changed.
    tip.Format("%s\r\n%s", entry->items[0].description, entry->items[0].usage);
    return true;
}
