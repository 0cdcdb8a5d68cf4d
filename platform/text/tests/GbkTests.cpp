/*
 * Checks the text functions and CString with characters whose second byte equals a backslash, a
 * bar, a bracket or a letter, on which a search by bytes would go wrong. The patterns of
 * FormatText run as one parameterized test. Conversions are checked by example and also over the
 * whole range of pairs. The language test changes a setting that the whole process shares, so it
 * sets it back before its check.
 */
#include <gtest/gtest.h>

#include "platform/testing/PrintGbk.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "platform/text/Typed.h"

// 運 is DF 5C, 昞 95 5C, 晎 95 7B, 亅 81 7C, 丂 81 40, 乕 81 5B, 匒 85 41: second bytes that look like ASCII.

TEST(Gbk, SearchesOnlyWholeCharacters) {
    EXPECT_EQ(text::Find("亅|b", "|"), 2u);
    EXPECT_EQ(text::Find("運", "\\"), std::string::npos);
    // The backslash bytes at 4 and 7 are second halves; the separator between the two characters
    // is at 5.
    EXPECT_EQ(text::FindLast("C:\\運\\昞", "\\"), 5u);
    EXPECT_EQ(text::Split("亅|b||", "|"), (std::vector<std::string>{"亅", "b", "", ""}));
    EXPECT_EQ(text::Split("", "@@@"), std::vector<std::string>{""});
    EXPECT_TRUE(text::EndsWith("a昞\\", "\\"));
    EXPECT_FALSE(text::EndsWith("a昞", "\\"));
}

TEST(Gbk, ChangesCaseOfAsciiLettersOnly) {
    EXPECT_EQ(Gbk(text::Lower("匒A")), "匒a");
    EXPECT_EQ(text::CompareNoCase("匒sh", "匒SH"), 0);
    EXPECT_NE(text::CompareNoCase("匒", "\x85\x61"), 0);
    EXPECT_LT(text::CompareNoCase("a", "B"), 0);
}

TEST(Gbk, CutsAtWholeCharacters) {
    EXPECT_EQ(Gbk(text::Cut("上证指数", 5)), "上证");
    char field[6];
    text::Copy(field, "上证指数");
    EXPECT_STREQ(field, "上证");
    const char* const whole = "a运b";
    EXPECT_EQ(text::PreviousChar(whole, whole + 3), whole + 1);
}

// Holds the finished text, since one parameter type could not carry values of differing types;
// Case formats them while their types are still known.
struct FormatCase {
    std::string got;
    const char* wanted;
};
class FormatText : public testing::TestWithParam<FormatCase> {};
TEST_P(FormatText, PrintsByTheKindOfTheValue) {
    EXPECT_EQ(Gbk(GetParam().got), Gbk(GetParam().wanted));
}

template <class... Values>
FormatCase Case(const char* wanted, const char* pattern, const Values&... values) {
    return {text::FormatText(pattern, {text::FormatValue(values)...}), wanted};
}
// The cases with 0xFFFFFFFFu and -1 pin the size of a value against the size that the pattern asks
// for. In "涨幅% 为" the blank is read as a flag and the first byte of 为 is no conversion, so the
// percent sign stays text.
INSTANTIATE_TEST_SUITE_P(, FormatText,
                         testing::Values(Case("成交 12 手 100%", "成交 %d 手 %d%%", 12, 100),
                                         Case("600000.SH", "%s.%s", CString("600000"), std::string("SH")),
                                         Case("-5000000000 5000000000", "%I64d %d", -5000000000ll, 5000000000ll),
                                         Case("-1 4294967295 ffffffff", "%d %u %x", -1, -1, -1),
                                         Case("-1", "%d", 0xFFFFFFFFu), Case("4294967295", "%I64d", 0xFFFFFFFFu),
                                         Case("  1.50|0012|a   |+7", "%6.2f|%04d|%-4s|%+d", 1.5, 12, "a", 7),
                                         Case("上证", "%.5s", "上证指数"), Case("x  ", "x %s %s", ""),
                                         Case("3 2.5 3.00", "%d %d %.2f", 3.9, "2.5", 3), Case("A", "%c", 'A'),
                                         Case("  7", "%*d", 3, 7), Case("涨幅% 为 3", "涨幅% 为 %d", 3),
                                         Case("100%", "100%")));

TEST(CString, WorksByCharacter) {
    CString text = "C:\\昞\\亅";
    EXPECT_EQ(text.ReverseFind('\\'), 5);
    EXPECT_EQ(text.Find('|'), -1);
    EXPECT_EQ(text.Replace('\\', '/'), 2);
    EXPECT_EQ(text, "C:/昞/亅");
    EXPECT_EQ(text.Replace("/", "--"), 2);
    EXPECT_EQ(text, "C:--昞--亅");
    EXPECT_EQ(CString("|亅|").Trim('|'), "亅");
    EXPECT_EQ(CString(" \t上证 \r\n").Trim(), "上证");

    // Separators at the front and in a row are skipped; `start` carries the place from call to
    // call and becomes -1 once nothing is left.
    int start = 0;
    const CString list = ",,a,亅|b,";
    EXPECT_EQ(list.Tokenize(",|", start), "a");
    EXPECT_EQ(list.Tokenize(",|", start), "亅");
    EXPECT_EQ(list.Tokenize(",|", start), "b");
    EXPECT_EQ(list.Tokenize(",|", start), "");
    EXPECT_EQ(start, -1);
}

TEST(CString, KeepsWhatWasWrittenIntoItsBuffer) {
    CString text;
    strcpy(text.GetBuffer(100), "abc");
    text.ReleaseBuffer();
    EXPECT_EQ(text, "abc");
    // The text is its own argument, so the result must be complete before the old content goes.
    text.Format("%s-%s", text, text);
    EXPECT_EQ(text, "abc-abc");
    EXPECT_EQ(text.Mid(4) + text.Left(1) + text.Right(99), "abcaabc-abc");
    EXPECT_EQ(text.Mid(9), "");
}

TEST(Convert, GoesThroughTheCodePages) {
    const std::string all = "上证指数 運昞 €①";
    EXPECT_EQ(text::GbkToUtf8(all), u8"上证指数 運昞 €①");
    EXPECT_EQ(Gbk(text::Utf8ToGbk(u8"上证指数 運昞 €①")), all.c_str());
    EXPECT_EQ(text::GbkToUtf16("证a"), u"证a");
    // A broken sequence costs one "?" and the bracket behind it survives.
    EXPECT_EQ(text::Utf8ToGbk(u8"a😀b\xC3(ñ"), "a?b?(?");
    EXPECT_EQ(text::GbkToUtf8("a\xB3"), "a?");
    EXPECT_EQ(text::GbkToBig5("成交"), "\xA6\xA8\xA5\xE6");
    EXPECT_EQ(Gbk(text::Big5ToGbk("\xA6\xA8\xA5\xE6")), "成交");
}

TEST(Convert, KeepsEveryCharacterOnTheWayThroughUtf8) {
    int kept = 0;
    for (int lead = 0x81; lead <= 0xFE; ++lead) {
        for (int trail = 0x40; trail <= 0xFE; ++trail) {
            const std::string character = {static_cast<char>(lead), static_cast<char>(trail)};
            const std::string utf8 = text::GbkToUtf8(character);
            // 7F is no second byte, so such a pair is no character; pairs without a counterpart
            // come back as "?".
            if (utf8 != "?" && trail != 0x7F) {
                ASSERT_EQ(text::Utf8ToGbk(utf8), character) << std::hex << lead << ' ' << trail;
                ++kept;
            }
        }
    }
    // Without this a conversion that gave "?" for everything would pass.
    EXPECT_GT(kept, 21000);
}

TEST(Convert, ChangesTheFormOfCharacters) {
    EXPECT_EQ(Gbk(text::ToTraditional("证券交易")), "證券交易");
    EXPECT_EQ(Gbk(text::ToSimplified("證券交易")), "证券交易");
}

TEST(Typed, NumbersAreReadAsTheyAreMeant) {
    // "+-5" keeps its plus, or it would turn into -5; "1,5" keeps its comma, as no three digits
    // follow.
    const std::pair<const char*, const char*> cases[] = {
        {" 12.50　", "12.50"},
        {"－１，２３４。５", "-1234.5"},
        {"1,234,567.125", "1234567.125"},
        {"+5", "5"},
        {"+-5", "+-5"},
        {"1,5", "1,5"},
        {"5元", "5元"},
        {"　", ""},
    };
    for (const auto& [typed, number] : cases)
        EXPECT_EQ(Gbk(text::PlainNumber(typed)), number);
    EXPECT_EQ(Gbk(text::PlainSigns("万科Ａ（６）￥～运")), "万科A(6)￥～运");
}

TEST(Language, DataInATextStayAsTheyCome) {
    text::SetTraditionalLanguage(true);
    // The inserted text keeps its simplified characters, and its "%s" is not read as a directive.
    const CString shown = text::InUsersCharacters("删除“%s”的%d只证券", "证券%s", 2);
    text::SetTraditionalLanguage(false);
    EXPECT_EQ(shown, "刪除“证券%s”的2只證券");
}
