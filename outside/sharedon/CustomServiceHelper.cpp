#include "outside/sharedon/CustomServiceHelper.h"

#include "platform/system/Process.h"
#include "platform/system/Sync.h"

bool CustomServiceHelper::Launch(const CString& address) {
    if (address.Find("http://") != 0 && address.Find("https://") != 0)
        return false;
    const HANDLE started = process::Start("/usr/bin/xdg-open", {address.Str()});
    CloseHandle(started);
    return started != nullptr;
}

void CustomServiceHelper::ShutDown() {}
