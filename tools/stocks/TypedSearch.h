#pragma once

#include <string>

#include "tools/core/Services.h"

// What a typed text may stand for, as in the keyboard wizard: a code, a name or its initials, the whole of it or its
// beginning or end.
class CTypedSearch {
public:
    tools::Securities Find(const std::string& typed);  // the best first, as many as the wizard shows

private:
    struct Entry {
        std::shared_ptr<common::CodeProperty> security;
        std::u16string name;
        std::vector<std::string> initials;  // one for each way to read the name
    };
    void Load();

    std::vector<Entry> m_entries;  // made at the first search
};
