/*
 * Keeps small settings in the XML document behind m_file: lead codes, server update dates,
 * independent trade lists and button statuses. Getters copy attributes out; setters work on the
 * user's nodes, creating them where needed. Trade methods go through TradeList or the same list
 * path, and a rewritten list has no default until SetDefaultIndependentTrade is called. Of the
 * setters here, the button status one is alone in calling Save itself.
 */
#include "config/objects/Miscellany.h"

#include "common/CodeInfo.h"
#include "helpers/text/Elements.h"

namespace {

constexpr char c_dates[] = "//Miscellany/ServerUpdateDate";
constexpr char c_trades[] = "//Miscellany/IndependentTrade/List";
constexpr char c_hide[] = "//ClickHideButtons";

}  // namespace

// Appends without clearing, and the result is the vector's size: with 2 entries already in out and
// 3 leads in the document, it is 5.
int CQxMiscellany::GetLeadList(std::vector<common::CodeID>* out) {
    for (const TiXmlElement* stock : ChildrenOf(m_file->FindNode("//Miscellany/Lead")))
        out->push_back(CodeIDFromCodeInfo(
            CodeInfo::FromText(static_cast<uint16_t>(IntOf(stock, "codeType")), TextOf(stock, "code"))));
    return static_cast<int>(out->size());
}

int CQxMiscellany::GetIsDisplayLead() {
    return m_file->GetInt("//Miscellany/IsDisplayLead", "value", 1);
}

void CQxMiscellany::SetIsDisplayLead(int show) {
    m_file->SetInt("//Miscellany/IsDisplayLead", "value", show);
}

// An empty attribute and a missing server element give the same answer, 0, and out is then empty.
int CQxMiscellany::GetServerUpdateDate(const CString& type, const CString& attribute, CString* out) {
    *out = m_file->GetString(c_dates + CString("/server"), attribute, "", "type", type);
    return !out->IsEmpty();
}

bool CQxMiscellany::SetServerUpdateDate(const CString& type, const CString& attribute, const CString& value) {
    // Looks in the user's layer, so the change is made to the user's own dates.
    TiXmlElement* dates = m_file->FindNode(c_dates, userLayer);
    if (!dates)
        dates = m_file->AddChild(m_file->AddUserNode("//Miscellany"), "ServerUpdateDate");
    TiXmlElement* server = ChildWith(dates, "type", type);
    if (!server) {
        server = m_file->AddChild(dates, "server");
        // The type must be stored on the new element, as the next call finds it by that attribute
        // instead of adding a second one.
        m_file->SetNodeString(server, "type", type);
    }
    return m_file->SetNodeString(server, attribute, value);
}

// The value comes before the attribute name here, while RemoveUserNode takes them the other way
// round.
int CQxMiscellany::RemoveServerUpdateDate(const CString& keyValue, const CString& keyAttribute) {
    return m_file->RemoveUserNode(c_dates + CString("/server"), keyAttribute, keyValue);
}

TiXmlElement* CQxMiscellany::TradeList(int type) {
    return m_file->FindNodeByInt(c_trades, "type", type, userLayer);
}

bool CQxMiscellany::GetDefaultIndependentTrade(int type, CString* name, CString* path, int* cellID) {
    // The out parameters keep their old values when no item is marked "1".
    const TiXmlElement* item = ChildWith(TradeList(type), "default", "1");
    if (!item)
        return false;
    *name = TextOf(item, "name");
    *path = TextOf(item, "path");
    *cellID = IntOf(item, "cellID");
    return true;
}

// One pass both clears the old default and marks the new one. The result says whether the list
// exists, not whether the name was in it; an unmatched name leaves no default.
bool CQxMiscellany::SetDefaultIndependentTrade(int type, const CString& name) {
    TiXmlElement* list = TradeList(type);
    for (TiXmlElement* item : ChildrenOf(list, "Item"))
        m_file->SetNodeInt(item, "default", TextOf(item, "name").CompareNoCase(name) == 0);
    return list != nullptr;
}

int CQxMiscellany::GetIndependentTradeList(int type, CStringArray* names, CStringArray* paths, CUIntArray* cellIDs) {
    for (const TiXmlElement* item : ChildrenOf(TradeList(type), "Item")) {
        names->Add(TextOf(item, "name"));
        paths->Add(TextOf(item, "path"));
        cellIDs->Add(static_cast<UINT>(IntOf(item, "cellID")));
    }
    // Counts what the array held before the call too, since items are appended.
    return static_cast<int>(names->GetSize());
}

bool CQxMiscellany::SetIndependentTradeList(int type, const CStringArray& names, const CStringArray& paths,
                                            const CUIntArray& cellIDs) {
    // Checked before anything is cleared, so a refused call leaves the stored list as it was.
    // Surplus paths or ids are ignored.
    if (paths.GetSize() < names.GetSize() || cellIDs.GetSize() < names.GetSize())
        return false;
    TiXmlElement* list = m_file->GetOrCreateUserNode(c_trades, "type", std::to_string(type).c_str());
    if (!list)
        return false;
    // The call replaces the list rather than adding to it.
    m_file->ClearChildren(list);
    for (INT_PTR i = 0; i < names.GetSize(); ++i) {
        TiXmlElement* item = m_file->AddChild(list, "Item");
        m_file->SetNodeString(item, "name", names[i]);
        m_file->SetNodeString(item, "path", paths[i]);
        m_file->SetNodeInt(item, "cellID", static_cast<int>(cellIDs[i]));
        m_file->SetNodeInt(item, "default", 0);
    }
    return true;
}

bool CQxMiscellany::SetIndependentTradePath(int type, const CString& name, const CString& path) {
    // Changes the first item whose name matches without regard to case.
    for (TiXmlElement* item : ChildrenOf(TradeList(type), "Item")) {
        if (TextOf(item, "name").CompareNoCase(name) == 0)
            return m_file->SetNodeString(item, "path", path);
    }
    return false;
}

CString CQxMiscellany::GetClickHideButtonStatus(const CString& button) {
    // The button's name is used as an element name in the path: "Foo" is looked up as
    // "//ClickHideButtons//Foo".
    return m_file->GetString(c_hide + CString("//") + button, "status");
}

void CQxMiscellany::SetClickHideButtonStatus(const CString& button, const CString& status) {
    // If SetString fails, the button's element is added under the user's node and the status is
    // set there.
    if (!m_file->SetString(c_hide + CString("//") + button, "status", status))
        m_file->SetNodeString(m_file->AddChild(m_file->AddUserNode(c_hide), button), "status", status);
    m_file->Save();
}
