/*
 * Keeps the active filters in an ini file as names joined by "|"; a toggle reads them, flips one
 * and writes the whole list back.
 */
#include "reports/funds/FilterSetting.h"

#include "helpers/text/IniSettings.h"
#include "helpers/text/Paths.h"
#include "platform/text/Gbk.h"

static CString FilterFile() {
    return GetModulePath() + "system\\lmrconfig\\filtersetting.ini";
}

std::map<std::string, bool> LoadFilterSetting() {
    CString active;
    ReadIniString("Setting", "Filter", active, FilterFile());
    std::map<std::string, bool> filters;
    for (const std::string& name : text::Split(active.Str(), "|")) {
        // The stored list ends with "|", which can leave an empty last piece.
        if (!name.empty())
            filters[name] = true;
    }
    return filters;
}

bool ToggleFilterSetting(int number) {
    std::map<std::string, bool> filters = LoadFilterSetting();
    // A name not yet in the map starts as false, so the flip turns it on.
    if (number >= 1 && number <= static_cast<int>(std::size(c_filterNames)))
        filters[c_filterNames[number - 1]] ^= true;
    std::string active;
    for (const auto& [name, isActive] : filters) {
        if (isActive)
            active += name + "|";
    }
    return EnsureFileExists(FilterFile()) && WriteIniString("Setting", "Filter", active.c_str(), FilterFile());
}
