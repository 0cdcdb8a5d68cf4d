#include "outside/kzrjycommd/ProtoMessage.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

using namespace std::string_literals;

namespace {

// Function 302, serial 7; "a" = "xy", "e" empty, "a" again.
const std::string c_sample = "\x3A\0\0\0\x2E\1\0\0"s + std::string(20, '\0') + "\7\0\0\0\3\0"s + "\1\1a\2\0\0\0xy"s +
                             "\1\1e\0\0\0\0"s + "\3\1a\1\0\0\0z"s;

class Message : public testing::Test {
protected:
    ~Message() override { hjcpm_destroy_pm(message); }

    bool Parse(const std::string& bytes) {
        return hjcpm_parse_proto_mesg(message, bytes.data(), int(bytes.size())) == 0;
    }
    std::string Compose() {
        int length = 0;
        hjcpm_compose(message, nullptr, &length);
        std::string bytes(length, '\0');
        return hjcpm_compose(message, bytes.data(), &length) > 0 ? bytes : "failed";
    }
    std::string Unit(const char* name) {
        int length = 0;
        if (hjcpm_get_proto_unit(message, name, nullptr, &length) < 0)
            return "absent";
        std::string bytes(length, '\0');
        return hjcpm_get_proto_unit(message, name, bytes.data(), &length) > 0 ? bytes : "failed";
    }

    ProtoMessage* const message = hjcpm_create_pm();
};

TEST_F(Message, IsWrittenAsTheGatewayReadsIt) {
    hjcpm_set_header_value(message, 0, 302);
    hjcpm_set_header_value(message, 6, 7);
    hjcpm_push_back_proto_unit(message, c_protoTextUnit, "a", "xy", 2);
    hjcpm_push_back_proto_unit(message, c_protoTextUnit, "e", nullptr, 0);
    hjcpm_push_back_proto_unit(message, c_protoBinaryUnit, "a", "z", 1);
    EXPECT_NE(hjcpm_set_header_value(message, 7, 1), 0);
    EXPECT_NE(hjcpm_push_back_proto_unit(message, c_protoTextUnit, std::string(256, 'n').c_str(), "", 0), 0);
    EXPECT_EQ(Compose(), c_sample);
}

TEST_F(Message, TheFirstUnitOfTheExactNameCounts) {
    ASSERT_TRUE(Parse(c_sample));
    EXPECT_EQ(Unit("a"), "xy");
    EXPECT_EQ(Unit("e"), "");
    EXPECT_EQ(Unit("A"), "absent");
    char small;
    int length = 1;
    EXPECT_LT(hjcpm_get_proto_unit(message, "a", &small, &length), 0);
}

TEST_F(Message, OneThatDoesNotUseUpItsLengthIsRefusedAndLeavesNothing) {
    for (size_t size = 1; size <= c_sample.size() + 1; ++size) {
        std::string bytes = (c_sample + "!").substr(0, size);
        bytes[0] = char(size);
        ASSERT_TRUE(Parse(c_sample));
        EXPECT_EQ(Parse(bytes), size == c_sample.size()) << size;
        EXPECT_EQ(Unit("a"), size == c_sample.size() ? "xy" : "absent");
    }
    EXPECT_STRNE(hjc_get_last_error(), "");
}

TEST_F(Message, WhatIsAcceptedOfRandomBytesIsWrittenBackTheSame) {
    std::mt19937 dice(1);
    for (int round = 0; round < 20000; ++round) {
        std::string bytes = c_sample;
        for (int changes = 1 + dice() % 6; changes > 0; --changes)
            bytes[dice() % bytes.size()] = char(dice() % 2 ? dice() : dice() % 4);
        if (Parse(bytes)) {
            ASSERT_EQ(Compose(), bytes);
        }
    }
}

}  // namespace
