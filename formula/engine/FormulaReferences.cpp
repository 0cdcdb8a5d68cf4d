/*
 * Calculates formulas that refer to other formulas, also over bars of other periods, and finds
 * beforehand what data they need. FindFetches walks the compiled trees and returns functions to
 * run before the calculation; CalcFormula then starts it, and references met on the way come back
 * through Calc, which uses the same CalcAll. SourceOf and RequestOf both read m_long, so FindLong
 * has to run before either. Sources of other periods stay until Clear, calculated formulas only
 * until CalcFormula ends.
 */
#include "formula/engine/FormulaReferences.h"

#include <algorithm>

#include "formula/engine/LookBack.h"
#include "formula/engine/PeriodCodes.h"
#include "formula/model/FunctionDef.h"

namespace {

constexpr size_t MAX_DEPTH = 30;  // of formulas that refer to formulas
constexpr std::pair<DWORD, IndicatorKind> INDICATOR_KINDS[] = {{CATEGORY_MONEY_FLOW, INDICATOR_MONEY_FLOW},
                                                               {CATEGORY_VALUATION, INDICATOR_VALUATION},
                                                               {CATEGORY_PROFIT_RATIO, INDICATOR_PROFIT_RATIO}};

}  // namespace

struct CFormulaReferences::Needs {
    std::map<short, DWORD> categories;  // of the functions called, by period
    std::set<std::pair<CString, short>> seen;
};

CFormulaReferences::CFormulaReferences(CFormulaStore& store, std::shared_ptr<IQuoteDataProvider> provider,
                                       CCalcDataSource& own)
    : m_store(store), m_provider(std::move(provider)), m_own(own) {}

CCalcDataSource& CFormulaReferences::SourceOf(short period) {
    if (period == m_own.GetPeriod())
        return m_own;
    // A long and a short source of one period are kept apart, so a formula that needs the whole
    // history does not share bars with one that does not.
    std::unique_ptr<CCalcDataSource>& source = m_sources[{period, m_long.contains(period)}];
    if (!source)
        source = std::make_unique<CCalcDataSource>(m_provider);
    // Set on each call, since a kept source may still have the security or adjustment that m_own
    // had before.
    source->SetCodeInfo(m_own.GetCode(), period, m_own.GetAdjustKind(), {});
    return *source;
}

void CFormulaReferences::FindLong(const CIndexFormula& formula) {
    m_long = CLookBack(m_store).FindLong(formula, m_own.GetPeriod());
}

// Bars for the time of ours, and enough before it for the figures that the period's own chart shows.
common::KlineRequest CFormulaReferences::RequestOf(short period) const {
    if (m_long.contains(period))
        return m_own.BuildWholeRequest();
    common::KlineRequest request = m_own.BuildKlineRequest();
    request.begin = LeadBegin(request.begin, period);
    request.end = RequestEnd(request.end, m_own.HasTime() && HasTimeOfDay(period));
    return request;
}

void CFormulaReferences::CollectNeeds(const COperateNodeElement* node, short period, Needs& needs) {
    if (!node)
        return;
    CollectNeeds(node->left.get(), period, needs);
    CollectNeeds(node->right.get(), period, needs);
    for (const CNodePtr& arg : node->element.args)
        CollectNeeds(arg.get(), period, needs);
    if (node->element.function)
        needs.categories[period] |= node->element.function->category;
    if (node->op != OP_REFERENCE)
        return;
    const std::optional<short> other = PeriodOfReference(node->element.args[1]->element.text, period);
    // A pair of name and period that was seen before is not walked again, which also ends the walk
    // when two formulas name each other.
    if (!other || !needs.seen.emplace(node->element.text, *other).second)
        return;
    // Gives the period an entry even if no function is called in it, because FindFetches fetches
    // bars by these entries.
    needs.categories.try_emplace(*other);
    std::shared_ptr<const CVariableTable> table;
    {
        const std::lock_guard lock(m_store);
        if (const CIndexFormula* formula = m_store.FindReferred(node->element.text, INDEX_TECHNICAL))
            table = formula->GetCompiled();
    }
    if (needs.seen.size() <= MAX_DEPTH)
        CollectNeeds(table.get(), *other, needs);
}

void CFormulaReferences::CollectNeeds(const CVariableTable* table, short period, Needs& needs) {
    for (int i = 0; table && i < table->GetCount(); ++i)
        CollectNeeds(table->GetAt(i)->root.get(), period, needs);
}

std::vector<std::function<void()>> CFormulaReferences::FindFetches(const CIndexFormula& formula) {
    if (m_own.GetBarCount() == 0)
        return {};
    FindLong(formula);
    Needs needs;
    CollectNeeds(formula.GetCompiled().get(), m_own.GetPeriod(), needs);
    std::vector<std::function<void()>> fetches;
    DWORD all = 0;
    for (const auto& [period, categories] : needs.categories) {
        CCalcDataSource& source = SourceOf(period);
        const bool isOwn = &source == &m_own;
        const common::KlineRequest span = isOwn ? m_own.BuildKlineRequest() : RequestOf(period);
        if (!isOwn)
            fetches.push_back(source.FetchBars(span));
        if (categories & CATEGORY_MARKET_INDEX)
            fetches.push_back(source.FetchIndex(span));
        for (const auto& [category, kind] : INDICATOR_KINDS) {
            if (categories & category)
                fetches.push_back(source.FetchIndicators(kind, span));
        }
        all |= categories;
    }
    if (all & (CATEGORY_FINANCE | CATEGORY_SHARES))
        fetches.push_back(m_own.FetchFinance());
    if (all & CATEGORY_DYNAMIC)
        fetches.push_back(m_own.FetchDynaInfo());
    return fetches;
}

void CFormulaReferences::CalcFormula(CFormulaCalcItem& item, bool goesOn) {
    // When a formula is calculated piece by piece, goesOn keeps the period ends met in the earlier
    // pieces.
    if (!goesOn)
        m_ends.clear();
    if (item.GetFormula().GetIndexType() == INDEX_TECHNICAL)  // the only ones that can be referred to
        m_running = {item.GetFormula().GetName()};
    // Found anew, because m_long may still be that of another formula.
    FindLong(item.GetFormula());
    item.CalcAll(m_own, *this);
    m_running.clear();
    m_items.clear();
    m_fetched.clear();
}

CIndexReferences::Result CFormulaReferences::Calc(const CString& name, short period,
                                                  const std::vector<double>& params) {
    // A name that is already running, in whatever period, leads back to itself and gets an empty
    // result. A technical formula at the start counts too, so 30 more can nest below it.
    if (std::find(m_running.begin(), m_running.end(), name) != m_running.end() || m_running.size() > MAX_DEPTH)
        return {};
    CCalcDataSource& source = SourceOf(period);
    // The insert lets each period prepare its bars once in a calculation; m_own is left out, as
    // its bars are given.
    if (&source != &m_own && m_fetched.insert(period).second && source.PrepareData(RequestOf(period)) &&
        m_long.contains(period))
        source.KeepWhole();
    if (source.GetBarCount() == 0)
        return {};
    // The reference stays valid while nested calls add items, as a map does not move its entries.
    // Parameters are part of the key: 5 and 10 make two items.
    std::unique_ptr<CFormulaCalcItem>& item = m_items[{name, period, params}];
    if (item)
        return {item.get(), &source};

    std::shared_ptr<CIndexFormula> formula;
    {
        const std::lock_guard lock(m_store);
        // Cloned, so that the parameters set below do not reach the library's formula and the
        // store is not locked during the calculation.
        if (const CIndexFormula* found = m_store.FindReferred(name, INDEX_TECHNICAL))
            formula = found->Clone();
    }
    if (!formula)
        return {};
    formula->SetParamValues(params);
    auto created = std::make_unique<CFormulaCalcItem>(formula, CSpecialNameIndex());
    m_running.push_back(name);
    created->CalcAll(source, *this);
    m_running.pop_back();
    item = std::move(created);
    return {item.get(), &source};
}

CIndexReferences::PeriodEnds& CFormulaReferences::EndsOf(CFormulaCalcItem& caller, const CNodeArgs& call) {
    // The call's address tells apart two calls within one formula; a call not met before gets an
    // empty list.
    return m_ends[{caller.GetFormula().GetTitle(), caller.GetSource().GetPeriod(), &call}];
}

void CFormulaReferences::Clear() {
    m_sources.clear();
}
