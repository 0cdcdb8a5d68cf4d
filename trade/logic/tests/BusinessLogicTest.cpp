/*
 * Checks two pieces of base logic without logging in to a broker: how an amount is shared out
 * among accounts, and how a journal of messages stores its entries and tells a listener of them.
 * The allocation test runs a table of cases, with an account list built for each. The journal test
 * feeds one center step by step, so its later checks depend on the entries added before.
 */
#include <gmock/gmock.h>

#include "trade/logic/base/InfoJournal.h"
#include "trade/logic/stock/StockBusinessLogic.h"

namespace {

TEST(AmountAllocation, SharesOutInWholeUnits) {
    struct Case {
        int mode, total, unit;
        std::vector<int> weights;  // each account's ratio, and a hundredth of its balance
        int cap;                   // 0: none
        bool rest;
        std::vector<int64_t> amounts;
    };
    // In units of 100, an even split of 1000 gives three times 300, and the unit left over goes to
    // the first account. By ratio, 500 at 1:1:98 is 5, 5 and 490, which rounds down to 0, 0 and
    // 400 before the first account gets the missing 100. A cap of 250 allows two units, or the
    // full 250 when the rest may be handed out too.
    const Case cases[] = {
        {AllocateMode_Even, 1000, 100, {1, 1, 1}, 0, false, {400, 300, 300}},
        {AllocateMode_Even, 1050, 100, {1, 1, 2}, 0, true, {300, 300, 450}},
        {AllocateMode_ByRatio, 500, 100, {1, 1, 98}, 0, false, {100, 0, 400}},
        {AllocateMode_ByBalance, 4900, 100, {20, 29}, 0, false, {2000, 2900}},
        {AllocateMode_ByRatio, 500, 100, {0, 0}, 0, false, {0, 0}},
        {AllocateMode_Even, 1000, 100, {1, 1}, 250, false, {200, 200}},
        {AllocateMode_Even, 1000, 100, {1, 1}, 250, true, {250, 250}},
        {AllocateMode_Even, 1000, 100, {1, 1}, -250, true, {0, 0}},
        {AllocateMode_Even, 1000, 0, {1, 1}, 0, true, {0, 0}},
    };
    const Held<IBusinessLogic> logic(new CStockBusinessLogic);
    for (const Case& one : cases) {
        const Held<IStockAccountList> accounts(new CStockAccountList);
        for (const int weight : one.weights) {
            IStockAccountItem* account = accounts->AddNew();
            account->SetCheck(1);
            account->SetClientRatio(weight);
            account->SetEnableBalance(weight * 100);
            account->SetInt("cap", one.cap);
        }
        // Its old amount of 700 must be cleared to 0, although the account takes no part.
        accounts->AddNew()->SetEntrustAmount(700);  // not checked
        logic->AllocateEntrustAmount(accounts.get(), one.total, one.unit, 1, one.mode, one.cap ? "cap" : "", one.rest);
        std::vector<int64_t> amounts;
        for (int i = 0; i < accounts->GetCount(); ++i)
            amounts.push_back(accounts->GetAt(i)->GetEntrustAmount());
        EXPECT_EQ(amounts.back(), 0);
        amounts.pop_back();
        EXPECT_EQ(amounts, one.amounts) << "case " << &one - cases;
    }
}

TEST(InfoCenter, KeepsTheNewestFirstAndTellsOfEach) {
    struct Listener : IVQNotify {
        void OnVQNotify(int parameter, LPARAM item) override {
            heard.push_back(std::to_string(parameter) + reinterpret_cast<IInfoItem*>(item)->GetContent().Str());
        }
        std::vector<std::string> heard;
    } listener;
    const Held<IInfoCenter> center(new CInfoCenter);
    center->AddCallback(&listener, IInfoCenter::c_addedEvent, 5);
    center->AddAccountInfo(InfoType_Basket, 2, "  done  ", "", 1);
    // Blank content adds no entry and calls no listener.
    center->AddInfo(1, 1, "   ", 1);
    center->AddAccountInfo(InfoType_Notice, 2, "next", "10001", 1);
    center->RemoveCallback(&listener);
    center->AddInfo(1, 1, "unheard", 1);

    EXPECT_THAT(listener.heard, testing::ElementsAre("5done", "5next"));
    ASSERT_EQ(center->GetCount(), 3);
    EXPECT_EQ(center->FindItem("info_account", "10001"), center->GetAt(1));
    IInfoItem& oldest = *center->GetAt(2);
    EXPECT_EQ(oldest.GetFundAccount(), "-");
    EXPECT_EQ(oldest.GetString("INFO_TYPE"), "7");
    // Time 0 is shown in UTC+8, hence eight o'clock.
    oldest.SetTime(0);
    EXPECT_EQ(oldest.GetString("info_time"), "08:00:00");
}

}  // namespace
