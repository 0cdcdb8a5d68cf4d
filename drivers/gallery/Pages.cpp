/*
 * Fills the gallery's pages with controls in fixed states and draws the pages for fonts and
 * shapes. GalleryPages is the table that ties each page's file name and title to its function,
 * either one that adds controls to a window or one that paints on a device context. Controls are
 * created through Add and then set by messages, mostly with contents from c_names. Positions are
 * fixed, so the layout depends on the numbers in each function.
 */
#include "drivers/gallery/Pages.h"

#include <cstdio>

#include "drivers/gallery/Hosts.h"
#include "drivers/gallery/Report.h"
#include "drivers/gallery/VirtualGrid.h"
#include "drivers/gallery/Widgetra.h"
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Smooth.h"
#include "platform/mfc/Buttons.h"
#include "platform/user/BarControls.h"
#include "platform/user/Controls.h"
#include "platform/user/FieldControls.h"
#include "platform/user/RichEdit.h"

namespace {

// Tables takes a name for each of its 12 rows, so the list must not get shorter than that.
constexpr const char* c_names[] = {"上证指数", "深证成指", "创业板指", "科创50",   "沪深300",  "中证500",
                                   "上证50",   "中小100",  "北证50",   "恒生指数", "国企指数", "道琼斯"};

// Creates a visible child that Tab can reach and gives it the GUI font, which a new control does
// not take by itself. The handle is returned so that calls can be nested in a message or in
// Disabled.
HWND Add(HWND page, const char* className, const char* text, int x, int y, int width, int height, DWORD style = 0) {
    const HWND control = CreateWindowEx(0, className, text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, x, y, width,
                                        height, page, nullptr, nullptr, nullptr);
    SendMessage(control, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), FALSE);
    return control;
}

HWND Disabled(HWND control) {
    EnableWindow(control, FALSE);
    return control;
}

// Messages carry pointers as LPARAM. SendMessage returns after the control has handled the
// message, so structures on the stack will do.
LPARAM Address(const void* data) {
    return reinterpret_cast<LPARAM>(data);
}

// The width is fixed at 200, so labels at 20 and 220 on one row meet without overlapping.
void Label(HWND page, const char* text, int x, int y) {
    Add(page, "Static", text, x, y, 200, 14);
}

void Buttons(HWND page) {
    Add(page, "Button", "普通(&N)", 20, 20, 80, 24);
    Add(page, "Button", "默认(&D)", 110, 20, 80, 24, BS_DEFPUSHBUTTON);
    Disabled(Add(page, "Button", "禁用", 200, 20, 80, 24));
    // Holds the button in its pressed look without a click.
    SendMessage(Add(page, "Button", "按下", 290, 20, 80, 24), BM_SETSTATE, TRUE, 0);
    Add(page, "Button", "两行文字的\n按钮", 380, 20, 80, 40, BS_MULTILINE);
    // The states are unchecked, checked and undetermined, one row each at y = 80, 104 and 128.
    // Radio buttons know only the first two, so they stop before the third row.
    for (int state = 0; state < 3; ++state) {
        const int y = 80 + 24 * state;
        SendMessage(Add(page, "Button", "复选框", 20, y, 90, 16, BS_AUTO3STATE), BM_SETCHECK,
                    static_cast<WPARAM>(state), 0);
        SendMessage(Disabled(Add(page, "Button", "禁用", 110, y, 90, 16, BS_AUTO3STATE)), BM_SETCHECK,
                    static_cast<WPARAM>(state), 0);
        if (state < 2) {
            SendMessage(Add(page, "Button", "单选框", 210, y, 90, 16, BS_RADIOBUTTON), BM_SETCHECK,
                        static_cast<WPARAM>(state), 0);
            SendMessage(Disabled(Add(page, "Button", "禁用", 300, y, 90, 16, BS_RADIOBUTTON)), BM_SETCHECK,
                        static_cast<WPARAM>(state), 0);
        }
    }
    Add(page, "Button", "分组框", 20, 170, 250, 90, BS_GROUPBOX);
    // A check box that looks like a push button: when checked, it stays down.
    SendMessage(Add(page, "Button", "工具按钮", 290, 180, 80, 24, BS_AUTOCHECKBOX | BS_PUSHLIKE), BM_SETCHECK,
                BST_CHECKED, 0);
    const HWND icon = Add(page, "Static", "", 290, 215, 32, 32, SS_ICON);
    SendMessage(icon, STM_SETICON, reinterpret_cast<WPARAM>(LoadIcon(nullptr, IDI_INFORMATION)), 0);
    // The three texts lie inside the group box, which spans 20 to 270 across and 170 to 260 down.
    Add(page, "Static", "左对齐，自动换行的说明文字", 35, 192, 100, 40);
    Add(page, "Static", "右对齐", 150, 192, 100, 14, SS_RIGHT);
    Disabled(Add(page, "Static", "禁用的文字", 150, 212, 100, 14, SS_RIGHT));
}

void Edits(HWND page) {
    Label(page, "单行", 20, 20);
    // Takes the focus, so that one field of the page shows a focused state.
    SetFocus(Add(page, "Edit", "600000 浦发银行", 20, 40, 180, 22, WS_BORDER | ES_AUTOHSCROLL));
    Label(page, "只读", 220, 20);
    Add(page, "Edit", "只能查看", 220, 40, 180, 22, WS_BORDER | ES_AUTOHSCROLL | ES_READONLY);
    Label(page, "禁用", 20, 75);
    Disabled(Add(page, "Edit", "不能修改", 20, 95, 180, 22, WS_BORDER | ES_AUTOHSCROLL));
    Label(page, "密码，数字靠右", 220, 75);
    Add(page, "Edit", "secret", 220, 95, 85, 22, WS_BORDER | ES_PASSWORD);
    Add(page, "Edit", "1234.56", 315, 95, 85, 22, WS_BORDER | ES_RIGHT);
    Label(page, "多行", 20, 130);
    // Has more lines than the height of 90 can show, so the scroll bar has something to scroll.
    // Latin and Chinese text try both ways of wrapping.
    Add(page, "Edit",
        "第一行\r\n第二行 with English words that wrap around where a blank "
        "is\r\n第三行：涨跌幅、成交量、換手率，这一行很长，要在汉字之间换行\r\n4\r\n5\r\n6\r\n7\r\n8",
        20, 150, 380, 90, WS_BORDER | WS_VSCROLL | ES_MULTILINE);
}

void Lists(HWND page) {
    // List boxes and combo boxes take a string in the same parameters, so the message alone tells
    // them apart. Returning the list lets the selection follow, which needs the entries to exist.
    const auto fill = [](HWND list, UINT message) {
        for (const char* const name : c_names)
            SendMessage(list, message, 0, Address(name));
        return list;
    };
    SendMessage(fill(Add(page, "ListBox", "", 20, 20, 130, 120, WS_BORDER | WS_VSCROLL), LB_ADDSTRING), LB_SETCURSEL, 2,
                0);
    const HWND several =
        fill(Add(page, "ListBox", "", 170, 20, 130, 120, WS_BORDER | WS_VSCROLL | LBS_EXTENDEDSEL), LB_ADDSTRING);
    // Two entries with a gap between them, which an extended selection allows.
    SendMessage(several, LB_SETSEL, TRUE, 1);
    SendMessage(several, LB_SETSEL, TRUE, 3);
    Disabled(fill(Add(page, "ListBox", "", 320, 20, 130, 120, WS_BORDER | WS_VSCROLL), LB_ADDSTRING));
    // For a combo box, the height of 200 takes in the list that drops down, not just the field.
    SendMessage(fill(Add(page, "ComboBox", "", 20, 160, 130, 200, CBS_DROPDOWNLIST), CB_ADDSTRING), CB_SETCURSEL, 0, 0);
    SendMessage(fill(Add(page, "ComboBox", "", 170, 160, 130, 200, CBS_DROPDOWN), CB_ADDSTRING), CB_SETCURSEL, 1, 0);
    SendMessage(Disabled(fill(Add(page, "ComboBox", "", 320, 160, 130, 200, CBS_DROPDOWNLIST), CB_ADDSTRING)),
                CB_SETCURSEL, 2, 0);
}

void Bars(HWND page) {
    // Range 0 to 100, page 20, position 30. The page takes part of the range, so the furthest
    // position is 100 - 20 + 1 = 81.
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_ALL, 0, 100, 20, 30, 0};
    SetScrollInfo(Add(page, "ScrollBar", "", 20, 20, 250, 17, SBS_HORZ), SB_CTL, &info, TRUE);
    SetScrollInfo(Add(page, "ScrollBar", "", 420, 20, 17, 200, SBS_VERT), SB_CTL, &info, TRUE);
    SendMessage(Add(page, PROGRESS_CLASS, "", 20, 55, 250, 16), PBM_SETPOS, 65, 0);
    // One slider with ticks on one side at y = 90 and one with ticks on both sides at y = 135. The
    // tick frequency works only with TBS_AUTOTICKS, which both have.
    for (const DWORD style : {TBS_AUTOTICKS, TBS_AUTOTICKS | TBS_BOTH}) {
        const HWND slider = Add(page, TRACKBAR_CLASS, "", 20, style & TBS_BOTH ? 135 : 90, 250, 36, style);
        SendMessage(slider, TBM_SETTICFREQ, 10, 0);
        SendMessage(slider, TBM_SETPOS, TRUE, 40);
    }
    // Disabling stops user input, not messages, so the position can still be set.
    SendMessage(Disabled(Add(page, TRACKBAR_CLASS, "", 300, 20, 40, 200, TBS_VERT)), TBM_SETPOS, TRUE, 60);
    const HWND edit = Add(page, "Edit", "25", 20, 190, 80, 22, WS_BORDER);
    // Needs no place or size of its own: as the buddy is set, the arrows move to the edit's right
    // edge. UDS_SETBUDDYINT makes them write their number into it.
    const HWND arrows = Add(page, UPDOWN_CLASS, "", 0, 0, 0, 0, UDS_ALIGNRIGHT | UDS_SETBUDDYINT);
    SendMessage(arrows, UDM_SETBUDDY, reinterpret_cast<WPARAM>(edit), 0);
    SendMessage(arrows, UDM_SETRANGE32, 0, 100);
}

void Tables(HWND page) {
    const HWND tabs = Add(page, WC_TABCONTROL, "", 20, 15, 430, 170);
    for (const char* const title : {"自选股", "沪深A股", "板块"}) {
        TCITEM item{};
        item.mask = TCIF_TEXT;
        item.pszText = const_cast<char*>(title);
        // The index lies past the last tab, so each title goes to the end and the order stays.
        SendMessage(tabs, TCM_INSERTITEM, 99, Address(&item));
    }
    // The list is a child of the page, not of the tab control, and is placed over the tab's inner
    // area by its coordinates alone.
    const HWND list = Add(page, WC_LISTVIEW, "", 30, 45, 410, 130, WS_BORDER | LVS_REPORT | LVS_SHOWSELALWAYS);
    SendMessage(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES | LVS_EX_CHECKBOXES);
    const char* const titles[] = {"代码", "名称", "现价", "涨幅"};
    for (int i = 0; i < 4; ++i) {
        LVCOLUMN column{};
        column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT;
        column.pszText = const_cast<char*>(titles[i]);
        column.cx = 95;
        // Price and change, columns 2 and 3, are aligned right as numbers.
        column.fmt = i > 1 ? LVCFMT_RIGHT : LVCFMT_LEFT;
        SendMessage(list, LVM_INSERTCOLUMN, static_cast<WPARAM>(i), Address(&column));
    }
    // Row 2, for example, gets the code 600014, the price 2 * 3.17 + 5 = 11.34 and the change 2 *
    // 0.37 - 2 = -1.26%. The changes run from minus to plus, so both signs appear.
    for (int row = 0; row < 12; ++row) {
        char code[16], price[16], change[16];
        std::snprintf(code, sizeof(code), "60%04d", row * 7);
        std::snprintf(price, sizeof(price), "%.2f", row * 3.17 + 5);
        std::snprintf(change, sizeof(change), "%+.2f%%", row * 0.37 - 2);
        const char* const texts[] = {code, c_names[row], price, change};
        for (int column = 0; column < 4; ++column) {
            LVITEM item{};
            item.mask = LVIF_TEXT;
            item.iItem = row;
            item.iSubItem = column;
            item.pszText = const_cast<char*>(texts[column]);
            // Column 0 inserts the row; the others can only be set on a row that exists, so the
            // columns must go in ascending order.
            SendMessage(list, column ? LVM_SETITEM : LVM_INSERTITEM, 0, Address(&item));
        }
    }
    LVITEM chosen{};
    // The mask names the bits to change, the state their new values. LVS_SHOWSELALWAYS keeps the
    // chosen row marked while the focus is elsewhere.
    chosen.state = chosen.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    SendMessage(list, LVM_SETITEMSTATE, 2, Address(&chosen));
    const HWND tree = Add(page, WC_TREEVIEW, "", 20, 195, 200, 120,
                          WS_BORDER | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS);
    for (int i = 0; i < 3; ++i) {
        TVINSERTSTRUCT insert{};
        insert.hParent = TVI_ROOT;
        insert.item.mask = TVIF_TEXT;
        insert.item.pszText = const_cast<char*>(c_names[i]);
        // The handle of the new root entry becomes the parent for the next insertion, so c_names[i
        // + 3] ends up below c_names[i].
        insert.hParent = reinterpret_cast<HTREEITEM>(SendMessage(tree, TVM_INSERTITEM, 0, Address(&insert)));
        insert.item.pszText = const_cast<char*>(c_names[i + 3]);
        const LRESULT child = SendMessage(tree, TVM_INSERTITEM, 0, Address(&insert));
        // Selecting a child opens its parent, so the middle branch is shown open and the other two
        // closed.
        if (i == 1)
            SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, child);
    }
}

void Dates(HWND page) {
    Add(page, DATETIMEPICK_CLASS, "", 20, 20, 120, 22);
    Add(page, DATETIMEPICK_CLASS, "", 160, 20, 100, 22, DTS_TIMEFORMAT);
    Add(page, DATETIMEPICK_CLASS, "", 280, 20, 170, 22, DTS_LONGDATEFORMAT | DTS_SHOWNONE);
    // One value a month: the one before, the one shown and the one after. Bit n stands for day n +
    // 1, so bits 0, 5, 14 and 20 make the 1st, 6th, 15th and 21st bold.
    const MONTHDAYSTATE bold[3] = {0, 0x104021, 0};
    SendMessage(Add(page, MONTHCAL_CLASS, "", 20, 60, 200, 180, WS_BORDER | MCS_DAYSTATE), MCM_SETDAYSTATE, 3,
                Address(bold));
    // Twelve tabs do not fit into a width of 210, so the control has to offer scrolling.
    const HWND tabs = Add(page, WC_TABCONTROL, "", 240, 60, 210, 80);
    for (const char* const name : c_names) {
        const TCITEM item{TCIF_TEXT, 0, 0, const_cast<char*>(name), 0, 0, 0};
        SendMessage(tabs, TCM_INSERTITEM, 99, Address(&item));
    }
}

// One image list for the whole run, shared by Fields and AddToolBar and made at the first call.
// Pictures 0, 1 and 2 are information, warning and error; the callers rely on that order.
HIMAGELIST Pictures() {
    static const HIMAGELIST pictures = [] {
        const HIMAGELIST list = ImageList_Create(16, 16, ILC_COLOR32, 3, 0);
        for (const LPCSTR icon : {IDI_INFORMATION, IDI_WARNING, IDI_ERROR})
            ImageList_AddIcon(list, LoadIcon(nullptr, icon));
        return list;
    }();
    return pictures;
}

void Fields(HWND page) {
    // Builds the same controls twice, enabled at x = 20 and disabled at x = 240. The state goes in
    // as a style at creation.
    for (const bool enabled : {true, false}) {
        const int x = enabled ? 20 : 240;
        const DWORD state = enabled ? 0 : WS_DISABLED;
        // The four fields are packed into one number, the first in the highest byte.
        SendMessage(Add(page, WC_IPADDRESS, "", x, 20, 160, 22, WS_BORDER | state), IPM_SETADDRESS, 0, 0xC0A8010A);
        // The key is in the low byte and the modifiers in the high one: Ctrl+F5.
        SendMessage(Add(page, HOTKEY_CLASS, "", x, 52, 160, 22, WS_BORDER | state), HKM_SETHOTKEY,
                    MAKEWORD(VK_F5, HOTKEYF_CONTROL), 0);
        Add(page, WC_LINK, "请阅读<a>服务协议</a>和<a>风险提示</a>", x, 86, 200, 16, state);
        const HWND combo = Add(page, WC_COMBOBOXEX, "", x, 112, 160, 120, state);
        SendMessage(combo, CBEM_SETIMAGELIST, 0, Address(Pictures()));
        for (int i = 0; i < 3; ++i) {
            // The index -1 appends, and entry i takes picture i.
            const COMBOBOXEXITEM item{CBEIF_TEXT | CBEIF_IMAGE, -1, const_cast<char*>(c_names[i]), i, i};
            SendMessage(combo, CBEM_INSERTITEM, 0, Address(&item));
        }
        SendMessage(combo, CB_SETCURSEL, 1, 0);
        const HWND rich = Add(page, RICHEDIT_CLASS, "", x, 150, 200, 80, WS_BORDER | WS_VSCROLL | ES_MULTILINE | state);
        // The height is in twentieths of a point, so 200 is 10 points. The mask limits the change
        // to face, size and color.
        const CHARFORMAT format{sizeof(CHARFORMAT), CFM_FACE | CFM_SIZE | CFM_COLOR, 0, 200, RGB(0, 0, 160),
                                "Courier New"};
        // Sets the default format, so it has to come before the text that should take it.
        SendMessage(rich, EM_SETCHARFORMAT, 0, Address(&format));
        SetWindowText(rich, enabled ? "MA5:MA(C,5);\r\n五日均线\r\n3\r\n4\r\n5\r\n6" : "禁用");
    }
    // The windows go on using these objects after the function returns, so they cannot be locals.
    // When the page is opened again, Show has already destroyed the earlier buttons, and the same
    // objects take over the new ones.
    static CMFCButton s_faced, s_flat;
    static CMFCLinkCtrl s_link;
    static CMFCColorButton s_color;
    s_faced.SubclassWindow(Add(page, "Button", "底色", 20, 250, 80, 24));
    s_faced.SetFaceColor(RGB(255, 220, 120));
    s_flat.SubclassWindow(Add(page, "Button", "无边框", 110, 250, 80, 24));
    s_flat.m_nFlatStyle = CMFCButton::BUTTONSTYLE_NOBORDERS;
    s_flat.SetImage(ImageList_GetIcon(Pictures(), 0, ILD_NORMAL));
    s_link.SubclassWindow(Add(page, "Button", "点击查看更多", 200, 250, 90, 24));
    s_color.SubclassWindow(Add(page, "Button", "", 300, 250, 80, 24));
    s_color.SetColor(RGB(200, 40, 40));
}

// Makes a bar with a plain, a checked, a disabled and a drop-down button, and a separator before
// the third. The first number of a button is its picture in Pictures, the second its command; the
// disabled one simply lacks TBSTATE_ENABLED.
HWND AddToolBar(HWND page, int y, int height, DWORD style) {
    const HWND bar = Add(page, TOOLBARCLASSNAME, "", 20, y, 430, height, style);
    const TBBUTTON buttons[] = {{0, 1, TBSTATE_ENABLED, BTNS_BUTTON, 0, Address("普通")},
                                {1, 2, TBSTATE_ENABLED | TBSTATE_CHECKED, BTNS_CHECK, 0, Address("选中")},
                                {0, 0, 0, BTNS_SEP, 0, 0},
                                {2, 3, 0, BTNS_BUTTON, 0, Address("禁用")},
                                {0, 4, TBSTATE_ENABLED, BTNS_WHOLEDROPDOWN, 0, Address("更多")}};
    SendMessage(bar, TB_SETIMAGELIST, 0, Address(Pictures()));
    SendMessage(bar, TB_ADDBUTTONS, std::size(buttons), Address(buttons));
    return bar;
}

void ToolBars(HWND page) {
    AddToolBar(page, 20, 42, 0);
    const HWND bands = Add(page, REBARCLASSNAME, "", 20, 80, 430, 30, WS_BORDER);
    // The rebar lays out its bands itself, so the positions given to the two children do not
    // matter. The numbers 270 and 100 are the widths of the bands, and -1 appends each.
    for (const REBARBANDINFO band : {REBARBANDINFO{AddToolBar(page, 0, 24, TBSTYLE_FLAT | TBSTYLE_LIST), 270},
                                     REBARBANDINFO{Add(page, "Edit", "600000", 0, 0, 10, 22, WS_BORDER), 100}})
        SendMessage(bands, RB_INSERTBAND, static_cast<WPARAM>(-1), Address(&band));
    const HWND status = Add(page, STATUSCLASSNAME, "", 20, 130, 430, 24, SBARS_SIZEGRIP);
    // Right edges, not widths: the parts run from 0 to 140, from 140 to 280 and from there to the
    // end, which -1 stands for.
    const int edges[] = {140, 280, -1};
    SendMessage(status, SB_SETPARTS, 3, Address(edges));
    for (WPARAM part = 0; part < 3; ++part)
        SendMessage(status, SB_SETTEXT, part, Address(c_names[part]));
    SendMessage(status, SB_SETICON, 1, Address(LoadIcon(nullptr, IDI_INFORMATION)));
}

// Each line shows one size, normal at x = 10 and bold at x = 270. Lines move down by height + 10,
// so the first face has y = 10, 32, 56 and 82, and the second starts at 112.
void DrawFonts(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    int y = 10;
    for (const char* const face : {"宋体", "微软雅黑"}) {
        for (const int height : {12, 14, 16, 20}) {
            int x = 10;
            for (const int weight : {FW_NORMAL, FW_BOLD}) {
                // A negative height asks for the size of the characters rather than of the whole
                // line cell.
                const HFONT font = CreateFont(-height, 0, 0, 0, weight, 0, 0, 0, GB2312_CHARSET, 0, 0, 0, 0, face);
                const HGDIOBJ old = SelectObject(dc, font);
                TextOut(dc, x, y, "上证指数 3012.45 +1.23%", -1);
                // A font cannot be deleted while it is selected, so the old one goes back first.
                SelectObject(dc, old);
                DeleteObject(font);
                x += 260;
            }
            y += height + 10;
        }
    }
}

// Draws one column for each pen width, at x = 15, 165 and 315: four line styles on top, then the
// outlined shapes. A blended area with a smooth line over it fills the bottom.
void DrawShapes(HDC dc) {
    int x = 15;
    for (const int width : {1, 2, 4}) {
        for (const int style : {PS_SOLID, PS_DASH, PS_DOT, PS_DASHDOT}) {
            // Win32 keeps broken styles only for pens of width 1, and the wider columns put that
            // rule on view.
            const HPEN pen = CreatePen(style, width, RGB(200, 40, 40));
            const HGDIOBJ old = SelectObject(dc, pen);
            // The styles have the values 0 to 3, so they serve as row numbers: y = 15, 27, 39 and
            // 51.
            const int y = 15 + 12 * style;
            MoveToEx(dc, x, y, nullptr);
            LineTo(dc, x + 130, y);
            SelectObject(dc, old);
            DeleteObject(pen);
        }
        const HPEN pen = CreatePen(PS_SOLID, width, RGB(0, 90, 170));
        const HGDIOBJ old = SelectObject(dc, pen);
        Rectangle(dc, x, 70, x + 60, 110);
        RoundRect(dc, x + 70, 70, x + 130, 110, 16, 16);
        Ellipse(dc, x, 120, x + 60, 160);
        // Arcs run counterclockwise from the first radial point to the second, here from the right
        // over the top to the upper left, which leaves the upper slice.
        Pie(dc, x + 70, 120, x + 130, 160, x + 130, 130, x + 70, 120);
        SelectObject(dc, old);
        DeleteObject(pen);
        x += 150;
    }
    // The first and last points are the bottom corners, which close the area for the fill.
    const POINT area[] = {{15, 260}, {15, 210}, {90, 190}, {160, 225}, {250, 180}, {250, 260}};
    gdi::Smooth smooth(dc);
    smooth.GradientPolygon(area, 6, {15, 180, 250, 260}, gdi::ArgbFromColor(RGB(0, 120, 215), 160),
                           gdi::ArgbFromColor(RGB(255, 255, 255), 60));
    // Starts at the second point and takes four, so the line follows the upper edge and leaves out
    // the sides and the bottom.
    smooth.Polyline(area + 1, 4, gdi::ArgbFromColor(RGB(0, 120, 215)), 1.5);
}

}  // namespace

// Each entry has either a fill or a paint function, with null for the other, and leaves its size
// to the default. The first string also names the picture file, so it must be unique. Main copies
// the list and adds its own pages at the end.
const std::vector<GalleryPage>& GalleryPages() {
    static const std::vector<GalleryPage> pages = {
        {"buttons", "按钮和文字", Buttons, nullptr},   {"edits", "编辑框", Edits, nullptr},
        {"lists", "列表和组合框", Lists, nullptr},     {"bars", "滚动条和滑块", Bars, nullptr},
        {"tables", "表格、树和标签", Tables, nullptr}, {"dates", "日期和时间", Dates, nullptr},
        {"fields", "其他输入框", Fields, nullptr},     {"toolbars", "工具栏和状态栏", ToolBars, nullptr},
        {"fonts", "字体", nullptr, DrawFonts},         {"shapes", "图形", nullptr, DrawShapes},
        {"grids", "表格控件", GridsPage, nullptr},     {"small", "小控件", SmallControlsPage, nullptr},
        {"report", "报表", ReportPage, nullptr},       {"virtualgrid", "虚拟表格", VirtualGridPage, nullptr},
        {"webhost", "网页", WebHostPage, nullptr},     {"scripthost", "脚本", ScriptHostPage, nullptr},
    };
    return pages;
}
