/*
 * Shows a page from a local web server in a pop-up and follows what its script calls lead to in
 * the main window. The page makes three calls as soon as it loads, and the test compares the noted
 * messages as one string, so their order counts too.
 */
#include <filesystem>

#include "outside/sharedon/tests/StandIn.h"
#include "tools/tests/Fixture.h"

TEST_F(Tools, APageInAPopUpLeadsToSecuritiesAndStaysWhenItIsMaximised) {
    std::error_code isThere;
    // Puts the web library where the installation expects it. With an error code as its last
    // argument the call does not throw when the link exists from an earlier run.
    std::filesystem::create_symlink(VELMORA_INSTALLATION "/bin/PlatformWeb.so",
                                    std::string(getenv("VELMORA_BIN")) + "/PlatformWeb.so", isThere);
    const StandInWebServer server([](const WebRequest&) {
        return StandInWebServer::Answer{"<script>ChangeCode('600000', 4353); OpenMyFavorShare(); OpenQuotes()</script>",
                                        "200 OK\r\nContent-Type: text/html"};
    });
    service.ShowWebPopup(server.Address("/").c_str(), "浦发银行", CRect(0, 0, 600, 450));
    const HWND popup = Window("浦发银行");
    // This layout belongs to the last of the three calls, so once it is noted the other two are
    // there as well.
    EXPECT_TRUE(hand::WaitUntil([&] { return program.notes.find("StockAndInfo") != std::string::npos; }, c_patience));
    EXPECT_EQ(Gbk(program.TakeNotes()),
              "send 10003 diagram_msg_id=1005 code=600000.SH.stock active_quote=1; panel quote_diagram 1; "
              "post 10003 diagram_layout_name=QuoteReport diagram_msg_id=1002 block_name=自选股 "
              "default_sort_flag=FALSE; post 10003 diagram_layout_name=StockAndInfo; ");
    PostMessage(popup, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
    hand::Settle();
    EXPECT_TRUE(IsZoomed(popup));
}
