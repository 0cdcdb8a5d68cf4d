/*
 * Converts JSON replies of the reference service into protobuf messages. For the basic data, each
 * section is walked item by item: the item's name becomes the identifier under which the message
 * is stored, and the read overload for that message type copies the members. Block data is
 * different, since its keys and members are resolved through the reference tables, which therefore
 * have to be filled beforehand. Texts are handled in GBK and turned into UTF-8 when they enter a
 * message. Sections, blocks or members of the wrong shape are passed over without an error.
 */
#include "marketdata/reference/BasicDataReader.h"

#include <cstdlib>

#include "outside/sharedon/Convert.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeHelper.h"

using common::CodeID;

namespace {

// One security of a reply. Its texts come as valid UTF-8: one bad byte would make the whole file unreadable.
class Item {
public:
    // Only a reference is kept, so the JSON value must outlive the item.
    explicit Item(const Json::Value& members) : m_members(members) {}

    std::string gbk(const char* name) const { return CStringOperator::trim(JsonText(m_members, name)); }
    std::string text(const char* name) const { return Convert::gbk_2_utf8(gbk(name)); }
    std::string untrimmed(const char* name) const { return Convert::gbk_2_utf8(JsonText(m_members, name)); }
    uint32_t number(const char* name) const { return leadingNumber(JsonText(m_members, name)); }
    // The substitute is for a missing or blank text only; a text without leading digits still
    // gives 0.
    uint32_t number(const char* name, uint32_t absent) const { return gbk(name).empty() ? absent : number(name); }
    uint64_t date(const char* name) const { return TimeHelper::convertDateToUint64(gbk(name).c_str()); }
    // The fallback is value + 1, which can never equal value, so a member that does not convert is
    // no match. The null check matters most for a comparison with 0, where a missing member must
    // not count as a zero.
    bool equals(const char* name, int value) const {
        const Json::Value& member = JsonMember(m_members, name);
        return !member.isNull() && JsonInt(member, value + 1) == value;
    }
    // Accepts only a JSON string, such as "1"; the JSON number 1 gives false.
    bool textIsOne(const char* name) const { return JsonMember(m_members, name).isString() && number(name) == 1; }
    // Anything but a JSON integer, even the string "1", is stored as -1, which reads as 4294967295
    // in the unsigned field.
    uint32_t integerOrMinusOne(const char* name) const {
        const Json::Value& member = JsonMember(m_members, name);
        return static_cast<uint32_t>(member.isInt() ? member.asInt() : -1);
    }
    // Reading stops at the first character that is no digit, so "12;34" gives 12, and a text
    // without leading digits gives 0.
    static uint32_t leadingNumber(const std::string& text) {
        return static_cast<uint32_t>(strtoll(text.c_str(), nullptr, 10));
    }

private:
    const Json::Value& m_members;
};

void read(const Item& item, FundData& fund) {
    const std::string states = item.text("listed_status_code");
    // A plain substring search, so one text may hold several states and set several flags:
    // "109007;109008" sets both isfloor and islargeamount.
    const auto has = [&states](const char* state) { return states.find(state) != states.npos; };
    fund.set_listedstatuscode(states);
    fund.set_islisting(item.equals("is_listing", 1));
    fund.set_isdelistez(item.equals("is_delistez", 1));
    fund.set_fundinvesttype(item.text("fund_invest_type"));
    fund.set_secshortnamecn(item.text("sec_short_name_cn"));
    fund.set_issueorgname(item.text("issue_org_name"));
    fund.set_nlasttradedate(item.date("listed_date"));
    fund.set_nfundtype(item.number("sec_type_code"));
    fund.set_phoneticshortname(item.text("phonetic_short_name"));
    fund.set_isclose(has("109009"));
    fund.set_isfloor(has("109007"));
    fund.set_islargeamount(has("109008"));
    fund.set_isred(has("109002"));
    fund.set_issub(has("109001"));
    fund.set_ninvesttype(item.number("fund_invest_type"));
    // Reads back the flag that was set above, so it must come after set_islisting.
    fund.set_nlistingstatus(fund.islisting() ? common::STATUS_LISTED : 213999);
}

void read(const Item& item, BondData& bond) {
    bond.set_secfullname(item.text("sec_full_name"));
    bond.set_secissuerid(item.text("sec_issuer_id"));
    // A bond without a status counts as listed; the same holds for stocks below.
    bond.set_nlistingstatus(item.number("listed_status_code", common::STATUS_LISTED));
    bond.set_islisting(item.textIsOne("is_listing"));
    bond.set_secshortnamecn(item.text("sec_short_name_cn"));
    bond.set_nlisteddate(item.date("listed_date"));
    bond.set_nbondtype(item.number("sec_type"));
    bond.set_isdelisted(item.textIsOne("is_delistez"));
    bond.set_phoneticshortname(item.text("phonetic_short_name"));
}

void read(const Item& item, StockData& stock) {
    // Numbers from 212001 to 212007 are kept. All others become 212999, including the 0 of a
    // missing member.
    const uint32_t receipt = item.number("sec_type_code1");
    stock.set_secname(item.text("sec_name"));
    stock.set_nblocktype(item.number("listedsector"));
    stock.set_issscsubject(item.equals("ssse", 3));
    stock.set_tdmkt(item.text("td_mkt"));
    stock.set_issameharesameright(item.equals("same_hare_same_right", 1));
    stock.set_nlasttradedate(item.date("enddt"));
    stock.set_chispelling(item.text("chispelling"));
    stock.set_iskechuangplate(item.equals("ke_chuang_plate", 1));
    stock.set_conceptualclassicode(item.text("conceptual_classi_code"));
    stock.set_ncdrtype(receipt >= 212001 && receipt <= 212007 ? receipt : 212999);
    stock.set_isupdownclose(item.equals("up_down_close", 0));
    stock.set_conceptualclassiname(item.text("conceptual_classi_name"));
    stock.set_nlistingdate(item.date("shdt"));
    stock.set_nlistingstatus(item.number("listedstate", common::STATUS_LISTED));
    stock.set_nregistrationsystem(item.integerOrMinusOne("registration_system"));
    stock.set_nstocktype(item.number("secucategory"));
    stock.set_nmargintrading(item.integerOrMinusOne("margin_trading"));
    stock.set_nprofit(item.integerOrMinusOne("profit"));
    stock.set_issuspension(item.equals("suspension", 1));
    // Built from the class code that was stored above, so this line has to follow
    // set_conceptualclassicode.
    stock.set_codeofbizblock(stock.conceptualclassicode() + ".BK.block");
}

void read(const Item& item, IndexData& index) {
    index.set_nlistingdate(item.date("enable_date"));
    // Empty pieces are skipped, as they would be added as 0: "3;;5" gives 3 and 5.
    for (const std::string& series : CStringOperator::slice(item.gbk("affiliated_series_code"), ";")) {
        if (!series.empty())
            index.add_naffiliatedseriescode(Item::leadingNumber(series));
    }
    index.set_nindextype(item.number("index_type_name"));
    index.set_phoneticshortname(item.text("phonetic_short_name"));
    index.set_indexshortname(item.text("index_short_name"));
    index.set_indexname(item.text("index_name"));
}

void read(const Item& item, BlockData& block) {
    // Maps the category number of the reply to a group name and a stored type. 101002, for
    // instance, keeps its number, while 102001 has a name of its own but shares the type 101999
    // with blocks of an unknown or missing category.
    constexpr struct {
        uint32_t number;
        const char* name;
        uint32_t category;
    } categories[] = {{101001, "地域板块", 101001},
                      {101002, "概念板块", 101002},
                      {101003, "行业板块", 101003},
                      {102001, "Quilmar指数", 101999}};
    const char* name = "全部板块";
    uint32_t type = 101999;
    for (const auto& category : categories) {
        if (item.number("category_code") != category.number)
            continue;
        name = category.name;
        type = category.category;
    }
    // The names above are literals in GBK and need the same conversion as the texts of the reply.
    block.set_cstrgroupname(Convert::gbk_2_utf8(name));
    block.set_chispelling(item.untrimmed("chispelling"));
    block.set_nlistingdate(item.date("list_date"));
    block.set_conceptualclassiname(item.untrimmed("conceptual_classi_name"));
    block.set_nblocktype(type);
}

template <class Section>
void readSection(const Json::Value& reply, const char* name, common::SecurityType type, Section& section) {
    const Json::Value& items = JsonMember(reply, name);
    if (!items.isObject())
        return;
    for (auto item = items.begin(); item != items.end(); ++item) {
        // JSON names are UTF-8, whereas identifiers are compared and built in GBK here.
        const std::string text = CStringOperator::trim(Convert::utf8_2_gbk(item.name()));
        CodeID code;
        // The name of a block is taken whole as its code, with a fixed market. Other names must
        // parse as an identifier, and an item whose name does not is left out.
        if (type == common::TYPE_BLOCK)
            code = {type, common::MARKET_BK, text};
        else if (!code.fromString(text))
            continue;
        // The section decides on the type, whatever the name itself said. This has to happen
        // before the full string is built as the key.
        code.type = type;
        read(Item(*item), section[Convert::gbk_2_utf8(code.toFullString())]);
    }
}

// Under which identifier the members of a block, an index or a market list are kept.
CodeID keyOfBlock(const std::string& text, const ReferenceTables& tables) {
    // Cuts at the first dot, so "101002.BK" gives "101002"; a text without a dot is taken whole.
    CodeID key{common::TYPE_BLOCK, common::MARKET_BK, text.substr(0, text.find('.'))};
    // These are text comparisons, by which "1010015" also lies between the limits, hence the check
    // of the length.
    const bool isCategory = key.code >= "101001" && key.code <= "101004" && key.code.size() == 6;
    if (isCategory || tables.find(key))
        return key;
    CodeID index;
    index.fromString(text);
    index.type = common::TYPE_INDEX;
    // Neither a category nor a known block, so the text is tried as an index. The looser search by
    // text is for one without a dot, which names no market. The key keeps the block type and takes
    // over just the index's market.
    if (tables.find(index) || (text == key.code && tables.isKnownText(text, common::TYPE_INDEX, index)))
        key.market = index.market;
    else
        key.market = common::MARKET_OTHER;
    return key;
}

}  // namespace

BasicData readBasicData(const Json::Value& reply) {
    BasicData data;
    readSection(reply, "stock", common::TYPE_STOCK, *data.mutable_stockbasicdatas());
    readSection(reply, "fund", common::TYPE_FUND, *data.mutable_fundbasicdatas());
    readSection(reply, "index", common::TYPE_INDEX, *data.mutable_indexbasicdatas());
    readSection(reply, "bond", common::TYPE_BOND, *data.mutable_bondbasicdatas());
    readSection(reply, "block", common::TYPE_BLOCK, *data.mutable_blockbasicdatas());
    return data;
}

BkData readBlockData(const Json::Value& reply, const ReferenceTables& tables) {
    BkData data;
    if (!reply.isArray())
        return data;
    for (const Json::Value& block : reply) {
        const std::string text = CStringOperator::trim(JsonText(block, "code"));
        if (text.empty())
            continue;
        const std::string key = Convert::gbk_2_utf8(keyOfBlock(text, tables).toFullString());
        // The entry is made before the members are looked at, so a block without stocks still
        // keeps its type. Blocks that resolve to the same key share an entry: the later type wins
        // and the members add up.
        BkDetail& detail = (*data.mutable_blockbasicdatas())[key];
        detail.set_bktype(static_cast<uint32_t>(JsonInt(block, "type")));
        const Json::Value& stocks = JsonMember(block, "stocks");
        if (!stocks.isArray())
            continue;
        for (const Json::Value& stock : stocks) {
            CodeID code;
            // The text is first resolved to an identifier, which must then have a property in the
            // tables. With empty tables every block would end up without members.
            if (tables.findText(JsonText(stock), code) && tables.find(code))
                detail.add_stocks(Convert::gbk_2_utf8(code.toFullString()));
        }
    }
    return data;
}
