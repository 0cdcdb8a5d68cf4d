#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "outside/packmill/PackRow.h"

namespace {

std::string Bytes(std::string text) {
    std::ranges::replace(text, ' ', '\x01');
    return text;
}

std::string Read(const std::string& text) {
    const auto rows = UnpackRows(Bytes(text));
    std::string read = rows ? "" : "refused";
    for (; rows && !rows->AtEnd(); rows->NextRow()) {
        for (int column = 0; column < rows->ColumnCount(); ++column)
            read += std::string(rows->ColumnName(column)) + "=" + rows->ValueText(column) + ",";
        read += ";";
    }
    return read;
}

TEST(Rows, AreReadWholeOrNotAtAll) {
    const std::pair<const char*, const char*> cases[] = {{"2 1 a b 7 8 ", "a=7,b=8,;"},
                                                         {"1 2 a  昞 ", "a=,;a=昞,;"},
                                                         {"0 0 ", ""},
                                                         {"1 0 a ", ""},
                                                         {"0 1 ", ";"},
                                                         {"", "refused"},
                                                         {"2 1 a b 7 8", "refused"},
                                                         {"1 2 a 7 ", "refused"},
                                                         {"1 1 a 7 8 ", "refused"},
                                                         {"1 -1 ", "refused"},
                                                         {"1x 0 a ", "refused"},
                                                         {"0 2000000000 ", "refused"},
                                                         {"65536 65535 ", "refused"}};
    for (const auto& [text, read] : cases)
        EXPECT_EQ(Read(text), read) << text;
}

TEST(Rows, ColumnsAreFoundInAnyCaseAndWhatIsMissingIsEmpty) {
    const auto rows = UnpackRows(Bytes("2 1 No Kind -12 B "));
    EXPECT_EQ(rows->ValueInt(rows->FindColumn("no")), -12);
    EXPECT_EQ(rows->ValueChar(rows->FindColumn("KIND")), 'B');
    EXPECT_STREQ(rows->ValueText(rows->FindColumn("none")), "");
    rows->NextRow();
    EXPECT_STREQ(rows->ValueText(0), "");
}

TEST(Rows, AValueCannotSmuggleInAnother) {
    EXPECT_EQ(PackRow({{"a", "7"}, {"b", ""}}), Bytes("2 1 a b 7  "));
    EXPECT_EQ(PackRow({{"a", "7\x01"}}), "");
}

TEST(Rows, RandomBytesAreReadOnlyWithAllTheirValues) {
    std::mt19937 dice(1);
    for (int round = 0; round < 100000; ++round) {
        std::string text(1 + dice() % 20, ' ');
        for (char& letter : text)
            letter = "    0112-\xB0"[dice() % 10];
        if (const std::string read = Read(text); read != "refused") {
            ASSERT_EQ(std::ranges::count(read, ','), std::atoi(text.c_str()) * std::ranges::count(read, ';'));
            ASSERT_EQ(std::ranges::count(read, ',') + std::atoi(text.c_str()) + 2, std::ranges::count(text, ' '));
        }
    }
}

}  // namespace
