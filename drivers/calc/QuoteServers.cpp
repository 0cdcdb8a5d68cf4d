/*
 * Keeps a connection to the quote servers open for the life of an object and finds securities by
 * their code. The constructor starts the connection and waits for a code table, because lookups
 * depend on it, and only then makes the quote cache. Callbacks report the arrival through a small
 * object guarded by a lock.
 */
#include "drivers/calc/QuoteServers.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <stdexcept>

#include "formula/service/DynaInfoCache.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/Quovault.h"
#include "outside/hostora/ModulePluginMgr.h"

namespace {

constexpr std::chrono::seconds PATIENCE(15);

// Servers send their code tables after the login.
struct Readiness : common::StatusCallBacker {
    void onStatus(common::StatusType status, const common::Result& result, int) override {
        const std::lock_guard guard(lock);
        // Once set it stays set; a later failure does not take it back.
        ready = ready || (status == common::StatusType_CodeProperty && result.ok);
        changed.notify_all();
    }
    bool Wait() {
        std::unique_lock guard(lock);
        // The condition is checked before waiting too, so an answer that came earlier is not
        // missed.
        return changed.wait_for(guard, PATIENCE, [this] { return ready; });
    }
    std::mutex lock;
    std::condition_variable changed;
    bool ready = false;
};

}  // namespace

CQuoteServers::CQuoteServers() {
    // Loaded here: other threads do not load modules.
    IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr);
    const auto readiness = std::make_shared<Readiness>();
    // Registered before init, so that no status is lost.
    IConnectServer::instance()->registerStatusCallBacker(readiness);
    CQuovault::init();
    const bool ready = readiness->Wait();
    IConnectServer::instance()->unregisterStatusCallBacker(readiness);
    if (!ready) {
        // A constructor that throws gets no destructor call, so the release is done here.
        CQuovault::release();
        throw std::runtime_error("no quote server answers");
    }
    m_quotes = std::make_shared<CDynaInfoCache>(IQuoteWrapper::create());
}

CQuoteServers::~CQuoteServers() {
    // The cache goes before the service it was made from.
    m_quotes.reset();
    CQuovault::release();
}

common::CodeProperty CQuoteServers::FindCode(const std::string& text) const {
    common::CodeID code;
    std::shared_ptr<common::CodeProperty> property;
    ICodePropertyMng* codes = ICodePropertyMng::instance();
    if (codes->getCodeIDByCode(text, code).ok && codes->getCodeProperty(code, property).ok && property)
        return *property;
    throw std::runtime_error("unknown security: " + text);
}
