/*
 * Collects the arguments of an Automation call by index and then calls a member of the object by
 * its DISPID or name. The parameters are made with CreateParameters and filled before Invoke. For
 * f(a, b, c) index 2 takes a and index 0 takes c.
 */
#pragma once

#include <vector>

#include "controls/Widgetra.h"
#include "platform/script/Automation.h"

// Calls the members of an object, which it only borrows. Parameter 0 is the last argument of the call.
class WIDGETRA_API DispatchHelper {
public:
    explicit DispatchHelper(IDispatch* target = nullptr) : m_target(target) {}
    void SetDispatch(IDispatch* target) { m_target = target; }

    bool CreateParameters(int count);
    void DeleteParameters() { m_parameters.clear(); }
    bool AddParameter(UINT index, int value) { return Put(index, {value, VT_INT}); }
    bool AddParameter(UINT index, UINT value) { return Put(index, value); }
    bool AddParameter(UINT index, IDispatch* value) { return Put(index, value); }
    // A null pointer is refused here with false, before it could be dereferenced.
    bool AddParameter(UINT index, const VARIANT* value) { return value && Put(index, *value); }
    bool AddParameter(UINT index, const char16_t* value) { return Put(index, value); }
    bool AddNullParameter(UINT index) { return Put(index, VT_NULL); }

    bool GetDispid(const char16_t* name, DISPID* id);
    bool Invoke(DISPID id) { return InvokeEx(id, nullptr); }
    bool InvokeEx(DISPID id, CComVariant* result);
    bool GetProperty(const char16_t* name, VARIANT* result);
    bool SetProperty(const char16_t* name, const VARIANT* value);

private:
    bool Put(UINT index, const VARIANT& value);
    bool Call(DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT* result);

    // No reference is counted for it, so the object has to outlive the calls.
    IDispatch* m_target;
    std::vector<VARIANT> m_parameters;
};
