#pragma once

#include <string>
#include <vector>

// What Reboot is asked for: "restart" or "forcequit", and a text for the user.
struct RestartOrder {
    bool restart = false;
    std::string text;

    static RestartOrder FromArguments(const std::vector<std::string>& arguments);  // GBK, without the program
};
