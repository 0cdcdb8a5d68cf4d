#include "outside/sharedon/XmlHelper.h"

#include "outside/sharedon/PackedText.h"
#include "platform/system/Files.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";

// The encoding named in <?xml ... encoding="..."?>; empty without one.
std::string DeclaredEncoding(std::string_view xml) {
    const std::string_view head = xml.substr(0, xml.find("?>"));
    size_t place = head.starts_with("<?xml") ? head.find("encoding") : std::string_view::npos;
    if (place == std::string_view::npos)
        return {};
    place = head.find_first_of("\"'", place);
    if (place == std::string_view::npos)
        return {};
    const size_t end = head.find(head[place], place + 1);
    return text::Lower(head.substr(place + 1, end - place - 1));
}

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

std::string XmlHelper::ToGbk(const std::string& xml) {
    if (std::string_view(xml).starts_with(BYTE_ORDER_MARK))
        return text::Utf8ToGbk(std::string_view(xml).substr(BYTE_ORDER_MARK.size()));
    const std::string encoding = DeclaredEncoding(xml);
    const bool gbk = encoding.starts_with("gb");
    return !gbk && text::IsUtf8(xml) ? text::Utf8ToGbk(xml) : xml;
}

bool XmlHelper::LoadFromFile(const CString& path, bool compressed) {
    auto document = std::make_shared<TiXmlDocument>();
    std::string content;
    if (!files::Read(path.Str(), content) || (compressed && !packed::Unpack(content, content)))
        return false;
    document->Parse(ToGbk(content).c_str(), nullptr, TIXML_ENCODING_LEGACY);
    if (document->Error() || !document->RootElement())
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
        if (node && !name.empty())
            node = node->FirstChildElement(name);
    }
    return node && node->ToElement() ? GetChildNode(node->ToElement()) : std::vector<TiXmlElement*>();
}

std::vector<TiXmlElement*> XmlHelper::GetChildNode(TiXmlElement* parent) {
    std::vector<TiXmlElement*> children;
    for (TiXmlElement* child = parent ? parent->FirstChildElement() : nullptr; child; child = child->NextSiblingElement())
        children.push_back(child);
    return children;
}

int XmlHelper::GetNodeAttrInt(TiXmlElement* node, const char* name, int absent) {
    int value = absent;
    return node && node->QueryIntAttribute(name, &value) == TIXML_SUCCESS ? value : absent;
}

std::string XmlHelper::GetNodeAttrString(TiXmlElement* node, const char* name, const char* absent) {
    const char* value = node ? node->Attribute(name) : nullptr;
    return value ? value : absent ? absent : "";
}
