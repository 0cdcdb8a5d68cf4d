/*
 * Serves constant tables of words and figures as spans over static storage, so a caller can keep a
 * span, and the pointers in it, until the program ends. Rows refer to each other by position: the
 * industry and region of a stock, and the industry of a name ending, are enumerators whose values
 * index Industries() and Regions(). Only ManyConcepts() computes something: on its first call it
 * joins the themes of FundThemes() with endings of its own and keeps the result. The u8 literals
 * fill const char* members, which C++20, needed for std::span, accepts only with char8_t switched
 * off.
 */
#include "peers/market/Names.h"

#include <deque>
#include <string>
#include <vector>

namespace peers {

namespace {

// The order of the lists below.
enum Industry {
    // The enumerators count from 0 and must match the rows of Industries() one by one: Bank is 0
    // and names the first row, Grid is 44 and names the last. An entry put into one list alone
    // gives the wrong industry to all rows after it. The enum is unscoped so that its values
    // convert to the int fields of the tables without casts. The namespace also has a type called
    // Securities, so a header that declares it would make that name ambiguous here.
    Bank,
    Securities,
    Insurance,
    Liquor,
    Food,
    Pharmacy,
    MedicalDevices,
    Chips,
    Software,
    Telecoms,
    Electronics,
    Computers,
    Cars,
    CarParts,
    Batteries,
    Solar,
    Wind,
    Power,
    Coal,
    Oil,
    Steel,
    Metals,
    Gold,
    Chemicals,
    Materials,
    Construction,
    Property,
    Appliances,
    Clothing,
    Paper,
    Tourism,
    Airlines,
    Ports,
    Logistics,
    Retail,
    Media,
    Games,
    Farming,
    Environment,
    Gas,
    Machinery,
    Ships,
    Aerospace,
    Instruments,
    Grid
};

// Works like Industry, but for the 32 rows of Regions(): Beijing is 0 and Tibet is 31. The order
// is that of the table and not alphabetical, so a new region belongs at the same place in both,
// best at the end, where no existing number changes.
enum Region {
    Beijing,
    Shanghai,
    Guangdong,
    Shenzhen,
    Zhejiang,
    Jiangsu,
    Shandong,
    Fujian,
    Sichuan,
    Guizhou,
    Anhui,
    Hubei,
    Hunan,
    Henan,
    Hebei,
    Shanxi,
    Shaanxi,
    Liaoning,
    Jilin,
    Heilongjiang,
    Jiangxi,
    Guangxi,
    Yunnan,
    Chongqing,
    Tianjin,
    Hainan,
    Gansu,
    Xinjiang,
    InnerMongolia,
    Ningxia,
    Qinghai,
    Tibet
};

}  // namespace

// The position of a word is the industry's number everywhere. Prices makes one series of daily
// moves for each row and seeds it with that position, so a row inserted in the middle not only
// renames the industries after it but also hands them other price histories. Appending a row here
// and an enumerator after Grid leaves the old ones as they were.
std::span<const Word> Industries() {
    static constexpr Word words[] = {
        {u8"银行", "YH"},       {u8"证券", "ZQ"},          {u8"保险", "BX"},       {u8"酿酒行业", "NJHY"},
        {u8"食品饮料", "SPYL"}, {u8"医药制造", "YYZZ"},    {u8"医疗器械", "YLQX"}, {u8"半导体", "BDT"},
        {u8"软件服务", "RJFW"}, {u8"通信设备", "TXSB"},    {u8"电子元件", "DZYJ"}, {u8"计算机设备", "JSJSB"},
        {u8"汽车整车", "QCZC"}, {u8"汽车零部件", "QCLBJ"}, {u8"电池", "DC"},       {u8"光伏设备", "GFSB"},
        {u8"风电设备", "FDSB"}, {u8"电力", "DL"},          {u8"煤炭", "MT"},       {u8"石油", "SY"},
        {u8"钢铁", "GT"},       {u8"有色金属", "YSJS"},    {u8"贵金属", "GJS"},    {u8"化工", "HG"},
        {u8"建材", "JC"},       {u8"工程建设", "GCJS"},    {u8"房地产", "FDC"},    {u8"家电", "JD"},
        {u8"纺织服装", "FZFZ"}, {u8"造纸印刷", "ZZYS"},    {u8"旅游酒店", "LYJD"}, {u8"航空机场", "HKJC"},
        {u8"港口航运", "GKHY"}, {u8"物流", "WL"},          {u8"商业百货", "SYBH"}, {u8"文化传媒", "WHCM"},
        {u8"游戏", "YX"},       {u8"农牧饲渔", "NMSY"},    {u8"环保", "HB"},       {u8"燃气", "RQ"},
        {u8"通用机械", "TYJX"}, {u8"船舶制造", "CBZZ"},    {u8"航天航空", "HTHK"}, {u8"仪器仪表", "YQYB"},
        {u8"电网设备", "DWSB"}};
    return words;
}

// Indexed by Region. The initials are no key: Hunan, Henan and Hainan all have HNBK, and Shanxi
// and Shaanxi both have SXBK. A lookup by initials must therefore expect several hits, while the
// position and the Chinese text tell the rows apart.
std::span<const Word> Regions() {
    // All but two of the texts end in the word for a block. Heilongjiang and Inner Mongolia have
    // three characters and stand without it, and so do their initials, HLJ and NMG. Code that cuts
    // off the ending has to check for it first.
    static constexpr Word words[] = {
        {u8"北京板块", "BJBK"}, {u8"上海板块", "SHBK"}, {u8"广东板块", "GDBK"}, {u8"深圳板块", "SZBK"},
        {u8"浙江板块", "ZJBK"}, {u8"江苏板块", "JSBK"}, {u8"山东板块", "SDBK"}, {u8"福建板块", "FJBK"},
        {u8"四川板块", "SCBK"}, {u8"贵州板块", "GZBK"}, {u8"安徽板块", "AHBK"}, {u8"湖北板块", "HBBK"},
        {u8"湖南板块", "HNBK"}, {u8"河南板块", "HNBK"}, {u8"河北板块", "HBBK"}, {u8"山西板块", "SXBK"},
        {u8"陕西板块", "SXBK"}, {u8"辽宁板块", "LNBK"}, {u8"吉林板块", "JLBK"}, {u8"黑龙江", "HLJ"},
        {u8"江西板块", "JXBK"}, {u8"广西板块", "GXBK"}, {u8"云南板块", "YNBK"}, {u8"重庆板块", "CQBK"},
        {u8"天津板块", "TJBK"}, {u8"海南板块", "HNBK"}, {u8"甘肃板块", "GSBK"}, {u8"新疆板块", "XJBK"},
        {u8"内蒙古", "NMG"},    {u8"宁夏板块", "NXBK"}, {u8"青海板块", "QHBK"}, {u8"西藏板块", "XZBK"}};
    return words;
}

// These 48 words have no enum, so nothing in this namespace refers to them by a named position.
// ManyConcepts() puts them first and in the same order, so a position below 48 means the same
// concept in both lists. A word added here moves the joined ones behind it by one.
std::span<const Word> Concepts() {
    static constexpr Word words[] = {
        {u8"人工智能", "RGZN"}, {u8"芯片概念", "XPGN"},    {u8"新能源车", "XNYC"}, {u8"大数据", "DSJ"},
        {u8"云计算", "YJS"},    {u8"机器人概念", "JQRGN"}, {u8"锂电池", "LDC"},    {u8"储能", "CN"},
        {u8"氢能源", "QNY"},    {u8"碳中和", "TZH"},       {u8"国企改革", "GQGG"}, {u8"一带一路", "YDYL"},
        {u8"军工", "JG"},       {u8"北斗导航", "BDDH"},    {u8"物联网", "WLW"},    {u8"数字经济", "SZJJ"},
        {u8"数据要素", "SJYS"}, {u8"网络安全", "WLAQ"},    {u8"工业互联", "GYHL"}, {u8"智能家居", "ZNJJ"},
        {u8"虚拟现实", "XNXS"}, {u8"区块链", "QKL"},       {u8"跨境支付", "KJZF"}, {u8"电商概念", "DSGN"},
        {u8"冷链物流", "LLWL"}, {u8"乡村振兴", "XCZX"},    {u8"粮食概念", "LSGN"}, {u8"生物疫苗", "SWYM"},
        {u8"创新药", "CXY"},    {u8"中药概念", "ZYGN"},    {u8"养老概念", "YLGN"}, {u8"体育产业", "TYCY"},
        {u8"免税概念", "MSGN"}, {u8"低空经济", "DKJJ"},    {u8"无人机", "WRJ"},    {u8"量子科技", "LZKJ"},
        {u8"石墨烯", "SMX"},    {u8"稀土永磁", "XTYC"},    {u8"固态电池", "GTDC"}, {u8"充电桩", "CDZ"},
        {u8"特高压", "TGY"},    {u8"核能核电", "HNHD"},    {u8"海上风电", "HSFD"}, {u8"算力概念", "SLGN"},
        {u8"液冷概念", "YLGN"}, {u8"消费电子", "XFDZ"},    {u8"融资融券", "RZRQ"}, {u8"证金持股", "ZJCG"}};
    return words;
}

// Figures of well-known stocks, which need no joined names. The code carries its market after the
// point and is unique only with it: 000001.SZ is a stock here, while 000001.SH is an index in
// NamedIndices(). Initials can occur twice, so they find candidates and not one certain stock.
std::span<const NamedStock> NamedStocks() {
    // The columns are code, name with initials, industry, region, close and shares. Shares are in
    // hundred millions: the first row, with a close of 8.25 and 293.5, has 29.35 billion shares,
    // worth about 242 billion. Industry and region are both plain int once stored, so the compiler
    // doesn't notice if the two are swapped, and the stock then silently lands in another industry
    // and region.
    static constexpr NamedStock stocks[] = {
        {"600000.SH", {u8"浦发银行", "PFYH"}, Bank, Shanghai, 8.25, 293.5},
        {"600004.SH", {u8"白云机场", "BYJC"}, Airlines, Guangdong, 9.87, 23.7},
        {"600009.SH", {u8"上海机场", "SHJC"}, Airlines, Shanghai, 33.12, 24.9},
        {"600016.SH", {u8"民生银行", "MSYH"}, Bank, Beijing, 3.86, 437.8},
        {"600018.SH", {u8"上港集团", "SGJT"}, Ports, Shanghai, 5.74, 232.8},
        {"600019.SH", {u8"宝钢股份", "BGGF"}, Steel, Shanghai, 6.71, 221.2},
        {"600028.SH", {u8"中国石化", "ZGSH"}, Oil, Beijing, 6.23, 1216.9},
        {"600029.SH", {u8"南方航空", "NFHK"}, Airlines, Guangdong, 5.83, 181.2},
        {"600030.SH", {u8"中信证券", "ZXZQ"}, Securities, Shenzhen, 18.52, 148.2},
        {"600031.SH", {u8"三一重工", "SYZG"}, Machinery, Beijing, 16.38, 84.8},
        {"600036.SH", {u8"招商银行", "ZSYH"}, Bank, Shenzhen, 34.16, 252.2},
        {"600048.SH", {u8"保利发展", "BLFZ"}, Property, Guangdong, 9.02, 119.7},
        {"600050.SH", {u8"中国联通", "ZGLT"}, Telecoms, Beijing, 4.71, 318.0},
        {"600104.SH", {u8"上汽集团", "SQJT"}, Cars, Shanghai, 14.06, 115.8},
        {"600111.SH", {u8"北方稀土", "BFXT"}, Metals, InnerMongolia, 17.95, 36.2},
        {"600150.SH", {u8"中国船舶", "ZGCB"}, Ships, Shanghai, 40.77, 44.7},
        {"600276.SH", {u8"恒瑞医药", "HRYY"}, Pharmacy, Jiangsu, 40.23, 63.8},
        {"600309.SH", {u8"万华化学", "WHHX"}, Chemicals, Shandong, 82.6, 31.4},
        {"600519.SH", {u8"贵州茅台", "GZMT"}, Liquor, Guizhou, 1525.5, 12.56},
        {"600547.SH", {u8"山东黄金", "SDHJ"}, Gold, Shandong, 28.14, 44.7},
        {"600585.SH", {u8"海螺水泥", "HLSN"}, Materials, Anhui, 23.91, 53.0},
        {"600588.SH", {u8"用友网络", "YYWL"}, Software, Beijing, 10.05, 34.2},
        {"600690.SH", {u8"海尔智家", "HEZJ"}, Appliances, Shandong, 28.82, 94.4},
        {"600887.SH", {u8"伊利股份", "YLGF"}, Food, InnerMongolia, 26.18, 63.7},
        {"600900.SH", {u8"长江电力", "CJDL"}, Power, Beijing, 28.35, 244.7},
        {"601012.SH", {u8"隆基绿能", "LJLN"}, Solar, Shaanxi, 16.02, 75.8},
        {"601088.SH", {u8"中国神华", "ZGSH"}, Coal, Beijing, 44.37, 198.7},
        {"601166.SH", {u8"兴业银行", "XYYH"}, Bank, Fujian, 17.57, 207.7},
        {"601288.SH", {u8"农业银行", "NYYH"}, Bank, Beijing, 4.35, 3499.8},
        {"601318.SH", {u8"中国平安", "ZGPA"}, Insurance, Shenzhen, 42.66, 182.1},
        {"601398.SH", {u8"工商银行", "GSYH"}, Bank, Beijing, 5.58, 3564.1},
        {"601668.SH", {u8"中国建筑", "ZGJZ"}, Construction, Beijing, 5.41, 416.1},
        {"601688.SH", {u8"华泰证券", "HTZQ"}, Securities, Jiangsu, 12.63, 90.3},
        {"601857.SH", {u8"中国石油", "ZGSY"}, Oil, Beijing, 10.28, 1830.2},
        {"601888.SH", {u8"中国中免", "ZGZM"}, Tourism, Beijing, 65.18, 20.7},
        {"601899.SH", {u8"紫金矿业", "ZJKY"}, Metals, Fujian, 17.24, 265.8},
        {"601919.SH", {u8"中远海控", "ZYHK"}, Ports, Tianjin, 15.42, 159.6},
        {"601988.SH", {u8"中国银行", "ZGYH"}, Bank, Beijing, 4.51, 2943.9},
        {"603259.SH", {u8"药明康德", "YMKD"}, Pharmacy, Jiangsu, 40.05, 29.1},
        {"603288.SH", {u8"海天味业", "HTWY"}, Food, Guangdong, 35.27, 55.6},
        {"688008.SH", {u8"澜起科技", "LQKJ"}, Chips, Shanghai, 57.42, 11.4},
        {"688111.SH", {u8"金山办公", "JSBG"}, Software, Beijing, 245.3, 4.62},
        {"688981.SH", {u8"中芯国际", "ZXGJ"}, Chips, Shanghai, 47.58, 79.5},
        {"000001.SZ", {u8"平安银行", "PAYH"}, Bank, Shenzhen, 10.21, 194.1},
        {"000002.SZ", {u8"万科A", "WKA"}, Property, Shenzhen, 7.25, 119.3},
        {"000063.SZ", {u8"中兴通讯", "ZXTX"}, Telecoms, Shenzhen, 28.66, 47.8},
        {"000100.SZ", {u8"TCL科技", "TCLKJ"}, Electronics, Guangdong, 4.43, 187.8},
        {"000333.SZ", {u8"美的集团", "MDJT"}, Appliances, Guangdong, 65.72, 69.8},
        {"000538.SZ", {u8"云南白药", "YNBY"}, Pharmacy, Yunnan, 52.84, 17.8},
        {"000568.SZ", {u8"泸州老窖", "LZLJ"}, Liquor, Sichuan, 152.9, 14.7},
        {"000651.SZ", {u8"格力电器", "GLDQ"}, Appliances, Guangdong, 40.38, 56.3},
        {"000725.SZ", {u8"京东方A", "JDFA"}, Electronics, Beijing, 4.16, 376.5},
        {"000792.SZ", {u8"盐湖股份", "YHGF"}, Chemicals, Qinghai, 17.49, 54.3},
        {"000858.SZ", {u8"五粮液", "WLY"}, Liquor, Sichuan, 134.6, 38.8},
        {"000895.SZ", {u8"双汇发展", "SHFZ"}, Food, Henan, 24.71, 34.6},
        {"002027.SZ", {u8"分众传媒", "FZCM"}, Media, Guangdong, 6.12, 144.4},
        {"002230.SZ", {u8"科大讯飞", "KDXF"}, Software, Anhui, 42.95, 23.2},
        {"002304.SZ", {u8"洋河股份", "YHGF"}, Liquor, Jiangsu, 83.64, 15.1},
        {"002352.SZ", {u8"顺丰控股", "SFKG"}, Logistics, Shenzhen, 36.03, 49.0},
        {"002415.SZ", {u8"海康威视", "HKWS"}, Computers, Zhejiang, 31.28, 92.3},
        {"002475.SZ", {u8"立讯精密", "LXJM"}, Electronics, Shenzhen, 37.74, 71.8},
        {"002594.SZ", {u8"比亚迪", "BYD"}, Cars, Shenzhen, 250.8, 29.1},
        {"002714.SZ", {u8"牧原股份", "MYGF"}, Farming, Henan, 45.16, 54.7},
        {"300015.SZ", {u8"爱尔眼科", "AEYK"}, MedicalDevices, Hunan, 10.83, 93.3},
        {"300059.SZ", {u8"东方财富", "DFCF"}, Software, Shanghai, 11.35, 157.9},
        {"300122.SZ", {u8"智飞生物", "ZFSW"}, Pharmacy, Chongqing, 30.44, 24.0},
        {"300124.SZ", {u8"汇川技术", "HCJS"}, Instruments, Shenzhen, 53.27, 26.8},
        {"300274.SZ", {u8"阳光电源", "YGDY"}, Solar, Anhui, 66.9, 20.7},
        {"300308.SZ", {u8"中际旭创", "ZJXC"}, Telecoms, Shandong, 147.3, 11.2},
        {"300413.SZ", {u8"芒果超媒", "MGCM"}, Media, Hunan, 21.85, 18.7},
        {"300750.SZ", {u8"宁德时代", "NDSD"}, Batteries, Fujian, 187.5, 44.0},
        {"300760.SZ", {u8"迈瑞医疗", "MRYL"}, MedicalDevices, Shenzhen, 293.4, 12.1},
        {"430047.BJ", {u8"诺思兰德", "NSLD"}, Pharmacy, Beijing, 10.92, 2.74},
        {"835185.BJ", {u8"贝特瑞", "BTR"}, Batteries, Shenzhen, 15.37, 11.1},
        {"900901.SH", {u8"云赛B股", "YSBG"}, Electronics, Shanghai, 0.42, 13.7},
        {"200012.SZ", {u8"南玻B", "NBB"}, Materials, Shenzhen, 2.13, 30.7}};
    return stocks;
}

// An index has a level but neither shares nor an industry, hence a type of its own. Names can
// repeat across markets: 000011.SH and 399305.SZ have the same text and the same initials, so only
// the whole code tells one index from another.
std::span<const NamedIndex> NamedIndices() {
    static constexpr NamedIndex indices[] = {
        {"000001.SH", {u8"上证指数", "SZZS"}, 3030.25},  {"000002.SH", {u8"A股指数", "AGZS"}, 3176.4},
        {"000003.SH", {u8"B股指数", "BGZS"}, 250.18},    {"000010.SH", {u8"上证180", "SZ180"}, 7762.9},
        {"000011.SH", {u8"基金指数", "JJZS"}, 6621.3},   {"000016.SH", {u8"上证50", "SZ50"}, 2434.7},
        {"000300.SH", {u8"沪深300", "HS300"}, 3545.59},  {"000688.SH", {u8"科创50", "KC50"}, 747.56},
        {"000852.SH", {u8"中证1000", "ZZ1000"}, 5163.1}, {"000905.SH", {u8"中证500", "ZZ500"}, 5149.8},
        {"399001.SZ", {u8"深证成指", "SZCZ"}, 9294.7},   {"399005.SZ", {u8"中小100", "ZX100"}, 5743.2},
        {"399006.SZ", {u8"创业板指", "CYBZ"}, 1803.4},   {"399106.SZ", {u8"深证综指", "SZZZ"}, 1673.6},
        {"399305.SZ", {u8"基金指数", "JJZS"}, 5837.5},   {"399673.SZ", {u8"创业板50", "CYB50"}, 1775.9},
        {"899050.BJ", {u8"北证50", "BZ50"}, 748.9},      {"KSV002.EX", {u8"Quilmar精选", "QUILMARJX"}, 1286.4}};
    return indices;
}

// Reuses NamedStock for its price and shares. The zeros for industry and region are fillers, but
// read as enumerators they would mean Bank and Beijing, so whoever goes through stocks and funds
// together has to leave these two fields out for funds.
std::span<const NamedStock> NamedFunds() {
    // Closes are given to three decimals, where the stocks have at most two. The shares are again
    // in hundred millions: 480 in the first row means 48 billion. One fund has the same name and
    // initials as an index in NamedIndices(), and again the code is what differs.
    static constexpr NamedStock funds[] = {{"510050.SH", {u8"50ETF", "50ETF"}, 0, 0, 2.461, 480},
                                           {"510300.SH", {u8"300ETF", "300ETF"}, 0, 0, 3.586, 590},
                                           {"510500.SH", {u8"500ETF", "500ETF"}, 0, 0, 5.231, 150},
                                           {"512880.SH", {u8"证券ETF", "ZQETF"}, 0, 0, 0.842, 330},
                                           {"518880.SH", {u8"黄金ETF", "HJETF"}, 0, 0, 5.317, 40},
                                           {"588000.SH", {u8"科创50ETF", "KC50ETF"}, 0, 0, 0.773, 820},
                                           {"159915.SZ", {u8"创业板ETF", "CYBETF"}, 0, 0, 1.762, 260},
                                           {"159919.SZ", {u8"300ETF深", "300ETFS"}, 0, 0, 3.617, 120},
                                           {"159949.SZ", {u8"创业板50", "CYB50"}, 0, 0, 0.771, 190},
                                           {"161725.SZ", {u8"白酒LOF", "BJLOF"}, 0, 0, 0.802, 45}};
    return funds;
}

// First halves of stock names; the second halves are in StockEndings(). With 79 beginnings and 48
// endings, 3792 pairs are possible. Different words can share initials, as the first one and two
// later ones do with HX, so the joined initials of two stocks can be equal even when their names
// differ.
std::span<const Word> StockBeginnings() {
    static constexpr Word words[] = {
        {u8"华信", "HX"}, {u8"中远", "ZY"}, {u8"天成", "TC"}, {u8"宏达", "HD"}, {u8"金辉", "JH"}, {u8"东岳", "DY"},
        {u8"南湖", "NH"}, {u8"西岭", "XL"}, {u8"北辰", "BC"}, {u8"长河", "CH"}, {u8"新海", "XH"}, {u8"国睿", "GR"},
        {u8"民安", "MA"}, {u8"永泰", "YT"}, {u8"恒丰", "HF"}, {u8"德瑞", "DR"}, {u8"嘉禾", "JH"}, {u8"瑞康", "RK"},
        {u8"光远", "GY"}, {u8"星辉", "XH"}, {u8"云峰", "YF"}, {u8"江源", "JY"}, {u8"山海", "SH"}, {u8"龙腾", "LT"},
        {u8"凤祥", "FX"}, {u8"鹏程", "PC"}, {u8"鼎盛", "DS"}, {u8"泰和", "TH"}, {u8"佳创", "JC"}, {u8"科远", "KY"},
        {u8"联创", "LC"}, {u8"博雅", "BY"}, {u8"智汇", "ZH"}, {u8"启明", "QM"}, {u8"晨光", "CG"}, {u8"双环", "SH"},
        {u8"三峰", "SF"}, {u8"四通", "ST"}, {u8"五洲", "WZ"}, {u8"百川", "BC"}, {u8"千里", "QL"}, {u8"万通", "WT"},
        {u8"九鼎", "JD"}, {u8"安宁", "AN"}, {u8"广信", "GX"}, {u8"大唐", "DT"}, {u8"太湖", "TH"}, {u8"青松", "QS"},
        {u8"白鹭", "BL"}, {u8"红星", "HX"}, {u8"兰石", "LS"}, {u8"紫荆", "ZJ"}, {u8"银河", "YH"}, {u8"铜陵", "TL"},
        {u8"铁岭", "TL"}, {u8"钱江", "QJ"}, {u8"浙东", "ZD"}, {u8"苏南", "SN"}, {u8"鲁西", "LX"}, {u8"闽东", "MD"},
        {u8"粤海", "YH"}, {u8"桂林", "GL"}, {u8"川大", "CD"}, {u8"渝州", "YZ"}, {u8"秦岭", "QL"}, {u8"晋中", "JZ"},
        {u8"冀北", "JB"}, {u8"辽河", "LH"}, {u8"松江", "SJ"}, {u8"湘江", "XJ"}, {u8"汉江", "HJ"}, {u8"赣州", "GZ"},
        {u8"徽源", "HY"}, {u8"滇池", "DC"}, {u8"天山", "TS"}, {u8"昆仑", "KL"}, {u8"黄河", "HH"}, {u8"海峡", "HX"},
        {u8"中原", "ZY"}};
    return words;
}

// The ending decides the industry, so that a joined name fits the industry it is filed under.
// Several endings may lead to one industry, as two do for Software and two for Metals. None leads
// to Bank, Securities, Insurance or Airlines: in these tables, only NamedStocks() has members of
// those four.
std::span<const StockEnding> StockEndings() {
    static constexpr StockEnding endings[] = {
        {{u8"科技", "KJ"}, Software},    {{u8"股份", "GF"}, Machinery},   {{u8"电子", "DZ"}, Electronics},
        {{u8"药业", "YY"}, Pharmacy},    {{u8"生物", "SW"}, Pharmacy},    {{u8"医疗", "YL"}, MedicalDevices},
        {{u8"软件", "RJ"}, Software},    {{u8"通信", "TX"}, Telecoms},    {{u8"微电", "WD"}, Chips},
        {{u8"芯片", "XP"}, Chips},       {{u8"汽车", "QC"}, Cars},        {{u8"汽配", "QP"}, CarParts},
        {{u8"动力", "DL"}, CarParts},    {{u8"电源", "DY"}, Batteries},   {{u8"光能", "GN"}, Solar},
        {{u8"风能", "FN"}, Wind},        {{u8"电力", "DL"}, Power},       {{u8"能源", "NY"}, Coal},
        {{u8"石化", "SH"}, Oil},         {{u8"特钢", "TG"}, Steel},       {{u8"铝业", "LY"}, Metals},
        {{u8"铜业", "TY"}, Metals},      {{u8"黄金", "HJ"}, Gold},        {{u8"化学", "HX"}, Chemicals},
        {{u8"新材", "XC"}, Chemicals},   {{u8"水泥", "SN"}, Materials},   {{u8"建工", "JG"}, Construction},
        {{u8"地产", "DC"}, Property},    {{u8"电器", "DQ"}, Appliances},  {{u8"纺织", "FZ"}, Clothing},
        {{u8"纸业", "ZY"}, Paper},       {{u8"旅游", "LY"}, Tourism},     {{u8"物流", "WL"}, Logistics},
        {{u8"港口", "GK"}, Ports},       {{u8"百货", "BH"}, Retail},      {{u8"传媒", "CM"}, Media},
        {{u8"互娱", "HY"}, Games},       {{u8"农业", "NY"}, Farming},     {{u8"食品", "SP"}, Food},
        {{u8"酒业", "JY"}, Liquor},      {{u8"环境", "HJ"}, Environment}, {{u8"燃气", "RQ"}, Gas},
        {{u8"重工", "ZG"}, Machinery},   {{u8"船舶", "CB"}, Ships},       {{u8"航空", "HK"}, Aerospace},
        {{u8"仪表", "YB"}, Instruments}, {{u8"电气", "DQ"}, Grid},        {{u8"智能", "ZN"}, Computers}};
    return endings;
}

// Serves two ends: the list is returned as it is, and ManyConcepts() combines each of its 30 words
// with each of 16 endings. One more theme therefore adds 16 joined concepts and shifts the
// positions of most of those that follow.
std::span<const Word> FundThemes() {
    static constexpr Word words[] = {
        {u8"医药", "YY"},    {u8"消费", "XF"},    {u8"军工", "JG"},    {u8"银行", "YH"},    {u8"芯片", "XP"},
        {u8"光伏", "GF"},    {u8"煤炭", "MT"},    {u8"钢铁", "GT"},    {u8"有色", "YS"},    {u8"化工", "HG"},
        {u8"传媒", "CM"},    {u8"游戏", "YX"},    {u8"通信", "TX"},    {u8"软件", "RJ"},    {u8"电池", "DC"},
        {u8"红利", "HL"},    {u8"央企", "YQ"},    {u8"基建", "JJ"},    {u8"农业", "NY"},    {u8"养殖", "YZ"},
        {u8"旅游", "LY"},    {u8"环保", "HB"},    {u8"家电", "JD"},    {u8"食品", "SP"},    {u8"机器人", "JQR"},
        {u8"新能源", "XNY"}, {u8"大数据", "DSJ"}, {u8"云计算", "YJS"}, {u8"创新药", "CXY"}, {u8"稀土", "XT"}};
    return words;
}

// The list is built once, by the first caller. The language makes the initialization of local
// statics thread-safe, so callers that come at the same time wait for it, and later calls just
// return a span of the finished vector.
std::span<const Word> ManyConcepts() {
    static constexpr Word endings[] = {{u8"产业链", "CYL"}, {u8"龙头", "LT"},    {u8"材料", "CL"}, {u8"设备", "SB"},
                                       {u8"服务", "FW"},    {u8"出口", "CK"},    {u8"平台", "PT"}, {u8"创新", "CX"},
                                       {u8"租赁", "ZL"},    {u8"投资", "TZ"},    {u8"升级", "SJ"}, {u8"改革", "GG"},
                                       {u8"应用", "YY"},    {u8"国产化", "GCH"}, {u8"回收", "HS"}, {u8"安全", "AQ"}};
    // Must be a deque, or another container that doesn't move its elements. The words keep bare
    // pointers into these strings, and a growing vector would relocate them; short strings hold
    // their characters inside the object, so even moving them would leave the pointers dangling.
    // It is declared before s_words so that it is also destroyed after it.
    static std::deque<std::string> s_texts;  // they stay where they are
    static const std::vector<Word> s_words = [] {
        const auto joined = [](const char* first, const char* second) {
            // The joined string is stored first and the pointer taken from the stored one. A
            // pointer to the temporary sum would be invalid by the end of this statement. The
            // lambda needs no capture for s_texts, since that is static.
            return s_texts.emplace_back(std::string(first) + second).c_str();
        };
        const auto few = Concepts();
        // Copies only pairs of pointers, which go on pointing to the literals of Concepts().
        std::vector<Word> words(few.begin(), few.end());
        for (const Word& ending : endings) {
            // All themes follow for the first ending, then all for the second. The word at 48 + 30
            // * ending + theme is thus that pair: position 48 has the initials YYCYL, from YY and
            // CYL, and position 78 is the same theme with the second ending, YYLT. Text and
            // initials are joined separately, so one word adds two strings to s_texts.
            for (const Word& theme : FundThemes())
                words.push_back({joined(theme.text, ending.text), joined(theme.initials, ending.initials)});
        }
        return words;
    }();
    // The vector is const and lives until the program ends, so the span stays valid and no caller
    // can make it reallocate.
    return s_words;
}

}  // namespace peers
