#pragma once

// What the diagrams of a page tell each other (IDrawBase::OnLayoutNotify), with the keys of the parameter set.
enum LayoutNotify : unsigned {
    LAYOUT_TICK_SELECTED = 1001,    // "Begin", "Count"
    LAYOUT_BLOCK_CHOSEN = 1002,     // "block_name", "code", "blockType", "sel_dateType", "sel_dateSep"
    LAYOUT_MARKET_LIST = 1003,      // "market_array", "sort_col_id", "ascending"
    LAYOUT_COMPOSITION = 1004,      // "int"
    LAYOUT_CHART_KIND = 1005,       // "tech_type"
    LAYOUT_PAGE_LEFT = 1007,        // "return" = "1" refuses
    LAYOUT_COST_SCALE = 1008,       // price scale of the cost diagram
    LAYOUT_COST_BIND = 1009,        // "mouse_time", "mouse_price"
    LAYOUT_COST_PERIOD = 1010,      // "period_type", "request_period", "multiday_type", "multiday_num"
    LAYOUT_TOOLBAR_COMMAND = 1013,  // "id", "wparam"
    LAYOUT_HISTORY_DAY = 1014,      // "Date", "Time"
    LAYOUT_SETTINGS_CHANGED = 1015,
    LAYOUT_SELECTION_TAKEN = 1016,  // "this_addr"
    LAYOUT_SETTINGS_SAVED = 1017,   // "file_name"
    LAYOUT_REDRAW_INTRADAY = 1018,
    LAYOUT_ANALYSE_TYPE = 1019,  // "analyse_type": 1 formula, 2 strength, 3 stage ranking
    LAYOUT_LINKED_STOCK = 1020,  // "code"
    LAYOUT_REFILL_CODES = 1021,
    LAYOUT_BLOCK_MONITOR = 1022,        // "block_market_type", "block_name"
    LAYOUT_SELECT_ROW = 1023,           // "code"
    LAYOUT_SELF_GROUPS_CHANGED = 1024,  // "message_from"
    LAYOUT_PAGE_STOCK = 1025,           // "code"
    LAYOUT_WEB_PAGE = 1026,             // "id", "option", "moduleId", "code", "Name"
    LAYOUT_WEB_REFRESH = 1027,          // "strFrom"
    LAYOUT_WEB_HOME = 1028,
    LAYOUT_FONTS_CHANGED = 1029,
    LAYOUT_QUOTES_RESET = 1030,
    LAYOUT_TAB_CHOSEN = 1031,  // "Page": a tab that the diagram has named
};

// IDrawBase::OnMessage
enum DiagramMessage : unsigned {
    DIAGRAM_SHOW_CODE = 4096,  // a code record
    DIAGRAM_SHOW_INDICATOR = 4098,
    DIAGRAM_KEYBOARD_COMMAND = 4114,
    DIAGRAM_ADD_CODE = 4115,  // a code record
};
