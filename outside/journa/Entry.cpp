#include <cstring>

#include "outside/journa/QXLoggerWrapper.h"

// The log needs neither start nor end; others forward theirs to these.
extern "C" {

__attribute__((visibility("default"))) int InitEntity() {
    return 1;
}

__attribute__((visibility("default"))) int UninitEntity() {
    return 1;
}

__attribute__((visibility("default"))) void* GetServiceObject(const char* name, void*) {
    return name && strcmp(name, "QXLogger") == 0 ? GetQxLogger("Valtri") : nullptr;
}
}
