#pragma once

#include <set>
#include <string>

// Fills in the "{Name}" of a text with what `find` answers for the name, a pointer to a text or null. An unknown name
// ends the work, and so does one that is being filled in already: what follows stays as written.
template <class Find>
std::string FillReferences(std::string text, Find find, std::set<std::string> active = {}) {
    size_t open = 0, close = 0;
    for (size_t from = 0; (open = text.find('{', from)) != std::string::npos; from = open) {
        close = text.find('}', from);
        if (close == std::string::npos || close < open)
            break;
        const std::string name = text.substr(open + 1, close - open - 1);
        const std::string* address = active.insert(name).second ? find(name) : nullptr;
        if (!address)
            break;
        const std::string filled = FillReferences(*address, find, active);
        active.erase(name);
        text.replace(open, close + 1 - open, filled);
        if (filled.find('{') != std::string::npos)
            break;
        open += filled.size();
    }
    return text;
}
