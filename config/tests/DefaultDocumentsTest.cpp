/*
 * Loads the documents that ship with the program through the settings objects and checks that
 * nothing is lost on the way. Where a document has many entries, the number an object gives back
 * is compared with the number of tags in the raw text, so the parser is not checked by itself.
 * Single values then show that fields land in the right place. The last test also copies the
 * install folder into its own installation first, because its tables are read from there.
 */
#include <filesystem>

#include "BuildFolders.h"
#include "config/CalculateDaysMgr.h"
#include "config/CallAuctionTime.h"
#include "config/Color.h"
#include "config/Communication.h"
#include "config/CostData.h"
#include "config/DatcCacheCfg.h"
#include "config/DockMng.h"
#include "config/Font.h"
#include "config/Graph.h"
#include "config/Information.h"
#include "config/KLineTab.h"
#include "config/KeyboardCfg.h"
#include "config/MemoData.h"
#include "config/MenuBar.h"
#include "config/Miscellany.h"
#include "config/OptionMonitorCfg.h"
#include "config/PyjcMgr.h"
#include "config/QuoteReportConfig.h"
#include "config/QuoteRightFormConfig.h"
#include "config/QuoteSys.h"
#include "config/ReportColumn.h"
#include "config/ReportTab.h"
#include "config/SafeCfg.h"
#include "config/ScrollNews.h"
#include "config/UnitAdapter.h"
#include "config/tests/TestInstallation.h"

namespace {

// The settings as a new user finds them: the language library's own documents, nothing installed.
class DefaultDocuments : public TestInstallation {
protected:
    // The service is set to null and then asked for again, and a null answer is taken as a library
    // that did not load. ADD_FAILURE is used because the ASSERT macros return from the function,
    // which a constructor does not allow.
    DefaultDocuments() {
        SetLanguageService(nullptr);
        if (!LanguageService())
            ADD_FAILURE() << "Lexicana.so cannot be loaded";
    }

    // How many elements of a document begin in this way.
    static int Written(const char* document, const std::string& start) {
        // Reads from the source tree, so the count does not depend on how the library hands out
        // the same document.
        const std::string text = files::Read(std::string(VELMORA_SOURCE_DIR "/lang/resources/") + document);
        int count = 0;
        // A plain prefix search: "<ID" counts <ID3 and <ID2004 alike, while the space in "<Item "
        // keeps longer tag names out.
        for (size_t at = text.find(start); at != std::string::npos; at = text.find(start, at + 1))
            ++count;
        // A count of zero fails here, since otherwise an unreadable document and an empty object
        // would agree at 0.
        EXPECT_GT(count, 0) << document;
        return count;
    }
};

TEST_F(DefaultDocuments, ColorsAndFontsAreWhole) {
    IQxColor& colors = *Settings().GetColor();
    // Ids are tried one by one from 0 to 1999. An item with a higher id, or an id that stands
    // twice in the document, would leave the sum below the tag count.
    int items = 0;
    for (int id = 0; id < 2000; ++id)
        items += colors.GetColorItem(id, "") != nullptr;
    EXPECT_EQ(items, Written("KZRColor.xml", "<ID"));
    EXPECT_EQ(colors.GetColorItem(3, "")->color, RGB(18, 18, 18));
    EXPECT_EQ(colors.GetColor(1), RGB(230, 230, 230));
    EXPECT_EQ(colors.GetColorItem(113, "经典风格")->penStyle, 2);

    IQxFont& fonts = *Settings().GetFont();
    items = 0;
    for (int id = 0; id < 3000; ++id)
        items += fonts.GetFontItem(id) != nullptr;
    EXPECT_EQ(items, Written("KZRFont.xml", "<ID"));
}

TEST_F(DefaultDocuments, ColumnsTabsAndFormsAreWhole) {
    IQxReportColProp& columns = *Settings().GetColumnProperty();
    CStringArray groups;
    columns.GetColumnGroups(&groups);
    // Summed over the groups, so a column listed in two groups counts twice, as its tags do in the
    // text.
    int items = 0;
    for (const CString& group : groups)
        items += columns.GetGroupColumns(group)->GetSize();
    EXPECT_EQ(items, Written("ReportColumn.xml", "<Item "));
    EXPECT_EQ(columns.GetColumnWidth(4), 120);
    // Filled by the call below; the assertion ends the test before a null pointer could be
    // dereferenced.
    CUIntArray* widths = nullptr;
    ASSERT_GT(columns.GetDispColumnWidths("default", "行情", &widths), 4);
    // Entries alternate between column id and width: column 1 is 42 wide and column 33 is 32 wide.
    EXPECT_EQ((std::vector{(*widths)[0], (*widths)[1], (*widths)[2], (*widths)[3]}),
              (std::vector<UINT>{1, 42, 33, 32}));
    // Steps by two to visit the ids alone; a displayed column must have a definition among the
    // column properties.
    for (int i = 0; i < widths->GetSize(); i += 2)
        EXPECT_TRUE(columns.GetColumnInfo((*widths)[i])) << (*widths)[i];

    IQuoteReportConfig& pages = *Settings().GetQuoteReportConfig();
    ASSERT_EQ(pages.GetItemCount(), 6);
    EXPECT_EQ(pages.GetItem(0)->GetMarket()->toFullString(), "999001.OTHER.block");

    IQXQuoteRightFormConfig& forms = *Settings().GetQuoteRightFormConfig();
    IQXQuoteRightForm* pairs = forms.GetForm("stock_dynamic");
    ASSERT_TRUE(pairs);
    // Both sizes in one number: 8 columns and 2 rows give 8 * 10 + 2 = 82.
    EXPECT_EQ(pairs->GetColumnCount() * 10 + pairs->GetRowCount(), 82);
    EXPECT_EQ(pairs->GetColumn(0)->GetCell(1)->GetTextColorMask(), 8);
    ASSERT_TRUE(forms.GetForm("stock_level1_Ex"));
    EXPECT_EQ(forms.GetForm("stock_level1_Ex")->GetRowCount(), 19);
    EXPECT_TRUE(forms.IsTextSelectField(10109));
    EXPECT_FALSE(forms.IsTextSelectField(10110));

    IQXOptionMonitorCfg& options = *Settings().GetOptionMonitorCfg();
    // Both tables of the document use the same tags, so the tag count is compared with the two
    // counts added up.
    EXPECT_EQ(options.GetIndicatorCount() + options.GetTIndicatorCount(),
              Written("OptionMonitorConfig.xml", "<indicator "));
    EXPECT_EQ(options.GetColumnCount() + options.GetTColumnCount(), Written("OptionMonitorConfig.xml", "<column "));
    // A column refers to its indicator by id, which must be found within its own table:
    // FindIndicator here, FindTIndicator in the next loop.
    for (int i = 0; i < options.GetColumnCount(); ++i)
        EXPECT_TRUE(options.FindIndicator(options.GetColumnId(i))) << options.GetColumnId(i);
    for (int i = 0; i < options.GetTColumnCount(); ++i)
        EXPECT_TRUE(options.FindTIndicator(options.GetTColumnId(i))) << options.GetTColumnId(i);
    EXPECT_EQ(options.FindTIndicator(26006)->name, "detla");
}

TEST_F(DefaultDocuments, SystemSettingsAreWhole) {
    IQxQuoteSys& system = *Settings().GetQuoteSys();
    EXPECT_EQ(system.GetWelcomeRequired(), 1);
    EXPECT_EQ(system.GetExitNotify(), 1);
    EXPECT_EQ(system.GetReconnectDaily(), std::vector{90200000});
    CPtrArray found;
    EXPECT_EQ(system.GetSysHotKeys(&found), 2);
    // Emptied before reuse: the array holds untyped pointers, and hot keys must not be mixed with
    // import items.
    found.RemoveAll();
    EXPECT_EQ(system.GetSelfStockImportItems(&found), 7);
    EXPECT_EQ(system.HasQuoteServer(), 1);
    EXPECT_EQ(system.HasSTARMarketServer(), 0);

    std::vector<common::CodeID> leads;
    // An assertion, because leads[1] is read next and needs two entries.
    ASSERT_EQ(Settings().GetMiscellany()->GetLeadList(&leads), 2);
    EXPECT_EQ(leads[1].toFullString(), "399001.SZ.index");
    IQxScrollNews& status = *Settings().GetScrollNews();
    EXPECT_EQ(Texts([&](CStringArray* out) { status.GetStockNames(out); }), "1A0001 沪指 2A01 深指");
    EXPECT_EQ(Texts([&](CStringArray* out) { status.GetFourthListCodes(out); }), "000688.SH.index");
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetKLineIndexCount(48), 3000);
    CArray<double> rates;
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetTickColRate(&rates, "Futures", 5), 1);
    int times = 0, span = 0;
    // Three results in one number: a return value of 1 gives 1000, and span and times add up to
    // 305.
    EXPECT_EQ(Settings().GetGraph()->GetQuoteReportHighlight(&times, &span) * 1000 + span + times, 1305);
    CPtrArray browse;
    EXPECT_EQ(Settings().GetInformation()->GetBrowseColumns(&browse), 4);

    IQxCommunication& servers = *Settings().GetCommunication();
    EXPECT_EQ(servers.GetServerConfigs()->GetSize(), 17);
    EXPECT_EQ(servers.GetDefaultSiteName(2), "Level2DDE");
    EXPECT_EQ(servers.GetHeartBeat(1001), 60000);
    EXPECT_EQ(servers.GetLegalizeString(), "");  // secrets are the installation's
    EXPECT_EQ(Settings().GetSafeCfg()->GetUIResZipPassword(), "");
}

TEST_F(DefaultDocuments, ChartsKeyboardDocksAndMenusAreWhole) {
    IQxKLineTab& charts = *Settings().GetKLineTab();
    CArray<TechIndex*> indicators;
    // At least two entries are needed, as the first and the last are checked as different tabs.
    ASSERT_GT(charts.GetIndexInfo(0, 2, &indicators), 1);
    EXPECT_STREQ(indicators[0]->m_szIndexName, "成交量(VOL)");
    EXPECT_STREQ(indicators[indicators.GetSize() - 1]->m_szName, "更多指标");  // the tab that opens the list of all
    CArray<TechTemplete*> templates;
    EXPECT_EQ(charts.GetTemplete(0, 2, &templates), 7);
    EXPECT_EQ(charts.GetTypeLimit(2), 17);
    CPtrArray periods;
    EXPECT_EQ(charts.GetPeriodMenu(&periods), 16);
    CStringArray phrases;
    EXPECT_EQ(Settings().GetMemoData()->GetCommentList(&phrases), 5);
    CArray<int> flame, activity;
    CStringArray parameters;
    EXPECT_EQ(Settings().GetCostData()->GetCostData(&flame, &activity, &parameters), 3);
    EXPECT_EQ(flame.GetSize() + activity.GetSize(), 18);

    CStringArray shortcuts, markets;
    // One key element yields three strings in the flat list, hence the factor 3.
    EXPECT_EQ(Settings().GetKeyboardCfg()->GetShortcuts(&shortcuts), 3 * Written("Keyboard.xml", "<Item Key="));
    EXPECT_EQ(Settings().GetKeyboardCfg()->GetOrderTypeMarkets(&markets, "Corvessa"), 45);
    CStringArray names, panels;
    EXPECT_EQ(Settings().GetDockMng()->GetQuoteDockWnds(&names, &panels), 3);

    CPtrArray menus, logos;
    EXPECT_EQ(Settings().GetMenuBar()->GetMainMenu(&menus), 6);
    EXPECT_EQ(Settings().GetMenuBar()->GetLogos(&logos), 1);
}

TEST_F(DefaultDocuments, InstalledTablesAreRead) {
    // Done before the test first calls Settings(), so the tables are in place when they are looked
    // up. With the recursive option alone, std::filesystem::copy throws if a target file already
    // exists.
    std::filesystem::copy(VELMORA_SOURCE_DIR "/install", m_installation.Folder(),
                          std::filesystem::copy_options::recursive);
    IQxPyjcMgr& pinyin = *Settings().GetPyjcMgr();
    struct Name {
        const char* name;
        const char* initials;
    };
    // Characters with several readings give several initials, so the expected text has to be among
    // the answers and need not be the sole one: 长 can be C or Z, 乐 can be L or Y. The last name
    // has a full-width letter, which must become a plain T, and two rare characters.
    for (const Name& one : {Name{"浦发银行", "PFYH"},
                            {"长江电力", "CJDL"},
                            {"重庆啤酒", "CQPJ"},
                            {"乐普医疗", "LPYL"},
                            {"Ｔ骉鱻", "TBX"}}) {
        CStringArray all;
        pinyin.GetAllInitials(one.name, &all);
        EXPECT_TRUE(std::ranges::find(all, CString(one.initials)) != all.end()) << one.initials;
    }
    // The year 2024 has 366 days, of which 242 count here; the other 124 are left out.
    EXPECT_EQ(Settings().GetCalculateDaysMgr()->CountDaysBetween(20240101, 20241231, 1), 242);
    // Times are minutes since midnight: 14:57 is 14 * 60 + 57 = 897.
    EXPECT_EQ(Settings().GetCallAuctionTime()->GetCallAuctionTime(0x120d, 1).begin, 14 * 60 + 57);
    // The adapter answers for the selected code, so this call must succeed before the price step
    // is read.
    ASSERT_TRUE(Settings().GetUnitAdapter()->SelectCode(CodeInfo::FromText(0x1104, "204001")));
    EXPECT_EQ(Settings().GetUnitAdapter()->GetMinPriceMargin(), 0.005);
}

}  // namespace
