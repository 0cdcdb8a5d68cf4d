#include "tools/warnings/WarningStore.h"

#include <algorithm>

#include "config/FindSettings.h"
#include "platform/text/Gbk.h"
#include "tools/warnings/WarningCondition.h"

namespace warnings {

namespace {

constexpr int c_alertsKept = 5000;  // all of a warning for the whole market

IQxQuoteSys* Settings() {
    return FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

void AddAlerts(IQxQuoteSys& settings, const std::vector<Alert>& alerts) {
    CStringArray lines, older;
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

Items Load() {
    CPtrArray records;
    if (IQxQuoteSys* settings = Settings())
        settings->GetAlterItems(&records);
    Items items;
    for (const void* record : records)
        items.push_back(*static_cast<const AlterItem*>(record));
    return items;
}

void Store(Items items, const std::vector<Alert>& newAlerts) {
    IQxQuoteSys* settings = Settings();
    if (!settings)
        return;
    CPtrArray records;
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
        parts.resize(5);
        alerts.push_back({parts[0], parts[1], parts[2], parts[3], parts[4]});
    }
    return alerts;
}

}  // namespace warnings
