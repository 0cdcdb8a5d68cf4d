#include "tools/stocks/StockImport.h"

#include <algorithm>
#include <set>

#include "helpers/text/CsvCell.h"
#include "helpers/text/StringTableRef.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "platform/text/Typed.h"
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
    CImportDlg(FoundCodes found, const CString& group, CWnd* parent)
        : CPlainDialog(c_dialogId, parent),
          m_found(std::move(found.known)),
          m_unknown(found.unknown),
          m_proposal(group) {}

private:
    void Fill() override {
        SetWindowText(LanguageText(c_importStocksText));
        CString count = FillIn(LanguageText(c_countOfCodesText), std::to_string(m_found.size()));
        if (m_unknown > 0)
            count += text::InUsersCharacters("，另有 %d 个无法识别", m_unknown);
        SetDlgItemText(c_countId, count);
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
    const int m_unknown;
    const CString m_proposal;
    std::vector<CString> m_groups;
    CRowList m_list;
};

// By the marks that editors put before their text; Chinese letters of UTF-16 would look like codes and line ends.
std::string AsGbk(std::string_view content) {
    if (content.starts_with("\xEF\xBB\xBF"))
        return text::Utf8ToGbk(content.substr(3));
    const bool isLittle = content.starts_with("\xFF\xFE");
    if (!isLittle && !content.starts_with("\xFE\xFF"))
        return text::IsUtf8(content) ? text::Utf8ToGbk(content) : std::string(content);
    std::u16string units;
    for (size_t i = 2; i + 1 < content.size(); i += 2) {
        const auto first = static_cast<unsigned char>(content[i]), second = static_cast<unsigned char>(content[i + 1]);
        units += static_cast<char16_t>(isLittle ? first | second << 8 : first << 8 | second);
    }
    return text::Utf16ToGbk(units);
}

// GBK has neither the mark between two joined files nor the blanks of web pages: they have become "?".
constexpr char c_separators[] = " \t,;\"?\r\n";

std::vector<std::string> Pieces(std::string_view text, const char* separators) {
    std::vector<std::string> pieces;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min<size_t>(text.find_first_of(separators, start), text.size());
        if (end > start)
            pieces.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    return pieces;
}

// "2415", "600000.SH", "sz000001", but no name, price or date.
bool LooksLikeCode(const std::string& text) {
    constexpr size_t c_longest = 6;
    constexpr char c_digits[] = "0123456789", c_more[] = ".ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    if (text.find_first_not_of(c_digits) == text.npos)
        return text.size() <= c_longest;
    return text.find_first_of(c_digits) != text.npos && text.find_first_not_of("0123456789.") != text.npos &&
           text::Upper(text).find_first_not_of(c_more) == text.npos;
}

// As a whole: 沪深300 is not the name in a line about 沪深300ETF.
bool IsNamedIn(const std::set<std::string>& line, const common::CodeProperty& security) {
    const std::vector<std::string> name = Pieces(text::PlainSigns(security.name), c_separators);
    return !name.empty() && std::ranges::all_of(name, [&](const std::string& word) { return line.contains(word); });
}

// 000001 is a stock and an index, and a spreadsheet leaves 1 of either: the name in the same line tells which.
std::shared_ptr<common::CodeProperty> FindNamed(const std::string& word, const std::set<std::string>& line) {
    constexpr size_t c_codeLength = 6;
    std::vector<std::string> texts{word};
    if (word.size() <= c_codeLength && word.find_first_not_of("0123456789") == word.npos) {
        const std::string code = std::string(c_codeLength - word.size(), '0') + word;
        texts = {code, code + ".SH", code + ".SZ"};
    }
    for (const std::string& text : texts) {
        const auto security = tools::FindSecurityByCode(text);
        if (security && IsNamedIn(line, *security))
            return security;
    }
    return nullptr;
}

std::vector<std::string> WordsOf(const std::string& line) {
    return Pieces(text::PlainSigns(line), c_separators);
}

tools::Securities FindNamedIn(const std::vector<std::string>& words) {
    const std::set<std::string> line(words.begin(), words.end());
    tools::Securities named;
    for (const std::string& word : words) {
        if (const auto security = FindNamed(word, line))
            named.push_back(*security);
    }
    return named;
}

// Where a name tells the code, the figures beside it are none: a volume may be some bond's. But several names make a
// list, and a code without its own has got a new one since.
tools::Securities FindInLine(const std::vector<std::string>& words) {
    tools::Securities named;
    tools::AppendNew(named, FindNamedIn(words));
    if (named.size() == 1)
        return named;
    const std::set<std::string> line(words.begin(), words.end());
    tools::Securities found;
    for (const std::string& word : words) {
        const auto security = FindNamed(word, line);
        if (const auto any = security ? security : tools::FindSecurityByCode(word))
            found.push_back(*any);
    }
    return found;
}

}  // namespace

// Each line is about one security, unless the only one is a mere list of codes.
FoundCodes FindCodesIn(std::string_view content) {
    constexpr char c_lineEnds[] = "\r\n";
    const std::string plain = AsGbk(content);
    if (plain.find('\0') != std::string::npos)  // no text
        return {};
    std::vector<std::string> lines = Pieces(plain, c_lineEnds);
    if (lines.size() == 1 && FindNamedIn(WordsOf(plain)).empty())
        lines = Pieces(plain, c_separators);
    FoundCodes found;
    tools::Securities all;
    for (const std::string& line : lines) {
        const std::vector<std::string> words = WordsOf(line);
        const tools::Securities inLine = FindInLine(words);
        found.unknown += inLine.empty() && std::ranges::any_of(words, LooksLikeCode);
        all.insert(all.end(), inLine.begin(), inLine.end());
    }
    tools::AppendNew(found.known, all);
    return found;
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
    FoundCodes found = FindCodesIn(content);
    if (found.known.empty())
        return tools::Tell("文件中没有找到可导入的代码！");
    CImportDlg(std::move(found), proposedGroup, parent).DoModal();
}

void ExportGroup(CWnd* parent, const CString& group) {
    const tools::Securities members = groups::Members(group);  // another machine may delete it under the dialog
    const CString name = paths::IsPlainName(group.Str()) ? group : CString();
    CFileDialog ask(FALSE, "txt", name, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, c_filter, parent);
    if (ask.DoModal() != IDOK)
        return;
    const bool hasCommas = text::EqualNoCase(ask.GetFileExt().Str(), "csv");
    const bool isWritten = files::Write(ask.GetPathName().Str(), CodeFileOf(members, hasCommas));
    tools::Tell(QuoteText(isWritten ? c_blocksExportedText : c_blocksNotExportedText));
}
