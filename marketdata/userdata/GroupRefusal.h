#pragma once

#include <string>

#include "marketdata/userdata/GroupChange.h"

// What the user is told when the server does not take his change, as
// "未能将浦发银行、平安银行等5只证券全部加入“长线”：…".
std::string refusalOf(const GroupChange& change, const ServiceReply& reply);
