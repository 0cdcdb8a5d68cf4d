#include "config/core/MyXmlDocument.h"

#include <cstdlib>
#include <memory>

#include "config/core/Services.h"
#include "config/xpath/Processor.h"
#include "outside/sharedon/PackedText.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"

namespace {

// The names of the first two levels: enough to find the place of the fault.
CString NamesRead(TiXmlDocument& document) {
    CString names;
    const TiXmlElement* root = document.RootElement();
    for (auto* child = root ? root->FirstChildElement() : nullptr; child; child = child->NextSiblingElement()) {
        names.AppendFormat("\r\n %s", child->Value());
        for (auto* inner = child->FirstChildElement(); inner; inner = inner->NextSiblingElement())
            names.AppendFormat("\r\n %s", inner->Value());
    }
    return names;
}

bool HasAttribute(const TiXmlNode* node, const char* name, const char* value) {
    const TiXmlElement* element = node ? node->ToElement() : nullptr;
    const char* found = element ? element->Attribute(name) : nullptr;
    return found && strcmp(found, value) == 0;
}

}  // namespace

int CMyXmlDocument::LoadFromText(const std::string& xml) {
    const std::lock_guard lock(m_lock);
    ForgetFound();
    m_context = nullptr;
    Clear();
    m_loaded = XmlHelper::Parse(xml, *this);
    return m_loaded;
}

int CMyXmlDocument::LoadFromResource(int id) {
    if (id == 0)
        return 0;
    bool present = false;
    const std::string text = ResourceText(id, present);
    if (!present) {
        g_logger.Error("资源配置读取失败 资源ID = %d 找不到资源 ", id);
        return 0;
    }
    if (LoadFromText(text))
        return 1;
    g_logger.Error("资源配置加载失败 资源ID = %d 错误号 = %d 已经加载的内容 = %s", id, ErrorId(), NamesRead(*this));
    return 0;
}

int CMyXmlDocument::LoadFromResource(int id, int compressed) {
    bool present = false;
    std::string text = ResourceText(id, present);
    return present && (!compressed || packed::Unpack(text, text)) && LoadFromText(text);
}

int CMyXmlDocument::ReadFile(const CString& path) {
    std::string content;
    if (!files::Read(path.Str(), content))
        return 0;
    packed::Unpack(content, content);
    const int loaded = LoadFromText(content);
    SetValue(path.Str());  // where it is saved again
    return loaded;
}

int CMyXmlDocument::LoadFromFile(const CString& path, int compressed, bool secret) {
    std::string content;
    if (!ReadFile(path))
        return 0;
    if (compressed && files::Read(path.Str(), content) && !packed::Unpack(content, content)) {
        m_modified = 1;
        SaveToFile(path, compressed, secret);
    }
    return 1;
}

std::string CMyXmlDocument::Print(bool compact) {
    const std::lock_guard lock(m_lock);
    // What was read in another encoding is GBK here and must say so.
    if (FirstChild() && FirstChild()->ToDeclaration())
        ReplaceChild(FirstChild(), TiXmlDeclaration("1.0", "GB2312", ""));
    TiXmlPrinter printer;
    if (compact)
        printer.SetStreamPrinting();
    Accept(&printer);
    return printer.Str();
}

std::string CMyXmlDocument::FileContent(int compressed) {
    const std::string text = Print(compressed);
    return compressed ? packed::Pack(text) : text;
}

int CMyXmlDocument::SaveToFile(const CString& path, int compressed, bool secret) {
    if (!m_modified)
        return 0;
    if (!files::Save(path.Str(), FileContent(compressed), secret)) {
        g_logger.Error("配置文件保存失败 %s", path);
        return 0;
    }
    m_modified = 0;
    return 1;
}

void CMyXmlDocument::ForgetFound() {
    const std::lock_guard lock(m_lock);
    m_found.clear();
}

void CMyXmlDocument::SetModified(int modified) {
    m_modified = modified;
    ForgetFound();
}

TiXmlNode* CMyXmlDocument::GetRootNode() {
    if (!m_loaded)
        return nullptr;
    return m_context ? m_context : RootElement();
}

int CMyXmlDocument::CountChildren(TiXmlNode* node, const char* name) {
    if (!m_loaded || !node || !node->FirstChild())
        return -1;
    int count = 0;
    for (TiXmlNode* child = node->FirstChild(); child; child = child->NextSibling())
        count += !*name || child->ValueStr() == name;
    return count;
}

int CMyXmlDocument::CountChildrenAt(const CString& path, const char* name, const char* value, const char* childName) {
    if (!m_loaded || path.IsEmpty())
        return -1;
    return max(CountChildren(FindNodeByAttr(path, name, value), childName), 0);
}

TiXmlNode* CMyXmlDocument::FindNode(const CString& path) {
    return FindNodeByAttr(path, "", "");
}

// The value is compared with the attributes and never becomes part of the path, so it may hold quotes.
TiXmlNode* CMyXmlDocument::FindNodeByAttr(const CString& path, const char* name, const char* value) {
    if (!m_loaded || path.IsEmpty())
        return nullptr;
    std::string key = path.Str();
    if (*name)
        key.append(1, '\0').append(name).append(1, '\0').append(value);
    const std::lock_guard lock(m_lock);
    const auto known = m_found.find(key);
    if (known != m_found.end())
        return known->second;

    TiXmlNode* found = nullptr;
    for (const TiXmlNode* base : {GetRootNode(), static_cast<TiXmlNode*>(RootElement())}) {
        for (const auto& entry : TinyXPath::xpath_nodes(base, path)) {
            if (!found && entry.node && (!*name || HasAttribute(entry.node, name, value)))
                found = const_cast<TiXmlNode*>(entry.node);
        }
        if (found || !m_context)
            break;
    }
    m_found.emplace(std::move(key), found);
    return found;
}

TiXmlNode* CMyXmlDocument::FindNodeByInt(const CString& path, const char* name, int value) {
    return FindNodeByAttr(path, name, std::to_string(value).c_str());
}

TiXmlNode* CMyXmlDocument::FindNodeByDouble(const CString& path, const char* name, double value) {
    return FindNodeByAttr(path, name, text::FormatText("%f", {value}).c_str());
}

int CMyXmlDocument::SetContextNode(TiXmlNode* node) {
    const TiXmlNode* top = node;
    while (top && top->Parent())
        top = top->Parent();
    if (!m_loaded || top != this)
        return 0;
    m_context = node;
    ForgetFound();
    return 1;
}

int CMyXmlDocument::SetContextByPath(const CString& path, const char* name, const char* value) {
    return SetContextNode(FindNodeByAttr(path, name, value));
}

CString CMyXmlDocument::GetText(const CString& path, const char* name, const char* value) {
    const std::lock_guard lock(m_lock);
    return GetNodeText(FindNodeByAttr(path, name, value));
}

CString CMyXmlDocument::GetNodeText(TiXmlNode* node) {
    return node && node->ToText() ? node->Value() : "";
}

int CMyXmlDocument::SetText(const CString& path, const char* text, const char* name, const char* value) {
    return SetNodeText(FindNodeByAttr(path, name, value), text);
}

int CMyXmlDocument::SetNodeText(TiXmlNode* node, const char* text) {
    const std::lock_guard lock(m_lock);
    if (!node || !node->ToText())
        return 0;
    node->SetValue(text);
    SetModified();
    return 1;
}

int CMyXmlDocument::GetInt(int* out, const CString& path, const char* attribute, int absent, const char* name,
                           const char* value) {
    const std::lock_guard lock(m_lock);
    *out = absent;
    TiXmlNode* node = FindNodeByAttr(path, name, value);
    return node ? GetNodeInt(out, node, attribute) : 0;
}

int CMyXmlDocument::GetDouble(double* out, const CString& path, const char* attribute, double absent, const char* name,
                              const char* value) {
    const std::lock_guard lock(m_lock);
    *out = absent;
    TiXmlNode* node = FindNodeByAttr(path, name, value);
    return node ? GetNodeDouble(out, node, attribute) : 0;
}

int CMyXmlDocument::GetString(CString* out, const CString& path, const char* attribute, const char* absent,
                              const char* name, const char* value) {
    const std::lock_guard lock(m_lock);
    *out = absent;
    TiXmlNode* node = FindNodeByAttr(path, name, value);
    return node ? GetNodeString(out, node, attribute, "") : 0;
}

int CMyXmlDocument::GetNodeInt(int* out, TiXmlNode* node, const char* attribute) {
    const char* text = node && node->ToElement() ? node->ToElement()->Attribute(attribute) : nullptr;
    *out = text ? std::atoi(text) : 0;
    return text != nullptr;
}

int CMyXmlDocument::GetNodeDouble(double* out, TiXmlNode* node, const char* attribute) {
    const char* text = node && node->ToElement() ? node->ToElement()->Attribute(attribute) : nullptr;
    *out = text ? std::atof(text) : 0;
    return text != nullptr;
}

int CMyXmlDocument::GetNodeString(CString* out, TiXmlNode* node, const char* attribute, const char* absent) {
    const char* text = node && node->ToElement() ? node->ToElement()->Attribute(attribute) : nullptr;
    const bool present = text && *text;
    *out = present ? text : absent;
    return present;
}

int CMyXmlDocument::SetInt(const CString& path, const char* attribute, int number, const char* name,
                           const char* value) {
    return SetNodeInt(FindNodeByAttr(path, name, value), attribute, number);
}

int CMyXmlDocument::SetDouble(const CString& path, const char* attribute, double number, const char* name,
                              const char* value) {
    return SetNodeDouble(FindNodeByAttr(path, name, value), attribute, number);
}

int CMyXmlDocument::SetString(const CString& path, const char* attribute, const char* text, const char* name,
                              const char* value) {
    return SetNodeString(FindNodeByAttr(path, name, value), attribute, text);
}

int CMyXmlDocument::SetNodeInt(TiXmlNode* node, const char* attribute, int number) {
    return SetNodeString(node, attribute, std::to_string(number).c_str());
}

int CMyXmlDocument::SetNodeDouble(TiXmlNode* node, const char* attribute, double number) {
    return SetNodeString(node, attribute, text::FormatText("%f", {number}).c_str());
}

int CMyXmlDocument::SetNodeString(TiXmlNode* node, const char* attribute, const char* text) {
    const std::lock_guard lock(m_lock);
    if (!node || !node->ToElement() || !attribute || !*attribute)
        return 0;
    node->ToElement()->SetAttribute(attribute, text);
    SetModified();
    return 1;
}
