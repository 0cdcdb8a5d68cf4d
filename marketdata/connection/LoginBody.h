#pragma once

#include <string>

#include "common/Result.h"

// The secret parts of a login. Whoever gets them wipes them after sending and never logs them.

constexpr int c_userIdSize = 16;
constexpr int c_tokenSize = 32;

// The user id as the quote servers know it: at most the last 16 characters of the edition's prefix and the id.
common::Result makeLoginUserId(std::string& userId);

// A quote token of 32 characters. However many sessions were refused, one request renews it for all of them, and
// another one follows half a minute later at the earliest.
common::Result loginToken(bool refresh, std::string& token);

// Has the next loginToken() answer at once. Before a session connects: the end of the program waits for connected ones,
// and the account service may be slow.
common::Result awaitToken(bool refresh);
