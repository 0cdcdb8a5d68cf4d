/*
 * Exports the C functions that open, close and hand out the single information core, which is
 * built on first use and stays owned by this library.
 */
#include <string_view>

#include "trade/newsarbor/InformationCore.h"

namespace {

CInformationCore& Core() {
    static CInformationCore core;
    return core;
}

}  // namespace

#define NEWSARBOR_ENTRY extern "C" __attribute__((visibility("default")))

NEWSARBOR_ENTRY int InitEntity() {
    Core().Open();
    return 1;
}

NEWSARBOR_ENTRY int UninitEntity() {
    Core().Close();
    return 1;
}

NEWSARBOR_ENTRY void* GetServiceObject(const char* name, void*) {
    return name && std::string_view(name) == "InformationCore" ? static_cast<IInformationCore*>(&Core()) : nullptr;
}
