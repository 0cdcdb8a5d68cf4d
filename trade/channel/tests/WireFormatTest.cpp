#include <random>

#include "outside/kzrjycommd/ProtoMessage.h"
#include "trade/Trading.h"
#include "trade/channel/AskDataPacket.h"
#include "trade/channel/Bytes.h"
#include "trade/channel/ProtoMsg.h"
#include "trade/channel/Records.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/channel/tests/Scripted.h"
#include "trade/model/StockLists.h"

namespace {

class WireFormat : public CoreFixture {
protected:
    WireFormat() {
        m_account->SetConnectHandle(9999);
        m_account->SetFundAccount("10001");
    }

    void Prepare(int requestNo, IAccount* account) {
        m_trading->SetRequestNo(requestNo);
        m_trading->SetAccount(account);
        m_trading->SetChannelHandle(9999);
    }

    CProtoMsg& Send() {
        m_trading->SendSync(1);
        EXPECT_TRUE(m_request.Parse(m_lines.sent.at(0)));
        return m_request;
    }

    static std::string Record(const std::string& rows, size_t header = 19) {
        std::string record(header, '\0');
        PutAt(record, header - 8, int32_t(rows.size()));
        return record + rows;
    }

    static std::string Answer(int function, const TradeFields& units, int error = 0) {
        CProtoMsg message;
        message.SetHeaderValue(ProtoHeader_Function, function);
        message.SetHeaderValue(ProtoHeader_Value2, 42);
        message.SetHeaderValue(ProtoHeader_Error, error);
        for (const auto& [name, bytes] : units)
            message.PushUnit(c_protoBinaryUnit, name.c_str(), bytes);
        return message.Compose();
    }

    ScriptedChannels m_lines;
    IAccount* const m_account = NewAccount();
    const Held<ITrading> m_trading{NewTrading(0)};
    CProtoMsg m_request;
};

TEST_F(WireFormat, RequestNumbersBecomeGatewayFunctions) {
    const std::pair<int, int> cases[] = {{10000, 60003}, {20102, 301},   {20511, 20511},  {20619, 28171},
                                         {20621, 28161}, {60073, 28153}, {818047, 818047}};
    for (const auto& [request, function] : cases)
        EXPECT_EQ(m_trading->SetRequestNo(request), function) << request;
}

TEST_F(WireFormat, AnAccountsValuesGoUnderAndOverTheCallers) {
    m_account->SetRecordBranch("");
    m_account->SetBranchNo("12");
    m_account->SetRequestValue("branch", "account");
    m_account->SetRecordValue("a", "account");
    Prepare(20000, m_account);
    m_trading->SetValue("branch", "caller");
    m_trading->SetRecordValue("a", "caller");
    m_trading->SetRecordValue("password", "caller");

    CProtoMsg& request = Send();
    EXPECT_EQ(request.GetHeaderValue(0), 302);
    EXPECT_EQ(request.GetHeaderValue(2), -1);
    EXPECT_EQ(request.GetHeaderValue(6), 77);
    EXPECT_EQ(request.GetText("branch") + request.GetText("reqserialno") + request.GetText("division"), "account770");
    const std::string body = WireRows("5 1 a client_id fund_account password request_num caller  10001 123456 1000");
    const std::string header = std::string("\1\0\x0C\0\x2E\1\0\0\0\0\0", 11) + char(body.size()) + std::string(7, '\0');
    EXPECT_EQ(request.GetUnit(request.GetText("jyreq")), header + body);
}

TEST_F(WireFormat, ASubscriptionHasTheLongHeaderAndNoIdentity) {
    Prepare(20600, m_account);
    CProtoMsg& request = Send();
    EXPECT_EQ(request.GetText("reqserialno") + request.GetText("division"), "0");
    std::string expected = Record(WireRows("0 1"), 26);
    expected[0] = 1;
    expected[2] = char(200);
    EXPECT_EQ(request.GetUnit("qxreq"), expected);
}

TEST_F(WireFormat, WithoutAnAccountThereIsNoRecord) {
    Prepare(10000, nullptr);
    CProtoMsg& request = Send();
    EXPECT_EQ(request.GetHeaderValue(2), 0);
    EXPECT_EQ(request.GetUnit("jyreq") + request.GetUnit("qxreq") + request.GetUnit("reqserialno"), "");
}

TEST_F(WireFormat, WhatCannotBePackedDoesNotLeave) {
    Prepare(20000, m_account);
    m_trading->SetRecordValue("entrust_amount", WireRows("100 9"));
    EXPECT_FALSE(m_trading->SendSync(1));
    EXPECT_FALSE(m_trading->IsInDoubt());

    const HMODULE builder = std::exchange(Services().packetBuilder, nullptr);
    {
        const Held<ITrading> withoutBuilder(NewTrading(0));
        withoutBuilder->SetAccount(m_account);
        EXPECT_FALSE(withoutBuilder->SendSync(1));
        EXPECT_EQ(withoutBuilder->GetErrorInfo(), "请求无法打包！");
    }
    Services().packetBuilder = builder;
    EXPECT_TRUE(m_lines.sent.empty());
}

TEST_F(WireFormat, OnlyARowOrARefusalSettlesAnOrder) {
    const std::string row = Record(WireRows("2 1 error_no entrust_no 0 7"));
    const struct {
        const char* name;
        std::string answer;
        bool accepted, inDoubt;
        int rows;  // -1: no list
    } cases[] = {
        {"a row", Answer(302, {{"qxans", row}}), true, false, 1},
        {"a named unit", Answer(302, {{"jyans", "VexaANS"}, {"vexaans", row}}), true, false, 1},
        {"a refusal", Answer(302, {{"errormessage", "no"}, {"qxans", row}}, 1), false, false, -1},
        {"no rows", Answer(302, {{"qxans", Record(WireRows("0 0"))}}), true, true, 0},
        {"no record", Answer(302, {}), true, true, -1},
        {"a cut record", Answer(302, {{"qxans", row.substr(0, 30)}}), false, true, -1},
        {"a cut header", Answer(302, {{"qxans", row.substr(0, 10)}}), false, true, -1},
        {"too few values", Answer(302, {{"qxans", Record(WireRows("2 1 a b 0"))}}), false, true, -1},
        {"another function", Answer(304, {{"qxans", row}}), false, true, -1},
        {"no message", "rubbish", false, true, -1},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        Prepare(20000, m_account);
        m_lines.answers = {test.answer};
        EXPECT_EQ(m_trading->SendSync(1), test.accepted);
        EXPECT_EQ(m_trading->IsInDoubt(), test.inDoubt);
        EXPECT_EQ(m_trading->GetErrorInfo().IsEmpty(), test.accepted);
        EXPECT_EQ(m_trading->GetAnswerList() ? m_trading->GetAnswerList()->GetCount() : -1, test.rows);
        EXPECT_EQ(m_trading->IsAnswerOk(), test.rows >= 0);
    }
    EXPECT_EQ(m_account->GetHeaderValue2(), 42);
}

TEST_F(WireFormat, AMarkLeavesOnce) {
    Prepare(20000, m_account);
    m_trading->SetRecordValue("order_mark", "M");
    EXPECT_FALSE(m_trading->SendSync(1));
    EXPECT_FALSE(m_trading->SendSync(1));
    EXPECT_EQ(m_lines.sent.size(), 1u);
    EXPECT_TRUE(m_trading->IsInDoubt());
}

TEST_F(WireFormat, APushBringsItsHeaderValues) {
    std::string record = Record(WireRows("1 1 entrust_no 7"), 26);
    record[1] = 5;
    PutAt(record, 2, int32_t(1001));
    m_lines.answers = {Answer(60000, {{"qxans", record}})};
    Prepare(20600, m_account);
    ASSERT_TRUE(m_trading->SendSync(1));
    const auto& pushes = dynamic_cast<CStockAutoPushList&>(*m_trading->GetAnswerList());
    EXPECT_EQ(pushes.GetPacketType(), 5);
    EXPECT_EQ(pushes.GetPushFunction(), 1001);
    EXPECT_EQ(pushes.GetAt(0)->GetString("entrust_no"), "7");
}

TEST_F(WireFormat, SpoiledAnswersNeverReadAsRowsOfAnotherShape) {
    const std::string whole = Answer(401, {{"qxans", Record(WireRows("2 2 a b 1 2 3 4"))}});
    std::mt19937 random(1);
    for (int i = 0; i < 15000; ++i) {
        std::string spoiled = whole;
        spoiled[random() % spoiled.size()] = char(random());
        m_lines.answers = {spoiled};
        m_lines.sent.clear();
        Prepare(20105, m_account);
        if (m_trading->SendSync(1) && m_trading->GetAnswerList()) {
            ASSERT_EQ(m_trading->GetAnswerList()->GetCount(), 2);
        }
    }
}

TEST(QuoteRequestPacket, HoldsItsCodesAndNoMore) {
    CRealTimeExtPacket packet;
    EXPECT_FALSE(packet.SetTypeFromKind(2));
    packet.InitKind();
    ASSERT_EQ(packet.BeginCodes(2), 0);
    EXPECT_EQ(packet.SetCodeAtValues(1, 0x30361101, 0x30303030), 0);
    EXPECT_EQ(packet.SetCodeAt(2, CodeInfo()), -1);
    EXPECT_EQ(packet.SetCodeAt(-1, CodeInfo()), -1);
    packet.EndCodes();
    EXPECT_EQ(packet.SetCodeAt(1, CodeInfo()), -1);
    EXPECT_TRUE(packet.SetTypeFromKind(2));
    const std::string entry = "\x01\x11" + std::string("600000");
    EXPECT_EQ(std::string(packet.GetData(), packet.GetLength()),
              "\x0F\x0A" + std::string(14, '\0') + '\2' + std::string(11, '\0') + entry);

    packet.SetSingleCode("600000", 0x1101);
    EXPECT_EQ(std::string(packet.GetData(), packet.GetLength()),
              "\x0F\x02" + std::string(14, '\0') + '\1' + std::string(3, '\0') + entry);
}

}  // namespace
