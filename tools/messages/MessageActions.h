#pragma once

#include <string>
#include <vector>

// What messages lead to.
void StartRestarter(const std::vector<std::string>& arguments);  // each stays one argument, whatever it holds
void PlayMessageSound();
