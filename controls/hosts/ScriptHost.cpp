#include "controls/ScriptHost.h"

#include <map>
#include <optional>

#include "platform/script/ScriptEngine.h"
#include "platform/system/Files.h"
#include "platform/text/CString.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

struct ScriptNamedItem {
    IDispatch* object;
    GUID type;
    DWORD flags;
};

class CScriptHost {
public:
    bool StartEngine() {
        auto started = script::Engine::Create([this](const script::Error& error) { OnScriptError(error); });
        if (!started)
            return false;
        for (const auto& [name, item] : items) {
            const bool isSeen = item.flags & (SCRIPTITEM_ISVISIBLE | SCRIPTITEM_GLOBALMEMBERS);
            if (isSeen && !started->AddObject(name, item.object, item.flags & SCRIPTITEM_GLOBALMEMBERS))
                return false;
        }
        engine = std::move(started);
        return true;
    }

    std::optional<ITypeLib> typeLib;
    IScriptHostNotify* notify = nullptr;
    std::map<std::u16string, ScriptNamedItem> items;
    std::unique_ptr<script::Engine> engine;

private:
    void OnScriptError(const script::Error& error) const {
        CString told;
        told.Format("Source:%s\nLine:%d\nDescription:%s", text::Utf16ToGbk(error.source).c_str(), error.line,
                    text::Utf16ToGbk(error.description).c_str());
        if (notify)
            notify->OnScriptError(0, told);
    }
};

CScriptHostWrapper::CScriptHostWrapper() : m_host(std::make_unique<CScriptHost>()) {}

CScriptHostWrapper::~CScriptHostWrapper() = default;

LONG CScriptHostWrapper::RegNotifyObj(IScriptHostNotify* notify) {
    m_host->notify = notify;
    return 0;
}

int CScriptHostWrapper::AddScriptDispatch(const char16_t* name, const GUID& type, IDispatch* object, DWORD flags) {
    m_host->items[name ? name : u""] = {object, type, flags};
    return 0;
}

bool CScriptHostWrapper::Initialize(const char* typeLibPath, const char* engine) {
    Finalize();
    if (!m_host->typeLib) {
        ITypeLib library;
        if (!typeLibPath || !files::Read(typeLibPath, library.content))
            return false;
        m_host->typeLib = library;
    }
    if (m_host->notify)
        m_host->notify->OnInitialize();
    const bool isKnown = !engine || text::EqualNoCase(engine, "JScript") || text::EqualNoCase(engine, "JavaScript");
    return isKnown && m_host->StartEngine();
}

bool CScriptHostWrapper::ExecuteScript(const char* script) {
    return script && m_host->engine && m_host->engine->Run(text::GbkToUtf16(script));
}

bool CScriptHostWrapper::ExecuteScriptFile(const char* path) {
    const std::string script = path ? files::Read(path) : "";
    return !script.empty() && ExecuteScript(script.c_str());
}

IDispatch* CScriptHostWrapper::GetScriptDispatch(const char16_t* itemName) {
    if (!m_host->engine || (itemName && !m_host->items.contains(itemName)))
        return nullptr;
    return m_host->engine->Global().Detach();
}

ITypeLib* CScriptHostWrapper::GetTypeLib() {
    return m_host->typeLib ? &*m_host->typeLib : nullptr;
}

void CScriptHostWrapper::Finalize() {
    m_host->engine.reset();
}
