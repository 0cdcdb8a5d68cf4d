#pragma once

#include <tinyxml.h>

#include <optional>

#include "app/Advertising.h"
#include "app/VersionCheck.h"
#include "login/DoLogin.h"
#include "platform/mfc/App.h"
#include "platform/text/CString.h"

class IMessageCenter;
class IQxQuoteSys;
class IUpdateObj;
class IWebpane;

// The program from its first check to the end of the last module.
class CValtriApp : public CWinAppEx {
public:
    CValtriApp();
    static CValtriApp& Get();

    TiXmlDocument& GetSysConfig() { return m_sysconfig; }  // what the installation says about panels and modules

    BOOL InitInstance() override;
    int ExitInstance() override;
    BOOL OnIdle(LONG count) override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    static bool FindInstallation();
    void RemoveOldPatch();
    bool IsOnlyInstance();
    bool CreateMainFrame();
    int DoLogin();
    bool HasOffer(int milliseconds);  // one that can be put to the user now
    bool AwaitsOffer() const { return m_version.valid() || m_offer; }
    bool MayKeepThisVersion();  // false: the updater takes over
    static void CALLBACK LookForLateOffer(HWND, UINT, UINT_PTR timer, DWORD);
    void LoadModules();
    void OpenFirstPanels();
    void ShowMainFrame();
    void StartServices();
    void ShowFirstPages();

    TiXmlDocument m_sysconfig;
    IUpdateObj* m_update = nullptr;
    std::future<VersionReply> m_version;  // until the service has answered
    std::optional<CUpdateOffer> m_offer;  // until it is decided on
    HANDLE m_mutex = nullptr;
    bool m_hadFrame = false;
    bool m_hasData = false;  // the data center runs
    IWebpane* m_browser = nullptr;
    IMessageCenter* m_messages = nullptr;
    LoginResult m_login;
    CDlgAdvertising m_advertisement;
    bool m_guideNeeded = false;
};
