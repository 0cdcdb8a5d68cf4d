#include "outside/helpers/reboot/Restart.h"

#include "outside/sharedon/Convert.h"

RestartOrder RestartOrder::FromArguments(const std::vector<std::string>& arguments) {
    if (arguments.empty())
        return {};
    std::string text = CStringOperator::join({arguments.begin() + 1, arguments.end()}, " ");
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"')
        text = text.substr(1, text.size() - 2);
    return {arguments[0] == "restart", text};
}
