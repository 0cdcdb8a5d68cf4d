/*
 * Checks the formula compiler from both sides: sources it must refuse, judged by error id and
 * exact range, and sources it must accept, judged by the tree they turn into. In the tables a
 * compiler gets its index type and the parameter N, then the source, and only then runs Compile. A
 * refusal is read from GetLastError; an accepted source hands its statements out through Detach,
 * and ShapeOf prints them as text. Further tests cover nesting depth and the function table.
 */
#include "formula/compiler/FormulaCompiler.h"

#include <gtest/gtest.h>

#include "formula/compiler/FunctionTable.h"
#include "platform/testing/PrintGbk.h"

namespace {

CIndexParams ParamsWithN() {
    CIndexParams params;
    params.Add("N", std::make_shared<CIndexParam>(CIndexParam{"N"}));
    return params;
}

// The bad part of the source stands between << and >>, which are taken out before compiling.
struct ErrorCase {
    const char* source;
    int id;
    int indexType = INDEX_TECHNICAL;
};

class CompileError : public testing::TestWithParam<ErrorCase> {};

TEST_P(CompileError, NamesItsReasonAndPlace) {
    // Deleting the first mark before looking for the second gives both offsets in the source as it
    // is compiled. X:C+<<>> leaves X:C+ with start 4 and end 4, an empty range where something is
    // missing. Finding both marks first would put the end 2 too far.
    CString source = GetParam().source;
    const int start = source.Find("<<");
    source.Delete(start, 2);
    const int end = source.Find(">>");
    source.Delete(end, 2);
    const CIndexParams params = ParamsWithN();
    CFormulaCompiler compiler;
    compiler.SetIndexType(GetParam().indexType).SetParams(&params);
    compiler.SetSource(source);
    ASSERT_FALSE(compiler.Compile()) << GetParam().source;
    const CFormulaError* error = compiler.GetLastError();
    EXPECT_EQ(error->id, GetParam().id) << GetParam().source;
    EXPECT_EQ(error->start, start) << GetParam().source;
    EXPECT_EQ(error->end, end) << GetParam().source;
    EXPECT_FALSE(error->GetText().IsEmpty());
    // A refused source hands out no table, not even for good statements before the fault.
    EXPECT_EQ(compiler.Detach(), nullptr);
}

// Offsets count bytes of GBK text. The second byte of 皚 is 0x7D, the code of a closing brace, yet
// the comment around it must stay open. X:C*<<>> gets an empty range at its end, while <<X:1,2>>;
// marks a whole statement. Id 2034 depends on the index type, so its cases name INDEX_TRADING.
INSTANTIATE_TEST_SUITE_P(
    , CompileError,
    testing::Values(ErrorCase{"X:1;<<{ never closed>>", 2000}, ErrorCase{"X:1<<{ 皚 holds no brace>>", 2000},
                    ErrorCase{"X:!<<>>", 2001}, ErrorCase{"X:(C+1<<;>>", 2003}, ErrorCase{"X:|C<<,O|;>>", 2005},
                    ErrorCase{"X:C^<<>>", 2006}, ErrorCase{"X:C*<<>>", 2007}, ErrorCase{"X:C/<<>>", 2008},
                    ErrorCase{"X:C+<<>>", 2009}, ErrorCase{"X:C-<< >>", 2010}, ErrorCase{"X:C>=<<>>", 2011},
                    ErrorCase{"X:C AND<<>>", 2012}, ErrorCase{"X:<<and>>;", 2013}, ErrorCase{"X:C||<<>>", 2014},
                    ErrorCase{"X:<<OR>> C;", 2015}, ErrorCase{"X:=<<>>", 2016}, ErrorCase{"A:=1;<<A+B:=>>2;", 2017},
                    ErrorCase{"X:<<>>", 2018}, ErrorCase{"A:=1;<<A+B:>>2;", 2019}, ErrorCase{"X:C,<<>>", 2020},
                    ErrorCase{"<<5>>:1;", 2021}, ErrorCase{"X:1;<<X >>:2;", 2022}, ErrorCase{"<<N>>:1;", 2023},
                    ErrorCase{"<<MA>>:1;", 2024}, ErrorCase{"X:DRAWTEXT(C>O,C,<<>>'open);", 2025},
                    ErrorCase{"X: <<->>1;", 2026}, ErrorCase{"X:2^<<->>1;", 2026}, ErrorCase{"X:1;<<;>>", 2026},
                    ErrorCase{"X : <<=>> 1;", 2026}, ErrorCase{"X:CLOSE(<<)>>;", 2026}, ErrorCase{"X:1<<e5;>>", 2026},
                    ErrorCase{"X:5<<MA;>>", 2026}, ErrorCase{"X:1.2<<.3;>>", 2026}, ErrorCase{"X:C<<)>>", 2026},
                    ErrorCase{"X:<<close>>;", 2027}, ErrorCase{"X:<<Y >>;", 2027}, ErrorCase{"X:<<均价>>;", 2027},
                    ErrorCase{"X:<<MA>>_5;", 2028}, ErrorCase{"X:<<MA(C)>>;", 2028},
                    ErrorCase{"X:<<MA(C,5,1)>>;", 2028}, ErrorCase{"X:<<\"MACD.DIF\"(-1)>>;", 2028},
                    ErrorCase{"X:COLORRED<<,C>>;", 2031}, ErrorCase{"<<X:COLORRED>>;", 2032},
                    ErrorCase{"<<X:1,2>>;", 2032}, ErrorCase{"<<X:C+COLORRED>>;", 2032},
                    ErrorCase{"<<X:C+'text'>>;", 2032}, ErrorCase{"X:<<\"MACD.DIF;>>", 2033},
                    ErrorCase{"<<BUY:C>O>>;", 2034, INDEX_TRADING}, ErrorCase{"<<C>O>>;", 2034, INDEX_TRADING},
                    ErrorCase{"X:C,<<COLOR>>;", 2035}, ErrorCase{"X:C,<<COLORGGGGGG>>;", 2035}));

// A lead byte that nothing follows ends the name and is never read past.
TEST(Compiler, RefusesHalfACharacterAtTheEnd) {
    CFormulaCompiler compiler;
    // 0xB0 opens a two-byte character in GBK, and here the terminating null follows it.
    compiler.SetSource("X:C+\xB0");
    EXPECT_FALSE(compiler.Compile());
    EXPECT_EQ(compiler.GetLastError()->id, 2026);
}

// A statement reads as name, flags in hexadecimal and tree. Operations appear as plain numbers, so
// renumbering the OP_ constants changes these texts.
struct ShapeCase {
    const char* source;
    const char* shape;  // statement flags and trees
    int indexType = INDEX_TECHNICAL;
};

// Prints a tree in brackets: operation, payload and children.
CString ShapeOf(const COperateNodeElement* node) {
    CString shape;
    if (!node)
        return shape;
    shape.Format("%d", node->op);
    if (!node->element.text.IsEmpty())
        shape += "'" + node->element.text + "'";
    if (node->op == OP_NUMBER)
        shape.AppendFormat("=%g", node->element.value);
    // Children come in the order left, right, arguments. For C>O the left gives 5'C', the right
    // adds a space and 5'O', and the whole becomes 16(5'C' 5'O').
    CString below = ShapeOf(node->left.get());
    if (node->right)
        below += (below.IsEmpty() ? "" : " ") + ShapeOf(node->right.get());
    for (const CNodePtr& arg : node->element.args)
        below += (below.IsEmpty() ? "" : " ") + ShapeOf(arg.get());
    return below.IsEmpty() ? shape : shape + "(" + below + ")";
}

class Compiled : public testing::TestWithParam<ShapeCase> {};

TEST_P(Compiled, HasTheWrittenMeaning) {
    const CIndexParams params = ParamsWithN();
    CFormulaCompiler compiler;
    compiler.SetIndexType(GetParam().indexType).SetParams(&params);
    compiler.SetSource(GetParam().source);
    ASSERT_TRUE(compiler.Compile()) << GetParam().source << ": " << compiler.GetLastError()->id;
    CString shape;
    const std::shared_ptr<const CVariableTable> table = compiler.Detach();
    // The check for null lets a source without statements print as empty text, whether Detach
    // returns an empty table or none.
    for (int i = 0; table && i < table->GetCount(); ++i) {
        const CVariableExpression& statement = *table->GetAt(i);
        shape.AppendFormat("%s%s %x %s", i > 0 ? "; " : "", statement.name, statement.flags,
                           ShapeOf(statement.root.get()));
    }
    EXPECT_EQ(shape, CString(GetParam().shape)) << GetParam().source;
}

// In these flags 2 stands for :=, 4 for a statement written with : or without a name, and 1 for
// the missing name, which its position replaces. Bit 8 is gone after REF or MA and also from a
// statement that reads such a result, as B:A does. A minus sign becomes a product with -1 that
// binds less tightly than ^, so 1--2^2 is 1-(-1*(2^2)); 2^3^2 groups from the left to 64.
INSTANTIATE_TEST_SUITE_P(
    , Compiled,
    testing::Values(ShapeCase{"", ""}, ShapeCase{" {only} \r\n{comments}", ""},
                    ShapeCase{"A:=1;B:A+2;", "A a 1=1; B c 12(3'A' 1=2)"},
                    ShapeCase{"C;MA(C,N);", "1 d 5'C'; 2 5 5'MA'(5'C' 4'N')"},
                    ShapeCase{"A:=REF(C,1);B:A", "A 2 5'REF'(5'C' 1=1); B 4 3'A'"},
                    ShapeCase{"A:REFX(C,1);B:C", "A 4004 5'REFX'(5'C' 1=1); B c 5'C'"},
                    ShapeCase{"X:-1", "X c 10(1=-1 1=1)"}, ShapeCase{"X:1--2^2", "X c 13(1=1 10(1=-1 9(1=2 1=2)))"},
                    ShapeCase{"X:2^3^2", "X c 9(9(1=2 1=3) 1=2)"},
                    ShapeCase{"X:1-2-3*4/5", "X c 13(13(1=1 1=2) 11(10(1=3 1=4) 1=5))"},
                    ShapeCase{"X:!C>O", "X c 16(8(5'C') 5'O')"},
                    ShapeCase{"X:|C-O|>1. || H<>L", "X c 22(16(14(13(5'C' 5'O')) 1=1) 20(5'H' 5'L'))"},
                    ShapeCase{"A:=1;B:=2;X:A AND B or A&&B", "A a 1=1; B a 1=2; X c 22(21(3'A' 3'B') 21(3'A' 3'B'))"},
                    ShapeCase{"X : C {a} , COLORRED{b},LINETHICK2 ;", "X c 25(25(5'C' 6'COLORRED') 6'LINETHICK2')"},
                    ShapeCase{"X:C,COLOR00FF00", "X c 25(5'C' 6'COLOR'(1=65280))"},
                    ShapeCase{"X:C,STRIP(COLORRED,RGB(1,2,3),1)",
                              "X c 25(5'C' 6'STRIP'(6'COLORRED' 6'RGB'(1=1 1=2 1=3) 1=1))"},
                    ShapeCase{"均价:=(H+L)/2;X:均价", "均价 a 11(12(5'H' 5'L') 1=2); X c 3'均价'"},
                    ShapeCase{"X:\"macd.dif\"", "X c 27'MACD'(7'DIF' 7'DEFAULT')"},
                    ShapeCase{"X:\"MACD.DIF#WEEK\" (12,26,9)", "X c 27'MACD'(7'DIF' 7'WEEK' 1=12 1=26 1=9)"},
                    ShapeCase{"ENTERLONG:C>O;T:=C", "ENTERLONG c 16(5'C' 5'O'); T a 5'C'", INDEX_TRADING}));

// What an imported text can bring must end with an error, not with the stack.
TEST(Compiler, RefusesWhatIsTooDeep) {
    const auto repeat = [](const char* text, int count) {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += text;
        return all;
    };
    // The sources nest in different ways. The chain of +1 could be parsed in a loop, yet its tree
    // would lean 100000 levels to the left, and walking it by recursion, as ShapeOf does, would
    // use up the stack.
    const std::string sources[] = {
        "X:" + repeat("(", 1000) + "C" + repeat(")", 1000),
        "X:" + repeat("ABS(", 100000) + "C",
        "X:" + repeat("!", 100000) + "C",
        "X:-" + repeat("-", 100000) + "1",
        "X:C" + repeat("+1", 100000),
        "X:C" + repeat(",COLORRED", 100000),
        "X:" + repeat("|", 1) + repeat("(|", 100000),
    };
    for (const std::string& source : sources) {
        CFormulaCompiler compiler;
        compiler.SetSource(source);
        EXPECT_FALSE(compiler.Compile()) << source.substr(0, 20);
    }
    CFormulaCompiler compiler;
    // Ordinary nesting still has to pass: 100 calls with an addition in each make a tree some 200
    // levels deep.
    compiler.SetSource("X:" + repeat("ABS(", 100) + "C" + repeat("+1)", 100));
    EXPECT_TRUE(compiler.Compile());
}

TEST(FunctionTable, KnowsTheLanguage) {
    // The count has to follow the table. Find takes a name exactly as written, while MatchPrefix
    // accepts small letters and leaves names alone when nothing matches.
    const CFunctionTable& table = CFunctionTable::Get();
    EXPECT_EQ(table.GetCount(), 203);
    EXPECT_EQ(table.Find("close"), nullptr);
    ASSERT_NE(table.Find("CLOSE"), nullptr);
    EXPECT_EQ(table.Find("CLOSE")->handler, table.Find("C")->handler);
    EXPECT_EQ(table.Find("WMA")->category, 0x424008u);
    CString names = "unchanged";
    EXPECT_FALSE(table.MatchPrefix("QQ", names));
    EXPECT_EQ(names, "unchanged");
    EXPECT_TRUE(table.MatchPrefix("colorl", names));
    EXPECT_EQ(names, "COLORLIGRAY COLORLIBLUE COLORLIGREEN COLORLICYAN COLORLIRED COLORLIMAGENTA");
    // A result of 0 means that the keywords begin with this text, so the order of the first
    // entries counts as well.
    EXPECT_EQ(table.GetKeywords().Find("ENTERLONG EXITLONG ENTERSHORT EXITSHORT OPEN O HIGH H "), 0);
}

}  // namespace
