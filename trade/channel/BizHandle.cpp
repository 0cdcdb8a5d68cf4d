#include <atomic>
#include <map>
#include <mutex>

#include "trade/channel/UiThread.h"
#include "trade/model/DataList.h"

namespace {

struct Handlers {
    std::mutex lock;
    std::map<int, CBizHandle::Handler> byId;
};

Handlers& AllHandlers() {
    static Handlers& handlers = *new Handlers;
    return handlers;
}

std::atomic<int> g_lastId{0};

void Deliver(int kind, IDataItem& item) {
    const int id = item.GetInt("biz_handle", 0);
    std::unique_lock lock(AllHandlers().lock);
    const auto found = AllHandlers().byId.find(id);
    if (found == AllHandlers().byId.end())
        return;
    const CBizHandle::Handler handler = found->second;
    lock.unlock();
    handler(kind, item);
}

}  // namespace

CBizHandle::CBizHandle(Handler handler) : m_id(++g_lastId) {
    const std::lock_guard guard(AllHandlers().lock);
    AllHandlers().byId[m_id] = std::move(handler);
}

CBizHandle::~CBizHandle() {
    const std::lock_guard guard(AllHandlers().lock);
    AllHandlers().byId.erase(m_id);
}

bool CBizHandle::Post(int kind, std::shared_ptr<IDataItem> item) const {
    if (!item || (kind != 1 && kind != 2))
        return false;
    item->SetString("biz_handle", std::to_string(m_id).c_str());
    return PostToUi([kind, item] { Deliver(kind, *item); }, TradingMessage_BizItem);
}
