// The driver as a process of its own, against servers in this one.
#include <fcntl.h>
#include <gmock/gmock.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "trade/testing/PlayedServers.h"

namespace {

using testing::HasSubstr;
using testing::Not;

// A file that does not exist yet gives an empty string, so callers can poll for output before the
// driver has written any.
std::string Content(const std::string& path) {
    std::ostringstream content;
    content << std::ifstream(path).rdbuf();
    return content.str();
}

// Runs the driver as a child that reads commands from a pipe and writes to a file in the servers'
// folder. Tests type lines, poll that file or the broker's book, and then look at the exit code.
// Driver and test run side by side, so whatever depends on an earlier effect has to await it
// first.
class TradeDriver : public testing::Test {
protected:
    // Orders stay open unless a test turns matching on or fills them itself.
    TradeDriver() { m_servers.Command("broker match 0"); }
    ~TradeDriver() override {
        Kill(m_process);
        Kill(m_earlier);
    }

    // Takes the id by reference and sets it to 0, so a second call does nothing. Waiting for the
    // child keeps it from staying behind as a zombie, and means that it is gone when this returns.
    static void Kill(pid_t& process) {
        if (process) {
            kill(process, SIGKILL);
            waitpid(std::exchange(process, 0), nullptr, 0);
        }
    }

    void Start(const std::string& commands, const char* password = "123456") {
        std::string folder = m_servers.Folder(), program = TRADE_DRIVER, option = "--installation";
        int input[2];
        // Close-on-exec keeps the child from inheriting the writing end. If it held that end,
        // closing m_input would not bring it the end of its input, and ExitCode would wait in
        // vain.
        ASSERT_EQ(pipe2(input, O_CLOEXEC), 0);
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, input[0], 0);
        // Each start empties the output, so later checks see only the newest run. Errors join the
        // same file, which works only because descriptor 1 is opened before it is copied to 2.
        posix_spawn_file_actions_addopen(&files, 1, (folder + "/output").c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
        posix_spawn_file_actions_adddup2(&files, 1, 2);
        char* arguments[] = {program.data(), option.data(), folder.data(), nullptr};
        EXPECT_EQ(posix_spawn(&m_process, program.c_str(), &files, nullptr, arguments, environ), 0);
        posix_spawn_file_actions_destroy(&files);
        m_input = input[1];
        // The reading end is still open here, so the write does not raise SIGPIPE even if the
        // driver has already ended.
        Type(std::string("login 10001\n") + password + "\n" + commands);
        close(input[0]);
    }

    void Type(const std::string& lines) { EXPECT_EQ(write(m_input, lines.data(), lines.size()), std::ssize(lines)); }

    template <class Condition>
    static bool Await(Condition holds, int seconds = 120) {
        // Looks 100 times for each second and does not count the time that `holds` itself takes. A
        // condition that sleeps stretches the limit accordingly.
        for (int looks = 0; looks < seconds * 100; ++looks, usleep(10000)) {
            if (holds())
                return true;
        }
        return false;
    }

    int ExitCode(int seconds = 120) {  // -1: it did not end, or not by itself
        // Closing the pipe is the end of the driver's input. After that it can take no further
        // lines from the test.
        close(std::exchange(m_input, -1));
        int status = 0;
        // With WNOHANG, waitpid returns 0 while the child runs. After a timeout m_process keeps
        // its id, so the destructor still kills the child.
        if (!Await([&] { return waitpid(m_process, &status, WNOHANG) > 0; }, seconds))
            return -1;
        m_process = 0;
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    bool Shows(const std::string& text) const {
        // Searches the output from the beginning of the run, so a text that an earlier command
        // printed counts too. Where only news will do, use Step.
        return Await([&] { return Output().find(text) != std::string::npos; });
    }

    // Types the lines, then asks for a list until it shows what the broker will tell of them.
    void Step(const std::string& lines, const std::string& list, const std::string& awaited) {
        Type(lines);
        // Only what is printed from here on counts, so an older listing cannot pass for the
        // awaited one. The list is asked for again at each look, because the broker's news may
        // come later than the first.
        const size_t from = Output().size();
        const auto isShown = [&] {
            Type(list + "\nwait 100\n");
            usleep(100000);
            return Output().find(awaited, from) != std::string::npos;
        };
        // 600 looks of 100 ms and 10 ms each, so about 66 s and not 6.
        EXPECT_TRUE(Await(isShown, 6)) << lines << Output();
    }

    // The folder stays, so the new process finds what the killed one had stored. Faults of the
    // gateway are lifted first, and the login of 10001 is typed anew by Start.
    void KillAndStart(const std::string& commands) {
        Kill(m_process);
        close(m_input);
        m_servers.Command("gateway well");
        Start(commands);
    }

    std::string Output() const { return Content(m_servers.Folder() + "/output"); }
    // The broker ends each order in its book with a semicolon.
    int BookedOrders() { return std::ranges::count(m_servers.Command("broker orders"), ';'); }

    CPlayedServers m_servers;
    pid_t m_process = 0;
    pid_t m_earlier = 0;  // one that runs on beside it
    int m_input = -1;
};

// Four orders come about: 1001, its replacement 1002, and 1003 and 1004 from the batch. The point
// is what stays on disk afterwards.
TEST_F(TradeDriver, ASessionLeavesNoSecretBehind) {
    std::filesystem::create_directories(m_servers.Folder() + "/system/lmrsetting");
    std::ofstream(m_servers.Folder() + "/system/lmrsetting/log.ini") << "[Log]\nLevel=0\n";
    std::ofstream(m_servers.Folder() + "/batch") << "buy 600000 8.00 100\nsell 000001 11 100\n";
    Start("holdings\nbuy 600000 8.00 300\ny\nreplace 1001 8.01 300\ny\ncancel 1002\ny\nbatch " + m_servers.Folder() +
          "/batch\ny\norders\nlogout\n");
    EXPECT_EQ(ExitCode(), 0) << Output();
    EXPECT_THAT(Output(), HasSubstr(u8"600000\t浦发银行\t1050\t"));
    EXPECT_THAT(Output(), HasSubstr("1004\t000001\t2\t11.000\t100\t"));
    EXPECT_EQ(BookedOrders(), 4);
    // Either twelve digits and an address or a bare comma; a loopback address must not be reported
    // in place of the machine's own.
    EXPECT_THAT(m_servers.Command("broker terminal 10001"),
                testing::AllOf(testing::MatchesRegex("[0-9]{12},[0-9.]+|,"), Not(testing::StartsWith("127")),
                               Not(HasSubstr(",127."))));

    const std::string log = Content(m_servers.Folder() + "/bin/log/corvalen.log");
    // Shows that the log was written at all; without this the search for secrets would also pass
    // on an empty one.
    EXPECT_THAT(log, HasSubstr("Client_Action_Send:9406"));
    for (const char* secret : {"logon_session", "470935", "QUILTBOX"})
        EXPECT_THAT(log, Not(HasSubstr(secret)));
    // Goes through the output and the files of the user as well, after the driver has ended and
    // written its last.
    for (const auto& file : std::filesystem::recursive_directory_iterator(m_servers.Folder())) {
        if (file.is_regular_file()) {
            EXPECT_EQ(Content(file.path()).find("123456"), std::string::npos) << file.path();
        }
    }
}

// The buy that follows the refused login must fail too, hence the empty book.
TEST_F(TradeDriver, AWrongPasswordIsToldInTheBrokersWords) {
    Start("buy 600000 8.00 100\ny\n", "654321");
    EXPECT_EQ(ExitCode(), 1) << Output();
    EXPECT_THAT(Output(), HasSubstr(u8"账号或密码错误"));
    EXPECT_EQ(BookedOrders(), 0);
}

TEST_F(TradeDriver, APasswordThatWasChangedElsewhereIsTriedOnce) {
    Start("capital\n");
    // The heading of the capital list shows that the login is complete; only then may the password
    // change.
    ASSERT_TRUE(Await([&] { return Output().find("money_type") != std::string::npos; }));
    m_servers.Command("broker password 10001 654321");
    // The first buy carries the old password and is refused, which ends the login. The second is
    // stopped in Confirm and does not reach the broker, so no second wrong try is counted. The
    // third follows a new login and is the one order booked.
    Type("buy 600000 8.00 100\ny\nbuy 600000 8.00 200\ny\nlogin 10001\n654321\nbuy 600000 8.00 300\ny\n");
    EXPECT_EQ(ExitCode(), 1) << Output();
    EXPECT_THAT(Output(), HasSubstr("this account is offline: log in first"));
    EXPECT_EQ(BookedOrders(), 1);
}

TEST_F(TradeDriver, AfterARefusedLoginOrALogoutNoOtherAccountTradesUnnamed) {
    m_servers.Command("broker match 1");
    // Both buys of 600000 come when no account has been named since the refused login or the
    // logout, and must fail although 10001 is still there. Only the last, after "accounts 10001",
    // goes out.
    Start(
        "login 20001 2\n654321\nbuy 600000 8.00 100\ny\naccounts 10001\nlogin 20001 2\n123456\nlogout\n"
        "buy 600000 8.00 100\ny\naccounts 10001\nbuy 000001 11 300\ny\n");
    EXPECT_EQ(ExitCode(), 1) << Output();
    EXPECT_THAT(Output(), HasSubstr(u8"account 10001 at site 1:\nbuy 000001 平安银行 (Shenzhen) 11.000"));
    EXPECT_EQ(BookedOrders(), 1);
}

TEST_F(TradeDriver, NothingGoesOutWithoutAYesOrToTheWrongExchange) {
    // Four ways to fail: an answer other than "y", a price with a comma, a code that is not found,
    // and input that ends before the answer.
    Start("buy 600000 8.00 100\nyes?\nbuy 600000 8,5 100\ny\nbuy 835185 15.37 100\ny\nbuy 600000 8.00 100\n");
    EXPECT_EQ(ExitCode(), 1);
    EXPECT_THAT(Output(), HasSubstr("not found: 835185"));
    EXPECT_EQ(BookedOrders(), 0);
}

TEST_F(TradeDriver, EndsWithoutWaitingForAnAnswerAndSaysThatItIsUnknown) {
    Start("capital\n");
    ASSERT_TRUE(Await([&] { return Output().find("money_type") != std::string::npos; }));
    // The broker gets the order but the driver gets no answer.
    m_servers.Command("gateway copies 0");
    Type("buy 600000 8.00 100\ny\nbuy 600000 8.00 200\ny\n");
    ASSERT_TRUE(Await([&] { return BookedOrders() > 0; }));
    kill(m_process, SIGTERM);
    // 25 s is less than the wait for an answer, so a driver that sat it out would give -1. The 2
    // stands for doubt, and the second buy was not sent.
    EXPECT_EQ(ExitCode(25), 2);  // an answer is waited for 30 s
    EXPECT_THAT(Output(), HasSubstr(u8"-2\t委托结果未知"));
    EXPECT_EQ(BookedOrders(), 1);
}

TEST_F(TradeDriver, ItsEndBreaksOffAReplacementThatWaits) {
    m_servers.Command("broker hold-cancels 1");
    Start("buy 600000 8.00 100\ny\nreplace 1001 8.01 100\ny\n");
    // The book shows 3 for an order whose cancellation is held, so the driver is now in the middle
    // of the replacement.
    ASSERT_TRUE(Await([&] { return m_servers.Command("broker orders").find(",100,3,1001,") != std::string::npos; }));
    kill(m_process, SIGTERM);
    // Rules out 0 as well as -1: it has to end by itself and admit failure. One booked order means
    // that the second half was not sent.
    EXPECT_GT(ExitCode(), 0);
    EXPECT_THAT(Output(), Not(HasSubstr(u8"撤单未确认")));  // what it says when it has waited to the end
    EXPECT_EQ(BookedOrders(), 1);
}

TEST_F(TradeDriver, ACrashWithAPasswordInMemoryLeavesNoCore) {
    Start("capital\n");
    ASSERT_TRUE(Await([&] { return Output().find("money_type") != std::string::npos; }));
    // On Linux this mask selects the kinds of memory that go into a core dump; zero selects none.
    // The driver must still be running, as its entry in /proc goes with it.
    EXPECT_EQ(Content("/proc/" + std::to_string(m_process) + "/coredump_filter"), "00000000\n");
}

TEST_F(TradeDriver, TheContractsOfAnOperatorsCellFollowTheMarket) {
    m_servers.Command("broker match 1");
    m_servers.Command("price IF2409 3500");
    m_servers.Command("broker place 30012 IF2409 buy 3500 1");
    Start("logout\nlogin 30001 3\n123456\naccounts 30012\n");
    // Nothing is typed first; the step only polls until the position is listed.
    Step("", "holdings", "IF2409\t1\t1\t3500");
    m_servers.Command("price IF2409 3510");
    // The price rose by 10 points and each point is worth 300, which makes 3000.
    Step("", "holdings", "\t3510.000000\t3000.");
}

TEST_F(TradeDriver, AFundIsBoughtAndAFuturesAccountWorksItsPositions) {
    m_servers.Command("broker match 1");
    m_servers.Command("price IF2409 3500");
    m_servers.Command("price rb2410 3600");
    Start("fund buy 010002 5000\ny\nfund orders\nlogin 20001 2\n123456\n");
    Step("", "holdings", "rb2410\t2\t5\t3600.000000");  // with its quote
    // Short 5, plus 2 opened, less 1 closed, leaves 6. The code is typed in capitals and listed in
    // the exchange's spelling.
    Step("open RB2410 sell 3600 2\ny\nclose rb2410 buy 3600 1\ny\n", "holdings", "rb2410\t2\t6\t");
    // Closes the 6 and opens 6 on the other side, so the side turns from 2 to 1 and the amount
    // stays. These are orders 1003 and 1004.
    Step("reverse rb2410 short\ny\n", "holdings", "rb2410\t1\t6\t");
    // The "n" must leave the positions alone: the next two orders get 1005 and 1006, with no gap
    // for a closing order.
    Step("closeall\nn\nopen m2409 buy 3100 1\ny\nquick SR409 sell 6700 1\ny\n", "orders", "1006\tSR409");
    Step("withdrawall\ny\ncloseall\ny\n", "orders", "1008\trb2410\t2\t2\t3599.000\t6\t8");
    EXPECT_EQ(ExitCode(), 1);  // for the "n"
    EXPECT_THAT(Output(), HasSubstr(u8"基金申购成功"));
    EXPECT_THAT(Output(), HasSubstr(u8"下单：平仓 买 rb2410 6手 于价格3960,投机\n下单：开仓 买 rb2410 6手"));
    EXPECT_THAT(m_servers.Command("broker orders"), HasSubstr("m2409,1,3100.000,1,6,1005"));
    EXPECT_EQ(BookedOrders(), 8);
}

TEST_F(TradeDriver, AStopLossFiresOnceWhereverTheProgramIsKilled) {
    m_servers.Command("broker match 1");
    m_servers.Command("price 019400 100");
    // Bought at 100, so 1% of loss puts the lower limit at 99 and 10% of profit the upper one at
    // 110.
    Start("buy 019400 100 10\ny\nstop 1001 loss 1% profit 10%\ny\n");
    ASSERT_TRUE(Shows("watching\t10\t100.000\t99.000\t110.000")) << Output();

    KillAndStart("tasks\n");
    // Below the limit of 99, yet nothing may be sold: after a restart the task is stopped until
    // the user starts it.
    m_servers.Command("price 019400 98.5");
    Type("wait 1500\ncapital\n");
    ASSERT_TRUE(Shows("money_type"));
    EXPECT_THAT(Output(), HasSubstr("\tstopped\t"));
    EXPECT_EQ(BookedOrders(), 1);

    m_servers.Command("gateway copies 0");  // the order arrives, its answer does not
    Type("start\ny\n");
    ASSERT_TRUE(Await([&] { return BookedOrders() == 2; }));
    // The sale is booked but unanswered when the program is killed. Started again, the task must
    // end as finished with its outcome unknown, not sell a second time; exit code 2 tells of the
    // doubt.
    KillAndStart("start\ny\nwait 2000\ntasks\n");
    EXPECT_EQ(ExitCode(), 2);
    EXPECT_THAT(Output(), HasSubstr(u8"finished\t10\t100.000\t99.000\t110.000\t委托结果未知"));
    EXPECT_EQ(BookedOrders(), 2);
}

TEST_F(TradeDriver, OnlyTheProcessThatHoldsTheAccountsFolderStoresAndSends) {
    m_servers.Command("broker match 1");
    m_servers.Command("price 019400 100");
    Start("buy 019400 100 10\ny\nstop 1001 loss 1%\ny\nbasket new one\nbasket add 600000 100\ncapital\n");
    ASSERT_TRUE(Shows("money_type")) << Output();
    Step("", "tasks", "\twatching\t");
    // Reads both files at each call, so that their contents can be compared before and after the
    // second process has tried to change them.
    const auto stored = [folder = m_servers.Folder() + "/User/10001/"] {
        return Content(folder + "ProfitMonitor.dat") + Content(folder + "VQDataExt.db");
    };
    const std::string before = stored();

    // Start overwrites m_process and m_input. The first driver's id is kept for the destructor,
    // and its pipe stays open so that it does not end.
    m_earlier = m_process;
    const int earlierInput = m_input;
    // The first driver goes on writing to the removed file, and the second gets a new one. Sharing
    // one file would mix their output.
    std::filesystem::remove(m_servers.Folder() + "/output");
    Start("start\ny\nstop 1001 loss @100\ny\nbasket use one\nbasket prepare\nbasket send\ny\ncapital\n");
    ASSERT_TRUE(Shows("money_type")) << Output();
    EXPECT_THAT(Output(), HasSubstr("no task was made"));
    EXPECT_THAT(Output(), HasSubstr("the baskets cannot be read"));
    EXPECT_EQ(BookedOrders(), 1);
    EXPECT_TRUE(stored() == before);

    // With the first process gone the folder is free. The second takes it at its next login, and
    // now the same basket goes out.
    Kill(m_earlier);
    close(earlierInput);
    Type("tasks\nlogout\nlogin 10001\n123456\nbasket use one\nbasket prepare\nbasket send\ny\n");
    ASSERT_TRUE(Shows(u8"成功1笔")) << Output();
    EXPECT_THAT(Output(), HasSubstr("\tstopped\t10\t100.000\t99.000"));
    EXPECT_EQ(BookedOrders(), 2);
}

// The program goes on, is killed and started again, or loses its line.
class HardDayAtTheDriver : public TradeDriver, public testing::WithParamInterface<const char*> {
protected:
    HardDayAtTheDriver() {
        for (const char* price : {"600000 8", "000001 10", "019400 100"})
            m_servers.Command(std::string("price ") + price);
    }

    // Lets things happen at the broker in one of three circumstances. With "drop" the gateway is
    // shut first, so the driver learns of them only after the line is back. With "kill" a new
    // process has to find them out. With "go on" neither branch is taken.
    void Let(std::initializer_list<const char*> commands) {
        const std::string middle = GetParam();
        if (middle == "drop") {
            m_servers.Command("gateway close");
            m_servers.Command("gateway drop");
        }
        for (const char* command : commands)
            EXPECT_EQ(m_servers.Command(command), "ok") << command;
        m_servers.Command("gateway open");
        if (middle == "kill")
            KillAndStart("");
    }

    // 1001 by itself, 1002 of basket trade 1, 1003 of combination batch 2: each buys 1000.
    void SendThree() {
        Start(
            "buy 600000 8 1000\ny\n"
            "basket new one\nbasket add 600000 1000 1 buy\nbasket prepare\nbasket send\ny\n"
            "combine new two\ncombine add 000001 1000\ncombine prepare\ncombine set side buy\ncombine send\ny\n");
        ASSERT_TRUE(Await([&] { return BookedOrders() == 3; })) << Output();
    }
    // Counts a fragment of the book such as ",700,2,"; the commas on both sides keep 700 from
    // matching within a longer number.
    int Booked(const std::string& amountAndStatus) {
        const std::string book = m_servers.Command("broker orders");
        int count = 0;
        for (size_t at = 0; (at = book.find(amountAndStatus, at)) != book.npos; ++at)
            ++count;
        return count;
    }
};
INSTANTIATE_TEST_SUITE_P(, HardDayAtTheDriver, testing::Values("go on", "kill", "drop"));

TEST_P(HardDayAtTheDriver, OnlyWhatWasCancelledIsOrderedAgain) {
    m_servers.Command("broker part-cancelled 0");
    SendThree();
    // Each order has 300 of 1000 dealt. 1002 and 1003 are cancelled here, while 1001 is left for
    // "replace" to cancel.
    Let({"broker fill 1001 300 8", "broker fill 1002 300 8", "broker cancel 1002", "broker fill 1003 300 10",
         "broker cancel 1003"});
    // The driver has to know of the 300 dealt before it works out what is left to send.
    Step("", "orders", "1003\t000001\t1\t10.000\t1000\t6\t300\t");
    // Each way orders 700 again, which makes six orders. The second sends get no "y", as nothing
    // is left to ask about.
    Type("replace 1001 8 1000\ny\nbasket send 1\ny\ncombine send 2\ny\nbasket send 1\ncombine send 2\ncapital\n");
    EXPECT_TRUE(Await([&] { return Booked(",700,2,") == 3; }, 20)) << Output();
    EXPECT_TRUE(Shows("only 700 could be ordered again"));
    EXPECT_TRUE(Shows("money_type"));
    EXPECT_EQ(BookedOrders(), 6);
}

TEST_P(HardDayAtTheDriver, ACancellationThatWasRefusedIsAskedForAgain) {
    m_servers.Command("broker hold-cancels 1");
    SendThree();
    Type("cancel 1001\ny\nbasket cancel\ny\ncombine cancel\ny\n");
    // The three cancellations have arrived and are being held. The next step waits until the
    // driver has seen this too.
    ASSERT_TRUE(Await([&] { return Booked(",1000,3,") == 3; }, 20)) << Output();
    Step("", "orders", "1003\t000001\t1\t10.000\t1000\t3\t0\t");
    Let({"broker refuse-cancel 1001", "broker refuse-cancel 1002", "broker refuse-cancel 1003",
         "broker hold-cancels 0"});
    // A refusal turns the status from 3 back to 2. The driver must have heard of it, or it would
    // take the orders for ones already being cancelled.
    for (const char* order : {"1002\t600000\t1\t8.000\t1000\t2\t0\t", "1003\t000001\t1\t10.000\t1000\t2\t0\t"})
        Step("", "orders", order);
    Type("cancel 1001\ny\nbasket cancel 1\ny\ncombine cancel 2\ny\n");
    EXPECT_TRUE(Await([&] { return Booked(",1000,6,") == 3; }, 20)) << Output();
}

TEST_P(HardDayAtTheDriver, AStopLossWaitsForTodaysOrderOfTheSameNumber) {
    Start("buy 019400 100 10\ny\n");
    ASSERT_TRUE(Await([&] { return BookedOrders() == 1; })) << Output();
    m_servers.Command("broker fill 1001 10 100");
    Step("", "orders", "1001\t019400\t1\t100.000\t10\t8\t10\t");
    // 1440 minutes are one day. The broker then numbers from 1001 again, so yesterday's order and
    // today's share a number.
    m_servers.Command("skip 1440");
    Type("buy 019400 99 20\ny\nstop 1001 loss 1%\ny\n");
    // Waiting with 0, though yesterday's 1001 had 10 dealt: the task must not take that deal for
    // its own.
    ASSERT_TRUE(Shows("\twaiting\t0\t")) << Output();
    Let({"price 019400 98"});
    // A restarted driver has its tasks stopped, so "start" is typed here; the same lines serve all
    // three circumstances. At 98 there is still nothing to sell.
    Step("start\ny\nwait 1500\n", "tasks", "\twaiting\t0\t");
    EXPECT_EQ(BookedOrders(), 1);

    Let({"broker fill 1001 20 98"});
    // Dealt at 98, the limit of 1% lies at 97.02, so the price of 96 below sets off the sale.
    Step("start\ny\n", "tasks", "\twatching\t20\t98.000");
    m_servers.Command("price 019400 96");
    EXPECT_TRUE(Await([&] { return BookedOrders() == 2; }, 20)) << Output();
    Step("wait 1500\n", "tasks", "\tfinished\t20\t98.000");
    EXPECT_EQ(BookedOrders(), 2);
}

TEST_P(HardDayAtTheDriver, AFuturesAccountHasTodaysOrdersAfterANight) {
    Start("login 20001 2\n123456\nopen m2409 buy 3300 2\ny\n");
    ASSERT_TRUE(Await([&] { return BookedOrders() == 1; })) << Output();
    m_servers.Command("broker fill 1001 1 3300");
    Step("", "orders", "1001\tm2409\t1\t1\t3300.000\t2\t7\t1");
    Let({"skip 1440"});
    // A slow program notices the loss of its line only when it orders. Nothing was sent then, and the line comes back.
    Type("login 20001 2\n123456\n");
    // Tries again only after a refusal that means nothing was sent, so repeating cannot book the
    // order twice. The search begins at `from`, or an older refusal would count for the new
    // attempt.
    const auto isOrdered = [&] {
        const size_t from = Output().size();
        Type("open m2409 buy 3200 3\ny\n");
        const auto isRefused = [&] { return Output().find(u8"连接未建立！", from) != std::string::npos; };
        return Await([&] { return BookedOrders() == 1 || isRefused(); }) && BookedOrders() == 1;
    };
    ASSERT_TRUE(Await(isOrdered)) << Output();
    // The heading directly before the row and the line break after it show that today's order is
    // the first one listed, with none of yesterday's above it.
    Step("", "orders", "business_amount\n1001\tm2409\t1\t1\t3200.000\t3\t2\t0\n");
    Type("withdrawall\ny\n");
    EXPECT_TRUE(Await([&] { return Booked(",3,6,1001,0;") == 1; }, 20)) << Output();
    EXPECT_EQ(BookedOrders(), 1);
}

// One moment at which the program dies: the fault, the sign that it has taken effect, and how many
// orders the broker has by then.
struct KillCase {
    const char* fault;    // of the first send
    const char* awaited;  // what the driver has said when it is killed
    int booked;           // by then
};
// Runs the test below once for each KillCase.
class BasketOfFifty : public TradeDriver, public testing::WithParamInterface<KillCase> {};

TEST_P(BasketOfFifty, IsAtTheBrokerOnceWhereverTheProgramIsKilled) {
    std::string commands = "basket new fifty\n";
    std::istringstream codes(
        "600000 600004 600009 600016 600018 600019 600028 600029 600030 600031 600036 600048 600050 600104 600111 "
        "600150 600276 600309 600547 600585 600588 600690 600887 600900 601012 601088 601166 601288 601318 601398 "
        "601668 601688 601857 601888 601899 601919 601988 603259 603288 000001 000002 000063 000100 000333 000538 "
        "000651 000725 300059 510300 019400");
    for (std::string code; codes >> code;)
        commands += "basket add " + code + " 100\n";
    Start(commands + "basket prepare\nbasket send\n");
    // The fault is set only when the question is out, so that login and preparation are not
    // touched by it.
    ASSERT_TRUE(Shows("send these")) << Output();
    m_servers.Command(GetParam().fault);
    // The second send shows what the driver itself thinks is left after the first.
    Type("y\nbasket send\n");
    ASSERT_TRUE(Shows(GetParam().awaited) && Await([&] { return BookedOrders() == GetParam().booked; })) << Output();

    // Of the last line: needed, waiting, open, dealt.
    const auto comesTo = [&](const std::string& amounts) {
        // Asks for the basket's trade again at each look and accepts only fresh output. With 300
        // ms of sleep per look, 400 looks last about two minutes.
        const size_t from = Output().size();
        return Await(
            [&] {
                Type("basket show 1\nbasket list\n");
                usleep(300000);
                return Output().find(amounts + "\nchosen", from) != std::string::npos;
            },
            4);
    };
    KillAndStart("");
    // Only a broker that got nothing may be sent the basket again; in the other cases a second
    // send would double it.
    const bool sendsAgain = GetParam().booked == 0;
    ASSERT_TRUE(comesTo(sendsAgain ? "\t100\t100\t0\t0" : "\t100\t0\t100\t0")) << Output();
    // With nothing left to send no question is put, so no "y" is typed.
    Type(sendsAgain ? "basket send\ny\n" : "basket send\n");
    ASSERT_TRUE(Shows(sendsAgain ? u8"成功50笔" : u8"没有需要委托的数据")) << Output();
    EXPECT_EQ(BookedOrders(), 50);

    // One order is dealt, 100 at 8.00 for 800.00, and the cancellation takes the other 49. Their
    // amounts then go from open back to waiting.
    m_servers.Command("broker fill 1001 100 8.00");
    Type("basket cancel\ny\n");
    EXPECT_TRUE(comesTo("\t100\t100\t0\t0")) << Output();
    EXPECT_TRUE(Shows("\t50\t1\t800.00")) << Output();
    std::istringstream book(m_servers.Command("broker orders"));
    int cancelled = 0;
    for (std::string order; std::getline(book, order, ';');)
        cancelled += order.find(",100,6,") != std::string::npos;
    EXPECT_EQ(cancelled, 49);
}
// In order: the orders are not booked, they are booked but reported as unknown, the answers do not
// come at all, and nothing goes wrong. In the third case the question is already on the screen, so
// only the book decides when to kill.
INSTANTIATE_TEST_SUITE_P(, BasketOfFifty,
                         testing::Values(KillCase{"broker ignore 1", u8"委托结果未知", 0},
                                         KillCase{"broker lose 1", u8"委托结果未知", 50},
                                         KillCase{"gateway copies 0", "send these", 50},
                                         KillCase{"gateway well", u8"没有需要委托的数据", 50}));

TEST_F(TradeDriver, ABasketGoesThroughAWorkbookIntoACombinationThatOutlastsTheProgram) {
    const std::string file = m_servers.Folder() + "/basket.xls";
    // The name holds a quote, a comma and a semicolon, which must survive being stored and read
    // back.
    Start(u8"basket new 昞'\",;\nbasket add 600000 300\nbasket add 000001 100\nbasket export " + file +
          "\ncombine new both weight\ncombine import " + file +
          "\ncombine prepare\ncombine set value 40000\ncombine set side buy\ncombine send\ny\ncombine send\n");
    ASSERT_TRUE(Shows(u8"没有需要委托的数据")) << Output();
    // Takes the number after the first "trade" line that follows the question; 7 is the length of
    // the searched text, and stoi stops after the digits.
    const std::string sent = Output().substr(Output().find("\ntrade ", Output().find("send these")) + 7);
    // The second process gets the trade's id from the first one's output, so it can cancel only if
    // the trade was stored.
    KillAndStart("basket list\ncombine use both\ncombine cancel " + std::to_string(std::stoi(sent)) +
                 "\ny\ncombine list\n");
    EXPECT_EQ(ExitCode(), 0) << Output();
    EXPECT_THAT(Output(), HasSubstr(u8"\t昞'\",;\t"));
    // 300 and 100 were imported, and 300 of 400 is 75%.
    EXPECT_THAT(Output(), HasSubstr("\t300\t75.00%"));
    EXPECT_THAT(Output(), HasSubstr(u8"组合投资撤单请求已发送"));
    EXPECT_EQ(BookedOrders(), 2);
}

}  // namespace
