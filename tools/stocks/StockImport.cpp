#include "tools/stocks/StockImport.h"

#include <algorithm>

#include "helpers/text/CsvCell.h"
#include "helpers/text/StringTableRef.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "tools/core/Texts.h"
#include "tools/stocks/Groups.h"

namespace {

constexpr int64_t c_largestFile = 1024 * 1024;
constexpr char c_filter[] = "文本文件(*.txt;*.csv)|*.txt;*.csv|所有文件(*.*)|*.*||";
constexpr int c_dialogId = 7102, c_listId = 101, c_countId = 102, c_groupId = 103;

constexpr DialogItem c_items[] = {
    item::Label("", 7, 8, 176, c_countId), item::List(c_listId, 7, 21, 176, 130, LVS_OWNERDATA),
    item::Label("导入到分组", 7, 160, 46), item::Combo(c_groupId, 55, 157, 128),
    item::Button("确定", IDOK, 79, 178),   item::Button("取消", IDCANCEL, 133, 178),
};
constexpr DialogTemplate c_template{"", 0, 0, 190, 199, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), c_dialogId, c_template);

class CImportDlg : public CPlainDialog {
public:
    CImportDlg(tools::Securities found, const CString& group, CWnd* parent)
        : CPlainDialog(c_dialogId, parent), m_found(std::move(found)), m_proposal(group) {}

private:
    void Fill() override {
        SetWindowText(LanguageText(c_importStocksText));
        SetDlgItemText(c_countId, FillIn(LanguageText(c_countOfCodesText), std::to_string(m_found.size())));
        m_list.TakeForSecurities(*this, c_listId);
        m_list.Show(m_found);
        int proposed = 0;
        for (const SelfGroupInfo& group : ISelfBlockManager::instance()->getGroupList()) {
            if (group.name == m_proposal.Str())
                proposed = static_cast<int>(m_groups.size());
            m_groups.push_back(group.name);
        }
        FillCombo(*this, c_groupId, m_groups, proposed);
    }
    void OnOK() override {
        groups::CChanges changes;
        if (const int chosen = ComboChoice(*this, c_groupId); chosen >= 0)
            changes.Add(m_groups[chosen], m_found);
        changes.Finish();
        CDialog::OnOK();
    }

    const tools::Securities m_found;
    const CString m_proposal;
    std::vector<CString> m_groups;
    CRowList m_list;
};

// Codes are ASCII in every encoding; editors put a mark before UTF-8 and UTF-16, whose zeros part nothing.
std::string WithoutEncoding(std::string_view content) {
    if (content.starts_with("\xEF\xBB\xBF"))
        return std::string(content.substr(3));
    if (!content.starts_with("\xFF\xFE") && !content.starts_with("\xFE\xFF"))
        return std::string(content);
    std::string bytes(content.substr(2));
    std::erase(bytes, '\0');
    return bytes;
}

}  // namespace

tools::Securities FindCodesIn(std::string_view content) {
    const std::string plain = WithoutEncoding(content);
    if (plain.find('\0') != std::string::npos)  // no text
        return {};
    tools::Securities found;
    for (size_t start = 0; start < plain.size();) {
        const size_t end = std::min<size_t>(plain.find_first_of(" \t,;\"\r\n", start), plain.size());
        if (const auto security = tools::FindSecurityByCode(plain.substr(start, end - start)))
            found.push_back(*security);
        start = end + 1;
    }
    tools::Securities once;
    tools::AppendNew(once, found);
    return once;
}

std::string CodeFileOf(const tools::Securities& securities, bool hasCommas) {
    std::string content;
    for (const common::CodeProperty& security : securities)
        content += security.code.toFullString() + (hasCommas ? "," : "\t") +
                   (hasCommas ? CsvCell(security.name) : security.name) + "\r\n";
    return text::GbkToMarkedUtf8(content);
}

void ImportIntoGroup(CWnd* parent, const CString& proposedGroup) {
    if (!groups::AreLoaded())
        return;
    CFileDialog ask(TRUE, nullptr, nullptr, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, c_filter, parent);
    if (ask.DoModal() != IDOK)
        return;
    const std::string path = ask.GetPathName().Str();
    std::string content;
    if (files::Size(path) > c_largestFile)
        return tools::Tell("文件超过1MB，无法导入！");
    if (!files::Read(path, content))
        return tools::Tell("无法读取文件！");
    tools::Securities found = FindCodesIn(content);
    if (found.empty())
        return tools::Tell("文件中没有找到可导入的代码！");
    CImportDlg(std::move(found), proposedGroup, parent).DoModal();
}

void ExportGroup(CWnd* parent, const CString& group) {
    const CString name = paths::IsPlainName(group.Str()) ? group : CString();
    CFileDialog ask(FALSE, "txt", name, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, c_filter, parent);
    if (ask.DoModal() != IDOK)
        return;
    const bool hasCommas = text::EqualNoCase(ask.GetFileExt().Str(), "csv");
    const bool isWritten = files::Write(ask.GetPathName().Str(), CodeFileOf(groups::Members(group), hasCommas));
    tools::Tell(QuoteText(isWritten ? c_blocksExportedText : c_blocksNotExportedText));
}
