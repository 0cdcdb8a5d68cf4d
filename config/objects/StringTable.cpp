#include "config/objects/StringTable.h"

#include <cstring>

#include "config/core/MyXmlDocument.h"
#include "config/core/ShownText.h"
#include "config/objects/BuiltInTexts.h"
#include "helpers/text/Elements.h"

CQXStringTable::CQXStringTable() {
    for (size_t i = 0; i < g_builtInTextCount; ++i) {
        const BuiltInText& item = g_builtInTexts[i];
        m_sections[item.section].Add(&item.id, nullptr, item.text);
    }
    CMyXmlDocument installed;
    if (installed.ReadFile("system/lmrconfig/KZRStringTable.xml"))
        ReadDocument(installed.RootElement());
}

void CQXStringTable::ReadDocument(TiXmlElement* root) {
    for (const TiXmlElement* section : ChildrenOf(root->FirstChildElement("sections"), "section")) {
        if (section->GetText())
            m_sections[section->GetText()];
    }
    for (auto& [name, section] : m_sections) {
        for (const TiXmlElement* item : ChildrenOf(root->FirstChildElement(name), "string")) {
            const int id = IntOf(item, "id");
            section.Add(item->Attribute("id") ? &id : nullptr, item->Attribute("name"), item->GetText());
        }
    }
}

CQXStringTable::StringTableEntry* CQXStringTable::Section::Find(int id, const char* name) const {
    const auto numbered = id ? byId.find(id) : byId.end();
    if (numbered != byId.end())
        return numbered->second;
    const auto named = name ? byName.find(name) : byName.end();
    return named == byName.end() ? nullptr : named->second;
}

// Replaces the text of a known id or name. A name may come later than its id.
void CQXStringTable::Section::Add(const int* id, const char* name, const char* text) {
    if (!id && !name)
        return;
    StringTableEntry* entry = Find(id ? *id : 0, name);
    if (!entry)
        entry = &entries.emplace_back();
    if (id)
        entry->id = *id;
    if (name)
        entry->name = name;
    if (text)
        entry->text = ShownText(text).Str();
    byId[entry->id] = entry;
    if (!entry->name.empty())
        byName[entry->name] = entry;
}

int CQXStringTable::GetStringByName(const char* name, char* buffer, unsigned size, const char* section) {
    return Answer(0, name, buffer, size, section);
}

int CQXStringTable::GetString(int id, char* buffer, unsigned size, const char* section) {
    return Answer(id, nullptr, buffer, size, section);
}

int CQXStringTable::Answer(int id, const char* name, char* buffer, unsigned size, const char* section) {
    for (const auto& [sectionName, texts] : m_sections) {
        const StringTableEntry* entry = !section || sectionName == section ? texts.Find(id, name) : nullptr;
        if (!entry)
            continue;
        const unsigned need = static_cast<unsigned>(entry->text.size()) + 1;
        if (buffer && size >= need)
            std::memcpy(buffer, entry->text.c_str(), need);
        return static_cast<int>(need);
    }
    return -1;
}
