// Drawings made and changed by mouse and keys.
#include "charts/drawtools/GraphConfig.h"
#include "charts/drawtools/PaneArea.h"
#include "charts/drawtools/dialogs/DialogDrawTool.h"
#include "charts/drawtools/dialogs/PropertyDialogs.h"
#include "charts/drawtools/dialogs/StringEdit.h"
#include "charts/drawtools/tests/MadeUpGraphs.h"
#include "charts/tests/MadeUpFormulas.h"
#include "helpers/window/Monitor.h"
#include "platform/mfc/ColorDialog.h"

namespace {

// A base of its own: the store must be there before the chart asks for one.
struct WithStore {
    MadeUpGraphs settings;
    // Declared after settings, whose address it takes, and so destroyed before it.
    std::shared_ptr<CGraphConfig> store = CGraphConfig::Shared(&settings);
};

// The fixture shows a chart with 300 bars in a host window and gives each test two points, from on
// the lower left and to on the upper right. Tests act through real mouse and key input, then
// compare what was stored, through Kept, and what was painted, through Ink or single pixels.
class DrawTools : protected WithStore, public IndicatorDiagram {
protected:
    DrawTools() {
        host.Show(diagram);
        Answer(300);
        Paint();
        const CPoint middle = Area().plot.CenterPoint();
        // Both points are put on the exact column of a bar. Anchors snap to bars, so only then can
        // a test compare PointOf with them for equality.
        from = {Area().XOf(Area().BarFromX(middle.x - 100)), middle.y + 40};
        to = {Area().XOf(Area().BarFromX(middle.x + 40)), middle.y - 30};
    }
    ~DrawTools() override {
        // A test may have released the chart itself and left null here.
        if (diagram)
            diagram->SetRegionNode(nullptr);
    }
    void Paint() {
        host.CWnd::Invalidate();
        hand::Settle();
    }
    CDrawToolMgr& Tools() { return *diagram->GetDrawTools(); }
    CToolArea Area() { return AreaOfPane(*diagram->GetMainPane()); }
    // Reads through a fresh CGraphConfig, so a test sees what reached the settings and not what
    // the shared store holds in memory.
    std::vector<Drawing> Kept() { return CGraphConfig(&settings).DrawingsOf(Stock("600000", "").code); }
    CPoint PointOf(const Anchor& anchor) { return Area().ToPixel(anchor.price, diagram->FindIndexByTime(anchor.time)); }
    CPoint Between() { return {(from.x + to.x) / 2, (from.y + to.y) / 2}; }
    void Make(ToolType tool) {
        Tools().SelectTool(tool);
        hand::Drag(host, from, to);
    }
    // Pixels that the drawings alone paint.
    int Ink(bool outside = false) {
        const CRect all(0, 0, 920, 620);
        Canvas canvas(all.right, all.bottom);
        Tools().Draw(canvas.DC());
        const COLORREF paper = ChartColor(CHART_BACKGROUND).color;
        // One pixel wider and higher than the plot, because a CRect leaves out its right and
        // bottom edges, on which figures may draw.
        const CRect plot(Area().plot.TopLeft(), Area().plot.Size() + CSize(1, 1));
        const int inside = plot.Width() * plot.Height() - canvas.CountOf(paper, plot);
        return outside ? all.right * all.bottom - canvas.CountOf(paper, all) - inside : inside;
    }
    void Choose(int entry, const std::function<void()>& then) {
        // The menu call further down does not return while the menu is open, so the keys and the
        // dialog steps have to run beside it.
        hand::Meanwhile([=] {
            // Entries count from 0, and the first press reaches entry 0, hence one press more than
            // the number.
            for (int i = 0; i <= entry; ++i)
                hand::Key(VK_DOWN);
            hand::Key(VK_RETURN);
            then();
        });
        // Opens the menu halfway between from and to. A test that moves its drawing must set these
        // points so that the middle lies on it.
        Tools().OnContextMenu(0, Between(), host);
        hand::Settle();
    }

    HostWindow host{{900, 600}};
    CPoint from, to;
};

TEST_F(DrawTools, EveryToolDrawsInsideItsPaneAndIsKept) {
    for (int tool = TOOL_LEVEL; tool < TOOL_END; ++tool) {
        SCOPED_TRACE(tool);
        // A parallel needs a line to be parallel to; it has a test of its own with the palette.
        if (tool == TOOL_PARALLEL)
            continue;
        Make(static_cast<ToolType>(tool));
        if (tool == TOOL_TEXT) {
            hand::Type("支撑");
            hand::Key(VK_RETURN);
        }
        ASSERT_EQ(Kept().size(), 1u);
        EXPECT_EQ(Kept()[0].type, tool);
        EXPECT_EQ(Tools().GetPaletteState().tool, TOOL_NONE);
        EXPECT_GT(Ink(), 20);
        EXPECT_EQ(Ink(true), 0);
        // With the variable set, a picture of each tool is saved to that folder for looking at.
        if (const char* folder = std::getenv("VELMORA_PICTURES"))
            hand::SavePicture(host, std::string(folder) + "/tool" + std::to_string(100 + tool) + ".png");
        // Leaves the store empty, so the next tool is again the only drawing.
        store->Remove(Kept());
    }
}

TEST_F(DrawTools, WhatIsSetAtTheNewestBarIsSeenAndGrabbed) {
    hand::Click(host, to);
    hand::Key(VK_DOWN);  // more and narrower bars
    Paint();
    const int newest = Area().XOf(Area().lastBar - 1);
    // Makes sure the case is real: the tip's column plus half the arrow's width must pass the edge
    // of the plot.
    ASSERT_GT(newest + 6, Area().plot.right);  // half of an arrow
    for (const ToolType tool : {TOOL_UP_ARROW, TOOL_DOWN_ARROW, TOOL_TEXT}) {
        SCOPED_TRACE(tool);
        int ink[2];
        // First at an ordinary bar as the measure, then at the newest. The flag is also the index
        // into ink.
        for (const bool atNewest : {false, true}) {
            Tools().SelectTool(tool);
            const CPoint place(atNewest ? newest : from.x, from.y);
            hand::Click(host, place);
            if (tool == TOOL_TEXT) {
                hand::Type("12.50");
                hand::Key(VK_RETURN);
            }
            ink[atNewest] = Ink();
            const double price = Kept().at(0).anchors[0].price;
            hand::Click(host, to);  // the next one is no double click
            // Aims inside the painted figure: above the tip for the down arrow, below for the
            // others, and to the left at the newest bar, where the right half lies outside.
            hand::Click(host, place + CSize(atNewest ? -3 : 3, tool == TOOL_DOWN_ARROW ? -5 : 5));
            hand::Key(VK_UP);
            // The key moves only a selected drawing, so a changed price proves that the click hit.
            EXPECT_NE(Kept().at(0).anchors[0].price, price);
            store->Remove(Kept());
        }
        // A text is shifted and must lose nothing, while an arrow is cut and may lose up to half.
        EXPECT_GE(ink[true], tool == TOOL_TEXT ? ink[false] : ink[false] / 2);
    }
}

TEST_F(DrawTools, ATextAtTheNewestBarFollowsThePointer) {
    const CRect plot = Area().plot;
    const int newest = Area().XOf(Area().lastBar - 1), away = 80;
    Tools().SelectTool(TOOL_TEXT);
    hand::Click(host, {newest, from.y});
    hand::Type("12.50 12.50");
    hand::Key(VK_RETURN);
    Paint();
    const auto inkOf = [&](int left, int right) {
        Canvas canvas(920, 620);
        Tools().Draw(canvas.DC());
        const CRect strip(left, plot.top, right, plot.bottom);
        return strip.Width() * strip.Height() - canvas.CountOf(ChartColor(CHART_BACKGROUND).color, strip);
    };
    // The text has been pushed left until it ends at the edge of the plot.
    ASSERT_GT(inkOf(plot.right - 20, plot.right), 0);
    // This point is on the painted text but not near its anchor. The drag must therefore reckon
    // with the shift, or the text would not move by the full distance.
    const CPoint grabbed(plot.right - 10, from.y + 6);
    hand::Drag(host, grabbed, grabbed - CSize(away, 0));
    Paint();
    // After 80 pixels to the left, the last 70 are free again and the end of the text lies in the
    // strip from 100 to 70 pixels before the edge.
    EXPECT_EQ(inkOf(plot.right - away + 10, plot.right), 0);
    EXPECT_GT(inkOf(plot.right - away - 20, plot.right - away + 10), 0);
}

TEST_F(DrawTools, AToolIsDroppedWithItsPaletteItsSecurityAndItsPage) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"palette", [this] { SendMessage(GetAncestor(hand::WaitForText("画线"), GA_ROOT), WM_COMMAND, IDCANCEL, 0); }},
        {"page",
         [this] {
             diagram->SetVisible(FALSE);
             diagram->SetVisible(TRUE);
         }},
        {"security", [this] {
             Show(Stock("600001", "别的"));
             Answer(300);
             Paint();
         }}};
    // Each way of leaving is tried with a tool picked; the click afterwards must create nothing.
    // The change of security comes last because it also replaces the bars.
    for (const auto& [what, leave] : cases) {
        Tools().ShowPalette();
        Tools().SelectTool(TOOL_UP_ARROW);
        leave();
        hand::Click(host, from);
        EXPECT_TRUE(settings.entries.empty()) << what;
        // A click elsewhere keeps the next round's click at from from counting as a double click.
        hand::Click(host, to);
    }
}

TEST_F(DrawTools, ADoubleClickOnALineLeavesThePage) {
    Make(TOOL_SEGMENT);
    hand::DoubleClick(host, Between());
    // The line is left selected and nothing is posted to the host.
    EXPECT_EQ(host.posted, 0);
}

TEST_F(DrawTools, ThePalettePicksAToolThatAClickAloneDoesNotSpend) {
    Tools().ShowPalette();
    const HWND palette = hand::WaitForText("画线");
    // Cells are numbered like the tools, so a ToolType serves as the cell.
    const auto pick = [&](int cell) { hand::Click(palette, CDialogDrawTool::CellRect(cell).CenterPoint()); };
    pick(TOOL_PARALLEL);
    // With no line selected, the parallel tool is refused at once.
    EXPECT_EQ(Tools().GetPaletteState().tool, TOOL_NONE);
    pick(TOOL_SEGMENT);
    // A segment needs a drag. The click stores nothing, and the tool stays picked for the drag
    // below without another pick.
    hand::Click(host, to);
    EXPECT_TRUE(Kept().empty());
    hand::Drag(host, from, to);
    pick(TOOL_PARALLEL);
    hand::Click(host, Between() + CSize(0, 60));
    ASSERT_EQ(Kept().size(), 2u);
    // The parallel copies direction and length: the click chooses only its place.
    EXPECT_EQ(PointOf(Kept()[1].anchors[1]) - PointOf(Kept()[1].anchors[0]), to - from);
    pick(CDialogDrawTool::saveCell);
    EXPECT_EQ(settings.saves, 1);
    // Selects the segment, since the delete cell removes the selected drawing only.
    hand::Click(host, to);
    pick(CDialogDrawTool::deleteCell);
    EXPECT_EQ(Kept().size(), 1u);
}

TEST_F(DrawTools, ThePaletteOpensWhollyInSight) {
    const CRect screen(MonitorOf(host).rcWork);
    const auto moveToEdge = [&](HWND window) {
        // Leaves 100 pixels above the bottom of the work area, so a window opened there unadjusted
        // would hang out.
        SetWindowPos(window, nullptr, screen.left, screen.bottom - 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    };
    moveToEdge(host);
    // The first round starts from a host at the edge, the second from a palette that was itself
    // moved there.
    for (int i = 0; i < 2; ++i) {
        Tools().ShowPalette();
        const HWND palette = hand::WaitForText("画线");
        CRect place;
        GetWindowRect(palette, &place);
        // The intersection equals the palette's place only if no part of it lies outside.
        EXPECT_EQ(place & screen, place);
        moveToEdge(palette);
    }
}

TEST_F(DrawTools, WithThePaletteInFrontAllKeysButEscapeGoToTheChart) {
    Tools().ShowPalette();
    const HWND palette = hand::WaitForText("画线");
    const auto press = [&](WPARAM key, UINT kind = WM_KEYDOWN) {
        // The focus is put back before each key, because the previous one may have moved it to the
        // chart.
        SetFocus(palette);
        MSG message{palette, kind, key, 1};
        return AfxPreTranslateMessage(&message);
    };
    for (const auto& [key, kind] :
         {std::pair<int, UINT>{'6', WM_KEYDOWN}, {VK_F10, WM_SYSKEYDOWN}, {'Z', WM_SYSKEYDOWN}}) {
        EXPECT_TRUE(press(key, kind));
        EXPECT_EQ(GetFocus(), host.m_hWnd) << key;
    }
    // Alt comes before F4. If Alt alone moved the focus to the chart, the F4 after it would close
    // the client.
    for (const int key : {VK_MENU, VK_F4}) {
        press(key, WM_SYSKEYDOWN);
        EXPECT_EQ(GetFocus(), palette) << "Alt+F4 closes the palette, not the client";
    }
    EXPECT_TRUE(press(VK_ESCAPE));
    EXPECT_FALSE(IsWindowVisible(palette));
}

TEST_F(DrawTools, EndsAndBodyAreMovedByMouseAndKeys) {
    Make(TOOL_SEGMENT);
    EXPECT_EQ(PointOf(Kept().at(0).anchors[0]), from);
    // Grabbed at its end, the segment changes that end alone; grabbed in the middle, both ends
    // move.
    hand::Drag(host, to, to + CSize(0, -20));
    to.y -= 20;
    EXPECT_EQ(PointOf(Kept()[0].anchors[1]), to);
    hand::Drag(host, Between(), Between() + CSize(0, 30));
    EXPECT_EQ(PointOf(Kept()[0].anchors[0]), from + CSize(0, 30));
    const Anchor before = Kept()[0].anchors[1];
    hand::Key(VK_UP);
    hand::Key(VK_LEFT);
    // One press of the up key is worth 10 units of the stored price, and the left key moves by one
    // bar.
    EXPECT_NEAR(Kept()[0].anchors[1].price, before.price + 10, 0.001);
    EXPECT_EQ(diagram->FindIndexByTime(Kept()[0].anchors[1].time), diagram->FindIndexByTime(before.time) - 1);
}

TEST_F(DrawTools, AClickThatTremblesLeavesTheDrawingsAsTheyAre) {
    // This small way counts as a click, while the 3 pixels further down already count as a drag.
    const CSize tremble(2, -1);
    for (const ToolType tool : {TOOL_LEVEL, TOOL_SEGMENT}) {
        Make(tool);
        const std::vector<Drawing> kept = Kept();
        for (const CPoint& place : {to, Between()}) {
            hand::Drag(host, place, place + tremble);
            EXPECT_TRUE(Kept() == kept) << tool << ' ' << place.x;
        }
        Tools().SelectTool(TOOL_STRAIGHT);
        // The same holds while creating: a trembling click with a tool picked must not leave a
        // tiny line.
        hand::Drag(host, from, from + tremble);
        EXPECT_TRUE(Kept() == kept);
        Tools().SelectTool(TOOL_NONE);
        hand::Drag(host, to, to + CSize(0, 3));
        // The comparison serves as the index: the end at to is the second anchor of a segment, but
        // a level has only its first.
        EXPECT_EQ(PointOf(Kept().at(0).anchors[tool == TOOL_SEGMENT]), to + CSize(0, 3));
        store->Remove(Kept());
    }
}

TEST_F(DrawTools, AFigureWaitsUnharmedForItsSecurityAndItsBars) {
    Make(TOOL_SEGMENT);
    // Selects the segment, so that the key sent below would have something to move if the
    // selection outlived the change of security.
    hand::Click(host, Between());
    const auto kept = settings.entries;
    const auto show = [&](const char* code, CKLineData::Bars bars) {
        Show(Stock(code, "银行"));
        quotes->Answer(quotes->lastId, std::move(bars));
        Settle();
        Paint();
    };
    CKLineData::Bars bars = WanderingBars(300);
    show("600001", bars);
    EXPECT_EQ(Ink(), 0);
    EXPECT_EQ(Tools().OnObjectKey(VK_UP, 1, 0), 0);
    // Only the ten newest bars, without those of the anchors. The figure is not drawn, but its
    // entry must stay as it was.
    show("600000", {bars.end() - 10, bars.end()});
    EXPECT_EQ(Ink(), 0);
    EXPECT_GE(quotes->klines.at(quotes->lastId).count, 1000);  // its days are years ago
    for (common::KlineBar& bar : bars)
        bar.time += 143000000;  // the time of day of a day's bar does not count
    show("600000", bars);
    EXPECT_EQ(hand::PixelAt(host, Between()), Kept().at(0).color);
    EXPECT_TRUE(settings.entries == kept);
}

TEST_F(DrawTools, LevelsNeedNoBarsAndARectangleOneOfItsCorners) {
    using Dlg = CDrawToolPropertyDlg;
    CKLineData::Bars bars = WanderingBars(300);
    bars.back().high = 20000;  // the same scale for few bars as for all
    bars.back().low = 5000;
    const auto show = [&](int first) {
        // Going to another security and back makes the chart ask for its bars again.
        Show(Stock("600001", "别的"));
        Show(Stock("600000", "浦东银行"));
        const int fetched = quotes->klines.at(quotes->lastId).count;
        quotes->Answer(quotes->lastId, {bars.begin() + first, bars.end()});
        Settle();
        Paint();
        return fetched;
    };
    const CPoint ends[] = {from, to};
    for (const ToolType tool : {TOOL_LEVEL, TOOL_GOLDEN, TOOL_BAND, TOOL_PERCENT, TOOL_RECTANGLE}) {
        SCOPED_TRACE(tool);
        show(0);
        from = ends[0], to = ends[1];
        Make(tool);
        Drawing expected = Kept().at(0);
        const int newest = diagram->FindIndexByTime(expected.anchors[tool != TOOL_LEVEL].time);
        // A rectangle gets the bars from its later corner on, the others only those after their
        // last anchor. More bars are fetched for the rectangle alone, whose earlier corner is
        // missing.
        EXPECT_EQ(show(tool == TOOL_RECTANGLE ? newest : newest + 1) >= 1000, tool == TOOL_RECTANGLE);
        EXPECT_TRUE(Kept().at(0) == expected);

        const int y = Area().YOf(expected.anchors[0].price);
        // Near the left edge, where a level runs and where the rectangle is cut, its first corner
        // lying off the plot.
        from = to = {Area().plot.left + 2, y};
        hand::Drag(host, from, from + CSize(60, 25));
        // With anchor bars missing, the sideways drag and this key must not change the times,
        // which are compared below. Only the price may follow.
        hand::Key(VK_LEFT);
        hand::Key(VK_UP);
        const double price = Kept().at(0).anchors[0].price;
        EXPECT_NEAR(Area().YOf(price), y + 25, 1);
        // Both points are set to the drawing's height, so that the menu opened between them meets
        // it.
        from.y = to.y = Area().YOf(price);
        Choose(0, [] {
            const HWND dialog = GetParent(hand::WaitForText("端点1", 20000));
            SetDlgItemText(dialog, Dlg::c_priceIds[0], "12.5");
            PostMessage(dialog, WM_COMMAND, IDOK, 0);
        });
        EXPECT_EQ(Kept().at(0).anchors[0].price, 12500);
        for (const int end : {0, 1})
            EXPECT_EQ(Kept().at(0).anchors[end].time, expected.anchors[end].time) << end;
        from.y = Area().YOf(12500);
        hand::Click(host, from);
        hand::Key(VK_DELETE);
        EXPECT_TRUE(Kept().empty());
    }
}

TEST_F(DrawTools, APanePulledDownToItsTitleHidesItsDrawingsUntilItHasRoomAgain) {
    const auto bottom = [this] { return static_cast<int>(diagram->GetMainPane()->GetRect().bottom); };
    const auto pull = [&](int y) {
        hand::Drag(host, {from.x, bottom()}, {from.x, y});
        Paint();
    };
    Make(TOOL_SEGMENT);
    const std::vector<Drawing> kept = Kept();
    const int before = bottom();
    // Pulls the lower border of the pane up until only the title has room.
    pull(5);
    ASSERT_LT(bottom(), before);
    EXPECT_EQ(Ink() + Ink(true), 0);
    // Calculated in the squeezed pane, so the click goes to where the hidden end would be.
    const CPoint end = PointOf(kept.at(0).anchors[0]);
    hand::Click(host, end);
    hand::Key(VK_DELETE);
    EXPECT_TRUE(Kept() == kept);
    // Nor may a new drawing be created in a pane without room.
    Tools().SelectTool(TOOL_UP_ARROW);
    hand::Click(host, end);
    EXPECT_TRUE(Kept() == kept);
    Tools().SelectTool(TOOL_NONE);
    pull(before);
    EXPECT_EQ(hand::PixelAt(host, Between()), kept[0].color);
}

TEST_F(DrawTools, ARegressionLiesOnTheFitAndIsNotKeptBackwards) {
    CKLineData::Bars bars = WanderingBars(300);
    // The closes lie on a straight line, so the fit must return it exactly: 100 more for each bar.
    for (int i = 0; i < 300; ++i)
        bars[i].open = bars[i].high = bars[i].low = bars[i].close = 5000 + 100 * i;
    Show(Stock("600000", "浦东银行"));
    quotes->Answer(quotes->lastId, bars);
    Settle();
    Paint();
    Make(TOOL_REGRESSION);
    const Drawing fitted = Kept().at(0);
    for (const Anchor& anchor : fitted.anchors)
        EXPECT_NEAR(anchor.price, 5000 + 100 * diagram->FindIndexByTime(anchor.time), 0.001);
    // Takes the second end to the left of the first, which turns the range round; the drawing is
    // then dropped.
    hand::Drag(host, PointOf(fitted.anchors[1]), from - CSize(50, 0));
    EXPECT_TRUE(Kept().empty());
}

TEST_F(DrawTools, TheLinesOfARegressionBandStayTogetherWhenItsBarsAreAdjusted) {
    // Where they cross the middle of the band.
    const auto prices = [this] {
        Canvas canvas(920, 620);
        Tools().Draw(canvas.DC());
        const CToolArea area = Area();
        const int x = (PointOf(Kept().at(0).anchors[0]).x + PointOf(Kept()[0].anchors[1]).x) / 2;
        std::vector<double> found;
        for (int y = area.plot.top; y < area.plot.bottom; ++y) {
            const auto isLine = [&](int row) { return canvas.At(x, row) != ChartColor(CHART_BACKGROUND).color; };
            // Counts the upper edge of each line only, so a line of several pixels is found once.
            if (isLine(y) && !isLine(y - 1))
                found.push_back(area.ValueFromY(y));
        }
        return found;
    };
    Make(TOOL_REGRESSION_BAND);
    // Clicks on empty ground to deselect, so that no mark of a selection is counted as a line.
    hand::Click(host, {from.x, Area().plot.bottom - 2});
    const std::vector<double> before = prices();
    ASSERT_EQ(before.size(), 3u);
    CKLineData::Bars bars = WanderingBars(300);
    for (common::KlineBar& bar : bars) {
        // The bars move by 500 while the anchors keep their prices. Parallels taken straight from
        // the highs and lows would end up that far from the line.
        for (double* price : {&bar.open, &bar.high, &bar.low, &bar.close})
            *price -= 500;  // a dividend
    }
    Show(Stock("600000", "浦东银行"));
    quotes->Answer(quotes->lastId, bars);
    Settle();
    Paint();
    const std::vector<double> after = prices();
    ASSERT_EQ(after.size(), 3u);
    // The tolerance allows for prices read back from whole pixels, far below the 500 of the
    // change.
    for (const int line : {0, 1, 2})
        EXPECT_NEAR(after[line], before[line], 60) << line;
}

TEST_F(DrawTools, AClickLeavesADrawingAloneWhoseEndsShareABar) {
    for (const ToolType tool : {TOOL_CYCLE, TOOL_GANN, TOOL_REGRESSION}) {
        Make(tool);
        Drawing drawing = Kept().at(0);
        // Gives a cycle a step of zero and the others a range without length, which none of them
        // can draw.
        drawing.anchors[1].time = drawing.anchors[0].time;
        // Replaces the stored drawing of the same number and adds no second one.
        store->Put(drawing, 300);
        Paint();
        EXPECT_EQ(Ink(), 0);
        for (const Anchor& anchor : drawing.anchors) {
            hand::Click(host, PointOf(anchor));
            hand::Key(VK_DELETE);
            hand::Click(host, {from.x, Area().plot.bottom - 2});  // the next one is no double click
        }
        EXPECT_TRUE(Kept() == std::vector{drawing}) << tool;
        store->Remove(Kept());
    }
}

TEST_F(DrawTools, OnlyBarsThatAreInReachAreFetchedForADrawing) {
    const auto fetchedFor = [this](int daysAgo) {
        const CTime day = CurrentServerTime() - CTimeSpan(daysAgo, 0, 0, 0);
        const uint64_t date = day.GetYear() * 10000 + day.GetMonth() * 100 + day.GetDay();
        Drawing drawing{TOOL_SEGMENT, 6001};
        drawing.code = Stock("600001", "").code;
        drawing.period = PERIOD_MINUTE1;
        // The date followed by the time of day down to milliseconds, here ten o'clock.
        for (Anchor& anchor : drawing.anchors)
            anchor = {date * 1000000000 + 100000000, 12000};
        store->Put(drawing, 300);
        Show(Stock("600000", "浦东银行"));
        // The other security was shown in between, so this asks for bars anew, now with the
        // drawing in the store.
        Show(Stock("600001", "别的"));
        return quotes->klines.at(quotes->lastId).count;
    };
    diagram->ChangePeriod(PERIOD_MINUTE1, TRUE);
    // Three weeks of minute bars are worth a larger request; 200 days are out of reach, so nothing
    // extra is asked for.
    EXPECT_GT(fetchedFor(21), 3000);
    EXPECT_LT(fetchedFor(200), 3000);
}

TEST_F(DrawTools, ADrawingFollowsItsPaneToANewName) {
    Make(TOOL_SEGMENT);
    // The field that names the drawing's pane.
    CString& pane = settings.entries.at(0).values.at(10);
    const CString before = std::exchange(pane, "新名");
    settings.modified = 1;
    for (const char* name : {"新名", before.GetString()}) {
        settings.entries.at(0).values.at(10) = name;
        // The entry was changed behind the store's back; this notice makes the chart read it
        // again.
        diagram->OnLayoutNotify(LAYOUT_SETTINGS_CHANGED, nullptr);
        // With an unknown pane name the drawing is hidden, and it returns with the old one.
        EXPECT_EQ(Ink() > 0, name == before);
    }
}

TEST_F(DrawTools, DeleteTakesTheSelectedDrawingAndThenTheOverlaidIndex) {
    diagram->AddOverlay(Stock("000001", "上证指数", common::TYPE_INDEX), OVERLAY_MARKET);
    const auto overlays = [this] { return diagram->Panes().Collect(PANE_OVERLAY_STOCK).size(); };
    Make(TOOL_SEGMENT);
    ASSERT_EQ(overlays(), 1u);
    hand::Click(host, Between());
    hand::Key(VK_DELETE);
    EXPECT_TRUE(Kept().empty());
    // Bit 14 of the key flags says that the key was already down. A repeat from holding the key
    // after deleting the drawing must not take the overlay too; that needs a new press.
    constexpr UINT c_held = 0x4000;
    diagram->OnKey(VK_DELETE, 1, c_held);
    EXPECT_EQ(overlays(), 1u);
    hand::Key(VK_DELETE);
    EXPECT_EQ(overlays(), 0u);
}

TEST_F(DrawTools, ATextIsWrittenAgainByADoubleClickAndGoesWhenEmptied) {
    Tools().SelectTool(TOOL_TEXT);
    hand::Click(host, from);
    hand::Type("压力位");
    // Escape ends the typing but keeps the text.
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(Kept().at(0).text, "压力位");
    hand::DoubleClick(host, from + CSize(20, 6));
    ASSERT_TRUE(hand::FindChild(host, CStringEdit::c_id));
    // One press empties the field, since its old text is selected when it opens again.
    hand::Key(VK_DELETE);
    // A click elsewhere ends the editing, and a text left empty is removed.
    hand::Click(host, to);
    EXPECT_FALSE(hand::FindChild(host, CStringEdit::c_id));
    EXPECT_TRUE(Kept().empty());
}

TEST_F(DrawTools, TheMenuChangesNamePriceAndWidthAndRefusesNonsense) {
    using Dlg = CDrawToolPropertyDlg;
    Make(TOOL_SEGMENT);
    const Drawing before = Kept().at(0);
    Choose(3, [] {
        const HWND dialog = hand::WaitForText("线宽调整：", 20000);
        // The list counts from 0, so item 4 is a width of 5.
        SendDlgItemMessage(GetParent(dialog), CCHANGELINEPROPERTY::c_widthId, CB_SETCURSEL, 4, 0);
        PostMessage(GetParent(dialog), WM_COMMAND, IDOK, 0);
    });
    Choose(0, [] {
        const HWND dialog = GetParent(hand::WaitForText("端点1", 20000));
        SetDlgItemText(dialog, Dlg::c_labelId, "颈线");
        // With a comma the price is refused. The dialog stays open behind the notice and takes the
        // corrected value.
        SetDlgItemText(dialog, Dlg::c_priceIds[0], "12,5");
        PostMessage(dialog, WM_COMMAND, IDOK, 0);
        EXPECT_TRUE(hand::WaitForText("请输入正确的价格！", 20000));
        hand::Key(VK_RETURN);
        SetDlgItemText(dialog, Dlg::c_priceIds[0], "12.5");
        PostMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    Drawing expected = before;
    expected.penWidth = 5;
    expected.label = "颈线";
    // The typed 12.5 is stored in units of a thousandth.
    expected.anchors[0].price = 12500;
    EXPECT_TRUE(Kept() == std::vector{expected});
}

TEST_F(DrawTools, AnEndGoesToATypedDateWhoseBarIsStillToBeFetched) {
    using Dlg = CDrawToolPropertyDlg;
    const CKLineData::Bars bars = WanderingBars(300);
    const auto show = [&](const char* code) {
        Show(Stock(code, "别的"));
        // Leaves out the first 100 bars, among them the one for the date typed below.
        quotes->Answer(quotes->lastId, {bars.begin() + 100, bars.end()});
        Settle();
        Paint();
    };
    show("600001");
    Make(TOOL_SEGMENT);
    // Kept reads the other security, so this test needs a reader of its own.
    const auto kept = [this] { return CGraphConfig(&settings).DrawingsOf(Stock("600001", "").code).at(0); };
    const Drawing before = kept();
    Choose(0, [] {
        const HWND dialog = GetParent(hand::WaitForText("端点1", 20000));
        const auto type = [dialog](WORD year) {
            SYSTEMTIME date{.wYear = year, .wMonth = 1, .wDay = 12};  // a Saturday
            SendDlgItemMessage(dialog, Dlg::c_dateIds[0], DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&date));
            PostMessage(dialog, WM_COMMAND, IDOK, 0);
        };
        // No bar is that old, so the date is refused and the dialog stays open.
        type(1980);
        EXPECT_TRUE(hand::WaitForText("日期太早，图上没有这么早的K线！", 20000));
        hand::Key(VK_RETURN);
        SetDlgItemText(dialog, Dlg::c_priceIds[0], "12.5");
        type(2019);
    });
    Paint();
    // The price is stored at once. The time has to wait until the bar of that date has been
    // fetched.
    Drawing expected = before;
    expected.anchors[0].price = 12500;
    EXPECT_TRUE(kept() == expected);
    EXPECT_GE(quotes->klines.at(quotes->lastId).count, 1000);
    // Leaves before the larger request is answered and comes back. The typed date must still be
    // waiting when the bars arrive.
    show("600000");  // the user has not waited for them
    show("600001");
    EXPECT_TRUE(kept() == expected);
    quotes->Answer(quotes->lastId, bars);
    Settle();
    Paint();
    // The Saturday becomes the Monday after it, the next day with a bar.
    expected.anchors[0].time = 20190114000000000;
    EXPECT_TRUE(kept() == expected) << kept().anchors[0].time;
}

TEST_F(DrawTools, TheChosenColourIsDrawn) {
    Make(TOOL_SEGMENT);
    Choose(1, [] {
        const HWND dialog = GetParent(hand::WaitForText("确定", 20000));
        for (const int id : {CColorDialog::c_redId, CColorDialog::c_greenId, CColorDialog::c_blueId})
            SetDlgItemText(dialog, id, "77");
        PostMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    EXPECT_EQ(Kept().at(0).color, RGB(77, 77, 77));
    EXPECT_EQ(hand::PixelAt(host, Between()), RGB(77, 77, 77));
}

TEST_F(DrawTools, AChangeOfADrawingThatHasGoneMeanwhileIsToldOf) {
    Make(TOOL_SEGMENT);
    const std::vector<Drawing> before = Kept();
    Choose(1, [this] {
        const HWND dialog = GetParent(hand::WaitForText("确定", 20000));
        // Changes the security on the window's own thread while the dialog is open, and paints at
        // once, so the drawing has left the chart before OK is pressed.
        CallOnThreadOf(host, [this] {  // by the button of a notice
            Show(Stock("600001", "别的"));
            Answer(300);
            host.CWnd::Invalidate();
            host.UpdateWindow();
        });
        PostMessage(dialog, WM_COMMAND, IDOK, 0);
        EXPECT_TRUE(hand::WaitForText("这条画线已不在图上，修改未保存。", 20000));
        hand::Key(VK_RETURN);
    });
    // The drawing of the first security is still stored, without the chosen colour.
    EXPECT_TRUE(Kept() == before);
}

TEST_F(DrawTools, DeletingAllAsksAndTakesEveryPeriodOfThisSecurityAlone) {
    Make(TOOL_SEGMENT);
    Drawing weekly = Kept().at(0), foreign = weekly;
    // The original goes first, so that the copies are the only ones: one for weeks, one for
    // another security.
    store->Remove({weekly});
    weekly.period = PERIOD_WEEK;
    foreign.id = 7000;
    foreign.code.code = "600001";
    store->Put(weekly, 300);
    store->Put(foreign, 300);
    // The chart shows days of 600000, so neither copy appears, although both are stored.
    EXPECT_EQ(Ink(), 0);
    Make(TOOL_LEVEL);
    // No keeps all three entries. Yes takes the level and the weekly segment, and only the other
    // security's drawing is left.
    for (const auto& [answer, left] : {std::pair{IDNO, 3u}, {IDYES, 1u}}) {
        hand::Meanwhile([answer] {
            const HWND box = GetAncestor(hand::WaitForText("是否删除全部自画线?", 20000), GA_ROOT);
            PostMessage(box, WM_COMMAND, answer, 0);
        });
        Tools().DeleteDrawings();
        hand::Settle();
        EXPECT_EQ(settings.entries.size(), left);
    }
    EXPECT_EQ(settings.entries.at(0).id, "7000");
}

TEST_F(DrawTools, TheChartMayEndInTheMiddleOfADrag) {
    // A timer's callback cannot capture anything, so the test is reached through a static pointer.
    static DrawTools* running;
    running = this;
    Tools().SelectTool(TOOL_SEGMENT);
    const auto close = [](HWND window, UINT, UINT_PTR id, DWORD) {
        KillTimer(window, id);
        // The members are protected, and a test may reach them only through its own class, not
        // through the fixture's.
        auto* test = static_cast<DrawTools_TheChartMayEndInTheMiddleOfADrag_Test*>(running);
        // The host forgets the chart before it is released, and the fixture's pointer is emptied,
        // so neither uses it afterwards.
        test->host.diagram = nullptr;
        std::exchange(test->diagram, nullptr)->Release();
        // Movement and release still arrive after the chart has gone. The waiting drag must end by
        // them without touching it.
        PostMessage(window, WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(test->to.x, test->to.y));
        PostMessage(window, WM_LBUTTONUP, 0, 0);
    };
    SetTimer(host, 77, 1, close);
    // Waits inside the drag until the button is released, and the timer fires meanwhile. An
    // unfinished segment is not stored.
    EXPECT_EQ(Tools().OnMouseDown(0, from), 1);
    EXPECT_TRUE(Kept().empty());
}

}  // namespace
