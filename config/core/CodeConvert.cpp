/*
 * Translates between short security codes and long codes, and gives market texts for code types.
 * Init registers the files named in the configuration without reading them; LoadFile later fills
 * one of them, and LoadMarkets fills the separate market table. The lookups walk the registered
 * files by ascending server type, then in the order of the configuration, and take the first hit.
 * A file not yet loaded has no entries and so is passed over.
 */
#include "config/core/CodeConvert.h"

#include <cstring>

#include "config/core/MyXmlDocument.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

// Sizes include the closing zero: a code has up to 31 characters, a long code up to 63.
constexpr size_t c_codeSize = 32;
constexpr size_t c_longCodeSize = 64;
constexpr size_t c_micSize = 16;

// 0x1100, o10400 or 4352. A single character is always decimal.
int Notation(const CString& text) {
    // All three notations of the example above give 4352; "0x" without digits falls through to the
    // decimal reading and gives 0.
    if (text.GetLength() > 2 && text.Left(2).CompareNoCase("0x") == 0)
        return static_cast<int>(std::strtoul(text, nullptr, 16));
    if (text.GetLength() > 1 && text.Left(1).CompareNoCase("o") == 0)
        return static_cast<int>(std::strtoul(text.Mid(1), nullptr, 8));
    return std::atoi(text);
}

// A missing child and a child without text give the same result.
CString ChildText(const TiXmlElement* parent, const char* name) {
    const TiXmlElement* child = parent->FirstChildElement(name);
    return child ? child->GetText() : nullptr;
}

}  // namespace

CCodeConvertFile::CCodeConvertFile(TiXmlElement* item)
    : m_id(IntOf(item, "id")),
      m_codeType(HexOf(item, "hq4_type")),
      m_remoteFile(TextOf(item, "remote_file")),
      m_localFile(TextOf(item, "local_file")) {}

bool CCodeConvertFile::Load(const CString& folder) {
    CMyXmlDocument document;
    if (!document.ReadFile(folder + m_localFile))
        return false;
    for (const TiXmlElement* security : ChildrenOf(document.RootElement()->FirstChildElement("block"), "security")) {
        const CString code = TextOf(security, "code"), longCode = TextOf(security, "long_code");
        // Skips the single entry, not the file, when an attribute is missing or a code would not
        // fit its size.
        if (!security->Attribute("code") || !security->Attribute("long_code") || code.Str().size() >= c_codeSize ||
            longCode.Str().size() >= c_longCodeSize)
            continue;
        // A code that occurs again gets the later long code, while the reverse map still knows the
        // earlier long code too.
        m_longCodes[code.Str()] = longCode.Str();
        m_codes[longCode.Str()] = code.Str();
    }
    return true;
}

const char* CCodeConvertFile::LongCode(const std::string& code) const {
    const auto found = m_longCodes.find(code);
    return found == m_longCodes.end() ? nullptr : found->second.c_str();
}

const char* CCodeConvertFile::Code(const std::string& longCode) const {
    const auto found = m_codes.find(longCode);
    return found == m_codes.end() ? nullptr : found->second.c_str();
}

void CCodeConvertImp::Init(TiXmlElement* config) {
    for (TiXmlElement* items : ChildrenOf(config, "items")) {
        if (!items->Attribute("server_type"))
            continue;
        const int serverType = IntOf(items, "server_type");
        for (TiXmlElement* item : ChildrenOf(items, "item")) {
            // The group comes into being with its first complete item, so GetFiles answers null
            // for a server type that has none. Several "items" elements of one server type share a
            // group.
            if (item->Attribute("id") && item->Attribute("remote_file") && item->Attribute("local_file") &&
                item->Attribute("hq4_type"))
                m_files[serverType].files.push_back(std::make_unique<CCodeConvertFile>(item));
        }
    }
}

ICodeConvertFiles* CCodeConvertImp::GetFiles(int serverType) {
    const auto found = m_files.find(serverType);
    return found == m_files.end() ? nullptr : &found->second;
}

bool CCodeConvertImp::LoadFile(int id, const char* folder, int* type) {
    for (auto& [serverType, group] : m_files) {
        for (const auto& file : group.files) {
            if (file->GetId() != id)
                continue;
            // Without a folder the type stays untouched; with one it is set even if reading then
            // fails.
            if (!folder)
                return false;
            *type = file->CodeType();
            return file->Load(folder);
        }
    }
    return false;
}

bool CCodeConvertImp::LoadMarkets(const char* path) {
    CMyXmlDocument document;
    // An unreadable file also counts as success and leaves the market table as it was.
    if (!document.ReadFile(path))
        return true;
    for (TiXmlElement* element : ChildrenOf(document.RootElement(), "market")) {
        Market market{std::string(text::Cut(TextOf(element, "MIC").Str(), c_micSize)), {}};
        for (const TiXmlElement* group : ChildrenOf(element, "group"))
            market.groups.emplace(Notation(ChildText(group, "hq4_type")),
                                  std::string(text::Cut(ChildText(group, "codetype").Str(), 63)));
        // The first market of a type stays; later ones with the same type are dropped.
        m_markets.emplace(Notation(TextOf(element, "h3type")), std::move(market));
    }
    return true;
}

const char* CCodeConvertImp::FindLongCode(const char* code, uint16_t type) {
    // Takes six characters at most, so the code needs no closing zero when it fills its field.
    const std::string text(code, strnlen(code, 6));
    for (const auto& [serverType, group] : m_files) {
        for (const auto& file : group.files) {
            // Just the top four bits of the types must agree: a security of 0x1105 finds its code
            // in a file of 0x1200. The pointer handed out belongs to the file's map.
            const char* longCode = (file->CodeType() & 0xF000) == (type & 0xF000) ? file->LongCode(text) : nullptr;
            if (longCode)
                return longCode;
        }
    }
    return nullptr;
}

bool CCodeConvertImp::CodeToLongCode(const CodeInfo* code, char* longCode, uint16_t* type) {
    if (!longCode)
        return false;
    *type = 0;
    // Leaves an empty text behind when no long code is found.
    std::memset(longCode, 0, 4);
    const char* found = FindLongCode(code->code, code->type);
    if (!found)
        return false;
    // The caller's buffer must hold 64 bytes.
    text::Copy(longCode, c_longCodeSize, found);
    *type = code->type;
    return true;
}

// The number is ignored, and all server types are searched. The type handed out is the file's, not
// the security's: 0x1105 converted to a long code and back through a file of 0x1100 comes out as
// 0x1100.
bool CCodeConvertImp::LongCodeToCode(const char* longCode, int, char* code, uint16_t* type) {
    if (!longCode)
        return false;
    *type = 0;
    std::memset(code, 0, 4);
    for (const auto& [serverType, group] : m_files) {
        for (const auto& file : group.files) {
            const char* found = file->Code(longCode);
            if (!found)
                continue;
            std::strncpy(code, found, 6);  // six characters have no closing zero
            *type = static_cast<uint16_t>(file->CodeType());
            return true;
        }
    }
    return false;
}

bool CCodeConvertImp::GetMarketCode(uint16_t type, char* buffer, int* size) {
    // The high byte picks the market and the full type the group: 0x1105 looks for market 0x1100,
    // then for group 0x1105 in it. Without such a group the text is the MIC alone.
    const auto market = m_markets.find(type & 0xFF00);
    if (type == 0 || !buffer || market == m_markets.end())
        return false;
    std::string text = market->second.mic;
    const auto group = market->second.groups.find(type);
    if (group != market->second.groups.end())
        text += "." + group->second;
    if (*size > 0)
        text::Copy(buffer, *size, text);
    // The closing zero needs room as well: eight characters in a size of 8 turn it to 128. The
    // answer is still true, so the caller must compare the size to notice.
    if (static_cast<int>(text.size()) >= *size)
        *size = 128;
    return true;
}
