#pragma once

#include <set>

#include "platform/Types.h"
#include "platform/text/CString.h"

class IChannelManager;
class IChannels;
class IInformationCore;
class IPackService;
class IQXDSEngine;
class ITradeConfig;

// The modules that the trading core works with, each null while it is missing, and what its logins need of the
// settings. Bound once on the UI thread: other threads can neither load a module nor read the settings.
struct CoreServices {
    ITradeConfig* config = nullptr;
    IChannelManager* channelManager = nullptr;
    IChannels* channels = nullptr;
    IQXDSEngine* dataEngine = nullptr;
    IPackService* packer = nullptr;
    IInformationCore* information = nullptr;
    HMODULE packetBuilder = nullptr;

    CString clientVersion;
    bool hasCommunication = false;
    int infoConnType = 0;
    std::set<int> legalizedKinds;  // servers that want the enciphered login packet
    CString legalizeString;
    CString legalizeKey;
};

CoreServices& Services();
void BindServices();
