#include "controls/DispatchHelper.h"

bool DispatchHelper::CreateParameters(int count) {
    m_parameters.assign(count > 0 ? count : 0, VARIANT());
    return true;
}

bool DispatchHelper::Put(UINT index, const VARIANT& value) {
    if (index >= m_parameters.size())
        return false;
    m_parameters[index] = value;
    return true;
}

bool DispatchHelper::GetDispid(const char16_t* name, DISPID* id) {
    return m_target && name && id && SUCCEEDED(m_target->GetIDOfName(name, *id));
}

bool DispatchHelper::Call(DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT* result) {
    VARIANT answer;
    if (!m_target || FAILED(m_target->Invoke(id, flags, arguments, answer)))
        return false;
    if (result)
        *result = answer;
    return true;
}

bool DispatchHelper::InvokeEx(DISPID id, CComVariant* result) {
    return Call(id, DISPATCH_METHOD, {m_parameters.data(), nullptr, static_cast<UINT>(m_parameters.size()), 0}, result);
}

bool DispatchHelper::GetProperty(const char16_t* name, VARIANT* result) {
    DISPID id;
    return GetDispid(name, &id) && Call(id, DISPATCH_PROPERTYGET, {}, result);
}

bool DispatchHelper::SetProperty(const char16_t* name, const VARIANT* value) {
    DISPID id;
    return value && GetDispid(name, &id) &&
           Call(id, value->vt == VT_DISPATCH ? DISPATCH_PROPERTYPUTREF : DISPATCH_PROPERTYPUT,
                {value, &DISPID_PROPERTYPUT, 1, 1}, nullptr);
}
