#pragma once

#include <list>
#include <map>
#include <string>

#include "config/StringTable.h"

class TiXmlElement;

class CQXStringTable final : public IQXStringTable {
public:
    CQXStringTable();  // the built-in texts, then those of KZRStringTable.xml

    int GetStringByName(const char* name, char* buffer, unsigned size, const char* section) override;
    int GetString(int id, char* buffer, unsigned size, const char* section) override;

private:
    struct StringTableEntry {
        int id = 0;
        std::string name;
        std::string text;
    };
    struct Section {
        std::list<StringTableEntry> entries;
        std::map<int, StringTableEntry*> byId;
        std::map<std::string, StringTableEntry*> byName;

        StringTableEntry* Find(int id, const char* name) const;
        void Add(const int* id, const char* name, const char* text);
    };

    void ReadDocument(TiXmlElement* root);
    int Answer(int id, const char* name, char* buffer, unsigned size, const char* section);

    std::map<std::string, Section> m_sections;
};
