/*
 * Holds the user's code marks in a map by code and writes them to the user layer of the settings
 * file. Setting or removing a mark changes the map and saves the whole of it at once; Reload goes
 * the other way and fills the map from the file.
 */
#include "config/core/UserDataCfg.h"

#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_textMark = -1;

// In plain text the parser drops blanks at the start and all but one between words.
TiXmlText NoteNode(const CString& note) {
    TiXmlText node(note);
    // CDATA keeps the blanks but cannot contain its own end sign, so a note with "]]>" goes in as
    // plain text.
    node.SetCDATA(note.Find("]]>") < 0);
    return node;
}

}  // namespace

CQxUserDataCfg::CQxUserDataCfg(CConfigBase* file) : CConfigObject(file) {
    ReadMarks();
}

void CQxUserDataCfg::ReadMarks() {
    for (const TiXmlElement* element : ChildrenOf(m_file->GetRootNode(userLayer))) {
        auto mark = std::make_unique<QxCodeMark>();
        mark->type = IntOf(element, "type");
        text::Copy(mark->code, TextOf(element, "code").Str());
        if (mark->type == c_textMark)
            mark->text = element->GetText();
        // When two elements have the same code, the later one wins.
        m_marks[mark->code] = std::move(mark);
    }
}

int CQxUserDataCfg::Save() {
    TiXmlElement* root = m_file->GetRootNode(userLayer);
    // The map holds the full list, so without clearing, a second save would add the marks again.
    m_file->ClearChildren(root);
    for (const auto& [code, mark] : m_marks) {
        TiXmlElement* element = m_file->AddChild(root, "mark");
        m_file->SetNodeString(element, "code", code);
        m_file->SetNodeInt(element, "type", mark->type);
        if (mark->type == c_textMark && !mark->text.IsEmpty())
            m_file->AddCopy(element, NoteNode(mark->text));
    }
    return m_file->Save();
}

QxCodeMark* CQxUserDataCfg::GetCodeMark(const char* code) {
    const auto found = m_marks.find(code);
    return found == m_marks.end() ? nullptr : found->second.get();
}

int CQxUserDataCfg::RemoveCodeMark(const CString& code) {
    m_marks.erase(code);
    return Save();
}

int CQxUserDataCfg::SetCodeMark(const QxCodeMark* mark) {
    // A known mark is overwritten in place, so a pointer from GetCodeMark stays good and shows the
    // new values.
    auto& own = m_marks[mark->code];
    if (!own)
        own = std::make_unique<QxCodeMark>();
    *own = *mark;
    return Save();
}

void CQxUserDataCfg::Reload() {
    // Frees the records; pointers from GetCodeMark end here.
    m_marks.clear();
    m_file->Reload();
    ReadMarks();
    m_file->SetModified();  // tells the windows that show marks to read them again
}
