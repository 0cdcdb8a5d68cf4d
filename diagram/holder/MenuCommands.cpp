/*
 * Runs the commands of menus and buttons by name. RunMenuCommand looks the name up in one table
 * and calls the function beside it with the main window and the command's parameter. The functions
 * open a page or a panel, send a linkage message to the windows, or ask the main window itself. A
 * new command needs just an entry in the table.
 */
#include "diagram/holder/MenuCommands.h"

#include <map>

#include "app/Verbs.h"
#include "diagram/holder/Services.h"
#include "helpers/text/Texts.h"
#include "keyboard/KeyCommands.h"

namespace {

void OpenGannPage(const char* page) {
    ShowPanel("jiange_diagram");
    OpenPage(page);
    // Asked last, once the page is open; the answer, LINKAGE_STOCK, carries the security.
    TellWindows(LINKAGE_ASK_STOCK);
}

void OpenAnalyseReport(IMainWnd&, const CString& kind) {
    // An unknown kind gives null and opens nothing.
    const char* type = kind == "formula" ? "1" : kind == "strength" ? "2" : kind == "stageranking" ? "3" : nullptr;
    if (type)
        OpenPage("AnalyseReport", LAYOUT_ANALYSE_TYPE, {{"analyse_type", type}});
}

void OpenBlock(IMainWnd&, const CString& name) {
    ICodePropertyMng::List blocks;
    ICodePropertyMng::instance()->getSysBlockCodeProperty(blocks);
    // Searches by exact name; the first match is opened, and a name that no block has does
    // nothing.
    for (const auto& block : blocks) {
        if (name == block->name.c_str())
            return OpenSecurity(block->code);
    }
}

void OpenMarket(const CString& market, const LinkagePairs& order = {}) {
    // The market comes first and the sort keys, if there are some, follow in the same
    // notification, so the list learns both together.
    LinkagePairs pairs{{"market_array", market}};
    pairs.insert(pairs.end(), order.begin(), order.end());
    OpenPage("QuoteReport", LAYOUT_MARKET_LIST, pairs, Delivery::Queued);
}

void SortByColumn(IMainWnd&, const CString& param) {
    CStringArray pieces;
    // "5,1" opens the list with sort_col_id 5 and ascending 1. With fewer than two pieces the
    // command is ignored; pieces after the second are not read.
    if (SplitString(param, ",", pieces) >= 2)
        OpenMarket("999001.OTHER.block", {{"sort_col_id", pieces[0]}, {"ascending", pieces[1]}});
}

void ChangeCode(IMainWnd&, const CString& param) {
    common::CodeID code;
    code.fromString(param.Str());
    // The code is parsed and written out again, so listeners get its full form and not the
    // caller's spelling.
    TellWindows(LINKAGE_STOCK, {{"code", code.toFullString()}}, Delivery::AtOnce);
}

void ToggleInformation(IMainWnd& main, const CString&) {
    constexpr char c_panel[] = "information";
    // The panel's state is asked each time and not remembered here, since it can also be closed in
    // other ways.
    if (main.IsPanelVisible(c_panel, "public_owner"))
        HidePanel(c_panel);
    else
        ShowPanel(c_panel);
}

using Command = void (*)(IMainWnd& main, const CString& param);

const std::map<CString, Command>& Commands() {
    // Built at the first call and shared afterwards. The lambdas capture nothing, which lets them
    // convert to the plain function pointer Command.
    static const std::map<CString, Command> commands{
        {"Panelox.OpenJiangeSquare", [](auto&, auto&) { OpenGannPage("DiagramJiangeSquare"); }},
        {"Panelox.OpenJiangeHexagon", [](auto&, auto&) { OpenGannPage("DiagramJiangeHexagon"); }},
        {"Panelox.OpenSkyMap", [](auto&, auto&) { OpenPage("SkyMap"); }},
        {"Panelox.FundMoveMonitor", [](auto&, auto&) { OpenPage("FundMoveMonitor"); }},
        {"Panelox.AHRelated", [](auto&, auto&) { OpenPage("AHRelated"); }},
        {"Panelox.OpenAnalyseReport", OpenAnalyseReport},
        {"Panelox.PrintPreview",
         [](auto&, auto&) {
             TellWindows(LINKAGE_PRINT, {{"print_type", "preview"}});
         }},
        {"Panelox.PrintNow",
         [](auto&, auto&) {
             TellWindows(LINKAGE_PRINT, {{"print_type", "now"}});
         }},
        {"Panelox.OpenInfoTree", ToggleInformation},
        {"Panelox.FullScreen", [](auto& main, auto&) { main.ToggleFrameMaximize(); }},
        {"Panelox.SelfBlock", [](auto&, auto& group) { OpenGroup("Self", group); }},
        {"Panelox.SysBlock", OpenBlock},
        {"Panelox.BlockMonitor",
         [](auto&, auto& command) {
             // The parameter is itself the number of a keyboard command, as text; PageOfAction in
             // Pages.h reads it the same way.
             TellWindows(LINKAGE_KEYBOARD_COMMAND, {{"keyboard_cmd", command}});
         }},
        {"Panelox.HKStockConnect",
         [](auto&, auto&) {
             // Goes the same way as BlockMonitor, but with a fixed number instead of the
             // parameter.
             TellWindows(LINKAGE_KEYBOARD_COMMAND, {{"keyboard_cmd", std::to_string(KEYCMD_HK_CONNECT)}});
         }},
        {"Panelox.Market", [](auto&, auto& market) { OpenMarket(market); }},
        {"Panelox.SortOfCol", SortByColumn},
        {"Panelox.GeneralSort",
         [](auto&, auto& type) {
             // The panel is shown before the type is sent, so that it can be there to receive it.
             ShowPanel("general_sort");
             TellWindows(LINKAGE_GENERAL_SORT, {{"type", type}});
         }},
        {"Panelox.FakeToolBar",
         [](auto&, auto& button) {
             TellWindows(LINKAGE_TOOL_BUTTON, {{"toolbar_id", button}});
         }},
        {"Panelox.CodeChange", ChangeCode},
    };
    return commands;
}

}  // namespace

void RunMenuCommand(const char* command, const char* param) {
    IMainWnd* main = command ? MainWnd() : nullptr;
    // A null command or a missing main window counts as not found, so the function below always
    // gets a valid main window.
    const auto found = main ? Commands().find(command) : Commands().end();
    if (found != Commands().end())
        found->second(*main, param);
}
