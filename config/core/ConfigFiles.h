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

inline constexpr ConfigFile c_systemFile{3023, "system/lmrconfig/KZRSystem.xml", "system/lmrconfig/KZRSystemUser.xml",
                                         1};
inline constexpr ConfigFile c_reportTabFile{3026, "system/lmrconfig/ReportTab.xml",
                                            "system/lmrconfig/ReportTabUser.xml", 1};
inline constexpr ConfigFile c_techKLineFile{3095, "system/lmrconfig/TechKLine.xml",
                                            "system/lmrconfig/TechKLineUser.xml", 1};
// Passwords lie here.
inline constexpr ConfigFile c_serverFile{3027, "system/lmrconfig/Server.xml", "system/lmrconfig/ServerUser.xml", 1,
                                         true};
inline constexpr ConfigFile c_keyboardFile{3042, "system/lmrconfig/Keyboard.xml", nullptr, 1};
inline constexpr ConfigFile c_formulaFile{0, nullptr, "system/lmrconfig/formula.xml", 1};
inline constexpr ConfigFile c_kLinePositionFile{0, nullptr, "system/lmrconfig/KLinePositionLayout.xml", 1};
inline constexpr ConfigFile c_informationFile{3150, "system/lmrconfig/Information.xml",
                                              "system/lmrconfig/InformationUser.xml", 1};
inline constexpr ConfigFile c_optionMonitorFile{3159, "system/lmrconfig/OptionMonitorConfig.xml",
                                                "system/lmrconfig/OptionMonitorConfigUser.xml", 0};
inline constexpr ConfigFile c_safeFile{3164, "system/lmrconfig/Safe.xml", nullptr, 1};
inline constexpr ConfigFile c_colorFile{3017, "system/lmrconfig/ColorFont/KZRColor.xml",
                                        "system/lmrconfig/ColorFont/KZRColorUser.xml", 1};
inline constexpr ConfigFile c_fontFile{3022, "system/lmrconfig/ColorFont/KZRFont.xml",
                                       "system/lmrconfig/ColorFont/KZRFontUser.xml", 1};
inline constexpr ConfigFile c_columnFile{3024, "system/lmrconfig/ReportColumn.xml",
                                         "system/lmrconfig/ReportColumnUser.xml", 1};
inline constexpr ConfigFile c_dispColumnFile{3025, "system/lmrconfig/DispColumn.xml",
                                             "system/lmrconfig/DispColumnUser.xml", 1};
inline constexpr ConfigFile c_quoteUnitFile{0, "system/lmrsetting/quote_extend_config.xml", nullptr, 0};
inline constexpr ConfigFile c_dockFile{3061, "system/lmrconfig/DockManager.xml", "system/lmrconfig/DockManagerUser.xml",
                                       1};
inline constexpr ConfigFile c_codeMarkFile{0, nullptr, "system/lmrconfig/KZRCodeMarkUser.xml", 1};
inline constexpr ConfigFile c_guidingFile{0, "system/lmrsetting/GuidingSetting.xml", nullptr, 0};
inline constexpr ConfigFile c_marketMonitorFile{0, "system/lmrsetting/market_monitor_config.xml", nullptr, 0};

CConfigBase* OpenConfigFile(const ConfigFile& file);
void ReadChartFileAhead();  // beside the caller: with thousands of drawings it would hold up the first chart
CConfigBase* OpenMenuBarConfig();  // not loaded for an unknown edition

void SaveConfigFiles();
void ReloadUserFiles();  // after another account's have taken their place
// Saves what is modified and forgets all files.
void ReleaseConfigFiles();
