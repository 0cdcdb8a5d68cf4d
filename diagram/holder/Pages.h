#pragma once

// Which pages there are, and which page a command leads to. Menus, keys, tool bars and the wizard offer a command when
// its page exists; a page exists when the page document has it and the modules of its diagrams are installed.

#include <cstdlib>
#include <string_view>

#include "outside/hostora/FindService.h"

// Service "Panelox.DiagramPages"; any thread.
class IDiagramPages {
public:
    virtual bool HasPage(const char* page) = 0;

protected:
    ~IDiagramPages() = default;
};

// Null is what a command leads to that needs no page.
inline bool HasPage(const char* page) {
    if (!page)
        return true;
    auto* pages = FindService<IDiagramPages>("Panelox.DiagramPages");
    return pages && pages->HasPage(page);
}

// By the number of a command of the keyboard wizard.
inline const char* PageOfKeyCommand(int command) {
    constexpr struct {
        int first, last;
        const char* page;
    } pages[] = {
        {105, 108, "BlockMonitor"}, {111, 125, "QuoteReport"}, {131, 143, "QuoteReport"}, {144, 157, "DiagramSort"},
        {158, 158, "QuoteReport"},  {160, 160, "DealDetail"},  {161, 161, "PriceBook"},   {165, 165, "Self"},
        {169, 169, "F10Info"},      {170, 197, "DiagramSort"}, {250, 284, "DiagramSort"}, {399, 399, "HKStockConnect"},
        {400, 400, "ShortWizard"},
    };
    for (const auto& range : pages) {
        if (command >= range.first && command <= range.last)
            return range.page;
    }
    return nullptr;
}

// By the id of a tool bar's button or the action of a menu entry, with its option.
inline const char* PageOfAction(std::string_view action, const char* option = "") {
    if (action == "Panelox.FakeToolBar")
        return PageOfAction(option);
    if (action == "Panelox.BlockMonitor")
        return PageOfKeyCommand(std::atoi(option));
    if (action.starts_with("openQuoteBrowser"))
        return "QuoteBrowser";
    constexpr struct {
        std::string_view action;
        const char* page;
    } pages[] = {
        {"home", "Home"},
        {"comprehensive", "StockAndInfo"},
        {"self", "Self"},
        {"stocka", "QuoteReport"},
        {"index", "QuoteReport"},
        {"gem", "QuoteReport"},
        {"stiBlock", "QuoteReport"},
        {"fund", "QuoteReport"},
        {"bond", "QuoteReport"},
        {"dealdetail", "DealDetail"},
        {"pricebook", "PriceBook"},
        {"f10", "F10Info"},
        {"multistock", "Composition"},
        {"multiperiod", "Composition"},
        {"history", "DiagramReactOfHistory"},
        {"rank", "DiagramSort"},
        {"zxkf", "QuoteBrowser"},
        {"valtriAssistant", "QuoteBrowser"},
        {"Panelox.Market", "QuoteReport"},
        {"Panelox.SortOfCol", "QuoteReport"},
        {"Panelox.GeneralSort", "DiagramSort"},
        {"Panelox.OpenAnalyseReport", "AnalyseReport"},
        {"Panelox.FundMoveMonitor", "FundMoveMonitor"},
        {"Panelox.OpenInfoTree", "InfoXXDL"},
    };
    for (const auto& entry : pages) {
        if (action == entry.action)
            return entry.page;
    }
    return nullptr;
}
