#include "trade/channel/Ciphers.h"

#include <gmock/gmock.h>

#include <stdexcept>

#include "platform/testing/PrintGbk.h"
#include "trade/channel/TerminalInfo.h"

using namespace std::string_literals;

namespace {

std::string Blowfish(const std::string& key, std::string bytes) {
    CQxBlowFish(key.data(), int(key.size())).Encrypt(bytes.data(), bytes.data(), int(bytes.size()));
    return bytes;
}

// Worked out with another implementation of the cipher.
TEST(Ciphers, DesTakesSixteenLettersOfTheTextAndSevenOfTheKey) {
    EXPECT_EQ(DesEncryptText("", "ABCDEFGH"), "F21B8850D8C6FAAB39F451D8A4BAD0E2");
    EXPECT_EQ(DesEncryptText("0123456789abcdefghij", "ABCDEFGZ"), "09D48D5B64ED2D86A5C697C479022CDE");
}

TEST(Ciphers, BlowfishEnciphersWholeBlocksAndMasksTheRest) {
    const std::string zeros(8, '\0'), standard = "\x4E\xF9\x97\x45\x61\x98\xDD\x78";
    EXPECT_EQ(Blowfish(zeros, zeros + zeros + "\0\1\0\0\0"s), standard + standard + "\x5F\x5E\x5F\x5F\x5F");
    EXPECT_EQ(Blowfish("abc", zeros), Blowfish("abcabcabc", zeros));
    EXPECT_EQ(Blowfish(std::string(56, 'k') + "more", zeros), Blowfish(std::string(56, 'k'), zeros));
    EXPECT_THROW(Blowfish("", zeros), std::invalid_argument);
}

TEST(TerminalInfo, DiskTextsArePlainOrHexadecimal) {
    const std::pair<const char*, const char*> cases[] = {{"5733442d  ", "W3D-"}, {"  ABC  ", "ABC"}, {"S1Z\x07", ""},
                                                         {"0102", "0102"},       {"WD-41", "WD-41"}, {"", ""}};
    for (const auto& [text, decoded] : cases)
        EXPECT_EQ(DecodeDiskText(text), decoded) << text;
}

TEST(TerminalInfo, FactsHaveTheFormsThatBrokersRead) {
    using testing::MatchesRegex;
    EXPECT_TRUE(GetOsDescription().Str().starts_with("Linux版本："));
    EXPECT_THAT(GetCpuIdString().Str(), MatchesRegex("([0-9A-F]{16})?"));
    EXPECT_THAT(GetLocalIpAddress().Str(),
                testing::AllOf(MatchesRegex("([0-9]+(\\.[0-9]+){3})?"), testing::Not(testing::StartsWith("127."))));
    EXPECT_THAT(GetDiskSpaceInfo().Str(), MatchesRegex("#(/([^#]*/)?[0-9]+#[0-9]+#)+"));
    EXPECT_THAT(GetHardDiskSerial().Str(), testing::Each(testing::AllOf(testing::Ge(' '), testing::Le('~'))));
}

}  // namespace
