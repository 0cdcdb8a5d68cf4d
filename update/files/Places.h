#pragma once

#include <optional>
#include <string>
#include <vector>

#include "update/UpdateObj.h"

// Where the update keeps its things. All paths begin at the installation.
namespace update {

inline constexpr char c_installedManifest[] = "system/lmrconfig/update.xml";
// 在线升级 puts it there: without a manifest the installed version, too, is put in place anew.
inline constexpr char c_formerManifest[] = "system/lmrconfig/update.xml.old";
inline constexpr char c_serverList[] = "system/lmrconfig/update_server.xml";
inline constexpr char c_proxyFile[] = "system/lmrconfig/ServerUser.xml";
inline constexpr char c_publicKey[] = "system/lmrconfig/update.key";
inline constexpr char c_workFolder[] = "updatetemp/";
inline constexpr char c_workManifest[] = "updatetemp/system/lmrconfig/update.xml";
inline constexpr char c_readyMark[] = "updatetemp/system/lmrconfig/ready4copy";
inline constexpr char c_oldWorkManifest[] = "updatetemp/config/update.xml";
inline constexpr char c_oldReadyMark[] = "updatetemp/config/ready4copy";
inline constexpr char c_configWorkFolder[] = "updateconfigtemp/";
inline constexpr char c_backupFolder[] = "updatebackup/";
// Exists while the installation is neither the old version nor the new one.
inline constexpr char c_journal[] = "updatebackup/journal";

inline constexpr char c_obstacleNote[] = "User/updateobstacle.txt";

inline constexpr char c_client[] = "Velmora.exe";

// "a/b/name"; nothing for what is absolute, leads upwards or into a work folder. The top folder is "" or one separator.
RENEWKIT_API std::optional<std::string> RelativePath(std::string_view folder, std::string_view name);
bool LeadsThroughLink(const std::string& relative);
// The file behind "X.exe" or "X.dll" of the top folder, whether it exists or not; other paths as they are.
std::string RealName(const std::string& relative);
bool IsAmongPrograms(std::string_view relative);

// Starts a program of the installation, named as a manifest names it. The handle must be closed.
RENEWKIT_API HANDLE StartInstalled(const std::string& program, const std::vector<std::string>& arguments = {});

// Holds a name that is unique on this machine, as long as it lives.
class RENEWKIT_API NamedLock {
public:
    static std::string OfUpdate();  // one for the updater and the installer
    static std::string OfClient();

    NamedLock() = default;
    NamedLock(const NamedLock&) = delete;
    ~NamedLock();
    bool TryTake(const std::string& name);

private:
    HANDLE m_mutex = nullptr;
};

// Why this user cannot update this installation, or change these paths of it, as a sentence; empty: he can.
RENEWKIT_API CString ObstacleToUpdate();
CString ObstacleTo(const std::vector<std::string>& paths);
// What the user is told of a version that he cannot have; and whether that is still so, which he need not hear at each
// start.
RENEWKIT_API void NoteObstacle(const CString& version, const CString& obstacle,
                               const std::vector<std::string>& paths = {});
RENEWKIT_API bool IsObstacleKnown(const CString& version, const CString& present = ObstacleToUpdate());

// What 在线升级 demands, and what ends it when no version was put in place.
RENEWKIT_API void SetManifestAside();
RENEWKIT_API void BringManifestBack();

// True when an installation was broken off. The installer has then been started, and the caller must end.
RENEWKIT_API bool ResumeInstallation();

}  // namespace update
