/*
 * Turns a pushed futures row into changes to an order row or the content of a deal row. Progress
 * is judged by the rank of a status, with the dealt amount second, so a push that arrives late
 * does not pull an order back. Nothing is kept between calls: the caller supplies the order and
 * says whether the deal is new.
 */
#include "trade/logic/futures/FuturesPushRows.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/system/Clock.h"
#include "trade/channel/Helpers.h"

namespace {

constexpr int c_cancellationType = 2;

CString FirstOf(const IDataItem& row, const char* name, const char* otherName) {
    const CString text = row.GetString(name);
    return text.IsEmpty() ? row.GetString(otherName) : text;
}

// Only 0 to 9 fit the single character that is ranked. Other numbers, such as the -1 of a push
// without a status, get -1.
int RankOf(int status) {
    return status >= 0 && status <= 9 ? GetEntrustStatusRank(static_cast<char>('0' + status)) : -1;
}

int StatusOf(const CFuturesAutoPushItem& push) {  // -1: it tells none
    const CString text = FirstOf(push, "entrust_state", "entrust_status");
    return text.IsEmpty() ? -1 : std::atoi(text);
}

// The push's sum is safe against repeats and against a fetched row that has the fill already.
int DealtAfter(const IFuturesEntrustItem& order, const CFuturesAutoPushItem& push, bool isNewDeal) {
    const int total = push.GetInt("total_bg_amount");
    const int dealt = total > 0 ? total : order.GetBusinessAmount() + (isNewDeal ? push.GetBusinessAmount() : 0);
    // The cap comes first, the floor last. With 8 of 10 dealt, a new deal of 5 without a total
    // gives 13, cut to 10; a late total of 6 is lifted back to 8.
    return std::max(order.GetBusinessAmount(), std::min(dealt, order.GetEntrustAmount()));
}

}  // namespace

CString ExchangeOfPush(const CFuturesAutoPushItem& push) {
    return FirstOf(push, "exchange_market", "exchange_type");
}

bool IsDealPush(const CFuturesAutoPushItem& push) {
    return push.GetString("operation_sign").CompareNoCase("B") == 0;
}

bool IsFurther(const IFuturesEntrustItem& row, const IFuturesEntrustItem& other) {
    // Pairs compare the rank first, so the dealt amount decides only between equal ranks. Of two
    // equal rows neither is further.
    return std::pair(RankOf(row.GetEntrustStatus()), row.GetBusinessAmount()) >
           std::pair(RankOf(other.GetEntrustStatus()), other.GetBusinessAmount());
}

bool IsOfCancellation(const IFuturesEntrustItem& order, const CFuturesAutoPushItem& push) {
    const int status = StatusOf(push), former = order.GetEntrustStatus();
    return status >= 0 && status != former && !HasEnded(status) && !HasEnded(former) &&
           (IsCancelling(status) || IsCancelling(former));
}

bool AdvanceEntrust(IFuturesEntrustItem& order, const CFuturesAutoPushItem& push, bool isNewDeal) {
    bool changed = false;
    // The price is taken only along with a higher dealt amount, so a repeated or late push cannot
    // replace it.
    if (const int dealt = DealtAfter(order, push, isNewDeal); dealt > order.GetBusinessAmount()) {
        order.SetBusinessAmount(dealt);
        if (!push.GetBusinessPrice().IsEmpty())
            order.SetBusinessPrice(push.GetBusinessPrice());
        changed = true;
    }
    // The withdrawn amount is compared and set, not added, so a repeat changes nothing.
    if (push.GetWithdrawAmount() > order.GetCancelAmount()) {
        order.SetCancelAmount(push.GetWithdrawAmount());
        changed = true;
    }
    // A doubtful cancellation holds back only the status; the amounts above are taken all the
    // same.
    if (const int status = StatusOf(push);
        !IsOfCancellation(order, push) && RankOf(status) > RankOf(order.GetEntrustStatus())) {
        order.SetEntrustStatus(static_cast<int16_t>(status));
        changed = true;
    }
    return changed;
}

void FillDeal(IFuturesDealItem& deal, const CFuturesAutoPushItem& push) {
    const CString side = FirstOf(push, "bs_direct", "entrust_bs");
    const int type = push.GetInt("entrust_type");
    deal.SetFutuBusinessNo(push.GetBusinessId());
    deal.SetContractCode(FirstOf(push, "stock_code", "futu_code"));
    deal.SetEntrustBs(side.IsEmpty() ? 1 : std::atoi(side));
    deal.SetFuturesDirection(push.GetDirection());
    deal.SetBusinessAmount(type == c_cancellationType ? push.GetWithdrawAmount() : push.GetBusinessAmount());
    deal.SetFutuBusinessPrice(push.GetBusinessPrice());
    deal.SetEntrustNo(push.GetEntrustNo());
    deal.SetFuturesAccount(push.GetFundAccount());
    // Today's date stands in until the loop below finds a business_time in the push, so it must be
    // set before that.
    deal.SetString("business_time", CTime::GetCurrentTime().Format("%Y%m%d"));
    deal.SetDealType(type);
    deal.SetString("futu_exch_type", ExchangeOfPush(push));
    for (const char* field : {"business_fare", "hedge_type", "business_id", "business_time", "business_balance",
                              "ptinvest_account", "trade_unit", "business_margin"}) {
        if (const CString value = push.GetString(field); !value.IsEmpty())
            deal.SetString(field, value);
    }
}
