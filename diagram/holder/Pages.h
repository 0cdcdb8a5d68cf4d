#pragma once

// Which pages there are, and which page a command leads to. Menus, keys, tool bars and the wizard offer a command when
// its page exists; a page exists when the page document has it and the modules of its diagrams are installed.

#include <cstdlib>
#include <string_view>

#include "common/CodeID.h"
#include "keyboard/KeyCommands.h"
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

// Whether F10 has a page about the security.
inline bool HasCompanyInformation(const common::CodeID& code) {
    return !code.code.empty() && code.type != common::TYPE_BLOCK && code.market != common::MARKET_CSI &&
           code.market != common::MARKET_OTHER && code.market != common::MARKET_EX;
}

// By the number of a command of the keyboard wizard.
inline const char* PageOfKeyCommand(int command) {
    constexpr struct {
        int first, last;
        const char* page;
    } pages[] = {
        {KEYCMD_BLOCKS, KEYCMD_REGION_BLOCKS, "BlockMonitor"},
        {KEYCMD_QUOTES_INDEXES, KEYCMD_QUOTES_TRANSFERS, "QuoteReport"},
        {KEYCMD_QUOTES_CHINEXT, KEYCMD_RISE_SME, "QuoteReport"},
        {KEYCMD_RANKING_SH_A, KEYCMD_SPEED_ALL_A + c_speedSpans - 1, "DiagramSort"},
        {KEYCMD_RISE_STAR, KEYCMD_RISE_STAR, "QuoteReport"},
        {KEYCMD_DEAL_DETAIL, KEYCMD_DEAL_DETAIL, "DealDetail"},
        {KEYCMD_PRICE_BOOK, KEYCMD_PRICE_BOOK, "PriceBook"},
        {KEYCMD_OWN_GROUPS, KEYCMD_OWN_GROUPS, "Self"},
        {KEYCMD_COMPANY, KEYCMD_COMPANY, "F10Info"},
        {KEYCMD_SPEED_SH_A, KEYCMD_SPEED_SZ_B + c_speedSpans - 1, "DiagramSort"},
        {KEYCMD_SPEED_SH_BONDS, KEYCMD_SPEED_STAR + c_speedSpans - 1, "DiagramSort"},
        {KEYCMD_HK_CONNECT, KEYCMD_HK_CONNECT, "HKStockConnect"},
        {KEYCMD_SHORT_WIZARD, KEYCMD_SHORT_WIZARD, "ShortWizard"},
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
