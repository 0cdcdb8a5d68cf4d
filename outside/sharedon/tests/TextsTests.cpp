/*
 * Checks the helpers that take texts apart and put them together: splitting and trimming,
 * addresses and their queries, JSON replies, linkage parameters and security codes. Many samples
 * use GBK characters whose second byte looks like a separator or bracket, so code that went byte
 * by byte would cut them in half. Other cases fix what comes back for missing, malformed or
 * oversized values.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "outside/sharedon/Convert.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/Url.h"
#include "platform/testing/PrintGbk.h"

// 昞 and 晎 end with the bytes of `\` and `{`, 倈 with that of `|`.

TEST(CStringOperator, SlicesByCharacter) {
    using Pieces = std::vector<std::string>;
    // The first character contains the byte of the separator and must stay whole. Two separators
    // at the end give two empty pieces, so nothing is dropped.
    EXPECT_EQ(CStringOperator::slice("倈|a||", "|"), (Pieces{"倈", "a", "", ""}));
    EXPECT_EQ(CStringOperator::slice("abc", "|"), (Pieces{"abc"}));
    EXPECT_EQ(CStringOperator::join({"a", "", "b"}, ";"), "a;;b");
    EXPECT_EQ(CStringOperator::trim(" \t昞 \r\n"), "昞");
}

TEST(Caculate, TakesTinyNumbersForZeroButNotAMissingOne) {
    EXPECT_TRUE(Caculate::isEqualToZero(-0.0000009));
    EXPECT_FALSE(Caculate::isEqualToZero(0.0001));
    // Comparisons with NaN are false, so the check has to ask whether the value is small; asking
    // whether it is not large would take NaN for zero.
    EXPECT_FALSE(Caculate::isEqualToZero(NAN));
}

TEST(CUrl, ChangesItsQueryAndKeepsTheRest) {
    CUrl url("https://user@www.example.com:8080/a?flag&x=1#top");
    EXPECT_EQ(url.getHost(), "www.example.com");
    EXPECT_TRUE(url.hasQuery("flag"));
    EXPECT_FALSE(url.hasQuery("y"));
    // An existing name keeps its place and gets the new value, a new one goes to the end. The & in
    // the value must be escaped as %26, or it would start another parameter.
    url.setQuery("x", "2&3");
    url.setQuery("y", "");
    EXPECT_EQ(url.toString(), "https://user@www.example.com:8080/a?flag&x=2%263&y=#top");
    EXPECT_EQ(CUrlOperator::queryParam(url.toString(), "x"), "2&3");
    EXPECT_EQ(CUrlOperator::queryParam(url.toString(), "z"), "");
}

// A hash followed by a slash, or by nothing, is treated as a page with a query of its own, while
// "#top" is a plain anchor and the query stays in front of it. A name already in the front query
// is replaced there, as in the fourth case. In the second case the & at the end does not lead to
// an empty parameter.
TEST(CUrl, APageBehindTheHashReadsItsQueryThere) {
    const struct {
        const char *address, *expected;
    } cases[] = {
        {"http://h/#/note", "http://h/#/note?token=s"},
        {"http://h/app?v=1#/note?a=2&", "http://h/app?v=1#/note?a=2&token=s"},
        {"http://h/#/note?token=old", "http://h/#/note?token=s"},
        {"http://h/?token=old#/note", "http://h/?token=s#/note"},
        {"http://h/#", "http://h/#?token=s"},
        {"http://h/a#top", "http://h/a?token=s#top"},
    };
    for (const auto& [address, expected] : cases) {
        CUrl url(address);
        url.setQuery("token", "s");
        EXPECT_EQ(url.toString(), expected);
        EXPECT_EQ(CUrlOperator::queryParam(url.toString(), "token"), "s") << address;
    }
}

TEST(JsonReader, GivesGbkTextsOfAReplyInUtf8) {
    Json::Value reply;
    // The values cover a raw and an escaped character, a number inside a string, one beyond 32
    // bits, a fraction and a list.
    ASSERT_TRUE(ParseJson(u8R"({"a":"昞{晎","b":"\u4e2d","n":"12","large":"4294967296","f":0.1,"list":[1]})", reply));
    EXPECT_EQ(Gbk(JsonText(reply, "a")), "昞{晎");
    EXPECT_EQ(Gbk(JsonText(reply, "b")), "中");
    EXPECT_EQ(JsonInt(reply, "n"), 12);
    EXPECT_EQ(JsonInt(reply, "large", 7), 7) << "cut off it would be 0, which means success";
    EXPECT_EQ(JsonText(reply, "f"), "0.1");
    EXPECT_EQ(JsonText(reply, "missing"), "");
    // Asking a list for a named member must give the default too, although JsonCpp itself does not
    // accept a name on an array.
    EXPECT_EQ(JsonText(JsonMember(reply, "list"), "a"), "");
    EXPECT_FALSE(ParseJson("<html>", reply));
    // After a failed parse the value can still be asked and gives the default.
    EXPECT_EQ(JsonInt(reply, "code", 7), 7);
}

TEST(FileAddress, NamesAPageBelowAnyFolder) {
    // The folder name is turned from GBK into UTF-8 before it is escaped. Space, # and % have to
    // be escaped because a browser would read # as the start of an anchor and % as an escape,
    // while slashes stay.
    EXPECT_EQ(FileAddress("/opt/工具 #1/a%b.html"), "file:///opt/%E5%B7%A5%E5%85%B7%20%231/a%25b.html");
}

TEST(CLinkageParam, CarriesACodeThroughItsTexts) {
    common::CodeID index;
    ASSERT_TRUE(index.fromString("000001.sh.index"));
    CLinkageParam bag(5);
    bag.addParamCodeID(index);
    bag.AddParam("a", "1");
    // Adding a key again replaces its value, which is why 2 is read below.
    bag.AddParam("a", "2");

    CLinkageParam copy;
    CString key, value;
    // Copies only keys and texts, so the code has to be stored completely in them.
    for (POSITION position = bag.GetStartPosition(); position;) {
        bag.GetNextAssoc(position, key, value);
        copy.AddParam(key, value);
    }
    EXPECT_TRUE(copy.GetCodeID() == index);
    EXPECT_EQ(copy.GetInt("a"), 2);
    EXPECT_EQ(copy.GetString("b"), "");

    // The caller owns the clone. It carries m_nFlag 1 while the original keeps 0, and the message
    // id is taken over.
    std::unique_ptr<CLinkageParam> clone(bag.Clone());
    EXPECT_EQ(clone->m_nFlag, 1);
    EXPECT_EQ(clone->m_nMsgId, 5);
    EXPECT_EQ(bag.m_nFlag, 0);
}

struct CodeCase {
    const char* text;
    bool ok;
    const char* full;
};
class CodeIDText : public testing::TestWithParam<CodeCase> {};
// Case does not matter in market and type. An unknown market becomes OTHER and an unknown type
// becomes stock. With one part or four the text is refused and the code keeps its initial state,
// which prints as ".SH.stock".
TEST_P(CodeIDText, IsReadInBothForms) {
    common::CodeID code;
    EXPECT_EQ(code.fromString(GetParam().text), GetParam().ok);
    EXPECT_EQ(code.toFullString(), GetParam().full);
}
INSTANTIATE_TEST_SUITE_P(, CodeIDText,
                         testing::Values(CodeCase{"600000.sh", true, "600000.SH.stock"},
                                         CodeCase{"600000.XX", true, "600000.OTHER.stock"},
                                         CodeCase{"600000.SH.Index", true, "600000.SH.index"},
                                         CodeCase{"600000.SH.etf", true, "600000.SH.stock"},
                                         CodeCase{"600000", false, ".SH.stock"},
                                         CodeCase{"6.SH.stock.x", false, ".SH.stock"}));
