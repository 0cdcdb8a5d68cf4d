#pragma once

#include <json/value.h>

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <set>
#include <thread>

#include "marketdata/ISelfBlockManager.h"
#include "marketdata/userdata/SelfBlockStore.h"
#include "marketdata/userdata/WaitingChanges.h"
#include "marketdata/userdata/WatchedStocks.h"

// Answers from the groups in memory. Every change is made there at once and given to those that wait for the user's
// server. One worker has them sent and the list fetched, and tells the listeners. The list is shown with the changes
// that still wait.
class SelfBlockManager : public ISelfBlockManager {
public:
    static SelfBlockManager* instance();  // the same object as ISelfBlockManager::instance()
    SelfBlockManager();
    ~SelfBlockManager() { release(); }
    // Ends the worker, which may use a moment to send what is queued. Afterwards nobody is called.
    void release();
    static void releaseInstance();  // nothing when nobody has used it

    void registerCallBacker(ISelfBlockCallBacker* who) override;
    void unregisterCallBacker(ISelfBlockCallBacker* who) override;
    void updateSelfBlockFromServer(const CString& user) override;
    common::Result getGroupNames(std::vector<std::string>& out) override;
    std::vector<SelfGroupInfo> getGroupList() override;
    common::Result getGroupStocks(const CString& group, std::vector<common::CodeID>& out) override;
    int getGroupStockCount(const std::string& group) override;
    int getGroupUpperLimit() override;
    bool isGroupExist(const char* name) override;
    bool isSelfStock(const common::CodeID& code) override;
    bool isStockInGroup(const common::CodeID& code, const CString& group) override;
    common::Result addGroup(const CString& name) override;
    common::Result deleteGroup(const CString& name) override;
    common::Result addStockToGroup(const CString& group, const common::CodeID& code) override;
    common::Result addStocksToGroup(const CString& group, const CArray<common::CodeID>& codes) override;
    common::Result deleteStockFromGroup(const CString& group, const common::CodeID& code) override;
    common::Result deleteStocksFromGroup(const CString& group, const CArray<common::CodeID>& codes) override;
    common::Result deleteStockFromAllGroups(const common::CodeID& code) override;
    common::Result editGroupStocks(const CString& group, const CArray<common::CodeID>& codes, int mode) override;
    void switchCodeGroup(const std::string& from, const std::string& to, std::list<common::CodeID> codes) override;

    common::Result getStockDingPanData(const common::CodeID& code, DingPanData& out) override;
    void updateStockDingPanData(const common::CodeID& code) override;
    common::Result getStocksDingPanStateCache(const std::vector<common::CodeID>& codes,
                                              std::vector<int>& states) override;
    common::Result refreshStockDingPanState(const common::CodeID& code, int& state) override;
    common::Result deleteFocusStock(const CString& group, const common::CodeID& code) override;

private:
    using Lock = std::unique_lock<std::mutex>;

    std::string presentUser();

    // Makes a change that nobody waits for. It is on disk before its caller goes on, and written without the lock.
    common::Result change(const std::function<common::Result()>& make);

    // All of these are called with the lock.
    void queue(GroupChange::Kind kind, Json::Value body);
    void changed();
    common::Result addCodes(const std::string& group, const std::vector<common::CodeID>& codes);
    common::Result removeCodes(const std::string& group, const std::vector<common::CodeID>& codes);
    common::Result askAndWait(Lock& lock, GroupChange::Kind kind, const std::string& name);
    void setUser(const std::string& user);
    void takeList();
    void askForWatchList();
    void takeWatchList();
    void showList(const Json::Value& data);

    // The worker's steps; each may give the lock back for a while.
    void run();
    void waitUntil(Lock& lock, uint64_t time);
    void sendLast(Lock& lock);
    void tellListeners(Lock& lock);
    void keepChanges(Lock& lock);
    void finish(Lock& lock, const WaitingChanges::Answer& answer);
    void askForList(Lock& lock);
    void notify(Lock& lock, const std::function<std::string()>& text);

    std::mutex m_groupMutex;  // groups come and go one at a time: each is checked after the one before has happened

    const std::shared_ptr<WaitingChanges::Signal> m_signal = std::make_shared<WaitingChanges::Signal>();
    std::mutex& m_mutex = m_signal->mutex;
    std::condition_variable& m_wake = m_signal->wake;
    std::condition_variable m_done;  // an answer came, or a listener has returned
    bool m_ending = false;

    bool m_initialised = false;
    SelfBlockStore m_store;
    uint64_t m_version = 0;   // counts the changes that the server has answered: an older list from it is no good
    std::string m_givenUser;  // named by a caller
    std::string m_user;

    WaitingChanges m_changes{m_signal};
    WaitingChanges::Reply m_list, m_watchList;  // under way
    uint64_t m_versionOfList = 0;
    bool m_listWanted = true;
    int m_listFailures = 0;
    uint64_t m_listAt = 0;
    int m_watchFailures = 0;
    uint64_t m_watchAt = UINT64_MAX;  // when it is asked for again

    std::set<ISelfBlockCallBacker*> m_listeners;
    ISelfBlockCallBacker* m_called = nullptr;
    bool m_changed = false;

    WatchedStocks m_watched;
    std::thread m_worker;
    std::thread::id m_workerId;
};
