/*
 * Tests the arithmetic of the dock tree without any windows. Insert splits the room of a node and
 * gives a pane a side of it, and Arrange then computes the rectangles that the checks read. A
 * change to the tree or to the two sets shows up only after the next Arrange.
 */
#include <gmock/gmock.h>

#include <array>
#include <set>

#include "platform/mfc/DockTree.h"

namespace {

using Box = std::array<int, 4>;  // left, top, right, bottom: printed when a test fails
Box BoxOf(const CRect& rect) {
    return {rect.left, rect.top, rect.right, rect.bottom};
}

// Panes are only names here: the tree never looks into them.
CDockablePane* Pane(int number) {
    return reinterpret_cast<CDockablePane*>(static_cast<intptr_t>(number));
}

class DockTreeTest : public testing::Test {
protected:
    // The first function tells whether a pane is seen, the second whether a divider stands beside
    // it; 2 is the divider's width. Both look into the sets at the time of the call.
    void Arrange() {
        tree.Arrange(CRect(0, 0, 1000, 600), {[&](const CDockablePane& pane) { return !hidden.contains(&pane); },
                                              [&](const CDockablePane& pane) { return !fixed.contains(&pane); }, 2});
    }
    // The pane must be in the tree, as the result of Find is not checked for null.
    Box Of(int pane) { return BoxOf(tree.Find(Pane(pane))->rect); }

    DockTree tree;
    std::set<const CDockablePane*> hidden, fixed;
};

TEST_F(DockTreeTest, TheFirstPaneOfASideHasItWhole) {
    // Each pane is cut from what the earlier ones left. Pane 1 is fixed and has no divider, so the
    // rest starts at 50. Pane 2 ends at 200 and its divider at 202, where pane 3 begins; the
    // middle ends at 498, two above pane 3.
    tree.Insert(Pane(1), tree.Middle(), CBRS_ALIGN_TOP, 50);
    tree.Insert(Pane(2), tree.Middle(), CBRS_ALIGN_LEFT, 200);
    tree.Insert(Pane(3), tree.Middle(), CBRS_ALIGN_BOTTOM, 100);
    fixed = {Pane(1)};
    Arrange();
    EXPECT_EQ(Of(1), (Box{0, 0, 1000, 50}));
    EXPECT_EQ(Of(2), (Box{0, 50, 200, 600}));
    EXPECT_EQ(Of(3), (Box{202, 500, 1000, 600}));
    EXPECT_EQ(BoxOf(tree.Middle().rect), (Box{202, 50, 1000, 498}));
}

TEST_F(DockTreeTest, HiddenPanesLeaveNoGapAndComeBack) {
    tree.Insert(Pane(1), tree.Middle(), CBRS_ALIGN_RIGHT, 300);
    Arrange();
    EXPECT_EQ(BoxOf(tree.Middle().rect), (Box{0, 0, 698, 600}));
    hidden = {Pane(1)};
    Arrange();
    EXPECT_EQ(BoxOf(tree.Middle().rect), (Box{0, 0, 1000, 600}));
    hidden.clear();
    Arrange();
    EXPECT_EQ(Of(1), (Box{700, 0, 1000, 600}));
}

TEST_F(DockTreeTest, RemovingAPaneGivesItsRoomToTheNeighbour) {
    tree.Insert(Pane(1), tree.Middle(), CBRS_ALIGN_LEFT, 200);
    // Inserted beside pane 1 and not the middle, it shares that column: 600 less 150 puts it at
    // 450, and the divider ends pane 1 at 448.
    tree.Insert(Pane(2), *tree.Find(Pane(1)), CBRS_ALIGN_BOTTOM, 150);
    Arrange();
    EXPECT_EQ(Of(1), (Box{0, 0, 200, 448}));
    EXPECT_EQ(Of(2), (Box{0, 450, 200, 600}));
    int ended = 0;
    tree.Remove(*tree.Find(Pane(1)), [&](DockNode&) { ended++; });
    Arrange();
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(Of(2), (Box{0, 0, 200, 600}));
    EXPECT_EQ(tree.Find(Pane(1)), nullptr);
}

TEST_F(DockTreeTest, ASmallFrameSqueezesThePanesNotTheirSizes) {
    tree.Insert(Pane(1), tree.Middle(), CBRS_ALIGN_LEFT, 400);
    tree.Arrange(CRect(0, 0, 300, 100), {[](auto&) { return true; }, [](auto&) { return true; }, 2});
    // The pane wants 400 of 300. It gets 278, which with the divider leaves 20 for the middle. The
    // wanted 400 is kept and returns with the larger frame.
    EXPECT_EQ(Of(1)[2], 278);
    Arrange();
    EXPECT_EQ(Of(1)[2], 400);
}

}  // namespace
