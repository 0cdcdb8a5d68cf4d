#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Initial letters of the pinyin readings of GBK text.
class IQxPyjcMgr {
public:
    // Fills at least 8 bytes: up to six first readings, then up to two of the other readings.
    virtual void GetShortInitials(const char* text, int length, char* buffer, int size) = 0;
    // One element for each reading of the character at the pointer; pointer and position move past it.
    virtual CStringArray* GetCharInitials(const char*& text, int& position) = 0;
    virtual void ReleaseArray(CStringArray* array) = 0;
    virtual bool GetInitials(const char* character, CString* out) = 0;
    virtual void GetInitialsText(CString* out, const char* text) = 0;      // ";P;A;Y;H;"
    virtual void GetAllInitials(const char* text, CStringArray* out) = 0;  // every combination of readings
    virtual void GetCharInitialsOrSelf(CString* out, const char* character) = 0;

protected:
    ~IQxPyjcMgr() = default;
};
