#pragma once

// What one window asks of the others, whichever module they are in. Nothing happens when nobody listens.

#include <string>
#include <utility>
#include <vector>

#include "app/LayoutNotify.h"
#include "app/Linkage.h"
#include "app/MainWnd.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/Url.h"

using LinkagePairs = std::vector<std::pair<const char*, CString>>;
enum class Delivery { AtOnce, Queued };  // the windows act before the call returns, or after what runs now

// For what has no verb of its own. False without a main window.
inline bool TellWindows(Linkage message, const LinkagePairs& pairs = {}, Delivery delivery = Delivery::Queued,
                        const CString& sender = "") {
    IMainWnd* main = MainWnd();
    const bool isQueued = delivery == Delivery::Queued;
    CLinkageParam bag(message, isQueued);
    bag.m_strSender = sender;
    for (const auto& [key, value] : pairs)
        bag.AddParam(key, value);
    if (main)
        main->SendLinkageMsg(message, &bag, 0, isQueued);
    return main != nullptr;
}

inline void ShowPanel(const CString& panel) {
    if (IMainWnd* main = MainWnd())
        main->ShowPanel(panel, PanelMode_Open, "public_owner");
}

inline void HidePanel(const CString& panel) {
    if (IMainWnd* main = MainWnd())
        main->ShowPanel(panel, PanelMode_Hide, "public_owner");
}

enum class BlockChart { Minutes, LastKind };

// Its chart, of the kind that was shown last; that of a block by choice.
inline void OpenSecurity(const common::CodeID& code, const LinkagePairs& more = {},
                         BlockChart blockChart = BlockChart::Minutes) {
    if (code.code.empty())
        return;
    LinkagePairs pairs{{"diagram_msg_id", std::to_string(LAYOUT_CHART_KIND)}};
    if (code.type == common::TYPE_BLOCK && blockChart == BlockChart::Minutes)
        pairs.push_back({"tech_type", "1"});
    pairs.push_back({"code", code.toFullString()});
    pairs.push_back({"active_quote", "1"});  // the panel is shown here
    pairs.insert(pairs.end(), more.begin(), more.end());
    TellWindows(LINKAGE_OPEN_LAYOUT, pairs, Delivery::AtOnce);
    ShowPanel("quote_diagram");
}

// A page of the main view. Its diagrams hear the notification with the further pairs.
inline bool OpenPage(const char* page, LayoutNotify notification = {}, const LinkagePairs& more = {},
                     Delivery delivery = Delivery::AtOnce) {
    LinkagePairs pairs{{"diagram_layout_name", page}, {"diagram_msg_id", std::to_string(notification)}};
    pairs.insert(pairs.end(), more.begin(), more.end());
    return TellWindows(LINKAGE_OPEN_LAYOUT, pairs, delivery);
}

// One of the user's groups, on one of the pages that list them.
inline bool OpenGroup(const char* page = "Self", const CString& group = "自选股") {
    return OpenPage(page, LAYOUT_BLOCK_CHOSEN, {{"block_name", group}, {"default_sort_flag", "FALSE"}},
                    Delivery::Queued);
}

// In the quote browser: an address, or the name of one of the service's pages. Messages and pages name them, too, so
// what leads elsewhere is refused.
inline bool OpenInBrowser(const CString& page, Delivery delivery = Delivery::Queued) {
    return IsWebPage(page) &&
           TellWindows(LINKAGE_TOOL_BUTTON, {{"toolbar_id", "openQuoteBrowser"}, {"toolbar_option", page}}, delivery);
}

// The user's groups of securities. A diagram gives its id, and does not act on its own news.
inline void TellGroupsChanged(int diagram = 0) {
    TellWindows(LINKAGE_SELF_GROUPS, {{"message_from", std::to_string(diagram)}});
}

// Colours, drawings and what IQxMiscellany holds are read anew only while their settings object is modified: set, tell,
// then save. All other settings are read anew each time, so they may be saved before.
inline void TellSettingsChanged(Delivery delivery = Delivery::AtOnce) {
    TellWindows(LINKAGE_SETTINGS, {}, delivery);
}
