/*
 * Reads the special line names from the settings once, in the constructor, and then answers
 * lookups from memory. Both sides build the key with FormatIndexKey, so the name must match
 * exactly, including case.
 */
#include "formula/library/SpecialNames.h"

#include "config/core/ConfigBase.h"
#include "formula/model/FormulaText.h"
#include "helpers/text/Elements.h"

namespace {

constexpr int SETTINGS_RESOURCE = 142;
constexpr char USER_FILE[] = "system\\lmrsetting\\FormulaCfgUser.xml";

}  // namespace

CSpecialNames::CSpecialNames() {
    CConfigBase settings;
    settings.Load(SETTINGS_RESOURCE, "", USER_FILE, 1);
    for (TiXmlElement* formula : ChildrenOf(settings.FindNode("IndexSpecialName"), "IndexItem")) {
        // A formula listed twice adds to the same entry; of two lines with one var_name the later
        // wins.
        CSpecialNameIndex& names = m_names[FormatIndexKey(TextOf(formula, "name"), IntOf(formula, "type"))];
        for (const TiXmlElement* line : ChildrenOf(formula, "Item"))
            names[TextOf(line, "var_name")] = {TextOf(line, "special_name"), TextOf(line, "param_name")};
    }
}

// Hands out a copy, empty for an unknown formula.
CSpecialNameIndex CSpecialNames::Find(const CString& name, int indexType) const {
    const auto found = m_names.find(FormatIndexKey(name, indexType));
    return found == m_names.end() ? CSpecialNameIndex() : found->second;
}
