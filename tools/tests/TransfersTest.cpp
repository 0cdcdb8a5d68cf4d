/*
 * Exercises bar files, the download window, broker names and tiles, block lists compared with a
 * server, and a small HTTP client. Tests on the Tools fixture reach windows through its service
 * and simulated input, while the plain ones call functions directly. The trading-hours test
 * changes a settings file, so it reloads after writing and again after deleting it. The HTTP test
 * plays the server itself on a loopback socket.
 */
#include <arpa/inet.h>
#include <poll.h>
#include <tinyxml.h>
#include <unistd.h>

#include <thread>

#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/history/QXDownloadData.h"
#include "tools/brokers/Tiles.h"
#include "tools/history/BarFile.h"
#include "tools/net/RawHttp.h"
#include "tools/tests/Fixture.h"
#include "tools/userdata/BlockTransfer.h"

TEST_F(Tools, ABarTakesThePlaceOfTheOneOfItsTime) {
    const std::string file = "bin/lmrdata/x.txt";
    // Date and time share one number whose last nine digits are HHMMSSmmm, so 150000000 is 15:00.
    // Prices are in thousandths: 1255 is written as 1.255.
    const auto bar = [](uint64_t day, double close) {
        return common::KlineBar{day * 1000000000 + 150000000, 1000, 2000, 500, close, 7, 8.5};
    };
    EXPECT_EQ(barfile::Merge(file, {}), 0);
    EXPECT_FALSE(files::Exists(file));
    // Merge counts bars that are new or differ: both here, then only the 19th, whose close goes
    // from 1000 to 1255.
    EXPECT_EQ(barfile::Merge(file, {bar(20240618, 1000), bar(20240619, 1000)}), 2);
    EXPECT_EQ(barfile::Merge(file, {bar(20240618, 1000), bar(20240619, 1255)}), 1);
    EXPECT_EQ(files::Read(file),
              "202406181500\t1.000\t2.000\t0.500\t1.000\t7\t8.50\n202406191500\t1.000\t2.000\t0.500\t1.255\t7\t8.50\n");
    EXPECT_EQ(barfile::NewestDate(file), 20240619);
    // A path below a regular file cannot be opened, and that failure must differ from the 0 of a
    // merge without changes.
    EXPECT_EQ(barfile::Merge(file + "/below", {bar(20240619, 1)}), std::nullopt);
}

TEST_F(Tools, AnOperatorKeepsDownloadsOutOfTradingHours) {
    constexpr uint64_t c_thursday = 20240620 * uint64_t{1000000000}, c_hour = 10000000;
    constexpr char c_file[] = "system/lmrconfig/KZRSystemUser.xml";
    IQxQuoteSys& settings = *FindSettings(&IQXInterfaceMng::GetQuoteSys);
    const auto open = [&] { service.RunMenuCommand("Utilane.DownLoadData", ""); };
    const auto at = [](int hour) {
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(c_thursday + hour * c_hour));
    };
    files::Write(c_file, "<root><QxSystem><DownloadData check_opening='1'/></QxSystem></root>");
    settings.Reload();
    at(10);
    With([] { AnswerBox(); }, [&] { return open(), 0; });
    EXPECT_FALSE(FindWindow(nullptr, "下载数据"));
    at(16);
    open();
    EXPECT_TRUE(Window("下载数据"));
    files::Delete(c_file);
    settings.Reload();
}

TEST_F(Tools, WhoTypesANumberOfDaysDownloadsThese) {
    service.RunMenuCommand("Utilane.DownLoadData", "");
    const HWND window = Window("下载数据");
    hand::Click(GetDlgItem(window, CQXDownloadData::c_daysId));
    hand::Type("30");
    EXPECT_TRUE(IsDlgButtonChecked(window, CQXDownloadData::c_recentId));
}

TEST_F(Tools, ABrokerIsFoundByEveryReadingOfItsName) {
    TiXmlDocument xml;
    xml.Parse(R"(<r><ValtriTrade value="a"/><Item cellID="7"><FilePath value="ValtriTrade"/></Item></r>)");
    TiXmlElement* element = xml.RootElement()->FirstChildElement("Item");
    element->SetAttribute("value", "长信证券公司");
    TradeProgramItem item;
    ASSERT_TRUE(item.Parse(element, xml.RootElement()->FirstChildElement()));
    EXPECT_EQ(item.shortName, "长信");
    EXPECT_EQ(item.path, GetModulePath() + "a");
    EXPECT_EQ(item.initial, 'C');
    // 长 can be read chang or zhang, so both C and Z may lead. CZ fails because it leaves out 信.
    EXPECT_TRUE(item.Matches("CXZ") && item.Matches("ZXZ") && item.Matches("信证"));
    EXPECT_FALSE(item.Matches("") || item.Matches("CZ"));

    // Each 长 doubles the possible spellings, so 64 more would give over 2^64 without a cap.
    for (int i = 0; i < 64; ++i)
        item.name += "长";
    item.BuildInitials();
    EXPECT_LE(item.spellings.size(), 256u);
}

TEST_F(Tools, TilesFormGroupsOfWholeLetters) {
    std::vector<TradeProgramItem> items;
    // Out of order and with A1 twice, so nine entries remain: four under A and B, four under C and
    // D, one under E.
    for (const char* name : {"E1", "A2", "A1", "B1", "B2", "C1", "C2", "D1", "D2", "A1"}) {
        items.emplace_back().name = name;
        items.back().initial = name[0];
    }
    CBrokerTiles tiles;
    tiles.Load(items);
    tiles.LayoutTiles({0, 0, 640, 400});
    CString labels;
    for (const CBrokerTiles::Label& label : tiles.Labels())
        labels.AppendFormat("%s@%d ", label.text, int(label.rect.top));
    EXPECT_EQ(labels, "A-B@5 C-D@35 E-E@65 ");
    EXPECT_EQ(tiles.Entries().size(), 9u);
    EXPECT_EQ(tiles.EntryAt({170, 15})->name, "A1");
}

TEST(UserBlocks, TheServerHearsOfNewRenamedAndKnownOnes) {
    const std::vector<std::string> local = {"a", "b", "c"};
    EXPECT_EQ(blocks::ClassifyLocalBlocks(local, {{"a", 1}}, {}), "0-a,0-b,0-c,");
    EXPECT_EQ(blocks::ClassifyLocalBlocks(local, {}, {{1, "A"}, {2, "c"}}), "0-b,");
    // Ids tie a local name to its server block: a still fits block 1 but for its case, b is called
    // x there and counts as renamed, c has no id and is new.
    EXPECT_EQ(blocks::ClassifyLocalBlocks(local, {{"a", 1}, {"b", 2}}, {{1, "A"}, {2, "x"}}), "0-c,2-b,1-a,");
}

TEST(RawHttp, SplitsAddresses) {
    // A colon marks a port only before the first slash, and https sets 443 only at the start of
    // the address.
    const std::pair<const char*, const char*> cases[] = {{"http://h:8080/p?q=1", "h 8080 p?q=1"},
                                                         {"https://h/a:b", "h 443 a:b"},
                                                         {"h", "h 80 "},
                                                         {"h/p?u=https://x", "h 80 p?u=https://x"}};
    for (const auto& [url, expected] : cases) {
        HttpUrlParts parts;
        SplitHttpUrl(url, parts);
        EXPECT_EQ(parts.host + " " + std::to_string(parts.port) + " " + parts.path, expected);
    }
}

// What comes behind the reply's end shows that the client read on.
TEST(RawHttp, ReadsAReplyToItsEndAndNoFurther) {
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    // Port 0 lets the system pick a free one, which getsockname then reports.
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size) | listen(listener, 1), 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    const int port = ntohs(address.sin_port);

    // The first body is six bytes, not two characters. The second has what looks like the final
    // chunk inside a five-byte one, where it must not end the reply.
    for (const std::string reply :
         {u8"HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\n你好",
          "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n1\r\na\r\n5\r\n0\r\n\r\n\r\n0\r\n\r\n"}) {
        char request[256] = {};
        std::thread server([&] {
            const int client = accept(listener, nullptr, nullptr);
            recv(client, request, sizeof request - 1, 0);
            for (const char byte : reply)
                send(client, &byte, 1, MSG_NOSIGNAL);
            // Once the client closes, poll returns at once. A client still waiting after nine
            // seconds gets extra bytes, which spoil the comparison.
            pollfd closed{client, POLLIN, 0};
            if (poll(&closed, 1, 9000) == 0)
                send(client, "more", 4, MSG_NOSIGNAL);
            close(client);
        });
        EXPECT_EQ(SendHttpGet("127.0.0.1:1", "p?q", port), Utf8ToAnsi(reply));
        server.join();
        EXPECT_STREQ(request, "GET /p?q HTTP/1.1\r\nHost:127.0.0.1:1\r\nConnection: keep-alive\r\nAccept: */*\r\n\r\n");
    }
    // A line break in the path could add a header, so the call must fail without connecting: the
    // poll finds nobody waiting.
    EXPECT_EQ(SendHttpGet("127.0.0.1", "p\r\nCookie: x", port), "");
    pollfd called{listener, POLLIN, 0};
    EXPECT_EQ(poll(&called, 1, 0), 0);
    close(listener);
    EXPECT_EQ(connectAndSendData("127.0.0.1", port, "", 0, nullptr, nullptr), -5);
}
