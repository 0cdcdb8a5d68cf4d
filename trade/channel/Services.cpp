#include "trade/channel/Services.h"

#include "config/Communication.h"
#include "config/FindSettings.h"
#include "config/ReleaseInfo.h"
#include "helpers/text/StringTableRef.h"
#include "outside/packmill/Packmill.h"
#include "platform/system/Module.h"
#include "trade/channel/Core.h"

namespace {

IPackService* FindPacker() {
    const HMODULE module = IModulePluginMgr::getInstance()->GetModuleHandle("Packmill.dll");
    auto* get = module ? GetProcAddress<decltype(getPackServiceInstance)>(module, "getPackServiceInstance") : nullptr;
    return get ? get(0) : nullptr;
}

void CopySettings(CoreServices& services) {
    if (IQxReleaseInfo* release = FindSettings(&IQXInterfaceMng::GetReleaseInfo))
        services.clientVersion = release->GetSysVersion();
    IQxCommunication* communication = FindSettings(&IQXInterfaceMng::GetCommunication);
    if (!communication)
        return;
    services.hasCommunication = true;
    services.infoConnType = communication->GetInfoConnType();
    services.legalizeString = communication->GetLegalizeString();
    services.legalizeKey = communication->GetLegalizeKey();
    const CArray<ServerConfig>* servers = communication->GetServerConfigs();
    for (int i = 0; servers && i < servers->GetSize(); ++i) {
        if (servers->GetAt(i).legalizeType == 1)
            services.legalizedKinds.insert(servers->GetAt(i).id);
    }
}

}  // namespace

CoreServices& Services() {
    static CoreServices services;
    return services;
}

void BindServices() {
    CoreServices& services = Services() = {};
    services.config = FindService<ITradeConfig>("Settara.TradeConfigObj");
    services.channelManager = FindService<IChannelManager>("Wirelux.ChannelManager");
    services.channels = FindService<IChannels>("Wirelux.Channels");
    services.dataEngine = FindService<IQXDSEngine>("Feedora.QXDSEngine");
    services.information = FindService<IInformationCore>("Newsarbor.InformationCore");
    services.packetBuilder = IModulePluginMgr::getInstance()->GetModuleHandle("KZRJyCommd.dll");
    services.packer = FindPacker();
    CopySettings(services);
    GetStringTable();
}

CString TradeText(int id) {
    return GetStringTable().GetString(id, "trade");
}
