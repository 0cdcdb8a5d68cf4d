#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace peers {

// The numbers are those of the quote records on the wire.
enum class Kind { Index, Stock, Fund, Bond, Block };

enum class Board { Main, ChiNext, Star, Beijing };

struct ExRight {
    int date;
    double bonus, dividend;  // per share
};

// One security. All texts of the servers are UTF-8.
struct Security {
    Kind kind = Kind::Stock;
    std::string code;    // "600000"
    std::string market;  // "SH"
    std::string name;
    std::string initials;
    Board board = Board::Main;
    int decimals = 2;
    double limit = 0.1;  // of a day's move; 0: none
    double close = 10;   // of the day before the first day
    double shares = 0, floatShares = 0;
    double earnings = 0, bookValue = 0;  // per share
    double turnover = 0.01;              // share of the float that a usual day trades
    double paid = 0;                     // for a piece, where the price is a rate
    int industry = -1, region = -1;      // positions in the lists of blocks
    std::vector<int> concepts;
    std::vector<int> members;       // of an index or a block
    bool suspended = false;         // all through the first day and after
    std::vector<ExRight> declared;  // after the first day
    int listed = 20180102;
    uint64_t seed = 0;

    std::string Text() const { return code + "." + market; }
};

struct StockRange;
struct Word;

enum class MarketSize {
    Small,
    Full  // 5,500 stocks, 600 blocks, 20,000 bonds
};

// All securities of the market, with the lists they stand in. The same at every run.
class Securities {
public:
    explicit Securities(MarketSize size = MarketSize::Small);

    const std::vector<Security>& All() const { return m_all; }
    const Security& operator[](int i) const { return m_all[static_cast<size_t>(i)]; }
    int Find(const std::string& text) const;  // "600000.SH"; -1 unknown

    // Members of a block or market list by its number: 999006, 801001, 300 for the index 000300.
    const std::vector<int>* List(int number) const;
    const std::map<int, std::vector<int>>& Lists() const { return m_lists; }
    const std::vector<int>& Category(int number) const;  // the blocks of 101001 to 101004

    // What happens to a security while the servers run.
    void Declare(int security, const ExRight& event);
    void Rename(int security, const std::string& name);
    void Delist(int security);  // stays in its place, but nobody finds it
    int Changes() const { return m_changes; }

private:
    int Add(Security security);
    void AddStocks();
    void AddStocks(std::span<const StockRange> ranges, size_t& nextName);
    std::span<const Word> ConceptWords() const;
    void AddFunds();
    void AddBonds();
    void AddIndices();
    void AddBlocks();
    void MakeLists();

    const MarketSize m_size;
    std::vector<Security> m_all;
    std::unordered_map<std::string, int> m_byText;
    std::map<int, std::vector<int>> m_lists;
    std::map<int, std::vector<int>> m_categories;
    int m_changes = 0;
};

}  // namespace peers
