#pragma once

#include <span>

namespace peers {

// Chinese words in UTF-8 with the initials of their reading.
struct Word {
    const char* text;
    const char* initials;
};

struct NamedStock {
    const char* code;  // with its market
    Word name;
    int industry, region;  // positions in the lists below
    double close;
    double shares;  // in hundred millions
};

struct NamedIndex {
    const char* code;
    Word name;
    double close;
};

struct StockEnding {
    Word word;
    int industry;
};

std::span<const NamedStock> NamedStocks();
std::span<const NamedIndex> NamedIndices();
std::span<const NamedStock> NamedFunds();  // industry and region unused
std::span<const Word> StockBeginnings();
std::span<const StockEnding> StockEndings();
std::span<const Word> Industries();
std::span<const Word> Regions();
std::span<const Word> Concepts();
std::span<const Word> ManyConcepts();  // the same and 480 more
std::span<const Word> FundThemes();

}  // namespace peers
