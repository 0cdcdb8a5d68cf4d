#pragma once

#include <array>
#include <string>
#include <utility>

#include "platform/Types.h"

// Objects whose members are called by name, and the values that go in and out. Names and texts are UTF-16.

inline constexpr HRESULT S_OK = 0, S_FALSE = 1, E_NOTIMPL = 0x80004001, E_FAIL = 0x80004005, E_UNEXPECTED = 0x8000FFFF,
                         DISP_E_MEMBERNOTFOUND = 0x80020003, DISP_E_UNKNOWNNAME = 0x80020006,
                         DISP_E_EXCEPTION = 0x80020009;
constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}
constexpr bool FAILED(HRESULT result) {
    return result < 0;
}

struct GUID {
    DWORD Data1 = 0;
    WORD Data2 = 0, Data3 = 0;
    std::array<BYTE, 8> Data4{};
};

// Holds one reference.
template <class T>
class CComPtr {
public:
    CComPtr(T* object = nullptr) : m_object(object) {
        if (m_object)
            m_object->AddRef();
    }
    CComPtr(const CComPtr& other) : CComPtr(other.m_object) {}
    CComPtr& operator=(CComPtr other) { return std::swap(m_object, other.m_object), *this; }
    ~CComPtr() {
        if (m_object)
            m_object->Release();
    }

    static CComPtr Adopt(T* counted) {
        CComPtr held;
        held.m_object = counted;
        return held;
    }
    T* Detach() { return std::exchange(m_object, nullptr); }
    operator T*() const { return m_object; }
    T* operator->() const { return m_object; }

private:
    T* m_object;
};

using DISPID = LONG;
inline constexpr DISPID DISPID_PROPERTYPUT = -3;
inline constexpr WORD DISPATCH_METHOD = 1, DISPATCH_PROPERTYGET = 2, DISPATCH_PROPERTYPUT = 4,
                      DISPATCH_PROPERTYPUTREF = 8;

struct VARIANT;

struct DISPPARAMS {
    const VARIANT* rgvarg = nullptr;  // the last argument first
    const DISPID* rgdispidNamedArgs = nullptr;
    UINT cArgs = 0;
    UINT cNamedArgs = 0;
};

class IDispatch {
public:
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;
    virtual HRESULT GetIDOfName(const std::u16string& name, DISPID& id) = 0;
    // A method refuses DISPATCH_PROPERTYGET with DISP_E_MEMBERNOTFOUND: so a script knows that it is one.
    virtual HRESULT Invoke(DISPID id, WORD flags, const DISPPARAMS& arguments, VARIANT& result) = 0;

protected:
    ~IDispatch() = default;
};

enum VARTYPE : WORD {
    VT_EMPTY = 0,
    VT_NULL = 1,
    VT_I4 = 3,
    VT_R8 = 5,
    VT_BSTR = 8,
    VT_DISPATCH = 9,
    VT_BOOL = 11,
    VT_INT = 22,
    VT_UINT = 23
};

// Owns what it holds, and is copied like any value.
struct VARIANT {
    VARIANT(VARTYPE type = VT_EMPTY) : vt(type) {}
    VARIANT(int value, VARTYPE type = VT_I4) : vt(type), number(value) {}
    VARIANT(UINT value) : vt(VT_UINT), number(value) {}
    VARIANT(double value) : vt(VT_R8), number(value) {}
    VARIANT(bool value) : vt(VT_BOOL), number(value) {}
    VARIANT(std::u16string value) : vt(VT_BSTR), text(std::move(value)) {}
    VARIANT(const char16_t* value) : vt(VT_BSTR), text(value ? value : u"") {}
    VARIANT(IDispatch* value) : vt(VT_DISPATCH), object(value) {}
    VARIANT(const char*) = delete;  // would pass for a truth value

    VARTYPE vt;
    double number = 0;  // of all kinds of numbers, and of VT_BOOL
    std::u16string text;
    CComPtr<IDispatch> object;
};
using CComVariant = VARIANT;
