/*
 * Describes two dialogs as constant tables, a filter with two conditions and an on-screen
 * keyboard, and ties each to a resource number of this module. An item gives its control class,
 * caption, number, left, top, width, height and style. The tables hold layout only.
 */
#include "platform/system/Module.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Resources.h"

// Dialogs of the common controls, which take their templates from this library.
namespace {

constexpr DWORD BUTTON = BS_PUSHBUTTON | WS_TABSTOP;
// The list style allows choosing but no typing; the scroll bar serves lists longer than the opened
// box.
constexpr DWORD LIST = CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP;
constexpr DWORD EDIT = ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP;

// Box 1001 stands beside field 1003, and 1002 beside 1004. WS_GROUP on 1005 starts a group and on
// the second frame ends it, so 1005 and 1006 exclude each other. The height of 100 for the combo
// boxes includes the opened list. Items numbered -1 are frames and plain text.
constexpr DialogItem FILTER_ITEMS[] = {
    {"Button", "第一个条件", -1, 7, 7, 186, 34, BS_GROUPBOX},
    {"ComboBox", "", 1001, 14, 20, 70, 100, LIST},
    {"Edit", "", 1003, 90, 20, 96, 12, EDIT},
    {"Button", "与", 1005, 30, 46, 40, 10, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "或", 1006, 90, 46, 40, 10, BS_AUTORADIOBUTTON},
    {"Button", "第二个条件", -1, 7, 60, 186, 34, BS_GROUPBOX | WS_GROUP},
    {"ComboBox", "", 1002, 14, 73, 70, 100, LIST},
    {"Edit", "", 1004, 90, 73, 96, 12, EDIT},
    {"Static", "使用 ? 代表单个字符\r\n使用 * 代表多个字符", -1, 7, 100, 120, 20, SS_LEFT},
    {"Button", "确定", IDOK, 88, 124, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 143, 124, 50, 14, BUTTON},
};
constexpr DialogTemplate FILTER{"过滤条件设置", 0, 0, 200, 145, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                FILTER_ITEMS};

// The on-screen keyboard: keys 6000 to 6046 in four rows. Their captions change with 大写 and shift.
constexpr DialogItem KEYBOARD_ITEMS[] = {
#define KEY(text, number, row, left, column) \
    { "Button", text, 6000 + number, 4 + left + 15 * column, 4 + 15 * row, 14, 14, BUTTON }
    KEY("`", 0, 0, 0, 0),
    KEY("1", 1, 0, 0, 1),
    KEY("2", 2, 0, 0, 2),
    KEY("3", 3, 0, 0, 3),
    KEY("4", 4, 0, 0, 4),
    KEY("5", 5, 0, 0, 5),
    KEY("6", 6, 0, 0, 6),
    KEY("7", 7, 0, 0, 7),
    KEY("8", 8, 0, 0, 8),
    KEY("9", 9, 0, 0, 9),
    KEY("0", 10, 0, 0, 10),
    KEY("-", 11, 0, 0, 11),
    KEY("=", 12, 0, 0, 12),
    KEY("q", 13, 1, 22, 0),
    KEY("w", 14, 1, 22, 1),
    KEY("e", 15, 1, 22, 2),
    KEY("r", 16, 1, 22, 3),
    KEY("t", 17, 1, 22, 4),
    KEY("y", 18, 1, 22, 5),
    KEY("u", 19, 1, 22, 6),
    KEY("i", 20, 1, 22, 7),
    KEY("o", 21, 1, 22, 8),
    KEY("p", 22, 1, 22, 9),
    KEY("[", 23, 1, 22, 10),
    KEY("]", 24, 1, 22, 11),
    KEY("\\", 25, 1, 22, 12),
    KEY("a", 26, 2, 30, 0),
    KEY("s", 27, 2, 30, 1),
    KEY("d", 28, 2, 30, 2),
    KEY("f", 29, 2, 30, 3),
    KEY("g", 30, 2, 30, 4),
    KEY("h", 31, 2, 30, 5),
    KEY("j", 32, 2, 30, 6),
    KEY("k", 33, 2, 30, 7),
    KEY("l", 34, 2, 30, 8),
    KEY(";", 35, 2, 30, 9),
    KEY("'", 36, 2, 30, 10),
    KEY("z", 37, 3, 38, 0),
    KEY("x", 38, 3, 38, 1),
    KEY("c", 39, 3, 38, 2),
    KEY("v", 40, 3, 38, 3),
    KEY("b", 41, 3, 38, 4),
    KEY("n", 42, 3, 38, 5),
    KEY("m", 43, 3, 38, 6),
    KEY(",", 44, 3, 38, 7),
    KEY(".", 45, 3, 38, 8),
    KEY("/", 46, 3, 38, 9),
#undef KEY
    {"Button", "退格", 3002, 199, 4, 28, 14, BUTTON},
    {"Button", "大写", 6092, 4, 34, 29, 14, BUTTON},
    {"Button", "shift", 6093, 4, 49, 37, 14, BUTTON},
    {"Button", "关闭", IDCANCEL, 199, 34, 28, 14, BUTTON},
};
// Keys are 14 wide and step by 15, which leaves a gap of one. For "q", number 13 in row 1, KEY
// gives control 6013 at left 4 + 22 = 26 and top 4 + 15 = 19. The size follows from the outermost
// keys plus a margin of 4: 199 + 28 + 4 = 231 and 49 + 14 + 4 = 67.
constexpr DialogTemplate KEYBOARD{"", 0, 0, 231, 67, WS_POPUP | WS_BORDER, KEYBOARD_ITEMS, 0, "Microsoft Sans Serif",
                                  8};

// Nothing here reads these two objects; constructing them as the library loads is what matters, so
// they must stay though they look unused. Dialog 6013 does not clash with key 6013, since dialogs
// and controls are numbered apart.
const DialogResource c_filter(ThisModule(), 105, FILTER);
const DialogResource c_keyboard(ThisModule(), 6013, KEYBOARD);

}  // namespace
