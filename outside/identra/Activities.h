#pragma once

#include <map>
#include <mutex>
#include <string>

#include "outside/identra/ActivityMgr.h"

class Activities : public IActivityMgr {
public:
    static Activities& Get();

    void BeginLogin(const std::string& user);  // forgets the last user's and asks anew
    bool IsAsking();

    void RefreshActivity() override;
    bool IsAwaited() override;
    bool IsActivityOpen(int id) override;
    bool IsActivityJoined(int id) override;
    CString GetActivityUrl(int id) override;

private:
    struct Activity {
        bool open = false;
        bool joined = false;
    };

    Activity Find(int id);
    void Ask();

    std::mutex m_lock;
    std::string m_user;
    std::map<int, Activity> m_activities;
    bool m_asking = false;
    bool m_askAgain = false;
    bool m_awaited = false;  // the first answer after a login is still out
};
