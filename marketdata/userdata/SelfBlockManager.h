#pragma once

#include <json/value.h>

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <thread>

#include "marketdata/ISelfBlockManager.h"
#include "marketdata/userdata/SelfBlockStore.h"
#include "marketdata/userdata/WatchedStocks.h"

// Answers from the groups in memory. Every change is made there at once and queued for the user's server; one worker
// sends the queue in order, fetches the list and tells the listeners.
class SelfBlockManager : public ISelfBlockManager {
public:
    static SelfBlockManager* instance();  // the same object as ISelfBlockManager::instance()
    SelfBlockManager();
    ~SelfBlockManager() { release(); }
    // Ends the worker, which may use some seconds to send what is queued. Afterwards nobody is called.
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
    struct Request {
        std::string path;
        std::string user;  // whose groups it changes
        Json::Value body;
        bool waited = false;  // its caller waits for the answer and hears a refusal himself
        bool sent = false;    // at least once
        bool abandoned = false;
        std::optional<common::Result> answer;
    };
    using RequestPtr = std::shared_ptr<Request>;
    using Lock = std::unique_lock<std::mutex>;

    std::string presentUser();

    // All of these are called with the lock.
    RequestPtr queue(const std::string& path, Json::Value body, bool waited = false);
    void keepUnsent(const std::string& user);
    void resumeUnsent();
    void changed();
    common::Result addCodes(const std::string& group, const std::vector<common::CodeID>& codes);
    common::Result removeCodes(const std::string& group, const std::vector<common::CodeID>& codes);
    common::Result askAndWait(Lock& lock, const RequestPtr& request);
    void setUser(const std::string& user);

    // The worker's steps; each gives the lock back for a while.
    void run();
    void tellListeners(Lock& lock);
    bool sendFirst(Lock& lock);
    void tellWaiting();
    void fetchList(Lock& lock);
    void takeList(const Json::Value& data);
    void notify(Lock& lock, const std::string& text);

    std::mutex m_groupMutex;  // groups come and go one at a time: each is checked after the one before has happened

    std::mutex m_mutex;  // never held while a server or a listener works
    std::condition_variable m_wake;
    std::condition_variable m_done;  // an answer came, or a listener has returned
    bool m_ending = false;

    bool m_initialised = false;
    SelfBlockStore m_store;
    uint64_t m_version = 0;   // counts local changes: an older list from the server is no good
    std::string m_givenUser;  // named by a caller
    std::string m_user;

    std::deque<RequestPtr> m_requests;
    int m_failures = 0;
    uint64_t m_retryAt = 0;
    bool m_outageTold = false;
    bool m_listWanted = true;
    int m_listFailures = 0;
    uint64_t m_listAt = 0;

    std::set<ISelfBlockCallBacker*> m_listeners;
    ISelfBlockCallBacker* m_called = nullptr;
    bool m_changed = false;

    WatchedStocks m_watched;
    std::thread m_worker;
    std::thread::id m_workerId;
};
