/*
 * Reads and writes the formula editor's switches and colours in a layered settings document. Read
 * takes the list of colours from the default layer and, unless only defaults are wanted, lays the
 * user's values over it by id. Set compares against a fresh Read and stores the differences in the
 * user layer.
 */
#include "formula/library/FormulaCfg.h"

#include <cstdio>

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"
#include "platform/gdi/Gdi.h"

namespace {

constexpr int c_resource = 142;
constexpr char c_userFile[] = "system\\lmrsetting\\FormulaCfgUser.xml";

CString FormatColorText(COLORREF color) {
    CString text;
    text.Format("RGB(%d,%d,%d)", GetRValue(color), GetGValue(color), GetBValue(color));
    return text;
}

COLORREF ParseColorText(const CString& text, COLORREF unreadable) {
    int red = 0, green = 0, blue = 0;
    // Skips everything up to the bracket, at least one character, and needs all three numbers.
    // "RGB(255,128,0)" is read; "(255,128,0)" is not and gives the fallback.
    if (std::sscanf(text.GetString(), "%*[^(](%d ,%d ,%d", &red, &green, &blue) != 3)
        return unreadable;
    // Only the low byte counts, so 256 becomes 0.
    return RGB(red & 0xFF, green & 0xFF, blue & 0xFF);
}

// Called for the default element and then for the user's, so a colour that is missing or
// unreadable in the second keeps the value from the first.
void ReadColor(const TiXmlElement* element, CFormulaColorItem& item) {
    if (!element)
        return;
    item.name = ShownText(TextOf(element, "name"));
    item.fore = ParseColorText(TextOf(element, "fore_color"), item.fore);
    item.back = ParseColorText(TextOf(element, "back_color"), item.back);
}

}  // namespace

CFormulaCfg::CFormulaCfg() {
    m_document.Load(c_resource, "", c_userFile, 1);
}

TiXmlElement* CFormulaCfg::FindUserColor(int id) {
    return m_document.FindNodeByInt("//ColorGroup/Item", "id", id, userLayer);
}

EditorSettings CFormulaCfg::Read(int layer) {
    EditorSettings settings;
    settings.displayLineNum = m_document.GetInt("DisplayLineNum", "value", 1, "", "", layer) != 0;
    settings.displayFunTip = m_document.GetInt("DisplayFunTip", "value", 1, "", "", layer) != 0;
    for (const TiXmlElement* element : ChildrenOf(m_document.FindNode("ColorGroup", defaultLayer), "Item")) {
        CFormulaColorItem& item = settings.colors.emplace_back();
        item.id = IntOf(element, "id");
        ReadColor(element, item);
        if (layer != defaultLayer)
            ReadColor(FindUserColor(item.id), item);
    }
    return settings;
}

void CFormulaCfg::Set(const EditorSettings& settings) {
    const EditorSettings old = Get();
    if (settings.displayLineNum != old.displayLineNum)
        m_document.SetInt("DisplayLineNum", "value", settings.displayLineNum);
    if (settings.displayFunTip != old.displayFunTip)
        m_document.SetInt("DisplayFunTip", "value", settings.displayFunTip);
    // Colours are paired by position, so the caller has to keep the order that Get returned.
    // Entries beyond the shorter list are ignored.
    for (size_t i = 0; i < settings.colors.size() && i < old.colors.size(); ++i) {
        const CFormulaColorItem& item = settings.colors[i];
        if (item.fore == old.colors[i].fore && item.back == old.colors[i].back)
            continue;
        TiXmlElement* element = FindUserColor(item.id);
        // The first change of a colour creates its user element. The id written below is what lets
        // FindUserColor find it again.
        if (!element)
            element = m_document.AddChild(m_document.AddUserNode("//ColorGroup"), "Item");
        m_document.SetNodeInt(element, "id", item.id);
        m_document.SetNodeString(element, "name", StoredText(item.name));
        m_document.SetNodeString(element, "fore_color", FormatColorText(item.fore));
        m_document.SetNodeString(element, "back_color", FormatColorText(item.back));
    }
    m_document.Save();
}
