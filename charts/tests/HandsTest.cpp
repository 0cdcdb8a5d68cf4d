// The chart worked by mouse and keys.
#include "charts/analysis/memo/DialogMemo.h"
#include "charts/analysis/memo/MemoStore.h"
#include "charts/commands/ChartCommands.h"
#include "charts/commands/ChartMenu.h"
#include "charts/drawing/Marks.h"
#include "charts/tests/MadeUpFormulas.h"
#include "keyboard/KeyCommands.h"
#include "keyboard/Keyboard.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/Utilane.h"

namespace {

// Puts the diagram into a real window and fills it with 300 bars, so mouse and keys reach it by
// way of that window. price, the middle of the price pane, is where gestures begin or end unless a
// test needs another spot.
class Hands : public IndicatorDiagram {
protected:
    Hands() {
        host.Show(diagram);
        Answer(300);
        hand::Settle();
        price = diagram->GetMainPane()->GetRect().CenterPoint();
    }
    ~Hands() override {
        // Members go before the base class: host is gone when the base releases the diagram, so
        // the diagram must be cut off from its node here. It is null if a test has closed it.
        if (diagram)
            diagram->SetRegionNode(nullptr);
    }
    int Room() { return diagram->GetPaneBarCapacity(); }
    // The first point of the pane where one of its lines passes.
    CPoint LineOf(const char* name) {
        // Looks down the column of price.x only. A line that does not pass there gives {-1, -1},
        // which a test has to rule out before it relies on the point.
        const PanePtr pane = Pane(name);
        const CRect rect = pane->GetPaneRect();
        for (int y = rect.top; y < rect.bottom; ++y) {
            if (pane->FindSignalBar({price.x, y}) >= 0)
                return {price.x, y};
        }
        return {-1, -1};
    }

    HostWindow host{{900, 600}};
    CPoint price;
};

TEST_F(Hands, AClickShowsTheCrossCursorAndTheNextHidesIt) {
    hand::Click(host, price);
    EXPECT_TRUE(diagram->IsCrossCursorShown());
    // Bars are 7 pixels apart here, so the cross may stand up to about half a bar beside the
    // click, but at its exact height.
    EXPECT_NEAR(diagram->GetCursor().x, price.x, 4);
    EXPECT_EQ(diagram->GetCursor().y, price.y);
    host.UpdateWindow();
    if (const char* folder = std::getenv("VELMORA_PICTURES"))
        hand::SavePicture(host, std::string(folder) + "/cursor.png");
    hand::Click(host, price);
    EXPECT_FALSE(diagram->IsCrossCursorShown());
    hand::Click(host, price);
    hand::Key(VK_LEFT);
    hand::Key(VK_ESCAPE);
    EXPECT_FALSE(diagram->IsCrossCursorShown());
    EXPECT_EQ(diagram->GetCursor().x, -1) << "the titles still read the bar that the key had chosen";
}

TEST_F(Hands, PriceAndDateAtThePointerNeedNoCross) {
    const CRect plot = diagram->GetMainPane()->GetPlotColumnRect();
    // Draws chart and overlay afresh and looks for the tips' background at two places: left of the
    // plot at the pointer's height for the price, below the plot from the pointer on for the date.
    // The result is price first, then date.
    const auto tips = [&] {
        Canvas canvas(900, 600);
        diagram->Draw(canvas.DC());
        diagram->DrawOverlay(canvas.DC());
        const COLORREF color = ChartColor(CHART_CURSOR_TIP_BACKGROUND).color;
        return std::pair(
            canvas.CountOf(color, {0, price.y - 9, plot.left, price.y + 9}) > 100,
            canvas.CountOf(color, {price.x, c_bottom, plot.right, c_bottom + CDrawBottom::c_height}) > 100);
    };
    diagram->MoveCursorToPoint(price.x, price.y, -1);  // as the pointer does
    EXPECT_EQ(tips(), std::pair(true, true));
    common::KlineBar next = WanderingBars(301).back();
    // Times are written as digits, year down to milliseconds, so 1000000000 adds one to the day.
    // Forty steps run past the 31st; the time need only grow.
    for (int i = 0; i < 40; ++i, next.time += 1000000000)
        quotes->Push(quotes->lastId, next);
    Settle();
    EXPECT_EQ(tips(), std::pair(true, true)) << "new bars took the date away from the resting pointer";
    hand::MoveTo(host, {plot.left / 2, price.y});
    EXPECT_EQ(tips(), std::pair(false, false));

    diagram->MoveCursorToPoint(price.x, price.y, -1);
    hand::MoveTo(host, {price.x, diagram->GetMainPane()->GetRect().bottom});
    EXPECT_EQ(tips(), std::pair(false, false)) << "on a dividing line";
    diagram->MoveCursorToPoint(price.x, price.y, -1);
    hand::Drag(host, LineOf("KDJ"), price);
    EXPECT_EQ(tips(), std::pair(false, false)) << "a drag left them behind";
}

TEST_F(Hands, ATypedPeriodLeadsFromMinutesToItsBars) {
    diagram->FollowChartKind(CHART_FENSHI);
    for (const int command : {KEYCMD_MONTH, KEYCMD_CUSTOM_PERIOD}) {
        host.posted = 0;
        diagram->OnMessage(KN_COMMAND, command);
        EXPECT_EQ(host.posted, 1) << command;
    }
}

TEST_F(Hands, EscapeIsForThePageOnceAZoomHasTakenTheCrossCursorAway) {
    diagram->OnKey(VK_LEFT, 1, 0);
    EXPECT_TRUE(diagram->OnKey(VK_ESCAPE, 1, 0));
    diagram->OnKey(VK_LEFT, 1, 0);
    // The zoom hides the cross, so the Escape after it finds nothing to close and returns false,
    // which leaves the key to the page.
    diagram->OnKey(VK_UP, 1, 0);
    EXPECT_FALSE(diagram->OnKey(VK_ESCAPE, 1, 0));
}

TEST_F(Hands, TitlesReadTheNewestBarWhileNoCrossCursorIsSeen) {
    diagram->MoveCursorToPoint(price.x, price.y, -1);  // as the pointer does where titles follow it
    EXPECT_EQ(diagram->GetTitleBar(), 299);
    hand::Click(host, price);
    EXPECT_EQ(diagram->GetTitleBar(), diagram->BarIndexAtPoint(price));
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(diagram->GetTitleBar(), 299);
}

TEST_F(KLineDiagram, TheSpaceBarOpensTheNewestDayUnlessAnotherIsChosen) {
    Answer(300);
    // The steps build on each other: with nothing chosen, space takes bar 299, left goes on to
    // 298, and space then keeps 298.
    for (const auto& [key, bar] : {std::pair(VK_SPACE, 299), {VK_LEFT, 298}, {VK_SPACE, 298}}) {
        diagram->OnKey(key, 1, 0);
        EXPECT_EQ(diagram->GetCursorBar(), bar);
    }
}

TEST_F(KLineDiagram, OpenedAgainTheSameSecurityStaysWhereItWasDraggedTo) {
    const auto answer = [this] { Answer(static_cast<int>(quotes->klines.at(quotes->lastId).count)); };
    answer();
    diagram->ScrollByPixels(100000);
    answer();
    diagram->ScrollByPixels(2000);
    // The bar at the right edge is compared by its time, as its index changes once older bars are
    // put in front.
    const auto time = [this] { return diagram->GetBarTime(Visible().second - 1); };
    const uint64_t before = time();
    Show(Stock("600000", "浦东银行"));
    answer();
    EXPECT_EQ(time(), before);
    Show(Stock("600001", "别的"));
    answer();
    EXPECT_EQ(Visible().second, diagram->GetKLineData()->GetCount());
}

TEST_F(KLineDiagram, WhatAZoomFetchedAheadStaysInSightWhenTheBarsComeAnew) {
    const CKLineData::Bars all = WanderingBars(2000);
    // Each reply is the newest end of one fixed series, so a bar keeps its time and prices however
    // many are asked for.
    const auto answer = [&] {
        quotes->Answer(quotes->lastId,
                       CKLineData::Bars(all.end() - quotes->klines.at(quotes->lastId).count, all.end()));
        Settle();
    };
    answer();
    for (const int asked = quotes->lastId; quotes->lastId == asked;)
        diagram->OnKey(VK_DOWN, 1, 0);
    answer();
    const int left = Visible().first - ChartRequest::c_lead;
    ASSERT_GT(left, 20);
    // left counts the bars between the lead and the view. With 60 of them, say, this moves 51 bars
    // back and leaves nine.
    diagram->ScrollByPixels(static_cast<int>((left - 9) * diagram->GetKLineData()->GetBarWidth()));
    const uint64_t before = diagram->GetBarTime(Visible().second - 1);
    Show(Stock("600000", "浦东银行"));
    answer();
    EXPECT_EQ(diagram->GetBarTime(Visible().second - 1), before);
}

// Opened again, it is as small as at first: older bars are needed than were in sight.
TEST_F(KLineDiagram, OpenedAgainAZoomedInChartStaysAtItsNewestBar) {
    CKLineData::Bars all = WanderingBars(2000);
    const auto answer = [&] {
        quotes->Answer(quotes->lastId,
                       CKLineData::Bars(all.end() - quotes->klines.at(quotes->lastId).count, all.end()));
        Settle();
    };
    // Copies the last bar one day on and keeps it in the series too, so an answer given later
    // already ends with what was pushed.
    const auto pushNext = [&] {
        all.push_back(all.back());
        all.back().time += 1000000000;
        quotes->Push(quotes->lastId, all.back());
        Settle();
    };
    const auto newest = [this] { return diagram->GetBarTime(Visible().second - 1); };
    // One chart is left at its newest bar and must follow each push; the other is scrolled back
    // until one bar is left before the lead, and must keep the time at its right edge.
    for (const bool scrolled : {false, true}) {
        Show(Stock(scrolled ? "600001" : "600000", ""));
        answer();
        for (int i = 0; i < 3; ++i)
            diagram->OnKey(VK_UP, 1, 0);
        if (scrolled) {
            const int left = Visible().first - ChartRequest::c_lead - 1;
            diagram->ScrollByPixels(static_cast<int>(left * diagram->GetKLineData()->GetBarWidth()));
        }
        const uint64_t before = newest();
        Show(Stock(scrolled ? "600001" : "600000", ""));
        pushNext();  // before the answer
        answer();
        EXPECT_EQ(newest(), scrolled ? before : all.back().time);
        // Opened again, the chart has its first, smaller bars, so more of them are needed; too few
        // would leave part of the pane empty.
        EXPECT_EQ(Visible().second - Visible().first, diagram->GetPaneBarCapacity());
        pushNext();
        EXPECT_EQ(newest(), scrolled ? before : all.back().time);
    }
}

TEST_F(KLineDiagram, ClicksMeantForTheSecurityBeforeDoNothing) {
    Answer(300);
    EXPECT_EQ(diagram->MouseDown(0, diagram->GetMainPane()->GetRect().CenterPoint(), nullptr), 0);
    EXPECT_FALSE(diagram->IsCrossCursorShown());
}

TEST_F(Hands, KeysGoFromBarToBarAndToBothEnds) {
    // last is one past the end, 300 here: the first press of left takes up bar 299, the second
    // 298, right returns to 299, Home goes to the first bar in sight and End back to 299.
    const auto [first, last] = Visible();
    const struct {
        int key, bar;
    } steps[] = {{VK_LEFT, last - 1}, {VK_LEFT, last - 2}, {VK_RIGHT, last - 1}, {VK_HOME, first}, {VK_END, last - 1}};
    for (const auto& [key, bar] : steps) {
        hand::Key(key);
        EXPECT_EQ(diagram->GetCursorBar(), bar) << key;
        EXPECT_TRUE(diagram->IsCrossCursorShown());
    }
}

TEST_F(Hands, TheCrossCursorReadsWhatWasPushed) {
    common::KlineBar bar = *diagram->GetBarData()->GetBar(299);
    // Both closes are worked out before the loop: the second is the original high plus 1000, one
    // unit of price above it. Each push replaces bar 299 while the cross rests on it, so its text
    // has to change without another key.
    for (const auto& [key, close] : {std::pair(VK_LEFT, bar.close), {VK_END, bar.high + 1000}}) {
        hand::Key(key);
        bar.close = bar.high = close;
        quotes->Push(quotes->lastId, bar);
        Settle();
        EXPECT_EQ(diagram->GetCursorText(), CGraphics::FormatValue(close / 1000, 2));
    }
}

TEST_F(Hands, ZoomKeepsTheNewestBarAndAsksForMissingOnes) {
    const int room = Room(), asked = quotes->lastId;
    hand::Key(VK_UP);
    EXPECT_LT(Room(), room);
    EXPECT_EQ(Visible(), std::pair(300 - Room(), 300));
    EXPECT_EQ(quotes->lastId, asked);
    for (int i = 0; i < 9; ++i)
        hand::Key(VK_DOWN);
    EXPECT_GT(Room(), 300);
    EXPECT_EQ(Visible(), std::pair(0, 300));
    EXPECT_GT(quotes->lastId, asked);
    EXPECT_GT(quotes->klines.at(quotes->lastId).count, quotes->klines.at(asked).count);
    const int last = quotes->lastId;
    hand::Key(VK_DOWN);
    EXPECT_EQ(quotes->lastId, last) << "as small as it gets";
}

TEST_F(Hands, TheRightButtonSelectsInsideThePrices) {
    bool drawn = false;
    // The rest of the gesture is set up before the press, because it has to play while the button
    // is held. White is looked for on the left edge of the box, halfway down: it is 50 high, so at
    // 25.
    hand::Meanwhile([&] {
        hand::MoveTo(host, {price.x + 70, price.y + 50});
        drawn = hand::PixelAt(host, {price.x, price.y + 25}) == RGB(255, 255, 255);
        hand::Release(host, {price.x + 70, price.y + 50}, MK_RBUTTON);
    });
    hand::Press(host, price, MK_RBUTTON);
    hand::Settle();
    EXPECT_TRUE(drawn);
    EXPECT_FALSE(GetCapture());
    EXPECT_NE(hand::PixelAt(host, {price.x, price.y + 25}), RGB(255, 255, 255));
}

TEST_F(Hands, TheRightButtonSelectsExactlySidewaysToo) {
    bool drawn = false;
    hand::Meanwhile([&] {
        hand::MoveTo(host, {price.x + 70, price.y});
        drawn = hand::PixelAt(host, {price.x + 35, price.y}) == RGB(255, 255, 255);
        hand::Release(host, {price.x + 70, price.y}, MK_RBUTTON);
    });
    hand::Press(host, price, MK_RBUTTON);
    hand::Settle();
    EXPECT_TRUE(drawn);
}

TEST_F(Hands, AHighlightedIntervalStaysAtItsBars) {
    diagram->SetIntervalRange(280, 289);
    const CRect before = diagram->GetIntervalRect(280, 289);
    // From bar 280 to 289 are nine steps of 7 pixels, and the last bar adds its own 4: 67.
    EXPECT_NEAR(before.Width(), 9 * 7 + 4, 2);
    diagram->ScrollByPixels(14);
    EXPECT_EQ(diagram->GetIntervalRect(280, 289).left, before.left + 14);
    Canvas canvas(900, 600);
    diagram->Draw(canvas.DC());
    canvas.Keep("interval");
    EXPECT_GT(canvas.CountOf(RGB(255, 255, 0), {before.left + 14, 30, before.left + 15, 300}), 20);
    EXPECT_EQ(diagram->BarIndexAtPoint(diagram->GetIntervalRect(280, 289).TopLeft()), 280);
    EXPECT_EQ(diagram->BarIndexAtPoint({diagram->GetIntervalRect(280, 289).right - 1, price.y}), 289);
    EXPECT_TRUE(diagram->GetIntervalRect(0, 5).IsRectEmpty());
}

TEST_F(Hands, StatisticsAreOfTheMarkedIntervalOrOfAllThatIsSeen) {
    const std::pair marked(280, 289), seen(Visible().first, Visible().second - 1);
    for (const bool ofSelection : {true, false}) {
        // Marked anew each time, so the second pass shows that the command itself replaces the
        // mark by all visible bars. seen ends at second - 1, as an interval includes its last bar.
        diagram->SetIntervalRange(marked.first, marked.second);
        RunChartCommand(*diagram, {.id = CMD_STATISTICS, .ofSelection = ofSelection});
        EXPECT_EQ(diagram->GetSelectedInterval(), ofSelection ? marked : seen);
    }
}

TEST_F(Hands, AnIndicatorIsDraggedByItsLine) {
    const CPoint kdj = LineOf("KDJ");
    ASSERT_GT(kdj.y, 0);
    hand::Drag(host, kdj, price);
    // Names in brackets are overlays, and the list does not tell where they lie: KDJ still comes
    // after MACD, so its rectangle is compared with that of the prices.
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD (KDJ)");
    EXPECT_EQ(Pane("KDJ")->GetRect(), diagram->GetMainPane()->GetRect());
    ExpectStacked();
    // The right button, pressed while the left still holds MACD, calls the drag off, so the panes
    // stay as they were.
    hand::Meanwhile([&] {
        hand::MoveTo(host, price);
        hand::Click(host, price, MK_RBUTTON);
    });
    hand::Press(host, LineOf("MACD"));
    hand::Settle();
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD (KDJ)") << "taken back by the right button";
}

TEST_F(Hands, MovingTheChartLeavesTheCrossAsItIs) {
    diagram->ToggleShiftMode();
    for (const bool isShown : {false, true}) {
        const auto before = Visible();
        hand::Drag(host, price, price + CPoint(70, 10));
        EXPECT_NE(Visible(), before);
        EXPECT_EQ(diagram->IsCrossCursorShown(), isShown);
        hand::Click(host, price);
    }
}

TEST_F(Hands, TheBarsStayUnderThePointerThatPullsThem) {
    const CKLineData::Bars all = WanderingBars(12000);
    const auto answer = [&] {
        // Zoomed far out the chart may ask for more than the 12000 bars there are; the count is
        // capped so that the range cannot begin before the series.
        const auto count = std::min<std::ptrdiff_t>(quotes->klines.at(quotes->lastId).count, std::ssize(all));
        quotes->Answer(quotes->lastId, {all.end() - count, all.end()});
        Settle();
    };
    diagram->ToggleShiftMode();
    const int axis = diagram->GetBottomBar()->GetRect().CenterPoint().y;
    for (const int zoom : {0, 8, -14}) {
        for (int i = 0; i < std::abs(zoom); ++i)
            hand::Key(zoom > 0 ? VK_UP : VK_DOWN);
        answer();
        const float width = diagram->GetKLineData()->GetBarWidth();
        for (const int y : {static_cast<int>(price.y), axis}) {
            SCOPED_TRACE(std::to_string(width) + (y == axis ? " on the axis" : " in the chart"));
            // Two bars are left on that side: the others come while it is pulled.
            diagram->ScrollByPixels(static_cast<int>((Visible().first - ChartRequest::c_lead - 2) * width));
            // Held by time, since the older bars that arrive in mid-drag shift the indexes.
            const uint64_t held = diagram->GetBarTime(Visible().first);
            const int asked = quotes->lastId;
            // Gives how many pixels the held bar now stands to the right of the left edge. Found
            // at index 52 with bar 40 first in sight and 7 pixels a bar, it is 84.
            const auto pulled = [&] {
                const auto& bars = diagram->GetKLineData()->GetBars();
                const auto now = std::ranges::lower_bound(bars, held, {}, &common::KlineBar::time);
                return (now - bars.begin() - Visible().first) * width;
            };
            hand::Meanwhile([&] {
                int x = price.x;
                // Targets are measured from the start of the drag. -200 goes towards newer bars;
                // 250 goes past the two older ones left, so a request must go out, which is
                // answered there; at 251 the bars have to be under the pointer again, and -31
                // takes them back.
                for (const int by : {-200, 250, 251, -31}) {
                    while (x != price.x + by)
                        hand::MoveTo(host, {x += std::clamp<int>(price.x + by - x, -9, 9), y});
                    const auto isThere = [&] {
                        bool there = false;
                        // The script runs beside the window's thread, so the diagram is read over
                        // there, not from here.
                        CallOnThreadOf(host, [&] {
                            there = by == 250 ? quotes->lastId > asked : std::abs(pulled() - by) <= width + 1;
                        });
                        return there;
                    };
                    EXPECT_TRUE(hand::WaitUntil(isThere, 2000)) << by;
                    if (by == 250)
                        CallOnThreadOf(host, answer);
                }
                hand::Release(host, {x, y});
            });
            hand::Press(host, {price.x, y});
            hand::Settle();
        }
    }
}

TEST_F(Hands, ANewBarMovesNoneOfThoseThatTheMouseHasPulled) {
    CKLineData::Bars bars = WanderingBars(301);
    const auto pushNext = [&] {
        quotes->Push(quotes->lastId, bars.back());
        bars.back().time += 1000000000;
        Settle();
    };
    const int y = diagram->GetBottomBar()->GetRect().CenterPoint().y;
    // Pulling 140 pixels at 7 a bar puts the view 20 bars further on; the second pass goes there
    // as well and returns to 0.
    for (const auto& [by, bar] : {std::pair(-140, 20), {0, 0}}) {  // the second time it comes back to where it began
        const int newest = Visible().first;
        int pulled = 0, later = 0;
        hand::Meanwhile([&] {
            const CPoint end(price.x + by, y);
            hand::MoveTo(host, {price.x - 140, y});
            EXPECT_TRUE(hand::WaitUntil([&] { return Visible().first > newest; }, 2000));
            hand::MoveTo(host, end);
            EXPECT_TRUE(hand::WaitUntil([&] { return Visible().first == newest + bar; }, 2000));
            // Read, push and read again in one go on the window's thread, so no mouse move can
            // come between.
            CallOnThreadOf(host, [&] {
                pulled = Visible().first;
                pushNext();
                later = Visible().first;
            });
            hand::MoveTo(host, end + CSize(1, 0));
            hand::Release(host, end + CSize(1, 0));
        });
        hand::Press(host, {price.x, y});
        hand::Settle();
        // While pulled, the view must not stir. Back at 0 it follows the newest bar again and
        // moves on by one.
        EXPECT_EQ(later, by ? pulled : newest + 1);
        pushNext();
        EXPECT_EQ(Visible().first, newest + 2) << "let go, it shows the newest ones";
    }
}

TEST_F(Hands, AClickElsewhereTakesTheMarksOfALineAway) {
    hand::Drag(host, LineOf("KDJ"), price);
    const CGraphics& kdj = Pane("KDJ")->GetScale();
    EXPECT_GE(kdj.m_nSelectedLine, 0);
    hand::Click(host, Pane("MACD")->GetRect().TopLeft() + CPoint(300, 3));
    EXPECT_EQ(kdj.m_nSelectedLine, -1);
}

TEST_F(Hands, ADoubleClickGoesToWhatLiesOnTheChart) {
    const PanePtr main = diagram->GetMainPane();
    hand::Click(host, price);
    // box is a spot where something lies over the chart while the cross is shown; line is on the
    // divider under the prices. A double click on either must neither post anything nor hide the
    // cross.
    const CPoint box = main->GetPlotColumnRect().TopLeft() + CPoint(40, 30), line(price.x, main->GetRect().bottom);
    for (const CPoint& place : {box, line}) {
        hand::DoubleClick(host, place);
        EXPECT_EQ(std::pair(host.posted, diagram->IsCrossCursorShown()), std::pair(0, true)) << place.y;
    }
    hand::Key(VK_ESCAPE);
    hand::DoubleClick(host, box);
    EXPECT_EQ(host.posted, 1) << "only the first press has brought it there";
}

TEST_F(Hands, ADividingLineGoesToItsLimitHoweverFastAndBackByEscape) {
    const auto line = [this] { return CPoint(price.x, diagram->GetMainPane()->GetRect().bottom); };
    const int before = line().y;
    hand::Meanwhile([&] {
        hand::MoveTo(host, line() + CPoint(0, 40));
        hand::Key(VK_ESCAPE);
        hand::Release(host, line());
    });
    hand::Press(host, line());
    hand::Settle();
    EXPECT_EQ(line().y, before);
    EXPECT_FALSE(diagram->IsCrossCursorShown());
    hand::Drag(host, line(), {price.x, 5}, 1);
    const int limit = line().y;
    EXPECT_LT(limit, before);
    for (int y = limit - 1; y > limit - 5; --y)
        hand::Drag(host, line(), {price.x, y}, 1);
    EXPECT_EQ(line().y, limit);
    ExpectStacked();
}

TEST_F(Hands, WhatTakesThePlaceOfAClosedIndicatorIsClosedAsThat) {
    // KDJ is laid over MACD. Once the click has closed MACD, KDJ stands in its place, and the next
    // click on the cross must close KDJ.
    diagram->Panes().Drop(Pane("KDJ"), Pane("MACD")->GetRect().CenterPoint());
    for (const char* name : {"MACD", "KDJ"}) {
        // Despite its type, what GetDrawRect returns is used here as four margins, not as a place.
        const CRect rect = Pane(name)->GetRect(), margins = Pane(name)->GetDrawRect();
        hand::Click(host, {rect.right - margins.right - 8, rect.top + margins.top / 2});
        EXPECT_TRUE(hand::WaitUntil([&] { return !Pane(name); }, 2000)) << name;
    }
}

TEST_F(Hands, APaneMayCloseWhileADividingLineIsDragged) {
    // MA lies over the prices, so closing it moves no divider and the drag goes on to end. Closing
    // MACD lays the panes out anew; the drag must then give up, and the divider stays where it
    // stood right after the removal.
    const struct {
        const char* closed;
        bool stays;  // the line, where it is held
    } cases[] = {{"MA", true}, {"MACD", false}};
    for (const auto& [closed, stays] : cases) {
        const CPoint line(price.x, diagram->GetMainPane()->GetRect().bottom);
        const CPoint end = line + CPoint(0, -20);
        int left = 0;
        hand::Meanwhile([&] {
            hand::MoveTo(host, line + CPoint(0, 10));
            CallOnThreadOf(host, [&] {
                diagram->RemovePane(Pane(closed));
                left = diagram->GetMainPane()->GetRect().bottom;
            });
            hand::MoveTo(host, end);
            hand::Release(host, end);
        });
        hand::Press(host, line);
        hand::Settle();
        EXPECT_EQ(diagram->GetMainPane()->GetRect().bottom, stays ? end.y : left) << closed;
        ExpectStacked();
    }
}

TEST_F(Hands, TheChartMayCloseUnderADrag) {
    const CPoint line = LineOf("KDJ");
    hand::Meanwhile([&] {
        CallOnThreadOf(host, [&] {
            host.diagram = nullptr;
            diagram->SetRegionNode(nullptr);
            // The pointer is cleared as it is released, so neither destructor touches the closed
            // chart; the move and the release that follow must find nothing to act on.
            std::exchange(diagram, nullptr)->Release();
        });
        hand::MoveTo(host, price);
        hand::Release(host, price);
    });
    hand::Press(host, line);
    hand::Settle();
    EXPECT_FALSE(diagram);
    EXPECT_FALSE(GetCapture());
    EXPECT_TRUE(formulas.held.empty());
}

class WatchedPrices : public CTechKLineMgr {
public:
    explicit WatchedPrices(std::shared_ptr<IQuoteWrapper> quotes) : CTechKLineMgr(normal, std::move(quotes)) {}
    std::vector<PriceLine> BuildPriceLines() override {
        return {{RGB(1, 2, 3), PS_SOLID, 1, 12000}, {RGB(4, 5, 6), PS_SOLID, 1, 99000}};
    }
};

class WatchedChart : public KLineDiagram {
protected:
    explicit WatchedChart(std::shared_ptr<Quotes> source = std::make_shared<Quotes>())
        : KLineDiagram(source, new WatchedPrices(source)) {}
};

TEST_F(WatchedChart, DrawsThePricesThatAreInSight) {
    Answer(300);
    Canvas canvas(900, 600);
    diagram->Draw(canvas.DC());
    diagram->Draw(canvas.DC());  // the first one finds the range
    const CRect plot = diagram->GetMainPane()->GetPlotColumnRect();
    const int y = diagram->GetMainPane()->ValueToY(12000);
    EXPECT_GT(canvas.CountOf(RGB(1, 2, 3), {plot.left, y, plot.right, y + 1}), plot.Width() - 5);
    EXPECT_EQ(canvas.CountOf(RGB(4, 5, 6), {0, 0, 900, 600}), 0);
}

TEST_F(WatchedChart, APricePanePulledDownToItsTitleShowsNothingElse) {
    Answer(300);
    diagram->AddOverlay(Stock("600519", "别的"), OVERLAY_STOCK);
    Answer(300);
    // The store is shared with the other tests, so the memo is taken out again at the end. With
    // it, the bars and the overlay, three kinds of drawing could spill below the title.
    CMemoStore& memos = CMemoStore::Get();
    memos.Add({0, diagram->GetTimeByIndex(290), "600000.SH", 12, 0, "note"});
    Canvas canvas(900, 600);
    const auto inkBelowTitle = [&] {
        diagram->Draw(canvas.DC());
        diagram->Draw(canvas.DC());
        const CRect plot = diagram->GetMainPane()->GetPlotColumnRect();
        const CRect below(plot.left + 2, 22, plot.right - 2, plot.bottom - 2);
        return below.Width() * below.Height() - canvas.CountOf(ChartColor(CHART_BACKGROUND).color, below);
    };
    EXPECT_GT(inkBelowTitle(), 0);
    // Overlays keep rectangles of their own and have to be shrunk along with the main pane.
    diagram->GetMainPane()->SetRect({0, 0, 900, 34});
    for (const PanePtr& overlay : diagram->Panes().Collect(PANE_OVERLAY_STOCK))
        overlay->SetRect({0, 0, 900, 34});
    canvas.Keep("title");
    EXPECT_EQ(inkBelowTitle(), 0);
    memos.Remove(memos.All().size() - 1);
}

TEST_F(Hands, AMemoGainsNothingByThePricesOfAnotherSecurity) {
    hand::Meanwhile([&] {
        const HWND dialog = GetParent(hand::WaitForText("确定"));
        // The security changes while the dialog is open; the memo must keep the code it was opened
        // for, and a profit of 0 rather than one reckoned from the other's prices.
        CallOnThreadOf(host, [&] {  // by the button of a notice
            Show(Stock("600001", "别的"));
            Answer(300);
        });
        for (const auto& [field, typed] : {std::pair(CDialogMemo::c_priceId, "1"), {CDialogMemo::c_textId, "note"}}) {
            hand::Click(GetDlgItem(dialog, field));
            hand::Key('A', MK_CONTROL);
            hand::Type(typed);
        }
        hand::Click(GetDlgItem(dialog, IDOK));
    });
    RunChartCommand(*diagram, {CMD_NEW_MEMO});
    hand::Settle();
    CMemoStore& memos = CMemoStore::Get();
    ASSERT_EQ(memos.All().size(), 1u);
    EXPECT_EQ(memos.All().back().code, "600000.SH.stock");
    EXPECT_EQ(memos.All().back().profit, 0);
    memos.Remove(0);
}

// Writes a menu as one line: a separator as "-", a submenu in brackets after its name, as in 甲 -
// 标记(一) - 乙.
std::string Entries(HMENU menu) {
    std::string all;
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        char text[64] = "";
        GetMenuString(menu, i, text, sizeof text, MF_BYPOSITION);
        const HMENU inner = GetSubMenu(menu, i);
        all += (i ? " " : "") + (*text ? std::string(text) : "-") + (inner ? "(" + Entries(inner) + ")" : "");
    }
    return all;
}

TEST(ChartMenu, LeavesNoGapsWhereCommandsLeadNowhere) {
    constexpr int c_memo = 32851, c_text = 32893;
    CMenu all, marks, memos;
    for (CMenu* menu : {&all, &marks, &memos})
        menu->CreatePopupMenu();
    marks.AppendMenu(MF_STRING, c_text, "文字");
    marks.AppendMenu(MF_SEPARATOR);
    marks.AppendMenu(MF_STRING, 5, "一");
    memos.AppendMenu(MF_STRING, c_memo, "备忘");
    all.AppendMenu(MF_STRING, 1, "甲");
    all.AppendMenu(MF_STRING, 2, "乙");
    // Detach gives the handle up to the parent menu, which destroys its submenus; kept in marks
    // too, it would be destroyed twice.
    all.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(marks.Detach()), "标记");
    all.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(memos.Detach()), "备忘录");
    constexpr int c_popup = CChartMenu::popup;
    // 0 is a separator; popup with a command stands for the submenu that has that command in it. 7
    // is in no menu and the commands from 32851 on are absent, so both fall away, and with them
    // the separators that would stand at an end, doubled, or first in a submenu.
    const std::vector<int> entries = {0, 1, 0, c_popup | c_memo, 0, c_popup | 5, 7, 0, 2, 0};
    const CChartMenu menu(all, entries, [](int command) {
        return command >= c_memo ? CChartMenu::absent : command == 2 ? MF_CHECKED : 0u;
    });
    EXPECT_EQ(Entries(menu.GetMenu()), "甲 - 标记(一) - 乙");
    EXPECT_TRUE(GetMenuState(menu.GetMenu(), 2, MF_BYCOMMAND) & MF_CHECKED);
}

TEST_F(KLineDiagram, AnIntervalIsSummedAgainstTheBarBeforeIt) {
    quotes->Answer(quotes->lastId,
                   {Bar(20240105, 10000, 10500, 9900, 10200, 100), Bar(20240108, 10200, 10800, 10100, 10600, 200),
                    Bar(20240109, 10600, 10700, 10300, 10400, 100)});
    Settle();
    // Bars 1 to 2: from the close before, 10.2, to 10.4 is 0.2; the average is (200 * 10.6 + 100 *
    // 10.4) / 300. Bar 0 has none before it, so its own open, 10, is the base: 0.2 / 10 = 0.02 and
    // 0.6 / 10 = 0.06.
    const struct {
        int first, last;
        double open, close, high, low, change, ratio, amplitude, volume, average;
    } cases[] = {
        {1, 2, 10.2, 10.4, 10.8, 10.1, 0.2, 0.2 / 10.2, 0.7 / 10.2, 300, 3160 / 300.},
        {0, 0, 10, 10.2, 10.5, 9.9, 0.2, 0.02, 0.06, 100, 10.2},
    };
    IntervalStatistics values;
    for (const auto& one : cases) {
        ASSERT_TRUE(diagram->CalcIntervalStatistics(one.first, one.last, values));
        const std::pair<double, double> pairs[] = {
            {values.open, one.open},           {values.close, one.close},
            {values.high, one.high},           {values.low, one.low},
            {values.change, one.change},       {values.changeRatio, one.ratio},
            {values.amplitude, one.amplitude}, {values.volume, one.volume},
            {values.average, one.average},     {values.bars, one.last - one.first + 1}};
        for (const auto& [is, wanted] : pairs)
            EXPECT_NEAR(is, wanted, 1e-9) << one.first << " " << &is - &pairs[0].first;
    }
    for (const auto& [first, last] : {std::pair(-1, 1), {2, 1}, {1, 3}})
        EXPECT_FALSE(diagram->CalcIntervalStatistics(first, last, values));
}

TEST_F(KLineDiagram, AveragesAreUnknownWherePricesAreAdjusted) {
    CKLineData::Bars bars = WanderingBars(9);
    // The amount no longer fits the volume and prices of bar 4, so an interval that includes it,
    // from 2 or from 4, must report no average; one from 5 on is clear of it.
    bars[4].amount *= 1.5;  // what was paid before a dividend
    quotes->Answer(quotes->lastId, bars);
    Settle();
    IntervalStatistics values;
    for (const auto& [first, isKnown] : {std::pair(2, false), {4, false}, {5, true}}) {
        ASSERT_TRUE(diagram->CalcIntervalStatistics(first, 8, values));
        EXPECT_EQ(values.average > 0 && values.meanOfBars > 0, isKnown) << first;
    }
}

TEST_F(KLineDiagram, MinutesAreSummedByWhatWasPaid) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    const uint64_t open = 20240105093000000;
    const struct {
        int type;
        double average;
    } cases[] = {{common::TYPE_STOCK, 11}, {common::TYPE_INDEX, 10.5}, {common::TYPE_BLOCK, 10.5}};
    // For minutes 1 and 2 the amounts are 1050 + 1150 = 2200 on a volume of 200, hence 11 for a
    // stock. An index or a block gets the mean of the prices, (10 + 11) / 2 = 10.5. The day's
    // averages, 8.2 and 8.4, enter neither.
    for (const auto& [type, average] : cases) {
        Show(Stock("600000", "浦东银行", type));
        // The day's average lags behind the price.
        diagram->GetFenshiData()->UpdataTreadEx({{open, 8000, 900, 8000, 7200, 0, 8000},
                                                 {open + 100000, 10000, 100, 8200, 1050, 0, 8000},
                                                 {open + 200000, 11000, 100, 8400, 1150, 0, 8000}},
                                                0);
        IntervalStatistics values;
        ASSERT_TRUE(diagram->CalcIntervalStatistics(1, 2, values));
        EXPECT_EQ(values.amount, 2200);
        EXPECT_DOUBLE_EQ(values.changeRatio, 3000 / 8000.) << "from the price before the first minute";
        EXPECT_DOUBLE_EQ(values.average, average) << type;
    }
}

TEST_F(KLineDiagram, MinutesOfAFirstDayAreMeasuredFromTheOpening) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240108100000000));
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    const uint64_t first = 20240105093100000, next = 20240108093000000;
    // The last field, the close of the day before, is 0: there is none to measure from. The change
    // is then taken from the opening at 10: (12 - 10) / 10 = 0.2, whether the interval begins at
    // point 0 or 2.
    const std::vector<common::TimeSharePoint> firstDay{{first, 10000, 100, 10000, 1000, 0, 0},
                                                       {first + 100000, 12000, 100, 11000, 1200, 0, 0}};
    CFenshiData& minutes = *diagram->GetFenshiData();
    IntervalStatistics values;
    for (const int days : {1, 2}) {
        if (days == 1)
            minutes.UpdataTreadEx(firstDay, 0);
        else
            minutes.UpdataTreadEx({{next, 15000, 100, 15000, 1500, 0, 12000}}, 1);
        if (days == 2)
            minutes.UpdateHisTrend(1, 20240105, firstDay);
        for (const int from : {0, 2}) {
            ASSERT_TRUE(diagram->CalcIntervalStatistics(from, 2, values));
            EXPECT_DOUBLE_EQ(values.changeRatio, 0.2) << days << " " << from;
            EXPECT_DOUBLE_EQ(values.change, 2);
            EXPECT_DOUBLE_EQ(values.low, from ? 12 : 10) << "nothing was traded in the first minute";
        }
    }
}

TEST_F(KLineDiagram, TimesFindTheirBars) {
    const auto find = [this](int day, int hour) { return diagram->TimeToIndex(CTime(2023, 5, day, hour, 0, 0)); };
    EXPECT_EQ(find(12, 10), 0) << "no bars";
    quotes->Answer(quotes->lastId, {Bar(20230511, 1, 1, 1, 1), Bar(20230512, 1, 1, 1, 1)});
    Settle();
    EXPECT_EQ(find(10, 10), 0);
    EXPECT_EQ(find(12, 10), 1);
    EXPECT_EQ(find(13, 10), 1);
    diagram->ChangePeriod(PERIOD_MINUTE60, TRUE);
    quotes->Answer(quotes->lastId,
                   {{20230512103000000, 1, 1, 1, 1, 1, 1, 0}, {20230512113000000, 1, 1, 1, 1, 1, 1, 0}});
    Settle();
    // The hour bars carry the time of their end: 10:00 belongs to the bar of 10:30, 11:00 to that
    // of 11:30. Among the days above, one outside the bars went to the nearest end.
    EXPECT_EQ(find(12, 10), 0);
    EXPECT_EQ(find(12, 11), 1);
}

TEST_F(KLineDiagram, MinutesOfTwoDaysFindTheirPoints) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    diagram->GetFenshiData()->SetDayCount(2);
    // A day has 241 points, so the second begins at 241. 10:00 is 30 minutes in, 271; 12:00 falls
    // in the break, at 241 + 120 = 361; 14:00 adds 60, 421. Before and after trading the first and
    // the last point, 481, are taken.
    const struct { int hour, point; } cases[] = {{9, 241}, {10, 271}, {12, 361}, {14, 421}, {16, 481}};
    for (const auto& [hour, point] : cases)
        EXPECT_EQ(diagram->TimeToIndex(CTime(2023, 5, 12, hour, 0, 0)), point) << hour;
}

TEST_F(KLineDiagram, TheLimitGivesTheRulerItsRange) {
    // 11000 / 10000 - 1 is 0.1, and 13000 gives 0.3. 0 and 999999999 are no usable limits, and the
    // ruler falls back to 0.1.
    const struct { double limit, ratio; } cases[] = {{11000, 0.1}, {13000, 0.3}, {0, 0.1}, {999999999, 0.1}};
    for (const auto& [limit, ratio] : cases) {
        common::CodeProperty stock = Stock("600000", "浦东银行");
        stock.preClose = 10000;
        stock.limitUpPrice = limit;
        Show(stock);
        EXPECT_NEAR(diagram->GetMaxChangeRatio(), ratio, 1e-9);
    }
}

CString Rows(const CDrawBox& box) {
    CString all;
    for (const CDrawBox::Row& row : box.GetRows())
        all += row.name + CString("=") + row.value + " ";
    return all;
}

TEST(DataWindow, SaysWhatATraderReads) {
    ChartHost host;
    CDrawBox box(&host);
    const common::KlineBar before = Bar(20240104, 10000, 10000, 10000, 10000);
    common::KlineBar bar = Bar(20240105, 10100, 10600, 9900, 10500, 1234000);
    bar.turnover = 1.234;
    // Measured from the close before, 10.00: 10.50 is up 5%, and 10.60 less 9.90 is 7% of it. The
    // volume is shown in hundreds: 1234000 is 12340 of them, 1.23万.
    box.SetKLineData(bar, host.m_code, &before);
    EXPECT_EQ(Rows(box),
              "日期=2024\n01-05\n周 今开=10.10 价格上限=10.60 价格下限=9.90 收盘=10.50 成交=1.23万 金额=1295.70万 "
              "涨跌幅=5.00% "
              "换手=1.23% 振幅=7.00% ");
    EXPECT_EQ(box.GetRows()[3].color, ChartColor(CHART_FALL).color);
    EXPECT_EQ(box.GetRows()[4].color, ChartColor(CHART_RISE).color);
    box.SetKLineData(bar, host.m_code, nullptr);
    EXPECT_EQ(box.GetRows()[4].color, ChartColor(CHART_FLAT).color);

    box.SetTitleTexts("2024 01-05", "10:30");
    // 12.546 less 12.300 is 0.246, shown as 0.25 and +2.00%; the volume 12300 becomes 123
    // hundreds.
    box.SetTrendData(host.m_code, 12546, 12400, 12300, 12300);
    EXPECT_EQ(Rows(box), "日期=2024 01-05 时间=10:30 最新=12.55 价格波动=0.25 幅度=+2.00% 均价=12.40 现量=123 ");
    // A price of 0 means none yet, so dashes stand instead of a fall of 100%.
    box.SetTrendData(host.m_code, 0, 0, 0, 12300);
    EXPECT_EQ(Rows(box), "日期=2024 01-05 时间=10:30 最新=- 价格波动=-- 幅度=-- 均价=- 现量=0 ");
    box.SetTrendData(host.m_code, 12300, 0, 500, 12300, true);
    EXPECT_EQ(box.GetRows().back().name, "申报量") << "nothing is traded before the opening";
}

TEST(DataWindow, FitsIntoALowChart) {
    ChartHost host;
    CDrawBox box(&host);
    box.SetMode(CHART_KLINE);
    box.SetPosition({0, 0}, 2000);
    const int usual = box.GetRect().bottom;
    // With room to spare the window keeps its usual height. With 60 pixels too few it must fit,
    // yet waste fewer than 20.
    for (const int lowest : {usual + 20, usual, usual - 60}) {
        box.SetPosition({0, 0}, lowest);
        EXPECT_LE(box.GetRect().bottom, lowest);
        EXPECT_GT(box.GetRect().bottom, min(lowest - 20, usual - 1)) << "closer only as far as it must";
    }
}

TEST_F(Hands, TheDataWindowIsDraggedToTheEdgeOfTheChartAndNoFurther) {
    CDrawBox box(diagram);
    box.SetMode(CHART_FENSHI);
    box.SetPosition({100, 20}, 400);
    const CSize size = box.GetRect().Size();
    hand::Meanwhile([&] {
        hand::MoveTo(host, {800, 60});
        hand::Release(host, {800, 60});
    });
    // Taken 20 pixels inside its corner. With the pointer at 800, 60 the corner would go to 780,
    // 40; the area ends at 600, so x stops at 600 less the width and y is 40.
    box.MouseDown({120, 40}, {0, 0, 600, 500}, true);
    hand::Settle();
    EXPECT_EQ(box.GetRect(), CRect(CPoint(600 - size.cx, 40), size));
}

// Collects what would be exported as plain text, one line to a row with blanks between the cells;
// titles go through AddRow as well and so read like any other row.
class Table : public IDataToFileMng {
public:
    void SetOwnerWnd(const HWND*) override {}
    void SetRect(const RECT*) override {}
    void SetHeaderRows(const CStringArray*) override {}
    void SetTitles(const CStringArray* row) override { AddRow(row); }
    void AddRow(const CStringArray* row) override {
        for (int i = 0; i < row->GetSize(); ++i)
            text += std::string((*row)[i]) + (i + 1 < row->GetSize() ? " " : "\n");
    }
    void AddTitledRow(const CString&, const CStringArray*) override {}
    int Export(int, CString) override { return 1; }

    std::string text;
};

TEST_F(KLineDiagram, ExportsMinutesWithTheDecimalsOfTheirPrice) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    common::CodeProperty fund = Stock("510300", "300ETF", common::TYPE_FUND);
    fund.decimals = 3;
    Show(fund);
    // 3583 is 3.583 with three decimals, (3583 - 3500) / 3500 is 2.37%, and 20000 is written in
    // hundreds, 200.
    diagram->GetFenshiData()->UpdataTreadEx({{20240105093000000, 3583, 20000, 3581, 0, 0, 3500}}, 0);
    diagram->SetIntervalRange(0, 0);
    Table table;
    diagram->WriteInterval(&table);
    EXPECT_EQ(table.text, "时间 最新价 涨跌幅 均价 量\n2024/01/05 09:30 3.583 2.37% 3.581 200\n");

    // The 241 points of the first day are empty and get no row; index 241 is the first minute of
    // the 4th, 100 / 3400 = 2.94% up.
    diagram->GetFenshiData()->SetDayCount(3);  // the oldest is still on its way
    diagram->GetFenshiData()->UpdateHisTrend(1, 20240104, {{20240104093000000, 3500, 10000, 3500, 0, 0, 3400}});
    diagram->SetIntervalRange(0, 241);
    table.text.clear();
    diagram->WriteInterval(&table);
    EXPECT_EQ(table.text, "时间 最新价 涨跌幅 均价 量\n2024/01/04 09:30 3.500 2.94% 3.500 100\n");
}

TEST_F(KLineDiagram, ExportsTheBarsOfTheInterval) {
    quotes->Answer(quotes->lastId,
                   {Bar(20240105, 10000, 10500, 9900, 10200, 100), Bar(20240108, 10200, 10800, 10100, 10600, 200)});
    Settle();
    // Both ends count, so this is the second bar alone; its amount is 200 * 10.6 = 2120.
    diagram->SetIntervalRange(1, 1);
    Table table;
    diagram->WriteInterval(&table);
    EXPECT_EQ(table.text,
              "时间 开盘价 最高价 最低价 收盘 成交量 成交额\n"
              "2024/01/08 10.200 10.800 10.100 10.600 200 2120.000\n");
}

}  // namespace
