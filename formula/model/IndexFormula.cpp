/*
 * Copies, compares and updates formulas whose data sits in one Fields value, so that a whole
 * formula can be taken or replaced in one step under its lock. Cloning and updating both start
 * from GetFields, a snapshot of the source. Parameters are matched by position when values are set
 * or compared, but by name when they are taken over from another formula.
 */
#include "formula/model/IndexFormula.h"

#include <algorithm>

#include "formula/model/FormulaText.h"

namespace {

// Two decimals: what the library keeps of a number is what the title shows.
CString NumberText(double value) {
    CString text;
    text.Format("%.2f", value);
    return TrimNumberText(text);
}

}  // namespace

// The copy has parameters of its own, while the compiled form is shared; that works because it is
// held as const.
CIndexFormula::Fields CIndexFormula::GetFields() const {
    const std::lock_guard lock(m_lock);
    return m;
}

CString CIndexFormula::GetTitle() const {
    CString title = m.name;
    // Values 12 and 26.5 give (12,26.5) after the name; without parameters there are no brackets.
    for (int i = 0; i < m.params.GetCount(); ++i)
        title += (i == 0 ? "(" : ",") + NumberText(m.params.GetAt(i)->value);
    if (m.params.GetCount() > 0)
        title += ")";
    return title;
}

std::shared_ptr<CIndexFormula> CIndexFormula::Clone() const {
    auto copy = std::make_shared<CIndexFormula>();
    copy->m = GetFields();
    return copy;
}

void CIndexFormula::CopyFrom(const CIndexFormula& source) {
    // The snapshot is taken before this formula's own lock, so the two locks are not held together
    // here and two formulas copying each other cannot block one another.
    Fields fields = source.GetFields();
    const std::lock_guard lock(m_lock);
    m = std::move(fields);
}

// A new index type or compiled form is taken over, too, but sets no bit in the result.
DWORD CIndexFormula::UpdateFrom(const CIndexFormula& edited) {
    Fields to = edited.GetFields();
    const std::lock_guard lock(m_lock);
    DWORD changes = 0;
    const auto compare = [&changes](bool same, DWORD change) { changes |= same ? 0 : change; };
    compare(m.name == to.name, CHANGE_NAME);
    compare(m.description == to.description, CHANGE_DESCRIPTION);
    compare(m.password == to.password, CHANGE_PASSWORD);
    compare(m.style == to.style, CHANGE_STYLE);
    compare(m.formulaType == to.formulaType, CHANGE_GROUP);
    // Both texts describe the axis, so a change in either one or both gives a single bit.
    compare(m.displayCoordinate == to.displayCoordinate && m.specialY == to.specialY, CHANGE_COORDINATE);
    compare(m.paramTip == to.paramTip, CHANGE_PARAM_TIP);
    compare(m.usage == to.usage, CHANGE_USAGE);
    compare(m.content == to.content, CHANGE_CONTENT);
    compare(SameParams(m.params, to.params), CHANGE_PARAMS);
    // Must follow the comparisons, which need the old fields. Pointers to the former parameters
    // should not be used after this.
    m = std::move(to);
    return changes;
}

bool CIndexFormula::SetParamValues(const std::vector<double>& values) {
    const std::lock_guard lock(m_lock);
    // Three values for two parameters set two; one value for two parameters leaves the second as
    // it was.
    const int count = std::min(m.params.GetCount(), static_cast<int>(values.size()));
    for (int i = 0; i < count; ++i)
        m.params.GetAt(i)->value = values[i];
    return count > 0;
}

void CIndexFormula::TakeParamValues(const CIndexParams& from) {
    const std::lock_guard lock(m_lock);
    for (int i = 0; i < m.params.GetCount(); ++i) {
        CIndexParam& param = *m.params.GetAt(i);
        const CIndexParam* other = from.Lookup(param.name);
        if (!other)
            continue;
        // Worked out before the assignment below overwrites the limits: 1 to 100 here and 5 to 200
        // there become 1 to 200.
        const double min = std::min(param.min, other->min), max = std::max(param.max, other->max);
        param = *other;
        param.min = min;  // wider limits of a newer version hold for older values, too
        param.max = max;
    }
}

// Order counts, and numbers must be exactly equal: the same parameters in another order are a
// difference.
bool SameParams(const CIndexParams& a, const CIndexParams& b) {
    if (a.GetCount() != b.GetCount())
        return false;
    for (int i = 0; i < a.GetCount(); ++i) {
        if (*a.GetAt(i) != *b.GetAt(i))
            return false;
    }
    return true;
}
