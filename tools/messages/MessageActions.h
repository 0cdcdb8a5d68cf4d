#pragma once

#include <string>
#include <vector>

// The columns of messages that are treated in a way of their own. Those below -1 are the client's own notices.
constexpr int c_columnQuoteReset = -5, c_columnReminder = -4, c_columnGroups = -2, c_columnForcedQuit = -1;
constexpr int c_columnWatch = 15, c_columnSecurity = 29, c_columnReport = 59;

// What messages lead to.
void StartRestarter(const std::vector<std::string>& arguments);  // each stays one argument, whatever it holds
void PlayMessageSound();
