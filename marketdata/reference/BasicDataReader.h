#pragma once

#include <json/value.h>

#include "marketdata/proto/basic.pb.h"
#include "marketdata/proto/blockData.pb.h"
#include "marketdata/reference/ReferenceTables.h"

// Turn the replies of the reference service into the messages that are kept on disk.
BasicData readBasicData(const Json::Value& reply);

// Members that the tables do not know are left out.
BkData readBlockData(const Json::Value& reply, const ReferenceTables& tables);
