#pragma once

#include <map>

#include "platform/Types.h"

class IAccount;
class ITradeDataCallBack;
class ITradeDataCore;

// Where each of an owner's callbacks is registered.
using TradeDataCallBacks = std::map<ITradeDataCallBack*, ITradeDataCore*>;

// Adds the callback to the core each time, so that it gets the lists anew. 1 when the map did not have it.
int RegisterTradeDataCallBack(TradeDataCallBacks& map, ITradeDataCore* core, ITradeDataCallBack* callback);
int UnregisterTradeDataCallBack(TradeDataCallBacks& map, ITradeDataCallBack* callback);

// Logged in and with a line: a request leaves without bringing a login about.
bool IsAccountOnline(IAccount& account);

// How far an order has come; -1 for an unknown status. Being cancelled is no step: the exchange may refuse that, and
// the order is open again.
int GetEntrustStatusRank(char status);

// Owned by the main window, when there is one.
int ShowMessageBox(const char* text, const char* caption, UINT style);
