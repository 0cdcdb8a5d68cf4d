#pragma once

#include "outside/journa/QXLoggerWrapper.h"
#include "platform/text/CString.h"

class IOrderixObj;
class ITrading;

// What all parts of the module share.

inline constinit CQXLoggerWrapper orderixLog("Orderix");

IOrderixObj* GetOrderix();             // null before InitEntity and after UninitEntity
ITrading* NewTrading(int autoDelete);  // with one reference, the caller's

CString TradeText(int id);  // of the string table's section "trade"

#define ORDERIX_EXPORT extern "C" __attribute__((visibility("default")))

ORDERIX_EXPORT int InitEntity();
ORDERIX_EXPORT int UninitEntity();
ORDERIX_EXPORT void* GetServiceObject(const char* name, void* parameter);
ORDERIX_EXPORT int OnFrameNotify(int code);
