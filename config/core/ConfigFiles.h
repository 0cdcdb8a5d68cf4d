#pragma once

#include "config/core/ConfigBase.h"

// The settings files of the program. Each is opened once, on first use; all objects that need it share it.
struct ConfigFile {
    int resource;           // default document, 0 for none
    const char* installed;  // null for none
    const char* user;       // null: beside the installed file
    int compressed;
    bool secret = false;
};

inline constexpr ConfigFile kSystemFile{3023, "system/lmrconfig/KZRSystem.xml", "system/lmrconfig/KZRSystemUser.xml",
                                        1};
inline constexpr ConfigFile kReportTabFile{3026, "system/lmrconfig/ReportTab.xml", "system/lmrconfig/ReportTabUser.xml",
                                           1};
inline constexpr ConfigFile kTechKLineFile{3095, "system/lmrconfig/TechKLine.xml", "system/lmrconfig/TechKLineUser.xml",
                                           1};
// Passwords lie here.
inline constexpr ConfigFile kServerFile{3027, "system/lmrconfig/Server.xml", "system/lmrconfig/ServerUser.xml", 1,
                                        true};
inline constexpr ConfigFile kKeyboardFile{3042, "system/lmrconfig/Keyboard.xml", nullptr, 1};
inline constexpr ConfigFile kFormulaFile{0, nullptr, "system/lmrconfig/formula.xml", 1};
inline constexpr ConfigFile kKLinePositionFile{0, nullptr, "system/lmrconfig/KLinePositionLayout.xml", 1};
inline constexpr ConfigFile kInformationFile{3150, "system/lmrconfig/Information.xml",
                                             "system/lmrconfig/InformationUser.xml", 1};
inline constexpr ConfigFile kOptionMonitorFile{3159, "system/lmrconfig/OptionMonitorConfig.xml",
                                               "system/lmrconfig/OptionMonitorConfigUser.xml", 0};
inline constexpr ConfigFile kSafeFile{3164, "system/lmrconfig/Safe.xml", nullptr, 1};
inline constexpr ConfigFile kColorFile{3017, "system/lmrconfig/ColorFont/KZRColor.xml",
                                       "system/lmrconfig/ColorFont/KZRColorUser.xml", 1};
inline constexpr ConfigFile kFontFile{3022, "system/lmrconfig/ColorFont/KZRFont.xml",
                                      "system/lmrconfig/ColorFont/KZRFontUser.xml", 1};
inline constexpr ConfigFile kColumnFile{3024, "system/lmrconfig/ReportColumn.xml",
                                        "system/lmrconfig/ReportColumnUser.xml", 1};
inline constexpr ConfigFile kDispColumnFile{3025, "system/lmrconfig/DispColumn.xml",
                                            "system/lmrconfig/DispColumnUser.xml", 1};
inline constexpr ConfigFile kQuoteUnitFile{0, "system/lmrsetting/quote_extend_config.xml", nullptr, 0};
inline constexpr ConfigFile kDockFile{3061, "system/lmrconfig/DockManager.xml", "system/lmrconfig/DockManagerUser.xml",
                                      1};
inline constexpr ConfigFile kCodeMarkFile{0, nullptr, "system/lmrconfig/KZRCodeMarkUser.xml", 1};
inline constexpr ConfigFile kGuidingFile{0, "system/lmrsetting/GuidingSetting.xml", nullptr, 0};
inline constexpr ConfigFile kMarketMonitorFile{0, "system/lmrsetting/market_monitor_config.xml", nullptr, 0};

CConfigBase* OpenConfigFile(const ConfigFile& file);
CConfigBase* OpenMenuBarConfig();  // not loaded for an unknown edition

// Saves what is modified and forgets all files.
void ReleaseConfigFiles();
