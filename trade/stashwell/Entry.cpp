/*
 * Offers the database module through three C functions, of which GetServiceObject finds the one
 * static service by its name.
 */
#include <string_view>

#include "trade/stashwell/SqliteDatabase.h"

namespace {

class CSqlite3DB final : public ISqlite3DB {
public:
    ISqliteDatabase* OpenDatabase(const char* path) override { return path ? CSqliteDatabase::Open(path) : nullptr; }
};

constinit CSqlite3DB g_service;

}  // namespace

#define STASHWELL_ENTRY extern "C" __attribute__((visibility("default")))

STASHWELL_ENTRY int InitEntity() {
    return 1;
}

STASHWELL_ENTRY int UninitEntity() {
    return 1;
}

STASHWELL_ENTRY void* GetServiceObject(const char* name, void*) {
    // The void pointer carries the address of the ISqlite3DB part, so the caller must cast it back
    // to exactly that type.
    return name && std::string_view(name) == "Sqlite3DB" ? static_cast<ISqlite3DB*>(&g_service) : nullptr;
}
