#pragma once

// The messages by which windows of the program talk to each other, as far as pages of diagrams take part.
enum Linkage {
    LINKAGE_PRINT = 1003,        // "print_type": "preview", "now"
    LINKAGE_TOOL_BUTTON = 1004,  // "toolbar_id" and its keys
    LINKAGE_SETTINGS = 1005,     // settings changed
    LINKAGE_KEY = 1008,          // "keydown_value"
    LINKAGE_REDRAW_INTRADAY = 1009,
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
    LINKAGE_SELF_GROUPS = 10011,
    LINKAGE_HK_LEVEL2 = 10013,
    LINKAGE_SHORT_WIZARD = 10015,  // "type"
};
