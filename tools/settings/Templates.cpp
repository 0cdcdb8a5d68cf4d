/*
 * Reads and writes the template list of one kind of chart, and adds a new template to it. Callers
 * work on a copy from Read and hand the whole list back to Write; there is no call for a single
 * template.
 */
#include "tools/settings/Templates.h"

#include "helpers/window/PlainDialog.h"
#include "platform/text/Gbk.h"
#include "tools/core/NameDialog.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"

namespace templates {

namespace {

constexpr int c_group = 0;
constexpr char c_notSaved[] = "保存模板失败！";

}  // namespace

List Read(IQxKLineTab& settings, int chartKind) {
    CArray<TechTemplete*> records;
    settings.GetTemplete(c_group, chartKind, &records);
    List list;
    for (const TechTemplete* record : records)
        list.push_back(*record);
    return list;
}

// Taken by value because the settings want pointers to records that are not const; they point into
// this copy, which ends with the call. An answer of 0 from SaveTempletes means failure.
bool Write(IQxKLineTab& settings, int chartKind, List list) {
    CArray<TechTemplete*> records;
    for (TechTemplete& record : list)
        records.Add(&record);
    if (settings.SaveTempletes(c_group, chartKind, &records) != 0)
        return true;
    tools::Tell(c_notSaved);
    return false;
}

CString NameRefusal(const List& others, const CString& name) {
    // One byte of the array is for the terminator, so a name as long as the array is already too
    // long.
    if (name.Str().size() >= sizeof TechTemplete::m_szName)
        return "名称过长，请重新输入！";
    for (const TechTemplete& other : others) {
        if (name.CompareNoCase(other.m_szName) == 0)
            return LanguageText(c_nameExistsText);
    }
    return "";
}

bool SaveAs(int chartKind, const std::vector<CString>& indicators, double mainShare, CWnd* parent) {
    auto* settings = FindSettings(&IQXInterfaceMng::GetKLineTab);
    if (!settings)
        return false;
    List list = Read(*settings, chartKind);
    // This limit and the length of the indicators are tested before the name is asked for, so the
    // user does not type one in vain.
    if (static_cast<int>(list.size()) >= settings->GetTypeLimit(chartKind)) {
        tools::Tell(LanguageText(c_atMostTenTemplatesText));
        return false;
    }
    std::string joined;
    // "A" and "B" become "A:B", the form that the templates page splits again.
    for (const CString& indicator : indicators)
        joined += (joined.empty() ? "" : ":") + indicator.Str();
    if (joined.size() >= sizeof TechTemplete::m_szDefaultIndex) {
        tools::Tell("指标过多，无法保存为模板！");
        return false;
    }
    const CString name =
        AskForName(parent, "保存模板", "", [&](const CString& typed) { return NameRefusal(list, typed); });
    if (name.IsEmpty())
        return false;

    TechTemplete& added = list.emplace_back();
    text::Copy(added.m_szName, name.Str());
    text::Copy(added.m_szDefaultIndex, joined);
    added.m_dRaito = mainShare;
    added.m_bMyUnion = 1;
    // A failed Write has already told the user, and nothing is saved or announced.
    if (!Write(*settings, chartKind, list))
        return false;
    settings->Save();
    TellSettingsChanged(Delivery::Queued);  // the caller stands in a click on the bar that this rebuilds
    return true;
}

}  // namespace templates
