#pragma once

#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// The kinds of short-term market events, and those that the user switched off.
class IQxShortTermWizard {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual void Reload() = 0;
    virtual BOOL GetEventInfo(int marketType, int eventId, CString& name, int& decimal1, int& decimal2, CString& suffix,
                              CString& seperator) = 0;
    virtual int GetEventNames(CUIntArray* ids, CStringArray* names) = 0;
    virtual int GetSelectedEvents(CUIntArray* out) = 0;  // the events switched off
    virtual BOOL SetSelectedEvents(CUIntArray* ids) = 0;

protected:
    ~IQxShortTermWizard() = default;
};
