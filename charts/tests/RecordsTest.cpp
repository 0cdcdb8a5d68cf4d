// What the charts tell the operator.
#include <mutex>

#include "charts/tests/MadeUpFormulas.h"
#include "outside/identra/AccountSettings.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/tests/StandIn.h"

namespace {

// Set while globals are initialised, so the limit holds before the first test runs. The comma
// expression only supplies a value for the constant.
const bool c_sentAtOnce = [] { return TimeLimits::Get().actionLog = 10, true; }();

class Records : public IndicatorDiagram, AccountSettings {
protected:
    Records() { Replace(this); }
    ~Records() override { Replace(nullptr); }
    Addresses GetAddresses() override {
        Addresses addresses;
        addresses.actionLog = m_server.Address("/action");
        return addresses;
    }
    StoredLogins Load() override { return {}; }
    void Save(const StoredLogins&) override {}

    // The indicators that were told of for this security.
    std::string ToldOf(const std::string& code) {
        // The end record is a marker: once it has arrived, the earlier ones are taken to be there
        // too. Each hit below starts at the quote that closes a name, and the search backwards
        // finds the one that opens it.
        IUserLog::instance()->LogAction("end", {}, 1, "");
        EXPECT_TRUE(hand::WaitUntil([this] { return Sent().find("\"end\"") != std::string::npos; }));
        const std::string sent = Sent(), rest = "\",\"" + code;
        std::string names;
        for (size_t end = 0; (end = sent.find(rest, end)) != std::string::npos; ++end) {
            const size_t begin = sent.rfind('"', end - 1) + 1;
            names += sent.substr(begin, end - begin) + " ";
        }
        return names;
    }

private:
    std::string Sent() {
        std::lock_guard guard(m_lock);
        return m_sent;
    }

    std::mutex m_lock;
    std::string m_sent;
    // Declared last and so destroyed first, before the lock and the text that its handler uses.
    StandInWebServer m_server{[this](const WebRequest& request) {
        std::lock_guard guard(m_lock);
        m_sent += request.body;
        return StandInWebServer::Answer{R"({"code":0})"};
    }};
};

TEST_F(Records, NameTheIndicatorsOfANewSecurityAndOfNewPanesOnce) {
    diagram->FollowChartKind(CHART_FENSHI);
    diagram->SwitchIndicator(Index("RSI"), false);
    OpenAgain();
    // ToldOf picks records by code, so this security is a new one. The further bar, the new size,
    // the scrolling and the changes of kind may not name an indicator a second time.
    Show(Stock("603999", "别处没有"));
    Answer(300);
    quotes->Push(quotes->lastId, WanderingBars(301).back());
    Settle();
    diagram->SetRect({0, 0, 800, 500});
    diagram->ScrollByPixels(100);
    for (const int kind : {CHART_FENSHI, CHART_KLINE, CHART_FENSHI})
        diagram->FollowChartKind(kind);
    EXPECT_EQ(ToldOf("603999"), u8"MA 成交量(VOL) MACD KDJ RSI ");
}

}  // namespace
