#include <algorithm>

#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/core/Entry.h"
#include "config/core/Services.h"
#include "config/core/ShownText.h"
#include "config/objects/KLineTab.h"
#include "config/objects/TempleteUpload.h"
#include "helpers/text/Elements.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_ownTempletes = 10;  // that the user may add to the built-in ones

// Where the records of a kind stand.
template <class Record>
struct Place;

template <>
struct Place<TechIndex> {
    static const char* Section(bool intraday) { return intraday ? "FenShiIndex" : "Index"; }
    static constexpr char group[] = "Tech_Index";
};

template <>
struct Place<TechTemplete> {
    static const char* Section(bool intraday) { return intraday ? "FenShiTemplete" : "Templete"; }
    static constexpr char group[] = "Tech_Templete";
};

void Read(const TiXmlElement* item, TechIndex& out) {
    text::Copy(out.m_szName, ShownText(item, "name").Str());
    text::Copy(out.m_szIndexName, ShownText(item, "index_name").Str());
    const CString shown = TextOf(item, "show_name");
    text::Copy(out.m_szShowName, shown.IsEmpty() ? out.m_szName : shown.Str());
    out.m_nIndexType = IntOf(item, "index_type");
    out.m_nLineType = IntOf(item, "line_type");
    out.m_nColor = NumberOf(item, "color");
}

void Read(const TiXmlElement* item, TechTemplete& out) {
    text::Copy(out.m_szName, ShownText(item, "name").Str());
    text::Copy(out.m_szDefaultIndex, TextOf(item, "Default_Index").Str());
    out.m_dRaito = std::atof(TextOf(item, "raito"));
    out.m_bMyUnion = IntOf(item, "myunion") != 0;
}

// `shipped` holds the built-in groups.
void Write(CConfigBase& file, TiXmlElement* item, const TechIndex& record, TiXmlElement* shipped) {
    const auto groups = ChildrenOf(shipped);
    const bool isUsers =
        std::ranges::none_of(groups, [&](TiXmlElement* group) { return ChildShowing(group, record.m_szName); });
    WriteText(file, item, "name", record.m_szName, isUsers);
    WriteText(file, item, "index_name", record.m_szIndexName, isUsers);
    const CString shown = record.m_szShowName;
    file.SetNodeString(item, "show_name", shown == record.m_szName ? CString() : shown);
    file.SetNodeInt(item, "index_type", record.m_nIndexType);
    file.SetNodeInt(item, "line_type", record.m_nLineType);
    file.SetNodeInt(item, "color", record.m_nColor);
}

void Write(CConfigBase& file, TiXmlElement* item, const TechTemplete& record, TiXmlElement*) {
    WriteText(file, item, "name", record.m_szName, record.m_bMyUnion);
    file.SetNodeString(item, "Default_Index", record.m_szDefaultIndex);
    file.SetNodeString(item, "raito", text::FormatText("%g", {static_cast<double>(record.m_dRaito)}).c_str());
    file.SetNodeInt(item, "myunion", record.m_bMyUnion);
}

TiXmlElement* FindGroup(TiXmlElement* section, int value) {
    for (TiXmlElement* group : ChildrenOf(section)) {
        if (IntOf(group, "value") == value)
            return group;
    }
    return nullptr;
}

CString SectionPath(const char* name) {
    return CString("//") + name;
}

}  // namespace

int CQxKLineTab::GetIndexCount(int kind) {
    return m_file->GetInt(SectionPath(Place<TechIndex>::Section(kind == 1)), "count", c_settingAbsent);
}

int CQxKLineTab::GetTempleteCount(int kind) {
    return m_file->GetInt(SectionPath(Place<TechTemplete>::Section(kind == 1)), "count", c_settingAbsent);
}

CString* CQxKLineTab::GetIndexName(CString* out, int value, int kind) {
    const TiXmlElement* group = FindGroup(m_file->FindNode(SectionPath(Place<TechIndex>::Section(kind == 1))), value);
    *out = TextOf(group, "show_name");
    if (out->IsEmpty())
        *out = ShownText(TextOf(group, "name"));
    return out;
}

CString* CQxKLineTab::GetTempleteName(CString* out, int value) {
    *out = ShownText(TextOf(FindGroup(m_file->FindNode("//Templete"), value), "name"));
    return out;
}

template <class Record>
std::vector<std::unique_ptr<Record>>* CQxKLineTab::ReadGroup(Groups<Record>& groups, bool intraday, int value) {
    const auto known = groups.lists.find({intraday, value});
    if (known != groups.lists.end())
        return &known->second;
    TiXmlElement* group = FindGroup(m_file->FindNode(SectionPath(Place<Record>::Section(intraday))), value);
    if (!group)
        return nullptr;
    auto& records = groups.lists[{intraday, value}];
    for (const TiXmlElement* item : ChildrenOf(group)) {
        records.push_back(std::make_unique<Record>());
        Read(item, *records.back());
    }
    return &records;
}

template <class Record>
int CQxKLineTab::AppendGroup(Groups<Record>& groups, bool intraday, int value, CArray<Record*>* out) {
    const auto* records = ReadGroup(groups, intraday, value);
    if (!records)
        return 0;
    for (const auto& record : *records)
        out->Add(record.get());
    return static_cast<int>(records->size());
}

BOOL CQxKLineTab::AreIndexesUsers(int kind) {
    return m_file->FindNode(SectionPath(Place<TechIndex>::Section(kind == 1)), userLayer) != nullptr;
}

BOOL CQxKLineTab::AreTempletesUsers(int kind) {
    return m_file->FindNode(SectionPath(Place<TechTemplete>::Section(kind == 1)), userLayer) != nullptr;
}

int CQxKLineTab::GetIndexInfo(int value, int kind, CArray<TechIndex*>* out) {
    return AppendGroup(m_indexes, kind == 1, value, out);
}

int CQxKLineTab::GetTemplete(int value, int kind, CArray<TechTemplete*>* out) {
    const auto first = out->GetSize();
    const int count = AppendGroup(m_templetes, kind == 1, value, out);
    int& limit = kind == 1 ? m_fenShiLimit : m_kLineLimit;
    if (count > 0)
        limit = c_ownTempletes;
    for (auto i = first; i < out->GetSize(); ++i)
        limit += !(*out)[i]->m_bMyUnion;
    return count;
}

int CQxKLineTab::GetTypeLimit(int kind) {
    return kind == 1 ? m_fenShiLimit : kind == 2 ? m_kLineLimit : c_ownTempletes;
}

// The user's group. His section must hold all groups, for it hides the built-in one: it begins as its copy.
TiXmlElement* CQxKLineTab::UserGroup(const char* section, const char* group, int value) {
    TiXmlElement* own = m_file->FindNode(SectionPath(section), userLayer);
    if (!own) {
        const TiXmlElement* builtIn = m_file->FindBuiltInNode(SectionPath(section));
        if (builtIn) {
            own = m_file->AddCopy(m_file->GetRootNode(userLayer), *builtIn);
        } else {
            own = m_file->AddUserNode(SectionPath(section));
            m_file->SetNodeInt(own, "count", 1);
        }
    }
    TiXmlElement* found = FindGroup(own, value);
    if (!found && !own->FirstChildElement()) {
        found = m_file->AddChild(own, group);
        m_file->SetNodeInt(found, "value", value);
    }
    return found;
}

template <class Record>
int CQxKLineTab::SaveGroup(Groups<Record>& groups, bool intraday, int value, const CArray<Record*>& wanted) {
    std::vector<Record> copies;  // the list may be made of our own records
    for (const Record* record : wanted) {
        if (record)
            copies.push_back(*record);
    }
    TiXmlElement* group = UserGroup(Place<Record>::Section(intraday), Place<Record>::group, value);
    if (!group)
        return 0;
    m_file->ClearChildren(group);
    TiXmlElement* shipped = m_file->FindBuiltInNode(SectionPath(Place<Record>::Section(intraday)));
    auto& records = groups.lists[{intraday, value}];
    for (size_t i = 0; i < copies.size(); ++i) {
        if (i == records.size())
            records.push_back(std::make_unique<Record>());
        *records[i] = copies[i];
        Write(*m_file, m_file->AddChild(group, "Item"), copies[i], shipped);
    }
    while (records.size() > copies.size()) {
        groups.retired.push_back(std::move(records.back()));
        records.pop_back();
    }
    return static_cast<int>(records.size());
}

int CQxKLineTab::SaveIndexGroup(int value, int kind, CArray<TechIndex*>* group) {
    return SaveGroup(m_indexes, kind == 1, value, *group);
}

int CQxKLineTab::SaveTempletes(int value, int kind, CArray<TechTemplete*>* group) {
    if (kind != 1 && kind != 2)
        return 0;
    const int count = SaveGroup(m_templetes, kind == 1, value, *group);
    SaveTempleteToServer(kind);
    return count;
}

// The user's own templates also go to the template service. Saving them here does not wait for it.
void CQxKLineTab::SaveTempleteToServer(int kind) {
    CArray<TechTemplete*> templetes;
    AppendGroup(m_templetes, kind == 1, 0, &templetes);
    const CString body = TempleteUploadBody(kind, templetes);
    IQXInterfaceMng* manager = ConfigManager();
    if (body.IsEmpty() || !manager)
        return;
    const CString url = manager->GetQuoteSys()->GetBussMacdUrl() + "/mstemp/addStockMainSubplotTemp";
    CThreadPool::instance()->addTask([url, body] {
        CString reply;
        if (!HttpHelper::getInstance()->post(url, body, reply))
            g_logger.FormatLog(40000, "%d>%s ", "保存主副图指标模板失败！msg[%s]", __LINE__, "SaveTempleteToServer",
                               reply);
    });
}
