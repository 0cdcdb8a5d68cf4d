#include <thread>

#include "trade/QuotePackets.h"
#include "trade/channel/Services.h"
#include "trade/channel/SinkRelay.h"
#include "trade/channel/UiThread.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/feedora/Feedora.h"
#include "trade/model/DataItem.h"

namespace {

// Only hands out the sink that was registered.
struct OpenEngine final : IQXDSEngine {
    int RegisterSink(IFeedoraSink* registered, int, const char*) override { return sink = registered, 1; }
    void UnregisterSink(int) override {}
    int SendRequest(int, int, const char*, int, uint32_t, int) override { return 0; }
    int SendRequest(int, const char*, int, int, int) override { return 0; }
    int QueryCodeInfo(const char*, int, int, StockUserInfo*, int) override { return 0; }
    int QueryCodeInfoByKey(const CodeInfo*, StockUserInfo*) override { return 0; }
    void RegisterChannel(int, int, int, int) override {}
    void MoveChannel(int, int, int) override {}
    void OnLoginAnswer(int, const char*, int) override {}

    IFeedoraSink* sink = nullptr;
};

class Relay : public CoreFixture, public IFeedoraSink {
protected:
    Relay() { Services().dataEngine = &m_engine; }

    int OnStatus(const FeedoraStatus*) override { return 1; }
    int OnDataArrive(const char* bytes, int length) override {
        EXPECT_TRUE(IsUiThread());
        m_arrived.emplace_back(bytes, length);
        return 1;
    }

    void SendFromAfar(const std::vector<std::string>& packets) {
        std::jthread([&] {
            for (const std::string& packet : packets)
                m_engine.sink->OnDataArrive(packet.data(), int(packet.size()));
        });
    }

    static void ServeWhatWaits() {
        bool served = false;
        PostToUi([&] { served = true; });
        ASSERT_TRUE(PumpUntil([&] { return served; }));
    }

    static std::string Quotes(uint16_t type, const std::vector<std::pair<char, int>>& prices) {
        std::string packet = MakeQuoteHeader(type, prices.size());
        for (const auto& [code, price] : prices) {
            CodeInfo key;
            key.type = 0x1101;
            key.code[0] = code;
            packet += MakeQuoteRecord(key, StockQuoteBody{.block = {.last = price}});
        }
        return packet;
    }

    OpenEngine m_engine;
    std::vector<std::string> m_arrived;
};

TEST_F(Relay, AnswersKeepTheirOrderHoweverManyWaitAndEndWithTheirSink) {
    CSinkRelay relay(*this, CSinkRelay::Answers);
    relay.Register(nullptr);
    std::vector<std::string> packets;
    for (int i = 0; i < 20000; ++i)
        packets.push_back(std::to_string(i));
    SendFromAfar(packets);
    ServeWhatWaits();
    EXPECT_TRUE(m_arrived == packets);

    SendFromAfar({"late"});
    relay.Unregister();
    ServeWhatWaits();
    EXPECT_EQ(m_arrived.size(), packets.size());
}

TEST_F(Relay, NoOldPriceArrives) {
    CSinkRelay relay(*this, CSinkRelay::Quotes);
    relay.Register(nullptr);
    SendFromAfar({Quotes(c_quoteSnapshot, {{'a', 1}, {'b', 1}}), Quotes(c_quotePush, {{'a', 2}, {'c', 2}}),
                  Quotes(c_quotePush, {{'c', 3}, {'a', 3}})});
    ServeWhatWaits();
    EXPECT_EQ(m_arrived, (std::vector{Quotes(c_quoteSnapshot, {{'a', 3}, {'b', 1}}), Quotes(c_quotePush, {{'c', 3}})}));
}

TEST_F(Relay, NothingReachesAnOwnerThatIsGoneOrACoreThatCloses) {
    int calls = 0;
    const auto count = [&](auto&&...) { ++calls; };
    const CBizHandle staying(count);
    staying.Post(1, std::make_shared<CDataItem>());
    CBizHandle(count).Post(1, std::make_shared<CDataItem>());
    COneShotTimer().Start(0, count);
    COneShotTimer timer;
    timer.Start(20, count);
    ASSERT_TRUE(PumpUntil([&] { return !timer.IsRunning(); }));
    EXPECT_EQ(calls, 2);

    PostToUi(count);
    timer.Start(0, count);
    GetOrderix()->ShutdownBizEngine();
    EXPECT_FALSE(PostToUi(count));
    PumpFor(30);
    EXPECT_EQ(calls, 2);
}

}  // namespace
