#pragma once

#include "marketdata/connection/Package.h"
#include "marketdata/connection/SubscriptionTable.h"

// Open and close a subscription on the block server, both under its own request id. Bars and minutes come with their
// indicators.
DataPackage subscribeBlockPackage(const SubscribeMessage& key);
DataPackage cancelBlockPackage(const SubscribeMessage& key);
