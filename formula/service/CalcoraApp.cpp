// The plug-in's entry points.
#include "config/core/Services.h"
#include "formula/service/FormulaCore.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "platform/mfc/App.h"
#include "skin/Facette.h"

#define CALCORA_ENTRY extern "C" __attribute__((visibility("default")))

namespace {

class CCalcoraApp : public CWinApp {
public:
    BOOL InitInstance() override {
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        return CWinApp::InitInstance();
    }
    int ExitInstance() override {
        UnstallFacette();
        DeleteFormulaCore();
        return CWinApp::ExitInstance();
    }
};

// Being global, it is constructed when the module is loaded, before an entry point can be called.
CCalcoraApp g_app;

// Logs entry and exit of an entry point with the time it took.
class CScopeLog {
public:
    // The level is asked once and remembered, so BEGIN and END are logged as a pair even if it
    // changes during the call.
    CScopeLog(const char* name, int argument, int line)
        : m_name(name), m_line(line), m_enabled(g_logger.IsEnabledFor(5000)) {
        if (!m_enabled)
            return;
        m_start = g_logger.GetTickCount();
        g_logger.FormatLog(5000, "%d>%s ", "BEGIN:%d", m_line, m_name, argument);
    }
    ~CScopeLog() {
        // END carries the elapsed ticks in the place where BEGIN has the argument.
        if (m_enabled)
            g_logger.FormatLog(5000, "%d>%s ", "END:%d", m_line, m_name, g_logger.GetTickCount() - m_start);
    }

private:
    // Not a copy: the text must outlive the object, as __func__ does.
    const char* m_name;
    int m_line;
    bool m_enabled;
    unsigned m_start = 0;
};

constexpr int FRAME_CLOSES = 1;

}  // namespace

CALCORA_ENTRY int InitEntity() {
    // The object needs a name; an unnamed one would be destroyed at once and log END before the
    // work.
    const CScopeLog log(__func__, 0, __LINE__);
    return 1;
}

CALCORA_ENTRY int UninitEntity() {
    const CScopeLog log(__func__, 0, __LINE__);
    return 1;
}

CALCORA_ENTRY void* GetServiceObject(const char* name, void*) {
    // The cast comes before the pointer turns into void*, because the caller can only turn it back
    // into the interface and the address must be that of this base. An unknown or null name gives
    // null.
    return name && CString(name) == "CalcoraMng" ? static_cast<ICalcoraMng*>(GetFormulaCore()) : nullptr;
}

CALCORA_ENTRY int OnFrameNotify(int code) {
    const CScopeLog log(__func__, code, __LINE__);
    // Asks for an existing core, so closing the frame without one does nothing. Other codes are
    // just logged.
    if (code == FRAME_CLOSES && FindFormulaCore())
        FindFormulaCore()->Release();
    return 1;
}

CALCORA_ENTRY void OnMenuMessage(const char* command, const char*) {
    // Other commands, and a null one, are ignored.
    if (command && CString(command) == "Calcora.FormulaManager")
        GetFormulaCore()->ShowFormulaManager(nullptr);
}

// The result is the application object's answer, handed on unchanged.
CALCORA_ENTRY int DLLPreTranslateMsg(MSG* message) {
    return g_app.PreTranslateMessage(message);
}
