/*
 * Shows a running table of short-term market events, one row each, from which the user can open a
 * security. A request brings the past events, which replace the list and rebuild the rows; live
 * events are then added one by one at the end. The full list stays in m_events, while rows exist
 * just for the kinds not switched off, so a new filter needs no new request. m_rowCodes links a
 * row to its security and must grow and shrink with the cells. The mini variant is the same table
 * with other widths and fewer requests.
 */
#include "reports/wizard/ShortTermWizard.h"

#include <cmath>

#include "config/ShortTermWizard.h"
#include "diagram/holder/Pages.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Format.h"
#include "platform/user/Numbers.h"
#include "reports/Services.h"
#include "reports/analysis/RowItems.h"
#include "reports/table/CellText.h"
#include "tools/Utilane.h"

using common::ShortTermItem;

namespace {

// How one kind of event looks: its label, its color and how its value is written. A null unit
// selects intValue; otherwise doubleValue is multiplied by the scale and the unit follows.
struct EventKind {
    const char* text;
    WORD color;
    const char* unit;  // null: a whole number
    double scale = 1;
};

// The type is the index, so the order of the entries matters. A type outside 1 to 8 gets the first
// entry, with no label. For type 7 a value of 0.0312 is shown as 3.12%.
const EventKind& KindOf(const ShortTermItem& event) {
    static constexpr EventKind kinds[] = {{"", COLOR_LEVEL, ""},
                                          {"大笔买入", COLOR_RISE, nullptr},
                                          {"大笔卖出", COLOR_FALL, nullptr},
                                          {"封涨停板", COLOR_RISE, "元"},
                                          {"打开涨停板", COLOR_RISE, "元"},
                                          {"封跌停板", COLOR_FALL, "元"},
                                          {"打开跌停板", COLOR_FALL, "元"},
                                          {"火箭发射", COLOR_RISE, "%", 100},
                                          {"步入低谷", COLOR_FALL, "%", 100}};
    return kinds[event.type > 0 && event.type < std::ssize(kinds) ? event.type : 0];
}

// Doubles are compared with a tolerance, so a tiny rounding difference does not make a second
// event.
bool IsSameEvent(const ShortTermItem& a, const ShortTermItem& b) {
    return a.time == b.time && a.code == b.code && a.type == b.type && a.intValue == b.intValue &&
           std::abs(a.doubleValue - b.doubleValue) < 0.0001;
}

IQxShortTermWizard* Settings() {
    return FindSettings(&IQXInterfaceMng::GetShortTermWizard);
}

}  // namespace

CDrawShortTermWizard::CDrawShortTermWizard() {
    SetStyle(0x1 | TABLE_SHARE_WIDTH | TABLE_SELECT_ONE);
    SetTableMargin(CRect(0, 6, 0, 0));
}

int CDrawShortTermWizard::Create(IDrawBaseParam* param) {
    // Without a parameter or a title there is no title bar, and m_pTitle is used just after
    // CreateTitle has made it.
    if (const CString title = param ? param->GetString("title", "") : CString(); !title.IsEmpty()) {
        CreateTitle(1)->AddTextItem(title, 64, 0, 1.0);
        m_pTitle->AddBtnItem(param->GetString("othersInfo", ""), 16, 1, 1);
    }
    CreateVerScroll(545);
    SetRowHeight(22);
    SetColCount(1);
    return 1;
}

// A hidden table asks for nothing; each time it is shown, the events are requested afresh.
void CDrawShortTermWizard::SetVisible(BOOL visible) {
    CDrawTableBase::SetVisible(visible);
    if (visible)
        RequestShortTerm();
    else
        CancelShortTerm();
}

int CDrawShortTermWizard::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    RequestShortTerm();
    return 1;
}

void CDrawShortTermWizard::RequestShortTerm() {
    // Cancelling first makes a repeated call replace the earlier request instead of adding to it.
    CancelShortTerm();
    m_feed.RequestEvents();
}

// A failed answer leaves the old rows in place. A good one takes over the caller's vector and
// drops everything shown before, live events too.
void CDrawShortTermWizard::onHistoryShortTerm(int, const common::Result& result, std::vector<ShortTermItem>& events) {
    if (!result.ok)
        return;
    m_events = std::move(events);
    BuildRows();
}

void CDrawShortTermWizard::onRealTimeShortTerm(int, const common::Result& result, const ShortTermItem& event) {
    if (!result.ok)
        return;
    // With no events yet, the filter may not have been read, so it is read here. Otherwise the
    // event is compared with the last one, which drops an immediate repeat.
    if (m_events.empty())
        m_switchedOff = KindsSwitchedOff();
    else if (IsSameEvent(m_events.back(), event))
        return;
    m_events.push_back(event);
    AppendRow(event);
    FinishRows();
}

// The codes the settings return are treated as the kinds to hide. Without settings the set is
// empty and every kind is shown.
std::set<int> CDrawShortTermWizard::KindsSwitchedOff() {
    CUIntArray kinds;
    if (IQxShortTermWizard* settings = Settings())
        settings->GetSelectedEvents(&kinds);
    return {kinds.begin(), kinds.end()};
}

void CDrawShortTermWizard::BuildRows() {
    // The filter is read and the codes and cells are cleared before the loop, since AppendRow
    // depends on all of them.
    m_switchedOff = KindsSwitchedOff();
    m_rowCodes.clear();
    RemoveAllCell();
    for (const ShortTermItem& event : m_events)
        AppendRow(event);
    FinishRows();
}

void CDrawShortTermWizard::AppendRow(const ShortTermItem& event) {
    if (m_switchedOff.contains(event.type))
        return;
    const EventKind& kind = KindOf(event);
    const auto security = PropertyOf(event.code);
    // Drops the seconds: a time of 93015 becomes 930, shown as 09:30.
    const int minute = static_cast<int>(event.time / 100);
    CRowItems items;
    items.AddText(text::FormatText("%02d:%02d", {minute / 100, minute % 100}), kind.color, 4, ITEM_CENTER, m_shares[0]);
    // If the security is unknown, the event's own text takes the place of the name, and failing
    // that the bare code.
    const std::string& told = event.text.empty() ? event.code.code : event.text;
    items.AddText(security ? security->name : told, kind.color, 1, ITEM_CENTER, m_shares[1]);
    items.AddText(kind.text, kind.color, 1, ITEM_CENTER, m_shares[2]);
    items.AddText(kind.unit ? text::FormatText("%.2lf%s", {event.doubleValue * kind.scale, kind.unit})
                            : std::to_string(event.intValue),
                  kind.color, m_valueFont, m_valueFlags, 0);
    // The size of m_rowCodes is the index of the new row, so the cells are made before the code is
    // added.
    CreateCell(items, 0, static_cast<int>(m_rowCodes.size()));
    m_rowCodes.push_back(event.code);
}

// Called once after a batch, so the count is set and the table redrawn one time rather than for
// every row.
void CDrawShortTermWizard::FinishRows() {
    SetRowCount(static_cast<int>(m_rowCodes.size()));
    InValidate(nullptr, FALSE);
}

std::optional<common::CodeID> CDrawShortTermWizard::GetSelectedCode() {
    const int row = GetLastActiveRow();
    // The active row is checked against the codes because a rebuild can leave fewer rows. Without
    // a region node there is nowhere to open a page, so that counts as no selection.
    if (row < 0 || row >= std::ssize(m_rowCodes) || !m_pRegionNode)
        return {};
    return m_rowCodes[row];
}

// An empty page name skips the check that the page exists. The result says whether a security was
// selected, not whether a page opened, so a key for a missing page still counts as handled.
bool CDrawShortTermWizard::OpenSelected(const CString& page) {
    const auto code = GetSelectedCode();
    if (code && (page.IsEmpty() || HasPage(page)))
        OpenSecurity(m_pRegionNode, *code, page, false);
    return code.has_value();
}

BOOL CDrawShortTermWizard::SetActiveRow(int row) {
    // Counted before the base class changes it: the selection is announced when the first row
    // becomes active, not at each move within the table.
    const bool isFirst = GetActiveRowsCount() == 0;
    const BOOL selected = CDrawTableBase::SetActiveRow(row);
    if (isFirst && selected)
        AnnounceSelection(*this);
    return selected;
}

int CDrawShortTermWizard::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    return CDrawTableBase::MouseDBDown(flags, point, mouse) && OpenSelected("");
}

int CDrawShortTermWizard::OnKey(UINT key, UINT repeat, UINT flags) {
    constexpr std::pair<UINT, const char*> pages[] = {
        {VK_RETURN, ""}, {VK_F5, ""}, {VK_F1, "DealDetail"}, {VK_F2, "PriceBook"}, {VK_F10, "F10Info"}};
    for (const auto& [pageKey, page] : pages) {
        // With nothing selected the key goes on to the base class.
        if (key == pageKey && OpenSelected(page))
            return 1;
    }
    return CDrawTableBase::OnKey(key, repeat, flags);
}

void CDrawShortTermWizard::OnToolBarCommand(const CString& id) {
    if (const char* page = id == "fenshi" ? "FenShiChart"
                           : id == "tech" ? "TechAnalysis"
                           : id == "f10"  ? "F10Info"
                                          : nullptr)
        OpenSelected(page);
}

int CDrawShortTermWizard::GetStockList(common::CodeProperty* current, CCodePropertyArray&) {
    const auto security = PropertyOf(GetSelectedCode().value_or(common::CodeID()));
    if (!security || !current)
        return 0;
    *current = *security;
    return 1;
}

void CDrawShortTermWizard::OnTitleBtnClick(int) {
    CUIntArray switchedOff;
    if (IUtilane* tools = Tools())
        tools->ShowShortWizardFilter(&switchedOff, nullptr);
}

void CDrawShortTermWizard::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    // Takes the place of a missing parameter, so the cases below can read their defaults without
    // checking for null.
    CDrawBaseParam none;
    IDrawBaseParam& told = param ? *param : none;
    switch (id) {
        case LAYOUT_TOOLBAR_COMMAND:
            return OnToolBarCommand(told.GetString("id", ""));
        case LAYOUT_SETTINGS_CHANGED:
            // Rows are rebuilt just when the filter really differs, since the notice may concern
            // other settings; new colors need no more than a redraw.
            if (KindsSwitchedOff() != m_switchedOff)
                BuildRows();
            if (RenewColors())
                InValidate(nullptr, FALSE);
            return;
        case LAYOUT_SELECTION_TAKEN:
            // The table's own announcement is ignored, otherwise it would clear the row just
            // selected.
            if (told.GetInt("this_addr", 0) != GetDiagramId())
                RemoveAllActiveRow();
            return;
        case LAYOUT_SETTINGS_SAVED:
            if (told.GetString("file_name", "").CompareNoCase("market_monitor_config.xml") != 0)
                return;
            // Settings are reloaded before the request, so the rows built from its answer use the
            // new filter. A hidden table waits until it is shown.
            if (IQxShortTermWizard* settings = Settings())
                settings->Reload();
            if (m_bVisible)
                RequestShortTerm();
            return;
        case LINKAGE_SHORT_WIZARD:
            return RequestShortTerm();
    }
}

CDrawShortTermWizardMini::CDrawShortTermWizardMini() {
    m_shares = {0.2, 0.26, 0.26};
    m_valueFont = 15;
    m_valueFlags = ITEM_RIGHT;
}

// Its column is collapsed most of the time, and asks for nothing then.
BOOL CDrawShortTermWizardMini::SetRect(CRect rect) {
    // Read before the base class takes the new rectangle, so that a request goes out on opening
    // and not at every change of size.
    const bool wasCollapsed = m_rect.IsRectEmpty();
    const BOOL changed = CDrawShortTermWizard::SetRect(rect);
    if (rect.IsRectEmpty())
        CancelShortTerm();
    else if (wasCollapsed && m_bVisible)
        RequestShortTerm();
    return changed;
}

// Leafing through securities asks at every step, and the events are the same for all.
int CDrawShortTermWizardMini::GetRequestData(IRequestCollector* collector, const common::CodeProperty* code,
                                             BOOL force) {
    constexpr uint64_t pause = 2000;
    // If the last request was at 10000, a call at 11999 is skipped and one at 12000 asks again,
    // whatever the force flag says.
    if (m_askedAt && SteadyClock::Now() < *m_askedAt + pause)
        return 0;
    // Set before the call below, because RequestShortTerm clears the time when it cannot ask.
    m_askedAt = SteadyClock::Now();
    return CDrawShortTermWizard::GetRequestData(collector, code, force);
}

// Needs a current security and an open column. Otherwise the time is forgotten, so the next
// attempt is not held back by a request that was never made.
void CDrawShortTermWizardMini::RequestShortTerm() {
    if (!m_codeProperty.code.code.empty() && !m_rect.IsRectEmpty())
        CDrawShortTermWizard::RequestShortTerm();
    else
        m_askedAt.reset();
}

// Leaves out the one notice that would request the events directly, past the pause; the others are
// handled as in the full table.
void CDrawShortTermWizardMini::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id != LINKAGE_SHORT_WIZARD)
        CDrawShortTermWizard::OnLayoutNotify(id, param);
}
