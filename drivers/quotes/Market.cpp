#include "drivers/quotes/Market.h"

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <stdexcept>

#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/Quovault.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/system/Files.h"
#include "platform/text/Format.h"

namespace {

constexpr std::chrono::seconds c_patience(15);

struct Readiness : common::StatusCallBacker {
    void onStatus(common::StatusType status, const common::Result& result, int) override {
        std::lock_guard lock(mutex);
        hasCodes = hasCodes || (status == common::StatusType_CodeProperty && result.ok);
        hasAll = hasAll || status == common::StatusType_AllReady;
        changed.notify_all();
    }
    // For every server; the quote server's alone, which sends its tables after the login, will do.
    bool wait() {
        std::unique_lock lock(mutex);
        changed.wait_for(lock, c_patience, [this] { return hasCodes && hasAll; });
        return hasCodes;
    }
    std::mutex mutex;
    std::condition_variable changed;
    bool hasCodes = false;
    bool hasAll = false;
};

// Tasks of the library use the settings, which end with the process.
void endMarketData() {
    CQuovault::release();
    CThreadPool::instance()->exit();
}

void copyInstallation(const std::string& to) {
    namespace fs = std::filesystem;
    const fs::path from = fs::path(paths::Native(paths::ProgramFile())).parent_path() / "../Velmora";
    if (fs::exists(from / "system"))
        fs::copy(from / "system", fs::path(to) / "system", fs::copy_options::recursive);
    const fs::path bin = fs::path(to) / "bin";
    fs::create_directory(bin);
    std::error_code none;
    for (const auto& module : fs::directory_iterator(from / "bin", none)) {
        if (module.is_regular_file())  // the folders are the client's own, as that of its log
            fs::create_symlink(fs::canonical(module), bin / module.path().filename());
    }
}

void writeServer(const std::string& server) {
    const size_t colon = server.rfind(':');
    if (colon == std::string::npos)
        throw std::runtime_error("--server HOST:PORT");
    files::Write("system\\lmrconfig\\ServerConfig.xml",
                 text::FormatText("<ServerConfig><Quote><site name=\"%s\" IP=\"%s\" port=\"%s\" DefaultConnect=\"1\" "
                                  "Type=\"0\"/></Quote></ServerConfig>",
                                  {server, server.substr(0, colon), server.substr(colon + 1)}));
}

}  // namespace

Market::Market(const std::string& server, bool play) {
    copyInstallation(m_installation.Folder());
    if (play)
        m_peers = std::make_unique<Peers>(m_installation.Folder());
    if (!server.empty())
        writeServer(server);
    // Loaded here: other threads do not load modules.
    IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr);

    const auto readiness = std::make_shared<Readiness>();
    IConnectServer::instance()->registerStatusCallBacker(readiness);
    CQuovault::init();
    const bool ready = readiness->wait();
    IConnectServer::instance()->unregisterStatusCallBacker(readiness);
    if (ready)
        return;
    endMarketData();
    throw std::runtime_error("no quote server answers");
}

Market::~Market() {
    endMarketData();
}

common::CodeProperty Market::find(const std::string& text) const {
    common::CodeID code;
    const bool isCode = ICodePropertyMng::instance()->getCodeIDByCode(text, code).ok;
    if (const auto property = isCode ? PropertyOf(code) : nullptr)
        return *property;
    throw std::runtime_error("unknown security: " + text);
}
