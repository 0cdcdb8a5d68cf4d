#pragma once

#include <string>

// The user's files in the installation are those of the account that worked there last. Puts them aside for the
// account that logs in now and brings back its own; one that is new here begins with none. False: nothing has changed.
// What is set before the login, as the remembered accounts, is common to all.
bool ExchangeAccountFiles(const std::string& account);
// The files are known to be another account's, as after an exchange for which the disk had no room.
bool AreFilesOfOthers(const std::string& account);
