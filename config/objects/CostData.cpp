#include "config/objects/CostData.h"

#include "helpers/text/Elements.h"

namespace {

constexpr char c_flame[] = "HuoYanShanData";
constexpr char c_activity[] = "HuoYueDuData";
constexpr char c_parameters[] = "SetData";

void AddDays(TiXmlElement* list, CArray<int>* out) {
    for (const TiXmlElement* day : ChildrenOf(list, "Day")) {
        if (!TextOf(day, "value").IsEmpty())
            out->Add(IntOf(day, "value"));
    }
}

}  // namespace

int CQXCostDataCtrl::GetCostData(CArray<int>* huoYanShanDays, CArray<int>* huoYueDuDays, CStringArray* params) {
    if (TiXmlElement* cost = m_file->FindNode("//CostData")) {
        AddDays(cost->FirstChildElement(c_flame), huoYanShanDays);
        AddDays(cost->FirstChildElement(c_activity), huoYueDuDays);
        for (const TiXmlElement* param : ChildrenOf(cost->FirstChildElement(c_parameters), "Param")) {
            if (!TextOf(param, "value").IsEmpty())
                params->Add(TextOf(param, "value"));
        }
    }
    return static_cast<int>(params->GetSize());
}

void CQXCostDataCtrl::SetDays(TiXmlElement* cost, const char* name, const CArray<int>& days) {
    TiXmlElement* list = m_file->FirstOrNewChild(cost, name);
    m_file->ClearChildren(list);
    for (int day : days)
        m_file->SetNodeInt(m_file->AddChild(list, "Day"), "value", day);
}

int CQXCostDataCtrl::SetCostData(const CArray<int>* huoYanShanDays, const CArray<int>* huoYueDuDays,
                                 const CStringArray* params) {
    TiXmlElement* cost = m_file->AddUserNode("//CostData");
    SetDays(cost, c_flame, *huoYanShanDays);
    SetDays(cost, c_activity, *huoYueDuDays);
    TiXmlElement* list = m_file->FirstOrNewChild(cost, c_parameters);
    m_file->ClearChildren(list);
    for (const CString& param : *params)
        m_file->SetNodeString(m_file->AddChild(list, "Param"), "value", param);
    return m_file->Save() ? static_cast<int>(params->GetSize()) : 0;
}
