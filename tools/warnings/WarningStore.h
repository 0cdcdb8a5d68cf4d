#pragma once

#include <vector>

#include "common/CodeID.h"
#include "config/QuoteSys.h"

// The warnings and the alerts that they gave, in the user's settings. A warning for several securities is several
// items of one name. Every change is saved at once.
namespace warnings {

using Items = std::vector<AlterItem>;
enum Sound { SOUND_NONE, SOUND_BEEP, SOUND_FILE };

Items Load();
common::CodeID CodeOf(const AlterItem& item);
CString DescribeConditions(const AlterItem& item);
bool IsNameTaken(const CString& name);

struct Alert {
    CString time, name, code, condition, price;
};
std::vector<Alert> LoadAlerts();  // newest first

void Store(Items items, const std::vector<Alert>& newAlerts = {});

}  // namespace warnings
