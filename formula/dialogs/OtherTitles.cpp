/*
 * Finds the references to other formulas' lines in a compiled formula and reports those that
 * charts show under another title. AddOtherTitles walks the operand trees, arguments included, and
 * TitleOf asks a temporary calculator for the title that results from the call's own parameters.
 */
#include "formula/dialogs/OtherTitles.h"

#include "diagram/foundation/TechLineData.h"
#include "formula/service/FormulaCore.h"
#include "platform/text/Language.h"

namespace {

// As a chart with the call's parameters shows it; empty when it shows none.
CString TitleOf(const COperateNodeElement& call, CFormulaCore& core) {
    const CString& formula = call.element.text;
    std::vector<double> params;
    // The first argument names the line; the parameters begin with the third.
    for (size_t i = 2; i < call.element.args.size(); ++i)
        params.push_back(call.element.args[i]->element.value);
    IFormulaCalc* calc = core.CreateFormulaCalc(nullptr);
    calc->AddIndex(formula, INDEX_TECHNICAL, params);
    std::vector<CTechLineData> lines(calc->GetLineCount(formula, INDEX_TECHNICAL));
    std::vector<CTechLineData*> records;
    // The calculator fills the lines through these pointers, so the vector must not grow from here
    // on.
    for (CTechLineData& line : lines)
        records.push_back(&line);
    calc->GetLineInfo(formula, INDEX_TECHNICAL, &records);
    core.ReleaseFormulaCalc(calc);
    for (const CTechLineData& line : lines) {
        if (line.flags & TECHLINE_OUTPUT && line.statement.CompareNoCase(call.element.args[0]->element.text) == 0)
            return line.name;
    }
    return {};
}

void AddOtherTitles(const COperateNodeElement* node, CFormulaCore& core, CString& texts) {
    if (!node)
        return;
    AddOtherTitles(node->left.get(), core, texts);
    AddOtherTitles(node->right.get(), core, texts);
    for (const CNodePtr& arg : node->element.args)
        AddOtherTitles(arg.get(), core, texts);
    if (node->op != OP_REFERENCE)
        return;
    const CString& line = node->element.args[0]->element.text;
    const CString title = TitleOf(*node, core);
    if (title.IsEmpty() || title.CompareNoCase(line) == 0)
        return;
    const CString text = "\r\n" + text::InUsersCharacters("%s.%s 在图中显示为 %s", node->element.text, line, title);
    // Comparing with the line break at the end matches whole entries only: one ending in MA6 is
    // not mistaken for one ending in MA60.
    if ((texts + "\r\n").Find(text + "\r\n") < 0)
        texts += text;
}

}  // namespace

CString OtherTitles(const CIndexFormula& formula, CFormulaCore& core) {
    const std::shared_ptr<const CVariableTable> table = formula.GetCompiled();
    CString texts;
    // Without a compiled table the loop does not run and the result is empty.
    for (int i = 0; table && i < table->GetCount(); ++i)
        AddOtherTitles(table->GetAt(i)->root.get(), core, texts);
    return texts;
}
