#include "config/core/MachineId.h"

#include <random>

#include "platform/system/UserStore.h"

CString NewGuidText() {
    std::random_device random;
    CString text;
    text.Format("{%08X-%04X-4%03X-%04X-%04X%08X}", random(), random() & 0xFFFF, random() & 0xFFF,
                (random() & 0x3FFF) | 0x8000, random() & 0xFFFF, random());
    return text;
}

CString GetMachineUid(const CString& product) {
    const std::string key = "SOFTWARE\\QXValtri\\" + product.Str();
    CString uid = userstore::GetString(key, "UID");
    if (uid.IsEmpty()) {
        uid = NewGuidText();
        userstore::SetString(key, "UID", uid.Str());
    }
    return uid;
}
