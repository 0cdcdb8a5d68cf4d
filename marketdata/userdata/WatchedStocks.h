#pragma once

#include <json/value.h>

#include <condition_variable>
#include <map>
#include <mutex>
#include <set>
#include <vector>

#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/ServiceReply.h"

// The stocks that the user has watched, as the server last told them.
class WatchedStocks {
public:
    ~WatchedStocks();

    common::Result get(const common::CodeID& code, DingPanData& out);
    common::Result states(const std::vector<common::CodeID>& codes, std::vector<int>& states);
    void clear();                       // another user
    bool take(const Json::Value& all);  // the server's list; whether other stocks are watched than before

    // These ask the server and block, all but the last.
    common::Result refresh(const std::string& user, const common::CodeID& code, int& state);
    common::Result remove(const std::string& user, const std::string& group, const common::CodeID& code);
    void refreshLater(const std::string& user, const common::CodeID& code);

private:
    std::mutex m_mutex;
    std::condition_variable m_refreshed;
    bool m_known = false;
    std::map<common::CodeID, DingPanData> m_stocks;
    std::set<common::CodeID> m_queued;
};
