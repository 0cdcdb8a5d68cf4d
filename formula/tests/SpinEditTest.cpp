/*
 * Checks number entry from the rules up to the window: which keystrokes a range lets through, how
 * typed text is tidied, and how a real spin edit behaves under mouse and keyboard. The window test
 * needs an owner, since the edit reports each new value to it by message.
 */
#include "formula/dialogs/SpinEditWnd.h"

#include <gtest/gtest.h>

#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"

namespace {

TEST(NumberRange, TakesOnlyWhatCanBeMeant) {
    NumberRange range;
    range.min = 2;
    range.max = 100;
    EXPECT_TRUE(range.AcceptsTyped("", 0, '1')) << "below the minimum, but it may become 12";
    EXPECT_TRUE(range.AcceptsTyped("", 0, '5'));
    EXPECT_TRUE(range.AcceptsTyped("5", 1, '.'));
    // A second point is refused, and so are a third decimal and a digit that would make 555, above
    // the maximum of 100.
    EXPECT_FALSE(range.AcceptsTyped("5.5", 3, '.'));
    EXPECT_FALSE(range.AcceptsTyped("5.55", 4, '5'));
    EXPECT_FALSE(range.AcceptsTyped("55", 2, '5'));
    EXPECT_FALSE(range.AcceptsTyped("", 0, '-'));
    EXPECT_FALSE(range.AcceptsTyped("5", 1, 'e'));
    EXPECT_TRUE(range.AcceptsTyped("5", 1, '\b'));
    EXPECT_TRUE(range.AcceptsTyped("5", 1, 'A' - '@')) << "Ctrl+A selects all";
    // Fit clamps to the nearer limit; with wraps set, passing the maximum leads to the minimum.
    EXPECT_EQ(range.Fit(101), 100);
    range.wraps = true;
    EXPECT_EQ(range.Fit(101), 2);
    EXPECT_EQ(range.Format(7), "7.00");
}

TEST(NumberRange, TidiesWhatWasTyped) {
    EXPECT_EQ(TidyNumber("007"), "7");
    EXPECT_EQ(TidyNumber("5."), "5");
    EXPECT_EQ(TidyNumber(".5"), "0.5");
    EXPECT_EQ(TidyNumber("000"), "0");
    EXPECT_EQ(TidyNumber("10"), "10");
    EXPECT_EQ(TidyNumber("1,000"), "1000");
    // Empty text stays empty and does not become 0, so it can be told from a typed zero.
    EXPECT_EQ(TidyNumber(""), "");
}

// The window around the spin edit, which hears of each new value.
class CValueListener : public CWnd {
public:
    int changes = 0;
    CString name;

protected:
    LRESULT OnValue(WPARAM text, LPARAM) {
        ++changes;
        // Copied, because the pointer is the sender's; it leads to the edit's name, not to its
        // text.
        name = *reinterpret_cast<const CString*>(text);
        return 1;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CValueListener, CWnd)
ON_MESSAGE(CSpinEditWnd::WM_VALUE_CHANGED, OnValue)
END_MESSAGE_MAP()

TEST(SpinEdit, IsTypedIntoAndStepped) {
    CValueListener owner;
    owner.CreateEx(0, nullptr, "owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    CSpinEditWnd edit;
    ASSERT_TRUE(edit.Create(&owner, CRect(10, 10, 90, 34), 1));
    edit.SetName("Param#1");
    edit.SetParam(2, 100, 12, 1, 0);
    edit.ShowWindow(SW_SHOW);
    hand::Settle();
    // Setting up may have reported values already; only those from typing are to count.
    owner.changes = 0;

    hand::Click(edit.GetSafeHwnd(), {20, 10});
    // The letter is dropped, and the digits replace the old value.
    hand::Type("a26");
    EXPECT_EQ(edit.GetValue(), 26) << "in place of 12";
    hand::Key('A', MK_CONTROL);
    hand::Type("26");
    EXPECT_EQ(edit.GetValue(), 26);
    EXPECT_GT(owner.changes, 0);
    EXPECT_EQ(owner.name, "Param#1");
    // The edit is 80 wide and 24 high, so this point is at its right edge in the upper half.
    hand::Click(edit.GetSafeHwnd(), {72, 5});
    EXPECT_EQ(edit.GetValue(), 27) << "the upper arrow";
    hand::Key('A', MK_CONTROL);
    hand::Type("３５");
    EXPECT_EQ(edit.GetValue(), 35) << "as an input method writes it";
    hand::Key('A', MK_CONTROL);
    hand::Key(VK_BACK);
    // Losing the focus ends the entry. Left empty, it returns to 35 and not to the minimum of 2.
    owner.SetFocus();
    EXPECT_EQ(edit.GetValue(), 35) << "an empty one is not the least one";
    edit.SetValue(500);
    EXPECT_EQ(edit.GetValue(), 100);
    owner.DestroyWindow();
}

}  // namespace
