/*
 * Checks the matchers with tables of cases, each giving a text, an input, the expected kind of
 * match and the place of the matched part. The place starts at -1 and is expected to be -1 still
 * when nothing matches. Offsets and lengths count in the searched text, not in the input.
 */
#include "keyboard/Matching.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/testing/PrintGbk.h"

namespace {

struct TextCase {
    const char *text, *input;
    int match, offset, length;
};

TEST(Matching, FindsCodesAtBothEnds) {
    // An input matches at either end: 000 is found at 3 in 600000. An input longer than the text
    // matches nothing.
    for (const TextCase& c : {TextCase{"600000", "600", MATCH_PART, 0, 3}, TextCase{"600000", "000", MATCH_PART, 3, 3},
                              TextCase{"600", "600", MATCH_WHOLE, 0, 3}, TextCase{"600", "601", MATCH_NONE, -1, -1},
                              TextCase{"60", "600", MATCH_NONE, -1, -1}}) {
        int offset = -1, length = -1;
        EXPECT_EQ(MatchText(c.text, c.input, &offset, &length, TRUE), c.match) << c.text << " " << c.input;
        EXPECT_EQ(offset, c.offset);
        EXPECT_EQ(length, c.length);
    }
}

TEST(Matching, SkipsBlanksInNames) {
    struct Case {
        const char16_t *name, *input;
        int match, offset, length;
    };
    // The skipped blank counts in the length, so AB covers 3 characters of "A B". Wide letters
    // equal plain ones.
    for (const Case& c : {Case{u"A B", u"AB", MATCH_PART, 0, 3}, Case{u"AB", u"AB", MATCH_WHOLE, 0, 2},
                          Case{u"\uFF21\uFF22", u"AB", MATCH_WHOLE, 0, 2}, Case{u"A B", u"ABX", MATCH_NONE, -1, -1},
                          Case{u"浦发银行", u"银行", MATCH_PART, 2, 2}}) {
        int offset = -1, length = -1;
        EXPECT_EQ(MatchTextW(c.name, c.input, &offset, &length), c.match);
        EXPECT_EQ(offset, c.offset);
        EXPECT_EQ(length, c.length);
    }
}

TEST(Matching, FindsInitialsWithAllReadings) {
    // The digits tell which characters have initials: the blank is the 0, so BC starts at 1 and
    // covers 3.
    const PyjcInfo letters{";A;B;C;", 3, "1101"};  // "AB C"
    // The fourth group has two readings, so PFYH and PFYX both match whole.
    const PyjcInfo readings{";P;F;Y;HX;", 4, "1111"};
    struct Case {
        const PyjcInfo& info;
        const char* input;
        int match, offset, length;
    };
    for (const Case& c : {Case{letters, "BC", MATCH_PART, 1, 3}, Case{letters, "ABC", MATCH_WHOLE, 0, 4},
                          Case{letters, "AC", MATCH_NONE, -1, -1}, Case{letters, "ABCD", MATCH_NONE, -1, -1},
                          Case{readings, "PFYH", MATCH_WHOLE, 0, 4}, Case{readings, "PFYX", MATCH_WHOLE, 0, 4},
                          Case{readings, "YX", MATCH_PART, 2, 2}, Case{readings, "PF", MATCH_PART, 0, 2}}) {
        int offset = -1, length = -1;
        EXPECT_EQ(MatchPinyin(c.info, c.input, &offset, &length, TRUE), c.match) << c.input;
        EXPECT_EQ(offset, c.offset) << c.input;
        EXPECT_EQ(length, c.length) << c.input;
    }
}

TEST(Matching, DropsPunctuation) {
    EXPECT_EQ(StripPunctuation("60 0.5"), "6005");
    EXPECT_EQ(StripPunctuation("ＡＢ，Ｃ"), "ＡＢＣ");
    EXPECT_EQ(StripPunctuation("*ST-运"), "*ST-运");
}

}  // namespace
