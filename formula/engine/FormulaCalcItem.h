#pragma once

#include <memory>
#include <vector>

#include "formula/engine/CalcDataInfo.h"
#include "formula/engine/QuoteDataInterface.h"
#include "formula/model/IndexFormula.h"

class CCalcDataSource;
class CFormulaCalcItem;
class CIndexReferences;

// One line of a calculated formula: what became of one statement.
struct CIndexLine {
    CString statement;    // the name under which later statements find it
    CString name;         // as the chart shows it, empty when the source gave none
    DWORD flags = 0;      // LineStyle
    bool failed = false;  // the statement could not be calculated
    CCalcDataInfo result;
};

// Gives lines names with a parameter's value in them: MA1 of {"MA", "N1"} shows as MA5.
struct CIndexSpecialNameItem {
    CString specialName;
    CString parameter;
};
using CSpecialNameIndex = std::map<CString, CIndexSpecialNameItem>;

// One formula in calculation, a copy of its own with its own parameter values. Its user holds the calculator's lock.
class CFormulaCalcItem : public IQuoteDataInterface {
public:
    CFormulaCalcItem(std::shared_ptr<CIndexFormula> formula, CSpecialNameIndex specialNames);

    CIndexFormula& GetFormula() { return *m_formula; }
    const CIndexFormula& GetFormula() const { return *m_formula; }
    // Every statement over all bars, one line each.
    void CalcAll(CCalcDataSource& source, CIndexReferences& references);
    void CreateLines();  // without values, unless there are lines already
    void ResetResults() { m_lines.clear(); }
    const std::vector<CIndexLine>& GetLines() const { return m_lines; }
    // For a calculation over other bars than those that are asked about: the `newest` values `shift` places further on
    // in lines of so many bars.
    void CopyLines(std::vector<CIndexLine>& lines, int bars, int shift, int newest) const;
    void SetLines(std::vector<CIndexLine> lines) { m_lines = std::move(lines); }

    // For the functions of the language, while CalcAll runs.
    bool CalcNode(const COperateNodeElement& node, CCalcDataInfo& result);
    int GetBarCount() const;
    const CCalcDataInfo* GetLineResult(const CString& statement) const;
    double GetParamValue(const CString& name) const;
    void SkipRest() { m_skip = true; }
    // Results of calls that the formula repeats, by their number.
    CCalcSeries& GetRepeated(int number) { return m_repeated[number]; }
    CCalcDataSource& GetSource() { return *m_source; }
    CIndexReferences& GetReferences() { return *m_references; }

    const std::vector<double>& GetSeries(unsigned short fieldId) const override;
    double GetCapital() override;
    double GetFinance(int id) override;
    double GetDynaInfo(int id) override;

private:
    bool CalcStatement(const COperateNodeElement& root, CCalcDataInfo& result);
    CIndexLine MakeLine(const CVariableExpression& statement) const;

    std::shared_ptr<CIndexFormula> m_formula;
    CSpecialNameIndex m_specialNames;
    std::vector<CIndexLine> m_lines;
    std::map<int, CCalcSeries> m_repeated;
    bool m_skip = false;
    CCalcDataSource* m_source = nullptr;
    CIndexReferences* m_references = nullptr;
};
