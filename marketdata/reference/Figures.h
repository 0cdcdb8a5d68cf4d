#pragma once

#include <memory>
#include <vector>

#include "common/Result.h"
#include "marketdata/CodeProperty.h"

// Ask the reference service for the figures of one security. Members that a reply lacks stay as they are.
common::Result askFinanceData(const common::CodeID& code, std::shared_ptr<common::FinanceData>& out);
common::Result askDepthData(const common::CodeID& code, common::DepthData& out);
common::Result askExitRights(const common::CodeID& code, std::vector<common::ExcludeRightInfo>& out);  // oldest first
