/*
 * Loads the formula library by merging built-in formulas with the user's file, and writes the
 * user's changes back. Load joins both by index type and name, gives new names to the user's
 * formulas that clash with built-in ones, compiles the result and fills the store. Only then are
 * calls to renamed formulas rewritten, as that needs the filled store. All writing goes through
 * CFormulaDocument and is followed by a save.
 */
#include "formula/library/FormulaIndexFile.h"

#include <algorithm>

#include "config/core/Services.h"
#include "formula/compiler/FormulaCompiler.h"
#include "formula/compiler/FormulaScanner.h"

namespace {

constexpr int LIBRARY_RESOURCE = 138;
constexpr char INSTALLED_FILE[] = "system\\lmrsetting\\FormulaIndex.xml";
constexpr char USER_FILE[] = "system\\lmrsetting\\FormulaIndexUser.xml";

std::pair<int, CString> KeyOf(const CIndexFormula& formula) {
    return {formula.GetIndexType(), formula.GetName()};
}

// Of a built-in formula his file has the parameters only.
bool IsAnother(const CIndexFormula& own, const CIndexFormula& builtIn) {
    return !own.GetContent().IsEmpty() && own.GetContent() != builtIn.GetContent();
}

// A source that calls the other formula by "NAME.LINE".
CString WithNewName(const CString& source, const CString& oldName, const CString& newName) {
    CFormulaScanner scan;
    scan.SetSource(source);
    CString renamed;
    int copied = 0;
    while (scan.SkipBlanks() && !scan.AtEnd()) {
        const int start = scan.GetPosition() + 1;
        const char quote = scan.Peek();
        CString text;
        if (quote != '"' && quote != '\'') {
            // A name is taken whole and any other character singly, so that the scan moves on in
            // either case.
            if (scan.TakeName().IsEmpty())
                scan.Skip(1);
            continue;
        }
        // An unclosed quote ends the search; the rest of the source is appended unchanged.
        if (!scan.TakeQuoted(quote, text))
            break;
        text.MakeUpper();
        // The text is in upper case by now, so a call written in small letters is found too. The
        // point belongs to the comparison, or MA1 would also match MA10.
        if (quote == '"' && text.Left(oldName.GetLength() + 1) == oldName + ".") {
            renamed += source.Mid(copied, start - copied) + newName;
            copied = start + oldName.GetLength();
        }
    }
    return renamed + source.Mid(copied);
}

}  // namespace

bool CompileFormula(CIndexFormula& formula) {
    CFormulaCompiler compiler;
    compiler.SetIndexType(formula.GetIndexType()).SetParams(&formula.GetParams());
    compiler.SetSource(formula.GetContent());
    if (!compiler.Compile()) {
        const CFormulaError& error = *compiler.GetLastError();
        g_logger.Error("公式编译失败：%s 错误 %d %s 位置 %d-%d", formula.GetName(), error.id, error.GetText(),
                       error.start, error.end);
        // Drops the result of an earlier compilation, which would no longer fit the source.
        formula.SetCompiled(nullptr);
        return false;
    }
    formula.SetCompiled(compiler.Detach());
    return true;
}

CFormulaIndexFile::CFormulaIndexFile(CFormulaStore& store) {
    m_document.Load(LIBRARY_RESOURCE, INSTALLED_FILE, USER_FILE, 1);
    // Needed before Load: giving new names writes to the user's file, and GroupOf finds no place
    // for a formula while the types are empty.
    m_types = CFormulaDocument::ReadTypes(m_document, defaultLayer);
    Load(store);
}

void CFormulaIndexFile::Load(CFormulaStore& store) {
    Formulas formulas;
    for (const std::shared_ptr<CIndexFormula>& formula : CFormulaDocument::ReadFormulas(m_document, defaultLayer))
        formulas.emplace(KeyOf(*formula), formula);
    std::vector<std::shared_ptr<CIndexFormula>> nameless;
    for (const std::shared_ptr<CIndexFormula>& own : CFormulaDocument::ReadFormulas(m_document, userLayer)) {
        // The lookup creates an empty entry for an unknown key, which the first branch fills. A
        // later formula of the user's with the same key replaces an earlier one.
        std::shared_ptr<CIndexFormula>& formula = formulas[KeyOf(*own)];
        if (!formula || !formula->IsSystem())
            formula = own;
        else if (IsAnother(*own, *formula))
            nameless.push_back(own);
        else
            formula->TakeParamValues(own->GetParams());
    }
    // Must wait until all of the user's formulas are entered, or a new name could be one that a
    // later formula already has.
    GiveNewNames(nameless, formulas);

    std::vector<std::shared_ptr<CIndexFormula>> sorted;
    for (const auto& [key, formula] : formulas)
        sorted.push_back(formula);
    // Names that differ only in case keep the order of the map, by index type first.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const auto& a, const auto& b) { return a->GetName().CompareNoCase(b->GetName()) < 0; });
    for (const std::shared_ptr<CIndexFormula>& formula : sorted) {
        // The user can repair his own one in the editor; a built-in one that fails is of no use.
        if (CompileFormula(*formula) || !formula->IsSystem())
            store.Add(formula);
    }
    for (const Renamed& renamed : m_renamed) {
        if (renamed.formula->GetIndexType() == INDEX_TECHNICAL)  // the only ones that others can call
            FollowNewName(store, renamed.oldName, renamed.formula->GetName());
    }
}

void CFormulaIndexFile::GiveNewNames(const std::vector<std::shared_ptr<CIndexFormula>>& nameless, Formulas& formulas) {
    for (const std::shared_ptr<CIndexFormula>& own : nameless) {
        const CString oldName = own->GetName();
        // Each number is appended to the original name: if MA and MA2 are taken, MA3 comes next,
        // not MA23. The built-in formula keeps its entry under the old name.
        for (int number = 2; formulas.contains(KeyOf(*own)); ++number)
            own->SetName(oldName + std::to_string(number).c_str());
        formulas[KeyOf(*own)] = own;
        m_renamed.push_back({oldName, own});
    }
    // The file gets the new names as well, so the same clash does not come up at the next start.
    for (const Renamed& renamed : m_renamed)
        UpdateIndexItem(renamed.oldName, *renamed.formula);
}

void CFormulaIndexFile::FollowNewName(CFormulaStore& store, const CString& oldName, const CString& newName) {
    const std::lock_guard lock(store);
    for (CIndexFormula* formula : store.GetAll()) {
        const CString source = WithNewName(formula->GetContent(), oldName, newName);
        // Built-in sources stay as they are, and formulas without such a call are neither compiled
        // nor saved again.
        if (formula->IsSystem() || source == formula->GetContent())
            continue;
        formula->SetContent(source);
        CompileFormula(*formula);
        SaveIndexItem(*formula);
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
    // Write replaces only an item with the present name, so after a renaming the old one would
    // remain in the file.
    if (oldName != formula.GetName())
        document.Remove(oldName, formula.GetIndexType());
    document.Write(formula, false);
    SaveFile();
}

void CFormulaIndexFile::DeleteIndexItem(const CIndexFormula& formula) {
    if (CFormulaDocument(m_document, m_types).Remove(formula.GetName(), formula.GetIndexType()))
        SaveFile();
}
