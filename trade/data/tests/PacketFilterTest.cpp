#include <gtest/gtest.h>

#include <algorithm>

#include "trade/channel/Bytes.h"
#include "trade/channel/ProtoMsg.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/data/PacketFilter.h"

namespace {

// `rows` as they travel, with blanks for the separator.
std::string Packet(int function, int serial, const char* pointer, std::string rows) {
    const bool isPush = function == 60000;
    std::replace(rows.begin(), rows.end(), ' ', '\x01');
    rows += '\x01';
    std::string header(isPush ? 26 : 19, '\0');
    PutAt(header, isPush ? 18 : 11, int32_t(rows.size()));
    CProtoMsg message;
    message.SetHeaderValue(ProtoHeader_Function, function);
    message.SetHeaderValue(ProtoHeader_Serial, serial);
    message.PushText(pointer, "record");
    message.PushUnit(3, "record", header + rows);
    return message.Compose();
}

class PacketFilter : public CoreFixture {
protected:
    bool Accept(const std::string& packet) { return filter.AcceptPacket(0, packet.data(), int(packet.size())); }
    bool Push(const std::string& row) {
        return Accept(Packet(60000, 0, "jyans", "4 1 entrust_no entrust_status init_date fund_account " + row));
    }
    void SendOrder(int serial) {
        const std::string packet = Packet(9406, serial, "jyreq", "1 1 fund_account A");
        filter.OnSendPacket(0, packet.data(), int(packet.size()));
    }
    bool Answer(int serial, const std::string& number) {
        return Accept(Packet(9406, serial, "jyans", "1 1 entrust_no " + number));
    }

    CTradePacketFilter filter;
};

TEST_F(PacketFilter, OwnOrdersAlwaysPassButNotTheirNumbersOfAnotherDayOrAccount) {
    SendOrder(7);
    EXPECT_TRUE(Answer(7, "123"));
    EXPECT_TRUE(Answer(8, "124"));  // nobody saw its request
    for (const char* status : {"2", "8", "8"})
        EXPECT_TRUE(Push(std::string("123 ") + status + " 20240619 A"));
    EXPECT_FALSE(Push("124 2 20240619 A"));
    EXPECT_FALSE(Push("123 2 20240620 A"));
    EXPECT_FALSE(Push("123 2 20240619 B"));
    filter.Reset();
    EXPECT_FALSE(Push("123 2 20240619 A"));
}

TEST_F(PacketFilter, AnOrderWhosePushOvertakesItsAnswerIsOwnFromThen) {
    SendOrder(7);
    EXPECT_FALSE(Push("123 2 20240619 A"));
    Answer(7, "123");
    EXPECT_TRUE(Push("123 7 20240619 A"));
}

TEST_F(PacketFilter, OrdersOfOthersPassOnceAtTheirEnd) {
    EXPECT_FALSE(Push("456 2 20240619 A"));
    EXPECT_FALSE(Push("456 7 20240619 A"));
    EXPECT_TRUE(Push("456 8 20240619 A"));
    EXPECT_FALSE(Push("456 6 20240619 A"));
    EXPECT_TRUE(Push("456 6 20240620 A"));
}

TEST_F(PacketFilter, OneRowThatPassesTakesThePacketAlong) {
    const std::string packet = Packet(60000, 0, "jyans", "2 3 entrust_no entrust_status 1 8 2 9 3 2");
    EXPECT_TRUE(Accept(packet));
    EXPECT_FALSE(Accept(packet));
}

TEST_F(PacketFilter, WhatItCannotJudgePasses) {
    EXPECT_TRUE(filter.AcceptPacket(0, nullptr, 0));
    EXPECT_TRUE(Accept("no message"));
    EXPECT_TRUE(Accept(Packet(60000, 0, "jyans", "0 0")));
    EXPECT_TRUE(Accept(Packet(60000, 0, "jyans", "2 2 entrust_no entrust_status 1 2")));
    EXPECT_TRUE(Accept(Packet(401, 0, "jyans", "2 1 entrust_no entrust_status 1 2")));
}

}  // namespace
