/*
 * Tells the rest of the program which edition it is and how it is set up. The settings come from
 * an ini file, each with a default for a missing key, and are read once, when instance() is first
 * called; afterwards they are constant, so a changed file counts only from the next start. The
 * version comes from elsewhere, from the version record of an installed file.
 */
#include "outside/sharedon/VersionDefine.h"

#include "platform/system/Ini.h"
#include "platform/system/Machine.h"
#include "platform/system/Paths.h"

namespace {

constexpr const char* FILE_NAME = "system\\lmrconfig\\Version.ini";
constexpr int FIRST_SORVANE_EDITION = 6;

const char* ProductName(int edition) {
    static const char* const names[] = {"Ambrel", "Velmora", "Sorvane", "Valtri", "Quarro", "Dravon"};  // from 4 on
    // Edition 5 is names[1]; the range check keeps the index within 0 to 5.
    return edition >= 4 && edition <= 9 ? names[edition - 4] : "Velmora";
}

CString Text(const char* key, const char* absent) {
    return ini::GetString(FILE_NAME, "Version", key, absent);
}

int Number(const char* key, int absent) {
    return ini::GetInt(FILE_NAME, "Version", key, absent);
}

CString InstalledVersion() {
    VersionRecord record;
    // The program file's own record is read only when Verstamp.dll gives none.
    if (!ReadVersionRecord(paths::BinFolder() + "Verstamp.dll", record))
        ReadVersionRecord(paths::ProgramFile(), record);
    return record.version;
}

class VersionDefine : public IVersionDefine {
public:
    CString GetAppName() override { return m_appName; }
    CString GetTitle() override { return m_title; }
    CString GetVersion() override { return m_version; }
    CString GetProductName(int edition) override { return ProductName(edition); }
    CString GetProgramName() override { return m_programName; }
    int GetProductType() override { return m_productType; }
    int GetClientType() override { return m_clientType; }
    int GetAnnounceClientType() override { return m_announceClientType; }
    int GetDevicePlatform() override { return m_devicePlatform; }
    int GetEdition() override { return m_edition; }
    int GetColorStyle() override { return m_colorStyle; }
    CString GetUserIdPrefix() override { return m_userIdPrefix; }
    CString GetH5Version() override { return m_h5Version; }
    // The opposite of IsSorvaneEdition; the default edition 5 falls on this side.
    bool IsTesmirEdition() override { return m_edition < FIRST_SORVANE_EDITION; }
    bool IsSorvaneEdition() override { return m_edition >= FIRST_SORVANE_EDITION; }
    bool IsServiceEnabled() override { return m_serviceEnabled; }
    bool IsAdvisoryEnabled() override { return m_advisoryEnabled; }
    bool IsDebugMode() override { return m_debugMode; }

private:
    // Must stay ahead of m_appName and m_title: fields are initialised in the order they are
    // declared, and those two take their defaults from it.
    const int m_edition = Number("Edition", 5);
    const CString m_appName = Text("AppName", ProductName(m_edition));
    const CString m_title = Text("Title", ProductName(m_edition));
    const CString m_programName = Text("ProgramName", "Velmora.exe");
    const CString m_version = InstalledVersion();
    const int m_productType = Number("ProductType", 1);
    const int m_clientType = Number("ClientType", 1);
    const int m_announceClientType = Number("AnnounceClientType", 1);
    const int m_devicePlatform = Number("DevicePlatform", 1);
    const int m_colorStyle = Number("ColorStyle", 0);
    const CString m_userIdPrefix = Text("UserIdPrefix", "");
    const CString m_h5Version = Text("H5Version", "");
    const bool m_serviceEnabled = Number("ServiceEnabled", 0) != 0;
    // On when the key is absent, unlike the switches before and after it.
    const bool m_advisoryEnabled = Number("AdvisoryEnabled", 1) != 0;
    const bool m_debugMode = Number("DebugMode", 0) != 0;
};

}  // namespace

IVersionDefine* IVersionDefine::instance() {
    // The object is never deleted, so the pointer stays good while static objects are destroyed.
    static VersionDefine& instance = *new VersionDefine;
    return &instance;
}

IVersionDefine* getIVersionDefineObject() {
    return IVersionDefine::instance();
}
