#include <gtest/gtest.h>

#include "config/xpath/Processor.h"

using namespace TinyXPath;

namespace {

// R's own X stands behind the one inside B.
constexpr char c_document[] =
    "<R><B n='b'><X id='1' name='deep'/></B><A name='x' id='5abc'>t1<C/>t2</A><A name='y' id='6' k='1'/>"
    "<X id='2' name='near'/><Switch><Quote v='1'/></Switch></R>";

class XPath : public testing::Test {
protected:
    XPath() { m_document.Parse(c_document); }
    const TiXmlNode* First(const char* path) { return xpath_first_node(m_document.RootElement(), path); }
    xpath_value Value(const char* text) { return xpath_processor(m_document.RootElement()).evaluate(decode(text)); }
    std::string Id(const char* path) {
        const TiXmlNode* node = First(path);
        const char* id = node && node->ToElement() ? node->ToElement()->Attribute("id") : nullptr;
        return id ? id : node ? node->Value() : "none";
    }

    TiXmlDocument m_document;
};

TEST_F(XPath, FindsTheNodeThatASettingsPathNames) {
    const std::pair<const char*, const char*> cases[] = {
        {"//X", "2"},  // children of the root before deeper ones
        {"/R/X", "2"},
        {"//B/X", "1"},
        {"//A[@name=\"y\"]", "6"},
        {"//A[@id=5]", "5abc"},
        {"//A[2]", "6"},
        {"//*[2]", "5abc"},
        {"//*/Quote", "Quote"},
        {"//R//Quote", "Quote"},
        {"//Switch/..", "R"},
        {"//A/text()", "t1"},
        {"//A | //B", "B"},
        {"//A[position()=last()]", "none"},  // last() counts all siblings, position() those of the name
        {"//A[@name='x' or @k=1]", "5abc"},
        {"//A[@name='y' and @k=1]", "6"},
        {"//A[not(@k)]", "5abc"},
        {"//X[@name='deep']/parent::B", "B"},
        {"//C/following-sibling::X", "none"},
        {"//B/following-sibling::X", "2"},
    };
    for (const auto& [path, id] : cases)
        EXPECT_EQ(Id(path), id) << path;
}

TEST_F(XPath, AnswersNothingForErrorsValuesAndAttributes) {
    for (const char* path :
         {"", " ", "//child", "=", "//A/@name", "count(//A)", "1 div 0", "/", "a < = 1", "$x", "nope(1)", "//Missing"})
        EXPECT_EQ(First(path), nullptr) << path;
    EXPECT_EQ(xpath_first_node(&m_document, "//A"), nullptr);
    EXPECT_EQ(xpath_first_node(nullptr, "//A"), nullptr);
}

// The reason why values are never pasted into a path.
TEST_F(XPath, AnUnreadablePredicateIsLeftOut) {
    EXPECT_EQ(Id("//A[@name=\"say \"hi\"\"]"), "5abc");
    EXPECT_EQ(Id("//A[@name='y' and @id=6 and @k=1]"), "5abc");
}

TEST_F(XPath, ComputesValues) {
    const std::pair<const char*, const char*> cases[] = {
        {"7 div 2", "3.5"},
        {"7 mod 2", "1"},
        {"2*3*4", "6"},
        {"1+2+3", "6"},
        {"-(1.25)", "-1.25"},
        {"0.0000001", "0"},
        {"concat('a', 1, true())", "a1true"},
        {"substring('abcdef', 2, 3)", "bcd"},
        {"translate('abca', 'ab', 'x')", "xcx"},
        {"normalize-space(' a \t b ')", "a b"},
        {"count(//A)", "2"},
        {"sum(//X/@id)", "3"},
        {"name(//A/@k)", "k"},
        {"floor(2.5)", "2"},
        {"string-length('abc')", "3"},
        {"//X/@id", "1"},  // the first one in the document
    };
    for (const auto& [text, value] : cases)
        EXPECT_EQ(Value(text).to_string(), value) << text;
}

TEST(XPathDecoding, EndsOnEndlessNesting) {
    EXPECT_THROW(decode(std::string(20000, '(').c_str()), syntax_overflow);
}

}  // namespace
