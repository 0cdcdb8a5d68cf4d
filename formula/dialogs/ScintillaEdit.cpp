/*
 * Drives a code editing control by window messages: Ask sends numbers, Tell sends a text, and the
 * other methods are built on the two. ApplySettings must run before tips can show, since it keeps
 * the core that knows them; it also sets the lexer, the colours and the line number margin. A
 * typed character goes to OnCharAdded, which may offer function names. A position goes to
 * ShowCallTip, which finds the word there and shows its tip, wrapped to a fixed width.
 */
#include "formula/dialogs/ScintillaEdit.h"

#include <algorithm>
#include <map>

#include "formula/compiler/FormulaScanner.h"
#include "formula/compiler/FunctionTable.h"
#include "formula/model/FormulaText.h"
#include "formula/service/FormulaCore.h"
#include "platform/codeedit/CodeEdit.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_dwellMilliseconds = 1000;
constexpr int c_tipWidth = 600;
constexpr int c_wordCharactersOnly = 1;
constexpr COLORREF c_caret = RGB(91, 143, 224);  // can be seen on any ground that the user may choose

int StyleOf(int colorItem) {
    using Item = CFormulaColorItem;
    using namespace codeedit;
    static const std::map<int, int> styles = {
        {Item::Text, StyleText},       {Item::Number, StyleNumber},         {Item::Operator, StyleOperator},
        {Item::Comment, StyleComment}, {Item::Function, StyleFunction},     {Item::Indicator, StyleIndicator},
        {Item::String, StyleString},   {Item::LineNumber, StyleLineNumber}, {Item::Background, StyleDefault}};
    // An id without an entry makes at() throw. CallTip is one, so ApplySettings deals with it
    // before it asks for a style.
    return styles.at(colorItem);
}

// Also in a source that does not compile yet.
bool DefinesLine(const CString& source, const CString& name) {
    // Goes through the source piece by piece, so that a name within quotes does not count. A name
    // with a colon behind it does, whatever its case and with blanks between or not: both "ABC:"
    // and "abc :=" define ABC.
    CFormulaScanner scan;
    scan.SetSource(source);
    while (scan.SkipBlanks() && !scan.AtEnd()) {
        const char first = scan.Peek();
        CString text;
        if ((first == '"' || first == '\'') && scan.TakeQuoted(first, text))
            continue;
        // An empty name means that something else stands here; stepping over one character keeps
        // the loop from standing still.
        text = scan.TakeName();
        if (text.IsEmpty())
            scan.Skip(1);
        else if (text.CompareNoCase(name) == 0 && scan.SkipBlanks() && scan.Peek() == ':')
            return true;
    }
    return false;
}

}  // namespace

CScintillaEdit::CScintillaEdit() {
    codeedit::Register();
}

int CScintillaEdit::Ask(UINT message, int first, int second) const {
    return static_cast<int>(SendMessage(message, first, second));
}

int CScintillaEdit::Tell(UINT message, int first, const CString& text) const {
    // SendMessage comes back when the control has dealt with the message, so the text need not
    // outlive the call.
    return static_cast<int>(SendMessage(message, first, reinterpret_cast<LPARAM>(text.GetString())));
}

void CScintillaEdit::ApplySettings(CFormulaCore& core) {
    m_core = &core;
    Ask(codeedit::SetMarginWidth, 1, 0);
    Ask(codeedit::SetMarginWidth, 2, 0);
    Ask(codeedit::SetDwellTime, c_dwellMilliseconds);
    Ask(codeedit::SetCaretFore, c_caret);
    Ask(codeedit::SetLexer, codeedit::c_formulaLexer);
    Tell(codeedit::SetKeywords, 0, CFunctionTable::Get().GetKeywords());

    const EditorSettings settings = core.GetSettings().Get();
    m_completes = settings.displayFunTip;
    m_showsLineNumbers = settings.displayLineNum;
    FitLineNumbers();
    for (const CFormulaColorItem& item : settings.colors) {
        if (item.id == CFormulaColorItem::CallTip) {
            Ask(codeedit::CallTipSetFore, item.fore);
            Ask(codeedit::CallTipSetBack, item.back);
            continue;
        }
        // Of the Background item only the ground is used; the text colour of StyleDefault stays as
        // it is.
        if (item.id != CFormulaColorItem::Background)
            Ask(codeedit::StyleSetFore, StyleOf(item.id), item.fore);
        Ask(codeedit::StyleSetBack, StyleOf(item.id), item.back);
    }
}

void CScintillaEdit::FitLineNumbers() {
    const int digits = static_cast<int>(std::to_string(Ask(codeedit::GetLineCount)).size());
    // Room for the digits of the line count, two more and 4 pixels: with 120 lines and a "9" of 7
    // pixels that is (3 + 2) * 7 + 4 = 39. A width of 0 hides the margin.
    const int width = (digits + 2) * Tell(codeedit::TextWidth, codeedit::StyleLineNumber, "9") + 4;
    Ask(codeedit::SetMarginWidth, 0, m_showsLineNumbers ? width : 0);
}

CString CScintillaEdit::GetText() const {
    return GetTextRange(0, Ask(codeedit::GetLength));
}

int CScintillaEdit::FindForeign() const {
    return Ask(codeedit::FindForeign);
}

CString CScintillaEdit::GetTextRange(int start, int end) const {
    if (end <= start)
        return {};
    // One byte more than the span, for the zero that the control writes behind the text.
    std::string text(end - start + 1, 0);
    codeedit::TextRange range{start, end, text.data()};
    SendMessage(codeedit::GetTextRange, 0, reinterpret_cast<LPARAM>(&range));
    return text.c_str();
}

void CScintillaEdit::SetText(const CString& text) {
    Tell(codeedit::SetText, 0, text);
    FitLineNumbers();
}

void CScintillaEdit::ReplaceSel(const CString& text) {
    Tell(codeedit::ReplaceSel, 0, text);
}

void CScintillaEdit::SetSel(int start, int end) {
    Ask(codeedit::SetSel, start, end);
}

void CScintillaEdit::SetReadOnly(bool readOnly) {
    Ask(codeedit::SetReadOnly, readOnly);
}

void CScintillaEdit::OnCharAdded(int character, const std::vector<CIndexParam>& params) {
    // Characters below 0x80 must be able to stand in a name; those above pass without this test,
    // as they would not fit the cast to char.
    if (!m_completes || (character < 0x80 && !IsIdentChar(static_cast<char>(character))))
        return;
    const int caret = Ask(codeedit::GetCurrentPos);
    const int start = Ask(codeedit::WordStartPosition, caret, c_wordCharactersOnly);
    const CString typed = GetTextRange(start, caret);
    CString names;
    if (typed.IsEmpty() || !CFunctionTable::Get().MatchPrefix(typed, names))
        return;
    // The list depends on what stands before the caret, the check on the whole word: with the
    // caret behind MA in MAX, typed is "MA" and word is "MAX".
    const CString word = GetTextRange(start, Ask(codeedit::WordEndPosition, caret, c_wordCharactersOnly));
    const auto isWord = [&word](const CIndexParam& param) { return param.name.CompareNoCase(word) == 0; };
    // Enter would put a function in the place of the formula's own name, also from the list of a shorter word.
    if (std::ranges::any_of(params, isWord) || DefinesLine(GetText(), word))
        Ask(codeedit::AutoCCancel);
    else
        Tell(codeedit::AutoCShow, typed.GetLength(), names);
}

void CScintillaEdit::ShowCallTip(int position) {
    if (!m_core || position < 0)
        return;
    // The end is found first and the start is sought from there, so a position within a word gives
    // the whole word, and one just behind a word gives that word.
    const int end = Ask(codeedit::WordEndPosition, position, c_wordCharactersOnly);
    CString word = GetTextRange(Ask(codeedit::WordStartPosition, end, c_wordCharactersOnly), end);
    CString tip;
    // Asked in capitals, so that "ma" and "MA" get the same tip.
    if (!word.IsEmpty() && m_core->GetFunctionTip(word.MakeUpper(), tip))
        Tell(codeedit::CallTipShow, position, WrapCallTip(tip));
}

void CScintillaEdit::ShowCallTipAtCaret() {
    const int caret = Ask(codeedit::GetCurrentPos);
    // Just behind a bracket the tip is for the name before it: in "MA(" the caret is at 3, so
    // position 2 is passed on, where the word from 0 to 2 ends.
    ShowCallTip(caret > 0 && GetTextRange(caret - 1, caret) == "(" ? caret - 1 : caret);
}

void CScintillaEdit::HideCallTip() {
    Ask(codeedit::CallTipCancel);
}

// Breaks each line of the tip at c_tipWidth pixels. The character that passes the limit still
// belongs to the line, which may thus be slightly wider; it also means that each turn takes at
// least one character, so the loop comes to an end.
CString CScintillaEdit::WrapCallTip(const CString& tip) {
    CClientDC dc(GetParent());
    CString wrapped;
    for (CString line : SplitString(tip, "\r\n")) {
        // An empty line adds nothing, so blank lines of the tip disappear.
        while (!line.IsEmpty()) {
            int length = 0;
            while (length < line.GetLength() && dc.GetTextExtent(line.Left(length)).cx <= c_tipWidth)
                length += static_cast<int>(text::CharBytes(line.GetString() + length));
            wrapped += (wrapped.IsEmpty() ? "" : "\n") + line.Left(length);
            line = line.Mid(length);
        }
    }
    return wrapped;
}
