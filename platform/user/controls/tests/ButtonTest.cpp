/*
 * Checks how controls deal with the window that holds them: which clicks they report, which colour
 * message they send, which DC they paint into and whether anything remains once they are gone. The
 * tests build a ControlHost, add controls to it, play mouse and keys through hand and then read
 * the host's log or the control's state. Commands empties that log, so a count covers what came
 * since the call before.
 */
#include "platform/user/controls/tests/ControlHost.h"

namespace {

TEST(Buttons, ClickOnlyWhenLetGoInside) {
    ControlHost host;
    const HWND button = host.Add("Button", "确定", {10, 10, 90, 33});
    hand::Click(button);
    EXPECT_EQ(host.Commands({BN_CLICKED}).size(), 1u);
    // Pressed inside but released at y 90, well below a button 23 high: no click may come of it.
    hand::Drag(button, {5, 5}, {5, 90});
    EXPECT_EQ(host.Commands({BN_CLICKED}).size(), 0u);
    SetFocus(button);
    hand::Key(VK_SPACE);
    EXPECT_EQ(host.Commands({BN_CLICKED}).size(), 1u);
    EnableWindow(button, FALSE);
    hand::Click(button);
    EXPECT_EQ(host.Commands({BN_CLICKED}).size(), 0u);
}

TEST(Buttons, CheckThemselvesAlone) {
    ControlHost host;
    const HWND box = host.Add("Button", "自动", {10, 10, 90, 26}, BS_AUTOCHECKBOX | WS_GROUP);
    // WS_GROUP starts a group, so first and second exclude each other while other stands alone and
    // keeps its mark: "1101" becomes "0011" once second and box are clicked.
    const HWND first = host.Add("Button", "前复权", {10, 30, 90, 46}, BS_AUTORADIOBUTTON | WS_GROUP);
    const HWND second = host.Add("Button", "后复权", {10, 50, 90, 66}, BS_AUTORADIOBUTTON);
    const HWND other = host.Add("Button", "不复权", {10, 70, 90, 86}, BS_AUTORADIOBUTTON | WS_GROUP);
    const auto checks = [&] {
        std::string marks;
        for (const HWND button : {box, first, second, other})
            marks += static_cast<char>('0' + Tell(button, BM_GETCHECK));
        return marks;
    };
    Tell(other, BM_SETCHECK, BST_CHECKED);
    hand::Click(box);
    hand::Click(first);
    EXPECT_EQ(checks(), "1101");
    hand::Click(second);
    hand::Click(box);
    EXPECT_EQ(checks(), "0011");
}

TEST(Buttons, MayLoseTheirWindowInTheirOwnNotice) {
    // Declared before the host because the host's answer refers to it. That answer destroys the
    // button while it is still sending its notice, so the control must bear losing its window
    // before the call returns.
    HWND button = nullptr;
    ControlHost host([&](UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED)
            DestroyWindow(button);
        return false;
    });
    button = host.Add("Button", "关闭", {10, 10, 90, 33});
    hand::Click(button);
    EXPECT_FALSE(IsWindow(button));
}

struct ColorCase {
    const char* className;
    DWORD style;
    bool enabled;
    UINT message;
};

TEST(Controls, AskTheirParentForTheRightColours) {
    const ColorCase cases[] = {
        {"Edit", 0, true, WM_CTLCOLOREDIT},
        {"Edit", 0, false, WM_CTLCOLORSTATIC},
        {"Edit", ES_READONLY, true, WM_CTLCOLORSTATIC},
        {"Static", 0, true, WM_CTLCOLORSTATIC},
        {"Button", BS_AUTOCHECKBOX, true, WM_CTLCOLORSTATIC},
        {"Button", BS_PUSHBUTTON, true, WM_CTLCOLORBTN},
        {"ListBox", 0, true, WM_CTLCOLORLISTBOX},
    };
    // Parents give colours, and with them the font.
    const HBRUSH blue = CreateSolidBrush(RGB(0, 0, 255));
    for (const ColorCase& one : cases) {
        UINT asked = 0;
        ControlHost host([&](UINT message, WPARAM, LPARAM, LRESULT& result) {
            if (message < WM_CTLCOLORMSGBOX || message > WM_CTLCOLORSTATIC)
                return false;
            asked = message;
            result = reinterpret_cast<LRESULT>(blue);
            return true;
        });
        const HWND control = host.Add(one.className, "", {10, 10, 110, 60}, one.style);
        EnableWindow(control, one.enabled);
        hand::Settle();
        EXPECT_EQ(asked, one.message) << one.className << " " << one.style;
        // A push button paints its own face, so the parent's brush need not show there. In the
        // others the text is empty and the pixel lies on plain background.
        if (one.message != WM_CTLCOLORBTN) {
            EXPECT_EQ(hand::PixelAt(control, {60, 40}), RGB(0, 0, 255)) << one.className;
        }
    }
    DeleteObject(blue);
}

// Hands the memory DC to the BeginPaint lambda below, which captures nothing.
HDC g_diverted = nullptr;

TEST(Controls, PaintWhereASkinSendsThem) {
    ControlHost host;
    const HWND button = host.Add("Button", "", {10, 10, 90, 33});
    const HDC memory = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(nullptr, 100, 50);
    const HGDIOBJ old = SelectObject(memory, bitmap);
    g_diverted = memory;
    static Answers answers;
    answers.BeginPaint = [](HWND window, PAINTSTRUCT* paint) {
        // The replaced function still has to run, or the window would stay invalid and be asked to
        // paint again; just the DC that it returns is exchanged.
        Trampoline_BeginPaint(window, paint);
        return g_diverted;
    };
    SetAnswers(&answers);
    InvalidateRect(button, nullptr, FALSE);
    UpdateWindow(button);
    SetAnswers(nullptr);
    EXPECT_NE(GetPixel(memory, 40, 10), RGB(0, 0, 0));
    SelectObject(memory, old);
    DeleteObject(bitmap);
    DeleteDC(memory);
}

TEST(Controls, LeaveNothingBehind) {
    const char* const classes[] = {"Button",      "Static",       "Edit",         "ListBox",    "ComboBox",
                                   "ScrollBar",   TOOLTIPS_CLASS, PROGRESS_CLASS, UPDOWN_CLASS, TRACKBAR_CLASS,
                                   WC_TABCONTROL, WC_HEADER,      WC_LISTVIEW,    WC_TREEVIEW,  DATETIMEPICK_CLASS,
                                   MONTHCAL_CLASS};
    hand::Counts before{};
    for (int round = 0; round < 3; ++round) {
        {
            ControlHost host;
            for (const char* const name : classes)
                EXPECT_TRUE(host.Add(name, "text", {10, 10, 150, 90})) << name;
            hand::Settle();
        }
        // The host is gone by now, as its block has ended. Round 0 lets things that are made once
        // and kept come into being, round 1 gives the figures to compare with, and round 2 must
        // match them.
        const hand::Counts now = hand::CountObjects();
        if (round == 1)
            before = now;
        if (round < 2)
            continue;
        EXPECT_EQ(now.windows, before.windows);
        EXPECT_EQ(now.timers, before.timers);
        EXPECT_EQ(now.drawingObjects, before.drawingObjects);
    }
}

}  // namespace
