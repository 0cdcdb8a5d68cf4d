#pragma once

#include <map>
#include <memory>
#include <vector>

#include "app/MainWnd.h"
#include "trade/channel/UiThread.h"
#include "trade/model/StockLists.h"

class CBusinessLogic;

// Numbers repeat between exchanges, between trade units and between days.
struct StockOrderKey {
    CString entrustNo, exchangeType, tradeUnit, date;

    static StockOrderKey Of(const IDataItem& row);
    bool Matches(const IDataItem& row) const;  // what either side leaves empty is not compared, but for the number
    auto operator<=>(const StockOrderKey&) const = default;
};

// Keeps the account's list of orders as the broker has it. Pushes are parked and applied in one pass a second, so that
// a burst costs one change for each order. An order only moves forward, in whatever order the news come; but whether
// it is being cancelled, its row is asked: an exchange can refuse that.
class CStockOrderTracker final : private IVQNotify {
public:
    explicit CStockOrderTracker(CBusinessLogic& logic) : m_logic(logic) {}
    ~CStockOrderTracker();

    void AddAutoPush(const CStockAutoPushItem& push);
    void TrackEntrust(const StockOrderKey& key);  // fetches that order's row, unless it is being fetched
    void OnNewList();
    void Forget();  // of the time before a new subscription
    void BeginDay();
    IStockEntrustItem* FindEntrustRow(const StockOrderKey& key) const;

private:
    struct News {
        std::vector<CStockAutoPushItem> pushes;
        int attempts = 0;
        bool isUnclear = false;  // the order's row must be fetched in any case

        // Pushes that tell neither their day nor a known order can be yesterday's, and the next order to come today's
        // of the same number.
        void ForgetPushes() {
            pushes.clear();
            isUnclear = true;
        }
    };

    void DoProcessEntrustData();
    bool ProcessEntrustData(const News& news, IStockEntrustItem& row);  // false: the row must be fetched
    void OnVQNotify(int, LPARAM request) override;
    void JoinRow(const IStockEntrustItem& fetched);
    void Report(IStockEntrustItem& row, bool added);
    void ReloadWhatIsBound(const IDataItem& order);
    void Reload(int kind);

    CBusinessLogic& m_logic;
    std::map<StockOrderKey, News> m_mapAutoPush;
    std::map<StockOrderKey, CStockAutoPushItem> m_sinceList;  // what a list that is being loaded may not know yet
    std::map<CString, bool> m_tracked;  // orders being fetched; true: news came meanwhile, so once more
    COneShotTimer m_pass;
};
