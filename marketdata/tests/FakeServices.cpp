/*
 * Provides the fake account, activity and announcement services and the fake code table, and
 * implements the Receiver that tests read deliveries from. Constructing a FakeCodeTable installs
 * it and destroying it takes it out again. A Receiver links two sides: callbacks append under its
 * lock and wake the waiting test, which takes the deliveries in order of arrival.
 */
#include "marketdata/tests/FakeServices.h"

#include "marketdata/connection/CodeTable.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/promptix/DlgAnnouncePageMgr.h"

std::atomic<int> TestAccount::refreshes{0};
std::atomic<int> TestAccount::tokenLength{32};
std::atomic<bool> TestAccount::isSlow{false};

namespace {

class Account : public ILoginAccount {
public:
    common::Result Login(const CString&, const CString&, const int*, LoginAccountInfo*) override { return {}; }
    common::Result GetAccountInfo(LoginAccountInfo& info) override {
        info.userId = "v1000001";
        return {};
    }
    common::Result SaveLoginInput(const CString&, const CString&, const CString&, bool) override { return {}; }
    std::string GetQuoteToken(bool refresh) override {
        // Counted before the possible block, so a test can see the request while the token is
        // still held back.
        TestAccount::refreshes += refresh;
        // Blocks while isSlow is true. std::atomic::wait needs a notify after the change to false,
        // or the thread may sleep on.
        TestAccount::isSlow.wait(true);
        // The text has 32 characters, so a larger tokenLength still gives 32.
        return std::string("0123456789abcdefghijABCDEFGHIJ!?").substr(0, TestAccount::tokenLength);
    }
    void GetAccountKey(std::string& key) override { key = "v1000001"; }
    CString GetValue(const CString& address) override { return address; }
    CString GetUserPrivilegeIndex() override { return ""; }
    CString GetUserPrivilegeModel() override { return ""; }
    CString GetLogoUrl() override { return ""; }
    bool IsGuideNeeded() override { return false; }
    void SetGray(bool) override {}
    bool IsGray() override { return false; }
};

class Activities : public IActivityMgr {
public:
    void RefreshActivity() override {}
    bool IsActivityOpen(int) override { return false; }
    bool IsActivityJoined(int) override { return false; }
    CString GetActivityUrl(int) override { return ""; }
};

}  // namespace

// These take the place of the real account and announcement services in this program.
ILoginAccount* ILoginAccount::instance() {
    static Account account;
    return &account;
}

IActivityMgr* IActivityMgr::instance() {
    static Activities activities;
    return &activities;
}

void CDlgAnnouncePageMgr::ShowDlg(const common::AnnouncePage&) {}

common::CodeID codeOf(const std::string& fullText) {
    common::CodeID code;
    code.fromString(fullText);
    return code;
}

FakeCodeTable::FakeCodeTable() {
    for (const char* text : {"600000.SH.stock", "000001.SZ.stock", "600519.SH.stock", "000001.SH.index",
                             "510050.SH.fund", "010107.SH.bond", "999006.OTHER.block", "KSV002.EX.index"}) {
        auto property = std::make_shared<common::CodeProperty>();
        property->code = codeOf(text);
        m_properties[property->code] = property;
    }
    // Installed last, when the table is filled, so users don't meet half of it.
    replaceCodeTable(this);
}

FakeCodeTable::~FakeCodeTable() {
    // Null goes in here and not an earlier table, so tables must not be nested.
    replaceCodeTable(nullptr);
}

common::CodeProperty& FakeCodeTable::property(const std::string& fullText) {
    // Refers to the object that getCodeProperty hands out, so changes are seen by its holders. An
    // unlisted code throws std::out_of_range.
    return *m_properties.at(codeOf(fullText));
}

common::Result FakeCodeTable::getCodeProperty(const common::CodeID& code, std::shared_ptr<common::CodeProperty>& out) {
    const auto found = m_properties.find(code);
    out = found == m_properties.end() ? nullptr : found->second;
    // An unknown code gives a failed result and a null out.
    return {out != nullptr};
}

common::Result FakeCodeTable::getCodeIDByCode(const std::string& text, common::CodeID& out) {
    for (const auto& [code, property] : m_properties) {
        if (code.toString() != text)
            continue;
        out = code;
        return {};
    }
    return {false};
}

void Receiver::add(Delivery delivery) {
    std::lock_guard lock(m_mutex);
    m_deliveries.push_back(std::move(delivery));
    m_arrived.notify_all();
}

Receiver::Delivery Receiver::wait() {
    std::unique_lock lock(m_mutex);
    if (!m_arrived.wait_for(lock, std::chrono::seconds(20), [this] { return m_deliveries.size() > m_taken; }))
        return {};
    // Moves the mark on but keeps the delivery, so count still includes it.
    return m_deliveries[m_taken++];
}

bool Receiver::quiet(int milliseconds) {
    std::unique_lock lock(m_mutex);
    // A delivery not yet taken makes this false at once; otherwise it sleeps for the full time
    // unless one arrives.
    return !m_arrived.wait_for(lock, std::chrono::milliseconds(milliseconds),
                               [this] { return m_deliveries.size() > m_taken; });
}

size_t Receiver::count() {
    std::lock_guard lock(m_mutex);
    return m_deliveries.size();
}
