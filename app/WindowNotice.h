#pragma once

// What the main program tells the windows of a layout by WM_LAYOUT_NOTIFY, with its value.
enum WindowNotice : unsigned {
    NOTICE_ACTIVE = 1,  // 1: the window's tab is the shown one of its cell, 0: another is
    NOTICE_HIDDEN = 2,
    NOTICE_VALUE = 4,
    NOTICE_FOCUS = 5,  // take it
    NOTICE_MOVED = 6,  // a LayoutPlace
    NOTICE_IDLE = 7,
    NOTICE_OPENED = 8,  // the value that the layout was opened with
    NOTICE_HELP = 9,    // the user picked this dialog while asking for help
};

enum LayoutPlace : unsigned {
    PLACE_PAGE = 1,
    PLACE_DOCK = 2,
    PLACE_POPUP = 3,
};
