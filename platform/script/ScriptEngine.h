#pragma once

#include <functional>
#include <memory>

#include "platform/script/Automation.h"
#include "platform/system/Module.h"

// JavaScript outside any page. The engine is a library of its own, loaded with the first script. It belongs to the
// thread that made it, and reaches nothing but the objects that it is given.
namespace script {

struct Error {
    std::u16string source;  // the kind of error
    int line = 0;           // the first is 0
    std::u16string description;
};
using ErrorSink = std::function<void(const Error&)>;

class Engine {
public:
    static std::unique_ptr<Engine> Create(ErrorSink onError);  // null when it is not installed
    virtual ~Engine() = default;                               // its objects answer E_UNEXPECTED from then on

    // With `globalMembers` scripts may leave the object's name out.
    virtual bool AddObject(const std::u16string& name, IDispatch* object, bool globalMembers) = 0;
    virtual bool Run(const std::u16string& text) = 0;
    virtual CComPtr<IDispatch> Global() = 0;
};

using CreateEngineCall = Engine*(ErrorSink onError);

inline std::unique_ptr<Engine> Engine::Create(ErrorSink onError) {
    static auto* const create =
        GetProcAddress<CreateEngineCall>(LoadLibrary("PlatformScript.dll"), "CreateScriptEngine");
    return std::unique_ptr<Engine>(create ? create(std::move(onError)) : nullptr);
}

}  // namespace script
