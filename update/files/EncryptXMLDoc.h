#pragma once

#include <tinyxml.h>

#include <string>
#include <vector>

#include "update/UpdateObj.h"

// A document that is kept compressed on disk.
class RENEWKIT_API CEncryptXMLDoc : public TiXmlDocument {
public:
    // With `compressed` both forms are read, and a plain file is rewritten compressed.
    int LoadFromFile(const char* path, int compressed);
    int SaveFile(const CString& path, int compressed) const;

    bool LoadFromBytes(const std::string& bytes);  // of either form
    std::string Text() const;
};

namespace update {

std::string TextOf(const TiXmlElement& element, const char* attribute);  // empty when absent
int NumberOf(const TiXmlElement& element, const char* attribute, int absent = 0);
std::vector<const TiXmlElement*> ChildrenOf(const TiXmlElement* element, const char* name = nullptr);
TiXmlElement& AddChild(TiXmlNode& parent, const char* name);

}  // namespace update
