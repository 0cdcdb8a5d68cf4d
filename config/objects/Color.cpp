/*
 * Serves the colours and pens of named schemes out of three layers of a settings file: the user's,
 * the installed and the default one. Loading collects just the scheme names; an item is read at
 * its first request and then kept in its scheme, because callers hold pointers to it. A change
 * goes into the kept item and from there into the user's layer, so the shipped layers stay as they
 * are. Methods that take the lock call one another, which is why it is recursive.
 */
#include "config/objects/Color.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_scheme[] = "//ColorScheme";
constexpr int c_firstLine = 1202;  // indicator line 1 has the next id
constexpr COLORREF c_white = 0xFFFFFF;

CString ItemName(int id) {
    return "ID" + std::to_string(id);
}

int PenStyle(const CString& text) {
    // Text without "PS" is read as a number. Of the names, PS_DASH gives 1 and PS_DOT 2; others,
    // such as PS_SOLID, give 0.
    if (text.Find("PS") < 0)
        return std::atoi(text);
    return text.CompareNoCase("PS_DASH") == 0 ? 1 : text.CompareNoCase("PS_DOT") == 0 ? 2 : 0;
}

// "RGB(215, 10, 30)"
std::optional<COLORREF> ParseColor(const char* text) {
    unsigned red, green, blue;
    const char* parts = std::strchr(text, '(');
    // Blanks in the pattern match any amount of space, even none, so "RGB(215,10,30)" as WriteItem
    // puts it is read as well.
    if (!parts || std::sscanf(parts, "( %u , %u , %u", &red, &green, &blue) != 3)
        return {};
    // Red takes the lowest byte: RGB(215, 10, 30) becomes 0x1E0AD7.
    return (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
}

int Red(COLORREF color) {
    return color & 0xFF;
}
int Green(COLORREF color) {
    return color >> 8 & 0xFF;
}
int Blue(COLORREF color) {
    return color >> 16 & 0xFF;
}

}  // namespace

CQxColor::CQxColor(CConfigBase* file) : CConfigObject(file) {
    Load();
}

void CQxColor::Load() {
    m_currentName = ShownText(m_file->FindNode("//ColorTemplet"), "name");
    // The built-in schemes go first, so they stand at the front of the list and a user's copy of
    // one of them adds no second entry.
    m_builtInCount = AddSchemes(m_file->FindBuiltInNode(c_scheme));
    AddSchemes(m_file->FindNode(c_scheme, userLayer));
    // Null when no scheme has the saved name; m_currentName then still tells what was saved.
    m_current = FindScheme(m_currentName);
}

int CQxColor::AddSchemes(TiXmlElement* first) {
    int added = 0;
    for (; first; first = first->NextSiblingElement("ColorScheme")) {
        const CString name = ShownText(first, "name");
        if (FindScheme(name))
            continue;
        m_schemes.push_back(std::make_unique<QxColorScheme>(QxColorScheme{name, {}}));
        ++added;
    }
    return added;
}

// Ignores the case of letters, so two schemes cannot differ in case alone.
CQxColor::QxColorScheme* CQxColor::FindScheme(const CString& name) {
    for (const auto& scheme : m_schemes) {
        if (scheme->name.CompareNoCase(name) == 0)
            return scheme.get();
    }
    return nullptr;
}

TiXmlElement* CQxColor::SchemeElement(const CString& name, int layer) {
    TiXmlElement* scheme = m_file->FindNode(c_scheme, layer);
    // Here the name must match exactly, in the form that is shown and not in the stored one.
    while (scheme && ShownText(scheme, "name") != name)
        scheme = scheme->NextSiblingElement("ColorScheme");
    return scheme;
}

TiXmlElement* CQxColor::OwnElement(const CString& name) {
    if (TiXmlElement* own = SchemeElement(name, userLayer))
        return own;
    const TiXmlElement* first = m_file->FindNode(c_scheme, userLayer);
    // A new scheme goes beside the user's other ones, or under the root of his layer when it is
    // his first.
    TiXmlNode* parent = first ? const_cast<TiXmlNode*>(first->Parent()) : m_file->GetRootNode(userLayer);
    if (!parent)
        return nullptr;
    TiXmlElement* own = m_file->AddChild(parent, "ColorScheme");
    // A copy of a shipped scheme keeps the client's name, stored in simplified characters; a name
    // found in neither shipped layer is the user's own and is marked so.
    const bool isShipped = SchemeElement(name, installedLayer) || SchemeElement(name, defaultLayer);
    WriteText(*m_file, own, "name", name, !isShipped);
    return own;
}

// The user's copy of a scheme holds only the items that he changed.
TiXmlElement* CQxColor::ItemElement(const CString& scheme, int id) {
    // The order decides which value counts: the user's before the installed, the default last. An
    // element whose colour cannot be read is passed over in favour of the next layer.
    for (int layer : {userLayer, installedLayer, defaultLayer}) {
        TiXmlElement* parent = SchemeElement(scheme, layer);
        TiXmlElement* element = parent ? parent->FirstChildElement(ItemName(id).Str()) : nullptr;
        if (element && ParseColor(TextOf(element, "ColorValue")))
            return element;
    }
    return nullptr;
}

std::optional<ColorProperty> CQxColor::ReadItem(const CString& scheme, int id) {
    const TiXmlElement* element = ItemElement(scheme, id);
    if (!element)
        return {};
    ColorProperty item{};
    item.id = static_cast<int16_t>(id);
    const CString name = TextOf(element, "name");
    // The record's name field has a fixed size, so a long name is shortened before the bytes are
    // copied.
    const std::string_view shortName = text::Cut(name.Str(), sizeof item.name);
    std::memcpy(item.name, shortName.data(), shortName.size());
    // Needs no test: ItemElement returns only elements whose colour can be read.
    item.color = *ParseColor(TextOf(element, "ColorValue"));
    item.penStyle = PenStyle(TextOf(element, "PenStyle"));
    item.penWidth = IntOf(element, "PenWidth");
    return item;
}

ColorProperty* CQxColor::Item(QxColorScheme* scheme, int id) {
    if (!scheme)
        return nullptr;
    const auto known = scheme->items.find(id);
    if (known != scheme->items.end())
        return known->second.get();
    const std::optional<ColorProperty> item = ReadItem(scheme->name, id);
    // A missing item is not remembered, so the next request searches the layers again.
    if (!item)
        return nullptr;
    return (scheme->items[id] = std::make_unique<ColorProperty>(*item)).get();
}

ColorProperty* CQxColor::GetColorItem(int id, const CString& scheme) {
    const std::lock_guard lock(m_lock);
    // An empty or unknown scheme name falls back to the current scheme.
    QxColorScheme* named = scheme.IsEmpty() ? nullptr : FindScheme(scheme);
    return Item(named ? named : m_current, id);
}

COLORREF CQxColor::GetColor(int line) {
    const std::lock_guard lock(m_lock);
    const ColorProperty* item = Item(m_current, c_firstLine + line);
    return item ? item->color : c_white;
}

int CQxColor::SetColor(int id, const COLORREF* color) {
    return color ? ChangeColor(m_current, id, *color) : 0;
}

void CQxColor::SetSchemeColor(const CString& scheme, int id, COLORREF color) {
    ChangeColor(FindScheme(scheme), id, color);
}

int CQxColor::ChangeColor(QxColorScheme* scheme, int id, COLORREF color) {
    const std::lock_guard lock(m_lock);
    ColorProperty* item = Item(scheme, id);
    if (!item)
        return 0;
    item->color = color;
    return WriteItem(*scheme, *item);
}

int CQxColor::WriteItem(const QxColorScheme& scheme, const ColorProperty& item) {
    // Taken from the element that holds the item now, since the name in the record may have been
    // shortened.
    const CString name = TextOf(ItemElement(scheme.name, item.id), "name");
    TiXmlElement* parent = OwnElement(scheme.name);
    if (!parent)
        return 0;
    TiXmlElement* element = m_file->FirstOrNewChild(parent, ItemName(item.id));
    CString color;
    color.Format("RGB(%d,%d,%d)", Red(item.color), Green(item.color), Blue(item.color));
    m_file->SetNodeString(element, "name", name);
    m_file->SetNodeInt(element, "PenStyle", item.penStyle);
    m_file->SetNodeInt(element, "PenWidth", item.penWidth);
    return m_file->SetNodeString(element, "ColorValue", color);
}

// All items of the source as they stand in any layer.
void CQxColor::CopyScheme(const CString& name, const CString& source) {
    const std::lock_guard lock(m_lock);
    // An existing scheme is not overwritten, and a copy needs a known source.
    if (name.IsEmpty() || FindScheme(name) || !FindScheme(source))
        return;
    TiXmlElement* copy = OwnElement(name);
    if (!copy)
        return;
    for (int layer : {userLayer, installedLayer, defaultLayer}) {
        for (const TiXmlElement* item : ChildrenOf(SchemeElement(source, layer))) {
            // The first layer to supply an item wins, so the user's changed colours go before the
            // shipped ones. The copy ends up with the full set, as no other layer has a scheme of
            // its name to fill gaps from.
            if (!copy->FirstChildElement(item->ValueStr()))
                m_file->AddCopy(copy, *item);
        }
    }
    m_schemes.push_back(std::make_unique<QxColorScheme>(QxColorScheme{name, {}}));
}

void CQxColor::SetCurrentScheme(const CString& name) {
    const std::lock_guard lock(m_lock);
    QxColorScheme* scheme = FindScheme(name);
    if (!scheme)
        return;
    m_current = scheme;
    m_currentName = scheme->name;
    // The name is stored with the same mark as the scheme itself. Load converts it by that mark
    // and would otherwise look for different characters than the list shows.
    WriteText(*m_file, m_file->AddUserNode("//ColorTemplet"), "name", scheme->name,
              IsAsWritten(SchemeElement(scheme->name, userLayer)));
}

int CQxColor::GetSchemeNames(CStringArray* out) {
    for (const auto& scheme : m_schemes)
        out->Add(scheme->name);
    return static_cast<int>(out->GetSize());
}

void CQxColor::DeleteScheme(const CString& name) {
    const std::lock_guard lock(m_lock);
    QxColorScheme* scheme = FindScheme(name);
    if (!scheme)
        return;
    m_file->RemoveNode(SchemeElement(name, userLayer));
    // Found out before the erase, which frees the scheme.
    const bool current = scheme == m_current;
    std::erase_if(m_schemes, [&](const auto& known) { return known.get() == scheme; });
    if (!current)
        return;
    // Must not point to the freed scheme, and stays null when none is left.
    m_current = nullptr;
    if (!m_schemes.empty())
        SetCurrentScheme(m_schemes.front()->name);
}

bool CQxColor::ResetScheme(const CString& name, const CUIntArray& ids) {
    const std::lock_guard lock(m_lock);
    QxColorScheme* scheme = name.IsEmpty() || ids.IsEmpty() ? nullptr : FindScheme(name);
    if (!scheme || !m_file->RemoveNode(SchemeElement(name, userLayer)))
        return false;
    for (UINT id : ids) {
        const auto known = scheme->items.find(static_cast<int>(id));
        if (known == scheme->items.end())
            continue;
        // Overwritten in place, because callers hold the pointer. With the user's copy gone, the
        // value comes from a shipped layer; an item that neither has keeps its present values.
        if (const std::optional<ColorProperty> item = ReadItem(scheme->name, known->first))
            *known->second = *item;
    }
    return true;
}

void CQxColor::Reload() {
    const std::lock_guard lock(m_lock);
    // Clearing the list frees the schemes with their items, so pointers from GetColorItem must be
    // asked for again.
    m_current = nullptr;
    m_schemes.clear();
    m_file->Reload();
    Load();
    m_file->SetModified();  // tells the windows to draw with the colours anew
}

CString CQxColor::ToHtmlColor(COLORREF color) {
    CString text;
    // The web order has red first: 0x1E0AD7 becomes "#d70a1e".
    text.Format("#%02x%02x%02x", Red(color), Green(color), Blue(color));
    return text;
}
