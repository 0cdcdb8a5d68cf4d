#include "formula/engine/FormulaCalcItem.h"

#include <algorithm>
#include <cmath>
#include <exception>

#include "formula/engine/CalcDataSource.h"
#include "formula/engine/Operators.h"

namespace {

constexpr double c_rounding = 0.000000001;  // what two calculations of one figure may differ by, as a share of it

// A sum over all bars, as OBV, began later in `newer`: it moves alike, apart by the same everywhere. The older values
// move by that, or the line would jump where the newer ones begin. A highest price of all stands still, and may jump.
void MeetNewer(CCalcSeries& older, const CCalcSeries& newer, int first, int end, int shift) {
    const auto apart = [&](int bar) {
        return newer.Has(bar) && older.Has(bar + shift) ? newer[bar] - older[bar + shift] : 0;
    };
    const double step = first < end && newer[first] != newer[end - 1] ? apart(first) : 0;
    if (step == 0)
        return;
    for (int bar = std::max(first / 2, -shift); bar < end; ++bar) {  // by then an average of it has settled
        if (!(std::abs(apart(bar) - step) <= std::abs(step) * c_rounding))
            return;
    }
    for (int bar = 0; bar < first + shift; ++bar) {
        if (older.Has(bar))
            older[bar] += step;
    }
}

// A zigzag knows no turn where `newer` begins: it holds from where it meets the older values, and is the same as they
// from there on. A line that only nears or crosses them holds from the first bar; so does one that meets them late, or
// its newest figures would be others than in a short chart.
int FindMeeting(const CCalcSeries& older, const CCalcSeries& newer, int first, int end, int shift) {
    const auto isNear = [&](int bar) {
        return newer.Has(bar) && std::abs(newer[bar] - older[bar + shift]) <= std::abs(newer[bar]) * c_rounding;
    };
    int bar = first;
    while (bar < end && !isNear(bar))
        ++bar;
    if (bar >= end - (end - first) / 4)
        return first;
    const auto values = newer.Values().begin();
    return std::equal(values + bar, values + end, older.Values().begin() + bar + shift) ? bar : first;
}

}  // namespace

CFormulaCalcItem::CFormulaCalcItem(std::shared_ptr<CIndexFormula> formula, CSpecialNameIndex specialNames)
    : m_formula(std::move(formula)), m_specialNames(std::move(specialNames)) {}

void CFormulaCalcItem::CalcAll(CCalcDataSource& source, CIndexReferences& references) {
    m_source = &source;
    m_references = &references;
    m_skip = false;
    const std::shared_ptr<const CVariableTable> table = m_formula->GetCompiled();
    const int count = table ? table->GetCount() : 0;
    m_lines.clear();
    m_lines.reserve(count);
    for (int i = 0; i < count; ++i) {
        const CVariableExpression& statement = *table->GetAt(i);
        CIndexLine line = MakeLine(statement);
        line.failed = !m_skip && !CalcStatement(*statement.root, line.result);
        if (m_skip || line.failed)
            line.result.Reset(GetBarCount());
        line.flags |= line.result.style;
        m_lines.push_back(std::move(line));
    }
    m_repeated.clear();
}

bool CFormulaCalcItem::CalcStatement(const COperateNodeElement& root, CCalcDataInfo& result) {
    try {
        return CalcNode(root, result);
    } catch (const std::exception&) {  // a count that no security can have, or no memory
        return false;
    }
}

void CFormulaCalcItem::CreateLines() {
    const std::shared_ptr<const CVariableTable> table = m_formula->GetCompiled();
    if (!m_lines.empty() || !table)
        return;
    for (int i = 0; i < table->GetCount(); ++i)
        m_lines.push_back(MakeLine(*table->GetAt(i)));
}

void CFormulaCalcItem::CopyLines(std::vector<CIndexLine>& lines, int bars, int shift, int newest) const {
    if (lines.empty()) {
        lines = m_lines;
        for (CIndexLine& line : lines)
            line.result.Reset(bars);
    }
    for (size_t i = 0; i < m_lines.size(); ++i) {
        const CCalcSeries& from = m_lines[i].result;
        lines[i].flags |= m_lines[i].flags;
        const int first = std::max({-shift, from.Count() - newest, 0}), end = std::min(from.Count(), bars - shift);
        MeetNewer(lines[i].result, from, first, end, shift);
        for (int bar = FindMeeting(lines[i].result, from, first, end, shift); bar < end; ++bar)
            lines[i].result.CopyBar(bar + shift, from, bar);
    }
}

CIndexLine CFormulaCalcItem::MakeLine(const CVariableExpression& statement) const {
    CIndexLine line;
    line.statement = statement.name;
    if (statement.HasFlag(STATEMENT_OUTPUT))
        line.flags = LINE_OUTPUT;
    if (statement.HasFlag(STATEMENT_UNNAMED))
        return line;
    line.name = statement.name;
    const auto special = m_specialNames.find(statement.name);
    if (special == m_specialNames.end())
        return line;
    const CIndexParam* param = m_formula->GetParams().Lookup(special->second.parameter);
    if (param && param->value == 0)
        line.name.Empty();  // an average over no bars: the user wants no such line
    else if (param)
        line.name.Format("%s%.0f", special->second.specialName, param->value);
    return line;
}

bool CFormulaCalcItem::CalcNode(const COperateNodeElement& node, CCalcDataInfo& result) {
    return CalcOperation(node, *this, result);
}

int CFormulaCalcItem::GetBarCount() const {
    return m_source->GetBarCount();
}

const CCalcDataInfo* CFormulaCalcItem::GetLineResult(const CString& statement) const {
    for (const CIndexLine& line : m_lines) {
        if (line.statement == statement)
            return &line.result;
    }
    return nullptr;
}

double CFormulaCalcItem::GetParamValue(const CString& name) const {
    const CIndexParam* param = m_formula->GetParams().Lookup(name);
    return param ? param->value : NO_VALUE;
}

const std::vector<double>& CFormulaCalcItem::GetSeries(unsigned short fieldId) const {
    return m_source->GetSeries(fieldId);
}

double CFormulaCalcItem::GetCapital() {
    return m_source->GetCapital();
}

double CFormulaCalcItem::GetFinance(int id) {
    return m_source->GetFinance(id);
}

double CFormulaCalcItem::GetDynaInfo(int id) {
    return m_source->GetDynaInfo(id);
}
