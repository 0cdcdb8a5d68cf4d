/*
 * Reads the information settings, mostly single attributes at fixed paths, and writes three of
 * them back. Numbered help texts and pages are found by an element name built from the number.
 * Browse columns are the one part kept in memory: they are parsed on request and then handed out
 * as pointers.
 */
#include "config/objects/Information.h"

#include "config/QuoteConfig.h"
#include "helpers/text/Elements.h"

int CQxInfomation::Value(const char* path) {
    return m_file->GetInt(path, "value", c_settingAbsent);
}

// The default is 0 here, where Value passes c_settingAbsent.
int CQxInfomation::GetSearchZXInfo() {
    return m_file->GetInt("//SearchZXInfo", "value", 0);
}

void CQxInfomation::GetCommonService(CString* out) {
    *out = m_file->GetString("//CommonService", "value");
}

int CQxInfomation::SetAutoDegradeNoRequired(int value) {
    return m_file->SetInt("//AutoDegradeNoRequired", "value", value);
}

int CQxInfomation::SetAutoUpdateNoRequired(int value) {
    return m_file->SetInt("//AutoUpdateNoRequired", "value", value);
}

int CQxInfomation::SetDayRemind(int value) {
    return m_file->SetInt("//DayRemind", "value", value);
}

void CQxInfomation::GetInfoTipTitle(CString* out) {
    *out = m_file->GetString("//InfoTipTitle", "name");
}

void CQxInfomation::GetReservedWebAddress(CString* out) {
    *out = m_file->GetString("//ReservedWebAddress", "name");
}

void CQxInfomation::GetUpgradeFixedText(CString* out) {
    *out = m_file->GetString("//UpgradeFixedText", "value");
}

int CQxInfomation::GetInfoHelp(int number, int* open, CString* info, int* color) {
    // The number is part of the element name: 2 looks for InfoHelp2.
    const TiXmlElement* help = m_file->FindNode("//InfoHelp" + std::to_string(number));
    // All three outputs keep the caller's values in this case.
    if (!help)
        return 0;
    *open = IntOf(help, "open");
    // Without a lowercase "0x" prefix the colour is not written, so the caller's own default
    // stands.
    if (TextOf(help, "color").Left(2) == "0x")
        *color = HexOf(help, "color");
    *info = TextOf(help, "info");
    // The file spells a line break as the four characters \r\n; this turns them into a real
    // carriage return and line feed.
    info->Replace("\\r\\n", "\r\n");
    return 1;
}

int CQxInfomation::GetSetUrl(int number, CString* fileName, CString* title, CString* dataFile, CString* codeUrl,
                             CString* fileUrl, CString* attachUrl) {
    const TiXmlElement* page = m_file->FindNode("//SetUrl" + std::to_string(number));
    // As in GetInfoHelp, 0 means that no output was written.
    if (!page)
        return 0;
    *fileName = TextOf(page, "filename");
    *title = TextOf(page, "title");
    *dataFile = TextOf(page, "datafile");
    *codeUrl = TextOf(page, "codeurl");
    *fileUrl = TextOf(page, "fileurl");
    *attachUrl = TextOf(page, "attachurl");
    return 1;
}

int CQxInfomation::GetBrowseColumns(CPtrArray* out) {
    // An empty list also means not loaded yet, so a section without items is looked up again on
    // each call.
    if (m_columns.empty()) {
        for (const TiXmlElement* item : ChildrenOf(m_file->FindNode("//BrowseCol"), "Item"))
            m_columns.push_back(std::make_unique<BrowseColumn>(BrowseColumn{IntOf(item, "type"), TextOf(item, "name"),
                                                                            IntOf(item, "format"), IntOf(item, "width"),
                                                                            NumberOf(item, "display_type")}));
    }
    out->RemoveAll();
    // The array gets plain pointers; m_columns still owns the columns, so the caller must not
    // delete them.
    for (const auto& column : m_columns)
        out->Add(column.get());
    return static_cast<int>(out->GetSize());
}

void CQxInfomation::GetEQWeb(CString* out) {
    *out = m_file->GetString("//EQWeb", "value");
}

int CQxInfomation::GetIndexContentTitle(int* type, CString* param) {
    *type = m_file->GetInt("//IndexContentTitle", "type", 0);
    *param = m_file->GetString("//IndexContentTitle", "param");
    return 1;
}
