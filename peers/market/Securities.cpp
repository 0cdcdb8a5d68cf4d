/*
 * Builds a repeatable market in memory: named securities first, then generated ones whose figures
 * come from dice seeded with their own text. The constructor runs the steps once, and each relies
 * on the earlier ones: convertible bonds look for stocks, blocks and indices collect them, and the
 * market lists are made last from everything. Every security passes through Add(), and its
 * position in m_all is its identity from then on: members, lists and categories hold such
 * positions. So nothing is ever removed from m_all or moved within it, not even by Delist().
 */
#include "peers/market/Securities.h"

#include <algorithm>
#include <cmath>

#include "peers/market/Calendar.h"
#include "peers/market/Dice.h"
#include "peers/market/Names.h"

namespace peers {

// Block i of a category gets the code first + i, which is also its list number. The bases lie 1000
// apart, so a category may hold up to 1000 blocks before it runs into the next.
constexpr int c_firstRegion = 803001, c_firstConcept = 802001, c_firstIndustry = 801001, c_firstOwn = 804001;

// Rounds to the given decimals but never below one price step, so no price becomes 0: 0.004 with
// two decimals gives round(0.4) = 0, is raised to 1 and returns 0.01.
static double Rounded(double price, int decimals) {
    const double scale = std::pow(10, decimals);
    return std::max(1.0, std::round(price * scale)) / scale;
}

Securities::Securities(MarketSize size) : m_size(size) {
    AddStocks();
    AddFunds();
    AddBonds();
    AddBlocks();
    AddIndices();
    MakeLists();
}

// Takes the position before the push, so it is the index the security will have. A text that is
// already known leaves everything as it was and returns -1, so the first one added wins.
int Securities::Add(Security security) {
    security.seed = SeedOf(security.Text());
    const int position = static_cast<int>(m_all.size());
    if (!m_byText.emplace(security.Text(), position).second)
        return -1;
    m_all.push_back(std::move(security));
    return position;
}

int Securities::Find(const std::string& text) const {
    const auto found = m_byText.find(text);
    return found == m_byText.end() ? -1 : found->second;
}

// The null pointer means that no such list exists, which differs from a list that Delist() has
// emptied.
const std::vector<int>* Securities::List(int number) const {
    const auto found = m_lists.find(number);
    return found == m_lists.end() ? nullptr : &found->second;
}

const std::vector<int>& Securities::Category(int number) const {
    // Static, so that the returned reference stays valid for an unknown number too.
    static const std::vector<int> none;
    const auto found = m_categories.find(number);
    return found == m_categories.end() ? none : found->second;
}

void Securities::Declare(int security, const ExRight& event) {
    m_all[static_cast<size_t>(security)].declared.push_back(event);
    // Raises the count that Changes() returns, so a caller that compares two readings learns that
    // something is different. Rename() and Delist() do the same.
    ++m_changes;
}

void Securities::Rename(int security, const std::string& name) {
    m_all[static_cast<size_t>(security)].name = name;
    ++m_changes;
}

// Erases the position from the text index, from the lists and from the members of each index and
// block. The last two are separate copies, made in MakeLists(), so both need it. The entry in
// m_all stays, as erasing it would shift all later positions.
void Securities::Delist(int security) {
    m_byText.erase(m_all[static_cast<size_t>(security)].Text());
    for (auto& [number, members] : m_lists)
        std::erase(members, security);
    for (Security& one : m_all)
        std::erase(one.members, security);
    ++m_changes;
}

static Security MakeStock(const std::string& text, const std::string& name, const std::string& initials) {
    Security stock{.code = text.substr(0, 6), .market = text.substr(7), .name = name, .initials = initials};
    if (stock.market == "BJ")
        stock.board = Board::Beijing;
    else if (stock.code.starts_with("688"))
        stock.board = Board::Star;
    else if (stock.code.starts_with("30"))
        stock.board = Board::ChiNext;
    stock.limit = stock.board == Board::Main ? 0.1 : stock.board == Board::Beijing ? 0.3 : 0.2;
    // Must be settled here, as the caller rounds the closing price to these decimals.
    if (stock.code.starts_with("900"))
        stock.decimals = 3;
    return stock;
}

// Derives the remaining figures from close and shares, so both must be set before the call, and
// shares must not be 0. An extra draw put in between shifts the results of those after it.
static void AddFigures(Security& stock, Dice& dice, int concepts) {
    stock.floatShares = std::floor(stock.shares * (0.55 + 0.45 * dice.Unit()));
    // One stock in nine makes a loss, half as large as the profit it would have had.
    stock.earnings = stock.close * (0.01 + 0.08 * dice.Unit()) * (dice.Below(9) == 0 ? -0.5 : 1);
    stock.bookValue = stock.close / (0.6 + 5 * dice.Unit());
    // Bigger companies trade a smaller part of their float. With 1e9 shares and Unit() at 0.5 it
    // is 0.005 * 4 = 2%; with 1e10 shares the last factor is about 0.25, which leaves 0.5%. The
    // cap is 8%.
    stock.turnover = std::min(0.08, 0.005 * std::pow(16.0, dice.Unit()) * std::pow(1e9 / stock.shares, 0.6));
    // One to four picks, of which equal ones are merged below. The sorting serves both std::unique
    // and the binary search in AddBlocks().
    for (int i = dice.Below(4) + 1; i > 0; --i)
        stock.concepts.push_back(dice.Below(concepts));
    std::ranges::sort(stock.concepts);
    stock.concepts.erase(std::unique(stock.concepts.begin(), stock.concepts.end()), stock.concepts.end());
}

struct StockRange {
    const char* market;
    int first, count, step;
};
// Codes are first + i * step, padded to six digits: {"SZ", 3, 400, 2} gives 000003, 000005 and so
// on up to 000801.
constexpr StockRange c_ranges[] = {{"SH", 600001, 640, 1}, {"SH", 603001, 560, 1}, {"SH", 688001, 440, 1},
                                   {"SZ", 3, 400, 2},      {"SZ", 2001, 560, 1},   {"SZ", 300001, 800, 1},
                                   {"BJ", 830001, 180, 7}, {"SH", 900902, 25, 1},  {"SZ", 200011, 25, 2}};
// Only for the full market. 603561 goes on right where the 560 codes from 603001 end.
constexpr StockRange c_moreRanges[] = {{"SH", 601001, 700, 1}, {"SH", 603561, 200, 1}, {"SH", 605001, 240, 1},
                                       {"SZ", 1201, 100, 1},   {"SZ", 301001, 440, 1}, {"BJ", 870001, 120, 1}};

// Both the drawing of a stock's concepts and the making of concept blocks use this list, so each
// drawn number has its block.
std::span<const Word> Securities::ConceptWords() const {
    return m_size == MarketSize::Full ? ManyConcepts() : Concepts();
}

void Securities::AddStocks() {
    const int concepts = static_cast<int>(ConceptWords().size());
    // The named stocks come before the ranges, which then skip the codes already taken.
    for (const NamedStock& named : NamedStocks()) {
        Security stock = MakeStock(named.code, named.name.text, named.name.initials);
        Dice dice(SeedOf(stock.Text()));
        stock.close = named.close;
        stock.shares = std::round(named.shares * 1e8);
        stock.industry = named.industry;
        stock.region = named.region;
        AddFigures(stock, dice, concepts);
        Add(std::move(stock));
    }
    // Shared by both calls, so the additional ranges go on with fresh names instead of starting
    // again at the first.
    size_t nextName = 0;
    AddStocks(c_ranges, nextName);
    if (m_size == MarketSize::Full)
        AddStocks(c_moreRanges, nextName);
}

void Securities::AddStocks(std::span<const StockRange> ranges, size_t& nextName) {
    const int concepts = static_cast<int>(ConceptWords().size());
    const auto beginnings = StockBeginnings();
    const auto endings = StockEndings();
    const size_t names = beginnings.size() * endings.size();
    for (const StockRange& range : ranges) {
        for (int i = 0; i < range.count; ++i) {
            char text[16];
            snprintf(text, sizeof text, "%06d.%s", range.first + i * range.step, range.market);
            // Skipped before nextName is advanced, so a taken code uses up no name.
            if (Find(text) >= 0)
                continue;
            // A prime step, so that neighbours neither share a beginning nor an industry.
            const bool isTurned = nextName >= names;  // all are taken: 科技华信 beside 华信科技
            // Visits each pair of words once per round, provided names is no multiple of 1009.
            // With 100 beginnings and 50 endings, the counts 0, 1, 2 give 0, 1009, 2018:
            // beginnings 0, 9, 18 and endings 0, 10, 20. The turned state above must be read
            // before this increment.
            const size_t name = nextName++ * 1009 % names;
            const StockEnding& ending = endings[name / beginnings.size()];
            const Word& beginning = beginnings[name % beginnings.size()];
            // Among the codes of the ranges, only the B shares (900... and 200...) start with 9 or
            // 2.
            const bool isB = text[0] == '9' || text[0] == '2';
            const Word& first = isTurned ? ending.word : beginning;
            const Word& last = isTurned ? beginning : ending.word;
            Security stock = MakeStock(text, std::string(first.text) + last.text + (isB ? "B" : ""),
                                       std::string(first.initials) + last.initials + (isB ? "B" : ""));
            Dice dice(SeedOf(stock.Text()));
            // The exponential keeps prices positive and lets a few rise far above the rest. Bell()
            // at 0 gives 4 * e^1.1, about 12.02, or about 1.50 for a B share.
            stock.close = Rounded((isB ? 0.5 : 4) * std::exp(1.1 + 0.8 * dice.Bell()), stock.decimals);
            stock.shares = std::floor(1e8 * std::exp(1.6 + 0.8 * dice.Bell()));
            stock.industry = ending.industry;
            stock.region = dice.Below(static_cast<int>(Regions().size()));
            stock.suspended = dice.Below(250) == 0;
            // One in five gets a listing day of its own; the others keep the default. The bound
            // keeps it at least three trading days before the first day: at index 500 the highest
            // draw is 497.
            if (dice.Below(5) == 0)
                stock.listed = TradingDays()[static_cast<size_t>(dice.Below(TradingDayIndex(c_firstDay) - 2))];
            AddFigures(stock, dice, concepts);
            Add(std::move(stock));
        }
    }
}

void Securities::AddFunds() {
    const auto add = [this](std::string text, const std::string& name, const std::string& initials, double close,
                            double shares) {
        Security fund{.kind = Kind::Fund,
                      .code = text.substr(0, 6),
                      .market = text.substr(7),
                      .name = name,
                      .initials = initials,
                      .decimals = 3,
                      .close = close,
                      .shares = shares,
                      .floatShares = shares,
                      .turnover = 0.03};
        Add(std::move(fund));
    };
    // Named funds go first, so Add() drops a generated one with the same code.
    for (const NamedStock& fund : NamedFunds())
        add(fund.code, fund.name.text, fund.name.initials, fund.close, fund.shares * 1e8);
    constexpr struct {
        int first;
        const char* market;
        Word ending;
    } families[] = {{512001, "SH", {u8"ETF", "ETF"}},     {515001, "SH", {u8"龙头", "LT"}},
                    {501001, "SH", {u8"LOF", "LOF"}},     {159701, "SZ", {u8"ETF", "ETF"}},
                    {159801, "SZ", {u8"50ETF", "50ETF"}}, {160101, "SZ", {u8"LOF", "LOF"}},
                    {163101, "SZ", {u8"增强", "ZQ"}}};
    // Each family has one fund per theme, with codes counting up. 159701 and 159801 leave room for
    // 100 themes; beyond that the codes would meet and Add() would drop the later funds.
    for (const auto& family : families) {
        int code = family.first;
        for (const Word& theme : FundThemes()) {
            const std::string text = std::to_string(code++) + "." + family.market;
            Dice dice(SeedOf(text));
            add(text, std::string(theme.text) + family.ending.text,
                std::string(theme.initials) + family.ending.initials, Rounded(0.6 + 1.5 * dice.Unit(), 3),
                std::floor(1e8 * (0.5 + 40 * dice.Unit())));
        }
    }
}

void Securities::AddBonds() {
    // The limit also tells the sorts of bonds apart: above 0 it means a convertible one, which
    // trades 40 times as much here and gets into list 999031.
    const auto add = [this](const std::string& text, const std::string& name, const std::string& initials, double close,
                            double limit) {
        Security bond{.kind = Kind::Bond,
                      .code = text.substr(0, 6),
                      .market = text.substr(7),
                      .name = name,
                      .initials = initials,
                      .decimals = 3,
                      .limit = limit,
                      .close = close,
                      .shares = 1e7,
                      .floatShares = 1e7,
                      .turnover = limit > 0 ? 0.08 : 0.002};
        Add(std::move(bond));
    };
    // Nine issues for each of ten years: i = 0 is 14国债01 with code 019400, i = 89 is 23国债09 with
    // code 019667.
    for (int i = 0; i < 90; ++i) {
        const std::string year = std::to_string(14 + i / 9), number = "0" + std::to_string(i % 9 + 1);
        const std::string text = "0" + std::to_string(19400 + i * 3) + ".SH";
        add(text, year + u8"国债" + number, year + "GZ" + number, Rounded(99 + 4 * Dice(SeedOf(text)).Unit(), 3), 0);
    }
    // Convertible bonds carry the name of their stock.
    constexpr struct {
        const char* stocks;
        int first;
        const char* market;
    } families[] = {{"603", 113001, "SH"}, {"002", 127001, "SZ"}, {"300", 123001, "SZ"}};
    for (const auto& family : families) {
        int code = family.first;
        // Takes stocks at every fifth position until the family has 70 bonds. The bonds added
        // meanwhile lengthen m_all, but the check of the kind passes over them.
        for (int i = 0; i < static_cast<int>(m_all.size()) && code < family.first + 70; ++i) {
            // A copy, because add() can make m_all reallocate, which would leave a reference
            // dangling.
            const Security stock = m_all[static_cast<size_t>(i)];
            if (stock.kind != Kind::Stock || !stock.code.starts_with(family.stocks) || i % 5 != 0)
                continue;
            const std::string text = std::to_string(code++) + "." + family.market;
            // Six bytes are two Chinese characters in UTF-8: 华信科技 with HXKJ becomes 华信转债 with
            // HXZZ.
            add(text, stock.name.substr(0, 6) + u8"转债", stock.initials.substr(0, 2) + "ZZ",
                Rounded(95 + 50 * Dice(SeedOf(text)).Unit(), 3), 0.2);
        }
    }
    add("204001.SH", "GC001", "GC001", 1.835, 0);  // money lent for a day
    // Has to follow its add() directly, as it changes whatever security is last.
    m_all.back().paid = 100;
    if (m_size == MarketSize::Small)
        return;
    const auto beginnings = StockBeginnings();
    // Runs on through all ranges, so every company gets one issue before any gets its second. With
    // 100 companies, bond 1234 is company 34 and issue 12, which gives year 17 and number 11.
    size_t bond = 0;
    for (const StockRange& range : {StockRange{"SH", 136001, 8000, 1},
                                    {"SH", 185001, 4000, 1},
                                    {"SZ", 112001, 4500, 1},
                                    {"SZ", 133001, 1400, 1},
                                    {"SZ", 148001, 1900, 1}}) {
        for (int i = 0; i < range.count; ++i) {
            const std::string text = std::to_string(range.first + i) + "." + range.market;
            const Word& company = beginnings[bond % beginnings.size()];
            const size_t issue = bond++ / beginnings.size();
            const std::string year = std::to_string(15 + issue % 10), number = std::to_string(10 + issue / 10);
            add(text, year + company.text + number, year + company.initials + number,
                Rounded(97 + 6 * Dice(SeedOf(text)).Unit(), 3), 0);
        }
    }
}

void Securities::AddBlocks() {
    // Makes one block per word and tests every stock against it. The position i of the word must
    // mean the same as the number stored in the stock, so the word lists here must be those the
    // stocks were drawn from. Beijing stocks join no block.
    const auto add = [this](int category, int first, std::span<const Word> words, auto&& isMember) {
        for (int i = 0; i < static_cast<int>(words.size()); ++i) {
            const Word& word = words[static_cast<size_t>(i)];
            Security block{.kind = Kind::Block,
                           .code = std::to_string(first + i),
                           .market = "BK",
                           .name = word.text,
                           .initials = word.initials,
                           .limit = 0,
                           .industry = category == 101003 ? i : -1};
            block.close = Rounded(700 + 1500 * Dice(SeedOf(block.code)).Unit(), 2);
            for (int stock = 0; stock < static_cast<int>(m_all.size()); ++stock) {
                const Security& one = m_all[static_cast<size_t>(stock)];
                if (one.kind == Kind::Stock && one.market != "BJ" && isMember(one, i))
                    block.members.push_back(stock);
            }
            m_categories[category].push_back(Add(std::move(block)));
        }
    };
    add(101001, c_firstRegion, Regions(), [](const Security& stock, int i) { return stock.region == i; });
    add(101002, c_firstConcept, ConceptWords(),
        [](const Security& stock, int i) { return std::ranges::binary_search(stock.concepts, i); });
    add(101003, c_firstIndustry, Industries(), [](const Security& stock, int i) { return stock.industry == i; });
    static constexpr Word own[] = {
        {u8"Quilmar成长", "QUILMARCZ"}, {u8"Quilmar价值", "QUILMARJZ"}, {u8"Quilmar稳健", "QUILMARWJ"}};
    // Each block gets about one stock in sixty, and none is in two of them, since a seed has just
    // one remainder.
    add(101004, c_firstOwn, own,
        [](const Security& stock, int i) { return stock.seed % 60 == static_cast<uint64_t>(i); });
}

// Picks members in two steps: first all stocks that fit by share class, board and market, then,
// for the codes in the table, a slice of these by market value.
void Securities::AddIndices() {
    for (const NamedIndex& named : NamedIndices()) {
        const std::string text = named.code;
        Security index{.kind = Kind::Index,
                       .code = text.substr(0, 6),
                       .market = text.substr(7),
                       .name = named.name.text,
                       .initials = named.name.initials,
                       .limit = 0,
                       .close = named.close};
        std::vector<int> stocks;
        for (int i = 0; i < static_cast<int>(m_all.size()); ++i) {
            const Security& stock = m_all[static_cast<size_t>(i)];
            const bool isB = stock.code[0] == '9' || stock.code[0] == '2';
            // 000003.SH takes B shares only, all other indices only the rest.
            if (stock.kind != Kind::Stock || isB != (index.Text() == "000003.SH"))
                continue;
            const bool nationwide =
                index.code == "000300" || index.code == "000852" || index.code == "000905" || index.market == "EX";
            const bool board = index.code == "000688"                             ? stock.board == Board::Star
                               : index.code == "399006" || index.code == "399673" ? stock.board == Board::ChiNext
                                                                                  : true;
            if (board && (nationwide || stock.market == index.market))
                stocks.push_back(i);
        }
        // The stocks before `first` are cut off, then `count` are kept. So 000300 has ranks 1 to
        // 300, 000905 has 301 to 800 and 000852 has 801 to 1800, without overlap. An index that
        // isn't here keeps all its stocks.
        constexpr struct {
            const char* code;
            size_t first, count;  // by size
        } sizes[] = {{"000010", 0, 180},    {"000016", 0, 50},    {"000300", 0, 300}, {"000688", 0, 50},
                     {"000852", 800, 1000}, {"000905", 300, 500}, {"399005", 0, 100}, {"399006", 0, 100},
                     {"399673", 0, 50},     {"399001", 0, 500},   {"899050", 0, 50},  {"KSV002", 0, 60}};
        // Largest value first; stable, so equal ones stay in the order of m_all.
        std::ranges::stable_sort(stocks, std::greater<>(), [this](int i) {
            return m_all[static_cast<size_t>(i)].close * m_all[static_cast<size_t>(i)].shares;
        });
        for (const auto& size : sizes) {
            if (index.code != size.code)
                continue;
            // The minimum here and below keeps both steps within bounds when there are fewer
            // stocks than the slice asks for.
            stocks.erase(stocks.begin(), stocks.begin() + static_cast<long>(std::min(size.first, stocks.size())));
            stocks.resize(std::min(size.count, stocks.size()));
        }
        index.members = std::move(stocks);
        Add(std::move(index));
    }
}

// The market lists that report pages name, the constituents of indices and blocks, the blocks of each category.
void Securities::MakeLists() {
    for (int i = 0; i < static_cast<int>(m_all.size()); ++i) {
        const Security& one = m_all[static_cast<size_t>(i)];
        const bool inShanghai = one.market == "SH";
        const auto put = [this, i](int number) { m_lists[number].push_back(i); };
        switch (one.kind) {
            case Kind::Stock:
                // The first three cases keep B shares and Beijing stocks out of 999001 and the
                // lists below it.
                if (one.code.starts_with("900")) {
                    put(999007);
                } else if (one.code.starts_with("200")) {
                    put(999009);
                } else if (one.market == "BJ") {
                    put(999014);
                } else {
                    put(999001);
                    put(inShanghai ? 999006 : 999008);
                    if (one.code.starts_with("002"))
                        put(999010);
                    if (one.board == Board::ChiNext)
                        put(999011);
                    if (one.board == Board::Star)
                        put(999012);
                    if (one.code.starts_with("689"))
                        put(999013);
                }
                break;
            case Kind::Fund:
                put(999022);
                put(inShanghai ? 999023 : 999024);
                // Goes by the end of the name, so 50ETF counts as ETF, while the 龙头 and 增强 funds
                // land in 999027.
                put(one.name.ends_with("ETF") ? 999025 : one.name.ends_with("LOF") ? 999026 : 999027);
                break;
            case Kind::Bond:
                put(999028);
                put(inShanghai ? 999029 : 999030);
                if (one.limit > 0)
                    put(999031);
                break;
            case Kind::Index:
                put(999017);
                if (one.code == "000001" || one.code == "399001" || one.code == "399006" || one.code == "000300" ||
                    one.code == "000688")
                    put(999018);
                if (inShanghai)
                    put(999019);
                if (one.market == "SZ")
                    put(999020);
                if (one.market == "EX")
                    put(999021);
                break;
            case Kind::Block:
                break;
        }
        // The code as a number is the key: "000300" becomes 300. Those of market EX are left out,
        // since std::stoi throws on a code that begins with letters. A block without members gets
        // no list, so List() returns null for it.
        if (!one.members.empty() && one.market != "EX")
            m_lists[std::stoi(one.code)] = one.members;
    }
}

}  // namespace peers
