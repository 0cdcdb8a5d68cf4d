#include "config/core/ConfigFiles.h"

#include <future>
#include <map>
#include <memory>
#include <string>

#include "outside/sharedon/VersionDefine.h"

namespace {

std::map<std::string, std::unique_ptr<CConfigBase>>& OpenFiles() {
    static std::map<std::string, std::unique_ptr<CConfigBase>> files;
    return files;
}

std::future<std::unique_ptr<CConfigBase>> g_chartFile;  // read ahead; valid until it is opened

}  // namespace

CConfigBase* OpenConfigFile(const ConfigFile& file) {
    const std::string name = file.installed ? file.installed : file.user;
    auto& slot = OpenFiles()[name];
    if (!slot) {
        const bool isReadAhead = name == c_techKLineFile.installed && g_chartFile.valid();
        slot = isReadAhead ? g_chartFile.get() : std::make_unique<CConfigBase>();
        slot->Load(file.resource, file.installed, file.user, file.compressed, file.secret);
    }
    return slot.get();
}

void ReadChartFileAhead() {
    if (OpenFiles().contains(c_techKLineFile.installed))
        return;
    g_chartFile = std::async(std::launch::async, [] {
        auto file = std::make_unique<CConfigBase>();
        file->ReadAhead(c_techKLineFile.user, c_techKLineFile.compressed);
        return file;
    });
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
    g_chartFile = {};  // waits for it
    OpenFiles().clear();
}
