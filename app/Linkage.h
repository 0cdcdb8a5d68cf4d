#pragma once

// The messages by which the windows of the program talk to each other. `app/Verbs.h` says the most frequent ones.
enum Linkage {
    LINKAGE_PRINT = 1003,        // "print_type": "preview", "now"
    LINKAGE_TOOL_BUTTON = 1004,  // "toolbar_id" and its keys
    LINKAGE_SETTINGS = 1005,     // settings changed
    LINKAGE_KEY = 1008,          // "keydown_value"
    LINKAGE_REDRAW_INTRADAY = 1009,
    LINKAGE_SITE_ADDRESS = 1010,
    LINKAGE_CANCEL_ORDER = 1011,
    LINKAGE_QUOTES_RESET = 1014,
    LINKAGE_STOCK = 10001,        // the security that a window shows now
    LINKAGE_OPEN_LAYOUT = 10003,  // "diagram_layout_name", "diagram_msg_id" and the keys of that notification
    LINKAGE_STEP = 10004,         // "direction": "UP" or down
    LINKAGE_BACK = 10005,
    LINKAGE_GENERAL_SORT = 10006,  // "type"
    LINKAGE_BACK_TOO = 10007,
    LINKAGE_ASK_STOCK = 10008,  // answered by LINKAGE_STOCK
    LINKAGE_TO_PAGE = 10009,
    LINKAGE_KEYBOARD_COMMAND = 10010,  // "keyboard_cmd"
    LINKAGE_SELF_GROUPS = 10011,       // "message_from": the diagram that changed them, or 0
    LINKAGE_INDEX_CHANGED = 10012,     // of a formula: ICalcoraMng::GetIndexChange
    LINKAGE_HK_LEVEL2 = 10013,
    LINKAGE_SHORT_WIZARD = 10015,  // "type"
};
