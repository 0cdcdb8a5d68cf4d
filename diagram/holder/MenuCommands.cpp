#include "diagram/holder/MenuCommands.h"

#include <initializer_list>
#include <map>
#include <utility>

#include "app/Linkage.h"
#include "diagram/holder/Services.h"
#include "helpers/text/Texts.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

constexpr const char* c_owner = "public_owner";

using Pairs = std::initializer_list<std::pair<const char*, CString>>;

CLinkageParam Bag(const Pairs& pairs) {
    CLinkageParam bag;
    for (const auto& [key, value] : pairs)
        bag.AddParam(key, value);
    return bag;
}

void Send(IMainWnd& main, int message, const Pairs& pairs) {
    CLinkageParam bag = Bag(pairs);
    bag.m_nMsgId = message;
    main.SendLinkageMsg(message, &bag, 0, 0);
}

void Post(IMainWnd& main, int message, CLinkageParam bag) {
    bag.m_nMsgId = message;
    bag.m_nFlag = 1;
    main.SendLinkageMsg(message, &bag, 0, 1);
}

void Post(IMainWnd& main, int message, const Pairs& pairs) {
    Post(main, message, Bag(pairs));
}

void OpenPage(IMainWnd& main, const char* page) {
    Send(main, LINKAGE_OPEN_LAYOUT, {{"diagram_layout_name", page}, {"diagram_msg_id", "0"}});
}

void OpenGannPage(IMainWnd& main, const char* page) {
    main.ShowPanel("jiange_diagram", 1, c_owner);
    OpenPage(main, page);
    Post(main, LINKAGE_ASK_STOCK, Pairs());
}

void OpenAnalyseReport(IMainWnd& main, const CString& kind) {
    const char* type = kind == "formula" ? "1" : kind == "strength" ? "2" : kind == "stageranking" ? "3" : nullptr;
    if (type)
        Send(main, LINKAGE_OPEN_LAYOUT,
             {{"diagram_layout_name", "AnalyseReport"}, {"diagram_msg_id", "1019"}, {"analyse_type", type}});
}

void OpenBlock(IMainWnd& main, const CString& name) {
    ICodePropertyMng::List blocks;
    ICodePropertyMng::instance()->getSysBlockCodeProperty(blocks);
    for (const auto& block : blocks) {
        if (name != block->name.c_str())
            continue;
        CLinkageParam bag = Bag({{"diagram_msg_id", "1005"}, {"tech_type", "1"}});
        bag.addParamCodeID(block->code);
        Post(main, LINKAGE_OPEN_LAYOUT, bag);
        return;
    }
}

void SortByColumn(IMainWnd& main, const CString& param) {
    CStringArray pieces;
    if (SplitString(param, ",", pieces) < 2)
        return;
    Post(main, LINKAGE_OPEN_LAYOUT,
         {{"diagram_layout_name", "QuoteReport"},
          {"diagram_msg_id", "1003"},
          {"market_array", "999001.OTHER.block"},
          {"sort_col_id", pieces[0]},
          {"ascending", pieces[1]}});
}

void ChangeCode(IMainWnd& main, const CString& param) {
    common::CodeID code;
    code.fromString(param.Str());
    CLinkageParam bag(LINKAGE_STOCK);
    bag.addParamCodeID(code);
    main.SendLinkageMsg(LINKAGE_STOCK, &bag, 0, 0);
}

using Command = void (*)(IMainWnd& main, const CString& param);

const std::map<CString, Command>& Commands() {
    static const std::map<CString, Command> commands{
        {"Panelox.OpenJiangeSquare", [](auto& main, auto&) { OpenGannPage(main, "DiagramJiangeSquare"); }},
        {"Panelox.OpenJiangeHexagon", [](auto& main, auto&) { OpenGannPage(main, "DiagramJiangeHexagon"); }},
        {"Panelox.OpenSkyMap", [](auto& main, auto&) { OpenPage(main, "SkyMap"); }},
        {"Panelox.FundMoveMonitor", [](auto& main, auto&) { OpenPage(main, "FundMoveMonitor"); }},
        {"Panelox.AHRelated", [](auto& main, auto&) { OpenPage(main, "AHRelated"); }},
        {"Panelox.OpenAnalyseReport", OpenAnalyseReport},
        {"Panelox.PrintPreview",
         [](auto& main, auto&) {
             Post(main, LINKAGE_PRINT, {{"print_type", "preview"}});
         }},
        {"Panelox.PrintNow",
         [](auto& main, auto&) {
             Post(main, LINKAGE_PRINT, {{"print_type", "now"}});
         }},
        {"Panelox.OpenInfoTree",
         [](auto& main, auto&) {
             main.ShowPanel("information", main.IsPanelVisible("information", c_owner) ? 3 : 1, c_owner);
         }},
        {"Panelox.FullScreen", [](auto& main, auto&) { main.ToggleFrameMaximize(); }},
        {"Panelox.SelfBlock",
         [](auto& main, auto& param) {
             Post(main, LINKAGE_OPEN_LAYOUT,
                  {{"diagram_layout_name", "Self"},
                   {"diagram_msg_id", "1002"},
                   {"block_name", param},
                   {"default_sort_flag", "FALSE"}});
         }},
        {"Panelox.SysBlock", OpenBlock},
        {"Panelox.BlockMonitor",
         [](auto& main, auto& param) {
             Post(main, LINKAGE_KEYBOARD_COMMAND, {{"keyboard_cmd", param}});
         }},
        {"Panelox.HKStockConnect",
         [](auto& main, auto&) {
             Post(main, LINKAGE_KEYBOARD_COMMAND, {{"keyboard_cmd", "399"}});
         }},
        {"Panelox.Market",
         [](auto& main, auto& param) {
             Post(main, LINKAGE_OPEN_LAYOUT,
                  {{"diagram_layout_name", "QuoteReport"}, {"diagram_msg_id", "1003"}, {"market_array", param}});
         }},
        {"Panelox.SortOfCol", SortByColumn},
        {"Panelox.GeneralSort",
         [](auto& main, auto& param) {
             main.ShowPanel("general_sort", 1, c_owner);
             Post(main, LINKAGE_GENERAL_SORT, {{"type", param}});
         }},
        {"Panelox.FakeToolBar",
         [](auto& main, auto& param) {
             Post(main, LINKAGE_TOOL_BUTTON, {{"toolbar_id", param}});
         }},
        {"Panelox.CodeChange", ChangeCode},
    };
    return commands;
}

}  // namespace

void RunMenuCommand(const char* command, const char* param) {
    IMainWnd* main = command ? MainWnd() : nullptr;
    const auto found = main ? Commands().find(command) : Commands().end();
    if (found != Commands().end())
        found->second(*main, param);
}
