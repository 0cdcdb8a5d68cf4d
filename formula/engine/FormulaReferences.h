#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <tuple>

#include "formula/engine/CalcDataSource.h"
#include "formula/engine/FormulaCalcItem.h"
#include "formula/engine/IndexReferences.h"
#include "formula/model/FormulaStore.h"

// The formulas that one calculator's formulas refer to. Each is calculated once in a calculation, however often it is
// named, and always as the library has it.
class CFormulaReferences : public CIndexReferences {
public:
    CFormulaReferences(CFormulaStore& store, std::shared_ptr<IQuoteDataProvider> provider, CCalcDataSource& own);

    // What a formula and all behind it must wait for: to be called without a lock before it is calculated.
    std::vector<std::function<void()>> FindFetches(const CIndexFormula& formula);
    void CalcFormula(CFormulaCalcItem& item, bool goesOn = false);  // with the bars behind those of the last call
    Result Calc(const CString& name, short period, const std::vector<double>& params) override;
    PeriodEnds& EndsOf(CFormulaCalcItem& caller, const CNodeArgs& call) override;
    void Clear();  // the bars of other periods

private:
    using Key = std::tuple<CString, short, std::vector<double>>;
    struct Needs;

    CCalcDataSource& SourceOf(short period);
    void FindLong(const CIndexFormula& formula);
    common::KlineRequest RequestOf(short period) const;
    void CollectNeeds(const CVariableTable* table, short period, Needs& needs);
    void CollectNeeds(const COperateNodeElement* node, short period, Needs& needs);

    CFormulaStore& m_store;
    std::shared_ptr<IQuoteDataProvider> m_provider;
    CCalcDataSource& m_own;
    std::map<std::pair<short, bool>, std::unique_ptr<CCalcDataSource>> m_sources;  // by period, and whether it is long
    // Of the running calculation:
    std::set<short> m_long;  // periods whose bars are wanted from the first one on
    std::set<short> m_fetched;
    std::map<Key, std::unique_ptr<CFormulaCalcItem>> m_items;
    std::vector<CString> m_running;
    // By formula with its parameters, period of its bars, and call.
    std::map<std::tuple<CString, short, const CNodeArgs*>, PeriodEnds> m_ends;
};
