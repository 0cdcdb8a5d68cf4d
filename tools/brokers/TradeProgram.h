#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class TiXmlElement;

enum TradeType { TradeType_Unknown = -1, TradeType_Stock = 1, TradeType_Futures = 2 };

// A broker whose own trading program the client knows.
struct TradeProgramItem {
    int Parse(TiXmlElement* item, const TiXmlElement* valtriTrade);  // 0: no item
    void BuildInitials();
    bool Matches(const CString& upperText) const;

    CString name, shortName;
    char initial = 0;
    std::vector<std::string> spellings;  // in pinyin initials, one for each way to read the name
    CStringArray addresses;              // of its installer
    CString programName, path;
    bool needsDownload = true;  // else it comes with the client
    int cellId = 0;

    // As a tile of the settings dialog.
    CRect textRect, radioRect;
    bool isMatch = false, isAdded = false;
    int group = 0;
};

struct TradeProgramList {
    int type = TradeType_Unknown;
    std::vector<TradeProgramItem> items;
};

std::vector<TradeProgramList> ReadTradeCatalogue();  // as the file has them; none when it is missing

std::optional<CString> FindProgramInMenu(const CString& name, const CString& programName);  // one that exists
bool FindInstalledProgram(const TradeProgramItem& entry, CString& path);

CString CellParameter(int cellId);
