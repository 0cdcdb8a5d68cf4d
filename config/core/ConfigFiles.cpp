#include "config/core/ConfigFiles.h"

#include <map>
#include <memory>
#include <string>

#include "outside/sharedon/VersionDefine.h"

namespace {

std::map<std::string, std::unique_ptr<CConfigBase>>& OpenFiles() {
    static std::map<std::string, std::unique_ptr<CConfigBase>> files;
    return files;
}

}  // namespace

CConfigBase* OpenConfigFile(const ConfigFile& file) {
    auto& slot = OpenFiles()[file.installed ? file.installed : file.user];
    if (!slot) {
        slot = std::make_unique<CConfigBase>();
        slot->Load(file.resource, file.installed, file.user, file.compressed, file.secret);
    }
    return slot.get();
}

CConfigBase* OpenMenuBarConfig() {
    constexpr int menus[] = {3166, 3169, 3172, 3173, 3174, 3175, 3176, 3179, 3181, 3183};
    constexpr char installed[] = "system/lmrconfig/MenuBar.xml";
    const int edition = IVersionDefine::instance()->GetEdition();
    if (edition >= 0 && edition < static_cast<int>(std::size(menus)))
        return OpenConfigFile({menus[edition], installed, "system/lmrconfig/MenuBarUser.xml", 1});
    auto& slot = OpenFiles()[installed];
    if (!slot)
        slot = std::make_unique<CConfigBase>();
    return slot.get();
}

void SaveConfigFiles() {
    for (const auto& [path, file] : OpenFiles())
        file->Save();
}

void ReloadUserFiles() {
    for (const auto& [path, file] : OpenFiles()) {
        if (path != c_serverFile.installed)  // common to all accounts
            file->ReloadUserFile();
    }
}

void ReleaseConfigFiles() {
    OpenFiles().clear();
}
