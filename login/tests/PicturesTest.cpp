/*
 * Takes three login dialogs through the same simulated input and saves four pictures of each, such
 * as t1.png to t4.png. It checks nothing itself.
 */
#include "login/DlgLoginSorvane.h"
#include "login/DlgLoginTESMIR.h"
#include "login/tests/LoginFixture.h"

class Pictures : public LoginTest {};
struct Scan : CDlgLoginTESMIR {
    bool OffersScan() const override { return true; }
};
TEST_F(Pictures, All) {
    const auto look = [](CDlgLogin& dialog, std::string name) {
        hand::Meanwhile([&] {
            // Read in here because the window exists only once DoModal runs.
            const HWND w = dialog.m_hWnd;
            hand::SavePicture(w, "/tmp/login/" + name + "1.png");
            hand::Type("13800000000");
            hand::Key(VK_RETURN);
            hand::Type("velmora");
            hand::Settle();
            hand::SavePicture(w, "/tmp/login/" + name + "2.png");
            // A dialog without this child skips the click, and the picture is taken all the same.
            if (HWND tab = hand::FindChild(w, 6140))
                hand::Click(tab);
            hand::SavePicture(w, "/tmp/login/" + name + "3.png");
            if (HWND tab = hand::FindChild(w, 6141))
                hand::Click(tab);
            hand::SavePicture(w, "/tmp/login/" + name + "4.png");
            // This has to close the dialog, since DoModal blocks until then.
            hand::Click(hand::FindChild(w, 2));
        });
        dialog.DoModal();
        hand::Settle();
    };
    CDlgLoginTESMIR a;
    look(a, "t");
    Scan c;
    look(c, "c");
    CDlgLoginSorvane b;
    look(b, "s");
}
