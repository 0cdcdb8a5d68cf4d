#pragma once

#include <QJSEngine>

#include <map>
#include <vector>

#include "platform/script/ScriptEngine.h"

// One engine, with the program's objects as scripts see them and the scripts' objects as the program does.
// Whoever calls into it holds it meanwhile: a script may have the program close its engine.
class Bridge : public QObject, public std::enable_shared_from_this<Bridge> {
    Q_OBJECT

public:
    explicit Bridge(script::ErrorSink onError);

    void Close() { m_onError = nullptr, m_objects.clear(); }
    void AddObject(const QString& name, IDispatch* object, bool globalMembers);
    bool Run(const QString& text);
    VARIANT Global() { return FromScript(m_engine.globalObject()); }

    // For the program's side of a script object.
    HRESULT FindMember(int value, const QString& name, DISPID& id);
    HRESULT UseMember(int value, DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT& result);
    void Forget(int value) { m_values.erase(value); }

    // For the scripts' side of an object of the program. Answers [result code, value].
    Q_INVOKABLE QJSValue use(int object, const QString& name, int flags, const QJSValue& arguments);

private:
    QJSValue ToScript(const VARIANT& value);
    QJSValue ToScript(IDispatch* object);
    VARIANT FromScript(const QJSValue& value);
    void Report(const QJSValue& error, const QString& places);
    void ShowGlobalMembers(const QString& text);

    struct Object {
        CComPtr<IDispatch> dispatch;
        QJSValue proxy;
    };

    QJSEngine m_engine;
    script::ErrorSink m_onError;
    QJSValue m_helpers;
    std::vector<Object> m_objects;
    std::vector<IDispatch*> m_globalOwners;
    std::map<int, QJSValue> m_values;  // those that the program holds
    int m_lastValue = 0;
    QStringList m_names;  // a member's number is its place here plus 1; 0 is the object itself
};
