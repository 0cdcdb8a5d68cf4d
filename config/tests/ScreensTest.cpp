#include "config/DatcCacheCfg.h"
#include "config/KLinePosition.h"
#include "config/MenuBar.h"
#include "config/Miscellany.h"
#include "config/OptionMonitorCfg.h"
#include "config/QuoteRightFormConfig.h"
#include "config/QuoteSys.h"
#include "config/ReleaseInfo.h"
#include "config/SafeCfg.h"
#include "config/ShortTermWizard.h"
#include "config/UrlMng.h"
#include "config/core/ConfigFiles.h"
#include "config/objects/KLinePosition.h"
#include "config/objects/MenuBar.h"
#include "config/objects/ReportTab.h"
#include "config/tests/TestInstallation.h"
#include "platform/user/Menu.h"

namespace {

class Screens : public TestInstallation {};

TEST_F(Screens, AddressesNameOtherAddresses) {
    files::Write("system/lmrconfig/Url.xml",
                 "<Url><API><Base url='http://b'/><BaseBak url='http://c'/><News url='{Base}/news/{Base}'/>"
                 "<BUSSMACD url='{News}'/><Loop url='{Loop2}'/><Loop2 url='x{Loop}'/><Odd url='{Nope}/{Base}'/></API>"
                 "<WEB><Base url='http://w'/><DPURL url='{Base}/dp'/></WEB></Url>");
    IUrlMng& urls = *Settings().GetUrlMng();
    EXPECT_STREQ(urls.GetApiUrlText("News"), "http://b/news/http://b");
    EXPECT_EQ(urls.GetApiUrl("{News}?x=1"), "http://b/news/http://b?x=1");
    EXPECT_STREQ(urls.GetWebUrlText("DPURL"), "http://w/dp");
    EXPECT_STREQ(urls.GetWebUrlText("News"), "");
    EXPECT_STREQ(urls.GetApiUrlText("Odd"), "{Nope}/{Base}");
    EXPECT_EQ(urls.GetApiUrl("}{Base}"), "}{Base}");
    EXPECT_NE(std::string(urls.GetApiUrlText("Loop")).find('{'), std::string::npos);  // ends, as written
    EXPECT_EQ(Settings().GetQuoteSys()->GetBussMacdUrl(), "http://b/news/http://b");

    const char* held = urls.GetApiUrlText("Base");
    urls.SwitchToBackupBase();
    urls.SwitchToBackupBase();
    EXPECT_STREQ(held, "http://b");
    EXPECT_STREQ(urls.GetApiUrlText("News"), "http://c/news/http://b");
    EXPECT_STREQ(urls.GetWebUrlText("DPURL"), "http://w/dp");
}

TEST_F(Screens, SystemSettingsWithARuleOfTheirOwn) {
    Default(3023,
            "<QxSystem><UnsupportAutopushMarket value='8192'/><SupportTrade value='2'/>"
            "<ReconnectDaily value='9:00:00,15:30:05,9:00,x'/><QuoteSourceDescription name='A\\r\\nB'/>"
            "<InitMarketFilter filter_market='0x2600'/></QxSystem>"
            "<SelfStockImport><Item id='1' program_name='a.exe'/></SelfStockImport>"
            "<WebUIConfig resource_ui_folder='UIUI'/>");
    Install("system/lmrconfig/KZRSystem.xml", "<SelfStockImport><Item id='1' program_name='a.exe'/></SelfStockImport>");
    IQxQuoteSys& system = *Settings().GetQuoteSys();
    EXPECT_EQ(system.IsAutoPushSupported(0x2100), 0);
    EXPECT_EQ(system.IsAutoPushSupported(0x1100), 1);
    EXPECT_EQ(system.GetSupportTrade(), 0);
    EXPECT_EQ(system.GetReconnectDaily(), (std::vector{90000000, 153005000}));
    EXPECT_EQ(system.GetQuoteSourceDescription(), "A\r\nB");
    char buffer[5] = "....";
    EXPECT_FALSE(system.GetInitFilterMarkets(buffer, 5));
    EXPECT_STREQ(buffer, "....");
    EXPECT_EQ(system.GetResourceUiFolder(buffer, 4, ""), 1);
    EXPECT_STREQ(buffer, "UIU");
    CPtrArray programs;
    EXPECT_EQ(system.GetSelfStockImportItems(&programs), 1);
}

TEST_F(Screens, ReloadKeepsAllObjectsOfTheFileAlive) {
    Default(3023, "<QxSystem><ExitNotify value='1'/></QxSystem><Miscellany><IsDisplayLead value='1'/></Miscellany>");
    IQxMiscellany* miscellany = Settings().GetMiscellany();
    miscellany->SetIsDisplayLead(0);
    Settings().GetQuoteSys()->Reload();
    EXPECT_EQ(miscellany->GetIsDisplayLead(), 0);
    Settings().GetQuoteSys()->SetExitNotify(0);
    miscellany->SetIsDisplayLead(1);
    NextStart();
    EXPECT_EQ(Settings().GetMiscellany()->GetIsDisplayLead(), 1);
    EXPECT_EQ(Settings().GetQuoteSys()->GetExitNotify(), 0);
}

TEST_F(Screens, PanesAreReadAsTheyWereWritten) {
    std::string account = "a-b:c";
    const auto open = [&] { return CQXLinePositionCtrl(OpenConfigFile(c_kLinePositionFile), [&] { return account; }); };
    auto first = open();
    const CStringArray top = List({"MA", "VOL"}), bottom = List({"MACD"});
    first.SetPaneNames(2, &top, TRUE, FALSE);
    first.AddPaneRatio(2, 0.7f);
    first.SetPaneNames(2, &bottom, FALSE, FALSE);
    first.AddPaneRatio(2, 0.3f);
    first.SetExrightType(2);
    account = "u2";
    open().SetExrightType(0);
    NextStart();

    auto again = open();
    EXPECT_EQ(Texts([&](auto* out) { again.GetPaneNames(2, out, TRUE); }), "MA VOL");
    EXPECT_FLOAT_EQ(again.GetNextPaneRatio(2), 0.7f);
    EXPECT_EQ(Texts([&](auto* out) { again.GetPaneNames(2, out, FALSE); }), "MACD");
    EXPECT_FLOAT_EQ(again.GetNextPaneRatio(2), 0.3f);
    EXPECT_EQ(Texts([&](auto* out) { again.GetPaneNames(2, out, FALSE); }), "");
    EXPECT_EQ(again.GetNextPaneRatio(2), 0);
    EXPECT_EQ(again.GetExrightType(), 0);
    account = "a-b:c";
    EXPECT_EQ(again.GetExrightType(), 2);
    account = "stranger";
    EXPECT_EQ(again.GetExrightType(), 1);
    CString shape;
    again.GetKLineShape(&shape);
    EXPECT_EQ(shape, "1");
}

TEST_F(Screens, MenusAndToolBars) {
    Install(
        "system/lmrconfig/MenuBar.xml",
        "<MainMenu><Menu caption='系统(&amp;F)'><Item caption='打开' action='Footline.SysStatus.X' extra='e'/>"
        "<Item caption='separator'/><Item caption='更多'><Item caption='里' action='cmd' enable='false'/></Item>"
        "</Menu></MainMenu><MenuButtons><Item id='5' visible='FALSE'/></MenuButtons><HorizontalToolBar>"
        "<ToolBarBegin size='0.5'><Item id='A' url='x[openid]y[openid]' img='http://p/q/a.png'/>"
        "<Item><Item id='B'/><Item id='C'/></Item><Item><Item id='D'/></Item><Item><Item id='E'/><Item id='F'/></Item>"
        "<Item id='G' style='dropdown' params='自选股,管理'/></ToolBarBegin></HorizontalToolBar>");
    CConfigBase file;
    file.Load(0, "system/lmrconfig/MenuBar.xml", "", 0);
    CQxMenuBarCfg bar(&file, [] { return CString("U"); });

    CPtrArray menus;
    ASSERT_EQ(bar.GetMainMenu(&menus), 1);
    auto* top = static_cast<CMenuTopButton*>(menus[0]);
    EXPECT_EQ(top->accessKey, "F");
    ASSERT_EQ(top->items.size(), 4u);
    EXPECT_EQ(top->items[1]->module, "Footline");
    EXPECT_EQ(top->items[1]->command, "SysStatus.X");
    EXPECT_EQ(top->items[4]->enabled, 0);
    EXPECT_EQ(GetMenuItemCount(top->menu), 3);
    EXPECT_EQ(GetMenuItemID(GetSubMenu(top->menu, 2), 0), 4u);

    CMenuItem block;
    block.caption = "A&B";
    CPtrArray blocks;
    blocks.Add(&block);
    blocks.Add(&block);
    EXPECT_EQ(bar.SetMenuSubMenu(&top, 9, &blocks), 0);
    EXPECT_EQ(bar.SetMenuSubMenu(&top, 0, &blocks), 1);
    EXPECT_EQ(GetMenuItemID(GetSubMenu(top->menu, 0), 1), 6u);
    char text[16] = "";
    GetMenuString(GetSubMenu(top->menu, 0), 1, text, sizeof text, MF_BYPOSITION);
    EXPECT_STREQ(text, "A&&B") << "a single one would underline the B";
    CWordArray all;
    for (const auto& [id, item] : top->items)
        all.Add(id);
    EXPECT_EQ(bar.RemoveMenuItems(&top, &all), 1);
    EXPECT_EQ(top, nullptr);

    ToolBarRecord toolBar;
    EXPECT_EQ(bar.GetToolBar("HorizontalToolBar", &toolBar), 7);
    EXPECT_EQ(toolBar.beginSize, 0.5);
    CString groups;
    for (const CToolBarButton* button : toolBar.beginButtons)
        groups += button->id + std::to_string(button->group) + " ";
    EXPECT_EQ(groups, "A2 B3 C3 D4 E4 F5 G6 ");
    EXPECT_EQ(toolBar.beginButtons[0]->url, "xUyU");
    EXPECT_EQ(toolBar.beginButtons[0]->img, "a.png");
    EXPECT_EQ(bar.GetToolBarImageUrls(), std::vector<std::string>{"http://p/q/a.png"});
    EXPECT_EQ(toolBar.beginButtons[6]->params.size(), 2u);
    bar.ReleaseToolBar(&toolBar);
    EXPECT_TRUE(toolBar.beginButtons.empty());

    CPtrArray buttons;
    ASSERT_EQ(bar.GetMenuButtons(&buttons), 1);
    auto* button = static_cast<MenuButtonRecord*>(buttons[0]);
    EXPECT_FALSE(button->visible);
    EXPECT_EQ(bar.RemoveMenuButton(&button), 1);
    EXPECT_EQ(button, nullptr);
}

TEST_F(Screens, ReportTabsFollowBlocksAndGroups) {
    Install(
        "system/lmrconfig/ReportTab.xml",
        "<Node defaultItem='1'><Item id='3' name='上证Ａ股' PageType='0200' PageTagType='8100' FixedRowCount='12abc' "
        "Code='999006.OTHER.block'><M market='600000.SH'/></Item></Node><!-- x --><Node name='系统板块'/>"
        "<Node name='自选板块'><Item name='no'/></Node>");
    std::vector<std::string> own{"自选一"};
    CQxTabCfg tabs(OpenConfigFile(c_reportTabFile),
                   {[](unsigned) {
                        return std::vector<common::CodeID>{{4, 4, "1"}, {4, 4, "2"}};
                    },
                    [](const common::CodeID& block) { return block.code == "1" ? "银行" : ""; }, [&] { return own; }});
    CArray<TabGroup*> groups;
    CUIntArray defaults;
    ASSERT_EQ(tabs.GetTabItems(&groups, &defaults), 3);
    EXPECT_EQ(defaults[0], 1u);
    const TabItem& page = *(*groups[0])[0];
    EXPECT_EQ(page.pageType, 512);
    EXPECT_EQ(page.fixedRowCount, 12);
    EXPECT_EQ(page.code.toFullString(), "999006.OTHER.block");
    EXPECT_EQ(page.markets[0].toString(), "600000.SH");
    ASSERT_EQ(groups[1]->GetSize(), 6);
    EXPECT_EQ((*groups[1])[0]->subItemCount, 2);
    EXPECT_EQ(Gbk((*groups[1])[1]->name), "银行");
    ASSERT_EQ(groups[2]->GetSize(), 1);

    own.push_back("自选二");
    groups.RemoveAll();
    tabs.GetTabItems(&groups, &defaults);
    EXPECT_EQ(groups[2]->GetSize(), 2);
}

TEST_F(Screens, RightHandForms) {
    Default(
        3163,
        "<global_config><item_text_select>10101-10110,5,5,0</item_text_select></global_config>"
        "<form name='a'><row><cell caption='默认'/></row></form><form name='b' read_mode='column' algorithm_type='1'>"
        "<column><cell caption='x'/><cell field_id='10004' text_color_mask='0x0009' update_text_color_mask='0x0008' "
        "width_ratio='0.3'/></column></form>");
    files::Write("public/layout/diagram/right_stockform_config.xml",
                 Document("<form name='a'><row><cell caption='1'/><cell/><cell/></row><row><cell caption='2'/></row>"
                          "<row><cell/><cell/><cell caption='3'/></row></form>"));
    IQXQuoteRightFormConfig& forms = *Settings().GetQuoteRightFormConfig();
    EXPECT_EQ(forms.GetForm("A"), nullptr);
    IQXQuoteRightForm* rows = forms.GetForm("a");
    ASSERT_EQ(rows->GetColumnCount(), 3);
    EXPECT_EQ(rows->GetRowCount(), 3);
    EXPECT_EQ(rows->GetColumn(2)->GetCell(1), nullptr);
    EXPECT_STREQ(rows->GetColumn(2)->GetCell(2)->GetCaption(), "3");
    IQXQuoteRightFormCell* cell = forms.GetForm("b")->GetColumn(0)->GetCell(1);
    EXPECT_EQ(cell->GetTextColorMask(), 8);
    EXPECT_EQ(cell->GetFormatTextMask(), 4096);
    EXPECT_EQ(cell->GetWidthRatio(), 0.3);
    EXPECT_TRUE(forms.IsTextSelectField(10109));
    EXPECT_FALSE(forms.IsTextSelectField(10110));
    EXPECT_TRUE(forms.IsTextSelectField(5));
}

TEST_F(Screens, ShortTermEventsByMarket) {
    Install("system/lmrsetting/market_monitor_config.xml",
            "<market mkttype='0x1100'><event id='3' name='火箭' decimal1='2' suffix='%'/></market>"
            "<market mkttype='0x1200'><event id='3' name='火箭深'/><event id='4' name='加速'/></market>");
    IQxShortTermWizard& wizard = *Settings().GetShortTermWizard();
    CString name = "same", suffix, separator;
    int decimal1 = 9, decimal2 = 9;
    EXPECT_TRUE(wizard.GetEventInfo(0x1101, 3, name, decimal1, decimal2, suffix, separator));
    EXPECT_EQ(name + suffix, "火箭%");
    EXPECT_EQ(decimal1, 2);
    EXPECT_TRUE(wizard.GetEventInfo(0x2000, 3, name, decimal1, decimal2, suffix, separator));
    EXPECT_EQ(name, "火箭");
    EXPECT_FALSE(wizard.GetEventInfo(0x1101, 99, name, decimal1, decimal2, suffix, separator));
    CUIntArray ids;
    EXPECT_EQ(Texts([&](auto* out) { wizard.GetEventNames(&ids, out); }), "火箭 加速");
}

TEST_F(Screens, TickColumnsFallBackToTheDefaultShares) {
    Default(3023,
            "<ConfigTickColRate><Futures><Item colRate='40'/><Item colRate='60'/></Futures></ConfigTickColRate>"
            "<Download><KLine><period type='day' indexcount='3000'/></KLine></Download>");
    Install("system/lmrconfig/KZRSystem.xml",
            "<ConfigTickColRate><Futures><Item colRate='40'/><Item colRate='50'/></Futures></ConfigTickColRate>");
    CArray<double> rates;
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetTickColRate(&rates, "Futures", 2), 1);
    EXPECT_EQ(rates[1], 0.6);
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetTickColRate(&rates, "Futures", 1), 0);
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetKLineIndexCount(1), 3000);
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetKLineIndexCount(48), 0);
    EXPECT_EQ(Settings().GetDatcCacheCfg()->GetCellWidth("sh", 7), 7);
}

TEST_F(Screens, ReleaseAndArchive) {
    EXPECT_EQ(Settings().GetReleaseInfo()->GetSysVersion(), "");
    files::Write("system/lmrconfig/update.xml", "<files sysversion='5.2'/>");
    EXPECT_EQ(Settings().GetReleaseInfo()->GetSysVersion(), "5.2");
    EXPECT_EQ(Settings().GetReleaseInfo()->GetSysDate(), "");
    EXPECT_NE(Unpacked("system/lmrconfig/update.xml"), "");
    EXPECT_FALSE(Settings().GetSafeCfg()->IsUIResZip());
    NextStart();
    Install("system/lmrconfig/Safe.xml", "<Password><UIResZipPassword iszip='1' password='1'/></Password>");
    EXPECT_TRUE(Settings().GetSafeCfg()->IsUIResZip());
    EXPECT_EQ(Settings().GetSafeCfg()->GetUIResZipPassword(), "1");
}

}  // namespace
