#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "outside/promptix/DlgAnnouncePageMgr.h"
#include "outside/sharedon/ImageHelper.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// Shows the page here while `user` sits before it.
void Show(const common::AnnouncePage& page, const std::function<void(HWND)>& user) {
    std::thread person([&] {
        const HWND dialog = GetAncestor(hand::WaitForText("公告", 20000), GA_ROOT);  // a text in it says so too
        EXPECT_TRUE(hand::WaitUntil([&] { return GetForegroundWindow() == dialog; }, 20000));
        hand::Settle();  // it has its place and its focus
        user(dialog);
    });
    CDlgAnnouncePageMgr::ShowDlg(page);
    person.join();
}

// A red picture of 300 x 200.
std::string RedPicture() {
    CxImage picture(300, 200);
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateBitmap(300, 200, 1, 32, nullptr);
    SelectObject(dc, bitmap);
    const RECT all{0, 0, 300, 200};
    FillRect(dc, &all, CreateSolidBrush(RGB(255, 0, 0)));
    DeleteDC(dc);
    picture.CreateFromHBITMAP(bitmap);
    std::string file;
    picture.Encode(file, CXIMAGE_FORMAT_PNG);
    return file;
}

}  // namespace

TEST(CImageHelper, ReplacesAFileByPicturesOnly) {
    TemporaryInstallation folder;
    const std::string picture = RedPicture();
    StandInWebServer server([&](const WebRequest& request) {
        return StandInWebServer::Answer{request.path == "/a.png" ? picture : "<html>"};
    });
    EXPECT_TRUE(CImageHelper::LoadImageFromUrl(server.Address("/a.png"), "a.png"));
    EXPECT_FALSE(CImageHelper::LoadImageFromUrl(server.Address("/b.png"), "a.png"));
    EXPECT_FALSE(CImageHelper::LoadImageFromUrl("a.png", "b.png"));
    const auto read = CImageHelper::LoadImageFromUrl("a.png");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetWidth(), 300);
    EXPECT_FALSE(CImageHelper::LoadImageFromUrl("none.png"));
}

TEST(CDlgAnnouncePageMgr, ShowsAPageOnceInARun) {
    const std::string picture = RedPicture();
    StandInWebServer server([&](const WebRequest&) { return StandInWebServer::Answer{picture}; });
    const common::AnnouncePage page{1, 1, server.Address("/a.png")};
    Show(page, [](HWND dialog) {
        RECT client;
        GetClientRect(dialog, &client);
        EXPECT_EQ(client.right, 300);
        EXPECT_EQ(client.bottom, 200);
        EXPECT_EQ(hand::PixelAt(dialog, {150, 100}), RGB(255, 0, 0));
        hand::Key(VK_ESCAPE);
    });
    CDlgAnnouncePageMgr::ShowDlg(page);  // returns at once
}

TEST(CDlgAnnouncePageMgr, APageThatMayNotBeClosedEndsTheProgram) {
    Show({1, 0, "http://127.0.0.1:1/none.png"}, [](HWND dialog) {
        EXPECT_TRUE(hand::FindText("公告加载失败"));
        hand::Key(VK_ESCAPE);
        EXPECT_TRUE(IsWindow(dialog));
        if (const char* folder = getenv("PICTURES"))
            hand::SavePicture(dialog, std::string(folder) + "/announce.png");
        hand::Click(hand::FindChild(dialog, IDABORT));
    });
}
