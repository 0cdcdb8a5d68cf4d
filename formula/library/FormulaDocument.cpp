/*
 * Translates between formula objects and the elements of a settings document. Reading walks index
 * types, their groups and the formulas in them, and converts stored text to the form shown to the
 * user. Write goes the other way in the user layer: it removes the formula of that name, finds or
 * makes the group element and appends a new item. NameOf links both directions, since Remove looks
 * for the very names that ReadFormulas gave out. Nothing here saves the document; that is up to
 * the caller.
 */
#include "formula/library/FormulaDocument.h"

#include <algorithm>
#include <charconv>

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {

// from_chars ignores the locale, so the decimal sign is a point on every system. Text that does
// not start with a number leaves 0, while "12.5x" gives 12.5.
double RealOf(const TiXmlElement* element, const char* attribute) {
    const CString text = TextOf(element, attribute);
    double value = 0;
    std::from_chars(text.GetString(), text.GetString() + text.GetLength(), value);
    return value;
}

CString RealText(double value) {
    CString text;
    // Two decimals are kept, so 1.256 is stored as 1.26.
    text.Format("%.2f", value);
    return text;
}

// Counterpart of writeInfo in Write: the user's own text is stored unchanged, whereas that of a
// built-in formula passes through StoredText and is converted back here.
CString InfoOf(TiXmlElement* item, const char* child) {
    const CString info = TextOf(item->FirstChildElement(child), "info");
    return IsAsWritten(item) ? info : ShownText(info);
}

CIndexParams ReadParams(TiXmlElement* item) {
    CIndexParams params;
    for (const TiXmlElement* element : ChildrenOf(item->FirstChildElement("Param"), "Item")) {
        // The values are given by position, so they depend on the order name, min, max, default,
        // value, step.
        const CIndexParam param{TextOf(element, "name"),    RealOf(element, "min"),   RealOf(element, "max"),
                                RealOf(element, "default"), RealOf(element, "value"), RealOf(element, "step")};
        params.Add(param.name, std::make_shared<CIndexParam>(param));
    }
    return params;
}

// The elements that hold formulas of one type: its groups, or itself.
std::vector<TiXmlElement*> HoldersOf(TiXmlElement* indexType) {
    std::vector<TiXmlElement*> holders = ChildrenOf(indexType, "FormulaType");
    holders.push_back(indexType);
    return holders;
}

// Who reads simplified characters can have 后线 beside 後線. Where both would show as one, each keeps its name.
CString NameOf(TiXmlElement* item, TiXmlElement* indexType) {
    const CString stored = TextOf(item, "name"), shown = ShownText(item, "name");
    // Parameters of a built-in formula must get the converted name, as the library matches them to
    // the formula by it.
    if (shown == stored || !item->FirstChildElement("Content"))  // without a source: parameters of a built-in one
        return shown;
    // All groups of the type are searched because a name has to be unique within its type, not
    // just within its group. The item cannot match itself: its stored name differs from the shown
    // one at this point.
    for (TiXmlElement* holder : HoldersOf(indexType)) {
        for (const TiXmlElement* other : ChildrenOf(holder, "IndexItem")) {
            if (TextOf(other, "name") == shown)
                return stored;
        }
    }
    return shown;
}

std::shared_ptr<CIndexFormula> ReadFormula(TiXmlElement* item, TiXmlElement* indexType, int group) {
    auto formula = std::make_shared<CIndexFormula>();
    formula->SetIndexType(IntOf(indexType, "type"));
    formula->SetFormulaType(group);
    formula->SetName(NameOf(item, indexType));
    formula->SetDescription(ShownText(item, "description"));
    // Password and special_y are taken without conversion, just as Write stores them.
    formula->SetPassword(TextOf(item, "password"));
    formula->ModifyStyle(static_cast<WORD>(HexOf(item, "style")), 0);
    formula->SetDisplayCoordinate(ShownText(item, "display_coordinate"));
    formula->SetSpecialY(TextOf(item, "special_y"));
    formula->SetParamTip(InfoOf(item, "ParamTip"));
    formula->SetUsage(InfoOf(item, "Usage"));
    formula->SetContent(InfoOf(item, "Content"));
    formula->SetParams(ReadParams(item));
    return formula;
}

// Serves two lists of the same shape: formula groups, numbered in decimal, and drawing methods,
// whose codes are hexadecimal.
std::vector<CFormulaTypeData> ReadGroups(TiXmlElement* parent, const char* name, bool hex) {
    std::vector<CFormulaTypeData> groups;
    for (const TiXmlElement* element : ChildrenOf(parent, name))
        groups.push_back({hex ? HexOf(element, "type") : IntOf(element, "type"), ShownText(TextOf(element, "name"))});
    return groups;
}

}  // namespace

std::vector<CIndexTypeData> CFormulaDocument::ReadTypes(CConfigBase& document, int layer) {
    std::vector<CIndexTypeData> types;
    for (TiXmlElement* element : ChildrenOf(document.GetRootNode(layer), "IndexType")) {
        types.push_back({IntOf(element, "type"), ShownText(TextOf(element, "name")),
                         ReadGroups(element, "FormulaType", false),
                         ReadGroups(element->FirstChildElement("DrawMethod"), "Item", true)});
    }
    return types;
}

std::vector<std::shared_ptr<CIndexFormula>> CFormulaDocument::ReadFormulas(CConfigBase& document, int layer) {
    std::vector<std::shared_ptr<CIndexFormula>> formulas;
    for (TiXmlElement* indexType : ChildrenOf(document.GetRootNode(layer), "IndexType")) {
        for (TiXmlElement* holder : HoldersOf(indexType)) {
            // -1 means that the formula stands directly under its type. When it is written again,
            // GroupOf finds no such group number and takes the last one, if the type has groups.
            const int group = holder == indexType ? -1 : IntOf(holder, "type");
            for (TiXmlElement* item : ChildrenOf(holder, "IndexItem")) {
                // An item without a name could not be looked up or removed later, so it is passed
                // over.
                if (!TextOf(item, "name").IsEmpty())
                    formulas.push_back(ReadFormula(item, indexType, group));
            }
        }
    }
    return formulas;
}

// The element that holds the formulas of its group, made when it is missing. One without a group goes to the last.
TiXmlElement* CFormulaDocument::GroupOf(const CIndexFormula& formula) {
    const auto type = std::find_if(m_types.begin(), m_types.end(), [&formula](const CIndexTypeData& type) {
        return type.type == formula.GetIndexType();
    });
    TiXmlElement* root = m_document.GetRootNode(userLayer);
    if (type == m_types.end() || !root)
        return nullptr;
    // Compares the number as text, so an element is reused only if its type is written exactly as
    // "%d" gives it. A new element gets its title and number at once, which lets the next call
    // find it.
    const auto findOrAdd = [this](TiXmlElement* parent, const char* name, int number, const CString& title) {
        CString text;
        text.Format("%d", number);
        for (TiXmlElement* element : ChildrenOf(parent, name)) {
            if (TextOf(element, "type") == text)
                return element;
        }
        TiXmlElement* element = m_document.AddChild(parent, name);
        m_document.SetNodeString(element, "name", StoredText(title));
        m_document.SetNodeString(element, "type", text);
        return element;
    };
    TiXmlElement* holder = findOrAdd(root, "IndexType", type->type, type->name);
    if (type->formulaTypes.empty())
        return holder;
    // The last group is the preset that a match replaces: with groups 0, 1 and 2, a formula of
    // group 1 goes to 1 and one of group -1 goes to 2.
    const CFormulaTypeData* group = &type->formulaTypes.back();
    for (const CFormulaTypeData& candidate : type->formulaTypes) {
        if (candidate.type == formula.GetFormulaType())
            group = &candidate;
    }
    return findOrAdd(holder, "FormulaType", group->type, group->name);
}

bool CFormulaDocument::Write(const CIndexFormula& formula, bool full) {
    // Has to come before the new item is added, or that item would be found under the same name
    // and removed as well.
    Remove(formula.GetName(), formula.GetIndexType());
    TiXmlElement* group = GroupOf(formula);
    if (!group)
        return false;
    TiXmlElement* item = m_document.AddChild(group, "IndexItem");
    const bool isUsers = !formula.IsSystem();
    const auto write = [&](const char* attribute, const CString& text) {
        WriteText(m_document, item, attribute, text, isUsers);
    };
    const auto writeInfo = [&](const char* child, const CString& info) {
        m_document.SetNodeString(m_document.AddChild(item, child), "info", isUsers ? info : StoredText(info));
    };
    write("name", formula.GetName());
    // Without these fields a built-in formula leaves an item that has no Content. NameOf and the
    // library take this as the sign that it holds parameters only.
    if (full || isUsers) {
        CString style;
        // The system flag is left out, so a built-in formula written in full does not carry it
        // into the file.
        style.Format("0x%x", formula.GetStyle() & ~STYLE_SYSTEM);
        write("description", formula.GetDescription());
        m_document.SetNodeString(item, "password", formula.GetPassword());
        m_document.SetNodeString(item, "style", style);
        write("display_coordinate", formula.GetDisplayCoordinate());
        m_document.SetNodeString(item, "special_y", formula.GetSpecialY());
        writeInfo("ParamTip", formula.GetParamTip());
        writeInfo("Usage", formula.GetUsage());
        writeInfo("Content", formula.GetContent());
    }
    TiXmlElement* params = m_document.AddChild(item, "Param");
    for (int i = 0; i < formula.GetParams().GetCount(); ++i) {
        const CIndexParam& param = *formula.GetParams().GetAt(i);
        TiXmlElement* element = m_document.AddChild(params, "Item");
        m_document.SetNodeString(element, "name", param.name);
        m_document.SetNodeString(element, "min", RealText(param.min));
        m_document.SetNodeString(element, "max", RealText(param.max));
        m_document.SetNodeString(element, "default", RealText(param.defaultValue));
        m_document.SetNodeString(element, "value", RealText(param.value));
        m_document.SetNodeString(element, "step", RealText(param.step));
    }
    return true;
}

bool CFormulaDocument::Remove(const CString& name, int indexType) {
    std::vector<TiXmlElement*> found;  // all before the first goes: the names depend on each other
    for (TiXmlElement* type : ChildrenOf(m_document.GetRootNode(userLayer), "IndexType")) {
        if (IntOf(type, "type") != indexType)
            continue;
        for (TiXmlElement* holder : HoldersOf(type)) {
            for (TiXmlElement* item : ChildrenOf(holder, "IndexItem")) {
                // Compares the name as it was given out by NameOf, not as stored. For a converted
                // name the stored text can differ from the one passed in.
                if (NameOf(item, type) == name)
                    found.push_back(item);
            }
        }
    }
    bool removed = false;
    for (TiXmlElement* item : found)
        removed = m_document.RemoveNode(item) || removed;
    return removed;
}
