/*
 * Checks that stored chart settings follow a formula that is renamed, deleted or given another
 * style. The pane test writes a layout from one line of text, calls FollowInStoredPanes and reads
 * the settings back into the same notation, so that whole layouts are compared as strings. The
 * other test saves tabs and templates, renames a formula and loads them again.
 */
#include "formula/service/ChartLists.h"

#include <gtest/gtest.h>

#include "config/FindSettings.h"
#include "config/KLinePosition.h"
#include "config/KLineTab.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int BARS = 2;  // the kind of chart

class ChartLists : public testing::Test {
protected:
    // "prices A 0.600 B": the names of each pane, and between them the dividing lines.
    void Store(const std::string& panes) {
        CStringArray names;
        bool isFirst = true;
        // The added "0." is an end mark. Names are stored when a dividing line comes, so without
        // it the last pane would be lost; it is no ratio and is not stored as one.
        for (const std::string& word : text::Split(panes + " 0.", " ")) {
            if (!word.starts_with("0.")) {
                names.Add(word.c_str());
                continue;
            }
            position.SetPaneNames(BARS, &names, isFirst, FALSE);
            if (word != "0.")
                position.AddPaneRatio(BARS, std::stof(word));
            names.RemoveAll();
            isFirst = false;
        }
    }
    std::string Stored() {
        CString panes;
        // The 1 stands for the top pane, which has no line above it. The stored ratios follow
        // until one is not positive.
        for (float line = 1; line > 0; line = position.GetNextPaneRatio(BARS)) {
            if (line < 1)
                panes.AppendFormat("%.3f ", line);
            CStringArray names;
            position.GetPaneNames(BARS, &names, line == 1);
            for (const CString& name : names)
                panes += name + " ";
        }
        return panes.Str();
    }

    TemporaryInstallation installation;
    IQXKLinePosition& position = *FindSettings(&IQXInterfaceMng::GetKLinePosition);
};

TEST_F(ChartLists, StoredPanesFollowAChangedFormula) {
    // If OLD was alone in its pane, the line above goes with it: 0.600 is dropped and K MA reaches
    // down to 0.800. If OLD leaves the main pane, it gets a new pane at the bottom from 0.750, and
    // the existing line moves up by the same factor, 0.6 * 0.75 = 0.45.
    const struct {
        const char *stored, *newName;
        DWORD flags, changes;
        const char* expected;
    } cases[] = {
        {"K MA 0.600 OLD 0.800 VOL", "NEW", PROPERTY_SUB_CHART, CHANGE_NAME, "K MA 0.600 NEW 0.800 VOL "},
        {"K MA 0.600 OLD 0.800 VOL", "OLD", PROPERTY_SUB_CHART, CHANGE_DELETED, "K MA 0.800 VOL "},
        {"K MA 0.600 VOL 0.800 OLD", "OLD", PROPERTY_SUB_CHART, CHANGE_DELETED, "K MA 0.600 VOL "},
        {"K MA 0.600 VOL OLD", "OLD", PROPERTY_SUB_CHART, CHANGE_DELETED, "K MA 0.600 VOL "},
        {"K OLD 0.600 VOL", "OLD", PROPERTY_MAIN_CHART, CHANGE_DELETED, "K 0.600 VOL "},
        {"K OLD 0.600 VOL", "OLD", PROPERTY_SUB_CHART, CHANGE_STYLE, "K 0.450 VOL 0.750 OLD "},
        {"K MA OLD 0.600 VOL", "OLD", PROPERTY_SUB_CHART, CHANGE_STYLE, "K MA OLD 0.600 VOL "},
    };
    for (const auto& [stored, newName, flags, changes, expected] : cases) {
        Store(stored);
        ExpPropery formula;
        formula.name = newName;
        formula.indexType = INDEX_TECHNICAL;
        formula.flags = flags;
        FollowInStoredPanes("OLD", formula, changes);
        EXPECT_EQ(Stored(), expected) << stored;
    }
}

TEST_F(ChartLists, TabsAndTemplatesTakeTheNewName) {
    IQxKLineTab& lists = *FindSettings(&IQXInterfaceMng::GetKLineTab);
    EXPECT_FALSE(RenameInChartLists("MACD", "NEW")) << "the client's own lists";
    TechIndex tab{"OLD", "OLD", "OLD", INDEX_TECHNICAL};
    // OLDER begins with the name sought and must stay as it is: whole names are replaced, not runs
    // of letters.
    TechTemplete templete{"Mine", "VOL,1:OLD,1:OLDER,1"};
    CArray<TechIndex*> tabs;
    CArray<TechTemplete*> templetes;
    tabs.Add(&tab);
    templetes.Add(&templete);
    lists.SaveIndexGroup(0, BARS, &tabs);
    lists.SaveTempletes(0, BARS, &templetes);
    RenameInChartLists("OLD", "NEW");
    // Emptied so that the pointers checked below come from the lists and not from the locals saved
    // above.
    tabs.RemoveAll();
    templetes.RemoveAll();
    lists.GetIndexInfo(0, BARS, &tabs);
    lists.GetTemplete(0, BARS, &templetes);
    ASSERT_EQ(tabs.GetSize(), 1);
    EXPECT_STREQ(tabs[0]->m_szName, "NEW");
    EXPECT_STREQ(tabs[0]->m_szShowName, "NEW");
    // The template is looked for at the end, as others may stand before it. The size is checked
    // first, or the index could be -1.
    ASSERT_GE(templetes.GetSize(), 1);
    EXPECT_STREQ(templetes[templetes.GetSize() - 1]->m_szDefaultIndex, "VOL,1:NEW,1:OLDER,1");
}

}  // namespace
