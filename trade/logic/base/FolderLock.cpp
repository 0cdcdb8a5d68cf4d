/*
 * Makes a folder the property of one process through flock, and shares that one lock among all
 * callers inside the process.
 */
#include "trade/logic/base/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <map>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "trade/channel/Core.h"

std::shared_ptr<CFolderLock> CFolderLock::Take(const std::string& folder) {
    static std::map<std::string, std::weak_ptr<CFolderLock>> s_taken;  // a second flock would fail against our own
    if (folder.empty() || !files::MakeFolders(folder))
        return nullptr;
    const std::string native = paths::Native(folder);
    // An expired entry yields null here, so a folder whose last holder has gone is locked afresh.
    if (const auto taken = s_taken[native].lock())
        return taken;

    const int descriptor = open(native.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return nullptr;
    const std::shared_ptr<CFolderLock> lock(new CFolderLock(descriptor));
    // LOCK_NB returns at once instead of waiting; on failure the local pointer closes the
    // descriptor.
    if (flock(descriptor, LOCK_EX | LOCK_NB) != 0) {
        orderixLog.Error("%s is held by another process: no baskets and no stop-loss tasks here", folder);
        return nullptr;
    }
    s_taken[native] = lock;
    return lock;
}

CFolderLock::~CFolderLock() {
    close(m_descriptor);
}
