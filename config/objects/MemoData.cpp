#include "config/objects/MemoData.h"

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {
constexpr char c_data[] = "//MemoData", c_marks[] = "//MemoMarks";
constexpr const char* c_fields[] = {"id",    "expression_num", "time",       "code",
                                    "price", "profit",         "memo_value", "main_memo"};

void AddFields(const TiXmlElement* item, CStringArray* out) {
    for (size_t i = 1; i < std::size(c_fields); ++i)
        out->Add(TextOf(item, c_fields[i]));
}

}  // namespace

int CQXMemoData::GetCommentList(CStringArray* out) {
    for (const TiXmlElement* comment : ChildrenOf(m_file->FindNode("//CommentList"), "Comment")) {
        const CString name = ShownText(comment, "name");
        if (!name.IsEmpty())
            out->Add(name);
    }
    return static_cast<int>(out->GetSize());
}

// Begins with the built-in phrases, which it hides from then on.
TiXmlElement* CQXMemoData::OwnComments() {
    if (TiXmlElement* own = m_file->FindNode("//CommentList", userLayer))
        return own;
    TiXmlElement* data = m_file->AddUserNode(c_data);
    const TiXmlElement* shipped = m_file->FindBuiltInNode("//CommentList");
    return shipped ? m_file->AddCopy(data, *shipped) : m_file->AddChild(data, "CommentList");
}

BOOL CQXMemoData::ModifyComment(CString name, BOOL add) {
    TiXmlElement* comments = OwnComments();
    if (add)
        WriteText(*m_file, m_file->AddChild(comments, "Comment"), "name", name, true);
    else
        m_file->RemoveNode(ChildShowing(comments, name));
    return m_file->Save();
}

TiXmlElement* CQXMemoData::Memos() {
    TiXmlElement* data = m_file->FindNode(c_data);
    return data ? data->FirstChildElement("Memo") : nullptr;
}

int CQXMemoData::GetMemoIds(CStringArray* out) {
    for (const TiXmlElement* item : ChildrenOf(Memos(), "MemoItem")) {
        if (!TextOf(item, "id").IsEmpty())
            out->Add(TextOf(item, "id"));
    }
    return static_cast<int>(out->GetSize());
}

int CQXMemoData::GetMemoItem(const CString& id, CStringArray* out) {
    if (const TiXmlElement* item = ChildWith(Memos(), "id", id))
        AddFields(item, out);
    return static_cast<int>(out->GetSize());
}

int CQXMemoData::GetMemoItems(CStringArray* out) {
    int count = 0;
    for (const TiXmlElement* item : ChildrenOf(Memos(), "MemoItem")) {
        if (TextOf(item, "id").IsEmpty())
            continue;
        AddFields(item, out);
        ++count;
    }
    return count;
}

int CQXMemoData::AddMemoItem(CStringArray* fields) {
    if (fields->GetSize() < static_cast<INT_PTR>(std::size(c_fields)))
        return 0;
    // Looked for by a path it would take a walk through all memos, for each of them.
    TiXmlElement* data = m_file->FirstOrNewChild(m_file->GetRootNode(userLayer), "MemoData");
    TiXmlElement* item = m_file->AddChild(m_file->FirstOrNewChild(data, "Memo"), "MemoItem");
    for (size_t i = 0; i < std::size(c_fields); ++i)
        m_file->SetNodeString(item, c_fields[i], (*fields)[i]);
    m_file->SaveSoon();
    return 0;
}

int CQXMemoData::ClearMemos() {
    if (TiXmlElement* memos = m_file->FindNode("//MemoData/Memo", userLayer)) {
        m_file->ClearChildren(memos);
        m_file->SaveSoon();
    }
    return 0;
}

BOOL CQXMemoData::AreMarksShown() {
    return m_file->GetInt(c_marks, "display", 1) != 0;
}

void CQXMemoData::ShowMarks(BOOL shown) {
    m_file->SetNodeInt(m_file->AddUserNode(c_marks), "display", shown);
    m_file->SaveSoon();
}
