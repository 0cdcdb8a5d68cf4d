#pragma once

#include <memory>

class CSmallMainWnd;

// What the client is to the trading core: a main window, the settings, the data center and the modules of the lines,
// started and ended in the client's order. The thread that makes it is the UI thread. Once in a process. The core
// itself is left to the owner: a driver loads it, its own tests have it built in.
class CTradeHost {
public:
    CTradeHost();
    ~CTradeHost();  // CloseFrame, then ends the modules

    bool WaitForCodes(int milliseconds = 30000);  // false: no quote server has sent its code tables
    void CloseFrame();                            // the main window closes; loaded modules hear of it, once
    CSmallMainWnd& MainWnd() { return *m_mainWnd; }

private:
    struct CodeTables;

    const std::unique_ptr<CSmallMainWnd> m_mainWnd;
    const std::shared_ptr<CodeTables> m_codeTables;
    bool m_frameClosed = false;
};
