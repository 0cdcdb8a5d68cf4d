/*
 * Loads an XML file, packed or plain, into a TinyXML document and finds elements and attributes in
 * it. LoadFromFile gets the bytes and leaves the rest to Parse, which checks the nesting, brings
 * the text to UTF-8 for the parser and then turns the finished tree into GBK. Names to be looked
 * up must therefore be in GBK as well. The pointers handed out belong to the current document,
 * which the next successful load replaces.
 */
#include "outside/sharedon/XmlHelper.h"

#include <algorithm>

#include "outside/sharedon/PackedText.h"
#include "platform/system/Files.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

// The encoding named in <?xml ... encoding="..."?>; empty without one.
std::string DeclaredEncoding(std::string_view xml) {
    const std::string_view head = xml.substr(0, xml.find("?>"));
    size_t place = head.starts_with("<?xml") ? head.find("encoding") : std::string_view::npos;
    if (place == std::string_view::npos)
        return {};
    place = head.find_first_of("\"'", place);
    if (place == std::string_view::npos)
        return {};
    // Looks for the same kind of quote that opened the value. Without one, end is npos and substr
    // takes the rest of the head.
    const size_t end = head.find(head[place], place + 1);
    return text::Lower(head.substr(place + 1, end - place - 1));
}

// The place of the ">" that ends a tag; one inside quotes does not.
size_t EndOfTag(std::string_view xml, size_t at) {
    // Jumps from an opening quote to its partner, so in <a b="x>y"> the second ">" is found. The
    // result is npos when a quote or the tag stays open.
    while ((at = xml.find_first_of("\"'>", at)) != xml.npos && xml[at] != '>') {
        at = xml.find(xml[at], at + 1);
        if (at == xml.npos)
            break;
        ++at;
    }
    return at;
}

// The parser, and whoever walks its document, takes a piece of the stack for each level.
bool IsNestedTooDeeply(std::string_view xml) {
    // Counts levels in a plain loop before the parser sees the text, and stops at level 257.
    // <a><b/></a> goes 1, 1, 0. A place of npos in any branch ends the loop.
    constexpr int c_mostLevels = 256;
    int level = 0;
    for (size_t at = xml.find('<'); at != xml.npos && level <= c_mostLevels; at = xml.find('<', at)) {
        const std::string_view rest = xml.substr(at);
        if (rest.starts_with("<!--")) {
            // Searching behind the opening four characters keeps "<!-->" from closing itself.
            at = xml.find("-->", at + 4);
        } else if (rest.starts_with("<![CDATA[")) {
            // A "<" inside such a section is text and must not count as a tag.
            at = xml.find("]]>", at);
        } else if (rest.starts_with("<!") || rest.starts_with("<?")) {
            at = xml.find('>', at);
        } else if (rest.starts_with("</")) {
            // Stray closing tags cannot push the level below zero and so make room for deeper
            // nesting later.
            level = std::max(level - 1, 0);
            ++at;
        } else {
            at = EndOfTag(xml, at);
            level += at != xml.npos && xml[at - 1] != '/';
        }
    }
    return level > c_mostLevels;
}

// Most texts are the same in both.
bool IsAscii(const std::string& text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

// Recursive, which is bounded by the level check that Parse makes first. Attributes are not among
// a node's children, so they are converted separately.
void TurnIntoGbk(TiXmlNode* node) {
    if (!IsAscii(node->ValueStr()))
        node->SetValue(text::Utf8ToGbk(node->ValueStr()));
    if (TiXmlElement* element = node->ToElement()) {
        for (TiXmlAttribute* attribute = element->FirstAttribute(); attribute; attribute = attribute->Next()) {
            if (!IsAscii(attribute->NameTStr()))
                attribute->SetName(text::Utf8ToGbk(attribute->NameTStr()));
            if (!IsAscii(attribute->ValueStr()))
                attribute->SetValue(text::Utf8ToGbk(attribute->ValueStr()));
        }
    }
    for (TiXmlNode* child = node->FirstChild(); child; child = child->NextSibling())
        TurnIntoGbk(child);
}

// Goes depth first: a child, then all below it, then its next sibling. The first match is thus the
// first in the order of the text; the parent itself is not compared.
TiXmlElement* Search(TiXmlNode* parent, const char* name) {
    for (TiXmlElement* child = parent->FirstChildElement(); child; child = child->NextSiblingElement()) {
        if (child->ValueStr() == name)
            return child;
        if (TiXmlElement* found = Search(child, name))
            return found;
    }
    return nullptr;
}

}  // namespace

XmlHelper::XmlHelper() : m_document(std::make_shared<TiXmlDocument>()) {}

// The parser knows UTF-8; in GBK it would meet half characters in names.
bool XmlHelper::Parse(const std::string& xml, TiXmlDocument& document) {
    if (IsNestedTooDeeply(xml))
        return false;
    // A text that is not valid UTF-8 is read as GBK whatever it declares, so a missing or wrong
    // declaration does no harm.
    const bool gbk = DeclaredEncoding(xml).starts_with("gb") || !text::IsUtf8(xml);
    // The encoding is given, so the parser does not go by a declaration that no longer fits the
    // converted text.
    document.Parse((gbk ? text::GbkToUtf8(xml) : xml).c_str(), nullptr, TIXML_ENCODING_UTF8);
    if (document.Error() || !document.RootElement())
        return false;
    TurnIntoGbk(&document);
    return true;
}

bool XmlHelper::LoadFromFile(const CString& path, bool compressed) {
    // Filled apart from the current document, so a failed load leaves the earlier one and its
    // elements in place.
    auto document = std::make_shared<TiXmlDocument>();
    std::string content;
    if (!files::Read(path.Str(), content) || (compressed && !packed::Unpack(content, content)))
        return false;
    if (!Parse(content, *document))
        return false;
    m_document = std::move(document);
    return true;
}

TiXmlElement* XmlHelper::GetNode(const char* name) {
    return name ? Search(m_document.get(), name) : nullptr;
}

std::vector<TiXmlElement*> XmlHelper::GetChildNode(const char* path) {
    TiXmlNode* node = m_document.get();
    for (const std::string& name : text::Split(path ? path : "", "/")) {
        // The empty piece before a leading slash is skipped. Each step takes the first element of
        // its name; once one is missing, node stays null to the end.
        if (node && !name.empty())
            node = node->FirstChildElement(name);
    }
    // A null or empty path leaves the document itself, which is no element, and so gives an empty
    // list.
    return node && node->ToElement() ? GetChildNode(node->ToElement()) : std::vector<TiXmlElement*>();
}

std::vector<TiXmlElement*> XmlHelper::GetChildNode(TiXmlElement* parent) {
    std::vector<TiXmlElement*> children;
    for (TiXmlElement* child = parent ? parent->FirstChildElement() : nullptr; child;
         child = child->NextSiblingElement())
        children.push_back(child);
    return children;
}

int XmlHelper::GetNodeAttrInt(TiXmlElement* node, const char* name, int absent) {
    int value = absent;
    // A number that cannot be read counts as absent, too.
    return node && node->QueryIntAttribute(name, &value) == TIXML_SUCCESS ? value : absent;
}

std::string XmlHelper::GetNodeAttrString(TiXmlElement* node, const char* name, const char* absent) {
    const char* value = node ? node->Attribute(name) : nullptr;
    // A std::string cannot be made from null, so a null default becomes an empty text.
    return value ? value : absent ? absent : "";
}
