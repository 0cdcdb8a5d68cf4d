#include <cstring>

// A whole plug-in: it has one service. The module that it links has windows, which are not its own.
extern "C" __attribute__((visibility("default"))) void* GetServiceObject(const char* name, void*) {
    static int service = 42;
    return strcmp(name, "Answer") == 0 ? &service : nullptr;
}
