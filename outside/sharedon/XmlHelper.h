#pragma once

#include <tinyxml.h>

#include <memory>
#include <string>
#include <vector>

#include "platform/text/CString.h"

// Reads an XML file. Names and texts come out in GBK, whatever the file declares. Elements live as long as the helper.
class XmlHelper {
public:
    XmlHelper();

    bool LoadFromFile(const CString& path, bool compressed);
    TiXmlElement* GetNode(const char* name);                    // the first of that name, at any depth
    std::vector<TiXmlElement*> GetChildNode(const char* path);  // children of "/Url/API"
    std::vector<TiXmlElement*> GetChildNode(TiXmlElement* parent);
    int GetNodeAttrInt(TiXmlElement* node, const char* name, int absent = 0);
    std::string GetNodeAttrString(TiXmlElement* node, const char* name, const char* absent = "");

    // The same for a text at hand. False when it is no XML.
    static bool Parse(const std::string& xml, TiXmlDocument& document);

private:
    std::shared_ptr<TiXmlDocument> m_document;
};
