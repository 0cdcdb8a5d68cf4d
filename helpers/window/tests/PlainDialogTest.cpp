#include "helpers/window/PlainDialog.h"

#include <gtest/gtest.h>

namespace {

constexpr DialogItem c_items[] = {item::Button("关闭", IDCANCEL, 7, 7)};
constexpr DialogTemplate c_template{"Plain dialog test", 0, 0, 100, 60, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), 4711, c_template);

}  // namespace

TEST(PlainDialog, OpensInTheMiddleOfItsOwnerAlsoWhenThatHasMoved) {
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 800, 600), nullptr, 0);
    CPlainDialog dialog(4711);
    CRect first, second;
    dialog.ShowModeless(&owner);
    dialog.GetWindowRect(&first);
    dialog.ShowWindow(SW_HIDE);
    owner.MoveWindow(900, 300, 800, 600);
    dialog.ShowModeless(&owner);
    dialog.GetWindowRect(&second);
    EXPECT_EQ(second, first + CPoint(900, 300));

    dialog.ShowWindow(SW_HIDE);
    dialog.SetWindowPos(nullptr, 950, 350, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    dialog.ShowModeless(&owner);
    dialog.GetWindowRect(&second);
    EXPECT_EQ(second.TopLeft(), CPoint(950, 350)) << "it stays where the user has put it";
    dialog.DestroyWindow();
    owner.DestroyWindow();
}
