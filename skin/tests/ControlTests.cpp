#include <algorithm>
#include <tuple>

#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/user/BarControls.h"
#include "skin/tests/Fixture.h"

using namespace skin;

namespace {

TEST_F(Skinned, AButtonShowsEachStateAndClicksOnce) {
    const HWND button = Add("Button", 0), other = Add("Button", 0, IDOK, {220, 20, 300, 43});
    SetFocus(m_dialog);
    hand::MoveTo(m_dialog, {5, 5});
    EXPECT_EQ(Pixel(button, 10, 10), c_white);
    EXPECT_EQ(Pixel(other, 10, 10), c_accent);
    hand::MoveTo(button, {30, 30});
    EXPECT_EQ(Pixel(button, 10, 10), c_hovered);
    hand::Press(button, {30, 30});
    EXPECT_EQ(Pixel(button, 10, 10), c_pressed);
    hand::Release(button, {30, 30});
    EXPECT_EQ(Heard(WM_COMMAND).size(), 1u);
    hand::MoveTo(m_dialog, {5, 5});
    EXPECT_EQ(Pixel(button, 10, 0), c_accent);  // focused
    EnableWindow(button, FALSE);
    EXPECT_EQ(Pixel(button, 10, 10), c_face);
}

TEST_F(Skinned, ATipComesEachTimeThePointerComes) {
    const HWND button = Add("Button", 0);
    ASSERT_TRUE(Facette_Button_SetToolTipText(button, "提示"));
    const auto isShown = [] { return IsWindowVisible(FindWindow(TOOLTIPS_CLASS, nullptr)) != FALSE; };
    for (const int time : {1, 2}) {
        hand::MoveTo(button, {30, 30});
        hand::StepTimers(1000);
        EXPECT_TRUE(isShown()) << time;
        hand::StepTimers(10000);
        EXPECT_FALSE(isShown()) << time;
        hand::MoveTo(m_dialog, {5, 5});
    }
    hand::MoveTo(button, {30, 30});
    hand::StepTimers(1000);
    hand::Press(button, {30, 30});
    EXPECT_FALSE(isShown());
    hand::Release(button, {30, 30});
    hand::MoveTo(button, {31, 30});
    hand::StepTimers(1000);
    EXPECT_TRUE(isShown());
    hand::ReleaseTimers();
}

TEST_F(Skinned, DrawnPicturesKeepTheirSizeAndEachItsPace) {
    AddLooks(R"x(<item class="static" id="moving">
        <animate picFile="strip" frameCount="2" delayTime="20" cycle="false" width="40" height="30"/>
        <animate picFile="strip" frameCount="2" delayTime="60000" left="50" width="40" height="30"/>
        <image picFile="strip" drawStyle="bitStretchBlt" partOffset="(2,2)" top="40" width="90" height="30"/>
        <image picFile="bitmap" drawStyle="bitStretchBlt" partOffset="(2,2)" top="80" width="90" height="30"/></item>)x");
    const HWND label = Add("Static", 0, 100, {20, 20, 200, 140}, "moving");
    EXPECT_TRUE(hand::WaitUntil([&] { return hand::PixelAt(label, {5, 5}) == c_blue; }, 5000));
    EXPECT_EQ(Pixel(label, 55, 5), c_red);
    for (const auto& [x, stretched, ofBitmap] :
         {std::tuple(5, c_red, c_red), {80, c_blue, c_red}, {88, c_blue, c_blue}}) {
        EXPECT_EQ(Pixel(label, x, 45), stretched) << x;
        EXPECT_EQ(Pixel(label, x, 85), ofBitmap) << x;
    }
    for (const POINT beside : {POINT{12, 5}, {5, 12}, {62, 5}, {45, 55}})
        EXPECT_EQ(Pixel(label, beside.x, beside.y), c_face) << beside.x;
}

TEST_F(Skinned, APercentageWiderThanItsBarBeginsAtTheLeft) {
    AddLooks(R"x(<item class="progress" id="told"><attribute showText="true" textColor="RGB(255,0,0)"/></item>)x");
    const auto start = [&](int width) {
        const HWND bar = Add(PROGRESS_CLASS, 0, 100, {20, 20, 20 + width, 40}, "told");
        SendMessage(bar, PBM_SETPOS, 100, 0);
        hand::Settle();
        std::vector<COLORREF> pixels;
        for (int at = 0; at < 10 * 20; ++at)
            pixels.push_back(hand::PixelAt(bar, {at % 10, at / 10}));
        DestroyWindow(bar);
        return pixels;
    };
    const std::vector<COLORREF> narrow = start(10);
    EXPECT_TRUE(std::ranges::count(narrow, c_red));
    EXPECT_EQ(narrow, start(14));
}

TEST_F(Skinned, ANarrowChannelLeavesNoHole) {
    AddLooks(R"(<item class="progress" id="narrow"><attribute channelHorizNormal="strip" channelHorizActive="strip"
        partOffset="8"/></item>)");
    const HWND bar = Add(PROGRESS_CLASS, 0, 100, {20, 20, 200, 40}, "narrow");
    for (const int x : {10, 90, 170})
        EXPECT_NE(Pixel(bar, x, 10), c_face) << x;
}

int g_lines = 0;

LRESULT CountLines(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_VSCROLL)
        g_lines += wParam == SB_LINEDOWN ? 1 : wParam == SB_LINEUP ? -1 : 100;
    return DefWindowProc(window, message, wParam, lParam);
}

HWND MakeScrolled(HWND parent) {
    WNDCLASS scrolled{};
    scrolled.lpfnWndProc = CountLines;
    scrolled.lpszClassName = "Scrolled";
    RegisterClass(&scrolled);
    return CreateWindow("Scrolled", "", WS_CHILD | WS_VISIBLE | WS_VSCROLL, 20, 20, 100, 100, parent, nullptr, nullptr,
                        nullptr);
}

// A sheet for scroll bars, blue with red grippers.
HBITMAP MakeBarSheet() {
    const HBITMAP sheet = CreateBitmap(240, 48, 1, 32, nullptr);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, sheet);
    Fill(dc, {0, 0, 240, 48}, c_blue);
    Fill(dc, {176, 0, 224, 32}, c_red);
    DeleteDC(dc);
    return sheet;
}

TEST_F(Skinned, TheWheelMovesAWindowThatHasOnlyTheBars) {
    const HBITMAP sheet = MakeBarSheet();
    for (const int code : {1030, 1034, 0}) {
        const HWND window = MakeScrolled(m_dialog);
        ASSERT_TRUE(code ? Facette_SubclassWindowEx(window, code, "") : Facette_SetScrollBarSkin(window, sheet));
        g_lines = 0;
        for (const int delta : {-120, -120, 120, -60, -60})
            hand::Wheel(window, {10, 10}, delta);
        EXPECT_EQ(g_lines, 2) << code;
        DestroyWindow(window);
    }
    DeleteObject(sheet);
}

TEST_F(Skinned, ALongThumbOfAWindowsOwnSheetHasAGripper) {
    const HBITMAP sheet = MakeBarSheet();
    const HWND window = MakeScrolled(m_dialog);
    ASSERT_TRUE(Facette_SetScrollBarSkin(window, sheet));
    for (const auto& [page, color] : {std::pair(24u, c_blue), {50u, c_red}}) {
        const SCROLLINFO info{sizeof(info), SIF_RANGE | SIF_PAGE, 0, 67, page, 0, 0};  // a pixel each
        SetScrollInfo(window, SB_VERT, &info, TRUE);
        EXPECT_EQ(Pixel(window, 92, 16 + static_cast<int>(page) / 2), color) << page;
    }
    DeleteObject(sheet);
}

TEST_F(Skinned, ASeeThroughListFillsNoRow) {
    const HWND list = Add("ListBox", LBS_NOINTEGRALHEIGHT);
    SendMessage(list, LB_ADDSTRING, 0, Address(""));
    SendMessage(list, LB_SETCURSEL, 0, 0);
    hand::MoveTo(m_dialog, {5, 5});
    EXPECT_EQ(Pixel(list, 100, 10), c_selected);
    ASSERT_TRUE(Facette_ListBox_SetBackTransparent(list, 255, TRUE));
    EXPECT_EQ(Pixel(list, 100, 10), c_face);
}

TEST_F(Skinned, AListTellsItsChoiceAndKeepsTheHeightAndColourOfEachRow) {
    AddLooks(R"x(<item class="listbox" id="striped"><attribute drawItem="true" itemHeight="20"
        itemBackgroundColor1="RGB(255,0,0)" itemBackgroundColor2="RGB(0,0,255)" itemBackgroundOverColor="#accent"
        itemBackgroundCheckedColor="#selected"/></item>)x");
    const HWND list = Add("ListBox", LBS_NOTIFY | LBS_NOINTEGRALHEIGHT, 100, {20, 20, 200, 140}, "striped");
    for (int i = 0; i < 4; ++i)
        SendMessage(list, LB_ADDSTRING, 0, Address(""));
    SendMessage(list, LB_SETITEMHEIGHT, 0, 40);
    hand::MoveTo(list, {100, 50});
    EXPECT_EQ(Pixel(list, 100, 30), c_blue);
    EXPECT_EQ(Pixel(list, 100, 50), c_red);
    hand::Click(list, {100, 50});
    EXPECT_EQ(SendMessage(list, LB_GETCURSEL, 0, 0), 1);
    EXPECT_EQ(Pixel(list, 100, 50), c_selected);
    s_heard.clear();
    for (int i = 0; i < 2; ++i)
        SendMessage(list, LB_SETCURSEL, 3, 0);
    ASSERT_EQ(Heard(WM_COMMAND).size(), 1u);
    EXPECT_EQ(Heard(WM_COMMAND)[0].wParam, MAKEWPARAM(100, LBN_SELCHANGE));
    ASSERT_TRUE(Facette_ListBox_SetItemHeight(list, 60, TRUE));
    EXPECT_EQ(Pixel(list, 100, 30), c_red);
    EXPECT_EQ(Pixel(list, 100, 70), c_selected);
}

TEST_F(Skinned, ALookThatSaysLittleIsFilledInByItsKind) {
    AddLooks(R"x(<item class="tree" id="bare"><attribute drawItem="true" backgroundColor="RGB(0,0,255)"/></item>
        <item class="listbox" id="bare"><attribute drawItem="true" backgroundColor="RGB(0,0,255)"/></item>
        <item class="datetime" id="wide"><attribute bmpButtonNormal="caption.close.Over"/></item>)x");
    const HWND tree = Add(WC_TREEVIEW, TVS_SHOWSELALWAYS, 100, {20, 20, 100, 80}, "bare");
    TVINSERTSTRUCT item{TVI_ROOT, TVI_LAST, {TVIF_STATE, nullptr, TVIS_SELECTED, TVIS_SELECTED}};
    SendMessage(tree, TVM_INSERTITEM, 0, Address(&item));
    const HWND list = Add("ListBox", LBS_NOINTEGRALHEIGHT, 101, {110, 20, 190, 80}, "bare");
    SendMessage(list, LB_ADDSTRING, 0, Address(""));
    const HWND address = Add("SysIPAddress32", 0, 102, {20, 90, 100, 113});
    const HWND date = Add(DATETIMEPICK_CLASS, 0, 103, {110, 90, 230, 113}, "wide");
    const HWND onPage = MakeScrolled(Add(WC_TABCONTROL, 0, 104, {240, 20, 340, 140}));
    ASSERT_TRUE(Facette_SubclassWindowEx(onPage, 1030, ""));
    const HWND label =
        CreateWindow("Static", "", WS_CHILD | WS_VISIBLE, 0, 0, 40, 20, onPage, nullptr, nullptr, nullptr);
    struct Case {
        HWND window;
        int x, y;
        COLORREF color;
    };
    for (const auto& [window, x, y, color] : {Case{tree, 60, 10, c_blue},
                                              {list, 60, 10, c_white},
                                              {list, 60, 40, c_blue},
                                              {address, -2, 10, c_line},
                                              {date, 92, 10, RGB(0xE0, 0x47, 0x42)},
                                              {label, 5, 5, c_page}})
        EXPECT_EQ(Pixel(window, x, y), color) << skin::ClassOf(window) << y;
    hand::Click(date, {92, 10});
    EXPECT_TRUE(SendMessage(date, DTM_GETMONTHCAL, 0, 0));
}

TEST_F(Skinned, WhatDrawsItselfIsLeftAlone) {
    for (const auto& [className, style] :
         {std::pair("Button", BS_OWNERDRAW), {"Static", SS_ETCHEDHORZ}, {"Static", SS_GRAYFRAME}})
        EXPECT_FALSE(Facette_UnsubclassWindow(Add(className, style))) << style;
}

TEST_F(Skinned, TheGroundIsTheProgramsOrThePagesOrTheFrames) {
    Add(WC_TABCONTROL, 0);
    const HWND onPage = Add("Static", 0, 101, {40, 60, 100, 80}), beside = Add("Static", 0, 102, {220, 60, 280, 80});
    EXPECT_EQ(Pixel(onPage, 5, 5), c_page);
    EXPECT_EQ(Pixel(beside, 5, 5), c_face);
    s_brush = static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH));
    InvalidateRect(beside, nullptr, TRUE);
    EXPECT_EQ(Pixel(beside, 5, 5), RGB(0, 0, 0));
    s_brush = nullptr;
}

TEST_F(Skinned, AFieldHasTwoPixelsAroundItAndFollowsItsState) {
    const HWND edit = Add("Edit", WS_BORDER);
    hand::MoveTo(m_dialog, {5, 5});
    EXPECT_EQ(Pixel(edit, -2, 50), c_line);
    hand::MoveTo(edit, {30, 30});
    EXPECT_EQ(Pixel(edit, -2, 50), c_accent);
    SendMessage(edit, EM_SETREADONLY, TRUE, 0);
    EXPECT_EQ(Pixel(edit, -1, 50), c_face);
    EXPECT_EQ(Pixel(edit, 50, 5), c_face);
}

TEST_F(Skinned, AListFollowsKeysAndItsBarScrolls) {
    const HWND list = Add("ListBox", WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT);
    for (int i = 0; i < 40; ++i)
        SendMessage(list, LB_ADDSTRING, 0, Address("行"));
    hand::Click(list, {100, 30});
    hand::Key(VK_DOWN);
    EXPECT_EQ(SendMessage(list, LB_GETCURSEL, 0, 0), 2);
    EXPECT_EQ(Pixel(list, 100, 30), c_hovered);
    EXPECT_EQ(Pixel(list, 100, 50), c_selected);
    EXPECT_EQ(Pixel(list, 170, 24), RGB(0xBC, 0xC2, 0xCC));
    hand::MoveTo(list, {170, 24});
    EXPECT_EQ(Pixel(list, 170, 24), RGB(0x98, 0xA0, 0xAE));
    hand::Drag(list, {170, 24}, {170, 110});
    EXPECT_EQ(SendMessage(list, LB_GETTOPINDEX, 0, 0), 35);
}

TEST_F(Skinned, AComboBoxDropsASkinnedList) {
    const HWND combo = Add("ComboBox", CBS_DROPDOWNLIST);
    for (const char* text : {"日线", "周线", "月线"})
        SendMessage(combo, CB_ADDSTRING, 0, Address(text));
    hand::Click(combo);
    const HWND list = FindWindow("ComboLBox", nullptr);
    hand::MoveTo(list, {100, 50});
    EXPECT_EQ(Pixel(list, 100, 50), c_accent);
    hand::Click(list, {100, 50});
    EXPECT_EQ(SendMessage(combo, CB_GETCURSEL, 0, 0), 2);
}

TEST_F(Skinned, AComboBoxOfADarkBarIsDark) {
    const HWND combo = Add("ComboBox", CBS_DROPDOWNLIST);
    Facette_SubclassWindow(combo, "combobox.dark");
    EXPECT_EQ(Pixel(combo, 60, 5), RGB(0x2E, 0x32, 0x3A));
}

TEST_F(Skinned, AComboBoxIsAsHighAsAFieldAndShowsTheFocusToWhoUsesTheKeys) {
    const HWND edit = Add("Edit", WS_TABSTOP, 101, {220, 20, 300, 43});
    const HWND combo = Add("ComboBox", CBS_DROPDOWNLIST | WS_TABSTOP);
    EXPECT_EQ(WholeRect(combo).bottom, 23);
    hand::Click(m_dialog, {5, 5});
    SetFocus(combo);
    EXPECT_EQ(Pixel(combo, 10, 0), c_line);
    SetFocus(edit);
    hand::Key(VK_RETURN);
    SetFocus(combo);
    EXPECT_EQ(Pixel(combo, 10, 0), c_accent);
}

TEST_F(Skinned, ADatesBoxAndCalendarWearIt) {
    const HWND picker = Add(DATETIMEPICK_CLASS, DTS_SHOWNONE, 100, {20, 20, 170, 43});
    EXPECT_EQ(Pixel(picker, 10, 7), c_accent);
    hand::Click(picker, {10, 10});
    EXPECT_EQ(Pixel(picker, 10, 7), c_white);
    hand::Click(picker, {140, 10});
    const auto calendar = reinterpret_cast<HWND>(SendMessage(picker, DTM_GETMONTHCAL, 0, 0));
    ASSERT_TRUE(calendar);
    EXPECT_EQ(Pixel(calendar, -1, 20), c_line);
    hand::MoveTo(calendar, {8, 4});
    EXPECT_EQ(Pixel(calendar, 8, 4), c_hovered);
}

TEST_F(Skinned, TabsStandOnEverySideOfTheirPage) {
    struct Side {
        DWORD style;
        POINT onSecondTab, outerEdge;  // the control is 180 x 120
    };
    for (const auto& [style, onSecondTab, outerEdge] : {Side{0, {60, 10}, {60, 0}},
                                                        {TCS_BOTTOM, {60, 110}, {60, 119}},
                                                        {TCS_VERTICAL, {10, 60}, {0, 60}},
                                                        {TCS_VERTICAL | TCS_RIGHT, {170, 60}, {179, 60}}}) {
        const HWND tabs = Add(WC_TABCONTROL, style);
        TCITEM item{TCIF_TEXT, 0, 0, const_cast<char*>("日线")};
        for (int i = 0; i < 2; ++i)
            SendMessage(tabs, TCM_INSERTITEM, i, Address(&item));
        hand::Click(tabs, onSecondTab);
        EXPECT_EQ(SendMessage(tabs, TCM_GETCURSEL, 0, 0), 1) << style;
        EXPECT_EQ(Pixel(tabs, outerEdge.x, outerEdge.y), c_accent) << style;
        RECT page = WholeRect(tabs);
        SendMessage(tabs, TCM_ADJUSTRECT, FALSE, Address(&page));
        EXPECT_FALSE(Contains(page, onSecondTab)) << style;
        EXPECT_EQ(Pixel(tabs, page.left, page.top), c_page) << style;
        DestroyWindow(tabs);
    }
}

TEST_F(Skinned, ATreeTogglesOncePerClickWhereverItIsHit) {
    const HWND tree = Add(WC_TREEVIEW, TVS_HASBUTTONS | TVS_LINESATROOT);
    TVINSERTSTRUCT item{TVI_ROOT, TVI_LAST, {TVIF_TEXT, nullptr, 0, 0, const_cast<char*>("指标")}};
    const LRESULT root = SendMessage(tree, TVM_INSERTITEM, 0, Address(&item));
    item.hParent = reinterpret_cast<HTREEITEM>(root);
    SendMessage(tree, TVM_INSERTITEM, 0, Address(&item));
    const auto isOpen = [&] { return (SendMessage(tree, TVM_GETITEMSTATE, root, TVIS_EXPANDED) & TVIS_EXPANDED) != 0; };
    hand::Click(tree, {8, 11});
    EXPECT_TRUE(isOpen());
    hand::Click(tree, {100, 100});
    EXPECT_TRUE(isOpen());
    hand::Click(tree, {150, 11});
    EXPECT_FALSE(isOpen());
    hand::DoubleClick(tree, {30, 11});
    EXPECT_TRUE(isOpen());
}

TEST_F(Skinned, ASelectionFillsTheColumnsAndLeavesNothingBesideThem) {
    const HWND list = Add(WC_LISTVIEW, LVS_REPORT | LVS_SHOWSELALWAYS);
    LVCOLUMN column{LVCF_WIDTH, 0, 80};
    SendMessage(list, LVM_INSERTCOLUMN, 0, Address(&column));
    LVITEM item{LVIF_STATE, 0, 0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED};
    for (int i = 0; i < 2; ++i)
        SendMessage(list, LVM_INSERTITEM, 0, Address(&item));
    SendMessage(list, LVM_SETITEMSTATE, 0, Address(&item));
    SetFocus(list);
    InvalidateRect(list, nullptr, TRUE);
    constexpr int c_firstRow = 24 + 10, c_secondRow = c_firstRow + 22;
    EXPECT_EQ(Pixel(list, 70, c_firstRow), c_selected);
    EXPECT_NE(Pixel(list, 150, c_firstRow), c_selected);
    hand::Key(VK_DOWN);
    EXPECT_EQ(Pixel(list, 70, c_secondRow), c_selected);
    EXPECT_NE(Pixel(list, 150, c_firstRow), c_selected);
}

TEST_F(Skinned, AnAlignedScrollBarKeepsItsEdge) {
    const RECT left = RectIn(Add("ScrollBar", SBS_VERT | SBS_LEFTALIGN, 100, {20, 20, 40, 100}), m_dialog);
    const RECT bottom = RectIn(Add("ScrollBar", SBS_HORZ | SBS_BOTTOMALIGN, 101, {60, 20, 200, 40}), m_dialog);
    const RECT free = RectIn(Add("ScrollBar", SBS_VERT, 102, {210, 20, 230, 100}), m_dialog);
    EXPECT_EQ(std::pair(left.left, left.right), std::pair(20, 36));
    EXPECT_EQ(std::pair(bottom.top, bottom.bottom), std::pair(24, 40));
    EXPECT_EQ(WidthOf(free), 20);
}

TEST_F(Skinned, DecorationsStayWithTheirRow) {
    const HWND list = Add(WC_LISTVIEW, LVS_REPORT);
    LVCOLUMN column{LVCF_WIDTH, 0, 150};
    SendMessage(list, LVM_INSERTCOLUMN, 0, Address(&column));
    LVITEM item{};
    const auto insertFirst = [&] { SendMessage(list, LVM_INSERTITEM, 0, Address(&item)); };
    insertFirst();
    ASSERT_TRUE(Facette_ListCtrl_CreateItemProgressCtrl(list, 0, 0, 10, 4, 100, 14, "", TRUE));
    EXPECT_FALSE(Facette_ListCtrl_CreateItemProgressCtrl(list, 0, 0, 10, 4, 100, 14, "", TRUE));
    Facette_ListCtrl_SetItemProgressPos(list, 0, 0, 30, TRUE);
    insertFirst();
    EXPECT_EQ(Facette_ListCtrl_GetItemProgressPos(list, 0, 0), -1);
    EXPECT_EQ(Pixel(list, 20, 24 + 22 + 10), RGB(0x8F, 0xB2, 0xE8));
    SendMessage(list, LVM_DELETEITEM, 0, 0);
    EXPECT_EQ(Facette_ListCtrl_GetItemProgressPos(list, 0, 0), 30);
    SendMessage(list, LVM_DELETEALLITEMS, 0, 0);
    EXPECT_EQ(Facette_ListCtrl_GetItemProgressPos(list, 0, 0), -1);
}

TEST_F(Skinned, DrawnItemsOfASecondSkinShowChangeAndTellClicks) {
    const TemporaryInstallation installation;
    files::Write("more/a.xml",
                 R"x(<theme><constrol><item class="listbox" id="rich"><attribute drawItem="true" itemHeight="20"/>
        <drawitem id="row"><eventitem id="add" left="-30" width="30">
          <rectangle id="box" state="normal" fillColor="RGB(255,0,0)"/><rectangle state="over" fillColor="#accent"/>
        </eventitem></drawitem></item></constrol></theme>)x");
    ASSERT_TRUE(Facette_LoadSkinResourceFromFolder("more"));
    UnstallFacette();
    const HWND list = Add("ListBox", LBS_NOINTEGRALHEIGHT, 100, {20, 20, 200, 140}, "rich");
    for (int i = 0; i < 3; ++i) {
        SendMessage(list, LB_ADDSTRING, 0, Address(""));
        ASSERT_TRUE(Facette_ListBox_SetDrawItemSkin(list, i, "row", TRUE));
    }
    EXPECT_TRUE(Facette_ListBox_SetDrawItemEventItemVisible(list, 2, "add", "box", FALSE, TRUE));
    hand::Settle();
    hand::Click(list, {165, 30});
    EXPECT_EQ(Pixel(list, 165, 10), RGB(255, 0, 0));
    EXPECT_EQ(Pixel(list, 165, 30), c_accent);
    EXPECT_EQ(Pixel(list, 165, 50), c_white);
    const std::vector<MSG> clicks = Heard(WM_SKIN_ITEMCLICK);
    ASSERT_EQ(clicks.size(), 1u);
    EXPECT_STREQ(reinterpret_cast<const char*>(clicks[0].wParam), "add");
    EXPECT_EQ(clicks[0].lParam, MAKELPARAM(100, 1));
    hand::Drag(list, {165, 30}, {230, 30});
    hand::Drag(m_dialog, {260, 50}, {185, 50});
    EXPECT_EQ(Heard(WM_SKIN_ITEMCLICK).size(), 1u);
    hand::Press(list, {165, 30});
    hand::MoveTo(list, {145, 30});
    hand::Release(list, {165, 30});
    EXPECT_EQ(Heard(WM_SKIN_ITEMCLICK).size(), 2u);
}

TEST_F(Skinned, AToolBarShowsWhatIsHoveredAndChecked) {
    const HWND bar = Add(TOOLBARCLASSNAME, TBSTYLE_FLAT, 100, {20, 20, 200, 60});
    const TBBUTTON buttons[] = {{-1, 7, TBSTATE_ENABLED, BTNS_CHECK, 0, Address("置顶")}};
    SendMessage(bar, TB_ADDBUTTONS, 1, Address(buttons));
    hand::MoveTo(bar, {10, 5});
    EXPECT_EQ(Pixel(bar, 10, 5), c_hovered);
    hand::Click(bar, {10, 5});
    hand::MoveTo(bar, {150, 5});
    EXPECT_EQ(Pixel(bar, 10, 5), c_pressed);
    EXPECT_EQ(Heard(WM_COMMAND).size(), 1u);
}

TEST_F(Skinned, NothingIsLeftBehind) {
    const auto useAll = [&] {
        for (const char* className :
             {"Button", "Static", "Edit", "ComboBox", "ListBox", "ScrollBar", WC_LISTVIEW, WC_TREEVIEW, WC_TABCONTROL,
              PROGRESS_CLASS, TRACKBAR_CLASS, UPDOWN_CLASS, DATETIMEPICK_CLASS, TOOLBARCLASSNAME, REBARCLASSNAME,
              STATUSCLASSNAME, "SysIPAddress32", "msctls_hotkey32", "RichEdit20A"}) {
            const HWND control = Add(className, WS_BORDER | 1);
            EXPECT_TRUE(Facette_Button_SetToolTipText(control, "提示")) << className;
            hand::MoveTo(control, {5, 5});
            DestroyWindow(control);
        }
        DestroyWindow(m_dialog);
        Open();
        return hand::CountObjects();
    };
    const hand::Counts first = useAll(), second = useAll();
    EXPECT_EQ(second.windows, first.windows);
    EXPECT_EQ(second.timers, first.timers);
    EXPECT_EQ(second.drawingObjects, first.drawingObjects);
}

}  // namespace
