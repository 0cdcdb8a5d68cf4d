#pragma once

#include "platform/system/Clock.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/base/TradeDay.h"

class IAccount;
class IStockBiz;

// What baskets and combinations ask of the rest of the core.

IStockBiz* StockBizOf(IAccount& account);  // for each use anew: it ends before the account's managers do

// A stock, fund or bond of the gateway's exchange; of either one for a text that names none.
bool LookupSecurity(const CString& code, const CString& exchangeType, StockUserInfo& security);
int MarketOfExchangeType(const CString& exchangeType);  // that of its stocks; 0: none

int YmdOf(CTime time);
int HmsOf(CTime time);
int NowHms();
