/*
 * Starts the servers and speaks to them over TLS as a client would. A request travels as a Row
 * packed into a unit of a GatewayMessage and sent in a numbered frame; Next() reads a frame back,
 * and Received takes it apart. Text commands steer the servers: they place and fill orders, spoil
 * answers or end lines. Answers and pushes share one line, so the tests depend on reading frames
 * in order, and Waiting() uses a heartbeat to find where the pushes stop.
 */
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "BuildFolders.h"
#include "peers/Installation.h"
#include "peers/gateway/Certificate.h"
#include "peers/gateway/Message.h"
#include "peers/tests/Client.h"

using namespace peers;
using namespace std::string_literals;
using broker::Row;
using broker::Rows;

namespace {

struct Received {
    uint32_t number = 0;
    std::string bytes;

    GatewayMessage Message() const { return GatewayMessage::Read(bytes).value(); }
    // head is the part of the unit before the rows: 19 bytes in an answer and in futures and quote
    // pushes, 26 in pushes of stock orders. Rows that can't be read give nothing, which First()
    // turns into an exception.
    std::optional<Rows> Table(size_t head = 19) const { return UnpackRows(Message()["qxans"].substr(head)); }
    Row First(size_t head = 19) const { return Table(head).value().at(0); }
};

// Trusts the certificate of this run alone, and only for the address that it names.
class Terminal {
public:
    explicit Terminal(int port) : m_context(SSL_CTX_new(TLS_client_method())) {
        // A test may write to a line that the server has ended; without this the signal would end
        // the whole test process.
        signal(SIGPIPE, SIG_IGN);
        BIO* pem = BIO_new_mem_buf(Certificate::OfThisRun().Pem().c_str(), -1);
        X509* trusted = PEM_read_bio_X509(pem, nullptr, nullptr, nullptr);
        X509_STORE_add_cert(SSL_CTX_get_cert_store(m_context), trusted);
        X509_free(trusted);
        BIO_free(pem);
        SSL_CTX_set_verify(m_context, SSL_VERIFY_PEER, nullptr);
        X509_VERIFY_PARAM_set1_ip_asc(SSL_CTX_get0_param(m_context), "127.0.0.1");
        m_line = BIO_new_ssl_connect(m_context);
        BIO_set_conn_hostname(m_line, ("127.0.0.1:" + std::to_string(port)).c_str());
        // Connects and shakes hands in one call, so a certificate that isn't trusted or names
        // another address fails here.
        EXPECT_EQ(BIO_do_connect(m_line), 1);
        // Bounds the wait for an answer: after 60 seconds a read fails, and Next() returns
        // nothing, as it does for an ended line.
        const timeval patience{60, 0};
        setsockopt(static_cast<int>(BIO_get_fd(m_line, nullptr)), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    }
    ~Terminal() {
        BIO_free_all(m_line);
        SSL_CTX_free(m_context);
    }

    void SendFrame(uint32_t number, const std::string& bytes) {
        const std::string frame = Little(bytes.size(), 4) + Little(number, 4) + bytes;
        BIO_write(m_line, frame.data(), static_cast<int>(frame.size()));
    }

    std::optional<Received> Next() {  // nothing: the line has ended
        const std::string head = Read(8), bytes = Read(LittleAt(head, 0, 4));
        if (head.size() < 8 || bytes.size() < LittleAt(head, 0, 4))
            return std::nullopt;
        return Received{LittleAt(head, 4, 4), bytes};
    }

    uint32_t Send(int function, const Row& record, const Row& units = {}) {
        GatewayMessage message{{function}};
        for (const broker::Field& unit : units.Fields())
            message.units.push_back({unit.name, unit.value});
        const std::string body = PackRows({Row(identity).Set(record)});
        // The rows follow 18 zero bytes for 60000 and 11 otherwise, then their length in 8 bytes,
        // which makes 26 or 19 in all.
        const std::string head = std::string(function == 60000 ? 18 : 11, '\0') + Little(body.size(), 8);
        message.units.push_back({"jyreq", "qxreq"});
        message.units.push_back({"qxreq", head + body, true});
        // Counts from 1, which leaves 0 to the heartbeat of Waiting().
        SendFrame(++m_number, message.Bytes());
        return m_number;
    }

    // Takes the next frame for the answer without comparing numbers, so pushes still unread have
    // to be fetched first. Throws when the line has ended.
    Received Ask(int function, const Row& record = {}, const Row& units = {}) {
        Send(function, record, units);
        return Next().value();
    }

    void LogIn(const std::string& account = "10001") {
        const Row answer = Ask(200, {{"account_content", account}, {"password", "123456"}}).First();
        identity = {{"fund_account", account},
                    {"client_id", answer["client_id"]},
                    {"password", "123456"},
                    {"logon_session", answer["logon_session"]}};
    }

    // All that came before is read when the heartbeat comes back.
    std::vector<Received> Waiting() {
        SendFrame(0, "");
        std::vector<Received> frames;
        for (Received frame; (frame = Next().value()).number != 0;)
            frames.push_back(frame);
        return frames;
    }

    Row identity;

private:
    std::string Read(size_t size) {
        std::string bytes;
        char part[4096];
        // A read may bring less than asked for, hence the loop. It never asks for more than is
        // missing, so the next frame stays untouched; a short result tells the caller that the
        // line gave no more.
        for (int got; bytes.size() < size; bytes.append(part, static_cast<size_t>(got))) {
            if ((got = BIO_read(m_line, part, static_cast<int>(std::min(sizeof part, size - bytes.size())))) <= 0)
                break;
        }
        return bytes;
    }

    SSL_CTX* m_context;
    BIO* m_line;
    uint32_t m_number = 0;
};

Row Purchase(const std::string& mark) {
    return {{"stock_code", "600000"},
            {"entrust_bs", 1},
            {"entrust_price", "8.00"},
            {"entrust_amount", 300},
            {"order_mark", mark}};
}

class GatewayTest : public testing::Test {
protected:
    void SetUp() override {
        Do("broker match 0");
        terminal.LogIn();
    }
    void Do(const std::string& command) { EXPECT_EQ(servers.Command(command), "ok") << command; }

    // Comes before terminal, which takes its port from here, and is destroyed after it.
    RunningPeers servers;
    Terminal terminal{servers.Ports().gateway};
};

TEST(GatewayMessage, HasTheAgreedBytesAndNoOthersAreRead) {
    // 0x2B is 43, the whole length including its own four bytes: 4 + 7 * 4 for the header, 2 for
    // the count of units and 9 for the unit.
    const std::string bytes =
        "\x2B\0\0\0\x2E\x01\0\0"s + std::string(20, '\0') + "\xFF\xFF\xFF\xFF\x01\0\x03\x01n\x02\0\0\0ab"s;
    EXPECT_EQ((GatewayMessage{{302, 0, 0, 0, 0, 0, -1}, {{"n", "ab", true}}}.Bytes()), bytes);
    EXPECT_EQ(GatewayMessage::Read(bytes).value()["n"], "ab");
    for (size_t size = 4; size < bytes.size() + 3; ++size) {
        std::string other = bytes;
        other.resize(size);
        // Keeps the length field in step with the cut or padded message, so a refusal comes from
        // the contents and not from a false length.
        other[0] = static_cast<char>(size);
        EXPECT_EQ(GatewayMessage::Read(other).has_value(), size == bytes.size()) << size;
    }
    // Two columns, one row, the names, then the values, with \001 between them. An octal escape
    // ends after three digits, so \0011 is a separator and a 1. The empty last value has its
    // separator too, and a text without it must be refused.
    const std::string rows = "2\0011\001a\001b\0017\001\001";
    EXPECT_EQ(PackRows({{{"a", 7}, {"b", ""}}}), rows);
    for (size_t size = 0; size <= rows.size(); ++size)
        EXPECT_EQ(UnpackRows(rows.substr(0, size)).has_value(), size == rows.size()) << size;
}

TEST_F(GatewayTest, AnswersAnOrderBeforeItPushesItsCourse) {
    const Received subscribed = terminal.Ask(60000);
    EXPECT_EQ(subscribed.Message()["qxans"][1], 0);
    EXPECT_EQ(terminal.Ask(9406, Purchase("M")).First()["entrust_no"], "1001");
    Do("broker fill 1001 100 7.99");
    Do("broker cancel 1001");
    std::string course;
    for (const Received& push : terminal.Waiting()) {
        const std::string record = push.Message()["qxans"];
        EXPECT_EQ(push.number, subscribed.number);
        EXPECT_EQ(record[1], 5);
        EXPECT_EQ(LittleAt(record, 18, 4), record.size() - 26);
        EXPECT_EQ(push.First(26)["order_mark"], "M");
        // The fill pushes the order with status 7 and then its deal as 1001, which has no
        // entrust_status and leaves nothing after the colon.
        course += std::to_string(LittleAt(record, 2, 4)) + ":" + push.First(26)["entrust_status"] + " ";
    }
    EXPECT_EQ(course, "1000:2 1000:7 1001: 1000:5 ");

    Do("broker place 50001 600000 buy 8 100");
    // A push for the order of 50001 would be taken for this answer and leave the real one to
    // Waiting(). The flag 2 ends the subscription, so the next order isn't pushed either.
    terminal.Ask(60000, {}, {{"subscribeflag", 2}, {"fundaccount", "10001"}});
    Do("broker place 10001 600000 buy 8 100");
    EXPECT_TRUE(terminal.Waiting().empty());
}

TEST_F(GatewayTest, PushesTwiceAndOutOfOrderWhenTold) {
    terminal.Ask(60000);
    Do("broker push twice");
    Do("broker push mixed");
    Do("price 600000 7.9");
    Do("broker match 1");
    Do("broker place 10001 600000 buy 8 100");
    std::string statuses;
    // Three pushes twice over: the order with 2, its deal and the order with 8. Mixed brings the
    // last first, and the deals add nothing to the text.
    for (int i = 0; i < 6; ++i)
        statuses += terminal.Next().value().First(26)["entrust_status"];
    EXPECT_EQ(statuses, "8822");
}

TEST_F(GatewayTest, FuturesArePushedWithTheirPacketTypeAndQuotesAsTheyChange) {
    terminal.LogIn("20001");
    EXPECT_EQ(terminal.Ask(60005).Message()["packettype"], "0");
    Do("broker place 20001 rb2410 buy 3600 3");
    Do("broker fill 1001 1 3600");
    Do("broker fill 1001 2 3599");
    const std::vector<Received> pushes = terminal.Waiting();
    ASSERT_EQ(pushes.size(), 3u);
    EXPECT_EQ(pushes[2].Message()["packettype"], "5");
    const Row last = pushes[2].First();
    // The last fill is of 2, which makes 3 in all and ends the order in state 8.
    EXPECT_EQ(last["operation_sign"] + last["respose_amount"] + last["total_bg_amount"] + last["entrust_state"],
              "B238");
    // After this the next order must bring no push, for it would be taken for the answer to 60006.
    terminal.Ask(60005, {}, {{"packettype", 2}, {"subscribeflag", 1}});
    Do("broker place 20001 rb2410 buy 3600 3");

    Do("price IF2409 3510");
    EXPECT_EQ(terminal.Ask(60006).Table().value().size(), 6u);
    EXPECT_EQ(terminal.Ask(60006, {}, {{"contract_code", "if2409"}}).First().Real("last"), 3510);
    Do("price IF2409 3512");
    EXPECT_EQ(terminal.Next().value().First().Real("last"), 3512);
}

TEST_F(GatewayTest, ALostOrderIsTakenOnceAndAnIgnoredOneNot) {
    Do("broker ignore 1");
    terminal.Send(302, Purchase("A"));
    EXPECT_FALSE(terminal.Next());
    EXPECT_EQ(servers.Command("broker orders"), "");

    Terminal second(servers.Ports().gateway), third(servers.Ports().gateway);
    // Given before the login, which is answered all the same: the count is of orders, not of
    // messages.
    Do("broker lose 1");
    second.LogIn();
    second.Send(302, Purchase("B"));
    EXPECT_FALSE(second.Next());
    third.LogIn();
    // The order was taken before its line ended, so the same mark brings back number 1001 and the
    // list holds it once.
    EXPECT_EQ(third.Ask(302, Purchase("B")).First()["entrust_no"], "1001");
    EXPECT_EQ(servers.Command("broker orders"), "B,10001,600000,1,8.000,300,2,1001,0;");
}

TEST_F(GatewayTest, ANewLoginEndsTheOldLine) {
    Terminal second(servers.Ports().gateway);
    second.LogIn();
    terminal.Send(302, Purchase("late"));
    // A message of nothing but its own length, 4, announces the end of the line.
    EXPECT_EQ(terminal.Next().value().bytes, "\4\0\0\0"s);
    EXPECT_FALSE(terminal.Next());
    EXPECT_EQ(servers.Command("broker orders"), "");
    Do("broker offline 10001");
    EXPECT_EQ(second.Next().value().bytes, "\4\0\0\0"s);
}

TEST_F(GatewayTest, SpoilsAnswersAsTold) {
    Do("broker other 1");
    EXPECT_NE(terminal.Ask(405).Message().header[0], 405);
    Do("broker broken 1");
    EXPECT_FALSE(terminal.Ask(405).Table());
    Do("gateway copies 2");
    Do("gateway split 200");
    terminal.Send(405, {});
    EXPECT_EQ(terminal.Waiting().size(), 2u);
    Do("gateway well");
    const GatewayMessage unknown = terminal.Ask(12345).Message();
    EXPECT_EQ(unknown.header[4], 1);
    EXPECT_EQ(unknown["errormessage"], "功能不支持");
    EXPECT_NE(terminal.Ask(60003).Message()["jrid"], "");
    Do("gateway cut 1");
    terminal.Send(405, {});
    EXPECT_FALSE(terminal.Next());
}

TEST_F(GatewayTest, PacketLoginsAreAnsweredByTheirKind) {
    Terminal line(servers.Ports().packets);
    const auto ask = [&](int type, int descriptor, const std::string& body) {
        // The head has 20 bytes: type, 14 zeros, descriptor and two more. In the answers the
        // result stands at 16, with 0 for success.
        line.SendFrame(1, Little(type, 2) + std::string(14, '\0') + Little(descriptor, 2) + Little(0, 2) + body);
        return line.Next().value().bytes;
    };
    const std::string plain(136, '\0'), level1 = ask(258, 17, plain);
    EXPECT_EQ(LittleAt(level1, 16, 2), 0u);
    EXPECT_EQ(LittleAt(level1, 20, 4), level1.size() - 24);
    EXPECT_EQ(level1[24], '[');
    // The negative descriptor gives the length of the body: -3 fits "abc", while -4 asks for a
    // byte that isn't there.
    EXPECT_EQ(LittleAt(ask(264, -3, "abc"), 16, 2), 0u);
    EXPECT_NE(LittleAt(ask(264, -4, "abc"), 16, 2), 0u);
    EXPECT_EQ(ask(259, 0, std::string(8, '\0')).substr(16), "模拟行情服务器\0"s);
    for (const auto& [password, rows] : {std::pair("wrong", 1u), std::pair("123456", 2u)}) {
        const std::string record = PackRows({{{"vc_user", "velmora"}, {"vc_user_pw", password}}});
        const std::string answer = ask(269, -static_cast<int>(record.size()), record);
        EXPECT_EQ(LittleAt(answer, 16, 2) == 0, rows == 2);
        EXPECT_EQ(UnpackRows(answer.substr(24)).value().size(), rows);
    }
    Do("broker offline velmora");
    EXPECT_EQ(line.Next().value().bytes, "\4\0\0\0"s);
}

TEST_F(GatewayTest, PushedMessagesReachWhoAskedForThem) {
    Terminal line(servers.Ports().packets);
    const std::string login = R"({"action":101,"userId":"7"})";
    line.SendFrame(1, "\1" + Little(101, 4) + Little(login.size(), 4) + login);
    EXPECT_EQ(line.Next().value().bytes.substr(16, 2), "\0\0"s);
    EXPECT_EQ(servers.Command("push {}"), "error: nobody listens");
    line.SendFrame(2, R"({"user":"u","terminal":"t"})");
    // This frame gets no answer; the returning heartbeat shows that it has been handled before the
    // push is sent.
    EXPECT_TRUE(line.Waiting().empty());
    Do(R"(push {"a": 1})");
    EXPECT_EQ(line.Next().value().bytes, R"({"a": 1})");
}

TEST_F(GatewayTest, AnInstallationGetsPortsSitesAndCertificateOfTheLastRun) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / ("gateway-" + std::to_string(getpid()));
    const fs::path source = VELMORA_SOURCE_DIR "/install/system/lmrconfig", settings = folder / "system/lmrconfig";
    const auto read = [](const fs::path& file) { return (std::ostringstream() << std::ifstream(file).rdbuf()).str(); };
    fs::create_directories(settings);
    for (const char* name : {"Server.xml", "ServerConfig.xml", "Url.xml"})
        fs::copy(source / name, settings);
    Ports ports = servers.Ports();
    ports.gateway = 111, ports.quote = 333, ports.secondQuote = 444;
    ASSERT_TRUE(WriteAddresses(folder, ports));
    ports.gateway = 222, ports.quote = 444, ports.secondQuote = 333;  // what one had the other may get
    // Exchanging 333 and 444 catches ports replaced one after the other, which would turn 333 into
    // 444 and then both into 333.
    ASSERT_TRUE(WriteAddresses(folder, ports));
    // Hides the fixture's servers from here on, so the ports have to be fetched above.
    const std::string servers = read(settings / "ServerConfig.xml");
    EXPECT_LT(servers.find("port=\"444\""), servers.find("port=\"333\""));
    const std::string sites = read(settings / "Server.xml");
    EXPECT_EQ(sites.find("port=\"111\""), sites.npos);
    EXPECT_LT(sites.find("port=\"222\""), sites.find("<LegalizeString"));
    EXPECT_EQ(read(folder / "public/credentials/servers.pem"), Certificate::OfThisRun().Pem());
    fs::remove_all(folder);
}

}  // namespace
