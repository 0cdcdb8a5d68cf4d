#pragma once

#include "platform/text/CString.h"

// Which edition of the program this installation is: system\lmrconfig\Version.ini, read once.
class IVersionDefine {
public:
    static IVersionDefine* instance();

    virtual ~IVersionDefine() = default;
    virtual CString GetAppName() = 0;  // as shown to the user
    virtual CString GetTitle() = 0;    // of the main window
    virtual CString GetVersion() = 0;
    virtual CString GetProductName(int edition) = 0;
    virtual CString GetProgramName() = 0;  // "Velmora.exe"
    virtual int GetProductType() = 0;
    virtual int GetClientType() = 0;
    virtual int GetAnnounceClientType() = 0;
    virtual int GetDevicePlatform() = 0;
    virtual int GetEdition() = 0;     // 0 to 9
    virtual int GetColorStyle() = 0;  // 1 light: chart texts and default colours are black
    virtual CString GetUserIdPrefix() = 0;
    virtual CString GetH5Version() = 0;
    virtual bool IsTesmirEdition() = 0;  // these two tell which login dialog is shown
    virtual bool IsSorvaneEdition() = 0;
    virtual bool IsServiceEnabled() = 0;
    virtual bool IsAdvisoryEnabled() = 0;
    virtual bool IsDebugMode() = 0;
};

extern "C" __attribute__((visibility("default"))) IVersionDefine* getIVersionDefineObject();
