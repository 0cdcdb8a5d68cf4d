/*
 * Gives a chart its settings, its indicator calculator and the small decisions its panes share,
 * such as which bar the title describes. Services are looked up by name when needed and may be
 * absent, in which case a default answers. The lead codes and the first settings are read at
 * construction, while later changes come in through LoadSettings and RefreshLeadSetting. The
 * calculator exists once a derived class has called CreateFormulaCalc, and until then indicator
 * requests do nothing.
 */
#include "charts/data/ManagerBase.h"

#include <algorithm>
#include <utility>

#include "config/KLineTab.h"
#include "config/Miscellany.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "formula/Calcora.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// A setting that was never stored takes the given default, which differs from one setting to
// another.
bool IsOn(int setting, bool absent) {
    return setting == c_settingAbsent ? absent : setting != 0;
}

}  // namespace

IQXInterfaceMng* ChartSettings() {
    return FindService<IQXInterfaceMng>("Settara.QuoteConfig");
}

CManagerBase::CManagerBase() {
    IQXInterfaceMng* settings = ChartSettings();
    if (IQxMiscellany* miscellany = settings ? settings->GetMiscellany() : nullptr) {
        // The list is read just here; RefreshLeadSetting later renews the switch but not the
        // codes.
        miscellany->GetLeadList(&m_leadCodes);
        m_bLeadShown = IsOn(miscellany->GetIsDisplayLead(), true);
    }
    // During construction the virtual GetKLineTab resolves to this class, so an override in a
    // derived class has no effect on this first load.
    LoadSettings();
}

void CManagerBase::LoadSettings() {
    if (IQxKLineTab* tab = GetKLineTab()) {
        m_bAveragePrice = IsOn(tab->GetFenShiAveragePrice(), true);
        m_bCursorFollows = IsOn(tab->GetCursorFollow(), false);
        m_bCallAuctionShown = IsOn(tab->GetFenShiCallauction(), true);
    }
}

CManagerBase::~CManagerBase() {
    // The derived part is already gone here, so this is the base GetFormulaMng. The calculator
    // goes back to the service that created it and is not deleted.
    ICalcoraMng* formulas = m_pFormulaCalc ? GetFormulaMng() : nullptr;
    if (formulas)
        formulas->ReleaseFormulaCalc(m_pFormulaCalc);
}

IQxKLineTab* CManagerBase::GetKLineTab() {
    IQXInterfaceMng* settings = ChartSettings();
    return settings ? settings->GetKLineTab() : nullptr;
}

IQXKLinePosition* CManagerBase::GetKLinePosition() {
    IQXInterfaceMng* settings = ChartSettings();
    return settings ? settings->GetKLinePosition() : nullptr;
}

ICalcoraMng* CManagerBase::GetFormulaMng() {
    return FindService<ICalcoraMng>("Calcora.CalcoraMng");
}

// Meant to be called once: the destructor releases only the calculator held last. Without the
// service the pointer stays null.
void CManagerBase::CreateFormulaCalc(IIndexNotify* listener) {
    if (ICalcoraMng* formulas = GetFormulaMng())
        m_pFormulaCalc = formulas->CreateFormulaCalc(listener);
}

DWORD CManagerBase::GetIndexInfo(const CString& name, int indexType) {
    ICalcoraMng* formulas = GetFormulaMng();
    return formulas ? formulas->GetIndexProperty(name, indexType).flags : 0;
}

// Counts the users of each indicator. Two panes adding the same name cause one AddIndex, and
// RemoveIndex follows when the second of them lets go. Removing an unknown name does nothing.
void CManagerBase::RefIndicator(const CString& name, bool add) {
    if (!m_pFormulaCalc)
        return;
    const auto held = m_indicators.find(name);
    if (add) {
        if (held != m_indicators.end()) {
            ++held->second;
        } else {
            m_indicators[name] = 1;
            m_pFormulaCalc->AddIndex(name, INDEX_TECHNICAL, {});
        }
    } else if (held != m_indicators.end() && --held->second <= 0) {
        m_indicators.erase(held);
        m_pFormulaCalc->RemoveIndex(name, INDEX_TECHNICAL);
    }
}

int CManagerBase::GetPreClose() {
    // With the second argument true the index plays no part, and the close of the security itself
    // is returned.
    return m_fenshi.GetPreCloseOfPoint(0, true);
}

CustomPeriod CManagerBase::GetMultiDayLine() {
    CustomPeriod period{CustomPeriod::days, 10};
    int unit = 0, count = 0;
    if (IQxKLineTab* tab = GetKLineTab())
        tab->GetCurMultiDayLine(&unit, &count);
    // An unknown unit or a count of zero or less falls back to 10 days, as does a missing settings
    // library.
    return (unit == CustomPeriod::days || unit == CustomPeriod::minutes) && count > 0 ? CustomPeriod{unit, count}
                                                                                      : period;
}

int CManagerBase::GetMultiDayLineMax(int unit) {
    short type = static_cast<short>(unit);
    int value = 0, most = 0;
    IQxKLineTab* tab = GetKLineTab();
    return tab && tab->GetMultiDayLineParam(&type, &value, &most) && most > 0 ? most : 1000;
}

void CManagerBase::SetMultiDayLine(const CustomPeriod& period) {
    // The setter takes pointers, so it gets a copy and the caller's period stays as it was.
    CustomPeriod copy = period;
    if (IQxKLineTab* tab = GetKLineTab())
        tab->SetMultiDayLine(&copy.unit, &copy.count);
}

int CManagerBase::GetMultiSetFirst() {
    IQxKLineTab* tab = GetKLineTab();
    return tab ? tab->GetMultiSetFirst() : 0;
}

void CManagerBase::SetMultiSetFirst(int value) {
    if (IQxKLineTab* tab = GetKLineTab())
        tab->SetMultiSetFirst(value);
}

// Without a code the chart's own security is tested. Force skips the display switch and asks just
// whether the code is in the list; an empty code never matches.
BOOL CManagerBase::IsLeadCode(const common::CodeID* code, bool force) {
    if (!force && !m_bLeadShown)
        return FALSE;
    const common::CodeID& wanted = code ? *code : GetCodeProperty()->code;
    return !wanted.code.empty() && std::find(m_leadCodes.begin(), m_leadCodes.end(), wanted) != m_leadCodes.end();
}

BOOL CManagerBase::RefreshLeadSetting() {
    IQXInterfaceMng* settings = ChartSettings();
    IQxMiscellany* miscellany = settings ? settings->GetMiscellany() : nullptr;
    if (!miscellany || !miscellany->IsModified())
        return FALSE;
    const bool before = std::exchange(m_bLeadShown, IsOn(miscellany->GetIsDisplayLead(), true));
    // Force is needed because the switch may just have been turned off, and the chart of a listed
    // security must be rebuilt in that case too.
    return before != m_bLeadShown && IsLeadCode(nullptr, true);
}

bool CManagerBase::IsYAxisLeft() {
    IQxKLineTab* tab = GetKLineTab();
    return !tab || IsOn(tab->GetKLineYAxisLeftRight(), true);
}

void CManagerBase::SetSectionMode(int mode) {
    // Mode 0 can be set at any time, but another mode is ignored while several days are shown.
    if (mode == 0 || GetDayCount() <= 1)
        m_nSectionMode = mode;
}

int CManagerBase::GetTitleBar() const {
    const bool placed =
        m_bCursorShown && m_ptCursor.x >= 0 && m_view.cursor >= m_view.first && m_view.cursor < m_view.last;
    // With bars 100 to 159 visible, last is 160: a cursor at 120 gives 120, a hidden one or one at
    // 160 gives 159. An empty view gives 0, so the caller still has to check that such a bar
    // exists.
    return placed ? m_view.cursor : max(m_view.last - 1, 0);
}

// One pixel up, so that placing the cursor where it was counts as a move.
void CManagerBase::ShowCrossCursor(bool show) {
    // While suppressed, requests to hide are ignored as well, so the earlier state comes through
    // unchanged.
    if (m_bCursorSuppressed)
        return;
    if (show && !m_bCursorShown)
        --m_ptCursor.y;
    m_bCursorShown = show;
}
