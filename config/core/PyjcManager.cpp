#include "config/core/PyjcManager.h"

#include <cstdlib>
#include <cstring>

#include "platform/system/Ini.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

// Full-width letters, GBK A3 C1 to A3 DA and A3 E1 to A3 FA, count as capitals.
void AddFullWidthLetters(std::unordered_map<std::string, std::string>& readings) {
    for (int i = 0; i < 26; ++i) {
        const std::string letter(1, static_cast<char>('A' + i));
        readings[std::string("\xA3") + static_cast<char>(0xC1 + i)] = letter;
        readings[std::string("\xA3") + static_cast<char>(0xE1 + i)] = letter;
    }
}

CString NextCharacter(const char*& text) {
    const auto bytes = static_cast<int>(text::CharBytes(text));
    const CString character(text, bytes);
    text += bytes;
    return character;
}

}  // namespace

void CPyjcManager::Load(const CString& path) {
    for (const auto& [code, letters] : ini::Entries(path.Str(), "MULTI")) {
        const auto character = static_cast<char16_t>(std::atoi(code.c_str()));
        m_readings[text::Utf16ToGbk(std::u16string(1, character))] = letters;
    }
    AddFullWidthLetters(m_readings);

    std::unordered_map<std::string, std::string> tables;
    for (const auto& [number, letters] : ini::Entries(path.Str(), "TABLE"))
        tables[number] = letters;
    const int first = ini::GetInt(path.Str(), "HEAD", "START");
    const int last = ini::GetInt(path.Str(), "HEAD", "FINAL");
    for (const auto& [number, codes] : ini::Entries(path.Str(), "RANGE")) {
        const int place = std::atoi(number.c_str());
        const std::vector<std::string> ends = text::Split(codes, ",");
        if (place < first || place > last || ends.size() < 2)
            continue;
        m_ranges.push_back({std::atoi(ends[0].c_str()), std::atoi(ends[1].c_str()), tables[number]});
    }
}

bool CPyjcManager::Lookup(const CString& character, CString* out) const {
    const auto known = m_readings.find(character.Str());
    if (known != m_readings.end()) {
        *out = known->second;
        return true;
    }
    const std::u16string wide = text::GbkToUtf16(character.Str());
    const int code = wide.empty() ? 0 : wide[0];
    if ((code >= '0' && code <= '9') || (code >= 0xFF10 && code <= 0xFF19)) {
        *out = CString(static_cast<char>('0' + (code & 0xFF) % 16));
        return true;
    }
    if ((code >= 'A' && code <= 'Z') || (code >= 'a' && code <= 'z')) {
        *out = character;
        out->MakeUpper();
        return true;
    }
    for (const PyjcTable& range : m_ranges) {
        if (code < range.start || code >= range.end)
            continue;
        const auto place = static_cast<size_t>(code - range.start);
        if (place >= range.letters.size())
            return false;
        *out = CString(range.letters[place]);
        return true;
    }
    return false;
}

int CQxPyjcMgr::LoadTable() {
    if (!m_loaded)
        m_table.Load("system/lmrsetting/pyjc.ini");
    m_loaded = 1;
    return m_loaded;
}

CStringArray* CQxPyjcMgr::GetCharInitials(const char*& text, int& position) {
    const char* start = text;
    CString letters;
    m_table.Lookup(NextCharacter(text), &letters);
    position += static_cast<int>(text - start);
    auto* initials = new CStringArray;
    for (int i = 0; i < letters.GetLength(); ++i)
        initials->Add(CString(letters[i]));
    return initials;
}

void CQxPyjcMgr::GetShortInitials(const char* text, int length, char* buffer, int size) {
    if (!buffer || size < 8)
        return;
    std::memset(buffer, 0, size);
    const CString whole(text, length);
    std::string first, last;
    bool several = false;
    for (const char* at = whole; *at && first.size() < 6;) {
        CString letters;
        if (!m_table.Lookup(NextCharacter(at), &letters) || letters.IsEmpty())
            continue;
        first += letters[0];
        last += letters[letters.GetLength() - 1];
        several |= letters.GetLength() > 1;
    }
    std::memcpy(buffer, first.data(), first.size());
    if (several)
        std::memcpy(buffer + 6, last.data(), min<size_t>(last.size(), 2));
}

bool CQxPyjcMgr::GetInitials(const char* character, CString* out) {
    return character && out && m_table.Lookup(character, out);
}

void CQxPyjcMgr::GetInitialsText(CString* out, const char* text) {
    *out = ";";
    while (text && *text) {
        const CString character = NextCharacter(text);
        CString letters = character;
        if (character.GetLength() > 1)
            m_table.Lookup(character, &letters);
        *out += letters + ";";
    }
}

// The first character's readings vary fastest.
void CQxPyjcMgr::GetAllInitials(const char* text, CStringArray* out) {
    CString whole = text;
    whole.Remove(' ');
    for (const char* at = whole; *at;) {
        const CString character = NextCharacter(at);
        CString letters = character;
        if (character.GetLength() > 1 && !m_table.Lookup(character, &letters))
            return;
        if (out->IsEmpty())
            out->Add("");
        CStringArray combined;
        for (int i = 0; i < letters.GetLength(); ++i) {
            for (const CString& start : *out)
                combined.Add(start + letters[i]);
        }
        *out = combined;
    }
}

void CQxPyjcMgr::GetCharInitialsOrSelf(CString* out, const char* character) {
    CString letters;
    *out = m_table.Lookup(character, &letters) ? letters : CString(character);
}
