/*
 * Checks the smaller services, which are reached through GetServiceObject or Settings(), and some
 * free functions for texts and names. Each test writes or installs the few files that its service
 * reads and then asks it, often once before the file exists to see the answer without data.
 * Numbers of markets, texts and dates are given directly, so the expected results can be worked
 * out from the file contents in the same test.
 */
#include "config/CalculateDaysMgr.h"
#include "config/CallAuctionTime.h"
#include "config/CodeConvert.h"
#include "config/PyjcMgr.h"
#include "config/QuoteReportConfig.h"
#include "config/ShareSetting.h"
#include "config/StringTable.h"
#include "config/UnitAdapter.h"
#include "config/core/MachineId.h"
#include "config/core/ShownText.h"
#include "config/tests/TestInstallation.h"
#include "helpers/text/Programs.h"
#include "platform/text/Gbk.h"

namespace {

class Core : public TestInstallation {};

TEST_F(Core, AnswersItsTwoServicesByAnyStartOfTheirNames) {
    for (const char* name : {"QuoteConfig", "quoteconfig", "Q", ""})
        EXPECT_EQ(GetServiceObject(name, nullptr), &Settings()) << name;
    // Each request creates a settings object of its own, which the caller has to release. The
    // configuration service above is one shared object.
    auto* share = static_cast<IShareSetting*>(GetServiceObject("ShareSetting", nullptr));
    auto* other = static_cast<IShareSetting*>(GetServiceObject("share", nullptr));
    EXPECT_NE(share, other);
    share->Release();
    other->Release();
    // A name may be shorter than that of the service but not longer.
    for (const char* name : {"TradeConfig", "QuoteConfigs"})
        EXPECT_EQ(GetServiceObject(name, nullptr), nullptr) << name;
    UninitEntity();
    EXPECT_EQ(GetServiceObject("QuoteConfig", nullptr), nullptr);
}

TEST_F(Core, ReadsASharedProxy) {
    auto* share = static_cast<IShareSetting*>(GetServiceObject("ShareSetting", nullptr));
    EXPECT_EQ(share->Load("none.xml"), -1);
    files::Write("other.xml", "<other/>");
    // Well-formed XML without the expected content has its own code, -2, apart from the -1 for a
    // missing file.
    EXPECT_EQ(share->Load("other.xml"), -2);
    files::Write("broken.xml", "no xml");
    EXPECT_LT(share->Load("broken.xml"), 0);
    files::Write("proxy.xml",
                 "<config><server><proxy enable='2' type='5' port='8080' ip='10.0.0.1'/></server></config>");
    EXPECT_EQ(share->Load("proxy.xml"), 0);
    ShareProxy proxy;
    share->GetProxy(&proxy);
    // The file says enable='2' and type='5': any such enable becomes 1, and the type falls back to
    // 0.
    EXPECT_EQ(proxy.enable, 1);
    EXPECT_EQ(proxy.type, 0);
    EXPECT_EQ(proxy.port, 8080);
    EXPECT_STREQ(proxy.ip, "10.0.0.1");
    share->Release();
}

TEST_F(Core, PinyinInitials) {
    // 重 (37325) has two readings; 平 24179 and 安 23433 stand in ranges of their own.
    files::Write("system/lmrsetting/pyjc.ini",
                 "[MULTI]\r\n37325=ZC\r\n[HEAD]\r\nSTART=1\r\nFINAL=2\r\n[RANGE]\r\n1=24179,24181\r\n2=23433,23434\r\n"
                 "[TABLE]\r\n1=PN\r\n2=A\r\n");
    IQxPyjcMgr& pinyin = *Settings().GetPyjcMgr();
    // One byte more than the 8 that are passed as size, so that the text still ends when all of
    // them are filled.
    char key[9] = "";
    pinyin.GetShortInitials("重平安a5", 8, key, 8);
    EXPECT_STREQ(key, "ZPAA5");
    // The second reading follows behind the zero of "ZPAA5", from byte 6 on. Only "CP" of it fits
    // into the 8 bytes.
    EXPECT_EQ(std::string(key + 6, 2), "CP");
    pinyin.GetShortInitials("平安", 4, key, 8);
    // The rest is filled with zeros, so nothing remains of the longer result before.
    EXPECT_EQ(std::string(key, 8), std::string("PA\0\0\0\0\0\0", 8));

    CString text;
    EXPECT_TRUE(pinyin.GetInitials("重", &text));
    EXPECT_EQ(text, "ZC");
    EXPECT_TRUE(pinyin.GetInitials("Ｂ", &text));
    EXPECT_EQ(text, "B");
    // A character outside the ranges has no initials. GetInitialsText below keeps it as it is.
    EXPECT_FALSE(pinyin.GetInitials("汉", &text));
    pinyin.GetInitialsText(&text, "平汉x");
    EXPECT_EQ(text, ";P;汉;x;");
    // Two readings at two places make 2 * 2 = 4 results, with the first place changing fastest.
    // The blank is left out.
    EXPECT_EQ(Texts([&](auto* out) { pinyin.GetAllInitials("重 平重", out); }), "ZPZ CPZ ZPC CPC");

    const char* at = "重5";
    int position = 0;
    // Moves the position by the two bytes of the GBK character. The array belongs to the caller
    // until it goes back through ReleaseArray.
    CStringArray* initials = pinyin.GetCharInitials(at, position);
    EXPECT_EQ(initials->GetSize(), 2);
    EXPECT_EQ(position, 2);
    pinyin.ReleaseArray(initials);
}

TEST_F(Core, CodesAndTheirLongCodes) {
    Install("system/lmrconfig/KZRSystem.xml",
            "<code_convert_config><items server_type='2'><item id='7' remote_file='r.xml' local_file='sec.xml' "
            "hq4_type='0x1aff'/><item id='8'/></items></code_convert_config>");
    // The code 600000 stands here twice with different long codes, and the last entry has none.
    files::Write("data/sec.xml",
                 "<x><head/><block><security code='600000' long_code='CNE0'/>"
                 "<security code='600000' long_code='CNE1'/><security code='1'/></block></x>");
    files::Write("data/market.xml",
                 "<?xml version='1.0' encoding='UTF-8'?><x><market h3type='o10400' MIC='M'><group>"
                 "<hq4_type>0x1101</hq4_type><codetype>T</codetype></group></market></x>");
    ICodeConvertIniter& initer = *Settings().GetCodeConvertIniter();
    ICodeConvert& convert = *Settings().GetCodeConvert();
    EXPECT_EQ(initer.GetFiles(1), nullptr);
    // Item 8 names no files and is not counted.
    ASSERT_EQ(initer.GetFiles(2)->GetCount(), 1);
    EXPECT_STREQ(initer.GetFiles(2)->GetAt(0)->GetRemoteFile(), "r.xml");
    EXPECT_EQ(initer.GetFiles(2)->GetAt(1), nullptr);

    int type = 0;
    EXPECT_FALSE(initer.LoadFile(9, "data/", &type));
    EXPECT_TRUE(initer.LoadFile(7, "data/", &type));
    EXPECT_EQ(type, 0x1AFF);
    // The later of two entries wins. The market 0x1101 shares its leading 1 with the file's type
    // 0x1AFF, while 0x2000 below does not.
    EXPECT_STREQ(convert.FindLongCode("600000", 0x1101), "CNE1");
    EXPECT_EQ(convert.FindLongCode("600000", 0x2000), nullptr);
    char code[7] = "";
    uint16_t codeType = 0;
    // The long code that lost in the other direction still leads back to its code.
    EXPECT_TRUE(convert.LongCodeToCode("CNE0", 0, code, &codeType));
    EXPECT_STREQ(code, "600000");

    char text[8] = "";
    int size = sizeof text;
    EXPECT_FALSE(convert.GetMarketCode(0x1101, text, &size));
    EXPECT_TRUE(initer.LoadMarkets("data/market.xml"));
    EXPECT_TRUE(convert.GetMarketCode(0x1101, text, &size));
    // The h3type is octal: o10400 is 4096 + 256 = 4352, or 0x1100, the market of both types asked
    // here. 0x1101 is listed in a group and gets its codetype added; 0x1102 is not and gets the
    // MIC alone.
    EXPECT_STREQ(text, "M.T");
    EXPECT_TRUE(convert.GetMarketCode(0x1102, text, &size));
    EXPECT_STREQ(text, "M");
    // The size is still that of the buffer, not the length of the text, so it can be used for the
    // next call.
    EXPECT_EQ(size, 8);
}

TEST_F(Core, PriceUnits) {
    Install("system/lmrsetting/unitadapter.xml",
            "<market value='0x1100'><s code='abc' priceunit='100' minpricemarginunit='0.5'/></market>");
    IQxUnitAdapter& units = *Settings().GetUnitAdapter();
    // The file has the code in small letters under market 0x1100: case does not matter, and type
    // 0x1101 belongs to that market.
    EXPECT_TRUE(units.SelectCode(CodeInfo::FromText(0x1101, "ABC")));
    EXPECT_EQ(units.GetPriceUnit(), 100);
    EXPECT_EQ(units.GetMinPriceMargin(), 0.5);
    EXPECT_FALSE(units.SelectCode(CodeInfo::FromText(0x1201, "ABC")));
    // A failed selection does not leave the unit of the code before, 100, but goes back to 1.
    EXPECT_EQ(units.GetPriceUnit(), 1);
}

TEST_F(Core, PagesThatCommandsOpen) {
    Default(3026,
            "<QuoteReportConfig><ChangeTabCurItemConfig><item><type>market</type><id>stocka</id><comment>x</comment>"
            "<market>999001.OTHER.block,1.SH,x</market></item><item><type>Market</type><Market>1</Market></item>"
            "</ChangeTabCurItemConfig></QuoteReportConfig>");
    IQuoteReportConfig& config = *Settings().GetQuoteReportConfig();
    ASSERT_EQ(config.GetItemCount(), 2);
    IChangeTabItemInfo* item = config.GetItem(0);
    EXPECT_EQ(item->GetId(), "stocka");
    ASSERT_EQ(item->GetParamCount(), 3);
    EXPECT_EQ(item->GetMarket()->toFullString(), "999001.OTHER.block");
    // The parameter "x" is no code. It keeps its place in the list as an empty CodeID.
    EXPECT_EQ(item->GetParam(2), common::CodeID());
    // An item whose kind is not recognised is still counted, so the positions of the others do not
    // shift.
    EXPECT_EQ(config.GetItem(1)->GetKind(), -1);
    EXPECT_EQ(config.GetItem(2), nullptr);
}

TEST_F(Core, CountsDays) {
    EXPECT_EQ(Settings().GetCalculateDaysMgr()->CountDaysBetween(20230101, 20231231, 0), -1);  // no calendar yet
    files::Write("TradeDayFile/2022.data", std::string(48, '\0'));
    // One byte with two bits set stands for two trading days; the rest of the year is absent and
    // adds none. The file for 2022 has no bit set at all.
    files::Write("TradeDayFile/2021.data", std::string(1, '\x03'));
    // Both ends count, so February 28 to March 1, 2023 makes 2 days. Reversed or impossible dates
    // give -1. Without a file for 2023 the weekdays count: January 2 to 8 is Monday to Sunday and
    // gives 5, while the empty file for 2022 gives 0 for a similar week.
    struct {
        int from, to, trading, days;
    } const cases[] = {
        {20230101, 20231231, 0, 365}, {20240101, 20241231, 0, 366}, {20230228, 20230301, 0, 2},
        {20230105, 20230104, 0, -1},  {20230230, 20230301, 0, -1},  {20231301, 20231302, 0, -1},
        {20230102, 20230108, 1, 5},   {20220103, 20220109, 1, 0},   {20210101, 20211231, 1, 2},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Settings().GetCalculateDaysMgr()->CountDaysBetween(c.from, c.to, c.trading), c.days) << c.from;
}

TEST_F(Core, CallAuctions) {
    IQxCallAuctionTimeCfg& times = *Settings().GetCallAuctionTime();
    EXPECT_EQ(times.GetCallAuctionTime(0x1100, 0).begin, 0);
    constexpr char file[] = "system/lmrsetting/callauctiontime.xml";
    Install(file, "<market type='0x1100'><!-- x --><a begin='915' end='925'/><b begin='1457' end='1500'/></market>");
    // Clock times become minutes of the day: 915 is 9 * 60 + 15 = 555. The file is found although
    // the question before it was asked without one.
    EXPECT_EQ(times.GetCallAuctionTime(0x1100, 0).begin, 555);
    // Type 0x11100 gets the times of 0x1100. The second auction has index 1, as the XML comment is
    // not counted, and 1500 is 15 * 60 = 900.
    EXPECT_EQ(times.GetCallAuctionTime(0x11100, 1).end, 900);
    EXPECT_EQ(times.GetCallAuctionTime(0x1100, 2).end, 0);
    Install(file, "<market type='0x1100'><a begin='900' end='925'/></market>");
    // Drops the times read before, so that the replaced file is read: 900 becomes 540.
    times.Reset();
    EXPECT_EQ(times.GetCallAuctionTime(0x1100, 0).begin, 540);
}

TEST_F(Core, TextsByNumberAndName) {
    Install("system/lmrconfig/KZRStringTable.xml",
            "<sections><section>own</section></sections><system><string id='10062'>别了</string></system>"
            "<own><string id='1' name='n'>文</string></own>");
    IQXStringTable& table = *Settings().GetStringTable();
    char text[512] = "";
    // The result is the size needed with the closing zero: two characters of two bytes each and
    // one more.
    EXPECT_EQ(table.GetString(10061, text, sizeof text, "system"), 5);
    EXPECT_EQ(Gbk(text), "确定");
    // Without a section the same number leads to another text.
    table.GetString(10061, text, sizeof text, nullptr);
    EXPECT_EQ(Gbk(text), "深证股票");
    table.GetString(10062, text, sizeof text, "system");
    EXPECT_EQ(Gbk(text), "别了");
    EXPECT_EQ(table.GetStringByName("n", text, sizeof text, "own"), 3);
    // Marks the buffer. With room for 4 bytes instead of 5 the call must name the size needed and
    // write nothing.
    text[0] = 'x';
    EXPECT_EQ(table.GetString(10061, text, 4, "system"), 5);
    EXPECT_EQ(text[0], 'x');
    // Size 1 is an empty text that exists, whereas -1 means that the number or the section is
    // unknown.
    EXPECT_EQ(table.GetString(10000, text, sizeof text, "trade"), 1);
    EXPECT_EQ(table.GetString(0, text, sizeof text, "system"), -1);
    EXPECT_EQ(table.GetString(10061, text, sizeof text, "none"), -1);
}

TEST_F(Core, HongKongSystemsShowTraditionalCharacters) {
    SetHongKongLocale(true);
    EXPECT_EQ(ConfigText(10012, "system"), "千");
    EXPECT_EQ(ConfigText(10013, "system"), CString("萬"));
    // Text that was converted for display has to come back to its stored form unchanged.
    EXPECT_EQ(StoredText(ShownText("持仓")), CString("持仓"));
    // The setting holds for the whole process, so it is put back for the tests that follow.
    SetHongKongLocale(false);
}

TEST_F(Core, TheMachineKeepsItsName) {
    const CString uid = GetMachineUid("p");
    // A GUID in braces: 32 hexadecimal digits, 4 hyphens and 2 braces.
    EXPECT_EQ(uid.GetLength(), 38);
    EXPECT_EQ(uid[0], '{');
    EXPECT_EQ(GetMachineUid("p"), uid);
    EXPECT_NE(GetMachineUid("q"), uid);
    EXPECT_NE(NewGuidText(), NewGuidText());
}

}  // namespace
