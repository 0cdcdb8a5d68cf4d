// A day of orders on which the broker and its line fail 500 times.
#include <random>

#include "outside/sharedon/TimeLimits.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/tests/StockDay.h"
#include "trade/model/RequestNumbers.h"

namespace {

struct Fault {
    const char* command;
    bool staysSilent = false;  // only the time-out ends the wait
};

constexpr Fault c_faults[] = {
    {"gateway late 5"},     {"gateway late 60", true}, {"gateway copies 0", true}, {"gateway copies 2"},
    {"gateway cut 1"},      {"gateway damage 1"},      {"gateway drop"},           {"gateway refuse-requests 1"},
    {"gateway split 1000"}, {"broker lose 1"},         {"broker ignore 1"},        {"broker other 1", true},
    {"broker broken 1"},    {"broker push late 40"},   {"broker push twice"},      {"broker push mixed"},
};
constexpr int c_faultsOfTheDay = 500;
// Replaces the normal wait for an answer in rounds whose fault stays silent, so that they time out
// quickly.
constexpr int c_shortPatience = 20;

class FaultyDay : public StockDay, private IVQNotify {
protected:
    // What the client was told about one order. An empty number without doubt means that the order
    // was refused.
    struct Told {
        std::string number;  // accepted
        bool inDoubt = false;
    };

    int Random(int count) { return static_cast<int>(m_random() % count); }

    // The mark travels in the order and is also its user key, so Note can tie the answer to the
    // order, and the final check can find the same order in the broker's book.
    void Order(bool waits) {
        auto order = NewOrder(Random(8) ? c_buy : c_sell, Random(10) ? 200 : 150);
        const CString mark = NewOrderMark();
        order->SetString(c_orderMarkField, mark);
        order->SetUserKey(mark);
        if (!waits)
            order->SetNotifyCallback(this);
        ++m_asked;
        // Once Entrust has accepted an order with a callback, the order must live until its
        // notice, where OnVQNotify takes hold of it again. If Entrust fails, no notice follows, so
        // the result is noted here.
        if (m_stocks->Entrust(order.get()) && !waits)
            order.release();
        else
            Note(*order);
    }

    void Batch() {
        const auto batch = RequestAs<IReqStockBatchEntrust>(NewRequest(Request_BatchEntrust));
        for (const int amount : {100, 150, 200})
            AddRow(*batch, amount);
        m_stocks->BatchEntrust(batch.get());
        // Each row counts as an order of its own, with its own mark and result. A number that
        // begins with a question mark stands for doubt.
        for (int i = 0; i < 3; ++i, ++m_asked) {
            const IDataItem& row = *batch->GetEntrustList()->GetAt(i);
            Note(row.GetString(c_orderMarkField),
                 {row.GetInt("entrust_no") > 0 ? row.GetEntrustNo().Str() : "", row.GetEntrustNo()[0] == '?'});
        }
    }

    void Cancel() {
        const std::string number = AnAcceptedOrder();
        const auto cancel = RequestAs<IReqStockWithDraw>(NewRequest(Request_StockWithDraw));
        cancel->SetEntrustNoField(number);
        if (m_stocks->WithDraw(cancel.get()))
            m_cancelled.push_back(number);
    }

    // Until a first order has been accepted, "1" serves as the number.
    std::string AnAcceptedOrder() { return m_numbers.empty() ? "1" : m_numbers[Random(m_numbers.size())]; }

    // The fixed seed makes every run draw from the same sequence.
    std::mt19937 m_random{20240619};
    std::map<std::string, Told> m_told;  // by mark
    size_t m_asked = 0;
    std::vector<std::string> m_numbers, m_cancelled;

private:
    void OnVQNotify(int, LPARAM request) override { Note(*Held<IBaseParam>(RequestOfNotify(request))); }

    // A request either succeeds and has a number, or fails without one and says why.
    void Note(const IBaseParam& order) {
        EXPECT_EQ(order.GetResult() != 0, !order.GetEntrustNo().IsEmpty());
        EXPECT_TRUE(order.GetResult() || !order.GetResultText().IsEmpty());
        Note(order.GetUserKey(), {order.GetEntrustNo().Str(), order.GetResultCode() == c_inDoubtCode});
    }

    void Note(const CString& mark, const Told& told) {
        // A mark that is already known is not inserted again, so a second answer to the same order
        // fails the test.
        EXPECT_TRUE(m_told.emplace(mark.Str(), told).second) << "told twice";
        if (!told.number.empty())
            m_numbers.push_back(told.number);
    }
};

TEST_F(FaultyDay, NoOrderIsDoubledOrMisreportedAndTheListsEndRight) {
    // A fresh TimeLimits holds the default, which is put back after each round.
    const int patience = TimeLimits().gatewayAnswer;
    for (int round = 1; round <= c_faultsOfTheDay; ++round) {
        const Fault& fault = c_faults[Random(std::size(c_faults))];
        SCOPED_TRACE(testing::Message() << "round " << round << ": " << fault.command);
        if (fault.staysSilent)
            TimeLimits::Get().gatewayAnswer = c_shortPatience;
        ASSERT_EQ(Command(fault.command), "ok");
        switch (Random(6)) {
            case 0:
                Batch();
                break;
            case 1:
                Cancel();
                break;
            default:
                Order(Random(2));
        }
        if (!Random(3))
            Command("broker fill " + AnAcceptedOrder() + " 100 8.00");
        // Marks are the keys of the map, so equal counts mean that every order asked for so far
        // has had its answer.
        ASSERT_TRUE(PumpUntil([&] { return m_told.size() == m_asked; }));
        Command("gateway well");
        Command("broker well");
        TimeLimits::Get().gatewayAnswer = patience;
        // Also in between: each new login loads all lists, and would hide what the faults before it have left.
        if (round % 100 == 0)
            ASSERT_EQ(AwaitAgreement(), "");
        else
            ASSERT_TRUE(AwaitOnline());
    }

    Book book = BrokersBook();
    // Turning the book round from number to mark exposes a doubled order as a second number for
    // the same mark.
    std::map<std::string, std::string> numberOfMark;
    for (const auto& [number, order] : book) {
        EXPECT_TRUE(m_told.contains(order.mark)) << "nobody asked for " << number;
        EXPECT_TRUE(numberOfMark.emplace(order.mark, number).second) << "doubled: " << number;
    }
    int doubtedAndTaken = 0, doubtedAndNot = 0;
    // Without doubt, the number told must equal the one in the book. For a refused order both are
    // empty, because looking up a mark that the broker does not have yields an empty string. An
    // order in doubt may have been taken or not, and either is counted.
    for (const auto& [mark, told] : m_told) {
        if (told.inDoubt)
            ++(numberOfMark.contains(mark) ? doubtedAndTaken : doubtedAndNot);
        else
            EXPECT_EQ(numberOfMark[mark], told.number) << mark;
    }
    for (const std::string& number : m_cancelled)
        EXPECT_TRUE(book[number].status == "5" || book[number].status == "6") << number;
    // The day says something about doubt only if both outcomes have really occurred.
    EXPECT_GT(doubtedAndTaken, 0);
    EXPECT_GT(doubtedAndNot, 0);
    EXPECT_GT(m_numbers.size(), 0u);
}

}  // namespace
