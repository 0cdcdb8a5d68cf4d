#pragma once

#include <cstdint>

#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

#pragma pack(push, 1)
struct ColorProperty {
    int16_t id;
    char name[20];  // GBK; a name of 20 bytes has no terminating zero
    COLORREF color;
    int32_t penStyle;  // 0 solid, 1 dash, 2 dot, -1 no line
    int32_t penWidth;
};
#pragma pack(pop)
static_assert(sizeof(ColorProperty) == 34);

class IQxColor {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    // An empty or unknown scheme means the current one. Null when the scheme has no such item.
    virtual ColorProperty* GetColorItem(int id, const CString& scheme) = 0;
    virtual COLORREF GetColor(int line) = 0;  // default colour of indicator line 1, 2 ...; 0xFFFFFF when absent
    virtual int SetColor(int id, const COLORREF* color) = 0;
    virtual void SetSchemeColor(const CString& scheme, int id, COLORREF color) = 0;
    virtual void CopyScheme(const CString& name, const CString& source) = 0;
    virtual void SetCurrentScheme(const CString& name) = 0;
    virtual void GetCurrentSchemeName(CString* out) = 0;
    virtual int GetSchemeNames(CStringArray* out) = 0;
    virtual int GetBuiltInSchemeCount() = 0;
    virtual void DeleteScheme(const CString& name) = 0;
    virtual bool ResetScheme(const CString& name, const CUIntArray& ids) = 0;
    virtual void Reload() = 0;
    virtual CString ToHtmlColor(COLORREF color) = 0;

protected:
    ~IQxColor() = default;
};
