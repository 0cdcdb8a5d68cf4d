/*
 * Loads the push library once for the whole process and looks up its functions by name. Callers
 * must run Load first and test each pointer before they call it.
 */
#include "trade/logic/push/InfoPushCore.h"

#include "helpers/text/Paths.h"
#include "platform/system/Module.h"

template <class Function>
static void Find(HMODULE library, const char* name, Function*& function) {
    function = GetProcAddress<Function>(library, name);
}

CInfoPushCore& CInfoPushCore::Instance() {
    static CInfoPushCore core;
    return core;
}

bool CInfoPushCore::Load() {
    // A failed load is not remembered: the next call tries again.
    if (m_library)
        return true;
    // By its true name: "X.dll" means X.so only beside the programs.
    m_library = LoadLibrary(GetFolderByKind(FOLDER_SUPPORT) + "KZRPush.so");
    Find(m_library, "SetConnectInfo", SetConnectInfo);
    Find(m_library, "CloseConnect", CloseConnect);
    Find(m_library, "ReadPushInfo", ReadPushInfo);
    return m_library != nullptr;
}
