/*
 * Runs one check for many settings: change a value, read it at once, read it after a restart and
 * read it again under different accounts. The table c_trips supplies the change, the reading and
 * the two expected texts, while the parameterized test supplies the documents and the order of
 * starts. A reading turns its answers into one string, so that objects of very different kinds can
 * be compared in the same way. The before texts depend on the documents written at the top of the
 * test, so the two must be changed together.
 */
#include <functional>

#include "config/Color.h"
#include "config/CostData.h"
#include "config/DockMng.h"
#include "config/FormualCfg.h"
#include "config/GuidingSetting.h"
#include "config/Info.h"
#include "config/Information.h"
#include "config/KLineDrawToolGraph.h"
#include "config/KLineTab.h"
#include "config/KeyboardCfg.h"
#include "config/MemoData.h"
#include "config/Miscellany.h"
#include "config/OptionMonitorCfg.h"
#include "config/QuoteSys.h"
#include "config/ReportColumn.h"
#include "config/ScrollNews.h"
#include "config/SettingsFiles.h"
#include "config/ShortTermWizard.h"
#include "config/UserDataCfg.h"
#include "config/tests/TestInstallation.h"

namespace {

CString Both(int a, int b) {
    return CString(std::to_string(a) + " " + std::to_string(b));
}

// One setting of each object: how the user changes it, and what a later start of the program must answer.
struct RoundTrip {
    // Also becomes the test's name, so it must be unique and, apart from spaces and hyphens,
    // consist of letters and digits.
    const char* name;
    std::function<void(IQXInterfaceMng&)> change;
    // Called several times over different starts, so it must not change a setting itself.
    std::function<CString(IQXInterfaceMng&)> read;
    // The answer from the default documents, which another account must still get after the
    // change.
    const char* before;
    const char* after;
};

// A new entry here is a new test without further code. The lambdas take auto& and are turned into
// the std::function types of RoundTrip.
const RoundTrip c_trips[] = {
    {"exit question", [](auto& s) { s.GetQuoteSys()->SetExitNotify(0); },
     [](auto& s) { return Both(s.GetQuoteSys()->GetExitNotify(), s.GetQuoteSys()->GetVersionConfig()); }, "1 1", "0 1"},
    {"welcome page", [](auto& s) { s.GetQuoteSys()->SetWelcome(1, 7, 20240105); },
     [](auto& s) {
         int notShow = 0, today = 0, crc = 0, date = 0;
         s.GetQuoteSys()->GetWelcome(&notShow, &today, &crc, &date);
         return Both(notShow, date);
     },
     "1 0", "1 20240105"},
    {"hot key",
     [](auto& s) {
         // Key 4 has code 68 in the default document and changes to 112; key 1 with code 13 must
         // stay.
         const HotKeyItem key{4, 112, 2, 0, 5};
         EXPECT_EQ(s.GetQuoteSys()->SetSysHotKey(&key), 0);
         // No default entry has id 3, so the call answers -1 and the count must remain 2.
         const HotKeyItem unknown{3, 1, 1, 0, 0};
         EXPECT_EQ(s.GetQuoteSys()->SetSysHotKey(&unknown), -1);
     },
     [](auto& s) {
         CPtrArray keys;
         int code[5] = {}, count = s.GetQuoteSys()->GetSysHotKeys(&keys);
         for (void* key : keys)
             code[static_cast<HotKeyItem*>(key)->id] = static_cast<HotKeyItem*>(key)->code;
         return Both(count, code[1]) + " " + std::to_string(code[4]);
     },
     "2 13 68", "2 13 112"},
    {"warnings",
     [](auto& s) {
         AlterItem item;
         // The quotation mark here and the > in the condition have a meaning in XML and must come
         // back unchanged.
         item.name = "预\"警";
         item.conditions.Add("价>10");
         CPtrArray items;
         items.Add(&item);
         s.GetQuoteSys()->SetAlterItems(items);
         s.GetQuoteSys()->GetAlterItems(&items);  // its own records may come back
         // The list may now hold records that the object is about to replace, so it must copy them
         // before it lets the old ones go.
         s.GetQuoteSys()->SetAlterItems(items);
     },
     [](auto& s) {
         CPtrArray items;
         if (!s.GetQuoteSys()->GetAlterItems(&items))
             return CString("none");
         const auto* item = static_cast<AlterItem*>(items[0]);
         return item->name + " " + item->conditions[0];
     },
     "none", "预\"警 价>10"},
    {"information provider", [](auto& s) { s.GetInfo()->SetInfoProvider("别处"); },
     [](auto& s) {
         CString provider;
         s.GetInfo()->GetInfoProvider(&provider);
         return provider;
     },
     "特色资讯", "别处"},
    {"day reminder", [](auto& s) { s.GetInformation()->SetDayRemind(0); },
     [](auto& s) { return Both(s.GetInformation()->GetDayRemind(), s.GetInformation()->GetRequestIndexNum()); }, "1 30",
     "0 30"},
    {"stock selection", [](auto& s) { EXPECT_EQ(s.GetFormualCfg()->SetSelectTime("2024"), 1); },
     [](auto& s) {
         CString time;
         s.GetFormualCfg()->GetSelectTime(&time);
         return time;
     },
     "", "2024"},
    {"hide button", [](auto& s) { s.GetMiscellany()->SetClickHideButtonStatus("left_tree", "LN"); },
     [](auto& s) { return s.GetMiscellany()->GetClickHideButtonStatus("left_tree"); }, "", "LN"},
    {"update date", [](auto& s) { EXPECT_TRUE(s.GetMiscellany()->SetServerUpdateDate("a\"", "day", "5")); },
     [](auto& s) {
         CString day;
         s.GetMiscellany()->GetServerUpdateDate("a\"", "day", &day);
         return day;
     },
     "", "5"},
    {"trading program",
     [](auto& s) {
         CUIntArray cells;
         cells.Add(7);
         // Name, path and cell at one position belong together, so the three lists have equal
         // length. The default is then chosen by name from the list just stored.
         EXPECT_TRUE(s.GetMiscellany()->SetIndependentTradeList(2, List({"客户端"}), List({"c:\\x"}), cells));
         EXPECT_TRUE(s.GetMiscellany()->SetDefaultIndependentTrade(2, "客户端"));
     },
     [](auto& s) {
         // This starting text shows through if there is no default and the call leaves it alone,
         // as the before text expects.
         CString name = "none", path;
         int cell = 0;
         s.GetMiscellany()->GetDefaultIndependentTrade(2, &name, &path, &cell);
         return name + path;
     },
     "none", "客户端c:\\x"},
    {"status bar index",
     [](auto& s) {
         CStringArray pairs = List({"600000.SH.stock", "0"});
         EXPECT_EQ(s.GetScrollNews()->SetFirstListCodes(&pairs), 1);
         s.GetScrollNews()->SetScrollSpeed(40);
     },
     [](auto& s) {
         return Texts([&](auto* out) { s.GetScrollNews()->GetFirstListCodes(out); }) + " " +
                Texts([&](auto* out) { s.GetScrollNews()->GetSecondListCodes(out); }) + " " +
                std::to_string(s.GetScrollNews()->GetScrollSpeed());
     },
     "000001.SH.index 399001.SZ.index 80", "600000.SH.stock 399001.SZ.index 40"},
    {"switched-off events",
     [](auto& s) {
         CUIntArray ids;
         ids.Add(3);
         ids.Add(5);
         s.GetShortTermWizard()->SetSelectedEvents(&ids);
     },
     [](auto& s) {
         CUIntArray ids;
         s.GetShortTermWizard()->GetSelectedEvents(&ids);
         // The second id, 5 after the change, is read only if the list has entries; the empty list
         // before the change gives 0.
         return Both(static_cast<int>(ids.GetSize()), ids.IsEmpty() ? 0 : static_cast<int>(ids[1]));
     },
     "0 0", "2 5"},
    {"cost parameters",
     [](auto& s) {
         CArray<int> days;
         days.Add(15);
         const CStringArray params = List({"1", "2", "3", "4"});
         EXPECT_EQ(s.GetCostData()->SetCostData(&days, &days, &params), 4);
     },
     [](auto& s) {
         CArray<int> days, more;
         // Must run before the next line, as the call inside also fills days.
         const CString params = Texts([&](auto* out) { s.GetCostData()->GetCostData(&days, &more, out); });
         return params + "/" + std::to_string(days.GetSize());
     },
     "1 1.0/2", "1 2 3 4/1"},
    {"comment phrases", [](auto& s) { s.GetMemoData()->ModifyComment("值得关注", FALSE); },
     [](auto& s) { return Texts([&](auto* out) { s.GetMemoData()->GetCommentList(out); }); }, "机构买入 值得关注",
     "机构买入"},
    {"memos",
     [](auto& s) {
         // The first entry is the memo's key, and the reading returns the other seven. The line
         // break is a hard case, since an unescaped one in an XML attribute is read as a space.
         CStringArray memo = List({"m\"1", "2", "3", "600000", "5", "6", "7", "正文\n二"});
         s.GetMemoData()->AddMemoItem(&memo);
     },
     [](auto& s) { return Texts([&](auto* out) { s.GetMemoData()->GetMemoItem("m\"1", out); }); }, "",
     "2 3 600000 5 6 7 正文\n二"},
    {"drawn figure",
     [](auto& s) {
         CStringArray names = List({"x", "y"}), values = List({"1", "2"});
         s.GetKLineDrawToolGraph()->AddGraph("线", "我的线", "g1", &names, &values);
     },
     [](auto& s) {
         CStringArray names;
         return Texts([&](auto* out) { s.GetKLineDrawToolGraph()->GetGraphParams("g1", &names, out); });
     },
     "", "1 2"},
    {"several days",
     [](auto& s) {
         int type = 2, value = 5;
         s.GetKLineTab()->SetMultiDayLine(&type, &value);
     },
     [](auto& s) {
         // The current choice becomes type 2 with value 5, while the parameters of type 1 must
         // keep value 10 and maximum 1000.
         int type = 0, value = 0, max = 0;
         s.GetKLineTab()->GetCurMultiDayLine(&type, &value);
         short other = 1;
         int days = 0;
         s.GetKLineTab()->GetMultiDayLineParam(&other, &days, &max);
         return Both(type, value) + " " + Both(days, max);
     },
     "1 10 10 1000", "2 5 10 1000"},
    {"memo marks and limit ruler",
     [](auto& s) {
         // Two objects fed by the same default document change in one start, and neither may undo
         // the other's value.
         s.GetMemoData()->ShowMarks(FALSE);
         s.GetKLineTab()->SetLimitRuler(TRUE);
     },
     [](auto& s) { return Both(s.GetMemoData()->AreMarksShown(), s.GetKLineTab()->GetLimitRuler()); }, "1 0", "0 1"},
    {"gap display", [](auto& s) { s.GetKLineTab()->SetGapDisplay(1, TRUE); },
     [](auto& s) { return Both(s.GetKLineTab()->GetGapDisplay(0), s.GetKLineTab()->GetGapDisplay(1)); }, "0 0", "0 1"},
    {"clicks",
     [](auto& s) {
         // The option code contains hyphens, which must not be taken for separators when the map
         // is stored.
         ClickFrequencyMap clicks{{CodeInfo::FromText(0x1101, "600000"), 3},
                                  {CodeInfo::FromText(0x7400, "IO2106-C-5000"), 9}};
         EXPECT_EQ(s.GetKeyboardCfg()->SetClickFrequencies(&clicks), 1);
     },
     [](auto& s) {
         ClickFrequencyMap clicks;
         s.GetKeyboardCfg()->GetClickFrequencies(&clicks);
         return Both(clicks[CodeInfo::FromText(0x7400, "IO2106-C-5000")],
                     s.GetKeyboardCfg()->GetClickFrequencyThreshold());
     },
     "0 10", "9 10"},
    {"dock group",
     [](auto& s) {
         DockWndInfo window{"持仓", "dock_hold", 12, 1, "acc"};
         CArray<DockWndInfo*> windows;
         windows.Add(&window);
         s.GetDockMng()->SaveDockGroup("组", &windows);
         s.GetDockMng()->SetDefaultGroup("组");
         s.GetDockMng()->SetDockWndActiveGroup("dock_hold", 3, "");
     },
     [](auto& s) {
         CString key;
         s.GetDockMng()->GetDockWndAccountKey(&key, "dock_hold", "");
         // The key is checked by its length, which is 3 for acc; the first 3 is the active group.
         return Both(s.GetDockMng()->GetDockWndActiveGroup("dock_hold", ""), key.GetLength());
     },
     "0 0", "3 3"},
    {"docked window that no group has",
     [](auto& s) {
         // No saved group contains this window, yet both calls must succeed and be remembered.
         EXPECT_EQ(s.GetDockMng()->SetDockWndActiveGroup("information", 2, ""), 1);
         EXPECT_EQ(s.GetDockMng()->SetDockWndAccountKey("information", "acc", ""), 1);
     },
     [](auto& s) {
         CString key;
         s.GetDockMng()->GetDockWndAccountKey(&key, "information", "");
         return Both(s.GetDockMng()->GetDockWndActiveGroup("information", ""), key.GetLength());
     },
     "0 0", "2 3"},
    {"code mark",
     [](auto& s) {
         QxCodeMark mark;
         mark.type = -1;
         strcpy(mark.code, "600000.SH.stock");
         // Leading spaces, doubled spaces and the line break must survive, though XML handling can
         // easily trim or fold them.
         mark.text = "  两  格\n行";
         s.GetUserDataCfg()->SetCodeMark(&mark);
     },
     [](auto& s) {
         const QxCodeMark* mark = s.GetUserDataCfg()->GetCodeMark("600000.SH.stock");
         return mark ? mark->text : CString("none");
     },
     "none", "  两  格\n行"},
    {"feature guide", [](auto& s) { s.GetGuidingSetting()->SetShowCorner(0); },
     [](auto& s) { return Both(s.GetGuidingSetting()->GetShowCorner(), s.GetGuidingSetting()->GetShowGuid()); }, "1 1",
     "0 1"},
    {"option columns",
     [](auto& s) {
         s.GetOptionMonitorCfg()->AddColumn(9);
         // The parameters are changed through a pointer and not by a setter, so Save is called
         // explicitly. TRUE and FALSE pick separate sets: one becomes 0.25, the other stays at
         // 0.3.
         s.GetOptionMonitorCfg()->GetReportParams(TRUE)->Volatility = "0.25";
         s.GetOptionMonitorCfg()->Save();
     },
     [](auto& s) {
         // Position 1 does not exist before the change and is answered with -1.
         return Both(s.GetOptionMonitorCfg()->GetColumnCount(), s.GetOptionMonitorCfg()->GetColumnId(1)) + " " +
                s.GetOptionMonitorCfg()->GetReportParams(TRUE)->Volatility + " " +
                s.GetOptionMonitorCfg()->GetReportParams(FALSE)->Volatility;
     },
     "1 -1 0.3 0.3", "2 9 0.25 0.3"},
};

// GoogleTest finds this function by its name and argument and uses it to print a parameter;
// otherwise it would print the bytes of the struct.
void PrintTo(const RoundTrip& trip, std::ostream* out) {
    *out << trip.name;
}

class SettingsRoundTrip : public TestInstallation, public testing::WithParamInterface<RoundTrip> {
protected:
    // Plays a start with a login. The restart comes first, so the account is taken up by the new
    // run and not by the one before.
    void StartAndLogIn(const char* account) {
        NextStart();
        Settings().GetQuoteSys()->GetExitNotify();  // the program's own settings are read before the login
        static_cast<ISettingsFiles*>(GetServiceObject("SettingsFiles", nullptr))->TakeUpAccount(account);
    }
};

TEST_P(SettingsRoundTrip, AChangeIsFoundAtTheNextStartByItsAccountOnly) {
    // The version number 1 is the second figure that the exit question trip reads.
    Install("system/lmrconfig/KZRSystem.xml", "<QxSystem><version_config version='1'/></QxSystem>");
    Install("system/lmrsetting/GuidingSetting.xml", "<Feature><VQCYQ showCorner='1' showGuid='1'/></Feature>");
    Default(
        3023,
        "<QxSystem><ExitNotify value='1'/><Welcome NotShow='1' NotShowToday='0'/><SysHotKey><Item id='1' code='13'/>"
        "<Item id='4' code='68'/></SysHotKey></QxSystem><Infomation><InfoProvider value='特色资讯'/></Infomation>"
        "<Miscellany><IndependentTrade><List/></IndependentTrade></Miscellany><ScrollNews><Status><stockUserInfo>"
        "<FirstList><stock code='000001.SH.index'/></FirstList><SecondList><stock code='399001.SZ.index'/>"
        "</SecondList></stockUserInfo></Status><ScrollNewsBar><ScrollSpeed value='80'/></ScrollNewsBar></ScrollNews>"
        "<ShortTermWizard/>");
    Default(3095,
            "<CostData><HuoYanShanData><Day value='10'/><Day value='20'/></HuoYanShanData><SetData><Param value='1'/>"
            "<Param value='1.0'/></SetData></CostData><MemoData><CommentList><Comment name='机构买入'/>"
            "<Comment name='值得关注'/></CommentList><Memo/></MemoData><GraphData/><MultiDayLine type='1'>"
            "<Param type='1' value='10' max_value='1000'/><Param type='2' value='2' max_value='0'/></MultiDayLine>");
    Default(3042, "<KeyboardStockClickFrequency threshold='10'/>");
    Default(3150, "<DayRemind value='1'/><RequestIndexNum value='30'/>");
    Default(3159,
            "<object_table><table_columns><column id='1'/></table_columns></object_table><t_report_table>"
            "<table_columns/></t_report_table><t_report_params_left/><t_report_params_right/>");
    // Kept to show later that a user's change goes elsewhere and leaves the installed file as it
    // was.
    const std::string installed = files::Read("system/lmrconfig/KZRSystem.xml");

    const RoundTrip& trip = GetParam();
    EXPECT_EQ(trip.read(Settings()), CString(trip.before));
    trip.change(Settings());
    // Read before the restart too, so a change that is stored but not applied at once is caught.
    EXPECT_EQ(trip.read(Settings()), CString(trip.after));
    NextStart();
    EXPECT_EQ(trip.read(Settings()), CString(trip.after));
    EXPECT_EQ(files::Read("system/lmrconfig/KZRSystem.xml"), installed);

    // The change was made without an account. The first account to log in takes it over, the other
    // sees the defaults, and the first must find it again on its return.
    for (const char* account : {"first", "other", "first"}) {
        StartAndLogIn(account);
        EXPECT_EQ(trip.read(Settings()), CString(account[0] == 'f' ? trip.after : trip.before)) << account;
    }
}

INSTANTIATE_TEST_SUITE_P(, SettingsRoundTrip, testing::ValuesIn(c_trips), [](const auto& test) {
    CString name = test.param.name;
    // GoogleTest allows letters, digits and underscores in these names, so "switched-off events"
    // becomes switched_off_events.
    name.Replace(" ", "_");
    name.Replace("-", "_");
    return name.Str();
});

}  // namespace
