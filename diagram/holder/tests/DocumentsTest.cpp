#include "diagram/holder/DiagramFactory.h"
#include "diagram/holder/LayoutDocuments.h"
#include "diagram/holder/RegionSize.h"
#include "diagram/holder/tests/Stage.h"

namespace {

struct DivideCase {
    int total;
    RegionSize first, second;
    int extent;
};
class DivideExtentOf : public testing::TestWithParam<DivideCase> {};

TEST_P(DivideExtentOf, TwoRegions) {
    EXPECT_EQ(DivideExtent(GetParam().total, GetParam().first, GetParam().second), GetParam().extent);
}
INSTANTIATE_TEST_SUITE_P(, DivideExtentOf,
                         testing::Values(DivideCase{401, {0.5}, {}, 200}, DivideCase{500, {600}, {}, 500},
                                         DivideCase{400, {}, {}, 0}, DivideCase{400, {}, {150}, 250},
                                         DivideCase{400, {}, {0.25}, 300}, DivideCase{400, {0.5, 250}, {}, 250},
                                         DivideCase{400, {0.5, 0, 120}, {}, 120}, DivideCase{400, {300}, {0, 150}, 250},
                                         DivideCase{400, {100}, {0, 0, 0.5}, 200}, DivideCase{100, {}, {270}, 0},
                                         DivideCase{401, {33.0 / 401}, {}, 33}));

class Documents : public Stage {
protected:
    void Load(const std::string& pages, const std::string& rest) {
        Pages(pages, rest);
        LoadLayoutDocuments();
    }
    void TearDown() override { ReleaseLayoutDocuments(); }
    std::string Children(const char* path) {
        TiXmlDocument page;
        if (!BuildLayoutDocument(path, page))
            return "none";
        std::string names;
        for (auto* child = page.RootElement()->FirstChildElement(); child; child = child->NextSiblingElement())
            names += child->ValueStr() + " ";
        return names;
    }
};

TEST_F(Documents, APageExistsWithTheModulesOfItsDiagrams) {
    const auto page = [](const std::string& name, const std::string& location) {
        return "<" + name + "><DiagramLayout><Node><Diagram location='" + location + "'/></Node></DiagramLayout></" +
               name + ">";
    };
    Pages(page("Whole", "Settara.Any") + page("Torn", "Nobody.Any") + "<Lost template='Nobody'/>", "");
    const std::set<std::string> pages = ListPages();
    EXPECT_TRUE(pages.contains("Whole"));
    for (const char* missing : {"Torn", "Lost", "Index"})
        EXPECT_FALSE(pages.contains(missing)) << missing;
}

TEST_F(Documents, ReusePagesThroughTemplates) {
    Load("<One template=\"Two\"><Own/></One><Lost template=\"Nobody\"/><Loop template=\"Loop\"/>",
         "<Template><Two><A/><B/></Two><Loop template=\"Loop\"/></Template>");
    EXPECT_EQ(Children("default/Public/One"), "A B ");
    for (const char* path : {"default/Public/Lost", "default/Public/Loop", "default/Public/one", "", "/"})
        EXPECT_EQ(Children(path), "none") << path;
}

TEST_F(Documents, GiveEachKindOfSecurityItsPage) {
    using namespace common;
    Load("<Index><Chart/></Index>", "");
    const struct {
        const char* view;
        CodeID code;
        const char* path;
    } cases[] = {
        {"Chart", {TYPE_INDEX, MARKET_SH, ""}, "default/Public/Chart"},
        {"Chart", {TYPE_STOCK, MARKET_SH, "600000"}, "default/Public/Chart"},
        {"Chart", {TYPE_FUND, MARKET_SH, "510050"}, "default/Securities/Chart"},
        {"Chart", {TYPE_BOND, MARKET_SH, "010107"}, "default/Securities/Chart"},
        {"Chart", {TYPE_BLOCK, MARKET_OTHER, "999001"}, "default/BlockDetail/Chart"},
        {"Chart", {TYPE_INDEX, MARKET_EX, "1"}, "default/KSV/Chart"},
        {"Chart", {TYPE_INDEX, MARKET_SH, "000001"}, "default/Public/Index/Chart"},
        {"Other", {TYPE_INDEX, MARKET_SH, "000001"}, "default/Public/Other"},
    };
    for (const auto& one : cases)
        EXPECT_EQ(BuildLayoutPath(one.view, one.code), one.path);
}

// The program's own document, behind that of the installation.
TEST_F(Documents, OpenTheChartPagesOfEveryKindOfSecurity) {
    Load("", "");
    for (const char* kind : {"Public", "Securities", "BlockDetail", "KSV"}) {
        for (const char* page : {"/FenShiChart", "/TechAnalysis"})
            EXPECT_EQ(Children((std::string("default/") + kind + page).c_str()), "Tab DiagramLayout ") << kind << page;
    }
}

TEST_F(Documents, TheFactoryReleasesASharedDiagramWithItsLastHolder) {
    CDiagramFactory& factory = CDiagramFactory::Get();
    int created = -1;
    IDrawBase* shared = factory.CreateDiagram("Trial.Red", TRUE, &created);
    ASSERT_TRUE(shared);
    EXPECT_EQ(created, 1);
    EXPECT_FALSE(shared->IsExclusive());
    EXPECT_EQ(factory.CreateDiagram("Elsewhere.Red", TRUE, &created), shared);  // known by the diagram's name alone
    EXPECT_EQ(created, 0);
    IDrawBase* own = factory.CreateDiagram("Trial.Red", FALSE, &created);
    EXPECT_NE(own, shared);
    EXPECT_EQ(created, 1);
    created = 5;
    for (const char* unknown : {"Trial.Nobody", "Missing.Red2", "Red2", ""})
        EXPECT_EQ(factory.CreateDiagram(unknown, FALSE, &created), nullptr) << unknown;
    EXPECT_EQ(created, 5);
    EXPECT_EQ(factory.ReleaseDiagram(own), 1);
    EXPECT_EQ(factory.ReleaseDiagram(shared), 1);
    EXPECT_EQ(trial::Living(), 1);
    EXPECT_EQ(factory.ReleaseDiagram(shared), 1);
    EXPECT_EQ(trial::Living(), 0);
    EXPECT_EQ(factory.ReleaseDiagram(nullptr), 0);
}

}  // namespace
