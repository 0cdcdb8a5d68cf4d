#pragma once

#include <json/value.h>

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <thread>

#include "marketdata/ISelfBlockManager.h"
#include "marketdata/reference/ServiceRequest.h"
#include "marketdata/userdata/SelfBlockStore.h"
#include "marketdata/userdata/WatchedStocks.h"

// Answers from the groups in memory. Every change is made there at once and queued for the user's server. One worker
// sends the changes of each group in order, has the list fetched and tells the listeners. What the server does not take
// holds up nothing but later changes of the same group; the list is shown with the changes that still wait.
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
    struct Request {
        std::string path;
        std::string user;  // whose groups it changes
        Json::Value body;
        bool waited = false;  // its caller waits for the answer and hears a refusal himself
        bool abandoned = false;
        uint64_t sentAt = 0;  // 0: it is not under way
        int failures = 0;
        uint64_t retryAt = 0;
        std::optional<ServiceReply> reply;  // not looked at yet
        std::optional<common::Result> answer;
    };
    using RequestPtr = std::shared_ptr<Request>;
    using Lock = std::unique_lock<std::mutex>;
    struct Signal {
        std::mutex mutex;  // never held while a server or a listener works
        std::condition_variable wake;
    };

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
    static bool mustFollow(const Request& later, const Request& earlier);
    RequestPtr answeredChange() const;
    void send(const RequestPtr& request);
    uint64_t sendDue();
    void retryNow();
    void failWaiting(const Request& failed);
    void dropVoid(const Request& end);
    void takeList();
    void showList(const Json::Value& data);

    // The worker's steps; each may give the lock back for a while.
    void run();
    void waitUntil(Lock& lock, uint64_t time);
    void sendLast(Lock& lock);
    void tellListeners(Lock& lock);
    void finish(Lock& lock, const RequestPtr& change);
    void askForList(Lock& lock);
    void notify(Lock& lock, const std::function<std::string()>& text);

    std::mutex m_groupMutex;  // groups come and go one at a time: each is checked after the one before has happened

    const std::shared_ptr<Signal> m_signal = std::make_shared<Signal>();  // questions may outlive this object
    std::mutex& m_mutex = m_signal->mutex;
    std::condition_variable& m_wake = m_signal->wake;
    std::condition_variable m_done;  // an answer came, or a listener has returned
    bool m_ending = false;

    bool m_initialised = false;
    SelfBlockStore m_store;
    uint64_t m_version = 0;   // counts the changes that the server has answered: an older list from it is no good
    std::string m_givenUser;  // named by a caller
    std::string m_user;

    std::deque<RequestPtr> m_requests;  // the changes, in the order of the user
    RequestPtr m_list, m_watchList;     // under way
    uint64_t m_versionOfList = 0;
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
