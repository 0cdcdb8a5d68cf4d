#include "platform/system/Module.h"

#include <dlfcn.h>
#include <link.h>

#include <cstring>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Sync.h"
#include "platform/text/Convert.h"

namespace {

thread_local std::string t_error;

void* Loaded(HMODULE module) {
    return reinterpret_cast<void*>(module);
}

const link_map* Map(HMODULE module) {
    link_map* map = nullptr;
    return module && dlinfo(Loaded(module), RTLD_DI_LINKMAP, &map) == 0 ? map : nullptr;
}

std::string FindModuleFile(LPCTSTR file) {
    std::string name = file;
    if (paths::Extension(name).empty())
        name += ".dll";
    if (!paths::Folder(name).empty() && files::Exists(name))
        return paths::Native(name);
    return paths::Native(paths::BinFolder() + paths::FileName(name));
}

// A handle of what is loaded already, without counting it.
HMODULE Peek(const char* file) {
    void* const module = dlopen(file, RTLD_LAZY | RTLD_NOLOAD);
    if (module)
        dlclose(module);
    return reinterpret_cast<HMODULE>(module);
}

}  // namespace

HMODULE LoadLibrary(LPCTSTR file) {
    if (!file || !*file)
        return nullptr;
    // Local and lazy: plug-ins share class names, and one may still lack functions that are never called.
    void* const module = dlopen(FindModuleFile(file).c_str(), RTLD_LAZY | RTLD_LOCAL);
    if (!module) {
        t_error = text::Utf8ToGbk(dlerror());
        SetLastError(ERROR_FILE_NOT_FOUND);
    }
    return reinterpret_cast<HMODULE>(module);
}

BOOL FreeLibrary(HMODULE module) {
    return module && dlclose(Loaded(module)) == 0;
}

HMODULE GetModuleHandle(LPCTSTR file) {
    static const HMODULE s_program = Peek(nullptr);  // asked for with each service, and looking locks the loader
    return file ? Peek(FindModuleFile(file).c_str()) : s_program;
}

void* GetProcAddress(HMODULE module, LPCSTR name) {
    // The search goes on into linked libraries: look whose the answer is.
    void* const address = module ? dlsym(Loaded(module), name) : nullptr;
    return address && ModuleOfAddress(address) == module ? address : nullptr;
}

std::string GetModuleFileName(HMODULE module) {
    const link_map* const map = Map(module);
    return map && *map->l_name ? paths::FromNative(map->l_name) : paths::ProgramFile();
}

DWORD GetModuleFileName(HMODULE module, char* buffer, DWORD size) {
    const std::string file = GetModuleFileName(module);
    if (!buffer || size == 0)
        return 0;
    const bool fits = file.size() < size;
    memcpy(buffer, file.c_str(), fits ? file.size() + 1 : 0);
    if (!fits)
        *buffer = 0;
    return fits ? static_cast<DWORD>(file.size()) : 0;
}

HMODULE ModuleOfAddress(const void* address) {
    // The handle that dlopen gives is the same pointer.
    dl_find_object found;
    const bool known = _dl_find_object(const_cast<void*>(address), &found) == 0;
    return known ? reinterpret_cast<HMODULE>(found.dlfo_link_map) : nullptr;
}

std::string GetModuleError() {
    return t_error;
}
