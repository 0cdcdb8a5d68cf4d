#pragma once

#include <map>
#include <memory>
#include <string>

#include "platform/mfc/Object.h"

// Finds an object by name: the main window, one of its own, else a module's service.
class CObjectManager {
public:
    static CObjectManager& Get();

    void* Find(const char* name, void* parameter = nullptr);
    void Add(const char* name, std::unique_ptr<CObject> object);
    void Clear();

    template <class Service>
    Service* Find(const char* name) {
        return static_cast<Service*>(Find(name));
    }

private:
    std::map<std::string, std::unique_ptr<CObject>> m_objects;
};

extern "C" {
__attribute__((visibility("default"))) void* QxwGetObject(const char* name, void* parameter);
__attribute__((visibility("default"))) HMODULE QxwGetModuleHandle(const char* file);
}
