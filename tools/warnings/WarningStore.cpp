/*
 * Reads and writes the warnings and their alerts through the quote settings. Load answers copies
 * that callers may change freely, and Store replaces the whole list by the one it is given, so a
 * change means loading all items, editing them and storing all. Alerts are kept as lines of five
 * texts parted by tabs, which AddAlerts writes and LoadAlerts splits. Without settings, loading
 * gives nothing and storing does nothing.
 */
#include "tools/warnings/WarningStore.h"

#include <algorithm>

#include "config/FindSettings.h"
#include "formula/Calcora.h"
#include "helpers/text/StringTableRef.h"
#include "outside/hostora/FindService.h"
#include "platform/text/Gbk.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"
#include "tools/warnings/WarningCondition.h"

namespace warnings {

namespace {

constexpr int c_alertsKept = 10000;  // all of a warning for the whole market, and some from before

IQxQuoteSys* Settings() {
    return FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

// atoi stops at the first comma, so "10305,10393,5" gives 10305, the field, without a full Parse.
bool HasFormulas(const CPtrArray& records) {
    return std::ranges::any_of(records, [](const void* record) {
        return std::ranges::any_of(static_cast<const AlterItem*>(record)->conditions,
                                   [](const CString& stored) { return std::atoi(stored) == FIELD_INDICATOR; });
    });
}

// A target once stayed beside the stop that it had been changed into, and such a pair never holds. The later one was
// meant.
void DropContradicted(CStringArray& conditions) {
    // Goes from the last condition to the first, so that the later one of a pair wins: of "at
    // least 12" followed by "at most 10" for the same figure only the second stays.
    for (int later = static_cast<int>(conditions.GetSize()) - 1; later > 0; --later) {
        const auto meant = WarningCondition::Parse(conditions[later]);
        for (int i = later - 1; meant && i >= 0; --i) {
            if (const auto older = WarningCondition::Parse(conditions[i]); older && meant->Contradicts(*older)) {
                conditions.RemoveAt(i);
                // Removing an earlier one moves the later one down by a place, and the index
                // follows it.
                --later;
            }
        }
    }
}

void AddAlerts(IQxQuoteSys& settings, const std::vector<Alert>& alerts) {
    CStringArray lines, older;
    // New alerts come oldest first but are kept newest first, hence the reversed walk. The older
    // lines go behind them, so that cutting at the limit drops the oldest.
    for (auto alert = alerts.rbegin(); alert != alerts.rend(); ++alert)
        lines.Add(alert->time + "\t" + alert->name + "\t" + alert->code + "\t" + alert->condition + "\t" +
                  alert->price);
    settings.GetAlterResults(&older);
    lines.Append(older);
    if (lines.GetSize() > c_alertsKept)
        lines.SetSize(c_alertsKept);
    settings.SetAlterResults(lines);
}

}  // namespace

// The formulas come first: their service may have to give one another name, in the warnings, too.
Items Load() {
    CPtrArray records;
    IQxQuoteSys* settings = Settings();
    if (settings && settings->GetAlterItems(&records) > 0 && HasFormulas(records) &&
        FindService<ICalcoraMng>("Calcora.CalcoraMng")) {
        // Read again, since the first reading was made before the formula service was there and
        // may hold former names.
        records.RemoveAll();
        settings->GetAlterItems(&records);
    }
    Items items;
    for (const void* record : records) {
        items.push_back(*static_cast<const AlterItem*>(record));
        DropContradicted(items.back().conditions);
    }
    return items;
}

void Store(Items items, const std::vector<Alert>& newAlerts) {
    IQxQuoteSys* settings = Settings();
    if (!settings)
        return;
    CPtrArray records;
    // The records only point into items, which is this function's own copy and lives until the
    // settings have been saved.
    for (AlterItem& item : items)
        records.Add(&item);
    settings->SetAlterItems(records);
    if (!newAlerts.empty())
        AddAlerts(*settings, newAlerts);
    settings->Save();
}

common::CodeID CodeOf(const AlterItem& item) {
    return {item.category, item.exchange, item.code};
}

CString DescribeConditions(const AlterItem& item) {
    CString all;
    for (const CString& stored : item.conditions) {
        const auto condition = WarningCondition::Parse(stored);
        all += (all.IsEmpty() ? "" : " 且 ") + (condition ? condition->Describe() : CString("无效条件"));
    }
    return all;
}

CString DescribeSecurities(const common::CodeID& first, size_t count) {
    CString text = first.code + " " + tools::SecuritiesOf({first}).front().name;
    // The count includes the security named first: with 3 the text names one and ends in "3只".
    if (count > 1)
        text += QuoteText(c_andOthersText) + std::to_string(count).c_str() + "只";
    return text;
}

Key KeyOf(const AlterItem& item) {
    return {item.name, CodeOf(item)};
}

bool IsNameTaken(const CString& name) {
    return std::ranges::any_of(Load(), [&](const AlterItem& item) { return item.name == name; });
}

std::vector<Alert> LoadAlerts() {
    CStringArray lines;
    if (IQxQuoteSys* settings = Settings())
        settings->GetAlterResults(&lines);
    std::vector<Alert> alerts;
    for (const CString& line : lines) {
        std::vector<std::string> parts = text::Split(line.Str(), "\t");
        // A line with fewer parts gets empty texts for the rest, so that the five indexes below
        // always exist.
        parts.resize(5);
        alerts.push_back({parts[0], parts[1], parts[2], parts[3], parts[4]});
    }
    return alerts;
}

}  // namespace warnings
