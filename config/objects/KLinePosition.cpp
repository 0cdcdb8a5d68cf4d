/*
 * Stores the pane layout of two charts as a flat list: the names in a pane, then a control item
 * with its height ratio. A reader takes turns between GetPaneNames and GetNextPaneRatio, which
 * share one position; a writer uses SetPaneNames and AddPaneRatio in the same order. A number for
 * each account is kept as well, all of them joined in one attribute.
 */
#include "config/objects/KLinePosition.h"

#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_control[] = "POSCTROL";  // closes a pane and holds its share of the height
constexpr char c_exright[] = "//ExrightType";

// "-" and ":" separate the stored entries; "%" begins an escape.
std::string Escaped(const std::string& key) {
    // The key "a-b:c" becomes "a%2Db%3Ac", which the later splitting cannot cut. Escaping "%" too
    // keeps "a%2Db" distinct from "a-b".
    std::string out;
    // Moves by whole characters, so a multi-byte one is copied in one piece.
    for (const char* at = key.c_str(); *at; at = text::NextChar(at)) {
        if (*at == '-' || *at == ':' || *at == '%')
            out += text::FormatText("%%%02X", {static_cast<int>(*at)});
        else
            out.append(at, text::CharBytes(at));
    }
    return out;
}

}  // namespace

TiXmlElement* CQXLinePositionCtrl::Chart(int type, bool create) {
    // Other types give null, which makes SetPaneNames and AddPaneRatio write nothing.
    if (type != 1 && type != 2)
        return nullptr;
    const char* path = type == 1 ? "//Fenshi" : "//KLine";
    return create ? m_file->AddUserNode(path, "type", std::to_string(type).c_str()) : m_file->FindNode(path);
}

int CQXLinePositionCtrl::GetPaneNames(int type, CStringArray* out, BOOL restart) {
    if (restart)
        m_position = 0;
    const auto items = ChildrenOf(Chart(type, false));
    // Stops at the control item without passing it. With A, B, POSCTROL, C, POSCTROL the first
    // call adds A and B and stops at 2; GetNextPaneRatio then moves to 3, where C is next.
    for (; m_position < items.size() && TextOf(items[m_position], "name") != c_control; ++m_position)
        out->Add(TextOf(items[m_position], "name"));
    return static_cast<int>(out->GetSize());
}

float CQXLinePositionCtrl::GetNextPaneRatio(int type) {
    const auto items = ChildrenOf(Chart(type, false));
    // Names not read yet are skipped. When no control item is left the answer is 0 and the
    // position stays.
    for (size_t i = m_position; i < items.size(); ++i) {
        if (TextOf(items[i], "name") != c_control)
            continue;
        m_position = i + 1;
        return static_cast<float>(std::atof(TextOf(items[i], "ratio")));
    }
    return 0;
}

int CQXLinePositionCtrl::SetPaneNames(int type, const CStringArray* names, BOOL clear, BOOL save) {
    TiXmlElement* chart = Chart(type, true);
    if (!chart)
        return 0;
    // Clear just for the first pane: later calls must append behind the control item of the pane
    // before.
    if (clear)
        m_file->ClearChildren(chart);
    for (const CString& name : *names)
        m_file->SetNodeString(m_file->AddChild(chart, "Item"), "name", name);
    // AddPaneRatio makes no Save call of its own, so ratios added after this wait for another
    // save.
    if (save)
        m_file->Save();
    return 0;
}

int CQXLinePositionCtrl::AddPaneRatio(int type, float ratio) {
    if (TiXmlElement* chart = Chart(type, true)) {
        TiXmlElement* item = m_file->AddChild(chart, "Item");
        m_file->SetNodeString(item, "name", c_control);
        m_file->SetNodeString(item, "ratio", text::FormatText("%.3f", {ratio}).c_str());
    }
    return 0;
}

void CQXLinePositionCtrl::SetOption(const char* path, const char* attribute, const char* value) {
    m_file->SetNodeString(m_file->AddUserNode(path), attribute, value);
}

void CQXLinePositionCtrl::GetKLineShape(CString* out) {
    *out = m_file->GetString("//KLineShape", "value");
    if (out->IsEmpty())
        *out = "1";
}

// "u1:0-u2:2", by escaped account key.
std::map<std::string, std::string> CQXLinePositionCtrl::ReadExrightTypes() {
    std::map<std::string, std::string> types;
    for (const std::string& entry : text::Split(m_file->GetString(c_exright, "value").Str(), "-")) {
        const std::vector<std::string> parts = text::Split(entry, ":");
        // Broken entries are dropped, and since SetExrightType rewrites the attribute from this
        // map, they vanish from the file then. Of two entries with one key the later wins.
        if (parts.size() == 2 && !parts[0].empty() && !parts[1].empty())
            types[parts[0]] = parts[1];
    }
    return types;
}

void CQXLinePositionCtrl::SetExrightType(int type) {
    const std::string key = m_accountKey();
    // Nothing is stored while nobody is logged in.
    if (key.empty())
        return;
    auto types = ReadExrightTypes();
    types[Escaped(key)] = std::to_string(type);
    std::string joined;
    for (const auto& [account, value] : types)
        joined += (joined.empty() ? "" : "-") + account + ":" + value;
    SetOption(c_exright, "value", joined.c_str());
}

int CQXLinePositionCtrl::GetExrightType() {
    const auto types = ReadExrightTypes();
    // An empty account key is never in the map, as the reader drops such entries, so the default 1
    // applies.
    const auto own = types.find(Escaped(m_accountKey()));
    return own == types.end() ? 1 : std::atoi(own->second.c_str());
}
