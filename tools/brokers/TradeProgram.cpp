#include "tools/brokers/TradeProgram.h"

#include <tinyxml.h>

#include <algorithm>

#include "config/FindSettings.h"
#include "config/PyjcMgr.h"
#include "helpers/text/Elements.h"
#include "helpers/text/Paths.h"
#include "helpers/text/Programs.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/text/Gbk.h"

namespace {

constexpr size_t c_mostSpellings = 256;  // from then on only a character's first reading counts

CString ValueOf(const TiXmlElement* element) {
    return TextOf(element, "value");
}

int TypeOf(const CString& text) {
    return !text.CompareNoCase("stock")     ? TradeType_Stock
           : !text.CompareNoCase("futures") ? TradeType_Futures
                                            : TradeType_Unknown;
}

}  // namespace

int TradeProgramItem::Parse(TiXmlElement* item, const TiXmlElement* valtriTrade) {
    if (!item)
        return 0;
    name = ValueOf(item);
    BuildInitials();
    const int ending = name.Find("证券");
    shortName = ending < 0 ? name : name.Left(ending);
    programName = TextOf(item, "programName");
    item->QueryIntAttribute("cellID", &cellId);

    const TiXmlElement* file = item->FirstChildElement("FilePath");
    needsDownload = !file;
    if (file) {
        path = GetModulePath() + ValueOf(valtriTrade && ValueOf(file) == valtriTrade->Value() ? valtriTrade : file);
        return 1;
    }
    for (const TiXmlElement* download : ChildrenOf(item, "Download"))
        addresses.Add(ValueOf(download));
    return 1;
}

void TradeProgramItem::BuildInitials() {
    spellings.clear();
    initial = 0;
    IQxPyjcMgr* pinyin = FindSettings(&IQXInterfaceMng::GetPyjcMgr);
    for (const char* at = name; pinyin && *at; at = text::NextChar(at)) {
        CString letters;
        if (!pinyin->GetInitials(CString(at, static_cast<int>(text::CharBytes(at))), &letters) || letters.IsEmpty())
            continue;
        if (!initial) {
            initial = letters[0];
            spellings = {""};
        }
        if (spellings.size() * letters.GetLength() > c_mostSpellings)
            letters = letters.Left(1);
        std::vector<std::string> longer;
        for (const char letter : letters.Str()) {
            for (const std::string& spelling : spellings)
                longer.push_back(spelling + letter);
        }
        spellings = std::move(longer);
    }
}

bool TradeProgramItem::Matches(const CString& upperText) const {
    const auto holdsIt = [&](const std::string& text) { return text::Find(text, upperText.Str()) != text.npos; };
    return !upperText.IsEmpty() && (holdsIt(name.Str()) || std::ranges::any_of(spellings, holdsIt));
}

std::vector<TradeProgramList> ReadTradeCatalogue() {
    TiXmlDocument document;
    const std::string content = files::Read(GetFolderByKind(FOLDER_SETTING).Str() + "TradeDownList.xml");
    TiXmlElement* root = XmlHelper::Parse(content, document) ? document.RootElement() : nullptr;
    if (!root)
        return {};
    std::vector<TradeProgramList> lists;
    for (TiXmlElement* list : ChildrenOf(root, "List")) {
        lists.push_back({TypeOf(TextOf(list, "type")), {}});
        for (TiXmlElement* item : ChildrenOf(list, "Item"))
            lists.back().items.emplace_back().Parse(item, root->FirstChildElement("ValtriTrade"));
    }
    return lists;
}

std::optional<CString> FindProgramInMenu(const CString& name, const CString& programName) {
    CMapStringToString wanted, found;
    wanted.SetAt(name, programName);
    FindProgramShortcuts(wanted, found);
    CString path;
    if (!found.Lookup(name, path) || path.IsEmpty() || !files::Exists(path.Str()))
        return {};
    return path;
}

bool FindInstalledProgram(const TradeProgramItem& entry, CString& path) {
    const std::optional<CString> found = FindProgramInMenu(entry.shortName, entry.programName);
    if (found)
        path = *found;
    return found.has_value();
}

CString CellParameter(int cellId) {
    CString parameter;
    parameter.Format("cellid=%d", cellId);
    return parameter;
}
