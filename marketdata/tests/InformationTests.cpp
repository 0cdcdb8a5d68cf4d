/*
 * Checks how pushed information travels: packages cut out of a byte stream, messages read from
 * JSON, the bus that hands messages to subscribers, and the reduction of analysis data to a record
 * per minute or day. Helpers turn results into short strings, so that order and number of events
 * are compared in one go: outcomesOf drains a receiver until it needs more, and Listeners share
 * one log.
 */
#include <gtest/gtest.h>

#include "marketdata/LocalMessageServer.h"
#include "marketdata/information/AnalysisRecords.h"
#include "marketdata/information/InfoPackage.h"
#include "marketdata/information/MessageServer.h"
#include "outside/sharedon/JsonReader.h"

namespace {

Json::Value parsed(const char* text) {
    Json::Value value;
    EXPECT_TRUE(ParseJson(text, value)) << text;
    return value;
}

// Message 1000 with the body 成功, as a server sends it.
std::string fromServer() {
    std::string package = buildInfoPackage(1000, 0, u8"成功");
    // The server's checksum has ones in the upper bytes where ours has zeros; the low byte 0xEF is
    // the same.
    return package.replace(package.size() - 4, 4, "\xFF\xFF\xFF\xEF");
}

std::string outcomesOf(InfoReceiver& receiver, std::string_view chunk) {
    receiver.add(chunk);
    std::string outcomes;
    InfoPackage package;
    for (InfoReceiver::Outcome outcome; (outcome = receiver.next(package)) != InfoReceiver::NeedMore;)
        outcomes += outcome == InfoReceiver::Complete ? package.body : outcome == InfoReceiver::Broken ? "!" : "?";
    return outcomes;
}

struct Listener : common::IMessageCallbacker {
    Listener(std::string& heard, char name) : heard(heard), name(name) {}
    void OnMessage(const common::MessageItem& item) override { heard += name + item.title; }
    std::string& heard;
    char name;
};

}  // namespace

TEST(InfoPackages, WhatWeSendSumsUnsignedBytes) {
    const std::string package = buildInfoPackage(1000, 0, u8"成功");
    EXPECT_EQ(package.size(), 31u);
    // The length is given because the text begins with zero bytes, where a plain C string would
    // end.
    EXPECT_EQ(package.substr(27), std::string("\0\0\0\xEF", 4));
}

TEST(InfoPackages, ComeWholeHoweverTheyAreCut) {
    // The middle package has our own form of checksum; it is reported as a question mark, and the
    // one after it must still come through.
    const std::string bytes = fromServer() + buildInfoPackage(1000, 0, u8"成功") + fromServer();
    for (size_t cut = 0; cut <= bytes.size(); ++cut) {
        InfoReceiver receiver;
        const std::string first = outcomesOf(receiver, bytes.substr(0, cut));
        EXPECT_EQ(first + outcomesOf(receiver, bytes.substr(cut)), u8"成功?成功") << cut;
    }
}

TEST(InfoPackages, JunkEndsTheConnectionOnce) {
    std::string bytes = fromServer();
    bytes[12] = 0x7F;  // the length
    InfoReceiver receiver;
    EXPECT_EQ(outcomesOf(receiver, bytes), "!");
    // After junk even a good package stays unanswered until clear.
    EXPECT_EQ(outcomesOf(receiver, fromServer()), "");
    receiver.clear();
    EXPECT_EQ(outcomesOf(receiver, fromServer()), u8"成功");
}

TEST(PushedMessages, NeverPoseAsNoticesOfTheClientAndRingUnlessSwitchedOff) {
    constexpr int dropped = -1;
    // A columnId may be a number or a string of digits, -1 passes, and -5 or none at all drops the
    // message. Sound goes off for 0, "0" or false, also when extendJson is itself a string of
    // JSON.
    const std::pair<const char*, int> cases[] = {{R"({"columnId":"16"})", 0},
                                                 {R"({"columnId":-1})", 0},
                                                 {R"({"columnId":-5})", dropped},
                                                 {R"({"title":"t"})", dropped},
                                                 {R"({"columnId":1,"extendJson":{"soundSwitch":0}})", 1},
                                                 {R"({"columnId":1,"extendJson":"{\"soundSwitch\":\"0\"}"})", 1},
                                                 {R"({"columnId":1,"extendJson":{"soundSwitch":false}})", 1},
                                                 {R"({"columnId":1,"extendJson":{"soundSwitch":1}})", 0}};
    for (const auto& [text, noSound] : cases) {
        const auto item = readPushedMessage(parsed(text));
        EXPECT_EQ(item ? item->noSound : dropped, noSound) << text;
    }
}

TEST(MessageBus, KeepsGroupNoticesForTheFirstSubscriberAndCallsByAscendingId) {
    CLocalMessageServer bus;
    std::string heard;
    for (const auto& [type, title] : {std::pair{-2, "1"}, {16, "2"}, {-2, "3"}})
        bus.pushMsg({.title = title, .type = type});
    EXPECT_TRUE(bus.subscribe(7, std::make_shared<Listener>(heard, 'b')).ok);
    EXPECT_TRUE(bus.subscribe(3, std::make_shared<Listener>(heard, 'a')).ok);
    EXPECT_FALSE(bus.subscribe(3, std::make_shared<Listener>(heard, 'c')).ok);
    bus.pushMsg({.title = "4"});
    // Titles 1 and 3 were kept for b, the first to subscribe, and 2 was lost. The last push
    // reaches id 3 before id 7.
    EXPECT_EQ(heard, "b1b3a4b4");
}

TEST(AnalysisRecords, HaveOneTimeForEachMinuteOfTradingAndEachDay) {
    const Json::Value data = parsed(R"([{"time":20230103130100000}, {"time":20230103092500000},
        {"time":20230103130000000}, {"time":20230103093100000,"limitUpCount":1},
        {"time":"20230103093159123","limitUpCount":2,"threeDayLimitUpCount":5}])");
    const auto trend = readTrend(data);
    // 09:25 and 13:00 give no minute of their own. The two records at 09:31 become one, seconds
    // cut off, with the limitUpCount of the later.
    ASSERT_EQ(trend.size(), 2u);
    EXPECT_EQ(trend[0].time, 20230103093100000u);
    EXPECT_EQ(trend[0].limitUpCount, 2);
    EXPECT_EQ(trend[1].time, 20230103130100000u);
    const auto strength = readStrength(data);
    ASSERT_EQ(strength.size(), 1u);
    EXPECT_EQ(strength[0].time, 20230103000000000u);
    // One day leaves one record, with the 5 of the last item in the data even though 13:01 is
    // later in the day.
    EXPECT_EQ(strength[0].threeDayLimitUpCount, 5);
}
