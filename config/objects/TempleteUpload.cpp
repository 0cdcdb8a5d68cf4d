#include "config/objects/TempleteUpload.h"

#include "outside/sharedon/JsonReader.h"

CString TempleteUploadBody(int kind, const CArray<TechTemplete*>& templetes) {
    constexpr int firstId = 20011;
    Json::Value list(Json::arrayValue);
    for (int i = 0; i < static_cast<int>(templetes.GetSize()); ++i) {
        const TechTemplete& templete = *templetes[i];
        if (!templete.m_bMyUnion)
            continue;
        Json::Value item;
        item["id"] = std::to_string(firstId + i);
        item["name"] = JsonFromGbk(templete.m_szName);
        item["Default_Index"] = JsonFromGbk(templete.m_szDefaultIndex);
        item["raito"] = static_cast<double>(templete.m_dRaito);
        item["myunion"] = true;
        list.append(item);
    }
    if (list.empty())
        return "";
    Json::Value body;
    body["tempInfoFlag"] = kind == 1 ? 2 : 1;
    body["indexTempInfo"] = list;
    return WriteJson(body);
}
