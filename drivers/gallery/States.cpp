/*
 * Fills pages with Win32 controls laid out in columns, one state to a column, and later brings
 * them into those states. Add creates a control and leaves its state, pointer position and look on
 * it as window properties. DressStates and PoseStates then walk the window tree and read these
 * properties, so nothing else has to remember the controls. The filling comes first, then the
 * dressing, and the posing last, because a posed control has its redrawing turned off.
 */
#include "drivers/gallery/States.h"

#include <functional>
#include <initializer_list>

#include "platform/gdi/Gdi.h"
#include "platform/user/BarControls.h"
#include "platform/user/Controls.h"
#include "platform/user/FieldControls.h"
#include "skin/Facette.h"

namespace {

// The values double as column numbers for LeftOf and as indexes into c_titles, so their order
// matters. SELECTED is just a column: Pose does nothing for it, and the check marks are set while
// the page is filled.
enum State { NORMAL, HOVERED, PRESSED, FOCUSED, DISABLED, SELECTED };
constexpr const char* c_titles[] = {"普通", "悬停", "按下", "焦点", "禁用", "选中"};
// These names tie Add, which sets the properties, to Pose and DressStates, which read them.
constexpr const char *c_state = "GalleryState", *c_pointer = "GalleryPointer", *c_look = "GalleryLook";

constexpr UINT_PTR c_freezeTimer = 99;

// There is no x here, because AddRow reuses one sample for several columns. The look is kept on
// the window as a bare pointer, so it must outlive the control; string literals do.
struct Sample {
    const char *className, *text;
    int y, width, height;
    DWORD style = 0;
    const char* look = nullptr;
    POINT pointer{7, 7};  // where it is hovered and pressed
};

template <class T>
LPARAM Address(T* data) {
    return reinterpret_cast<LPARAM>(data);
}

// Columns are 150 pixels apart: NORMAL starts at 150, DISABLED at 750 and SELECTED at 900.
int LeftOf(int column) {
    return 150 + 150 * column;
}

HWND Add(HWND page, const Sample& sample, int x, State state = NORMAL) {
    const HWND control =
        CreateWindowEx(WS_EX_NOPARENTNOTIFY, sample.className, sample.text, WS_CHILD | WS_VISIBLE | sample.style, x,
                       sample.y, sample.width, sample.height, page, nullptr, nullptr, nullptr);
    SendMessage(control, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), FALSE);
    // NORMAL is stored as 0, which GetProp also returns when there is no such property. Child
    // windows that a control makes for itself therefore count as NORMAL and are left alone by
    // Pose.
    SetProp(control, c_state, reinterpret_cast<HANDLE>(static_cast<intptr_t>(state)));
    // Packed as mouse messages carry it, x in the low word and y in the high one, so Pose can pass
    // it on unchanged. {120, 10} becomes 120 + 10 * 65536 = 655480.
    SetProp(control, c_pointer, reinterpret_cast<HANDLE>(MAKELPARAM(sample.pointer.x, sample.pointer.y)));
    SetProp(control, c_look, const_cast<char*>(sample.look));
    EnableWindow(control, state != DISABLED);
    return control;
}

// Makes one control for each state but SELECTED; callers add that column themselves where it has a
// meaning. An empty fill is skipped.
void AddRow(HWND page, const Sample& sample, const std::function<void(HWND, State)>& fill = {}) {
    for (const State state : {NORMAL, HOVERED, PRESSED, FOCUSED, DISABLED}) {
        const HWND control = Add(page, sample, LeftOf(state), state);
        if (fill)
            fill(control, state);
    }
}

// The unused State lets this serve as a fill for AddRow, and its default lets it be called with
// the box alone.
void Check(HWND box, State = NORMAL) {
    SendMessage(box, BM_SETCHECK, BST_CHECKED, 0);
}

// List boxes and combo boxes differ here just in their message numbers, which the caller passes.
// The texts go in before the choice, as chosen is a zero-based index of an item that has to exist.
void FillChoices(HWND control, UINT add, UINT choose, std::initializer_list<const char*> texts, WPARAM chosen) {
    for (const char* text : texts)
        SendMessage(control, add, 0, Address(text));
    SendMessage(control, choose, chosen, 0);
}

void FillScrollBar(HWND bar, State) {
    // The range is 0 to 97 with a page of 44, so the furthest position is 97 - 44 + 1 = 54, and 14
    // lies within it.
    SCROLLINFO info{sizeof(info), SIF_RANGE | SIF_PAGE | SIF_POS, 0, 97, 44, 14};
    SetScrollInfo(bar, SB_CTL, &info, FALSE);
}

// The check boxes and radio buttons are not of the automatic styles: they change by BM_SETCHECK
// alone. The click that Pose sends does not alter a mark, and a checked radio button does not
// clear its neighbours.
void AddButtons(HWND page) {
    AddRow(page, {"Button", "取消", 74, 75, 23});
    AddRow(page, {"Button", "确定", 110, 75, 23, 0, "1"});
    AddRow(page, {"Button", "记住密码", 146, 90, 17, BS_CHECKBOX});
    AddRow(page, {"Button", "记住密码", 175, 90, 17, BS_CHECKBOX}, Check);
    AddRow(page, {"Button", "按天", 204, 90, 17, BS_RADIOBUTTON});
    Check(Add(page, {"Button", "选中", 146, 55, 17, BS_CHECKBOX}, LeftOf(SELECTED)));
    SendMessage(Add(page, {"Button", "部分", 146, 55, 17, BS_3STATE}, LeftOf(SELECTED) + 62), BM_SETCHECK,
                BST_INDETERMINATE, 0);
    Check(Add(page, {"Button", "按天", 204, 90, 17, BS_RADIOBUTTON}, LeftOf(SELECTED)));
}

void AddFields(HWND page) {
    AddRow(page, {"Edit", "600000", 233, 130, 23, WS_BORDER},
           [](HWND edit, State) { SendMessage(edit, EM_SETSEL, 0, 4); });
    AddRow(page, {"ComboBox", "", 269, 130, 23, CBS_DROPDOWNLIST, nullptr, {120, 10}},
           [](HWND combo, State) { FillChoices(combo, CB_ADDSTRING, CB_SETCURSEL, {"经典风格"}, 0); });
    const auto setDay = [](HWND picker, State = NORMAL) {
        // The third field is the day of the week, so this is Wednesday, 19 June 2024. A fixed day
        // keeps the page the same whenever it is opened.
        SYSTEMTIME day{2024, 6, 3, 19};
        SendMessage(picker, DTM_SETSYSTEMTIME, GDT_VALID, Address(&day));
    };
    AddRow(page, {DATETIMEPICK_CLASS, "", 305, 130, 23, 0, nullptr, {120, 10}}, setDay);
    setDay(Add(page, {DATETIMEPICK_CLASS, "", 305, 130, 23, DTS_SHOWNONE}, LeftOf(SELECTED)));
    SendMessage(Add(page, {"SysIPAddress32", "", 341, 130, 23, WS_BORDER}, LeftOf(NORMAL)), IPM_SETADDRESS, 0,
                0xC0A80114);
    // The low byte holds the key and the high byte the modifiers, here Ctrl+F11. The focused field
    // gets 0, which means no key and shows it empty.
    for (const State state : {HOVERED, FOCUSED, DISABLED})
        SendMessage(Add(page, {"msctls_hotkey32", "", 341, 130, 23, WS_BORDER}, LeftOf(state), state), HKM_SETHOTKEY,
                    state == FOCUSED ? 0 : MAKEWORD(VK_F11, HOTKEYF_CONTROL), 0);
    // The arrows take the state, while the field beside them is either normal or disabled. The
    // field is 60 wide, so the arrows start right at its edge.
    for (const State state : {NORMAL, HOVERED, PRESSED, FOCUSED, DISABLED}) {
        Add(page, {"Edit", "10", 377, 60, 23, WS_BORDER}, LeftOf(state), state == DISABLED ? DISABLED : NORMAL);
        Add(page, {UPDOWN_CLASS, "", 377, 16, 22}, LeftOf(state) + 60, state);
    }
}

void AddBars(HWND page) {
    for (const State state : {NORMAL, HOVERED, PRESSED, FOCUSED}) {
        // The pointer goes to this x and the slider to the position 7 less, which keeps the
        // pointer on the thumb in each column. For HOVERED that is x 66 and position 59. Change
        // the two together.
        const int thumb = 48 + 18 * state;
        const HWND slider =
            Add(page, {TRACKBAR_CLASS, "", 414, 144, 20, TBS_NOTICKS, nullptr, {thumb, 10}}, LeftOf(state) - 7, state);
        SendMessage(slider, TBM_SETRANGEMAX, FALSE, 129);
        SendMessage(slider, TBM_SETPOS, TRUE, thumb - 7);
        // Indexed by state, so it needs one entry for each state in the loop above.
        constexpr int c_shares[] = {0, 35, 68, 100};
        SendMessage(Add(page, {PROGRESS_CLASS, "", 447, 130, 14}, LeftOf(state)), PBM_SETPOS, c_shares[state], 0);
    }
    int column = 0;
    for (const char* look : {"static", "redstatic", "static5", "static7", "static", "bigfontstatic"}) {
        // column % DISABLED is 0 for columns 0 and 4: these show a sample label, the others the
        // name of their look. Column 4 is the disabled one.
        Add(page, {"Static", column % DISABLED ? look : "证券代码：", 470, 130, 23, SS_CENTERIMAGE, look},
            LeftOf(column), column == DISABLED ? DISABLED : NORMAL);
        ++column;
    }
    AddRow(page, {"ScrollBar", "", 502, 130, 16, SBS_HORZ, nullptr, {50, 8}}, FillScrollBar);
    AddRow(page, {TOOLBARCLASSNAME, "", 530, 144, 26, TBSTYLE_FLAT}, [](HWND bar, State) {
        for (int id = 1; id <= 2; ++id) {
            // An image index of -2 is I_IMAGENONE, so the button has a text and no picture.
            TBBUTTON button{-2, id, TBSTATE_ENABLED};
            button.iString = Address(id == 1 ? "保存" : "删除");
            SendMessage(bar, TB_ADDBUTTONS, 1, Address(&button));
        }
    });
    const HWND status = Add(page, {STATUSCLASSNAME, "", 568, 900, 24, SBARS_SIZEGRIP}, 144);
    // These are the right edges of the parts, not their widths; -1 carries the last part to the
    // end of the bar.
    const int edges[] = {147, 297, -1};
    SendMessage(status, SB_SETPARTS, 3, Address(edges));
    SendMessage(status, SB_SETTEXT, 0, Address("共 12 项"));
    SendMessage(status, SB_SETTEXT, 1, Address("已选 3 项"));
}

void AddTable(HWND page) {
    constexpr const char* c_cells[][4] = {{"代码", "名称", "分组", "数量"},
                                          {"600000", "浦发银行", "默认自选股", "100"},
                                          {"600036", "招商银行", "银行", "300"},
                                          {"000001", "平安银行", "银行", "200"},
                                          {"600519", "贵州茅台", "默认自选股", "100"},
                                          {"300750", "宁德时代", "新能源车", "500"},
                                          {"002594", "比亚迪", "新能源车", "100"}};
    constexpr int c_widths[] = {64, 90, 90, 64};
    const HWND list =
        Add(page, {WC_LISTVIEW, "", 632, 326, 180, WS_BORDER | LVS_REPORT, nullptr, {30, 122}}, 24, HOVERED);
    for (int i = 0; i < 4; ++i) {
        LVCOLUMN column{LVCF_FMT | LVCF_WIDTH | LVCF_TEXT, i == 3 ? LVCFMT_RIGHT : LVCFMT_LEFT, c_widths[i],
                        const_cast<char*>(c_cells[0][i])};
        SendMessage(list, LVM_INSERTCOLUMN, i, Address(&column));
    }
    for (int i = 0; i < 4 * 12; ++i) {
        // i / 4 is the row and i % 4 the column, and the twelve rows run twice through the six
        // stocks. For i = 26 that is row 6, column 2, taken from c_cells[1][2]. Column 0 comes
        // first in each row, because LVM_INSERTITEM must create the row before LVM_SETITEM can
        // fill its other cells.
        LVITEM item{LVIF_TEXT, i / 4, i % 4, 0, 0, const_cast<char*>(c_cells[1 + i / 4 % 6][i % 4])};
        SendMessage(list, i % 4 ? LVM_SETITEM : LVM_INSERTITEM, 0, Address(&item));
    }
    LVITEM chosen{LVIF_STATE, 0, 0, LVIS_SELECTED, LVIS_SELECTED};
    // The row is given by wParam, so this selects the third one.
    SendMessage(list, LVM_SETITEMSTATE, 2, Address(&chosen));
}

void AddTree(HWND page) {
    // TVS_SHOWSELALWAYS keeps the selected node marked without the focus, which Freeze takes away.
    constexpr DWORD c_style = WS_BORDER | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS;
    const HWND tree = Add(page, {WC_TREEVIEW, "", 632, 200, 180, c_style, nullptr, {60, 122}}, 370, HOVERED);
    const auto add = [&](HTREEITEM parent, const char* text, int children) {
        TVINSERTSTRUCT insert{parent, TVI_LAST};
        insert.item.mask = TVIF_TEXT | TVIF_CHILDREN;
        insert.item.pszText = const_cast<char*>(text);
        // A count of 1 gives the node an expand button even if no child is inserted, as with the
        // last branches below.
        insert.item.cChildren = children;
        const LRESULT node = SendMessage(tree, TVM_INSERTITEM, 0, Address(&insert));
        return reinterpret_cast<HTREEITEM>(node);
    };
    const HTREEITEM indicators = add(TVI_ROOT, "技术指标", 1), trends = add(indicators, "趋向指标", 1);
    const HTREEITEM chosen = add(trends, "MACD 平滑异同平均", 0);
    add(trends, "DMI 动向指标", 0);
    add(indicators, "能量指标", 1);
    add(indicators, "超买超卖", 1);
    add(TVI_ROOT, "条件选股", 1);
    add(TVI_ROOT, "交易系统", 1);
    // Selecting the node also opens the collapsed branches above it, so it comes after the whole
    // tree is built.
    SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, Address(chosen));
}

void AddLists(HWND page) {
    Add(page, {"Button", "表格、树和列表", 608, 1040, 210, BS_GROUPBOX}, 10);
    AddTable(page);
    AddTree(page);
    constexpr DWORD c_style = WS_BORDER | WS_VSCROLL | LBS_NOINTEGRALHEIGHT;
    FillChoices(
        Add(page, {"ListBox", "", 632, 160, 180, c_style, nullptr, {30, 78}}, 590, HOVERED), LB_ADDSTRING, LB_SETCURSEL,
        {"默认自选股", "银行", "半导体", "长线观察", "新能源车", "低估值蓝筹", "高股息", "观察", "医药", "券商"}, 1);
    FillChoices(Add(page, {"ComboBox", "", 632, 150, 180, CBS_DROPDOWNLIST}, 770, PRESSED), CB_ADDSTRING, CB_SETCURSEL,
                {"1分钟", "5分钟", "15分钟", "日线", "周线", "月线"}, 3);
}

void AddTabs(HWND page, const Sample& sample, int x) {
    const HWND tabs = Add(page, sample, x);
    int index = 0;
    for (const char* text : {"系统参数", "配色方案", "画面组合"}) {
        TCITEM item{TCIF_TEXT, 0, 0, const_cast<char*>(text)};
        SendMessage(tabs, TCM_INSERTITEM, index++, Address(&item));
    }
    SendMessage(tabs, TCM_SETCURSEL, 1, 0);
}

// Nothing more is painted: the control keeps the picture of its state.
void Freeze(HWND control, UINT = 0, UINT_PTR = 0, DWORD = 0) {
    // The signature is that of a timer procedure, so both SetTimer and Pose can call this. If no
    // timer is running, KillTimer just fails.
    KillTimer(control, c_freezeTimer);
    // The pending paint has to happen before redrawing is turned off. Focus and capture are given
    // up after that, so that losing them does not show in the picture.
    UpdateWindow(control);
    SendMessage(control, WM_SETREDRAW, FALSE, 0);
    SetFocus(nullptr);
    ReleaseCapture();
}

void Pose(HWND control) {
    const auto state = reinterpret_cast<intptr_t>(GetProp(control, c_state));
    const auto pointer = Address(GetProp(control, c_pointer));
    if (state == HOVERED || state == PRESSED)
        SendMessage(control, WM_MOUSEMOVE, 0, pointer);
    // A scroll bar tracks the mouse inside WM_LBUTTONDOWN, so SendMessage would not come back. The
    // timer fires in that inner loop, and Freeze ends it by releasing the capture. Controls that
    // return at once are frozen by the last line of Pose, which also stops the timer.
    if (state == PRESSED) {
        SetTimer(control, c_freezeTimer, 20, Freeze);  // a scroll bar does not return while it is held
        SendMessage(control, WM_LBUTTONDOWN, MK_LBUTTON, pointer);
    }
    if (state == FOCUSED)
        SetFocus(control);
    if (state == HOVERED || state == PRESSED || state == FOCUSED)
        Freeze(control);
}

}  // namespace

// The titles share LeftOf with the controls, so they stay above their columns. The rows are kept
// apart by the y values written in the four functions called here.
void FillStates(HWND page) {
    for (int column = NORMAL; column <= SELECTED; ++column)
        Add(page, {"Static", c_titles[column], 46, 90, 14, 0, "static7"}, LeftOf(column));
    AddButtons(page);
    AddFields(page);
    AddBars(page);
    AddLists(page);
}

void FillWindow(HWND page) {
    constexpr DWORD c_style = WS_CAPTION | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
    // The sample window is itself a child of the page, and the controls put into it are placed
    // relative to its client area.
    const HWND window = Add(page, {"#32770", "系统设置", 16, 512, 246, c_style, "window"}, 16);
    AddTabs(window, {WC_TABCONTROL, "", 10, 484, 156}, 11);
    Add(window, {"Button", "分组框", 46, 226, 104, BS_GROUPBOX}, 23);
    Check(Add(window, {"Button", "多分钟线", 68, 80, 17, BS_RADIOBUTTON}, 37));
    Add(window, {"Button", "多日线", 92, 80, 17, BS_RADIOBUTTON}, 37);
    Check(Add(window, {"Button", "显示均价线", 122, 90, 17, BS_CHECKBOX}, 37));
    Add(window, {"Edit", "10", 90, 50, 23, WS_BORDER}, 133);
    Add(window, {UPDOWN_CLASS, "", 90, 16, 22}, 183);
    Add(window, {"Button", "确定", 178, 75, 23, 0, "1"}, 258);
    Add(window, {"Button", "取消", 178, 75, 23}, 339);
    Add(window, {"Button", "应用(&A)", 178, 75, 23}, 420, DISABLED);
    AddTabs(page, {WC_TABCONTROL, "", 16, 120, 250, TCS_VERTICAL}, 540);
    AddTabs(page, {WC_TABCONTROL, "", 16, 120, 250, TCS_VERTICAL | TCS_RIGHT}, 676);
    AddTabs(page, {WC_TABCONTROL, "", 282, 246, 80, TCS_BOTTOM}, 16);
    AddTabs(page, {WC_TABCONTROL, "", 282, 246, 26, TCS_BUTTONS}, 278);
    Add(page, {MONTHCAL_CLASS, "", 282, 196, 180, WS_BORDER}, 540);
}

void FillMarket(HWND outer) {
    // The container lies at 0, 0 of the outer window, so LeftOf gives the same columns inside it
    // as on the other pages.
    const HWND page = Add(outer, {"#32770", "", 0, 1060, 360, 0, "BlockMain"}, 0);
    for (const State state : {NORMAL, HOVERED, PRESSED, DISABLED}) {
        int x = LeftOf(state);
        for (const char* look : {"leftbig.btn.toolbar", "left.btn.toolbar", "play.btn.toolbar", "right.btn.toolbar",
                                 "rightbig.btn.toolbar"}) {
            // Only the look that begins with p is hovered or pressed; its neighbours stay normal
            // except in the disabled column. Five buttons at steps of 27 take 135 pixels, which
            // fits a column of 150.
            Add(page, {"Button", "", 9, 26, 24, 0, look}, x, look[0] == 'p' || state == DISABLED ? state : NORMAL);
            x += 27;
        }
    }
    AddRow(page, {"Button", "3日", 48, 60, 17, BS_RADIOBUTTON, "radio.custom"});
    Check(Add(page, {"Button", "5日", 48, 60, 17, BS_RADIOBUTTON, "radio.custom"}, LeftOf(SELECTED)));
    AddRow(page, {"Button", "取消", 80, 75, 23, 0, "ad.btn.cancel"});
    Add(page, {"Button", "确定", 80, 75, 23, 0, "ad.btn.confirm"}, LeftOf(SELECTED));
}

void FillLooks(HWND page) {
    Add(page, {"Static", "", 20, 260, 40, 0, "gallery.moving"}, 20);
    SendMessage(Add(page, {PROGRESS_CLASS, "", 80, 260, 14, 0, "gallery.narrow"}, 20), PBM_SETPOS, 40, 0);
    FillChoices(Add(page, {"ListBox", "", 110, 260, 90, WS_BORDER | LBS_NOINTEGRALHEIGHT, "gallery.clear"}, 20),
                LB_ADDSTRING, LB_SETCURSEL, {"看穿的列表", "选中的一行", "第三行"}, 1);
}

// Dresses the window itself if it names a look, then its children. A window without a look is
// still walked through, so controls deeper down are reached.
void DressStates(HWND page) {
    if (const auto* look = static_cast<const char*>(GetProp(page, c_look))) {
        Facette_Init(page, TRUE);
        Facette_SubclassWindow(page, look);
    }
    for (HWND control = GetWindow(page, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT))
        DressStates(control);
}

// The page itself is not posed, just what lies inside it, and children come before the control
// that holds them.
void PoseStates(HWND page) {
    for (HWND control = GetWindow(page, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
        PoseStates(control);
        Pose(control);
    }
}
