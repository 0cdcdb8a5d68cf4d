/*
 * Checks that frames written one after another come back unchanged, however the stream is cut, and
 * that a bad length or random bytes yield nothing that was not sent. WriteFrame makes the input,
 * and CFrameReader takes it through Add and gives it back through Next.
 */
#include "outside/wirelux/Frames.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

using namespace std::string_literals;

TEST(Frames, ComeWholeWhereverTheBytesAreCut) {
    const std::string stream = WriteFrame(1, "abc") + WriteFrame(0, "") + WriteFrame(258, "d");
    // Pins the layout: the length in four bytes, lowest first, then the number likewise, then the
    // content.
    EXPECT_EQ(stream.substr(0, 11), "\3\0\0\0\1\0\0\0abc"s);
    for (size_t piece = 1; piece <= stream.size(); ++piece) {
        CFrameReader reader;
        std::string read;
        for (size_t at = 0; at < stream.size(); at += piece) {
            reader.Add(stream.substr(at, piece));
            while (const std::optional<Frame> frame = reader.Next())
                read += std::to_string(frame->number) + frame->bytes + " ";
        }
        EXPECT_EQ(read, "1abc 0 258d ") << piece;
    }
}

TEST(Frames, NothingIsReadBehindOneThatIsTooLong) {
    // The first length is 16777216, which is still allowed, so the reader just waits for more. One
    // byte more breaks it.
    for (const auto& [head, broken] : {std::pair{"\0\0\0\1\1\0\0\0"s, false}, {"\1\0\0\1\1\0\0\0"s, true}}) {
        CFrameReader reader;
        reader.Add(head + WriteFrame(2, "a"));
        EXPECT_FALSE(reader.Next());
        EXPECT_EQ(reader.IsBroken(), broken);
    }
}

TEST(Frames, RandomBytesGiveNoMoreThanCame) {
    std::mt19937 dice(1);
    for (int round = 0; round < 10000; ++round) {
        std::string bytes(100, '\0');
        // Five of six bytes are zero, so that short lengths are common and whole frames do turn
        // up.
        for (char& byte : bytes)
            byte = dice() % 6 ? 0 : char(dice() % 20);
        CFrameReader reader;
        reader.Add(bytes);
        std::string written;
        while (const std::optional<Frame> frame = reader.Next())
            written += WriteFrame(frame->number, frame->bytes);
        ASSERT_TRUE(bytes.starts_with(written));
    }
}
