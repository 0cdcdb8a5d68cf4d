#include "charts/kline/Commands.h"

#include <algorithm>
#include <iterator>

#include "outside/hostora/ModulePluginMgr.h"

namespace {

// Whoever builds what a command leads to takes its line away.
constexpr int c_missing[] = {
    32787, 32788,         // usage and parameters of a formula
    32886, 32887,         // the chooser of formulas
    32851, 32852, 32853,  // memos
    32854,                // drawing tools
    32855,                // statistics of an interval
    32893,                // a mark with a text
    32800,                // basic information
    // Of the title tool bar:
    23,      // pages of several charts
    36,      // drawing tools
    51,      // depth analysis
    56, 61,  // web pages in the quote browser
    59,      // watched prices
};

// These belong to the tools plug-in.
constexpr int c_ofTools[] = {4860, 4863, 32858, 57};

template <size_t count>
bool Has(const int (&commands)[count], int command) {
    return std::find(std::begin(commands), std::end(commands), command) != std::end(commands);
}

}  // namespace

bool IsCommandReady(int command) {
    if (Has(c_ofTools, command))
        return IModulePluginMgr::getInstance()->GetServiceObject("Utilane.MainInterface", nullptr) != nullptr;
    return !Has(c_missing, command);
}
