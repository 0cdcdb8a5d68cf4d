#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

// The one report of the user's own groups: service "Gridora.IDrawQuoteReportSelfBlock". User-interface thread.
class IDrawQuoteReportSelfBlock {
public:
    static IDrawQuoteReportSelfBlock* instance();  // inside the plug-in; others ask for the service

    virtual BOOL SetColumnSet(const CString& name) = 0;
    virtual void SwitchGroup(const CString& group) = 0;

protected:
    ~IDrawQuoteReportSelfBlock() = default;
};
