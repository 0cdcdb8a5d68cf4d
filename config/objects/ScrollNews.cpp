#include "config/objects/ScrollNews.h"

#include "config/QuoteConfig.h"
#include "helpers/text/Elements.h"
#include "platform/system/Ini.h"

namespace {

constexpr char c_root[] = "//ScrollNews";

CString ListPath(const char* list) {
    return c_root + CString("/Status/stockUserInfo/") + list;
}

int IntOr(const TiXmlElement* element, const char* name, int absent) {
    return element->Attribute(name) ? IntOf(element, name) : absent;
}

}  // namespace

int CQxScrollNews::Value(const char* path, const char* attribute) {
    return m_file->GetInt(c_root + CString(path), attribute, c_settingAbsent);
}

int CQxScrollNews::SetValue(const char* path, int value) {
    return m_file->SetInt(c_root + CString(path), "value", value);
}

int CQxScrollNews::GetDateTimeMode() {
    return m_file->GetInt(c_root + CString("/Status/DateTime"), "mode", 0);
}

CString* CQxScrollNews::GetStatusName(CString* out) {
    *out = m_file->GetString(c_root + CString("/Status/StatusName"), "value");
    return out;
}

int CQxScrollNews::GetStockNames(CStringArray* out) {
    TiXmlElement* names = m_file->FindNode(c_root + CString("/Status/StockName"));
    if (!names)
        return -1;
    for (const TiXmlElement* stock : ChildrenOf(names)) {
        out->Add(TextOf(stock, "code"));
        out->Add(TextOf(stock, "newName"));
    }
    return static_cast<int>(out->GetSize());
}

bool CQxScrollNews::Number(const char* path, StatusNumber* out) {
    const TiXmlElement* element = m_file->FindNode(c_root + CString(path));
    if (element)
        *out = {IntOr(element, "decimal", -1), IntOr(element, "ltoa", -1), IntOf(element, "value")};
    return element != nullptr;
}

void CQxScrollNews::GetDynamicNews(CStringArray* out) {
    constexpr char file[] = "system/lmrsetting/dynnews.ini";
    for (const std::string& section : ini::Sections(file)) {
        for (const char* key : {"Title", "Content", "url"})
            out->Add(ini::GetString(file, section, key));
    }
}

int CQxScrollNews::Codes(const char* list, CStringArray* out) {
    TiXmlElement* codes = m_file->FindNode(ListPath(list));
    if (!codes)
        return -1;
    for (const TiXmlElement* stock : ChildrenOf(codes))
        out->Add(TextOf(stock, "code"));
    return static_cast<int>(out->GetSize());
}

int CQxScrollNews::SetCodes(const char* list, const CStringArray& pairs) {
    TiXmlElement* codes = pairs.GetSize() % 2 == 0 ? m_file->GetOrCreateUserNode(ListPath(list)) : nullptr;
    if (!codes)
        return 0;
    m_file->ClearChildren(codes);
    for (INT_PTR i = 0; i < pairs.GetSize(); i += 2) {
        TiXmlElement* stock = m_file->AddChild(codes, "stock");
        m_file->SetNodeString(stock, "code", pairs[i]);
        m_file->SetNodeString(stock, "codeType", pairs[i + 1]);
    }
    return 1;
}
