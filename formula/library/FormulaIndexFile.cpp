#include "formula/library/FormulaIndexFile.h"

#include <algorithm>
#include <map>

#include "config/core/Services.h"
#include "formula/compiler/FormulaCompiler.h"

namespace {

constexpr int LIBRARY_RESOURCE = 138;
constexpr char INSTALLED_FILE[] = "system\\lmrsetting\\FormulaIndex.xml";
constexpr char USER_FILE[] = "system\\lmrsetting\\FormulaIndexUser.xml";

}  // namespace

bool CompileFormula(CIndexFormula& formula) {
    CFormulaCompiler compiler;
    compiler.SetIndexType(formula.GetIndexType()).SetParams(&formula.GetParams());
    compiler.SetSource(formula.GetContent());
    if (!compiler.Compile()) {
        const CFormulaError& error = *compiler.GetLastError();
        g_logger.Error("公式编译失败：%s 错误 %d %s 位置 %d-%d", formula.GetName(), error.id, error.GetText(),
                       error.start, error.end);
        formula.SetCompiled(nullptr);
        return false;
    }
    formula.SetCompiled(compiler.Detach());
    return true;
}

CFormulaIndexFile::CFormulaIndexFile(CFormulaStore& store) {
    m_document.Load(LIBRARY_RESOURCE, INSTALLED_FILE, USER_FILE, 1);
    m_types = CFormulaDocument::ReadTypes(m_document, defaultLayer);
    Load(store);
}

void CFormulaIndexFile::Load(CFormulaStore& store) {
    std::map<std::pair<int, CString>, std::shared_ptr<CIndexFormula>> formulas;
    const auto keyOf = [](const CIndexFormula& formula) {
        return std::pair(formula.GetIndexType(), formula.GetName());
    };
    for (const std::shared_ptr<CIndexFormula>& formula : CFormulaDocument::ReadFormulas(m_document, defaultLayer))
        formulas.emplace(keyOf(*formula), formula);
    for (const std::shared_ptr<CIndexFormula>& own : CFormulaDocument::ReadFormulas(m_document, userLayer)) {
        std::shared_ptr<CIndexFormula>& formula = formulas[keyOf(*own)];
        if (formula && formula->IsSystem())
            formula->TakeParamValues(own->GetParams());
        else
            formula = own;
    }

    std::vector<std::shared_ptr<CIndexFormula>> sorted;
    for (const auto& [key, formula] : formulas)
        sorted.push_back(formula);
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const auto& a, const auto& b) { return a->GetName().CompareNoCase(b->GetName()) < 0; });
    for (const std::shared_ptr<CIndexFormula>& formula : sorted) {
        // The user can repair his own one in the editor; a built-in one that fails is of no use.
        if (CompileFormula(*formula) || !formula->IsSystem())
            store.Add(formula);
    }
}

void CFormulaIndexFile::SaveFile() {
    if (!m_document.Save())
        g_logger.Error("公式文件保存失败：%s", USER_FILE);
}

void CFormulaIndexFile::SaveIndexItem(const CIndexFormula& formula) {
    UpdateIndexItem(formula.GetName(), formula);
}

void CFormulaIndexFile::UpdateIndexItem(const CString& oldName, const CIndexFormula& formula) {
    CFormulaDocument document(m_document, m_types);
    if (oldName != formula.GetName())
        document.Remove(oldName, formula.GetIndexType());
    document.Write(formula, false);
    SaveFile();
}

void CFormulaIndexFile::DeleteIndexItem(const CIndexFormula& formula) {
    if (CFormulaDocument(m_document, m_types).Remove(formula.GetName(), formula.GetIndexType()))
        SaveFile();
}
