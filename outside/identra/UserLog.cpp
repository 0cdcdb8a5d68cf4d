#include "outside/identra/UserLog.h"

#include <mutex>
#include <utility>

#include "outside/identra/AccountService.h"
#include "outside/identra/AccountSettings.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ProgramEnd.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

constexpr unsigned MOST_RECORDS = 2500;  // a held Page Down makes some 1500 between two sendings

// A pool task sends what has gathered, every few seconds and at the end of the program. What is refused is dropped.
class UserLog : public IUserLog {
public:
    void LogAction(const CString& event, const std::vector<CString>& values, int flag, const CString& extra) override {
        Json::Value record;
        record["time"] = JsonFromGbk(TimeHelper::getFormatServerDateTime().Str());
        record["event"] = JsonFromGbk(event.Str());
        record["values"] = Json::arrayValue;
        for (const CString& value : values)
            record["values"].append(JsonFromGbk(value.Str()));
        record["flag"] = flag;
        record["extra"] = JsonFromGbk(extra.Str());

        // Asked here, for at the end of the program the settings are gone before the last records are sent.
        const std::string address = AccountSettings::Get().GetAddresses().actionLog;
        std::lock_guard guard(m_lock);
        if (!address.empty())
            m_address = address;
        if (m_records.size() < MOST_RECORDS)
            m_records.append(std::move(record));
        if (!std::exchange(m_sending, true))
            CThreadPool::instance()->addTask([this] { Send(); });
    }

private:
    void Send() {
        bool ends = false;
        while (!ends) {
            ends = ProgramEnd::Wait(TimeLimits::Get().actionLog);
            Json::Value body, ignored;
            std::string address;
            {
                std::lock_guard guard(m_lock);
                m_sending = !m_records.empty();
                if (!m_sending)
                    return;
                body["records"] = std::exchange(m_records, Json::arrayValue);
                address = m_address;
            }
            std::string user;
            ILoginAccount::instance()->GetAccountKey(user);
            body["userId"] = JsonFromGbk(user);
            AskAccountService(address, body, ignored);
        }
    }

    std::mutex m_lock;
    Json::Value m_records = Json::arrayValue;
    std::string m_address;
    bool m_sending = false;
};

}  // namespace

IUserLog* IUserLog::instance() {
    static UserLog& instance = *new UserLog;
    return &instance;
}
