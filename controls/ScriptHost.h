#pragma once

#include <memory>

#include "controls/Widgetra.h"
#include "platform/script/Automation.h"

inline constexpr DWORD SCRIPTITEM_ISVISIBLE = 2, SCRIPTITEM_GLOBALMEMBERS = 8;

// The file in which a module describes its objects. It must be there; scripts ask the objects themselves.
struct ITypeLib {
    std::string content;
};

class IScriptHostNotify {
public:
    virtual void OnInitialize() = 0;  // the time to add the named objects
    virtual void OnScriptError(int kind, const char* text) = 0;

protected:
    ~IScriptHostNotify() = default;
};

class CScriptHost;

// Runs scripts that use the objects of a module. Used on one thread.
class WIDGETRA_API CScriptHostWrapper {
public:
    CScriptHostWrapper();
    virtual ~CScriptHostWrapper();

    LONG RegNotifyObj(IScriptHostNotify* notify);
    // Scripts see it from the next Initialize on. It must outlive the host.
    int AddScriptDispatch(const char16_t* name, const GUID& type, IDispatch* object, DWORD flags);
    bool Initialize(const char* typeLibPath, const char* engine = nullptr);  // null: "JScript"
    bool ExecuteScript(const char* text);
    bool ExecuteScriptFile(const char* path);
    IDispatch* GetScriptDispatch(const char16_t* itemName = nullptr);  // the caller releases it
    ITypeLib* GetTypeLib();
    void Finalize();

private:
    const std::unique_ptr<CScriptHost> m_host;
};
