/*
 * Checks how a byte stream is cut into packages, and how packages are built, summed and unzipped.
 * The helper receive hands a chunk to recvPackage until pos reaches its end and writes down each
 * outcome, so that a whole stream is compared as one string. The receiver keeps an unfinished
 * package between chunks, which is why clearPackage has to be called when another stream begins.
 */
#include <gtest/gtest.h>

#include "marketdata/connection/PackageReceiver.h"
#include "marketdata/tests/Frames.h"

// What a receiver makes of a byte stream: "message/request/body length" of each package, "!" for a bad one.
static std::string receive(PackageReceiver& receiver, const std::string& bytes) {
    std::string packages;
    int pos = 0;
    // Ends only if recvPackage moves pos to the end of the chunk, also when it needs more bytes or
    // has given up.
    while (pos < static_cast<int>(bytes.size())) {
        Package package;
        switch (receiver.recvPackage(bytes.data(), static_cast<int>(bytes.size()), package, pos)) {
            case PackageReceiver::NeedMore:
                break;
            case PackageReceiver::BadPackage:
                packages += "! ";
                break;
            case PackageReceiver::Broken:
                packages += "broken ";
                break;
            case PackageReceiver::Complete:
                packages += std::to_string(package.head.msgId) + "/" + std::to_string(package.head.requestId) + "/" +
                            std::to_string(package.head.bodyLen) + " ";
        }
    }
    return packages;
}

TEST(PackageReceiver, ReadsAPackageHoweverTheStreamIsCut) {
    const std::string bytes = frame("deal_tick_reply") + frame("heartbeat") + frame("ranking_reply");
    // The cuts at 0 and at the full size also try an empty first and an empty second chunk.
    for (size_t cut = 0; cut <= bytes.size(); ++cut) {
        PackageReceiver receiver;
        std::string packages = receive(receiver, bytes.substr(0, cut));
        packages += receive(receiver, bytes.substr(cut));
        ASSERT_EQ(packages, "1011/7/59 120/0/0 1051/14/143 ") << "cut at " << cut;
    }
}

TEST(PackageReceiver, StepsOverABadPackageAlone) {
    std::string bad = frame("server_time");
    bad[20] ^= 1;
    std::string wideSum = frame("login_reply");  // the whole 32 bits count
    wideSum[wideSum.size() - 2] = 1;
    PackageReceiver receiver;
    EXPECT_EQ(receive(receiver, bad + frame("login_reply") + wideSum + frame("holidays")), "! 101/1/2 ! 1191/0/18 ");
}

TEST(PackageReceiver, GivesUpAStreamWithAnImpossibleLength) {
    std::string endless = frame("server_time");
    endless[8] = 0x7F;
    PackageReceiver receiver;
    EXPECT_EQ(receive(receiver, endless + frame("login_reply")), "broken ");
    // Even a good package yields nothing until clearPackage: with a wrong length, nobody knows
    // where the next package starts.
    EXPECT_EQ(receive(receiver, frame("login_reply")), "");
    receiver.clearPackage();
    EXPECT_EQ(receive(receiver, frame("login_reply")), "101/1/2 ");
}

// Lines are renewed while answers come: the rest of such a chunk must not stand before the new line's first answer.
TEST(PackageReceiver, ForgetsTheRestOfAClosedConnection) {
    const std::string bytes = frame("login_reply") + frame("ranking_reply").substr(0, 50);
    PackageReceiver receiver;
    Package package;
    int pos = 0;
    receiver.recvPackage(bytes.data(), static_cast<int>(bytes.size()), package, pos);
    receiver.clearPackage();
    // pos still stands behind the login reply. The 50 bytes left must be passed over and not kept,
    // or the next answer would be added to them.
    receiver.recvPackage(bytes.data(), static_cast<int>(bytes.size()), package, pos);
    EXPECT_EQ(pos, static_cast<int>(bytes.size()));
    EXPECT_EQ(receive(receiver, frame("login_reply")), "101/1/2 ");
}

TEST(Package, IsBuiltAsTheServersExpectIt) {
    EXPECT_EQ(buildPackage(120, 0).data, frame("heartbeat"));
    EXPECT_EQ(buildPackage(1010, 7, "600000.SH").data, frame("deal_tick_request"));
}

TEST(Package, KnowsTheOtherServersChecksum) {
    // As unsigned bytes 255 + 255 = 510, which leaves 254 in eight bits; as signed ones -1 + -1 =
    // -2.
    EXPECT_EQ(calcPackageCheckSum("\xFF\xFF", 2), 254);
    EXPECT_EQ(calcPackageCheckSumEx("\xFF\xFF", 2), -2);
}

TEST(Package, UnzipsOnlyWhatKeepsItsPromise) {
    const std::string bytes = frame("ranking_reply");
    Package package;
    decodePackageHead(package.head, bytes.data(), c_headSize);
    package.body = bytes.data() + c_headSize;
    std::string buffer;
    std::string_view body;
    ASSERT_TRUE(unzipBody(package, buffer, body));
    EXPECT_EQ(body.size(), 217u);
    // One byte less and one more than the real 217 must fail, and so must 60 MiB and the largest
    // 32-bit length.
    for (const unsigned length : {216u, 218u, 60u << 20, 0xFFFFFFFFu}) {
        package.head.unzippedLen = length;
        EXPECT_FALSE(unzipBody(package, buffer, body)) << length;
    }
}
