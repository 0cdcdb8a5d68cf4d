#pragma once

#include <map>
#include <memory>
#include <set>

#include "app/MainWnd.h"
#include "trade/channel/UiThread.h"
#include "trade/model/StockLists.h"

class CBusinessLogic;

// Numbers repeat between exchanges and between trade units.
struct StockOrderKey {
    CString entrustNo, exchangeType, tradeUnit;

    static StockOrderKey Of(const IDataItem& row);
    bool Matches(const IDataItem& row) const;  // what either side leaves empty is not compared, but for the number
    auto operator<=>(const StockOrderKey&) const = default;
};

// Keeps the account's list of orders as the broker has it. Pushes are parked and applied in one pass a second, so that
// a burst costs one change for each order. An order only moves forward, in whatever order the news come.
class CStockOrderTracker final : private IVQNotify {
public:
    explicit CStockOrderTracker(CBusinessLogic& logic) : m_logic(logic) {}
    ~CStockOrderTracker();

    void AddAutoPush(const CStockAutoPushItem& push);
    void TrackEntrust(const StockOrderKey& key);  // fetches that order's row, unless it is being fetched
    void OnNewList();
    void Forget();  // of the time before a new subscription
    IStockEntrustItem* FindEntrustRow(const StockOrderKey& key) const;

private:
    struct News {
        CStockAutoPushItem record;
        int attempts = 0;
    };
    using NewsByOrder = std::map<StockOrderKey, News>;

    static void KeepFurther(NewsByOrder& all, const IDataItem& record);
    void DoProcessEntrustData();
    void ProcessEntrustData(const IDataItem& push, IStockEntrustItem& row);
    void OnVQNotify(int, LPARAM request) override;
    void JoinRow(const IStockEntrustItem& fetched);
    void Report(IStockEntrustItem& row, bool added);
    void ReloadWhatIsBound(const IDataItem& order);
    void Reload(int kind);

    CBusinessLogic& m_logic;
    NewsByOrder m_mapAutoPush;
    NewsByOrder m_sinceList;  // what a list that is being loaded may not know yet
    std::set<CString> m_tracked;
    COneShotTimer m_pass;
};
