// The split of an order's amount over several accounts of one customer.
#include <algorithm>
#include <cmath>
#include <vector>

#include "trade/logic/base/Amounts.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/model/AccountLists.h"

namespace {

using Accounts = std::vector<IStockAccountItem*>;

// Also the least sum of weights that Pass will divide by.
constexpr double c_noDifference = 0.00001;
constexpr short c_full = 1;  // the tag of an account that can take no more

bool Larger(double a, double b) {
    return a - b > c_noDifference;
}

// Ratios decide only in their own mode, and the balance breaks their ties; the other modes go by
// balance alone.
bool Before(IStockAccountItem* a, IStockAccountItem* b, int mode) {
    if (mode == AllocateMode_ByRatio) {
        const double first = a->GetDouble("client_ratio", 0), second = b->GetDouble("client_ratio", 0);
        if (Larger(first, second) || Larger(second, first))
            return first > second;
    }
    return Larger(a->GetEnableBalance(), b->GetEnableBalance());
}

// By selection: "does not differ" is no order that the library's sorts could rely on.
Accounts SortAccounts(IStockAccountList& list, int mode) {
    Accounts accounts;
    for (int i = 0; i < list.GetCount(); ++i) {
        if (IStockAccountItem* account = list.GetAt(i))
            accounts.push_back(account);
    }
    for (auto place = accounts.begin(); place != accounts.end(); ++place) {
        auto largest = place;
        for (auto other = place + 1; other != accounts.end(); ++other) {
            if (Before(*other, *largest, mode))
                largest = other;
        }
        // Moves the largest to its place and shifts those between by one, so equal accounts keep
        // the order of the list. Balances 5, 7, 9 become 9, 5, 7 and then 9, 7, 5.
        std::rotate(place, largest, largest + 1);
    }
    return accounts;
}

struct Allocation {
    Accounts accounts;
    int64_t remaining;
    int unit, divisor, mode;
    CString capField;

    int64_t Room(IStockAccountItem* account) const {
        // An account already beyond its cap has no room, rather than a negative one.
        return std::max<int64_t>(account->GetInt64(capField, 0) - account->GetEntrustAmount(), 0);
    }

    double Weight(IStockAccountItem* account) const {
        if (mode == AllocateMode_Even)
            return 1;
        return mode == AllocateMode_ByRatio ? account->GetClientRatio() : account->GetEnableBalance();
    }

    void Give(IStockAccountItem* account, int64_t amount) {
        account->SetEntrustAmount(account->GetEntrustAmount() + amount);
        remaining -= amount;
    }

    // Gives each open account a part of its share. With 800 remaining, weights 3 and 1, unit 100
    // and divisor 2, the shares are 600 and 200, so 300 and 100 are given and 400 is left for the
    // next pass.
    bool Pass() {  // false: nothing was given
        Accounts open;
        double weights = 0;
        for (IStockAccountItem* account : accounts) {
            if (account->GetCheck() && account->GetTag() != c_full) {
                open.push_back(account);
                weights += Weight(account);
            }
        }
        // Also true when no account is open, which ends the passes.
        if (weights <= c_noDifference)
            return false;
        const int64_t start = remaining;
        for (IStockAccountItem* account : open) {
            if (remaining < unit)
                break;
            // Shares are reckoned from the amount at the start of the pass, so earlier gifts do
            // not shrink later ones. Even the smallest share is one unit, as long as the rest
            // lasts.
            const int64_t share = std::max<int64_t>(WholeUnits(start / weights * Weight(account), unit), unit);
            int64_t step = share / divisor;
            if (!capField.IsEmpty() && Room(account) < step) {
                // Room for 250 with a unit of 100 takes 200; the account then sits out the further
                // passes.
                step = Room(account) / unit * unit;
                account->SetTag(c_full);
            }
            Give(account, std::min(step, remaining));
        }
        return remaining != start;
    }

    void DistributeRest() {
        // An account marked as full by Pass may still have room for less than a unit.
        for (IStockAccountItem* account : accounts)
            account->SetTag(0);
        for (IStockAccountItem* account : accounts) {
            if (!account->GetCheck())
                continue;
            // Without a cap the first checked account in the sorted order takes the whole rest.
            if (capField.IsEmpty())
                return Give(account, remaining);
            const int64_t odd = Room(account) % unit;
            if (odd == 0)
                account->SetTag(c_full);
            else if (remaining > odd)
                Give(account, odd);
        }
    }
};

}  // namespace

void CBusinessLogic::AllocateEntrustAmount(IStockAccountList* accounts, int64_t total, int unit, int divisor, int mode,
                                           const CString& capField, bool distributeRest) {
    if (!accounts || mode < AllocateMode_Even || mode > AllocateMode_ByBalance)
        return;
    Allocation allocation{SortAccounts(*accounts, mode), total, unit, divisor, mode, capField};
    // Room and Give build on the amount an account already has, so leftovers of an earlier split
    // must go first.
    for (IStockAccountItem* account : allocation.accounts) {
        account->SetEntrustAmount(0);
        account->SetTag(0);
    }
    // Tested after the reset: a bad unit or divisor leaves all amounts at 0, while a bad mode
    // leaves them untouched.
    if (unit <= 0 || divisor <= 0)
        return;
    // Ends because each pass that returns true has lowered the remaining amount.
    while (allocation.Pass()) {
    }
    if (distributeRest && allocation.remaining > 0)
        allocation.DistributeRest();
}
