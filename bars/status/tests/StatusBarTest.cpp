#include <gtest/gtest.h>

#include <cstdlib>

#include "BuildFolders.h"
#include "app/QXParam.h"
#include "app/tests/StandInMainWnd.h"
#include "bars/status/StatuBar.h"
#include "config/Color.h"
#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "config/ScrollNews.h"
#include "keyboard/tests/CodeTable.h"
#include "platform/mfc/ColorDialog.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"

extern "C" IBizWindow* GetEntityInstance(const char* name, HWND parent);

namespace {

TEST(NewsTrack, GoesRoundInBothDirections) {
    // Items of 30 and 20 with gaps of 10 make a round of 70. Moved by -35, item 0 ends at -5 and
    // is out of sight, so item 1 comes first at 5. Moved by 15, the end of item 1 shows from -15.
    // A move of -7000 is exactly 100 rounds and looks like none.
    const std::pair<int, const char*> cases[] = {
        {0, "0@0 1@40 0@70 "}, {-35, "1@5 0@35 1@75 "}, {15, "1@-15 0@15 1@55 0@85 "}, {-7000, "0@0 1@40 0@70 "}};
    for (const auto& [moved, expected] : cases) {
        CNewsTrack track;
        track.SetItems({30, 20}, 10);
        track.Move(moved);
        std::string seen;
        for (const auto& one : track.GetSeen(100))
            seen += std::to_string(one.item) + "@" + std::to_string(one.start) + " ";
        EXPECT_EQ(seen, expected) << moved;
    }
}

TEST(StatusLayout, NothingOverlapsInAnyForm) {
    for (const auto row :
         {StatusLayout::SameRow, StatusLayout::RowAbove, StatusLayout::RowBelow, StatusLayout::Floating}) {
        for (const int width : {1024, 1280, 3840}) {
            // Four bytes of name take 60 pixels. The panels' 1400 exceed the two smaller widths,
            // so the cutting of the indices is tested too, while at 3840 they get their full
            // width.
            const StatusLayout::Wishes wishes{.newsRow = row, .nameBytes = 4, .indexWidth = 1400};
            const StatusLayout layout(wishes, {width, wishes.Height()});
            const CRect parts[] = {layout.name,    layout.indices,    layout.news, layout.search,
                                   layout.warning, layout.connection, layout.clock};
            EXPECT_FALSE(layout.indices.IsRectEmpty());
            EXPECT_EQ(layout.news.IsRectEmpty(), row == StatusLayout::Floating);
            for (size_t a = 0; a < std::size(parts); ++a) {
                // Compares each pair once. Rectangles that merely touch do not intersect, and
                // neither does an empty one with another.
                for (size_t b = 0; b < a; ++b)
                    EXPECT_FALSE(CRect().IntersectRect(parts[a], parts[b])) << row << " " << width << " " << a << b;
            }
        }
    }
}

// To draw on without a window.
struct Paper {
    Paper(CWnd& frame, CSize size) {
        CClientDC screen(&frame);
        dc.CreateCompatibleDC(&screen);
        // Made for the screen's DC and not the memory DC, which starts with a monochrome bitmap
        // and would pass that format on.
        bitmap.CreateCompatibleBitmap(&screen, size.cx, size.cy);
        former = dc.SelectObject(&bitmap);
    }
    // The members go in reverse order, the bitmap before the DC, and a bitmap that is still
    // selected cannot be deleted.
    ~Paper() { dc.SelectObject(former); }

    CDC dc;
    CBitmap bitmap;
    CBitmap* former;
};

class StatusBar : public testing::Test {
protected:
    // One installation for the process: the settings keep what they read.
    static void SetUpTestSuite() {
        // Reached by a reference that is never deleted; the exit handler calls the destructor
        // directly, so the installation lasts until the process ends.
        static TemporaryInstallation& installation = *new TemporaryInstallation;
        std::atexit([] { installation.~TemporaryInstallation(); });
        // The paths are set before the first test asks for a setting.
        setenv("VELMORA_BIN", VELMORA_INSTALLATION "/bin", 1);
        setenv("XDG_CONFIG_HOME", installation.Folder().c_str(), 1);
        // A single item, so the click on the news further down has a known target.
        files::Write("system/lmrsetting/dynnews.ini", "[1]\nTitle=The only news\nContent=there is\nurl=news\n");
    }
    StatusBar() {
        frame.CreateEx(0, AfxRegisterWndClass(0), "frame", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1280, 300), nullptr, 0);
        program.window = frame;
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
    }
    ~StatusBar() override {
        frame.DestroyWindow();
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
    }
    static IQxScrollNews& Settings() { return *FindSettings(&IQXInterfaceMng::GetScrollNews); }

    StandInMainWnd program;
    CWnd frame;
};

TEST_F(StatusBar, StaysHiddenAtTheNextStartOnlyWhenItWasHidden) {
    IQxQuoteSys& settings = *FindSettings(&IQXInterfaceMng::GetQuoteSys);
    CQXParam params;
    // Hidden comes first, so that the setting is left at shown for the tests that follow.
    for (const bool isShown : {false, true}) {
        settings.SetStatusBarShow(isShown);
        IBizWindow* bar = GetEntityInstance("WndStatusBar", frame);
        bar->Init(&program, &program, &params);
        // Lets the posted WM_PLACE be handled, since it is there that the bar hides its panel.
        hand::Settle();
        // The note must be missing when the bar is shown and present when it is hidden.
        EXPECT_EQ(program.TakeNotes().find("panel status_bar 3; ") == std::string::npos, isShown);
        ::DestroyWindow(bar->GetHwnd());
    }
}

TEST_F(StatusBar, ItsLampOpensTheStateOfTheConnections) {
    CQXParam params;
    IBizWindow* bar = GetEntityInstance("WndStatusBar", frame);
    bar->Init(&program, &program, &params);
    ::MoveWindow(bar->GetHwnd(), 0, 200, 1280, 56, TRUE);
    hand::Settle();
    HWND dialog = nullptr;
    hand::Meanwhile([&] {
        // The dialog exists before it is visible, so the wait is for both.
        hand::WaitUntil([&] { return IsWindowVisible(dialog = FindWindow(nullptr, "系统状态")); });
        ::PostMessage(dialog, WM_COMMAND, IDCANCEL, 0);
    });
    // The connection icon reaches from 116 to 88 pixels before the right edge, so 102 is its
    // middle; 42 lies in the lower row of a bar 56 high.
    hand::Click(bar->GetHwnd(), {1280 - 102, 42});
    hand::Settle();
    EXPECT_TRUE(dialog);
    ::DestroyWindow(bar->GetHwnd());
}

TEST_F(StatusBar, AListOfSeveralRollsAndADoubleClickMeansWhatIsShown) {
    CStringArray two;
    // Each code is followed by a second entry, here "0", so these four strings are two indices.
    for (const char* text : {"000001.SH.index", "0", "000300.SH.index", "0"})
        two.Add(text);
    ASSERT_TRUE(Settings().SetFirstListCodes(&two));
    CIndexPanels panels;
    panels.LoadLists(Settings());
    const CRect area(0, 0, 1280, 28);
    // The first panel goes on to the second index and back round to the first, while the panel at
    // 330 keeps its own.
    for (const char* first : {"000001", "000300", "000001"}) {
        EXPECT_EQ(panels.CodeAt(area, {10, 10})->code, first);
        EXPECT_EQ(panels.CodeAt(area, {330, 10})->code, "399001");
        // The empty loop runs one whole fade: StepFade answers false when the next index has taken
        // over.
        while (panels.StepFade()) {
        }
    }
    // The point is below the area, which is 28 high.
    EXPECT_EQ(panels.CodeAt(area, {10, 40}), nullptr);
}

// A figure that changes is seen to change; of the volume the strip says nothing.
TEST_F(StatusBar, ShowsPriceChangeRateAndAmountOfAnIndex) {
    StandInCodes& codes = StandInCodes::Get();
    codes.Add(codes.indices, common::TYPE_INDEX, common::MARKET_SH, "000001", "上证指数");
    codes.indices.back()->priceUnit = 1;
    CStringArray one;
    for (const char* text : {"000001.SH.index", "0"})
        one.Add(text);
    ASSERT_TRUE(Settings().SetFirstListCodes(&one));
    CIndexPanels panels;
    panels.LoadLists(Settings());
    panels.m_colors = StatusColors::Load();
    constexpr CRect c_strip(0, 0, 400, 20);
    // Returns the pixels of the whole strip after the quote was taken in, so two quotes can be
    // compared by what they look like.
    const auto shown = [&](const common::TableQuote& quote) {
        panels.UpdateIndexPanel(quote);
        Paper paper(frame, c_strip.Size());
        panels.DrawTitleStrip(paper.dc, c_strip);
        std::vector<COLORREF> pixels;
        // Counts through the strip row by row: 401 is the pixel at x 1, y 1.
        for (int at = 0; at < c_strip.right * c_strip.bottom; ++at)
            pixels.push_back(paper.dc.GetPixel(at % c_strip.right, at / c_strip.right));
        return pixels;
    };
    common::TableQuote quote;
    quote.code = codes.indices.back()->code;
    quote.latest = 3000, quote.change = 20, quote.changeRate = 0.7, quote.amount = 4e11, quote.volume = 30000000;
    const auto before = shown(quote);
    // Doubles one figure at a time in a fresh copy, so a difference in the picture can come from
    // that figure alone.
    for (double common::TableQuote::*figure : {&common::TableQuote::latest, &common::TableQuote::change,
                                               &common::TableQuote::changeRate, &common::TableQuote::amount}) {
        common::TableQuote changed = quote;
        changed.*figure *= 2;
        EXPECT_TRUE(shown(changed) != before);
    }
    // The panels still hold the doubled amount from the loop; this quote brings the first figures
    // back, and with the volume as the sole difference the picture must be the first one again.
    quote.volume *= 2;
    EXPECT_TRUE(shown(quote) == before) << "the volume";
}

// Figures in dark colours would vanish on the skin's box.
TEST_F(StatusBar, TheFiguresOfAnIndexStandOnTheColourThatTheUserGaveTheBar) {
    IQxColor& colors = *FindSettings(&IQXInterfaceMng::GetColor);
    CxImage box;
    ASSERT_TRUE(box.Load(VELMORA_INSTALLATION "/skin/StatusBar/interBackground.png"));
    CIndexPanels panels;
    panels.LoadLists(Settings());
    const auto besideTheFigures = [&] {
        panels.m_colors = StatusColors::Load();
        constexpr CRect c_area(0, 0, 1280, 28);
        Paper paper(frame, c_area.Size());
        // DrawIndexPanels gets a ground in the bar's colour, as in OnPaint.
        paper.dc.FillSolidRect(c_area, panels.m_colors.background);
        panels.DrawIndexPanels(paper.dc, c_area, box);
        // Looks 8 pixels before the right edge of the first panel, near its top, where no figure
        // is expected. With four panels that is x 312.
        return paper.dc.GetPixel(c_area.right / panels.GetCount() - 8, 5);
    };
    const COLORREF shipped = colors.GetColorItem(1010, "")->color, light = RGB(240, 241, 242);
    EXPECT_EQ(besideTheFigures(), RGB(18, 18, 18));
    // Colours are loaded anew inside the lambda, so the change counts from the next call.
    colors.SetColor(1010, &light);
    EXPECT_EQ(besideTheFigures(), light);
    // Put back because the other tests read the same settings.
    colors.SetColor(1010, &shipped);
}

// The skin's icons are pale, for its dark bar.
TEST_F(StatusBar, ItsBellHasTheColourOfTheClockOnALightBar) {
    std::string bell;
    ASSERT_TRUE(files::Read(VELMORA_INSTALLATION "/skin/StatusBar/alter.png", bell));
    // The bar loads its pictures from the temporary installation, so the bell has to be copied
    // there first.
    files::Write("skin/StatusBar/alter.png", bell);
    IQxColor& colors = *FindSettings(&IQXInterfaceMng::GetColor);
    const COLORREF ground = colors.GetColorItem(1010, "")->color, clock = colors.GetColorItem(1011, "")->color;
    const auto hasInk = [&](COLORREF color, COLORREF ink) {
        // Both colours must be set before Init, during which the bar loads them.
        colors.SetColor(1010, &color);
        colors.SetColor(1011, &ink);
        CQXParam params;
        IBizWindow* bar = GetEntityInstance("WndStatusBar", frame);
        bar->Init(&program, &program, &params);
        ::MoveWindow(bar->GetHwnd(), 0, 200, 1280, 56, TRUE);
        hand::Settle();
        int count = 0;
        CClientDC seen(CWnd::FromHandle(bar->GetHwnd()));
        // The warning icon stands between 1136 and 1164, so these columns lie inside it, clear of
        // its edges. The rows belong to the lower half of the bar.
        for (int x = 1280 - 140; x < 1280 - 120; ++x) {
            for (int y = 30; y < 55; ++y)
                count += seen.GetPixel(x, y) == ink;
        }
        ::DestroyWindow(bar->GetHwnd());
        // A few pixels may have the ink's colour by chance; a drawn bell has more than ten.
        return count > 10;
    };
    EXPECT_TRUE(hasInk(RGB(240, 241, 242), RGB(9, 8, 7)));
    // On the shipped ground the picture keeps its own colours, although the clock's colour was
    // changed here too.
    EXPECT_FALSE(hasInk(ground, RGB(9, 8, 7)));
    colors.SetColor(1010, &ground);
    colors.SetColor(1011, &clock);
}

TEST_F(StatusBar, AClickOpensTheNewsAndADragTurnsThem) {
    const CIndexPanels none;
    CScrollNewsBar news(none, [] {});
    hand::StepTimers(0);
    news.Create(&frame);
    news.SetWindowPos(nullptr, 0, 0, 600, 26, SWP_NOZORDER | SWP_SHOWWINDOW);
    hand::Click(news, {30, 10});
    EXPECT_EQ(program.TakeNotes(), "post 1004 toolbar_id=openQuoteBrowser toolbar_option=news; ");
    // A drag of 80 pixels must change the scroll way and must not count as a click, so no note is
    // expected.
    hand::Drag(news, {80, 10}, {160, 10});
    EXPECT_EQ(program.TakeNotes(), "");
    EXPECT_EQ(Settings().GetHorizonScrollWay(), 4);
    hand::ReleaseTimers();
}

TEST_F(StatusBar, TheLookOfTheNewsIsThereAgain) {
    constexpr int c_text = 1000, c_speed = 1010, c_oneClick = 1013, c_red = CColorDialog::c_redId;
    const CIndexPanels none;
    CScrollNewsBar news(none, [] {});
    news.Create(&frame);
    news.SetWindowPos(nullptr, 0, 0, 600, 26, SWP_NOZORDER | SWP_SHOWWINDOW);
    // Opens the settings from the context menu of the news, presses the button that opens the
    // colour dialog, runs the given steps with the page and that dialog, and closes the sheet with
    // OK.
    const auto use = [&](std::function<void(HWND page, HWND color)> steps) {
        hand::Meanwhile([&] {
            // "#32768" is the window class of menus. With nothing chosen yet, the up key goes to
            // the last entry.
            hand::WaitUntil([] { return FindWindow("#32768", nullptr) != nullptr; });
            hand::Key(VK_UP);
            hand::Key(VK_RETURN);
            const HWND sheet = hand::WaitForText("高级设置"), button = hand::FindChild(sheet, c_text);
            hand::Click(button);
            steps(::GetParent(button), ::GetForegroundWindow());
            hand::Click(::GetDlgItem(sheet, IDOK));
        });
        hand::Click(news, {100, 8}, MK_RBUTTON);
        hand::Settle();
    };
    // Two rounds with different values, so that a default which happens to match cannot pass both:
    // first speed 60, button 1014 and red 72, then 30, 1013 and 71.
    for (const int clicks : {2, 1}) {
        const int speed = 30 * clicks, way = c_oneClick + clicks - 1;
        const UINT red = 70 + clicks;
        use([=](HWND page, HWND color) {
            ::SetDlgItemInt(color, c_red, red, FALSE);
            hand::Click(::GetDlgItem(color, IDOK));
            ::SendDlgItemMessage(page, c_speed, TBM_SETPOS, TRUE, speed);
            hand::Click(::GetDlgItem(page, way));
        });
        // Opened a second time, the dialogs must show what the first visit stored. The colour
        // dialog is cancelled so that this look changes nothing.
        use([=](HWND page, HWND color) {
            EXPECT_EQ(::GetDlgItemInt(color, c_red, nullptr, FALSE), red);
            hand::Click(::GetDlgItem(color, IDCANCEL));
            EXPECT_EQ(::SendDlgItemMessage(page, c_speed, TBM_GETPOS, 0, 0), speed);
            EXPECT_TRUE(::IsDlgButtonChecked(page, way));
        });
    }
    news.DestroyWindow();
}

TEST_F(StatusBar, FloatingNewsDoNotCoverTheirDialog) {
    const CIndexPanels none;
    CScrollNewsBar news(none, [] {});
    news.Create(&frame);
    CScrollFrame floating(news);
    floating.Float(&frame);
    MONITORINFO screen{sizeof screen, {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(floating, MONITOR_DEFAULTTONEAREST), &screen);
    const CPoint middle = CRect(screen.rcWork).CenterPoint();
    // Sets the bar near the middle of the work area, where a centred dialog would cover it.
    floating.SetWindowPos(nullptr, middle.x - 200, middle.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    CRect dialog, bar;
    floating.GetWindowRect(&bar);
    hand::Meanwhile([&] {
        hand::WaitUntil([] { return FindWindow("#32768", nullptr) != nullptr; });
        hand::Key(VK_UP);
        hand::Key(VK_RETURN);
        const HWND sheet = hand::WaitForText("高级设置");
        // The position is read once the sheet is visible, as it may still be moved before that.
        hand::WaitUntil([&] { return IsWindowVisible(sheet); });
        ::GetWindowRect(sheet, &dialog);
        hand::Key(VK_ESCAPE);
    });
    hand::Click(news, {100, 8}, MK_RBUTTON);
    hand::Settle();
    // An empty rectangle intersects nothing, so without this check the next one would pass even if
    // the dialog had not been measured.
    EXPECT_FALSE(dialog.IsRectEmpty());
    EXPECT_FALSE(CRect().IntersectRect(dialog, bar));
    floating.DestroyWindow();
}

}  // namespace
