/*
 * Reads and writes XML documents in plain or packed form, with short helpers for attributes and
 * children. Loading tells the form from the bytes themselves; saving takes it from the caller.
 */
#include "update/files/EncryptXMLDoc.h"

#include "outside/sharedon/PackedText.h"
#include "platform/system/Files.h"

int CEncryptXMLDoc::LoadFromFile(const char* path, int compressed) {
    std::string bytes, unpacked;
    if (!path || !files::Read(path, bytes))
        return 0;
    const bool isPacked = packed::Unpack(bytes, unpacked);
    // A packed file is refused when the caller asked for a plain one. `unpacked` serves only this
    // test; LoadFromBytes() unpacks again.
    if ((isPacked && !compressed) || !LoadFromBytes(bytes))
        return 0;
    // The result of the rewrite is not looked at: the document is loaded either way.
    if (compressed && !isPacked)
        SaveFile(path, 1);
    return 1;
}

int CEncryptXMLDoc::SaveFile(const CString& path, int compressed) const {
    if (!compressed)
        return files::Write(path.Str(), Text());
    TiXmlPrinter printer;
    printer.SetStreamPrinting();
    Accept(&printer);
    return files::Write(path.Str(), packed::Pack(printer.CStr()));
}

bool CEncryptXMLDoc::LoadFromBytes(const std::string& bytes) {
    std::string unpacked;
    // Parse() appends, so nodes of an earlier load would otherwise remain.
    Clear();
    Parse((packed::Unpack(bytes, unpacked) ? unpacked : bytes).c_str(), nullptr, TIXML_ENCODING_LEGACY);
    return !Error();
}

std::string CEncryptXMLDoc::Text() const {
    TiXmlPrinter printer;
    Accept(&printer);
    return printer.CStr();
}

namespace update {

std::string TextOf(const TiXmlElement& element, const char* attribute) {
    const char* value = element.Attribute(attribute);
    return value ? value : "";
}

int NumberOf(const TiXmlElement& element, const char* attribute, int absent) {
    const char* value = element.Attribute(attribute);
    // `absent` stands only for a missing attribute; one that is present but not a number gives 0.
    return value ? atoi(value) : absent;
}

// A null element gives an empty list, so callers needn't test for a missing parent. The pointers
// belong to the document and end with it.
std::vector<const TiXmlElement*> ChildrenOf(const TiXmlElement* element, const char* name) {
    std::vector<const TiXmlElement*> children;
    for (auto* child = element ? element->FirstChildElement() : nullptr; child; child = child->NextSiblingElement()) {
        if (!name || std::string_view(child->Value()) == name)
            children.push_back(child);
    }
    return children;
}

TiXmlElement& AddChild(TiXmlNode& parent, const char* name) {
    return *parent.LinkEndChild(new TiXmlElement(name))->ToElement();
}

}  // namespace update
