#include "trade/channel/Helpers.h"

#include "app/MainWnd.h"
#include "platform/user/Dialog.h"
#include "trade/Account.h"
#include "trade/TradeData.h"

int RegisterTradeDataCallBack(TradeDataCallBacks& map, ITradeDataCore* core, ITradeDataCallBack* callback) {
    if (!core || !callback)
        return 0;
    const bool isNew = map.emplace(callback, core).second;
    core->AddCallBack(callback);
    return isNew;
}

int UnregisterTradeDataCallBack(TradeDataCallBacks& map, ITradeDataCallBack* callback) {
    const auto record = map.extract(callback);
    if (!record)
        return 0;
    record.mapped()->RemoveCallBack(callback);
    return 1;
}

bool IsAccountOnline(IAccount& account) {
    return account.IsLoggedIn() && account.GetConnectHandle();
}

int GetEntrustStatusRank(char status) {
    constexpr int c_ranks[] = {0, 1, 2, 2, 3, 100, 100, 3, 100, 100};
    return status >= '0' && status <= '9' ? c_ranks[status - '0'] : -1;
}

int ShowMessageBox(const char* text, const char* caption, UINT style) {
    auto* mainWnd = MainWnd();
    return MessageBox(mainWnd ? mainWnd->GetMainHwnd() : nullptr, text, caption, style);
}
