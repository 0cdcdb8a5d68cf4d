#pragma once

#include <utility>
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
CString DescribeSecurities(const common::CodeID& first, size_t count = 1);  // "600000 浦发银行等3只"

using Key = std::pair<CString, common::CodeID>;  // name and security: of each item its own
Key KeyOf(const AlterItem& item);
bool IsNameTaken(const CString& name);

struct Alert {
    CString time, name, code, condition, price;
    bool operator==(const Alert&) const = default;
};
std::vector<Alert> LoadAlerts();  // newest first

void Store(Items items, const std::vector<Alert>& newAlerts = {});

}  // namespace warnings
