/*
 * Opens a web address with the desktop's xdg-open and reports whether that program started; an
 * address that IsWebAddress refuses starts nothing.
 */
#include "outside/sharedon/CustomServiceHelper.h"

#include "outside/sharedon/Url.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"

bool CustomServiceHelper::Launch(const CString& address) {
    if (!IsWebAddress(address))
        return false;
    const HANDLE started = process::Start("/usr/bin/xdg-open", {address.Str()});
    CloseHandle(started);
    return started != nullptr;
}

void CustomServiceHelper::ShutDown() {}
