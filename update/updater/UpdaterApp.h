#pragma once

#include <string>
#include <vector>

#include "platform/mfc/App.h"

class CUpdateObj;

// Downloads a new version and hands it to the installer; else a client runs afterwards. "-mod fromvaltri": the user has
// agreed already. "-restart": the client that he did it in is about to end.
class CUpdaterApp : public CWinAppEx {
public:
    BOOL InitInstance() override;

    std::vector<std::string> m_arguments;

private:
    bool Has(const char* argument) const;
    bool Update();
    bool Download();
    static bool StartInstaller();
    void StartClient() const;
};
