/*
 * Holds a table of properties for each security type and an index from bare code text to the
 * identifiers that share it. update() turns the sections of a basic data message into new tables,
 * carries prices over from the old ones and then rebuilds the index; add() puts in a single
 * security and keeps both in step. Lookups go by full identifier through find, or by text through
 * findText, which falls back on the first characters of a code. Nothing here locks, so the owner
 * must keep edits apart from readers.
 */
#include "marketdata/reference/ReferenceTables.h"

#include <algorithm>

#include "outside/sharedon/Convert.h"

using common::CodeID;
using common::CodeProperty;

// Shares that are traded in US dollars have a price step of 0.001.
static bool isDollarShare(const CodeID& code) {
    return code.type == common::TYPE_STOCK && code.market == common::MARKET_SH && code.code.starts_with("900");
}

int lotSizeOf(const CodeID& code) {
    return code.type == common::TYPE_BOND ? 10 : 100;
}

// Sets what follows from the identifier alone: a fund gets 3 decimals and lots of 100, a bond 3
// and 10, an ordinary share 2 and 100. The type must therefore be final before the call.
std::shared_ptr<CodeProperty> newProperty(const CodeID& code) {
    auto property = std::make_shared<CodeProperty>();
    property->code = code;
    const bool isFine = code.type == common::TYPE_FUND || code.type == common::TYPE_BOND || isDollarShare(code);
    property->decimals = isFine ? 3 : 2;
    property->lotSize = lotSizeOf(code);
    return property;
}

common::Market marketOfNumber(uint32_t marketNumber) {
    switch (marketNumber) {
        case 211001:
            return common::MARKET_SH;
        case 211002:
            return common::MARKET_SZ;
        case 211013:
            return common::MARKET_CSI;
        case 211014:
            return common::MARKET_BJ;
        case 211997:
            return common::MARKET_BK;
        case 211998:
            return common::MARKET_EX;
        // Numbers without a case, 211999 among them, end here.
        default:
            return common::MARKET_OTHER;
    }
}

// The overloads of fill let readSection treat all five sections alike. A field that one of them
// sets must also be compared in isSame.
static void fill(CodeProperty& property, const StockData& data) {
    property.name = Convert::utf8_2_gbk(data.secname());
    property.listingStatus = data.nlistingstatus();
    property.boardCode = static_cast<int32_t>(data.nblocktype());
    property.marginTrading = static_cast<int32_t>(data.nmargintrading());
    property.industryBlock.fromString(data.codeofbizblock());
}

static void fill(CodeProperty& property, const FundData& data) {
    property.name = Convert::utf8_2_gbk(data.secshortnamecn());
    property.listingStatus = data.nlistingstatus();
    property.fundInvestType = static_cast<int32_t>(data.ninvesttype());
}

static void fill(CodeProperty& property, const IndexData& data) {
    property.name = Convert::utf8_2_gbk(data.indexshortname());
}

static void fill(CodeProperty& property, const BondData& data) {
    property.name = Convert::utf8_2_gbk(data.secshortnamecn());
    property.listingStatus = data.nlistingstatus();
}

static void fill(CodeProperty& property, const BlockData& data) {
    property.name = Convert::utf8_2_gbk(data.conceptualclassiname());
    property.className = Convert::utf8_2_gbk(data.cstrgroupname());
    property.blockCategory = data.nblocktype();
}

template <class Section>
static ReferenceTables::Table readSection(const Section& section, common::SecurityType type) {
    ReferenceTables::Table table;
    for (const auto& [text, data] : section) {
        CodeID code;
        // An entry without a readable code is left out; the rest of the section still counts.
        if (!code.fromString(text) || code.code.empty())
            continue;
        // The section decides the type, whatever the text says, and newProperty needs it for
        // decimals and lot size.
        code.type = type;
        const auto property = newProperty(code);
        fill(*property, data);
        table[code] = property;
    }
    return table;
}

// Compares what the basic data brings. Prices are left out since they come from elsewhere,
// decimals and lot size since they follow from the code. If a field were missing here, replace
// would keep the old object and lose a change of that field.
static bool isSame(const CodeProperty& a, const CodeProperty& b) {
    return a.name == b.name && a.className == b.className && a.listingStatus == b.listingStatus &&
           a.boardCode == b.boardCode && a.marginTrading == b.marginTrading && a.fundInvestType == b.fundInvestType &&
           a.blockCategory == b.blockCategory && a.industryBlock == b.industryBlock;
}

bool ReferenceTables::empty() const {
    return std::all_of(m_tables.begin(), m_tables.end(), [](const Table& table) { return table.empty(); });
}

ReferenceTables::Property ReferenceTables::find(const CodeID& code) const {
    // The type serves as an index into m_tables, so one outside the range must be turned away
    // first.
    if (code.type < common::TYPE_STOCK || code.type > common::TYPE_BLOCK)
        return nullptr;
    const auto found = m_tables[code.type].find(code);
    return found == m_tables[code.type].end() ? nullptr : found->second;
}

static std::string_view trimmed(std::string_view text) {
    // The length is given because the set contains a zero character, at which a plain literal
    // would end.
    constexpr std::string_view c_nothing(" \t\r\n\0", 5);
    const size_t first = text.find_first_not_of(c_nothing);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(c_nothing) - first + 1);
}

static bool isLetter(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}
static bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

// What the beginning of a code tells of its security.
static bool derive(std::string_view text, CodeID& out) {
    // Works only for six ASCII letters or digits; anything else stays unknown.
    if (text.size() != 6 || !std::all_of(text.begin(), text.end(), [](char c) { return isLetter(c) || isDigit(c); }))
        return false;
    const auto is = [&](int type, int market) {
        out = {type, market, std::string(text)};
        return true;
    };
    if (isLetter(text[0]))
        return is(common::TYPE_INDEX, common::MARKET_EX);
    // Must come before the switch, where a 9 falls to Shanghai: 920001 is a Beijing share, 900901
    // a Shanghai one.
    if (text.starts_with("92"))
        return is(common::TYPE_STOCK, common::MARKET_BJ);
    switch (text[0]) {
        case '4':
        case '8':
            return is(common::TYPE_STOCK, common::MARKET_BJ);
        case '0':
        case '2':
        case '3':
            return is(common::TYPE_STOCK, common::MARKET_SZ);
        case '5':
            return is(common::TYPE_FUND, common::MARKET_SH);
        case '1':
            return is(common::TYPE_FUND, common::MARKET_SZ);
        default:
            return is(common::TYPE_STOCK, common::MARKET_SH);
    }
}

// Text without a point takes the first security of that code, or a guess from its beginning. Text
// with a market must match a known security, and no guess is made for it.
bool ReferenceTables::findText(std::string_view text, CodeID& out) const {
    text = trimmed(text);
    const size_t point = text.find('.');
    const auto found = m_byText.find(std::string(text.substr(0, point)));
    if (found != m_byText.end()) {
        if (point == text.npos) {
            // A rebuilt list follows the order of the types, so where a stock and an index share a
            // code, the stock is given.
            out = found->second.front();
            return true;
        }
        CodeID asked;
        if (!asked.fromString(std::string(text)))
            return false;
        // A second point means that the text names a type as well; with one point any type of that
        // market will do.
        const bool withType = text.find('.', point + 1) != text.npos;
        for (const CodeID& code : found->second) {
            if (code.market != asked.market || (withType && code.type != asked.type))
                continue;
            out = code;
            return true;
        }
    }
    return point == text.npos && derive(text, out);
}

// Unlike findText this neither trims nor guesses: the text must be the bare code, and the type
// must match.
bool ReferenceTables::isKnownText(std::string_view text, common::SecurityType type, CodeID& out) const {
    const auto found = m_byText.find(std::string(text));
    if (found == m_byText.end())
        return false;
    for (const CodeID& code : found->second) {
        if (code.type != type)
            continue;
        out = code;
        return true;
    }
    return false;
}

void ReferenceTables::update(const BasicData& data) {
    replace(common::TYPE_STOCK, readSection(data.stockbasicdatas(), common::TYPE_STOCK));
    replace(common::TYPE_FUND, readSection(data.fundbasicdatas(), common::TYPE_FUND));
    replace(common::TYPE_INDEX, readSection(data.indexbasicdatas(), common::TYPE_INDEX));
    replace(common::TYPE_BOND, readSection(data.bondbasicdatas(), common::TYPE_BOND));
    replace(common::TYPE_BLOCK, readSection(data.blockbasicdatas(), common::TYPE_BLOCK));
    // Last, because the index covers all tables and is out of date once one of them has been
    // replaced.
    rebuildTexts();
}

void ReferenceTables::replace(common::SecurityType type, Table fresh) {
    // An empty section means no news of this type, so its old table stays. A section with entries
    // replaces the table entirely, and securities it lacks are gone.
    if (fresh.empty())
        return;
    for (auto& [code, property] : fresh) {
        const Property before = find(code);
        if (!before)
            continue;
        // The old object stays in use, so pointers to it that were given out earlier go on showing
        // new prices.
        if (isSame(*before, *property)) {
            property = before;
            continue;
        }
        // Basic data has no prices; without this a changed name would reset them until they are
        // sent again.
        property->preClose = before->preClose;
        property->limitUpPrice = before->limitUpPrice;
        property->limitDownPrice = before->limitDownPrice;
    }
    m_tables[type] = std::move(fresh);
}

// The caller must make sure that the code is new and its type in range. A code added twice would
// stand twice in the index, though once in its table.
void ReferenceTables::add(Property property) {
    const CodeID& code = property->code;
    std::vector<CodeID>& codes = m_byText[code.code];
    // Inserted in sorted place, since findText takes the first entry for a bare code.
    codes.insert(std::lower_bound(codes.begin(), codes.end(), code), code);
    m_tables[code.type][code] = property;
}

// Walks the tables by type and then by identifier, which settles the order within each list.
void ReferenceTables::rebuildTexts() {
    m_byText.clear();
    for (const Table& table : m_tables) {
        for (const auto& [code, property] : table)
            m_byText[code.code].push_back(code);
    }
}
