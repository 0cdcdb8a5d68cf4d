#pragma once

class IAccount;

// Returns when the lists of an account that has just logged in have come, or after some seconds.
void AwaitFirstLists(IAccount& account);
