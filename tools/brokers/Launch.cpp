#include "tools/brokers/Launch.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "config/Miscellany.h"
#include "helpers/text/Paths.h"
#include "helpers/text/Programs.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Gbk.h"
#include "tools/brokers/InstallDialogs.h"
#include "tools/brokers/TradeProgram.h"
#include "tools/core/Services.h"

namespace {

std::string RealPath(const CString& path) {
    std::error_code missing;
    return std::filesystem::canonical(paths::Native(path.Str()), missing);
}

bool IsOfInstallation(const CString& path) {
    return RealPath(path).starts_with(RealPath(GetModulePath()) + "/");
}

bool IsRunning(const CString& path) {
    return IsProcessPathRunning(paths::FromNative(RealPath(path)).c_str());
}

void Open(const CString& path, const CString& parameter) {
    if (const HANDLE program = process::Start(path.Str(), process::SplitArguments(parameter.Str())))
        CloseHandle(program);
    else
        tools::Tell("委托程序无法启动!");
}

void TellMissing() {
    tools::Tell("找不到该委托程序，请在独立交易设置中重新添加!");
}

std::optional<TradeProgramItem> FindInCatalogue(int type, const CString& broker) {
    const std::vector<TradeProgramList> lists = ReadTradeCatalogue();
    const auto list = std::ranges::find(lists, type, &TradeProgramList::type);
    if (list == lists.end())
        return {};
    for (const TradeProgramItem& item : list->items) {
        if (item.name.CompareNoCase(broker) == 0)
            return item;
    }
    return {};
}

}  // namespace

void LaunchIndependentTrade(const CString& path, const CString& parameter, int type, const CString& broker) {
    if (path.IsEmpty() || !files::Exists(path.Str()))
        return TellMissing();
    if (!IsOfInstallation(path))
        return IsRunning(path) ? tools::Tell("您所选的委托已经启动!") : Open(path, "");
    const std::optional<TradeProgramItem> item = FindInCatalogue(type, broker);
    if (!item)
        return TellMissing();
    if (!item->needsDownload)
        return Open(path, parameter);
    CTradeRepairDlg repair(*item, type, tools::ParentOrMain(nullptr));
    if (repair.DoModal() != IDOK)
        return;
    if (!IsRunning(repair.InstalledPath()))
        Open(repair.InstalledPath(), parameter);
    TellSettingsChanged(Delivery::Queued);
}

void LaunchTradeOfMenu(const CString& entry) {
    const std::vector<std::string> parts = text::Split(entry.Str(), "@@@");
    if (parts.size() == 4)
        LaunchIndependentTrade(parts[2], parts[3], std::atoi(parts[0].c_str()), parts[1]);
}

bool LaunchDefaultTrade() {
    IQxMiscellany* settings = FindSettings(&IQXInterfaceMng::GetMiscellany);
    CString broker, path;
    int cellId = 0;
    if (!settings || !settings->GetDefaultIndependentTrade(TradeType_Stock, &broker, &path, &cellId) || path.IsEmpty())
        return false;
    if (!files::Exists(path.Str())) {
        TellMissing();
        return false;
    }
    LaunchIndependentTrade(path, CellParameter(cellId), TradeType_Stock, broker);
    return true;
}
