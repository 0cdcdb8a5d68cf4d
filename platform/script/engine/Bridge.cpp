/*
 * Carries calls and values between a QJSEngine and the program's IDispatch objects, in both
 * directions. A program object reaches scripts as a proxy whose reads, writes and calls go through
 * Bridge::use to Invoke; a script object reaches the program as a ScriptObject whose calls go
 * through FindMember and UseMember. ToScript and FromScript convert at each crossing and turn an
 * object that comes home into the original. ScriptEngine owns the bridge by a shared pointer,
 * while script objects hold it weakly, so they may outlive the engine.
 */
#include "platform/script/engine/Bridge.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

// Report finds the script's own lines by this name in error places and stacks, so evaluate has to
// be given the same one.
constexpr char c_scriptName[] = "velmora-script";

// The call with the bridge returns three functions. wrap makes the proxy of a program object: a
// read first tries get, and if that answers memberNotFound the member is a method, so the script
// receives a function that invokes it. An unknown name reads as undefined; other failures throw.
// The | 0 makes the codes signed like HRESULT: 0x80020003 becomes -2147352573. lift makes a global
// name stand for an owner's member. use works on script objects; with method and get together, a
// member that is no function is simply read.
constexpr char c_helpers[] = R"((function (bridge) {
    const method = 1, get = 2, put = 4, memberNotFound = 0x80020003 | 0, unknownName = 0x80020006 | 0;
    const checked = function (name, answer) {
        if (answer[0] < 0)
            throw new Error(name + ' failed: 0x' + (answer[0] >>> 0).toString(16));
        return answer[1];
    };
    return {
        wrap: id => new Proxy({}, {
            get: function (_, name) {
                if (name === Symbol.toPrimitive)
                    return () => '[object]';
                const answer = typeof name == 'string' ? bridge.use(id, name, get, []) : [unknownName];
                if (answer[0] == memberNotFound)
                    return (...values) => checked(name, bridge.use(id, name, method, values));
                return answer[0] == unknownName ? undefined : checked(name, answer);
            },
            set: function (_, name, value) {
                checked(name, bridge.use(id, name, put, [value]));
                return true;
            }
        }),
        lift: function (global, owner, name) {
            Object.defineProperty(global, name, {get: () => owner[name], set: value => { owner[name] = value; }, configurable: true});
        },
        use: function (self, name, flags, values) {
            try {
                const member = name === undefined ? self : self[name];
                if (flags & method && (typeof member == 'function' || !(flags & get)))
                    return [true, member.apply(self, values)];
                return [true, flags & get ? member : self[name] = values[0]];
            } catch (error) {
                return [false, error];
            }
        }
    };
}))";

// The program's handle on one script value, which itself stays in the bridge under a number.
class ScriptObject final : public IDispatch {
public:
    ScriptObject(std::weak_ptr<Bridge> bridge, int value) : m_bridge(std::move(bridge)), m_value(value) {}

    ULONG AddRef() override { return ++m_count; }
    ULONG Release() override {
        if (--m_count > 0)
            return m_count;
        // Dropping the entry lets the engine collect the value. When the bridge is gone, its table
        // went with it.
        if (const auto bridge = m_bridge.lock())
            bridge->Forget(m_value);
        delete this;
        return 0;
    }
    HRESULT GetIDOfName(const std::u16string& name, DISPID& id) override {
        const auto bridge = m_bridge.lock();
        return bridge ? bridge->FindMember(m_value, QString::fromStdU16String(name), id) : E_UNEXPECTED;
    }
    HRESULT Invoke(DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT& result) override {
        const auto bridge = m_bridge.lock();
        return bridge ? bridge->UseMember(m_value, id, flags, arguments, result) : E_UNEXPECTED;
    }
    // 0 means that the value belongs to another bridge or to none; real numbers begin at 1.
    int ValueIn(const Bridge* bridge) const { return m_bridge.lock().get() == bridge ? m_value : 0; }

private:
    const std::weak_ptr<Bridge> m_bridge;
    const int m_value;
    // Starts at 0: the VARIANT or CComPtr that receives the new object takes the first reference.
    ULONG m_count = 0;
};

class ScriptEngine final : public script::Engine {
public:
    explicit ScriptEngine(script::ErrorSink onError) : m_bridge(std::make_shared<Bridge>(std::move(onError))) {}
    // A running call may still hold the bridge, so Close drops the error sink and the program's
    // objects at once instead of leaving that to the bridge's destructor.
    ~ScriptEngine() override { m_bridge->Close(); }

    bool AddObject(const std::u16string& name, IDispatch* object, bool globalMembers) override {
        if (name.empty() || !object)
            return false;
        m_bridge->AddObject(QString::fromStdU16String(name), object, globalMembers);
        return true;
    }
    bool Run(const std::u16string& text) override {
        // The script may make the program destroy this ScriptEngine; the local copy keeps the
        // bridge alive until Run has returned.
        const std::shared_ptr<Bridge> held = m_bridge;
        return held->Run(QString::fromStdU16String(text));
    }
    CComPtr<IDispatch> Global() override { return m_bridge->Global().object; }

private:
    const std::shared_ptr<Bridge> m_bridge;
};

}  // namespace

// Engine::Create looks this up by its plain name, hence the C linkage and the visibility. The
// caller owns the result.
extern "C" __attribute__((visibility("default"))) script::Engine* CreateScriptEngine(script::ErrorSink onError) {
    return new ScriptEngine(std::move(onError));
}

Bridge::Bridge(script::ErrorSink onError) : m_onError(std::move(onError)) {
    // Without this the script collector could delete the bridge, which the shared pointer already
    // owns.
    QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
    m_helpers = m_engine.evaluate(QString::fromLatin1(c_helpers), "helpers").call({m_engine.newQObject(this)});
}

void Bridge::AddObject(const QString& name, IDispatch* object, bool globalMembers) {
    m_engine.globalObject().setProperty(name, ToScript(object));
    if (globalMembers)
        m_globalOwners.push_back(object);
}

// An object does not list its members, so it is asked for each word of the script.
void Bridge::ShowGlobalMembers(const QString& text) {
    // With the Unicode option \w also covers letters such as Chinese ones, so members with such
    // names are found.
    const QRegularExpression word(R"([\w$]+)", QRegularExpression::UseUnicodePropertiesOption);
    // A name that the global object already has is left alone, so built-ins and scripts' own
    // globals win, and among several owners the one added first.
    for (IDispatch* owner : m_globalOwners) {
        for (const QRegularExpressionMatch& found : word.globalMatch(text)) {
            const QString name = found.captured();
            DISPID id;
            if (!m_engine.globalObject().hasProperty(name) && SUCCEEDED(owner->GetIDOfName(name.toStdU16String(), id)))
                m_helpers.property("lift").call({m_engine.globalObject(), ToScript(owner), name});
        }
    }
}

bool Bridge::Run(const QString& text) {
    ShowGlobalMembers(text);
    QStringList places;
    const QJSValue result = m_engine.evaluate(text, c_scriptName, 1, &places);
    // The list of places tells whether the script threw. The result alone would not: a script may
    // throw a plain value, or evaluate to an Error without throwing it.
    if (places.isEmpty())
        return true;
    Report(result, places.join('\n'));
    return false;
}

// An error in the helpers counts for the line of the script that called them.
void Bridge::Report(const QJSValue& error, const QString& places) {
    const QString name = QString::fromLatin1(c_scriptName);
    int line = 1;
    // A thrown plain value has no line of its own, so the line comes from the places:
    // "f:12:-1:velmora-script" gives 12. An Error from the script has its lineNumber; one from the
    // helpers is traced through its stack.
    if (!error.isError())
        line = QRegularExpression(":(-?\\d+):-?\\d+:.*" + name).match(places).captured(1).toInt();
    else if (error.property("fileName").toString().endsWith(name))
        line = error.property("lineNumber").toInt();
    else
        line = QRegularExpression(name + ":(-?\\d+)").match(error.property("stack").toString()).captured(1).toInt();
    const QString source = error.isError() ? error.property("name").toString() : "Error";
    const QString description = (error.isError() ? error.property("message") : error).toString();
    // The sink is copied because it may close the engine, which clears m_onError during the call.
    // Lines go out counted from 0, so 12 becomes 11, and a line that was not found, read as 0,
    // also ends as 0.
    if (const script::ErrorSink tell = m_onError)
        tell({source.toStdU16String(), std::max(std::abs(line) - 1, 0), description.toStdU16String()});
}

// --- The program calls a script ---

HRESULT Bridge::FindMember(int value, const QString& name, DISPID& id) {
    if (!m_values.at(value).hasProperty(name))
        return DISP_E_UNKNOWNNAME;
    // The list is shared by all script objects, so a name has the same number on each of them and
    // keeps it.
    if (!m_names.contains(name))
        m_names.append(name);
    id = static_cast<DISPID>(m_names.indexOf(name) + 1);
    return S_OK;
}

HRESULT Bridge::UseMember(int value, DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT& result) {
    if (id < 0 || id > m_names.size())
        return DISP_E_MEMBERNOTFOUND;
    QJSValue values = m_engine.newArray();
    // DISPPARAMS has the last argument first: of three, script argument 0 is rgvarg[2].
    for (UINT i = 0; i < arguments.cArgs; ++i)
        values.setProperty(i, ToScript(arguments.rgvarg[arguments.cArgs - 1 - i]));
    // Number 0 passes undefined as the name, which makes the helper take the object itself as the
    // member.
    const QJSValue name = id == 0 ? QJSValue() : QJSValue(m_names[id - 1]);
    const QJSValue answer = m_helpers.property("use").call({m_values.at(value), name, int{flags}, values});
    // The helper catches what the script throws and answers [false, error]. The program's result
    // is then left as it was.
    if (!answer.property(0).toBool()) {
        Report(answer.property(1), {});
        return DISP_E_EXCEPTION;
    }
    result = FromScript(answer.property(1));
    return S_OK;
}

// --- A script calls the program ---

QJSValue Bridge::use(int object, const QString& name, int flags, const QJSValue& arguments) {
    std::vector<VARIANT> values;
    // Runs backwards to give Invoke the order it expects: f(a, b) is passed as b, a.
    for (int i = arguments.property("length").toInt() - 1; i >= 0; --i)
        values.push_back(FromScript(arguments.property(i)));
    const bool puts = flags == DISPATCH_PROPERTYPUT;
    // A put marks its value with the named argument DISPID_PROPERTYPUT; puts itself serves as the
    // count, 1 or 0.
    const DISPPARAMS parameters{values.data(), puts ? &DISPID_PROPERTYPUT : nullptr, UINT(values.size()), puts};
    // Holds its own reference, since the call may close the engine and clear m_objects. After that
    // an old proxy's number is out of range, and the script gets E_UNEXPECTED.
    const CComPtr<IDispatch> target = size_t(object) < m_objects.size() ? m_objects[object].dispatch : nullptr;
    DISPID id = 0;
    VARIANT result;
    HRESULT code = target ? target->GetIDOfName(name.toStdU16String(), id) : E_UNEXPECTED;
    if (SUCCEEDED(code))
        code = target->Invoke(id, static_cast<WORD>(flags), parameters, result);
    QJSValue answer = m_engine.newArray();
    answer.setProperty(0, code);
    answer.setProperty(1, ToScript(result));
    return answer;
}

// --- Values ---

QJSValue Bridge::ToScript(IDispatch* object) {
    if (!object)
        return QJSValue::NullValue;
    // A script object that comes back is unpacked to its own value, not wrapped a second time.
    if (const auto* own = dynamic_cast<ScriptObject*>(object); own && own->ValueIn(this))
        return m_values.at(own->ValueIn(this));
    // One proxy for each object, so that === in a script compares the program's objects correctly.
    for (const Object& known : m_objects) {
        if (known.dispatch == object)
            return known.proxy;
    }
    // The size before the push is the index the new entry gets. Entries are not removed singly, so
    // a proxy's number stays right until Close.
    m_objects.push_back({object, m_helpers.property("wrap").call({static_cast<int>(m_objects.size())})});
    return m_objects.back().proxy;
}

QJSValue Bridge::ToScript(const VARIANT& value) {
    switch (value.vt) {
        case VT_EMPTY:
            return {};
        case VT_NULL:
            return QJSValue::NullValue;
        case VT_BOOL:
            return value.number != 0;
        case VT_BSTR:
            return QString::fromStdU16String(value.text);
        case VT_DISPATCH:
            return ToScript(static_cast<IDispatch*>(value.object));
        default:
            return value.number;
    }
}

VARIANT Bridge::FromScript(const QJSValue& value) {
    if (value.isBool())
        return value.toBool();
    // Whole numbers in the range of int become VT_I4, others VT_R8: 3.0 arrives as the integer 3,
    // while 2.5 and 3000000000 stay doubles.
    if (value.isNumber())
        return value.toNumber() == value.toInt() ? VARIANT(value.toInt()) : VARIANT(value.toNumber());
    if (value.isString())
        return value.toString().toStdU16String();
    // Null and undefined stay distinct, as VT_NULL and VT_EMPTY, and ToScript turns them back the
    // same way.
    if (!value.isObject())
        return value.isNull() ? VT_NULL : VT_EMPTY;
    for (const Object& known : m_objects) {
        if (known.proxy.strictlyEquals(value))
            return static_cast<IDispatch*>(known.dispatch);
    }
    // Counts up before use, so 0 stays free for ValueIn. The same script object crossing twice
    // gets two numbers and two handles.
    m_values[++m_lastValue] = value;
    return new ScriptObject(weak_from_this(), m_lastValue);
}
