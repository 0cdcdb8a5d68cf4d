// Keys, and the commands that the keyboard wizard sends.
#include <algorithm>
#include <vector>

#include "charts/kline/Commands.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "keyboard/Keyboard.h"
#include "keyboard/Searchers.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

namespace {

// The first two ids pass through IsCommandReady before Ctrl+M and Ctrl+R act on them, the third
// before Alt+F12 opens the palette.
constexpr int c_composition = 23, c_blocksOfStock = 4863, c_drawTools = 32854;

// Bit 15 of the state is set while the key is down; the mask drops the lowest bit, which can be
// set by an earlier press.
bool IsHeld(int key) {
    return GetAsyncKeyState(key) & 0x8000;
}

}  // namespace

// The result is nonzero when the key was used here. The drawing tools see a key first, then the
// chart's own cases, and whatever no case takes goes on to OnControlKey.
int CTechKLineMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    // The historyRecall variant swallows each key but Escape before anything else happens, so
    // neither the tips nor the drawing tools notice it.
    if (m_variant == historyRecall && key != VK_ESCAPE)
        return 1;
    const bool usual = m_variant != simple;
    HideTips();
    if (m_drawTools.OnKey(key, repeat, flags))
        return 1;
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
            // Arrows are offered to the drawing tools a second time, as a key for an object,
            // before they move the cursor or change the zoom.
            if (m_drawTools.OnObjectKey(key, repeat, flags))
                return 1;
            if (!m_bCursorShown) {
                ShowCrossCursor(true);
                // Set only when the cursor has just been shown, so a cursor that is already on the
                // chart goes on from where it stands.
                m_ptCursor.x = -1;
            }
            MoveCursor(key == VK_RIGHT, key == VK_RIGHT);
            return 1;
        case VK_UP:
        case VK_DOWN:
            if (m_drawTools.OnObjectKey(key, repeat, flags))
                return 1;
            // Up means fewer of what the chart shows in both kinds: closer bars, or one day less
            // of minutes. That is why the two calls test opposite keys.
            if (m_nTechType == CHART_KLINE)
                Zoom(key == VK_UP);
            else
                ChangeDayCount(key == VK_DOWN);
            return 1;
        case VK_HOME:
        case VK_END:
            MoveCursorToEdge(key == VK_END);
            return 1;
        case VK_ESCAPE: {
            // Read before HideCrossCursor, because the result must tell whether there was a cursor
            // to take away; Escape without one is left to the caller.
            const bool shown = m_bCursorShown;
            HideCrossCursor();
            if (shown)
                InvalidateRect({});
            return shown;
        }
        case VK_SPACE:
            // The key counts as used even if ShowHistoryFenshi finds no day to show.
            if (usual)
                ShowHistoryFenshi();
            return usual;
        case VK_RETURN:
        case VK_F5:
            if (usual)
                PostChartKind(m_nTechType == CHART_KLINE ? CHART_FENSHI : CHART_KLINE);
            return usual;
        case VK_TAB:
            if (usual && m_nTechType == CHART_FENSHI)
                ToggleSectionView();
            else if (usual && m_codeProperty.code.type != common::TYPE_INDEX)
                ChangePeriod(m_nPeriod == PERIOD_TICK ? PERIOD_DAY : PERIOD_TICK, FALSE);
            return usual;
        case VK_DELETE:
        case VK_DECIMAL:
            if (usual)
                RemoveAllOverlays();
            return usual;
        case VK_F7:
        case VK_F8:
            if (usual && m_nTechType == CHART_KLINE)
                CyclePeriod(key == VK_F8);
            return usual && m_nTechType == CHART_KLINE;
    }
    // The simple variant stops here, so none of the Ctrl and Alt commands exist in it.
    return usual ? OnControlKey(key) : 0;
}

// Ctrl and Alt are read from the keyboard at this moment, not from the flags of the key message.
int CTechKLineMgr::OnControlKey(UINT key) {
    const bool control = IsHeld(VK_CONTROL), alt = IsHeld(VK_MENU);
    if (key == 'Z' && alt && !m_bIsBlock) {
        AddToSelfBlock(m_codeProperty);
        UpdateSelfBlockItems();
        return 1;
    }
    // The region node is tested before IsCommandReady is asked, and a block is left out, as the
    // command concerns the blocks of one stock.
    if (key == 'R' && control && !m_bIsBlock && m_pRegionNode && IsCommandReady(c_blocksOfStock)) {
        RunMenuCommand(c_blocksOfStock, {});
        return 1;
    }
    if (key == 'M' && control && m_pRegionNode && IsCommandReady(c_composition)) {
        constexpr int c_severalStocks = 0x100;
        // Kind and flag travel in one number: bars give the bits of their period together with
        // CHART_KLINE, minutes give CHART_FENSHI alone, and 0x100 is added to either.
        PostOpenLayout(
            "Composition",
            (m_nTechType == CHART_KLINE ? PeriodToTechType(m_nPeriod) | CHART_KLINE : CHART_FENSHI) | c_severalStocks);
        return 1;
    }
    if (key == VK_F12 && alt && m_nTechType == CHART_KLINE && IsCommandReady(c_drawTools))
        ShowDrawToolPalette();
    return 0;
}

// The argument is ignored. The chart flips between its two kinds, and the way back to bars uses
// the period still held in m_nPeriod.
void CTechKLineMgr::NotifyPeriodChange(int) {
    PostChartKind(m_nTechType == CHART_KLINE ? CHART_FENSHI
                                             : static_cast<short>(PeriodToTechType(m_nPeriod) | CHART_KLINE));
}

void CTechKLineMgr::CyclePeriod(bool forward) {
    const std::vector<short> periods = GetMenuPeriods();
    const int count = static_cast<int>(periods.size());
    const auto now = std::find(periods.begin(), periods.end(), m_nPeriod);
    // A period that the menu lacks has no neighbours, so nothing happens. An empty menu ends here
    // too, which keeps the division below from having a zero count.
    if (now == periods.end())
        return;
    // Going back adds count - 1 instead of subtracting 1, since % of a negative number is negative
    // in C++. With five periods, back from 0 gives (0 + 4) % 5 = 4, and forward from 4 gives 0.
    SwitchPeriod(periods[(now - periods.begin() + (forward ? 1 : count - 1)) % count], 0);
}

void CTechKLineMgr::MoveCursorToEdge(bool newest) {
    const PanePtr main = GetMainPane();
    // Positions count from the first visible bar and m_nEndPos is one past the last: a range of
    // 100 to 180 gives 79. An empty range gives -1 and is refused below.
    const int position = newest ? m_nEndPos - m_nStartPos - 1 : 0;
    if (!main || position < 0)
        return;
    if (!m_bCursorShown)
        ShowCrossCursor(true);
    MoveCursorToPoint(main->GetBarX(position, -1), main->GetCloseY(position), position);
}

void CTechKLineMgr::SetKLineBarWidth(float width) {
    // The braces copy the lists but not the panes, which are shared pointers, so the width reaches
    // the real panes. The saved ones get it too, to match when they return.
    for (const PaneList& panes : {m_listKLinePanes, m_listSavedKLinePanes}) {
        for (const PanePtr& pane : panes) {
            if (pane->IsVisible())
                pane->SetBarWidth(width);
        }
    }
    if (m_pAdvisoryPane)
        m_pAdvisoryPane->SetBarWidth(width);
}

// Closer with fewer bars, or farther with more; bars that are missing then are asked for.
void CTechKLineMgr::Zoom(bool in) {
    // Carries the count out of the locked block; zero means that nothing has to be asked for. The
    // repaint and the request then run without the lock.
    int wanted = 0;
    {
        const std::lock_guard lock(m_mtxData);
        const PanePtr main = GetMainPane();
        if (!main)
            return;
        ResetCursor();
        // At the smallest width, with room for more bars than there are, another step outwards
        // would change nothing.
        if (!in && m_kline.IsSmallestWidth() && main->GetBarCapacity() > m_nPointCount)
            return;
        SetKLineBarWidth(m_kline.ZoomStep(in));
        FitVisibleRange();
        wanted = main->GetMaxBarCount();
        // Only zooming out can ask for data, and only beyond what was asked before. With 300
        // requested, a wish for 280 sends nothing; 420 raises m_nRequestCount to 420, so the next
        // step with the same wish does not ask again.
        if (in || wanted <= m_nRequestCount || m_kline.HasEnoughBars(wanted, PeriodToTermType(m_nPeriod), 0))
            wanted = 0;
        else
            m_nRequestCount = wanted;
    }
    InvalidateRect({});
    if (wanted)
        requestData(m_codeProperty, true);
}

// Fewer days are cut from what is already there, while more days have to be loaded. In both cases
// the day count is set first, under the lock.
void CTechKLineMgr::ChangeDayCount(bool more) {
    const int days = GetDayCount() + (more ? 1 : -1);
    if (days < 1 || days > CFenshiData::c_maxDays || m_variant == historyRecall)
        return;
    {
        const std::lock_guard lock(m_mtxData);
        ResetCursor();  // its point is another one
        m_fenshi.SetDayCount(days);
        if (!more) {
            // A single day keeps no list: going from three days to two leaves two entries, going
            // from two to one leaves none.
            m_vecHisDays.resize(days > 1 ? days : 0);
            ShowMinutes();
            RequestCalculation(true);
            SetPanesDataCount(m_fenshi.GetTotalPoints(), true);
        }
    }
    if (more)
        LoadMoreFenshiDays();
    RequestOverlayData(m_codeProperty);
    UpdateAuctionItems();
    InvalidateRect({});
}

// The minutes of the day under the cross cursor; only day bars have them.
int CTechKLineMgr::ShowHistoryFenshi() {
    if (m_nTechType != CHART_KLINE || m_nPeriod != PERIOD_DAY)
        return 0;
    // Dividing drops the nine lowest digits of the bar time, so 20240315093000000 gives 20240315.
    // A time too short for that gives 0, and nothing is shown.
    const int date = static_cast<int>(GetBarTime(m_nCursorBar) / 1000000000);
    return date > 0 && m_hisTrend.ShowDate(m_codeProperty, date);
}

// What `value` holds depends on the message: a pointer to an entry, a pointer to a code, or a
// plain number. It must be cast only inside the matching case.
int CTechKLineMgr::OnMessage(UINT message, LPARAM value) {
    if (m_variant == historyRecall)
        return 1;
    switch (message) {
        case KN_INDICATOR: {
            const auto* entry = reinterpret_cast<const IndicatorEntry*>(value);
            ICalcoraMng* formulas = GetFormulaMng();
            if (!GetMainPane() || !entry || !formulas)
                return 0;
            const ExpPropery index = formulas->GetIndexProperty(entry->name, entry->indexType);
            // An entry whose formula is not found leaves the indicator as it is, yet the message
            // still counts as handled.
            if (!index.name.IsEmpty())
                SwitchIndicator(index, true);
            return 1;
        }
        case KN_STOCK_WITH_CTRL: {
            const auto* code = reinterpret_cast<const common::CodeProperty*>(value);
            // Nothing is changed here; the answer only tells whether this chart has a main pane
            // and the code is not empty.
            return GetMainPane() && code && !code->code.code.empty();
        }
        case KN_COMMAND:
            RunShortcutCommand(static_cast<int>(value));
            return 1;
    }
    return 0;
}

void CTechKLineMgr::RunShortcutCommand(int command) {
    constexpr int c_marketIndex = 103, c_firstPeriod = 200, c_customPeriod = 208;
    // One entry for each command from c_firstPeriod up to, but without, c_customPeriod: 205 takes
    // entry 5, the day. A new period needs both the table and c_customPeriod to grow, or the index
    // runs past the end.
    constexpr short c_periods[] = {PERIOD_MINUTE1,  PERIOD_MINUTE5, PERIOD_MINUTE15, PERIOD_MINUTE30,
                                   PERIOD_MINUTE60, PERIOD_DAY,     PERIOD_WEEK,     PERIOD_MONTH};
    if (command == c_marketIndex)
        OverlayRelatedIndex(true);
    else if (command >= c_firstPeriod && command < c_customPeriod)
        SwitchPeriod(c_periods[command - c_firstPeriod], 0);
    else if (command == c_customPeriod && m_pBottom)
        m_pBottom->ChooseCustomPeriod(true);
}
