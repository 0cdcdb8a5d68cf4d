#pragma once

#include <bit>
#include <string>

#include "platform/Types.h"

// Modules: "X.dll" is X.so in the folder of the programs, whatever folder and letter case the name has. A name with an
// existing path is that file. Handles are counted: each LoadLibrary wants its FreeLibrary.
HMODULE LoadLibrary(LPCTSTR file);  // null: missing or broken, see GetModuleError
BOOL FreeLibrary(HMODULE module);
HMODULE GetModuleHandle(LPCTSTR file);  // of a loaded module, without counting; null names the program

// Only what the module itself defines: never a function of a library that it uses.
void* GetProcAddress(HMODULE module, LPCSTR name);
template <class Function>
Function* GetProcAddress(HMODULE module, LPCSTR name) {
    return std::bit_cast<Function*>(GetProcAddress(module, name));
}

// The file of a module, null for the program. Answers the length; 0 and an empty text when the buffer is too small.
DWORD GetModuleFileName(HMODULE module, char* buffer, DWORD size);
std::string GetModuleFileName(HMODULE module);

HMODULE ModuleOfAddress(const void* address);  // not counted

// The module (program or shared library) whose code calls this, also while it is being loaded.
extern "C" void* __dso_handle;
inline __attribute__((always_inline)) HMODULE ThisModule() {
    return ModuleOfAddress(&__dso_handle);
}

std::string GetModuleError();  // why the last LoadLibrary of this thread failed
